/*
 * Turns a month's entries, marked payment orders or kept-back bonuses into lines of
 * ie_data_line_tab and one row of ie_execute_batch_tab. A row of kExportKinds picks the queries,
 * and InterfaceLines builds the whole batch in memory as it is constructed, from the source rows
 * and the definition. Export() builds the lines once to show their count and sum; after the user's
 * yes, WriteBatch() builds them again within a transaction, compares both and writes. The
 * functions at the end read what the outside system left in the same tables, and add rows for
 * batches.
 */
#include "exports/accounting_interface.h"
#include "base/formats.h"
#include "base/texts.h"
#include "core/db.h"
#include "core/progress.h"
#include "core/query_rows.h"
#include "exports/amounts.h"
#include "exports/order_changes.h"
#include "payroll/calc/wage_codes.h"

namespace codes = payroll::codes;

namespace {

// Empty until SetIfsPaymentDialog() is called; an export of payments then ends as if the user had
// cancelled.
std::function<std::optional<IfsPayment>()> askPayment;

struct ExportKind {
    const char *letter, *schema, *prefix, *caption;
    const char* mapping; // %1: of ifsParams
    // Compared by address with kPaymentRows and kBonusRows, so it has to point to those very
    // constants; an equal text elsewhere wouldn't be recognized.
    const char* source;
    const char* amount; // column
};

// The order by ifsId matters: it sets the order of the columns, and when two items fill the same
// column, the later value that isn't null wins.
constexpr char kStoredItems[] =
    "SELECT ifsId, ifsStrana, ifsPMItemType, ifsItem, ifsPMItem FROM ifsParams WHERE ifsParamType='%1' ORDER BY ifsId";

// Both sides of an entry stand in one row, told apart by the digit behind their names.
constexpr char kVoucherRows[] = R"(
SELECT vucPen,
  vucId AS vucId1, vucNazevUct AS vucNazevUct1, vucPen AS vucPen1, vucUcet1, vucZZ1, vucHS1,
  CASE WHEN debit.ucaKlZakazka = 1 THEN vucZakazka END AS vucZakazka1, CASE WHEN debit.ucaKlCisPrac = 1 THEN vucCisPrac END AS vucCisPrac1,
  CASE WHEN vucPen < 0 THEN 'Y' ELSE 'N' END AS vucOpraveno1,
  vucId AS vucId2, vucNazevUct AS vucNazevUct2, vucPen AS vucPen2, vucUcet2, vucZZ2, vucHS2,
  CASE WHEN credit.ucaKlZakazka = 1 THEN vucZakazka END AS vucZakazka2, CASE WHEN credit.ucaKlCisPrac = 1 THEN vucCisPrac END AS vucCisPrac2,
  CASE WHEN vucPen < 0 THEN 'Y' ELSE 'N' END AS vucOpraveno2
FROM vucUcto LEFT JOIN ucaSeznam debit ON debit.ucaId = vucUcet1_ucaId LEFT JOIN ucaSeznam credit ON credit.ucaId = vucUcet2_ucaId
WHERE vuc_obdId = @period AND vucErr_Id IS NULL AND ISNULL(vucPen, 0) <> 0
ORDER BY vucPomRad, vucId)";

// %1 is the table of the orders and %2 the condition from OrdersOf(). The limits on vhpTyp and
// vhpKOdeslani stand again in the UPDATE of WriteBatch(); they must stay alike, or orders would be
// marked as sent without having been exported.
constexpr char kPaymentRows[] = R"(
SELECT orders.*, CONVERT(varchar(10), mdkodKod) + ' - ' + mdkodNazev AS KodNazevMS
FROM %1 orders LEFT JOIN mdkodZVP ON vhp_mdkodId = mdkodId
WHERE %2 AND vhpTyp BETWEEN 10 AND 99 AND vhpKOdeslani = 1
ORDER BY vhpId)";

