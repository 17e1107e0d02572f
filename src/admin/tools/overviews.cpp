/*
 * Shows the rows of one chosen overview in a grid, tree, pivot table or chart built at run time
 * from the fields of its query. LoadOverview serves the chooser, the call parameters, editing and
 * deleting: it clears what is shown, calls Build and goes back to showing nothing when that fails.
 * An empty shown_.id means that no overview is shown. The query takes its macros from the window
 * itself through GetParamValue, which looks into answers_ first.
 */
#include "admin/tools/overviews.h"
#include "admin/tools/overview_wizard.h"
#include "base/formats.h"
#include "controls/chart_view.h"
#include "controls/check_box.h"
#include "controls/pivot_grid.h"
#include "controls/tree_list.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "shell/guard.h"
#include <QHBoxLayout>
#include <QLabel>
#include <QToolBar>
#include <algorithm>

namespace {

constexpr char kView[] = "grdView"; // by which stored descriptions and layouts know what shows the rows
constexpr char kOwnForm[] = "frmViewer";

// A missing value is no tick, and a long text opens below its cell.
void AdjustColumn(TfwGridColumn& column)
{
    // A column without a field is left as it is.
    const Field* const field = column.GetField();
    if (field && field->Type() == FieldType::Memo) column.SetPropertiesClass("TfwBlobEditProperties");
    if (!field || field->Type() != FieldType::Boolean) return;
    column.SetPropertiesClass("TfwCheckBoxProperties");
    dynamic_cast<TfwCheckBoxProperties&>(column.GetProperties()).NullStyle = NullStyle::Unchecked;
}

}

bool TfrmAcViewer::InitForm(const TfwParams&)
{
    auto* const rows = new QVBoxLayout(&Client());
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(0);
    auto* const bar = new QToolBar(&Client()); // stored descriptions are those of the overview: they leave it out
    auto* const label = new QLabel(InLanguage("Pře&hled: ", "&Overview: "), bar);
    chooser_ = new TfwImageComboBox(bar);
    chooser_->setObjectName("cboView");
    chooser_->setFixedWidth(fontMetrics().height() * 20);
    label->setBuddy(chooser_->Input());
    TfwImageComboBoxProperties& list = chooser_->GetProperties();
    list.DropDownListStyle = DropDownStyle::FixedList;
    list.ImmediatePost = true;
    list.ClearKey = 0;
    list.OnEditValueChanged = [this](CustomEdit&) {
        Later(this, [this] { // its list has to close first
            // The id is read only when this runs, so the latest choice counts. Comparing it with
            // shown_ also keeps LoadOverview from starting again when it sets the chooser itself.
            if (const QString id = chooser_->EditValue().ToText(); id != shown_.id) Guarded([&] { LoadOverview(id); });
        });
    };
    bar->addWidget(label);
    bar->addWidget(chooser_);
    rows->addWidget(bar, 0, Qt::AlignTop);
    for (const char* const action : {"actSave", "actCancel"}) ToolBar().GetAction(action).SetVisible(false);
    return true;
}

bool TfrmAcViewer::ApplyCallParams(const TfwParams& params, bool)
{
    ReadList();
    // The call is over by the time this runs, so id and params are captured as copies.
    if (const QString id = params.GetValue("ViewID").ToText(); !id.isEmpty())
        Later(this, [this, id, params] { Guarded([&] { LoadOverview(id, params); }); }); // once the window is there
    return true;
}

void TfrmAcViewer::ReadList()
{
    const std::vector<Overview> all = ReadOverviews();
    std::vector<ImageComboItem> items;
    for (const Overview& overview : all) { // a copy is called like its original at first
        // Two overviews called "Sales" with the forms frmA and frmB are listed as "Sales (frmA)"
        // and "Sales (frmB)"; a name that occurs once stands alone.
        const bool isOnly = std::ranges::count(all, overview.name, &Overview::name) == 1;
        items.push_back({overview.id, isOnly ? overview.name : overview.name + " (" + overview.formName + ')'});
    }
    chooser_->GetProperties().Items = items;
}

// Showing one

void TfrmAcViewer::ShowNothing()
{
    ShowStoredForm({});
    // The source lets go of the query before rows_ destroys it, otherwise it would point to a
    // deleted object.
    source_.SetDataSet(nullptr);
    rows_.reset();
    shown_ = {};
}

