#include "efiling/employer_report/monthly_filing.h"
#include "base/code_pages.h"
#include "base/error.h"
#include "base/system.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/key_lists.h"
#include "core/progress.h"
#include "core/query_rows.h"
#include "efiling/services.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/texts.h"
#include "payroll/registers/visible_people.h"
#include <QRegularExpression>
#include <map>

constexpr FilingType kMonthlyReport{.code = "MESZEC",
    .table = "jmhMesZec",
    .prefix = "jmhz",
    .filingClass = "JMHZ",
    .write = nullptr,
    .check = nullptr,
    .most = kMostForms,
    .group = kReportGroup,
    .made = "DatVyhotoveni"};

namespace {

using namespace filing_kind;

constexpr char kDocumentType[] = "JMHZ25";
constexpr char kOfReports[] = "eip_eifId IN (SELECT eifId FROM eiFormats WHERE eifSkupina='JMHZ' AND eifPodSkup='MESZEC')";
constexpr int kHeader = 2000; // letters of a document that hold its kind for sure

bool Refuse(const QString& reason, DialogType type = DialogType::Error)
{
    FwMessageDlg(reason, type);
    return false;
}

// --- earlier filings of the month --------------------------------------------------------------------------------------

struct LeftReport { // a batch that the authority has, or may have
    int batch = 0;
    QString identifier, kind; // R, O, S, as its document says
    int bundle = 1, bundles = 1;
    bool isAnswered = true;
};

std::vector<LeftReport> ReadLeftReports(int period) // the newest first
{
    static const QRegularExpression element("<(typPodani|balikPoradi|balikyPocet)>([^<]+)<");
    std::vector<LeftReport> reports;
    QueryRows rows(QStringLiteral("SELECT eipId, eipHodnS1, eipHodnS2, LEFT(eipFileContains, %1) AS Zacatek FROM eiParams WHERE %2 AND "
                                  "eipObdobi=@period AND eipPocExp IS NOT NULL AND eipHodnI5 IN (1, 2) ORDER BY eipId DESC")
                       .arg(kHeader)
                       .arg(kOfReports),
        {{"period", period}});
    while (rows.Next()) {
        LeftReport report{.batch = rows.Int("eipId"),
            .identifier = rows.Text("eipHodnS2"),
            .kind = {},
            .isAnswered = rows.Text("eipHodnS1") != QString::fromUtf8(filing::kNoAnswer)};
        const QString header = rows.Text("Zacatek");
        for (auto match = element.globalMatch(header); match.hasNext();) {
            const QRegularExpressionMatch found = match.next();
            const QString name = found.captured(1), value = found.captured(2);
            if (name == "typPodani") report.kind = value;
            if (name == "balikPoradi") report.bundle = value.toInt();
            if (name == "balikyPocet") report.bundles = value.toInt();
        }
        reports.push_back(report);
    }
    return reports;
}

QStringList AcceptedReports(int period) // their identifiers
{
    return ReadFirstColumn(QStringLiteral("SELECT eipHodnS2 FROM eiParams WHERE %1 AND eipObdobi=%2 AND eipHodnI5=%3 AND ISNULL(eipHodnS2, "
                                          "'')<>'' AND eipFileContains LIKE '%<typPodani>R</typPodani>%' GROUP BY eipHodnS2 ORDER BY "
                                          "MAX(eipId) DESC")
                               .arg(kOfReports)
                               .arg(period)
                               .arg(filing::kAccepted));
}

QString WhyNotCorrectable(int period) // without accepted reports
{
    const bool isFromElsewhere =
        GetDB().Exists("eiParams WHERE " + QString::fromUtf8(kOfReports) + " AND eipObdobi=@period AND eipHodnI5=@accepted",
            {{"period", period}, {"accepted", filing::kAccepted}});
    return isFromElsewhere
        ? QStringLiteral("Hlášení bylo podáno odjinud. Opravit ho lze, až budou doplněny GUID, se kterými odešlo:\r\n- hlášení v seznamu "
                         "dávek do sloupce \"identifikátor podání\",\r\n- každého formuláře do údaje \"Guid řádného podání\".")
        : QStringLiteral("Opravit lze jen řádné hlášení, které úřad přijal.\r\nJe-li přijaté, označte to tlačítkem \"Přijato\".");
}

// --- forms -------------------------------------------------------------------------------------------------------------

// Whatever can leave with them
QString VisibleForms(int period, const std::vector<int>& forms = {})
{
    return FormsOf({.kind = kFormsCancelled, .period = period, .forms = forms});
}

bool HasHiddenForms(int period)
{
    const QString visible = OfVisibleEmployments("jmhz_kdaId");
    return !visible.isEmpty()
        && GetDB().Exists(
            "jmhMesZec WHERE jmhz_obdId=@period AND jmhzId NOT IN (SELECT jmhzId FROM " + VisibleForms(period) + ')', {{"period", period}});
}

int PartsOf(const TJMHZParams& params) // that count as forms
{
    return params.kind == kFormsCancelled ? 0 : int(params.hasPremiums) + int(params.hasSums);
}

// How many forms the chosen bundle has
void FillBundle(ReportBundle& bundle, int forms, int parts)
{
    bundle.count = std::max(bundle.count, (forms + kMostForms - 1) / kMostForms);
    const bool isWhole = bundle.count <= 1;
    const int before = (bundle.number - 1) * kMostForms;
    bundle.forms = forms + parts;
    bundle.formsInBundle = (isWhole ? forms : std::clamp(forms - before, 0, kMostForms)) + (bundle.number == 1 ? parts : 0);
}

// Forms that were cancelled and compiled again have an identifier that the authority doesn't know.
constexpr char kIsUnknown[] = "NOT EXISTS (SELECT * FROM jmhMesZecHist L INNER JOIN eiParams ON eipId=L.jmhh_eipId WHERE "
                              "L.jmhzGuid=F.jmhzGuid AND eipHodnI5 IN (1, 2))";

QStringList ColumnsOfForms()
{
    return ReadFirstColumn("SELECT name FROM sys.columns WHERE object_id=OBJECT_ID('jmhMesZec') ORDER BY column_id");
}

// Compiling drops the cancelled form of somebody who has nothing left in the month. It wasn't cancelled after all.
void BringDroppedFormsBack(int batch)
{
    QStringList columns = ColumnsOfForms(), values;
    columns.removeOne("jmhzId");
    for (const QString& column : std::as_const(columns)) values.append(column == "jmhzGuid" ? "jmhhGuidPred" : column);
    GetDB().Run("INSERT INTO jmhMesZec (" + columns.join(',') + ") SELECT " + values.join(',')
            + " FROM jmhMesZecHist H WHERE jmhh_eipId=@batch AND jmhhTypPodaniHist='S' AND NOT EXISTS (SELECT * FROM jmhMesZec F WHERE "
              "F.jmhz_kdaId=H.jmhz_kdaId AND F.jmhz_obdId=H.jmhz_obdId)",
        {{"batch", batch}});
}

// A filing takes identifiers away (S) or gives new ones (N). Forms get theirs when the authority has it, and the earlier ones back when it
// turns out to be refused. Forms may have been compiled again meanwhile. A second time changes nothing.
void SetIdentifiers(int batch, bool isTaken)
{
    if (!isTaken) BringDroppedFormsBack(batch);
    const QString given = "CASE H.jmhhTypPodaniHist WHEN 'N' THEN H.jmhzGuid END", before = "H.jmhhGuidPred";
    const QString isReplaced = isTaken ? QString() : QStringLiteral(" OR (H.jmhhTypPodaniHist='S' AND %1)").arg(kIsUnknown);
    GetDB().Run(QStringLiteral("UPDATE F SET jmhzGuid=%1 FROM jmhMesZec F INNER JOIN jmhMesZecHist H ON H.jmhz_kdaId=F.jmhz_kdaId AND "
                               "H.jmhz_obdId=F.jmhz_obdId WHERE H.jmhh_eipId=@batch AND H.jmhhTypPodaniHist IN ('N', 'S') AND "
                               "(ISNULL(F.jmhzGuid, '')=ISNULL(%2, '')%3)")
                    .arg(isTaken ? given : before, isTaken ? before : given, isReplaced),
        {{"batch", batch}});
    // Later filings noted what the forms had before them.
    GetDB().Run(QStringLiteral("UPDATE L SET jmhhGuidPred=%1 FROM jmhMesZecHist L INNER JOIN jmhMesZecHist H ON H.jmhz_kdaId=L.jmhz_kdaId "
                               "AND H.jmhz_obdId=L.jmhz_obdId WHERE H.jmhh_eipId=@batch AND H.jmhhTypPodaniHist='N' AND "
                               "L.jmhh_eipId>@batch AND L.jmhhGuidPred=%2")
                    .arg(isTaken ? given : before, isTaken ? before : given),
        {{"batch", batch}});
}

void ZapisHistorieMesZec(const TJMHZParams& params, const QString& forms, const QString& batch)
{
    const QString columns = ColumnsOfForms().join(',');
    GetDB().Run("INSERT INTO jmhMesZecHist (" + columns
            + ", jmhh_eipId, jmhh_jmhzId, jmhhDatHist, jmhhTypPodaniHist, jmhhGuidPodani, jmhhGuidPred) SELECT " + columns + ", " + batch
            + ", jmhzId, GETDATE(), @kind, @identifier, jmhzGuid FROM " + forms,
        {{"kind", QString(QLatin1Char(params.kind))}, {"identifier", params.identifier}});
}

void CancelReport(int period, const QString& identifier)
{
    const TJMHZParams params{.kind = kReportCancelled, .period = period, .identifier = identifier};
    const QString forms = QStringLiteral("jmhMesZec WHERE jmhz_obdId=%1").arg(period);
    ZapisHistorieMesZec(params, forms + " AND jmhzGuid IS NOT NULL", "jmhz_eipId");
    GetDB().Run(
        QStringLiteral("UPDATE eiParams SET eipHodnI5=@state, eipHodnS1=@text, eipHodnD2=GETDATE() WHERE %1 AND eipObdobi=@period AND "
                       "eipHodnS2=@identifier AND eipHodnI5 IN (1, 2, 4) AND eipHodnD2 IS NULL AND eipFileContains NOT LIKE "
                       "'%<typPodani>S</typPodani>%'")
            .arg(kOfReports),
        {{"state", filing::kCancelled}, {"text", filing::StateText(filing::kCancelled)}, {"period", period}, {"identifier", identifier}});
    GetDB().Run("UPDATE jmhMesZec SET jmhzGuid=NULL WHERE jmhz_obdId=@period", {{"period", period}});
}

// It isn't cancelled after all: the office refused that, or somebody slipped.
void RestoreReport(int period, const QString& identifier, int state)
{
    const std::vector<SqlParameter> report{
        {"period", period}, {"identifier", identifier}, {"state", state}, {"text", filing::StateText(state)}};
    const QString cancelled = "H.jmhhTypPodaniHist='Z' AND H.jmhhGuidPodani=@identifier AND H.jmhz_obdId=@period";
    GetDB().Run("UPDATE F SET jmhzGuid=H.jmhzGuid FROM jmhMesZec F INNER JOIN jmhMesZecHist H ON H.jmhz_kdaId=F.jmhz_kdaId AND "
                "H.jmhz_obdId=F.jmhz_obdId WHERE (F.jmhzGuid IS NULL OR "
            + QString(kIsUnknown) + ") AND " + cancelled,
        report);
    GetDB().Run("DELETE H FROM jmhMesZecHist H WHERE " + cancelled, report);
    GetDB().Run(QStringLiteral("UPDATE eiParams SET eipHodnI5=@state, eipHodnS1=@text, eipHodnD2=NULL WHERE %1 AND eipObdobi=@period AND "
                               "eipHodnS2=@identifier AND eipHodnD2 IS NOT NULL AND eipFileContains NOT LIKE '%<typPodani>S</typPodani>%'")
                    .arg(kOfReports),
        report);
}

// --- leaving -----------------------------------------------------------------------------------------------------------

class MonthlyExport {
public:
    explicit MonthlyExport(TJMHZParams& params)
        : params_(params)
        , left_(ReadLeftReports(params.period))
        , parts_(PartsOf(params))
        , forms_(CountChosenForms(params).all)
    {
        params_.bundle = {};
        if (params_.kind != kReportCancelled) GoOnWithBundles();
        FillBundle(params_.bundle, forms_, parts_);
    }
    // Nothing is filed twice unasked.
    bool Confirm() const
    {
        const auto silent = std::ranges::find(left_, false, &LeftReport::isAnswered);
        if (silent != left_.end())
            return ConfirmRisk(
                QStringLiteral("Úřad neodpověděl na dávku %1: možná ji má. Odeslat přesto další podání?").arg(silent->batch));
        const auto regular = std::ranges::find(left_, QStringLiteral("R"), &LeftReport::kind);
        if (params_.kind == kRegular && regular != left_.end() && params_.bundle.number == 1)
            return ConfirmRisk(QStringLiteral("Řádné hlášení za toto období už úřad má, nebo může mít (dávka %1). Odeslat další řádné?")
                                   .arg(regular->batch));
        if (params_.kind == kReportCancelled || !params_.hasForms) return true;
        const qint64 waiting = GetDB()
                                   .Value("SELECT COUNT(*) FROM " + FormsOf(params_)
                                       + " AND jmhzTypPodani<>'R' AND jmhz_eipId IN (SELECT eipId FROM eiParams WHERE eipHodnI5=1)")
                                   .ToInt();
        return waiting == 0 || params_.kind == kRegular
            || ConfirmRisk(
                QStringLiteral("Opravu %1 z vybraných formulářů úřad už má, a ještě ji nepřijal. Odeslat je znovu?").arg(waiting));
    }
    const QString& Identifier() const { return identifier_; } // of the report that this bundle goes on with
    Submission MakeSubmission(const ExportChoice& choice)
    {
        TakeBundle(choice.bundle);
        toFile_ = !choice.toGateway;
        return {.type = kMonthlyReport,
            .documentType = kDocumentType,
            .identifier = params_.identifier,
            .write = [this](WrittenFiling& filing) { Write(filing); },
            .bind = [this](const WrittenFiling&, const ExportBatch& batch) { return Bind(batch); },
            .taken = [this] { Taken(); },
            .keepsBatch = params_.kind != kReportCancelled,
            .coding = toFile_ ? std::optional(XmlText::Coding::Windows1250) : std::nullopt};
    }
    // Whoever looks for mistakes may send a document of his own.
    void OfferOwnDocument()
    {
        if (!GetApp().IsDeveloperMode() || !ConfirmRisk(QStringLiteral("Načíst XML?"))) return;
        const QString file = GetObserver().AskFile({.filter = QStringLiteral("Datový soubor ve formátu XML|*.xml")});
        if (file.isEmpty()) return;
        static const QRegularExpression declaration("^\\s*<\\?xml[^>]*\\?>\\s*");
        given_ = DecodeText(ReadFile(file)).remove(declaration);
    }
    void Write(WrittenFiling& filing)
    {
        filing.count = 1;
        if (!given_.isEmpty()) return filing.document.Insert(given_);
        if (params_.kind == kReportCancelled) return CreateXMLMesZecStorno(filing.document, params_);
        written_ = CreateXMLMesZec(filing.document, params_);
        for (const FiledForm& form : written_) filing.records.push_back(form.id);
        filing.count = int(written_.size()) + (params_.bundle.number == 1 ? parts_ : 0);
    }

private:
    // The next bundle of a report that has more than one. Corrections of single forms may have left in between.
    void GoOnWithBundles()
    {
        if (forms_ <= kMostForms) return;
        const QString kind = params_.kind == kRegular ? "R" : "O";
        const auto last = std::ranges::find_if(left_, [&](const LeftReport& report) { return report.kind == kind && report.bundles > 1; });
        if (last == left_.end() || last->bundle >= last->bundles) return;
        params_.bundle.count = last->bundles;
        params_.bundle.number = last->bundle + 1;
        identifier_ = last->identifier;
    }

