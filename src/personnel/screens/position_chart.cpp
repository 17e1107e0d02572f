/*
 * Shows positions as a chart and lets users rearrange it by dragging nodes, or by dropping pairs
 * from a list opened beside it. The rows are read-only: moves, placements and deletions go
 * straight to the database, and Read then loads the chart again and selects a node. Read depends
 * on two settings, the branch shown and whether people are listed, and the actions change these
 * before calling it. Node texts are calculated while rows are loaded, so the people must be read
 * first.
 */
#include "personnel/screens/position_chart.h"
#include "controls/grid_site.h"
#include "controls/org_chart.h"
#include "core/db.h"
#include "forms/input_dialogs.h"
#include "forms/viewer.h"
#include "payroll/registers/visible_people.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QVBoxLayout>

namespace {

constexpr char kRotate[] = "actOrgChartRotate", kSetFilter[] = "actOrgChartNastavFiltr", kClearFilter[] = "actOrgChartZrusFiltr",
               kPeople[] = "actOrgChartLidiAno", kNoPeople[] = "actOrgChartLidiNe";
// kInvalid is more than a text: the chart's IsBold looks for it in a node's caption.
constexpr char kInvalid[] = " ***** NEPLATNÉ ***** ", kVacant[] = " NEOBSAZENO ";
constexpr char kPairs[] = "frmWorkPlaceList";

// A list of pairs whose rows are being dragged; nullptr: something else
DataSet* PairsDraggedFrom(QObject* source)
{
    auto* const site = dynamic_cast<TfwGridSite*>(source);
    const TfwMDIForm* const form = site ? FindMDIForm(site) : nullptr;
    DataSet* const rows = site ? site->View().DataController.GetDataSet() : nullptr;
    // The form is recognised by the name under which RegisterPairsList registers it. The field
    // e2eID is required because PlaceDragged reads the keys of the dragged rows from it.
    return form && form->GetFormName().contains(kPairs, Qt::CaseInsensitive) && rows && rows->FindField("e2eID") ? rows : nullptr;
}

}

TfrmPerOrgStruct::~TfrmPerOrgStruct()
{
    delete chart_; // first: it shows the rows
    // Detached while the rows still exist, since the members are destroyed only after this body.
    source_.SetDataSet(nullptr);
}

bool TfrmPerOrgStruct::InitForm(const TfwParams&)
{
    nodes_ = std::make_unique<TfwDataSet>(ChartSQL(), TfwDataSetOptions{.keyField = "wpsID", .editable = false});
    nodes_->PrepareFields();
    nodes_->AddField(FieldType::Memo, "wpsItemName");
    nodes_->GetDataSet().setObjectName("dstOrgStruct");
    // wpsItemName does not come from the query. The handler has to be in place before the first
    // Read, or the nodes would have no text.
    nodes_->GetDataSet().OnCalcFields = [this](DataSet& node) { node.SetValue("wpsItemName", TextOf(node)); };
    source_.SetDataSet(&nodes_->GetDataSet());

    chart_ = new TfwOrgChart(&Client());
    chart_->setObjectName("chaOrgStruct");
    chart_->IsBold = [](const QString& text) { return text.contains(kInvalid); };
    chart_->OnDragOver = [this](QObject* source, const TfwOrgChart::Target& target) { return MayDrop(source, target.node, target.below); };
    chart_->OnDrop = [this](
                         QObject* source, const TfwOrgChart::Target& target) { Guarded([&] { Drop(source, target.node, target.below); }); };
    chart_->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(chart_, &QWidget::customContextMenuRequested, this, [] { Guarded([] { GetMainFormIntf()->Actions().ShowUserPopup(); }); });
    // The tree follows from the rows themselves: each names its superior in wpsParent_wpsID.
    chart_->Bind(source_, "wpsID", "wpsParent_wpsID", "wpsItemName");
    auto* const rows = new QVBoxLayout(&Client());
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addWidget(chart_);
    RegisterGrids({chart_});
    return true;
}

bool TfrmPerOrgStruct::ApplyCallParams(const TfwParams&, bool repeated)
{
    // A repeated call leaves the chart as the user has it, with its branch and selection.
    if (!repeated) RefreshForm();
    return true;
}

void TfrmPerOrgStruct::FormClosing()
{
    if (pairs_) {
        pairs_->CloseForm();
        if (filled_ && IsArranged()) Frame()->showMaximized(); // the next window takes it over
    }
    if (nodes_) nodes_->Close();
}

// Reading

