// OpenSSL's objects, freed by themselves. Only for this folder's sources.
#pragma once
#include <QByteArray>
#include <memory>
#include <openssl/pem.h>

template <auto Free> struct Freed {
    template <typename T> void operator()(T* object) const { Free(object); }
};
using Bio = std::unique_ptr<BIO, Freed<BIO_free_all>>;
using Certificate = std::unique_ptr<X509, Freed<X509_free>>;
using PrivateKey = std::unique_ptr<EVP_PKEY, Freed<EVP_PKEY_free>>;

inline Bio Reader(const QByteArray& bytes) { return Bio(BIO_new_mem_buf(bytes.constData(), int(bytes.size()))); }

inline QByteArray Written(const Bio& bio)
{
    char* text = nullptr;
    const long length = BIO_get_mem_data(bio.get(), &text);
    return QByteArray(text, length);
}

// An empty one when the password is wrong. OpenSSL takes it as it is: no question on the terminal.
inline PrivateKey OpenKey(const QByteArray& pem, QByteArray password)
{
    return PrivateKey(PEM_read_bio_PrivateKey(Reader(pem).get(), nullptr, nullptr, password.data()));
}
