/*
 * Lets an administrator mark what belongs together: the groups of a user, the members of a group,
 * the groups with a right and the rights of a group. The base dialog copies the rows of a query
 * into a table in memory, remembers the first value of each mark and shows the table in a grid
 * with filters. Nothing is written during editing. Save compares the marks with the remembered
 * ones and passes the changed rows to `write` in one transaction. The four dialogs differ in their
 * query, columns, filters and `write`.
 */
#include "admin/assignment_dialogs.h"
#include "admin/rights.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/button.h"
#include "controls/control_data.h"
#include "controls/mask_edit.h"
#include "controls/virtual_db_tree.h"
#include "core/db.h"
#include "forms/forms.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QLabel>
#include <QScopeGuard>
#include <algorithm>

namespace {

constexpr AdminColumn kName{"usgName", "Název", "Name", 220}, kDescription{"usgDesc", "Popis", "Description", 300};

QString Me() { return VarToQuotedStr(GetApp().GetUserID()); }

// `condition` finds the membership of the row.
QString Membership(const QString& condition)
{
    // The condition can name columns of the query around it, such as the usgID of the row. The
    // result is 1 or 0 but not null, so a check box with two states is enough.
    return "CAST(CASE WHEN EXISTS (SELECT * FROM _Users2Groups WHERE u2gValid<>0 AND " + condition
        + ") THEN 1 ELSE 0 END AS bit) AS Checked";
}

QString GroupsWith(const QString& checked)
{
    // Groups outside ChangeableGroups are listed too, but with MayChange 0, which makes their rows
    // gray and closed.
    return QStringLiteral(
        "SELECT usgID AS ID,usgName,usgDesc,%1,CAST(CASE WHEN usgID IN (SELECT ID FROM dbo.ChangeableGroups(%2)) THEN 1 ELSE 0 "
        "END AS bit) AS MayChange FROM _UsersGroups WHERE usgType=2 AND usgValid=1 ORDER BY usgName")
        .arg(checked, Me());
}

// Turns the stored flag into the level that SetGrant takes. False is the widest of the three, so
// don't test it as "no right".
Right Level(const Variant& readOnly) { return readOnly.IsNull() ? Right::None : readOnly.ToBool() ? Right::ReadOnly : Right::Full; }

}

// The base class is initialized first, so it reads contents.form before the move into contents_.
AssignmentDialog::AssignmentDialog(Contents contents)
    : TfwModalForm(contents.form)
    , contents_(std::move(contents))
{
    setWindowTitle(contents_.title);
    TfwDataSet stored(contents_.sql, {.keyField = "ID", .editable = false});
    stored.Refresh();
    // From here on the dialog works on its own copy: edits stay in table_ until Save, and Cancel
    // has nothing to undo.
    table_.CopyFrom(stored.GetDataSet());
    // Kept by ID, because a filter can shift the row numbers. This has to run while no filter is
    // on, or the hidden rows would have no first value to compare with.
    for (int row = 0; row < table_.RecordCount(); ++row) before_[Cell(row, "ID").ToText()] = Cell(row, "Checked");
    table_.First();
    // Passes reads onlyChecked_, which MakeFilters creates further down, so the filter mustn't be
    // switched on before that.
    table_.OnFilterRecord = [this](const DataSet& row) { return Passes(row); };
    source_.SetDataSet(&table_);

    auto* const rows = new QVBoxLayout(this);
    rows->addWidget(filterPanel_ = MakeFilters());
    pages_ = new TfwPageControl(this);
    pages_->setObjectName("pgcRights");
    rows->addWidget(pages_, 1);
    listPage_ = AddPage(InLanguage("Seznam", "List"));
    grid_ = new TfwGrid(listPage_);
    grid_->setObjectName("grdRows");
    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdRowsView");
    // A right has three states and gets the choice of access; a membership has two and gets a
    // check box.
    if (contents_.isGranted) {
        AddColumns(view, {{"Checked", "Právo", "Right", 110}});
        ShowAsAccess(view.Items(0));
    } else {
        AddColumns(view, {{"Checked", "", "", 60, "TfwCheckBoxProperties"}});
        view.Items(0).Caption = contents_.checkedCaption;
        view.Items(0).GetProperties().ImmediatePost = true;
    }
    AddColumns(view, contents_.columns);
    // Checked is column 0, so 1 is the first of the caller's own columns, the name in all four
    // dialogs.
    view.Items(1).SetSortOrder(SortOrder::Ascending);
    view.DataController.SetDataSource(&source_);
    view.Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn*) -> const TfwStyle* {
        // Static, because its address is returned. Null leaves a row its normal look.
        static const TfwStyle kClosed{.Color = {}, .TextColor = QColor(Qt::gray), .Bold = {}};
        return record < 0 || Cell(record, "MayChange").ToBool() ? nullptr : &kClosed;
    };
    view.OnGetCellUse = [this](TfwGridView&, TfwGridColumn& column, int record) { return UseOf(column, record); };
    // Asks the same rule as the line above, so the cells that can be entered and those that open
    // an editor stay the same.
    view.OnEditing = [this](TfwGridView& shown, TfwGridColumn& column) {
        return UseOf(column, shown.DataController.FocusedRecord()) == CellUse::Typed;
    };
    GetForms()->SetupEditGrid(*grid_);
    view.OptionsView.ColumnAutoWidth = true;
    listPage_->layout()->addWidget(grid_);

    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnOK", contents_.okCaption, [this] { Save(); })->setDefault(true);
    AddButton(*buttons, *this, "btnCancel", contents_.cancelCaption, [this] { reject(); });
    rows->addLayout(buttons);
    constexpr int kFrame = 60, kLines = 34;
    int width = kFrame;
    // The window is made to fit its columns. With the declared widths of 60, 220 and 300 for the
    // groups of a user, and 60 for the frame, that is 640.
    for (const TfwGridColumn* column : view.VisibleItems()) width += column->Width();
    resize(width, fontMetrics().height() * kLines);
    view.Controller.GoToFirst();
    view.Controller.SetFocusedItem(&view.Items(0));
    grid_->Site()->setFocus();
}

