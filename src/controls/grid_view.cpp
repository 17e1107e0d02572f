// Views: their kinds, items, events and data settings.
#include "controls/grid_view.h"
#include "controls/chart_view.h"
#include "controls/custom_edit.h"
#include "controls/edit_repository.h"
#include "controls/grid_site.h"
#include <QGuiApplication>
#include <QScopeGuard>
#include <algorithm>
#include <tuple>

namespace {
using Kind = TfwGridView::Kind;
constexpr GridViewKind kGridViewKinds[] = {
    {"TfwGridTableView", "Table", "TfwGridColumn", Kind::Table, false},
    {"TfwGridBandedTableView", "Banded Table", "TfwGridBandedColumn", Kind::Banded, false},
    {"TfwGridCardView", "Card View", "TfwGridCardViewRow", Kind::Card, false},
    {"TfwGridChartView", "Chart View", "TfwGridChartSeries", Kind::Chart, false},
    {"TfwGridDBTableView", "DB Table", "TfwGridDBColumn", Kind::Table, true},
    {"TfwGridDBBandedTableView", "DB Banded Table", "TfwGridDBBandedColumn", Kind::Banded, true},
    {"TfwGridDBCardView", "DB Card View", "TfwGridDBCardViewRow", Kind::Card, true},
    {"TfwGridDBChartView", "DB Chart View", "TfwGridDBChartSeries", Kind::Chart, true},
};

const GridViewKind& KindOf(const TfwGridView& view)
{
    return *std::ranges::find_if(
        kGridViewKinds, [&](const GridViewKind& k) { return k.kind == view.GetKind() && k.bound == view.IsBound(); });
}

// Room for what a field usually holds, in pixels.
int UsualWidth(const Field& field)
{
    constexpr int kLetter = 7, kMargins = 12, kWidestText = 30;
    int letters = field.DisplayWidth;
    if (letters <= 0)
        letters = field.Type() == FieldType::Boolean ? 5 : IsTextType(field.Type()) ? std::clamp(field.Size, 6, kWidestText) : 11;
    letters = std::max(letters, std::min(int(field.Label().size()), kWidestText));
    return letters * kLetter + kMargins;
}
}

std::span<const GridViewKind> GridViewKinds() { return kGridViewKinds; }

std::unique_ptr<TfwGridView> CreateGridView(const QString& className, const QString& name)
{
    for (const GridViewKind& kind : kGridViewKinds) {
        if (className.compare(QLatin1String(kind.className), Qt::CaseInsensitive) != 0) continue;
        if (kind.kind == Kind::Chart) return std::make_unique<TfwGridChartView>(kind.bound, name);
        return std::make_unique<TfwGridView>(kind.kind, kind.bound, name);
    }
    return nullptr;
}

// The data controller's settings under the names of stored layouts.
struct TfwGridView::ControllerSettings : PropertyOwner {
    explicit ControllerSettings(TfwGridView& view)
        : PropertyOwner(&view, "DataController")
        , data(view.DataController)
        , options{{"dcoAnsiSort", &data.AnsiSort}, {"dcoCaseInsensitive", &data.SortCaseInsensitive},
              {"dcoGroupsAlwaysExpanded", &data.GroupsAlwaysExpanded}}
        , summary{{"soNullIgnore", &data.SummaryNullIgnore}, {"soSelectedRecords", &data.SummarySelectedRecords}}
        , filter{{"fcoCaseInsensitive", &data.FilterCaseInsensitive}}
    {
    }
    void Set(const std::vector<NamedSwitch>& switches, const Variant& value)
    {
        SwitchesFromText(switches, value.ToText());
        data.Refresh();
    }
    void Set(bool& setting, const Variant& value)
    {
        setting = value.ToBool(setting);
        data.Refresh();
    }
    TfwGridDataController& data;
    std::vector<NamedSwitch> options, summary, filter;
    LinkedProperty Options{this, "Options", [this] { return SwitchesToText(options); }, [this](const Variant& v) { Set(options, v); }};
    LinkedProperty SummaryOptions{
        this, "Summary.Options", [this] { return SwitchesToText(summary); }, [this](const Variant& v) { Set(summary, v); }};
    LinkedProperty FilterOptions{
        this, "Filter.Options", [this] { return SwitchesToText(filter); }, [this](const Variant& v) { Set(filter, v); }};
    LinkedProperty GridMode{
        this, "DataModeController.GridMode", [this] { return data.GridMode; }, [this](const Variant& v) { Set(data.GridMode, v); }};
    LinkedProperty SmartRefresh{this, "DataModeController.SmartRefresh", [this] { return data.SmartRefresh; },
        [this](const Variant& v) { Set(data.SmartRefresh, v); }};
    LinkedProperty SyncMode{
        this, "DataModeController.SyncMode", [this] { return data.SyncMode; }, [this](const Variant& v) { Set(data.SyncMode, v); }};
};