// A fixed definition in the shape that kStoredItems returns, so ReadMapping() needs no special
// case. Side 0 is what AddFilled() asks for outside vouchers, and the last number is an ItemType.
constexpr char kBonusItems[] = R"(
SELECT ifsId, 0 AS ifsStrana, ifsPMItemType, ifsItem, ifsPMItem
FROM (VALUES (1, 's1', 'Company', 3), (2, 's2', 'kdaCisPrac', 1), (3, 's3', 'BonusTyp', 1), (4, 'n1', 'Rok', 3), (5, 'n2', 'Mes', 3),
  (6, 'n3', 'Bonus', 1)) I (ifsId, ifsItem, ifsPMItem, ifsPMItemType)
ORDER BY ifsId)";
// One row per person and type of bonus: amounts of 100 and 250 for the norm and 80 for quality
// give two rows, 350 and 80. %1 limits the wage codes to the premiums.
constexpr char kBonusRows[] = R"(
SELECT kdaCisPrac, BonusTyp, ROUND(SUM(mdzPenRuc), 2) AS Bonus
FROM (SELECT mdz_kdaId, mdzPenRuc, CASE WHEN mdz_mdkodId = @quality THEN 'QUALITY' ELSE 'NORM' END AS BonusTyp
  FROM mdZadrzeno WHERE mdz_obdId = @period AND %1) B
INNER JOIN zkdaPracPom ON kdaId = mdz_kdaId AND kda_obdId = @period
GROUP BY kdaCisPrac, BonusTyp
ORDER BY kdaCisPrac, BonusTyp)";

// The letter selects rows of ifsParams. The prefix becomes part of the description, such as "Mzdy
// KORVAT-202403", by which an earlier export is found again; with another prefix the batches
// already stored would no longer count.
constexpr ExportKind kExportKinds[] = {
    {"D", "VOUCHER", "Mzdy", "Export účetních dokladů", kStoredItems, kVoucherRows, "vucPen"},
    {"P", "PAYMENT_WITHOUT_INVOICE", "PLAT-PR", "Export platebních příkazů", kStoredItems, kPaymentRows, "vhpCastka"},
    {"B", "PERSON_BONUS", "Prémie", "Export nevyplacených prémií", kBonusItems, kBonusRows, "Bonus"},
};
constexpr int kCzech = 1029; // in which definitions are typed, whatever language their reader works in
// Values of ifsStrana. In a voucher, an item for both sides is split into a debit and a credit
// one, and a header item gives the voucher type instead of a column.
constexpr int kBothSides = 0, kDebit = 1, kCredit = 2, kHeader = 9;
// The numbers are stored in ifsPMItemType and written out in kBonusItems, so the order here can't
// change.
enum ItemType { kColumn = 1, kConstant, kSpecial };

class MappingFault : public Error { // an item of the definition can't be filled
public:
    explicit MappingFault(int item)
        : Error(FillText("Chyba v definici vazby KORVAT - IFS\r(%s)\r\rExport neproveden", {FillText("řádek %d", {item})}))
    {
    }
};

// What the user knows beside the rows
struct Occasion {
    // Both are references: the occasion mustn't outlive the OrderSet that ExportToIfs() was given.
    const ExportKind& kind;
    const OrderSet& of;
    QString company, description;
    // Filled in by Export() once the user has answered, and for payment orders alone.
    IfsPayment payment = {};
    // Taken once, so that both builds of the lines, their ROWVERSION, the payment ids and the
    // sending time of the orders agree, however long the user thinks.
    DateTime begun = DateTime::Now();

    // The period is year times 100 plus month: 202403 gives 2024 here and 3 in Month().
    int Year() const { return of.period / 100; }
    int Month() const { return of.period % 100; }
    // Counted before the user is asked and again within the transaction; a difference means that
    // someone else has exported meanwhile.
    int EarlierBatches() const
    {
        return int(GetDB()
                       .Value("SELECT COUNT(*) FROM ie_execute_batch_tab WHERE DESCRIPTION=@description", {{"description", description}})
                       .ToInt());
    }
};

