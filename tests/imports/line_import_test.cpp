// What an earlier program left, taken over from text files.
#include "import_test.h"
#include "imports/structured_imports.h"

struct LineImportTest : ImportTest {
    // Answers what the protocol says between its first and its last line.
    QStringList Run(const char* name, const QString& text, int headerLines = 0, const QString& boundTo = {})
    {
        const auto found =
            std::ranges::find_if(StructuredImports(), [&](const StructuredImport& one) { return std::string_view(one.name) == name; });
        LineImport import = found->prepare(found->layout(), boundTo);
        import.headerLines = headerLines;
        ImportProtocol protocol;
        observer.messages.clear();
        written = RunLineImport(Write(text), import, protocol);
        return protocol.Text().split("\r\n").mid(1);
    }
    int written = 0;
};

TEST_F(LineImportTest, VacationBalancesAreWrittenAfterAYes)
{
    const QString file = "Číslo;Nárok\n\n1002;160;160;8;120,5;0;0;0\n1003;160;160\n9999;1;1;1;1;1;1;1\n";
    const QString balances = "SELECT kdaDovMin, kdaDovBez FROM kdaPracPom WHERE kdaId=1002";
    const QStringList before = Rows(balances);
    const QStringList refused = {"Řádek 4: Chybí sloupec 4.", "Řádek 5: Nenalezeno kdaCisPrac = \"9999\""};

    observer.answer = DialogResult::No;
    EXPECT_EQ(Run("Dovolená", file, 1), refused + QStringList("Konec. Počet záznamů k zápisu: 0"));
    EXPECT_EQ(observer.messages, QStringList({"Počet záznamů k zápisu: 1.\r\nZapsat do databáze? ", "Zapsat chybový log?"}));
    EXPECT_EQ(Rows(balances), before);

    observer.answer = DialogResult::Yes;
    EXPECT_EQ(Run("Dovolená", file, 1), refused + QStringList("Konec. Počet záznamů k zápisu: 1"));
    EXPECT_EQ(Rows(balances), QStringList("8|120,5"));
    EXPECT_EQ(QDir(folder.path()).entryList({"PrevodDovolena_*.log"}).size(), 1);

    EXPECT_EQ(Run("Dovolená", "1002;1;1;1;1;1;1;1\n1003;1;1;1;osm;1;1;1"), QStringList("Konec. Počet záznamů k zápisu: 0"));
    EXPECT_EQ(observer.messages.value(0), "Řádek 2: 1003;1;1;1;osm;1;1;1\r\nValue 'osm' is not a valid number.");
    EXPECT_EQ(Rows(balances), QStringList("8|120,5")) << "one bad value stops all";
}