void TfrmPerOrgStruct::Read(const Variant& selected)
{
    const CursorGuard busy;
    // TextOf looks people up while the rows are being loaded, so this must precede Refresh. With
    // people switched off the former names are dropped.
    people_ = showsPeople_ ? ReadChartPeople() : ChartPeople();
    nodes_->Close();
    nodes_->SetSQL(ChartSQL(branch_));
    nodes_->Refresh();
    // With no node given, the first top one is selected.
    chart_->Select(selected.IsNull() ? chart_->FirstTop() : selected);
}

void TfrmPerOrgStruct::RefreshForm()
{
    Read({});
    // Read alone does not unfold everything; it serves where the user's selected node matters, as
    // after a drop.
    chart_->ExpandAll(true);
}

QString TfrmPerOrgStruct::TextOf(const DataSet& node) const
{
    const auto text = [&](const char* field) { return node.Value(field).ToText(); };
    // A valid node has an empty first line and the list ends with an empty one, so a position
    // Mistr (7) in a centre Dílna (12) gives "\nPP Mistr (7) \nHS Dílna (12) \n". Both values go
    // to a single arg call, so a "%2" within a name is not taken for a placeholder.
    QStringList lines{node.Value("wpsPlati").ToBool() ? QString() : QString(kInvalid),
        QStringLiteral("PP %1 (%2) ").arg(text("pwpName"), text("pwpCode")),
        QStringLiteral("HS %1 (%2) ").arg(text("hsNazev"), text("hsCislo")), {}};
    // For a centre that the user may not see, the node shows neither names nor the vacant mark.
    if (showsPeople_ && IsVisibleCentre(node.Value("hsId"))) {
        const auto found = people_.find(text("wps_e2eID"));
        if (found == people_.end())
            lines.append(kVacant);
        else
            for (const QString& name : found->second) lines.append(' ' + name);
        lines.append(QString());
    }
    return lines.join('\n');
}

void TfrmPerOrgStruct::ShowBranch(const Variant& node)
{
    // A null node stands for the whole chart.
    branch_ = node;
    RefreshForm();
}

bool TfrmPerOrgStruct::GetParamValue(const QString& name, Variant& value)
{
    if (name.compare(QLatin1StringView(":Filter"), Qt::CaseInsensitive) != 0) return TfwMDIForm::GetParamValue(name, value);
    value = GetDB().FormatString(chart_->Selected().ToText());
    return true;
}

// Actions

void TfrmPerOrgStruct::UpdateActionStates()
{
    // The base goes first, so that the states set below are the ones that last.
    TfwMDIForm::UpdateActionStates();
    for (const char* const action : {"actSave", "actCancel"}) ToolBar().GetAction(action).SetVisible(false);
    ToolBar().GetNewAction().SetEnabled(true);
    ToolBar().GetDeleteAction().SetEnabled(!chart_->Selected().IsNull());
    for (IfwAction* const action : {&ToolBar().GetExpandAction(), &ToolBar().GetCollapseAction()}) {
        action->SetVisible(true);
        action->SetEnabled(true);
    }
}

void TfrmPerOrgStruct::OfferChartActions()
{
    const bool hasNodes = !chart_->FirstTop().IsNull();
    // A filter can be set only on the whole chart and on a node that has a superior, and cleared
    // only when one is set. Of the two actions for people, just the one that would change
    // something is enabled.
    for (const auto& [name, enabled] :
        {std::pair(kRotate, hasNodes), {kSetFilter, branch_.IsNull() && !chart_->ParentOf(chart_->Selected()).IsNull()},
            {kClearFilter, !branch_.IsNull()}, {kPeople, !showsPeople_}, {kNoPeople, showsPeople_}})
        if (IfwAction* const action = GetMainFormIntf()->Actions().GetAction(name, true)) {
            action->SetVisible(true);
            action->SetEnabled(enabled);
        }
}

void TfrmPerOrgStruct::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    if (name == "can_BeforePopup") OfferChartActions();
    if (name == kRotate) chart_->Rotated = !chart_->Rotated();
    if (name == kSetFilter) ShowBranch(chart_->Selected());
    if (name == kClearFilter && !branch_.IsNull()) ShowBranch({});
    if (name == kPeople || name == kNoPeople) {
        // One line for both actions: the name tells whether people are switched on or off. The
        // selected node is kept through the reading.
        showsPeople_ = name == kPeople;
        Read(chart_->Selected());
    }
}