// The lines of a batch, in memory. `before` is the last line that stands in the batch already.
class InterfaceLines {
public:
    // The steps of the body depend on each other: the definition is checked against the columns of
    // table_ and source_, the last payment id is looked up in a column that the definition names,
    // and lines can be filled once all that is known.
    InterfaceLines(const Occasion& occasion, int before)
        : occasion_(occasion)
        , line_(before)
        , table_(GetDB().Run("SELECT TOP 0 * FROM ie_data_line_tab").sets.at(0))
        , source_(ReadSource())
    {
        // These take positions 0 to 3, which AddLine() and AddVoucher() use as bare indexes. They
        // have to be placed before any column of the definition.
        for (const char* column : {"LINE_ID", "IE_DATA_LINE_STATUS", "PART_NO", "MASTER_ID"}) Place(column);
        ReadMapping();
        FindLastPayment();
        StartDetail(source_.Rows());
        if (IsVoucher())
            AddVoucher();
        else
            for (int row = 0; row < source_.Rows(); ++row) AddFilled(kBothSides, row, "READY");
    }

    // Counts source rows, not lines: 10 entries of a voucher count as 10, though they make 21
    // lines with the header.
    int Count() const { return source_.Rows(); }
    // Whole hellers make the comparison in WriteBatch() exact, where sums of fractions could
    // differ in the last digit. An entry counts once, not for each side.
    qint64 Hellers() const
    {
        const int amount = source_.Find(occasion_.kind.amount);
        qint64 sum = 0;
        for (int row = 0; row < source_.Rows(); ++row) sum += ::Hellers(source_.At(row, amount));
        return sum;
    }
    int LastLine() const { return line_; }

    void Write(int batch) const
    {
        // The three leading columns are the same for the whole batch and aren't part of columns_,
        // so the indexes within a line don't count them.
        const QStringList columns = QStringList{"EXECUTE_BATCH_ID", "SCHEMA_ID", "ROWVERSION"} + columns_;
        std::vector<Variant> cells;
        for (const std::vector<Variant>& line : lines_) {
            cells.insert(cells.end(), {batch, occasion_.kind.schema, occasion_.begun});
            cells.insert(cells.end(), line.begin(), line.end());
            // Pads a line that is shorter than columns_ with nulls. The cells are one flat
            // sequence, and a missing one would shift all that follow.
            cells.resize(cells.size() + columns_.size() - line.size());
        }
        GetDB().InsertRows("ie_data_line_tab", columns, cells);
    }

private:
    struct Item {
        int id = 0, side = 0;
        QChar letter = {}; // of the column: S text, N number, D date
        int target = 0; // among columns_
        int column = -1; // of the source; -1: the value below
        Variant value = {};
        bool isPaymentId = false;
    };

    bool IsVoucher() const { return occasion_.kind.letter == QLatin1StringView("D"); }

    // The entries' query needs no filling in. The others get their condition as text, while the
    // period and the quality premium go along as parameters whichever query runs.
    ResultSet ReadSource() const
    {
        QString sql = QString::fromUtf8(occasion_.kind.source);
        if (occasion_.kind.source == kPaymentRows) sql = sql.arg(occasion_.of.Table(), OrdersOf(occasion_.of));
        if (occasion_.kind.source == kBonusRows) sql = sql.arg(codes::kPremiumKinds.In("mdz_mdkodId"));
        return std::move(GetDB().Run(sql, {{"period", occasion_.of.period}, {"quality", codes::kQualityPremium}}).sets.at(0));
    }

    // Returns the position of the column and appends it if it is new. Case is ignored, so asking
    // twice is harmless, and the debit and credit items of one column share a position.
    int Place(const QString& column) // in a line
    {
        const auto found =
            std::ranges::find_if(columns_, [&](const QString& one) { return one.compare(column, Qt::CaseInsensitive) == 0; });
        if (found != columns_.end()) return int(found - columns_.begin());
        columns_.append(column);
        return int(columns_.size()) - 1;
    }

