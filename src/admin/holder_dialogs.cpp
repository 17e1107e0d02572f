/*
 * Runs the two dialogs that add or change a group and a user. Both build unbound editors, put OK
 * and Cancel below them through LayOutDialog, fill in the stored values and enable OK only once
 * the required fields are filled. A group is written here with SQL; a user is carried in a
 * UserAccount and written by SaveUserAccount. The key held by the dialog changes only after saving
 * has succeeded, so the caller can read it after OK.
 */
#include "admin/holder_dialogs.h"
#include "admin/admin_lists.h"
#include "admin/rights.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "core/app.h"
#include "core/query_rows.h"
#include <QBoxLayout>

namespace {

// The fields, and OK and Cancel below them.
TfwButton* LayOutDialog(TfwModalForm& form, QWidget* fields, std::function<void()> save)
{
    constexpr int kWidth = 34; // in lines of text
    auto* const rows = new QVBoxLayout(&form);
    rows->addWidget(fields);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    // Returned to the caller, which enables and disables it as the fields change.
    TfwButton* const ok = AddButton(*buttons, form, "btnOK", "&OK", std::move(save));
    ok->setDefault(true);
    AddButton(*buttons, form, "btnCancel", InLanguage("&Storno", "&Cancel"), [&form] { form.reject(); });
    rows->addLayout(buttons);
    // The height is taken from the layout once the fields and buttons are in it; the width depends
    // on the font only.
    form.resize(form.fontMetrics().height() * kWidth, form.sizeHint().height());
    return ok;
}

// Makes an editor without a data set behind it: the dialogs fill it with SetEditValue and read it
// back when saving.
Node TextField(const char* name, const char* czech, const char* english, int longest)
{
    return Text(QString::fromLatin1(name), InLanguage(czech, english)).Max(longest).Free().Wide();
}

}

// Groups

TfrmGroupEdit::TfrmGroupEdit(const QString& group)
    : TfwModalForm("frmGroupEdit")
    , group_(group)
{
    setWindowTitle(InLanguage("Skupina", "Group"));
    QWidget* const fields =
        FormBuilder({}).Build(Group("", InLanguage("Skupina uživatelů", "Group of users"),
                                  {TextField("edtName", "Název", "Name", 100), TextField("edtDesc", "Popis", "Description", 255)}),
            this);
    TfwButton* const ok = LayOutDialog(*this, fields, [this] { Save(); });
    auto& name = RequireControl<CustomEdit>(*this, "edtName");
    // The button is captured as a pointer value, since the local variable ends with the
    // constructor. A name of spaces only does not count.
    name.OwnProperties().OnChange = [ok](CustomEdit& edit) { ok->setEnabled(!edit.Text().trimmed().isEmpty()); };
    // If no row comes back, as for a group to be added, both editors stay empty.
    QueryRows stored("SELECT usgName,usgDesc FROM _UsersGroups WHERE usgID=@id", {{"id", group}});
    if (stored.Next()) {
        name.SetEditValue(stored["usgName"]);
        RequireControl<CustomEdit>(*this, "edtDesc").SetEditValue(stored["usgDesc"]);
    }
    // Set once by hand, after filling, so that the button is right before the first change.
    ok->setEnabled(!name.Text().trimmed().isEmpty());
}

