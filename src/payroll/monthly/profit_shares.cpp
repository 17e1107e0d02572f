#include "payroll/monthly/profit_shares.h"
#include "controls/check_box.h"
#include "controls/grid.h"
#include "core/db.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/select_ticked.h"
#include "shell/guard.h"
#include <QVBoxLayout>

namespace {

constexpr char kEntitled[] = "pozKlNarok", kToPay[] = "pozPodUprav", kBase[] = "pozZaklad", kAdvance[] = "pozZaloha",
               kComputed[] = "pozPodVypoc";
constexpr int kCoefficientDecimals = 6;
constexpr char kComputedWithAdvance[] = "VypocCelk", kToPayWithAdvance[] = "UpravCelk";

constexpr EditColumn kShareColumns[] = {
    EditColumn{"kdaCisPrac", "Číslo", 50}.ReadOnly(),
    EditColumn{"kdoInternalName", "Jméno", 150}.ReadOnly(),
    EditColumn{"hsCislo", "HS", 40}.ReadOnly(),
    EditColumn{"hsNazev", "Název HS", 130}.ReadOnly(),
    {kEntitled, "Nárok", 50},
    EditColumn{kAdvance, "Záloha", 70}.ReadOnly(),
    EditColumn{kComputed, "Vypočteno", 78}.ReadOnly(),
    EditColumn{kComputedWithAdvance, "Celkem", 70}.ReadOnly(),
    {kToPay, "Vyplatit", 70},
    EditColumn{kToPayWithAdvance, "Celkem", 70}.ReadOnly(),
    EditColumn{kBase, "Základ", 90}.ReadOnly(),
    EditColumn{"pozPdOdprac", "Odpracované dny", 122}.ReadOnly(),
    EditColumn{"pozPdNemoc", "PD nemoci", 80}.ReadOnly(),
    EditColumn{"pozPdNeoml", "Neomluvené dny", 116}.ReadOnly(),
    EditColumn{"pozHodNeoml", "Neomluvené hodiny", 134}.ReadOnly(),
};
constexpr const char* kBaseCaptions[] = {"Základ", "Základ (hod)", "Základ (Kč)"};

}

// Making it

TfrmEditList::Setup TfrmPodily::GetSetup() const { return {"Podily", "pozPodilZam", "pozId", kShareColumns}; }

QString TfrmPodily::GetSQL() const
{
    return QStringLiteral("SELECT poz.*, kdaCisPrac, kdoInternalName, hsCislo, hsNazev FROM pozPodilZam poz LEFT JOIN kdaPracPom ON "
                          "poz_kdaId=kdaID LEFT JOIN kdOsoba ON kda_kdoId=kdoId LEFT JOIN cisStred ON kdaHs_hsId=hsId WHERE poz_podId=%1 "
                          "ORDER BY kdoInternalName, kdaCisPrac")
        .arg(shown_.podId);
}

void TfrmPodily::AddFields(TfwDataSet& rows)
{
    for (const char* total : {kComputedWithAdvance, kToPayWithAdvance}) rows.AddField(FieldType::Float, total);
    rows.GetDataSet().OnCalcFields = [](DataSet& share) {
        const double advance = share.Value(kAdvance).ToDouble();
        share.SetValue(kComputedWithAdvance, share.Value(kComputed).ToDouble() + advance);
        share.SetValue(kToPayWithAdvance, share.Value(kToPay).ToDouble() + advance);
    };
}

bool TfrmPodily::InitForm(const TfwParams& params)
{
    ShdGlob().Lists().Refresh("closedPeriods");
    if (ShdGlob().Lists().Get("closedPeriods").IsEmpty()) {
        FwMessageDlg(QStringLiteral("Nebylo zpracováno žádné období"), DialogType::Information);
        return false;
    }
    if (!TfrmEditList::InitForm(params)) return false;
    FwRows().InsertForbidden = FwRows().DeleteForbidden = true;
    dynamic_cast<QBoxLayout&>(*Client().layout()).insertWidget(0, BuildParameters());
    return true;
}

Node TfrmPodily::Period(const char* name, const char* caption)
{
    return Lookup(name, caption, "closedPeriods", "obdId", "Obdobi").Free().Set("ImmediatePost", true);
}

Node TfrmPodily::StepButton(const char* name, const char* caption, void (TfrmPodily::*step)())
{
    return Button(name, QString::fromUtf8(caption), [this, step] {
        Guarded([this, step] {
            if (PostPending()) (this->*step)();
        });
    });
}

