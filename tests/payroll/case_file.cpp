// Reads the lines of case files and completes what an ordinary employee has anyway.
#include "case_file.h"
#include "case_words.h"
#include <QFile>
#include <QRegularExpression>

namespace cases {

namespace {
constexpr int kDpp = 7;
constexpr int kIdsPerPerson = 10; // employment 2 of person 3 has the id 32

struct EmploymentDraft {
    CaseRow row;
    std::vector<CaseRow> rows; // rates, inputs, sickness
    int kind = 1;
    bool isHourly = false;
};

struct PersonDraft {
    CaseRow row;
    std::vector<EmploymentDraft> employments;
    std::vector<CaseRow> rows; // deductions, changes
    QStringList reliefs;
    int children = 0;
    bool hasPayout = false;
};

// One line: its first word and the rest, texts in quotes kept together.
struct Line {
    int number = 0;
    QString whole;
    QStringList words;
};

QStringList SplitWords(const QString& text)
{
    static const QRegularExpression word(QStringLiteral("(?:[^\\s\"#]|\"[^\"]*\")+|#.*"));
    QStringList words;
    for (auto match = word.globalMatch(text); match.hasNext();) {
        const QString found = match.next().captured();
        if (found.startsWith('#')) break;
        words.append(QString(found).remove('"'));
    }
    return words;
}

void SetDefault(CaseRow& row, const char* column, const QString& value)
{
    if (!row.values.contains(column)) row.values[column] = value;
}

class Reader {
public:
    Reader(const QString& file, const Columns& columns)
        : file_(file)
        , columns_(columns)
    {
    }

    std::vector<Case> Read()
    {
        QFile file(file_);
        if (!file.open(QIODevice::ReadOnly)) throw CaseError(QStringLiteral("%1 can't be read").arg(file_));
        const QStringList lines = QString::fromUtf8(file.readAll()).split('\n');
        for (int i = 0; i < lines.size(); ++i) {
            line_ = {i + 1, lines[i].trimmed(), SplitWords(lines[i])};
            if (line_.words.isEmpty()) continue;
            try {
                TakeLine();
            } catch (const CaseError&) {
                throw;
            } catch (const Error& error) {
                Refuse(error.Text());
            }
        }
        FinishCase();
        if (cases_.empty()) Refuse(QStringLiteral("there is no case; it begins with \"case NAME\""));
        return std::move(cases_);
    }

private:
    [[noreturn]] void Refuse(const QString& text) const
    {
        throw CaseError(QStringLiteral("%1:%2: %3").arg(file_).arg(line_.number).arg(text));
    }

    // --- lines -------------------------------------------------------------------------------------------------------------

    void TakeLine()
    {
        QString word = line_.words.first().toLower();
        if (word.endsWith(':')) word.chop(1);
        if (word == QLatin1String("case")) return StartCase();
        if (cases_.empty()) Refuse(QStringLiteral("\"case NAME\" must stand first"));
        if (word == QLatin1String("month")) return SetMonth();
        if (Now().obdId == 0) Refuse(QStringLiteral("\"month 2025-03\" must follow the case's name"));
        if (word == QLatin1String("installation")) return SetInstallation();
        if (word == QLatin1String("parameter")) return AddParameter();
        if (word == QLatin1String("code")) return ChangeWageCode();
        if (word == QLatin1String("expect") && line_.words.size() == 1) return void(isExpecting_ = true);
        if (word == QLatin1String("expect")) return Expect(line_.words.mid(1));
        if (word == QLatin1String("person")) return StartPerson();
        if (isExpecting_ && word != QLatin1String("employment")) return Expect(line_.words);
        if (isExpecting_ && line_.words.value(1).toInt() > 0 && line_.words.size() > 2) return Expect(line_.words);
        isExpecting_ = false;
        if (word == QLatin1String("employment")) return StartEmployment();
        if (word == QLatin1String("week")) return SetWeek();
        if (word == QLatin1String("relief")) return AddReliefs();
        if (word == QLatin1String("child")) return AddChild();
        if (word.contains('=')) return SetColumns(0);
        for (const SetWord& set : kSetWords)
            if (word == QLatin1String(set.word)) return Set(set);
        for (const RowWord& row : kRowWords)
            if (word == QLatin1String(row.word)) return AddRow(row);
        RefuseWord(word);
    }

