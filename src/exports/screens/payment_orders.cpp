#include "exports/screens/payment_orders.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "exports/export.h"
#include "exports/screens/parts.h"
#include "exports/screens/user_exports.h"
#include "forms/modal_form.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/month_detail.h"
#include "payroll/screens/payroll_run.h"
#include "shell/guard.h"
#include <QLabel>
#include <QMenu>
#include <QScopedValueRollback>

namespace {

constexpr int kWithContributions = 110; // the installation that pays what wasn't deducted
constexpr char kAmountFormat[] = ",0.00";
constexpr char kFinalPay[] = "Doplatek", kAdvances[] = "Záloha";

}

TfrmPrikazyBase::~TfrmPrikazyBase()
{
    if (pages_) pages_->setParent(&Client()); // its toolbars outlive it
    for (EditedGrid* const list : Lists()) delete list->GetGrid().data(); // they tell the screen, which is gone
}

// Making it

bool TfrmPrikazyBase::InitForm(const TfwParams&)
{
    const char mode = GetOrderMode();
    if (!QByteArray("PSZ").contains(mode)) {
        FwMessageDlg(QStringLiteral("Chybný parametr \"%1\"").arg(QChar(mode)), DialogType::Error);
        return false;
    }
    shown_.set.central = mode == 'P';
    shown_.set.advances = mode == 'S';
    shown_.rules = std::make_unique<PostingRules>();
    shown_.changed = [this](bool moved) { moved ? OrdersChanged() : UpdateOrderPanels(); };
    if (!OfferPeriods()) return false;
    if (const int returned = ReturnInterruptedOrders())
        FwMessageDlg(QStringLiteral("Předchozí export byl přerušen a jeho soubor nevznikl.\r\nZáznamů, které znovu čekají na odeslání: %1")
                         .arg(returned),
            DialogType::Warning);
    for (const auto part : {PaymentList::Part::ForBank, PaymentList::Part::Waiting, PaymentList::Part::Collected,
             PaymentList::Part::CollectedSum, PaymentList::Part::People, PaymentList::Part::PeoplesSum})
        lists_.push_back(std::make_unique<PaymentList>(*this, shown_, part));
    deposits_ = std::make_unique<DeductionList>(*this, shown_, DeductionList::Part::Deposits);
    contributions_ = std::make_unique<DeductionList>(*this, shown_, DeductionList::Part::Contributions);
    Filled(Client());
    MakePages();
    MakeTotals();
    MakePeriodPanel();
    return true;
}

bool TfrmPrikazyBase::OfferPeriods()
{
    const char* const which = shown_.set.central ? "obdId IN (SELECT DISTINCT vhp_obdId FROM GvhpPriBanka)"
        : shown_.set.advances                    ? "obdAktualni=1"
                                                 : "obdStav>0";
    periods_ = std::make_unique<TfwDataSet>(
        QStringLiteral("SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM cisObdobi WHERE %1 ORDER BY obdId DESC")
            .arg(which),
        TfwDataSetOptions{.keyField = "obdId", .editable = false});
    periods_->Refresh();
    periodSource_.SetDataSet(&periods_->GetDataSet());
    if (!periods_->IsEmpty()) return true;
    FwMessageDlg(QStringLiteral("Nebylo zpracováno žádné období"), DialogType::Information);
    return false;
}

// Whoever sees the newest orders goes on to those of the new month.
void TfrmPrikazyBase::FollowPeriods()
{
    const DataSet& periods = periods_->GetDataSet();
    const auto newest = [&] { return periods.IsEmpty() ? 0 : int(periods.ValueAt(0, periods.FieldByName("obdId").Index()).ToInt()); };
    const int before = newest();
    periods_->Refresh();
    const int period = shown_.set.period == before && newest() ? newest() : shown_.set.period;
    {
        const QScopedValueRollback loading(isLoading_, true);
        cboObdobi_->SetEditValue(period);
    }
    LoadPeriodOrders(period, true);
}

