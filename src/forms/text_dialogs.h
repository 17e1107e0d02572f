// Dialogs that ask for texts: a note of many lines, a name in every language.
#pragma once
#include "core/db.h"
#include "forms/modal_form.h"

class LangTextGrid;

bool EditNote(QString& text); // false: cancelled, the text is as it was

// Confirmed only with a text in its first row.
class TfrmMultilangAdd : public TfwModalForm {
public:
    // A row for each active language, with the short text that it has in `texts`.
    explicit TfrmMultilangAdd(const QString& caption, const std::vector<TfwLangText>& texts = {});
    std::vector<TfwLangText> GetTexts() const; // short texts, one for each active language in its order
    void CopyToAll(); // the text of the current row

private:
    void Confirm();
    LangTextGrid* grid_;
};