QWidget* TfrmPodily::BuildParameters()
{
    const auto passed = [](QWidget& control) { dynamic_cast<CustomEdit&>(control).Input()->setFocusPolicy(Qt::NoFocus); };
    const auto followed = [this](void (TfrmPodily::*follow)()) {
        return [this, follow](QWidget& control) {
            dynamic_cast<CustomEdit&>(control).OwnProperties().OnEditValueChanged = [this, follow](CustomEdit&) { (this->*follow)(); };
        };
    };
    const Node bases = Edit("TfwRadioGroupProperties", "rbtZaklad", {}).Free().With([](QWidget& control) {
        auto& settings = dynamic_cast<TfwCustomRadioGroup&>(control).GetProperties();
        settings.Items = std::vector<RadioItem>{{QStringLiteral("odpracovaných hodin"), int(ShareBase::Hours)},
            {QStringLiteral("vyplacených částek"), int(ShareBase::Amounts)}};
        settings.ImmediatePost = true;
    });
    const std::vector<Node> lines[] = {
        {Group("", "Podklady sestavit za období",
             {Period("cboObdobiOd", "od").Wide(), Period("cboObdobiDo", "do").Wide().With(followed(&TfrmPodily::FollowLastPeriod))}),
            Group("", "Započítat vyplacené zálohy",
                {Period("cboZalohaOd", "od").Wide().With(followed(&TfrmPodily::FollowAdvances)), Period("cboZalohaDo", "do").Wide()}),
            Group("", "Podklady sestavit podle",
                {bases.With(followed(&TfrmPodily::UpdateToolbar)), StepButton("btnVyberKodu", "Výběr kódů", &TfrmPodily::ChooseCodes)})},
        {Group("", "Výpočet",
             {Money("edKRozdeleni", "K rozdělení").Free(),
                 Number("edKoeficient", "Koeficient", kCoefficientDecimals).Format(",0.######").Free().ReadOnly().With(passed)}),
            Group("", "Převod",
                {Text("edKodMD", "Kód měsíčních dat").Free().ReadOnly().With(passed),
                    Whole("edCisloDavky", "Číslo dávky").Free().ReadOnly().With(passed)})},
        {StepButton("btnSestaveni", "Sestavení podkladů", &TfrmPodily::Build),
            StepButton("btnVypocet", "Výpočet podílů", &TfrmPodily::Compute),
            StepButton("btnPrevod", "Převod dávky", &TfrmPodily::Transfer), StepButton("btnZruseni", "Zrušení dávky", &TfrmPodily::Cancel)},
    };
    auto* const panel = new QWidget(&Client());
    auto* const rows = new QVBoxLayout(panel);
    FormBuilder builder([](const QString& name) { return ShdGlob().Lists().Source(name); });
    for (const std::vector<Node>& line : lines) {
        auto* const row = new QHBoxLayout;
        row->setSpacing(fontMetrics().height());
        for (const Node& part : line) row->addWidget(builder.Build(part, panel));
        if (&line == std::end(lines) - 1) row->addStretch(1);
        rows->addLayout(row);
    }
    return panel;
}

CustomEdit& TfrmPodily::Editor(const char* name) const { return RequireControl<CustomEdit>(Client(), name); }

void TfrmPodily::FollowLastPeriod()
{
    if (Chosen("cboZalohaDo")) Editor("cboZalohaDo").SetEditValue(Editor("cboObdobiDo").EditValue());
}

void TfrmPodily::FollowAdvances()
{
    Editor("cboZalohaDo").SetEditValue(Chosen("cboZalohaOd") ? Editor("cboObdobiDo").EditValue() : Variant());
}

// What stands there

bool TfrmPodily::ApplyCallParams(const TfwParams&, bool repeated)
{
    if (!repeated) ShowDistribution();
    return true;
}

void TfrmPodily::DoAfterShow()
{
    TfrmEditList::DoAfterShow();
    if (!shown_.IsBuilt()) Editor("cboObdobiOd").Input()->setFocus();
}

void TfrmPodily::RefreshForm()
{
    if (CheckPendingChanges(true)) ShowDistribution();
}

void TfrmPodily::ShowDistribution()
{
    const Distribution before = std::exchange(shown_, ReadDistribution());
    View().MissingChoice = shown_.IsBuilt() ? QString() : QStringLiteral("Podklady ještě nejsou sestaveny.");
    const auto show = [this](const char* name, const Variant& value) { Editor(name).SetEditValue(value); };
    const auto showKey = [&](const char* name, int key) { show(name, key ? Variant(key) : Variant()); };
    const ShareRange& range = shown_.range;
    if (range != before.range) { // else what is being chosen stays
        showKey("cboObdobiOd", range.from);
        showKey("cboObdobiDo", range.to);
        showKey("cboZalohaOd", range.advancesFrom);
        showKey("cboZalohaDo", range.advancesTo);
        showKey("rbtZaklad", int(range.base));
    }
    if (shown_.sum != before.sum) show("edKRozdeleni", shown_.sum);
    show("edKoeficient", shown_.IsComputed() ? Variant(shown_.coefficient) : Variant());
    showKey("edCisloDavky", shown_.batch);
    show("edKodMD", ShareWageCode());
    RefreshFromMaster();
    UpdateToolbar();
}

