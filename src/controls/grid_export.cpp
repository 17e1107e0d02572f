/*
 * Saves the rows of a grid as a workbook, HTML, XML or tab-separated text. SaveGridAs picks a
 * writer for the format, and GridReader walks the view's groups and records and hands the writer
 * one row after another. Cells follow the order of the columns given to Begin, and the writers
 * keep what they need per column under the same index. A cell carries both a value and a text: the
 * workbook and XML start from the value, the other two use the text. Output goes to a side file
 * that replaces the target once End has succeeded.
 */
#include "controls/grid_export.h"
#include "base/system.h"
#include "base/texts.h"
#include "base/workbook.h"
#include "controls/grid_painter.h"
#include "controls/number_edit.h"
#include <QApplication>
#include <QFile>
#include <QTextStream>
#include <cmath>
#include <filesystem>
#include <map>
#include <xlsxwriter.h>

namespace {
// A column, asked once for all its cells.
struct ExportColumn {
    ExportColumn(TfwGridColumn& item, const QString& caption)
        : item(&item)
        , caption(caption)
    {
        const EditProperties& properties = item.GetProperties();
        const Field* field = item.GetField();
        // Keys of a list are numbers too, but it is their text that says something.
        showsNumber = dynamic_cast<const NumberProperties*>(&properties) || properties.ClassName() == "TfwMaskEditProperties"
            || properties.ClassName() == "TfwProgressBarProperties";
        // The editor's own format comes first, then the field's, and a currency field with neither
        // gets two decimals. An own format that is empty counts as missing.
        if (const NamedProperty* own = properties.Find("DisplayFormat")) format = own->Get().ToText();
        if (format.isEmpty() && field) format = field->DisplayFormat;
        if (format.isEmpty() && field && field->Currency) format = ",0.00";
        alignment = properties.TextAlignment(field);
    }
    TfwGridColumn* item;
    QString caption, format;
    Qt::Alignment alignment;
    bool showsNumber;
};

// For records the text is asked for even when the value is null. The workbook and XML leave such a
// cell out, while HTML and plain text print whatever text it has.
struct ExportCell {
    Variant value; // as a number, date or truth value where it is shown as one, else its text
    QString text;
};

// Calls come as Begin, then records or nested pairs of Group and EndGroup, Sums if the view has a
// footer, and End. After an exception End may not be reached, so a destructor must manage without
// it.
class GridWriter {
public:
    virtual ~GridWriter() = default;
    virtual void Begin(const std::vector<ExportColumn>& columns) = 0;
    virtual void Group(int level, const QString& text, bool expanded, bool hidden) = 0;
    virtual void EndGroup() { }
    virtual void Record(const std::vector<ExportCell>& cells, int level, bool hidden) = 0;
    virtual void Sums(const std::vector<ExportCell>& cells) = 0;
    virtual void End() = 0;
};

// Walks through all records with their groups, closed ones too.
class GridReader {
public:
    GridReader(TfwGridView& view, GridWriter& writer)
        : view_(view)
        , data_(view.DataController)
        , writer_(writer)
        , theme_(QApplication::font())
        , painter_(view, layout_, theme_, 0)
    {
        const std::vector<TfwGridColumn*> items = view.VisibleItems();
        const QStringList captions = DistinctCaptions(items);
        for (size_t i = 0; i < items.size(); ++i) columns_.emplace_back(*items[i], captions[qsizetype(i)]);
    }

    void Write()
    {
        writer_.Begin(columns_);
        if (data_.Groups().empty())
            for (int record : data_.Order()) WriteRecord(record, 0, false);
        // WriteGroup returns the index behind the group and all its descendants, so this loop
        // itself meets just the top-level groups.
        for (size_t group = 0; group < data_.Groups().size();) group = WriteGroup(group, false);
        if (view_.OptionsView.Footer()) WriteSums();
        writer_.End();
    }

private:
    // Groups lie in one flat list, a parent ahead of its descendants. With levels 0, 1, 1, 0 the
    // call for index 0 writes groups 1 and 2 itself and returns 3.
    size_t WriteGroup(size_t index, bool hidden)
    {
        const GridGroup& group = data_.Groups()[index];
        writer_.Group(group.level, painter_.GroupText({.kind = GridLine::Kind::Group, .level = quint8(group.level), .group = int(index)}),
            group.expanded, hidden);
        // Changed after the group's own line is written: a closed group hides its contents, but
        // its line stays visible.
        hidden = hidden || !group.expanded;
        // Records are written by groups of the innermost grouped column. With two grouped columns,
        // level 0 writes just its subgroups, and level 1 writes its records as level 2.
        if (group.level + 1 == int(data_.GroupedColumns().size()))
            for (int place = group.first; place < group.first + group.count; ++place)
                WriteRecord(data_.Order()[size_t(place)], group.level + 1, hidden);
        size_t next = index + 1;
        while (next < data_.Groups().size() && data_.Groups()[next].level > group.level) next = WriteGroup(next, hidden);
        writer_.EndGroup();
        return next;
    }

