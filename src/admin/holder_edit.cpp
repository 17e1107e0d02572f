/*
 * Shows and edits the record of one user or one group, with lists of memberships and rights below
 * it. HolderEdit holds what they share: the query, the lists for lookups, and keeping details_ on
 * the same key as the record when it is loaded, closed or begun. A group is saved by its data set,
 * with automatic values and a hook that can refuse. A user's data set serves only for editing:
 * SaveRecord collects a UserAccount, lets SaveUserAccount write it, cancels the edit and loads the
 * record again.
 */
#include "admin/holder_edit.h"
#include "admin/admin_lists.h"
#include "admin/rights.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "core/db.h"

namespace {

// Named after a field of the data set, unless the caller adds Free, as the passwords do.
Node BoundText(const char* name, const char* czech, const char* english, int longest)
{
    return Text(QString::fromLatin1(name), InLanguage(czech, english)).Max(longest);
}

// `list` is the name that FindSource is later asked for; `key` is what gets stored and `text` what
// is shown.
Node Choose(const char* name, const char* czech, const char* english, const char* list, const char* key, const char* text)
{
    return Lookup(QString::fromLatin1(name), InLanguage(czech, english), QString::fromLatin1(list), QString::fromLatin1(key),
        QString::fromLatin1(text))
        .Set("ImmediatePost", true);
}

Node LastUpdate() { return BoundText("usgLastUpdated", "Poslední změna", "Last update", 0).ReadOnly(); }

// Only someone who works in the base object group may move a holder to another one; others see the
// field without being able to change it.
Node ObjectGroup()
{
    const Node choice = Choose("usg_otgID", "Skupina objektů", "Object group", "objectGroups", "otgID", "otgName");
    return GetApp().GetObjectGroupID() == QLatin1StringView(kBaseObjectGroupID) ? choice : choice.ReadOnly();
}

// Used both as the label of the field and in the call of SaveUserAccount, so the two cannot drift
// apart.
QString BarcodeLabel() { return InLanguage("Čárový kód/RFID", "Barcode/RFID"); }

// Shared by the groups of a user and the members of a group. Both queries must therefore select
// u2gLastUpdated.
constexpr AdminColumn kMemberSince{"u2gLastUpdated", "Poslední změna", "Last Updated", 140};

}

// What users and groups share

std::unique_ptr<TfwDataSet> HolderEdit::MakeData(const char* fields, const char* condition) const
{
    // %1 takes further fields and %2 a condition, both filled in at once; #ID# and #UserID# are
    // macros of the data set. For groups the condition is "usgType=2", which leaves #UserID#
    // unused.
    const QString sql = QStringLiteral("SELECT usgID,usgName,usg_otgID,usgLastUpdated,%1 FROM _UsersGroups WHERE usgID=#ID# AND %2");
    auto data = std::make_unique<TfwDataSet>(
        sql.arg(QLatin1StringView(fields), QLatin1StringView(condition)), TfwDataSetOptions{.table = "_UsersGroups", .keyField = "usgID"});
    // usgID=NULL matches no row, so the query is valid and empty until a key is set.
    data->GetDataSet().SetMacro("ID", "NULL");
    // Macros are put into the SQL as text, so the value has to come as a quoted literal.
    data->GetDataSet().SetMacro("UserID", VarToQuotedStr(GetApp().GetUserID()));
    return data;
}

DataSource* HolderEdit::FindSource(const QString& name)
{
    // The first request for a name creates the entry and loads its list; later ones get the same
    // source. Its address is handed out, so choices_ must not move its elements when it grows.
    Choice& choice = choices_[name];
    if (choice.data) return &choice.source;
    const bool isLanguage = name == "languages";
    choice.data = std::make_unique<TfwDataSet>(isLanguage ? kLanguagesToChoose : kObjectGroupsToChoose,
        TfwDataSetOptions{.keyField = isLanguage ? "lngID" : "otgID", .editable = false});
    choice.data->Refresh();
    choice.source.SetDataSet(&choice.data->GetDataSet());
    return &choice.source;
}