    [[noreturn]] void RefuseWord(const QString& word) const
    {
        QStringList known{"week", "relief", "child", "employment", "person", "expect", "parameter"};
        for (const SetWord& set : kSetWords) known.append(set.word);
        for (const RowWord& row : kRowWords) known.append(row.word);
        known.sort();
        Refuse(QStringLiteral("\"%1\" is unknown. Known are %2, and columns as kdaRiziko=1").arg(word, known.join(QStringLiteral(", "))));
    }

    QString Argument(int index, const char* meaning) const
    {
        if (line_.words.size() <= index) Refuse(QStringLiteral("\"%1\" needs %2").arg(line_.words.first(), meaning));
        return line_.words[index];
    }
    int Number(int index, const char* meaning) const
    {
        bool isNumber = false;
        const int number = Argument(index, meaning).toInt(&isNumber);
        if (!isNumber) Refuse(QStringLiteral("%1 must be a whole number, not \"%2\"").arg(meaning, line_.words[index]));
        return number;
    }

    // --- the case and the company ------------------------------------------------------------------------------------------

    Case& Now() { return cases_.back(); }
    int Year() { return Now().obdId / 100; }
    QString FirstDay() { return QStringLiteral("'%101'").arg(Now().obdId); }

    void StartCase()
    {
        FinishCase();
        Case next;
        next.name = line_.words.mid(1).join(' ');
        next.file = file_;
        next.line = line_.number;
        if (next.name.isEmpty()) next.name = QStringLiteral("line %1").arg(line_.number);
        cases_.push_back(std::move(next));
        isExpecting_ = false;
    }

    void SetMonth()
    {
        static const QRegularExpression yearFirst(QStringLiteral("^(\\d{4})[-/]?(\\d{1,2})$")),
            monthFirst(QStringLiteral("^(\\d{1,2})/(\\d{4})$"));
        const QString text = Argument(1, "a month as 2025-03");
        int year = 0, month = 0;
        if (const auto match = yearFirst.match(text); match.hasMatch()) year = match.captured(1).toInt(), month = match.captured(2).toInt();
        if (const auto match = monthFirst.match(text); match.hasMatch())
            year = match.captured(2).toInt(), month = match.captured(1).toInt();
        if (month < 1 || month > 12) Refuse(QStringLiteral("a month is written 2025-03, not \"%1\"").arg(text));
        Now().obdId = year * 100 + month;
    }

    void SetInstallation() { Now().installationType = Number(1, "the type of the installation"); }

    // A number also sets a switch; a letter chooses an entry of the parameters' code list.
    void AddParameter()
    {
        CaseRow row{QStringLiteral("mzdParams"), line_.number, {}};
        row.values["par_tpId"] = QString::number(Number(1, "the parameter's number"));
        row.values["parPlatiOd"] = FirstDay();
        row.values["parPlatiDo"] = QStringLiteral("'21000101'");
        const QString value = Argument(2, "a value");
        double number = 0;
        if (ReadNumber(value, number)) {
            row.values["parValNum"] = QString::number(number, 'g', 15);
            row.values["parValBool"] = number != 0 ? "1" : "0";
        } else if (value == QLatin1String("yes") || value == QLatin1String("no")) {
            row.values["parValBool"] = value == QLatin1String("yes") ? "1" : "0";
        } else if (value.size() == 1) {
            row.values["parValFkId"] =
                QStringLiteral("(SELECT MAX(cisId) FROM cisCisel WHERE cis_tcId=10 AND cisKod='%1')").arg(value.toUpper());
        } else {
            row.values["parValText"] = '\'' + QString(value).remove('\'') + '\'';
        }
        company_.push_back(std::move(row));
    }