void TfrmPrikazyBase::MakePeriodPanel()
{
    ChoiceBar bar(Client(), [this](const QString&) { return &periodSource_; });
    cboObdobi_ = bar.Add("Období", Lookup("cboObdobi", {}, "periods", "obdId", "Obdobi"), 90);
    cboObdobi_->SetEditValue(periods_->GetDataSet().Value("obdId"));
    cboObdobi_->setEnabled(!shown_.set.advances);
    if (GetOrderMode() != 'Z') {
        cboDruh_ = bar.Add("Druh", Choice("cboDruh", {}, {kFinalPay, QString::fromUtf8(kAdvances)}), 100);
        cboDruh_->SetEditValue(QString::fromUtf8(shown_.set.advances ? kAdvances : kFinalPay));
        cboDruh_->setEnabled(shown_.set.central);
    }
    for (CustomEdit* const choice : {cboObdobi_, cboDruh_})
        if (choice) choice->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ChoosePeriod(); }); };
    QBoxLayout& line = bar.AddButtons();
    btnSestavit_ = AddButton(line, *this, "btnSestavit", "&Sestavit", [this] { Build(); });
    btnSestavit_->setAutoDefault(true); // Enter presses it
    btnExport_ = AddButton(line, *this, "btnExport", "&Export", [this] {
        if (!btnExport_->menu()) ExportOrders(CurrentTab() == kOthers ? 'H' : 'B');
    });
    exportMenu_ = new QMenu(btnExport_);
    exportMenu_->addAction(QStringLiteral("&Banka"), this, [this] { Guarded([this] { ExportOrders('B'); }); });
    exportMenu_->addAction(QStringLiteral("&Párování"), this, [this] { Guarded([this] { ExportOrders('U'); }); });
    bar.Finish();
}

void TfrmPrikazyBase::MakeTotals()
{
    auto* const line = new QHBoxLayout;
    line->setContentsMargins(6, 4, 6, 6);
    line->setSpacing(fontMetrics().height());
    const auto add = [&](const char* name, const char* caption) {
        Total total{.panel = new QWidget(&Client())};
        auto* const parts = new QHBoxLayout(total.panel);
        parts->setContentsMargins(0, 0, 0, 0);
        parts->addWidget(new QLabel(QString::fromUtf8(caption), total.panel));
        total.value = new QLabel(total.panel);
        total.value->setObjectName(name);
        parts->addWidget(total.value);
        line->addWidget(total.panel);
        return total;
    };
    built_ = add("lblSestaveno", "Sestaveno:");
    toSend_ = add("lblKOdeslani", "K odeslání:");
    toSend_.mark = AddButton(*static_cast<QBoxLayout*>(toSend_.panel->layout()), *this, "btnOznacit", "&Označit", [] {});
    toSend_.mark->setMenu(MakeMarkingMenu(*toSend_.mark));
    sent_ = add("lblOdeslano", "Odesláno:");
    sent_.mark =
        AddButton(*static_cast<QBoxLayout*>(sent_.panel->layout()), *this, "btnOznacitOdeslane", "O&značit", [this] { MarkSent(); });
    unbuilt_ = new QLabel(QStringLiteral("<font color='red'>Je třeba sestavit příkazy.</font>"), &Client());
    unbuilt_->setObjectName("lblNesestaveno");
    line->addWidget(unbuilt_);
    unfinished_ = new QLabel(&Client());
    unfinished_->setObjectName("lblNedokonceno");
    line->addWidget(unfinished_);
    line->addStretch(1);
    static_cast<QBoxLayout*>(Client().layout())->addLayout(line);
}

void TfrmPrikazyBase::MakePages()
{
    using Part = PaymentList::Part;
    pages_ = new TfwPageControl(&Client());
    pages_->setObjectName("pgcPrikazy");
    Client().layout()->addWidget(pages_);
    AddTab("tabPrikazy", "Příkazy k úhradě", List(Part::ForBank), {{"tabNezarazene", "Nezařazené položky", &List(Part::Waiting)}});
    AddTab("tabSporitelna", "Rozpis pro Českou spořitelnu", List(Part::Collected),
        {{"tabSporitelnaHrom", "Hromadná platba a poplatky", &List(Part::CollectedSum)}});
    lowerOthers_ = AddTab("tabRozpis", "Rozpis ostatních hromadných plateb", List(Part::People),
        {{"tabHromadne", "Hromadná platba", &List(Part::PeoplesSum)},
            {"tabPrispevky", "Nezařazené příspěvky účastníků", contributions_.get()}});
    AddTab("tabDeponovane", "Deponované platby", *deposits_, {});
    lowerOthers_->GetPage(1)->SetTabVisible(GetApp().GetInstallationType() == kWithContributions && !shown_.set.advances);
    AddGridButton(*deposits_, "btnUvolnit", "Uvolnit", &TfrmPrikazyBase::ReleaseDeposit);
    AddGridButton(*contributions_, "btnZaradit", "Zařadit", &TfrmPrikazyBase::AssignContribution);

    funds_ = std::make_unique<TfwDataSet>(
        "SELECT subId, subNazev FROM cisSubject WHERE 1=0", TfwDataSetOptions{.keyField = "subId", .editable = false});
    fundSource_.SetDataSet(&funds_->GetDataSet());
    ChoiceBar bar(Page(kOthers), [this](const QString&) { return &fundSource_; });
    cboFond_ = bar.Add("Fond", Lookup("cboFond", {}, "funds", "subId", "subNazev"), 300);
    cboFond_->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ChooseFund(); }); };
    bar.Finish();

    for (const Part part : {Part::ForBank, Part::Waiting}) {
        TfwGridView& view = List(part).View();
        view.OptionsView.Footer = true;
        view.DataController.SetSummary(List(part).FindItem("vhpSubject")->Data(), SummaryKind::Count, false);
        view.DataController.SetSummary(List(part).FindItem("vhpCastka")->Data(), SummaryKind::Sum, false);
    }
    for (const auto& list : lists_) list->FindItem("vhpSubject")->SetPropertiesClass("TfwMaskEditProperties"); // one line, however long
    if (!shown_.set.central)
        for (const Part part : {Part::ForBank, Part::Waiting, Part::Collected, Part::CollectedSum, Part::PeoplesSum})
            List(part).FindItem("vhpKmenHS")->SetVisible(false);
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return CheckPendingChanges(true); };
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { TabChanged(); }); };
}

