// What a record ended, founded or changed in another one is taken back with it: when it is prolonged, corrected or deleted.
#include "core/factory.h"
#include "payroll/calc/run.h"
#include "payroll/registers/employment_record.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/identity_documents.h"
#include "payroll/registers/insurer_changes.h"
#include "payroll/registers/monthly_rates.h"
#include "payroll/registers/parameter_values.h"
#include "payroll/screens/other_incomes.h"
#include "personnel/requests.h"
#include "personnel_test.h"

namespace {

// Each row is a label with one date or value, so a failed comparison names the part that differs.
// Some parts go by kdaId and others by kdoId; one number serves both because person and employment
// are both 1010 here. Rows that have ended stay in the result with their dates, but an input that
// loses mdaStala=1 drops out altogether.
constexpr char kEverythingOfEmployment[] =
    "SELECT 'rate '+CONVERT(varchar(10),kdm_mdkodId),CONVERT(varchar(10),kdmDatKonec,120) FROM kdMesSazby WHERE kdm_kdaId=1010 UNION ALL "
    "SELECT 'code '+CONVERT(varchar(10),kdc_cisId),CONVERT(varchar(10),kdcDatumDo,120) FROM kdcKdZmeny WHERE kdc_kdoId=1010 OR "
    "kdc_kdaId=1010 UNION ALL "
    "SELECT 'deduction '+CONVERT(varchar(10),kds_mdkodId),CONVERT(varchar(10),kdsDatKonec,120) FROM kdSrazky WHERE kds_kdoId=1010 UNION "
    "ALL "
    "SELECT 'activity',CONVERT(varchar(10),e2eTo,120) FROM EI2EI INNER JOIN kdOsoba ON kdoEntityID=e2eParent_eitID WHERE kdoId=1010 UNION "
    "ALL SELECT 'input',CONVERT(varchar(10),mdaPenRuc) FROM mdaMesData WHERE mda_kdaId=1010 AND mdaStala=1 UNION ALL "
    "SELECT 'status',CONVERT(varchar(10),kdo_ppsId) FROM kdOsoba WHERE kdoId=1010 UNION ALL "
    "SELECT 'tax',CONVERT(varchar(10),kdoVztahPpd_cisId) FROM kdOsoba WHERE kdoId=1010 UNION ALL "
    "SELECT 'union',kdoUsekOdboru FROM kdOsoba WHERE kdoId=1010 UNION ALL "
    "SELECT 'state',CONVERT(varchar(10),kdaEsDruh_cisId) FROM kdaPracPom WHERE kdaId=1010";

// Runs one step of the payroll with a clerk who agrees to every question. ASSERT_EQ leaves only
// the lambda, so the current period is set anew even after a failed step, and the calling test
// goes on with the failure recorded.
void Work(const char* what, payroll::RunResult (*work)(const payroll::RunRequest&, Database&, payroll::RunObserver&))
{
    struct : payroll::RunObserver {
        bool Ask(const QString&) override { return true; }
    } clerk;
    OnDatabase([&](Database& database) {
        const payroll::RunResult result =
            work({.userId = GetApp().GetUserID(), .userName = "Mzdová účetní", .sessionId = GetDB().GetFactoryID()}, database, clerk);
        ASSERT_EQ(result.outcome, payroll::RunOutcome::Done) << what << ' ' << result.messages.join('\n').toStdString();
    });
    ShdGlob().SetCurrentPeriod();
}

// The end goes through the employment's own data set and Post, not through a plain UPDATE, so that
// what hangs on posting an employment happens too. The data set is opened by the entity's key,
// hence the lookup from kdaId. An empty row or a refused Post fails here, but the caller
// continues.
void SetEnd(const Variant& day, int kdaId = 1010)
{
    const auto data = MakeEmploymentDataSet();
    IfwDEO& employment = data->GetDataSet();
    employment.SetMacro("ID", GetDB().FormatVariant(GetDB().Value("SELECT kdaEntityID FROM kdaPracPom WHERE kdaId=@id", {{"id", kdaId}})));
    employment.Open();
    employment.Edit();
    employment.SetValue("kdaDatKonPV", day);
    ASSERT_TRUE(employment.Post());
}

// The month is calculated first, as the closing needs its results. Each call moves the tests one
// month further, so the dates used after it must lie in the next one.
void CloseMonth()
{
    Work("Výpočet", payroll::Run);
    Work("Uzávěrka", payroll::CloseMonth);
}

// An employment for good, with all that it needs
int TakeOn(int person)
{
    // Only the request is inserted; the employment itself comes from RealizeRequest.
    GetDB().Run("INSERT INTO pEmtChanges (etch_stsId,etchDocNo,etchType,etch_kdoId,etchDate,etchHs_hsId,etchPPVDruh_cisId,"
                "etchPPVDoba_cisId) VALUES (3,'N',3361,@person,'2026-05-18',2,14001,15001)",
        {{"person", person}});
    RealizeRequest(int(GetDB().GetMaxInt("pEmtChanges", "etchID")), RequestState::Signed, 5);
    // The highest kdaId is taken for the new employment, which holds as long as nothing else adds
    // one in between.
    return int(GetDB().GetMaxInt("kdaPracPom", "kdaId"));
}

// Inserting the document alone doesn't change the person: CopyDocumentToPerson has to carry the
// number over to kdOsoba. The person is fixed to 1002, the one whom the state query of the
// identity card reads.
void AddCard(const char* number, QDate from)
{
    GetDB().Run(
        "INSERT INTO pInfo2Entity (pie_pinId,pie_kdoId,pieType_cisId,pieDocNo,pieDateFrom) VALUES (@group,1002,102201,@number,@from)",
        {{"group", GetDocumentsGroup()}, {"number", number}, {"from", from}});
    CopyDocumentToPerson(1002, 102201);
}

void WithdrawNotice(DataSet& notices)
{
    // The former insurance is looked up from the current row, so this must come before Delete.
    // value() presupposes that the notice had been written to the person.
    const InsuredPersonUpdate former = FindFormerInsurance(GetWrittenInsurance(notices).value());
    notices.Delete();
    UpdateInsuredPerson(former);
}

// Ends employment 1010 on the last day of May, and returns the request's key, by which it can be
// cancelled later.
int EndByRequest()
{
    GetDB().Run("INSERT INTO pEmtChanges (etch_stsId,etchDocNo,etchType,etch_kdoId,etch_kdaId,etchDate,etchRPVDuvod_cisId) VALUES "
                "(3,'X',3363,1010,1010,'2026-05-31',18001)");
    const int request = int(GetDB().GetMaxInt("pEmtChanges", "etchID"));
    RealizeRequest(request, RequestState::Signed);
    return request;
}

}

