// How long somebody waits for 10,000 requests of 10,000 employees, for one of them, for an organisation chart of 1,000 positions, and for
// what 10,000 people must pass: 120,000 rows of the plan over 324,000 records.
#include "controls/button.h"
#include "controls/form_builder.h"
#include "controls/org_chart.h"
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"
#include "payroll/screens/package.h"
#include "personnel/competences.h"
#include "personnel/screens/package.h"
#include "personnel/screens/position_chart.h"
#include "program.h"
#include <QFile>

namespace {

// Measures two sets of data, one after the other. MeasureCompetences loads its own from a script,
// times the plan as bare queries and on its screen, and deletes the people it brought. Then these
// statements make 10,000 employees with a request each and 1,000 positions, and main opens the
// list of requests and the chart twice, closing them in between, so that a first opening can be
// compared with a repeated one.
const char* const kCompany[] = {
    "CREATE TABLE #n (n int NOT NULL PRIMARY KEY)",
    "DECLARE @n int SET @n=1 INSERT INTO #n VALUES (100001) WHILE @n<10000 BEGIN INSERT INTO #n SELECT n+@n FROM #n WHERE n+@n<=110000 SET "
    "@n=@n*2 END",
    "INSERT INTO pWorkPlace (pwpId,pwpCode,pwpName,pwpFrom,pwpTo) SELECT 'P'+CONVERT(varchar(10),n),n,'Pozice '+CONVERT(varchar(10),n),"
    "'2000-01-01','2078-12-31' FROM #n WHERE n<=101000",
    "INSERT INTO EI2EI (e2eID,e2eParent_eitID,e2e_eitID,e2e_esuID,e2eFrom,e2eTo) SELECT 'E'+CONVERT(varchar(10),n),'P'+CONVERT(varchar(10),"
    "n),(SELECT MIN(hsEntityID) FROM cisStred),5312,'2000-01-01','2078-12-31' FROM #n WHERE n<=101000",
    "DELETE FROM pWorkPlaceStruct",
    "INSERT INTO pWorkPlaceStruct (wpsID,wpsParent_wpsID,wps_e2eID,wpsUroven) SELECT 'N'+CONVERT(varchar(10),n),CASE WHEN n>100001 THEN "
    "'N'+CONVERT(varchar(10),100001+(n-100002)/5) END,'E'+CONVERT(varchar(10),n),0 FROM #n WHERE n<=101000",
    "INSERT INTO kdOsoba (kdoId,kdoOsCis,kdoInternalName,kdo_ppsId) SELECT n,n,'Osoba '+CONVERT(varchar(10),n),1 FROM #n",
    "SET IDENTITY_INSERT kdaPracPom ON INSERT INTO kdaPracPom (kdaId,kda_kdoId,kdaCisPrac,kdaPrimarniPP,kdaDatVZPV,kdaPPVDruh_cisId,"
    "kdaHs_hsId,kda_pwpId) SELECT n,n,n,1,'2025-01-01',14001,(SELECT MIN(hsId) FROM cisStred),'P'+CONVERT(varchar(10),100001+n%1000) FROM "
    "#n SET IDENTITY_INSERT kdaPracPom OFF",
    "INSERT INTO pEmtChanges (etchType,etch_kdoId,etch_kdaId,etch_stsId,etch_pwpId,etchDocNo,etchDate) SELECT 3362,n,n,n%5+1,"
    "'P'+CONVERT(varchar(10),100001+n%1000),n,'2026-06-01' FROM #n",
    "DROP TABLE #n",
};

void MeasureCompetences()
{
    QFile script(SOURCE_DIR "/tests/bench/competences.sql");
    if (!script.open(QFile::ReadOnly)) throw Error(script.errorString());
    // GO separates batches for client tools and is no SQL, so the script is split at it and sent
    // piece by piece. The separator must be a line of its own, ended by a plain line feed.
    for (const QString& batch : QString::fromUtf8(script.readAll()).split("\nGO\n", Qt::SkipEmptyParts)) GetDB().Run(batch);
    // 4+27+1 characters make 32, the hex digits of a GUID without dashes.
    const QString category = "3302" + QString(27, '0') + '7';
    // Conditions are appended to the plan's query, hence the leading AND. The empty one leaves the
    // plan unfiltered.
    const std::pair<const char*, QString> lists[] = {{"due by a day", " AND DtPriste<='2026-12-31'"},
        {"of one category", BelowNodeCondition("ZpusGuid", category)}, {"of one person", " AND P.kdoId=25000"}, {"the whole plan", {}}};
    for (const auto& [name, conditions] : lists) {
        // Made outside the measured part, so the time is that of Refresh and of the events after
        // it.
        TfwDataSet plan(CompetencePlanSQL(conditions), {.editable = false});
        Measure(name, [&] { plan.Refresh(); });
        std::printf("%d rows\n", plan.GetDataSet().RecordCount());
    }
    GetForms()->OpenForm("frmPerZpusobPlan");
    TfwMDIForm& screen = *GetActiveMDIForm();
    Measure("the whole plan on its screen", [&] { RequireControl<TfwButton>(screen, "btnPlanNacti").click(); });
    screen.CloseForm();
    QCoreApplication::processEvents();
    // Goes from the dependent tables to the people, as employments refer to persons. An entry may
    // bring its own WHERE, since it is put straight after FROM.
    for (const char* const table :
        {"pZpusobEvid", "kdcKdZmeny WHERE kdc_tcId=170", "kdaPracPom WHERE kda_kdoId>20000", "kdOsoba WHERE kdoId>20000"})
        GetDB().Run("DELETE FROM " + QString(table));
}

}