AssignmentDialog::~AssignmentDialog() { delete pages_; } // before the table

TfwTabSheet* AssignmentDialog::AddPage(const QString& caption)
{
    auto* const page = new TfwTabSheet(pages_);
    page->SetCaption(caption);
    page->SetPageControl(pages_);
    auto* const rows = new QVBoxLayout(page);
    rows->setContentsMargins(0, 0, 0, 0);
    // A single page needs no tabs. They appear when the dialog of a group's rights adds its second
    // page.
    pages_->SetHideTabs(pages_->PageCount() == 1);
    return page;
}

// The reference leads into table_, so copy the value before the table changes.
const Variant& AssignmentDialog::Cell(int record, const char* field) const
{
    return table_.ValueAt(record, table_.FieldByName(QString::fromLatin1(field)).Index());
}

CellUse AssignmentDialog::UseOf(const TfwGridColumn& column, int record) const
{
    return column.FieldName() == "Checked" && Cell(record, "MayChange").ToBool() ? CellUse::Typed : CellUse::Passed;
}

// Filters

QWidget* AssignmentDialog::MakeFilters()
{
    auto* const panel = new QWidget(this);
    auto* const places = new QGridLayout(panel);
    places->setContentsMargins(0, 0, 0, 0);
    int column = 0;
    for (const Filter& filter : contents_.filters) {
        auto* const edit = new TfwMaskEdit(panel);
        edit->setObjectName("edt" + QString::fromLatin1(filter.field));
        // The rows are filtered at each change of the text, without waiting until the field is
        // left.
        edit->OwnProperties().OnChange = [this](CustomEdit&) { Guarded([this] { ApplyFilter(); }); };
        auto* const label = new QLabel(InLanguage(filter.czech, filter.english), panel);
        label->setBuddy(edit);
        places->addWidget(label, 0, column);
        places->addWidget(edit, 1, column++);
        // Passes goes through these pairs: the field to read in the row and the edit with the text
        // to find.
        filters_.emplace_back(QString::fromLatin1(filter.field), edit);
    }
    onlyChecked_ = new TfwCheckBox(panel);
    onlyChecked_->setObjectName("chkChecked");
    onlyChecked_->SetCaption(InLanguage("Jen označené", "Checked"));
    onlyChecked_->GetProperties().ImmediatePost = true;
    onlyChecked_->SetEditValue(false);
    onlyChecked_->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ApplyFilter(); }); };
    places->addWidget(onlyChecked_, 1, column++);
    auto* const clear = new QHBoxLayout;
    places->addLayout(clear, 1, column);
    // The closing call filters once more when all the fields are empty, whatever their own
    // handlers did on the way.
    AddButton(*clear, *this, "btnClear", InLanguage("Zrušit &filtry", "Clear &Filters"), [this] {
        for (const auto& [field, edit] : filters_) edit->SetEditValue({});
        onlyChecked_->SetEditValue(false);
        ApplyFilter();
    });
    return panel;
}