    void TakeBundle(const ReportBundle& chosen)
    {
        if (params_.kind == kReportCancelled) return;
        const bool isOther = chosen.number != params_.bundle.number || chosen.count != params_.bundle.count;
        params_.bundle = chosen;
        if (isOther) FillBundle(params_.bundle, forms_, parts_);
        if (params_.bundle.number > 1) params_.hasPremiums = params_.hasSums = false;
    }

    std::function<void()> Bind(const ExportBatch& batch)
    {
        batch_ = batch.id;
        const int newest = left_.empty() ? 0 : left_.front().batch;
        for (const LeftReport& now : ReadLeftReports(params_.period))
            if (now.batch > newest && now.batch != batch.id)
                throw Error(QStringLiteral("Hlášení za toto období mezitím odeslal někdo jiný."));
        if (params_.kind == kReportCancelled) {
            if (toFile_) CancelReport(params_.period, params_.identifier);
            return [] {};
        }
        // What the forms were before, by their batches and kinds
        std::map<std::pair<QString, QString>, QStringList> before;
        QStringList keys;
        for (const FiledForm& form : written_) keys.append(QString::number(form.id));
        if (!keys.isEmpty()) {
            const QString chosen = "jmhMesZec WHERE jmhzId IN (" + keys.join(',') + ')';
            QueryRows rows("SELECT jmhzId, jmhz_eipId, jmhzTypPodani FROM " + chosen);
            while (rows.Next())
                before[{rows["jmhz_eipId"].IsNull() ? "NULL" : rows.Text("jmhz_eipId"), rows.Text("jmhzTypPodani")}].append(
                    rows.Text("jmhzId"));
            ZapisHistorieMesZec(params_, chosen, QString::number(batch.id));
            if (params_.givesNewIdentifiers) NoteNewIdentifiers();
            GetDB().Run(QStringLiteral("UPDATE jmhMesZec SET jmhz_eipId=%1, jmhzTypPodani=@kind WHERE jmhzId IN (%2)")
                            .arg(batch.id)
                            .arg(keys.join(',')),
                {{"kind", QString(QLatin1Char(params_.kind))}});
        }
        if (toFile_) SetIdentifiers(batch.id, true);
        return [before, id = batch.id] {
            for (const auto& [place, forms] : before)
                GetDB().Run(QStringLiteral("UPDATE jmhMesZec SET jmhz_eipId=%1, jmhzTypPodani=@kind WHERE jmhz_eipId=%2 AND jmhzId IN (%3)")
                                .arg(place.first)
                                .arg(id)
                                .arg(forms.join(',')),
                    {{"kind", place.second}});
            GetDB().Run("DELETE FROM jmhMesZecHist WHERE jmhh_eipId=@batch", {{"batch", id}});
        };
    }

