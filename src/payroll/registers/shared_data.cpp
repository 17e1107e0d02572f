#include "payroll/registers/shared_data.h"
#include "base/formats.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "payroll/registers/entities.h"
#include "payroll/registers/subjects.h"
#include "payroll/registers/visible_people.h"
#include <QDir>

namespace {

constexpr int kPersonnelSettings = 10, kPositionFixesCostCentre = 10002, kPositionFixesProfession = 10020;

std::weak_ptr<TdmoShdGlob> sharedData;

PayrollPeriod ReadPeriod(const char* condition)
{
    QueryRows row(
        QStringLiteral("SELECT TOP 1 obdId,obd_rokId, obd_mesId, obdStav FROM cisObdobi WHERE %1 ORDER BY obdId DESC").arg(condition));
    if (!row.Next()) return {};
    PayrollPeriod period{row.Int("obdId"), row.Int("obd_rokId"), row.Int("obd_mesId"), {}, {}, row.Int("obdStav")};
    period.from = QDate(period.year, period.month, 1); // by the calendar, whatever the row says
    period.to = period.from.addMonths(1).addDays(-1);
    return period;
}

}

std::shared_ptr<TdmoShdGlob> MakeShdGlob()
{
    auto made = std::make_shared<TdmoShdGlob>();
    sharedData = made;
    return made;
}

TdmoShdGlob& ShdGlob()
{
    const std::shared_ptr<TdmoShdGlob> data = sharedData.lock();
    if (!data) throw Error(QStringLiteral("Balíček SHDL není načten."));
    return *data;
}

TdmoShdGlob::~TdmoShdGlob() { SetMonthOfWork({}); }

int TdmoShdGlob::FindCodeListId(int type, int numKod)
{
    return int(lists_.Get("cis" + QString::number(type)).GetDataSet().LookupValue("cisNumKod", {numKod}, "cisId").ToInt());
}

void TdmoShdGlob::LoadSettings(Settings part)
{
    const auto wanted = [&](Settings one) { return part == Settings::All || part == one; };
    if (part == Settings::All) {
        customer_ = payroll::RulesOfInstallation(GetApp().GetInstallationType());
        QueryRows restriction("SELECT paramValText FROM _Params WHERE paramCode=@code AND paramValFkKod=@user",
            {{"code", kVisibleCentresSetting}, {"user", GetApp().GetUserID()}});
        QStringList centres;
        while (restriction.Next()) centres += ReadVisibleCentres(restriction.Text("paramValText"));
        if (centres.isEmpty() && restriction.Count() > 0) centres.append("0"); // a restriction without any centre
        costCentres_ = centres.join(',');
    }
    if (wanted(Settings::Group10)) {
        positionFixesCostCentre_ = GetApp().GetParam(kPersonnelSettings, kPositionFixesCostCentre).ToBool();
        positionFixesProfession_ = GetApp().GetParam(kPersonnelSettings, kPositionFixesProfession).ToBool();
    }
    if (wanted(Settings::WorkPlaces))
        hasWorkPlaces_ = GetDB().Exists("EI2EI WHERE e2e_esuID=@relation", {{"relation", relation::kCentreOfPosition}});
    if (wanted(Settings::Unions)) hasUnions_ = GetDB().Exists("cisSubject WHERE sub_tsId=@union", {{"union", kUnion}});
}

bool TdmoShdGlob::RequireEverybody() const
{
    if (!SeesEverybody()) FwMessageDlg(QString::fromUtf8(kNeedsEverybody), DialogType::Information);
    return SeesEverybody();
}

bool TdmoShdGlob::EnsureObdobi(int year, int month)
{
    return GetDB().ExecSQL(QStringLiteral("EXEC acpObdobi_Insert %1, 0").arg(year * 100 + month));
}

void TdmoShdGlob::ProposeToday()
{
    const QDate today = GetDB().GetServerDay().Date();
    const int wanted = today.year() * 100 + today.month(), now = ReadPeriod("obdAktualni=1").obdId;
    if (now == wanted || !EnsureObdobi(today.year(), today.month())) return;
    const QString question = QStringLiteral("Aktuální období je nastaveno na %1.\r\n\r\nNastavit na %2?").arg(now).arg(wanted);
    if (now != 0 && FwMessageDlg(question, DialogType::Confirmation, mbYesNo) != DialogResult::Yes) return;
    GetDB().RunInTransaction([&] {
        GetDB().Run("UPDATE cisObdobi SET obdAktualni=0 WHERE obdAktualni=1");
        GetDB().Run("UPDATE cisObdobi SET obdAktualni=1 WHERE obdId=@wanted", {{"wanted", wanted}});
        return true;
    });
}

