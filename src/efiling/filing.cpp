#include "efiling/filing.h"
#include "base/sql_literals.h"
#include "base/system.h"
#include "base/temp_folder.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/copy_rows.h"
#include "core/db.h"
#include "core/key_lists.h"
#include "core/progress.h"
#include "core/query_rows.h"
#include "efiling/checks.h"
#include "efiling/packed_file.h"
#include "efiling/services.h"
#include "payroll/registers/repeated_values.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include <QFile>
#include <QFileInfo>
#include <map>
#include <set>

// Records

QStringList KeyTexts(const std::vector<int>& keys)
{
    QStringList texts;
    for (const int key : keys) texts.append(QString::number(key));
    return texts;
}

namespace {

// "#" is the prefix of the columns, "$" the table.
QString Statement(const FilingType& type, QString sql) { return sql.replace('#', type.prefix).replace('$', type.table); }

QString OfferedRows(const FilingType& type)
{
    const QString ofKind = type.rows ? " AND " + QString::fromUtf8(type.rows) : QString();
    return type.isOfPeople ? ofKind + OfVisibleEmployments(type.Column("_kdaId").toLatin1()) : ofKind;
}

QString Condition(const FilingType& type, const std::vector<int>& keys)
{
    return type.Column("Id") + " IN (" + KeyTexts(keys).join(',') + ')' + OfferedRows(type);
}

}

FilingRecords::FilingRecords(const FilingType& type, const std::vector<int>& keys)
    : type_(type)
{
    const QString query =
        type.records ? QString::fromUtf8(type.records) : QStringLiteral("SELECT * FROM %1 WHERE #RECORDS#").arg(type.table);
    result_ = std::make_shared<SqlResult>(
        GetDB().Run(QString(query).replace("#RECORDS#", Condition(type, keys)) + " ORDER BY " + type.Column("Id")));
    end_ = result_->sets.at(0).Rows();
    if (end_ != int(keys.size())) throw Error(QString::fromUtf8(kAreGone));
    StartDetail(int(keys.size()));
}

FilingRecords FilingRecords::Alone() const
{
    FilingRecords one = *this;
    one.row_ = row_ - 1, one.end_ = row_ + 1;
    one.isShown_ = false;
    one.written_.clear();
    return one;
}

bool FilingRecords::Next()
{
    if (isShown_ && row_ >= 0) StepDetail();
    if (++row_ >= end_) return false;
    written_.push_back(int((*this)[type_.Column("Id")].ToInt()));
    return true;
}

const Variant& FilingRecords::operator[](const QString& column) const
{
    auto place = columns_.constFind(column);
    if (place == columns_.constEnd()) place = columns_.insert(column, result_->sets[0].Find(column));
    if (*place < 0) throw Error(QStringLiteral("%1: neznámý sloupec %2").arg(type_.code, column));
    return result_->sets[0].At(row_, *place);
}

QString FilingRecords::Text(const QString& column, const QString& form) const { return FormatFilingValue((*this)[column], form); }

XmlTable::Values FilingRecords::Values() const
{
    return [this](const QString& column, const QString& form) { return Text(column, form); };
}

std::vector<FilingAttachment> FilingRecords::Attachments() const
{
    QueryRows rows("SELECT sszprilFileName, sszprilMimeType, sszprilNote, sszprilBase64Data FROM sszPrilohy WHERE sszprilUloha=@task AND "
                   "sszpril_ParentId=@record ORDER BY sszprilId",
        {{"task", type_.code}, {"record", (*this)[type_.Column("Id")]}});
    std::vector<FilingAttachment> attachments;
    while (rows.Next())
        attachments.push_back(
            {rows.Text("sszprilFileName"), rows.Text("sszprilMimeType"), rows.Text("sszprilNote"), rows.Text("sszprilBase64Data")});
    return attachments;
}

void FilingRecords::LeaveOut(const QString& reason)
{
    written_.pop_back();
    leftOut_.append(reason);
}

