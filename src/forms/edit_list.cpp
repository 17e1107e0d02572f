/*
 * Base for screens that edit rows in a grid and, if the derived class supplies a record page, also
 * one record at a time. InitForm builds the grid and the optional page over the same rows;
 * ApplyCallParams then reads them and, in a detail container, follows its master. Switching pages,
 * reading again and toggling ended rows first settle pending changes and stop if these are
 * refused. Which inputs are open depends on the row, so ApplyRules runs after each reading from
 * the master and each change of page.
 */
#include "forms/edit_list.h"
#include "controls/check_box.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/label_edit.h"
#include "controls/page_control.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "forms/lookups.h"
#include "forms/screen_controls.h"
#include "shell/guard.h"
#include <QVBoxLayout>

namespace {

QBoxLayout& FilledBy(QWidget& place)
{
    auto* const rows = new QVBoxLayout(&place);
    rows->setContentsMargins(0, 0, 0, 0);
    return *rows;
}

}

TfrmEditList::~TfrmEditList()
{
    delete GetGrid().data(); // first: without rows it would tell the screen, of which only this base is left
    Source().SetDataSet(nullptr);
    delete pages_; // its editors read the rows and the lists
}

// Making it

bool TfrmEditList::InitForm(const TfwParams&)
{
    const Setup setup = GetSetup();
    onlyNotEnded_ = ShowOnlyOpenByDefault();
    MakeGrid(Client());
    // A cancelled new record leaves the page without its row, so the list comes back.
    Rows().AfterCancel = [this](DataSet&) {
        if (Rows().GetPostingNew()) ShowPage(false);
    };
    hasSwitch_ = std::ranges::any_of(setup.columns, &EditColumn::hasSwitch);
    View().OnBandHeaderClick = [this](TfwGridView&, TfwGridBand& band) {
        // The column is looked up at each click, because users can move it to another band. The
        // test of hasSwitch_ comes first, since screens without the switch need not have that
        // column.
        if (hasSwitch_ && band.Index() == View().GetColumnByFieldName("Plati")->BandIndex()) Guarded([this] { ToggleNotEnded(); });
    };
    BuildRecordPage(MakeRecordPage(), setup);
    RegisterGrids({GetGrid()});
    return true;
}

void TfrmEditList::BuildRecordPage(std::vector<Node> page, const Setup& setup)
{
    QBoxLayout& client = FilledBy(Client());
    // Without a record page the grid fills the screen and pages_ stays nullptr, which the page
    // methods test for.
    if (page.empty()) {
        client.addWidget(GetGrid());
        return;
    }
    pages_ = new TfwPageControl(&Client());
    auto* const list = new TfwTabSheet(pages_);
    list->setObjectName(QStringLiteral("tab%1G").arg(setup.name));
    // The list has to be added first: the other methods count on index 0 for the list and 1 for
    // the record.
    list->SetPageControl(pages_);
    FilledBy(*list).addWidget(GetGrid());
    FormBuilder builder([this](const QString& name) { return name.isEmpty() ? &Source() : FindListSource(name); });
    if (const TfwStyle* mandatory = GetForms()->GetStyle({})) builder.MandatoryStyle = *mandatory;
    builder.AddPages({Page(QStringLiteral("tab%1F").arg(setup.name), {}, std::move(page))}, *pages_);
    // Users change pages through the toolbar, so that SwitchPage can check pending changes first.
    pages_->SetHideTabs(true);
    client.addWidget(pages_);
    ToolBar().SetPageActionsVisible(true);
    for (CustomEdit* edit : DescendantsOf<CustomEdit>(*pages_->GetPage(1))) {
        const EditColumn* const column = edit->Binding() ? FindColumn(edit->Binding()->FieldName()) : nullptr;
        if (auto* const box = dynamic_cast<TfwCheckBoxProperties*>(&edit->OwnProperties())) {
            // A field that is NULL shows as unchecked instead of a third state.
            box->NullStyle = NullStyle::Unchecked;
        } else if (column && column->list) {
            // The call is registered under the key field of the column, which is also what
            // PrepareCalledForm compares with.
            AddFormCall(*this, *edit, column->keyField);
            SetUpLookup(edit->OwnProperties(), *column);
        }
    }
}

Node TfrmEditList::Picker(const char* name, const QString& caption) const
{
    // The name has to be one of the columns of GetSetup, as the result is used without a test.
    const EditColumn& column = *FindColumn(name);
    return Lookup(name, caption, column.list, GetList(column.list).GetKeyField(), column.shown);
}

