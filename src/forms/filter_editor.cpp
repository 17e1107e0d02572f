/*
 * A dialog for creating, changing, copying and deleting the stored filters of a screen or report.
 * OpenObject must come first, since it finds the data set and the columns that everything else
 * needs; ShowFilters then fills the list and ShowChosen loads the rows of the chosen filter. Edits
 * stay in memory, tracked by modified_, until Save has built the condition and tried it on the
 * database. Actions that would leave the present rows go through Settle, which offers to save
 * them. The loading_ flag keeps values set by code from being taken for the user's choices.
 */
#include "forms/filter_editor.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "core/app.h"
#include "core/pump.h"
#include "core/query_rows.h"
#include "forms/filter_names.h"
#include "forms/filter_params.h"
#include "forms/filter_rows.h"
#include "forms/mdi_form.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include <QBoxLayout>
#include <QLabel>
#include <algorithm>

namespace {

void TellFault(const Error& error) { FwMessageDlg(QStringLiteral("Ve filtru je následující chyba: ") + error.Text(), DialogType::Error); }

}

// False means either that the object couldn't be opened or that nothing was stored, so the caller
// has nothing to reload.
bool EditObjectFilters(int type, const QString& object, const QString& filter)
{
    TfrmFilterAgend dialog(FilterObject(type), object);
    if (!dialog.OpenObject()) return false;
    dialog.ShowFilters(filter);
    dialog.Execute();
    return dialog.IsStored();
}

TfrmFilterAgend::TfrmFilterAgend(FilterObject type, const QString& object)
    : TfwModalForm("frmFilterAgend")
    , type_(type)
    , object_(object)
    , params_(new TfrmFilterParams(this))
{
    setWindowTitle(InLanguage("Filtry", "Filters"));
    auto* const rows = new QVBoxLayout(this);
    BuildHeader(*rows);
    BuildGrid();
    rows->addWidget(grid_, 1);
    BuildButtons(*rows);
    resize(fontMetrics().height() * 66, fontMetrics().height() * 30);
}

// Members such as rows_ are destroyed before QWidget deletes its children, so the grid has to be
// deleted by hand while they still exist.
TfrmFilterAgend::~TfrmFilterAgend()
{
    delete grid_; // it paints with the rows' editors
}

void TfrmFilterAgend::BuildHeader(QBoxLayout& rows)
{
    const auto addCombo = [this](QBoxLayout& line, const char* name) {
        auto* const combo = new TfwImageComboBox(this);
        combo->setObjectName(name);
        combo->GetProperties().DropDownListStyle = DropDownStyle::FixedList;
        combo->GetProperties().ImmediatePost = true;
        line.addWidget(combo, 1);
        return combo;
    };
    auto* const line = new QHBoxLayout;
    label_ = new QLabel(this);
    line->addWidget(label_);
    cboFilters = addCombo(*line, "cboFilters");
    cboFilters->GetProperties().OnInitPopup = [this](CustomEdit&) {
        // Changes are settled before another filter can be picked. The popup is only just opening
        // at this moment, so closing it is put off until this handler has returned.
        if (!Settle(true)) Later(this, [this] { cboFilters->SetDroppedDown(false); });
    };
    cboFilters->GetProperties().OnEditValueChanged = [this](CustomEdit&) {
        // Skipped while ShowFilters sets the value, because that calls ShowChosen itself.
        if (!loading_) Guarded([this] { ShowChosen(); });
    };
    const auto add = [&](const char* name, const QString& hint, const char* picture, void (TfrmFilterAgend::*run)()) {
        // The member pointer is captured by value, as the click comes long after this method has
        // returned.
        TfwButton* const button = AddButton(*line, *this, name, {}, [this, run] { (this->*run)(); });
        button->setToolTip(hint);
        button->SetPngImage(GetPicture(picture));
        return button;
    };
    add("spbAdd", InLanguage("Založit nový", "Create new"), "actNew", &TfrmFilterAgend::CreateFilter);
    btnEdit = add("spbEdit", InLanguage("Název a typ filtru", "Edit current"), "actEdit", &TfrmFilterAgend::EditFilter);
    btnCopy = add("spbCopy", InLanguage("Kopírovat", "Copy from current"), "actEditCopy", &TfrmFilterAgend::CopyFilter);
    btnDelete = add("spbDel", InLanguage("Smazat", "Delete current"), "actDelete", &TfrmFilterAgend::DeleteFilter);
    line->addSpacing(fontMetrics().height());
    line->addWidget(new QLabel(InLanguage("Vlastník", "Owner"), this));
    cboOwner = addCombo(*line, "cboOwner");
    cboOwner->GetProperties().OnEditValueChanged = [this](CustomEdit&) {
        if (!loading_) Guarded([this] { OwnerChanged(); });
    };
    rows.addLayout(line);

    std::vector<ImageComboItem> items;
    for (QueryRows group("SELECT otgID,otgName FROM _ObjectGroup ORDER BY otgName"); group.Next();)
        items.push_back({group.Text("otgID"), group.Text("otgName")});
    cboOwner->GetProperties().Items = items;
    // Only members of the base object group may hand a filter to another owner. UpdateControls
    // doesn't touch this state, so it holds for the life of the dialog.
    cboOwner->setEnabled(GetApp().GetObjectGroupID() == kBaseObjectGroupID);
}

