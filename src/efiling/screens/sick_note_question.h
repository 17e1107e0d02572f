// "E-neschopenky - synchronizace": which days are asked for, and with which certificates.
#pragma once
#include "efiling/documents/sick_note_question.h"
#include "forms/modal_form.h"

class CustomEdit;

class TfrmCSSZDZDPNPar final : public TfwModalForm {
public:
    explicit TfrmCSSZDZDPNPar(bool asksAgain = false); // for answers that hadn't come: the days are known
    SickNoteQuestion Question() const;
    void accept() override;

private:
    void OfferCertificates();
    void AddCertificate();
    const TRecCert* Chosen(const CustomEdit& box) const; // nullptr: none

    const bool asksAgain_;
    std::vector<TRecCert> certificates_;
    CustomEdit *signer_ = nullptr, *office_ = nullptr, *reader_ = nullptr, *signerPassword_ = nullptr, *readerPassword_ = nullptr,
               *from_ = nullptr, *to_ = nullptr, *symbol_ = nullptr;
};