    void ChangeWageCode()
    {
        CaseRow row{QStringLiteral("mdkodZVP"), line_.number, {}};
        row.values["mdkodId"] = QString::number(Number(1, "a wage code"));
        TakeColumns(2, row);
        company_.push_back(std::move(row));
    }

    // --- persons and employments -------------------------------------------------------------------------------------------

    PersonDraft& Person()
    {
        if (persons_.empty()) StartPerson();
        return persons_.back();
    }

    EmploymentDraft& Employment()
    {
        PersonDraft& person = Person();
        if (person.employments.empty()) AddEmployment(1);
        return person.employments.back();
    }

    void StartPerson()
    {
        isExpecting_ = false;
        PersonDraft& person = persons_.emplace_back();
        const QString number = QString::number(persons_.size());
        person.row = {QStringLiteral("kdOsoba"), line_.number,
            {{"kdoId", number}, {"kdoOsCis", number}, {"kdoDatNar", "'19800615'"}, {"kdo_ppsId", "1"}, {"kdoVztahPpd_cisId", "24001"},
                {"kdoZvVzp_cisId", "41001"}, {"kdoZvSoz_cisId", "41501"},
                {"kdoCisloZP_subId", "(SELECT MAX(subId) FROM cisSubject WHERE subPojKod='111')"}}};
        QStringList name;
        if (line_.words.first().toLower().startsWith(QLatin1String("person")))
            for (const QString& word : line_.words.mid(1)) {
                if (word.contains('='))
                    SetColumn(word);
                else
                    name.append(word);
            }
        person.row.values["kdoInternalName"] = '\'' + (name.isEmpty() ? "Osoba " + number : name.join(' ').remove('\'')) + '\'';
    }

    void AddEmployment(int kind)
    {
        PersonDraft& person = persons_.back();
        EmploymentDraft& employment = person.employments.emplace_back();
        employment.kind = kind;
        const QString id = QString::number(int(persons_.size()) * kIdsPerPerson + int(person.employments.size()));
        const bool isFirst = person.employments.size() == 1;
        employment.row = {QStringLiteral("kdaPracPom"), line_.number,
            {{"kdaId", id}, {"kda_kdoId", person.row.values["kdoId"]}, {"kdaCisPrac", id}, {"kdaPrimarniPP", isFirst ? "1" : "0"},
                {"kdaDatVZPV", "'20200101'"}, {"kdaPPVDruh_cisId", QString::number(14000 + kind)}, {"kdaPPVDoba_cisId", "15001"},
                {"kdaSkupPrac_cisId", kind == 6 || kind == kDpp ? "16007" : "16003"}, {"kdaPdDruh_cisId", "39001"},
                {"kdaDruhCinSoz_cisId", kind == 6 || kind == kDpp ? QString::number(43100 + kind) : "43101"},
                {"kda_pkaId", "(SELECT MIN(pkaId) FROM pkaPracKal)"}, {"kdaHs_hsId", "(SELECT MIN(hsId) FROM cisStred)"},
                {"kdaPdSkut", "8"}, {"kdaPdZakon", "8"}, {"kdaPdRozvrh", "5"}}};
        if (kind < 6) employment.row.values.insert({{"kdaDovPocTydnu", "4"}, {"kdaDovNezkr", "160"}, {"kdaDovBez", "160"}});
    }

    void StartEmployment()
    {
        Person();
        const QString kind = line_.words.size() > 1 && !line_.words[1].contains('=') ? line_.words[1] : QStringLiteral("main");
        AddEmployment(CodeOf(140, kind) % 100);
        for (const QString& word : line_.words.mid(1))
            if (word.contains('=')) SetColumn(word);
    }

    void SetWeek()
    {
        double hours = 0;
        if (!ReadNumber(Argument(1, "hours a week"), hours)) Refuse(QStringLiteral("\"week\" needs hours a week"));
        Employment().row.values["kdaPdSkut"] = QString::number(hours / 5, 'g', 15);
    }

