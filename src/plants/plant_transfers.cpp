/*
 * Moves one month of a plant's rows to the headquarters, either through a file or straight from
 * the plant's database. ExportPlantData reads the chosen tables and writes the file.
 * ImportTransferFiles and ImportFromPlantDatabase gather the rows as PlantRows and meet in
 * StoreAtHeadquarters, which replaces the old rows. Questions are asked before the transaction
 * begins, while LogTransfer runs within it, so that the batch in eiParams and the transfer stand
 * or fall together. Counts and prefixes have to be taken before the rows are moved on, because
 * TakeOver uses them up.
 */
#include "plants/plant_transfers.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/progress.h"
#include "core/query_rows.h"
#include "exports/batch.h"
#include "exports/part_file.h"
#include "payroll/registers/shared_data.h"
#include "plants/plant_file.h"
#include "plants/plant_orders.h"
#include <QDir>
#include <QFile>

namespace {

// Any answer other than Yes counts as a refusal.
bool Agrees(const QString& question) { return FwMessageDlg(question, DialogType::Confirmation, mbYesNo) == DialogResult::Yes; }

// "E" from a plant, "I" into the headquarters. Answers the batch.
struct Transfer {
    bool isImport;
    PlantMonth month;
    // The path of a file, or after a direct import the name of the plant's database with .dbo.
    // AskForFile searches in it, and ImportTransferFiles takes the next folder from it.
    QString file;
    int records = 0;
    QStringList tables = {};
    bool isAdded = false; // the tables to those of last time
};

// Finds the latest batch of the same format, period, direction, kind and plant, and adds one only
// when there is none. Call it within the transaction that writes the data or the file, or a failed
// transfer would remain listed as done.
int LogTransfer(const Transfer& transfer)
{
    const PlantMonth& month = transfer.month;
    // The first three letters of the file name tell advances from final pay. The export dialog
    // finds its last folder by them.
    const QString way = transfer.isImport ? "I" : "E", kind = NameOfPlantFile(month).left(3), tables = transfer.tables.join(',');
    // A batch whose eipFkId is null matches plant 0, the value used at the plant itself.
    const SqlResult known = GetDB().Run("SELECT TOP 1 eipId, eipHodnS3 FROM eiParams WHERE eip_eifId=@format AND eipObdobi=@period AND "
                                        "eipHodnS1=@way AND eipHodnS2=@kind AND ISNULL(eipFkId,0)=@plant ORDER BY eipId DESC",
        {{"format", GetTransferFormat()}, {"period", month.period}, {"way", way}, {"kind", kind}, {"plant", month.plant}});
    const bool isThere = known.sets.at(0).Rows() > 0;
    // Earlier tables are kept only when isAdded is set: vkd,vpa from last time and vhp now give
    // vkd,vpa;vhp. A comma parts the tables of one run, a semicolon the runs. A direct import
    // leaves isAdded false and overwrites the list.
    const QString before = isThere && transfer.isAdded ? known.sets[0].At(0, 1).ToText() : QString();
    const int id = isThere ? int(known.sets[0].At(0, 0).ToInt())
                           : AddBatch({.format = ReadExportFormats(kTransferFormat, kTransferFormat).at(0),
                               .period = month.period,
                               .central = transfer.isImport,
                               .fkId = month.plant,
                               .fileName = transfer.file,
                               .values = {{"eipHodnS1", way}, {"eipHodnS2", kind}}});
    // Needed for a new batch too, since AddBatch was given neither the number of records nor the
    // tables.
    GetDB().Run(
        "UPDATE eiParams SET eipDatExp=@now, eipUserName=@user, eipFileName=@file, eipPocExp=@records, eipHodnS3=@tables WHERE eipId=@id",
        {{"now", DateTime::Now()}, {"user", GetApp().GetUserLogin()}, {"file", transfer.file}, {"records", transfer.records},
            {"tables", before.isEmpty() ? tables : before + ';' + tables}, {"id", id}});
    return id;
}

int CountRecords(const std::vector<PlantRows>& tables)
{
    int records = 0;
    for (const PlantRows& rows : tables) records += rows.Count();
    return records;
}

// A table without rows is listed too, since replacing the old rows by nothing is also a transfer.
QStringList PrefixesOf(const std::vector<PlantRows>& tables)
{
    QStringList prefixes;
    for (const PlantRows& rows : tables) prefixes.append(rows.table->prefix);
    return prefixes;
}

// Asked before the transaction begins: nobody else could write meanwhile.
QStringList AskForNewBanks(const std::vector<PlantRows>& tables)
{
    // A bank that the user declines is just left out of the list; the transfer goes on without it.
    QStringList banks;
    for (const PlantRows& rows : tables)
        if (rows.table->IsOrders())
            for (const QString& bank : FindUnknownBanks(rows))
                if (Agrees(QStringLiteral("Založit novou banku \"%1\" do seznamu ?").arg(bank))) banks.append(bank);
    return banks;
}

// An exception from one table leaves the lambda, so that neither the new banks nor the tables
// already replaced nor the batch are kept.
void StoreAtHeadquarters(std::vector<PlantRows> tables, const QStringList& newBanks, const Transfer& transfer)
{
    GetDB().RunInTransaction([&] {
        // Somebody else may have added the bank since the question was asked, or two tables may
        // name the same one, so the insert checks once more.
        for (const QString& bank : newBanks)
            GetDB().Run("INSERT INTO cisBanka (banKod) SELECT @bank WHERE NOT EXISTS (SELECT * FROM cisBanka WHERE banKod=@bank)",
                {{"bank", bank}});
        StartMaster(int(tables.size()));
        for (PlantRows& rows : tables) {
            // The count has to be shown before the next statement moves the rows away.
            GetProgressWin().SetText(FillText("%s (%d záznamů)", {QString::fromUtf8(rows.table->caption), rows.Count()}));
            TakeOver(std::move(rows), transfer.month);
            StepMaster();
        }
        LogTransfer(transfer);
        return true;
    });
}

// Into a file

void WritePlantFile(const PlantMonth& month, const PlantExport& choice, const QString& passPhrase)
{
    const CursorGuard busy(CursorKind::Hourglass);
    const QString place = QDir(choice.folder).filePath(NameOfPlantFile(month));
    QStringList tables;
    int records = 0;
    bool lacksOrders = false;
    // Everything is gathered in memory first, so that no file exists and no transaction is open
    // while the user may still decline.
    QByteArray bytes;
    {
        // The progress window closes with this block, before the question about payment orders
        // appears.
        const ProgressForm progress(QStringLiteral("Přenos dat pro ústředí"));
        StartMaster(int(PlantTables().size()));
        // The file follows the order of PlantTables(), whatever the order of the choice. A table
        // that wasn't chosen makes a step as well, because StartMaster was given the number of all
        // tables.
        for (const PlantTable& table : PlantTables()) {
            if (choice.tables.contains(table.prefix)) {
                GetProgressWin().SetText(QString::fromUtf8(table.caption));
                PlantRows rows = ReadPlantRows(GetDB(), table, month);
                tables.append(table.prefix);
                records += rows.Count();
                // Only payment orders that were chosen and have no rows lead to the question. If
                // the user left them out, he isn't asked.
                lacksOrders |= table.IsOrders() && rows.Count() == 0;
                bytes += WritePlantRows(std::move(rows), month, passPhrase);
            }
            StepMaster();
        }
    }
    // The empty text marks a refusal by the user: ExportPlantData then says that nothing was
    // exported, without a reason.
    if (lacksOrders && !ConfirmRisk("Nejsou sestaveny platební příkazy.\r\rProvést přenos ?")) throw Error(QString());

    // Declared outside the try so that the handler can reach it. It is still null when LogTransfer
    // fails, and then there is nothing to remove.
    std::unique_ptr<PartFile> file;
    try {
        GetDB().RunInTransaction([&] {
            // PartFile needs the number of the batch, so the log comes first. A failing write
            // undoes it together with the transaction.
            const int batch =
                LogTransfer({.isImport = false, .month = month, .file = place, .records = records, .tables = tables, .isAdded = true});
            file = std::make_unique<PartFile>(place, batch);
            file->Write(bytes);
            file->Finish();
            return true;
        });
    } catch (...) {
        // Also for a commit that fails after Finish(), or a complete file would lie there without
        // its batch.
        if (file) file->Remove();
        throw;
    }
    FwMessageDlg(FillText("Export úspěšně dokončen.\r\rPřevedeno %d záznamů\r\rdo %s", {records, place}), DialogType::Information);
}

// From files

enum class Answer { Taken, Skipped, Stop };

// Which tables the user wants, of those that the file has and of those that it should have. False: he doesn't agree.
bool AskForTables(const PlantMonth& month, std::vector<PlantRows>& tables)
{
    // Taken before developer mode drops tables, so that one declined there isn't reported as
    // missing from the file.
    const QStringList found = PrefixesOf(tables);
    if (GetApp().IsDeveloperMode())
        std::erase_if(tables, [](const PlantRows& rows) { return !Agrees(QStringLiteral("Přenést %1").arg(rows.table->prefix)); });
    // A month of advances brings payment orders only, so the lack of other tables is no cause for
    // a question.
    if (month.advances) return true;
    return std::ranges::all_of(PlantTables(), [&](const PlantTable& table) {
        // The survey is missed only in periods when it is due. The first refusal ends all_of, so
        // the user isn't asked about the remaining tables.
        const bool isExpected = qstrcmp(table.prefix, "ispv") != 0 || HandsOverSurvey(month.period);
        return !isExpected || found.contains(table.prefix)
            || ConfirmRisk(QStringLiteral("Textový soubor neobsahuje tabulku '%1' !\r\rPotvrdit přenos ?").arg(table.prefix));
    });
}

// The plant and the month that a file's name says; the user was told when there are none.
std::optional<PlantMonth> FindPlantMonth(const QString& name)
{
    std::optional<PlantMonth> month = ReadPlantFileName(name);
    // Shows the problem and answers nullopt, so that the caller can skip the file without another
    // message.
    const auto refuse = [](const QString& problem) {
        FwMessageDlg(problem, DialogType::Error);
        return std::nullopt;
    };
    if (!month) return refuse(QStringLiteral("Chybný soubor '%1' !").arg(name));
    // The file name holds the plant's number, while batches are kept under gzzId. An unknown
    // number gives 0, which stands for the plant itself and therefore must not go further.
    month->plant = int(GetDB().Value("SELECT gzzId FROM GSeznamZZ WHERE gzzCislo=@number", {{"number", month->number}}).ToInt());
    if (month->plant == 0) return refuse(QStringLiteral("Závod '%1' nenalezen v seznamu !").arg(month->number));
    if (!GetDB().Exists("cisObdobi WHERE obdId=@period", {{"period", month->period}}))
        return refuse(QStringLiteral("Chybné období '%1' !").arg(month->period));
    return month;
}

DialogResult AskForFile(const PlantMonth& month, const QString& name)
{
    // Looks for the bare name within the stored path, so that a file moved to another folder is
    // still recognised.
    const bool isKnown = GetDB().Exists("eiParams WHERE eip_eifId=@format AND eipHodnS1='I' AND CHARINDEX(@name, eipFileName)>0",
        {{"format", GetTransferFormat()}, {"name", name}});
    // For a file taken before, No has the focus, so that a hasty Enter doesn't replace the month
    // again.
    return FwMessageDlgOpt(
        FillText("Závod '%s', Období '%d'\r\r%s",
            {month.number, month.period,
                isKnown ? QStringLiteral("Údaje už byly přeneseny ! Přenést znova ?") : QStringLiteral("Provést přenos ?")}),
        DialogType::Confirmation, mbYesNoCancel, -1, isKnown ? kFocusNo : -1);
}

// A file that fails or is declined is Skipped, and the next one still gets its turn. Only leaving
// the first question by something other than Yes or No stops the rest. Each file has its own
// transaction, so those taken earlier remain.
Answer ImportTransferFile(const QString& file, const QString& passPhrase)
{
    const QString name = QFileInfo(file).fileName();
    const std::optional<PlantMonth> month = FindPlantMonth(name);
    if (!month) return Answer::Skipped;
    const DialogResult agreed = AskForFile(*month, name);
    if (agreed != DialogResult::Yes) return agreed == DialogResult::No ? Answer::Skipped : Answer::Stop;
    // Stays empty when the user refuses over a missing table or no table is left; the message at
    // the end then gives no reason.
    QString problem;
    try {
        QFile source(file);
        if (!source.open(QFile::ReadOnly)) throw Error(source.errorString());
        std::vector<PlantRows> tables;
        {
            // Ends with the block, so that the questions below aren't asked under an hourglass.
            const CursorGuard busy(CursorKind::Hourglass);
            tables = ReadPlantFile(source.readAll(), *month, passPhrase);
        }
        if (AskForTables(*month, tables) && !tables.empty()) {
            const QStringList banks = AskForNewBanks(tables);
            const int records = CountRecords(tables);
            {
                const CursorGuard busy(CursorKind::Hourglass);
                const ProgressForm progress(QStringLiteral("Import souboru %1").arg(name));
                const QStringList prefixes = PrefixesOf(tables);
                StoreAtHeadquarters(std::move(tables), banks,
                    {.isImport = true, .month = *month, .file = file, .records = records, .tables = prefixes, .isAdded = true});
            }
            FwMessageDlg(
                FillText("Import souboru '%s' úspěšně dokončena.\r\rPřevedeno %d záznamů", {name, records}), DialogType::Information);
            return Answer::Taken;
        }
    } catch (const Error& error) {
        problem = "\r\r" + error.Text();
    }
    FwMessageDlg(FillText("Import souboru '%s' neproveden ! %s", {file, problem}), DialogType::Error);
    return Answer::Skipped;
}

}