bool TfrmEditList::PrepareCalledForm(FormCall& call)
{
    for (const EditColumn& column : GetSetup().columns) {
        if (!column.list || call.fieldName != column.keyField) continue;
        const QLatin1StringView list(column.list); // "cis140"
        bool isCodeList = false;
        // "cis140" gives "140" and so type 140. If the rest is no number, the list isn't of this
        // kind and the call is left to the base class.
        const int type = list.mid(3).toInt(&isCodeList);
        if (!isCodeList) continue;
        call.handler.SetMasterValue("TypCis", type);
        call.handled = true;
    }
    return TfwMDIForm::PrepareCalledForm(call);
}

// Whose rows

bool TfrmEditList::ApplyCallParams(const TfwParams& params, bool)
{
    // Removed again in FormClosing, otherwise the container would call a screen that is gone.
    if (IsInDetailContainer()) Container()->Params().AddCallback("fc_AfterMasterSeek", this, &TfrmEditList::FollowMaster);
    RefreshFromMaster();
    if (const Variant key = params.GetValue("LocateID"); !key.IsNull()) LocateKey(key);
    return true;
}

void TfrmEditList::CallInitialization(const TfwParams& params)
{
    // A new call while a record is being edited is ignored, so the input isn't replaced by other
    // rows.
    if (!Rows().IsEditing()) TfwMDIForm::CallInitialization(params);
}

void TfrmEditList::FormClosing()
{
    if (IsInDetailContainer()) Container()->Params().RemoveCallback("fc_AfterMasterSeek", this, &TfrmEditList::FollowMaster);
    // The grid may have been destroyed already, and then there is nothing to settle or close.
    if (!GetGrid()) return;
    CheckPendingChanges(false);
    FwRows().Close();
}

void TfrmEditList::RefreshForm()
{
    if (!CheckPendingChanges(true)) return;
    FollowMonth();
    TfwMDIForm::RefreshForm();
}

void TfrmEditList::RefreshFromMaster()
{
    // The list is shown before its rows are replaced, as the record on the page may not be among
    // the new ones. The rules come last because they depend on whether there are rows.
    ShowPage(false);
    Read();
    FitToOwner();
    ApplyRules();
}

bool TfrmEditList::HasMaster() const
{
    // A master that is empty or still being inserted can't own rows yet. A screen outside a detail
    // container needs none.
    return !IsInDetailContainer() || (!Container()->IsMasterEmpty() && !Container()->IsMasterInserting());
}

Variant TfrmEditList::MasterValue(const char* field) const { return Container() ? FieldValueOrNull(*Container(), field) : Variant(); }

void TfrmEditList::RefreshMaster()
{
    // Put off until the current action is over, since refreshing the master reads this screen's
    // rows again through FollowMaster.
    if (Container()) Later(this, [this] { Guarded([this] { Container()->RefreshMaster(true); }); });
}

void TfrmEditList::FitToOwner(bool again)
{
    const int kind = GetOwnerKind();
    // The new kind is stored in either case. A change from 1 to 2 fits the columns, 2 to 2 does so
    // only with "again".
    if (std::exchange(ownerKind_, kind) != kind || again) FitColumns(kind);
}

// Ended rows

QString TfrmEditList::ValidityCondition() const { return onlyNotEnded_ ? QStringLiteral(" AND Platnost > 0") : QString(); }

void TfrmEditList::ToggleNotEnded()
{
    // Asked before the flag changes, so after a refusal flag, rows and caption still agree.
    if (!CheckPendingChanges(true)) return;
    onlyNotEnded_ = !onlyNotEnded_;
    Read();
    ShowSwitch();
}

void TfrmEditList::ShowSwitch()
{
    if (!hasSwitch_) return;
    // The caption names what a click will show, not what is shown now. A layout can leave the
    // column without a band, and then the user is asked to delete it.
    if (TfwGridBand* const band = View().GetColumnByFieldName("Plati")->Band())
        band->Caption = QStringLiteral("Platnost (klik = %1)").arg(onlyNotEnded_ ? "vše" : NotEndedText());
    else
        FwMessageDlg(QStringLiteral("Smažte rozložení tabulky"), DialogType::Warning);
}

void TfrmEditList::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    if (name != "can_AfterLocalize") return;
    // Localizing may have replaced captions and column settings, so the switch, the columns and
    // the rules are applied once more, even though the kind of owner is the same.
    ShowSwitch();
    FitToOwner(true);
    ApplyRules();
}

// The row in hand

