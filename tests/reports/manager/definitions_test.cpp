// What administrators do with reports: copies, names, deletions.
#include "report_test.h"
#include "reports/manager/file_report.h"
#include "reports/manager/report_definitions.h"
#include "reports/manager/report_tree.h"
#include <QRegularExpression>
#include <table_workbook.h>

namespace {

// Pads on the right to 32 characters: "R1" becomes R1 and thirty zeros. StoreCentres widens its
// short keys the same way, and the two have to agree for lookups to hit.
QString Key(const QString& name) { return name.leftJustified(32, '0'); }

// Centres with their employments: a layout, texts in two languages, a filter, an order, a parameter and what was hidden or removed.
void StoreCentres()
{
    // Keys are written as a capital and a digit and widened at the end. Some rows are there to be
    // passed over: a removed control, a removed and a hidden filter, a removed order. The set
    // called Strediska1 takes the first name that a copy of Strediska would get, and the screen's
    // list dstSeznam must not count as a set of the report.
    QString sql = R"(
        INSERT INTO _Forms (frmID,frmName,frmType) VALUES ('F1','centres',1)
        INSERT INTO _FormView (frvID,frv_frmID) VALUES ('F1','F1')
        INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntShortcut,lntLongText) VALUES
          (3,1029,'F1','Střediska','Stř','Dlouhé jméno'),(3,1033,'F1','Centres',NULL,NULL),(4,1029,'C1','Strediska: [pages]',NULL,NULL),
          (4,1033,'C1',NULL,NULL,'Strediska, last [strediska.hsCislo]'),(4,1029,'C2','Pryč',NULL,NULL),(16,1029,'T1','Bez 300','x',NULL),
          (16,1029,'T2','Smazaný',NULL,NULL),(16,1029,'T3','Skrytý',NULL,NULL),(19,1029,'G1','Od konce',NULL,NULL)
        INSERT INTO _FormControls (frcID,frc_frvID,frcFieldName,frcValidation,frcValid) VALUES
          ('C1','F1','Nadpis',NULL,1),('C2','F1','Pryc',NULL,0),('C3','F1','Pozn','True',1)
        INSERT INTO _ReportTextsLang (rtlID,rtl_frcID,rtl_lngID,rtlText) VALUES ('X1','C3',1029,'{\rtf1 Do [Strediska.hsCislo]}')
        INSERT INTO _SqlCommands (sqcID,sqcCommand,sqcMasterPart,sqcDetailPart,sqcList) VALUES
          ('Q1','SELECT hsId, hsCislo FROM cisStred WHERE hsId IN (2,4,5) ORDER BY LEN(hsCislo)','m','d',0),
          ('Q2','SELECT kdaHs_hsId, kdaCisPrac FROM kdaPracPom WHERE kdaCisPrac<1020 ORDER BY kdaCisPrac',NULL,NULL,0),
          ('Q3','SELECT 1 AS FilterID',NULL,NULL,0)
        INSERT INTO _Reports (repID,rep_frmID,rep_rptID,rep_sqcID,rep_pkgID,repNote,repAvoidEditExport,repTemplate) VALUES
          ('R1','F1',1,'Q3','MZDL','Poznámka',1,@layout)
        INSERT INTO _DataSets (dstID,dstName,dstType,dst_sqcID,dstParent_dstID,dstRelationKeys) VALUES
          ('D1','Strediska',2,'Q1',NULL,NULL),('D2','Pomery',2,'Q2','D1','kdaHs_hsId=hsId'),('D3','Strediska1',2,NULL,NULL,NULL),
          ('D4','dstSeznam',1,NULL,NULL,NULL)
        INSERT INTO _Reports2DataSets (rep2dst_repID,rep2dst_dstID,rep2dstDefault) VALUES ('R1','D1',1),('R1','D2',0),('R1','D4',0)
        INSERT INTO _OrderByGroup (obgID,obgObjectID,obgValid) VALUES ('G1','R1',1),('G2','R1',0)
        INSERT INTO _OrderByItems (obiID,obi_obgID,obiDataSet,obiOrderBy) VALUES ('I1','G1','STREDISKA','hsCislo DESC')
        INSERT INTO _Filters (fltID,fltObjectID,fltType,fltPublic,fltFilter,fltValid) VALUES
          ('T1','R1',2,1,'hsCislo<>''300''',1),('T2','R1',2,1,'1=0',0),('T3','R1',2,1,'1=0',1)
        INSERT INTO _FilterExt (fleID,fleOrder,fleHidden) VALUES ('T1',7,0),('T2',1,0),('T3',2,1)
        INSERT INTO _FiltersColumn (flcID,flc_fltID,flcRow,flcColumn) VALUES ('L1','T1',1,'hsCislo')
        INSERT INTO _DataSetParams (dspID,dspCode) VALUES ('P1','LIMIT')
        INSERT INTO _Dsp2Object (dspo_dspID,dspoObjectID,dspoOrder) VALUES ('P1','R1',3))";
    // Matches a quoted capital with one digit, such as 'F1'. Values like 'MZDL' or ''300'' don't
    // fit and stay as they are.
    static const QRegularExpression keys("'([A-Z]\\d)'");
    // The name of the data set stands here both as a reference, in varying case, and as plain
    // words: in text, in quoted strings and in a template string. Renaming has to tell them apart,
    // and the printed words would show a mistake.
    const QString layout = R"(object centres: FwReport
  object T: Title
    Height = '900'
    object Nadpis: Text
      At = '0 0 9000 500'
      Text = 'x'
    end
  end
  object Strediska: List
    Data = 'strediska'
    object R: Row
      Height = '400'
      If = 'Strediska.hsCislo != ''Strediska.100'' && [Strediska].length'
      object A: Text
        At = '0 0 9000 400'
        Text = 'Strediska [STREDISKA.hsCislo] [Strediska.hsCislo + "Strediska" + `Strediska ${Strediska.hsId}`] [sum(Strediska.hsId)]'
      end
      object Pozn: Rich
        At = '0 0 9000 400'
        Text = 'x'
      end
    end
    object P: List
      Data = 'Pomery'
      object R: Row
        Height = '400'
        object B: Text
          At = '0 0 9000 400'
          Text = '[Pomery.kdaCisPrac]'
        end
      end
    end
  end
