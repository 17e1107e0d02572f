/*
 * Shows one right object as a record, with its names by language, the groups that hold it and the
 * users in those groups, and saves or deletes it. Loading and adding both fix parent_ first, then
 * fill the details, the parent's path and, through ShowType, the parts that suit the object type.
 * The names live in texts_, a data set apart from the record's, so editing, locking and closing
 * are passed on to it by hand. SaveRecord posts open input, checks, writes through the shared
 * right functions in one transaction and loads the record again.
 */
#include "admin/right_edit.h"
#include "admin/rights.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/button.h"
#include "core/db.h"
#include "forms/lang_text_grid.h"
#include "forms/modal_form.h"
#include <QBoxLayout>
#include <QScopeGuard>

TfrmRightObjectEdit::~TfrmRightObjectEdit() { delete textPanel_; } // it shows texts_

std::unique_ptr<TfwDataSet> TfrmRightObjectEdit::MakeDataSet()
{
    // A right that the user may not see gives no row, even when its ID is asked for directly.
    auto data = std::make_unique<TfwDataSet>(
        QStringLiteral("SELECT rigID,rigParent_rigID,rig_obtID,rigObjectID,rigLastUpdated FROM _RightObjects WHERE rigID=#ID# AND rigID IN "
                       "(SELECT ID FROM dbo.VisibleRights(%1))")
            .arg(VarToQuotedStr(GetApp().GetUserID())),
        TfwDataSetOptions{.table = "_RightObjects", .keyField = "rigID"});
    // In SQL nothing equals NULL, so the fields can be prepared without fetching a record. They
    // must exist before FieldByName can attach the handler below.
    data->GetDataSet().SetMacro("ID", "NULL");
    data->PrepareFields();
    // An object of the former type would be wrong for the new one. It is cleared before ShowType
    // reads the new list of objects.
    data->GetDataSet().FieldByName("rig_obtID").OnChange = [this](Field&) {
        Data().SetValue("rigObjectID", {});
        ShowType();
    };
    return data;
}

DataSource* TfrmRightObjectEdit::FindSource(const QString& name)
{
    // Both lists are made at the first request, whichever of them is asked for. The types are read
    // here; the objects wait for ShowType, which sets their #Type# macro and needs objects_ to
    // exist by then.
    if (!objects_) {
        objects_ = std::make_unique<TfwDataSet>(
            QStringLiteral("SELECT ID,Name FROM dbo.RightGetObjects(%1) WHERE Type=#Type# ORDER BY Name").arg(GetApp().GetLanguageID()),
            TfwDataSetOptions{.keyField = "ID", .editable = false});
        types_.Refresh();
        typeSource_.SetDataSet(&types_.GetDataSet());
        objectSource_.SetDataSet(&objects_->GetDataSet());
    }
    return name == "types" ? &typeSource_ : &objectSource_;
}

std::vector<Node> TfrmRightObjectEdit::MakePages()
{
    const auto choice = [](const char* field, const QString& caption, const char* list, const char* key, const char* fields) {
        return Lookup(QString::fromLatin1(field), caption, QString::fromLatin1(list), QString::fromLatin1(key), QString::fromLatin1(fields))
            .Set("ImmediatePost", true);
    };
    // Group and field names together make the control names that ShowParent and ShowType search
    // for: "grpRight" and "rigObjectID" give "grpRightrigObjectID", and its label has "lbl" in
    // front. Renaming either one breaks those lookups.
    return {Page("tabRight", InLanguage("Právo", "Right"),
        {Group("grpRight", InLanguage("Právo", "Right"),
            {choice("rig_obtID", InLanguage("Typ objektu", "Object Type"), "types", "obtID", "obtName;obtDescription").Mandatory(),
                Text("rigLastUpdated", InLanguage("Poslední změna", "Last update")).ReadOnly(),
                choice("rigObjectID", InLanguage("Objekt", "Object"), "objects", "ID", "Name").Wide(),
                Text("Parent", InLanguage("Nadřazené", "Parent")).Free().ReadOnly().Wide()})})};
}

// Its names, when it guards no single object