QString FormatFilingValue(const Variant& value, const QString& form)
{
    switch (value.GetType()) {
    case Variant::Type::Null: return {};
    case Variant::Type::Boolean:
        if (form == QLatin1StringView("N")) return value.ToBool() ? "1" : "0";
        if (form == QLatin1StringView("N0")) return value.ToBool() ? "1" : "";
        if (form == QLatin1StringView("B")) return value.ToBool() ? "True" : "False";
        return value.ToBool() ? "A" : "N";
    case Variant::Type::Double: return VarToSQLNum(value);
    case Variant::Type::DateTime: return value.ToDate().toString(Qt::ISODate);
    default: break;
    }
    const QString text = value.ToText().trimmed();
    if (form == QLatin1StringView("PSC")) return QString(text).remove(' ');
    if (form == QLatin1StringView("RC")) return QString(text).remove('/');
    if (form == QLatin1StringView("RRRR")) return text.left(4);
    if (form == QLatin1StringView("mm")) return text.right(2);
    if (form == QLatin1StringView("MM")) return QString::number(value.ToInt() % 100);
    return text;
}

bool HoldsSomething(const Variant& value)
{
    if (value.GetType() == Variant::Type::Boolean || value.IsNumber()) return value.ToDouble() != 0;
    return !value.ToText().trimmed().isEmpty();
}

namespace {
std::map<const FilingType*, FieldNames> fieldNames;
}

void SetFieldNames(const FilingType& type, FieldNames names) { fieldNames[&type] = std::move(names); }

QString NameOfField(const FilingType& type, const QString& column)
{
    const auto names = fieldNames.find(&type);
    return column.isEmpty() || names == fieldNames.end() || !names->second ? QString() : names->second(column);
}

void WriteVendor(XmlText& xml)
{
    xml.Add(
        "VENDOR", {}, {{"productName", "Korvat_" + GetApp().GetCoreVersion()}, {"productVersion", "MZDL_" + GetApp().GetVersion("MZDL")}});
}

QString NameOfXmlFile(const QString& kind) { return QStringLiteral("%1_%2.xml").arg(kind, DateTimeToStamp(DateTime::Now())); }

QString AskForXmlFile(const QString& kind)
{
    return GetObserver().AskFile(
        {.save = true, .filter = QStringLiteral("Datový soubor ve formátu XML|*.xml"), .folder = NameOfXmlFile(kind)});
}

QString SchemaName(const QString& path)
{
    constexpr int kFilingSettings = 14, kSchemas = 14004;
    return GetApp().GetParam(kFilingSettings, kSchemas).ToText().trimmed() + path;
}

// Leaving

namespace {

constexpr char kFailed[] = "Export neproveden", kNothing[] = "Export neproveden (žádná věta pro export) !!!";
const char* AcceptedFile(const FilingType& type) { return type.IsOfReport() ? "Přijato" : "XML"; } // in place of an acceptance's file

bool Fail(const QString& reason)
{
    FwMessageDlg(reason, DialogType::Error);
    return false;
}

std::vector<int> FindMarked(const FilingType& type)
{
    std::vector<int> keys;
    QueryRows rows(Statement(type, "SELECT #Id AS Id FROM $ WHERE #KOdeslani=1" + OfferedRows(type)));
    while (rows.Next()) keys.push_back(rows.Int("Id"));
    return keys;
}

// What became of the records before: their batches, and which of these the office has or may have.
struct Before {
    struct Place {
        Variant batch, marked;
        auto operator<=>(const Place& other) const
        {
            return std::pair(batch.ToInt(), marked.ToInt()) <=> std::pair(other.batch.ToInt(), other.marked.ToInt());
        }
    };
    std::map<Place, QStringList> records;
    std::map<int, int> sent; // a record, its batch

