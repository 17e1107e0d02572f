// What the extended info of an action means, and how programs and documents are started.
#pragma once
#include <QString>
#include <QStringList>
#include <functional>

// "[MZDL] Month=3": the package's code and what is passed to it.
struct PackageCall {
    QString code; // empty: every package hears it
    QString rest;
    static PackageCall Read(const QString& extInfo);
};

// A program with its arguments, or a document or address. Macros are replaced piece by piece, so that their values never change
// what is started or how many arguments there are.
struct FileCommand {
    QString file;
    QStringList arguments;

    using Macros = std::function<QString(const QString& piece)>;
    static FileCommand Read(const QString& extInfo, const Macros& replace);
    bool Start() const; // false: it can't be started
};
