#include "efiling/employer_report/announcements.h"
#include "base/error.h"
#include "core/copy_rows.h"
#include "core/query_rows.h"
#include "efiling/employer_report/selection.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/texts.h"

namespace {

// Words: the action's number
constexpr char kAnnounced[] = R"(
client
  @bno = jmhp10057
  name [9]
    @sur = jmhp10053
    @fir = jmhp10054
  birth [9]
    @nam = jmhp10063
    @cit = jmhp10066
  stat [9]
    @cnt = jmhp10067
comp
  @vs = orgVariabilni
)";

void CreateXMLPreZec(XmlText& xml, FilingRecords& records, const QString&)
{
    static const XmlTable table(kAnnounced);
    const XmlText::Element root(xml, "PREZEC", {{"xmlns", SchemaName("PREZEC/2026")}});
    WriteVendor(xml);
    const XmlText::Element employees(xml, "employees");
    while (records.Next()) {
        if (records.Text("jmhp10057").isEmpty()) {
            records.LeaveOut(QStringLiteral("%1 %2: není uvedeno RČ/EČP").arg(records.Text("jmhp10053"), records.Text("jmhp10054")));
            continue;
        }
        const bool isStart = records["jmhp10008"].ToInt() == int(ReportedAction::ExpectedStart);
        const XmlText::Element employee(xml, "employee",
            {{"sqnr", QString::number(records.Number())}, {"act", records.Text("jmhp10008")}, {"idform", records.Text("jmhp10012")},
                {"dat", records.Text("jmhp10005")}, {"predat", isStart ? records.Text("jmhp10223") : QString()}});
        const auto value = [&](const QString& column, const QString& form) {
            return column == "orgVariabilni" ? ShdGlob().Employer().orgVariabilni : records.Text(column, form);
        };
        table.Write(xml, value, XmlTable::AnyOf({records.Text("jmhp10008")}));
    }
}

}

constexpr FilingType kAnnouncements{"PREZEC", "jmhPreZec", "jmhp", "PREZEC", CreateXMLPreZec, nullptr, 1500, nullptr, true, kReportGroup};

namespace {
constexpr char kOfAnnouncement[] = "jmhPreZec A WHERE A.jmhpId=@id AND A.jmhp10008=9 AND NOT EXISTS (SELECT * FROM jmhPreZec N WHERE "
                                   "N.jmhp10012=A.jmhp10012 AND N.jmhp10008=10)";
}

std::vector<int> AnnounceStarts(const QStringList& employments)
{
    std::vector<int> made;
    GetDB().RunInTransaction([&] {
        std::vector<NewFiling> records;
        QueryRows rows("SELECT kdoId, kdoPrijmeni, kdoJmeno, ISNULL(NULLIF(kdoCisloPojSZ, ''), kdoRodCislo) AS CisloPojSZ, kdoRodJmeno, "
                       "kdoRodMisto, S.* FROM ("
            + ReportableEmployments(ReportedAction::ExpectedStart)
            + ") S INNER JOIN kdaPracPom K ON K.kdaId=S.kdaId INNER JOIN kdOsoba ON "
              "kdoId=kda_kdoId WHERE S.kdaId IN ("
            + employments.join(',') + ") ORDER BY S.kdoInternalName, S.kdaId");
        while (rows.Next())
            records.push_back({{"jmhp_obdId", ShdGlob().CurrentPeriod().obdId}, {"jmhp_kdoId", rows["kdoId"]},
                {"jmhp_kdaId", rows["kdaId"]}, {"jmhp10005", GetDB().GetServerDate()}, {"jmhp10008", int(ReportedAction::ExpectedStart)},
                {"jmhp10012", NewGuidString()}, {"jmhp10053", rows["kdoPrijmeni"]}, {"jmhp10054", rows["kdoJmeno"]},
                {"jmhp10057", rows["CisloPojSZ"]}, {"jmhp10063", rows["kdoRodJmeno"]}, {"jmhp10066", rows["kdoRodMisto"]},
                {"jmhp10067", rows["Stat"]}, {"jmhp10223", rows["DatNastup"]}});
        RequireAllChosen(qint64(records.size()), employments);
        made = AddFilings(kAnnouncements, records);
        return true;
    });
    return made;
}

bool CanTellNotStarted(int announcement) { return GetDB().Exists(kOfAnnouncement, {{"id", announcement}}); }

int TellNotStarted(int announcement)
{
    int made = 0;
    GetDB().RunInTransaction([&] {
        if (!CanTellNotStarted(announcement)) throw Error(QStringLiteral("Nenastoupení k tomuto záznamu už oznámil někdo jiný."));
        CopyRows("jmhPreZec", "jmhpId=@id",
            {{"jmhp10008", QString::number(int(ReportedAction::ExpectedNotStarted))}, {"jmhp10005", "GETDATE()"}, {"jmhp_eipId", "NULL"},
                {"jmhpKOdeslani", "NULL"}},
            {{"id", announcement}});
        made = int(GetDB().GetMaxInt("jmhPreZec", "jmhpId"));
        return true;
    });
    return made;
}
