// What a run depends on, as one short text: the closing sees by it whether anything was entered, changed or deleted since.
#include "payroll/calc/row_sql.h"
#include "payroll/calc/run.h"
#include <QCryptographicHash>

namespace payroll {

namespace {

// What decides only later months is left out: a rate that ends with the month says no more than one that goes on.
struct Source {
    QString columns, rows;
    bool isChangedByRun = false;
};

constexpr char kNever[] = "1=0";

// Saving a record writes 0 or an empty text where nothing stood: to the run that is the same.
QString AsRead(ColumnKind kind, const QString& column)
{
    switch (kind) {
    case ColumnKind::Id:
    case ColumnKind::Int:
    case ColumnKind::Num:
    case ColumnKind::Flag: return "ISNULL(" + column + ",0)";
    case ColumnKind::Text: return "ISNULL(" + column + ",'')";
    default: return column;
    }
}

template <typename Row> QString ColumnsOf(std::initializer_list<std::pair<std::string_view, const char*>> asTheyMatter = {})
{
    QStringList columns;
    for (const Column<Row>& column : RowInfo<Row>::columns) {
        if (column.source == ColumnSource::Joined) continue;
        const auto* const matters = std::ranges::find(asTheyMatter, column.name, &std::pair<std::string_view, const char*>::first);
        const QString value = AsRead(column.kind, QString::fromLatin1(column.name));
        columns.append(matters == asTheyMatter.end() ? value : QStringLiteral("CASE WHEN %1 THEN %2 END").arg(matters->second, value));
    }
    return columns.join(',');
}

std::vector<Source> SourcesOf(const RunContext& run)
{
    const QString employments = "kdaPracPom WHERE kdaDatVZPV<=@last AND ISNULL(kdaBezPPV,0)=0";
    const auto valid = [](const char* from, const char* to) {
        return QStringLiteral("ISNULL(%1,@first)<=@last AND ISNULL(%2,@last)>=@first").arg(from, to);
    };
    const auto used = [&](const char* key, const char* ofEmployment, const char* ofInput, const char* ofPieceWork) {
        return QStringLiteral("%1 IN (SELECT %2 FROM %3 UNION SELECT %4 FROM mdaMesData UNION SELECT %5 FROM mdVydelky)")
            .arg(key, ofEmployment, employments, ofInput, ofPieceWork);
    };
    constexpr char kPlannedTime[] = "kdaDatZmPd<=@last";
    QString calendar = "pkb_pkaId,pkb_obdId,pkbParent_pkaId,pkbSmena1,pkbSmena2,pkbSmena3,pkbSmena4,pkbPocPd,pkbPocSv";
    for (int day = 1; day <= 31; ++day) calendar += QStringLiteral(",pkbD%1").arg(day, 2, 10, QLatin1Char('0'));
    std::vector<Source> sources{
        {ColumnsOf<Employment>({{"kdaArchiv", kNever}, // only what is over goes there
             {"kdaDatKonPV", "kdaDatKonPV<=@last"}, {"kdaRPVDuvod_cisId", "kdaDatKonPV<=@last"}, {"kdaDatZmPd", kPlannedTime},
             {"kdaZmeSkutPd", kPlannedTime}, {"kdaZmeZakPd", kPlannedTime}, {"kdaZmePdRozvrh", kPlannedTime},
             {"kdaDatZroND", "kdaDatZroND<=@last"}, {"kdaDatZroPpu", "kdaDatZroPpu<=@last"}})
                + ",kdaDruhCinSoz_cisId,CASE WHEN ISNULL(kda_kzamKod,'')='' THEN kda_pwpId END",
            employments},
        {ColumnsOf<Person>({{"kdoOsCis", kNever}, {"kdoInternalName", kNever}, {"kdo_ppsId", kNever}}),
            "kdOsoba WHERE kdoId IN (SELECT kda_kdoId FROM " + employments + ')'},
        {ColumnsOf<Deduction>({{"kdsDatKonec", "kdsDatKonec<@last"}}),
            "kdSrazky WHERE " + valid("kdsDatZac", "kdsDatKonec") + " OR " + kEndedWithDebt},
        {ColumnsOf<StandingRate>({{"kdmDatKonec", "kdmDatKonec<@last"}}), "kdMesSazby WHERE " + valid("kdmDatZac", "kdmDatKonec")},
        {ColumnsOf<DatedCode>({{"kdcDatumDo", "kdcDatumDo<@last"}}),
            "kdcKdZmeny WHERE " + valid("kdcDatumOd", "kdcDatumDo") + " OR kdc_tcId=170 AND " + kStatesSinceLastMonth},
        {ColumnsOf<Child>({{"kddInternalName", kNever}, {"kddRC", kNever}}), // others are family whom no wage depends on
            "kddRodPrisl WHERE kddId IN (SELECT kdc_kddId FROM kdcKdZmeny WHERE kdc_tcId=300 AND " + valid("kdcDatumOd", "kdcDatumDo")
                + ')'},
        {ColumnsOf<InsurerChange>() + ",kdzpKodVzp_cisId", // the others say that the state pays, or correct something
            QStringLiteral("kdZmenyPoj INNER JOIN cisCisel ON kdzpKodVzp_cisId=cisId WHERE cisNumVal IN (1,2) AND kdzpDatOd<=@last")},
        {QStringLiteral("rdnb_kdoId,rdnb_mdkodId,rdnb_obdId,rdnbPen"), QStringLiteral("rdnBenefity WHERE rdnb_obdId<=@obdId")},
        {ColumnsOf<MonthlyInput>() + ",mdaHod,mdaDny,mdaPenRuc", QStringLiteral("mdaMesData")},
        {ColumnsOf<PieceWork>() + ",mdvTyp,mdvSazba,mdvVykon", QStringLiteral("mdVydelky")},
        {ColumnsOf<SickDocument>(), QStringLiteral("mdNemDav WHERE ISNULL(mdnNemocenOd,@last)<=@last")},
        {ColumnsOf<SicknessWork>() + ",pndTyp", QStringLiteral("SSZPracePriND")},
        {ColumnsOf<Notice>({{"ozuspojSlevaDo", "ozuspojSlevaDo<@last"}}),
            QStringLiteral("sszOZUSPOJ WHERE ISNULL(ISNULL(ozuspojSlevaOd,ozuspojSlevaDo),@last)<=@last")},
        {ColumnsOf<Withheld>(), QStringLiteral("mdZadrzeno WHERE mdz_obdId<@obdId"), true},
        {ColumnsOf<AverageBase>(),
            QStringLiteral("vkpPodklPrum WHERE vkp_kdaId IN (SELECT mdn_kdaId FROM mdNemDav UNION SELECT kdaId FROM kdaPracPom WHERE "
                           "kdaDatZroND IS NOT NULL)")}, // others aren't read
        {ColumnsOf<SupportPeriod>(), QStringLiteral("vpdPodpDoba"), true},
        {ColumnsOf<WageCode>()
                + ",mdkodVypocet_cisId,mdkodProcVyp,mdkodSysVypocet,mdkodSysProcVyp,mdkodFond_cisId,mdkodZuct_cisId,"
                  "mdkod_zpzId",
            QStringLiteral("mdkodZVP")},
        {ColumnsOf<Profession>() + ",saaZv_cisId,saaKateg_cisId",
            "saaProfese WHERE " + used("saaId", "kda_saaId", "mda_saaId", "mdv_saaId")},
        {ColumnsOf<PremiumStep>(), "sabPremRad WHERE " + used("sab_saaId", "kda_saaId", "mda_saaId", "mdv_saaId")},
        {QStringLiteral("subId,ISNULL(subPojKod,''),ISNULL(sub_cisId,0)"), // insurers and unions
            QStringLiteral(
                "cisSubject WHERE subId IN (SELECT kdoCisloZP_subId FROM kdOsoba UNION SELECT kdoOdbory_subId FROM kdOsoba UNION "
                "SELECT kdzpCisloZP_subId FROM kdZmenyPoj)")},
        {QStringLiteral("pwpId,ISNULL(pwp_kzamKod,'')"), "pWorkPlace WHERE pwpId IN (SELECT kda_pwpId FROM " + employments + ')'},
        {ColumnsOf<CostCentre>(), "cisStred WHERE " + used("hsId", "kdaHs_hsId", "mda_hsId", "mdv_hsId")},
        {calendar, QStringLiteral("pkbPracRozvrh WHERE pkb_obdId IN (@obdId,@previous)")},
        {QStringLiteral("pkaId,pkaParent_pkaId"), QStringLiteral("pkaPracKal")},
        {ColumnsOf<MinimumWage>(), "parMinMzda WHERE " + valid("minDatumOd", "minDatumDo")},
        {QStringLiteral("par_tpId,parValNum,parValBool,parValText,parValFkId"),
            "mzdParams INNER JOIN sysTypMzdParams ON par_tpId=tpId AND tpGroup=100 WHERE " + valid("parPlatiOd", "parPlatiDo")},
    };
    if (int(run.parameters.settlementMonth) == run.month)
        sources.push_back({ColumnsOf<Settlement>() + ',' + kUncountedIncomes,
            QStringLiteral("rdaRokVyrDan R WHERE rda_rokId=@january/100-1 AND ISNULL(rdaKlVyrov,0)=0 AND rdaKlVypoc=1 AND rdaVyrDane>0")});
    return sources;
}

void Add(QCryptographicHash& hash, const Variant& cell)
{
    const bool isText = cell.GetType() == Variant::Type::Text;
    hash.addData(cell.IsNull() ? QByteArray("-") : isText ? cell.ToText().toUtf8() : QByteArray::number(cell.ToDouble(), 'g', 17));
    hash.addData(QByteArray(1, '\0'));
}

// In whatever order the rows come.
quint64 SumOf(RowReader& rows)
{
    quint64 sum = 0;
    QCryptographicHash hash(QCryptographicHash::Sha1);
    while (rows.Next()) {
        hash.reset();
        for (int column = 0; column < int(rows.Columns().size()); ++column) Add(hash, rows.At(column));
        quint64 part = 0;
        std::memcpy(&part, hash.result().constData(), sizeof part);
        sum += part;
    }
    return sum;
}

QString MarkOf(Database& database, const RunContext& run, bool changedByRun)
{
    constexpr qsizetype kLength = 20; // two make up a mark
    const std::vector<SqlParameter> period{{"obdId", run.obdId}, {"previous", run.previousObdId}, {"january", run.year * 100 + 1},
        {"first", run.firstDay}, {"last", run.lastDay}};
    QCryptographicHash all(QCryptographicHash::Sha1);
    for (const Source& source : SourcesOf(run)) {
        if (source.isChangedByRun != changedByRun) continue;
        const QString text = "SELECT " + source.columns + " FROM " + source.rows;
        all.addData(QByteArray::number(SumOf(*database.Read(text, NamedIn(text, period)))) + ' ');
    }
    return QString::fromLatin1(all.result().toHex()).left(kLength);
}

}

QString MarkOfReadInputs(Database& database, const RunContext& run) { return MarkOf(database, run, false); }

QString MarkOfInputs(Database& database, const RunContext& run, const QString& ofRead)
{
    return (ofRead.isEmpty() ? MarkOfReadInputs(database, run) : ofRead) + MarkOf(database, run, true);
}

} // namespace payroll
