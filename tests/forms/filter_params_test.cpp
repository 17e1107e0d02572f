// Questions of stored filters and queries, and how the answers get into SQL texts.
#include "base/sql_literals.h"
#include "core/db.h"
#include "forms/filter_params.h"

#include "testkit.h"
#include "viewer_test.h"
#include <QTimer>

// The panel and the data set are made in the constructor's body, so that the main window is open
// before either of them exists.
struct FilterParamsTest : ViewerTest {
    std::unique_ptr<TfrmFilterParams> panel;
    std::unique_ptr<IfwDEO> data;
    FilterParamsTest()
    {
        OpenMainWindow();
        panel = std::make_unique<TfrmFilterParams>(nullptr);
        data = GetDB().CreateDS("SELECT id,name,kind FROM t");
    }
    // Each condition belongs to filter 'F' and is marked to be asked. Its row number names the
    // placeholder in the filter's text: row 2 answers for #Row2#.
    static void StoreCondition(int row, const char* column, const char* operation, const Variant& value = {}, int valueType = 0)
    {
        GetDB().Run("INSERT INTO _FiltersColumn (flcID,flc_fltID,flcRow,flcColumn,flcOperator,flcValue,flcValueType,flcAsk) VALUES"
                    " (@id,'F',@row,@column,@operation,@value,@type,1)",
            {{"id", CreateGuidID()}, {"row", row}, {"column", column}, {"operation", operation}, {"value", value}, {"type", valueType}});
    }
    // The code serves as the parameter's ID, its code and its caption, so one test can't store the
    // same code twice. The object is the query that the parameter is tied to.
    static void StoreParam(const char* code, int type, int ask, const Variant& value, const QString& object = "V")
    {
        GetDB().Run("INSERT INTO _DataSetParams (dspID,dspCode,dspType,dspAsk,dspDefValue) VALUES (@code,@code,@type,@ask,@value)"
                    " INSERT INTO _Dsp2Object (dspo_dspID,dspoObjectID,dspoOrder) VALUES (@code,@object,1)"
                    " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (25,1029,@code,@code)",
            {{"code", code}, {"type", type}, {"ask", ask}, {"value", value}, {"object", object}});
    }
};

TEST_F(FilterParamsTest, AnswersStandInTheFiltersTextAsLiterals)
{
    StoreCondition(1, "name", "Like", "O'N*");
    StoreCondition(2, "kind", ">=", "3");
    StoreCondition(3, "name", "=");
    StoreCondition(4, "name", "=", "#USERNAME#", 1);
    // #ROW1# is the placeholder of row 1 in other case and gets the same answer. #OBDOBI# has no
    // stored condition, so it has to stay as it is.
    const QString stored = "name LIKE #Row1# AND kind>=#Row2# OR name=#Row3# OR name LIKE #ROW1# AND x=#OBDOBI# AND name=#Row4#";
    // The cases share one panel. Cancel leaves the text alone; OK alone puts in the stored values,
    // with * turned into % for Like, the quote doubled and #USERNAME# resolved. In the last case ?
    // becomes _ under Like, while * under = stays a plain character, and the emptied number
    // becomes 0. An answer that looks like a placeholder is split into '#Row2'+'#', so the
    // finished text holds no #Row2# that could be taken for one.
    const struct {
        std::vector<std::pair<const char*, Variant>> typed;
        const char* button;
        QString sql;
    } cases[] = {
        {{}, "Cancel", stored},
        {{}, "OK", "name LIKE 'O''N%' AND kind>=3 OR name='' OR name LIKE 'O''N%' AND x=#OBDOBI# AND name='admin'"},
        {{{"#Row1#", "?' OR 1=1--"}, {"#Row2#", {}}, {"#Row3#", "#Row2#"}, {"#Row4#", "*"}}, "OK",
            "name LIKE '_'' OR 1=1--' AND kind>=0 OR name='#Row2'+'#' OR name LIKE '_'' OR 1=1--' AND x=#OBDOBI# AND name='*'"},
    };
    for (const auto& c : cases) {
        // Typed values are set before the question appears, so keepValues must be on for them, or
        // the stored values would come back.
        for (const auto& [name, value] : c.typed) panel->SetFilterParamValue(name, value);
        QString sql = stored;
        bool accepted = false;
        kit::answer(c.button, [&] { accepted = panel->AskAndApply(data.get(), "V", {.keepValues = !c.typed.empty()}, sql, "F"); });
        EXPECT_EQ(accepted, QString("OK") == c.button);
        EXPECT_EQ(sql, c.sql);
    }
    EXPECT_FALSE(data->Active());
    // The readable text shows answers as typed: ? isn't translated, and the emptied number shows
    // nothing although the SQL got 0.
    EXPECT_EQ(panel->GetFilterText(), "name Like ?' OR 1=1--, kind >= , name = #Row2#, name = *");
}