void TfrmGroupEdit::Save()
{
    const auto text = [this](const char* name) { return RequireControl<CustomEdit>(*this, name).Text().trimmed(); };
    // Kept apart from group_ until the transaction is over. If it throws, group_ is still empty
    // for a new group and the next OK inserts again.
    const QString id = group_.isEmpty() ? CreateGuidID() : group_;
    GetDB().RunInTransaction([&] {
        // Checked for stored groups only; a new one has no holder to check yet.
        if (!group_.isEmpty() && !MayChangeHolder(group_)) throw Error(QString::fromUtf8(kNoRight));
        // The insert gives just the key, the type and the object group. The update below fills in
        // the rest for new and stored groups alike, so the two statements belong together in this
        // order.
        if (group_.isEmpty())
            GetDB().Run("INSERT INTO _UsersGroups (usgID,usgType,usg_otgID) VALUES (@id,2,@objectGroup)",
                {{"id", id}, {"objectGroup", GetApp().GetObjectGroupID()}});
        // An empty description is stored as NULL. Saving also resets usgAdmin to 0 and usgValid to
        // 1, whatever was there before.
        GetDB().Run("UPDATE _UsersGroups SET usgName=@name,usgDesc=NULLIF(@description,''),usgAdmin=0,usgValid=1,usgLastNodeID=@node,"
                    "usgLastUpdated=GETDATE() WHERE usgID=@id",
            {{"name", text("edtName")}, {"description", text("edtDesc")}, {"node", GetApp().GetNodeID()}, {"id", id}});
        return true;
    });
    group_ = id;
    accept();
}

// Users

TfrmUserEdit::TfrmUserEdit(const QString& user)
    : TfwModalForm("frmUserEdit")
    , account_(user.isEmpty() ? NewUserAccount() : ReadUserAccount(user))
    , languages_(kLanguagesToChoose, {.keyField = "lngID", .editable = false})
    , objectGroups_(kObjectGroupsToChoose, {.keyField = "otgID", .editable = false})
{
    setWindowTitle(InLanguage("Uživatel", "User"));
    // Both lists are loaded and connected before the lookups are built on them.
    for (const auto& [data, source] : {std::pair(&languages_, &languageSource_), {&objectGroups_, &groupSource_}}) {
        data->Refresh();
        source->SetDataSet(&data->GetDataSet());
    }
    // Any name other than "languages" leads to the object groups; a third list would need its own
    // case here.
    const FormBuilder::Sources lists = [this](const QString& name) { return name == "languages" ? &languageSource_ : &groupSource_; };
    const auto password = [](const char* name, const char* czech, const char* english) {
        return TextField(name, czech, english, 50).Set("EchoMode", "eemPassword");
    };
    // The choice is posted as soon as it is made, so UpdateButtons can go by EditValue without
    // waiting for the focus to move.
    const auto choice = [](const char* name, const char* czech, const char* english, const char* list, const char* key, const char* text) {
        return Lookup(QString::fromLatin1(name), InLanguage(czech, english), QString::fromLatin1(list), QString::fromLatin1(key),
            QString::fromLatin1(text))
            .Set("ImmediatePost", true)
            .Free()
            .Wide();
    };
    QWidget* const fields = FormBuilder(lists).Build(
        Group("", InLanguage("Uživatel", "User"),
            {TextField("edtLogin", "Přihlašovací jméno", "Login name", 100), TextField("edtName", "Jméno a příjmení", "Real name", 100),
                TextField("edtSignature", "Podpis", "Signature", 255),
                choice("cboLang", "Jazyk", "Language", "languages", "lngID", "lngLangCode"), password("edPsw1", "Heslo", "Password"),
                password("edPsw2", "Heslo znovu", "Confirm password"), TextField("edtDomain", "Doménový uživatel", "Domain user", 255),
                Check("edAdmin", InLanguage("Správce", "Admin")).Free().Wide(),
                choice("cboObjectGroup", "Skupina objektů", "Object group", "objectGroups", "otgID", "otgName"),
                TextField("edBarcode", "Čárový kód/RFID", "Barcode/RFID", 50)}),
        this);
    // Has to be set before ShowAccount below, which reaches UpdateButtons and uses ok_.
    ok_ = LayOutDialog(*this, fields, [this] { Save(); });
    // Where all groups of objects are at home, it has to be said which one he belongs to: passwords are judged by it.
    if (user.isEmpty() && account_.objectGroup == QLatin1StringView(kBaseObjectGroupID)) account_.objectGroup.clear();
    passwords_ = std::make_unique<PasswordFields>(Find("edPsw1"), Find("edPsw2"));
    Find("edtLogin").OwnProperties().OnChange = [this](CustomEdit&) { UpdateButtons(); };
    // These three are watched by their values, the login name by its text, matching the way
    // UpdateButtons reads them.
    for (const char* const name : {"cboLang", "cboObjectGroup", "edAdmin"})
        Find(name).OwnProperties().OnEditValueChanged = [this](CustomEdit&) { UpdateButtons(); };
    ShowAccount();
}