bool AssignmentDialog::Passes(const DataSet& row) const
{
    const Variant checked = row.Value("Checked");
    // For rights the test is for null, because false there is a full right and must count as
    // marked. For memberships false means not marked.
    if (onlyChecked_->EditValue().ToBool() && (contents_.isGranted ? checked.IsNull() : !checked.ToBool())) return false;
    // A row has to match all the filters. An empty one lets everything through, since any text
    // contains the empty one. Case and outer blanks don't count: " ADM " finds "Administrators".
    return std::ranges::all_of(filters_, [&](const auto& filter) {
        return row.Value(filter.first).ToText().contains(filter.second->Text().trimmed(), Qt::CaseInsensitive);
    });
}

void AssignmentDialog::ApplyFilter()
{
    // When FiltersRows says no, the panel is disabled and the table shows all its rows, whatever
    // the fields contain.
    filterPanel_->setEnabled(FiltersRows());
    // Open input goes into the table before the rows change under it. If it is refused, the filter
    // stays as it was.
    if (HandOver()) table_.SetFiltered(FiltersRows());
}

// Saving

bool AssignmentDialog::HandOver()
{
    // First the editors give their input to the table, then the record being edited is posted; the
    // other way round the last mark would be missing. The search covers all pages, and the first
    // refusal ends it.
    return std::ranges::all_of(DescendantsOf<TfwGridSite>(*pages_), [](TfwGridSite* site) { return site->HandOverInput(); })
        && (!table_.IsEditing() || table_.Post());
}

void AssignmentDialog::Save()
{
    if (!HandOver()) return;
    // The loop below must see all the records, so marks changed and then hidden by a filter are
    // saved too.
    table_.SetFiltered(false);
    // Brings the filter back on the ways out that leave the dialog open: a refused question or an
    // error while writing. Success dismisses it.
    auto stays = qScopeGuard([this] { ApplyFilter(); });
    std::vector<std::pair<QString, Variant>> changed;
    // Compared with the values from the opening, so a mark that was set and cleared again isn't
    // written.
    for (int row = 0; row < table_.RecordCount(); ++row)
        if (const QString id = Cell(row, "ID").ToText(); !Cell(row, "Checked").IsSame(before_[id]))
            changed.emplace_back(id, Cell(row, "Checked"));
    const auto isTaken = [&](const auto& row) { return contents_.isGranted ? row.second.IsNull() : !row.second.ToBool(); };
    // False sorts before true, so what is given comes first and what is taken last. Changes A
    // taken, B given, C taken are written as B, A, C.
    std::ranges::stable_sort(changed, {}, isTaken); // whoever changes his group keeps what both let him have
    // Both ConfirmLostReports and the transaction get this lambda, so it has to bear being run
    // more than once.
    const auto write = [&] {
        for (const auto& [id, checked] : changed) contents_.write(id, checked);
    };
    // The question comes only when something is taken away. If the answer is no, the dialog stays
    // open with its marks.
    if (std::ranges::any_of(changed, isTaken) && !ConfirmLostReports(write)) return;
    // The comma returns true after the writing. An error skips that and the accept() below, so the
    // dialog doesn't close on a failed save.
    GetDB().RunInTransaction([&] { return write(), true; });
    stays.dismiss();
    accept();
}

// The four of them

TfrmRightUserGroupsChange::TfrmRightUserGroupsChange(const QString& user)
    : AssignmentDialog({.form = "frmRightUserGroupsChange",
        .title = InLanguage("Skupiny uživatele", "Modify User Groups"),
        .sql = GroupsWith(Membership("u2g_usgID=usgID AND u2gUser_usgID=" + VarToQuotedStr(user))),
        .columns = {kName, kDescription},
        .filters = {{"usgName", "&Název", "&Name"}, {"usgDesc", "&Popis", "&Description"}},
        .write = [user](const QString& group, const Variant& is) { SetMembership(group, user, is.ToBool(), Revoked::MarkedInvalid); }})
{
}

// The same membership seen from the group: the row is now the user, so the two columns in the
// condition change sides, while SetMembership still takes the group first. MayChange is 1 in all
// rows, as VisibleUsers has already limited them.
TfrmRightGroupUsersChange::TfrmRightGroupUsersChange(const QString& group)
    : AssignmentDialog({.form = "frmRightGroupUsersChange",
        .title = InLanguage("Členové skupiny", "Modify Group Users"),
        .sql = "SELECT usgID AS ID,usgName,usgLoginName,usgDomainLogin,"
            + Membership("u2gUser_usgID=usgID AND u2g_usgID=" + VarToQuotedStr(group))
            + ",CAST(1 AS bit) AS MayChange FROM _UsersGroups WHERE usgID IN (SELECT ID FROM dbo.VisibleUsers(" + Me()
            + ")) ORDER BY usgName",
        .columns = {{"usgName", "Jméno", "Name", 220}, {"usgLoginName", "Přihlašovací jméno", "Login Name", 180},
            {"usgDomainLogin", "Doménové jméno", "Domain Login", 180}},
        .filters = {{"usgName", "&Jméno", "&Name"}, {"usgLoginName", "&Přihlašovací jméno", "&Login Name Filter"},
            {"usgDomainLogin", "&Doménové jméno", "&Domain Login Filter"}},
        .write = [group](const QString& user, const Variant& is) { SetMembership(group, user, is.ToBool(), Revoked::MarkedInvalid); }})
{
}