    void NoteNewIdentifiers() const // as the document has them
    {
        std::vector<Variant> cells;
        for (const FiledForm& form : written_) cells.insert(cells.end(), {form.id, form.identifier});
        GetDB().Run("CREATE TABLE #filed (id int NOT NULL PRIMARY KEY, guid varchar(36) COLLATE DATABASE_DEFAULT)");
        GetDB().InsertRows("#filed", {"id", "guid"}, cells);
        GetDB().Run("UPDATE H SET jmhzGuid=guid FROM jmhMesZecHist H INNER JOIN #filed ON id=H.jmhh_jmhzId WHERE H.jmhh_eipId=@batch",
            {{"batch", batch_}});
        GetDB().Run("DROP TABLE #filed");
    }

    void Taken() const
    {
        if (params_.kind == kReportCancelled)
            CancelReport(params_.period, params_.identifier);
        else
            SetIdentifiers(batch_, true);
    }

    TJMHZParams& params_;
    const std::vector<LeftReport> left_;
    const int parts_, forms_;
    QString identifier_;
    QString given_;
    std::vector<FiledForm> written_;
    int batch_ = 0;
    bool toFile_ = false;
};

// "Opravné hlášení 5/2026: PVPOJ, formuláře (61)"
QString Describe(const TJMHZParams& params)
{
    constexpr std::pair<char, const char*> kKinds[] = {{kRegular, "Řádné hlášení"}, {kNewRegular, "Opravné hlášení, nové řádné formuláře"},
        {kCorrection, "Opravné hlášení"}, {kFormsCancelled, "Storno formulářů"}, {kReportCancelled, "Storno celého hlášení"}};
    const auto* const kind = std::ranges::find(kKinds, params.kind, &std::pair<char, const char*>::first);
    QStringList parts;
    if (params.kind != kReportCancelled && params.hasPremiums) parts.append("PVPOJ");
    if (params.kind != kReportCancelled && params.hasSums) parts.append("SOUHRNY");
    if (params.hasForms) parts.append(FillText("formuláře (%d)", {CountChosenForms(params).all}));
    return FillText("%s %d/%d: %s", {QString::fromUtf8(kind->second), params.period % 100, params.period / 100, parts.join(", ")});
}

QString KindOfFile(char kind) { return QStringLiteral("MESZEC_%1").arg(QLatin1Char(kind)); }

// Nothing is recorded.
bool SaveToLookAt(MonthlyExport& leaving)
{
    const QString file = AskForXmlFile(KindOfFile(kToLookAt));
    if (file.isEmpty()) return false;
    WrittenFiling filing;
    leaving.Write(filing);
    WriteFile(file, filing.document.Bytes(XmlText::Coding::Windows1250));
    FwMessageDlg(FillText("Export úspěšně dokončen,\r\rpřevedeno %d záznamů\r\rdo %s", {filing.count, file}), DialogType::Information);
    return true;
}

}