TfwGridView::TfwGridView(Kind kind, bool bound, const QString& name)
    : kind_(kind)
    , bound_(bound)
    , controllerSettings_(std::make_unique<ControllerSettings>(*this))
{
    setObjectName(name);
    Bands.Add();
    DataController.SetOwner(this);
    DataController.OnChange = [this](int changes) { DataChanged(changes); };
    DataController.BeforeFocusChange = [this] {
        return (!observer_ || observer_->HandOverInput()) && (!OnCanFocusRecord || OnCanFocusRecord(*this));
    };
    DataController.OnUpdateData = [this] {
        if (observer_ && !observer_->HandOverInput()) throw SilentAbort();
    };
    // Later: the post that is refused is still on its way.
    DataController.OnFocusField = [this](Field& field) {
        QMetaObject::invokeMethod(
            this, [this, name = field.Name()] { MendField(name); }, Qt::QueuedConnection);
    };
    ApplyOptions();
}

TfwGridView::~TfwGridView()
{
    DataController.OnChange = {};
    observer_ = nullptr;
    ClearItems();
}

QString TfwGridView::ClassName() const { return QString::fromLatin1(KindOf(*this).className); }

// Items

TfwGridColumn& TfwGridView::CreateItem(const QString& fieldName)
{
    items_.push_back(std::make_unique<TfwGridColumn>(*this));
    TfwGridColumn& item = *items_.back();
    if (!fieldName.isEmpty()) item.SetFieldName(fieldName);
    item.SetColIndex(ItemCount() - 1);
    LayoutChanged();
    return item;
}

void TfwGridView::DeleteItem(TfwGridColumn& item)
{
    if (observer_) observer_->ViewChanged(TfwGridDataController::Fields); // it may hold the item
    if (previewColumn_ == &item) SetPreviewColumn(nullptr);
    for (TfwGridColumn** held : {&Controller.focusedItem_, &Controller.anchorItem_})
        if (*held == &item) *held = nullptr;
    std::erase_if(items_, [&](const auto& i) { return i.get() == &item; });
    LayoutChanged();
}

void TfwGridView::ClearItems()
{
    if (observer_) observer_->ViewChanged(TfwGridDataController::Fields);
    SetPreviewColumn(nullptr);
    Controller.focusedItem_ = Controller.anchorItem_ = nullptr;
    items_.clear();
    LayoutChanged();
}

TfwGridColumn* TfwGridView::GetColumnByFieldName(const QString& fieldName) const
{
    const auto item =
        std::ranges::find_if(items_, [&](const auto& i) { return i->FieldName().compare(fieldName, Qt::CaseInsensitive) == 0; });
    return item == items_.end() ? nullptr : item->get();
}

TfwGridColumn* TfwGridView::ItemOf(const GridDataColumn* column) const
{
    const auto item = std::ranges::find_if(items_, [&](const auto& i) { return &i->Data() == column; });
    return item == items_.end() ? nullptr : item->get();
}

