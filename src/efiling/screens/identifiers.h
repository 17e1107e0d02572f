// "Import identifikačních čísel zaměstnanců pro JMHZ": reads the authority's file, and says what it did.
#pragma once
#include "efiling/employer_report/identifiers.h"
#include "forms/modal_form.h"

class CustomEdit;
class QPlainTextEdit;

class TfrmJMHZImportID final : public TfwModalForm {
public:
    TfrmJMHZImportID();

private:
    CustomEdit& Editor(const QString& name) const;
    IdentifierChoice ReadChoice(const char* letter, const char* place) const;
    void OfferChanges(const char* letter, IdentifierOwner owner); // only where some are known
    void Import();
    void ShowXml();
    QPlainTextEdit* memProtokol_;
};
