// Documents of sickness benefits, the days worked in between, and benefits from before.
#include "controls/check_box.h"
#include "controls/label_edit.h"
#include "controls/page_control.h"
#include "forms/lookups.h"
#include "payroll/screens/sickness_documents.h"
#include "payroll/screens/sickness_work_days.h"
#include "payroll/screens/support_periods.h"
#include <QTableWidget>
#include <list_below.h>

namespace {

// The document runs from 20 April to 22 May, so it touches two periods. The period picks the month
// to read or save, and 0 stands for all of them.
SicknessWork WorkIn(int obdId) { return {.kdaId = 1040, .document = 2605001, .from = {2026, 4, 20}, .to = {2026, 5, 22}, .obdId = obdId}; }

// Of everybody, as the monthly inputs will show them.
class TfrmAllDocuments final : public TfrmNemDavkyBase {
public:
    using TfrmNemDavkyBase::IsRecordPage;
    using TfrmNemDavkyBase::TfrmNemDavkyBase;
    // An empty condition filters nothing, so documents of all employments are listed.
    QString GetCondition() const override { return {}; }
    // A new record has no employment chosen in a list above, so it gets this one.
    Variant GetEmploymentKey() const override { return 1002; }
};

// Looks in the active modal window alone. While a message box lies in front the control isn't
// found, and steps use the null to wait.
template <typename Control> Control* InDialog(const char* name)
{
    QWidget* const dialog = QApplication::activeModalWidget();
    return dialog ? dialog->findChild<Control*>(name) : nullptr;
}

void ClickDay(int row, int day)
{
    auto* const days = InDialog<QTableWidget>("grdRozpis");
    // The rectangle of an item is given in coordinates of the viewport, so the click has to go
    // there and not to the table. The cell must exist, since the item is used unchecked.
    const QPoint place = days->visualItemRect(days->item(row, day)).center();
    kit::click(days->viewport(), place.x(), place.y());
}

}

TEST_F(PayrollTest, WorkedDaysOfOtherMonthsStay)
{
    const auto stored = [] {
        return Rows("SELECT DAY(pndDtPraceOd),MONTH(pndDtPraceOd),DAY(pndDtPraceDo),MONTH(pndDtPraceDo) FROM SSZPracePriND ORDER BY "
                    "pndDtPraceOd")
            .join(' ');
    };
    EXPECT_EQ(GetDnyText(WorkIn(202605)), "Ne");
    // The first range crosses the end of April and the second lies before the start of the
    // document, yet both are listed when no month is picked.
    GetDB().Run("INSERT INTO SSZPracePriND (pndTyp,pnd_kdaId,pndCisDokl,pndDtPraceOd,pndDtPraceDo) VALUES "
                "('P',1040,2605001,'2026-04-28','2026-05-02'),('P',1040,2605001,'2026-04-03','2026-04-05')");
    EXPECT_EQ(GetDnyText(WorkIn(0)), "3.-5.4.;28.4.-2.5.");
    MonthDays days = ReadWorkedDays(WorkIn(202605));
    // Days are indexed by their number in the month. Of 28 April to 2 May just 1 and 2 belong to
    // May, and index 28 stays false because that day was in April.
    EXPECT_TRUE(days[1] && days[2] && !days[3] && !days[28]);

    days[3] = days[10] = days[12] = days[13] = true;
    SaveWorkedDays(WorkIn(202605), days);
    // Saving May cuts the range at the end of the month: 28 to 30 April remain as a row and May
    // gets its own rows, 1 to 3, 10, and 12 to 13. The text below joins neighbouring rows again,
    // hence 28.4.-3.5., and leaves out the range that doesn't touch May.
    EXPECT_EQ(stored(), "3|4|5|4 28|4|30|4 1|5|3|5 10|5|10|5 12|5|13|5");
    EXPECT_EQ(GetDnyText(WorkIn(202605)), "28.4.-3.5.;10.5.;12.-13.5.");
    SaveWorkedDays(WorkIn(202605), days);
    // An empty month removes the rows of May and nothing of April. Saving the same days twice just
    // before must not leave a second set behind.
    SaveWorkedDays(WorkIn(202605), {});
    EXPECT_EQ(stored(), "3|4|5|4 28|4|30|4");
    EXPECT_EQ(GetDnyText(WorkIn(202604)), "3.-5.4.;28.-30.4.");
}

