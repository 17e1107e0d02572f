// Reads the lines of case files.
#include "case_defaults.h"
#include "case_words.h"
#include "payroll/calc/formulas.h"
#include <QFile>
#include <QRegularExpression>

namespace cases {

namespace {
// Ids stay apart for up to ten employments or children a person. An eleventh of person 1 would get
// 21, the same as the first of person 2.
constexpr int kIdsPerPerson = 10; // employment 2 of person 3 has the id 32

// One line: its first word and the rest, texts in quotes kept together.
struct Line {
    int number = 0;
    QString whole;
    QStringList words;
};

// Quotes may stand within a word: kdoInternalName="A B" is one word and loses its quotes. A # ends
// the line unless it is quoted, even directly behind a word.
QStringList SplitWords(const QString& text)
{
    static const QRegularExpression word(QStringLiteral("(?:[^\\s\"#]|\"[^\"]*\")+|#.*"));
    QStringList words;
    for (auto match = word.globalMatch(text); match.hasNext();) {
        const QString found = match.next().captured();
        // Tested before the quotes are taken out, so that a quoted text beginning with # is still
        // a word.
        if (found.startsWith('#')) break;
        words.append(QString(found).remove('"'));
    }
    return words;
}

// Reads one file from top to bottom. TakeLine sends each line to the method for its first word,
// which adds to the current month, to the drafts in persons_ or to the company's rows. The drafts
// last through all months of a case; FinishMonth completes them into the month's rows, and
// FinishCase drops them.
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
        // Files with Windows line ends read the same, as the carriage return counts as white space
        // between words.
        const QStringList lines = QString::fromUtf8(file.readAll()).split('\n');
        for (int i = 0; i < lines.size(); ++i) {
            line_ = {i + 1, lines[i].trimmed(), SplitWords(lines[i])};
            if (line_.words.isEmpty()) continue;
            // A refused line is skipped and reading goes on with the next, so one case can gather
            // several faults. Before the first case there is nothing to hold a fault, and the
            // whole file is given up.
            try {
                TakeLine();
            } catch (const Error& error) {
                if (cases_.empty()) throw CaseError(Located(line_.number, error.Text()));
                AddFault(line_.number, error.Text()); // the file's other cases can still run
            }
        }
        // No further "case" line closes the last case, so it is done here.
        FinishCase();
        if (cases_.empty()) throw CaseError(Located(1, QStringLiteral("there is no case; it begins with \"case NAME\"")));
        // Moves the member out, so a Reader serves for a single call.
        return std::move(cases_);
    }

private:
    // Throws without a position; Read adds the file and line when it catches the error.
    [[noreturn]] static void Refuse(const QString& text) { throw Error(text); }
    QString Located(int line, const QString& text) const { return QStringLiteral("%1:%2: %3").arg(file_).arg(line).arg(text); }
    // Faults go to the case itself, even when they arise in one of its later months. There must be
    // a case already.
    void AddFault(int line, const QString& text)
    {
        QString& fault = cases_.back().fault;
        fault += (fault.isEmpty() ? "" : "\n") + Located(line, text);
    }

    // --- lines -------------------------------------------------------------------------------------------------------------