    void AddReliefs() { Person().reliefs += line_.words.mid(1); }

    void AddChild()
    {
        PersonDraft& person = Person();
        const QString id = QString::number(int(persons_.size()) * kIdsPerPerson + ++person.children);
        CaseRow child{QStringLiteral("kddRodPrisl"), line_.number,
            {{"kddId", id}, {"kdd_kdoId", person.row.values["kdoId"]}, {"kddPoradi", QString::number(person.children)},
                {"kddInvalida", "0"}, {"kddVyzivovane", "1"}, {"kddInternalName", QStringLiteral("'Dítě %1'").arg(person.children)},
                {"kddDatNar", "'20150615'"}}};
        for (const QString& word : line_.words.mid(1)) {
            if (word == QLatin1String("card"))
                child.values["kddInvalida"] = "1";
            else if (word.toInt() > 0)
                child.values["kddPoradi"] = word;
            else if (const QDate born = ReadDate(word, Year()); born.isValid())
                child.values["kddDatNar"] = born.toString(QStringLiteral("''yyyyMMdd''"));
            else
                Refuse(QStringLiteral("\"child\" takes its order, its birth date and \"card\", not \"%1\"").arg(word));
        }
        person.rows.push_back(std::move(child));
        person.rows.push_back({QStringLiteral("kdcKdZmeny"), line_.number,
            {{"kdc_tcId", "300"}, {"kdc_cisId", "30011"}, {"kdc_kdoId", person.row.values["kdoId"]}, {"kdc_kddId", id},
                {"kdcDatumOd", "'20200101'"}}});
    }

    // --- columns -----------------------------------------------------------------------------------------------------------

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
            Refuse(QStringLiteral("\"%1\" is unknown here. Known are %2, and numbers of code list %3")
                       .arg(text, known.join(QStringLiteral(", ")))
                       .arg(list));
        return list * 100 + number;
    }

    // "kdc_cisId@170": a code of that list; other columns take what their type takes.
    void Assign(CaseRow& row, const QString& columnText, const QString& value)
    {
        const QStringList parts = columnText.split('@');
        const Columns::Column* column = columns_.Find(parts[0]);
        if (!column) Refuse(QStringLiteral("there is no column %1").arg(parts[0]));
        row.values[column->name] =
            parts.size() > 1 ? QString::number(CodeOf(parts[1].toInt(), value)) : Columns::Literal(*column, value, Year());
    }

    CaseRow& RowWith(const Columns::Column& column)
    {
        if (column.table == QLatin1String("kdOsoba")) return Person().row;
        if (column.table == QLatin1String("kdaPracPom")) return Employment().row;
        for (auto* rows : {&Employment().rows, &Person().rows})
            for (auto row = rows->rbegin(); row != rows->rend(); ++row)
                if (row->table == column.table) return *row;
        Refuse(QStringLiteral("%1 belongs to %2, but no such row stands above").arg(column.name, column.table));
    }

    void SetColumn(const QString& assignment)
    {
        const QString name = assignment.section('=', 0, 0);
        const Columns::Column* column = columns_.Find(name);
        if (!column) Refuse(QStringLiteral("there is no column %1").arg(name));
        Assign(RowWith(*column), name, assignment.section('=', 1));
    }

    void SetColumns(int from)
    {
        for (const QString& word : line_.words.mid(from)) {
            if (!word.contains('=')) Refuse(QStringLiteral("\"%1\" should read column=value").arg(word));
            SetColumn(word);
        }
    }

    void Set(const SetWord& set)
    {
        const QString column = QString::fromLatin1(set.column);
        CaseRow& row = column.startsWith(QLatin1String("kdo")) ? Person().row : Employment().row;
        Assign(row, column, line_.words.size() > 1 ? line_.words[1] : QStringLiteral("yes"));
        if (line_.words.size() > 2) SetColumns(2);
    }

