// What users do with the rows of the screen of competences.
#include "base/texts.h"
#include "controls/grid.h"
#include "core/db.h"
#include "core/trace_sql.h"
#include "forms/select_grid.h"
#include "payroll/screens/sheets.h"
#include "personnel/competence_orders.h"
#include "personnel/competence_records.h"
#include "personnel/competences.h"
#include "personnel/screens/competence_dialogs.h"
#include "personnel/screens/competences.h"

namespace {

constexpr char kRecord[] = "actZpusZapsat", kHistory[] = "actZpusHistorie", kArchive[] = "actZpusDoArchivu",
               kCheck[] = "actZpusOpravaDate3", kColours[] = "actZpusConfig", kSameCompetence[] = "actZpusDuplEvid",
               kCopyOrder[] = "actZpusDuplObj", kOrder[] = "actZpusObjednat";

const std::vector<TfrmShdSelectGrid::Column> kCandidateColumns = {{"kdoId", "", true}, {"kdoOsCis", "Číslo"},
    {"kdoInternalName", "Příjmení a jméno, titul"}, {"Kateg", "Kategorie"}, {"hsCislo", "HS"}, {"ppsName", "Status"},
    {"kdaDatVzPV", "Dt.vzniku PV"}, {"kdaDatKonPV", "Dt.ukončení PV"}, {"Zpusob", "Zpusobilost"}, {"SpecUrov", "Specifikace/Úroveň"},
    {"BezPozadavku", "Bez požadavku"}, {"DtPriste", "Dt.plánu"}, {"CisObj", "Objednáno"}, {"kdcDruhES", "MimoES"}, {"kdcDatumOd", "Od"},
    {"kdcDatumDo", "Do"}, {"FontColor", "", true}, {"BackColor", "", true}};

}

void TfrmPerZpusob::UpdateActionStates()
{
    TfrmEditList::UpdateActionStates();
    if (!pages_) return;
    const Page page = CurrentPage();
    const bool hasRows = ListOf(page).GetGrid() && ListOf(page).Rows().Active() && !ListOf(page).Rows().IsEmpty(),
               isBrowsing = hasRows && !ListOf(page).Rows().IsEditing(), isList = page != kRecords || !IsRecordPage(),
               hasChosen = isBrowsing && ListOf(page).View().DataController.SelectedCount() > 0;
    const auto value = [&](const char* field) { return ListOf(page).ValueAt(ListOf(page).CurrentRecord(), field); };
    const auto offer = [](IfwToolBar& bar, const char* name, bool shown, bool enabled) {
        if (IfwAction* const action = bar.FindAction(name)) {
            action->SetVisible(shown);
            action->SetEnabled(shown && enabled);
        }
    };
    const bool isPlan = page == kPlan, isOrders = page == kOrders, isRecords = page == kRecords;
    offer(ToolBar(), kRecord, isPlan, hasChosen);
    offer(ToolBar(), kHistory, !isOrders, isBrowsing && (isRecords || value("CntHist").ToInt() > 0));
    offer(ToolBar(), kArchive, isRecords, hasChosen && isList);
    offer(ToolBar(), kCheck, !isOrders, isPlan ? isBrowsing : !Rows().IsEditing());
    offer(ToolBar(), kColours, isPlan && !OfPerson(), true);
    offer(ToolBar(), kSameCompetence, isRecords, isBrowsing && isList && !value("zpeZpu_eitId").IsNull());
    offer(ToolBar(), kCopyOrder, isOrders, isBrowsing && ListOf(page).View().DataController.SelectedCount() == 1);
    if (isPlan)
        for (const char* const action : {"actNew", "actSave", "actCancel", "actDelete"}) ToolBar().GetAction(action).SetEnabled(false);
    if (isOrders) {
        ToolBar().GetNewAction().SetEnabled(orders_.Rows().Active() && !ToolBar().IsReadOnly());
        if (value("Pocet").ToInt() > 0) ToolBar().GetDeleteAction().SetEnabled(false);
    }
    if (!isList) ToolBar().GetDeleteAction().SetEnabled(false);
    if (!participantsBar_) return;
    const bool takesPeople = isOrders && isBrowsing && !participants_.Rows().IsEditing() && !participantsBar_->IsReadOnly();
    participantsBar_->GetNewAction().SetEnabled(takesPeople);
    offer(*participantsBar_, kOrder, true, takesPeople);
    offer(*participantsBar_, kRecord, true, takesPeople && participants_.View().DataController.SelectedCount() > 0);
}

