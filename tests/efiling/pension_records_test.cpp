#include "../exports/calculated_month.h"
#include "efiling/documents/filing_types.h"
#include "efiling/documents/pension_records.h"
#include "filing_session.h"

namespace {

struct PensionRecordsTest : FilingSession {
    const FilingType& type = LookupFilingType("RELDP");
    static QStringList Offered(PensionRecordKind kind)
    {
        return Rows("SELECT kdaId FROM (" + EmploymentsWithoutRecordSQL(kind, 202605).section(" ORDER BY ", 0, -2) + ") E ORDER BY kdaId");
    }
    static QString Lines(const char* condition)
    {
        return Rows(
            QStringLiteral("SELECT relTyp, relpKod1+relpKod2+relpKod3, relpDatumOd, relpDatumDo, relpDnyCinn, relpDobyVylouc, "
                           "relpDobyOdecet, relpVymerZaklad, ISNULL(relpM1,'-')+ISNULL(relpM2,'-')+ISNULL(relpM3,'-')+ISNULL(relpM4,"
                           "'-')+ISNULL(relpM5,'-') FROM relDP INNER JOIN relPrubehPoj ON relp_relId=relId WHERE %1 ORDER BY relpId")
                .arg(condition))
            .join('\n');
    }
};

}

TEST_F(PensionRecordsTest, TheYearOfWhoLeft)
{
    CalculateMonth();
    EXPECT_EQ(Offered(PensionRecordKind::Standard), QStringList{"1059"});
    const QStringList others = Offered(PensionRecordKind::Extraordinary);
    EXPECT_EQ(others.size(), 60);
    const std::vector<int> left = BuildPensionRecords(202605, {"1059"});
    EXPECT_EQ(Lines("1=1"), "02|1++|01.01.2026|15.05.2026|135|0|0|146068|-----");
    EXPECT_EQ(Offered(PensionRecordKind::Standard), QStringList());
    EXPECT_THROW(BuildPensionRecords(202605, {"1059"}), Error) << "a colleague was faster";
    BuildPensionRecords(202605, others);
    EXPECT_EQ(Lines("rel_kdaId IN (1006,1031,1049)"),
        "01|1++|01.01.2026|31.05.2026|31|0|0|12409|-XXXX\n"
        "01|1++|01.01.2026|31.05.2026|151|24|0|129046|-----\n"
        "01|AD+|01.01.2026|31.05.2026|151|0|0|53200|-----");
    EXPECT_EQ(Rows("SELECT relId FROM relDP WHERE relCorrect=0"), QStringList());

    // A corrective one has the lines of the other, and names its day; it can be corrected, too.
    const int correction = CorrectPensionRecord(CorrectPensionRecord(left[0]));
    EXPECT_EQ(Rows("SELECT relTyp FROM relDP WHERE rel_kdaId=1059 ORDER BY relId"), (QStringList{"02", "52", "52"}));
    FilingRecords records(type, {correction});
    XmlText xml;
    type.write(xml, records, "ELDP09");
    const QString document = xml.Text();
    EXPECT_TRUE(document.contains("typ=\"52\" dre=\"")) << document.toStdString();
    EXPECT_TRUE(document.contains("<items coun=\"1\" sinc=\"146068\">")
        && document.contains("<t1 row=\"1\" cod=\"1++\" sre=\"N\" fro=\"2026-01-01\" to=\"2026-05-15\" din=\"135\" inc=\"146068\"/>"))
        << document.toStdString();
}