    // "hours 10" and "mdaHod=10" behind the values that a word takes in their order.
    void TakeColumns(int from, CaseRow& row)
    {
        for (int i = from; i < line_.words.size(); ++i) {
            const QString& word = line_.words[i];
            if (word.contains('=')) {
                const Columns::Column* column = columns_.Find(word.section('=', 0, 0));
                if (column && column->table != row.table)
                    SetColumn(word);
                else
                    Assign(row, word.section('=', 0, 0), word.section('=', 1));
                continue;
            }
            const QString column = NamedColumnOf(row.table, word);
            if (column.isEmpty()) Refuse(QStringLiteral("\"%1\" is not understood behind \"%2\"").arg(word, line_.words.first()));
            if (++i >= line_.words.size()) Refuse(QStringLiteral("\"%1\" needs a value").arg(word));
            Assign(row, column, line_.words[i]);
        }
    }

    QString NamedColumnOf(const QString& table, const QString& word) const
    {
        for (const NamedColumn& named : kNamedColumns) {
            if (word.compare(QLatin1String(named.name), Qt::CaseInsensitive) != 0) continue;
            const Columns::Column* column = columns_.Find(QString::fromLatin1(named.column));
            if (column && column->table == table) return column->name;
        }
        return {};
    }

    void AddRow(const RowWord& word)
    {
        CaseRow row{QString::fromLatin1(word.table), line_.number, {}};
        for (const QString& fixed : QString::fromLatin1(word.fixed).split(' ', Qt::SkipEmptyParts))
            row.values[fixed.section('=', 0, 0)] = fixed.section('=', 1);
        int next = 1;
        for (const QString& column : QString::fromLatin1(word.columns).split(' ')) {
            if (next >= line_.words.size() || line_.words[next].contains('=') || !NamedColumnOf(row.table, line_.words[next]).isEmpty())
                break;
            Assign(row, column, line_.words[next++]);
        }
        if (next == 1 && line_.words.size() == 1) Refuse(QStringLiteral("\"%1\" needs a value").arg(word.word));
        TakeColumns(next, row);
        Place(std::move(row), word);
    }

    void Place(CaseRow row, const RowWord& word)
    {
        const QString& table = row.table;
        auto belongsTo = [&](const char* column, const QString& id) { row.values[column] = id; };
        if (table == QLatin1String("parMinMzda")) {
            row.values["minDatumOd"] = FirstDay();
            return company_.push_back(std::move(row));
        }
        PersonDraft& person = Person();
        const QString kdoId = person.row.values["kdoId"];
        if (table == QLatin1String("kdSrazky")) {
            belongsTo("kds_kdoId", kdoId);
            SetDefault(row, "kdsDatZac", "'20200101'");
            person.hasPayout |= row.values["kds_mdkodId"] == QLatin1String("7900");
            return person.rows.push_back(std::move(row));
        }
        if (table == QLatin1String("rdnBenefity")) {
            belongsTo("rdnb_kdoId", kdoId);
            SetDefault(row, "rdnb_obdId", QString::number(Now().obdId));
            return person.rows.push_back(std::move(row));
        }
        if (table == QLatin1String("kdcKdZmeny") && row.values["kdc_tcId"] != QLatin1String("170")) {
            belongsTo("kdc_kdoId", kdoId);
            return person.rows.push_back(std::move(row));
        }
        EmploymentDraft& employment = Employment();
        const QString kdaId = employment.row.values["kdaId"];
        if (table == QLatin1String("saaProfese")) {
            row.values["saaId"] = QString::number(1000 + line_.number);
            SetDefault(row, "saaKateg_cisId", "10001");
            employment.row.values["kda_saaId"] = row.values["saaId"];
            return company_.push_back(std::move(row));
        }
        static constexpr std::pair<const char*, const char*> kOwners[] = {{"kdMesSazby", "kdm_kdaId"}, {"mdaMesData", "mda_kdaId"},
            {"mdVydelky", "mdv_kdaId"}, {"mdNemDav", "mdn_kdaId"}, {"kdcKdZmeny", "kdc_kdaId"}, {"vkpPodklPrum", "vkp_kdaId"},
            {"vkdMzdList", "vkd_kdaId"}, {"vpaVyplPaska", "vpa_kdaId"}};
        for (const auto& [ownedTable, column] : kOwners)
            if (table == QLatin1String(ownedTable)) belongsTo(column, kdaId);
        if (table == QLatin1String("vkdMzdList")) belongsTo("vkd_kdoId", kdoId);
        if (table == QLatin1String("vpaVyplPaska")) belongsTo("vpa_kdoId", kdoId);
        if (word.word == std::string_view("hourly")) employment.isHourly = true;
        employment.rows.push_back(std::move(row));
    }