end)";
    // The pattern has one group, so Qt reads the \1 before the zeros as group 1 and not as group
    // 10. With ten groups or more that would change. The layout travels as a parameter, so the
    // replacement doesn't touch its quoted texts.
    GetDB().Run(sql.replace(keys, "'\\1" + QString(30, '0') + '\''), {{"layout", layout.toUtf8()}});
}

}

// Each test starts with the report of StoreCentres in the database, stored after the base fixture
// is ready. Changes are judged in two ways: Printed gives the whole text of a report, to compare
// it before and after or with its copy, and Stored with ExpectStored compares the rows of the
// tables.
struct DefinitionsTest : ReportTest {
    const QString report = Key("R1");
    DefinitionsTest() { StoreCentres(); }

    // Starts from the original's own definition and changes the name and the group. As "centres"
    // is taken, the free name comes out as "centres1".
    QString Copy(bool dataSets)
    {
        ReportDefinition definition = ReadReportDefinition(report);
        definition.name = FreeReportName(definition.name);
        definition.objectGroup = kBaseObjectGroupID;
        return CopyReport(report, definition, dataSets);
    }

    // Every page's texts, ordered and narrowed by what the report offers
    QString Printed(const QString& repID, int language)
    {
        // The report is asked for by name, and a copy has another name than the original, so it is
        // read from the definition first.
        ReportRun run{.code = ReadReportDefinition(repID).name, .language = language, .choices = ReportChoices()};
        // The first order offered is the valid one, by hsCislo descending. The removed group must
        // not be in the list.
        run.choices->sortGroup = ReadSortGroups(repID).at(0).id;
        const std::vector<StoredChoice> filters = ReadReportFilters(repID);
        EXPECT_EQ(filters.size(), 1u); // neither the hidden nor the removed one
        run.choices->condition = filters.at(0).condition;
        // The condition has to be applied to this report's own default set, which is called
        // Strediska2 in a copy that has its own sets.
        run.choices->filteredSet = ReadDefaultSet(repID);
        QString text;
        for (const ReportPage& page : manager.MakeReport(run)->Pages().pages)
            for (const PageItem& item : page.items) text += item.text + '|';
        return text;
    }
    static QString ReadDefaultSet(const QString& repID)
    {
        // Without a default set the result is an empty string, since value(0) doesn't fail on an
        // empty list.
        return Rows("SELECT dstName FROM _DataSets INNER JOIN _Reports2DataSets ON rep2dst_dstID=dstID WHERE rep2dstDefault=1 AND"
                    " rep2dst_repID='"
            + repID + '\'')
            .value(0);
    }