    void ReadMapping()
    {
        QueryRows row(QString::fromUtf8(occasion_.kind.mapping).replace("%1", occasion_.kind.letter));
        if (row.Count() == 0) throw Error(QStringLiteral("NEDEFINOVÁNO"));
        while (row.Next()) {
            const int side = row.Int("ifsStrana");
            // Such a row fills no column; AddVoucher() puts its text into S2 of the header line.
            if (IsVoucher() && side == kHeader) {
                voucherType_ = row.Text("ifsPMItem");
                continue;
            }
            const Item item{.id = row.Int("ifsId"), .side = side};
            if (!IsVoucher() || side != kBothSides) {
                AddItem(item, row);
                continue;
            }
            // One item for both sides becomes two, because each side reads its own source column:
            // vucUcet is taken from vucUcet1 and from vucUcet2.
            for (const int one : {kDebit, kCredit}) AddItem({.id = item.id, .side = one}, row);
        }
    }

    void AddItem(Item item, QueryRows& row)
    {
        const QString column = row.Text("ifsItem"), content = row.Text("ifsPMItem");
        // A column is a letter followed by a digit and has to exist in the table. This also keeps
        // the definition away from the fixed columns: in LINE_ID or PART_NO the second character
        // is no digit.
        if (column.size() < 2 || !column.at(1).isDigit() || table_.Find(column) < 0) throw MappingFault(item.id);
        item.letter = column.at(0).toUpper();
        if (!QStringLiteral("SND").contains(item.letter)) throw MappingFault(item.id);
        item.target = Place(column);
        switch (row.Int("ifsPMItemType")) {
        case kColumn:
            // The queries for vouchers end their column names with the side, which the definition
            // leaves out: vucPen on the credit side is read from vucPen2.
            item.column = source_.Find(IsVoucher() ? content + QString::number(item.side) : content);
            if (item.column < 0) throw MappingFault(item.id);
            break;
        // Converted once for all lines, whereas source columns are converted row by row in
        // AddFilled().
        case kConstant: item.value = Convert(item, content, true); break;
        case kSpecial: SetSpecial(item, content); break;
        default: throw MappingFault(item.id);
        }
        items_.push_back(item);
    }

    // A special value goes with one letter: Rok fits a column N3, but is a fault in S3. The values
    // are the same for the whole export and are stored at once, except for the payment id, which
    // differs by line and is just flagged here.
    void SetSpecial(Item& item, const QString& name) const
    {
        const auto is = [&](char letter, const char* special) {
            return item.letter == QLatin1Char(letter) && name.compare(QLatin1StringView(special), Qt::CaseInsensitive) == 0;
        };
        if (is('S', "Company"))
            item.value = occasion_.company;
        else if (is('S', "Payment_id"))
            item.isPaymentId = true;
        else if (is('S', "Payment_way"))
            item.value = occasion_.payment.way;
        else if (is('D', "Payment_date"))
            item.value = occasion_.payment.due;
        else if (is('N', "Rok"))
            item.value = occasion_.Year();
        else if (is('N', "Mes"))
            item.value = occasion_.Month();
        else
            throw MappingFault(item.id);
    }

    // A constant that is no date or number counts as 0, a value from the payroll is a fault.
    static Variant Convert(const Item& item, const Variant& value, bool isConstant)
    {
        // Blank text becomes null, which AddFilled() leaves out; other text keeps its spaces.
        if (item.letter == 'S') return value.ToText().trimmed().isEmpty() ? Variant() : Variant(value.ToText());
        // A missing number is sent as 0, a missing date stays null.
        if (value.IsNull()) return item.letter == 'N' ? Variant(0.0) : Variant();
        double number = 0;
        DateTime date;
        // Dates held as text are read in the Czech format, other values by their own conversion.
        const bool isRead = item.letter == 'N'       ? value.ReadDouble(number)
            : value.GetType() == Variant::Type::Text ? Formats::ForLanguage(kCzech).ReadDateTime(value.ToText(), date)
                                                     : value.ReadDateTime(date);
        if (!isRead && !isConstant) throw MappingFault(item.id);
        return item.letter == 'N' ? Variant(number) : Variant(date);
    }