int GetTransferFormat()
{
    // Several formats may share the group; the one with the highest key counts.
    return int(GetDB().Value("SELECT MAX(eifId) FROM eiFormats WHERE eifSkupina=@group", {{"group", kTransferFormat}}).ToInt());
}

// Checks what the plant must have before the dialog opens. When `ask` answers nullopt, the export
// ends without a message.
void ExportPlantData(const std::function<std::optional<PlantExport>()>& ask)
{
    if (!ShdGlob().RequireEverybody()) return;
    const QString number = GetDB().Value("SELECT MAX(orgPPZ) FROM sysOrganiz").ToText().trimmed();
    const bool hasClosed = GetDB().Exists("cisObdobi WHERE obdStav=2");
    // Only the first problem is shown: no number, then an ill-formed one, then no closed period.
    const QString problem = number.isEmpty() ? QStringLiteral("Není vyplněno číslo závodu !")
        : !IsPlantNumber(number) ? QStringLiteral("Číslo závodu \"%1\" musí mít dva znaky, písmena nebo číslice.").arg(number)
        : !hasClosed             ? QStringLiteral("Nebylo uzavřeno žádné období")
                                 : QString();
    if (!problem.isEmpty()) {
        FwMessageDlg(problem, DialogType::Information);
        return;
    }
    // Outside the try, so an error here goes on to the caller instead of being shown as a failed
    // export.
    const QString passPhrase = GetPlantPassPhrase();
    const std::optional<PlantExport> choice = ask();
    if (!choice) return;
    try {
        // The plant keeps its default 0, under which LogTransfer files what is exported at a
        // plant.
        WritePlantFile({.number = number, .period = choice->period, .advances = choice->advances}, *choice, passPhrase);
    } catch (const Error& error) {
        const QString reason = error.Text().isEmpty() ? QString() : error.Text() + "\r\r";
        FwMessageDlg(reason + "Export neproveden", DialogType::Error);
    }
}