bool ExportJMHZ(TJMHZParams params)
{
    if (ShdGlob().Employer().orgVariabilni.isEmpty())
        return Refuse(QStringLiteral("Není uveden variabilní symbol organizace\r\n(Číselníky - Organizace)"));
    const bool isOfAll =
        params.kind == kReportCancelled || params.hasPremiums || params.hasSums || (params.hasForms && params.forms.empty());
    if (isOfAll && HasHiddenForms(params.period)) return ShdGlob().RequireEverybody();
    try {
        MonthlyExport leaving(params);
        if (params.kind == kRegular || params.kind == kToLookAt)
            params.identifier = leaving.Identifier().isEmpty() ? NewGuidString() : leaving.Identifier();
        if (params.kind == kToLookAt) return SaveToLookAt(leaving);
        if (params.kind == kReportCancelled) params.bundle.references = {params.identifier};
        if (params.kind == kNewRegular || params.kind == kCorrection || params.kind == kFormsCancelled) {
            params.bundle.references = AcceptedReports(params.period);
            if (params.bundle.references.isEmpty()) return Refuse(WhyNotCorrectable(params.period));
        }
        if (!leaving.Confirm()) return false;
        const ExportChoice choice = AskForExport({.group = kReportGroup,
            .subgroup = kMonthlyReport.code,
            .period = params.period,
            .fileName = NameOfXmlFile(KindOfFile(params.kind)),
            .subject = Describe(params),
            .bundle = params.bundle});
        if (choice.batchId == 0) return false;
        if (!choice.bundle.references.isEmpty()) params.identifier = choice.bundle.references.front();
        const ExportBatch batch = ReadBatch(choice.batchId);
        if (choice.toGateway && GetApp().IsDeveloperMode() && batch.fileName != ReportGateway()) {
            RemoveBatch(batch.id);
            return Refuse(QStringLiteral("Nelze odeslat na %1!!!").arg(batch.fileName));
        }
        leaving.OfferOwnDocument();
        const bool hasLeft = LeaveHouse(leaving.MakeSubmission(choice), batch, choice);
        if (hasLeft && params.kind == kReportCancelled && !choice.toGateway) RemoveBatch(batch.id); // as the gateway's answer does
        return hasLeft;
    } catch (const Error& error) {
        return Refuse(error.Text() + QStringLiteral("\r\n\r\nExport neproveden"));
    }
}