    // All that is stored of screens, reports and rights
    static QMap<QString, QStringList> Stored()
    {
        QMap<QString, QStringList> tables;
        // Takes the tables whose names begin with an underscore, except _Log and those beginning
        // with _App, whose changes don't count here.
        for (const QString& table : GetDB().GetTableNames())
            if (table.startsWith('_') && !table.startsWith("_App") && table != "_Log") {
                tables[table] = Rows("SELECT * FROM " + table);
                // A SELECT without ORDER BY promises no order, so rows are sorted before they are
                // compared.
                tables[table].sort();
            }
        return tables;
    }
    static void ExpectStored(const QMap<QString, QStringList>& before)
    {
        const QMap<QString, QStringList> now = Stored();
        // Goes through the tables of the earlier snapshot; one created since then would not be
        // noticed.
        for (const auto& [table, rows] : before.asKeyValueRange()) EXPECT_EQ(now[table], rows) << table.toStdString();
    }
};

TEST_F(DefinitionsTest, CopiesPrintTheSameAndLeaveNothing)
{
    const QMap<QString, QStringList> before = Stored();
    const QString czech = Printed(report, 1029), english = Printed(report, 1033);
    // The filter hsCislo<>'300' has to drop centre 300 and keep 400. The heading ends in 1 because
    // [pages] is filled in with the number of pages.
    EXPECT_TRUE(czech.contains("Strediska: 1|") && czech.contains("400") && !czech.contains("300")) << czech.toStdString();
    // In English this control has no short text, so the long one must be printed.
    EXPECT_TRUE(english.contains("Strediska, last ")) << english.toStdString();

    // A copy may share the original's data sets or get its own. Either way it must print the same,
    // and deleting it must bring the tables back to the first snapshot.
    for (const bool dataSets : {false, true}) {
        SCOPED_TRACE(dataSets);
        const QString copy = Copy(dataSets);
        EXPECT_EQ(Printed(copy, 1029), czech);
        EXPECT_EQ(Printed(copy, 1033), english);
        EXPECT_EQ(ReadDefaultSet(copy), dataSets ? "Strediska2" : "Strediska"); // another one is called Strediska1
        // The caption gets " Copy" added; note, shortcut and long text are taken over unchanged.
        EXPECT_EQ(Rows("SELECT frmName,repNote,repAvoidEditExport,lntShortText,lntShortcut,lntLongText FROM _Reports INNER JOIN _Forms ON"
                       " frmID=rep_frmID INNER JOIN _LangText ON lntObjectID=frmID AND lnt_lngID=1029 WHERE repID='"
                      + copy + '\''),
            QStringList("centres1|Poznámka|True|Střediska Copy|Stř|Dlouhé jméno"));
        const QStringList own = ReadOwnDataSets(copy);
        // Lists the sets to be deleted along with the report. A copy that shares its sets has
        // none, so deleting it must leave those of the original alone.
        EXPECT_EQ(own.size(), dataSets ? 2 : 0);
        DeleteReport(copy, own);
        ExpectStored(before);
    }
    // Would fail if deleting the sharing copy had taken the original's sets along.
    EXPECT_EQ(Printed(report, 1029), czech);
    EXPECT_EQ(ReadOwnDataSets(report).size(), 2); // a screen's list is no set of the report
}

