// The rows of a condition in the filter editor: each value has the editor that suits its column, operator and kind.
#include "forms/filter_rows.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/date_edit.h"
#include "controls/edit_kinds.h"
#include "controls/grid.h"
#include "controls/lookup_edit.h"
#include "core/app.h"
#include "core/pump.h"
#include "forms/forms.h"
#include "forms/input_dialogs.h"
#include "forms/mdi_form.h"
#include "forms/query_def.h"
#include "forms/text_dialogs.h"
#include "shell/guard.h"
#include <algorithm>

namespace {

std::vector<ComboItem> Texts(std::initializer_list<const char*> texts)
{
    std::vector<ComboItem> items;
    for (const char* text : texts) items.emplace_back(text);
    return items;
}

// The class is set before the cast: static_cast checks nothing, so GetProperties must already
// return combo box properties.
void SetFixedTexts(TfwGridColumn& column, std::vector<ComboItem> texts)
{
    column.SetPropertiesClass("TfwComboBoxProperties");
    auto& list = static_cast<TfwComboBoxProperties&>(column.GetProperties());
    list.DropDownListStyle = DropDownStyle::FixedList;
    list.ImmediatePost = true;
    list.Items = std::move(texts);
}

// Cells hold an item's value and show its description: with {1, "Funkce"} the cell shows Funkce
// and holds 1.
void SetChoices(TfwGridColumn& column, std::vector<ImageComboItem> items)
{
    column.SetPropertiesClass("TfwImageComboBoxProperties");
    auto& list = static_cast<TfwImageComboBoxProperties&>(column.GetProperties());
    list.DropDownListStyle = DropDownStyle::FixedList;
    list.ImmediatePost = true;
    list.Items = std::move(items);
}

// What may stand for a value of the type, offered beside what is typed
std::vector<ComboItem> FunctionsFor(FieldType type)
{
    if (type == FieldType::Date) return Texts({"#DATE#", "#DATE+1#"});
    if (type == FieldType::DateTime || type == FieldType::TimeStamp) return Texts({"#NOW#", "#DATE#", "#DATE+1#"});
    // Numbers, times and truth values get an empty list here, so a function for them has to be
    // typed.
    return IsTextType(type) ? Texts({"#USERNAME#", "#USERFULLNAME#"}) : std::vector<ComboItem>();
}

// Gives nullptr for types without an editor of their own, such as texts; MakeValueEditor then
// falls back to its text editor. Currency is tested before IsNumberType so that it gets its own
// editor whatever IsNumberType answers.
std::unique_ptr<EditProperties> ConstantEditor(FieldType type)
{
    if (type == FieldType::Boolean) return CreateEditProperties("TfwCheckBoxProperties");
    if (type == FieldType::Currency) return CreateEditProperties("TfwCurrencyEditProperties");
    if (IsNumberType(type)) return CreateEditProperties("TfwNumberEditProperties");
    if (type == FieldType::Time) return CreateEditProperties("TfwTimeEditProperties");
    if (!IsDateType(type)) return nullptr;
    auto date = std::make_unique<TfwDateEditProperties>();
    // A plain Date neither shows nor stores a time; the other date types do both, so the time of
    // day isn't lost.
    date->SaveTime = type != FieldType::Date;
    date->ShowTime = type != FieldType::Date;
    return date;
}

}

// Builds the grid once; the records come later from ShowRows. Record i stands for rows_[i], and
// the handlers here and the code below rely on that.
void TfrmFilterAgend::BuildGrid()
{
    grid_ = new TfwGrid(this);
    grid_->setObjectName("grdFilter");
    TfwGridView& view = grid_->AddView("TfwGridTableView", "grdFilterView");
    BuildColumns(view);
    GetForms()->SetupEditGrid(*grid_);
    view.OptionsView.GroupByBox = false;
    view.OptionsView.ColumnAutoWidth = true;
    // The user can't sort by another column: the order that the numbers in number_ give has to
    // stay visible.
    view.OptionsCustomize.ColumnSorting = false;
    view.OptionsCustomize.ColumnMoving = false;
    // Rows come and go through AddRow and DeleteRow, which change rows_ and the records together.
    // If the grid added or removed records itself, the indexes would no longer match.
    view.OptionsData.Inserting = false;
    view.OptionsData.Appending = false;
    view.OptionsData.Deleting = false;
    view.OnEditValueChanged = [this](TfwGridView&, TfwGridColumn& item) { Guarded([&] { CellChanged(item); }); };
    view.OnGetCellUse = [this](TfwGridView&, TfwGridColumn& item, int record) { return UseOf(item, record); };
}