// --- what the clerk knows ----------------------------------------------------------------------------------------------

bool CanCancelReport(int period, const QDate& today)
{
    constexpr int kLastDay = 20;
    return today <= LastDayOf(period).addDays(kLastDay);
}

QStringList UnreportedMonths(int before)
{
    const QString reported = QStringLiteral("EXISTS (SELECT * FROM eiParams WHERE %1 AND eipPocExp IS NOT NULL AND eipHodnI5 IN (1, 2) AND "
                                            "LEFT(ISNULL(eipFileContains, ''), %2) NOT LIKE '%<typPodani>S</typPodani>%' AND eipObdobi")
                                 .arg(kOfReports)
                                 .arg(kHeader);
    return ReadFirstColumn(QStringLiteral("SELECT dbo.acfGetObdText(obdId, 'RRRR/MM') FROM cisObdobi WHERE obdStav=2 AND obdId>=%1 AND "
                                          "obdId<%2 AND EXISTS (SELECT * FROM vkdMzdList WHERE vkd_obdId=obdId) AND NOT ")
                               .arg(before - 100)
                               .arg(before)
        + reported + "=obdId) AND " + reported + "<obdId) ORDER BY obdId DESC");
}

ChosenForms CountChosenForms(const TJMHZParams& params)
{
    if (!params.hasForms) return {};
    // Forms that were compiled again have no batch.
    QueryRows count("SELECT COUNT(*) AS Pocet, SUM(Prijato) AS Prijato, SUM(BezGuid) AS BezGuid FROM (SELECT CASE WHEN jmhz_eipId IN "
                    "(SELECT eipId FROM eiParams WHERE eipHodnI5=2) OR EXISTS (SELECT * FROM jmhMesZecHist H INNER JOIN eiParams ON "
                    "eipId=H.jmhh_eipId WHERE H.jmhzGuid=jmhMesZec.jmhzGuid AND eipHodnI5=2) THEN 1 ELSE 0 END AS Prijato, CASE WHEN "
                    "ISNULL(jmhzGuid, '')='' THEN 1 ELSE 0 END AS BezGuid FROM "
        + FormsOf(params) + ") F");
    count.Next();
    return {count.Int("Pocet"), count.Int("Prijato"), count.Int("BezGuid")};
}