void TfrmPerZpusob::ActionNotify(const QString& name, const std::any& data)
{
    TfrmEditList::ActionNotify(name, data);
    if (name == "can_AfterLocalize" && pages_) ShowToday();
    constexpr std::pair<const char*, void (TfrmPerZpusob::*)()> kActions[] = {{kRecord, &TfrmPerZpusob::RecordResult},
        {kHistory, &TfrmPerZpusob::ShowHistory}, {kArchive, &TfrmPerZpusob::MoveToArchive}, {kCheck, &TfrmPerZpusob::CheckRecords},
        {kColours, &TfrmPerZpusob::ChooseColours}, {kSameCompetence, &TfrmPerZpusob::AddSameCompetence},
        {kCopyOrder, &TfrmPerZpusob::CopyCurrentOrder}, {kOrder, &TfrmPerZpusob::OrderFromPlan}};
    for (const auto& [action, run] : kActions)
        if (name == action && CheckPendingChanges(true)) (this->*run)();
}

QStringList TfrmPerZpusob::SelectedNumbers(const EditedGrid& list, const char* field) const
{
    QStringList numbers;
    for (const int record : list.View().DataController.SelectedRecords()) numbers.append(KeyText(list.ValueAt(record, field)));
    return numbers;
}

// Records

void TfrmPerZpusob::RecordResult()
{
    const bool isOrder = IsInParticipants();
    EditedGrid& list = CurrentList();
    const std::vector<int> chosen = list.View().DataController.SelectedRecords();
    if (chosen.empty()) return;
    TfrmPerZpeStavPar dialog(int(chosen.size()));
    if (isOrder) {
        const auto value = [this](const char* field) { return orders_.Rows().Value(field); };
        dialog.Propose({.day = (value("zpoDate2").IsNull() ? value("zpoDate1") : value("zpoDate2")).ToDate(),
            .examForm = value("zpoZkForma_cisId"),
            .certificate = value("zpoZkouska_cisId"),
            .text1 = value("zpoText1"),
            .text2 = value("zpoText2")});
    }
    if (!dialog.Execute()) return;
    int written = 0;
    try {
        const CursorGuard busy(CursorKind::Hourglass);
        if (isOrder) {
            written = RecordOrdered(SelectedNumbers(list, "zpoId"), dialog.GetResult());
        } else {
            std::vector<PlannedCompetence> planned;
            for (const int record : chosen)
                planned.push_back({int(list.ValueAt(record, "kdoId").ToInt()), list.ValueAt(record, "ZpusGuid").ToText(),
                    int(list.ValueAt(record, "PP_kdaId").ToInt())});
            written = RecordPlanned(planned, dialog.GetResult());
        }
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        FwMessageDlg(QStringLiteral("Zápis do evidence pro chybu neproveden"), DialogType::Error);
        return;
    }
    FwMessageDlg(
        FillText("Zápis do evidence\r\n\r\nPočet vybraných záznamů: %d\r\nPočet zapsaných záznamů: %d", {int(chosen.size()), written}),
        DialogType::Information);
    if (written == 0) return;
    Changed(CurrentPage());
    ReadAgain(list);
}

void TfrmPerZpusob::ShowHistory()
{
    const bool isPlan = CurrentPage() == kPlan;
    const EditedGrid& list = CurrentList();
    const auto value = [&](const char* field) { return list.ValueAt(list.CurrentRecord(), field); };
    ShowCompetenceHistory(value(isPlan ? "kdoId" : "zpe_kdoId"), value(isPlan ? "ZpusGuid" : "zpeZpu_eitId"));
}

void TfrmPerZpusob::MoveToArchive()
{
    const QStringList chosen = SelectedNumbers(*this, "zpeId");
    ArchiveMove move = PlanArchiveMove(chosen);
    if (!move.records.isEmpty()) {
        const int count = int(chosen.size());
        const QString question = FillText("%d záznam%s %s archivu",
            {count,
                QString::fromUtf8(count == 1 ? ""
                        : count <= 4         ? "y"
                                             : "ů"),
                QString::fromUtf8(move.putsIn ? "vložit do" : "vyjmout z")});
        if (!Asks(question)) return;
        ApplyArchiveMove(move);
        Changed(kRecords);
    }
    if (move.latest > 0)
        FwMessageDlg(FillText("Záznamy s poslední evidenci (%d) nelze vložit do archivu", {move.latest}), DialogType::Information);
    if (!move.records.isEmpty()) ReadAgain(*this);
}

void TfrmPerZpusob::CheckRecords()
{
    QString conditions = OfPerson() ? " AND kdoId=" + KeyText(CurrentPerson()) : QString();
    if (CurrentPage() == kPlan)
        conditions += " AND E.zpeZpu_eitId=" + GetDB().FormatVariant(plan_.ValueAt(plan_.CurrentRecord(), "ZpusGuid"));
    TfrmPerZpeKontrola dialog(conditions, OfPerson());
    dialog.Execute();
    if (!dialog.IsChanged()) return;
    Changed(CurrentPage());
    if (CurrentList().Rows().Active()) ReadAgain(CurrentList());
}

void TfrmPerZpusob::ChooseColours()
{
    TfrmPerZpusobConfig dialog;
    dialog.Execute();
    if (dialog.IsChanged() && plan_.Rows().Active()) ReadAgain(plan_);
}