void TdmoShdGlob::SetCurrentPeriod(bool checkToday)
{
    if (checkToday && payroll::RulesOfInstallation(GetApp().GetInstallationType()).asksForToday) ProposeToday();
    lastClosed_ = ReadPeriod("obdStav=2");
    current_ = ReadPeriod("obdAktualni=1");
    SetMonthOfWork(current_.from);
    if (current_.obdId == 0) throw Error(QStringLiteral("Nebylo definováno aktuální období"));
}

void TdmoShdGlob::LoadOrganizace()
{
    employer_ = {};
    const SqlResult found =
        GetDB().Run("SELECT TOP 1 orgNazev, orgICO, orgDIC, orgVOJ, orgVariabilni, orgOSSZKod, orgOSSZNazev, adrKodZUJ, "
                    "adrUlice, adrCisloPopis, adrCisloOrient, adrCislo, adr_pscKod, adrMisto, adr_czemKod, adrOsoba, adrEmail, "
                    "adrPopis, ISNULL(NULLIF(adrMobil,''), adrTel) FROM sysOrganiz LEFT JOIN cisSubject ON sub_tsId=0 LEFT JOIN "
                    "cisAdresy ON adr_subId=subId ORDER BY ISNULL(adrDefault,0) DESC, adrId");
    if (found.sets.at(0).Rows() == 0) return;
    QString* const fields[] = {&employer_.orgNazev, &employer_.orgICO, &employer_.orgDIC, &employer_.orgVOJ, &employer_.orgVariabilni,
        &employer_.orgOSSZKod, &employer_.orgOSSZNazev, &employer_.adrKodZUJ, &employer_.adrUlice, &employer_.adrCisloPopis,
        &employer_.adrCisloOrient, &employer_.adrCislo, &employer_.adr_pscKod, &employer_.adrMisto, &employer_.adr_czemKod,
        &employer_.adrOsoba, &employer_.adrEmail, &employer_.adrPopis, &employer_.telephone};
    for (int column = 0; column < int(std::size(fields)); ++column) *fields[column] = found.sets[0].At(0, column).ToText();
    if (employer_.orgVOJ.isEmpty()) employer_.orgVOJ = QStringLiteral("00");
}

QString TdmoShdGlob::AppCaption() const
{
    const QString month = current_.obdId == 0 ? QStringLiteral("NEDEFINOVANÉ AKTUÁLNÍ OBDOBÍ")
                                              : Formats::Current().FormatDateTime(DateTime(current_.from), QStringLiteral("mmmm yyyy"));
    return QStringLiteral(" Korvat %1 - %2 (%3)").arg(GetApp().GetVersion("MZDL"), employer_.orgNazev, month);
}

int ImportPersonPhotos(const QString& folder)
{
    int persons = 0;
    for (const QFileInfo& file : QDir(folder).entryInfoList({"*.jpg"}, QDir::Files)) {
        const QString name = file.completeBaseName();
        bool isNumber = false;
        const int personalNumber = name.toInt(&isNumber);
        QFile photo(file.filePath());
        if (!isNumber || !name.front().isDigit()) continue; // "+1" and " 1" are numbers too
        if (!photo.open(QIODevice::ReadOnly)) throw Error(QStringLiteral("%1: %2").arg(file.fileName(), photo.errorString()));
        persons += int(GetDB()
                           .Run("UPDATE kdOsoba SET kdoFoto=@photo WHERE kdoOsCis=@number" + VisiblePersonsCondition(),
                               {{"photo", photo.readAll()}, {"number", personalNumber}})
                           .affected);
    }
    return persons;
}

QString GetKodZakaznika() { return QString::fromLatin1(ShdGlob().Customer().name); }

bool CheckOrganizace(bool withAddress)
{
    const Organisation& employer = ShdGlob().Employer();
    const auto missing = [](const QString& text) { return text.trimmed().isEmpty(); };
    if (missing(employer.orgNazev) || missing(employer.orgICO) || missing(employer.orgVariabilni) || missing(employer.orgOSSZKod)) {
        FwMessageDlg(QStringLiteral("Chybí povinné údaje o organizaci (Název, IČO, VS, Kód OSSZ)"), DialogType::Information);
        return false;
    }
    if (withAddress && (missing(employer.adrKodZUJ) || missing(employer.adrMisto) || missing(employer.adrPopis))) {
        FwMessageDlg(QStringLiteral("Chybí povinné údaje o adrese organizace (Místo výkonu, Obec, Kód ZUJ)"), DialogType::Information);
        return false;
    }
    return true;
}
