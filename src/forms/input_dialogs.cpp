#include "forms/input_dialogs.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/form_builder.h"
#include "controls/look.h"
#include "core/db.h"
#include "core/fw_data_set.h"
#include "forms/modal_form.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>

namespace {

constexpr int kEditorWidth = 335;

// A prompt, one editor of any kind, OK and Zavřít.
class TfrmComboSel : public TfwModalForm {
public:
    using Validation = std::function<bool(const Variant&)>;
    TfrmComboSel(const QString& caption, const QString& prompt, const Node& editor, const FormBuilder::Sources& sources = {})
        : TfwModalForm("frmComboSel")
    {
        setWindowTitle(caption);
        auto* rows = new QVBoxLayout(this);
        rows->setContentsMargins(17, 10, 17, 10);
        rows->setSpacing(14);
        rows->setSizeConstraint(QLayout::SetFixedSize);
        auto* label = new QLabel(prompt, this);
        label->setObjectName("Prompt");
        label->setWordWrap(true);
        rows->addWidget(label);
        editor_ = dynamic_cast<CustomEdit*>(FormBuilder(sources).Build(editor.Free(), this));
        editor_->setMinimumWidth(ForLetters(kEditorWidth));
        rows->addWidget(editor_);
        auto* buttons = new QHBoxLayout;
        buttons->addStretch(1);
        buttons->addWidget(ok_ = AddButton("OkButton", "OK"));
        buttons->addWidget(close_ = AddButton("CloseButton", InLanguage("&Zavřít", "&Close")));
        rows->addLayout(buttons);
        ok_->setDefault(true);
        connect(ok_, &QPushButton::clicked, this, [this] { Guarded([this] { Confirm(); }); });
        connect(close_, &QPushButton::clicked, this, &QDialog::reject);
    }
    CustomEdit& Editor() { return *editor_; }
    QPushButton& OkButton() { return *ok_; }
    Validation Validate;

    void RequireValue()
    {
        const auto follow = [this](CustomEdit& edit) { ok_->setEnabled(!edit.Text().trimmed().isEmpty()); };
        editor_->OwnProperties().OnChange = follow;
        editor_->OwnProperties().OnEditValueChanged = follow;
        follow(*editor_);
    }
    void ConfirmWithEnter()
    {
        confirmsWithEnter_ = true;
        ok_->setText(InLanguage("&Ano", "&Yes"));
        editor_->OnEnter = [](CustomEdit& edit) {
            if (auto* line = qobject_cast<QLineEdit*>(edit.Input())) line->setCursorPosition(int(line->text().size()) - 1);
        };
    }
    // It corrects what is searched in the open list, and is of no use without one.
    void SwallowBackspace() { editor_->Input()->installEventFilter(this); }
    bool AppliesFormMetadata() const override { return false; }
    bool HandlesEnterKey() const override { return !confirmsWithEnter_; }

private:
    TfwButton* AddButton(const char* name, const QString& text)
    {
        auto* button = new TfwButton(text, this);
        button->setObjectName(name);
        button->setMinimumWidth(84);
        return button;
    }
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        const bool isBackspace = event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Backspace;
        return (isBackspace && !editor_->DroppedDown()) || TfwModalForm::eventFilter(watched, event);
    }
    void Confirm()
    {
        if (editor_->PostEditValue() && (!Validate || Validate(editor_->EditValue()))) accept();
    }
    CustomEdit* editor_;
    TfwButton *ok_, *close_;
    bool confirmsWithEnter_ = false;
};

constexpr char kEditorName[] = "edValue";

QString NumberPattern(int decimals) { return decimals > 0 ? "0." + QString(decimals, '#') : QStringLiteral("0"); }

}

bool InputListIndexDlg(const QString& caption, const QString& prompt, const QStringList& items, int& index)
{
    const Node editor = Edit("TfwImageComboBoxProperties", kEditorName, {}).With([&](QWidget& combo) { // by number: texts may be the same
        std::vector<ImageComboItem> rows;
        for (const QString& item : items) rows.push_back({int(rows.size()), item});
        dynamic_cast<TfwImageComboBox&>(combo).GetProperties().Items = rows;
    });
    TfrmComboSel dialog(caption, prompt, editor);
    if (index >= 0 && index < items.size()) dialog.Editor().SetEditValue(index);
    if (!dialog.Execute() || dialog.Editor().EditValue().IsNull()) return false;
    index = int(dialog.Editor().EditValue().ToInt());
    return true;
}

