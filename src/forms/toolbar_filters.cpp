// The stored filters in the toolbar: one of them narrows the list, the user's default one from the beginning.
#include "base/formats.h"
#include "controls/grid.h"
#include "core/app.h"
#include "core/pump.h"
#include "forms/filter_editor.h"
#include "forms/grid_filters.h"
#include "forms/mdi_form.h"
#include "forms/toolbar_proxy.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include "shell/main_form.h"
#include <QApplication>
#include <QScopedValueRollback>
#include <algorithm>

namespace {

constexpr std::initializer_list<const char*> kFilterActions = {
    "actFormFilter", "actFormFilterRefresh", "actFormFilterCancel", "actFormFilterCancelAll"};

// What makes a stored filter of a data set's query
struct FilterState {
    QString condition, id;
    static FilterState Of(const IfwSQL& sql) { return {sql.GetFilter(), sql.FilterID}; }
    void PutInto(IfwSQL& sql) const
    {
        sql.SetFilter(condition);
        sql.FilterID = id;
    }
};

}

void TfwToolBarProxy::BuildFilterZone()
{
    constexpr int kWidth = 180, kPopupWidth = 230, kPictureSize = 16;
    auto* const image = new QLabel(bar_);
    image->setPixmap(GetPicture("filter").pixmap(kPictureSize));
    filterImageItem_ = bar_->addWidget(image);
    filterCombo_ = new TfwImageComboBox(bar_);
    filterCombo_->setObjectName("cboFormFilter");
    filterCombo_->setFixedWidth(kWidth);
    for (QWidget* part : {static_cast<QWidget*>(filterCombo_), filterCombo_->Input()})
        part->setFocusPolicy(Qt::NoFocus); // a window that opens would give it to the first one that takes it
    TfwImageComboBoxProperties& list = filterCombo_->GetProperties();
    list.DropDownListStyle = DropDownStyle::FixedList;
    list.PopupWidth = kPopupWidth;
    list.ImmediatePost = true;
    list.OnEditValueChanged = [this](CustomEdit&) {
        if (!showsFilter_) // its list has to close first
            Later(filterCombo_, [this] { Guarded([this] { SelectFilter(filterCombo_->EditValue().ToText(), {}); }); });
    };
    list.OnCloseUp = [this](CustomEdit& combo) {
        Later(&combo, [this, &combo] {
            if (combo.isAncestorOf(QApplication::focusWidget())) FocusRecords();
        });
    };
    auto* const choose = new QAction(filterCombo_);
    shortcuts_.emplace_back(choose, QKeySequence("Ctrl+Shift+F"));
    choose->setShortcutContext(Qt::WidgetWithChildrenShortcut); // other screens of a container have such a key, too
    QObject::connect(choose, &QAction::triggered, filterCombo_, [this] {
        if (!filterCombo_->isEnabled()) return;
        filterCombo_->Input()->setFocus();
        filterCombo_->SetDroppedDown(true);
    });
    bar_->parentWidget()->addAction(choose);
    filterCombo_->setToolTip(InLanguage("Filtr (Ctrl+Shift+F)", "Filter (Ctrl+Shift+F)"));
    filterItem_ = bar_->addWidget(filterCombo_);
    for (const char* name : {"actFormFilterRefresh", "actFormFilterCancel", "actFormFilterCancelAll"}) AddAction(name);
    Handle("actFormFilter", [this] { EditFilters(); });
    Handle("actFormFilterRefresh", [this] { RefreshFilter(); });
    Handle("actFormFilterCancel", [this] { SelectFilter({}, {}); });
    Handle("actFormFilterCancelAll", [this] {
        if (list_ && !list_->GetViews().empty()) CancelColumnFilters(*list_->GetViews().front());
    });
    BuildColumnFilterMenu();
}

void TfwToolBarProxy::BuildColumnFilterMenu()
{
    TfwActionInfo* const all = actions_->Find("actFormFilterCancelAll");
    auto* const button = all ? qobject_cast<QToolButton*>(bar_->widgetForAction(all->action)) : nullptr;
    if (!button) return;
    auto* const menu = new QMenu(bar_);
    menu->setToolTipsVisible(true);
    button->setMenu(menu);
    button->setPopupMode(QToolButton::MenuButtonPopup);
    QObject::connect(menu, &QMenu::aboutToShow, menu, [this, menu, icon = all->action->icon()] {
        menu->clear();
        if (!Engine() || !list_ || list_->GetViews().empty()) return;
        int index = 0;
        for (const QString& text : Engine()->GetSQLIntf().GetFilterItemTexts()) {
            QAction* const item = menu->addAction(icon, QString(text).replace('&', "&&"));
            item->setToolTip(QStringLiteral("Zrušit filtr ") + text);
            QObject::connect(
                item, &QAction::triggered, menu, [this, index = index++] { CancelColumnFilter(*list_->GetViews().front(), index); });
        }
    });
}