int TfrmPodily::GetOwnerKind() const { return int(shown_.range.base) * 2 + (shown_.range.advancesFrom != 0); }

void TfrmPodily::FitColumns(int)
{
    HideColumns({kAdvance, kComputedWithAdvance, kToPayWithAdvance}, shown_.range.advancesFrom == 0);
    FindItem(kBase)->Caption = QString::fromUtf8(kBaseCaptions[int(shown_.range.base)]);
}

FieldUse TfrmPodily::UseOf(const QString& field, int) const
{
    if (!shown_.IsBuilt() || shown_.IsPaid()) return FieldUse::Shown;
    return field == kEntitled ? FieldUse::Optional : FieldUse::Edited;
}

// Whoever isn't entitled gets nothing; given back, the right brings back what was computed.
void TfrmPodily::FieldChanged(Field& field)
{
    if (field.Name() == kEntitled) Rows().SetValue(kToPay, field.AsBoolean() ? Rows().Value(kComputed) : Variant(0.0));
}

bool TfrmPodily::CheckBeforePost(DataSet&)
{
    return IsAsSeen(shown_) || Refuse(QStringLiteral("Podíly mezitím změnil jiný uživatel. Načtěte je znovu."));
}

void TfrmPodily::UpdateActionStates()
{
    TfrmEditList::UpdateActionStates();
    for (const char* action : {"actNew", "actDelete"}) ToolBar().GetAction(action).SetVisible(false);
    const bool isOpen = !ToolBar().IsReadOnly(), isUnpaid = isOpen && !shown_.IsPaid();
    const auto enable = [this](const char* name, bool enabled) { RequireControl(Client(), name).setEnabled(enabled); };
    enable("btnVyberKodu", isOpen && Chosen("rbtZaklad") == int(ShareBase::Amounts));
    enable("btnSestaveni", isUnpaid);
    enable("btnVypocet", isUnpaid && shown_.IsBuilt());
    enable("btnPrevod", isUnpaid && shown_.IsComputed());
    enable("btnZruseni", isOpen && shown_.batch != 0);
}

// Steps

void TfrmPodily::Change(const std::function<void()>& work)
{
    const CursorGuard cursor(CursorKind::Hourglass);
    try {
        work();
    } catch (...) {
        ShowDistribution(); // somebody else may have changed it
        throw;
    }
    ShowDistribution();
}

void TfrmPodily::ChooseCodes()
{
    TfrmHromVyber dialog(QStringLiteral("Seznam kódů"), ShareCodesSQL());
    dialog.Ids = ChosenShareCodes();
    if (dialog.Execute()) ChooseShareCodes(dialog.Ids);
}

// Advances without an end last as long as the bases.
ShareRange TfrmPodily::ReadRange() const
{
    ShareRange range{.from = Chosen("cboObdobiOd"),
        .to = Chosen("cboObdobiDo"),
        .advancesFrom = Chosen("cboZalohaOd"),
        .advancesTo = Chosen("cboZalohaDo"),
        .base = ShareBase(Chosen("rbtZaklad"))};
    if (range.advancesFrom == 0)
        range.advancesTo = 0;
    else if (range.advancesTo == 0)
        range.advancesTo = range.to;
    return range;
}

void TfrmPodily::Build()
{
    const ShareRange range = ReadRange();
    if (const QString problem = CheckShareRange(range); !problem.isEmpty()) {
        FwMessageDlg(problem, DialogType::Error);
        return;
    }
    if (shown_.IsBuilt() && range == shown_.range
        && !ConfirmRisk(QStringLiteral("Podklady jsou již sestaveny. Sestavit znovu?\r\rZtratí se opravy ve sloupcích \"Nárok\" a "
                                       "\"Vyplatit\".")))
        return;
    Change([&] { BuildShares(shown_, range); });
}

void TfrmPodily::Compute()
{
    if (!Editor("edKRozdeleni").PostEditValue()) return;
    const double sum = Editor("edKRozdeleni").EditValue().ToDouble();
    const char* const problem = sum <= 0 ? "Není uvedena částka k rozdělení"
        : GetAdvances(shown_) >= sum     ? "Vyplacená záloha je větší než částka k rozdělení"
                                         : nullptr;
    if (problem) {
        FwMessageDlg(QString::fromUtf8(problem), DialogType::Error);
        return;
    }
    if (shown_.IsComputed() && shown_.sum == sum
        && !ConfirmRisk(QStringLiteral("Podíly jsou už vypočítány. Provést znovu výpočet ?\r\rZtratí se opravy ve sloupci \"Vyplatit\".")))
        return;
    Change([&] { ComputeShares(shown_, sum); });
}

void TfrmPodily::Transfer()
{
    Change([this] { TransferShares(shown_); });
}

void TfrmPodily::Cancel()
{
    if (FwMessageDlg(QStringLiteral("Opravdu chcete zrušit dávku ?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes)
        Change([this] { CancelTransfer(shown_); });
}