    // A line is as wide as columns_ at this moment, so columns have to be placed beforehand. The
    // reference holds until the next call, as lines_ may move its elements when it grows.
    std::vector<Variant>& AddLine(const char* status)
    {
        std::vector<Variant>& line = lines_.emplace_back(columns_.size());
        line[0] = ++line_;
        line[1] = status;
        return line;
    }

    std::vector<Variant>& AddFilled(int side, int row, const char* status)
    {
        // Comes first, because PaymentId() is computed from the number of the line that was just
        // begun.
        std::vector<Variant>& line = AddLine(status);
        bool hasItems = false;
        for (const Item& item : items_) {
            if (item.side != side) continue;
            hasItems = true;
            const Variant value = item.isPaymentId ? Variant(PaymentId())
                : item.column >= 0                 ? Convert(item, source_.At(row, item.column), false)
                                                   : item.value;
            // Null doesn't overwrite, so of two items for one column the earlier serves as a
            // fallback for the later.
            if (!value.IsNull()) line[size_t(item.target)] = value;
        }
        // A definition that has nothing for this side stops the export rather than sending an
        // empty line.
        if (!hasItems) throw Error(QStringLiteral("NEDEFINOVÁNO"));
        // Progress counts source rows: the credit line belongs to a row already counted with its
        // debit line.
        if (side != kCredit) StepDetail();
        return line;
    }

    QString PaymentMinute() const { return 'P' + occasion_.begun.ToQDateTime().toString("yyyyMMdd-hh:mm-"); }

    void FindLastPayment() // of an export in the same minute
    {
        const auto id = std::ranges::find_if(items_, &Item::isPaymentId);
        if (id == items_.end()) return;
        const QString column = GetDB().QuoteName(columns_[id->target]), minute = PaymentMinute();
        lastPayment_ =
            int(GetDB()
                    .Value(QStringLiteral("SELECT MAX(CONVERT(int,SUBSTRING(%1,%2,9))) FROM ie_data_line_tab WHERE %1 LIKE @minute")
                               .arg(column)
                               .arg(minute.size() + 1),
                        {{"minute", minute + '%'}})
                    .ToInt());
    }

    // Longer numbers stay whole: equal ones would be one payment to the outside system.
    QString PaymentId() const { return PaymentMinute() + QString::number(lastPayment_ + line_).rightJustified(4, '0'); }

    void AddVoucher()
    {
        const Variant end = GetDB().Value(QStringLiteral("SELECT obdDatKon FROM cisObdobi WHERE obdId=%1").arg(occasion_.of.period));
        const std::pair<const char*, Variant> kHead[] = {{"PART_NO", 0}, {"N1", 0}, {"N2", occasion_.Year()}, {"N3", occasion_.Month()},
            {"S1", occasion_.company}, {"S2", voucherType_}, {"S5", "N"}, {"D1", end}};
        // All columns of the header are placed before its line is made; otherwise the line would
        // be too short for the indexes used below.
        for (const auto& [column, value] : kHead) Place(column);
        std::vector<Variant>& head = AddLine("READY");
        for (const auto& [column, value] : kHead) head[size_t(Place(column))] = value;
        // Kept as a number, because the reference to the header line is no longer valid once the
        // next line is added.
        const int master = line_;
        for (int row = 0; row < source_.Rows(); ++row)
            for (const int side : {kDebit, kCredit}) {
                std::vector<Variant>& line = AddFilled(side, row, "DETAIL");
                // Positions 2 and 3 are PART_NO and MASTER_ID; the header has 0 in the first and
                // nothing in the second.
                line[2] = 1;
                line[3] = master;
            }
    }

    // Has to stay the first member: ReadSource() already uses it while source_ is being
    // initialized. The occasion must live as long as this object.
    const Occasion& occasion_;
    int line_, lastPayment_ = 0;
    const ResultSet table_, source_;
    QStringList columns_; // of the lines, the fixed ones first
    std::vector<Item> items_;
    QString voucherType_;
    std::vector<std::vector<Variant>> lines_;
};