// Checked holds the IsRO of the group's grant here. The subquery gives null when the group has no
// grant for the right, and null is how "no right" is shown and stored.
TfrmRightObjectGroupsChange::TfrmRightObjectGroupsChange(const QString& right)
    : AssignmentDialog({.form = "frmRightObjectGroupsChange",
        .title = InLanguage("Skupiny s právem", "Modify User Groups"),
        .sql = GroupsWith("(SELECT IsRO FROM dbo.RightGrants(usgID,0) WHERE ID=" + VarToQuotedStr(right) + ") AS Checked"),
        .columns = {kName, kDescription},
        .filters = {{"usgName", "&Název", "&Name"}, {"usgDesc", "&Popis", "&Description"}},
        .isGranted = true,
        .write = [right](const QString& group, const Variant& only) { SetGrant(group, right, Level(only), Revoked::MarkedInvalid); }})
{
}

// Shows the grants of one group twice, as a list and as a tree. Both work on the same table, so a
// right set on one page is there on the other, and Save writes it once. ParentID is in the query
// for the tree.
TfrmRightGroupObjectsChange::TfrmRightGroupObjectsChange(const QString& group)
    : AssignmentDialog({.form = "frmRightGroupObjectsChange",
        .title = InLanguage("Práva skupiny", "Edit Right Object"),
        .sql = QStringLiteral("SELECT ID,ParentID,RName,RType,IsSystem,Struct,LastUpdated,Checked,CAST(1 AS bit) AS MayChange FROM "
                              "dbo.RightGroupObjects(%1,%2) WHERE ID IN (SELECT ID FROM dbo.VisibleRights(%3)) ORDER BY ParentID,RName")
                   .arg(VarToQuotedStr(group), QString::number(GetApp().GetLanguageID()), Me()),
        .columns = {{"RName", "Název", "Name", 240}, {"RType", "Typ", "Type", 110},
            {"IsSystem", "Systémové", "Is System", 80, "TfwCheckBoxProperties"}, {"Struct", "Zařazení", "Structure", 320},
            {"LastUpdated", "Poslední změna", "Last Updated", 145}},
        .filters = {{"RName", "&Název", "&Name"}, {"Struct", "&Zařazení", "&Structure Filter"}},
        .isGranted = true,
        .write = [group](const QString& right, const Variant& only) { SetGrant(group, right, Level(only), Revoked::MarkedInvalid); }})
{
    listPage_->SetCaption(InLanguage("Seznam práv", "Right Object Grid"));
    TfwTabSheet* const page = AddPage(InLanguage("Strom práv", "Right Object Tree"));
    tree_ = new TfwVirtualDBTree(page);
    tree_->setObjectName("vtrRights");
    AddColumns(tree_->View(),
        {{"RName", "Název", "Name", 330}, {"Checked", "Právo", "Right", 110}, {"RType", "Typ", "Type", 130},
            {"LastUpdated", "Poslední změna", "Last Updated", 145}});
    // Checked is the second column here, since the first one carries the nodes of the tree.
    ShowAsAccess(tree_->View().Items(1));
    GetForms()->SetupEditGrid(*tree_);
    tree_->View().OptionsBehavior.GoToNextCellOnEnter = true;
    // A right can be set only on nodes that lie below another one; on those at the top the cell is
    // passed over.
    const auto mayEdit = [this](const TfwGridColumn& column, int record) {
        return column.FieldName() == "Checked" && tree_->NodeOf(record).Parent();
    };
    tree_->View().OnGetCellUse = [mayEdit](TfwGridView&, TfwGridColumn& column, int record) {
        return mayEdit(column, record) ? CellUse::Typed : CellUse::Passed;
    };
    tree_->View().OnEditing = [this, mayEdit](
                                  TfwGridView&, TfwGridColumn& column) { return mayEdit(column, tree_->FocusedNode().Record()); };
    page->layout()->addWidget(tree_);
    tree_->Bind(&source_, {.KeyFieldName = "ID", .ParentFieldName = "ParentID", .ViewFieldName = "RName"});
    // The filter is applied anew for the page that is now shown. The tree needs all the rows,
    // because a node whose parent was filtered out would have no place, and it is opened in full
    // once they are back.
    pages_->OnChange = [this](TfwPageControl&) {
        ApplyFilter();
        if (!FiltersRows()) tree_->ExpandAll(true);
    };
}
