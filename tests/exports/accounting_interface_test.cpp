// What an outside accounting system finds in its tables.
#include "base/formats.h"
#include "calculated_month.h"
#include "exports/accounting_interface.h"
#include "exports/interface_definition.h"
#include "payroll/calc/sample_months.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/shared_data.h"
#include <test_session.h>

// Sets up an outside system that has used batches 1 and 2, the definition of the interface, four
// entries and five orders. The first export therefore lands in batch 3, which is the one Lines()
// reads. Messages go to clerk and the payment dialog is answered by a function, so nothing waits
// for a person.
struct InterfaceTest : DatabaseTest {
    std::shared_ptr<TdmoShdGlob> shared;
    QStringList said; // messages, in their order
    QString refused; // a question that says so is answered with no

    struct Clerk : Observer {
        InterfaceTest& test;
        explicit Clerk(InterfaceTest& of)
            : test(of)
        {
        }
        // With refused empty, each question gets Yes. The text is recorded first, so a refused
        // question is in said as well.
        DialogResult ShowMessage(const Message& message) override
        {
            test.said.append(message.text);
            return !test.refused.isEmpty() && message.text.contains(test.refused) ? DialogResult::No : DialogResult::Yes;
        }
    } clerk{*this};
    // Stands after clerk, as members are initialised in the order of their declaration. Keeps the
    // previous observer for the destructor, which must put it back before clerk is gone.
    Observer* before = SetObserver(&clerk);

    InterfaceTest()
        : DatabaseTest(payroll::LiveSampleMonths)
    {
        shared = MakeShdGlob();
        // The outside system knows the company and two ways of payment.
        GetDB().Run("INSERT INTO ie_data_line_tab (EXECUTE_BATCH_ID,LINE_ID,SCHEMA_ID,S1,S2) VALUES (1,1,'COMPANY','10',NULL),"
                    "(2,1,'PAYMENT_WAY','10','BANKA'),(2,2,'PAYMENT_WAY','10','HOTOVOST')");
        GetDB().Run("INSERT INTO ie_execute_batch_tab (EXECUTE_BATCH_ID) VALUES (2)");
        CreateIfsDefinition();
        // The first two can be exported: 1500.5-300=1200.5. The third has no amount and the fourth
        // is an error row.
        GetDB().Run("INSERT INTO vucUcto (vuc_obdId,vucPomRad,vucNazevUct,vucUcet1,vucUcet2,vucHS1,vucPen,vucErr_Id) VALUES "
                    "(202605,10,'Hrubé mzdy','521000','331000','100',1500.5,NULL),(202605,20,'Oprava','331000','336100',NULL,-300,NULL),"
                    "(202605,30,'Vyrovnáno','331000','336100',NULL,NULL,NULL),(202605,NULL,NULL,NULL,NULL,NULL,NULL,7)");
        // Two orders are to go out, 20000 and 5000.25. The 77 isn't marked for sending, the 88 has
        // type 120 and the 99 is an advance.
        GetDB().Run(
            "INSERT INTO vhpPriBanka (vhp_obdId,vhpZaloha,vhpTyp,vhpCastka,vhpUcet2,vhpBanka,vhpVariabilni,vhpKPrenosu,vhpKOdeslani) "
            "VALUES (202605,0,12,20000,'63799075','0100','1001',1,1),(202605,0,12,5000.25,'18','0800','',1,1),"
            "(202605,0,12,77,'18','0800','',1,0),(202605,0,120,88,'18','0800','',1,1),(202605,1,12,99,'18','0800','',1,1)");
        SetIfsPaymentDialog([] { return IfsPayment{"BANKA", QDate(2027, 1, 5)}; });
    }
    ~InterfaceTest() override
    {
        SetIfsPaymentDialog({});
        SetObserver(before);
    }