    void WriteRecord(int record, int level, bool hidden)
    {
        std::vector<ExportCell> cells;
        cells.reserve(columns_.size());
        for (const ExportColumn& column : columns_) {
            const Variant& value = data_.Value(record, column.item->Data());
            ExportCell& cell = cells.emplace_back(ExportCell{{}, column.item->TextOf(record)});
            const bool native = value.GetType() == Variant::Type::DateTime || value.GetType() == Variant::Type::Boolean
                || (value.IsNumber() && column.showsNumber);
            // Null stays null instead of becoming a text, because the workbook and XML writers
            // skip cells by that.
            if (!value.IsNull()) cell.value = native ? value : Variant(cell.text);
        }
        writer_.Record(cells, level, hidden);
    }

    void WriteSums()
    {
        std::vector<ExportCell> cells;
        for (const ExportColumn& column : columns_) {
            // Added before the search for a summary, so a column without one still holds its place
            // and later sums don't shift left.
            ExportCell& cell = cells.emplace_back();
            const auto* sum = data_.FindSummary(column.item->Data(), false);
            if (!sum) continue;
            cell.value = data_.FooterValue(*sum);
            cell.text = data_.SummaryText(*sum, cell.value);
        }
        writer_.Sums(cells);
    }

    TfwGridView& view_;
    const TfwGridDataController& data_;
    GridWriter& writer_;
    // painter_ is built from theme_ and layout_, so both have to stay declared before it.
    GridTheme theme_;
    GridLayout layout_;
    GridPainter painter_; // knows the texts of groups
    std::vector<ExportColumn> columns_;
};

// Workbooks

class WorkbookWriter final : public GridWriter {
public:
    explicit WorkbookWriter(const QString& file)
        : book_(workbook_new(QFile::encodeName(file).constData()))
        , sheet_(book_ ? workbook_add_worksheet(book_, nullptr) : nullptr)
    {
        if (!sheet_) throw Error("Sešit se nepodařilo založit.");
        bold_ = workbook_add_format(book_);
        format_set_bold(bold_);
        heading_ = workbook_add_format(book_);
        format_set_bold(heading_);
        format_set_bg_color(heading_, 0xF4F6F8);
        format_set_bottom(heading_, LXW_BORDER_THIN);
        worksheet_outline_settings(sheet_, LXW_TRUE, LXW_FALSE, LXW_FALSE, LXW_FALSE); // a group's line stands above its records
    }
    ~WorkbookWriter() override
    {
        if (book_) workbook_close(book_); // after an error: it also releases the book
    }

