/*
 * Gives the windows of administrators their common parts: columns made from small tables, the
 * query for records with their texts, the rules for keys and change times, and the checks on who
 * may rename or delete a record. AddPartChoice puts a combo box above a list and takes the choice
 * back when it is refused. AdminDetails shows read-only lists and a tree of rights for one record.
 * Its pages are added first; Load then puts the key into their queries and runs them, as often as
 * the record changes.
 */
#include "admin/admin_lists.h"
#include "admin/rights.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/check_box.h"
#include "controls/look.h"
#include "controls/virtual_db_tree.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "forms/forms.h"
#include "shell/guard.h"
#include <QBoxLayout>

void AddColumns(TfwGridView& view, const AdminColumns& columns)
{
    // The columns keep the order of the table, and callers rely on it when they take Items(0) or
    // Items(1) afterwards.
    for (const AdminColumn& shown : columns) {
        TfwGridColumn& column = view.CreateColumn(QString::fromLatin1(shown.field));
        column.Caption = InLanguage(shown.czech, shown.english);
        column.Width = shown.width;
        if (shown.editor) column.SetPropertiesClass(QString::fromLatin1(shown.editor));
    }
}

void RequireUnused(const QString& countUses, const Variant& key, const QString& why)
{
    // The query must give one number and call its parameter @key. A single use is enough to throw.
    if (GetDB().Value(countUses, {{"key", key}}).ToInt() > 0) throw Error(why);
}

void SetChoices(TfwGridColumn& column, const std::vector<ImageComboItem>& items)
{
    // The class is set first, because it decides which properties the column has. If they were of
    // another type, the cast to a reference would throw.
    column.SetPropertiesClass("TfwImageComboBoxProperties");
    auto& choice = dynamic_cast<TfwImageComboBoxProperties&>(column.GetProperties());
    choice.Items = items;
    choice.DropDownListStyle = DropDownStyle::EditFixedList;
    choice.ImmediatePost = true;
}

LookupProperties& SetLookup(TfwGridColumn& column, DataSource& rows, const char* key, const char* shown)
{
    column.SetPropertiesClass("TfwLookupComboBoxProperties");
    auto& list = dynamic_cast<LookupProperties&>(column.GetProperties());
    // Only the address is kept, so `rows` has to live as long as the column shows its list.
    list.ListSource = &rows;
    list.KeyFieldNames = QString::fromLatin1(key);
    list.ListFieldNames = QString::fromLatin1(shown);
    list.PopupWidth = 280;
    return list;
}

void SetEditButton(TfwGridColumn& column, QObject& form, std::function<void()> edit)
{
    column.SetPropertiesClass("TfwButtonEditProperties");
    column.Options.ShowEditButtons = ShowEditButtons::Always;
    column.GetProperties().ReadOnly = true;
    // The click hands the edit to Later instead of running it inside the editor's own event.
    // `form` is held by reference and must outlive the column.
    column.GetProperties().OnButtonClick = [&form, edit = std::move(edit)](CustomEdit&, int) { Later(&form, [edit] { Guarded(edit); }); };
}

void ShowChangeTime(TfwGridColumn& column)
{
    column.Options.Editing = false;
    column.Width = 130;
    // Both are set by name, so the column must already have properties that know SaveTime and
    // ShowTime.
    for (const char* const withTime : {"SaveTime", "ShowTime"}) column.GetProperties().Find(withTime)->Set(true);
}

// Type 7 in language 2 gives "lnt_obtID=7 AND lnt_lngID=2". The language is read at the call, so a
// query keeps the one it was built with.
QString TextsOf(int objectType) { return QStringLiteral("lnt_obtID=%1 AND lnt_lngID=%2").arg(objectType).arg(GetApp().GetLanguageID()); }

std::unique_ptr<TfwDataSet> RecordsWithTexts(
    const QString& table, const QString& prefix, int objectType, const QString& columns, const QString& rest)
{
    const QString key = prefix + "ID";
    // For the prefix "act" the key is actID and the condition actValid<>0. The inner join leaves
    // out records without a text in the user's language. `rest` comes right after the conditions,
    // so it begins with AND or with ORDER BY. One arg call fills in all six, so a percent sign in
    // a value isn't taken for a place.
    return std::make_unique<TfwDataSet>(
        QStringLiteral(
            "SELECT %1,lnt_obtID,lnt_lngID,lntObjectID,lntLastUpdated FROM %2 INNER JOIN _LangText ON lntObjectID=%3 WHERE %4 AND "
            "%5Valid<>0 %6")
            .arg(columns, table, key, TextsOf(objectType), prefix, rest),
        TfwDataSetOptions{.table = table, .keyField = key});
}