QWidget* TfrmRightObjectEdit::MakeTexts()
{
    // A change in the names alone doesn't touch the record's own data set, so that one is put into
    // editing too; otherwise the record would look unchanged.
    texts_.AfterEdit = [this](DataSet&) {
        if (!Data().IsEditing()) Data().Edit();
    };
    // Dates each posted row. CopyText relies on this and skips rows that already have the text, so
    // that their date stays.
    texts_.BeforePost = [](DataSet& text) {
        text.SetValue("lntLastUpdated", DateTime::Now());
        return true;
    };
    textSource_.SetDataSet(&texts_);
    textPanel_ = new QWidget(this);
    textPanel_->setObjectName("pnlTexts");
    auto* const rows = new QVBoxLayout(textPanel_);
    rows->setContentsMargins(0, 0, 0, 0);
    grid_ = new TfwGrid(textPanel_);
    grid_->setObjectName("grdTexts");
    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdTextsView");
    AddColumns(view,
        {{"CodePage", "Kódová stránka", "Code Page", 110}, {"Lang", "Jazyk", "Language", 80}, {"lntShortText", "Název", "Name", 360},
            {"lntLastUpdated", "Poslední změna", "Last Updated", 140}});
    // Code page, language and date are there to be read; the name is the one column that can be
    // typed in.
    for (int column = 0; column < view.ItemCount(); ++column)
        view.Items(column).Options.Editing = view.Items(column).FieldName() == "lntShortText";
    view.DataController.SetDataSource(&textSource_);
    GetForms()->SetupEditGrid(*grid_);
    grid_->setFixedHeight(fontMetrics().height() * 7);
    rows->addWidget(grid_);
    auto* const buttons = new QHBoxLayout;
    AddButton(
        *buttons, *this, "btnCopyAll", InLanguage("Zkopírovat aktuální do všech", "Copy to All from Current"), [this] { CopyText(false); });
    AddButton(*buttons, *this, "btnCopyBlank", InLanguage("Zkopírovat aktuální do prázdných", "Copy to Blank from Current"),
        [this] { CopyText(true); });
    buttons->addStretch(1);
    rows->addLayout(buttons);
    return textPanel_;
}

void TfrmRightObjectEdit::ReadTexts()
{
    // Starts from _Language, so each active language has a row even where the right has no text in
    // it yet. MaySave counts on this when it asks for a text in all of them.
    TfwDataSet stored(
        QStringLiteral("SELECT lngID,lngCodePage AS CodePage,lngLangCode AS Lang,lntShortText,lntLastUpdated FROM _Language LEFT JOIN "
                       "_LangText ON lnt_lngID=lngID AND lnt_obtID=%1 AND lntObjectID=%2 WHERE lngActive<>0 ORDER BY CodePage,Lang")
            .arg(QString::number(obt::kRightObject), VarToQuotedStr(Data().Value("rigID"))),
        {.keyField = "lngID", .editable = false});
    stored.Refresh();
    // SetReadOnly may have locked the set for the record before; the lock is lifted before the
    // rows are copied in.
    texts_.ReadOnly = false;
    texts_.CopyFrom(stored.GetDataSet());
    texts_.First();
}

void TfrmRightObjectEdit::CopyText(bool onlyToBlank)
{
    // The text in the editor and the row being edited are posted first, as the loop copies what
    // the data set holds. If either is refused, nothing is copied.
    if (!texts_.Active() || !grid_->Site()->HandOverInput() || (texts_.IsEditing() && !texts_.Post())) return;
    const Variant text = texts_.Value("lntShortText");
    const Bookmark current = texts_.GetBookmark();
    // The loop moves the cursor through the rows; this brings it back to the user's row however
    // the function is left.
    const auto back = qScopeGuard([&] { texts_.GotoBookmark(current); });
    // Record numbers start at 1 here, unlike the rows of ValueAt. With the names "Admin", "" and
    // "Správa" and the first one current, copying to blanks fills the second alone, and copying to
    // all changes the second and the third.
    for (int row = 1; row <= texts_.RecordCount(); ++row) {
        texts_.SetRecNo(row);
        const Variant known = texts_.Value("lntShortText");
        if (known == text || (onlyToBlank && !known.IsEmpty()) || !texts_.Edit()) continue;
        texts_.SetValue("lntShortText", text);
        texts_.Post();
    }
}

// Who holds it