std::vector<TfwGridColumn*> TfwGridView::VisibleItems() const
{
    std::vector<TfwGridColumn*> items;
    for (const auto& item : items_)
        if (item->Visible() && (item->GroupIndex() < 0 || kind_ == Kind::Card) && (item.get() != previewColumn_ || !previewVisible_))
            items.push_back(item.get());
    if (kind_ != Kind::Banded) return items;
    const auto place = [this](const TfwGridColumn* item) {
        const int band = item->BandIndex();
        const int side = band < 0 || band >= Bands.Count()     ? 3
            : Bands.Items(band).FixedKind() == FixedKind::Left ? 0
            : Bands.Items(band).FixedKind() == FixedKind::None ? 1
                                                               : 2;
        return std::tuple(side, band, item->RowIndex(), item->ColIndex());
    };
    std::erase_if(items, [this](const TfwGridColumn* item) {
        return item->BandIndex() < 0 || item->BandIndex() >= Bands.Count() || !Bands.Items(item->BandIndex()).Visible();
    });
    std::ranges::stable_sort(items, [&](const TfwGridColumn* a, const TfwGridColumn* b) { return place(a) < place(b); });
    return items;
}

void TfwGridView::SetPreviewVisible(bool visible)
{
    previewVisible_ = visible;
    ApplyOptions();
}

void TfwGridView::SetPreviewColumn(TfwGridColumn* item)
{
    previewColumn_ = item;
    ApplyOptions();
}

void TfwGridView::SetCardExpanded(int record, bool expanded)
{
    const Bookmark card = DataController.BookmarkOf(record);
    if (expanded)
        closedCards_.remove(card);
    else
        closedCards_.insert(card);
    LayoutChanged();
}

const TfwStyle* TfwGridView::ContentStyleOf(int record, TfwGridColumn* item)
{
    const TfwStyle* style = Styles.OnGetContentStyle ? Styles.OnGetContentStyle(*this, record, item) : nullptr;
    return style || !item ? style : item->ContentStyle();
}

CellUse TfwGridView::UseOf(TfwGridColumn& item, int record)
{
    if (!item.Visible() || !item.Options.Focusing()) return CellUse::Closed;
    const CellUse use = OnGetCellUse && record >= 0 ? OnGetCellUse(*this, item, record) : CellUse::Typed;
    return use == CellUse::Typed && !item.CanEdit() ? CellUse::Passed : use;
}

// Changes

void TfwGridView::LayoutChanged()
{
    if (observer_) observer_->ViewChanged(GridViewObserver::Layout);
}

void TfwGridView::ApplyOptions()
{
    DataController.MultiSelect = OptionsSelection.MultiSelect();
    DataController.SetGroupFooters(OptionsView.GroupFooters());
    DataController.SetPreview(previewVisible_ && previewColumn_ ? &previewColumn_->Data() : nullptr);
    LayoutChanged();
}

void TfwGridView::PropertyChanged(const NamedProperty&) { ApplyOptions(); }

void TfwGridView::DataChanged(int changes)
{
    using Change = TfwGridDataController::Change;
    // A range selected after a search starts where the search ended.
    if ((changes & Change::Search) && !DataController.SearchText().isEmpty() && DataController.FocusedRow() >= 0)
        DataController.SetSelectionAnchor(DataController.FocusedRow());
    if (observer_) observer_->ViewChanged(changes);
    if ((changes & Change::Sorting) && OnSortingChanged) OnSortingChanged(*this);
    if ((changes & Change::Grouping) && OnGroupingChanged) OnGroupingChanged(*this);
    if ((changes & Change::Selection) && OnSelectionChanged) OnSelectionChanged(*this);
    if (changes & Change::Focus) {
        if (OnFocusedRecordChanged) OnFocusedRecordChanged(*this);
        if (const Hook hook = focusedRecordHook_) hook(this);
    }
    if (changes & (Change::Focus | Change::State)) EnterNewRecord();
}

// Whoever began the record: a key, the toolbar or the program.
void TfwGridView::EnterNewRecord()
{
    if (!DataController.IsInserting()) {
        newRecord_ = kNoBookmark;
        return;
    }
    const DataSet* const data = DataController.IsBound() ? DataController.GetDataSet() : nullptr;
    if (data && data->GetBookmark() != newRecord_) DataController.MakeVisible(data->RecNo() - 1); // in a closed group nobody could type
    const Bookmark record = DataController.BookmarkOf(DataController.FocusedRecord());
    const bool follows = !data || data->GetBookmark() == record;
    if (!follows || std::exchange(newRecord_, record) == record) return;
    if (OptionsBehavior.FocusFirstCellOnNewRecord() && OptionsSelection.CellSelect()) Controller.FocusFirstTyped();
}