void TfrmFilterAgend::BuildButtons(QBoxLayout& rows)
{
    auto* const line = new QHBoxLayout;
    btnNewRow = AddButton(*line, *this, "btnNewRow", InLanguage("&Nový řádek", "New row"), [this] { AddRow(); });
    btnDeleteRow = AddButton(*line, *this, "btnDeleteRow", InLanguage("Smazat řá&dek", "Delete row"), [this] { DeleteRow(); });
    line->addStretch(1);
    btnSave = AddButton(*line, *this, "btnSave", InLanguage("&Uložit", "&Save"), [this] { Save(); });
    // Takes the path of reject, so unsaved changes are asked about here too.
    AddButton(*line, *this, "btnClose", InLanguage("&Zavřít", "&Close"), [this] { reject(); });
    rows.addLayout(line);
}

// What is filtered

bool TfrmFilterAgend::OpenObject()
{
    const CursorGuard cursor;
    try {
        // Errors from both branches are told here; the branches themselves return false when there
        // is no data set.
        return type_ == FilterObject::Report ? OpenReportData() : OpenScreenData();
    } catch (const Error& error) {
        TellFault(error);
        return false;
    }
}

bool TfrmFilterAgend::OpenScreenData()
{
    form_ = GetActiveMDIForm();
    data_ = GetDEOIntf(form_ ? form_->GetDataSet() : nullptr, true);
    if (!data_) return false;
    // The data set belongs to a form in use, so fields it already has are left alone.
    if (data_->FieldCount() == 0) data_->MakeFields();
    columns_ = ReadFilterColumns(*data_, form_->GetFormViewID(), data_->RecordType);
    // With no captions defined for the view, the columns visible in its grid are offered.
    if (columns_.empty()) columns_ = ShownColumns();
    return true;
}

bool TfrmFilterAgend::OpenReportData()
{
    // The parameters are loaded before params_ is asked for the report's data set.
    params_->LoadReportParams(object_);
    reportData_ = params_->ReportDataSet(object_);
    if (!reportData_) {
        FwMessageDlg(QStringLiteral("Nebyl definován výchozí SQL dotaz pro dataset reportu."), DialogType::Information);
        return false;
    }
    // data_ only borrows the data set: here reportData_ owns it, for a screen the form's side
    // does.
    data_ = reportData_.get();
    data_->MakeFields();
    QString form;
    GetDB().GetStr("SELECT rep_frmID FROM _Reports WHERE repID=" + GetDB().FormatString(object_), form);
    // The captions come from the screen that the report's rep_frmID names.
    columns_ = ReadFilterColumns(*data_, form, {});
    if (columns_.empty()) // nobody has named them
        for (int i = 0; i < data_->FieldCount(); ++i) columns_.push_back(MakeFilterColumn(data_->GetField(i), data_->GetField(i).Name()));
    return true;
}