    static QStringList Lines(const char* columns)
    {
        return Rows(QStringLiteral("SELECT %1 FROM ie_data_line_tab WHERE EXECUTE_BATCH_ID=3 ORDER BY LINE_ID").arg(columns));
    }
    static QString Batches() { return Rows("SELECT EXECUTE_BATCH_ID,DESCRIPTION,NEXT_LINE_ID FROM ie_execute_batch_tab").join(' '); }
};

TEST_F(InterfaceTest, EntriesArriveWithBothSides)
{
    EXPECT_TRUE(ExportToIfs({.period = 202605}, "D"));
    EXPECT_EQ(said, QStringList("Export úspěšně dokončen.\r\n\r\nPřevedeno 2 záznamů a 1200,50 Kč\r\n\r\nZapsat do databáze?"));
    // A header, then a debit and a credit line for each entry. An amount below zero stays on its
    // side with its sign and has Y in S19.
    EXPECT_EQ(Lines("LINE_ID,IE_DATA_LINE_STATUS,SCHEMA_ID,PART_NO,MASTER_ID,S1,S2,S5,S11,S19,N1,N2,N3,N4,N5,N6,D1"),
        QStringList({"1|READY|VOUCHER|0||10|MZD|N|||0|2026|5||||31.05.2026", "2|DETAIL|VOUCHER|1|1|521000|100||CZK|N|||1500,5||1500,5||",
            "3|DETAIL|VOUCHER|1|1|331000|||CZK|N||||1500,5||1500,5|", "4|DETAIL|VOUCHER|1|1|331000|||CZK|Y|||-300||-300||",
            "5|DETAIL|VOUCHER|1|1|336100|||CZK|Y||||-300||-300|"}));
    // Five lines were written, so the next is 6.
    EXPECT_EQ(Batches(), "2|| 3|Mzdy KORVAT-202605|6");

    refused = "byl již proveden";
    EXPECT_TRUE(ExportToIfs({.period = 202605}, "D")) << "nothing failed";
    EXPECT_EQ(said.last(), "Export zvoleného období byl již proveden. Exportovat znovu?");
    EXPECT_EQ(Value("SELECT MAX(EXECUTE_BATCH_ID) FROM ie_execute_batch_tab").ToInt(), 3);
}

TEST_F(InterfaceTest, OrdersCountAsSentOnceTheyAreWritten)
{
    const auto waiting = [] { return Rows("SELECT COUNT(*) FROM vhpPriBanka WHERE vhpKOdeslani=1").join(' '); };
    // Constants and columns of each kind, beside the usual items; what is no number or date counts as 0
    GetDB().Run("INSERT INTO ifsParams (ifsId,ifsParamType,ifsStrana,ifsItem,ifsPMItem,ifsPMItemType) VALUES (90,'P',0,'n7','1,5',2),"
                "(91,'P',0,'n8','x',2),(92,'P',0,'d2','31.12.2026',2),(93,'P',0,'d3','x',2),(94,'P',0,'d4','vhpDtSplat',1),"
                "(95,'P',0,'s20','Obchod',2)");
    // With a due date in one order, item d4 shows a date in one line and stays empty in the other.
    GetDB().Run("UPDATE vhpPriBanka SET vhpDtSplat='20270110' WHERE vhpCastka=20000");
    // A No to the last question must leave the orders and the batches as they were.
    refused = "Zapsat do databáze?";
    ExportToIfs({.period = 202605}, "P");
    EXPECT_EQ(waiting(), "4");
    EXPECT_EQ(Batches(), "2||");

    refused.clear();
    Formats::SetCurrent(Formats::ForLanguage(1033)); // definitions are Czech in any case
    EXPECT_TRUE(ExportToIfs({.period = 202605}, "P"));
    // Back to Czech before the rows are compared, as the expected texts have decimal commas and
    // Czech dates.
    Formats::SetCurrent(Formats::ForLanguage(1029));
    EXPECT_EQ(Lines("S1,SUBSTRING(S2,1,1)+RIGHT(S2,5),S3,S4,S6,S9,S11,S12,N1,D1"),
        QStringList(
            {"10|P-0001|1001|0100|63799075|FALSE|BANKA|*|20000|05.01.2027", "10|P-0002||0800|18|FALSE|BANKA|*|5000,25|05.01.2027"}));
    // Items of type 2 are constants and those of type 1 name a column. The constant 'x' gives 0,
    // which as a date is 30.12.1899, while an empty column stays empty.
    EXPECT_EQ(
        Lines("N7,N8,D2,D3,D4,S20"), QStringList({"1,5|0|31.12.2026|30.12.1899|10.01.2027|Obchod", "1,5|0|31.12.2026|30.12.1899||Obchod"}));
    // The date from the dialog replaces 10.01.2027 in the order, though item d4 above still
    // carries the old date: a line takes its values before the order is updated.
    EXPECT_EQ(
        Rows("SELECT vhpCastka,vhpDtSplat FROM vhpPriBanka WHERE vhpOdeslano=1"), QStringList({"20000|05.01.2027", "5000,25|05.01.2027"}));
    EXPECT_EQ(waiting(), "2") << "lists of people, advances";
    // Another export, within the same minute
    GetDB().Run("UPDATE vhpPriBanka SET vhpKOdeslani=1 WHERE vhpCastka=77");
    ExportToIfs({.period = 202605}, "P");
    // S2 has to differ between the two batches too, so a count that starts from 0001 in each isn't
    // enough.
    EXPECT_EQ(Rows("SELECT S2 FROM ie_data_line_tab WHERE S2 LIKE 'P2%' GROUP BY S2 HAVING COUNT(*)>1"), QStringList());
    EXPECT_EQ(LastIfsPaymentWay(), "BANKA");
    EXPECT_EQ(IfsPaymentWays(), QStringList({"BANKA", "HOTOVOST"}));
}