TEST_F(PayrollTest, SicknessDocumentsKeepToTheirKind)
{
    // Two documents of the same kind belong to different employments, so a list of first documents
    // that forgot the employment would offer both.
    GetDB().Run("INSERT INTO mdNemDav (mdn_kdaId,mdn_mdkodId,mdnCisDok,mdnCisRozhod,mdnNemocenOd,mdnZV) VALUES "
                "(1002,6911,2605010,'R1','2026-05-04',0),(1003,6911,2605011,'R2','2026-05-04',0),(1002,6900,2605012,NULL,'2026-05-20',1)");
    StoreBelow("frmPracPomerNemDavky");
    OpenMainWindow();
    auto* const form = OpenBelow<TfrmPracPomerNemDavky>("kdaId", 1002);
    ASSERT_TRUE(form);
    DataSet& rows = *form->GetDataSet();
    const auto refused = [&] { return kit::answer("OK", [&] { form->SaveRecord(); }); };
    // A control that isn't shown counts as disabled.
    const auto isEnabled = [](const char* control) { return Shown<CustomEdit>(control) && Shown<CustomEdit>(control)->isEnabled(); };

    // A second long-term care continues the first one of the same employment
    form->NewRecord();
    EXPECT_TRUE(refused().contains("Položka \"Kód\" musí být vyplněna!"));
    rows.SetValue("mdn_mdkodId", 6911);
    Work();
    // Choosing the kind moves the focus on to the start date and decides which fields can be
    // filled in.
    EXPECT_EQ(main->focusWidget(), Shown<CustomEdit>("grpObdobiDavkymdnNemocenOd")->Input());
    EXPECT_TRUE(isEnabled("grpObdobiDavkyDLOCisDok") && !isEnabled("grpObdobiDavkymdnKdProplac") && !isEnabled("grpNahradamdnPrumerMd"));
    auto* const first = Shown<CustomEdit>("grpObdobiDavkyDLOCisDok");
    first->SetDroppedDown(true);
    Work();
    // Of the stored documents just 2605010 fits, being of the same kind and employment; 2605011
    // belongs to employment 1003.
    EXPECT_EQ(GetLookupList(*first)->RecordCount(), 1);
    first->SetDroppedDown(false);
    rows.SetValue("mdnCisDokPrvni", 2605010);
    EXPECT_TRUE(refused().contains("Chybné datum začátku dávky")); // there is none
    rows.SetValue("mdnNemocenOd", QDate(2008, 12, 31));
    EXPECT_TRUE(refused().contains("Chybné datum začátku dávky"));
    rows.SetValue("mdnNemocenOd", QDate(2026, 5, 18));
    form->SaveRecord();
    Work();
    EXPECT_TRUE(Shown("grpCSSZDLOCisRoz") && !Shown("grpCSSZROLook"));
    // 2605012 was the highest number of the month, so the new document gets 2605013 and keeps
    // 2605010 as the one it continues.
    EXPECT_EQ(Rows("SELECT mdn_kdaId,mdnCisDok,mdnCisDokPrvni FROM mdNemDav WHERE mdnCisDokPrvni>0"), QStringList("1002|2605013|2605010"));
    form->SwitchPage(0);
    // The third document has no decision number of its own and shows R1 from the first one.
    EXPECT_EQ(TextsOf(ViewOf(*form, "grdNemDav"), "mdnCisRozhod"), QStringList({"R1", "", "R1"}));

    // As another kind it continues nothing
    form->SwitchPage(1);
    rows.Edit();
    rows.SetValue("mdn_mdkodId", 6910);
    rows.SetValue("mdnKlVyp", 1);
    Work();
    EXPECT_EQ(Shown<TfwCustomCheckBox>("grpObdobiDavkymdnAlkohol")->Caption(), "Uzavření škol (celé placené)");
    form->SaveRecord();
    // Both values come back empty: the link to the first document and the flag set just before
    // have no place in this kind.
    EXPECT_EQ(Rows("SELECT mdnCisDokPrvni,mdnKlVyp FROM mdNemDav WHERE mdnCisDok=2605013"), QStringList("|"));

    // A day worked in part: unticking empties it. Nothing of it while the list is locked
    form->TreeStateChanged();
    EXPECT_FALSE(isEnabled("grpCSSZPraceVDenVzniku") || isEnabled("grpCSSZPraceVPrubehu"));
    form->TreeStateChanged();
    EXPECT_TRUE(isEnabled("grpCSSZPraceVPrubehu"));
    auto* const box = Shown<TfwCustomCheckBox>("grpCSSZPraceVDenVzniku");
    EXPECT_FALSE(box->Checked() || isEnabled("grpCSSZmdnCSSZHod1Den"));
    kit::click(box->Input(), 8, box->height() / 2);
    EXPECT_TRUE(isEnabled("grpCSSZmdnCSSZHod1Den"));
    rows.Edit();
    rows.SetValue("mdnCSSZHod1Den", 4);
    kit::click(box->Input(), 8, box->height() / 2);
    // Unticking has to leave null and not 0, or the 4 hours would turn into a value that still
    // looks entered.
    EXPECT_TRUE(rows.Value("mdnCSSZHod1Den").IsNull());
    rows.Cancel();

    Work();
    auto* const period = Shown<CustomEdit>("grpCSSZROLook");
    ASSERT_TRUE(period);
    // With its basis removed, April 2026 is a proper period that can't be found, so the error
    // comes from the lookup and not from the typing.
    GetDB().Run("DELETE FROM vkpPodklPrum WHERE vkp_kdaId=1002 AND vkp_obdId=202604");
    Target();
    period->Input()->setFocus();
    Type("2026/04");
    Keys({Qt::Key_Tab});
    EXPECT_EQ(period->ErrorText(), "Období 2026/04 nenalezeno v podkladech pro průměry pro ND!");
    period->Reset();
    rows.Cancel();

    // One that is being settled stays; another one goes with its worked days
    GetDB().Run("INSERT INTO SSZPracePriND (pndTyp,pnd_kdaId,pndCisDokl,pndDtPraceOd) VALUES "
                "('P',1002,2605013,'2026-05-19'),('P',1002,2605012,'2026-05-21')");
    kit::answer("Ano", [&] { form->DeleteRecord(); });
    // The form still stands on 2605013, so its worked day goes with it, while the day of 2605012
    // stays.
    EXPECT_EQ(Rows("SELECT pndCisDokl FROM SSZPracePriND"), QStringList("2605012"));
    rows.Locate("mdnCisDok", {2605012});
    EXPECT_TRUE(kit::answer("OK", [&] { form->DeleteRecord(); }).contains("Nelze zrušit doklad v likvidaci"));
}