    void TakeLine()
    {
        // The order of the tests below matters: a case must come first, then its month, and only
        // then the words that need a period. "person:" is read like "person".
        QString word = line_.words.first().toLower();
        if (word.endsWith(':')) word.chop(1);
        if (word == QLatin1String("case")) return StartCase();
        if (cases_.empty()) Refuse(QStringLiteral("\"case NAME\" must stand first"));
        if (word == QLatin1String("month")) return SetMonth();
        // An obdId of 0 means that no month has been set.
        if (Now().obdId == 0) Refuse(QStringLiteral("\"month 2025-03\" must follow the case's name"));
        if (word == QLatin1String("next-month")) return StartNextMonth();
        if (word == QLatin1String("installation")) return SetInstallation();
        if (word == QLatin1String("parameter")) return AddParameter();
        if (word == QLatin1String("code")) return ChangeWageCode();
        if (word == QLatin1String("expect") && line_.words.size() == 1) return void(isExpecting_ = true);
        if (word == QLatin1String("expect")) return Expect(line_.words.mid(1));
        if (word == QLatin1String("person")) return StartPerson();
        // After a lone "expect", each line that the tests above did not take is an expectation,
        // until a person, an employment, a month or a case begins.
        if (isExpecting_ && word != QLatin1String("employment")) return Expect(line_.words);
        // Within such a block "employment 2 net 100" expects a result of the second employment,
        // while "employment 2" alone starts a new one of kind 2.
        if (isExpecting_ && line_.words.value(1).toInt() > 0 && line_.words.size() > 2) return Expect(line_.words);
        isExpecting_ = false;
        if (word == QLatin1String("employment")) return StartEmployment();
        if (word == QLatin1String("week")) return SetWeek();
        if (word == QLatin1String("relief")) return AddReliefs();
        if (word == QLatin1String("child")) return AddChild();
        if (word.contains('=')) return SetColumns(0);
        // These words are searched before the row words, so a word in both tables would set a
        // column.
        for (const SetWord& set : kSetWords)
            if (word == QLatin1String(set.word)) return Set(set);
        for (const RowWord& row : kRowWords)
            if (word == QLatin1String(row.word)) return AddRow(row);
        RefuseWord(word);
    }

    // Takes most words from the tables that TakeLine searches, so new entries there show up by
    // themselves; the words in the first list are kept by hand.
    [[noreturn]] void RefuseWord(const QString& word) const
    {
        QStringList known{"week", "relief", "child", "employment", "person", "expect", "parameter"};
        for (const SetWord& set : kSetWords) known.append(set.word);
        for (const RowWord& row : kRowWords) known.append(row.word);
        known.sort();
        Refuse(QStringLiteral("\"%1\" is unknown. Known are %2, and columns as kdaRiziko=1").arg(word, known.join(QStringLiteral(", "))));
    }

    // The index counts the line's first word as 0, so 1 is the first value behind it.
    QString Argument(int index, const char* meaning) const
    {
        if (line_.words.size() <= index) Refuse(QStringLiteral("\"%1\" needs %2").arg(line_.words.first(), meaning));
        return line_.words[index];
    }
    int Number(int index, const char* meaning) const
    {
        bool isNumber = false;
        // Argument throws when the word is missing, so the message below can index it again.
        const int number = Argument(index, meaning).toInt(&isNumber);
        if (!isNumber) Refuse(QStringLiteral("%1 must be a whole number, not \"%2\"").arg(meaning, line_.words[index]));
        return number;
    }

    // --- the case and the company ------------------------------------------------------------------------------------------

    Case& Now() { return cases_.back().later.empty() ? cases_.back() : cases_.back().later.back(); }
    // Goes by the month that Now() returns: the case itself or, after "next-month", the last of
    // its later months. 202503 / 100 is 2025.
    int Year() { return Now().obdId / 100; }
    // An SQL literal: 202503 gives '20250301'.
    QString FirstDay() { return '\'' + QString::number(Now().obdId) + QStringLiteral("01'"); }

    void StartCase()
    {
        // The case before must be finished first, as this works on the last entry of cases_ and on
        // the drafts still in persons_.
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
        // Takes 2025-03, 2025/3 and 202503, and by the second pattern 03/2025. No text fits both
        // patterns.
        static const QRegularExpression yearFirst(QStringLiteral("^(\\d{4})[-/]?(\\d{1,2})$")),
            monthFirst(QStringLiteral("^(\\d{1,2})/(\\d{4})$"));
        const QString text = Argument(1, "a month as 2025-03");
        int year = 0, month = 0;
        if (const auto match = yearFirst.match(text); match.hasMatch()) year = match.captured(1).toInt(), month = match.captured(2).toInt();
        if (const auto match = monthFirst.match(text); match.hasMatch())
            year = match.captured(2).toInt(), month = match.captured(1).toInt();
        // Also catches text that fits neither pattern, as month is then still 0.
        if (month < 1 || month > 12) Refuse(QStringLiteral("a month is written 2025-03, not \"%1\"").arg(text));
        // After "next-month" this replaces the month that StartNextMonth worked out.
        Now().obdId = year * 100 + month;
    }