// A list, and below it pages with what belongs to it
TfwPageControl* TfrmPrikazyBase::AddTab(const char* name, const char* caption, EditedGrid& upper, const Lower& lower)
{
    TfwTabSheet* const tab = AddSheet(*pages_, name, caption);
    upper.MakeGrid(*tab);
    RegisterGrids({upper.GetGrid()});
    QBoxLayout& rows = Filled(*tab);
    if (lower.empty()) {
        rows.addWidget(upper.GetGrid());
        return nullptr;
    }
    auto* const split = new TfwSplitter(tab);
    split->setOrientation(Qt::Vertical);
    auto* const pages = new TfwPageControl(split);
    for (const auto& [pageName, pageCaption, list] : lower) {
        TfwTabSheet* const page = AddSheet(*pages, pageName, pageCaption);
        list->MakeGrid(*page);
        Filled(*page).addWidget(list->GetGrid());
        RegisterGrids({list->GetGrid()});
        IfwToolBar& bar = AddToolBar(*page);
        bar.SetGrid(list->GetGrid());
        lowerBars_.push_back(&bar);
    }
    split->addWidget(upper.GetGrid());
    split->addWidget(pages);
    split->setStretchFactor(0, 3);
    split->setStretchFactor(1, 2);
    rows.addWidget(split);
    return pages;
}

void TfrmPrikazyBase::AddGridButton(EditedGrid& list, const char* name, const char* caption, void (TfrmPrikazyBase::*click)())
{
    auto* const line = new QHBoxLayout;
    line->setContentsMargins(6, 4, 6, 4);
    AddButton(*line, *list.GetGrid()->parentWidget(), name, QString::fromUtf8(caption), [this, click] { (this->*click)(); });
    line->addStretch(1);
    static_cast<QBoxLayout*>(list.GetGrid()->parentWidget()->layout())->addLayout(line);
}

std::vector<EditedGrid*> TfrmPrikazyBase::Lists() const
{
    std::vector<EditedGrid*> lists;
    for (const auto& list : lists_) lists.push_back(list.get());
    for (DeductionList* const list : {deposits_.get(), contributions_.get()})
        if (list) lists.push_back(list);
    return lists;
}

TfwTabSheet& TfrmPrikazyBase::Page(int tab) const { return *pages_->GetPage(tab); }
TfrmPrikazyBase::Tab TfrmPrikazyBase::CurrentTab() const { return Tab(std::max(0, pages_->currentIndex())); }

PaymentList* TfrmPrikazyBase::CurrentOrders() const
{
    constexpr PaymentList::Part kUpper[] = {PaymentList::Part::ForBank, PaymentList::Part::Collected, PaymentList::Part::People};
    return CurrentTab() == kDeposits ? nullptr : &List(kUpper[CurrentTab()]);
}

// Which orders

bool TfrmPrikazyBase::ApplyCallParams(const TfwParams& params, bool)
{
    if (shown_.set.advances) shown_.set.advanceCode = int(params.GetValue("KODZAL").ToInt());
    goesToIfs_ = IsIfsItem("PLATBY");
    LoadPeriodOrders(int(cboObdobi_->EditValue().ToInt()), false);
    return true;
}

