/*
 * Keeps the texts of a list of objects in a source and a target language and carries them to and
 * from files. SetLanguages() has to run first, since it fills the two maps that Cells() lays out
 * as a table; Export() writes this same table twice, as a workbook and as comma-separated text.
 * Import() reads a table of the same width back, changes the target texts in memory only and notes
 * the changed objects in imported_. Save() writes just those objects to the database and empties
 * the set, and until then SetLanguages() with the same target leaves the target texts alone.
 */
#include "forms/translation.h"
#include "base/code_pages.h"
#include "base/formats.h"
#include "base/lists.h"
#include "base/sql_literals.h"
#include "base/workbook.h"
#include "core/query_rows.h"
#include <QFileInfo>
#include <QRegularExpression>
#include <QSaveFile>
#include <QStringConverter>
#include <filesystem>
#include <xlsxwriter.h>

namespace {

constexpr int kFormControls = obt::kFormControl;

// Name picks the second kind alone, ShortcutAndName leaves out the last one. The order of
// LangTextKinds() therefore matters here, and so does the order of the result: it sets the columns
// of the table.
std::vector<LangTextKind> KindsShown(TranslatedTexts shown)
{
    const auto all = LangTextKinds();
    if (shown == TranslatedTexts::Name) return {all[1]};
    return {all.begin(), shown == TranslatedTexts::All ? all.end() : all.end() - 1};
}

QString TextCell(const QString& cell)
{
    static const QRegularExpression kNeedsQuotes("[,\"\r\n]");
    return cell.contains(kNeedsQuotes) ? QuoteStrEx(cell, true, false, true, '"') : cell;
}

// Lines that end inside a quoted cell go on.
Translation::Table ReadCellsInLines(const QString& text)
{
    // A quotation mark flips the state, so a doubled one inside a cell flips it twice and changes
    // nothing. In a,"x\ny" the first line break is met while quoted is true and stays in the cell.
    Translation::Table table;
    for (qsizetype from = 0; from < text.size();) {
        qsizetype to = from;
        for (bool quoted = false; to < text.size() && (quoted || text[to] != '\n'); ++to) quoted ^= text[to] == '"';
        QString line = text.mid(from, to - from);
        if (line.endsWith('\r')) line.chop(1);
        table.push_back(SplitDelimited(line, ',', '"', true));
        // Skips the line break itself. After a last line without one, from passes the end and the
        // loop stops.
        from = to + 1;
    }
    return table;
}

// "7,12": columns and rows; "cw3,120": a column's width; then "column,row,text" for each cell.
Translation::Table ReadCellFile(const QString& text)
{
    static const QRegularExpression kCell("^(\\d{1,6}),(\\d{1,6}),(.*)$");
    constexpr int kMostColumns = 100; // there are nine at most
    // A number too big for an int gives 0 columns; then no cell is taken and Import() turns the
    // table down by its width.
    const int columns = std::min(text.section(',', 0, 0).toInt(), kMostColumns);
    // The heading row exists from the start, so Import() can measure the width even if no cell
    // follows.
    Translation::Table table{QStringList(columns)};
    for (QString line : text.split('\n')) {
        if (line.endsWith('\r')) line.chop(1);
        const QRegularExpressionMatch cell = kCell.match(line);
        const int column = cell.captured(1).toInt();
        // The size line has one comma and the width lines begin with letters, so neither matches
        // the pattern and both are passed over here.
        if (!cell.hasMatch() || column >= columns) continue;
        const size_t row = cell.captured(2).toUInt();
        // Cells may come in any order and rows may be left out; the gaps become empty rows of full
        // width. "0,2,abc" as the first cell makes three rows and puts abc into the first column
        // of the third.
        if (table.size() <= row) table.resize(row + 1, QStringList(columns));
        QString content = cell.captured(3);
        if (content.contains('\b')) content.replace('\t', '\r').replace('\b', '\n'); // a line break
        table[row][column] = content;
    }
    return table;
}

}

