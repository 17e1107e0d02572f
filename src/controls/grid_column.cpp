// Columns, card rows and bands: access, editor kind and place.
#include "controls/custom_edit.h"
#include "controls/edit_kinds.h"
#include "controls/grid_view.h"
#include <algorithm>

TfwGridColumn::TfwGridColumn(TfwGridView& view)
    : view_(view)
    , data_(view.DataController.AddColumn())
    , properties_(CreateEditProperties("TfwMaskEditProperties"))
{
    data_.DisplayText = [this](const Variant& value) { return GetProperties().DisplayText(value, {GetField()}); };
    properties_->Listen(this, [this] { view_.LayoutChanged(); });
    const auto link = [this](const char* name, std::function<Variant()> get, std::function<void(const Variant&)> set) {
        linked_.push_back(std::make_unique<LinkedProperty>(this, name, std::move(get), std::move(set)));
    };
    const auto linkNumber = [&](const char* name, int (TfwGridColumn::*get)() const, void (TfwGridColumn::*set)(int)) {
        link(
            name, [=, this] { return Variant((this->*get)()); }, [=, this](const Variant& v) { (this->*set)(int(v.ToInt())); });
    };
    link(
        "Visible", [this] { return Variant(Visible()); }, [this](const Variant& v) { SetVisible(v.ToBool()); });
    link(
        "Hidden", [this] { return Variant(Hidden()); }, [this](const Variant& v) { SetHidden(v.ToBool()); });
    linkNumber("Index", &TfwGridColumn::Index, &TfwGridColumn::SetIndex);
    linkNumber("GroupIndex", &TfwGridColumn::GroupIndex, &TfwGridColumn::SetGroupIndex);
    linkNumber("SortIndex", &TfwGridColumn::SortIndex, &TfwGridColumn::SetSortIndex);
    linkNumber("Position.BandIndex", &TfwGridColumn::BandIndex, &TfwGridColumn::SetBandIndex);
    linkNumber("Position.RowIndex", &TfwGridColumn::RowIndex, &TfwGridColumn::SetRowIndex);
    linkNumber("Position.ColIndex", &TfwGridColumn::ColIndex, &TfwGridColumn::SetColIndex);
    linkNumber("Position.LineCount", &TfwGridColumn::LineCount, &TfwGridColumn::SetLineCount);
    link(
        "SortOrder", [this] { return Variant(kSortOrderNames[int(GetSortOrder())]); },
        [this](const Variant& v) { SetSortOrder(SortOrder(std::max(0, FindEnumName(kSortOrderNames, v.ToText())))); });
    link(
        "DataBinding.FieldName", [this] { return Variant(FieldName()); }, [this](const Variant& v) { SetFieldName(v.ToText()); });
    for (const bool ofGroups : {false, true}) {
        link(
            ofGroups ? "Summary.GroupFooterKind" : "Summary.FooterKind",
            [=, this] {
                const auto* item = view_.DataController.FindSummary(data_, ofGroups);
                return Variant(kSummaryKindNames[int(item ? item->Kind : SummaryKind::None)]);
            },
            [=, this](const Variant& v) {
                view_.DataController.SetSummary(data_, SummaryKind(std::max(0, FindEnumName(kSummaryKindNames, v.ToText()))), ofGroups);
            });
        link(
            ofGroups ? "Summary.GroupFooterFormat" : "Summary.FooterFormat",
            [=, this] {
                const auto* item = view_.DataController.FindSummary(data_, ofGroups);
                return item ? Variant(item->Format) : Variant();
            },
            [=, this](const Variant& v) {
                if (auto* item = view_.DataController.FindSummary(data_, ofGroups)) item->Format = v.ToText();
                view_.DataController.SummariesChanged();
            });
    }
}

TfwGridColumn::~TfwGridColumn()
{
    GetProperties().Forget(this);
    view_.DataController.RemoveColumn(data_);
}

QString TfwGridColumn::ClassName() const
{
    for (const GridViewKind& kind : GridViewKinds())
        if (kind.kind == view_.GetKind() && kind.bound == view_.IsBound()) return QString::fromLatin1(kind.itemClass);
    return {};
}

QString TfwGridColumn::DisplayCaption() const
{
    if (!Caption().isEmpty()) return Caption();
    return GetField() ? GetField()->Label() : FieldName();
}