void TfrmFilterAgend::BuildColumns(TfwGridView& view)
{
    // The pointers are kept in members because UseOf and CellChanged recognize a column by its
    // address, not by its name.
    const auto column = [&](const char* name, const QString& caption, int width) {
        TfwGridColumn& item = view.CreateItem();
        item.setObjectName(name);
        item.Caption = caption;
        item.Width = width;
        return &item;
    };
    number_ = column("colRow", InLanguage("Řádek", "Row"), 70);
    open_ = column("colOpen", "(", 45);
    column_ = column("colColumn", InLanguage("Sloupec", "Column"), 160);
    operation_ = column("colOperator", "Oper.", 80);
    ask_ = column("colAsk", InLanguage("Dotaz", "Ask"), 45);
    valueType_ = column("colValueType", InLanguage("Typ hodnoty", "Value Type"), 95);
    value_ = column("colValue", InLanguage("Hodnota", "Value"), 165);
    default_ = column("colDefault", InLanguage("Hodnota z SQL", "Value SQL"), 110);
    close_ = column("colClose", ")", 45);
    next_ = column("colNext", InLanguage("Spojka", "Row op."), 60);

    number_->SetPropertiesClass("TfwSpinEditProperties");
    // Sorts what is shown, not rows_: a changed number can move a row on the screen while rows_
    // keeps its order.
    number_->SetSortOrder(SortOrder::Ascending);
    SetFixedTexts(*open_, Texts({"", "(", "((", "(((", "((((", "((((("}));
    SetFixedTexts(*close_, Texts({"", ")", "))", ")))", "))))", ")))))"}));
    SetFixedTexts(*next_, Texts({"", "AND", "OR"}));
    ask_->SetPropertiesClass("TfwCheckBoxProperties");
    ask_->GetProperties().ImmediatePost = true;
    // The values must be the numbers of FilterValueType: ShowRows writes the kind as int and
    // CellChanged casts the cell back.
    SetChoices(*valueType_, {{0, "Konstanta"}, {1, "Funkce"}, {2, "Seznam"}, {3, "Výraz"}});
    // The editor for operators is shared by rows of the same sort, while the one for values below
    // belongs to its row. Both lambdas check the record, as the grid may ask about one that rows_
    // doesn't have.
    operation_->OnGetProperties = [this](TfwGridColumn&, int record) {
        return record >= 0 && record < int(rows_.size()) ? &Operations(rows_[size_t(record)]->data) : nullptr;
    };
    value_->OnGetProperties = [this](TfwGridColumn&, int record) {
        return record >= 0 && record < int(rows_.size()) ? rows_[size_t(record)]->value.get() : nullptr;
    };
}

CellUse TfrmFilterAgend::UseOf(const TfwGridColumn& item, int record) const
{
    if (record < 0 || record >= int(rows_.size())) return CellUse::Passed;
    const FilterRow& row = rows_[size_t(record)]->data;
    // Stands before the next test because value_ is also among the typed columns: a row whose
    // operator takes no value must answer Closed for it.
    if ((&item == value_ || &item == ask_ || &item == default_) && !row.HasValue()) return CellUse::Closed;
    return &item == column_ || &item == operation_ || &item == value_ || &item == next_ ? CellUse::Typed : CellUse::Passed;
}

// Ignores case. Gives nullptr for a row with no column chosen or one that columns_ doesn't know,
// so callers must test it. The pointer leads into columns_ and is good only while that stays
// unchanged.
const FilterColumn* TfrmFilterAgend::ColumnOf(const FilterRow& row) const
{
    const auto found = std::ranges::find_if(
        columns_, [&](const FilterColumn& column) { return column.field.compare(row.column, Qt::CaseInsensitive) == 0; });
    return found == columns_.end() ? nullptr : &*found;
}