    void Begin(const std::vector<ExportColumn>& columns) override
    {
        constexpr double kPixelsOfLetter = 7;
        for (const ExportColumn& column : columns) {
            const auto at = lxw_col_t(patterns_.size());
            // One pattern is derived from 1 and the other from 0.5, so that Write can choose by
            // whether the number is whole: 3 takes the first, 3.5 the second.
            patterns_.push_back({WorkbookPattern(column.format, 1), WorkbookPattern(column.format, 0.5)});
            // Sheet widths count letters, taken here as 7 pixels each: 140 pixels give 20, while
            // 35 would give 5 and are raised to 6.
            worksheet_set_column(sheet_, at, at, std::max(6., column.item->Width() / kPixelsOfLetter), nullptr);
            worksheet_write_string(sheet_, 0, at, column.caption.toUtf8().constData(), heading_);
        }
        worksheet_freeze_panes(sheet_, 1, 0);
    }
    void Group(int level, const QString& text, bool expanded, bool hidden) override
    {
        NextRow(level, hidden, !expanded);
        worksheet_write_string(sheet_, row_, 0, text.toUtf8().constData(), bold_);
    }
    void Record(const std::vector<ExportCell>& cells, int level, bool hidden) override
    {
        NextRow(level, hidden, false);
        for (size_t i = 0; i < cells.size(); ++i) Write(lxw_col_t(i), cells[i], false);
    }
    void Sums(const std::vector<ExportCell>& cells) override
    {
        NextRow(0, false, false);
        for (size_t i = 0; i < cells.size(); ++i) Write(lxw_col_t(i), cells[i], true);
    }
    void End() override
    {
        // Cleared so that an error left from earlier work isn't reported. If closing fails without
        // setting errno, EIO stands in.
        errno = 0;
        // book_ is nulled before the call, since workbook_close releases the book even when it
        // fails and the destructor must not close it again.
        if (workbook_close(std::exchange(book_, nullptr)) != LXW_NO_ERROR)
            throw Error(QString("Sešit se nepodařilo uložit: %1").arg(SystemErrorText(errno ? errno : EIO)));
    }

private:
    // Makes one format per pattern and sum flag. A new slot of the map starts as null and is
    // filled through the reference, so later cells share the format instead of adding their own.
    lxw_format* Format(const QString& pattern, bool isSum)
    {
        lxw_format*& format = formats_[{pattern, isSum}];
        if (format) return format;
        format = workbook_add_format(book_);
        if (!pattern.isEmpty()) format_set_num_format(format, pattern.toUtf8().constData());
        if (isSum) {
            format_set_bold(format);
            format_set_top(format, LXW_BORDER_THIN);
        }
        return format;
    }
    void NextRow(int level, bool hidden, bool collapsed)
    {
        constexpr int kMostLevels = 7;
        // row_ counts from zero and is raised first: the heading has row 0, the first line after
        // it row 1, and the last one allowed is LXW_ROW_MAX - 1.
        if (++row_ >= LXW_ROW_MAX) throw Error("Tabulka má více řádků, než se do sešitu vejde.");
        // A row of level 0 can't be hidden, since hiding comes from an enclosing group, so an open
        // one needs no outline options.
        if (level == 0 && !collapsed) return;
        // A sheet's outline has at most seven levels, so deeper rows share the last.
        lxw_row_col_options options{uint8_t(hidden), uint8_t(std::min(level, kMostLevels)), uint8_t(collapsed)};
        worksheet_set_row_opt(sheet_, row_, LXW_DEF_ROW_HEIGHT, nullptr, &options);
    }
    void Write(lxw_col_t column, const ExportCell& cell, bool isSum)
    {
        constexpr qsizetype kMostLetters = 32767; // of a cell
        switch (cell.value.GetType()) {
        case Variant::Type::Null: return;
        case Variant::Type::Integer:
        case Variant::Type::Double: {
            const double number = cell.value.ToDouble();
            const auto& [whole, broken] = patterns_[column];
            worksheet_write_number(sheet_, row_, column, number, Format(number == std::floor(number) ? whole : broken, isSum));
            return;
        }
        case Variant::Type::Boolean: worksheet_write_boolean(sheet_, row_, column, cell.value.ToBool(), nullptr); return;
        case Variant::Type::DateTime: {
            const double days = cell.value.ToDateTime().days; // counts as sheets do
            // The fraction of a day is its time: a value ending in .5 means noon and is shown with
            // hours, a whole one as a date alone.
            worksheet_write_number(sheet_, row_, column, days, Format(days == std::floor(days) ? "dd.mm.yyyy" : "dd.mm.yyyy hh:mm", false));
            return;
        }
        // The library refuses longer strings, which would leave the cell empty, so the text is cut
        // first.
        default: worksheet_write_string(sheet_, row_, column, cell.text.left(kMostLetters).toUtf8().constData(), nullptr);
        }
    }
    lxw_workbook* book_;
    lxw_worksheet* sheet_;
    lxw_format *bold_, *heading_;
    std::vector<std::pair<QString, QString>> patterns_; // column by column, of whole numbers and of others
    std::map<std::pair<QString, bool>, lxw_format*> formats_;
    lxw_row_t row_ = 0;
};

// Texts

class TextFileWriter : public GridWriter {
public:
    explicit TextFileWriter(const QString& name)
        : file_(name)
    {
        if (!file_.open(QIODevice::WriteOnly)) Fail();
        out_.setDevice(&file_);
    }
    void End() override
    {
        out_.flush();
        // Both buffers are emptied and checked, the stream's and then the file's, because a full
        // disk may first show here and must stop the rename in SaveGridAs.
        if (out_.status() != QTextStream::Ok || !file_.flush()) Fail();
        file_.close();
    }

protected:
    [[noreturn]] void Fail() const { throw Error(QString("Soubor %1 nelze zapsat: %2").arg(file_.fileName(), file_.errorString())); }
    QFile file_;
    // Declared after file_ so that it is destroyed first: its destructor may still write buffered
    // text to the file.
    QTextStream out_;
};

class HtmlWriter final : public TextFileWriter {
public:
    using TextFileWriter::TextFileWriter;
    void Begin(const std::vector<ExportColumn>& columns) override
    {
        out_
            << "<!DOCTYPE html>\n<html lang=\"cs\"><head><meta charset=\"utf-8\"><style>\n"
               "table{border-collapse:collapse;font:9pt sans-serif}td,th{border:1px solid #c0c0c0;padding:2px 5px}\n"
               "th{background:#f4f6f8;text-align:left}.r{text-align:right}.c{text-align:center}.g td{background:#eef2f7;font-weight:bold}\n"
               ".s td{font-weight:bold}</style></head><body><table>\n<tr>";
        for (const ExportColumn& column : columns) {
            classes_.push_back(column.alignment & Qt::AlignRight ? " class=\"r\""
                    : column.alignment & Qt::AlignHCenter        ? " class=\"c\""
                                                                 : "");
            out_ << "<th>" << column.caption.toHtmlEscaped() << "</th>";
        }
        out_ << "</tr>\n";
    }
    void Group(int level, const QString& text, bool, bool) override
    {
        // Closed groups are written out in full like open ones, and depth shows as padding: 5
        // pixels at level 0, 41 at level 2.
        out_ << "<tr class=\"g\"><td colspan=\"" << classes_.size() << "\" style=\"padding-left:" << level * 18 + 5 << "px\">"
             << text.toHtmlEscaped() << "</td></tr>\n";
    }
    void Record(const std::vector<ExportCell>& cells, int, bool) override { Row(cells, "<tr>"); }
    void Sums(const std::vector<ExportCell>& cells) override { Row(cells, "<tr class=\"s\">"); }
    void End() override
    {
        out_ << "</table></body></html>\n";
        TextFileWriter::End();
    }

private:
    void Row(const std::vector<ExportCell>& cells, const char* begin)
    {
        out_ << begin;
        // Escaping has to come before the line breaks, or the inserted tags would be escaped too
        // and show as text.
        for (size_t i = 0; i < cells.size(); ++i)
            out_ << "<td" << classes_[i] << '>' << cells[i].text.toHtmlEscaped().replace('\n', "<br>") << "</td>";
        out_ << "</tr>\n";
    }
    std::vector<const char*> classes_;
};

class XmlWriter final : public TextFileWriter {
public:
    using TextFileWriter::TextFileWriter;
    void Begin(const std::vector<ExportColumn>& columns) override
    {
        out_ << "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<grid>\n<columns>\n";
        for (const ExportColumn& column : columns) {
            // Escaped once here, as Row puts these names into attributes unchanged. A column
            // without a field name goes by its caption.
            names_.push_back(XmlEscape(column.item->FieldName().isEmpty() ? column.caption : column.item->FieldName()));
            out_ << "<column name=\"" << names_.back() << "\" caption=\"" << XmlEscape(column.caption) << "\"/>\n";
        }
        out_ << "</columns>\n";
    }
    // The element stays open until EndGroup, so subgroups and records nest inside it.
    void Group(int, const QString& text, bool, bool) override { out_ << "<group caption=\"" << XmlEscape(text) << "\">\n"; }
    void EndGroup() override { out_ << "</group>\n"; }
    void Record(const std::vector<ExportCell>& cells, int, bool) override { Row(cells, "row"); }
    void Sums(const std::vector<ExportCell>& cells) override { Row(cells, "summary"); }
    void End() override
    {
        out_ << "</grid>\n";
        TextFileWriter::End();
    }

private:
    // Numbers and dates as programs read them.
    static QString Plain(const ExportCell& cell)
    {
        const Variant& value = cell.value;
        if (value.GetType() == Variant::Type::Boolean) return value.ToBool() ? "true" : "false";
        if (value.GetType() == Variant::Type::Integer) return QString::number(value.ToInt());
        // Fifteen digits hide binary rounding: 0.1 + 0.2 comes out as 0.3 and not as
        // 0.30000000000000004.
        if (value.GetType() == Variant::Type::Double) return QString::number(value.ToDouble(), 'g', 15);
        if (value.GetType() != Variant::Type::DateTime) return XmlEscape(cell.text);
        const QDateTime moment = value.ToDateTime().ToQDateTime();
        // Midnight is taken as no time given, so such a moment is written as a bare date.
        return moment.time() == QTime(0, 0) ? moment.date().toString(Qt::ISODate) : moment.toString(Qt::ISODate);
    }
    void Row(const std::vector<ExportCell>& cells, const char* element)
    {
        out_ << '<' << element << '>';
        for (size_t i = 0; i < cells.size(); ++i)
            if (!cells[i].value.IsNull()) out_ << "<cell name=\"" << names_[i] << "\">" << Plain(cells[i]) << "</cell>";
        out_ << "</" << element << ">\n";
    }
    QStringList names_;
};

class TabWriter final : public TextFileWriter {
public:
    using TextFileWriter::TextFileWriter;
    void Begin(const std::vector<ExportColumn>& columns) override
    {
        QStringList captions;
        for (const ExportColumn& column : columns) captions.push_back(OneLine(column.caption));
        out_ << captions.join('\t') << '\n';
    }
    void Group(int level, const QString& text, bool, bool) override { out_ << QString(level * 2, ' ') << OneLine(text) << '\n'; }
    void Record(const std::vector<ExportCell>& cells, int, bool) override
    {
        QStringList texts;
        for (const ExportCell& cell : cells) texts.push_back(OneLine(cell.text));
        out_ << texts.join('\t') << '\n';
    }
    void Sums(const std::vector<ExportCell>& cells) override { Record(cells, 0, false); }

private:
    // A tab or line break inside a text would shift the columns or split the row. "\r\n" is
    // replaced before '\n', so one such break becomes one space and leaves no '\r' behind.
    static QString OneLine(QString text) { return text.replace('\t', ' ').replace("\r\n", " ").replace('\n', ' '); }
};

std::unique_ptr<GridWriter> MakeWriter(GridExport format, const QString& file)
{
    switch (format) {
    case GridExport::Html: return std::make_unique<HtmlWriter>(file);
    case GridExport::Xml: return std::make_unique<XmlWriter>(file);
    case GridExport::Text: return std::make_unique<TabWriter>(file);
    default: return std::make_unique<WorkbookWriter>(file);
    }
}
}