void TfwToolBarProxy::SetFilterVisible(bool visible)
{
    filterVisible_ = visible;
    for (QAction* item : {filterImageItem_, filterItem_}) item->setVisible(visible);
}

void TfwToolBarProxy::UpdateFilterActions()
{
    IfwDEO* const data = IsFormPageRestricted() || !filterVisible_ ? nullptr : Engine();
    const bool isFiltered = data && !data->GetSQLIntf().FilterID.isEmpty();
    for (const char* name : kFilterActions) Show(name, filterVisible_);
    filterCombo_->setEnabled(data);
    Enable({"actFormFilter"}, data && GetApp().CanAdministerReports());
    Enable({"actFormFilterRefresh"}, isFiltered || (data && form_.AskedParams()));
    Enable({"actFormFilterCancel"}, isFiltered);
    Enable({"actFormFilterCancelAll"}, data && data->GetSQLIntf().HasFilterItems());
}

// Which there are

void TfwToolBarProxy::LoadFilterList()
{
    filters_.clear();
    if (IfwDEO* const data = Engine()) {
        if (grid_) data->SetDataSetName(form_.GetFormName(), grid_->objectName());
        filters_ = ReadOfferedFilters(form_.GetFormID(), data->objectName());
    }
    std::vector<ImageComboItem> items;
    for (const StoredFilter& filter : filters_) items.push_back({filter.id, filter.names.front().shortText});
    const QScopedValueRollback shows(showsFilter_, true);
    filterCombo_->GetProperties().Items = items;
    if (Engine() && !FindFilter(Engine()->GetSQLIntf().FilterID)) ClearFilter();
    ShowFilter();
}

void TfwToolBarProxy::ShowFilter()
{
    const QScopedValueRollback shows(showsFilter_, true);
    const QString id = Engine() ? Engine()->GetSQLIntf().FilterID : QString();
    filterCombo_->SetEditValue(id.isEmpty() ? Variant() : Variant(id));
    GetMainFormIntf()->ActionsSys().UpdateMainActions();
}

const StoredFilter* TfwToolBarProxy::FindFilter(const QString& id) const
{
    const auto found = std::ranges::find(filters_, id, &StoredFilter::id);
    return found == filters_.end() ? nullptr : &*found;
}

// Of the user's object group before that of everybody; his own before the public one.
const StoredFilter* TfwToolBarProxy::DefaultFilter() const
{
    const QString own = GetApp().GetUserObjectGroupID();
    const StoredFilter* best = nullptr;
    const auto weight = [&](const StoredFilter& filter) {
        const bool isBase = filter.group == kBaseObjectGroupID;
        const int ofGroup = filter.group == own ? 3 : isBase ? 2 : own == kBaseObjectGroupID ? 1 : 0;
        return filter.isDefault && ofGroup ? 2 * ofGroup + !filter.isPublic : 0;
    };
    for (const StoredFilter& filter : filters_)
        if (weight(filter) > (best ? weight(*best) : 0)) best = &filter;
    return best;
}

// Using them

void TfwToolBarProxy::ReadAgain()
{
    Engine()->Reopen(true);
    if (list_ && !list_->GetViews().empty() && list_->GetViews().front()->Site()) list_->GetViews().front()->Site()->MakeFocusVisible();
}

void TfwToolBarProxy::SelectFilter(const QString& id, TfrmFilterParams::AskFlags ask, bool again)
{
    IfwDEO* const data = Engine();
    const QString before = data ? data->GetSQLIntf().FilterID : QString();
    const StoredFilter* const filter = FindFilter(id);
    if (data && (id != before || again) && (filter || id.isEmpty()) && BecomeActive() && form_.CheckPendingChanges(true)) {
        if (filter)
            ApplyFilterText(*filter, ask);
        else
            ClearFilter();
    }
    ShowFilter();
}