TEST_F(PayrollTest, WithheldSickPayIsPaidLaterAndDocumentsOfAllNameTheirPeople)
{
    GetDB().Run("INSERT INTO vpnDavkyNP (vpn_kdaId,vpn_obdId,vpn_mdkodId,vpnCisDokl,vpnZV,vpnPenZadrzeno,vpnPenNahrVd) VALUES "
                "(1018,202604,6900,2604001,4,3000,9000),(1018,202604,6900,2604001,3,0,1000),(1018,202605,6900,2604001,4,500,0)");
    OpenMainWindow();
    GetDB().Run("EXEC AddForm 'frmAllDocuments','Dávky','Benefits',NULL");
    GetForms()->RegisterMDIForm<TfrmAllDocuments>("frmAllDocuments");
    GetForms()->OpenForm("frmAllDocuments", {});
    auto* const form = dynamic_cast<TfrmAllDocuments*>(GetActiveMDIForm());
    ASSERT_TRUE(form);
    EXPECT_EQ(TextsOf(ViewOf(*form, "grdNemDav"), "CisloLook").size(), 6);
    EXPECT_TRUE(form->GetDataSet()->Locate("mdn_kdaId", {1018}));
    // The 2000 is the 3000 withheld in April less the 1000 in the row with vpnZV 3. The 500
    // withheld in May, the current month, isn't counted, nor is the 9000 standing beside the
    // withheld sum.
    EXPECT_EQ(form->GetDataSet()->Value("Doplatit"), Variant(2000.0));
    form->SwitchPage(1);
    Work();
    // A document with money still to be paid shows the field for it and locks its start date.
    EXPECT_TRUE(Shown("grpDoplatekmdnPenZadrzeno") && !Shown<CustomEdit>("grpObdobiDavkymdnNemocenOd")->isEnabled());
    EXPECT_TRUE(Shown<TfwCustomLabel>("pnlZamestnanec")
                    ->Caption()
                    .startsWith(Value("SELECT kdaCisPrac FROM kdaPracPom WHERE kdaId=1018").ToText()));
    form->NewRecord();
    // The key comes from GetEmploymentKey and not from the record of 1018 shown before.
    EXPECT_EQ(form->GetDataSet()->Value("mdn_kdaId"), Variant(1002));
    kit::answer("Ano", [&] { form->CancelRecord(); });
    // Giving up a new record leads back to the list.
    EXPECT_FALSE(form->IsRecordPage());
}