// Made at first need and kept, one list for each mix of the two conditions. The returned object is
// shared between rows, so changing it for one row would change it for others.
EditProperties& TfrmFilterAgend::Operations(const FilterRow& row)
{
    const FilterColumn* const column = ColumnOf(row);
    // Masks suit what is left after these exclusions, numbers included. A column with a lookup is
    // left out, as its value is picked from a list.
    const bool takesMasks =
        column && !column->lookup && column->type != FieldType::Unknown && column->type != FieldType::Boolean && !IsDateType(column->type);
    const bool takesLists = row.valueType == FilterValueType::Expression;
    // The index runs from 0 to 3: masks without lists give 1, lists without masks 2, both 1 + 2 =
    // 3, and then the list has 8 + 2 + 2 = 12 operators.
    std::unique_ptr<EditProperties>& known = operations_[takesMasks + 2 * takesLists];
    if (known) return *known;
    // Typing "<" finds the first that begins so.
    std::vector<ComboItem> texts = Texts({"=", "<", ">", "<>", "<=", ">=", "IS NULL", "IS NOT NULL"});
    if (takesMasks) texts.insert(texts.end(), {"LIKE", "NOT LIKE"});
    if (takesLists) texts.insert(texts.end(), {"IN", "NOT IN"});
    auto list = std::make_unique<TfwComboBoxProperties>();
    list->DropDownListStyle = DropDownStyle::FixedList;
    list->ImmediatePost = true;
    list->Items = texts;
    known = std::move(list);
    return *known;
}

// Has to run again when a row's column, kind of value or need for a mask changes. Masks and
// expressions skip the special editors and end as plain text; for the rest the first fitting
// branch wins: stored list, the field's own list, functions, constant.
void TfrmFilterAgend::MakeValueEditor(Row& row)
{
    const FilterColumn* const column = ColumnOf(row.data);
    // A row without a known column is treated as text, so a constant in it can still be typed.
    const FieldType type = column ? column->type : FieldType::String;
    const FilterValueType kind = row.data.valueType;
    const bool isText = row.data.IsMask() || kind == FilterValueType::Expression;
    // The old editor goes before the lists are set up anew, since it may still read them. An empty
    // pointer also tells the test below that no branch has made an editor.
    row.value = nullptr;
    if (!isText && (kind == FilterValueType::List || (column && column->lookup && kind == FilterValueType::Function)))
        OpenList(row);
    else if (!isText && column && column->lookup && column->lookup->LookupDataSet) {
        // Reached only when the lookup has a data set; without one the column is edited by its
        // type, like any other.
        row.value = CreateEditProperties("TfwLookupComboBoxProperties");
        SetUpFieldList(*column->lookup, row.fieldList, dynamic_cast<LookupProperties&>(*row.value));
    } else if (!isText && kind == FilterValueType::Function) {
        auto list = std::make_unique<TfwComboBoxProperties>(); // takes other texts too
        list->Items = FunctionsFor(type);
        row.value = std::move(list);
    } else if (!isText)
        row.value = ConstantEditor(type);
    // Texts, masks, expressions and types without a special editor arrive here. The button opens
    // the value in a window of its own, for long texts.
    if (!row.value) {
        row.value = CreateEditProperties("TfwMaskEditProperties");
        row.value->Buttons = {EditButton(EditButton::Kind::Ellipsis)};
        // Put off with Later because the click comes from inside the editor, and EditText hands
        // over the grid's edit and refills the records. Guarded stands inside too, as the work
        // runs after the click has returned.
        row.value->OnButtonClick = [this](CustomEdit&, int) { Later(this, [this] { Guarded([this] { EditText(); }); }); };
    }
    row.value->ImmediatePost = true;
}

// A list that can't be read stays empty.
void TfrmFilterAgend::OpenList(Row& row)
{
    // The editor and its buttons are ready before anything is read, so another list can be chosen
    // even when the present one fails to open.
    row.value = CreateEditProperties("TfwLookupComboBoxProperties");
    row.value->Buttons = {EditButton(EditButton::Kind::DropDown), EditButton(EditButton::Kind::Ellipsis)};
    // ChooseCommand ends in MakeValueEditor, which destroys these very properties together with
    // this handler. Run directly, it would delete the code's own captures under it.
    row.value->OnButtonClick = [this](CustomEdit&, int) { Later(this, [this] { Guarded([this] { ChooseCommand(&FilterRow::list); }); }); };
    try {
        if (row.list.OpenCommand(row.data.list.isEmpty() ? Variant() : Variant(row.data.list), form_))
            row.list.SetUp(dynamic_cast<LookupProperties&>(*row.value));
    } catch (const Error&) {
    }
}

