/*
 * Turns staged rows into rows of the target table. Employees, centres, professions and periods are
 * read once, and then each row is matched against them, completed from the employment and checked.
 * A row that fails is told in the protocol and left out without stopping the others. Accepted rows
 * gather in memory and are written together at the end, by way of a temporary table. If that
 * writing fails, FindRefusedLine can repeat the matching and try the rows singly to find the line
 * that the database refuses.
 */
#include "imports/target_rows.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/date_pairs.h"
#include "core/query_rows.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include <map>

namespace codes = payroll::codes;

namespace {

const QString kRowLeftOut = QStringLiteral("Věta nebude importována.");
const QString kFromEmployment = QStringLiteral("Doplněno podle kmenového zařazení.");

struct Employee {
    Variant id; // kdoId or kdaId
    bool isArchived = false, hasNoContract = false, hasLeft = false;
    Variant centre, profession, order;
};

// The same profession may stand in the list with several numbers, one for each category;
// ProfessionOfCustomer moves between them.
struct Profession {
    int id = 0, number = 0;
    QString category; // its code
    int categoryNumber = 0;
    bool isPieceWork = false;
};

// Thrown to leave out the row in hand. Add catches it, so it does not get out of TargetRows.
struct Refused {
    QString reason;
};

// Add is called for each row first, then either Write, which stores them all, or FindRefused,
// which tries them one by one.
class TargetRows {
public:
    TargetRows(const ImportSchema& schema, ImportProtocol& protocol)
        : schema_(schema)
        , protocol_(protocol)
        , person_(schema.Find(schema.Type().person))
        , code_(schema.FindOwn("_mdkodId"))
        , centre_(schema.FindOwn("_hsId"))
        , profession_(schema.FindOwn("_saaId"))
        , order_(schema.FindOwn("Zakazka"))
        , period_(schema.FindOwn("_obdId"))
    {
        // Employees are needed by all kinds of data, the other lists only where the schema has the
        // field.
        ReadEmployees();
        if (centre_ >= 0) ReadCentres();
        if (profession_ >= 0) ReadProfessions();
        if (period_ >= 0) ReadPeriods();
    }

    // Matches one row and keeps it if nothing refuses it. Messages are told for accepted rows too:
    // a centre filled in from the employment gives a warning, while a refusal adds its reason as
    // the last message.
    void Add(const ImportRow& from)
    {
        if (code_ >= 0 && from.Get(code_).ToInt() < 0) return; // told with its code
        messages_.clear();
        ImportRow into{.schema = schema_, .line = from.line};
        try {
            const WageCodeInputs& code = MatchAndFillCommon(from, into);
            if (const QString reason = schema_.Type().write(from, code, into); !reason.isEmpty()) throw Refused{reason};
            RequireDatesInOrder(into);
            // From here on no Refused can be thrown, so cells_ has no half-finished rows. Each row
            // is its place, counted from 1, and then its fields in the order of the schema; lines_
            // grows along with it.
            cells_.emplace_back(++written_);
            std::ranges::move(into.cells, std::back_inserter(cells_));
            lines_.push_back(from.line);
        } catch (const Refused& refused) {
            messages_.append(refused.reason + ' ' + kRowLeftOut);
        }
        for (const QString& message : messages_)
            protocol_.AddOfRow(from.line,
                FillText("%s %d: %s",
                    {QString(schema_.numbers == EmployeeNumber::OfEmployment ? "PP" : "OČ"), int(from.Get(person_).ToInt()), message}));
    }

    int Write(int batch) const
    {
        if (written_ == 0) return 0;
        Store(batch, cells_);
        return written_;
    }

