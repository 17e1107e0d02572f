/*
 * Lets the user name a view of a form, choose its object group and make a right for it. The
 * constructor loads the list of object groups, builds the editors and then fills them, either with
 * defaults for a new view or with what is stored. Confirm collects the texts and passes them to
 * AddFormView or ChangeFormView, depending on whether view_ is empty. After a new view has been
 * added, view_ holds its key, which is how the caller learns it.
 */
#include "admin/form_view_edit.h"
#include "admin/admin_lists.h"
#include "admin/form_records.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "core/app.h"
#include "core/pump.h"
#include "forms/lang_text_grid.h"
#include <QBoxLayout>

TfrmFormViewEdit::TfrmFormViewEdit(const QString& formID, const QString& view, const QString& current)
    : TfwModalForm("frmFormViewEdit")
    , formID_(formID)
    , view_(view)
    , current_(current)
    , objectGroups_(kObjectGroupsToChoose, {.keyField = "otgID", .editable = false})
{
    setWindowTitle(
        view.isEmpty() ? InLanguage("Nový pohled formuláře", "New view of the form") : InLanguage("Pohled formuláře", "View of the form"));
    // The list is loaded and connected before Build, because the lookup made there is given
    // objectGroupSource_.
    objectGroups_.Refresh();
    objectGroupSource_.SetDataSet(&objectGroups_.GetDataSet());
    Build();
    if (view.isEmpty()) {
        objectGroup_->SetEditValue(GetApp().GetObjectGroupID());
        copies_->SetEditValue(!current.isEmpty()); // an empty view has no captions
        // Build has already run FollowName on the empty name, so OK is disabled until something is
        // typed.
        return;
    }
    objectGroup_->SetEditValue(GetDB().Value("SELECT frv_otgID FROM _FormView WHERE frvID=@view", {{"view", view}}));
    std::vector<TfwLangText> texts;
    for (const auto& [place, text] : ReadLangTexts(obt::kFormView, view)) {
        // The grid gets the names in all stored languages; the one in the user's own language also
        // goes to the name editor.
        texts.push_back(text);
        if (text.language == GetApp().GetLanguageID()) name_->SetEditValue(text.shortText);
    }
    others_->SetTexts(texts);
    FollowName();
}

// Child widgets are destroyed by the base class, after the members are gone. The lookup would then
// outlive objectGroups_ and objectGroupSource_, which it uses.
TfrmFormViewEdit::~TfrmFormViewEdit()
{
    delete objectGroup_; // before its list
}

void TfrmFormViewEdit::Build()
{
    const bool isNew = view_.isEmpty();
    auto* const rows = new QVBoxLayout(this);
    std::vector<Node> editors = {Text("edName", InLanguage("Název", "Name")).Free().Max(255).Wide(),
        Lookup("cboGroup", InLanguage("Skupina objektů", "Object group"), "objectGroups", "otgID", "otgName").Free().Wide()};
    if (isNew)
        editors.push_back(Check("chkCopy", InLanguage("Převzít popis prvků ze současného pohledu", "Copy by current")).Free().Wide());
    // There is a single lookup in the dialog, so the name of the list asked for need not be looked
    // at.
    rows->addWidget(
        FormBuilder([this](const QString&) { return &objectGroupSource_; }).Build(Group("", InLanguage("Pohled", "View"), editors), this));
    name_ = &RequireControl<CustomEdit>(*this, "edName");
    objectGroup_ = &RequireControl<CustomEdit>(*this, "cboGroup");
    // The default view, whose key is that of the form, keeps its object group.
    objectGroup_->setEnabled(isNew || view_ != formID_);
    if (isNew) {
        // copies_ stays null for a view that stands. Confirm reads it only while view_ is empty.
        copies_ = &RequireControl<CustomEdit>(*this, "chkCopy");
        copies_->setEnabled(!current_.isEmpty());
    }
    // The same single kind of text that ChangeFormView saves; the two slices have to agree.
    others_ = new LangTextGrid("grdLanguages", LangTextKinds().subspan(1, 1), this, false, false);
    rows->addWidget(others_, 1);

    auto* const buttons = new QHBoxLayout;
    TfwButton* const others = AddButton(
        *buttons, *this, "btnOtherLangs", InLanguage("&Další jazyky", "Fill Other &Langs"), [this] { ShowOthers(others_->isHidden()); });
    others->setVisible(GetDB().GetLanguages().RecordCount() > 1);
    TfwButton* const right =
        AddButton(*buttons, *this, "btnGenerRights", InLanguage("Vytvořit &právo", "Make &rights"), [this] { MakeRight(); });
    constexpr int kOther = 4; // type of forms whose views nobody guards
    // A view must be stored before a right can refer to its key. A form without a type is treated
    // like kOther, which disables the button.
    right->setEnabled(!isNew && GetDB().Value("SELECT frmType FROM _Forms WHERE frmID=@form", {{"form", formID_}}).ToInt(kOther) != kOther);
    buttons->addStretch(1);
    ok_ = AddButton(*buttons, *this, "btnOK", "&OK", [this] { Confirm(); });
    ok_->setDefault(true);
    AddButton(*buttons, *this, "btnCancel", InLanguage("&Storno", "&Cancel"), [this] { reject(); });
    rows->addLayout(buttons);
    name_->OwnProperties().OnChange = [this](CustomEdit&) { FollowName(); };
    FollowName();
    ShowOthers(false);
}

void TfrmFormViewEdit::ShowOthers(bool shown)
{
    others_->setVisible(shown);
    // Showing or hiding the grid changes the layout; it is worked out at once so that
    // minimumSizeHint below already reflects it.
    layout()->activate();
    resize(fontMetrics().height() * 34, shown ? fontMetrics().height() * 22 : minimumSizeHint().height());
    if (shown) others_->setFocus();
}

void TfrmFormViewEdit::FollowName() { ok_->setEnabled(!name_->Text().trimmed().isEmpty()); }

// Names in other languages count only while they are shown.
void TfrmFormViewEdit::Confirm()
{
    // Stops at the first editor that does not give up its value, and the dialog stays open.
    if (!name_->PostEditValue() || !objectGroup_->PostEditValue() || !others_->HandOver()) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    // The name in the user's own language comes first. Blank names of the others are left out
    // rather than stored as empty texts.
    std::vector<TfwLangText> texts{{GetApp().GetLanguageID(), {}, name_->EditValue().ToText().trimmed(), {}}};
    if (!others_->isHidden())
        for (const TfwLangText& text : others_->GetTexts())
            if (!text.shortText.trimmed().isEmpty()) texts.push_back(text);
    const QString objectGroup = objectGroup_->EditValue().ToText();
    // An empty key of the source view means that no controls are copied. If AddFormView throws,
    // view_ stays empty and a second OK adds the view anew.
    if (view_.isEmpty())
        view_ = AddFormView(formID_, objectGroup, texts, copies_->EditValue().ToBool() ? current_ : QString());
    else
        ChangeFormView(view_, objectGroup, texts);
    accept();
}

void TfrmFormViewEdit::MakeRight()
{
    // The right of the view is placed under the right of its form, so that one has to exist first.
    // AddRightOn tells the user the outcome itself.
    const Variant above = RightOn(obt::kForm, formID_);
    if (above.IsNull())
        FwMessageDlg(QStringLiteral("Práva pro aktuální formulář nebyla nalezena."), DialogType::Information);
    else
        AddRightOn(obt::kFormView, view_, above.ToText());
}