std::vector<FilterColumn> TfrmFilterAgend::ShownColumns() const
{
    std::vector<FilterColumn> columns;
    const std::unique_ptr<ListControl> list = MakeListControl(form_->GetMainGrid());
    // Views over another data set end the inner loop at once, and hidden columns or those without
    // a field are passed over. Only data and lookup fields are taken.
    for (const TfwGridView* view : list ? list->GetViews() : std::vector<TfwGridView*>())
        for (int i = 0; i < view->ItemCount() && view->DataController.GetDataSet() == data_; ++i)
            if (const Field* const field = view->Items(i).GetField(); field && view->Items(i).Visible())
                if (field->Kind() == FieldKind::Data || field->Kind() == FieldKind::Lookup)
                    columns.push_back(MakeFilterColumn(*field, view->Items(i).DisplayCaption()));
    return columns;
}

// Filters

StoredFilter* TfrmFilterAgend::Current()
{
    // The pointer leads into filters_ and is valid only until that vector changes, so don't use it
    // after ShowFilters or an insertion.
    const auto found = std::ranges::find(filters_, cboFilters->EditValue().ToText(), &StoredFilter::id);
    return found == filters_.end() ? nullptr : &*found;
}

void TfrmFilterAgend::ShowFilters(const QString& chosen)
{
    // Keeps just an unsaved filter that is to be chosen; the rest is read again. With stored A and
    // new N, choosing N gives A, N, while choosing A drops N.
    std::erase_if(filters_, [&](const StoredFilter& filter) { return !filter.isNew || filter.id != chosen; });
    std::vector<StoredFilter> stored = ReadStoredFilters(object_);
    filters_.insert(filters_.begin(), stored.begin(), stored.end());
    loading_ = true;
    std::vector<ImageComboItem> items;
    for (const StoredFilter& filter : filters_) items.push_back({filter.id, filter.ShownName()});
    cboFilters->GetProperties().Items = items;
    // An id that no longer exists leaves nothing chosen.
    cboFilters->SetEditValue(std::ranges::find(filters_, chosen, &StoredFilter::id) != filters_.end() ? Variant(chosen) : Variant());
    loading_ = false;
    ShowChosen();
}

void TfrmFilterAgend::ShowChosen()
{
    const StoredFilter* const filter = Current();
    loading_ = true;
    // Set before the rest, because CanModify reads the owner from this box, and both SetModified
    // and UpdateControls depend on it.
    cboOwner->SetEditValue(filter ? Variant(filter->group) : Variant());
    loading_ = false;
    rows_.clear();
    LoadCommands();
    for (FilterRow& row : filter ? ReadFilterRows(filter->id, columns_) : std::vector<FilterRow>()) {
        // Rows are held by pointer, so their addresses stay the same while the vector grows.
        rows_.push_back(std::make_unique<Row>());
        rows_.back()->data = std::move(row);
    }
    for (const auto& row : rows_) MakeValueEditor(*row);
    ShowRows();
    SetModified(false);
    UpdateControls();
}

bool TfrmFilterAgend::CanModify() const { return GetApp().CanModifyObjectGroup(cboOwner->EditValue().ToText()); }

void TfrmFilterAgend::UpdateControls()
{
    const StoredFilter* const filter = Current();
    const bool canModify = filter && CanModify();
    // The grid is about to be disabled and can't keep the focus, so it moves to the list of
    // filters.
    if (!canModify && grid_->isAncestorOf(focusWidget())) cboFilters->setFocus();
    // Copying needs no right to the original, unlike the controls below.
    btnCopy->setEnabled(filter);
    for (QWidget* control : std::initializer_list<QWidget*>{btnEdit, btnDelete, btnNewRow, btnDeleteRow, grid_})
        control->setEnabled(canModify);
    label_->setText(!filter    ? QStringLiteral("Filtry:")
            : filter->isPublic ? QStringLiteral("Veřejný filtr:")
                               : QStringLiteral("Neveřejný filtr:"));
}