    // --- what must come out ------------------------------------------------------------------------------------------------

    void Expect(QStringList words)
    {
        Expectation expected;
        expected.line = line_.number;
        expected.person = int(persons_.size());
        if (words.value(0) == QLatin1String("company")) {
            expected.person = 0;
            words.removeFirst();
        } else if (words.value(0) == QLatin1String("employment")) {
            expected.employment = words.value(1).toInt();
            if (expected.employment < 1) Refuse(QStringLiteral("\"employment\" needs its number: 1 for the first"));
            words = words.mid(2);
        }
        if (words.value(0) == QLatin1String("log") || words.value(0) == QLatin1String("no-log")) {
            expected.what = words.takeFirst();
            expected.value = words.join(' ');
            return Now().expected.push_back(expected);
        }
        while (!words.isEmpty()) {
            expected.what = words.takeFirst().section('=', 0, 0);
            if (expected.what == QLatin1String("employer")) expected.what += '-' + words.value(0), words.removeFirst();
            while (words.value(0) == QLatin1String("hours") || words.value(0) == QLatin1String("days")
                || words.value(0) == QLatin1String("amount"))
                expected.what = expected.what.section(' ', 0, 0) + ' ' + words.takeFirst();
            if (words.isEmpty()) Refuse(QStringLiteral("\"%1\" needs the value that must come out").arg(expected.what));
            expected.value = words.takeFirst();
            Now().expected.push_back(expected);
            // "1317 amount 40000 hours 176": the next word belongs to the same code
            if (words.value(0) == QLatin1String("hours") || words.value(0) == QLatin1String("days")
                || words.value(0) == QLatin1String("amount"))
                words.prepend(expected.what.section(' ', 0, 0));
        }
    }

    // --- the end of a case -------------------------------------------------------------------------------------------------

    void CompleteInputs(EmploymentDraft& employment)
    {
        const double daily = employment.row.values["kdaPdSkut"].toDouble();
        for (CaseRow& row : employment.rows) {
            // Who works shorter hours gets the monthly pay that the case says, not a part of it.
            if (row.table == QLatin1String("kdMesSazby") && daily < employment.row.values["kdaPdZakon"].toDouble())
                SetDefault(row, "kdmParametr", "1");
            if (row.table == QLatin1String("mdaMesData")) {
                SetDefault(row, "mda_hsId", employment.row.values["kdaHs_hsId"]);
                SetDefault(row, "mda_saaId", employment.row.values["kda_saaId"]);
                const int code = row.values["mda_mdkodId"].toInt();
                const bool isAbsence = code >= 3000 && code < 3300;
                if (isAbsence && row.values.contains("mdaDny") && !row.values.contains("mdaHod") && !row.values.contains("mdaOd"))
                    row.values["mdaHod"] = QString::number(row.values["mdaDny"].toDouble() * daily, 'g', 15);
            }
            if (row.table == QLatin1String("mdVydelky")) {
                SetDefault(row, "mdv_hsId", employment.row.values["kdaHs_hsId"]);
                SetDefault(row, "mdv_saaId", employment.row.values["kda_saaId"]);
            }
            if (row.table == QLatin1String("mdNemDav")) CompleteSickness(row);
        }
    }