    Before(const FilingType& type, const std::vector<int>& keys)
    {
        QueryRows rows(Statement(type,
                           "SELECT #Id AS Id, #_eipId AS Batch, #KOdeslani AS Marked, eipHodnI5 FROM $ LEFT JOIN eiParams ON eipId=#_eipId "
                           "WHERE ")
            + Condition(type, keys));
        while (rows.Next()) {
            records[{rows["Batch"], rows["Marked"]}].append(rows.Text("Id"));
            const int state = rows.Int("eipHodnI5");
            if (state == filing::kSent || state == filing::kAccepted) sent[rows.Int("Id")] = rows.Int("Batch");
        }
    }
};

void PutInto(const FilingType& type, const Variant& batch, const Variant& marked, const QStringList& records, const QString& condition = {})
{
    RunInParts(records, [&](const QStringList& part) {
        return Statement(type, "UPDATE $ SET #_eipId=%1, #KOdeslani=%2 WHERE #Id IN (%3)" + condition)
            .arg(VarToSQLNum(batch), marked.IsNull() ? "NULL" : QString::number(marked.ToBool()), part.join(','));
    });
}

class FilingExport {
public:
    FilingExport(const FilingType& type, const QString& version, const std::vector<int>& keys)
        : type_(type)
        , version_(version)
        , keys_(keys)
        , before_(type, keys)
    {
    }
    bool ConfirmSentAgain() const
    {
        return before_.sent.empty()
            || ConfirmRisk(FillText("Úřad už má, nebo může mít %d z vybraných záznamů. Odeslat je znovu?", {int(before_.sent.size())}));
    }
    void Write(WrittenFiling& filing) const
    {
        FilingRecords records(type_, keys_);
        type_.write(filing.document, records, version_);
        filing.records = records.Written();
        filing.count = int(filing.records.size());
        filing.leftOut = records.LeftOut();
    }
    XmlText::Coding FileCoding() const { return type_.IsOfReport() ? XmlText::Coding::Windows1250 : XmlText::Coding::Utf8; }
    // What would be posted, step by step, for those who look for a mistake. No secret is among it.
    QString SaveSteps(const ExportChoice& choice) const
    {
        WrittenFiling written;
        Write(written);
        const QByteArray document = written.document.Bytes(XmlText::Coding(choice.coding.value_or(int(XmlText::Coding::Silent))));
        const QByteArray envelope = choice.isSigned ? SignedEnvelope(version_, document, GetSigner(choice))
                                                    : BuildFilingEnvelope(version_, "*****PODPIS_BODY*****", "*****SIFRA_BODY*****");
        const GatewayLogin login{.address = {},
            .user = "*****UZIVATELSKY_IDENTIFIKATOR*****",
            .password = "*****HESLO*****",
            .key = ShdGlob().Employer().orgVariabilni};
        const QString folder = MakeHandoverFolder();
        WriteFile(folder + version_ + "_1_BODY.xml", document);
        WriteFile(folder + version_ + "_2_CSSZ.xml", envelope);
        WriteFile(folder + version_ + "_3_PVS.xml", BuildGovTalkSubmit(login, type_.filingClass, envelope));
        return folder;
    }
    Submission MakeSubmission(const ExportChoice& choice) const
    {
        return {.type = type_,
            .documentType = version_,
            .write = [this](WrittenFiling& written) { Write(written); },
            .bind = [this](const WrittenFiling& written, const ExportBatch& into) { return Bind(written, into); },
            .coding = choice.coding ? std::optional(XmlText::Coding(*choice.coding))
                : choice.isSigned   ? std::nullopt
                                    : std::optional(FileCoding())};
    }

private:
    std::function<void()> Bind(const WrittenFiling& filing, const ExportBatch& batch) const
    {
        const Before now(type_, filing.records);
        for (const auto& [record, sentIn] : now.sent) {
            const auto known = before_.sent.find(record);
            if (known == before_.sent.end() || known->second != sentIn)
                throw Error(QStringLiteral("Některé z vybraných záznamů mezitím odeslal někdo jiný."));
        }
        PutInto(type_, batch.id, false, KeyTexts(filing.records));
        return [type = type_, now, stillThere = QStringLiteral(" AND #_eipId=%1").arg(batch.id)] {
            for (const auto& [place, records] : now.records) PutInto(type, place.batch, place.marked, records, stillThere);
        };
    }
    const FilingType& type_;
    const QString version_;
    const std::vector<int> keys_;
    const Before before_;
};

bool Tell(const WrittenFiling& filing, const QString& target)
{
    QString text = FillText("Export úspěšně dokončen,\r\rpřevedeno %d záznamů\r\rdo %s", {filing.count, target});
    if (!filing.leftOut.isEmpty()) text += "\r\n\r\nVynecháno:\r\n" + filing.leftOut.join("\r\n");
    FwMessageDlg(text, DialogType::Information);
    return true;
}

// Nothing is recorded.
bool SaveCopy(const FilingExport& filingExport, const QString& file)
{
    WrittenFiling filing;
    filingExport.Write(filing);
    if (filing.count == 0) throw Error(QString::fromUtf8(kNothing));
    WriteFile(file, filing.document.Bytes(filingExport.FileCoding()));
    return Tell(filing, file);
}

}