TEST_F(InterfaceTest, WrongItemsAreNamed)
{
    constexpr struct {
        const char *kind, *change;
    } kCases[] = {
        {"D", "ifsPMItem='vucNeni' WHERE ifsItem='s2'"}, // the payroll has no such column
        {"D", "ifsItem='s101' WHERE ifsItem='s2'"}, // nor the outside system
        {"D", "ifsItem='SCHEMA_ID' WHERE ifsItem='s2'"},
        {"P", "ifsPMItem='Payment_date' WHERE ifsItem='s11'"}, // no text
        {"P", "ifsItem='n7' WHERE ifsItem='s4' AND ifsPMItem='vhpBanka'"},
    };
    // Text in a column isn't excused as a constant is: 'KB' from vhpBanka in the numeric n7 is an
    // error, where the constant 'x' counted as 0.
    GetDB().Run("UPDATE vhpPriBanka SET vhpBanka='KB'");
    for (const auto& [kind, change] : kCases) {
        SCOPED_TRACE(change);
        // Undoes the change of the previous case.
        CreateIfsDefinition();
        const QString items = QString::fromUtf8(change);
        // Taken before the update, since some changes rename the very ifsItem that the condition
        // looks for.
        const int id =
            int(Value("SELECT ifsId FROM ifsParams" + items.mid(items.indexOf(" WHERE")) + " AND ifsParamType='" + kind + "'").ToInt());
        GetDB().Run("UPDATE ifsParams SET " + items + " AND ifsParamType='" + kind + "'");
        EXPECT_FALSE(ExportToIfs({.period = 202605}, kind));
        EXPECT_EQ(said.last(), QStringLiteral("Chyba v definici vazby KORVAT - IFS\r(řádek %1)\r\rExport neproveden").arg(id));
        EXPECT_EQ(Batches(), "2||");
    }
    GetDB().Run("DELETE FROM ifsParams WHERE ifsParamType='D'");
    EXPECT_FALSE(ExportToIfs({.period = 202605}, "D"));
    EXPECT_EQ(said.last(), "NEDEFINOVÁNO");
}