void TfrmPrikazyBase::DoBeforeShow()
{
    if (shown_.set.central) setWindowTitle(windowTitle() + QStringLiteral(" - Podnikové zpracování"));
}

void TfrmPrikazyBase::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    if (hasOrders_)
        GetMainGrid()->setFocus(); // not the tabs
    else
        btnSestavit_->setFocus();
}

void TfrmPrikazyBase::FormClosing()
{
    CheckPendingChanges(false);
    for (EditedGrid* const list : Lists())
        if (list->GetGrid()) list->Rows().Close();
}

void TfrmPrikazyBase::ActiveChanged(bool active)
{
    TfwMDIForm::ActiveChanged(active);
    if (!active) return;
    goesToIfs_ = IsIfsItem("PLATBY");
    if (shown_.set.period) UpdateOrderPanels(); // the payroll may have run meanwhile
}

void TfrmPrikazyBase::ChoosePeriod()
{
    if (isLoading_) return;
    const int period = int(cboObdobi_->EditValue().ToInt());
    if (period == 0) return;
    if (!CheckPendingChanges(true)) {
        const QScopedValueRollback loading(isLoading_, true);
        cboObdobi_->SetEditValue(shown_.set.period);
        return;
    }
    const bool advances = cboDruh_ ? cboDruh_->EditValue().ToText() == QString::fromUtf8(kAdvances) : shown_.set.advances;
    const bool isOther = std::exchange(shown_.set.advances, advances) != advances;
    LoadPeriodOrders(period, isOther);
}

void TfrmPrikazyBase::LoadPeriodOrders(int period, bool force)
{
    if (period == shown_.set.period && !force) return;
    const CursorGuard busy(CursorKind::Hourglass);
    shown_.set.period = period;
    shown_.params = LoadPaymentParams(period);
    shown_.rules = std::make_unique<PostingRules>();
    FillFunds();
    for (const auto& list : lists_) list->Read();
    if (GetOrderMode() == 'Z') deposits_->Read();
    const auto hasRows = [](const EditedGrid& list) { return list.Rows().Active() && !list.Rows().IsEmpty(); };
    Page(kSavingsBank).SetTabVisible(hasRows(List(PaymentList::Part::Collected)));
    Page(kOthers).SetTabVisible(shown_.fund != 0);
    Page(kDeposits).SetTabVisible(hasRows(*deposits_));
    if (!pages_->GetActivePage() || !pages_->GetActivePage()->TabVisible()) pages_->setCurrentIndex(kPayments);
    ShowFund();
    const bool isInHand = GetOrderMode() == 'S'; // it shows no other month
    TellMonths(*unfinished_, "Neodeslané příkazy nebo rozpisy", isInHand ? QStringList() : UnfinishedMonths(shown_.set));
    UpdateOrderPanels();
}

void TfrmPrikazyBase::FillFunds()
{
    const QScopedValueRollback loading(isLoading_, true);
    funds_->Close();
    funds_->SetSQL(QStringLiteral(
        "SELECT subId, subNazev FROM cisSubject INNER JOIN cisCisel ON cisId=sub_cisId AND cisNumKod IN (10,50) WHERE subHromPl=1 "
        "AND subId IN (SELECT vhp_subId FROM %1 WHERE %2 AND vhpTyp BETWEEN 130 AND 159) ORDER BY cisNumKod, subNazev")
                       .arg(shown_.set.Table(), OrdersOf(shown_.set)));
    funds_->Refresh();
    const bool stays = shown_.fund && funds_->GetDataSet().Locate("subId", {shown_.fund});
    if (!stays) shown_.fund = funds_->IsEmpty() ? 0 : int(funds_->GetDataSet().Value("subId").ToInt());
    cboFond_->SetEditValue(shown_.fund ? Variant(shown_.fund) : Variant());
    cboFond_->setEnabled(funds_->GetDataSet().RecordCount() > 1);
}

void TfrmPrikazyBase::ChooseFund()
{
    const int fund = int(cboFond_->EditValue().ToInt());
    if (isLoading_ || fund == 0 || fund == shown_.fund || !CheckPendingChanges(true)) return;
    shown_.fund = fund;
    for (const auto part : {PaymentList::Part::People, PaymentList::Part::PeoplesSum}) List(part).Read();
    ShowFund();
}