void TfrmPerOrgStruct::DeleteRecord()
{
    // The superior is looked up before the deletion, while the chart still knows the node; it is
    // selected afterwards.
    const Variant node = chart_->Selected(), superior = chart_->ParentOf(node);
    if (node.IsNull() || !ConfirmDelete(1, int(chart_->Below(node).size()))) return;
    try {
        DeleteBranch(node);
    } catch (...) {
        // Shows what the database really holds after a failure, then lets the error go on to the
        // caller.
        Read(node);
        throw;
    }
    Read(superior);
}

// Both windows stand side by side; when the list closes, this one is as large as before.
void TfrmPerOrgStruct::NewRecord()
{
    TfwParams params;
    params.SetValue("cp_EnableDragDrop", true);
    params.SetObject("cp_RestoreMaximized", this);
    // A list that is already open is reused, so at most one belongs to this chart.
    if (pairs_)
        pairs_->BringToFront();
    else if (GetForms()->OpenForm(kPairs, params))
        pairs_ = GetActiveMDIForm();
    if (!Frame() || !pairs_ || !pairs_->Frame()) return;
    QMdiArea& area = GetMainFormIntf()->GetWorkArea();
    // Added up, not assigned: on a second call the list is already arranged and no longer
    // maximized, yet FormClosing must still know that it once was.
    filled_ |= pairs_->Frame()->isMaximized();
    // A work area 1600 wide and 900 high gives two windows of 800 by 900, the chart at 0 and the
    // list at 800.
    const QSize half(area.viewport()->width() / 2, area.viewport()->height());
    pairs_->Arrange({QPoint(half.width(), 0), half}); // the active one first: others take its size over
    Arrange({QPoint(), half});
    area.setActiveSubWindow(pairs_->Frame());
}

// Dropping

// A node joins those beside the one it is dropped on; in the strip below a folded one, those below that.
Variant TfrmPerOrgStruct::SuperiorFor(const Variant& node, bool below) const { return below ? node : chart_->ParentOf(node); }

bool TfrmPerOrgStruct::MayDrop(QObject* source, const Variant& node, bool below) const
{
    if (ToolBar().IsReadOnly()) return false;
    // Pairs may be dropped on any node; the rules below concern only nodes of the chart itself.
    if (source != chart_) return PairsDraggedFrom(source);
    const Variant dragged = chart_->Selected(), former = chart_->ParentOf(dragged), superior = SuperiorFor(node, below);
    // A top node cannot be moved, and the new superior must lie as deep as the former one, so a
    // node keeps its level. A node under a superior of depth 1 can go only to another superior of
    // depth 1. This also rules out its own descendants, which lie deeper.
    return !former.IsNull() && !superior.IsNull() && superior != dragged && chart_->DepthOf(superior) == chart_->DepthOf(former);
}

void TfrmPerOrgStruct::Drop(QObject* source, const Variant& node, bool below)
{
    // A pair goes under the very node it is dropped on, whatever `below` says, while a node of the
    // chart goes through SuperiorFor.
    if (source != chart_) return PlaceDragged(*source, node);
    const Variant dragged = chart_->Selected();
    MoveChartNode(dragged, SuperiorFor(node, below));
    Read(dragged);
}

void TfrmPerOrgStruct::PlaceDragged(QObject& list, const Variant& superior)
{
    // Dereferenced without a test, as it counts on MayDrop having accepted this source.
    DataSet& rows = *PairsDraggedFrom(&list);
    const int key = rows.FieldByName("e2eID").Index();
    Variant last;
    bool wasThere = false;
    GetDB().RunInTransaction([&] {
        for (const int record : static_cast<TfwGridSite&>(list).View().DataController.SelectedRecords()) {
            // A pair that already has a node is not placed again; that node is only remembered. If
            // three pairs are dragged and the second is in the chart, two nodes are added, one
            // message appears and the third is selected.
            const Variant pair = rows.ValueAt(record, key), placed = FindPlacedNode(pair);
            wasThere |= !placed.IsNull();
            last = placed.IsNull() ? Variant(PlacePair(pair, superior)) : placed;
        }
        return true;
    });
    // Shown after the transaction, so that it does not stay open while the user reads.
    if (wasThere) FwMessageDlg(QStringLiteral("Tato položka je již zařazena."), DialogType::Information);
    Read(last);
    rows.Refresh(); // those that the chart lacks come first
}

// The list of pairs

void RegisterPairsList()
{
    GetForms()->RegisterSingleGridForm(kPairs, [](const QString&) {
        auto pairs = std::make_unique<TfwDataSet>(PairsSQL(), TfwDataSetOptions{.keyField = "e2eID", .editable = false});
        // The list is only a source for dragging, so rows can be neither added nor removed in it.
        pairs->InsertForbidden = pairs->DeleteForbidden = true;
        return pairs;
    });
}
