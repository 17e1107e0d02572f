#include "reports/mailing/payslip_lists.h"
#include "core/app.h"
#include "core/db.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/visible_people.h"
#include "reports/mailing/pdf_passwords.h"
#include <QHash>
#include <QRegularExpression>
#include <QSet>

namespace {

constexpr const char* kIdentity = R"(
    (SELECT kdoId AS oswId, kdoOsCis AS oswOsCis, kdoInternalName AS oswInternalName, Status AS oswStatus, kdaId, kdaDatVZPV, kdaDatKonPV,
      MaxDatKonPV, hsCislo, hsNazev FROM acvOsobaIdent) O)";

// What a batch sent: payslips, passwords, other files. A test sent none of them.
constexpr const char* kKinds = R"(
    CASE WHEN CHARINDEX('P',eipHodnS1)>0 THEN CONVERT(bit,1) END AS TypP, CASE WHEN CHARINDEX('H',eipHodnS1)>0 THEN CONVERT(bit,1) END AS TypH,
    CASE WHEN CHARINDEX('O',eipHodnS1)>0 THEN CONVERT(bit,1) END AS TypO)";

// The word before ": OK" of each line that tells of a message sent: the mark of a password. Lines of earlier years have the password
// itself, which may consist of several words.
class SentPasswords {
public:
    explicit SentPasswords(const QString& protocol)
    {
        static const QRegularExpression kSent("^(.*\\s(\\S+)): OK\\s*$", QRegularExpression::MultilineOption);
        for (auto lines = kSent.globalMatch(protocol); lines.hasNext();) {
            const auto line = lines.next();
            lines_.append(line.captured(1));
            words_.insert(line.captured(2));
        }
    }
    bool Has(const QString& person, const QString& password) const
    {
        if (words_.contains(PdfPasswordMark(person, password)) || words_.contains(password)) return true;
        return password.contains(' ')
            && std::any_of(lines_.begin(), lines_.end(), [&](const QString& line) { return line.endsWith(' ' + password); });
    }

private:
    QStringList lines_;
    QSet<QString> words_;
};

QHash<QString, QString> ReadPasswords()
{
    QHash<QString, QString> passwords;
    const auto people = GetDB().Read("SELECT kdoId, kdoHeslo4PDF FROM kdOsoba WHERE kdoHeslo4PDF IS NOT NULL");
    while (people->Next()) passwords.insert(people->At(0).ToText(), ReadablePdfPassword(people->At(1).ToText()));
    return passwords;
}

}

QString BatchUserName() { return GetApp().GetUserName().left(50); }

void ReadServedPeople()
{
    static const QRegularExpression kMessage("\"([\\d,]+)\""); // about one, or "0,1001,1002"
    const bool hasPasswords =
        GetDB()
            .Run(QStringLiteral("SELECT TOP 1 1 FROM eiParams WHERE CHARINDEX('H',eipHodnS1)>0 AND ") + kPayslipBatches)
            .sets.at(0)
            .Rows()
        > 0;
    const QHash<QString, QString> passwords = hasPasswords ? ReadPasswords() : QHash<QString, QString>();
    std::vector<Variant> served;
    const auto batches =
        GetDB().Read(QStringLiteral("SELECT eipId, eipFileContains, CASE WHEN CHARINDEX('H',eipHodnS1)>0 THEN eipRetMessage END"
                                    " FROM eiParams WHERE ")
            + kPayslipBatches);
    while (batches->Next()) {
        const SentPasswords sent(batches->At(2).ToText());
        QSet<QString> people;
        for (auto found = kMessage.globalMatch(batches->At(1).ToText()); found.hasNext();)
            for (const QString& person : found.next().captured(1).split(',')) people.insert(person);
        people.remove("0");
        for (const QString& person : people) {
            const auto password = passwords.find(person);
            const bool isCurrent = password != passwords.end() && sent.Has(person, *password);
            served.insert(served.end(), {batches->At(0), Variant(person.toInt()), Variant(isCurrent)});
        }
    }
    GetDB().Run(
        "DROP TABLE IF EXISTS #served CREATE TABLE #served (servedBatch int NOT NULL, servedPerson int NOT NULL, knowsPassword bit NOT "
        "NULL, PRIMARY KEY (servedPerson, servedBatch))");
    if (!served.empty()) GetDB().InsertRows("#served", {"servedBatch", "servedPerson", "knowsPassword"}, served);
}