void TfrmFilterAgend::SetModified(bool modified)
{
    // Without the right to modify, nothing counts as changed: Save stays disabled and Settle
    // doesn't ask.
    modified_ = modified && CanModify();
    btnSave->setEnabled(modified_);
}

// Moves a value still being typed into the row's data. The cell editor has to close first, as Post
// can only take what it has passed on; false means that one of them refused.
bool TfrmFilterAgend::HandOver() { return grid_->Site()->CloseEditor(true) && grid_->ActiveView()->DataController.Post(); }

// Tells whether the caller may go on. Yes depends on the success of Save, No throws the changes
// away, and anything else means staying. With canStay false, Cancel isn't offered.
bool TfrmFilterAgend::Settle(bool canStay)
{
    if (!HandOver()) return false;
    if (!modified_) return true;
    const DialogResult answer =
        FwMessageDlg(QStringLiteral("Přejete si uložit změny?"), DialogType::Confirmation, canStay ? mbYesNoCancel : mbYesNo);
    if (answer == DialogResult::Yes) return Save();
    if (answer != DialogResult::No) return false;
    // Copied, because ShowFilters erases the entry that the id comes from. An unsaved filter gives
    // an empty id and so disappears.
    const QString chosen = Current() && !Current()->isNew ? Current()->id : QString();
    Guarded([&] { ShowFilters(chosen); });
    return true;
}

void TfrmFilterAgend::CreateFilter()
{
    if (!Settle(true)) return;
    const QString own = GetApp().GetUserObjectGroupID();
    // The user's own group is preferred; if it may not be modified, the current object group
    // becomes the owner.
    const StoredFilter empty{
        .id = CreateGuidID(), .group = GetApp().CanModifyObjectGroup(own) ? own : GetApp().GetObjectGroupID(), .isNew = true};
    TfrmFilterEdit dialog(QStringLiteral("Nový filtr"), object_, empty);
    if (!dialog.Execute()) return;
    // The filter must be in filters_ before ShowFilters, which keeps a new one only when its id is
    // the chosen one.
    filters_.push_back(dialog.GetFilter());
    ShowFilters(empty.id);
    // Has to follow ShowFilters, which resets the mark through ShowChosen.
    SetModified(true);
    // A filter without rows can't be saved, so the first row is offered at once.
    AddRow();
}

void TfrmFilterAgend::EditFilter()
{
    StoredFilter* const filter = Current();
    if (!filter || !HandOver()) return;
    if (filter->group.isEmpty()) filter->group = GetApp().GetUserObjectGroupID();
    TfrmFilterEdit dialog(QStringLiteral("Změnit filtr"), object_, *filter);
    if (!dialog.Execute()) return;
    *filter = dialog.GetFilter();
    // Only the shown name is replaced. ShowFilters would read the rows again and lose edits not
    // yet saved.
    std::vector<ImageComboItem> items = cboFilters->GetProperties().Items();
    for (ImageComboItem& item : items)
        if (item.value == Variant(filter->id)) item.description = filter->ShownName();
    cboFilters->GetProperties().Items = items;
    UpdateControls();
    SetModified(true);
}

void TfrmFilterAgend::CopyFilter()
{
    // Current is asked again because Settle may have dropped an unsaved filter and left nothing
    // chosen.
    if (!Current() || !Settle(true) || !Current()) return;
    const QString copy = CopyStoredFilter(Current()->id);
    stored_ = true;
    ShowFilters(copy);
}