CustomEdit& TfrmUserEdit::Find(const char* name) const { return RequireControl<CustomEdit>(*this, name); }

// Empty texts are shown as null. For a new user whose object group was cleared in the constructor,
// cboObjectGroup is therefore null, and UpdateButtons holds OK back until a group is chosen.
void TfrmUserEdit::ShowAccount()
{
    const std::pair<const char*, QString> texts[] = {{"edtLogin", account_.loginName}, {"edtName", account_.fullName},
        {"edtSignature", account_.signature}, {"edtDomain", account_.domainLogin}, {"cboObjectGroup", account_.objectGroup},
        {"edBarcode", account_.barcode}};
    for (const auto& [name, text] : texts) Find(name).SetEditValue(text.isEmpty() ? Variant() : Variant(text));
    Find("cboLang").SetEditValue(account_.language);
    Find("edAdmin").SetEditValue(account_.admin);
    UpdateButtons();
}

// Waits for the notification because visibility and enabling are to be set after the form has been
// localized. The tick and its label are separate widgets and are hidden together.
void TfrmUserEdit::ActionNotify(const QString& name, const std::any&)
{
    if (name != "can_AfterLocalize") return;
    for (const char* const control : {"edAdmin", "lbledAdmin"})
        if (QWidget* const found = FindControl(*this, control)) found->setVisible(GetApp().IsBuiltInAdmin());
    // Elsewhere the user stays in the object group that the account brought along.
    Find("cboObjectGroup").setEnabled(GetApp().GetObjectGroupID() == QLatin1StringView(kBaseObjectGroupID));
    UpdateButtons();
}

// Ticking Admin erases the domain login at once, and unticking does not bring it back. OK needs a
// login name, a language and an object group; passwords are judged only on saving.
void TfrmUserEdit::UpdateButtons()
{
    const bool isAdmin = Find("edAdmin").EditValue().ToBool();
    if (isAdmin) Find("edtDomain").SetEditValue({});
    Find("edtDomain").setEnabled(!isAdmin);
    ok_->setEnabled(!Find("edtLogin").Text().trimmed().isEmpty() && !Find("cboLang").EditValue().IsNull()
        && !Find("cboObjectGroup").EditValue().IsNull());
}

void TfrmUserEdit::Save()
{
    const auto text = [this](const char* name) { return Find(name).Text().trimmed(); };
    // Starts from the account as loaded, so what has no editor here, such as the key, is kept.
    // account_ itself is replaced only on success, and after a refusal the user can correct the
    // input and try again.
    UserAccount typed = account_;
    typed.loginName = text("edtLogin");
    typed.fullName = text("edtName");
    typed.signature = text("edtSignature");
    typed.domainLogin = text("edtDomain");
    typed.barcode = text("edBarcode");
    typed.language = int(Find("cboLang").EditValue().ToInt());
    typed.objectGroup = Find("cboObjectGroup").EditValue().ToText();
    typed.admin = Find("edAdmin").EditValue().ToBool();
    passwords_->ReadInto(typed);
    AccountField where;
    if (SaveUserAccount(typed, where, InLanguage("Čárový kód/RFID", "Barcode/RFID"))) {
        account_ = typed;
        return accept();
    }
    // Indexed by the value of AccountField, so the order must follow that enumeration: 1 goes to
    // the login name, 2 to the domain login, 3 to the first password. At 0 the focus stays where
    // it is.
    constexpr const char* kFields[] = {nullptr, "edtLogin", "edtDomain", "edPsw1"};
    if (const char* const field = kFields[int(where)]) Find(field).setFocus();
}