TEST_F(FilterParamsTest, ALookupColumnIsPresetWithTheUserItself)
{
    // Value type 1 gave the login name for a plain column in the test above. On a lookup column
    // the preset is the user's ID, and it is quoted because the key field is a text.
    StoreCondition(1, "KindLook", "=", {}, 1);
    data->MakeFields();
    Field& look = data->AddField({"KindLook", FieldType::String, 40}, FieldKind::Lookup);
    look.KeyFields = "name";
    panel->LoadFilterParams("V", "F", data.get());
    EXPECT_EQ(panel->GetFilterParamValue("#row1#"), GetApp().GetUserID());
    EXPECT_EQ(FormatFilterValue(panel->GetFilterValues().items.at(0), GetDB()), '\'' + GetApp().GetUserID() + '\'');
}

TEST_F(FilterParamsTest, ParametersNarrowTheDataSet)
{
    using Count = TfrmFilterParams::Count;
    StoreParam("LEAST", 2, 1, "2"); // never asked
    StoreParam("MOST", 2, -1, "4"); // has a default
    StoreParam("Other", 1, 0, {}); // not of this query
    data->SetSQL("SELECT id,name,kind FROM t WHERE kind>=#LEAST# AND kind<=#MOST#");
    panel->LoadParamsForSql("V", data->GetBaseSQL());
    // LEAST is hidden, so it counts just here. MOST is shown but has a value, so it isn't open.
    // Other doesn't occur in the SQL and is in none of the counts.
    EXPECT_EQ(panel->CountParams(fpDataSetParam, Count::WithHidden), 2);
    EXPECT_EQ(panel->CountParams(fpDataSetParam, Count::Shown), 1);
    EXPECT_EQ(panel->CountParams(fpDataSetParam, Count::Open), 0);
    EXPECT_TRUE(panel->ShowDialog(true)); // nothing is open
    Variant value;
    // A parameter is found in any case and with a leading colon too.
    for (const char* name : {"LEAST", ":least"}) {
        EXPECT_TRUE(panel->GetParamValue(name, value));
        EXPECT_EQ(value.ToText(), "2");
    }
    panel->ApplyDataSetParams(*data);
    EXPECT_TRUE(data->Open());
    EXPECT_EQ(data->RecordCount(), GetDB().GetInt("SELECT COUNT(*) FROM t WHERE kind BETWEEN 2 AND 4"));

    bool accepted = true; // what was typed before Cancel doesn't count
    kit::answer("Cancel", [&] {
        // The timer fires once the dialog's event loop runs, so the 9 arrives after the dialog has
        // opened and Cancel has to bring back the 4.
        QTimer::singleShot(0, [&] { panel->SetFilterParamValue("MOST", 9); });
        accepted = panel->ShowDialog(false);
    });
    EXPECT_FALSE(accepted);
    EXPECT_EQ(panel->GetFilterParamValue("MOST"), 4);
}

TEST_F(FilterParamsTest, AStoredListAsksBeforeItOpens)
{
    // The parameters below are stored for the ID that StoreViewer returns, which ties them to this
    // list's query.
    const QString level = StoreViewer({"SELECT id,name,kind FROM t WHERE id<=#Most# AND id>=#Least# ORDER BY id"});
    StoreParam("Most", 2, 0, "5", level);
    StoreParam("Least", 2, -1, "3", level);
    for (const char* button : {"Cancel", "OK"}) {
        TfwViewer* list = nullptr;
        kit::answer(button, [&] { list = Open(); });
        ASSERT_EQ(list != nullptr, QString("OK") == button);
        // The defaults leave ids 3, 4 and 5. After Cancel there is no list, and the 3 just makes
        // the comparison hold.
        EXPECT_EQ(list ? list->GetRecordCount() : 3, 3);
    }
}