Translation::Translation(int objectType, TranslatedTexts shown, QStringList objects)
    : objectType_(objectType)
    , kinds_(KindsShown(shown))
    , objects_(std::move(objects))
{
    // Only form controls have internal names to show; for other object types the map stays empty
    // and so does the third column.
    if (objectType_ != kFormControls) return;
    for (QueryRows row("SELECT frcID,frcFieldName FROM _FormControls"); row.Next();)
        internalNames_[row.Text("frcID")] = row.Text("frcFieldName");
}

void Translation::SetLanguages(int source, int target)
{
    // Both are read into locals first: if a read throws, the languages and texts held so far
    // remain as they were.
    LangTextsByPlace sourceTexts = ReadLangTexts(objectType_, source), targetTexts = ReadLangTexts(objectType_, target);
    sourceTexts_ = std::move(sourceTexts);
    source_ = source;
    // With another target this isn't reached as a return, so unsaved imports are dropped below;
    // the caller has to save them before.
    if (target == target_ && Modified()) return; // what was imported is still to be saved
    imported_.clear();
    targetTexts_ = std::move(targetTexts);
    target_ = target;
}

void Translation::Save()
{
    if (!Modified()) return;
    LangTextsByPlace texts; // others may have changed the rest meanwhile
    // The find always hits: Import() stores a target text for each object that it puts into
    // imported_, and both are renewed together in SetLanguages().
    for (const QString& object : imported_) texts.insert(*targetTexts_.find({object, target_}));
    SaveLangTexts(objectType_, ReadLangTexts(objectType_, target_), texts, kinds_);
    // Reached only if saving didn't throw, so after a failure Modified() is still true and Save()
    // can be tried again.
    imported_.clear();
}

// Rows follow the order of objects_. With three kinds, columns 0 to 2 are the keys, 3 to 5 the
// source texts and 6 to 8 the target texts; an object without a text in a language gets empty
// cells there, so the rows are equally wide.
Translation::Table Translation::Cells() const
{
    QStringList headings{"", "", "InternalName"};
    for (int side = 0; side < 2; ++side)
        for (const LangTextKind& kind : kinds_) headings += InLanguage(kind.caption, kind.englishCaption);
    Table table{headings};
    for (const QString& object : objects_) {
        const auto name = internalNames_.find(object);
        QStringList& row =
            table.emplace_back(QStringList{object, QString::number(objectType_), name == internalNames_.end() ? "" : name->second});
        for (const auto& [texts, language] : {std::pair(&sourceTexts_, source_), std::pair(&targetTexts_, target_)}) {
            const auto text = texts->find({object, language});
            for (const LangTextKind& kind : kinds_) row += text == texts->end() ? QString() : text->second.*kind.text;
        }
    }
    return table;
}

// Files

QString Translation::SheetName() const { return QStringLiteral("Translation to %1").arg(target_); }

// Only the last ending is replaced: "list.v2.xlsx" gives "list.v2.TXT".
QString Translation::TextFileOf(const QString& workbook)
{
    const QFileInfo info(workbook);
    return info.path() + '/' + info.completeBaseName() + ".TXT";
}

void Translation::Export(const QString& file) const
{
    const Table table = Cells();
    const QString part = file + ".part"; // takes the file's place when it is whole
    lxw_workbook* const book = workbook_new(QFile::encodeName(part).constData());
    // The sheet's name holds the ID of the target language, such as "Translation to 3". Import()
    // asks for the sheet by the same name, so the target has to be the one chosen at export.
    lxw_worksheet* const sheet = book ? workbook_add_worksheet(book, SheetName().toUtf8().constData()) : nullptr;
    if (!sheet) throw Error(QStringLiteral("Soubor %1 nelze zapsat.").arg(file));
    bool isWhole = true; // a cell takes no more than 32,767 letters
    for (size_t row = 0; row < table.size(); ++row)
        for (qsizetype column = 0; column < table[row].size(); ++column)
            isWhole = worksheet_write_string(sheet, lxw_row_t(row), lxw_col_t(column), table[row][column].toUtf8().constData(), nullptr)
                    == LXW_NO_ERROR
                && isWhole;
    lxw_row_col_options hidden{};
    hidden.hidden = 1;
    // The keys are hidden from the translator but must stay in the sheet: Import() finds the
    // object by the first column.
    worksheet_set_column_opt(sheet, 0, kKeyColumns - 1, LXW_DEF_COL_WIDTH, nullptr, &hidden);
    constexpr double kTextWidth = 40;
    worksheet_set_column(sheet, kKeyColumns, lxw_col_t(kKeyColumns + 2 * kinds_.size() - 1), kTextWidth, nullptr);
    worksheet_freeze_panes(sheet, 1, 0);
    std::error_code error;
    // The workbook is closed first in the condition, because closing writes the file and frees the
    // book even when a cell was refused.
    if (workbook_close(book) == LXW_NO_ERROR && isWhole)
        std::filesystem::rename(QFile::encodeName(part).toStdString(), QFile::encodeName(file).toStdString(), error);
    else
        error = std::make_error_code(std::errc::io_error);
    if (error) {
        QFile::remove(part);
        throw Error(QStringLiteral("Soubor %1 nelze zapsat.").arg(file));
    }

    QSaveFile text(TextFileOf(file));
    text.open(QIODevice::WriteOnly);
    for (const QStringList& row : table) {
        QStringList cells;
        for (const QString& cell : row) cells += TextCell(cell);
        text.write(cells.join(',').toUtf8() + "\r\n");
    }
    if (!text.flush() || !text.commit()) throw Error(QStringLiteral("Soubor %1 nelze zapsat.").arg(text.fileName()));
}

