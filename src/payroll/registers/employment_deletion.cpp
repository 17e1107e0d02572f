// An employment goes with all that hangs on it, or not at all.
#include "core/query_rows.h"
#include "payroll/calc/run.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/entities.h"
#include "payroll/registers/person_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/stored_documents.h"
#include "payroll/registers/visible_people.h"

namespace {

struct EmploymentTable {
    const char* table;
    const char* key;
    const char* label; // nullptr: nothing to tell the user
    const char* condition = "";
};
constexpr EmploymentTable kEmploymentTables[] = {
    {"mdNemDav", "mdn_kdaId", "Nemocenské dávky"},
    {"mdaMesData", "mda_kdaId", "Měsíční data"},
    {"mdVydelky", "mdv_kdaId", "Úkolové výdělky"},
    {"kdMesSazby", "kdm_kdaId", "Stálé měsíční sazby"},
    {"kdcKdZmeny", "kdc_kdaId", "Změny evidenčního stavu"},
    {"vkpPodklPrum", "vkp_kdaId", "Započitatelné příjmy pro DNP"},
    {"pHistory", "pph_kdaId", nullptr},
    {"kduUkonceni", "kdu_kdaId", nullptr},
    {"mdZadrzeno", "mdz_kdaId", nullptr},
    {"pozPodilZam", "poz_kdaId", nullptr},
    {"kdaPracPom", "kdaId", nullptr},
    {"zkdaPracPom", "kdaId", nullptr},
    {"infProtokol", "zpr_kdaId", nullptr, " AND zprUloha IN ('KONTROLA','DOPLATEK')"},
};

// Of the open month; earlier ones keep an employment from being deleted. They go for all employments of the person, who is taxed, insured
// and paid for them together: what is left would pay the deleted one, too.
constexpr std::pair<const char*, const char*> kResultTables[] = {
    {"vpaVyplPaska", "vpa"}, {"vpnDavkyNP", "vpn"}, {"vpdPodpDoba", "vpd"}, {"vkdMzdList", "vkd"}, {"vzdDetiZvyhod", "vzd"}};

// What the user is asked about; once he has said yes it must still be so.
struct EmploymentState {
    QString title; // empty: it is gone, or not his
    bool hasEarlierResults = false, isCalculated = false; // in closed months, in this one
    bool isRegistered = false; // the authority was told of it, and not that nobody came
    QString dependents; // a line for each kind
    QString documents; // of these the valid ones that the store has
    bool operator==(const EmploymentState&) const = default;
};

// A registration (1) that was sent or accepted, with no such "nobody came" (8) behind it
constexpr char kRegistered[] =
    "jmhRegZec R INNER JOIN eiParams E ON E.eipId=R.jmhr_eipId WHERE R.jmhr_kdaId=@id AND R.jmhr10008=1 AND E.eipHodnI5 IN (1,2) AND NOT "
    "EXISTS (SELECT * FROM jmhRegZec N INNER JOIN eiParams S ON S.eipId=N.jmhr_eipId WHERE N.jmhr_kdaId=@id AND N.jmhr10008=8 AND "
    "S.eipHodnI5 IN (1,2) AND N.jmhrId>R.jmhrId)";

EmploymentState ReadEmploymentState(int kdaId)
{
    EmploymentState state;
    const std::vector<SqlParameter> id{{"id", kdaId}};
    QueryRows row(
        "SELECT ISNULL(kdaCisPrac,0) AS number, ISNULL(kdoInternalName,'0') AS name, (SELECT MIN(vkd_obdId) FROM vkdMzdList WHERE "
        "vkd_kdaId=kdaId) AS firstResult FROM kdaPracPom LEFT JOIN kdOsoba ON kdoId=kda_kdoId WHERE kdaId=@id"
            + VisibleEmploymentsCondition(),
        id);
    if (!row.Next()) return state;
    state.title = row.Text("number") + " - " + row.Text("name");
    const int firstResult = row.Int("firstResult");
    state.isCalculated = firstResult == ShdGlob().CurrentPeriod().obdId;
    state.isRegistered = GetDB().Exists(kRegistered, id);
    state.hasEarlierResults = firstResult != 0 && !state.isCalculated;
    for (const EmploymentTable& one : kEmploymentTables) {
        if (!one.label) continue;
        const qint64 count = GetDB().Value(QStringLiteral("SELECT COUNT(*) FROM %1 WHERE %2=@id").arg(one.table, one.key), id).ToInt();
        if (count > 0) state.dependents += QStringLiteral("\r\n%1 (%2)").arg(QString::fromUtf8(one.label)).arg(count);
    }
    state.documents = ValidDocuments("fstDetailId", kdaId);
    state.dependents += state.documents;
    return state;
}

QString DeletionQuestion(const EmploymentState& state)
{
    QString text = "Pracovní poměr: \"" + state.title + '"';
    if (!state.dependents.isEmpty()) text += "\r\n\r\nByla nalezena podřízená data v:" + state.dependents;
    if (state.isCalculated) text += "\r\n\r\nProšlo výpočtem !!!";
    if (state.isRegistered)
        text += "\r\n\r\nÚřad pracovní poměr eviduje. Jestliže zaměstnanec nenastoupil, nejdřív v \"JMHZ - registrace zaměstnance\" "
                "odešlete akci \"8 - "
                "Zaměstnanec nenastoupil, storno zaměstnání\": po zrušení poměru to už nepůjde. Nabídne ho, až budou v \"Základních "
                "údajích\" čísla pro JMHZ z odpovědi na přihlášku.";
    return text + "\r\n\r\nZrušit pracovní poměr?";
}

// Who was taken on by request only for this employment applies for work again, or has left.
void TakeStatusBack(const Variant& person)
{
    GetDB().Run("UPDATE kdOsoba SET kdo_ppsId=CASE WHEN EXISTS (SELECT * FROM kdaPracPom WHERE kda_kdoId=kdoId) THEN 2 ELSE 0 END WHERE "
                "kdoId=@person AND kdo_ppsId IN (1,4) AND NOT EXISTS (SELECT * FROM kdaPracPom WHERE kda_kdoId=kdoId AND "
                "ISNULL(kdaDatKonPV,@month)>=@month)",
        {{"person", person}, {"month", ShdGlob().CurrentPeriod().from}});
}

// Answers what the user has to do next.
QString DeleteRows(int kdaId, bool isCalculated)
{
    const std::vector<SqlParameter> id{{"id", kdaId}};
    const Variant person = GetDB().Value("SELECT kda_kdoId FROM kdaPracPom WHERE kdaId=@id", id);
    QString next;
    if (isCalculated
        && GetDB().Run("UPDATE cisObdobi SET obdVypocetDo=obdVypocetOd WHERE obdAktualni=1 AND obdVypocetDo>obdVypocetOd").affected > 0)
        next = QStringLiteral("Je třeba znovu provést výpočet mezd!");
    if (isCalculated) {
        const SqlParameter month{"obdId", ShdGlob().CurrentPeriod().obdId};
        for (const auto& [table, prefix] : kResultTables)
            GetDB().Run(QStringLiteral("DELETE FROM %1 WHERE %2_obdId=@obdId AND %2_kdoId=@person").arg(table, prefix),
                {month, {"person", person}});
        for (const QString& rows : payroll::SummedResults()) GetDB().Run("DELETE FROM " + rows, {month});
    }
    GetDB().ExecSQL(QStringLiteral("UPDATE pEmtChanges SET etch_stsId=5, etch_kdaId=NULL WHERE etch_kdaId=%1").arg(kdaId));
    const bool isByRequest = GetDB().Exists("kdaPracPom WHERE kdaId=@id AND kdaWhoCreated LIKE '%(RPP)'", id);
    DeleteOwnFields(entity::kEmployment, GetDB().Value("SELECT kdaEntityID FROM kdaPracPom WHERE kdaId=@id", id));
    for (const EmploymentTable& one : kEmploymentTables)
        GetDB().Run(QStringLiteral("DELETE FROM %1 WHERE %2=@id%3").arg(one.table, one.key, one.condition), id);
    PassPrimaryOn(person);
    if (isByRequest) TakeStatusBack(person);
    return next;
}

}

bool DeleteEmployment(int kdaId)
{
    const EmploymentState asked = ReadEmploymentState(kdaId);
    if (asked.title.isEmpty() || asked.hasEarlierResults) {
        FwMessageDlg(QStringLiteral("Záznam nelze odstranit, pravděpodobně na něj existuje odkaz."), DialogType::Warning);
        return false;
    }
    if (!MayLeaveDocuments(asked.documents)) return false;
    if (!ConfirmRisk(DeletionQuestion(asked))) return false;

    QString message;
    bool deleted = false;
    try {
        const CursorGuard busy(CursorKind::Hourglass);
        deleted = GetDB().RunInTransaction([&] {
            if (ReadEmploymentState(kdaId) != asked) throw Error(QStringLiteral("Údaje pracovního poměru mezitím změnil jiný uživatel."));
            message = DeleteRows(kdaId, asked.isCalculated);
            return true;
        });
    } catch (const SilentAbort&) {
        throw;
    } catch (const Error& error) {
        message = error.Text() + "\r\nZrušení se pro chybu nezdařilo.";
    }
    if (!message.isEmpty()) FwMessageDlg(message, deleted ? DialogType::Information : DialogType::Warning);
    return deleted;
}