std::shared_ptr<IfwDSFactory> ConnectToPlant(const QString& number)
{
    // The number goes into the database name without quotes, so its form is checked first; 01
    // gives Korvat_JU01.
    if (!IsPlantNumber(number)) throw Error(QStringLiteral("Číslo závodu \"%1\" musí mít dva znaky, písmena nebo číslice.").arg(number));
    const auto own = GetDBSys().GetDefaultFactory();
    // Quotes within a value are doubled before it is enclosed: a"b becomes "a""b".
    const auto quoted = [](QString text) { return '"' + text.replace('"', "\"\"") + '"'; };
    const std::shared_ptr<IfwDSFactory> plant = GetDB().GetFactory();
    plant->Connect(QStringLiteral("Host=%1\nDatabase=Korvat_JU%2\nLogin=%3\nPswd=%4")
                       .arg(quoted(own->GetServerName()), number, quoted(own->GetLogin()), quoted(own->GetPassword())));
    return plant;
}

bool ImportFromPlantDatabase(int plant, int period, const QStringList& chosen)
{
    try {
        const PlantMonth month{.plant = plant,
            .number = GetDB().Value("SELECT gzzCislo FROM GSeznamZZ WHERE gzzId=@plant", {{"plant", plant}}).ToText(),
            .period = period};
        std::vector<PlantRows> tables;
        QStringList missing;
        {
            const CursorGuard busy(CursorKind::Hourglass);
            const std::shared_ptr<IfwDSFactory> database = ConnectToPlant(month.number);
            for (const PlantTable& table : PlantTables()) {
                // A survey that isn't due is passed over even if chosen, and isn't named among the
                // missing tables.
                if (!chosen.contains(table.prefix) || (!qstrcmp(table.prefix, "ispv") && !HandsOverSurvey(period))) continue;
                PlantRows rows = ReadPlantRows(*database, table, month);
                // A table that may be empty is handed on without rows, which clears what was taken
                // over before. Any other empty one is only named to the user, and its earlier rows
                // stay.
                if (rows.Count() > 0 || table.mayBeEmpty)
                    tables.push_back(std::move(rows));
                else
                    missing.append(QString::fromUtf8(table.caption));
            }
        }
        // Meets an empty choice, or the survey alone in a period when it isn't due. When tables
        // were chosen but all were empty, the next check answers.
        if (tables.empty() && missing.isEmpty()) throw Error(QStringLiteral("Není vybrána žádná tabulka pro import!"));
        const int records = CountRecords(tables);
        // Without a single row nothing is replaced, not even by those tables that may be empty.
        if (records == 0) throw Error(QStringLiteral("Závod %1 nemá za období žádné údaje.").arg(month.number));
        const QStringList banks = AskForNewBanks(tables);
        if (!Agrees(FillText("Zapsat převedené údaje (%d záznamů)?", {records})
                + (missing.isEmpty() ? QString() : "\r\rZávod nemá, a převedené dříve zůstane: " + missing.join(", "))))
            return false;
        const CursorGuard busy(CursorKind::Hourglass);
        const ProgressForm progress(QStringLiteral("Import dat závodu %1").arg(month.number));
        const QStringList prefixes = PrefixesOf(tables);
        StoreAtHeadquarters(std::move(tables), banks,
            {.isImport = true,
                .month = month,
                .file = QStringLiteral("Korvat_JU%1.dbo").arg(month.number),
                .records = records,
                .tables = prefixes});
        return true;
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
}

void ImportTransferFiles()
{
    const QString passPhrase = GetPlantPassPhrase();
    // After a direct import the last batch holds a name such as Korvat_JU01.dbo. That is no
    // absolute path, so no folder is suggested.
    const auto last = FindLastBatch({.group = kTransferFormat, .subgroup = kTransferFormat, .central = true});
    const QString files = GetObserver().AskFile({.filter = QStringLiteral("Data závodů (*.txt)|*.txt|Všechny soubory (*.*)|*"),
        .folder = last && QFileInfo(last->fileName).isAbsolute() ? QFileInfo(last->fileName).path() : QString(),
        .title = QStringLiteral("Načíst data ze závodů"),
        .several = true});
    // The chosen files come as one text parted by line breaks; an empty answer imports nothing.
    for (const QString& file : files.split('\n', Qt::SkipEmptyParts))
        if (ImportTransferFile(file.trimmed(), passPhrase) == Answer::Stop) return;
}