TEST_F(DefinitionsTest, ReportsOfTheProgramKeepTheirRows)
{
    const auto find = [](const char* code) {
        return Value(QString("SELECT repID FROM _Reports INNER JOIN _Forms ON frmID=rep_frmID WHERE frmName='%1'").arg(code)).ToText();
    };
    // Joins printed values with the written layout, so a copy that differs in either one is found.
    const auto printed = [&](const char* code) {
        const std::unique_ptr<Report> made = manager.MakeReport({.code = code});
        return Values(*made, "SeznPracPich", "JmenoSlozene") + WriteLayout(made->layout);
    };
    const QString people = printed("pam605"), slips = printed("pam7941");
    const QString copy = CopyReport(find("pam605"), {"cards", 2, kBaseObjectGroupID}, false);
    // A copy of a copy has to work like the first one, though its source is no report of the
    // program.
    CopyReport(copy, {"cards2", 2, kBaseObjectGroupID}, false);
    CopyReport(find("pam7941"), {"slips", 2, kBaseObjectGroupID}, false);
    ChangeReport(copy, {"renamed", 2, kBaseObjectGroupID});
    EXPECT_THROW(ChangeReport(find("pam605"), {"cards3", 2, kBaseObjectGroupID}), Error) << "the program asks for it by this name";
    // Guards the comparisons below, which would also hold between two empty texts.
    EXPECT_GT(people.size(), 100);
    EXPECT_EQ(printed("renamed"), people);
    EXPECT_EQ(printed("cards2"), people);
    EXPECT_EQ(printed("slips"), slips);
    CopyReport(find("pam783"), {"orders", 2, kBaseObjectGroupID}, false);
    // The setting on the form must come along with the copy.
    EXPECT_EQ(Value("SELECT frmEverybody FROM _Forms WHERE frmName='orders'"), Variant(true)) << "the firm's totals";
    // Renaming changes the name by which the report is asked for. The caption given when it was
    // copied stays.
    EXPECT_EQ(Values(*manager.MakeReport({.code = "renamed"}), "Sestava", "Nazev"), "Seznam pracovníků s čísly karet Copy");
}

TEST_F(DefinitionsTest, FailuresChangeNothing)
{
    const QMap<QString, QStringList> before = Stored();
    // Makes every change of _OrderByItems fail while the other tables can still be written.
    // RAISERROR in a trigger doesn't undo the transaction by itself, so undoing the earlier steps
    // is up to the methods under test.
    GetDB().Run("CREATE TRIGGER diskFull ON _OrderByItems FOR INSERT, UPDATE, DELETE AS RAISERROR('Plný disk',16,1)");
    EXPECT_ANY_THROW(Copy(true));
    EXPECT_ANY_THROW(RenameDataSetInReport(Key("D1"), "Centra", report));
    EXPECT_ANY_THROW(DeleteReport(report, {Key("D1")}));
    // Removed so that the refusals below come from the checks of the methods and not from the
    // trigger.
    GetDB().Run("DROP TRIGGER diskFull");

    ReportDefinition taken = ReadReportDefinition(report);
    taken.objectGroup = kBaseObjectGroupID;
    taken.name = "FRMsestavy"; // a screen is called so
    EXPECT_THROW(CreateReport(taken), Error);
    EXPECT_THROW(ChangeReport(report, taken), Error);
    // Covers the three interrupted operations and the two refused names at once, as all of them
    // ran after the first snapshot.
    ExpectStored(before);

    GetDB().Run("UPDATE _Reports SET rep_otgID=@group", {{"group", kBaseObjectGroupID}});
    const QMap<QString, QStringList> owned = Stored();
    LogInAs("jana"); // of no object group
    // The name is the report's own again, so the refusals that follow can't be due to a name
    // already taken.
    taken.name = "centres";
    // Taken after logging in, so that whatever the login stores isn't held against the refused
    // calls.
    const QMap<QString, QStringList> loggedIn = Stored();
    EXPECT_THROW(ChangeReport(report, taken), Error);
    EXPECT_THROW(DeleteReport(report, {}), Error);
    EXPECT_THROW(Copy(true), Error);
    ExpectStored(loggedIn);
}

