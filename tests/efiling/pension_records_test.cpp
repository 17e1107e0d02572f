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
    puts(qPrintable(Offered(PensionRecordKind::Standard).join(' ')));
    puts(qPrintable(Offered(PensionRecordKind::Extraordinary).join(' ')));
    BuildPensionRecords(202605, Offered(PensionRecordKind::Standard));
    puts(qPrintable(Lines("1=1")));
    BuildPensionRecords(202605, Offered(PensionRecordKind::Extraordinary));
    puts(qPrintable(Lines("rel_kdaId IN (1031,1049,1006)")));
    puts(qPrintable(
        Rows("SELECT rel_kdaId, zprPriznak, zprZprava FROM infProtokol INNER JOIN relDP ON relId=zpr_kdaId WHERE zprUloha='RELDP'")
            .join('\n')));
}
