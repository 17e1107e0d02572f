// Styles and formats: as administrators set them, and as lists show them after the next start.
#include "admin/styles_formats.h"
#include "admin_test.h"
#include "controls/combo_edit.h"
#include "forms/viewer.h"

// Enters formats and styles in their windows, checks what the tables or rows hold, then logs in as
// admin again and checks what lists and styles make of it. Open starts the main window if there is
// none and hands back the form as its own class; the cast throws if that is another one. The test
// of formats goes through its table twice, once to enter each format and once to look at the
// column that uses it.
struct StylesFormatsTest : AdminTest {
    template <typename Form> Form& Open(const char* name)
    {
        if (!main) OpenMainWindow();
        EXPECT_TRUE(kit::shown(main.get()));
        GetForms()->OpenForm(name);
        Work();
        return dynamic_cast<Form&>(*GetForms()->FindOpenForm(name));
    }
};

TEST_F(StylesFormatsTest, AFormatShowsInItsColumn)
{
    // One row with a column for each kind of format. The quotes are doubled because the query is
    // itself a text within the statement.
    GetDB().Run("EXEC AddViewer 'frmVzorky','Vzorky','Samples',@level='Vzorky',@key='ID',@sql='SELECT 1 AS ID,1234.5 AS Castka,"
                "CAST(''2026-03-09T07:05:09'' AS datetime) AS Den,CAST(''2026-03-09T07:05:09'' AS datetime) AS Cas,''A'' AS Platí,"
                "CAST(NULL AS varbinary(MAX)) AS Foto'");
    // Where nothing is typed, choice counts the steps down from the first entry of a list: 1 leads
    // to Format=1 and 2 to Format=2. Otherwise it isn't used.
    const struct {
        const char *column, *type;
        std::vector<std::pair<const char*, const char*>> typed; // in its window
        int choice; // or chosen there
        const char *format, *editor, *shown;
    } formats[] = {
        {"Castka", "NUMBER", {{"DisplayFormat", "#,##0.00;-#,##0.00"}}, 0,
            "Own=1;DisplayFormat=\"#,##0.00;-#,##0.00\";FooterFormat=;GroupFooterFormat=", "TfwNumberEditProperties", "1 234,50"},
        {"Den", "DATETIME", {}, 1, "Own=1;Format=1", "TfwDateEditProperties", "09.03.2026 07:05"},
        {"Cas", "DATETIME", {}, 2, "Own=1;Format=2", "TfwTimeEditProperties", "07:05"},
        {"Platí", "CHECK", {{"ValueChecked", "A"}, {"ValueUnchecked", "N"}}, 0, "Own=1;ValueChecked=A;ValueUnchecked=N",
            "TfwCheckBoxProperties", "Ano"},
        {"Foto", "IMAGE", {{"edValue", "Jpeg"}}, 0, "Own=1;Format=Jpeg", "TfwImageProperties", ""},
    };
    auto& list = Open<TfrmFormatRepository>("frmFormatRepository");
    for (const auto& f : formats) {
        ASSERT_TRUE(list.Rows().Append());
        list.Rows().SetValue("fryCode", f.column);
        list.Rows().SetValue("fryType", "PLAIN");
        TfwGridColumn& cell = *list.View().GetColumnByFieldName("fryFormat");
        const int record = list.View().DataController.FocusedRecord();
        // A plain format has nothing to set, so its cell doesn't open. The type is changed right
        // after this, before the row is posted.
        EXPECT_EQ(list.View().UseOf(cell, record), CellUse::Closed);
        list.Rows().SetValue("fryType", f.type);
        list.Rows().SetValue("fryFormat", "Own=1");
        ASSERT_TRUE(list.Rows().Post());
        ASSERT_TRUE(list.View().Controller.SetFocusedItem(&cell));
        const Steps steps({[&] {
            if (!IsInDialog()) return false;
            if (f.typed.empty()) {
                // Alt+Down drops the list and Home goes to its first entry, so that the count
                // doesn't depend on what was selected.
                Keys({Qt::Key_Down}, Qt::AltModifier);
                Keys({Qt::Key_Home});
                for (int i = 0; i < f.choice; ++i) Keys({Qt::Key_Down});
                Keys({Qt::Key_Return});
                return Press("OkButton");
            }
            for (const auto& [editor, text] : f.typed)
                if (!TypeInto(editor, text)) return false;
            // The windows name their button differently. The second name is tried only if the
            // first can't be pressed.
            return Press("btnOK") || Press("OkButton");
        }});
        // The grid needs the focus for the keys, which lead from the focused cell to the window
        // where the steps above are carried out.
        list.Grid().setFocus();
        Keys({Qt::Key_F2});
        Keys({Qt::Key_Return}, Qt::ControlModifier);
        Work();
        list.SaveRecord();
        EXPECT_EQ(
            Rows("SELECT fryFormat FROM _FormatRepository WHERE fryCode='" + QString::fromUtf8(f.column) + "'"), QStringList(f.format));
        // Ties the column to its format: the control names an item by its code, and the item
        // points to the format by its key. The name of the column serves as code in all three
        // places.
        GetDB().Run("EXEC AddListColumn 'frmVzorky','grdVzorkyView',@column,@column,@column"
                    " UPDATE _FormControls SET frcIryCode=@column WHERE frcFieldName=@column AND frcParentGrid='grdVzorkyView'"
                    " INSERT INTO _ItemRepository (iryID,iryCode,iry_fryID,iry_otgID) SELECT fryID,@column,fryID,sogID FROM "
                    "_FormatRepository,_Organization WHERE fryCode=@column",
            {{"column", QString::fromUtf8(f.column)}});
    }
    WorkAs("admin", kPassword);
    GetForms()->OpenForm("frmVzorky");
    Work();
    ASSERT_TRUE(Shown<TfwGrid>("grdVzorky"));
    const TfwGridView& view = *Shown<TfwGrid>("grdVzorky")->ActiveView();
    for (const auto& f : formats) {
        const TfwGridColumn& column = *view.GetColumnByFieldName(QString::fromUtf8(f.column));
        EXPECT_EQ(column.GetProperties().ClassName(), f.editor);
        // Figures may be grouped with a no-break space, the table above has plain ones.
        EXPECT_EQ(column.TextOf(0).replace(QChar::Nbsp, ' '), QString::fromUtf8(f.shown)) << f.column;
    }
    EXPECT_EQ(view.GetColumnByFieldName("Castka")->GetProperties().Find("DecimalPlaces")->Get(), 2) << "whatever follows them";
}