// Made again from what holds now: others may have changed it while the user was asked.
void WriteBatch(const Occasion& occasion, const InterfaceLines& shown, int earlierBatches)
{
    const int batch = NextIfsBatchId();
    // Lines may stand under the new number already; numbering then continues after them, and
    // starts at 1 if there are none.
    const int before =
        int(GetDB().Value(QStringLiteral("SELECT MAX(LINE_ID) FROM ie_data_line_tab WHERE EXECUTE_BATCH_ID=%1").arg(batch)).ToInt());
    const InterfaceLines lines(occasion, before);
    // The user agreed to a count and a sum, and to repeating an export or not. If one of them no
    // longer holds, this throws before anything is inserted.
    if (lines.Count() != shown.Count() || lines.Hellers() != shown.Hellers() || occasion.EarlierBatches() != earlierBatches)
        throw Error(QStringLiteral("Údaje mezitím změnil jiný uživatel.\r\n\r\nExport neproveden"));
    lines.Write(batch);
    AddIfsBatch(batch, occasion.description, lines.LastLine() + 1);
    if (occasion.kind.source != kPaymentRows) return;
    // Clearing vhpKOdeslani takes the orders out of the next export. The condition has to match
    // kPaymentRows, so that the orders marked here are those just written.
    GetDB().Run("UPDATE " + occasion.of.Table() + " SET vhpDtSplat=@due, vhpKOdeslani=0, vhpOdeslano=1, vhpDtOdeslani=@now WHERE "
            + OrdersOf(occasion.of) + " AND vhpTyp BETWEEN 10 AND 99 AND vhpKOdeslani=1",
        {{"due", occasion.payment.due}, {"now", occasion.begun}});
}

void Export(Occasion occasion)
{
    const int earlier = occasion.EarlierBatches();
    if (earlier > 0 && !ConfirmRisk(QStringLiteral("Export zvoleného období byl již proveden. Exportovat znovu?"))) return;
    if (occasion.kind.source == kPaymentRows) {
        const auto payment = askPayment ? askPayment() : std::nullopt;
        if (!payment) return;
        occasion.payment = *payment;
    }
    const QString caption = QString::fromUtf8(occasion.kind.caption);
    // The hourglass and the progress window last exactly as long as the step, so they are gone
    // when a question is shown.
    const auto work = [&](const auto& step) {
        const CursorGuard busy(CursorKind::Hourglass);
        const ProgressForm progress(caption);
        return step();
    };
    // Built for the question alone: the line numbers start from 0 lines before, and WriteBatch()
    // makes the final ones.
    const InterfaceLines lines = work([&] { return InterfaceLines(occasion, 0); });
    if (lines.Count() == 0) {
        FwMessageDlgDef(QStringLiteral("Žádný záznam k exportu"), DialogType::Information, mbOK, caption);
        return;
    }
    const QString unsent = occasion.kind.source == kPaymentRows ? DescribeUnsent(occasion.of, " AND vhpTyp BETWEEN 10 AND 99") : QString();
    const QString question = FillText("Export úspěšně dokončen.\r\n\r\nPřevedeno %d záznamů a %f Kč%s\r\n\r\nZapsat do databáze?",
        {lines.Count(), ToCrowns(lines.Hellers()), unsent});
    if (FwMessageDlgDef(question, DialogType::Confirmation, mbYesNo, caption) != DialogResult::Yes) return;
    work([&] {
        return GetDB().RunInTransaction([&] {
            WriteBatch(occasion, lines, earlier);
            return true;
        });
    });
}

}

