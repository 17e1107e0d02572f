// Papers that go with what leaves for health insurers and the bank.
#include "core/app.h"
#include "core/observer.h"
#include "payroll/registers/insurer_changes.h"
#include "reports/procedures/insurance/insurance_reports.h"
#include <QFile>
#include <QFileInfo>

namespace {

// The export that prints it names its batch; a sheet printed alone is about the last one that succeeded.
std::optional<ReportRow> FindExport(TacContainer& r, const char* format)
{
    // Both marks must be set before the query below. It binds AND before OR: batch 57 finds just
    // that export, even with eipPocExp empty, while batch 0 finds the newest one where eipPocExp
    // is filled. The format must match in both cases.
    r.Let("Format", '\'' + QString(format) + '\'');
    r.Let("Batch", QString::number(r.Value("EIPID").ToInt()));
    const ReportRows found = r.Rows(R"(
            SELECT TOP 1 eipFileName, eipFkId FROM eiParams JOIN eiFormats ON eifId=eip_eifId
            WHERE eifFormat=#Format# AND (eipId=#Batch# OR #Batch#=0 AND eipPocExp IS NOT NULL) ORDER BY eipId DESC)");
    // A recorded export whose file is no longer on disk counts as not found. Callers then return
    // early and leave their table with columns but no row.
    if (found.Count() == 0 || !QFileInfo(found.At(0).Text("eipFileName")).isFile()) return {};
    return found.At(0);
}

// Each letter of such files is one byte, so places are those of the format.
QList<QByteArray> ReadLinesOf(const QString& fileName)
{
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly)) throw Error(QStringLiteral("Soubor %1 nelze číst.").arg(fileName));
    // Line ends of both kinds come out alike: "A\r\nB\r\n" splits into A, B and an empty piece,
    // which is dropped so that it isn't counted as a record. An empty file gives an empty list, so
    // callers must check before they take the first line.
    QList<QByteArray> lines = file.readAll().replace("\r", "").split('\n');
    if (!lines.isEmpty() && lines.last().isEmpty()) lines.removeLast();
    return lines;
}

// Places count from 1, as in a format's description, so 68 to 69 becomes mid(67, 2). A line that
// is too short gives a shorter or empty text, which toInt turns into 0.
QString Part(const QByteArray& line, int from, int to) { return QString::fromLatin1(line.mid(from - 1, to - from + 1)); } // both count

constexpr char kSignature[] = "Razítko a podpis zaměstnavatele";

}

