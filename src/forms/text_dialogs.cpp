#include "forms/text_dialogs.h"
#include "base/formats.h"
#include "controls/form_builder.h"
#include "controls/grid.h"
#include "forms/forms.h"
#include <QBoxLayout>
#include <algorithm>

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
    , grid_(new TfwGrid(this))
{
    constexpr int kLongestText = 255;
    setWindowTitle(caption);
    grid_->setObjectName("grdLanguages");
    TfwGridView& view = grid_->AddView("TfwGridTableView", "grdLanguagesView");
    TfwGridColumn &language = view.CreateItem(), &text = view.CreateItem();
    language.Caption = InLanguage("Jazyk", "Language");
    language.Options.Editing = false;
    language.Width = 70;
    text.Caption = "Text";
    text.Width = 320;
    text.SetPropertiesClass("TfwMaskEditProperties");
    text.GetProperties().Find("MaxLength")->Set(kLongestText);
    GetForms()->SetupEditGrid(*grid_);

    const DataSet& languages = GetDB().GetLanguages();
    const int id = languages.FieldByName("lngID").Index(), code = languages.FieldByName("lngLangCode").Index();
    view.DataController.SetRecordCount(languages.RecordCount());
    for (int row = 0; row < languages.RecordCount(); ++row) {
        languages_.push_back(int(languages.ValueAt(row, id).ToInt()));
        view.DataController.SetValue(row, language.Data(), languages.ValueAt(row, code));
        const auto known = std::ranges::find(texts, languages_.back(), &TfwLangText::language);
        view.DataController.SetValue(row, text.Data(), known == texts.end() ? Variant() : known->shortText);
    }
    view.Controller.GoToFirst();
    view.Controller.SetFocusedItem(&text);

    auto* const rows = new QVBoxLayout(this);
    rows->addWidget(grid_, 1);
    auto* const buttons = new QHBoxLayout;
    AddButton(*buttons, *this, "btnCopy", InLanguage("Zkopírovat aktuální do všech", "Copy to all from current"), [this] { CopyToAll(); });
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnOK", "Ok", [this] { Confirm(); });
    AddButton(*buttons, *this, "btnClose", InLanguage("Zavřít", "Close"), [this] { reject(); });
    rows->addLayout(buttons);
    resize(fontMetrics().height() * 32, fontMetrics().height() * 16);
    grid_->setFocus();
}

std::vector<TfwLangText> TfrmMultilangAdd::GetTexts() const
{
    const TfwGridView& view = *grid_->ActiveView();
    std::vector<TfwLangText> texts;
    for (int row = 0; row < int(languages_.size()); ++row)
        texts.push_back({languages_[size_t(row)], {}, view.DataController.Value(row, view.Items(1).Data()).ToText(), {}});
    return texts;
}

void TfrmMultilangAdd::CopyToAll()
{
    TfwGridDataController& data = grid_->ActiveView()->DataController;
    const GridDataColumn& text = grid_->ActiveView()->Items(1).Data();
    if (!grid_->Site()->HandOverInput() || data.FocusedRecord() < 0) return;
    data.Post();
    const Variant current = data.Value(data.FocusedRecord(), text);
    for (int row = 0; row < data.RecordCount(); ++row) data.SetValue(row, text, current);
}

void TfrmMultilangAdd::Confirm()
{
    if (!grid_->Site()->HandOverInput()) return;
    grid_->ActiveView()->DataController.Post();
    done(GetTexts().empty() || GetTexts().front().shortText.trimmed().isEmpty() ? Rejected : Accepted);
}