// Puts the band's caption before captions that occur more than once: two columns "Cena" in bands
// "Nákup" and "Prodej" become "Nákup: Cena" and "Prodej: Cena". Repeated captions without a
// captioned band stay as they are.
QStringList DistinctCaptions(const std::vector<TfwGridColumn*>& items)
{
    QStringList captions, distinct;
    for (const TfwGridColumn* item : items) captions += item->DisplayCaption();
    for (size_t i = 0; i < items.size(); ++i) {
        const QString& caption = captions[qsizetype(i)];
        const TfwGridBand* const band = captions.count(caption) > 1 ? items[i]->Band() : nullptr;
        distinct += band && !band->Caption().isEmpty() ? band->Caption() + ": " + caption : caption;
    }
    return distinct;
}

QString GridExportExtension(GridExport format)
{
    // Indexed by the enum's number, so the order here must follow that of GridExport.
    static constexpr const char* kExtensions[] = {"XLSX", "HTML", "XML", "TXT"};
    return kExtensions[int(format)];
}

void SaveGridAs(TfwGridView& view, GridExport format, const QString& file)
{
    if (view.GetKind() == TfwGridView::Kind::Chart) throw Error("Graf nelze exportovat jako tabulku.");
    const QString part = file + ".part"; // takes the file's place when it is whole
    try {
        // The writer is a temporary that ends with this statement, also when Write throws, so the
        // side file is closed before it is renamed or removed.
        GridReader(view, *MakeWriter(format, part)).Write();
        // Both names share a folder, so the rename replaces an existing target in one step, and an
        // export that fails earlier leaves the old file untouched.
        std::filesystem::rename(QFile::encodeName(part).toStdString(), QFile::encodeName(file).toStdString());
    } catch (const std::filesystem::filesystem_error&) {
        QFile::remove(part);
        throw Error(QString("Soubor %1 nelze zapsat.").arg(file));
    } catch (...) {
        QFile::remove(part);
        throw;
    }
}