Translation::Table Translation::ReadTextFile(const QString& name) const
{
    QFile file(name);
    if (!file.open(QIODevice::ReadOnly)) throw Error(QStringLiteral("Soubor %1 nelze přečíst.").arg(name));
    const QByteArray bytes = file.readAll();
    QStringDecoder utf8(QStringDecoder::Utf8);
    // The decoder works only when its result is turned into a QString, so hasError() can't be
    // asked before this line.
    QString text = utf8(bytes);
    if (utf8.hasError()) {
        // Bytes that aren't valid UTF-8 are taken to be in the code page of the target language.
        const int codePage = int(GetDB().GetLanguages().LookupValue("lngID", {target_}, "lngCodePage").ToInt());
        text = StringToWideCP(bytes, codePage, QChar::ReplacementCharacter);
    }
    static const QRegularExpression kSize("^\\d+,\\d+\r?\n");
    // A first line of just two numbers, such as "7,12", marks the cell format. The text that
    // Export() writes begins with empty headings and so goes the other way.
    return kSize.match(text).hasMatch() ? ReadCellFile(text) : ReadCellsInLines(text);
}

void Translation::Import(const QString& file)
{
    Table table;
    if (file.endsWith(".txt", Qt::CaseInsensitive))
        table = ReadTextFile(file);
    else
        for (const std::vector<Variant>& row : Workbook(file).ReadSheet(SheetName())) {
            QStringList& cells = table.emplace_back();
            for (const Variant& cell : row) cells += cell.ToText();
        }

    const qsizetype columns = kKeyColumns + 2 * qsizetype(kinds_.size());
    bool known = false;
    if (table.empty() || table.front().size() != columns) table.clear(); // of a panel that shows other texts
    for (const QStringList& row : table) {
        const QString object = row.value(0).trimmed();
        // This also skips the heading row, whose first cell is empty.
        if (object.isEmpty() || !objects_.contains(object)) continue;
        // Set even if no text differs, so a file that comes back unchanged is no error.
        known = true;
        const auto before = targetTexts_.find({object, target_});
        TfwLangText text = before == targetTexts_.end() ? TfwLangText{target_, {}, {}, {}} : before->second;
        for (size_t i = 0; i < kinds_.size(); ++i) {
            QString& now = text.*kinds_[i].text;
            // Target texts lie behind the keys and the source texts: with three kinds, the second
            // one is in column 3 + 3 + 1 = 7. Changes in the source columns are ignored, and an
            // empty cell empties the text.
            const QString imported = row.value(kKeyColumns + qsizetype(kinds_.size() + i));
            if (QString(imported).remove('\r') == QString(now).remove('\r')) continue; // sheets write line breaks their own way
            now = imported;
            imported_.insert(object);
        }
        targetTexts_[{object, target_}] = text;
    }
    // Thrown only when no row was taken, so the texts are then unchanged.
    if (!known) throw Error("File contains no data or corrupt file " + file);
}