void TfrmFilterAgend::DeleteFilter()
{
    const StoredFilter* const filter = Current();
    if (!filter) return;
    const QString question = QStringLiteral("Skutečně si přejete smazat tuto položku?");
    if (GetDB().GetConfirmDelete() && FwMessageDlg(question, DialogType::Confirmation, mbYesNo) != DialogResult::Yes) return;
    // A new filter exists only in memory, and ShowFilters below drops it.
    if (!filter->isNew) {
        DeleteStoredFilter(filter->id);
        stored_ = true;
    }
    ShowFilters({});
}

void TfrmFilterAgend::OwnerChanged()
{
    StoredFilter* const filter = Current();
    if (!filter || !HandOver()) return;
    const QString chosen = cboOwner->EditValue().IsEmpty() ? GetApp().GetUserObjectGroupID() : cboOwner->EditValue().ToText();
    // An owner can have one public default for an object. If the chosen one already has it, the
    // group stays and the box goes back to the former owner.
    const bool isTaken = filter->isPublic && filter->isDefault && HasPublicDefault(object_, filter->id, chosen);
    if (!isTaken) filter->group = chosen;
    loading_ = true;
    cboOwner->SetEditValue(filter->group);
    loading_ = false;
    if (isTaken) return void(FwMessageDlg(OneDefaultOnly(), DialogType::Information));
    UpdateControls();
    SetModified(true);
}

// Saving

void TfrmFilterAgend::Try(const QString& condition, const std::vector<FilterRow>& rows)
{
    // The rows' questions get sample answers first, then the remaining macros are replaced by the
    // general tools.
    const QString tried = GetTools().ReplaceMacros(WithTestAnswers(condition, rows, columns_, data_->GetFactory()), true, form_);
    // Runs on a data set of its own with the same statements, macros and resolver, so the data
    // shown in the form isn't disturbed.
    const std::unique_ptr<IfwDEO> test = data_->GetFactory().CreateDS(data_->GetBaseSQL());
    test->GetStatements() = data_->GetStatements();
    test->CopyMacros(*data_);
    test->MacroResolver = data_->MacroResolver;
    // The database checks names and types but returns no rows. The brackets matter: in a OR b AND
    // 1<>1 the last test would bind to b alone, and rows matching a would come back.
    test->GetSQLIntf().SetFilter('(' + tried + ") AND 1<>1");
    // For a report, the parameters were already loaded by OpenReportData.
    if (form_) {
        const QString owner = form_->GetStoreCondition();
        params_->ClearParams(fpDataSetParam);
        params_->LoadDataSetParams(owner.isEmpty() ? form_->GetFormViewID() : owner, data_->GetBaseSQL(), false, tried);
    }
    params_->ApplyDataSetParams(*test);
    test->Open();
}

bool TfrmFilterAgend::Save()
{
    StoredFilter* const filter = Current();
    // Must precede the copying of rows, or the value being typed would be missing from them.
    if (!HandOver()) return false;
    if (!filter) return true;
    std::vector<FilterRow> rows;
    for (const auto& row : rows_) rows.push_back(row->data);
    // Numbering comes before the condition, since the macros in it are named after the rows'
    // numbers, such as #Row2#.
    NumberFilterRows(rows);
    const CursorGuard cursor;
    // Works on a copy, so a condition that fails the trial leaves the filter as it was.
    StoredFilter changed = *filter;
    try {
        changed.condition = MakeFilterCondition(rows, columns_, data_->GetFactory());
        Try(changed.condition, rows);
    } catch (const Error& error) {
        TellFault(error);
        return false;
    }
    bool done = false;
    Guarded([&] {
        SaveStoredFilter(type_, object_, changed, rows, columns_);
        // Set as soon as the filter is stored, so a failure while refreshing the list doesn't make
        // it count as unsaved.
        done = stored_ = true;
        // Otherwise ShowFilters would keep this entry next to the one it reads from the database.
        filter->isNew = false;
        ShowFilters(changed.id);
    });
    return done;
}

void TfrmFilterAgend::reject()
{
    // The dialog stays open when a value is refused or saving fails. Accepted tells that something
    // was stored at some time, even if the last changes were dropped.
    if (Settle(false)) done(stored_ ? Accepted : Rejected);
}