void TfrmPrikazyBase::ShowFund()
{
    const DataSet& sums = List(PaymentList::Part::PeoplesSum).Rows();
    const bool isPension = sums.IsEmpty() || sums.Value("vhpTyp").ToInt() != order::kBulk; // others have one kind of payments
    List(PaymentList::Part::People).FindItem("TypLook")->SetVisible(isPension);
    List(PaymentList::Part::PeoplesSum).FindItem("TypLook")->SetVisible(isPension);
    TfwTabSheet& page = *lowerOthers_->GetPage(1);
    if (!page.TabVisible()) return;
    contributions_->Read();
    const bool hasAny = !contributions_->Rows().IsEmpty();
    page.setEnabled(hasAny);
    lowerOthers_->setCurrentIndex(hasAny ? 1 : 0);
}

void TfrmPrikazyBase::TabChanged()
{
    EditedGrid& upper = CurrentOrders() ? static_cast<EditedGrid&>(*CurrentOrders()) : *deposits_;
    ToolBar().SetActive(true);
    ToolBar().SetGrid(upper.GetGrid());
    UpdateOrderPanels();
}

void TfrmPrikazyBase::OrdersChanged()
{
    for (const auto& list : lists_)
        if (!list->Rows().IsEditing()) list->Rows().Reopen(true);
    UpdateOrderPanels();
}

void TfrmPrikazyBase::RefreshForm()
{
    if (CheckPendingChanges(true)) LoadPeriodOrders(shown_.set.period, true);
}

void TfrmPrikazyBase::UpdateOrderPanels()
{
    const QString count = "SELECT COUNT(*) FROM " + shown_.set.Table() + " WHERE " + OrdersOf(shown_.set);
    hasOrders_ = GetDB().GetInt(count) > 0;
    // A run of the payroll leaves those that were sent: they look like all there are.
    unbuilt_->setVisible(hasOrders_ && !shown_.set.central && GetDB().GetInt(count + " AND vhpTyp<10") == 0);
    const PaymentList* const orders = CurrentOrders();
    totals_ = orders ? ReadOrderTotals(shown_.set, orders->GetCondition()) : OrderTotals();
    const auto show = [](const Total& total, const OrderTotals::Part& part, bool visible) {
        total.panel->setVisible(visible);
        total.value->setText(
            QStringLiteral("<b>%1</b> &nbsp; %2 Kč").arg(part.count).arg(Formats::Current().FormatNumber(part.amount, kAmountFormat)));
    };
    const bool isShown = hasOrders_ && orders, isSent = isShown && CurrentTab() != kOthers;
    show(built_, totals_.built, isShown);
    show(toSend_, totals_.toSend, isSent);
    show(sent_, totals_.sent, isSent);
    btnExport_->setMenu(CurrentTab() == kPayments && !goesToIfs_ ? exportMenu_ : nullptr);
    UpdateToolbar();
}

void TfrmPrikazyBase::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    const bool mayWrite = IsEditable();
    btnSestavit_->setEnabled(mayWrite && !shown_.set.central && shown_.set.period > 0 && CurrentTab() == kPayments);
    btnExport_->setEnabled(mayWrite && hasOrders_ && CurrentTab() != kDeposits);
    const bool canMark = mayWrite && CurrentOrders() && CurrentTab() != kOthers,
               hasWaiting = CurrentTab() == kPayments && !List(PaymentList::Part::Waiting).Rows().IsEmpty();
    toSend_.mark->setEnabled(canMark && !CurrentOrders()->Rows().IsEmpty());
    sent_.mark->setEnabled(canMark && (hasWaiting || !CurrentOrders()->Rows().IsEmpty()));
    for (const auto& [list, name] : {std::pair(deposits_.get(), "btnUvolnit"), {contributions_.get(), "btnZaradit"}})
        RequireControl(Client(), name).setEnabled(mayWrite && list->Rows().Active() && !list->Rows().IsEmpty());

    const PaymentList &payments = List(PaymentList::Part::ForBank), &waiting = List(PaymentList::Part::Waiting);
    ToolBar().GetNewAction().SetVisible(false);
    ToolBar().GetDeleteAction().SetVisible(ToolBar().GetGrid() == payments.GetGrid());
    for (IfwToolBar* const bar : lowerBars_) {
        const bool isWaiting = bar->GetGrid() == waiting.GetGrid();
        bar->GetNewAction().SetVisible(isWaiting);
        bar->GetDeleteAction().SetVisible(isWaiting);
        if (isWaiting && !waiting.IsTyped()) bar->GetDeleteAction().SetEnabled(false);
    }
    OfferUserExportDefinitions(ToolBar(), CurrentTab() == kPayments || CurrentTab() == kOthers, !IsInserting());
}

