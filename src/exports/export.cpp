/*
 * Turns one batch into a file, or into a mere count when another program reads the rows, and keeps
 * the marks on the exported rows in step with it. RunFormatExport is the way in for the user: it
 * settles interrupted exports, asks the dialog, reads the batch and hands it to
 * ExportFormatToTextFile. That one writes, marks, compares and stores the count in one
 * transaction, and finishes the file only after it. The dialog and the cover sheet printer are
 * shared by the whole file and have to be set beforehand: without the dialog each export looks
 * cancelled, without the printer no sheet follows.
 */
#include "exports/export.h"
#include "base/texts.h"
#include "core/progress.h"
#include "core/query_rows.h"
#include "exports/amounts.h"
#include "exports/marks.h"
#include "exports/part_file.h"
#include "exports/stored_query.h"
#include "payroll/registers/shared_data.h"

namespace {

ExportDialog askParameters;
CoverSheetPrinter printCoverSheet;

constexpr struct {
    const char *format, *report;
} kCoverSheets[] = {{"CS_NF", "pamPruvodkaCS"}, {"HOZ_TXT", "pamPruvodkaZP"}};

// Counts the lines that hold it; the character behind its name says how wide the number is. Another one only takes its place.
class Counter {
public:
    explicit Counter(const char* name)
        : name_(QLatin1StringView(name))
    {
    }
    void Restart() { last_ = 0; }
    // With width 5 the third line gets 00003. The width is a minimum: 12 under width 1 stays 12.
    void PutInto(QString& line)
    {
        const qsizetype at = line.indexOf(name_);
        if (at < 0) return;
        // Counted before the width is looked at, so a name followed by no digit uses up a number
        // too.
        ++last_;
        const QString width = line.mid(at + name_.size(), 1);
        const bool isNumbered = !width.isEmpty() && width[0] >= '0' && width[0] <= '9';
        const QString number = isNumbered ? QString::number(last_).rightJustified(width.toInt(), '0') : width;
        line.replace(name_ + width, number, Qt::CaseInsensitive);
    }

private:
    const QString name_;
    int last_ = 0;
};

struct Written {
    QByteArray bytes;
    ExportResult result = {};
};

// A ready document goes first, then the encoded lines, each ended by CR LF.
Written WriteLines(const ExportContent& content)
{
    Written written{.bytes = content.document.value_or(QByteArray())};
    Counter all("PORADOVE_CISLO_VETY_"), ofGroup("PORADOVE_CISLO_SKUPINY_");
    std::optional<QString> group;
    StartDetail(int(content.rows.size()));
    for (const ExportRow& row : content.rows) {
        // Rows of one group have to stand together: with one numbered line each, A, A, B gives 1,
        // 2, 1, while A, B, A gives 1, 1, 1.
        if (row.group != group) ofGroup.Restart();
        group = row.group;
        // Beside a ready document a row counts even without lines of its own. Otherwise a row
        // whose lines are all blank adds neither records nor money.
        bool wroteLine = content.document.has_value();
        for (QString line : row.lines) {
            // Skipped before the counters see it, so a blank line leaves no gap in the numbers.
            if (line.trimmed().isEmpty()) continue;
            all.PutInto(line);
            if (row.group) ofGroup.PutInto(line);
            written.bytes += EncodeForFile(line, content.coding) + "\r\n";
            wroteLine = true;
        }
        if (wroteLine) written.result.records += row.count;
        // Stays empty until a row brings an amount: no amounts at all is something else than a sum
        // of zero.
        if (wroteLine && row.hellers) written.result.hellers = written.result.hellers.value_or(0) + *row.hellers;
        StepDetail();
    }
    return written;
}

// A stored query wins over the built-in format of the same code, and the chosen ids don't reach
// it.
ContentMaker FindMaker(const ExportBatch& batch)
{
    if (!batch.format.query.isEmpty())
        return [](const ExportBatch& b, const std::vector<int>&) { return MakeStoredContent(b, b.format.query); };
    return FindBuiltInFormat(batch.format.code);
}

constexpr char kNoQuery[] = "Není definován dotaz";

bool HasQuery(const ExportBatch& batch)
{
    return batch.format.IsForProgram() ? !batch.contents.trimmed().isEmpty() : FindMaker(batch) != nullptr;
}

// The file has left by then: whatever happens to the sheet, the export succeeded.
void FollowWithCoverSheet(const ExportBatch& batch)
{
    // A stored query gets no sheet even under a code from the list above, and the batch has to
    // have eipHodnB1 set.
    if (!printCoverSheet || !batch.format.query.isEmpty() || !batch.Value("eipHodnB1").ToBool()) return;
    for (const auto& [format, report] : kCoverSheets)
        if (batch.format.code == QLatin1StringView(format)) try {
                printCoverSheet(report, batch.id);
            } catch (const Error& error) {
                FwMessageDlg(error.Text(), DialogType::Error);
            }
}

// Compares whole hellers, so no rounding can hide or cause a difference. Missing amounts count as
// 0 and agree only with a marked sum of 0.
void Compare(const ExportResult& written, const SentRows& sent)
{
    if (written.records != sent.count)
        throw Error(FillText("Nesouhlasí počet záznamů k exportu (%d) a skutečně vyexportovaných (%d)", {written.records, sent.count}));
    const qint64 hellers = written.hellers.value_or(0);
    if (hellers != sent.hellers)
        throw Error(FillText(
            "Nesouhlasí celková částka k exportu (%f) a skutečně vyexportovanou (%f)", {ToCrowns(hellers), ToCrowns(sent.hellers)}));
}

// Another program reads the rows from the database: they only count, and are marked.
ExportResult CountRows(const ExportBatch& batch)
{
    const QString query = FillStoredQuery(batch.contents, batch);
    CheckStoredQuery(query);
    return {.records = GetDB().Run(query).sets.at(0).Rows(), .hellers = {}};
}

}

