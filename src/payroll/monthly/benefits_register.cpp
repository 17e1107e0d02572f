/*
 * Lists the benefits of all persons and enters a new one for many of them at once. NewRecord gives
 * the people to the dialog, runs it, passes the chosen benefit and persons to EnterBenefits and
 * then lets the user type into the new rows. The last code and period are remembered as the next
 * proposal, but a change of the month sets the period back to the current one. The dialog fills
 * its own list of codes, while the people have to be set on srcVyber before it is executed.
 */
#include "payroll/monthly/benefits_register.h"
#include "controls/button.h"
#include "controls/custom_edit.h"
#include "controls/look.h"
#include "core/db.h"
#include "payroll/registers/people_rows.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/wage_code_inputs.h"
#include "payroll/screens/month_detail.h"
#include <QBoxLayout>
#include <QLabel>

namespace {

constexpr EditColumn kReceiverColumns[] = {
    EditColumn{"kdoOsCis", "Os.číslo", 58}.ReadOnly(),
    EditColumn{"kdaCisPrac", "Číslo PPV", 70}.ReadOnly(),
    EditColumn{"kdoInternalName", "Příjmení a  jméno, titul", 160}.ReadOnly(),
    EditColumn{"hsCislo", "HS", 40}.ReadOnly(),
    EditColumn{"hsNazev", "Název HS", 90}.ReadOnly(),
    EditColumn{"Kateg", "Kategorie", 85}.ReadOnly(),
};

}

// The dialog

TfrmBenefityVyberOsob::TfrmBenefityVyberOsob(const NewBenefit& proposed)
    : TfrmHromVybOsob("frmBenefityVyberOsob")
    , codes_(EnteredWageCodesSQL(QStringLiteral("mdkodTyp=5 AND Plati=1")), {.keyField = "mdkodId", .editable = false})
{
    setWindowTitle(QStringLiteral("Hromadný výběr"));
    // The codes are read before the lookup is built on them and before the proposed one is set
    // below.
    codes_.Refresh();
    srcCodes_.SetDataSet(&codes_.GetDataSet());
    auto* const bar = new QHBoxLayout(&ParamsPanel());
    bar->setContentsMargins(0, 0, 0, 6);
    // The name "codes" leads to the dialog's own list; any other, such as "periods", is taken from
    // the shared ones.
    FormBuilder builder([this](const QString& list) { return list == "codes" ? &srcCodes_ : ShdGlob().Lists().Source(list); });
    const auto add = [&](const char* caption, const Node& node, int width) {
        auto* const edit = dynamic_cast<CustomEdit*>(builder.Build(node.Free(), &ParamsPanel()));
        edit->setFixedWidth(ForLetters(width));
        edit->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { EnableOk(); };
        bar->addWidget(new QLabel(QString::fromUtf8(caption), &ParamsPanel()));
        bar->addWidget(edit);
        return edit;
    };
    cboVyberKod_ = add("Benefit", Lookup("cboVyberKod", {}, "codes", "mdkodId", "KodNazev"), 230);
    cboVyberObd_ = add("Období", Lookup("cboVyberObd", {}, "periods", "obdId", "Obdobi"), 90);
    edPocet_ = add("Počet", Number("edPocet", {}), 60);
    edSazba_ = add("Sazba", Number("edSazba", {}), 75);
    edCastka_ = add("Částka", Money("edCastka", {}), 85);
    bar->addStretch(1);
    ParamsPanel().show();
    // An id of 0 means that nothing was chosen before, so the field starts empty instead of
    // holding a code that isn't in the list.
    cboVyberKod_->SetEditValue(proposed.mdkodId > 0 ? Variant(proposed.mdkodId) : Variant());
    cboVyberObd_->SetEditValue(proposed.obdId);
    QWidget* before = cboVyberKod_;
    // std::exchange returns the former widget and moves on to the next, so the pairs are code and
    // period, period and count, and so on until the grid.
    for (QWidget* next : {static_cast<QWidget*>(cboVyberObd_), static_cast<QWidget*>(edPocet_), static_cast<QWidget*>(edSazba_),
             static_cast<QWidget*>(edCastka_), findChild<QWidget*>("grdVyber")})
        setTabOrder(std::exchange(before, next), next);
    View().OnSelectionChanged = [this](TfwGridView&) { EnableOk(); };
}

