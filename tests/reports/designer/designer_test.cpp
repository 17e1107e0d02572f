// An administrator draws a report by mouse and keys, and prints it.
#include "reports/designer/designer.h"
#include "reports/designer/designer_window.h"
#include "reports/designer/package.h"
#include "reports/designer/properties_panel.h"
#include "reports/engine/elements.h"
#include "reports/manager/layout_storage.h"
#include "reports/manager/report_definitions.h"
#include "reports/manager/report_manager.h"
#include "reports/printing/program_reports.h"
#include "reports/procedures/matrix_payslips.h"
#include <QDropEvent>
#include <QMimeData>
#include <payroll_test.h>

// Draws the layout of the report "osoby" in the designer and checks what is stored and what is
// printed from it. Open fills the designer pointer, Page, Drop and Key act on the drawn page, and
// Close drops unsaved changes before the window goes. Printed builds the report anew through the
// report manager, so it sees a change to the drawing once that has been saved. Stored results are
// read from the layout of R1 and from the text tables, where captions are kept by language number,
// 1029 for Czech and 1033 for English.
struct DesignerTest : PayrollTest {
    TfrmReportDesigner* designer = nullptr;

    DesignerTest()
        : PayrollTest({ReportsPart(), ReportDesignPart()})
    {
        reportManager = CreateReportManager;
        OpenMainWindow();
        // Every row carries the same amount, 1000.5, so the printed figures can be counted: the
        // five persons picked by the query give "1 000,50" five times in one column and a sum of 5
        // 002,50.
        GetDB().Run(R"(
            INSERT INTO _Forms (frmID,frmName,frmType) VALUES ('F1','osoby',1)
            INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (3,1029,'F1','Osoby podle středisek')
            INSERT INTO _SqlCommands (sqcID,sqcCommand) VALUES ('Q1','SELECT hsCislo,kdoPrijmeni,1000.5 AS Mzda FROM kdaPracPom INNER JOIN
              kdOsoba ON kdoId=kda_kdoId INNER JOIN cisStred ON hsId=kdaHs_hsId WHERE kdaCisPrac<1006 ORDER BY hsCislo')
            INSERT INTO _Reports (repID,rep_frmID,rep_rptID) VALUES ('R1','F1',2)
            INSERT INTO _DataSets (dstID,dstName,dstType,dst_sqcID) VALUES ('D1','Osoby',2,'Q1')
            INSERT INTO _Reports2DataSets (rep2dst_repID,rep2dst_dstID) VALUES ('R1','D1'))");
    }
    ~DesignerTest() override { Close(); }
    void Open()
    {
        OpenDesigner("osoby");
        Work();
        designer = dynamic_cast<TfrmReportDesigner*>(Shown("frmReportDesigner"));
        ASSERT_TRUE(designer);
    }
    void Close()
    {
        // Marked as saved first, or closing would ask about the changes and wait for an answer.
        // The deferred deletion is then carried out at once, so the old window is gone before
        // another one is opened.
        if (designer) designer->Document().SetSaved();
        if (designer) designer->close();
        designer = nullptr;
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    static TfwLayoutView& Page() { return *Shown<TfwLayoutView>("layoutPage"); }
    static void Drop(const char* field, QPointF at)
    {
        // Sends what Qt would send for a real drag: the enter event, then the drop, both with the
        // field's name under the designer's own type. The point is given in page units and
        // converted for the view.
        QMimeData data;
        data.setData(TfwLayoutView::kFieldMime, field);
        QDragEnterEvent enter(Page().ToView(at).toPoint(), Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(Page().viewport(), &enter);
        QDropEvent drop(Page().ToView(at), Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(Page().viewport(), &drop);
        Work();
    }
    void Key(int key, int modifiers = Qt::ControlModifier) const
    {
        designer->activateWindow(); // a message may have taken it away
        Work();
        kit::key(&Page(), key, modifiers);
    }
    static QStringList Printed(int language)
    {
        QStringList texts;
        const auto report = GetApp().GetReportManager()->MakeData({.code = "osoby", .language = language}, nullptr);
        const ReportPages pages = report->Pages();
        // Reads the first page only. Non-breaking spaces become plain ones, so that amounts can be
        // compared with "1 000,50".
        for (const PageItem& item : pages.pages.at(0).items) texts += QString(item.text).replace(QChar::Nbsp, ' ');
        return texts;
    }
    static void Picture(const char* name)
    {
        Work();
        kit::picture(Shown("frmReportDesigner"), name);
    }
};

TEST_F(DesignerTest, AFieldAndASumArePrintedInEachLanguage)
{
    Open();
    LayoutDocument& document = designer->Document();
    const auto row = std::find_if(
        document.Bands().begin(), document.Bands().end(), [&](const BandPlace& band) { return document.At(band.path).kind == "Row"; });
    // Just below the top edge of the row band, so the field belongs to that band and is printed
    // once for each person.
    Drop("Osoby.Mzda", {12000, row->top + 50});
    ASSERT_EQ(document.SelectedElements().size(), 1U);
    Key(Qt::Key_S, Qt::ControlModifier | Qt::ShiftModifier); // the sum
    EXPECT_EQ(document.At(document.Selected()[0]).values.value("Text"), "[sum(Osoby.Mzda)]");
    // Delete takes away the selected sum and Ctrl+Z brings it back. The total printed further down
    // shows that it really returned.
    Key(Qt::Key_Delete, 0);
    Key(Qt::Key_Z);
    Picture("designer");
    EXPECT_TRUE(designer->isWindowModified());
    Key(Qt::Key_S);
    EXPECT_FALSE(designer->isWindowModified());

    EXPECT_EQ(Printed(1029).filter("1 000,50").size(), 10); // the column that was made, and the new one
    EXPECT_TRUE(Printed(1029).contains("5 002,50") && Printed(1029).contains("kdoPrijmeni"));
    // Two English texts: one for the caption lblkdoPrijmeni, one for the field kdoPrijmeni that
    // shows the data. The first must be printed, the second must not.
    GetDB().Run("INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) SELECT 4,1033,frcID,'Surname' FROM _FormControls"
                " WHERE frcFieldName='lblkdoPrijmeni'"
                " INSERT INTO _FormControls (frcID,frc_frvID,frcFieldName) VALUES ('X','F1','kdoPrijmeni')"
                " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (4,1033,'X','Surname of field')");
    EXPECT_TRUE(Printed(1033).contains("Surname"));
    EXPECT_FALSE(Printed(1033).contains("Surname of field")); // in place of people's names
    EXPECT_TRUE(Printed(1029).contains("kdoPrijmeni"));
}

TEST_F(DesignerTest, NothingIsReplacedOrLostUnasked)
{
    constexpr char kForeign[] = "object Report: TForeignReport\nend";
    GetDB().Run("UPDATE _Reports SET repTemplate=@layout WHERE repID='R1'", {{"layout", QByteArray(kForeign)}});
    Open();
    const auto save = [&] { Key(Qt::Key_S); };
    // A layout that isn't the designer's own is replaced after a clear yes and not by a mere
    // Enter, which must leave the stored bytes as they were.
    EXPECT_TRUE(kit::answer(kit::kEnterMeansNo, save).contains("z jiného programu"));
    EXPECT_EQ(ReadStoredLayout("R1"), kForeign);
    EXPECT_TRUE(kit::answer("Ano", save).contains("z jiného programu"));
    EXPECT_TRUE(ReadStoredLayout("R1").contains("FwReport"));
    designer->Document().Select({NodePath{0, 0}});
    TfwGridSite& properties = *Shown<PropertiesPanel>("propertiesPanel")->Site();
    designer->activateWindow();
    properties.setFocus();
    Work();
    kit::key(&properties, Qt::Key_Down); // from the name to the text
    kit::type(&properties, "N"); // still in the cell
    // Saves while the letter is still being typed in the cell. The input must be taken over first,
    // or the stored layout would lack it.
    save(); // now it is ours
    EXPECT_TRUE(ReadStoredLayout("R1").contains("'N'"));

    // Changes the stored layout behind the open designer. Saving must notice that it differs from
    // the one last read or written, and ask before it overwrites it.
    GetDB().Run("UPDATE _Reports SET repTemplate=@layout WHERE repID='R1'", {{"layout", QByteArray("object Jina: FwReport\nend")}});
    EXPECT_TRUE(kit::answer(kit::kEnterMeansNo, save).contains("mezitím změnil"));
    designer->Document().Select({NodePath{0, 0}});
    designer->Document().SetValue("Bold", "False");
    EXPECT_TRUE(kit::answer("Storno", [&] { main->close(); }).contains("uložit změny")); // the program stays open too
    EXPECT_TRUE(main->isVisible() && designer->isVisible());
    Close();

    LogInAs("cizi");
    GetDB().Run("UPDATE _Reports SET rep_otgID='X' WHERE repID='R1'");
    EXPECT_TRUE(kit::answer("OK", [] { OpenDesigner("osoby"); }).contains("Nemáte právo"));
}

// Where layouts are drawn nobody is picked: everybody's values tell how wide the columns are.
TEST_F(DesignerTest, AReportOfPickedPeopleHasRoomForTheirAmounts)
{
    // With the filter in the query, the designer has no picked keys to put in. Person 1002 gets
    // 1002 * 1000.5 = 1 002 501,00, which must fit into the column when that person alone is
    // printed.
    GetDB().Run("UPDATE _SqlCommands SET sqcCommand='SELECT kdoPrijmeni, kdoId*1000.5 AS Mzda FROM kdOsoba WHERE kdoId IN (#Filter#)'");
    Open();
    designer->Save();
    Close();
    const auto report = GetApp().GetReportManager()->MakeData({.code = "osoby", .choices = ReportChoices{.keys = {"1002"}}}, nullptr);
    const ReportPages pages = report->Pages();
    QStringList amounts;
    for (const PageItem& item : pages.pages.at(0).items)
        if (item.value.IsNumber()) amounts += QString(item.text).replace(QChar::Nbsp, ' ');
    EXPECT_EQ(amounts.value(0), "1 002 501,00") << amounts.join('|').toStdString();
}

// Whatever layout a report has, shipped or made of its data: opened and saved in any language, it prints the same in all of them.
TEST_F(DesignerTest, LayoutsInUseAreTheStartingPoint)
{
    int compared = 0;
    for (const QString& code : Rows("SELECT frmName FROM _Reports INNER JOIN _Forms ON frmID=rep_frmID WHERE rep_rptID=2")) {
        SCOPED_TRACE(code.toStdString());
        ReportRun run{.code = code, .parameters = {{"OBDOBI", 202604}}};
        bool hasRows = false;
        const auto print = [&] {
            QStringList found;
            for (const int language : {1029, 1033}) {
                run.language = language;
                const auto report = GetApp().GetReportManager()->MakeData(run, nullptr);
                // A report without rows comes back under the code "xNoData". Such reports are
                // skipped below, as there would be nothing to compare.
                hasRows = report->code != "xNoData";
                const ReportPages pages = report->Pages();
                for (const ReportPage& page : pages.pages)
                    for (const PageItem& item : page.items)
                        found += QStringLiteral("%1 %2 %3 %4 %5 %6")
                                     .arg(item.at.x())
                                     .arg(item.at.y())
                                     .arg(item.at.width())
                                     .arg(item.style.size)
                                     .arg(item.style.bold)
                                     .arg(item.text);
            }
            return found;
        };
        const QStringList before = print();
        if (!hasRows || IsMatrixPayslip(code)) continue;
        OpenDesigner(run, nullptr);
        designer = dynamic_cast<TfrmReportDesigner*>(Shown("frmReportDesigner"));
        ASSERT_TRUE(designer);
        designer->Save();
        Close();
        EXPECT_EQ(print(), before);
        ++compared;
    }
    // Keeps the test from passing when nearly all reports were skipped.
    EXPECT_GT(compared, 10);
    EXPECT_TRUE(kit::answer("OK", [] { OpenDesigner("pam792"); }).contains("pevnou podobu"));

    // What somebody writes in English says nothing in Czech, also where only the program's own layout spoke it.
    GetDB().Run("UPDATE _Reports SET repTemplate=NULL");
    for (const char* code : {"pam605", "pam7941"}) {
        ReportRun run{.code = code, .parameters = {{"OBDOBI", 202604}}, .language = 1033};
        OpenDesigner(run, nullptr);
        designer = dynamic_cast<TfrmReportDesigner*>(Shown("frmReportDesigner"));
        ASSERT_TRUE(designer);
        LayoutDocument& document = designer->Document();
        // The rectangle is large enough to take in the whole page. Each element is selected before
        // its text is set, because SetValue works on the selection and not on a path.
        for (const NodePath& path : document.ElementsIn({0, 0, 1e5, 1e5}))
            if (document.Select({path}); HasWords(document.At(path))) document.SetValue("Text", "Words");
        designer->Save();
        Close();
        for (const int language : {1029, 1033}) {
            run.language = language;
            const auto report = GetApp().GetReportManager()->MakeData(run, nullptr);
            EXPECT_EQ(WriteLayout(report->layout).contains("'Words'"), language == 1033) << code;
        }
    }
}

TEST_F(DesignerTest, RenamedElementsTakeTheirTextsAlong)
{
    Open();
    designer->Save();
    // The controls exist because the designer has just saved them. Each English text holds the
    // name its element had at first, so it can be followed through the renamings.
    GetDB().Run("INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) SELECT 4,1033,frcID,'English '+frcFieldName"
                " FROM _FormControls WHERE frcFieldName IN ('lblkdoPrijmeni','lblhsCislo')");
    const auto rename = [&](const QString& from, const QString& to) {
        LayoutDocument& document = designer->Document();
        for (const NodePath& path : document.ElementsIn({0, 0, 1e5, 1e5}))
            if (document.At(path).name == from) return document.Select({path}), document.Rename(to);
        ADD_FAILURE() << from.toStdString();
    };
    // Saves first, since the tables show a renaming only after that. The order goes by text, so
    // each caption keeps its place while the name before it changes.
    const auto texts = [&] {
        designer->Save();
        return Rows("SELECT frcFieldName,lntShortText FROM _FormControls INNER JOIN _LangText ON lntObjectID=frcID WHERE frc_frvID='F1'"
                    " AND lntShortText LIKE 'English%' ORDER BY lntShortText")
            .join(' ');
    };
    // Swaps two names by way of a third. In the end the element first called lblhsCislo is
    // lblkdoPrijmeni and the other way round, and each must still have its own text. Undo and redo
    // in between mustn't lose track of it.
    rename("lblkdoPrijmeni", "Jine");
    rename("lblhsCislo", "lblkdoPrijmeni");
    designer->Document().Undo();
    designer->Document().Redo();
    rename("Jine", "lblhsCislo");
    EXPECT_EQ(texts(), "lblkdoPrijmeni|English lblhsCislo lblhsCislo|English lblkdoPrijmeni");
    designer->Document().Undo();
    EXPECT_EQ(texts(), "lblkdoPrijmeni|English lblhsCislo Jine|English lblkdoPrijmeni");
    designer->Document().Undo();
    designer->Document().Undo();
    EXPECT_EQ(texts(), "lblhsCislo|English lblhsCislo lblkdoPrijmeni|English lblkdoPrijmeni");
    Close();

    OpenDesigner({.code = "osoby", .language = 1033}, nullptr);
    designer = dynamic_cast<TfrmReportDesigner*>(Shown("frmReportDesigner"));
    rename("lblkdoPrijmeni", "Prijmeni");
    EXPECT_EQ(texts(), "lblhsCislo|English lblhsCislo Prijmeni|English lblkdoPrijmeni");
    EXPECT_FALSE(ReadStoredLayout("R1").contains("English")); // other languages without a text print these words
}

TEST_F(DesignerTest, ADataSetIsRenamedWhileItsReportIsDrawn)
{
    Open();
    designer->Save();
    const QStringList before = Printed(1029);
    // The data set gets its new name in three calls, the last of which takes names alone and no
    // key. Save must then go through without a question, and the report must print as before, so
    // both the stored and the open layout have to follow the new name.
    FollowRenamedDataSet("D1", "Osoby", "Lide");
    RenameDataSet("D1", "Lide");
    FollowRenamedSet("Osoby", "Lide");
    designer->Document().Select({NodePath{0, 0}});
    designer->Document().SetValue("Bold", "True");
    EXPECT_TRUE(designer->Save()) << "nobody is asked: nobody else has changed it";
    EXPECT_EQ(Printed(1029), before);

    TfwGridSite& properties = *Shown<PropertiesPanel>("propertiesPanel")->Site();
    designer->activateWindow();
    properties.setFocus();
    Work();
    const auto name = [&] {
        // The widget with the focus is looked up anew for each letter, because typing the first
        // one can open an editor in the cell, which then receives the rest. The finished name is
        // that of a data column and is refused.
        for (const char letter : {'h', 's', 'C', 'i', 's', 'l', 'o'}) kit::type(QApplication::focusWidget(), QChar(letter)); // in its cell
        properties.HandOverInput();
    };
    EXPECT_TRUE(kit::answer("OK", name).contains("sloupec dat"));
}

// Captions belong to their language, longer texts start out in all of them, and an error leaves everything as it was.
TEST_F(DesignerTest, WordsAreKeptByLanguage)
{
    const auto layout = [](const QString& caption, const QString& memo) {
        return LayoutNode{"osoby", "FwReport", {},
            {{"T", "Title", {{"Height", "900"}}, {{"Nadpis", "Text", {{"Text", caption}}, {}}, {"Pozn", "Text", {{"Text", memo}}, {}}}}}};
    };
    // The last argument is the layout the caller started from. Here it is read afresh, so it
    // agrees with the stored one; a different text makes SaveLayout throw, as tried at the end.
    const auto save = [](const LayoutNode& saved, int language) { SaveLayout("R1", saved, language, ReadStoredLayout("R1")); };
    const auto texts = [] {
        return Rows(
            "SELECT frcFieldName,lnt_lngID,lntShortText,LEN(lntLongText) FROM _FormControls INNER JOIN _LangText ON lntObjectID=frcID"
            " WHERE frc_frvID='F1' AND frcFieldName='Nadpis' ORDER BY lnt_lngID")
            .join(' ');
    };
    const auto notes = [] { return Rows("SELECT rtl_lngID,rtlText FROM _ReportTextsLang ORDER BY rtl_lngID").join(' '); };
    // A caption of 100 characters fits the short text; one of 101 goes to the long text and leaves
    // the short one empty. The memo has a line break and is kept in a table of its own, at first
    // in both languages; the next save changes the Czech one only.
    save(layout(QString(100, 'a'), "dva\nřádky"), 1029);
    EXPECT_EQ(texts(), "Nadpis|1029|" + QString(100, 'a') + '|');
    EXPECT_EQ(notes(), "1029|dva\nřádky 1033|dva\nřádky");
    save(layout(QString(101, 'a'), "dva"), 1029);
    EXPECT_EQ(texts(), "Nadpis|1029||101");
    EXPECT_EQ(notes(), "1029|dva 1033|dva\nřádky");
    save(layout("Heading", "two"), 1033);
    EXPECT_EQ(texts(), "Nadpis|1029||101 Nadpis|1033|Heading|");
    EXPECT_TRUE(ReadStoredLayout("R1").contains(QByteArray(101, 'a'))); // for languages without a text

    // A shared caption that is changed becomes the report's own.
    GetDB().Run(
        "INSERT INTO _ItemRepository (iryID,iryCode,iry_otgID) SELECT 'I1','NADPIS',otgID FROM _ObjectGroup WHERE otgLevel>1"
        " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (17,1029,'I1','Společný'),(17,1033,'I1','Shared')"
        " DELETE FROM _LangText WHERE lnt_obtID=4 UPDATE _FormControls SET frcIryCode='NADPIS' WHERE frcFieldName='Nadpis'");
    // The same words as the shared caption add no text of the report's own. Once the Czech caption
    // differs, it gets a row, and the English "Shared" is copied beside it so that the other
    // language keeps its words.
    save(layout("Společný", "dva"), 1029);
    EXPECT_EQ(texts(), "");
    save(layout("Vlastní", "dva"), 1029);
    EXPECT_EQ(texts(), "Nadpis|1029|Vlastní| Nadpis|1033|Shared|");

    const QByteArray before = ReadStoredLayout("R1");
    EXPECT_THROW(SaveLayout("R1", layout("Jiný", "x"), 1029, "něco jiného"), Error);
    // The caption already has a Czech row, so saving it updates _LangText and sets off the
    // trigger. The error must reach the caller, and the layout must be the one from before.
    GetDB().Run("CREATE TRIGGER TextsFail ON _LangText FOR UPDATE AS RAISERROR('full',16,1)");
    EXPECT_THROW(save(layout("Jiný", "x"), 1029), std::exception);
    EXPECT_EQ(ReadStoredLayout("R1"), before);
}
