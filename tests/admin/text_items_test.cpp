// Captions of controls and of reports' elements: their own in each language, or shared ones.
#include "admin/text_items.h"
#include "admin_test.h"

// Sets up a view with two controls, each with a Czech and an English caption, and one item of the
// repository with texts of its own. A control has its captions in _LangText under type 4, or a
// code in frcIryCode that leads to an item with texts under type 17. The tests move controls from
// one state to the other, by editing rows of TextItems or by SwitchToRepository, and read the
// tables to see that no text is lost or left over.
struct TextItemsTest : AdminTest {
    TextItemsTest()
    {
        GetDB().Run("INSERT INTO _Forms (frmID,frmName,frmType,frm_otgID) SELECT 'F','pamX',1,sogID FROM _Organization"
                    " INSERT INTO _FormView (frvID,frv_frmID) VALUES ('F','F')"
                    " INSERT INTO _Reports (repID,rep_frmID,rep_rptID,rep_otgID) SELECT 'R','F',2,sogID FROM _Organization");
        AddItem("A", "Plat", "Mzda", "Wage");
        AddItem("B", "Cislo", "Číslo", "Number");
        GetDB().Run("INSERT INTO _ItemRepository (iryID,iryCode,iry_otgID) SELECT 'I','Cislo',otgID FROM _ObjectGroup WHERE otgLevel=2"
                    " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (17,1029,'I','Č.') "
                    " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (17,1033,'I','No.')");
    }
    static void AddItem(const char* id, const char* name, const char* czech, const char* english)
    {
        GetDB().Run("INSERT INTO _FormControls (frcID,frc_frvID,frcFieldName) VALUES (@id,'F',@name)"
                    " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (4,1029,@id,@czech)"
                    " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (4,1033,@id,@english)",
            {{"id", id}, {"name", name}, {"czech", czech}, {"english", english}});
    }
    // Czech (1029) comes before English (1033), as in "Mzda|Wage". Without texts of its own the
    // item gives an empty string.
    static QString OwnTexts(const QString& item)
    {
        return Rows("SELECT lntShortText FROM _LangText WHERE lnt_obtID=4 AND lntObjectID='" + item + "' ORDER BY lnt_lngID").join('|');
    }
};

TEST_F(TextItemsTest, TextsFollowTheCode)
{
    for (const TextItemsOf owner : {TextItemsOf::Report, TextItemsOf::Form}) {
        TextItems items(owner);
        items.Load("F");
        IfwDEO& rows = items.GetDataSet();
        // Each step starts from what the one before left. A new text changes the Czech one alone;
        // a code removes both and shows the item's; taking the code away copies the item's texts,
        // so that "Č.|No." are the control's own; the last changes the Czech one again.
        const struct {
            const char *field, *value, *shown, *own;
        } steps[] = {
            {"lntShortText", "Odměna", "Odměna", "Odměna|Wage"},
            {"frcIryCode", "Cislo", "Č.", ""},
            {"frcIryCode", nullptr, "Č.", "Č.|No."},
            {"lntShortText", "Mzda", "Mzda", "Mzda|No."},
        };
        for (const auto& step : steps) {
            ASSERT_TRUE(rows.Locate("frcID", {"A"}) && rows.Edit());
            // A null pointer becomes an empty value, which clears the code.
            rows.SetValue(step.field, step.value ? Variant(step.value) : Variant());
            ASSERT_TRUE(rows.Post());
            EXPECT_EQ(rows.Value("lntShortText").ToText(), step.shown);
            EXPECT_EQ(OwnTexts("A"), step.own);
            items.Refresh();
            EXPECT_EQ(rows.Value("ShortText").ToText(), step.shown);
            // RecNo counts from 1, HasOwnTexts from 0.
            EXPECT_EQ(items.HasOwnTexts(rows.RecNo() - 1), rows.Value("frcIryCode").IsNull());
        }
        // The steps leave "No." as the English text, but the first step for the next owner expects
        // "Wage". The Czech one needs no reset, since that step overwrites it.
        GetDB().Run("UPDATE _LangText SET lntShortText='Wage' WHERE lnt_obtID=4 AND lnt_lngID=1033 AND lntObjectID='A'");
    }
}