namespace {

bool IsTaken(const QString& state) { return state == filing::StateText(filing::kSent) || state == filing::StateText(filing::kAccepted); }

struct BatchOfReport {
    int period = 0, stateCode = 0;
    QString identifier, state;
    bool isCancellation = false; // of the whole report
    bool isDone = false; // the report is cancelled

    explicit BatchOfReport(int batch)
    {
        QueryRows row("SELECT eipObdobi, eipHodnI5, eipHodnS1, eipHodnS2, eipHodnD2, CASE WHEN eipFileContains LIKE "
                      "'%<typPodani>S</typPodani>%' THEN 1 ELSE 0 END AS IsCancellation FROM eiParams WHERE eipId=@batch",
            {{"batch", batch}});
        if (!row.Next()) return;
        period = row.Int("eipObdobi"), stateCode = row.Int("eipHodnI5");
        identifier = row.Text("eipHodnS2"), state = row.Text("eipHodnS1");
        isCancellation = row.Bool("IsCancellation"), isDone = !row["eipHodnD2"].IsNull();
    }
    bool Cancels(const QString& by, int before) const
    {
        if (isDone || identifier.isEmpty()) return false;
        return isCancellation ? IsTaken(by)
                              : by == filing::StateText(filing::kCancelled) && before != filing::kRefused && before != filing::kCancelled;
    }
};

}

