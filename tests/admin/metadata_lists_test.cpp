// Lists of metadata: what a new row gets by itself, what is refused, and which filters are offered.
#include "admin/metadata_lists.h"
#include "admin_test.h"
#include "forms/forms.h"

struct MetadataListsTest : AdminTest {
    MetadataListsTest()
    {
        OpenMainWindow();
        lists = std::make_unique<MetadataLists>();
    }
    std::unique_ptr<TfwDataSet> Open(const char* form) const
    {
        auto data = lists->BuildFormDataSet(form);
        data->Refresh();
        return data;
    }
    std::unique_ptr<MetadataLists> lists;
};

TEST_F(MetadataListsTest, AreFoundByTheirFormsNames)
{
    for (const char* const form :
        {"frmItemRepository", "FRMCONTAINERREGISTER", "frmContextViews", "frmentity", "frmFormFilters", "frmFormCallRegister"})
        EXPECT_TRUE(Open(form)->GetDataSet().Active()) << form;
    EXPECT_FALSE(lists->BuildFormDataSet("frmRights"));
}

TEST_F(MetadataListsTest, ACaptionInUseStays)
{
    const auto items = Open("frmItemRepository");
    IfwDEO& rows = items->GetDataSet();
    for (const char* const code : {"RC", "VOLNY"}) {
        ASSERT_TRUE(rows.Append());
        rows.SetValue("iryCode", code);
        rows.SetValue("lntShortText", "Rodné číslo");
        ASSERT_TRUE(rows.Post());
    }
    EXPECT_EQ(
        Rows("SELECT iryCode,fryType,otgLevel,COUNT(*) FROM _ItemRepository INNER JOIN _FormatRepository ON fryID=iry_fryID INNER JOIN "
             "_ObjectGroup ON otgID=iry_otgID INNER JOIN _LangText ON lntObjectID=iryID AND lnt_obtID=17 AND lntShortText='Rodné číslo' "
             "GROUP BY iryCode,fryType,otgLevel ORDER BY iryCode"),
        QStringList({"RC|PLAIN|1|2", "VOLNY|PLAIN|1|2"}));
    GetDB().Run("INSERT INTO _FormControls (frcID,frc_frvID,frcIryCode,frcValid) VALUES ('C','V','RC',0)");
    rows.Locate("iryCode", {"RC"});
    kit::answer("OK", [&] { EXPECT_FALSE(rows.Delete()); });
    rows.Locate("iryCode", {"VOLNY"});
    EXPECT_TRUE(rows.Delete());
    EXPECT_EQ(Rows("SELECT iryCode FROM _ItemRepository"), QStringList("RC"));
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _LangText WHERE lnt_obtID=17"), 2);
}

TEST_F(MetadataListsTest, AKindOfRecordsInUseStays)
{
    const auto kinds = Open("frmEntity");
    ASSERT_TRUE(kinds->GetDataSet().Locate("entID", {3312}));
    EXPECT_THROW(kinds->GetDataSet().Delete(), Error);
}

TEST_F(MetadataListsTest, AContainerIsAsNewAsItsPages)
{
    const Variant container = Value("SELECT cnsID FROM _Containers WHERE cnsName='frmOsobaContainer'");
    const auto touched = [&] {
        const bool is = Value("SELECT COUNT(*) FROM _Containers WHERE cnsName='frmOsobaContainer' AND cnsLastUpdated>'2001-01-01'") == 1;
        GetDB().Run("UPDATE _Containers SET cnsLastUpdated='2000-01-01'");
        return is;
    };
    touched();
    const auto pages = Open("frmContainerRegister");
    IfwDEO& rows = pages->GetDataSet();
    ASSERT_TRUE(rows.Append());
    rows.SetValue("ctr_cnsID", container);
    rows.SetValue("ctrFrmName", "frmParams");
    ASSERT_TRUE(rows.Post());
    EXPECT_TRUE(touched());
    ASSERT_TRUE(rows.Delete());
    EXPECT_TRUE(touched());
}

TEST_F(MetadataListsTest, AContextViewOffersItsOwnFilters)
{
    GetDB().Run(
        "INSERT INTO _Filters (fltID,fltObjectID,fltType,fltPublic,fltDefault) SELECT LEFT(frmName,20),MIN(dstID),1,1,1 FROM _DataSets "
        "INNER JOIN _Forms ON frmID=dst_frmID WHERE frmName IN ('frmOsobaViewer','frmPracPomerViewer') GROUP BY frmName"
        " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) SELECT 16,1029,fltID,fltID FROM _Filters");
    const auto views = Open("frmContextViews");
    IfwDEO& rows = views->GetDataSet();
    DataSet& filters = *rows.FieldByName("cxv_fltLook").LookupDataSet;
    const auto offered = [&] {
        QStringList names;
        for (int row = 0; row < filters.RecordCount(); ++row)
            names += filters.ValueAt(row, filters.FieldByName("lntShortText").Index()).ToText();
        names.sort();
        return names.join(',');
    };
    ASSERT_TRUE(rows.Append());
    const std::pair<const char*, const char*> cases[] = {
        {"frmOsobaViewer", "*frmOsobaViewer"},
        {"frmPracPomerContainer", "*frmPracPomerViewer"},
        {"frmOsobaContainer.frmOsobaViewer", "*frmOsobaViewer"},
        {"frmOsobaContainer.frmNikde", ""},
        {"", ""},
    };
    for (const auto& [view, expected] : cases) {
        rows.SetValue("cxv_fltID", "frmOsobaViewer");
        rows.SetValue("cxvContextView", view);
        EXPECT_TRUE(rows.Value("cxv_fltID").IsNull()) << "chosen for another view";
        views->PrepareLookup("cxv_fltLook", true);
        EXPECT_EQ(offered(), expected) << view;
        views->PrepareLookup("cxv_fltLook", false);
        EXPECT_EQ(offered(), "*frmOsobaViewer,*frmPracPomerViewer");
    }
}