bool ExportFiling(const FilingType& type, const QString& version, int period, std::vector<int> records, bool toFile)
{
    if (ShdGlob().Employer().orgVariabilni.isEmpty())
        return Fail(QStringLiteral("Není uveden variabilní symbol organizace\r\n(Číselníky - Organizace)"));
    try {
        if (records.empty()) records = FindMarked(type);
        if (records.empty()) return Fail(QString::fromUtf8(kNothing));
        if (type.most > 0 && int(records.size()) > type.most)
            return Fail(FillText("Jedno podání může mít nejvýše %d záznamů, vybráno je %d.", {type.most, int(records.size())}));
        const FilingExport filingExport(type, version, records);
        if (!filingExport.ConfirmSentAgain()) return false;
        if (toFile) {
            const QString file = AskForXmlFile(type.code + QString(type.IsOfReport() ? "_0" : "_T"));
            return !file.isEmpty() && SaveCopy(filingExport, file);
        }

        const ExportChoice choice =
            AskForExport({.group = type.group, .subgroup = type.code, .period = period, .fileName = NameOfXmlFile(type.code)});
        if (choice.batchId == 0) return false;
        const ExportBatch batch = ReadBatch(choice.batchId);
        if (choice.savesSteps) {
            RemoveBatch(batch.id);
            FwMessageDlg(
                QStringLiteral("%1 (uloženo do souboru)\r\n\r\n%2").arg(kFailed, filingExport.SaveSteps(choice)), DialogType::Information);
            return false;
        }
        const bool isRecorded = choice.isSigned || type.IsOfReport()
            || FwMessageDlg(QStringLiteral("Zapsat \"Odeslano\""), DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
        if (!isRecorded) {
            RemoveBatch(batch.id);
            return SaveCopy(filingExport, batch.fileName);
        }
        return LeaveHouse(filingExport.MakeSubmission(choice), batch, choice);
    } catch (const Error& error) {
        return Fail(error.Text().startsWith(kFailed) ? error.Text() : error.Text() + "\r\n\r\n" + kFailed);
    }
}

namespace {

std::function<void(const QString& file)> showInFolder;

GatewayAnswer Send(const Submission& submission, WrittenFiling& filing, const ExportBatch& batch, const ExportChoice& choice)
{
    const CursorGuard busy;
    const ProgressForm progress(QStringLiteral("Export"));
    if (choice.toGateway) return SendFiling(submission, filing, batch, GetChannel(choice, batch));
    SaveFiling(submission, filing, batch, choice.isSigned ? std::optional(GetSigner(choice)) : std::nullopt);
    return {.kind = GatewayAnswer::Taken};
}

// Answers the file that is there now.
QString Pack(const QString& file)
{
    const QFileInfo info(file);
    const QString zip = info.path() + '/' + info.completeBaseName() + ".zip";
    if (ZabalitDoZip(file, zip)) {
        QFile::remove(file);
        return zip;
    }
    FwMessageDlg(QStringLiteral("Nepodařilo se zabalit XML do ZIP. Soubor zůstává v původní\r\nXML podobě: ") + file, DialogType::Warning);
    return file;
}

void OfferFolder(const QString& file)
{
    if (!showInFolder) return;
    const QString question = QStringLiteral("Soubor byl úspěšně vytvořen:\r\n\r\n%1\r\n\r\nOtevřít složku v Průzkumníkovi?").arg(file);
    if (FwMessageDlg(question, DialogType::Confirmation, mbYesNo) == DialogResult::Yes) showInFolder(file);
}

}

void SetFolderOpener(std::function<void(const QString& file)> opener) { showInFolder = std::move(opener); }

bool LeaveHouse(const Submission& submission, const ExportBatch& batch, const ExportChoice& choice)
{
    try {
        WrittenFiling filing;
        const GatewayAnswer answer = Send(submission, filing, batch, choice);
        if (answer.kind == GatewayAnswer::Refused) return Fail(answer.text + "\r\n\r\n" + kFailed);
        if (answer.kind == GatewayAnswer::Taken) {
            const QString target = choice.isPacked ? Pack(batch.fileName) : batch.fileName;
            Tell(filing, target);
            if (!choice.toGateway && batch.format.group == kReportGroup) OfferFolder(target);
            return true;
        }
        FwMessageDlg(
            answer.text + QStringLiteral("\r\n\r\nNení jisté, zda úřad podání má. Ověřte to, a nastavte stav dávky %1.").arg(batch.id),
            DialogType::Warning);
        return true;
    } catch (const AnswerNotStored& error) {
        Fail(error.Text());
        return true;
    }
}

// Accepted

Variant FindSending(const FilingType& type, int batch)
{
    return GetDB().Value("SELECT CASE WHEN eipFileName=@accepted THEN (SELECT S.eipDatExp FROM eiParams S WHERE S.eipId=A.eipFkId) ELSE "
                         "eipDatExp END FROM eiParams A WHERE eipId=@batch",
        {{"accepted", AcceptedFile(type)}, {"batch", batch}});
}

void RequireAcceptance(const QDate& day, const Variant& sent)
{
    if (day > GetDB().GetServerDay().Date()) throw Error(QStringLiteral("Datum přijetí nesmí být větší než dnešní datum!"));
    if (!sent.IsNull() && day < sent.ToDate()) throw Error(QStringLiteral("Datum přijetí nesmí být dřívější než datum odeslání!"));
}

bool BindFilingBatch(const FilingType& type, int period, const std::vector<int>& records, const std::optional<QDate>& accepted)
{
    struct Source { // the batch that was sent; 0: filed on paper
        Variant identifier;
        QStringList records;
    };
    try {
        return GetDB().RunInTransaction([&] {
            std::map<int, Source> sources;
            std::set<int> acceptances; // of earlier: they stand for the batch in eipFkId
            std::set<int> batches;
            QueryRows rows(Statement(type,
                               "SELECT #Id AS Id, eipId, eipFkId, eipFileName, eipHodnS2 FROM $ LEFT JOIN eiParams ON eipId=#_eipId WHERE ")
                + Condition(type, records));
            while (rows.Next()) {
                const bool isAcceptance = rows.Text("eipFileName") == QString::fromUtf8(AcceptedFile(type));
                if (isAcceptance) acceptances.insert(rows.Int("eipId"));
                if (!accepted && !isAcceptance) continue; // nothing to take back
                batches.insert(rows.Int("eipId"));
                Source& source = sources[rows.Int(isAcceptance ? "eipFkId" : "eipId")];
                source.identifier = rows["eipHodnS2"];
                source.records.append(rows.Text("Id"));
            }
            for (const int batch : batches)
                if (accepted) RequireAcceptance(*accepted, FindSending(type, batch));
            for (const auto& [sent, source] : sources) {
                Variant batch = sent == 0 ? Variant() : Variant(sent);
                if (accepted) {
                    batch = AddBatch({.format = ReadExportFormats(type.group, type.code).at(0),
                        .period = period,
                        .fkId = sent,
                        .fileName = QString::fromUtf8(AcceptedFile(type)),
                        .values = {{"eipHodnI5", filing::kAccepted}, {"eipHodnS1", filing::StateText(filing::kAccepted)},
                            {"eipHodnS2", source.identifier}, {"eipHodnD1", *accepted}}});
                    GetDB().Run("UPDATE eiParams SET eipPocExp=@count, eipDatExp=@day WHERE eipId=@id",
                        {{"count", int(source.records.size())}, {"day", *accepted}, {"id", batch}});
                }
                PutInto(type, batch, false, source.records);
            }
            for (const int acceptance : acceptances)
                GetDB().Run(Statement(type, "DELETE FROM eiParams WHERE eipId=@id AND NOT EXISTS (SELECT * FROM $ WHERE #_eipId=@id)"),
                    {{"id", acceptance}});
            return true;
        });
    } catch (const Error& error) {
        return Fail(error.Text());
    }
}

std::vector<int> AddFilings(const FilingType& type, const std::vector<NewFiling>& records)
{
    QStringList columns;
    for (const NewFiling& record : records)
        for (const auto& [column, value] : record)
            if (!columns.contains(column)) columns.append(column);
    std::vector<Variant> cells;
    for (const NewFiling& record : records)
        for (const QString& column : std::as_const(columns)) {
            const auto known = record.find(column);
            cells.push_back(known == record.end() ? Variant() : known->second);
        }
    const qint64 before = GetDB().GetMaxInt(type.table, type.Column("Id"));
    if (!records.empty()) GetDB().InsertRows(type.table, columns, cells);
    return FilingsBehind(type, before);
}

RecordsOfPeople ByPerson(const FilingType& type, std::vector<NewFiling>& records)
{
    RecordsOfPeople people;
    for (NewFiling& record : records) people[int(record.at(type.Column("_kdoId")).ToInt())].push_back(&record);
    return people;
}

QString KeysOf(const RecordsOfPeople& people)
{
    QStringList keys;
    for (const auto& [person, records] : people) keys.append(QString::number(person));
    return keys.join(',');
}

std::vector<int> FilingsBehind(const FilingType& type, qint64 key)
{
    std::vector<int> keys;
    QueryRows rows(Statement(type, "SELECT #Id AS Id FROM $ WHERE #Id>@key ORDER BY #Id"), {{"key", key}});
    while (rows.Next()) keys.push_back(rows.Int("Id"));
    return keys;
}

QString LockingState(const FilingType& type, int record)
{
    return GetDB()
        .Value(Statement(type, "SELECT eipHodnS1 FROM $ INNER JOIN eiParams ON eipId=#_eipId WHERE #Id=@record AND eipHodnI5 IN (1, 2)"),
            {{"record", record}})
        .ToText();
}

int CopyFiling(const FilingType& type, int record, QMap<QString, QString> changed, const QMap<QString, QString>& parts)
{
    for (const char* column : {"_eipId", "KOdeslani", "Correct"}) changed.insert(type.Column(column), "NULL");
    if (const QString made = type.Column(type.made); !changed.contains(made)) changed.insert(made, "GETDATE()");
    int copy = 0;
    GetDB().RunInTransaction([&] {
        CopyRows(type.table, type.Column("Id=@record"), changed, {{"record", record}});
        copy = int(GetDB().GetMaxInt(type.table, type.Column("Id")));
        for (const auto& [table, owner] : parts.asKeyValueRange())
            CopyRows(table, owner + "=@record", {{owner, "@copy"}}, {{"record", record}, {"copy", copy}});
        RepeatValuesIn(type.table, {QString::number(copy)});
        CheckFilings(type, {copy});
        return true;
    });
    return copy;
}

QStringList StatementsOfDeletion(const FilingType& type)
{
    const QString key = '#' + type.Column("Id") + '#';
    return {QStringLiteral("DELETE FROM infProtokol WHERE zprUloha='%1' AND zpr_kdaId=%2").arg(type.code, key),
        QStringLiteral("DELETE FROM sszPrilohy WHERE sszprilUloha='%1' AND sszpril_ParentId=%2").arg(type.code, key)};
}