    // What follows comes on top of what the closing of the month before left.
    void StartNextMonth()
    {
        // Must run before the new month is added, while Now() still returns the old one. The
        // persons stay, so that the new month builds on their drafts.
        FinishMonth();
        Case next;
        next.file = file_;
        next.line = line_.number;
        next.obdId = payroll::ShiftPeriod(Now().obdId, 1);
        next.installationType = Now().installationType;
        cases_.back().later.push_back(std::move(next));
        isExpecting_ = false;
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
        // The order decides the column: numbers first, then yes and no, then a single letter, and
        // what is left is text. So 1 sets both the number and the switch.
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
        // Comes last, so columns named in the line win over the values set above.
        TakeColumns(3, row);
        company_.push_back(std::move(row));
    }

    void ChangeWageCode()
    {
        CaseRow row{QStringLiteral("mdkodZVP"), line_.number, {}};
        row.values["mdkodId"] = QString::number(Number(1, "a wage code"));
        // The key names the column that tells which existing row is to change, as in Enter.
        row.key = QStringLiteral("mdkodId");
        TakeColumns(2, row);
        company_.push_back(std::move(row));
    }

    // --- persons and employments -------------------------------------------------------------------------------------------

    PersonDraft& Person()
    {
        // A case may leave out "person": the first line that needs one creates it with the usual
        // values.
        if (persons_.empty()) StartPerson();
        return persons_.back();
    }

    // In the same way gives the last person an employment of kind 1 if there is none yet.
    EmploymentDraft& Employment()
    {
        PersonDraft& person = Person();
        if (person.employments.empty()) AddEmployment(1);
        return person.employments.back();
    }

    void StartPerson()
    {
        isExpecting_ = false;
        // The reference holds through the loop below: setting a column may add an employment to
        // this person, but no further person.
        PersonDraft& person = persons_.emplace_back();
        const QString number = QString::number(persons_.size());
        person.row = {QStringLiteral("kdOsoba"), line_.number,
            {{"kdoId", number}, {"kdoOsCis", number}, {"kdoDatNar", "'19800615'"}, {"kdo_ppsId", "1"}, {"kdoVztahPpd_cisId", "24001"},
                {"kdoZvSoz_cisId", "41501"}, {"kdoCisloZP_subId", "(SELECT MAX(subId) FROM cisSubject WHERE subPojKod='111')"}}};
        QStringList name;
        // Person() also calls this in the middle of another command, whose words are not a name.
        if (line_.words.first().toLower().startsWith(QLatin1String("person")))
            for (const QString& word : line_.words.mid(1)) {
                if (word.contains('='))
                    SetColumn(word);
                else
                    name.append(word);
            }
        // Quotes are dropped from the name, as it is written straight into an SQL literal. Without
        // a name the second person is 'Osoba 2'.
        person.row.values["kdoInternalName"] = '\'' + (name.isEmpty() ? "Osoba " + number : name.join(' ').remove('\'')) + '\'';
    }