    // Needs a transaction around it that is not kept, as each row that the database accepts is
    // really inserted. Earlier rows stay in the table during the search, so a row that clashes
    // with one of them is found too.
    int FindRefused() const // its line; 0: none is
    {
        // One more than the fields, because of the place. With 8 fields and 3 rows, cells_ has 27
        // values and the width is 9.
        const size_t width = lines_.empty() ? 0 : cells_.size() / lines_.size();
        for (size_t row = 0; row < lines_.size(); ++row) {
            const auto first = cells_.begin() + ptrdiff_t(row * width);
            try {
                Store(0, {first, first + ptrdiff_t(width)});
            } catch (const DatabaseError&) {
                return lines_[row];
            }
        }
        return 0;
    }

private:
    // By way of a table of its own: a trigger may keep a log of the target.
    void Store(int batch, const std::vector<Variant>& cells) const
    {
        const TTypDat& type = schema_.Type();
        QStringList columns;
        for (const ImportField& field : schema_.fields) columns.append(field.name);
        const QString table = QString::fromLatin1(type.table), names = columns.join(", ");
        // WHERE 1=0 copies the columns and their types without any rows. The DROP in front removes
        // a table that a failed attempt on the same connection left behind.
        GetDB().Run(
            QStringLiteral("DROP TABLE IF EXISTS #imported SELECT 0 AS place, %1 INTO #imported FROM %2 WHERE 1=0").arg(names, table));
        GetDB().InsertRows("#imported", QStringList("place") + columns, cells);
        // ORDER BY place hands out identity values in the order of the source. stamps and
        // stampedWith follow directly after the batch, so when they are not empty each has to
        // start with its own comma, and they must name equally many columns and values.
        GetDB().Run(QStringLiteral("INSERT INTO %1 (%2, %3%4) SELECT %2, @batch%5 FROM #imported ORDER BY place DROP TABLE #imported")
                        .arg(table, names, QString(type.batch), QString(type.stamps), QString(type.stampedWith)),
            {{"batch", batch}, {"user", GetApp().GetUserLogin()}});
    }

    // By the rule of rows that are typed.
    static void RequireDatesInOrder(const ImportRow& row)
    {
        MemTable dates;
        std::vector<FieldDef> columns;
        for (const ImportField& field : row.schema.fields)
            if (field.type == 'D' && !row.Get(field.name.toLatin1().constData()).IsNull())
                columns.push_back({field.name, FieldType::DateTime});
        if (columns.size() < 2) return;
        dates.Define(columns);
        dates.Open();
        dates.Append();
        for (const FieldDef& column : columns) dates.SetValue(column.name, row.Get(column.name.toLatin1().constData()));
        if (const ReversedDates reversed = FindReversedDates(dates)) throw Refused{reversed.text};
    }

    // Reads all employees the user may see, under the number that the file uses. There are two
    // queries: persons by personal number come from kdOsoba alone, with NULL for what only an
    // employment has; all else goes through employments. By personal number only the primary
    // employment counts, by employment number each does. Someone the user may not see is later
    // refused as not found.
    void ReadEmployees()
    {
        const bool ofPersons = schema_.Type().isOfPersons, byPerson = schema_.numbers == EmployeeNumber::OfPerson;
        const QString visible = ofPersons ? VisiblePersonsCondition() : VisibleEmploymentsCondition();
        const QString sql = ofPersons && byPerson
            ? "SELECT kdoOsCis AS Cislo, kdoId AS Id, kdoArchiv AS Archiv, CONVERT(bit,0) AS kdaBezPPV, NULL AS kdaDatKonPV, NULL AS "
              "kdaHs_hsId, "
              "NULL AS kda_saaId, NULL AS kdaZakazka FROM kdOsoba WHERE 1=1"
                + visible + " ORDER BY kdoArchiv, kdoId"
            : QStringLiteral("SELECT %1 AS Cislo, %2 AS Id, kdaArchiv AS Archiv, kdaBezPPV, kdaDatKonPV, kdaHs_hsId, kda_saaId, kdaZakazka "
                             "FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId WHERE %3%4 ORDER BY kdaArchiv, kdaId")
                  .arg(byPerson ? "kdoOsCis" : "kdaCisPrac", ofPersons ? "kdoId" : "kdaId", byPerson ? "kdaPrimarniPP=1" : "1=1", visible);
        const QDate month = ShdGlob().CurrentPeriod().from;
        for (QueryRows row(sql); row.Next();) {
            // An employment that ends within the current period still counts. With a period from 1
            // March, an end on the last day of February means that the person has left, an end on
            // 1 March does not.
            const QDate end = row["kdaDatKonPV"].ToDate();
            if (row["Cislo"].IsNull()) continue;
            // try_emplace keeps the first row of a number, and the queries put archived ones last,
            // so a current record wins over an archived one.
            employees_.try_emplace(row.Int("Cislo"),
                Employee{row["Id"], row.Bool("Archiv"), row.Bool("kdaBezPPV"), end.isValid() && end < month, row["kdaHs_hsId"],
                    row["kda_saaId"], row["kdaZakazka"]});
        }
    }