TEST_F(PayrollTest, EarlierBenefitsAreEnteredByHand)
{
    // The two rows differ in their period. The form lists the one of April and leaves out the one
    // of May, which is the current month.
    GetDB().Run("DELETE FROM vpdPodpDoba; INSERT INTO vpdPodpDoba (vpd_kdaId,vpd_obdId,vpdCisDoklad,vpd_mdkodId,vpdKodND,vpdNemocenOd,"
                "vpdNemocenDo) VALUES (1002,202604,2604007,6900,60,'2026-04-10','2026-04-30'),(1002,202605,2605001,6900,60,NULL,NULL)");
    StoreBelow("frmPracPomerPodklPD");
    OpenMainWindow();
    auto* const form = OpenBelow<TfrmPracPomerPodklPD>("kdaId", 1002);
    ASSERT_TRUE(form);
    DataSet& rows = *form->GetDataSet();
    EXPECT_EQ(rows.RecordCount(), 1); // none of this month
    rows.Edit();
    rows.SetValue("vpdNemocenDo", QDate(2026, 4, 29));
    form->SaveRecord();
    EXPECT_EQ(rows.Value("vpdCisDoklad"), Variant(2604007)); // the run looks for it

    form->NewRecord();
    // A kind of 0 counts as not filled in, just like null.
    rows.SetValue("vpdKodND", 0);
    const struct {
        const char* field;
        Variant value;
        const char* refusal; // before it is given
    } steps[] = {
        {"vpdKodND", 62, "Není vyplněn povinný údaj (Druh dávky)"},
        {"vpdNemocenOd", QDate(2024, 1, 10), "Není vyplněn povinný údaj (Začátek dávky)"},
        {"vpdNemocenDo", QDate(2024, 1, 5), "Není vyplněn povinný údaj (Konec dávky)"},
        {"vpdNemocenDo", QDate(2024, 1, 15), "Chybný interval od - do"},
    };
    // Each round saves first, expects the refusal for what is still missing, and then sets the
    // value that cures it. The end date is given twice: 5 January lies before the start on 10
    // January, so the next save complains about the interval until 15 January replaces it.
    for (const auto& [field, value, refusal] : steps) {
        EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains(QString::fromUtf8(refusal))) << refusal;
        rows.SetValue(field, value);
    }
    form->SaveRecord();
    // The rest is derived on saving: the period before the current one, the document number
    // 2401000 from the start in January 2024, and the wage code 6290 for kind 62.
    EXPECT_EQ(Rows("SELECT vpd_kdoId,vpd_obdId,vpdCisDoklad,vpd_mdkodId,vpdZlikvid FROM vpdPodpDoba WHERE vpdKodND=62"),
        QStringList("1002|202604|2401000|6290|True"));
}

TEST_F(PayrollTest, WorkedDaysAreClickedOrTypedAsRanges)
{
    OpenMainWindow();
    const auto stored = [] { return GetDnyText(WorkIn(202605)); };
    const auto page = [](int index) { // false: a message is still in front
        auto* const pages = InDialog<TfwPageControl>("pgcPrace");
        if (pages) pages->setCurrentIndex(index);
        return pages != nullptr;
    };
    const Steps user({
        [&] {
            if (!InDialog<QTableWidget>("grdRozpis")) return false;
            // Nothing was changed yet, so saving just says so.
            Press("btnSave");
            return true;
        },
        [] { return Answer("Beze změny", "OK"); },
        [&] {
            // Of these clicks 13 May alone is left. The click in row 2 takes 14 May back, 25 May
            // lies after the end of the document on 22 May, and row 0 takes no clicks.
            ClickDay(1, 13);
            ClickDay(1, 14);
            ClickDay(1, 25); // behind the document
            ClickDay(2, 14);
            ClickDay(0, 15);
            // Closing with unsaved days asks first. Cancel keeps the window open, and changing the
            // page then asks the same question, where Yes saves.
            QApplication::activeModalWidget()->close();
            return true;
        },
        [&] { return Answer("Rozpis byl změněn. Uložit?", "Cancel"); },
        [&] { return page(0); },
        [&] { return Answer("Rozpis byl změněn. Uložit?", "Yes"); },
        [&] {
            EXPECT_EQ(stored(), "13.5.");
            Press("btnNew");
            Type("1.4.2026");
            Type("2.5.2026");
            return true;
        },
        [] { return Answer("Datum \"od\" je nižší než začátek dávky (20.04.2026)", "OK"); },
        [&] {
            // The early start brings a message but the range is kept as typed, including the days
            // before 20 April.
            EXPECT_EQ(stored(), "1.4.-2.5.;13.5.");
            if (!page(1)) return false;
            const auto* const days = InDialog<QTableWidget>("grdRozpis");
            // In the grid 2 May, the last day of the range, carries the mark in row 1 and a dash
            // in row 2, while 3 May has a dash in row 1.
            EXPECT_EQ(days->item(1, 2)->text() + days->item(2, 2)->text() + days->item(1, 3)->text(), "/--");
            QApplication::activeModalWidget()->close();
            return true;
        },
    });
    // Execute returns when the window closes, so the steps above have to be set up beforehand.
    TfrmCSSZPracePriND(WorkIn(202605)).Execute();
}