void AddRecordRules(TfwDataSet& data, const QString& prefix, bool showsTime)
{
    data.AddAutoFill(prefix + "ID", AutoFill::NewKey);
    // New records start as valid, which RecordsWithTexts asks for; otherwise they would be missing
    // from their own list.
    data.AddAutoFill(prefix + "Valid", AutoFill::Value, false, true);
    data.AddAutoFill(prefix + "LastUpdated", AutoFill::AlwaysNow, showsTime);
}

TfwColorComboBoxProperties& SetColors(TfwGridColumn& column)
{
    column.SetPropertiesClass("TfwColorComboBoxProperties");
    auto& colors = dynamic_cast<TfwColorComboBoxProperties&>(column.GetProperties());
    colors.ShowDescriptions = true;
    colors.DefaultDescription = QString();
    // No color is a possible value too, and Delete brings the cell back to it.
    colors.ClearKey = Qt::Key_Delete;
    return colors;
}

bool MayIdentify(const DataSet& rows, int record, const char* groupField)
{
    // An index outside the rows counts as a record without a group, and such a record may be named
    // by anybody.
    const Variant group =
        record < 0 || record >= rows.RecordCount() ? Variant() : rows.ValueAt(record, rows.FieldByName(groupField).Index());
    return group.IsNull() || GetApp().CanModifyObjectGroup(group.ToText());
}

void RequireIdentity(const DataSet& row, const char* nameField, const char* groupField)
{
    const Field &name = row.FieldByName(nameField), &group = row.FieldByName(groupField);
    // The old group decides, since the new one is what the user has just picked. Inserted rows
    // pass, as their state isn't Edit, and so do edits that leave both fields alone.
    if (row.State() == DataSetState::Edit && (name.IsChanged() || group.IsChanged())
        && !GetApp().CanModifyObjectGroup(group.OldValue().ToText()))
        throw Error(QString::fromUtf8(kNoRight));
}

void KeepSystemRecords(IfwDEO& rows, const char* groupField, const char* systemField)
{
    // Gives the reason why the current record must stay; an empty text lets it go. The field names
    // are kept as bare pointers, so pass literals.
    rows.WhyKept = [&rows, groupField, systemField] {
        const bool mayGo =
            GetApp().CanModifyObjectGroup(rows.Value(groupField).ToText()) && !(systemField && rows.Value(systemField).ToBool());
        return mayGo ? QString() : QStringLiteral("Tato hodnota je systémová a nesmí být smazána.");
    };
}

void AddPartChoice(QWidget& client, const QStringList& parts, std::function<bool(int part)> show)
{
    auto* const choice = new TfwComboBox(&client);
    choice->setObjectName("cboGroup");
    constexpr int kWidth = 260;
    choice->setFixedWidth(ForLetters(kWidth));
    TfwComboBoxProperties& list = choice->GetProperties();
    list.Items = std::vector<ComboItem>(parts.begin(), parts.end());
    list.DropDownListStyle = DropDownStyle::FixedList;
    list.ImmediatePost = true;
    list.ClearKey = 0;
    // Set before the handler is attached, so `show` isn't called for the first part: the caller
    // has to have it loaded already.
    choice->SetItemIndex(0);
    // `shown` is the last part that `show` accepted. Behind a shared pointer it can be changed
    // from a const lambda, and copies of the handler share it.
    list.OnEditValueChanged = [choice, show = std::move(show), shown = std::make_shared<int>(0)](CustomEdit&) {
        const int part = choice->ItemIndex();
        // Also ends the handler when it is called by the SetItemIndex below that takes a choice
        // back.
        if (part == *shown) return;
        bool isShown = false;
        // An error in `show` leaves isShown false and counts as a refusal: from part 0 to part 2
        // and refused, the box returns to 0.
        Guarded([&] { isShown = show(part); });
        if (isShown)
            *shown = part;
        else
            choice->SetItemIndex(*shown);
    };
    auto* const row = new QHBoxLayout;
    row->setContentsMargins(4, 3, 4, 3);
    row->addWidget(choice);
    row->addStretch(1);
    // The layout of `client` must be a box layout, or the cast throws. Index 0 puts the row above
    // what is already there.
    dynamic_cast<QBoxLayout&>(*client.layout()).insertLayout(0, row);
}

void ShowAsAccess(TfwGridColumn& column)
{
    // The last number is the place of the mark in the images below. The stored flag means read
    // only, so true gets the grayed mark and false the full one.
    SetChoices(column,
        {{{}, InLanguage("Žádný", "None"), 0}, {true, InLanguage("Jen čtení", "Read only"), 1}, {false, InLanguage("Úplný", "Full"), 2}});
    dynamic_cast<TfwImageComboBoxProperties&>(column.GetProperties())
        .SetImages({CheckStateIcon(CheckState::Unchecked), CheckStateIcon(CheckState::Grayed), CheckStateIcon(CheckState::Checked)});
}

QIcon AccessIcon(const Variant& readOnly)
{
    // A missing right gets no icon here, while the column of ShowAsAccess shows an unchecked box.
    return readOnly.IsNull() ? QIcon() : CheckStateIcon(readOnly.ToBool() ? CheckState::Grayed : CheckState::Checked);
}