    // Needs a person in persons_, since it adds to the last one.
    void AddEmployment(int kind)
    {
        PersonDraft& person = persons_.back();
        EmploymentDraft& employment = person.employments.emplace_back();
        employment.kind = kind;
        const QString id = QString::number(int(persons_.size()) * kIdsPerPerson + int(person.employments.size()));
        // Kind 6 gives 14006 and 43106; kinds below kFirstAgreement all take 43101. The day is 8
        // hours in both kdaPdSkut and kdaPdZakon, so an employment is full-time until "week"
        // changes the first.
        employment.row = {QStringLiteral("kdaPracPom"), line_.number,
            {{"kdaId", id}, {"kda_kdoId", person.row.values["kdoId"]}, {"kdaCisPrac", id}, {"kdaDatVZPV", "'20200101'"},
                {"kdaPPVDruh_cisId", QString::number(14000 + kind)}, {"kdaPPVDoba_cisId", "15001"}, {"kdaPdDruh_cisId", "39001"},
                {"kdaDruhCinSoz_cisId", kind >= kFirstAgreement ? QString::number(43100 + kind) : "43101"},
                {"kda_pkaId", "(SELECT MIN(pkaId) FROM pkaPracKal)"}, {"kdaHs_hsId", "(SELECT MIN(hsId) FROM cisStred)"},
                {"kdaPdSkut", "8"}, {"kdaPdZakon", "8"}, {"kdaPdRozvrh", "5"}}};
        if (kind == 6) employment.row.values["kdaZMR"] = "1"; // insured in months that reach the limit
        if (kind < kFirstAgreement) employment.row.values.insert({{"kdaDovPocTydnu", "4"}, {"kdaDovNezkr", "160"}, {"kdaDovBez", "160"}});
    }

    void StartEmployment()
    {
        // Called for its effect: AddEmployment needs a person to add to.
        Person();
        // In "employment kdaRiziko=1" the second word is a column, so the kind is main.
        const QString kind = line_.words.size() > 1 && !line_.words[1].contains('=') ? line_.words[1] : QStringLiteral("main");
        // CodeOf returns the whole code, such as 14006; the last two digits are the kind, here 6.
        AddEmployment(CodeOf(140, kind) % 100);
        // Only after the employment is added, as columns go to the last one.
        for (const QString& word : line_.words.mid(1))
            if (word.contains('=')) SetColumn(word);
    }

    void SetWeek()
    {
        double hours = 0;
        if (!ReadNumber(Argument(1, "hours a week"), hours)) Refuse(QStringLiteral("\"week\" needs hours a week"));
        // A week counts as five days: 30 hours give 6 a day. kdaPdZakon stays as it is, and by the
        // difference CompleteRows sees the shorter hours.
        Employment().row.values["kdaPdSkut"] = QString::number(hours / 5, 'g', 15);
    }

    void AddReliefs()
    {
        for (const QString& word : line_.words.mid(1))
            if (word.compare(QLatin1String("none"), Qt::CaseInsensitive) == 0)
                Person().hasBasicRelief = false;
            else
                Person().reliefs.push_back(CodeOf(300, word));
    }

    void AddChild()
    {
        PersonDraft& person = Person();
        // The first child of person 2 gets 21. An employment may have the same number, but in
        // another table.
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
        // Ties the relief to the child by kdc_kddId, and so comes behind the child's own row.
        person.rows.push_back({QStringLiteral("kdcKdZmeny"), line_.number,
            {{"kdc_tcId", "300"}, {"kdc_cisId", "30011"}, {"kdc_kdoId", person.row.values["kdoId"]}, {"kdc_kddId", id},
                {"kdcDatumOd", "'20200101'"}}});
    }

    // --- columns -----------------------------------------------------------------------------------------------------------

    // "kdc_cisId@170": a code of that list; other columns take what their type takes.
    void Assign(CaseRow& row, const QString& columnText, const QString& value)
    {
        // Only the part before the @ is looked up as a column; the part behind it is the number of
        // the code list.
        const QStringList parts = columnText.split('@');
        const Columns::Column* column = columns_.Find(parts[0]);
        if (!column) Refuse(QStringLiteral("there is no column %1").arg(parts[0]));
        // The name is stored in the database's spelling, so KDARIZIKO and kdaRiziko fill the same
        // entry instead of two.
        row.values[column->name] =
            parts.size() > 1 ? QString::number(CodeOf(parts[1].toInt(), value)) : Columns::Literal(*column, value, Year());
    }