// What one insurer is told of its insured people: of those selected in the list of changes
static void PamOznameniZPData(TacContainer& r)
{
    const InsurerNotice notice = CheckInsurerNotice(r.Value("SEZNAMID").ToText().split(',', Qt::SkipEmptyParts));
    if (!notice.refusal.isEmpty()) return r.NoData(notice.refusal);
    QStringList keys;
    for (const int change : notice.changes) keys.append(QString::number(change));
    r.Let("Changes", keys.join(','));
    r.Let("Insurer", QString::number(notice.insurer));
    // Adding a space to a null street gives null, so ISNULL removes the space together with the
    // missing part. The left join keeps an insurer who has no default address.
    ReportTable& paper = r.Query("Pojistovna", R"(
            SELECT subId, ISNULL(subPojKod,'0')+' '+subNazev AS Pojistovna, ISNULL(subPojKod,'0')+' '+subNazev+CHAR(10)+ISNULL(adrUlice+' ','')+ISNULL(adrCislo,'')
                +CHAR(10)+ISNULL(adr_pscKod+' ','')+ISNULL(adrMisto,'') AS Adresat,
              (SELECT MAX(dbo.acfGetDate2Obdobi(kdzpDatOd)) FROM kdZmenyPoj WHERE kdzpId IN (#Changes#)) AS Obdobi, 'řádné' AS Druh
            FROM cisSubject LEFT JOIN cisAdresy ON adr_subId=subId AND adrDefault=1 WHERE subId=#Insurer#)");
    paper.Fields("Mesic:t");
    // The month is that of the latest change in the notice, and it becomes the report's own period
    // too; 202508 is written as 8/2025.
    for (const ReportRow& row : paper) {
        r.Period = row.Int("Obdobi");
        r.ParamS_1 = row.Text("Pojistovna");
        r.ParamS_2 = QStringLiteral("%1/%2").arg(r.Period % 100).arg(r.Period / 100);
        row["Mesic"] = r.ParamS_2;
    }
    paper.Signed(kSignature, "Adresat").Columns({{"Druh", "Oznámení"}, {"Mesic", "Za měsíc"}});
    // Where there is no street, the house number moves to the town, as in "Lhota 12"; otherwise
    // the town stands alone and the number follows the street.
    ReportTable& changes = r.Query("Oznameni", R"(
            SELECT kdzpId, kdzpCisloZP_subId, C.cisKod, C.cisPopis, kdzpCisPoj, kdzpDatOd, O.*, A.*, kdoPrijmeni+' '+kdoJmeno AS CeleJmeno,
              CASE WHEN adrUlice>'' THEN adrMisto ELSE ISNULL(adrMisto,'')+' '+ISNULL(adrCislo,'') END AS Misto, CASE WHEN adrUlice>'' THEN adrUlice+', '+ISNULL(adrCislo,'') ELSE adrUlice END AS Ulice
            FROM kdZmenyPoj JOIN cisCisel C ON C.cisId=kdzpKodVzp_cisId JOIN kdOsoba O ON O.kdoId=kdzp_kdoId LEFT JOIN acvAdresy A ON sub_kdoId=O.kdoId AND sub_tsId=1 AND adrDefault=1
            WHERE kdzpId IN (#Changes#) AND kdzp_kdoId IN (#People#) ORDER BY kdoInternalName, O.kdoId, kdzpDatOd)");
    changes.Detail("Pojistovna", "kdzpCisloZP_subId", "subId")
        .Title("Změny u pojištěnců")
        .Columns({{"cisKod", "Kód"}, {"kdzpDatOd", "Datum změny"}, {"kdzpCisPoj", "Číslo pojištěnce"}, {"CeleJmeno", "Příjmení a jméno"},
            {"Ulice", "Ulice"}, {"Misto", "Obec"}, {"adr_pscKod", "PSČ"}});
    // Taken from the rows found, not from notice.changes, because the limit to #People# can leave
    // some out and those mustn't be marked as sent. Distinct is needed since a person's joined
    // addresses could repeat a change.
    std::vector<int> printed;
    for (const ReportRow& change : changes.Distinct("kdzpId")) printed.push_back(change.Int("kdzpId"));
    // Runs after this function has returned, so it keeps its own copy of the ids. A "no" leaves
    // isMarked false and the question comes again at the next output; after a "yes" it isn't
    // repeated.
    r.AfterOutput = [printed, isMarked = false]() mutable {
        if (isMarked || FwMessageDlg(QStringLiteral("Zapsat stav \"Odesláno\"?"), DialogType::Confirmation, mbYesNo) != DialogResult::Yes)
            return;
        MarkChangesSent(printed);
        // Set only after the marking went through, so that if it throws, the next output asks
        // again.
        isMarked = true;
        GetApp().NotifyPackages({}, kNoticeSent);
    };
}

static void PamPruvodkaZPData(TacContainer& r)
{
    // Table and columns are set up before the export is looked for, so the sheet has its layout
    // even when none is found.
    ReportTable& t = r.Table("PruvodkaZP", "PojNazev:t PojUlice:t PojCislo:t PojMisto:t PojPSC:t FileName:t Obdobi:t PocetVet:i Adresat:t");
    t.Signed(kSignature, "Adresat").Columns({{"FileName", "Soubor"}, {"Obdobi", "Za měsíc"}, {"PocetVet", "Počet vět", Mixed}});
    const std::optional<ReportRow> sent = FindExport(r, "HOZ_TXT");
    if (!sent) return;
    const QList<QByteArray> lines = ReadLinesOf(sent->Text("eipFileName"));
    const ReportRow row = t.Add({{"FileName", QFileInfo(sent->Text("eipFileName")).fileName()}, {"PocetVet", int(lines.size())}});
    // Month and year are read from the first record: 08 in places 68 to 69 and 2025 in 70 to 73
    // give "08 / 2025".
    if (!lines.isEmpty()) row["Obdobi"] = Part(lines[0], 68, 69) + " / " + Part(lines[0], 70, 73);
    r.Let("Insurer", QString::number(sent->Int("eipFkId")));
    // Sorting by adrDefault puts the default address first but still accepts another one if there
    // is no default.
    for (const ReportRow& insurer : r.Rows(
             "SELECT TOP 1 subNazev, adrUlice, adrCislo, adrMisto, adr_pscKod FROM cisSubject LEFT JOIN cisAdresy ON adr_subId=subId WHERE "
             "subId=#Insurer# ORDER BY adrDefault DESC")) {
        row.Set({{"PojNazev", insurer["subNazev"]}, {"PojUlice", insurer["adrUlice"]}, {"PojCislo", insurer["adrCislo"]},
            {"PojMisto", insurer["adrMisto"]}, {"PojPSC", insurer["adr_pscKod"]}});
        row["Adresat"] = row.Text("PojNazev") + '\n' + row.Text("PojUlice") + ' ' + row.Text("PojCislo") + '\n' + row.Text("PojPSC") + ' '
            + row.Text("PojMisto");
    }
}

// Reads the payment file back instead of the payroll, so the sheet tells what the file really
// contains: account and company number from its UZ: line, counts and amounts from its KZ: line.
static void PamPruvodkaCSData(TacContainer& r)
{
    ReportTable& t = r.Table("Pruvodka",
        "PocetSouboru:i PocetNosicu:i TypNosice:t HustotaDat:t CisloSouboru:i OrganizaceTel:t NazevSouboru:t CisloPodniku:i CisloUctu:t "
        "PoradoveCislo:t PocetDebet:i "
        "CastkaDebet PocetKredit:i CastkaKredit KontrolniSoucet:t");
    t.Signed(kSignature)
        .Columns({{"OrganizaceTel", "Podnik"}, {"CisloPodniku", "Číslo podniku"}, {"NazevSouboru", "Soubor"},
            {"PoradoveCislo", "Pořadové číslo souboru"}, {"CisloUctu", "Číslo účtu"}, {"PocetKredit", "Počet plateb", Mixed},
            {"CastkaKredit", "Částka plateb", Crowns}, {"PocetDebet", "Počet inkas", Mixed}, {"CastkaDebet", "Částka inkas", Crowns},
            {"KontrolniSoucet", "Kontrolní součet"}});
    const std::optional<ReportRow> sent = FindExport(r, "CS_NF");
    if (!sent) return;
    QByteArray head, tail; // the last ones
    for (const QByteArray& line : ReadLinesOf(sent->Text("eipFileName"))) {
        if (line.startsWith("UZ:")) head = line;
        if (line.startsWith("KZ:")) tail = line;
    }
    // Both lines are needed for the figures below; a file that lacks either is refused instead of
    // printed with zeros.
    if (head.isEmpty() || tail.isEmpty()) return r.NoData("Vybraný soubor není v odpovídající struktuře");
    // The address isn't joined to the organization by a key, so each default address of type 0
    // pairs with each organization, and the order settles which pair is taken.
    const ReportRows employer = r.Rows(
        "SELECT TOP 1 orgZkracNazev, adrTel FROM sysOrganiz LEFT JOIN acvAdresy ON sub_tsId=0 AND adrDefault=1 ORDER BY orgId, adrId");
    QStringList contact;
    for (const char* const field : {"orgZkracNazev", "adrTel"})
        if (employer.Count() > 0 && !employer.At(0).Text(field).isEmpty()) contact.append(employer.At(0).Text(field));
    // Amounts are written in hundredths without a decimal point: 000000001234550 becomes 12345.50.
    const auto crowns = [&](int from, int to) { return Part(tail, from, to).toDouble() / 100; };
    // Places include the three letters of the line's mark, hence the first count starts at 4. The
    // sequence number stays text to keep its leading zeros, while the company number loses them:
    // 00123 becomes 123.
    t.Add({{"PocetSouboru", 1}, {"PocetNosicu", 1}, {"CisloSouboru", 1}, {"OrganizaceTel", contact.join(", ")},
        {"NazevSouboru", QFileInfo(sent->Text("eipFileName")).fileName()}, {"CisloUctu", Part(head, 11, 20)},
        {"PoradoveCislo", Part(head, 21, 24)}, {"CisloPodniku", Part(head, 35, 39).toInt()}, {"PocetKredit", Part(tail, 4, 10).toInt()},
        {"CastkaKredit", crowns(11, 25)}, {"PocetDebet", Part(tail, 26, 32).toInt()}, {"CastkaDebet", crowns(33, 47)},
        {"KontrolniSoucet", "nevypočítaný"}});
}

const ReportProcedures kNotices{
    {"pamOznameniZP", PamOznameniZPData}, {"pamPruvodkaZP", PamPruvodkaZPData}, {"pamPruvodkaCS", PamPruvodkaCSData}};