int main(int argc, char** argv)
{
    BenchProgram program(argc, argv);
    RegisterPayrollPackage();
    RegisterPersonnelPackage();
    program.ShowWindow();

    // Has to come before kCompany: its clean-up deletes persons with ids above 20000, which would
    // take those from 100001 on as well.
    MeasureCompetences();
    // The chart gets five positions below each one: 100002 to 100006 hang under 100001, and 100007
    // under 100002. That makes six levels for 1,000 nodes, with ten employees in each position.
    for (const char* const statement : kCompany) GetDB().Run(QString::fromUtf8(statement));
    for (const char* const turn : {"requests open", "requests open again"}) {
        Measure(turn, [] { GetForms()->OpenForm("frmPerEmtChangeUpdList"); });
        TfwMDIForm& requests = *GetActiveMDIForm();
        std::printf("%d requests\n", requests.GetRecordCount());
        Measure("the last one", [&] { requests.LastRecord(); });
        // Printed again because going to the last record may have loaded more of them.
        std::printf("%d requests\n", requests.GetRecordCount());
        Measure("the first one", [&] { requests.FirstRecord(); });
        Measure("one of them", [&] { requests.SwitchPage(1); });
        // Page 1 is still open, so the time includes showing the next request there.
        Measure("the next one", [&] { requests.NextRecord(); });
        requests.CloseForm();
        QCoreApplication::processEvents();
    }
    for (const char* const turn : {"the chart opens", "the chart opens again"}) {
        Measure(turn, [] { GetForms()->OpenForm("frmPerOrgStruct"); });
        auto& form = dynamic_cast<TfrmPerOrgStruct&>(*GetActiveMDIForm());
        std::printf("%d nodes\n", form.GetRecordCount());
        // Folded first, so that unfolding has the whole tree to open.
        Measure("all folded", [&] { form.Chart().ExpandAll(false); });
        Measure("all unfolded", [&] { form.Chart().ExpandAll(true); });
        Measure("read again", [&] { form.RefreshData(false); });
        form.CloseForm();
        QCoreApplication::processEvents();
    }
    return 0;
}