void SetExportDialog(ExportDialog dialog) { askParameters = std::move(dialog); }

void SetCoverSheetPrinter(CoverSheetPrinter printer) { printCoverSheet = std::move(printer); }

ExportChoice AskForExport(const ExportRequest& request) { return askParameters ? askParameters(request) : ExportChoice(); }

ExportResult ExportFormatToTextFile(const ExportBatch& batch, const ExportRequest& request)
{
    const bool isForProgram = batch.format.IsForProgram();
    // May be null for a batch of another program: HasQuery looks only at its contents then, and
    // the maker isn't called.
    const ContentMaker make = FindMaker(batch);
    if (!HasQuery(batch)) throw Error(QString::fromUtf8(kNoQuery));
    const CursorGuard busy;
    const ProgressForm progress(QStringLiteral("Export"));
    PartFile file(batch.fileName, batch.id);
    Written written;
    try {
        GetDB().RunInTransaction([&] {
            if (request.prepare) request.prepare();
            written = isForProgram ? Written{{}, CountRows(batch)} : WriteLines(make(batch, request.ids));
            // Thrown within the transaction, so that what prepare did is undone as well.
            if (written.result.records == 0) throw Error(QStringLiteral("Žádný záznam k exportu"));
            if (!isForProgram) file.Write(written.bytes);
            if (const auto sent = MarkSent(batch, request.ids)) {
                // CountRows knows no amounts, so the marked sum is taken over; for such a batch
                // Compare really checks only the number of records.
                if (isForProgram) written.result.hellers = sent->hellers;
                Compare(written.result, *sent);
            }
            // Stored together with the marks: a filled eipPocExp tells ReturnInterruptedOrders
            // that the marks of this batch were stored too.
            GetDB().Run("UPDATE eiParams SET eipPocExp=@count WHERE eipId=@id", {{"count", written.result.records}, {"id", batch.id}});
            return true;
        });
    } catch (...) {
        // The marks fell with the transaction, so only the part file is left to clear away.
        file.Remove();
        throw;
    }
    if (isForProgram) return written.result;
    try {
        // The transaction is over and can't take the marks back any more; a failure here has to
        // return them by ReturnMarks.
        file.Finish();
    } catch (const Error&) {
        ReturnMarks(batch); // first: if this fails too, the next export finds the file and returns them
        file.Remove();
        throw;
    }
    return written.result;
}

int ReturnInterruptedOrders()
{
    int returned = 0;
    // Looks only at the 100 newest batches with a file name; an older interrupted one stays as it
    // is.
    for (QueryRows batch("SELECT TOP 100 eipId,eipFileName, eipPocExp FROM eiParams WHERE eipFileName IS NOT NULL ORDER BY eipId DESC");
         batch.Next();) {
        const int id = batch.Int("eipId");
        const PartFile file(batch["eipFileName"].ToText(), id);
        // An unmarked batch has no orders to return, so its file goes only when it is forgotten,
        // and adds nothing to the count.
        const bool isMarked = !batch["eipPocExp"].IsNull();
        // Whoever takes the file away decides: should its export still run, it can't give it a name and returns the marks itself.
        if ((isMarked || file.IsForgotten()) && file.Remove() && isMarked) returned += ReturnMarks(ReadBatch(id));
    }
    return returned;
}

FinishedExport RunFormatExport(const ExportRequest& request)
{
    FinishedExport finished;
    if (request.ids.empty() && !ShdGlob().RequireEverybody()) return finished; // nobody chose rows: the file holds everybody's
    try {
        if (const int returned = ReturnInterruptedOrders()) {
            FwMessageDlg(FillText("Předchozí export byl přerušen a jeho soubor nevznikl.\r\nZáznamů, které znovu čekají na odeslání: %d",
                             {returned}),
                DialogType::Warning);
            // The new export doesn't go on by itself; the user has to start it again.
            return finished;
        }
        const ExportChoice choice = AskForExport(request);
        if (choice.batchId <= 0) return finished;
        // Set before the steps that may fail: after an error the caller gets the batch with isDone
        // still false.
        finished.batchId = choice.batchId;
        const ExportBatch batch = ReadBatch(choice.batchId);
        // ExportFormatToTextFile would refuse it too, but with an error; here it ends in a
        // warning.
        if (!HasQuery(batch)) {
            FwMessageDlg(QString::fromUtf8(kNoQuery), DialogType::Warning);
            return finished;
        }
        const ExportResult result = ExportFormatToTextFile(batch, request);
        const QString amount = result.hellers ? FillText(" a %f Kč", {ToCrowns(*result.hellers)}) : QString();
        const QString done = request.describe
            ? request.describe(result.records)
            : FillText("Export úspěšně dokončen,\r\rpřevedeno %d záznamů%s\r\rdo %s", {result.records, amount, batch.fileName});
        FwMessageDlg(done + request.addendum, DialogType::Information);
        finished.isDone = true;
        FollowWithCoverSheet(batch);
    } catch (const Error& error) {
        FwMessageDlg(error.Text() + "\r\n\r\nExport neproveden", DialogType::Error);
    }
    return finished;
}