// Fills the choice of stored lists for default_. ChooseCommand calls it again after an
// administrator has edited a command, so that a new or renamed one shows up.
void TfrmFilterAgend::LoadCommands()
{
    const SqlResult found = GetDB().Run(SharedCommands());
    // The blank first item lets the user take a choice back. Its null matches what ShowRows writes
    // for an empty defaultList.
    std::vector<ImageComboItem> items{{Variant(), QString()}};
    // The ID is trimmed so that padding from the database doesn't keep it from matching the ID
    // stored in a row.
    for (int row = 0; row < found.sets.at(0).Rows(); ++row)
        items.push_back({found.sets[0].At(row, 0).ToText().trimmed(), found.sets[0].At(row, 1).ToText()});
    SetChoices(*default_, items);
    if (!GetApp().IsAdmin()) return; // they alone write SQL
    default_->GetProperties().Buttons = {EditButton(EditButton::Kind::DropDown), EditButton(EditButton::Kind::Ellipsis)};
    default_->GetProperties().OnButtonClick = [this](CustomEdit&, int button) {
        // Button 0 is the drop-down, which must not open the window; 1 is the ellipsis.
        if (button > 0) Later(this, [this] { Guarded([this] { ChooseCommand(&FilterRow::defaultList); }); });
    };
}

// The rows on the screen

void TfrmFilterAgend::ShowRows()
{
    // The choices of columns depend on columns_, so they are set anew on each call, ordered by
    // caption as the user reads them.
    std::vector<ImageComboItem> columns;
    for (const FilterColumn& column : columns_) columns.push_back({column.field, column.caption});
    std::ranges::sort(
        columns, [](const ImageComboItem& a, const ImageComboItem& b) { return Variant::Compare(a.description, b.description) < 0; });
    SetChoices(*column_, columns);

    TfwGridDataController& data = grid_->ActiveView()->DataController;
    data.BeginUpdate();
    // After this the records match rows_ one to one, and the loop overwrites the ten cells of
    // each.
    data.SetRecordCount(int(rows_.size()));
    for (int i = 0; i < int(rows_.size()); ++i) {
        const FilterRow& row = rows_[size_t(i)]->data;
        const FilterColumn* const column = ColumnOf(row);
        // A known column is written in the spelling of its field, so that it matches an item of
        // the choice. An unknown one keeps the row's own text instead of being lost.
        const std::pair<TfwGridColumn*, Variant> cells[] = {{number_, row.number}, {open_, row.open},
            {column_, column ? column->field : row.column}, {operation_, row.operation}, {ask_, row.ask}, {valueType_, int(row.valueType)},
            {value_, row.value}, {default_, row.defaultList.isEmpty() ? Variant() : Variant(row.defaultList)}, {close_, row.close},
            {next_, row.next}};
        for (const auto& [item, value] : cells) data.SetValue(i, item->Data(), value);
    }
    data.EndUpdate();
}

// Null when nothing is focused or the record has no row. The row stays owned by rows_, so the
// pointer must not be used after the row is erased.
TfrmFilterAgend::Row* TfrmFilterAgend::FocusedRow() const
{
    const int record = grid_->ActiveView()->DataController.FocusedRecord();
    return record < 0 || record >= int(rows_.size()) ? nullptr : rows_[size_t(record)].get();
}