// An error from any step ends up here, is shown and gives false. Cancelling, or having nothing to
// export, gives true.
bool ExportToIfs(const OrderSet& of, const QString& kind)
{
    try {
        const auto* const found =
            std::ranges::find_if(kExportKinds, [&](const ExportKind& one) { return kind == QLatin1StringView(one.letter); });
        if (found == std::end(kExportKinds)) throw Error(FillText("Chybný parametr \"%s\"", {kind}));
        Export({.kind = *found,
            .of = of,
            .company = GetIfsCompany(),
            .description = FillText("%s KORVAT-%d", {QString::fromUtf8(found->prefix), of.period})});
        return true;
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
}

void SetIfsPaymentDialog(std::function<std::optional<IfsPayment>()> ask) { askPayment = std::move(ask); }

// The ways from the latest batch that the outside system sent under PAYMENT_WAY, sorted, each once
// and without blanks. Older batches don't count.
QStringList IfsPaymentWays()
{
    QStringList ways;
    for (QueryRows row(
             "SELECT DISTINCT S2 FROM ie_data_line_tab WHERE UPPER(SCHEMA_ID)='PAYMENT_WAY' AND S2>'' AND EXECUTE_BATCH_ID=(SELECT "
             "MAX(EXECUTE_BATCH_ID) FROM ie_data_line_tab WHERE UPPER(SCHEMA_ID)='PAYMENT_WAY') ORDER BY S2");
         row.Next();)
        ways.append(row.Text("S2"));
    return ways;
}

// The definition decides which column holds the way, so its name is looked up first. It becomes
// part of the query, hence the check that the table has it; without a usable column the result is
// empty. Otherwise the last line of the newest payment batch answers.
QString LastIfsPaymentWay()
{
    const QString column =
        GetDB().Value("SELECT ifsItem FROM ifsParams WHERE ifsParamType='P' AND UPPER(ifsPMItem)='PAYMENT_WAY'").ToText();
    if (column.isEmpty() || GetDB().Run("SELECT TOP 0 * FROM ie_data_line_tab").sets.at(0).Find(column) < 0) return {};
    return GetDB()
        .Value("SELECT " + GetDB().QuoteName(column)
            + " FROM ie_data_line_tab WHERE SCHEMA_ID='PAYMENT_WITHOUT_INVOICE' ORDER BY EXECUTE_BATCH_ID DESC, LINE_ID DESC")
        .ToText();
}

// The latest COMPANY batch counts. A blank value is treated like a missing one, so no line goes
// out without a company.
QString GetIfsCompany()
{
    const QString company = GetDB()
                                .Value("SELECT S1 FROM ie_data_line_tab WHERE UPPER(SCHEMA_ID)='COMPANY' AND EXECUTE_BATCH_ID=(SELECT "
                                       "MAX(EXECUTE_BATCH_ID) FROM ie_data_line_tab WHERE UPPER(SCHEMA_ID)='COMPANY')")
                                .ToText()
                                .trimmed();
    if (company.isEmpty()) throw Error(QStringLiteral("Nenalezena konstanta \"Company\""));
    return company;
}

QString GetIfsSystemId()
{
    const QString id =
        GetDB().Value("SELECT ifsPMItem FROM ifsParams WHERE ifsParamType='S' AND UPPER(ifsItem)='SYSTEM_ID'").ToText().trimmed();
    return id.isEmpty() ? QStringLiteral("KORVAT") : id;
}

// An empty table gives 1. The number is merely read here and is taken once AddIfsBatch() has
// stored its row.
int NextIfsBatchId() { return int(GetDB().Value("SELECT ISNULL(MAX(EXECUTE_BATCH_ID),0)+1 FROM ie_execute_batch_tab").ToInt()); }

// The next line has to be one above the highest LINE_ID of the batch. The last parameter sets two
// opposite flags: without it, errors are fatal and nothing is committed by force.
void AddIfsBatch(int id, const QString& description, int nextLine, bool storesSingleLines)
{
    GetDB().Run("INSERT INTO ie_execute_batch_tab (EXECUTE_BATCH_ID, IS_IMPORT, CREATED_DATE, DESCRIPTION, ROWSTATE, NEXT_LINE_ID, "
                "ERROR_FATAL, FORCE_COMMIT, SYSTEM_ID, ROWVERSION, AUTOEXECUTE_TIME) VALUES (@id, 'TRUE', @now, @description, 'Ready', "
                "@nextLine, @fatal, @commit, @system, @now, @now)",
        {{"id", id}, {"now", DateTime::Now()}, {"description", description}, {"nextLine", nextLine}, {"system", GetIfsSystemId()},
            {"fatal", storesSingleLines ? "FALSE" : "TRUE"}, {"commit", storesSingleLines ? "TRUE" : "FALSE"}});
}