void TfrmPerZpusob::AddSameCompetence()
{
    const Variant competence = Rows().Value("zpeZpu_eitId");
    TfrmEditList::NewRecord();
    if (Rows().State() == DataSetState::Insert) Rows().SetValue("zpeZpu_eitId", competence);
}

// Orders

void TfrmPerZpusob::AddToOrder(const QString& candidates, const Variant& competence)
{
    TfwDataSet people(candidates, {.editable = false});
    {
        const CursorGuard busy;
        people.Refresh();
    }
    TfrmShdSelectGrid dialog("frmPerZpusobObjednat");
    dialog.setWindowTitle(QStringLiteral("Výběr účastníků"));
    dialog.srcVyber.SetDataSet(&people.GetDataSet());
    dialog.Columns = kCandidateColumns;
    dialog.SetColumns();
    const bool isChosen = dialog.Execute();
    std::vector<Participant> chosen;
    if (isChosen) {
        const QStringList keys = dialog.SelectedValues("kdoId"), nodes = dialog.SelectedValues("ZpusGuid");
        for (qsizetype i = 0; i < keys.size(); ++i)
            chosen.push_back({keys[i].toInt(), competence.IsNull() ? nodes[i] : competence.ToText()});
    }
    dialog.srcVyber.SetDataSet(nullptr);
    if (chosen.empty()) return;
    AddParticipants(orders_.CurrentOrder(), chosen);
    ParticipantsChanged();
}

void TfrmPerZpusob::ParticipantsChanged()
{
    Changed(kOrders);
    orders_.Rows().RefreshRecords(); // it says how many there are
    ReadAgain(participants_);
}

void TfrmPerZpusob::OrderFromPlan()
{
    const Variant order = orders_.CurrentOrder(), day = orders_.Rows().Value("zpoDate1");
    if (order.IsNull()
        || (!day.IsNull() && day.ToDate() < GetDB().GetServerDay().Date() && !Asks(QStringLiteral("Objednat na prošlé datum ?"))))
        return;
    const QString candidates = OrderCandidatesSQL(order, isLoaded_[kPlan] ? plan_.conditions : QString());
    if (GetDBSys().GetSQLTrace()) SaveSQLToFile(candidates, QStringLiteral("Objednat.sql"));
    AddToOrder(candidates, {});
}

void TfrmPerZpusob::AddFreely()
{
    const Variant order = orders_.CurrentOrder();
    if (order.IsNull()) return;
    const Variant competence = LowestNode(orders_.Rows().Value("zpoZpu_eitId"));
    if (competence.IsNull())
        FwMessageDlg(QStringLiteral("Objednávka je pro více způsobilostí. Účastníky vyberte z plánu."), DialogType::Information);
    else
        AddToOrder(FreeCandidatesSQL(order), competence);
}

void TfrmPerZpusob::CopyCurrentOrder()
{
    CopyOrder(orders_.CurrentOrder());
    orders_.Rows().Reopen(true);
    participants_.ShowOrders();
}

// Rows

void TfrmPerZpusob::NewRecord()
{
    if (IsInParticipants()) {
        if (CheckPendingChanges(true)) AddFreely();
    } else if (CurrentPage() == kOrders)
        TfwMDIForm::NewRecord();
    else if (CurrentPage() == kRecords)
        TfrmEditList::NewRecord();
}

void TfrmPerZpusob::SwitchPage(int page)
{
    if (CurrentPage() == kRecords) TfrmEditList::SwitchPage(page);
}

void TfrmPerZpusob::DeleteRecord()
{
    EditedGrid& list = CurrentList();
    const bool isRecords = CurrentPage() == kRecords;
    if (CurrentPage() == kPlan) return;
    if (list.View().DataController.SelectedCount() < 2 || (isRecords && IsRecordPage())) {
        isRecords ? TfrmEditList::DeleteRecord() : TfwMDIForm::DeleteRecord();
        if (IsInParticipants()) orders_.Rows().RefreshRecords();
        return Changed(CurrentPage());
    }
    const QStringList keys = list.SelectedKeys();
    const auto refuse = [&] {
        const QString reason = &list == &orders_ ? WhyOrderIsKept(keys) : QString();
        if (!reason.isEmpty()) throw Error(reason);
    };
    refuse();
    if (!list.ConfirmDeleteSelected()) return;
    GetDB().RunInTransaction([&] {
        refuse(); // somebody may have been ordered meanwhile
        GetDB().Run(QStringLiteral("DELETE FROM %1 WHERE %2 IN (%3)")
                        .arg(isRecords ? "pZpusobEvid" : "pZpusobObj", isRecords ? "zpeId" : "zpoId", keys.join(',')));
        return true;
    });
    Changed(CurrentPage());
    if (IsInParticipants()) orders_.Rows().RefreshRecords();
    ReadAgain(list);
}