AdminDetails::AdminDetails(QWidget* parent)
    : TfwPageControl(parent)
{
}

// lists_ is destroyed after this body but before the base class and its child widgets, so the
// pages have to be deleted by hand here.
AdminDetails::~AdminDetails()
{
    while (count() > 0) delete widget(0); // before the data that it shows
}

TfwTabSheet& AdminDetails::AddPage(const char* name, const QString& caption)
{
    auto* const page = new TfwTabSheet(this);
    page->setObjectName(name);
    page->SetCaption(caption);
    page->SetPageControl(this);
    auto* const rows = new QVBoxLayout(page);
    rows->setContentsMargins(0, 0, 0, 0);
    return *page;
}

AdminDetails::List& AdminDetails::AddData(const QString& sql)
{
    // Each List has an allocation of its own, so the addresses of its source and data, which grids
    // and callbacks hold, stay good when the vector grows.
    List& list = *lists_.emplace_back(std::make_unique<List>());
    list.data = std::make_unique<TfwDataSet>(sql, TfwDataSetOptions{.keyField = "ID", .editable = false});
    list.source.SetDataSet(&list.data->GetDataSet());
    return list;
}

void AdminDetails::AddList(const char* name, const QString& caption, const QString& sql, const AdminColumns& columns)
{
    TfwTabSheet& page = AddPage(name, caption);
    auto* const grid = new TfwGrid(&page);
    // The first three letters of the page's name are exchanged: "tabRightsGrid" gives
    // "grdRightsGrid", by which AddRights finds the grid again.
    grid->setObjectName("grd" + QString::fromLatin1(name).mid(3));
    TfwGridView& view = grid->AddView("TfwGridDBTableView", grid->objectName() + "View");
    AddColumns(view, columns);
    view.DataController.SetDataSource(&AddData(sql).source);
    view.Items(0).SetSortOrder(SortOrder::Ascending);
    GetForms()->SetupBrowseGrid(*grid);
    page.layout()->addWidget(grid);
}

void AdminDetails::AddRights(const QString& function, const QString& treeCaption, const QString& listCaption)
{
    // "%1" is put in for itself, so the place of the function's name is still open and one text
    // serves both queries below. #ID# stays in as well, until Load fills it.
    const QString sql = QStringLiteral("SELECT * FROM dbo.%1(#ID#,%2) WHERE ID IN (SELECT ID FROM dbo.VisibleRights(%3)) ORDER BY RName")
                            .arg("%1", QString::number(GetApp().GetLanguageID()), VarToQuotedStr(GetApp().GetUserID()));
    const AdminColumn name{"RName", "Název", "Name", 320}, type{"RType", "Typ", "Type", 130},
        updated{"LastUpdated", "Poslední změna", "Last Updated", 140};

    TfwTabSheet& page = AddPage("tabRights", treeCaption);
    tree_ = new TfwVirtualDBTree(&page);
    tree_->setObjectName("vtrRights");
    AddColumns(tree_->View(), {name, type, updated});
    tree_->View().Items(0).SetSortOrder(SortOrder::Ascending);
    GetForms()->SetupBrowseGrid(*tree_);
    tree_->View().OptionsSelection.CellSelect = false; // arrows open and close nodes
    List& tree = AddData(sql.arg(function));
    tree_->Bind(&tree.source, {.KeyFieldName = "ID", .ParentFieldName = "ParentID", .ViewFieldName = "RName"});
    // The flag is read from the record behind the node, so the icon follows the data after each
    // Load.
    tree_->SetOnGetNodeImage([this, &tree](TfwTreeListNode node) {
        const DataSet& data = tree.data->GetDataSet();
        return AccessIcon(data.ValueAt(node.Record(), data.FieldByName("IsRO").Index()));
    });
    page.layout()->addWidget(tree_);

    AddList("tabRightsGrid", listCaption, sql.arg(function + "Struct"),
        {name, type, {"IsRO", "Rozsah", "Is RO", 90}, {"Struct", "Zařazení", "Structure", 360}, updated});
    TfwGrid& grid = *findChild<TfwGrid*>("grdRightsGrid");
    ShowAsAccess(*grid.ActiveView()->GetColumnByFieldName("IsRO"));
}

void AdminDetails::Load(const Variant& key)
{
    for (const auto& list : lists_) {
        // The macro is replaced in the text of the query, so the key goes in as a finished SQL
        // literal, and before the refresh that uses it.
        list->data->GetDataSet().SetMacro("ID", VarToQuotedStr(key));
        list->data->Refresh();
    }
    // tree_ is null unless AddRights was called.
    if (tree_) tree_->ExpandAll(true);
}

void AdminDetails::Close()
{
    for (const auto& list : lists_) list->data->Close();
}