QWidget* TfrmRightObjectEdit::MakeDetails()
{
    auto* const all = new QWidget(this);
    auto* const rows = new QVBoxLayout(all);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addWidget(MakeTexts());
    details_ = new AdminDetails(all);
    // Shared by both lists and left open at its end: the first adds a WHERE, the second another
    // join before its own. Groups that are no longer valid drop out of both.
    const QString holders = "FROM _UsrGrpRights INNER JOIN _UsersGroups G ON G.usgID=ugr_usgID AND G.usgType=2 AND G.usgValid<>0 ";
    details_->AddList("tabGroups", InLanguage("Skupiny s právem", "Right Object Groups"),
        "SELECT usgID AS ID,usgName,usgDesc,ugrLastUpdated " + holders + "WHERE ugr_rigID=#ID# AND ugrValid<>0 ORDER BY usgName",
        {{"usgName", "Název", "Name", 220}, {"usgDesc", "Popis", "Description", 340},
            {"ugrLastUpdated", "Poslední změna", "Last Updated", 140}});
    // The groups stand in a subquery, so a user who belongs to several of them is listed once.
    // Those outside VisibleUsers are left out.
    details_->AddList("tabUsers", InLanguage("Uživatelé těchto skupin", "Right Object Users"),
        "SELECT usgID AS ID,usgName,usgLoginName,usgDomainLogin,usgLastUpdated FROM _UsersGroups WHERE usgID IN (SELECT ID FROM "
        "dbo.VisibleUsers("
            + VarToQuotedStr(GetApp().GetUserID()) + ")) AND usgID IN (SELECT u2gUser_usgID " + holders
            + "INNER JOIN _Users2Groups ON u2g_usgID=G.usgID AND u2gValid<>0 WHERE ugr_rigID=#ID# AND ugrValid<>0) ORDER BY usgName",
        {{"usgName", "Jméno", "Name", 220}, {"usgLoginName", "Přihlašovací jméno", "Login Name", 180},
            {"usgDomainLogin", "Doménové jméno", "Domain Login", 180}, {"usgLastUpdated", "Poslední změna", "Last Updated", 140}});
    rows->addWidget(details_, 1);
    return all;
}

// The record

bool TfrmRightObjectEdit::LoadRecord(const TfwParams& params)
{
    // The base form must have loaded the row before the parent and the type can be read from it.
    // The parent is kept because Write passes it on when the right is saved.
    if (!TfwRecordForm::LoadRecord(params)) return false;
    parent_ = Data().Value("rigParent_rigID").ToText();
    details_->Load(params.GetValue("ID"));
    ShowParent();
    ShowType();
    return true;
}

// Below the current row, else beside it.
bool TfrmRightObjectEdit::NewRecord(const TfwParams& params)
{
    if (!TfwRecordForm::NewRecord(params)) return false;
    const QString current = params.GetValue("ID").ToText();
    // With ChildNew the current row becomes the parent, otherwise its parent is looked up. For a
    // row at the top that is null, parent_ becomes empty, and ShowParent says ROOT.
    parent_ = current;
    if (!params.GetValue("ChildNew").ToBool())
        parent_ = GetDB().Value("SELECT rigParent_rigID FROM _RightObjects WHERE rigID=@id", {{"id", current}}).ToText();
    // A new right has no holders yet, so the lists are loaded without an ID.
    details_->Load({});
    ShowParent();
    ShowType();
    return true;
}

void TfrmRightObjectEdit::CloseRecord()
{
    TfwRecordForm::CloseRecord();
    details_->Close();
    texts_.Close();
}

void TfrmRightObjectEdit::SetReadOnly(bool readOnly)
{
    TfwRecordForm::SetReadOnly(readOnly);
    // The names aren't part of the record's data set, and the copy buttons write to them without
    // going through the grid's editor, so each gets the state separately.
    texts_.ReadOnly = readOnly;
    for (const char* const button : {"btnCopyAll", "btnCopyBlank"}) Enable(button, !readOnly);
}

QWidget& TfrmRightObjectEdit::FocusPanel()
{
    // In a stored right of type kRightObject the name is what can still be changed, so the focus
    // goes there. isVisibleTo also answers rightly while the form itself isn't on screen yet.
    return !IsInserting() && textPanel_->isVisibleTo(this) ? *textPanel_ : TfwRecordForm::FocusPanel();
}

void TfrmRightObjectEdit::ShowParent()
{
    // The box isn't bound to a field, so it must be filled again whenever parent_ changes.
    const Variant path = GetDB().Value(
        "SELECT Struct FROM dbo.RightObjectStruct(@lang) WHERE ID=@parent", {{"lang", GetApp().GetLanguageID()}, {"parent", parent_}});
    RequireControl<CustomEdit>(*this, "grpRightParent").SetEditValue(path.IsNull() ? QStringLiteral("ROOT") : path.ToText());
}