TEST_F(TextItemsTest, ANewItemBelongsToTheViewAndADeletedOneLeavesNothing)
{
    TextItems items(TextItemsOf::Report);
    items.Load({});
    IfwDEO& rows = items.GetDataSet();
    // Without a view there is nothing a new item could belong to.
    EXPECT_THROW(rows.Append(), Error);
    items.Load("F");
    ASSERT_TRUE(rows.Append());
    rows.SetValue("frcFieldName", "Nadpis");
    rows.SetValue("lntShortText", "Přehled");
    ASSERT_TRUE(rows.Post());
    const QString id = rows.Value("frcID").ToText();
    // Only the language in use gets a text; no English one is made up.
    EXPECT_EQ(OwnTexts(id), "Přehled");
    EXPECT_EQ(Rows("SELECT frc_frvID,frcVisible,frcEditable,frcValid FROM _FormControls WHERE frcFieldName='Nadpis'").join(""),
        "F|True|False|True");

    // A long text takes the place of the caption: the row shows "[TEXT]", and the item no longer
    // counts as having texts of its own.
    GetDB().Run("INSERT INTO _ReportTextsLang (rtlID,rtl_frcID,rtl_lngID,rtlText) VALUES ('T',@id,1029,'Dlouhý')", {{"id", id}});
    items.Refresh();
    ASSERT_TRUE(rows.Locate("frcID", {id}));
    EXPECT_EQ(rows.Value("lntShortText").ToText(), "[TEXT]");
    EXPECT_FALSE(items.HasOwnTexts(rows.RecNo() - 1));
    ASSERT_TRUE(rows.Edit());
    rows.SetValue("frcVisible", false);
    ASSERT_TRUE(rows.Post());
    // Saving another field while "[TEXT]" is shown must not write that into the caption.
    EXPECT_EQ(OwnTexts(id), "Přehled");
    ASSERT_TRUE(rows.Delete());
    // Both counts have to be 0 for the sum to be, so neither the long text nor the caption
    // outlives the item.
    EXPECT_EQ(Value("SELECT (SELECT COUNT(*) FROM _ReportTextsLang)+(SELECT COUNT(*) FROM _LangText WHERE lntObjectID='" + id + "')"), 0);
}

TEST_F(TextItemsTest, SwitchingPutsNewTextsIntoTheRepositoryAndUsesThoseThere)
{
    const QStringList all{"A", "B"};
    observer.answer = DialogResult::No;
    EXPECT_FALSE(SwitchToRepository(all));
    observer.answer = DialogResult::Yes;
    // An item that can't be switched keeps all it had, and those behind it wait.
    GetDB().Run("CREATE TRIGGER Refuse ON _ItemRepository AFTER INSERT AS BEGIN RAISERROR('Nejde to',16,1) END");
    EXPECT_FALSE(SwitchToRepository(all));
    EXPECT_EQ(observer.messages.last(), "Nejde to");
    // "Plat" needs a new item and fails on the insert. "Cislo" could have used the item that
    // exists, but it comes second and is left alone.
    EXPECT_EQ(OwnTexts("A") + OwnTexts("B"), "Mzda|WageČíslo|Number");
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _FormControls WHERE frcIryCode IS NOT NULL AND frc_frvID='F'"), 0);

    GetDB().Run("DROP TRIGGER Refuse");
    EXPECT_TRUE(SwitchToRepository(all));
    EXPECT_EQ(Rows("SELECT frcFieldName,frcIryCode FROM _FormControls WHERE frc_frvID='F' ORDER BY frcID"),
        QStringList({"Plat|Plat", "Cislo|Cislo"}));
    EXPECT_EQ(OwnTexts("A") + OwnTexts("B"), "");
    // "Plat" had no item, so its texts moved into a new one. For "Cislo" those of the existing
    // item stay, and the control's "Číslo" and "Number" are gone.
    EXPECT_EQ(Rows("SELECT lntShortText FROM _ItemRepository INNER JOIN _LangText ON lntObjectID=iryID ORDER BY iryCode,lnt_lngID"),
        QStringList({"Č.", "No.", "Mzda", "Wage"}));
    // The item from the setup is still the one found under this code.
    EXPECT_EQ(FindRepositoryItem("Cislo"), "I");
    EXPECT_FALSE(SwitchToRepository(all)) << "they are switched already";

    // The message comes even though both controls are switched already, so the plain format is
    // required whether or not there is something to do.
    GetDB().Run("DELETE FROM _FormatRepository");
    EXPECT_FALSE(SwitchToRepository(all));
    EXPECT_TRUE(observer.messages.last().startsWith("Prostý formát nebyl nalezen."));
}