bool HolderEdit::LoadRecord(const TfwParams& params)
{
    // The details follow only when the record itself has been loaded, so they do not show the
    // lists of another holder.
    if (!TfwRecordForm::LoadRecord(params)) return false;
    details_->Load(params.GetValue("ID"));
    return true;
}

void HolderEdit::CloseRecord()
{
    TfwRecordForm::CloseRecord();
    details_->Close();
}

bool HolderEdit::NewRecord(const TfwParams& params)
{
    if (!TfwRecordForm::NewRecord(params)) return false;
    // A new record has no key yet, so the details are loaded for an empty one instead of keeping
    // those of the previous record.
    details_->Load({});
    return true;
}

// Goes past the data set's own deleting: DeleteUserOrGroup takes care of both kinds by key.
bool HolderEdit::DeleteRecord(const TfwParams& params) { return DeleteUserOrGroup(params.GetValue("ID").ToText()); }

// Users

std::unique_ptr<TfwDataSet> TfrmRightUserEdit::MakeDataSet()
{
    // VisibleUsers limits the query to users that the current user may see; a key outside it gives
    // no row.
    auto data = MakeData(
        "usgLoginName,usgDomainLogin,usgAdmin,usgSignature,usgBarcode,usg_lngID", "usgID IN (SELECT ID FROM dbo.VisibleUsers(#UserID#))");
    // The fields have to exist before a handler can be attached to one of them.
    data->PrepareFields();
    data->GetDataSet().FieldByName("usgAdmin").OnChange = [this](Field&) { ShowState(); };
    return data;
}

std::vector<Node> TfrmRightUserEdit::MakePages()
{
    // Passwords are not fields of the query. The editors are free, and PasswordFields reads them
    // when the record is saved.
    const auto password = [](const char* name, const char* czech, const char* english) {
        return BoundText(name, czech, english, 50).Free().Set("EchoMode", "eemPassword");
    };
    // Only the built-in administrator sees this tick. For others it is hidden but still built, so
    // ShowState can address it.
    const Node admin = Check("usgAdmin", InLanguage("Správce", "Is Admin"));
    return {Page("tabUser", InLanguage("Uživatel", "User"),
        {Group("grpUser", InLanguage("Uživatel", "User"),
            {BoundText("usgLoginName", "Přihlašovací jméno", "Login name", 100).Mandatory(),
                BoundText("usgName", "Jméno a příjmení", "Real Name", 100), password("Psw1", "Heslo", "Password"),
                password("Psw2", "Heslo znovu", "Confirm password"), BoundText("usgDomainLogin", "Doménový uživatel", "Domain user", 255),
                BoundText("usgSignature", "Podpis", "Signature", 255),
                Choose("usg_lngID", "Jazyk", "Language", "languages", "lngID", "lngLangCode").Mandatory(), ObjectGroup(),
                Text("usgBarcode", BarcodeLabel()).Max(50), LastUpdate(), GetApp().IsBuiltInAdmin() ? admin : admin.Hidden()})})};
}

QWidget* TfrmRightUserEdit::MakeDetails()
{
    details_ = new AdminDetails(this);
    // Lists valid memberships in valid groups. The key is selected as ID, as in the list of
    // members of a group.
    details_->AddList("tabGroups", InLanguage("Skupiny uživatele", "User Groups"),
        "SELECT usgID AS ID,usgName,usgDesc,u2gLastUpdated FROM _Users2Groups INNER JOIN _UsersGroups ON usgID=u2g_usgID WHERE "
        "u2gUser_usgID=#ID# AND u2gValid<>0 AND usgType=2 AND usgValid<>0 ORDER BY usgName",
        {{"usgName", "Název", "Name", 220}, {"usgDesc", "Popis", "Description", 340}, kMemberSince});
    details_->AddRights(
        "RightUserRights", InLanguage("Práva uživatele", "User Rights"), InLanguage("Seznam práv uživatele", "User Rights Grid"));
    return details_;
}

