/*
 * Builds XML forms about single employees and compares them with a reviewed file, then checks
 * which requests are refused and with what words. The fixture puts five days of code 3190 on
 * employments 1033 and 1053 and calculates the month; the tests write to one path and read it back
 * through Text(). Requests come either straight from a FormRequest or from kept rows of
 * sszOstatniXML.
 */
#include "../exports/calculated_month.h"
#include "efiling/documents/single_forms.h"
#include "filing_session.h"

struct SingleFormsTest : FilingSession {
    const QString file = folder.filePath("podání.xml");

    SingleFormsTest()
    {
        // The ampersand has to be escaped in XML, so forms that carry the name test that too.
        GetDB().Run("UPDATE sysOrganiz SET orgNazev='Novák & syn'");
        GetDB().Run("INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mda_saaId, mdaHod, mdaDny) SELECT kdaId, 3190, kdaHs_hsId, "
                    "kda_saaId, 40, 5 FROM kdaPracPom WHERE kdaId IN (1033, 1053)");
        CalculateMonth();
    }
    FormRequest Request(const QStringList& employments) const
    {
        return {
            .from = 202605, .to = 202605, .code = 3190, .contact = 1002, .place = "Žďár", .day = {2026, 6, 3}, .employments = employments};
    }
    QString Text() const { return QString::fromUtf8(ReadFile(file)).remove('\r'); }
};

TEST_F(SingleFormsTest, EachFormIsWrittenAsReviewed)
{
    QString all;
    for (const SingleForm& form : SingleForms()) {
        FormRequest request = Request(form.several ? QStringList{"1033", "1053", "1001"} : QStringList{"1018"});
        if (!form.several) request.from = request.to = 202604;
        // Starts in March, so that a period of several months is compared as well.
        if (QString(form.root) == "PZSL") request.from = 202603;
        BuildFormXml(form, request, file);
        EXPECT_TRUE(Text().startsWith("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"));
        // The header line was checked above and is left out, so that the forms stand one behind
        // the other as in the reviewed file.
        all += Text().section('\n', 1) + '\n';
    }
    const QString reviewed = kit::source("tests/efiling/data/single_forms.xml");
    EXPECT_EQ(all, QString::fromUtf8(ReadFile(reviewed)));
    EXPECT_TRUE(all.contains("<castka>24708</castka>"));
}

TEST_F(SingleFormsTest, NothingFalseIsConfirmed)
{
    // Has to survive the refusals below, so a request must be checked before anything is written.
    WriteFile(file, "dřívější");
    const auto refusal = [&](const char* root, const FormRequest& request) {
        try {
            BuildFormXml(FindSingleForm(root), request, file);
            return QString();
        } catch (const Error& error) {
            return error.Text();
        }
    };
    FormRequest request = Request({"1018"});
    request.from = 202512;
    EXPECT_TRUE(refusal("PZOUVZ", request).contains("jeden kalendářní rok"));
    request.from = 0;
    EXPECT_EQ(refusal("PVPTM", request), "Není uvedeno období od");
    EXPECT_EQ(refusal("HPUUND", Request({})), "Není vybrán žádný zaměstnanec");
    EXPECT_EQ(refusal("HPUUND", Request({"4711"})), "Tabulka pracovních poměrů neobsahuje vybrané");
    EXPECT_EQ(ReadFile(file), "dřívější");

    // Two lines of the discount make one month
    GetDB().Run("INSERT INTO vpaVyplPaska (vpa_obdId, vpa_kdaId, vpa_kdoId, vpa_mdkodId, vpaPen) SELECT 202604, 1018, 1018, 7003, 1 FROM "
                "(VALUES (1), (2)) T (n)");
    request = Request({"1018"});
    // March to May gives three opak elements. The discount is entered for April alone, and its two
    // lines still give a single Ano.
    request.from = 202603;
    EXPECT_EQ(refusal("PZSL", request), "");
    EXPECT_EQ(Text().count("<opak>"), 3);
    EXPECT_EQ(Text().count("<sleva_uplatnena>Ano<"), 1);
}

TEST_F(SingleFormsTest, KeptRequestsShareTheirMonth)
{
    // Only the first id is returned; the second record is taken to have the next one.
    const int first = CreateFilingRecords("ZOUPNM", {"1033", "1053"});
    const std::vector<int> both{first, first + 1};
    const auto refusal = [&] {
        try {
            WriteRefundRequestFile(both, first, file);
            return QString();
        } catch (const Error& error) {
            return error.Text();
        }
    };
    EXPECT_EQ(Rows("SELECT oepKontakt_kdoId FROM sszOstatniXML"), (QStringList{"1002", "1002"}));
    EXPECT_EQ(refusal(), "Není uvedeno období od");
    // Only the first record gets a month and a code, and the second, still without them, goes
    // along with it.
    GetDB().Run("UPDATE sszOstatniXML SET oep_obdId=202605, oep_mdkodId=3190 WHERE oepId=@first", {{"first", first}});
    EXPECT_EQ(refusal(), "");
    EXPECT_EQ(Text().count("<nahrada>5</nahrada>"), 2);
    EXPECT_TRUE(Text().contains("<castka>24708</castka>"));
    GetDB().Run("UPDATE sszOstatniXML SET oep_obdId=202604 WHERE oepId<>@first", {{"first", first}});
    EXPECT_EQ(refusal(), "Jsou vybrána různá období!");
    // The months still differ, 202605 and 202604, so the new message shows that types are compared
    // first.
    GetDB().Run("UPDATE sszOstatniXML SET oepTyp='JINÝ' WHERE oepId<>@first", {{"first", first}});
    EXPECT_EQ(refusal(), "Jsou vybrány různé typy podání!");
}