    void ReadCentres()
    {
        // The order decides here as well: of centres with the same number the first is kept, that
        // is the one ranked higher by acfPlati4Obdobi for the current period, then the one with
        // the lowest id. Numbers are compared as text, so "010" and "10" differ.
        QueryRows row("SELECT hsId, hsCislo FROM cisStred ORDER BY dbo.acfPlati4Obdobi(hsDatumOd, hsDatumDo, @now) DESC, hsId",
            {{"now", ShdGlob().CurrentPeriod().obdId}});
        while (row.Next()) centres_.try_emplace(row.Text("hsCislo"), row.Int("hsId"));
    }

    void ReadProfessions()
    {
        // The division is between whole numbers: a code of 32 gives 3. Results 1 and 3 mark piece
        // work, that is codes 10 to 19 and 30 to 39.
        QueryRows row("SELECT saaId, saaProfCis, K.cisKod AS KategKod, K.cisNumKod AS KategNum, Z.cisNumKod/10 AS Odmena FROM saaProfese "
                      "LEFT JOIN cisCisel K ON K.cisId=saaKateg_cisId LEFT JOIN cisCisel Z ON Z.cisId=saaZv_cisId ORDER BY saaId");
        while (row.Next())
            professions_.push_back({row.Int("saaId"), row.Int("saaProfCis"), row.Text("KategKod"), row.Int("KategNum"),
                row.Int("Odmena") == 1 || row.Int("Odmena") == 3});
    }

    void ReadPeriods()
    {
        for (QueryRows row("SELECT obdId FROM cisObdobi WHERE obdStav>0 OR obdAktualni=1"); row.Next();) periods_.append(row.Int("obdId"));
    }

    // Fills the fields that kinds of data share; the type's own write adds the rest. The employee
    // comes first, because its centre, profession and order stand in for those missing in the row.
    // The reference returned stays valid while inputs_ grows, as a std::map does not move its
    // entries.
    const WageCodeInputs& MatchAndFillCommon(const ImportRow& from, ImportRow& into)
    {
        const Employee& employee = FindEmployee(from);
        into.Set(person_, employee.id);
        const WageCodeInputs& code = InputsOf(int(from.Get(code_).ToInt()));
        into.Set(code_, from.Get(code_));
        if (period_ >= 0) TakePeriod(from, into);
        if (centre_ >= 0) TakeCentre(from, employee, into);
        // Data without a wage code is piece work and takes profession and order wherever the
        // schema has them. Otherwise the wage code decides, and a field it does not use is left
        // unset, even if the file has a value.
        const bool isPieceWork = code_ < 0;
        if (profession_ >= 0 && (isPieceWork || code.byProfession)) TakeProfession(from, employee, code.code, into);
        if (order_ >= 0 && (isPieceWork || code.byOrder)) TakeOrder(from, employee, into);
        return code;
    }

    // Persons are refused only when unknown or archived. The contract and its end matter just for
    // data that belongs to an employment.
    const Employee& FindEmployee(const ImportRow& from) const
    {
        const auto found = employees_.find(int(from.Get(person_).ToInt()));
        if (found == employees_.end())
            throw Refused{schema_.numbers == EmployeeNumber::OfEmployment ? QStringLiteral("Nenalezeno v pracovních poměrech.")
                                                                          : QStringLiteral("Nenalezeno v osobních datech")};
        const Employee& employee = found->second;
        if (employee.isArchived) throw Refused{QStringLiteral("Uloženo v archivu.")};
        if (schema_.Type().isOfPersons) return employee;
        if (employee.hasNoContract) throw Refused{QStringLiteral("Bez pracovního poměru.")};
        if (employee.hasLeft) throw Refused{QStringLiteral("Ukončený pracovní poměr")};
        return employee;
    }

