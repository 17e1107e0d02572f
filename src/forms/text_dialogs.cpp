#include "forms/text_dialogs.h"
#include "base/formats.h"
#include "controls/form_builder.h"
#include "forms/lang_text_grid.h"
#include <QBoxLayout>

namespace {

class TfrmEditNote : public TfwModalForm {
public:
    explicit TfrmEditNote(const QString& text)
        : TfwModalForm("frmEditNote")
    {
        constexpr int kLines = 12;
        setWindowTitle(InLanguage("Úprava poznámky", "Edit Note"));
        auto* const rows = new QVBoxLayout(this);
        note_ = dynamic_cast<CustomEdit*>(FormBuilder({}).Build(Notes("edNote", {}, kLines).Free(), this));
        note_->SetEditValue(text);
        rows->addWidget(note_, 1);
        auto* const buttons = new QHBoxLayout;
        buttons->addStretch(1);
        AddButton(*buttons, *this, "btnOK", "&OK", [this] {
            if (note_->PostEditValue()) accept();
        });
        AddButton(*buttons, *this, "btnCancel", InLanguage("&Storno", "&Cancel"), [this] { reject(); });
        rows->addLayout(buttons);
        resize(fontMetrics().height() * 36, fontMetrics().height() * 20);
        note_->Input()->setFocus();
    }
    QString Text() const { return note_->EditValue().ToText(); }
    bool HandlesEnterKey() const override { return false; } // it begins a line

private:
    CustomEdit* note_;
};

}

bool EditNote(QString& text)
{
    TfrmEditNote dialog(text);
    if (!dialog.Execute()) return false;
    text = dialog.Text();
    return true;
}

TfrmMultilangAdd::TfrmMultilangAdd(const QString& caption, const std::vector<TfwLangText>& texts)
    : TfwModalForm("frmMultilangAdd")
    , grid_(new LangTextGrid("grdLanguages", LangTextKinds().subspan(1, 1), this))
{
    setWindowTitle(caption);
    grid_->SetTexts(texts);
    auto* const rows = new QVBoxLayout(this);
    rows->addWidget(grid_, 1);
    auto* const buttons = new QHBoxLayout;
    AddButton(*buttons, *this, "btnCopy", InLanguage("Zkopírovat aktuální do všech", "Copy to all from current"), [this] { CopyToAll(); });
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnOK", "&Ok", [this] { Confirm(); });
    AddButton(*buttons, *this, "btnClose", InLanguage("Zavřít", "Close"), [this] { reject(); });
    rows->addLayout(buttons);
    resize(fontMetrics().height() * 32, fontMetrics().height() * 16);
    grid_->setFocus();
}

std::vector<TfwLangText> TfrmMultilangAdd::GetTexts() const { return grid_->GetTexts(); }
void TfrmMultilangAdd::CopyToAll() { grid_->CopyToAll(); }

void TfrmMultilangAdd::Confirm()
{
    if (!grid_->HandOver()) return;
    done(GetTexts().empty() || GetTexts().front().shortText.trimmed().isEmpty() ? Rejected : Accepted);
}