void TfwGridColumn::PropertyChanged(const NamedProperty& property)
{
    if (&property == &Options.SortByDisplayText) ChooseSorting();
    view_.LayoutChanged();
}

// By text only where it says something else than the value: a name for a key. Numbers and dates keep their own order.
void TfwGridColumn::ChooseSorting()
{
    const bool byText = Options.SortByDisplayText() && GetProperties().ShowsOtherText();
    if (std::exchange(data_.SortByDisplayText, byText) != byText) view_.DataController.Refresh();
}

PropertyOwner* TfwGridColumn::PartNamed(const QString& name) const
{
    return name.compare("Properties", Qt::CaseInsensitive) == 0 ? &GetProperties() : PropertyOwner::PartNamed(name);
}

// Access

void TfwGridColumn::SetVisible(bool visible)
{
    const bool allowed = access_ & faVisible;
    visible_ = visible && allowed;
    if (!allowed) hidden_ = true;
    view_.LayoutChanged();
}

void TfwGridColumn::SetHidden(bool hidden)
{
    hidden_ = hidden || !(access_ & faVisible);
    view_.LayoutChanged();
}

bool TfwGridColumn::CanEdit() const
{
    if ((access_ & faReadOnly) || !Options.Editing() || !view_.OptionsData.Editing() || !view_.DataController.CanEdit()) return false;
    return !GetField() || !GetField()->ReadOnly;
}

void TfwGridColumn::SetAccess(AccessFlags flags)
{
    if (!(flags & faVisible)) SetVisible(false);
    access_ = flags;
    PropertiesReplaced(nullptr);
    ApplyMandatoryStyle();
}

void TfwGridColumn::SetStyle(const TfwStyle& mandatory)
{
    if (!mandatoryStyle_) mandatoryStyle_ = std::make_unique<TfwStyle>();
    mandatoryStyle_->Assign(mandatory);
    ApplyMandatoryStyle();
}

void TfwGridColumn::SetContentStyle(const TfwStyle* style)
{
    contentStyle_ = style;
    view_.LayoutChanged();
}

void TfwGridColumn::ApplyMandatoryStyle()
{
    if (!mandatoryStyle_) return;
    if (access_ & faMandatory)
        SetContentStyle(mandatoryStyle_.get());
    else if (contentStyle_ == mandatoryStyle_.get())
        SetContentStyle(nullptr);
}

// Editor kind

EditProperties& TfwGridColumn::GetProperties() const { return repositoryItem_ ? repositoryItem_->GetProperties() : *properties_; }

EditProperties& TfwGridColumn::PropertiesOf(int record) const
{
    EditProperties* special = OnGetProperties ? OnGetProperties(const_cast<TfwGridColumn&>(*this), record) : nullptr;
    return special ? *special : GetProperties();
}

QString TfwGridColumn::TextOf(int record) const
{
    return PropertiesOf(record).DisplayText(view_.DataController.Value(record, data_), {GetField()});
}

void TfwGridColumn::PropertiesReplaced(EditProperties* before)
{
    if (before) {
        before->Forget(this);
        GetProperties().Listen(this, [this] { view_.LayoutChanged(); });
    }
    // Settings that several columns share must not lock the others.
    if (!repositoryItem_) SetPropertiesAccess(properties_.get(), access_);
    ChooseSorting();
    view_.LayoutChanged();
}

void TfwGridColumn::SetPropertiesClass(const QString& className)
{
    auto properties = CreateEditProperties(className);
    if (!properties || (!repositoryItem_ && properties->ClassName() == properties_->ClassName())) return;
    const std::unique_ptr<EditProperties> before = std::exchange(properties_, std::move(properties));
    EditProperties* listenedTo = repositoryItem_ ? &repositoryItem_->GetProperties() : before.get();
    repositoryItem_ = nullptr;
    PropertiesReplaced(listenedTo);
}

void TfwGridColumn::SetRepositoryItem(EditRepositoryItem* item)
{
    EditProperties& before = GetProperties();
    repositoryItem_ = item;
    PropertiesReplaced(&before);
}

// Places

int TfwGridColumn::Index() const
{
    const auto& items = view_.items_;
    return int(std::ranges::find_if(items, [this](const auto& i) { return i.get() == this; }) - items.begin());
}

