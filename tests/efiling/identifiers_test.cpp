// The authority's numbers of persons and employments, read from its file.
#include "core/key_lists.h"
#include "efiling/employer_report/identifiers.h"
#include "filing_session.h"
#include <QFileInfo>

// Writes small files of identifiers, imports them into the sample database and compares the
// protocol, the counters and the stored numbers. Import puts a header above the given lines and
// overwrites the same file on each call, so a test can import repeatedly against what the previous
// import left. Known serves as the before and after measure where nothing may change.
struct IdentifiersTest : FilingSession {
    const QString file = folder.filePath("identifikátory.csv");

    // What the sample company's authority would send.
    static QStringList Lines()
    {
        // Numbers are derived from the keys: employment 1057 gets 9000001057 in the ninth field,
        // person 1056 gets 1000001056 in the tenth. A person with two employments has two lines
        // with the same tenth field.
        return ReadFirstColumn(
            "SELECT kdoRodCislo+';'+kdoPrijmeni+';'+kdoJmeno+';1234567890;;'+cisKod+';;N;'+CONVERT(varchar, "
            "9000000000+kdaId)+';'+CONVERT(varchar, 1000000000+kdoId) FROM kdaPracPom INNER JOIN kdOsoba ON "
            "kdoId=kda_kdoId INNER JOIN cisCisel ON cisId=kdaDruhCinSoz_cisId WHERE kdoRodCislo IS NOT NULL ORDER BY kdaId");
    }
    ImportedIdentifiers Import(const QStringList& lines, const IdentifierColumns& columns = {})
    {
        WriteFile(file, ("Rodné číslo;Příjmení\r\n" + lines.join("\r\n") + "\r\n").toUtf8());
        return ImportIdentifiers(file, columns);
    }
    static QString Of(int person)
    {
        return Value("SELECT ISNULL(kdoOsobaID, '-') FROM kdOsoba WHERE kdoId=" + QString::number(person)).ToText();
    }
    static qint64 Known() // all that is stored, and the copies of closed months
    {
        // COUNT of a column skips NULL, so this is how many numbers are stored, not which; one
        // swapped for another leaves it unchanged.
        return Value("SELECT (SELECT COUNT(kdoOsobaID) FROM kdOsoba)+(SELECT COUNT(kdaPpvID) FROM kdaPracPom)+(SELECT COUNT(kdoOsobaID) "
                     "FROM zkdOsoba)+(SELECT COUNT(kdaPpvID) FROM zkdaPracPom)")
            .ToInt();
    }
};

TEST_F(IdentifiersTest, WhoHasNoneGetsThem)
{
    // Added before the import to show that this month's copy stays without a number while the one
    // for 202603 is filled.
    GetDB().Run("INSERT INTO zkdOsoba (kdo_obdId, kdoId, kdoArchiv) VALUES (202512, 1056, 0)");
    const ImportedIdentifiers first = Import(Lines());
    EXPECT_EQ(first.protocol.join('|'), "Import " + file + "|||Konec. Počet záznamů k importu 62. Zapsáno OIČ 2, ID zaměstnance 5)");
    EXPECT_EQ(Rows("SELECT kdo_obdId, ISNULL(kdoOsobaID, '-') FROM zkdOsoba WHERE kdoId=1056 AND kdo_obdId IN (202512, 202603)"),
        QStringList({"202512|-", "202603|1000001056"}));
    // The same lines again: no findings and no writes means that all of them now agree with the
    // database.
    const ImportedIdentifiers second = Import(Lines());
    EXPECT_EQ(second.findings + second.persons + second.employments, 0);
}

