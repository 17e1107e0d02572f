/*
 * Lets the user name a stored filter in several languages and choose whether it is public and a
 * default. The constructor fills the controls from a filter of which the dialog keeps an unchanged
 * copy. Confirm lets the dialog close only when there is at least one name. The caller then takes
 * the result from GetFilter, which puts the controls' values over that copy, so the caller's own
 * filter is never altered.
 */
#include "forms/filter_names.h"
#include "base/formats.h"
#include "controls/button.h"
#include "core/app.h"
#include "forms/lang_text_grid.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QGroupBox>
#include <QLabel>

namespace {

constexpr int kEnglish = 1033;
constexpr LangTextKind kFilterName{"lntShortText", &TfwLangText::shortText, "Název", "Name", 250, 50};

}

TfrmFilterEdit::TfrmFilterEdit(const QString& caption, const QString& object, const StoredFilter& filter)
    : TfwModalForm("frmFilterEdit")
    , object_(object)
    , filter_(filter)
{
    setWindowTitle(caption);
    auto* const rows = new QVBoxLayout(this);
    auto* const first = new QHBoxLayout;
    first->addWidget(new QLabel(InLanguage("Vlastník filtru", "Filter owner"), this));
    owner_ = new TfwMaskEdit(this);
    owner_->setObjectName("edtOwner");
    owner_->SetEditValue(GetApp().GetUserName());
    first->addWidget(owner_, 1);
    rows->addLayout(first);

    auto* const type = new QGroupBox(InLanguage("Typ filtru", "Filter type"), this);
    auto* const boxes = new QHBoxLayout(type);
    const auto addBox = [&](const char* name, const QString& text, bool checked) {
        auto* const box = new TfwCheckBox(type);
        box->setObjectName(name);
        box->SetCaption(text);
        box->SetChecked(checked);
        boxes->addWidget(box);
        return box;
    };
    public_ = addBox("chbPublic", InLanguage("Veřejný", "Public"), filter.isPublic);
    default_ = addBox("chbDefault", InLanguage("Výchozí", "Default"), filter.isDefault);
    boxes->addStretch(1);
    // Connected after both boxes have their first values, so filling them doesn't run it.
    public_->OwnProperties().OnEditValueChanged = [this](CustomEdit&) {
        Guarded([this] {
            UpdateDefault();
            // A disabled box would keep its tick, and GetFilter would still read it as a default.
            if (!default_->isEnabled()) default_->SetChecked(false);
        });
    };
    rows->addWidget(type);

    rows->addWidget(new QLabel(InLanguage("Název filtru", "Filter name"), this));
    names_ = new LangTextGrid("grdNames", std::span(&kFilterName, 1), this);
    names_->SetTexts(filter.names);
    rows->addWidget(names_, 1);

    auto* const buttons = new QHBoxLayout;
    AddButton(*buttons, *this, "btnCopyAll", InLanguage("Zkopírovat aktuální do všech", "Copy to all from current"),
        [this] { names_->CopyToAll(); });
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnOk", "&OK", [this] { Confirm(); });
    AddButton(*buttons, *this, "btnCancel", InLanguage("&Storno", "&Cancel"), [this] { reject(); });
    rows->addLayout(buttons);
    resize(fontMetrics().height() * 30, fontMetrics().height() * 20);
    names_->setFocus();
}

void TfrmFilterEdit::ActionNotify(const QString& name, const std::any&)
{
    // The enabled states are set here and not in the constructor, so the dialog depends on this
    // notice.
    if (name != "can_AfterLocalize") return;
    UpdateDefault();
    owner_->setEnabled(false);
}

// A private filter may always be a default; only for a public one does MayBePublicDefault decide.
bool TfrmFilterEdit::CanBeDefault() const { return !public_->Checked() || MayBePublicDefault(object_, filter_.id, filter_.group); }
void TfrmFilterEdit::UpdateDefault() { default_->setEnabled(CanBeDefault()); }

QString TfrmFilterEdit::GetDefaultName() const
{
    QString name;
    // With "Dnes" in Czech and then "Today" in English the result is "Today"; a German name after
    // these changes nothing. Blank names are passed over, even the English one.
    for (const TfwLangText& text : names_->GetTexts())
        if (const QString own = text.shortText.trimmed(); !own.isEmpty() && (name.isEmpty() || text.language == kEnglish)) name = own;
    return name;
}

void TfrmFilterEdit::Confirm()
{
    // If the grid refuses to hand over its texts, the dialog stays open. One name is enough, as
    // GetFilter fills the blank ones from it.
    if (!names_->HandOver()) return;
    if (GetDefaultName().isEmpty())
        FwMessageDlg(QStringLiteral("Určete název filtru."), DialogType::Information);
    else
        accept();
}

StoredFilter TfrmFilterEdit::GetFilter() const
{
    // Starting from the stored copy keeps what the dialog doesn't edit, such as the filter's ID
    // and group.
    StoredFilter filter = filter_;
    filter.isPublic = public_->Checked();
    filter.isDefault = default_->Checked();
    filter.names = names_->GetTexts();
    // GetDefaultName reads the grid and not this list, so names filled in here don't affect the
    // ones after them.
    for (TfwLangText& name : filter.names)
        if (name.shortText.trimmed().isEmpty()) name.shortText = GetDefaultName();
    return filter;
}
