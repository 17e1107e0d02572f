// Text items follow what a report prints; texts of letters are changed for one run.
#include "core/ds.h"
#include "report_test.h"
#include "reports/manager/report_texts.h"
#include "richtext/rtf.h"

struct ReportTextsTest : ReportTest {
    ReportTextsTest()
    {
        GetApp().SetReportManager(&manager);
        GetDB().Run(
            "DECLARE @own char(32) SELECT TOP 1 @own=sogID FROM _Organization"
            " INSERT INTO _Forms (frmID,frmName,frmType) VALUES ('F','moje',1) INSERT INTO _FormView (frvID,frv_frmID) VALUES ('F','F')"
            " INSERT INTO _Reports (repID,rep_frmID,rep_rptID,rep_otgID) VALUES ('R','F',4,@own)"
            " INSERT INTO _SqlCommands (sqcID,sqcCommand,sqcDefParams) VALUES ('Q','SELECT hsCislo,hsNazev AS Nazev FROM cisStred WHERE "
            "hsId<>#jiny# AND hsId<>#Dotaz# AND #RepID#=''R''','jiny=0')"
            " INSERT INTO _DataSets (dstID,dstName,dstType,dst_sqcID) VALUES ('D','Strediska',2,'Q')"
            " INSERT INTO _Reports2DataSets (rep2dst_repID,rep2dst_dstID) VALUES ('R','D')"
            " INSERT INTO _ItemRepository (iryID,iryCode,iry_otgID) VALUES ('I','Nazev',@own)");
    }
    ~ReportTextsTest() override { GetApp().SetReportManager(nullptr); }
    static void AddItem(const char* name)
    {
        GetDB().Run("INSERT INTO _FormControls (frcID,frc_frvID,frcFieldName) VALUES (@name,'F',@name)"
                    " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (4,1029,@name,@name)"
                    " INSERT INTO _ReportTextsLang (rtlID,rtl_frcID,rtl_lngID,rtlText) VALUES (@name,@name,1029,'x')",
            {{"name", name}});
    }
    static QString Items()
    {
        return Rows(
            "SELECT frcFieldName,frcIryCode,(SELECT COUNT(*) FROM _LangText WHERE lnt_obtID=4 AND lntObjectID=frcID) FROM _FormControls "
            "WHERE frc_frvID='F' ORDER BY frcFieldName")
            .join(' ');
    }
    static void SetKind(int kind, const char* layout = nullptr)
    {
        GetDB().Run("UPDATE _Reports SET rep_rptID=@kind,repTemplate=@layout WHERE repID='R'",
            {{"kind", kind}, {"layout", layout ? Variant(QByteArray(layout)) : Variant()}});
    }
};

TEST_F(ReportTextsTest, EachColumnHasOneAndWhatIsGoneIsOfferedForDeletion)
{
    const int languages = GetDB().GetLanguages().RecordCount();
    const QString both = QString("hsCislo||%1 Nazev|Nazev|0").arg(languages);
    LocalizeReport("R");
    EXPECT_EQ(Items(), both);
    EXPECT_TRUE(observer.messages.isEmpty());

    AddItem("Zrusene");
    observer.answer = DialogResult::No;
    LocalizeReport("R");
    EXPECT_TRUE(observer.messages.last().endsWith("Prvky: Zrusene"));
    EXPECT_EQ(Items(), both + " Zrusene||1");
    observer.answer = DialogResult::Yes;
    LocalizeReport("R");
    EXPECT_EQ(Items(), both);
    EXPECT_EQ(Value("SELECT (SELECT COUNT(*) FROM _ReportTextsLang)+(SELECT COUNT(*) FROM _LangText WHERE lntObjectID='Zrusene')"), 0);
    EXPECT_EQ(Value("SELECT repLastGenID FROM _Reports WHERE repID='R'"), 999999999);
}