    // Each code is looked up once and kept, also when it is unknown, so further rows with it are
    // refused without another query. Data without a code gets an empty entry and no refusal.
    const WageCodeInputs& InputsOf(int mdkodId)
    {
        const auto [known, isNew] = inputs_.try_emplace(mdkodId);
        if (isNew && code_ >= 0) known->second = InputsOfWageCode(mdkodId);
        if (code_ >= 0 && !known->second.IsKnown()) throw Refused{FillText("Nenalezen kód %d. !!! Systémová chyba !!!", {mdkodId})};
        return known->second;
    }

    void TakePeriod(const ImportRow& from, ImportRow& into) const
    {
        // A period set for the whole import takes precedence over the one in the row, but either
        // must be among those that can be imported.
        const Variant period = schema_.period > 0 ? Variant(schema_.period) : from.Get(period_);
        if (!periods_.contains(int(period.ToInt()))) throw Refused{FillText("Období \"%s\" nebylo nalezeno v seznamu.", {period.ToText()})};
        into.Set(period_, period);
    }

    // A centre that is missing or unknown does not refuse the row: the employment's centre is used
    // and a message tells so. If the file has no centres at all, that happens silently.
    void TakeCentre(const ImportRow& from, const Employee& employee, ImportRow& into)
    {
        QString message;
        if (schema_.Imports(centre_)) {
            const QString number = from.Get(centre_).ToText();
            const auto found = centres_.find(number);
            if (number.isEmpty())
                message = QStringLiteral("Středisko není uvedeno.");
            else if (found == centres_.end())
                message = FillText("Středisko \"%s\" nebylo nalezeno v seznamu.", {number});
            else
                return into.Set(centre_, found->second);
        }
        into.Set(centre_, employee.centre);
        if (!message.isEmpty()) messages_.append(message + kFromEmployment);
    }

    // Chooses between three sources: the row's profession if the file has them, else for data type
    // 1 the customer's rules, and the employment's own wherever these give nothing. Only the
    // customer's rules can refuse the row; an unknown number in the file just gives a message.
    void TakeProfession(const ImportRow& from, const Employee& employee, int code, ImportRow& into)
    {
        QString message;
        const Profession* taken = nullptr;
        if (schema_.Imports(profession_)) {
            const Variant number = from.Get(profession_);
            taken = number.IsNull() ? nullptr : FindProfession(int(number.ToInt()));
            if (number.IsNull())
                message = QStringLiteral("Profese není uvedena.");
            else if (!taken)
                message = NoSuchProfession(int(number.ToInt()));
        } else if (schema_.dataType == 1)
            taken = ProfessionOfCustomer(employee, code, message);
        into.Set(profession_, taken ? Variant(taken->id) : employee.profession);
        if (!message.isEmpty()) messages_.append(message + ' ' + kFromEmployment);
        // For piece work the profession finally taken, from whatever source, is checked once more.
        // One that is not paid as piece work gives a warning and the row stays.
        if (code_ >= 0) return;
        const auto own = std::ranges::find(professions_, int(into.Get(profession_).ToInt()), &Profession::id);
        if (own != professions_.end() && !own->isPieceWork) messages_.append(FillText("Profese %d není úkolová", {own->number}));
    }

    // There is no list of orders, so a filled order is taken as it stands. The employment's order
    // replaces an empty one, with a message only if the file should have had it.
    void TakeOrder(const ImportRow& from, const Employee& employee, ImportRow& into)
    {
        if (schema_.Imports(order_) && !from.Get(order_).IsEmpty()) return into.Set(order_, from.Get(order_));
        into.Set(order_, employee.order);
        if (schema_.Imports(order_)) messages_.append(QStringLiteral("Zakázka není uvedena.") + kFromEmployment);
    }

    static QString NoSuchProfession(int number) { return FillText("Profese \"%d\" nebyla nalezena v seznamu.", {number}); }

    // Points into professions_, which must therefore not change after the constructor. Of equal
    // numbers the one with the lowest id is found.
    const Profession* FindProfession(int number) const
    {
        const auto found = std::ranges::find(professions_, number, &Profession::number);
        return found == professions_.end() ? nullptr : &*found;
    }