bool TfrmRightUserEdit::InitEditForm()
{
    // The editors are looked up only after the base class has succeeded. Their names are joined
    // from group and node: "grpUser" and "Psw1" give "grpUserPsw1".
    if (!HolderEdit::InitEditForm()) return false;
    passwords_ = std::make_unique<PasswordFields>(
        RequireControl<CustomEdit>(*this, "grpUserPsw1"), RequireControl<CustomEdit>(*this, "grpUserPsw2"), [this] {
            // The password editors have no field behind them, so the data set is put into edit
            // state by hand. Without it a change of the password alone would not count as a change
            // of the record.
            if (!Data().IsEditing()) Data().Edit();
        });
    return true;
}

void TfrmRightUserEdit::FillNewRecord(const TfwParams&)
{
    // The defaults come from the same function that the dialog TfrmUserEdit uses, so a user begins
    // alike in both places.
    const UserAccount account = NewUserAccount();
    Data().SetValue("usg_otgID", account.objectGroup);
    Data().SetValue("usg_lngID", account.language);
    Data().SetValue("usgAdmin", false);
}

bool TfrmRightUserEdit::LoadRecord(const TfwParams& params)
{
    if (!HolderEdit::LoadRecord(params)) return false;
    // Passwords typed for the previous record must not be saved with this one. ShowState comes
    // after loading because it reads the values of the record.
    passwords_->Reset();
    ShowState();
    return true;
}

bool TfrmRightUserEdit::NewRecord(const TfwParams& params)
{
    if (!HolderEdit::NewRecord(params)) return false;
    // The same steps as after loading: the free editors are emptied and the domain login follows
    // the admin tick of the new record.
    passwords_->Reset();
    ShowState();
    return true;
}

void TfrmRightUserEdit::SetReadOnly(bool readOnly)
{
    HolderEdit::SetReadOnly(readOnly);
    // A free editor has no field whose state it could follow, so it is switched here.
    Enable("grpUserPsw1", !readOnly);
}

// An administrator never logs in by his domain account.
void TfrmRightUserEdit::ShowState()
{
    const bool isAdmin = Data().Value("usgAdmin").ToBool();
    // Cleared only while the record is being edited. Merely showing an administrator does not
    // change the data.
    if (isAdmin && Data().IsEditing()) Data().SetValue("usgDomainLogin", {});
    Enable("grpUserusgDomainLogin", !isAdmin);
    Enable("grpUserusgAdmin", Data().Value("usgID").ToText() != QLatin1StringView(kSystemUserID)); // who stays one
}

bool TfrmRightUserEdit::SaveRecord(TfwSaveInfo& info)
{
    // The text in the focused editor has to reach the data set first, as the account below is read
    // from there.
    if (!PostFocusedEditor()) return false;
    const auto text = [this](const char* field) { return Data().Value(QString::fromLatin1(field)).ToText().trimmed(); };
    // Read before Cancel further down, which ends the inserting state.
    info.reload = IsInserting();
    // An empty key tells SaveUserAccount to add a user. Afterwards account.id is used to load the
    // record, for a new user as well as a stored one.
    UserAccount account{.id = IsInserting() ? QString() : text("usgID"),
        .loginName = text("usgLoginName"),
        .fullName = text("usgName"),
        .domainLogin = text("usgDomainLogin"),
        .signature = text("usgSignature"),
        .barcode = text("usgBarcode"),
        .objectGroup = text("usg_otgID"),
        .language = int(Data().Value("usg_lngID").ToInt()),
        .admin = Data().Value("usgAdmin").ToBool()};
    passwords_->ReadInto(account);
    AccountField where;
    if (!SaveUserAccount(account, where, BarcodeLabel())) {
        // Indexed by the value of AccountField, so the order must match it; at 0 no editor gets
        // the focus.
        constexpr const char* kFields[] = {nullptr, "grpUserusgLoginName", "grpUserusgDomainLogin", "grpUserPsw1"};
        if (const char* const field = kFields[int(where)]) RequireControl(*this, field).setFocus();
        return false;
    }
    // Drops the edit in the data set, which would otherwise still hold the same values as unsaved
    // changes. The record is then read from the database by its key, which also empties the
    // password editors.
    Data().Cancel(); // it is written
    TfwParams saved;
    saved.SetValue("ID", account.id);
    return LoadRecord(saved);
}