void TfrmAcViewer::LoadOverview(const QString& id, const TfwParams& answers)
{
    // If the pending changes keep the user here, the chooser goes back to the overview that is
    // still shown.
    if (!CheckPendingChanges(true)) return chooser_->SetEditValue(shown_.id);
    const CursorGuard cursor;
    const WindowLock lock;
    ShowNothing();
    // Has to be set before Build, where replacing the macros already asks for these answers. A
    // choice from the list brings none, so the answers of an earlier call don't carry over.
    answers_ = answers;
    try {
        if (!id.isEmpty()) Build(id);
    } catch (const Error& error) {
        ShowNothing();
        FwMessageDlg(kOverviewFailed + error.Text(), DialogType::Error);
    } catch (const SilentAbort&) {
        ShowNothing();
    }
    // After a failure shown_ is empty, so the chooser is emptied too and doesn't name an overview
    // that isn't there.
    chooser_->SetEditValue(shown_.id.isEmpty() ? Variant() : Variant(shown_.id));
    const QString title = answers.GetValue("FormCaption").ToText();
    // With nothing shown the window has its general caption; otherwise "FormCaption" from the call
    // wins over the name of the overview.
    setWindowTitle(shown_.id.isEmpty() ? GetForms()->GetFormCaption(GetFormName()) : title.isEmpty() ? shown_.name : title);
    (GetMainGrid() ? GetMainGrid() : chooser_->Input())->setFocus(); // what had it is gone
    TellContext();
    UpdateToolbar();
}

// The control is made from the query's fields, then it gets its layout and captions, and the rows come last.
void TfrmAcViewer::Build(const QString& id)
{
    shown_ = ReadOverview(id);
    rows_ = MakeOverviewQuery(shown_, *this, GetApp().IsBuiltInAdmin());
    rows_->setObjectName(kView);
    source_.SetDataSet(rows_.get());
    ShowStoredForm(shown_.formName);
    // The first opening brings only the fields, from which BuildControl makes columns. The query
    // is then closed and the mode switched off, so that the second opening reads the rows.
    rows_->GetSQLIntf().SetFieldsOnly(true);
    rows_->Open();
    QWidget* const control = BuildControl();
    if (!control) return;
    dynamic_cast<QVBoxLayout&>(*Client().layout()).addWidget(control, 1);
    RegisterGrids({control});
    ApplyGridEditing(true);
    rows_->Close();
    rows_->GetSQLIntf().SetFieldsOnly(false);
    LoadStoredLayouts();
    GetForms()->LocalizeForm(*this, GetStoredName());
    rows_->Open();
    const std::vector<TfwGridView*> views = MainList()->GetViews();
    // Widths are adjusted only without a stored layout, which would otherwise lose its own widths.
    // It comes after the rows are open.
    if (!views.empty() && views.front()->IsTable() && !HasStoredLayout()) WidenColumns(*views.front(), MainList()->IsTree());
}

QWidget* TfrmAcViewer::BuildControl()
{
    switch (shown_.kind) {
    case ViewerKind::Table: return BuildGrid("TfwGridDBTableView");
    case ViewerKind::Banded: return BuildGrid("TfwGridDBBandedTableView");
    case ViewerKind::Card: return BuildGrid("TfwGridDBCardView");
    case ViewerKind::GridChart: return BuildGrid("TfwGridDBChartView");
    case ViewerKind::Tree: return BuildTree();
    case ViewerKind::Pivot: {
        auto* const pivot = new TfwDBPivotGrid(&Client());
        pivot->setObjectName(kView);
        pivot->Data.SetDataSource(&source_);
        // The fields come from the query that Build has opened, so the source has to be set first.
        pivot->Data.CreateAllFields();
        return pivot;
    }
    case ViewerKind::Chart: {
        auto* const chart = new TfwDBChart(&Client());
        chart->setObjectName(kView);
        chart->SetDataSource(&source_);
        return chart;
    }
    default: return nullptr;
    }
}

QWidget* TfrmAcViewer::BuildGrid(const char* viewClass)
{
    auto* const grid = new TfwGrid(&Client());
    grid->setObjectName("grdViewMain");
    TfwGridView& view = grid->AddView(viewClass, kView);
    view.DataController.SetDataSource(&source_);
    // Views other than a chart get an item for each field. A chart takes its categories and series
    // from the settings instead.
    auto* const chart = dynamic_cast<TfwGridChartView*>(&view);
    if (!chart) {
        view.DataController.CreateAllItems(AdjustColumn);
        return grid;
    }
    const auto setting = [this](const char* name) { return OverviewSetting(shown_.settings, name); };
    chart->Categories.SetFieldName(setting(kChartCategories));
    // Anything but "DB", a missing setting included, gives columns.
    chart->ActiveDiagram = setting(kChartKind) == kBarChart ? ChartKind::Bar : ChartKind::Column;
    // "Price;Cost" makes two series, named grdViewPrice and grdViewCost.
    for (const QString& field : setting(kChartSeries).split(';', Qt::SkipEmptyParts))
        chart->CreateSeries(field).setObjectName(kView + field);
    return grid;
}