// A key is mended where its name is chosen.
void TfwGridView::MendField(const QString& fieldName)
{
    TfwGridSite* const site = Site();
    if (!site || !site->isVisible() || !DataController.IsEditing()) return;
    const auto stands = [&](const auto& item) {
        const Field* field = item->GetField();
        const bool shows = field && (field->Name() == fieldName || (field->Kind() == FieldKind::Lookup && field->KeyFields == fieldName));
        return shows && UseOf(*item, DataController.FocusedRecord()) != CellUse::Closed;
    };
    const auto item = std::ranges::find_if(items_, stands);
    if (item == items_.end()) return;
    Controller.SetFocusedItem(item->get());
    site->setFocus();
}

// The user's way through the grid

bool TfwGridTableController::SetFocusedItem(TfwGridColumn* item, bool extends)
{
    if (item && view_.Site() && view_.Site()->isVisible()) TypesHere = true; // before that, nobody can have chosen
    if (item == focusedItem_ && (extends || anchorItem_ == item)) return true;
    if (item && view_.UseOf(*item, view_.DataController.FocusedRecord()) == CellUse::Closed) return false;
    if (view_.observer_ && !view_.observer_->HandOverInput()) return false;
    if (!extends) anchorItem_ = item;
    if (std::exchange(focusedItem_, item) == item) return view_.LayoutChanged(), true;
    if (view_.OnFocusedItemChanged) view_.OnFocusedItemChanged(view_);
    if (view_.observer_) view_.observer_->ViewChanged(TfwGridDataController::Focus);
    return true;
}

std::vector<TfwGridColumn*> TfwGridTableController::SelectedItems() const
{
    std::vector<TfwGridColumn*> items = view_.VisibleItems();
    const GridOptionsSelection& options = view_.OptionsSelection;
    if (!options.CellMultiSelect() || !options.MultiSelect() || !options.CellSelect() || !view_.IsTable()) return items;
    auto first = std::ranges::find(items, anchorItem_), last = std::ranges::find(items, focusedItem_);
    if (first == items.end() || last == items.end()) return items;
    if (last < first) std::swap(first, last);
    return {first, last + 1};
}

bool TfwGridTableController::FocusNextItem(bool forward, bool cycle, bool toNextRow, bool extends)
{
    std::vector<TfwGridColumn*> items = view_.VisibleItems();
    const int record = view_.DataController.FocusedRecord();
    std::erase_if(items, [&](TfwGridColumn* item) { return view_.UseOf(*item, record) == CellUse::Closed; });
    if (items.empty()) return false;
    if (!forward) std::ranges::reverse(items);
    const auto at = std::ranges::find(items, focusedItem_);
    if (at == items.end()) return SetFocusedItem(items.front());
    if (at + 1 != items.end()) return SetFocusedItem(*(at + 1), extends);
    if (!cycle) return false;
    if (toNextRow && !(forward ? GoToNext() : GoToPrev())) return false;
    return SetFocusedItem(items.front());
}

TfwGridColumn* TfwGridTableController::TypedItem(const TfwGridColumn* behind, bool forward) const
{
    return TypedItem(view_.DataController.FocusedRecord(), behind, forward);
}

TfwGridColumn* TfwGridTableController::TypedItem(int record, const TfwGridColumn* behind, bool forward) const
{
    if (record < 0) return nullptr;
    std::vector<TfwGridColumn*> items = view_.VisibleItems();
    if (!forward) std::ranges::reverse(items);
    auto from = std::ranges::find(items, behind);
    from = from == items.end() ? items.begin() : from + 1;
    const auto next = std::find_if(from, items.end(), [&](TfwGridColumn* item) { return view_.UseOf(*item, record) == CellUse::Typed; });
    return next == items.end() ? nullptr : *next;
}