bool CancelsReport(int batch, const QString& state)
{
    const BatchOfReport now(batch);
    return now.Cancels(state, now.stateCode);
}

void FollowBatchState(int batch, int before)
{
    const BatchOfReport changed(batch);
    const bool isTaken = IsTaken(changed.state), isRefused = changed.state == filing::StateText(filing::kRefused);
    const auto mark = [&](const char* time) {
        GetDB().Run(QStringLiteral("UPDATE eiParams SET eipHodnD2=%1 WHERE eipId=@batch").arg(time), {{"batch", batch}});
    };
    if (changed.Cancels(changed.state, before)) {
        CancelReport(changed.period, changed.identifier);
        mark("GETDATE()");
    } else if (changed.isDone) {
        if (changed.isCancellation ? !isRefused : !isTaken) return;
        RestoreReport(changed.period, changed.identifier, changed.isCancellation ? filing::kSent : changed.stateCode);
        mark("NULL");
    } else if (isTaken || isRefused) {
        SetIdentifiers(batch, isTaken);
    }
}

bool WentThroughGateway(const QString& target) { return !target.contains('/') || target.contains("://"); }

void ForgetBatch(int batch)
{
    const bool isWaiting = GetDB().Exists("eiParams WHERE eipId=@batch AND eipHodnI5=@sent", {{"batch", batch}, {"sent", filing::kSent}});
    if (!isWaiting || WentThroughGateway(ReadBatch(batch).fileName)) return;
    SetIdentifiers(batch, false);
    for (const char* const forms : {"jmhMesZec", "jmhMesZecHist"}) // later filings noted what the forms were before them
        GetDB().Run(QStringLiteral("UPDATE F SET jmhz_eipId=H.jmhz_eipId, jmhzTypPodani=H.jmhzTypPodani FROM %1 F INNER JOIN jmhMesZecHist "
                                   "H ON H.jmhh_jmhzId=F.jmhzId AND H.jmhh_eipId=F.jmhz_eipId WHERE F.jmhz_eipId=@batch")
                        .arg(forms),
            {{"batch", batch}});
}