void TfwGridColumn::SetIndex(int index)
{
    auto& items = view_.items_;
    const int from = Index(), to = std::clamp(index, 0, int(items.size()) - 1);
    if (from == to || from >= int(items.size())) return;
    if (from < to)
        std::rotate(items.begin() + from, items.begin() + from + 1, items.begin() + to + 1);
    else
        std::rotate(items.begin() + to, items.begin() + from, items.begin() + from + 1);
    view_.LayoutChanged();
}

void TfwGridColumn::SetSortOrder(SortOrder order) { view_.DataController.SetSortOrder(data_, order); }
void TfwGridColumn::SetSortIndex(int index) { view_.DataController.SetSortIndex(data_, index); }

void TfwGridColumn::SetGroupIndex(int index)
{
    view_.DataController.SetGroupIndex(data_, index);
    view_.LayoutChanged();
}

void TfwGridColumn::PlaceInBand(int band, int row, int col)
{
    std::vector<TfwGridColumn*> neighbours;
    for (const auto& item : view_.items_)
        if (item.get() != this && item->band_ == band && item->row_ == row) neighbours.push_back(item.get());
    std::ranges::stable_sort(neighbours, {}, &TfwGridColumn::col_);
    const size_t place = col < 0 ? neighbours.size() : std::min(size_t(col), neighbours.size());
    neighbours.insert(neighbours.begin() + qsizetype(place), this);
    band_ = band;
    row_ = row;
    for (size_t i = 0; i < neighbours.size(); ++i) neighbours[i]->col_ = int(i);
    view_.LayoutChanged();
}

TfwGridBand* TfwGridColumn::Band() const { return band_ >= 0 && band_ < view_.Bands.Count() ? &view_.Bands.Items(band_) : nullptr; }

void TfwGridColumn::SetBandIndex(int index) { PlaceInBand(std::max(-1, index), row_, index == band_ ? col_ : -1); }
void TfwGridColumn::SetRowIndex(int index) { PlaceInBand(band_, std::max(0, index), index == row_ ? col_ : -1); }
void TfwGridColumn::SetColIndex(int index) { PlaceInBand(band_, row_, index); }

void TfwGridColumn::SetLineCount(int count)
{
    lineCount_ = std::max(1, count);
    view_.LayoutChanged();
}

// Bands

TfwGridBand::TfwGridBand(TfwGridView& view)
    : PropertyOwner(&view.Bands)
    , view_(view)
{
}

int TfwGridBand::Index() const
{
    const auto& bands = view_.Bands.bands_;
    return int(std::ranges::find_if(bands, [this](const auto& b) { return b.get() == this; }) - bands.begin());
}

std::vector<TfwGridColumn*> TfwGridBand::Columns() const
{
    std::vector<TfwGridColumn*> columns;
    for (int i = 0; i < view_.ItemCount(); ++i)
        if (view_.Items(i).BandIndex() == Index()) columns.push_back(&view_.Items(i));
    std::ranges::stable_sort(columns, {}, [](const TfwGridColumn* c) { return std::pair(c->RowIndex(), c->ColIndex()); });
    return columns;
}

TfwGridBands::TfwGridBands(TfwGridView& view)
    : PropertyOwner(&view, "Bands")
    , view_(view)
{
}

TfwGridBand& TfwGridBands::Add()
{
    bands_.push_back(std::make_unique<TfwGridBand>(view_));
    view_.LayoutChanged();
    return *bands_.back();
}

void TfwGridBands::Delete(int index)
{
    if (index < 0 || index >= Count()) return;
    bands_.erase(bands_.begin() + index);
    for (const auto& band : bands_) {
        if (band->BandIndex() == index)
            band->BandIndex = -1;
        else if (band->BandIndex() > index)
            band->BandIndex = band->BandIndex() - 1;
    }
    for (int i = 0; i < view_.ItemCount(); ++i) {
        TfwGridColumn& column = view_.Items(i);
        if (Count() == 1)
            column.SetBandIndex(0);
        else if (column.BandIndex() == index)
            column.SetBandIndex(-1);
        else if (column.BandIndex() > index)
            column.band_ = column.band_ - 1;
    }
    view_.LayoutChanged();
}

void TfwGridBands::Clear()
{
    while (Count() > 0) Delete(Count() - 1);
}

PropertyOwner* TfwGridBands::PartNamed(const QString& name) const
{
    bool isNumber = false;
    const int index = name.toInt(&isNumber);
    return isNumber && index >= 0 && index < Count() ? bands_[size_t(index)].get() : nullptr;
}