bool InputListTextDlg(const QString& caption, const QString& prompt, const QStringList& items, QString& text)
{
    const Node editor = Choice(kEditorName, {}, items).With([](QWidget& combo) { // which takes other texts too
        dynamic_cast<TfwCustomComboBox&>(combo).GetProperties().DropDownListStyle = DropDownStyle::EditList;
    });
    TfrmComboSel dialog(caption, prompt, editor);
    dialog.Editor().SetEditValue(text);
    if (!dialog.Execute() || dialog.Editor().EditValue().IsEmpty()) return false;
    text = dialog.Editor().EditValue().ToText();
    return true;
}

bool InputSelectDlg(const QString& caption, const QString& prompt, const QString& sql, const QString& keyField, const QString& shownField,
    Variant& key, QString* text)
{
    TfwDataSet rows(sql, {.keyField = keyField, .editable = false});
    rows.Refresh();
    DataSource source;
    source.SetDataSet(&rows.GetDataSet());
    TfrmComboSel dialog(caption, prompt, Lookup(kEditorName, {}, "rows", keyField, shownField), [&](const QString&) { return &source; });
    dialog.Editor().SetEditValue(key);
    dialog.SwallowBackspace();
    if (!dialog.Execute() || dialog.Editor().EditValue().IsNull()) return false;
    key = dialog.Editor().EditValue();
    if (text) *text = dialog.Editor().Text();
    return true;
}

bool InputDateDlg(
    const QString& caption, const QString& prompt, Variant& value, const std::function<bool(const Variant&)>& validate, unsigned flags)
{
    const Node editor = Date(kEditorName, {});
    TfrmComboSel dialog(caption, prompt, flags & kWithTime ? editor.Set("SaveTime", true).Set("ShowTime", true) : editor);
    dialog.Editor().SetEditValue(value);
    if (flags & kRequired) dialog.RequireValue();
    dialog.Validate = validate;
    if (!dialog.Execute()) return false;
    value = dialog.Editor().EditValue();
    return true;
}

bool InputTextDlg(const QString& caption, const QString& prompt, QString& text, unsigned flags, const QString& mask)
{
    Node editor = Text(kEditorName, {}).Set("AutoSelect", !(flags & kConfirmsWithEnter));
    if (flags & kSecret) editor = editor.Set("EchoMode", "eemPassword");
    TfrmComboSel dialog(caption, prompt, mask.isEmpty() ? editor : editor.Mask(mask));
    dialog.Editor().SetEditValue(text);
    dialog.OkButton().setVisible(!(flags & kHideOK));
    if (flags & kRequired) dialog.RequireValue();
    if (flags & kConfirmsWithEnter) dialog.ConfirmWithEnter();
    if (!dialog.Execute()) return false;
    text = dialog.Editor().EditValue().ToText();
    return true;
}

bool InputNumberDlg(const QString& caption, const QString& prompt, int decimals, Variant& value, const Variant& most)
{
    const QString pattern = NumberPattern(decimals);
    const Variant least = most.IsNull() ? Variant() : Variant(0);
    TfrmComboSel dialog(caption, prompt,
        Number(kEditorName, {}, decimals).Format(pattern).Set("EditFormat", pattern).Set("MinValue", least).Set("MaxValue", most));
    dialog.Editor().SetEditValue(value);
    if (!dialog.Execute()) return false;
    value = dialog.Editor().EditValue();
    return true;
}

bool InputFloatDlg(const QString& caption, const QString& prompt, int decimals, double& value, const Variant& most)
{
    Variant entered = value;
    if (!InputNumberDlg(caption, prompt, decimals, entered, most)) return false;
    value = entered.ToDouble();
    return true;
}

bool InputIntDlg(const QString& caption, const QString& prompt, int& value)
{
    Variant entered = value;
    if (!InputNumberDlg(caption, prompt, 0, entered)) return false;
    value = int(entered.ToInt());
    return true;
}

bool ConfirmDelete(int count, int below)
{
    if (!GetDB().GetConfirmDelete()) return true;
    QString question = count > 1 ? QStringLiteral("Přejete si odstranit označené záznamy (%1)?").arg(count)
                                 : QStringLiteral("Skutečně si přejete smazat tuto položku?");
    if (below > 0)
        question += "\r\n"
            + (count > 1 ? InLanguage("Smažou se i položky pod nimi: %1", "Items below them go too: %1")
                         : InLanguage("Smažou se i položky pod ní: %1", "Items below it go too: %1"))
                  .arg(below);
    return below > 0 ? ConfirmRisk(question) : FwMessageDlg(question, DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
}