void TfrmPrikazyBase::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    if ((name == kMonthCalculated || name == kMonthChanged) && !HasUnsavedInput()) FollowPeriods();
    if (name != kDefineExports) return;
    if (CurrentTab() == kPayments)
        OpenUserExportDefinitions("PLATBY,UCTO", "HPU");
    else
        OpenUserExportDefinitions("POJIST", "PRISP");
}

bool TfrmPrikazyBase::GetParamValue(const QString& name, Variant& value)
{
    const QString bare = name.startsWith(':') ? name.mid(1) : name;
    if (bare.compare(QLatin1StringView("PODNIK"), Qt::CaseInsensitive) == 0)
        value = shown_.set.central;
    else if (bare.compare(QLatin1StringView("SQLPRI"), Qt::CaseInsensitive) == 0)
        value = List(PaymentList::Part::ForBank).GetPlainSQL();
    else
        return TfwMDIForm::GetParamValue(name, value);
    return true;
}

// Steps

bool TfrmPrikazyBase::MayBuild() const
{
    if (!shown_.set.advances && AreWagesOutdated(shown_.set.period)
        && !ConfirmRisk(QStringLiteral("Po výpočtu mezd došlo ještě k úpravě dat, v příkazech by chyběla.\r\n\r\nSestavit je i bez "
                                       "nového výpočtu?"),
            DialogType::Warning))
        return false;
    const bool losesSome =
        GetDB().Exists(shown_.set.Table() + " WHERE " + OrdersBuiltBy(shown_.set) + " AND vhpTyp>9" + payroll::kReplacedOrders);
    if (totals_.sent.count == 0 && !losesSome) return true;
    QString question = QStringLiteral("Platební příkazy jsou již sestaveny. Sestavit znovu?");
    if (totals_.sent.count > 0)
        question = QStringLiteral("%1říkazy již byly odeslány. Sestavit znovu?")
                       .arg(totals_.sent.count < List(PaymentList::Part::ForBank).Rows().RecordCount() ? "Některé p" : "P");
    if (losesSome)
        question +=
            QStringLiteral("\r\rNeodeslané se nahradí novými: opravy v nich, třeba účtu, se ztratí, a \"K odeslání\" budou zaškrtnuté "
                           "všechny.");
    const qint64 again = GetDB().GetInt("SELECT COUNT(*) FROM " + shown_.set.Table() + OrdersSentAgain()); // the bank returned them
    if (again)
        question += QStringLiteral("\r\rOdeslané, které mají jít znovu: %1. Sestavením přestanou být označené k odeslání, nejdříve je "
                                   "exportujte.")
                        .arg(again);
    return losesSome || again ? ConfirmRisk(question) : Asks(question);
}

void TfrmPrikazyBase::Build()
{
    if (!CheckPendingChanges(true) || !MayBuild()) return;
    BuildPaymentOrders(shown_.set);
    LoadPeriodOrders(shown_.set.period, true);
    GetMainGrid()->setFocus();
}

void TfrmPrikazyBase::DeleteRecord()
{
    PaymentList& payments = List(PaymentList::Part::ForBank);
    if (GetMainGrid() != payments.GetGrid()) {
        TfwMDIForm::DeleteRecord();
        if (deposits_->Rows().Active()) deposits_->Rows().Reopen(true); // one may be released again
        OrdersChanged();
        return;
    }
    if (!CheckPendingChanges(true) || payments.Rows().IsEmpty()) return;
    if (std::ranges::any_of(payments.View().DataController.SelectedRecords(), [&](int record) { return payments.IsSent(record); })) {
        FwMessageDlg(QStringLiteral("Platba již byla odeslána."), DialogType::Warning);
        return;
    }
    ReturnToWaiting(shown_.set, payments.SelectedKeys());
    OrdersChanged();
}

void TfrmPrikazyBase::ReleaseDeposit()
{
    if (deposits_->Rows().IsEmpty()) return;
    const QString problem = ::ReleaseDeposit(shown_.set, deposits_->Rows());
    if (!problem.isEmpty()) FwMessageDlg(problem, DialogType::Information);
    deposits_->Rows().Reopen(true);
    OrdersChanged();
}

void TfrmPrikazyBase::AssignContribution()
{
    if (contributions_->Rows().IsEmpty()) return;
    try {
        ::AssignContribution(shown_.set, contributions_->Rows());
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Information);
    }
    OrdersChanged();
    ShowFund();
}