TfwToolBarProxy::FilterResult TfwToolBarProxy::ApplyFilterText(const StoredFilter& filter, TfrmFilterParams::AskFlags ask)
{
    IfwDEO& data = *Engine();
    IfwSQL& sql = data.GetSQLIntf();
    TfrmFilterParams& params = form_.FilterParams();
    QString condition = filter.condition;
    if (!params.AskAndApply(&data, form_.GetFormViewID(), ask, condition, filter.id, form_.GetStoreCondition()))
        return FilterResult::Cancelled;
    for (IfwParamProvider* source : std::initializer_list<IfwParamProvider*>{&params, &form_})
        condition = GetTools().ReplaceMacros(condition, true, source);

    const CursorGuard cursor;
    const FilterState before = FilterState::Of(sql);
    const bool wasOpen = data.Active();
    const auto record = data.GetMark();
    params.ApplyDataSetParams(data);
    FilterState{condition, filter.id}.PutInto(sql);
    if (!wasOpen) return FilterResult::Applied;
    try {
        ReadAgain();
        return FilterResult::Applied;
    } catch (const Error&) {
        TellFilterFailed();
    }
    before.PutInto(sql);
    ReadAgain();
    data.GotoMark(record);
    return FilterResult::Failed;
}

void TfwToolBarProxy::TellFilterFailed()
{
    FwMessageDlg(
        QStringLiteral("Nastala chyba během aplikování filtru.\r\nFiltr je pravděpodobně určen pro jiný pohled."), DialogType::Information);
}

bool TfwToolBarProxy::DropFilter()
{
    if (!Engine() || Engine()->GetSQLIntf().FilterID.isEmpty()) return false;
    FilterState().PutInto(Engine()->GetSQLIntf());
    ShowFilter();
    return true;
}

void TfwToolBarProxy::ClearFilter()
{
    if (!DropFilter()) return;
    form_.FilterParams().ClearParams(fpCondition, true);
    if (!Engine()->Active()) return;
    const CursorGuard cursor;
    form_.ClearGridFilter();
    ReadAgain();
}

bool TfwToolBarProxy::ApplyDefaultFilter()
{
    listsFilters_ = true;
    LoadFilterList();
    const StoredFilter* filter = nullptr;
    if (IfwDEO* const data = Engine()) {
        data->GetSQLIntf().ClearFilterItems();
        filter = FindFilter(form_.CallFilterID().ToText());
        if (!filter && !form_.SkipsDefaultFilter()) filter = DefaultFilter();
    }
    if (filter && !filter->condition.isEmpty()) {
        const FilterResult result = ApplyFilterText(*filter, {.keepValues = true});
        ShowFilter();
        return result != FilterResult::Cancelled;
    }
    TfrmFilterParams* const asked = secondary_ ? nullptr : form_.AskedParams();
    return !asked || asked->ShowDialog(true);
}

void TfwToolBarProxy::RefreshFilter()
{
    IfwDEO* const data = Engine();
    if (!data) return;
    if (const QString id = data->GetSQLIntf().FilterID; !id.isEmpty()) return SelectFilter(id, {.keepValues = true, .all = true}, true);
    TfrmFilterParams* const asked = form_.AskedParams();
    if (!asked || !form_.CheckPendingChanges(true) || !asked->ShowDialog(false)) return;
    const CursorGuard cursor;
    asked->ApplyDataSetParams(*data);
    ReadAgain();
}

void TfwToolBarProxy::EditFilters()
{
    IfwDEO* const data = Engine();
    if (!data || !form_.CheckPendingChanges(true)) return;
    if (data->objectName().isEmpty())
        return void(FwMessageDlg(QStringLiteral("Aktuální dataset není pojmenovaný. Filtry nelze použít."), DialogType::Information));
    const QString list = GetDB()
                             .Value("SELECT dstID FROM _DataSets WHERE UPPER(dstName)=UPPER(@name) AND dst_frmID=@form AND dstValid<>0",
                                 {{"name", data->objectName()}, {"form", form_.GetFormID()}})
                             .ToText()
                             .trimmed();
    if (list.isEmpty())
        return void(FwMessageDlg(QStringLiteral("Aktuální dataset není nadefinovaný. Filtry nelze použít."), DialogType::Information));
    const QString current = data->GetSQLIntf().FilterID;
    if (!EditObjectFilters(int(FilterObject::DataSet), list, current)) return;
    LoadFilterList();
    GetDB().Run("UPDATE _Forms SET frmLastUpdated=GETDATE(),frmLastGenID=999999999 WHERE frmID=@form", {{"form", form_.GetFormID()}});
    if (FindFilter(current)) SelectFilter(current, {.keepValues = true}, true);
}