TEST_F(StylesFormatsTest, AStyleHasAnIdentifierAndColoursByHue)
{
    auto& styles = Open<TfrmStyleRepository>("frmStyleRepository");
    GetDB().Run("DELETE FROM _StyleRepository");
    // Letters without accents and digits stay, the rest is dropped: "č", the dot and the blanks go
    // from the first. A digit in front gets an underscore before it, and a name with nothing left
    // becomes the underscore alone.
    const std::pair<const char*, const char*> names[] = {{"Po splatnosti č. 1", "Posplatnosti1"}, {"2026", "_2026"}, {"—!", "_"}};
    for (const auto& [typed, stored] : names) {
        ASSERT_TRUE(styles.Rows().Append());
        styles.Rows().SetValue("sryCode", QString::fromUtf8(typed));
        styles.Rows().SetValue("sryFgdColor", 0xFE0101); // blue, red in the lowest byte
        styles.Rows().SetValue("sryBgdColor", 0x0101FE);
        ASSERT_TRUE(styles.Rows().Post());
        EXPECT_EQ(styles.Rows().Value("sryCode"), stored);
    }
    // Opened again, so that the choice of colours takes in the rows just posted.
    Open<TfrmStyleRepository>("frmStyleRepository");
    auto& colors = dynamic_cast<TfwColorComboBoxProperties&>(styles.View().GetColumnByFieldName("sryFgdColor")->GetProperties());
    // Red comes before blue, hue 0 before 240. The choice for the text also offers the colour that
    // was used as background.
    EXPECT_EQ(colors.Items()[0].description + colors.Items()[1].description, "#FE0101#0101FE");

    WorkAs("admin", kPassword);
    const TfwStyle* const style = GetForms()->GetStyle("Posplatnosti1");
    ASSERT_TRUE(style);
    // Color is the background: 0x0101FE has FE in its lowest byte, which is red.
    EXPECT_EQ(style->Color, QColor(0xFE, 1, 1));
}