// Every way is a pair of a change and its taking back, with a query for the state that must be the
// same before and after. They share one database and run in the order of the table, so one that
// isn't undone spoils those after it. The last three also close a month each: the end of May 31
// comes first, then that of June 30, then the notice of July 10. Moving one of them means changing
// its dates.
TEST_F(PersonnelTest, WhatARecordChangedInOthersIsTakenBackWithIt)
{
    // The person gets a value in kdoUsekOdboru that can be lost and found again, and an entity key
    // where there is none, because the activity below is joined by it.
    GetDB().Run("UPDATE kdOsoba SET kdoUsekOdboru='7',kdoEntityID=ISNULL(kdoEntityID,'A') WHERE kdoId=1010");
    // A permanent input, without which the 'input' row of the state would have nothing to lose.
    GetDB().Run("INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mda_hsId,mdaPenRuc,mdaStala) SELECT kdaId,4000,kdaHs_hsId,700,1 FROM "
                "kdaPracPom WHERE kdaId=1010");
    // This rate already has an end. When a newer one of the same code cuts it short, taking that
    // back must restore 2026-09-30 and not leave it open.
    GetDB().Run("INSERT INTO kdMesSazby (kdm_kdaId,kdm_mdkodId,kdmSazbaMes,kdmDatZac,kdmDatKonec) VALUES "
                "(1010,4010,300,'2026-01-01','2026-09-30')");
    GetDB().Run("INSERT INTO EI2EI (e2eID,e2eParent_eitID,e2e_eitID,e2e_esuID,e2eFrom,e2eTo) SELECT "
                "REPLACE(NEWID(),'-',''),kdoEntityID,kdoEntityID,5327,'2026-01-01','2100-01-01' FROM kdOsoba WHERE kdoId=1010");
    // The older card must be there first, so that the person has a number to return to when the
    // newer one is deleted.
    AddCard("OP 1", {2020, 1, 1});
    // Filled by a change and read by its taking back. The lambdas capture them by reference, so a
    // takeBack is of use only after its own change.
    int request = 0, employment = 0;
    Variant rate;
    // Newest first: after a reopening the data set stands on the notice added last, which is the
    // one WithdrawNotice deletes.
    const auto changes = GetDB().CreateDS("SELECT * FROM kdZmenyPoj WHERE kdzp_kdoId=1002 ORDER BY kdzpId DESC", true);
    const auto values = GetDB().CreateDS("SELECT * FROM mzdParams WHERE par_tpId=22 ORDER BY parPlatiOd DESC", true);
    values->BeforePost = [&](DataSet&) { return CompleteParameterValue(*values, ParameterKind::Number); };
    // A person without an own insured number counts as having the birth number, so an empty
    // kdoRodCisZp and one equal to kdoRodCislo are the same state.
    constexpr char kInsurance[] = "SELECT kdoCisloZP_subId,ISNULL(kdoRodCisZp,kdoRodCislo) FROM kdOsoba WHERE kdoId=1002";
    const struct {
        const char* name;
        std::function<void()> change, takeBack;
        QString state;
    } ways[] = {
        {"a rate ends the former one, whose amount is corrected meanwhile",
            [&] {
                rate = EnterRates(1310, QDate(2026, 6, 1), {"1010"}).first;
                // Touches all rates of the employment between the change and its taking back, the
                // ended one too. DeleteRates must still find the one to continue.
                GetDB().Run("UPDATE kdMesSazby SET kdmZmeKdo='admin' WHERE kdm_kdaId=1010");
            },
            [&] { DeleteRates({rate.ToText()}); }, kEverythingOfEmployment},
        {"a rate ends one that had an end", [&] { rate = EnterRates(4010, QDate(2026, 6, 1), {"1010"}).first; },
            [&] { DeleteRates({rate.ToText()}); }, kEverythingOfEmployment},
        {"a notice of another insurer",
            [&] {
                changes->Open();
                changes->Append();
                for (const auto& [field, value] : std::initializer_list<std::pair<const char*, Variant>>{{"kdzp_kdoId", 1002},
                         {"kdzpCisloZP_subId", Value("SELECT MAX(kdoCisloZP_subId)+1 FROM kdOsoba")}, {"kdzpCisPoj", "7601010012"},
                         {"kdzpKodVzp_cisId", Value("SELECT cisId FROM cisCisel WHERE cis_tcId=250 AND cisKod='P'")},
                         {"kdzpDatOd", QDate(2026, 5, 1)}})
                    changes->SetValue(field, value);
                // The update is found and noted on the row while that is still being edited, so
                // that Post saves the note with the notice. Only then is the person changed.
                // WithdrawNotice depends on this note.
                const InsuredPersonUpdate update = FindInsuredPersonUpdate(*changes);
                NoteInsuredPersonUpdate(*changes, update);
                changes->Post();
                UpdateInsuredPerson(update);
            },
            [&] { WithdrawNotice(*changes); }, kInsurance},
        {"somebody taken on by request", [&] { employment = TakeOn(1902); }, [&] { DeleteEmployment(employment); },
            "SELECT kdo_ppsId,(SELECT COUNT(*) FROM kdaPracPom),(SELECT COUNT(*) FROM pHistory) FROM kdOsoba WHERE kdoId=1902"},
        {"a second employment that is the primary one",
            [&] {
                // The person has employment 1010 already. Making the new one primary changes the
                // older one as well, so the state lists kdaPrimarniPP of both.
                employment = TakeOn(1010);
                const auto data = GetDB().CreateDS(QStringLiteral("SELECT * FROM kdaPracPom WHERE kdaId=%1").arg(employment), true);
                data->BeforePost = [&](DataSet&) { return CompleteEmployment(*data, {}); };
                data->Open();
                data->Edit();
                data->SetValue("kdaPrimarniPP", true);
                data->Post();
            },
            [&] { DeleteEmployment(employment); }, "SELECT kdaId,kdaPrimarniPP FROM kdaPracPom WHERE kda_kdoId=1010"},
        {"a parameter's new value",
            [&] {
                values->Open();
                values->Append();
                values->SetValue("par_tpId", 22);
                values->SetValue("parPlatiOd", QDate(2026, 6, 1));
                values->SetValue("parValNum", 300);
                values->Post();
                // The data set still stands on the value appended above. The taking back relies on
                // that, as it doesn't reopen it.
                EndFormerValue(*values);
            },
            [&] {
                // Must precede Delete, while the row can still tell which value came before it.
                ContinueFormerValue(*values);
                values->Delete();
            },
            "SELECT parPlatiOd,parPlatiDo,parValNum FROM mzdParams WHERE par_tpId=22"},
        {"a new identity card",
            [&] {
                AddCard("OP 2", {2026, 1, 1});
            },
            [&] {
                // Here the row goes first, so that the copying finds only the older card; the
                // number of the deleted one is handed over, as no row holds it any more.
                GetDB().Run("DELETE FROM pInfo2Entity WHERE pieDocNo='OP 2'");
                CopyDocumentToPerson(1002, 102201, "OP 2");
            },
            "SELECT kdoOPCislo FROM kdOsoba WHERE kdoId=1002"},
        {"an end by request, cancelled after its month was closed",
            [&] {
                request = EndByRequest();
                CloseMonth();
            },
            [&] { CancelRequest(request, true); }, kEverythingOfEmployment},
        {"an end in the current month, prolonged after that was closed",
            [&] {
                SetEnd(QDate(2026, 6, 30));
                CloseMonth();
            },
            [&] { SetEnd(QDate(2026, 12, 31)); }, kEverythingOfEmployment},
        {"a notice of another insurer that the closing followed",
            [&] {
                // Written straight into the table and not to the person, so that only the closing
                // can carry it there.
                GetDB().Run("INSERT INTO kdZmenyPoj (kdzp_kdoId,kdzpCisloZP_subId,kdzpKodVzp_cisId,kdzpDatOd) SELECT "
                            "1002,MAX(subId),25001,'2026-07-10' FROM cisSubject WHERE sub_tsId=10 AND subId<>(SELECT kdoCisloZP_subId FROM "
                            "kdOsoba WHERE kdoId=1002)");
                CloseMonth();
            },
            [&] {
                // The row was inserted behind the data set's back, and is seen only after
                // reopening.
                changes->Close();
                changes->Open();
                WithdrawNotice(*changes);
            },
            kInsurance},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.name);
        const QStringList before = Rows(way.state);
        way.change();
        const QStringList changed = Rows(way.state);
        // A change that did nothing would make the comparison below succeed for no reason.
        EXPECT_NE(changed, before);
        way.takeBack();
        EXPECT_EQ(Rows(way.state).join('\n'), before.join('\n')) << "it was " << changed.join('\n').toStdString();
    }
}

// The deduction belongs to the person, not to the employment, so prolonging any employment of 1010
// might reach it. It ended with the first one and has to stay so.
TEST_F(PersonnelTest, WhatEndedWithAFormerEmploymentStaysEndedWhenALaterOneIsProlonged)
{
    GetDB().Run("INSERT INTO kdSrazky (kds_kdoId,kds_mdkodId,kdsSplatka) VALUES (1010,7820,300)");
    SetEnd(QDate(2026, 5, 31));
    CloseMonth();
    const int later = TakeOn(1010);
    SetEnd(QDate(2026, 12, 31), later);
    // Taken after the later employment got its first end, so that a difference can come only from
    // the prolonging.
    const QStringList ended = Rows(kEverythingOfEmployment);
    SetEnd(QDate(2027, 6, 30), later);
    EXPECT_EQ(Rows(kEverythingOfEmployment).join('\n'), ended.join('\n'));
    // The comparison alone would also succeed if the first SetEnd of the later employment had
    // reopened the deduction; the date itself rules that out.
    EXPECT_EQ(Rows("SELECT CONVERT(varchar(10),kdsDatKonec,120) FROM kdSrazky WHERE kds_kdoId=1010 AND kds_mdkodId=7820"),
        QStringList("2026-05-31"));
}