bool ZapsatPrijetiJMHZ(int period, const std::vector<int>& forms, const Variant& day)
{
    if (day.IsNull()) return Refuse(QStringLiteral("Není uvedeno datum přijetí!"), DialogType::Information);
    constexpr char kThatLeft[] = "SELECT eipId FROM eiParams WHERE eipHodnI5 IN (1, 2) AND ISNULL(eipHodnS2, '')<>''";
    // A form that was compiled again belongs to the last one that carried it.
    const QString itsBatch = QStringLiteral("ISNULL(jmhz_eipId, (SELECT MAX(H.jmhh_eipId) FROM jmhMesZecHist H WHERE "
                                            "H.jmhzGuid=jmhMesZec.jmhzGuid AND H.jmhh_eipId IN (%1)))")
                                 .arg(kThatLeft);
    const QString chosen = VisibleForms(period, forms), left = chosen + " AND " + itsBatch + " IN (" + kThatLeft;
    if (HasHiddenForms(period) && GetDB().Exists(left + " AND ISNULL(eipUserName, '')<>@user)", {{"user", GetApp().GetUserLogin()}}))
        return ShdGlob().RequireEverybody();
    const QStringList ours = ReadFirstColumn("SELECT DISTINCT " + itsBatch + " FROM " + left + ')');
    try {
        RequireAcceptance(day.ToDate(),
            ours.isEmpty() ? Variant() : GetDB().Value("SELECT MAX(eipDatExp) FROM eiParams WHERE eipId IN (" + ours.join(',') + ')'));
    } catch (const Error& error) {
        return Refuse(error.Text(), DialogType::Information);
    }
    return GetDB().RunInTransaction([&] {
        for (const QString& batch : ours) {
            GetDB().Run("UPDATE eiParams SET eipHodnI5=@state, eipHodnS1=@text, eipHodnD1=@day WHERE eipId=" + batch,
                {{"state", filing::kAccepted}, {"text", filing::StateText(filing::kAccepted)}, {"day", day}});
            FollowBatchState(batch.toInt());
        }
        const QString others = chosen + (ours.isEmpty() ? QString() : " AND ISNULL(" + itsBatch + ", 0) NOT IN (" + ours.join(',') + ')');
        const int count = int(GetDB().Value("SELECT COUNT(*) FROM " + others).ToInt());
        if (count == 0) return true;
        const int batch = AddBatch({.format = ReadExportFormats(kReportGroup, kMonthlyReport.code).at(0),
            .period = period,
            .fileName = QStringLiteral("Přijato"),
            .contents = QStringLiteral("<typPodani>R</typPodani>"),
            .exported = count,
            .values = {{"eipHodnI5", filing::kAccepted}, {"eipHodnS1", filing::StateText(filing::kAccepted)}, {"eipHodnD1", day}}});
        GetDB().Run(
            "UPDATE eiParams SET eipDatExp=@day, eipPocExp=@count WHERE eipId=@batch", {{"day", day}, {"count", count}, {"batch", batch}});
        GetDB().Run(QStringLiteral("UPDATE jmhMesZec SET jmhz_eipId=%1 WHERE jmhzId IN (SELECT jmhzId FROM %2)").arg(batch).arg(others));
        return true;
    });
}