TEST_F(IdentifiersTest, EachFaultyLineIsNamedAndChangesNothing)
{
    const struct {
        // Several findings are joined by '|', as in the last case, where a missing employment
        // number doesn't stop the check of the person's. In a pair such as 9000001099/9000001063
        // the file's number comes first, the stored one second.
        const char *line, *finding;
    } cases[] = {
        {"8453136308;M;L;;;T;;N;9000001057;1000001057", "8453136308-L M - Rodné číslo nenalezeno v osobách"},
        {"845313/6307;M;L;;;QQ;;N;9000001057;1000001057", "845313/6307-L M - Nenalezen kód činnosti v číselníku (QQ)"},
        {"8453136307;M;L;;;S;;N;9000001057;1000001057",
            "8453136307-L M - Kombinace osoby a druhu činnosti nenalezena v pracovních poměrech (8453136307/S)"},
        {"8453136307;M;L;;;T;;N;;1000001057", "8453136307-L M - ID zaměstnání není uvedeno"},
        {"8453136307;M;L;;;T;;N;0000;1000001057", "8453136307-L M - Chybný formát ID zaměstnání (0000)"},
        {"8453136307;M;L;;;T;;N;9000001001;1000001057", "8453136307-L M - ID zaměstnání 9000001001 už má jiný pracovní poměr"},
        {"8453136307;M;L;;;1;;N;9000001063;1000001001", "8453136307-L M - Nesoulad v OIČ (1000001001/1000001057)"},
        {"8453136307;M;L;;;1;;N;9000001063", "8453136307-L M - OIČ není uvedeno"},
        {"8453136307;M;L;;;1;;N;9000001063;100000105", "8453136307-L M - Chybný formát OIČ (100000105)"},
        {"8453136307;M;L;;;1;;N;9000001099;1000001057", "8453136307-L M - Nesoulad v ID zaměstnance (9000001099/9000001063)"},
        {"9553074652;Z;M;;;1;;N;;1000001001",
            "9553074652-M Z - ID zaměstnání není uvedeno|9553074652-M Z - OIČ 1000001001 už má jiná osoba"},
    };
    const qint64 before = Known();
    for (const auto& c : cases) {
        const ImportedIdentifiers imported = Import({c.line});
        // Findings start at index 2, after the title and an empty line.
        EXPECT_EQ(imported.protocol.mid(2, imported.findings).join('|'), c.finding);
        EXPECT_EQ(imported.persons + imported.employments, 0) << c.line;
    }
    EXPECT_EQ(Known(), before);
}

TEST_F(IdentifiersTest, OthersReplaceThoseKnown)
{
    IdentifierColumns columns;
    columns.employments.isWanted = false;
    columns.persons.replaces = true;
    // Nine semicolons put the number in the tenth field; the employment fields stay empty, which
    // passes because employments aren't wanted here.
    const auto line = [](int person, int number) {
        return Value("SELECT kdoRodCislo FROM kdOsoba WHERE kdoId=" + QString::number(person)).ToText() + ";;;;;;;;;"
            + QString::number(number);
    };
    // Each number still belongs to the other person when the import starts, so checking line by
    // line against the stored state would refuse both.
    EXPECT_EQ(Import({line(1001, 1000001002), line(1002, 1000001001)}, columns).persons, 2) << "they were mixed up";
    EXPECT_EQ(Of(1001) + Of(1002), "10000010021000001001");
    EXPECT_EQ(Import({line(1001, 1000007777), line(1002, 1000007777)}, columns).findings, 2) << "nobody knows whose it is";

    columns.persons.clears = true;
    const qint64 before = Known();
    // With clearing on, a file without one valid number must not wipe the stored ones.
    EXPECT_EQ(Import({line(1001, 0)}, columns).findings, 1);
    EXPECT_EQ(Known(), before) << "nothing came, nothing went";
    // Makes the update of the monthly copies fail, so the unchanged count below shows that the
    // whole import is undone, clearing included.
    GetDB().Run("CREATE TRIGGER DiskFull ON zkdOsoba AFTER UPDATE AS THROW 50000, 'Disk je plný', 1");
    EXPECT_THROW(Import({line(1001, 1000001001)}, columns), Error);
    EXPECT_EQ(Known(), before);
    GetDB().Run("DROP TRIGGER DiskFull");
    EXPECT_EQ(Import({line(1001, 1000001001)}, columns).persons, 1);
    // One line was imported, so one number is left: clearing removed those of the persons not in
    // the file.
    EXPECT_EQ(Value("SELECT COUNT(kdoOsobaID) FROM kdOsoba"), 1);
}

TEST_F(IdentifiersTest, TheOtherFormIsShownAsLines)
{
    // The file keeps its .csv name, so the form has to be told by content. The entity, the spaces
    // around 1 and the capitals in a tag test the reading.
    WriteFile(file,
        "<Odpoved xmlns=\"u\"><zamestnanci><Zamestnanec><Jmeno>Jan &amp; syn</Jmeno><RODNECISLO> 1 </RODNECISLO><OIC>9</OIC></Zamestnanec>"
        "</zamestnanci></Odpoved>");
    EXPECT_EQ(ListIdentifiers(file), QStringList("1;;;Jan & syn;;;;;;9"));
    const QString log = SaveIdentifierProtocol({"někdo"}, file);
    // The protocol names persons, so group and others must have no read permission.
    EXPECT_EQ(QFileInfo(log).permissions() & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
}
