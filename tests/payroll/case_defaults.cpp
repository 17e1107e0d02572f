/*
 * Completes the drafts of a case and turns them into rows for one month. CompleteCase runs once a
 * month over the same drafts: it picks each person's primary employment, fills in persons and
 * employments that are new, and then moves their rows into the month. Enter remembers in the draft
 * what was written, so a later month gets only the changed columns. A person's row goes in before
 * its employments, and an employment's row before the rates and inputs that refer to it. Defaults
 * mostly go through SetDefault, which leaves alone what the case named.
 */
#include "case_defaults.h"
#include "case_words.h"

namespace cases {

namespace {
// Built as CodeOf builds its results: list 300 times 100, plus code 1.
constexpr int kBasicRelief = 30001;

// What goes on from an earlier month begins anew on the first, with the days that were paid by then. A document numbered in this
// month was handed in late.
void CompleteSickness(CaseRow& row, QDate firstDay, int number)
{
    constexpr int kCompensatedDays = 14;
    // The value is an SQL literal such as '20250320', so mid skips the opening quote. NULL or
    // another form gives no valid date, and the row stays without defaults.
    const QDate from = QDate::fromString(row.values["mdnNemocenOd"].mid(1, 8), QStringLiteral("yyyyMMdd"));
    if (!from.isValid()) return;
    // The second document, begun in March 2025, gets (25 * 100 + 3) * 1000 + 2 = 2503002.
    SetDefault(row, "mdnCisDok", QString::number((from.year() % 100 * 100 + from.month()) * 1000 + number));
    // Dividing by 1000 gives the year and month back, so 2504007 counts as handed in late in April
    // 2025 and keeps its true start.
    const bool isHandedInLate = row.values["mdnCisDok"].toInt() / 1000 == firstDay.year() % 100 * 100 + firstDay.month();
    if (from >= firstDay || isHandedInLate) return;
    // From 20 March to 1 April are 12 days, fewer than 14, so codes below 6910 get "4"; from 10
    // March they are 22, which gives "6".
    const qint64 days = from.daysTo(firstDay);
    // Saves the true start before the next line overwrites it with the first of the month.
    SetDefault(row, "mdnDatumOd", row.values["mdnNemocenOd"]);
    row.values["mdnNemocenOd"] = firstDay.toString(QStringLiteral("''yyyyMMdd''"));
    SetDefault(row, "mdnKdProplac", QString::number(days));
    SetDefault(row, "mdnKdCelk", QString::number(days));
    const bool isCompensated = row.values["mdn_mdkodId"].toInt() < 6910 && days < kCompensatedDays;
    SetDefault(row, "mdnZV", isCompensated ? "4" : "6"); // who pays: the employer, the administration
}

void CompleteInput(CaseRow& row, const EmploymentDraft& employment)
{
    SetDefault(row, "mda_hsId", employment.row.values["kdaHs_hsId"]);
    SetDefault(row, "mda_saaId", employment.row.values["kda_saaId"]);
    const int code = row.values["mda_mdkodId"].toInt();
    const bool isAbsence = code >= 3000 && code < 3300;
    if (!isAbsence || !row.values.contains("mdaDny") || row.values.contains("mdaHod") || row.values.contains("mdaOd")) return;
    // Days of absence become hours by the employment's own day: 2 days with kdaPdSkut 6 give 12
    // hours. Hours or a start date named by the case rule this out.
    row.values["mdaHod"] = QString::number(row.values["mdaDny"].toDouble() * employment.row.values["kdaPdSkut"].toDouble(), 'g', 15);
}

// The caller holds the count of documents, so that sickness rows of different employments and
// persons get different default numbers within a month.
void CompleteRows(EmploymentDraft& employment, QDate firstDay, int& documents)
{
    const QMap<QString, QString>& own = employment.row.values;
    const bool isShorter = own["kdaPdSkut"].toDouble() < own["kdaPdZakon"].toDouble();
    for (CaseRow& row : employment.rows) {
        // Who works shorter hours gets the monthly pay that the case says, not a part of it.
        if (row.table == QLatin1String("kdMesSazby") && isShorter) SetDefault(row, "kdmParametr", "1");
        if (row.table == QLatin1String("mdaMesData")) CompleteInput(row, employment);
        if (row.table == QLatin1String("mdVydelky")) {
            SetDefault(row, "mdv_hsId", own["kdaHs_hsId"]);
            SetDefault(row, "mdv_saaId", own["kda_saaId"]);
        }
        if (row.table == QLatin1String("mdNemDav")) CompleteSickness(row, firstDay, ++documents);
    }
}

// The run composes hours for main employments only.
void AddHours(EmploymentDraft& employment, int obdId)
{
    const auto isOf = [](const char* table, const char* column, const char* code) {
        return [=](const CaseRow& row) { return row.table == QLatin1String(table) && row.values[column] == QLatin1String(code); };
    };
    if (employment.kind == 1 || std::ranges::none_of(employment.rows, isOf("kdMesSazby", "kdm_mdkodId", "1310"))
        || std::ranges::any_of(employment.rows, isOf("mdaMesData", "mda_mdkodId", "1310")))
        return;
    // The database works the hours out when the row is written: with kdaPdSkut 4 and the two
    // columns summing to 21 they are 84.
    const QString hours =
        QStringLiteral("(SELECT (obdPocPd+obdPocSv)*%1 FROM cisObdobi WHERE obdId=%2)").arg(employment.row.values["kdaPdSkut"]).arg(obdId);
    employment.rows.push_back({QStringLiteral("mdaMesData"), employment.row.line,
        {{"mda_kdaId", employment.row.values["kdaId"]}, {"mda_mdkodId", "1310"}, {"mdaHod", hours}}});
}

// By the way of pay, where the case names none.
void ChooseProfession(EmploymentDraft& employment, Case& ready)
{
    if (employment.row.values.contains("kda_saaId")) return;
    if (!employment.isPiecework) {
        employment.row.values["kda_saaId"] =
            QStringLiteral("(SELECT MIN(saaId) FROM saaProfese WHERE saaProfCis=%1)").arg(employment.isHourly ? 50 : 60);
        return;
    }
    const QString id = QString::number(100000 + employment.row.line);
    ready.rows.push_back(
        {QStringLiteral("saaProfese"), employment.row.line, {{"saaId", id}, {"saaZv_cisId", "11010"}, {"saaKateg_cisId", "10001"}}});
    employment.row.values["kda_saaId"] = id;
}

// The first employment that has not ended before the month, unless the case says which.
void ChoosePrimary(PersonDraft& person, QDate firstDay)
{
    std::vector<EmploymentDraft>& all = person.employments;
    const auto isNew = [](const EmploymentDraft& e) { return e.entered.isEmpty(); };
    // When a known person gets a further employment, the old flags are taken back so that the
    // choice below starts afresh. A flag that the case sets on the new one still wins.
    if (!person.entered.isEmpty() && std::ranges::any_of(all, isNew)) // the clerk chooses anew
        for (EmploymentDraft& employment : all)
            if (!isNew(employment)) employment.row.values["kdaPrimarniPP"] = "0";
    if (std::ranges::any_of(all, [](const EmploymentDraft& e) { return e.row.values.value("kdaPrimarniPP") == QLatin1String("1"); }))
        return;
    const QString first = firstDay.toString(QStringLiteral("''yyyyMMdd''"));
    // Quoted dates of eight digits sort as text just as they do as dates: '20250331' is below
    // '20250401', so that employment has ended. A missing end counts as going on, and so does
    // NULL, as N sorts behind the quote.
    const auto goesOn = [&](const EmploymentDraft& e) { return e.row.values.value("kdaDatKonPV", first) >= first; };
    // If all have ended, the first is taken; this needs at least one employment, which FinishMonth
    // checks before.
    const auto running = std::ranges::find_if(all, goesOn);
    (running == all.end() ? all.front() : *running).row.values["kdaPrimarniPP"] = "1";
    for (EmploymentDraft& employment : all) SetDefault(employment.row, "kdaPrimarniPP", "0");
}

void CompletePerson(PersonDraft& person)
{
    const QString kdoId = person.row.values["kdoId"];
    const bool hasDeclaration = person.row.values["kdoVztahPpd_cisId"] != QLatin1String("24003");
    const bool isNamed = std::ranges::find(person.reliefs, kBasicRelief) != person.reliefs.end();
    // A case may name the basic relief itself; it must not be entered twice.
    if (hasDeclaration && person.hasBasicRelief && !isNamed) person.reliefs.push_back(kBasicRelief);
    // Who has only agreements here is insured elsewhere, so that no minimum applies.
    const bool hasJob = std::ranges::any_of(person.employments, [](const EmploymentDraft& e) { return e.kind < kFirstAgreement; });
    SetDefault(person.row, "kdoZvVzp_cisId", hasJob ? "41001" : "41003");
    for (int relief : person.reliefs)
        person.rows.push_back({QStringLiteral("kdcKdZmeny"), person.row.line,
            {{"kdc_tcId", "300"}, {"kdc_cisId", QString::number(relief)}, {"kdc_kdoId", kdoId}, {"kdcDatumOd", "'20200101'"}}});
    // The insurance begins with the first employment, so the list must not be empty here.
    person.rows.push_back({QStringLiteral("kdZmenyPoj"), person.row.line,
        {{"kdzp_kdoId", kdoId}, {"kdzpCisloZP_subId", person.row.values["kdoCisloZP_subId"]}, {"kdzpKodVzp_cisId", "25001"},
            {"kdzpDatOd", person.employments.front().row.values["kdaDatVZPV"]}}});
    if (!person.hasPayout)
        person.rows.push_back({QStringLiteral("kdSrazky"), person.row.line,
            {{"kds_kdoId", kdoId}, {"kds_mdkodId", "7900"}, {"kdsZpOdes_cisId", "34001"}, {"kdsDatZac", "'20200101'"}}});
}
}

// Goes by whether the column is there, not by its content. Reading a missing column with [] on a
// changeable QMap creates an empty entry, so set the default before such a read.
void SetDefault(CaseRow& row, const char* column, const QString& value)
{
    if (!row.values.contains(column)) row.values[column] = value;
}

// The result is the list times 100 plus the code: list 140 with "6" gives 14006. Words are tried
// before numbers, and a number is not looked up in the list.
int CodeOf(int list, const QString& text)
{
    QStringList known;
    for (const CodeWord& code : kCodeWords) {
        if (code.list != list) continue;
        if (text.compare(QLatin1String(code.word), Qt::CaseInsensitive) == 0) return list * 100 + code.code;
        known.append(code.word);
    }
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    if (!isNumber)
        throw Error(QStringLiteral("\"%1\" is unknown here. Known are %2, and numbers of code list %3")
                        .arg(text, known.join(QStringLiteral(", ")))
                        .arg(list));
    return list * 100 + number;
}

namespace {
// The draft's row, or only what changed since it was entered.
template <typename Draft> void Enter(Case& ready, Draft& draft, const char* key)
{
    // A copy is trimmed here, as the draft must keep its full state for the next month's
    // comparison.
    CaseRow row = draft.row;
    if (!draft.entered.isEmpty()) {
        row.key = QLatin1StringView(key);
        for (auto value = draft.entered.begin(); value != draft.entered.end(); ++value)
            if (value.key() != row.key && row.values.value(value.key()) == value.value()) row.values.remove(value.key());
    }
    // One value left is the key alone: nothing has changed, so no row is needed.
    if (row.values.size() > 1) ready.rows.push_back(row);
    draft.entered = draft.row.values;
}

void EnterAll(Case& ready, std::vector<CaseRow>& rows)
{
    for (CaseRow& row : rows) ready.rows.push_back(std::move(row));
    // The drafts live on into the next month, so moved rows must go or they would be entered
    // again.
    rows.clear();
}
}

void CompleteCase(Case& ready, std::vector<PersonDraft>& persons)
{
    // 202503 splits into 2025 and 3, which gives 1 March 2025.
    const QDate firstDay(ready.obdId / 100, ready.obdId % 100, 1);
    int documents = 0;
    for (PersonDraft& person : persons) {
        ChoosePrimary(person, firstDay);
        if (person.entered.isEmpty()) CompletePerson(person);
        Enter(ready, person, "kdoId");
        for (EmploymentDraft& employment : person.employments) {
            if (employment.entered.isEmpty()) ChooseProfession(employment, ready);
            // Before CompleteRows, which also completes the input that this may add; after
            // ChooseProfession, whose kda_saaId that input takes over.
            AddHours(employment, ready.obdId);
            CompleteRows(employment, firstDay, documents);
            Enter(ready, employment, "kdaId");
            EnterAll(ready, employment.rows);
        }
        EnterAll(ready, person.rows);
    }
}

} // namespace cases