    // Finds the row that a column=value belongs to by the column's table. Apart from persons and
    // employments it is the latest such row of this month, the employment's before the person's.
    // Rows in company_ are not searched.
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
        // Cut at the first = only, so a value may contain further ones: a=b=c sets a to b=c.
        Assign(RowWith(*column), name, assignment.section('=', 1));
    }

    // TakeLine starts at 0, where the first word is itself a column; Set starts behind its value.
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
        // The prefix of the column decides between person and employment, which is created here if
        // need be.
        CaseRow& row = column.startsWith(QLatin1String("kdo")) ? Person().row : Employment().row;
        // A word without a value means yes, which suits switches; columns of numbers or dates
        // refuse it.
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
                // A column of another table goes to its own row. One that is not found, also
                // because of an @, is left to Assign, which splits off the list or refuses the
                // name.
                if (column && column->table != row.table)
                    SetColumn(word);
                else
                    Assign(row, word.section('=', 0, 0), word.section('=', 1));
                continue;
            }
            const QString column = NamedColumnOf(row.table, word);
            if (column.isEmpty()) Refuse(QStringLiteral("\"%1\" is not understood behind \"%2\"").arg(word, line_.words.first()));
            // Steps on to the value, so that the loop does not read it as the next name.
            if (++i >= line_.words.size()) Refuse(QStringLiteral("\"%1\" needs a value").arg(word));
            Assign(row, column, line_.words[i]);
        }
    }

    // One name may stand for columns of several tables, and the row's table decides. An empty
    // result tells AddRow that the word is a plain value.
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
        // Fixed values are put in as they stand, without Literal, so the word table must hold them
        // as finished SQL.
        for (const QString& fixed : QString::fromLatin1(word.fixed).split(' ', Qt::SkipEmptyParts))
            row.values[fixed.section('=', 0, 0)] = fixed.section('=', 1);
        int next = 1;
        for (const QString& column : QString::fromLatin1(word.columns).split(' ')) {
            // Plain values fill the columns in their order until a column=value or a named column
            // such as "hours" begins; TakeColumns takes over from there.
            if (next >= line_.words.size() || line_.words[next].contains('=') || !NamedColumnOf(row.table, line_.words[next]).isEmpty())
                break;
            Assign(row, column, line_.words[next++]);
        }
        if (next == 1 && line_.words.size() == 1) Refuse(QStringLiteral("\"%1\" needs a value").arg(word.word));
        TakeColumns(next, row);
        Place(std::move(row), word);
    }

    // Gives the row its owner's id and stores it with the company, the person or the employment.
    // The row is taken by value, as it is moved on.
    void Place(CaseRow row, const RowWord& word)
    {
        // Refers into row, so it must not be read once the row has been moved; each branch
        // therefore returns with the move.
        const QString& table = row.table;
        auto belongsTo = [&](const char* column, const QString& id) { row.values[column] = id; };
        if (table == QLatin1String("parMinMzda")) {
            row.values["minDatumOd"] = FirstDay();
            return company_.push_back(std::move(row));
        }
        if (table == QLatin1String("pkbPracRozvrh")) {
            row.values["pkb_obdId"] = QString::number(Now().obdId);
            // With a key as in ChangeWageCode: the month's row is changed.
            row.key = QStringLiteral("pkb_obdId");
            return company_.push_back(std::move(row));
        }
        PersonDraft& person = Person();
        const QString kdoId = person.row.values["kdoId"];
        if (table == QLatin1String("kdSrazky")) {
            belongsTo("kds_kdoId", kdoId);
            SetDefault(row, "kdsDatZac", "'20200101'");
            // Tells CompletePerson that it need not add a payout of its own.
            person.hasPayout |= row.values["kds_mdkodId"] == QLatin1String("7900");
            return person.rows.push_back(std::move(row));
        }
        if (table == QLatin1String("rdnBenefity")) {
            belongsTo("rdnb_kdoId", kdoId);
            SetDefault(row, "rdnb_obdId", QString::number(Now().obdId));
            return person.rows.push_back(std::move(row));
        }
        // Changes of list 170 belong to the employment and go on to the owners below; those of
        // other lists are the person's.
        if (table == QLatin1String("kdcKdZmeny") && row.values["kdc_tcId"] != QLatin1String("170")) {
            belongsTo("kdc_kdoId", kdoId);
            return person.rows.push_back(std::move(row));
        }
        EmploymentDraft& employment = Employment();
        const QString kdaId = employment.row.values["kdaId"];
        if (table == QLatin1String("saaProfese")) {
            // Numbered from 1000 by its line, while ChooseProfession numbers from 100000, which
            // keeps the two apart.
            SetDefault(row, "saaId", QString::number(1000 + line_.number));
            SetDefault(row, "saaKateg_cisId", "10001");
            employment.row.values["kda_saaId"] = row.values["saaId"];
            // The company's rows come first in the month, so the profession is there before the
            // employment that refers to it.
            return company_.push_back(std::move(row));
        }
        static constexpr std::pair<const char*, const char*> kOwners[] = {{"kdMesSazby", "kdm_kdaId"}, {"mdaMesData", "mda_kdaId"},
            {"mdVydelky", "mdv_kdaId"}, {"mdNemDav", "mdn_kdaId"}, {"SSZPracePriND", "pnd_kdaId"}, {"kdcKdZmeny", "kdc_kdaId"},
            {"vkpPodklPrum", "vkp_kdaId"}, {"vkdMzdList", "vkd_kdaId"}, {"vpaVyplPaska", "vpa_kdaId"}};
        for (const auto& [ownedTable, column] : kOwners)
            if (table == QLatin1String(ownedTable)) belongsTo(column, kdaId);
        // These two tables take the person's id besides the employment's.
        if (table == QLatin1String("vkdMzdList")) belongsTo("vkd_kdoId", kdoId);
        if (table == QLatin1String("vpaVyplPaska")) belongsTo("vpa_kdoId", kdoId);
        // ChooseProfession goes by these two flags when the case names no profession. The
        // string_view makes this a comparison of text.
        if (word.word == std::string_view("hourly")) employment.isHourly = true;
        if (word.word == std::string_view("piecework")) employment.isPiecework = true;
        employment.rows.push_back(std::move(row));
    }

    // --- what must come out ------------------------------------------------------------------------------------------------

    // Whose results the next values are: "company", "employment 2"; without such a word the person's.
    void ChooseOwner(QStringList& words, Expectation& expected)
    {
        // The owner stays in expected for the rest of the line, until another owner is named.
        if (words.value(0) == QLatin1String("company")) {
            expected.person = expected.employment = 0;
            words.removeFirst();
        } else if (words.value(0) == QLatin1String("employment")) {
            expected.person = int(persons_.size());
            // A missing or unreadable number gives 0 and is refused below.
            expected.employment = words.value(1).toInt();
            if (expected.employment < 1) Refuse(QStringLiteral("\"employment\" needs its number: 1 for the first"));
            words = words.mid(2);
        }
    }

    static bool TakesText(const QString& word) // to the end of its line
    {
        return word == QLatin1String("log") || word == QLatin1String("no-log") || word == QLatin1String("check");
    }

    // "Net = 31930," says the same as "net 31930".
    static QStringList WithoutSigns(const QStringList& words)
    {
        // A comma goes only at the end of a word: "31930," loses it, 31930,5 keeps it. "net=31930"
        // falls into two words.
        static const QRegularExpression signs(QStringLiteral("[=:;]+|,$"));
        QStringList plain;
        for (qsizetype i = 0; i < words.size(); ++i) {
            // Names that begin with vkd keep their spelling; other words are compared in lower
            // case.
            const QString word = words[i].startsWith(QLatin1String("vkd"), Qt::CaseInsensitive) ? words[i] : words[i].toLower();
            plain += word.split(signs, Qt::SkipEmptyParts);
            // What follows is text to be found as written, so it is neither split nor put in lower
            // case.
            if (TakesText(word)) return plain + words.mid(i + 1);
        }
        return plain;
    }

    void Expect(const QStringList& line)
    {
        QStringList words = WithoutSigns(line);
        const auto isUnit = [&] { return QStringList{"hours", "days", "amount", "debt"}.contains(words.value(0)); };
        Expectation expected;
        expected.line = line_.number;
        // Without an owner in the line, the values are those of the person begun last.
        expected.person = int(persons_.size());
        // One line may hold several expectations, each turn taking one. "1317 amount 40000 hours
        // 176" gives "1317 amount" with 40000, then "1317 hours" with 176.
        while (!words.isEmpty()) {
            ChooseOwner(words, expected);
            if (TakesText(words.value(0))) {
                expected.what = words.takeFirst();
                expected.value = words.join(' ');
                return Now().expected.push_back(expected);
            }
            expected.what = words.isEmpty() ? QString() : words.takeFirst();
            // "employer health" becomes employer-health, one name out of two words.
            if (expected.what == QLatin1String("employer") && !words.isEmpty()) expected.what += '-' + words.takeFirst();
            while (isUnit()) expected.what = expected.what.section(' ', 0, 0) + ' ' + words.takeFirst();
            // Also reached when the line ends behind "company" or "employment 2", with an empty
            // name.
            if (words.isEmpty()) Refuse(QStringLiteral("\"%1\" needs the value that must come out").arg(expected.what));
            expected.value = words.takeFirst();
            Now().expected.push_back(expected);
            // "1317 amount 40000 hours 176": the next word belongs to the same code
            if (isUnit()) words.prepend(expected.what.section(' ', 0, 0));
        }
    }

    // --- the end of a month and of a case ------------------------------------------------------------------------------------

    void FinishMonth()
    {
        Case& ready = Now();
        // Notes only the first thing that is lacking, and nothing if the case already has a fault,
        // which may well be the cause.
        const auto check = [&](bool isSound, const char* text) {
            if (!isSound && cases_.back().fault.isEmpty()) AddFault(ready.line, QString::fromUtf8(text));
        };
        check(ready.obdId != 0, "the case has no month");
        check(!persons_.empty(), "the case has no person");
        check(!ready.expected.empty(), "the case expects nothing");
        check(std::ranges::none_of(persons_, [](const PersonDraft& p) { return p.employments.empty(); }), "a person has no employment");
        ready.persons = int(persons_.size());
        // Takes the company's rows as the first of the month and leaves company_ empty for the
        // next one.
        ready.rows = std::exchange(company_, {});
        // A faulty case is left incomplete: CompleteCase relies on a month and on at least one
        // employment for each person.
        if (cases_.back().fault.isEmpty()) CompleteCase(ready, persons_);
    }

    void FinishCase()
    {
        if (cases_.empty()) return;
        FinishMonth();
        // The next case numbers its persons from 1 again.
        persons_.clear();
    }

    const QString file_;
    // Only a reference, so the columns must outlive the Reader.
    const Columns& columns_;
    // The last entry is the case being read.
    std::vector<Case> cases_;
    // The persons of that case, kept through all its months.
    std::vector<PersonDraft> persons_;
    // Rows of the current month that belong to no person, and professions.
    std::vector<CaseRow> company_;
    Line line_;
    // Set by an "expect" that stands alone in its line.
    bool isExpecting_ = false;
};
}

// Throws CaseError when the file can't be read, when a line before the first case is refused or
// when there is no case; other faults are kept in the case they belong to.
std::vector<Case> ReadCases(const QString& file, const Columns& columns) { return Reader(file, columns).Read(); }

} // namespace cases