TEST_F(ReportTextsTest, TheLayoutInUseSaysWhatIsNeeded)
{
    const struct {
        const char* what;
        int kind;
        const char *layout, *item;
        bool isObsolete;
    } cases[] = {
        {"an element of the stored layout", 1, "object R: FwReport\n object Title: Title\n  object Uvod: Text\n  end\n end\nend", "Uvod",
            false},
        {"none of it", 1, "object R: FwReport\nend", "Uvod", true},
        {"a heading of a layout that is made at the run", 2, nullptr, "lblhsCislo", false},
        {"its page number", 2, nullptr, "Strana", false},
        {"nothing of it", 2, nullptr, "Uvod", true},
        {"controls of a screen", 50, nullptr, "edtCokoli", false},
    };
    for (const auto& [what, kind, layout, item, isObsolete] : cases) {
        SetKind(kind, layout);
        GetDB().Run("DELETE FROM _FormControls WHERE frc_frvID='F' DELETE FROM _ReportTextsLang DELETE FROM _LangText WHERE lnt_obtID=4");
        AddItem(item);
        observer.messages.clear();
        LocalizeReport("R");
        EXPECT_EQ(observer.messages.size(), isObsolete) << what;
    }
    GetDB().Run("UPDATE _SqlCommands SET sqcCommand='SELECT nic FROM nikde' WHERE sqcID='Q'");
    const QString before = Items();
    EXPECT_THROW(LocalizeReport("R"), Error);
    EXPECT_EQ(Items(), before);
}

TEST_F(ReportTextsTest, ALetterIsChangedForOneRun)
{
    struct Editor : ReportTextEditor {
        ReportTexts seen;
        bool accepts = true;
        bool EditTexts(ReportTexts& texts) override
        {
            seen = texts;
            texts.at(0).rtf = "{\\rtf1 Zdravime}";
            return accepts;
        }
    } editor;
    GetDB().Run("UPDATE _SqlCommands SET sqcCommand='SELECT hsCislo AS Nazev FROM cisStred' WHERE sqcID='Q'");
    SetKind(3,
        "object R: FwReport\n object Dopis: List\n  Data = 'Strediska'\n  object Row: Row\n   Height = '1000'\n   object Telo: Rich\n    "
        "At = '0 0 "
        "9000 500'\n    Text = '{\\rtf1 Dobry den}'\n   end\n   object Pole: Rich\n    At = '0 500 9000 500'\n    Text = "
        "'[Strediska.Nazev]'\n   end\n  end\n end\nend");
    GetDB().Run("INSERT INTO _FormControls (frcID,frc_frvID,frcFieldName) VALUES ('T','F','Telo')"
                " INSERT INTO _ReportTextsLang (rtlID,rtl_frcID,rtl_lngID,rtlText) VALUES ('T','T',1029,'{\\rtf1 Vazeni}')");
    const auto textOf = [&](bool accepts) {
        editor.accepts = accepts;
        const std::unique_ptr<Report> report = manager.MakeReport({.code = "moje"}, {.texts = &editor});
        return PlainTextOfRtf(report->layout.children.at(0).children.at(0).children.at(0).values["Text"]).trimmed();
    };
    EXPECT_EQ(textOf(true), "Zdravime");
    ASSERT_EQ(editor.seen.size(), 1) << "a field's text isn't the letter's";
    EXPECT_EQ(PlainTextOfRtf(editor.seen[0].rtf).trimmed(), "Vazeni") << "in the report's language";
    EXPECT_EQ(textOf(false), "Vazeni");
    EXPECT_TRUE(observer.messages.last().startsWith("V dotaze neni sloupec SeekID"));
    GetDB().Run("UPDATE _SqlCommands SET sqcCommand='SELECT hsId AS SeekID,hsNazev AS Nazev FROM cisStred' WHERE sqcID='Q'");
    observer.messages.clear();
    textOf(true);
    EXPECT_TRUE(observer.messages.isEmpty());
    SetKind(3, "object R: FwReport\nend");
    manager.MakeReport({.code = "moje"}, {.texts = &editor});
    EXPECT_TRUE(observer.messages.last().startsWith("Sestava nema dataset"));
}