TEST_F(DefinitionsTest, OnlyReferencesAreRenamed)
{
    const QString czech = Printed(report, 1029), english = Printed(report, 1033);
    RenameDataSetInReport(Key("D1"), "Centra", report);
    EXPECT_EQ(Printed(report, 1029), czech); // with the words that are like the name
    EXPECT_EQ(Printed(report, 1033), english);
    // The link to the report has to survive the renaming, so the default set is found under its
    // new name.
    EXPECT_EQ(ReadDefaultSet(report), "Centra");

    const QString copy = Copy(false); // shares the sets
    // The set itself is renamed first, then FollowRenamedDataSet carries the new name into the
    // reports that use it, here the original and its copy. The names differ in case alone.
    RenameDataSet(Key("D1"), "centra");
    FollowRenamedDataSet(Key("D1"), "Centra", "centra");
    EXPECT_EQ(Printed(report, 1029), czech);
    EXPECT_EQ(Printed(copy, 1033), english);

    // A layout of a kind that isn't to be rewritten. "Centra.x" looks like a reference, but the
    // bytes must come back unchanged.
    GetDB().Run("UPDATE _Reports SET repTemplate=@layout", {{"layout", QByteArray("object Report: TForeign\n Centra.x\nend")}});
    RenameDataSetInReport(Key("D1"), "Jinak", report);
    EXPECT_EQ(Value("SELECT repTemplate FROM _Reports WHERE repID='" + report + '\'').ToBytes(), "object Report: TForeign\n Centra.x\nend");
}

TEST_F(DefinitionsTest, ReportsAreDefinedAndChanged)
{
    const QString repID = CreateReport({"lide", 2, kBaseObjectGroupID,
        {{Key("D1"), ReportLink::Default}, {Key("D2"), ReportLink::None}, {Key("D4"), ReportLink::Linked}}});
    // One name was given, and it has to be stored as the caption in both languages.
    EXPECT_EQ(Rows("SELECT lnt_lngID,lntShortText FROM _LangText INNER JOIN _Reports ON rep_frmID=lntObjectID WHERE repID='" + repID
                  + "' AND lnt_lngID IN (1029,1033) ORDER BY 1"),
        QStringList({"1029|lide", "1033|lide"}));
    ReportDefinition definition = ReadReportDefinition(repID);
    // Three links are passed in and two come back, since None means that the set isn't linked.
    EXPECT_EQ(definition.links.size(), 2u);

    // D1 is unlinked by None and D2 is added. D4 isn't mentioned and must stay linked: leaving a
    // set out changes nothing.
    definition = {"LIDE", 1, kBaseObjectGroupID, {{Key("D1"), ReportLink::None}, {Key("D2"), ReportLink::Linked}}};
    ChangeReport(repID, definition); // its own name doesn't stand in its way
    definition = ReadReportDefinition(repID);
    // Sorted because the order in which links are read isn't part of what is tested.
    std::sort(definition.links.begin(), definition.links.end());
    EXPECT_EQ(definition.links, (decltype(definition.links){{Key("D2"), ReportLink::Linked}, {Key("D4"), ReportLink::Linked}}));
    EXPECT_EQ(definition.name, "LIDE");
}

TEST_F(DefinitionsTest, TemplatesAreTriedBeforeTheyAreStored)
{
    GetDB().Run("UPDATE _Reports SET rep_rptID=4,repTemplate=NULL");
    EXPECT_THROW(SaveTemplateFile(report, "a.xls", "\xD0\xCF\x11\xE0 old"), Error);
    // The refused file must leave no trace: the template is still NULL, as set above.
    EXPECT_TRUE(Value("SELECT repTemplate FROM _Reports WHERE repID='" + report + '\'').IsNull());
    // The workbook's table and column are named after the data set and a field of the report, and
    // this one is accepted.
    const QByteArray workbook = kit::TableWorkbook("Strediska", {"hsCislo"}).Save();
    SaveTemplateFile(report, "Střediska.xlsx", workbook);
    EXPECT_EQ(ReadTemplateFile(report).content, workbook);
    EXPECT_EQ(ReadTemplateFile(report).name, "Střediska.xlsx");
    RenameDataSetInReport(Key("D1"), "Centra", report); // the workbook stays as it is
    EXPECT_EQ(ReadTemplateFile(report).content, workbook);
    GetDB().Run("UPDATE _Reports SET rep_rptID=5");
    // The same bytes were accepted above. Now the report is of another type and the file is called
    // .docx, and they must be refused.
    EXPECT_THROW(SaveTemplateFile(report, "a.docx", workbook), Error);
}
