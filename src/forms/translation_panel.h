// All texts of a list side by side in two languages. They are translated outside: exported, and imported again.
#pragma once
#include "forms/modal_form.h"
#include "forms/translation.h"

class TfrmLngEditGlobal : public TfwModalForm {
public:
    TfrmLngEditGlobal(int objectType, const QStringList& objects, TranslatedTexts shown);
    bool Execute(); // true: closed with OK

private:
    void ChangeLanguages();
    void ShowCells();
    void Apply();
    void Export();
    void Import();

    Translation translation_;
    DataSource languages_;
    CustomEdit *source_ = nullptr, *target_ = nullptr;
    TfwGrid* grid_;
    bool changing_ = false;
};
