/*
 * Defines the line-by-line imports: for each, a default layout and a function that turns the
 * layout, perhaps edited, into a LineImport. Preparing checks the layout once, finds the column
 * numbers and builds the SQL, so a faulty layout throws Error before any line is written. The
 * write callbacks capture all this by value, because they are called after the preparing function
 * has returned. For each line they return true when it was written, false when there was nothing
 * to write, and throw LineRefused when the line cannot be matched. The table at the end ties
 * names, layouts and functions together.
 */
#include "imports/structured_imports.h"
#include "base/sql_literals.h"
#include "base/texts.h"
#include "core/db.h"
#include "payroll/registers/shared_data.h"
#include "personnel/imported_lines.h"

namespace {

using Layout = std::vector<TStruDef>;

// The asterisk is part of the name that is compared. A row called "kdaCisPrac" without it would
// count as an ordinary value column.
constexpr char kEmploymentNumber[] = "*kdaCisPrac", kPeriod[] = "*vkp_obdId";

bool Is(const TStruDef& row, const char* name) { return row.name.compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0; }

struct ValueColumn {
    QString name, parameter; // in SQL: one number may fill several columns
    int number;
};

struct Columns { // numbers of those that the file has
    int employee = 0, period = 0;
    std::vector<ValueColumn> values;
};

// Sorts the rows of a layout into the employee's number, the period and the values to write. Rows
// without a positive column number are left out, including those whose text is not a number. If
// the employment number stands there twice, the last one counts; of several periods the first one
// does, and the others are ignored. Only the missing employee is an error here; callers that need
// a period or values check these themselves.
Columns ReadColumns(const Layout& layout)
{
    Columns columns;
    for (const TStruDef& row : layout) {
        const int column = row.value.trimmed().toInt();
        if (column <= 0) continue;
        if (Is(row, kEmploymentNumber))
            columns.employee = column;
        else if (!Is(row, kPeriod))
            columns.values.push_back({GetDB().QuoteName(row.name), QStringLiteral("@v%1").arg(columns.values.size()), column});
        else if (columns.period == 0)
            columns.period = column;
    }
    if (columns.employee == 0) throw Error(QStringLiteral("Není uvedena povinná položka (*)"));
    return columns;
}

// Binds the cells of one line to the parameters that ReadColumns named. An empty cell may give a
// null value, which ImportVacation and ImportAverageBases treat differently.
std::vector<SqlParameter> ReadValues(const Columns& columns, const LineFields& fields)
{
    std::vector<SqlParameter> values;
    // Run takes names without the "@" that the statement has: "@v0" is bound as "v0".
    for (const ValueColumn& column : columns.values) values.push_back({column.parameter.mid(1), fields.Number(column.number)});
    return values;
}

// Cells of layouts with names of their own

QString CellOf(const Layout& layout, const char* name)
{
    // The name must match exactly, including its case, unlike in Is(). A row that is missing and
    // one with an empty value look the same to the caller.
    const auto row = std::ranges::find(layout, QString::fromUtf8(name), &TStruDef::name);
    return row == layout.end() ? QString() : row->value.trimmed();
}

// For rows whose value must be a column of the file: a missing row, an empty value, text, zero and
// negative numbers all end in the same error.
int ColumnOf(const Layout& layout, const char* name)
{
    const int column = CellOf(layout, name).toInt();
    if (column <= 0) throw Error(FillText("Není uveden sloupec \"%s\"", {QString::fromUtf8(name)}));
    return column;
}

// For rows whose value is itself a setting, not the number of a column. RequireValue reads the
// text as a date, and an empty date is an error here.
Variant DateOf(const Layout& layout, const char* name)
{
    const Variant date = RequireValue('D', CellOf(layout, name));
    if (date.IsNull()) throw Error(FillText("Není uvedeno datum \"%s\"", {QString::fromUtf8(name)}));
    return date;
}

// Vacation entitlements

Layout VacationLayout()
{
    return {{kEmploymentNumber, "1"}, {"kdaDovNezkr", "2"}, {"kdaDovNarok", "3"}, {"kdaDovMin", "4"}, {"kdaDovBez", "5"},
        {"kdaDovDodat", "6"}, {"kdaDovDalsi", "7"}, {"kdaRekVolnoDalsi", "8"}};
}

// Updates the vacation columns of an employment that must already exist. The statement is built
// once from the layout: with two value columns its SET part reads "kdaDovNezkr=@v0,
// kdaDovNarok=@v1", with the names quoted. Columns that the layout gives no number are not named
// in it and so keep their values.
LineImport ImportVacation(const Layout& layout, const QString&)
{
    const Columns columns = ReadColumns(layout);
    QStringList changes;
    for (const ValueColumn& column : columns.values) changes.append(column.name + '=' + column.parameter);
    const QString statement = "UPDATE kdaPracPom SET " + changes.join(", ") + " WHERE kdaCisPrac=@number";
    const auto write = [columns, statement](const LineFields& fields, ImportProtocol&) {
        // Without value columns the SET part is empty and the statement would not be valid SQL, so
        // it must not be run.
        if (columns.values.empty()) return false;
        std::vector<SqlParameter> values = ReadValues(columns, fields);
        // An empty number is refused before the update, as it would otherwise overwrite the
        // entitlement with NULL.
        for (const SqlParameter& value : values)
            if (value.value.IsNull()) throw Error(FillText("Value '%s' is not a valid number.", {QString()}));
        values.push_back({"number", fields.Number(columns.employee)});
        // The count is of rows that were matched, even if their values stay as they were, so zero
        // means that no employment has this number.
        if (GetDB().Run(statement, values).affected == 0)
            throw LineRefused{FillText("Nenalezeno kdaCisPrac = \"%s\"", {fields.Text(columns.employee)})};
        return true;
    };
    return {.write = write, .offersLog = LineImport::When::Always, .logPrefix = QStringLiteral("PrevodDovolena_")};
}

// Income bases for averages: a line replaces the employment's month

Layout AverageBasesLayout()
{
    return {{kEmploymentNumber, "1"}, {kPeriod, "2"}, {"vkpKlNe", "3"}, {"vkpPenSoz", "4"}, {"vkpKdVylouc", "5"}, {"vkpKdProPrum", "6"},
        {"vkpPdOdprac", "7"}, {"vkpPdPlacNahr", "8"}};
}

// Writes one month of one employment for each line. boundTo decides what the employee column
// means: with "kda" it is kdaId, with any other text it is the personal number, which leads to the
// primary employment. An empty boundTo is an error, because the numbers could then not be told
// apart.
LineImport ImportAverageBases(const Layout& layout, const QString& boundTo)
{
    if (boundTo.isEmpty()) throw Error(QStringLiteral("Není uvedena vazba"));
    const Columns columns = ReadColumns(layout);
    if (columns.period == 0) throw Error(QStringLiteral("Není uvedena povinná položka (*)"));
    // The INSERT below puts a comma before the value columns, so at least one is needed for it to
    // be valid.
    if (columns.values.empty()) throw Error(QStringLiteral("Žádná položka i importu"));
    QStringList names, values;
    for (const ValueColumn& column : columns.values) {
        names.append(column.name);
        // An empty cell is stored as 0 here, while ImportVacation refuses it.
        values.append(QStringLiteral("ISNULL(%1,0)").arg(column.parameter));
    }
    const bool isBoundToId = boundTo == "kda"; // whatever the layout calls the column
    const QString find = isBoundToId
        ? "SELECT kdaId FROM kdaPracPom WHERE kdaId=@number"
        : "SELECT kdaId FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId WHERE kdaPrimarniPP=1 AND kdoOsCis=@number";
    // Deleting first makes a repeated import replace the month instead of doubling it. The whole
    // row is replaced, so columns that the layout leaves out do not keep their former values. If
    // the file has the same employment and month twice, the later line stays.
    const QString replace = QStringLiteral("DELETE FROM vkpPodklPrum WHERE vkp_kdaId=@employment AND vkp_obdId=@period INSERT INTO "
                                           "vkpPodklPrum (vkp_kdaId, vkp_obdId, %1) VALUES (@employment, @period, %2)")
                                .arg(names.join(", "), values.join(", "));
    const auto write = [columns, isBoundToId, find, replace](const LineFields& fields, ImportProtocol& protocol) {
        const Variant employment = GetDB().Value(find, {{"number", fields.Number(columns.employee)}});
        if (employment.IsNull()) throw LineRefused{FillText("Nenalezeno \"%s\"", {fields.Text(columns.employee)})};
        // This only warns: the id exists, but the employment's own number differs from it, so the
        // file may hold numbers of another kind. The line is written all the same.
        if (isBoundToId)
            if (const Variant number = GetDB().Value("SELECT kdaCisPrac FROM kdaPracPom WHERE kdaId=@id", {{"id", employment}});
                number != employment)
                protocol.AddOfRow(
                    fields.Line(), FillText("kdaId %s má pracovní poměr s číslem PPV %s !!!", {employment.ToText(), number.ToText()}));
        const Variant period = fields.Whole(columns.period);
        // Checked before the DELETE and INSERT run, as both need the period.
        if (period.IsNull()) throw LineRefused{QStringLiteral("Není uvedeno období.")};
        std::vector<SqlParameter> values = ReadValues(columns, fields);
        values.insert(values.end(), {{"employment", employment}, {"period", period}});
        GetDB().Run(replace, values);
        return true;
    };
    return {.write = write, .offersLog = LineImport::When::Always, .logPrefix = QStringLiteral("PrevodVKP_")};
}

// A new structure of cost centres

constexpr char kOldNumber[] = "staré", kNewNumber[] = "nové", kCentreName[] = "název";
// The values of these rows are dates, read by DateOf, and not columns of the file.
constexpr char kOldFrom[] = "Stará střediska platí od", kOldTo[] = "Stará střediska platí do", kNewFrom[] = "Nová střediska platí od",
               kNewTo[] = "Nová střediska platí do";

Layout CostCentresLayout()
{
    return {{kOldNumber, "1"}, {kNewNumber, "2"}, {kCentreName, "3"}, {kOldFrom, "01.01.2019"}, {kOldTo, "31.12.2019"},
        {kNewFrom, "01.01.2020"}, {kNewTo, "01.01.2100"}};
}

struct NewCentres {
    int oldNumber, number, name; // columns
    Variant oldFrom, oldTo, from, to;
};

bool WriteCostCentre(const NewCentres& centres, const LineFields& fields)
{
    constexpr int kCentreEntity = 3352, kNameLength = 30;
    const QString number = fields.Text(centres.number), name = fields.Text(centres.name);
    if (number.isEmpty()) throw LineRefused{QStringLiteral("Číslo střediska musí být vyplněno !")};
    // Must come before the check below, which returns early: the later step over employments finds
    // the new centre through hsU, also for centres that were merged.
    GetDB().Run("UPDATE cisStred SET hsU=@new WHERE hsCislo=@old", {{"new", number}, {"old", fields.Text(centres.oldNumber)}});
    // Looks at the number alone, whatever the dates of the centre that has it.
    if (GetDB().Exists("cisStred WHERE hsCislo=@new", {{"new", number}})) return false;
    // Both rows get the same new id, so the centre and its entity item belong together. hsNazev
    // gets the name cut to 30 characters, eitName the full one.
    GetDB().Run(
        "INSERT INTO cisStred (hsEntityId, hsCislo, hsCisStred, hsNazev, hsDatumOd, hsDatumDo) VALUES (@id, @number, @value, @short, "
        "@from, @to) INSERT INTO EntityItem (eit_entId, eitId, eitCode, eitName, eitFrom, eitTo) VALUES (@entity, @id, @number, "
        "@name, @from, @to)",
        {{"id", CreateGuidID()}, {"number", number}, {"value", fields.Whole(centres.number)}, {"short", name.left(kNameLength)},
            {"name", name}, {"from", centres.from}, {"to", centres.to}, {"entity", kCentreEntity}});
    return true;
}

// Moves employments from old centres to new ones, if the user agrees. It depends on what ran
// before: the old centres must end on oldTo and have the new number in hsU. For example, an
// employment in centre 101 that ended on 31.12.2019 with hsU 500 goes to the centre 500 that
// starts on 01.01.2020.
void RepointEmployments(const NewCentres& centres)
{
    if (FwMessageDlg(QStringLiteral("Opravit KDA?"), DialogType::Confirmation, mbYesNo) != DialogResult::Yes) return;
    GetDB().RunInTransaction([&] {
        // MIN picks one centre if several have the same number and start. Where there is no match
        // the inner join leaves the employment as it is.
        GetDB().Run(
            "UPDATE K SET kdaHs_hsId=N.hsId FROM kdaPracPom K INNER JOIN cisStred O ON O.hsId=kdaHs_hsId AND O.hsDatumDo=@oldTo INNER "
            "JOIN cisStred N ON N.hsId=(SELECT MIN(F.hsId) FROM cisStred F WHERE F.hsCislo=O.hsU AND F.hsDatumOd=@newFrom)",
            {{"oldTo", centres.oldTo}, {"newFrom", centres.from}});
        return true;
    });
}

LineImport ImportCostCentres(const Layout& layout, const QString&)
{
    // All columns and dates are read here, so an incomplete layout throws before closeOld changes
    // a centre.
    const NewCentres centres{.oldNumber = ColumnOf(layout, kOldNumber),
        .number = ColumnOf(layout, kNewNumber),
        .name = ColumnOf(layout, kCentreName),
        .oldFrom = DateOf(layout, kOldFrom),
        .oldTo = DateOf(layout, kOldTo),
        .from = DateOf(layout, kNewFrom),
        .to = DateOf(layout, kNewTo)};
    const auto closeOld = [centres] {
        // Only centres that began exactly on the given day are closed; the others keep their end
        // and so are normally not found by RepointEmployments.
        GetDB().Run("UPDATE cisStred SET hsDatumDo=@to WHERE hsDatumOd=@from", {{"from", centres.oldFrom}, {"to", centres.oldTo}});
    };
    const auto finish = [centres] {
        // The list of cost centres is refreshed before the question, so it holds the new ones
        // whatever the answer is.
        ShdGlob().Lists().Refresh("costCentres");
        RepointEmployments(centres);
    };
    return {.write = [centres](const LineFields& fields, ImportProtocol&) { return WriteCostCentre(centres, fields); },
        .begin = closeOld,
        .done = finish};
}

// E-mail addresses for payslips

Layout EmailsLayout() { return {{"*kdoOsCis", "1"}, {"kdoVPEmail", "2"}}; }

// Reads the layout by position, not by names: the first row is the personal number, the second the
// address, and further rows are ignored.
LineImport ImportEmails(const Layout& layout, const QString&)
{
    // -1 stays where the row is missing or its value is not a number, and is refused below.
    int columns[] = {-1, -1};
    for (size_t i = 0; i < std::min(layout.size(), std::size(columns)); ++i) {
        bool isNumber = false;
        const int column = layout[i].value.trimmed().toInt(&isNumber);
        if (isNumber) columns[i] = column;
    }
    const auto [number, address] = columns;
    if (number < 0 || address < 0) throw Error(FillText("Chybně uvedené pořadí: \"%d\",\"%d\"", {number, address}));
    return {.write = [number, address](const LineFields& fields, ImportProtocol&) {
        // An empty address leaves both the stored address and the sending flag alone, and a filled
        // one sets the flag to 1. The UPDATE runs in either case, so its count also shows whether
        // the person exists, and a line with an empty address still counts as written.
        const qint64 found = GetDB()
                                 .Run("UPDATE kdOsoba SET kdoVPEmail=CASE @address WHEN '' THEN kdoVPEmail ELSE @address END, "
                                      "kdoVPSend=CASE @address WHEN '' THEN kdoVPSend ELSE 1 END WHERE kdoOsCis=@number",
                                     {{"address", fields.Text(address)}, {"number", fields.Number(number)}})
                                 .affected;
        if (found == 0) throw LineRefused{FillText("Nenalezeno osobní číslo \"%s\"", {fields.Text(number)})};
        return true;
    }};
}

// Personal documents

constexpr char kPerson[] = "osobní číslo", kDocument[] = "číslo dokladu", kDefault[] = "výchozí";
constexpr char kDocumentKind[] = "druh dokladu", kDocumentTo[] = "platí do";

Layout OwnDocumentsLayout()
{
    return {{kPerson, "1"}, {kDocument, "4"}, {kDefault, "5"}, {kDocumentKind, "PK1"}, {kDocumentTo, "30.06.2026"}};
}

// The kind of document and its end date are settings that hold for the whole file, so the kind is
// looked up once and an unknown code stops the import before its first line.
LineImport ImportOwnDocuments(const Layout& layout, const QString&)
{
    const QString code = CellOf(layout, kDocumentKind);
    const Variant kind = GetDB().Value("SELECT pinId FROM pInfo WHERE pinCode=@code", {{"code", code}});
    if (kind.IsNull()) throw Error(FillText("Druh dokladu \"%s\" neexistuje", {code}));
    // The captures are computed here, once, and not for each line; a missing column or date throws
    // at this point.
    const auto write = [kind, until = DateOf(layout, kDocumentTo), person = ColumnOf(layout, kPerson),
                           document = ColumnOf(layout, kDocument),
                           isDefault = ColumnOf(layout, kDefault)](const LineFields& fields, ImportProtocol&) {
        if (fields.Text(person).isEmpty()) return false;
        const Variant owner = GetDB().Value("SELECT kdoId FROM kdOsoba WHERE kdoOsCis=@number", {{"number", fields.Number(person)}});
        if (owner.IsNull()) throw LineRefused{FillText("%s nenalezeno v kdOsoba", {fields.Text(person)})};
        // Stands after the search for the person on purpose of order: an unknown number is refused
        // even when the line has no document, while a known person without one is passed over.
        if (fields.Text(document).isEmpty()) return false;
        GetDB().Run("INSERT INTO pInfo2Entity (pie_pinId, pie_kdoId, pieDocNo, pieDateTo, pieDefault) VALUES (@kind, @person, @document, "
                    "@until, @default)",
            {{"kind", kind}, {"person", owner}, {"document", fields.Text(document)}, {"until", until},
                {"default", fields.Number(isDefault)}});
        return true;
    };
    return {.write = write, .end = {}};
}

// Competences and activities of persons

constexpr char kPersonNumber[] = "Osobní číslo", kNote[] = "Poznámka";
constexpr char kCompetence[] = "Kód způsobilosti", kGained[] = "Datum získání", kLimited[] = "Datum omezení";
constexpr char kActivityType[] = "Typ činnosti", kActivity[] = "Kód činnosti", kValidFrom[] = "Platnost od", kValidTill[] = "Platnost do";

Layout CompetencesLayout() { return {{kPersonNumber, "1"}, {kCompetence, "2"}, {kGained, "3"}, {kLimited, "4"}, {kNote, "5"}}; }

// Names and notes of activities are there for people: only the code counts, and the type where several activities share it.
Layout ActivitiesLayout()
{
    return {{kPersonNumber, "1"}, {kActivityType, "2"}, {kActivity, "3"}, {"Název činnosti", "4"}, {kValidFrom, "5"}, {kValidTill, "6"},
        {kNote, "7"}};
}

// Like ColumnOf, but with one message for all mandatory columns that does not name the one
// missing.
int MandatoryColumn(const Layout& layout, const char* name)
{
    const int column = CellOf(layout, name).toInt();
    if (column <= 0) throw Error(QStringLiteral("Nejsou uvedeny sloupce pro povinné položky"));
    return column;
}

// Turns the faults that the personnel module returns into the outcome of a line: all of them are
// told at once, each on its own row, and the line counts only when there are none.
bool IsTaken(const QStringList& faults)
{
    if (!faults.isEmpty()) throw LineRefused{faults.join("\r\n")};
    return true;
}

LineImport ImportCompetences(const Layout& layout, const QString&)
{
    const auto write = [number = MandatoryColumn(layout, kPersonNumber), code = MandatoryColumn(layout, kCompetence),
                           gained = MandatoryColumn(layout, kGained), until = CellOf(layout, kLimited).toInt(),
                           note = CellOf(layout, kNote).toInt()](const LineFields& fields, ImportProtocol&) {
        return IsTaken(ImportRecord({.number = fields.Text(number),
            .code = fields.Text(code),
            .gained = fields.Text(gained),
            .until = fields.Has(until) ? std::optional(fields.Text(until)) : std::nullopt,
            .note = fields.TextOrNone(note)}));
    };
    return {.write = write,
        .asks = LineImport::When::AfterProblems,
        .offersLog = LineImport::When::AfterProblems,
        .end = QStringLiteral("Konec. Počet vložených záznamů evidence: %d")};
}

// Only the person and the code of the activity are mandatory. The type and both dates go through
// TextOrNone, so ImportActivity is told when they are absent.
LineImport ImportActivities(const Layout& layout, const QString&)
{
    const auto write = [number = MandatoryColumn(layout, kPersonNumber), code = MandatoryColumn(layout, kActivity),
                           type = CellOf(layout, kActivityType).toInt(), from = CellOf(layout, kValidFrom).toInt(),
                           till = CellOf(layout, kValidTill).toInt()](const LineFields& fields, ImportProtocol&) {
        return IsTaken(ImportActivity({.number = fields.Text(number),
            .type = fields.TextOrNone(type),
            .code = fields.Text(code),
            .from = fields.TextOrNone(from),
            .till = fields.TextOrNone(till)}));
    };
    return {.write = write, .offersLog = LineImport::When::AfterProblems, .end = QStringLiteral("Konec. Počet vložených činností: %d")};
}

// Places are bits: an entry without any has the default 1 | 2 = 3, which shares no bit with
// kPersonnel, 4. That is why competences stand here twice with the same functions, once for each
// audience and under different names.
constexpr StructuredImport kImports[] = {
    {"Dovolená", VacationLayout, ImportVacation},
    {"Průměry pro ND", AverageBasesLayout, ImportAverageBases},
    {"Způsobilosti", CompetencesLayout, ImportCompetences},
    {"Střediska", CostCentresLayout, ImportCostCentres},
    {"Emaily", EmailsLayout, ImportEmails},
    {"Vlastní", OwnDocumentsLayout, ImportOwnDocuments, StructuredImport::kSystem},
    {"Činnosti osoby", ActivitiesLayout, ImportActivities, StructuredImport::kPersonnel},
    {"Evidence způsobilostí", CompetencesLayout, ImportCompetences, StructuredImport::kPersonnel},
};

}

// The span refers to a constant table, so pointers to its entries stay valid as long as the
// program runs.
std::span<const StructuredImport> StructuredImports() { return kImports; }