void TfrmRightObjectEdit::ShowType()
{
    // With no type chosen both are false, and neither the object nor the names are shown.
    const bool hasName = Type() == obt::kRightObject, guards = Type() != 0 && !hasName;
    for (const char* const control : {"grpRightrigObjectID", "lblgrpRightrigObjectID"}) RequireControl(*this, control).setVisible(guards);
    textPanel_->setVisible(hasName);
    for (const char* const control : {"grpRightrig_obtID", "grpRightrigObjectID"}) Enable(control, IsInserting()); // chosen once for all
    // The macro must be set before the refresh, or the list would hold the objects of the type
    // shown before.
    objects_->GetDataSet().SetMacro("Type", QString::number(Type()));
    objects_->Refresh();
    if (hasName) ReadTexts();
}

// Saving

bool TfrmRightObjectEdit::MaySave()
{
    const auto refuse = [](const char* czech, const char* english) {
        FwMessageDlg(InLanguage(czech, english), DialogType::Information);
        return false;
    };
    if (Type() == 0) return refuse("Vyberte typ objektu.", "Choose the object type.");
    // A right that guards something needs its object and no name. CheckNewRight is asked only
    // while inserting, since type and object of a stored right can't change.
    if (Type() != obt::kRightObject) {
        const QString object = Data().Value("rigObjectID").ToText();
        if (object.isEmpty()) return refuse("Vyberte objekt.", "Choose the object.");
        return !IsInserting() || CheckNewRight(Type(), object, parent_);
    }
    // The check below and Write both read the posted rows, so input still open has to reach them
    // first.
    if (!grid_->Site()->HandOverInput() || (texts_.IsEditing() && !texts_.Post())) return false;
    // Spaces alone count as blank, and one blank language is enough to refuse.
    for (int row = 0; row < texts_.RecordCount(); ++row)
        if (texts_.ValueAt(row, texts_.FieldByName("lntShortText").Index()).ToText().trimmed().isEmpty())
            return refuse("Vyplňte text ve všech jazycích.", "Fill Text for All languages.");
    return true;
}

bool TfrmRightObjectEdit::Write(const QString& right)
{
    if (!IsInserting())
        MoveRight(right, parent_); // stays there, and is dated
    else if (!GetDB().AddRightObject(right, parent_, Type(), Data().Value("rigObjectID").ToText()))
        return false;
    // Other types have no names of their own here; texts_ may still hold those of a right shown
    // earlier and must not be written for this one.
    if (Type() != obt::kRightObject) return true;
    LangTextsByPlace names;
    // Reads by row number, which leaves the grid's cursor where it is. The texts are trimmed here,
    // so surrounding spaces aren't stored.
    for (int row = 0; row < texts_.RecordCount(); ++row) {
        const auto value = [&](const char* field) { return texts_.ValueAt(row, texts_.FieldByName(field).Index()); };
        const int language = int(value("lngID").ToInt());
        names[{right, language}] = {
            .language = language, .shortcut = {}, .shortText = value("lntShortText").ToText().trimmed(), .longText = {}};
    }
    SaveLangTexts(obt::kRightObject, ReadLangTexts(obt::kRightObject, right), names, LangTextKinds().subspan(1, 1));
    return true;
}

bool TfrmRightObjectEdit::SaveRecord(TfwSaveInfo& info)
{
    // The focused editor is posted first, because MaySave looks at the data and not at the
    // controls.
    if (!PostFocusedEditor() || !MaySave()) return false;
    info.reload = true; // its name stands in other rows too
    // The key is settled before Cancel, after which the record is no longer being inserted. A
    // failed transaction leaves the form in editing with its input kept.
    const QString right = IsInserting() ? CreateGuidID() : Data().Value("rigID").ToText();
    if (!GetDB().RunInTransaction([&] { return Write(right); })) return false;
    // Write has stored the values by its own statements. Posting the data set as well would write
    // them a second time, so its pending edit is dropped and LoadRecord fetches what is now in the
    // database.
    Data().Cancel(); // it is written
    TfwParams saved;
    saved.SetValue("ID", right);
    return LoadRecord(saved);
}

// The check and the deletion are separate steps: this one changes nothing by its own code, and
// DeleteRecord doesn't repeat the check.
bool TfrmRightObjectEdit::PrepareDelete(const TfwParams& params) { return CheckRightDeletion(params.GetValue("ID").ToText()); }
bool TfrmRightObjectEdit::DeleteRecord(const TfwParams& params) { return GetDB().DeleteRightObject(params.GetValue("ID").ToText()); }