// Who has a payslip of the month that nobody has sent. Batches of earlier years don't say for which work: they sent all of a person.
static QString PeopleWithUnsentPayslips()
{
    return QStringLiteral("SELECT vpa_kdoId FROM (SELECT DISTINCT vpa_kdoId, vpa_kdaId FROM vpaVyplPaska WHERE vpa_obdId=#OBDOBI# AND ")
        + payroll::codes::kPayslip.In() + ") V JOIN kdaPracPom ON kdaId=vpa_kdaId WHERE NOT EXISTS (SELECT 1 FROM #served JOIN eiParams ON"
        + " eipId=servedBatch WHERE servedPerson=vpa_kdoId AND CHARINDEX('P',eipHodnS1)>0 AND eipObdobi=#OBDOBI# AND (NOT EXISTS (SELECT 1"
        + " FROM eiServed WHERE eis_eipId=eipId) OR EXISTS (SELECT 1 FROM eiServed WHERE eis_eipId=eipId AND eis_kdaId=vpa_kdaId)))"
        + VisibleEmploymentsCondition();
}

QString PayslipRecipientsSQL()
{
    const auto lastOf = [](const char* letter, const QString& condition) {
        return QStringLiteral(
            " LEFT JOIN (SELECT servedPerson AS %1Komu, CONVERT(bit,1) AS %1Odeslano, MAX(eipDatExp) AS %1DatOdes, MAX(eipId) AS"
            " %1Davka FROM #served JOIN eiParams ON eipId=servedBatch WHERE CHARINDEX('%1',eipHodnS1)>0 AND %2"
            " GROUP BY servedPerson) %1 ON %1Komu=kdoId")
            .arg(QLatin1StringView(letter), condition);
    };
    return QStringLiteral("SELECT kdoId, kdoVPEmail, CASE WHEN kdoHeslo4PDF IS NOT NULL THEN '••••••' END AS kdoHeslo4PDF, O.*, CASE WHEN "
                          "vpa_kdoId IS NULL THEN 0 ELSE 1 END AS JeVP, POdeslano,"
                          " PDatOdes, PDavka, HOdeslano, HDatOdes, HDavka FROM kdOsoba JOIN ")
        + kIdentity + " ON oswId=kdoId" + lastOf("P", "eipObdobi=#OBDOBI# AND servedPerson NOT IN (" + PeopleWithUnsentPayslips() + ')')
        + lastOf("H", QStringLiteral("knowsPassword=1"))
        + " #JOIN# JOIN (SELECT DISTINCT vpa_kdoId FROM vpaVyplPaska WHERE vpa_obdId=#OBDOBI# AND " + payroll::codes::kPayslip.In()
        + ") V ON vpa_kdoId=kdoId WHERE 1=1 #FILTER#" + VisiblePersonsCondition() + " ORDER BY oswInternalName, kdoId";
}

QString ServedPeopleSQL()
{
    return QStringLiteral("SELECT O.*, eipId, eipObdobi, eipDatExp, ") + kKinds
        + " FROM #served JOIN eiParams ON eipId=servedBatch JOIN kdOsoba ON kdoId=servedPerson JOIN " + kIdentity
        + " ON oswId=kdoId WHERE 1=1" + VisiblePersonsCondition() + " ORDER BY oswInternalName, oswId, eipId DESC";
}

QString PayslipBatchesSQL()
{
    // Protocols name everybody. Whoever may not see all people reads only those of his own runs.
    const QString visible = VisiblePersonsCondition(), own = "eipUserName=" + GetDB().FormatString(BatchUserName());
    return QStringLiteral("SELECT eipId, eipObdobi, eipDatExp, eipUserName, eipPocExp, eipHodnS1, eipHodnS2, eipHodnS3, ")
        + (visible.isEmpty() ? "eipRetMessage, " : "CASE WHEN " + own + " THEN eipRetMessage END AS eipRetMessage, ") + kKinds
        + " FROM eiParams WHERE " + kPayslipBatches
        + (visible.isEmpty() ? QString()
                             : " AND (" + own + " OR eipId IN (SELECT servedBatch FROM #served JOIN kdOsoba ON kdoId=servedPerson WHERE 1=1"
                    + visible + "))")
        + " ORDER BY eipId DESC";
}

bool DeletePayslipBatch(const Variant& eipId)
{
    ReadServedPeople();
    const QString visible = VisiblePersonsCondition();
    const SqlResult deleted = GetDB().Run("DELETE FROM eiParams WHERE eipId=@id AND " + QLatin1StringView(kPayslipBatches)
            + (visible.isEmpty()
                    ? QString()
                    : " AND NOT EXISTS (SELECT 1 FROM #served WHERE servedBatch=@id AND servedPerson NOT IN (SELECT kdoId FROM kdOsoba"
                      " WHERE 1=1"
                        + visible + "))"),
        {{"id", eipId}});
    if (deleted.affected == 0) return false;
    GetDB().Run("DELETE FROM eiServed WHERE eis_eipId=@id", {{"id", eipId}});
    return true;
}

QString MailSettingsSQL()
{
    return QStringLiteral("SELECT kdoId, kdoVPSend, kdoVPEmail, kdoHeslo4PDF, O.* FROM kdOsoba INNER JOIN ") + kIdentity
        + " ON kdoId=oswId WHERE kdo_ppsId>0 AND kdaId IS NOT NULL" + VisiblePersonsCondition() + " ORDER BY oswInternalName, kdoId";
}