QWidget* TfrmAcViewer::BuildTree()
{
    auto* const tree = new TfwDBTreeList(&Client());
    tree->setObjectName(kView);
    const auto setting = [this](const char* name) { return OverviewSetting(shown_.settings, name); };
    const QString root = setting(kTreeRoot);
    // The mark "{NULL}" becomes a null root; any other value is passed on as text.
    tree->Bind(&source_, setting(kTreeKey), setting(kTreeParent), root == kNoRoot ? Variant() : Variant(root));
    tree->View().DataController.CreateAllItems();
    return tree;
}

void TfrmAcViewer::ReapplyView()
{
    if (shown_.id.isEmpty()) return;
    LoadStoreItems({0});
    GetForms()->LocalizeForm(*this, GetStoredName());
}

bool TfrmAcViewer::GetParamValue(const QString& name, Variant& value)
{
    // ":From" and "From" find the same answer. A name without an answer is left to the base class.
    const Variant answer = answers_.GetValue(name.startsWith(':') ? name.mid(1) : name);
    if (answer.IsNull()) return TfwMDIForm::GetParamValue(name, value);
    value = GetDB().FormatVariant(answer);
    return true;
}

// Actions

void TfrmAcViewer::UpdateActionStates()
{
    // The base class goes first, so that the states set below are the ones that hold.
    TfwMDIForm::UpdateActionStates();
    for (const char* const action : {"actNew", "actEdit", "actDelete", "actTreeState"}) ToolBar().GetAction(action).SetVisible(true);
    ToolBar().GetNewAction().SetEnabled(IsEditable());
    ToolBar().GetEditAction().SetEnabled(MayChange());
    ToolBar().GetDeleteAction().SetEnabled(MayChange());
}

void TfrmAcViewer::TreeStateChanged()
{
    if (GetApp().IsBuiltInAdmin()) TfwMDIForm::TreeStateChanged();
}

void TfrmAcViewer::EditRecord()
{
    // A copy is needed: LoadOverview takes the id by reference, and ShowNothing empties shown_
    // before Build reads it.
    const QString id = shown_.id;
    // Pending changes are settled before the wizard opens. Giving up at any of these points leaves
    // the view as it is.
    if (!MayChange() || !CheckPendingChanges(true) || !EditOverview(id, *this)) return;
    GetFormsSys().ResetFormRegInfo(shown_.formName);
    // The name may have changed, so the list is read again before LoadOverview selects the
    // overview in it.
    ReadList();
    // Passing the answers on lets the changed query run with the same values as before; without
    // them LoadOverview would clear them.
    LoadOverview(id, TfwParams(answers_));
    if (!shown_.id.isEmpty()) GetFormsSys().ImportForm(*this);
}

void TfrmAcViewer::DeleteRecord()
{
    const auto asks = [] {
        return FwMessageDlg(QStringLiteral("Skutečně si přejete smazat tuto položku?"), DialogType::Confirmation, mbYesNo)
            == DialogResult::Yes;
    };
    if (!MayChange() || (GetDB().GetConfirmDelete() && !asks())) return;
    QString problem;
    {
        const CursorGuard cursor;
        if (DeleteInTransaction(problem)) {
            // This needs the form's name, so it comes before LoadOverview empties shown_.
            GetFormsSys().ResetFormRegInfo(shown_.formName);
            LoadOverview({});
            ReadList();
        }
    }
    // The message waits until the busy cursor is gone.
    if (!problem.isEmpty()) FwMessageDlg(problem, DialogType::Warning);
}

// The rights go only after the form was deleted; if either step fails, the result is false.
bool TfrmAcViewer::DeleteCurrentRecord() { return GetDBSys().DeleteForm(shown_.id) && GetDB().DeleteRightObjects(obt::kForm, shown_.id); }

// The package

namespace {

class OverviewPackage final : public IfwActionNotify {
public:
    void ActionNotify(const QString& name, const std::any&) override
    {
        const auto isName = [&](const char* other) { return name.compare(QLatin1StringView(other), Qt::CaseInsensitive) == 0; };
        if (isName("can_MainFrmCreated")) GetForms()->RegisterMDIForm<TfrmAcViewer>(kOwnForm);
        // If the active window is of another class or there is none, the cast gives null and the
        // notice is ignored.
        if (auto* const viewer = dynamic_cast<TfrmAcViewer*>(GetActiveMDIForm());
            viewer && isName("cboGridViewsPropertiesEditValueChanged"))
            viewer->ReapplyView();
    }
};

}

void RegisterOverviewPackage() { GetApp().RegisterActionNotifyCatcher(std::make_shared<OverviewPackage>(), QStringLiteral("BRMT")); }