// Groups

std::unique_ptr<TfwDataSet> TfrmRightGroupEdit::MakeDataSet()
{
    auto data = MakeData("usgDesc,usgType,usgAdmin,usgValid,usgLastNodeID", "usgType=2");
    data->AddAutoFill("usgID", AutoFill::NewKey);
    // The query reads usgType=2 only, so a new group needs this value to be found again after
    // saving.
    data->AddAutoFill("usgType", AutoFill::Value, false, 2);
    data->AddAutoFill("usgAdmin", AutoFill::Value, false, false);
    data->AddAutoFill("usgValid", AutoFill::Value, false, true);
    data->AddAutoFill("usg_otgID", AutoFill::Value, true, GetApp().GetObjectGroupID());
    data->AddAutoFill("usgLastUpdated", AutoFill::AlwaysNow, true);
    // Runs before a group is posted. Returning false stops the post, and Data().Refusal carries
    // the reason.
    data->BeforePostHook = [this](DataSet& group) {
        // The right to change is asked for stored groups only; a group being inserted has just
        // received its key.
        if (group.State() != DataSetState::Insert && !MayChangeHolder(group.Value("usgID").ToText())) {
            Data().Refusal = QString::fromUtf8(kNoRight);
            return false;
        }
        group.SetValue("usgLastNodeID", GetApp().GetNodeID());
        // A name of spaces only is refused too, and the focus goes to the field that has to be
        // filled in.
        if (!group.Value("usgName").ToText().trimmed().isEmpty()) return true;
        Data().Refusal = InLanguage("Položka Název musí být vyplněna!", "Fill in the name.");
        group.FieldByName("usgName").FocusControl();
        return false;
    };
    return data;
}

std::vector<Node> TfrmRightGroupEdit::MakePages()
{
    // Unlike the page of a user, it has no lookup for the language; FindSource is asked here for
    // the object groups alone.
    return {Page("tabGroup", InLanguage("Skupina uživatelů", "Group of users"),
        {Group("grpGroup", InLanguage("Skupina uživatelů", "Group of users"),
            {BoundText("usgName", "Název", "Name", 100).Mandatory(), ObjectGroup(),
                BoundText("usgDesc", "Popis", "Description", 255).Wide(), LastUpdate()})})};
}

QWidget* TfrmRightGroupEdit::MakeDetails()
{
    details_ = new AdminDetails(this);
    // Members whom the current user may not see are left out, so the list can be shorter than the
    // group. The user's key is put in for %1 right here as a quoted literal, while #ID# stays in
    // the text for the key of the group.
    details_->AddList("tabUsers", InLanguage("Členové skupiny", "Group Users"),
        QStringLiteral(
            "SELECT usgID AS ID,usgName,usgLoginName,usgDomainLogin,u2gLastUpdated FROM _Users2Groups INNER JOIN _UsersGroups ON "
            "usgID=u2gUser_usgID WHERE u2g_usgID=#ID# AND u2gValid<>0 AND usgID IN (SELECT ID FROM dbo.VisibleUsers(%1)) "
            "ORDER BY usgName")
            .arg(VarToQuotedStr(GetApp().GetUserID())),
        {{"usgName", "Jméno", "Name", 220}, {"usgLoginName", "Přihlašovací jméno", "Login Name", 180},
            {"usgDomainLogin", "Doménové jméno", "Domain Login", 180}, kMemberSince});
    // The first name sets the rights list of a group apart from that of a user, which is added as
    // "RightUserRights".
    details_->AddRights(
        "RightGroupRights", InLanguage("Práva skupiny", "Group Rights"), InLanguage("Seznam práv skupiny", "Group Rights Grid"));
    return details_;
}