void TfrmEditList::OpenInputs()
{
    if (!IsRecordPage()) return;
    // Only opens inputs and closes none; ApplyRules does both.
    for (CustomEdit* edit : DescendantsOf<CustomEdit>(*pages_->GetPage(1)))
        if (edit->Binding() && IsEdited(edit->Binding()->FieldName())) edit->setEnabled(true);
}

void TfrmEditList::ApplyRules()
{
    if (!Rows().Active()) return;
    if (pages_)
        for (CustomEdit* edit : DescendantsOf<CustomEdit>(*pages_->GetPage(1)))
            if (edit->Binding()) edit->setEnabled(!Rows().IsEmpty() && IsEdited(edit->Binding()->FieldName()));
    ApplyRowRules();
}

// Pages

bool TfrmEditList::IsRecordPage() const { return pages_ && pages_->currentIndex() == 1; }

void TfrmEditList::ShowPage(bool ofRecord)
{
    if (!pages_ || IsRecordPage() == ofRecord) return;
    if (TfwGridDataController& rows = View().DataController; ofRecord && rows.SelectedCount() > 1) { // commands of the page mean its record
        rows.ClearSelection();
        rows.FocusRecord(CurrentRecord());
    }
    pages_->setCurrentIndex(ofRecord ? 1 : 0);
    ToolBar().SetActive(true); // a list below the record goes with its page
    ApplyRules();
    UpdateToolbar();
}

void TfrmEditList::FocusPage()
{
    if (!IsRecordPage()) return GetGrid()->setFocus();
    const std::vector<CustomEdit*> edits = DescendantsOf<CustomEdit>(*pages_->GetPage(1));
    // The first input that is bound and enabled; if there is none, the focus stays where it is.
    const auto first = std::ranges::find_if(edits, [](const CustomEdit* edit) { return edit->Binding() && edit->isEnabled(); });
    if (first != edits.end()) (*first)->setFocus();
}

void TfrmEditList::SwitchPage(int page)
{
    // Page 0 can be reached even without rows, the record page needs one.
    if (!CheckPendingChanges(true) || (page != 0 && Rows().IsEmpty())) return;
    ShowPage(page != 0);
    FocusPage();
}

void TfrmEditList::Enable(const char* control, bool enabled)
{
    if (QWidget* const found = pages_ ? FindControl(*pages_, control) : nullptr) found->setEnabled(enabled);
}

// Actions

void TfrmEditList::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    // The base class sets the states first, and this only takes away from them. Set before it,
    // they would be overwritten.
    if (!CanAdd()) ToolBar().GetNewAction().SetEnabled(false);
    if (!HasMaster())
        for (const char* action : {"actSave", "actCancel", "actDelete"}) ToolBar().GetAction(action).SetEnabled(false);
    if (pages_) ToolBar().SetPageState(IsRecordPage(), IsRecordPage(), !IsRecordPage() && !Rows().IsEmpty());
}

void TfrmEditList::NewRecord()
{
    if (GetMainGrid() != GetGrid()) return TfwMDIForm::NewRecord();
    // A new row without any input is cancelled and not saved, so repeated use of the command
    // leaves no empty records.
    if (!(Rows().IsUntouched() ? Rows().Cancel() : PostPending())) return; // what is refused stays where it was typed
    ShowPage(true);
    TfwMDIForm::NewRecord();
    if (!IsRecordPage()) return;
    // The base class may have refused or failed to start a record, and the page would then show a
    // different one.
    if (!Rows().IsEditing()) ShowPage(false);
    FocusPage();
}

void TfrmEditList::TypeIntoNew(int first, int key)
{
    const bool isThere = ShowNewRows(first, key);
    GetGrid()->setFocus();
    if (isThere) View().Controller.FocusFirstTyped();
}

void TfrmEditList::DeleteRecord()
{
    if (GetMainGrid() != GetGrid()) return TfwMDIForm::DeleteRecord();
    // The base class returns no result, so the number of rows tells whether something was deleted.
    // After a declined question it is unchanged and the page stays.
    const int before = Rows().RecordCount();
    TfwMDIForm::DeleteRecord();
    if (Rows().RecordCount() != before) ShowPage(false);
}

void TfrmEditList::PostOnLeaving()
{
    GetGrid()->OnExit = [this](TfwGrid& grid) {
        // While the grid is being left, the new focus isn't settled yet, so the test waits for the
        // event loop. If the focus went to an editor inside the grid, the row is still in hand and
        // nothing is saved.
        Later(this, [this, &grid] {
            if (!grid.isAncestorOf(focusWidget())) CheckPendingChanges(false);
        });
    };
}