    // Professions stand in the list once for each category, with numbers that differ by a step.
    const Profession* ProfessionOfCustomer(const Employee& employee, int code, QString& message) const
    {
        constexpr int kStep = 10000;
        const payroll::CustomerRules& customer = ShdGlob().Customer();
        const bool isOverhead = code == codes::kOverheadWage, isOfOthers = code == codes::kHourlyWageOfOthers;
        if (customer.importsClockedHours && (isOverhead || isOfOthers)) {
            // Fixed numbers, whatever the employee's own profession: 10000 for overhead, 20000 for
            // the other code. If the list lacks it, the row is still imported with the
            // employment's profession.
            const int number = isOverhead ? kStep : 2 * kStep;
            const Profession* profession = FindProfession(number);
            if (!profession) message = NoSuchProfession(number);
            return profession;
        }
        constexpr int kThirdPremium = codes::kPremiumPercent + 3;
        const bool isOfFirst = isOverhead || code == codes::kOverheadWage2 || code == kThirdPremium;
        const bool isOfSecond = isOfOthers || code == codes::kPremiumPercent;
        if (!customer.importsByCategory || !(isOfFirst || isOfSecond)) return nullptr;
        const auto own = std::ranges::find(professions_, int(employee.profession.ToInt()), &Profession::id);
        if (own == professions_.end()) throw Refused{QStringLiteral("Není zadána kmenová profese.")};
        // The step below is defined only between categories 1 and 2, so others cannot be
        // converted.
        if (own->categoryNumber != 1 && own->categoryNumber != 2)
            throw Refused{FillText("Ke kódu %d nelze přiřadit profesi kategorie \"%s\".", {code, own->category})};
        const int wanted = isOfFirst ? 1 : 2;
        // Profession 123 of category 1 with 2 wanted gives 123 + (2 - 1) * 10000 = 10123; from
        // 10123 of category 2 back to 1 it gives 123. If the category is already right, the number
        // stays. A number missing from the list refuses the row here, unlike with clocked hours.
        const int number = own->number + (wanted - own->categoryNumber) * kStep;
        const Profession* profession = FindProfession(number);
        if (!profession) throw Refused{NoSuchProfession(number)};
        return profession;
    }

    // Both are references, so the schema and the protocol must outlive this object.
    const ImportSchema& schema_;
    ImportProtocol& protocol_;
    const int person_, code_, centre_, profession_, order_, period_; // places of fields; -1: this kind of data has none such
    std::map<int, Employee> employees_; // by their numbers
    std::map<QString, int> centres_;
    std::vector<Profession> professions_;
    QList<int> periods_; // that can be imported
    std::map<int, WageCodeInputs> inputs_;
    // The Take methods add to it while a row is matched; Add clears it before each row and passes
    // it on afterwards.
    QStringList messages_; // of the row in hand
    std::vector<Variant> cells_;
    std::vector<int> lines_; // of the source, for each row of cells
    int written_ = 0;
};

}

// Nothing reaches the target table until all rows are matched. step may be empty; it is called
// after each row, refused ones included, so it ends at the full count. The result counts only the
// rows written.
int WriteTargetTable(const ImportSchema& schema, int batch, const StagedRows& staged, ImportProtocol& protocol,
    const std::function<void(int row, int rows)>& step)
{
    TargetRows target(schema, protocol);
    int done = 0;
    for (const ImportRow& row : staged.rows) {
        target.Add(row);
        if (step) step(++done, int(staged.rows.size()));
    }
    return target.Write(batch);
}

// Matches everything again with a protocol nobody reads, so messages are not told twice. Zero
// means that no single row was refused or that the search itself failed.
int FindRefusedLine(const ImportSchema& schema, const StagedRows& staged)
{
    int line = 0;
    try {
        ImportProtocol unread;
        TargetRows target(schema, unread);
        for (const ImportRow& row : staged.rows) target.Add(row);
        GetDB().RunInTransaction([&] {
            line = target.FindRefused();
            // The rows were inserted only as a trial with batch 0, and false asks for them not to
            // be kept.
            return false;
        });
    } catch (const Error&) { // the reason is told all the same
    }
    return line;
}