// Somebody sends an order while the question is open.
TEST_F(InterfaceTest, OrderSentMeanwhileIsNotPaidTwice)
{
    SetIfsPaymentDialog([] { return IfsPayment{"BANKA", QDate(2027, 1, 5)}; });
    // Plays the other user. The question comes after the orders are collected and before they are
    // written, so a change made here falls between the two.
    struct : Observer {
        DialogResult ShowMessage(const Message& message) override
        {
            if (message.text.contains("Zapsat")) GetDB().Run("UPDATE vhpPriBanka SET vhpKOdeslani=0, vhpOdeslano=1 WHERE vhpCastka=20000");
            last = message.text;
            return DialogResult::Yes;
        }
        QString last;
    } other;
    SetObserver(&other);
    EXPECT_FALSE(ExportToIfs({.period = 202605}, "P"));
    // The local observer dies at the end of this test, before the fixture's destructor runs, so it
    // can't stay set.
    SetObserver(&clerk);
    EXPECT_EQ(other.last, "Údaje mezitím změnil jiný uživatel.\r\n\r\nExport neproveden");
    EXPECT_EQ(Batches(), "2||");
}

TEST_F(InterfaceTest, KeptBonusesAreSummedByTheirKind)
{
    // 951 and 953 make up NORM, 100+20.5=120.5; 952 is QUALITY, and 500 isn't exported.
    GetDB().Run(
        "INSERT INTO mdZadrzeno (mdz_obdId,mdz_kdaId,mdz_mdkodId,mdzPenRuc) SELECT 202605,kdaId,code,amount FROM (SELECT TOP 1 kdaId "
        "FROM zkdaPracPom WHERE kda_obdId=202604 ORDER BY kdaId) E CROSS JOIN (VALUES (951,100),(953,20.5),(952,7),(500,9)) C "
        "(code,amount)");
    GetDB().Run("UPDATE mdZadrzeno SET mdz_obdId=202604");
    EXPECT_TRUE(ExportToIfs({.period = 202604}, "B"));
    EXPECT_EQ(Lines("S1,S3,N1,N2,N3,SCHEMA_ID"), QStringList({"10|NORM|2026|4|120,5|PERSON_BONUS", "10|QUALITY|2026|4|7|PERSON_BONUS"}));
}

TEST_F(InterfaceTest, DefinitionIsMadeAnewAndNumberingMoves)
{
    const auto content = [](const char* item) {
        return Value(QStringLiteral("SELECT ifsPMItem FROM ifsParams WHERE ifsItem='%1'").arg(item)).ToText();
    };
    EXPECT_EQ(CountIfsItems(), 36);
    EXPECT_FALSE(IsIfsItem("UCTO")) << "somebody has to want it";
    GetDB().Run("UPDATE ifsParams SET ifsPMItem='VYP' WHERE ifsItem='Voucher_type'");
    GetDB().Run("DELETE FROM ifsParams WHERE ifsParamType='P' AND ifsItem='s1'");
    // Making D anew leaves the altered Voucher_type as it is.
    CreateIfsDefinition("D");
    EXPECT_EQ(content("Voucher_type"), "VYP");
    CreateIfsDefinition("S");
    // UCTO was no item until S was made on request. PLATBY still isn't one, as s1 of type P was
    // deleted above.
    EXPECT_TRUE(IsIfsItem("UCTO"));
    EXPECT_FALSE(IsIfsItem("PLATBY")) << "an item lacks";
    EXPECT_TRUE(IsIfsItem("ZAMEST"));

    // The highest batch is 2: 3 would come next anyway, 2 is in use, and 40 needs a dummy batch
    // with that number, after which 41 follows.
    EXPECT_EQ(MoveIfsNumbering(3), BatchNumbering::Fits);
    EXPECT_EQ(MoveIfsNumbering(2), BatchNumbering::Taken);
    EXPECT_EQ(MoveIfsNumbering(40), BatchNumbering::Moved);
    EXPECT_EQ(Batches(), "2|| 40|Fiktivní dávka|0");
    EXPECT_EQ(NextIfsBatchId(), 41);
}