// Reads the whole focused row back from the cells, then compares it with its former state to see
// whether the value still fits. Cells are the source here; in ShowRows it is the other way round.
void TfrmFilterAgend::CellChanged(const TfwGridColumn& item)
{
    TfwGridDataController& cells = grid_->ActiveView()->DataController;
    Row* const row = FocusedRow();
    if (!row) return;
    const int record = cells.FocusedRecord();
    const auto text = [&](const TfwGridColumn* column) { return cells.Value(record, column->Data()).ToText(); };
    FilterRow& data = row->data;
    const FilterRow before = data;
    data.number = int(cells.Value(record, number_->Data()).ToInt());
    data.open = text(open_);
    data.column = text(column_);
    data.operation = text(operation_);
    data.ask = cells.Value(record, ask_->Data()).ToBool();
    data.valueType = FilterValueType(cells.Value(record, valueType_->Data()).ToInt());
    data.value = cells.Value(record, value_->Data());
    data.defaultList = text(default_);
    data.close = text(close_);
    data.next = text(next_);
    SetModified(true);
    // A value for another column, kind or sort of operator would mean something else, so it can't
    // stay.
    const bool isOtherValue = data.column != before.column || data.valueType != before.valueType || data.IsMask() != before.IsMask();
    // An edit of the value itself stops here: replacing its editor would pull it away from under
    // the user. Changes that leave the meaning of the value alone, such as a parenthesis or AND to
    // OR, stop here too.
    if (&item == value_ || !(isOtherValue || data.HasValue() != before.HasValue())) return;
    if (isOtherValue || !data.HasValue()) {
        const FilterColumn* const column = ColumnOf(data);
        // A check box has no blank state to start from here: a constant for a Boolean column
        // begins as true, other values as null.
        const bool isTicked = column && column->type == FieldType::Boolean && data.valueType == FilterValueType::Constant;
        data.value = isTicked ? Variant(true) : Variant();
        // The cell must follow, since the next change reads the value back from it and would bring
        // the old one back.
        cells.SetValue(record, value_->Data(), data.value);
    }
    MakeValueEditor(*row);
}

// Gives up when HandOver refuses, so the refill below doesn't run over an edit that is still open.
void TfrmFilterAgend::AddRow()
{
    if (!HandOver()) return;
    int last = 0;
    // Counts from the highest number, not from how many rows there are: after 1, 2 and 5 comes 6,
    // which sorts last.
    for (const auto& row : rows_) last = std::max(last, row->data.number);
    rows_.push_back(std::make_unique<Row>());
    rows_.back()->data.id = CreateGuidID();
    rows_.back()->data.number = last + 1;
    // Made before ShowRows, because the grid asks value_ for this editor once the record exists.
    MakeValueEditor(*rows_.back());
    ShowRows();
    SetModified(true);
    grid_->ActiveView()->DataController.FocusRecord(int(rows_.size()) - 1);
    grid_->ActiveView()->Controller.SetFocusedItem(column_);
    grid_->setFocus();
}

void TfrmFilterAgend::DeleteRow()
{
    grid_->Site()->CloseEditor(false);
    // Taken before the records are dropped, as the focus is lost with them.
    const Row* const focused = FocusedRow();
    if (!focused) return;
    // The records go first: while they exist, the grid may use the value editor that is destroyed
    // with the row. ShowRows then builds them again from the rows that are left.
    grid_->ActiveView()->DataController.SetRecordCount(0);
    std::erase_if(rows_, [&](const auto& row) { return row.get() == focused; });
    ShowRows();
    SetModified(true);
}

// Windows of their own for a cell

void TfrmFilterAgend::ChooseCommand(QString FilterRow::*command)
{
    // The member pointer tells which command is meant: list, for the row's value, or defaultList.
    Row* const row = FocusedRow();
    if (!row || !HandOver()) return;
    Variant chosen = (row->data.*command).isEmpty() ? Variant() : Variant(row->data.*command);
    // Administrators edit the query itself, new or existing; others pick one of the shared
    // commands. Cancelling either way leaves the row as it was.
    if (GetApp().IsAdmin()) {
        TfwQueryDefHelper query;
        query.Load(chosen, row->data.id);
        if (!query.Edit(qdListMode | qdConnection)) return;
        chosen = query.CommandID;
        LoadCommands();
    } else if (!InputSelectDlg(InLanguage("Seznam hodnot", "List of values"), InLanguage("Seznam:", "List:"), SharedCommands(), "sqcID",
                   "name", chosen))
        return;
    row->data.*command = chosen.ToText();
    // A value picked from the former list need not exist in the new one. With defaultList the
    // value stays.
    if (command == &FilterRow::list) row->data.value = {};
    // Opens the list anew for the row, before ShowRows lets the grid ask for the editor.
    MakeValueEditor(*row);
    ShowRows();
    SetModified(true);
}

// Works on a copy of the text, so a cancelled window changes nothing. The answer goes into the row
// first and reaches the cell through ShowRows.
void TfrmFilterAgend::EditText()
{
    Row* const row = FocusedRow();
    if (!row || !HandOver()) return;
    QString text = row->data.value.ToText();
    if (!EditNote(text)) return;
    row->data.value = text;
    ShowRows();
    SetModified(true);
}