TfrmBenefityVyberOsob::~TfrmBenefityVyberOsob()
{
    // The grid belongs to the base class and outlives this part of the object. A change of
    // selection during its destruction must not reach EnableOk, which reads the edits.
    View().OnSelectionChanged = nullptr;
    // Child widgets are deleted by the QObject base, after the members of this class are gone. The
    // lookup would then still point to codes_ and srcCodes_.
    delete cboVyberKod_; // it reads the codes
}

// The people are set only after the constructor, so the button is judged again when the dialog
// appears.
void TfrmBenefityVyberOsob::showEvent(QShowEvent* event)
{
    TfrmHromVybOsob::showEvent(event);
    EnableOk();
    cboVyberKod_->Input()->setFocus();
}

// A code, a period and at least one selected person are required. Count, rate and amount may stay
// empty.
void TfrmBenefityVyberOsob::EnableOk()
{
    const NewBenefit chosen = Chosen();
    findChild<TfwButton*>("btnOk")->setEnabled(chosen.mdkodId > 0 && chosen.obdId > 0 && View().DataController.SelectedCount() > 0);
}

// Count, rate and amount are passed on as variants, not as numbers, so a field left empty needn't
// turn into a 0.
NewBenefit TfrmBenefityVyberOsob::Chosen() const
{
    return {.mdkodId = int(cboVyberKod_->EditValue().ToInt()),
        .obdId = int(cboVyberObd_->EditValue().ToInt()),
        .count = edPocet_->EditValue(),
        .rate = edSazba_->EditValue(),
        .amount = edCastka_->EditValue()};
}

// The register

TfrmEditList::Setup TfrmBenefity::GetSetup() const
{
    Setup setup = TfrmContainerBenefityBase::GetSetup();
    // The joined list is built at the first call and lives until the program ends, so a Setup may
    // point into it after the return. The columns that identify the person stand before those of
    // the base class.
    static const std::vector<EditColumn> columns = JoinColumns(kReceiverColumns, setup.columns);
    setup.columns = columns;
    return setup;
}

bool TfrmBenefity::InitForm(const TfwParams& params)
{
    if (!TfrmContainerBenefityBase::InitForm(params)) return false;
    lastPeriod_ = ShdGlob().CurrentPeriod().obdId;
    // DeleteRecord relies on this to remove several rows at once.
    View().OptionsSelection.MultiSelect = true;
    View().OptionsData.Appending = false; // a row has to be somebody's
    View().OptionsData.Inserting = false;
    return true;
}

void TfrmBenefity::ActionNotify(const QString& name, const std::any& data)
{
    TfrmContainerBenefityBase::ActionNotify(name, data);
    massUpdate_.ActionNotify(name, GetMainGrid());
    // This also replaces a period that the user picked in the dialog for the previous month.
    if (name == kMonthChanged) lastPeriod_ = ShdGlob().CurrentPeriod().obdId;
}

// The pending row is settled first, and a refusal ends everything before the dialog opens. The
// people are declared before the dialog and therefore destroyed after it, since it shows their
// rows. The choice is remembered even when no person was collected.
void TfrmBenefity::NewRecord()
{
    if (!CheckPendingChanges(true)) return;
    TfwDataSet people(ReceiversSQL(), {.keyField = "Id", .editable = false});
    people.HideKeyField = false;
    people.Refresh();
    TfrmBenefityVyberOsob dialog({.mdkodId = lastCode_, .obdId = lastPeriod_});
    dialog.srcVyber.SetDataSet(&people.GetDataSet());
    if (!dialog.Execute()) return;
    const NewBenefit chosen = dialog.Chosen();
    lastCode_ = chosen.mdkodId;
    lastPeriod_ = chosen.obdId;
    const QStringList persons = dialog.CollectSelected();
    if (persons.isEmpty()) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    const int first = EnterBenefits(chosen, persons);
    TypeIntoNew(first);
}

// With one row or none the base class deletes as usual. For more, the question comes before the
// pending edit is settled, and the rows are reopened because DeleteBenefits works from keys and
// bypasses the grid.
void TfrmBenefity::DeleteRecord()
{
    if (View().DataController.SelectedCount() < 2) return TfrmContainerBenefityBase::DeleteRecord();
    if (!ConfirmDeleteSelected() || !CheckPendingChanges(false)) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    DeleteBenefits(SelectedKeys());
    Rows().Reopen(true);
}