bool TfwGridTableController::FocusFirstTyped()
{
    TfwGridColumn* first = TypedItem(nullptr, true);
    return first && SetFocusedItem(first);
}

bool TfwGridTableController::FocusNextTyped(bool forward, bool toNextRow)
{
    TfwGridDataController& data = view_.DataController;
    if (data.FocusedRow() < 0) return false;
    if (TfwGridColumn* next = TypedItem(focusedItem_, forward)) return SetFocusedItem(next);
    if (!toNextRow) return false;
    const auto enter = [&] {
        TfwGridColumn* first = TypedItem(nullptr, forward);
        return first && SetFocusedItem(first);
    };
    const int step = forward ? 1 : -1;
    for (int row = data.FocusedRow() + step; row >= 0 && row < data.RowCount(); row += step)
        if (data.RecordOfRow(row) >= 0 && TypedItem(data.RecordOfRow(row), nullptr, forward)) return data.GoToRow(row) && enter();
    if (!forward || (data.IsInserting() && !data.IsModified())) return false; // an empty row is followed by none
    if (data.IsEditing() && !data.Post()) return false;
    if (data.GridMode && data.IsBound() && GoToNext()) return enter(); // it was not loaded yet
    return view_.OptionsData.Appending() && data.Append();
}

bool TfwGridTableController::GoToFirst() { return view_.DataController.GoToRow(0); }
bool TfwGridTableController::GoToLast()
{
    TfwGridDataController& data = view_.DataController;
    // Blocks that are not loaded yet come with the data set's own way to its end.
    if (data.GridMode && data.IsBound() && data.GetDataSet() && data.GroupedColumns().empty()
        && (!data.BeforeFocusChange || data.BeforeFocusChange()))
        return data.GetDataSet()->Last();
    return data.GoToRow(data.RowCount() - 1);
}
bool TfwGridTableController::GoToNext()
{
    TfwGridDataController& data = view_.DataController;
    if (data.FocusedRow() + 1 >= data.RowCount() && data.GridMode && data.IsBound() && data.GetDataSet()) return data.GetDataSet()->Next();
    return data.GoToRow(data.FocusedRow() + 1);
}
bool TfwGridTableController::GoToPrev() { return view_.DataController.GoToRow(view_.DataController.FocusedRow() - 1); }

void TfwGridTableController::SelectAll()
{
    if (SelectAllHook) SelectAllHook(*this);
    anchorItem_ = nullptr;
    view_.DataController.SelectAll();
}

// Data sets

bool TfwGridDBDataController::SearchByText(GridDataColumn& column, const QString& text)
{
    LastSearchText = text;
    return TfwGridDataController::SearchByText(column, text);
}

void TfwGridDBDataController::CreateAllItems(const std::function<void(TfwGridColumn&)>& onItemCreated)
{
    const DataSet* data = GetDataSet();
    if (!data || data->FieldCount() == 0) return;
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
    BeginUpdate();
    const auto done = qScopeGuard([this] {
        EndUpdate();
        QGuiApplication::restoreOverrideCursor();
    });
    for (int i = 0; i < data->FieldCount(); ++i) {
        const Field& field = data->GetField(i);
        if (view_.GetColumnByFieldName(field.Name())) continue;
        TfwGridColumn& item = view_.CreateItem(field.Name());
        QString name = view_.objectName() + field.Name();
        const auto taken = [&] {
            return std::ranges::any_of(view_.items_,
                [&](const auto& other) { return other.get() != &item && other->objectName().compare(name, Qt::CaseInsensitive) == 0; });
        };
        for (int number = 1; taken(); ++number) name = view_.objectName() + field.Name() + QString::number(number);
        item.setObjectName(name);
        item.SetPropertiesClass(DefaultRepositoryItem(field).GetProperties().ClassName());
        item.Width = UsualWidth(field);
        item.SetVisible(field.Visible);
        item.SetHidden(!field.Visible);
        if (onItemCreated) onItemCreated(item);
    }
}
