// The texts of one object in all languages, with a page for texts from outside.
#pragma once
#include "forms/lang_text_grid.h"
#include "forms/modal_form.h"

class QStackedWidget;

class TfrmLngEditLocal : public TfwModalForm {
public:
    TfrmLngEditLocal();
    bool Execute(int objectType, const QString& object); // true: saved

    // Between objects: the texts copied last are kept until the program ends.
    void Copy(); // of the selected columns
    void Paste();

private:
    void Save();
    void SelectColumn(TfwGridColumn& column);
    void ShowImport(bool shown);
    void PasteFromClipboard();
    void TakeImported();

    int objectType_ = 0;
    QString object_;
    LangTextsByPlace stored_;
    QStackedWidget* pages_;
    LangTextGrid *edited_ = nullptr, *imported_ = nullptr;
};