    // A document carries the month in which it began; days of earlier months were compensated already, at most 14.
    void CompleteSickness(CaseRow& row)
    {
        constexpr int kCompensatedDays = 14;
        const QDate from = QDate::fromString(row.values["mdnNemocenOd"], QStringLiteral("''yyyyMMdd''"));
        const QDate firstDay(Year(), Now().obdId % 100, 1);
        if (!row.values.contains("mdnCisDok"))
            row.values["mdnCisDok"] = QString::number((from.year() % 100 * 100 + from.month()) * 1000 + ++documents_);
        if (from < firstDay && !row.values.contains("mdnKdProplac"))
            row.values["mdnKdProplac"] = QString::number(std::min<qint64>(kCompensatedDays, from.daysTo(firstDay)));
    }

    void CompletePerson(PersonDraft& person)
    {
        const QString kdoId = person.row.values["kdoId"];
        const bool hasDeclaration = person.row.values["kdoVztahPpd_cisId"] != QLatin1String("24003");
        if (hasDeclaration && !person.reliefs.contains(QLatin1String("basic")) && !person.reliefs.contains(QLatin1String("none")))
            person.reliefs.prepend(QStringLiteral("basic"));
        person.reliefs.removeAll(QStringLiteral("none"));
        for (const QString& relief : person.reliefs)
            person.rows.push_back({QStringLiteral("kdcKdZmeny"), person.row.line,
                {{"kdc_tcId", "300"}, {"kdc_cisId", QString::number(CodeOf(300, relief))}, {"kdc_kdoId", kdoId},
                    {"kdcDatumOd", "'20200101'"}}});
        person.rows.push_back({QStringLiteral("kdZmenyPoj"), person.row.line,
            {{"kdzp_kdoId", kdoId}, {"kdzpCisloZP_subId", person.row.values["kdoCisloZP_subId"]}, {"kdzpKodVzp_cisId", "25001"},
                {"kdzpDatOd", person.employments.front().row.values["kdaDatVZPV"]}}});
        if (!person.hasPayout)
            person.rows.push_back({QStringLiteral("kdSrazky"), person.row.line,
                {{"kds_kdoId", kdoId}, {"kds_mdkodId", "7900"}, {"kdsZpOdes_cisId", "34001"}, {"kdsDatZac", "'20200101'"}}});
    }

    void FinishCase()
    {
        if (cases_.empty()) return;
        Case& ready = Now();
        if (ready.expected.empty()) Refuse(QStringLiteral("the case \"%1\" expects nothing").arg(ready.name));
        if (persons_.empty()) Refuse(QStringLiteral("the case \"%1\" has no person").arg(ready.name));
        ready.persons = int(persons_.size());
        ready.rows = std::move(company_);
        for (PersonDraft& person : persons_) {
            if (person.employments.empty()) Refuse(QStringLiteral("a person of the case \"%1\" has no employment").arg(ready.name));
            CompletePerson(person);
            ready.rows.push_back(person.row);
            for (EmploymentDraft& employment : person.employments) {
                SetDefault(employment.row, "kda_saaId",
                    QStringLiteral("(SELECT MIN(saaId) FROM saaProfese WHERE saaProfCis=%1)").arg(employment.isHourly ? 50 : 60));
                CompleteInputs(employment);
                ready.rows.push_back(employment.row);
                for (CaseRow& row : employment.rows) ready.rows.push_back(std::move(row));
            }
            for (CaseRow& row : person.rows) ready.rows.push_back(std::move(row));
        }
        persons_.clear();
        company_.clear();
        documents_ = 0;
    }

    const QString file_;
    const Columns& columns_;
    std::vector<Case> cases_;
    std::vector<PersonDraft> persons_;
    std::vector<CaseRow> company_;
    Line line_;
    int documents_ = 0;
    bool isExpecting_ = false;
};
}

std::vector<Case> ReadCases(const QString& file, const Columns& columns) { return Reader(file, columns).Read(); }

} // namespace cases
