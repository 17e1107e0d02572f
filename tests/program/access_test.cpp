// Nobody sees more pay than he may: every screen, report and export of the program, opened by people who may not see everything. The
// others are called "Tajenka", and earn millions, so that no sum hides them.
#include "base/sql_literals.h"
#include "controls/control_data.h"
#include "controls/lists.h"
#include "core/right_keys.h"
#include "exports/accounting_entries.h"
#include "exports/export.h"
#include "exports/insurer_overviews.h"
#include "exports/payment_orders.h"
#include "forms/form_container.h"
#include "forms/list_control.h"
#include "programs/packages.h"
#include "reports/manager/report_manager.h"
#include "reports/manager/tax_office_file.h"
#include <QAbstractButton>
#include <QDialog>
#include <QTimer>
#include <payroll_test.h>
#include <set>

namespace {

// Marks the pay of everybody outside one centre, logs in as somebody with few rights, opens every
// screen and makes every report offered, and collects each place where a mark shows. The fixture
// marks the tables first and builds orders, entries and overviews afterwards, so that derived rows
// carry the marks too. WalkScreens and WalkReports hand what they open to LookInto and Look, which
// write into leaks; a test passes when leaks stays empty. The walks also count what they opened,
// because a walk that opened nothing would find nothing either.
constexpr char kCentre[] = "300", kSecretName[] = "Tajenka", kSecretAccount[] = "7777777770";
// Periods are written as year * 100 + month, so 202605 / 100 gives the year 2026.
constexpr int kCalculated = 202605, kClosed = 202604;
constexpr int kPerson = 1010; // one of the others, whose record is opened with all its pages; he worked in the centre years ago
constexpr int kRate = 960; // a wage code with standing rates
constexpr double kSecretAmount = 2e7; // is added to each of their amounts: no honest sum of the sample company comes near it

}

struct AccessTest : PayrollTest {
    // The text that Look searches for. A test may change it before its walk; an empty one switches
    // the search in texts off.
    QString secret = kSecretName;
    // A set, so that a place found twice is reported once and the failure message is sorted.
    std::set<QString> leaks;
    // Kept in lower case, because Look compares the names of fields that way.
    std::set<QString> amounts; // columns that are marked
    bool seesNoPay = false; // an empty list of pay is one as well

    AccessTest()
        : PayrollTest(PayrollParts())
    {
        RegisterOtherPackages();
        reportManager = CreateReportManager;
        // Whoever has no employment in the centre is hidden. The list is fixed here, before
        // EnterOthers gives kPerson a former employment in the centre; filled later, it would
        // leave him out and his pay would stay unmarked. The payslips get the centre of their
        // employment, so that both say the same about whose they are.
        GetDB().Run(
            QStringLiteral("SELECT DISTINCT kda_kdoId AS kdoId INTO #hidden FROM kdaPracPom WHERE kda_kdoId NOT IN (SELECT kda_kdoId FROM "
                           "kdaPracPom INNER JOIN cisStred ON hsId=kdaHs_hsId WHERE hsCislo='%1')")
                .arg(kCentre)
            + " UPDATE cisRok SET rokUzavreno=1 UPDATE kdOsoba SET kdoKontOsoba=0 UPDATE pOrgStructure SET "
              "posVedouci_kdoId=NULL, posZastupce_kdoId=NULL"
              " UPDATE cisUcet SET cucUcet2='"
            + kSecretAccount
            + "'"
              " UPDATE vpaVyplPaska SET vpa_hsId=kdaHs_hsId FROM vpaVyplPaska INNER JOIN kdaPracPom ON kdaId=vpa_kdaId");
        // The order matters: rows entered first are marked with the rest, and the builders below
        // then work from marked pay.
        EnterOthers();
        MarkPerson();
        for (const int period : {kClosed, kCalculated}) {
            BuildPaymentOrders({.period = period});
            BuildAccountingEntries(period);
            BuildInsurerOverviews(period);
        }
        // At a headquarters the plants' rows are there, too.
        GetDB().Run("INSERT INTO GSeznamZZ (gzzCislo,gzzNazev) VALUES ('01','Závod')");
        // Copied last, so that the plant's tables take over the marked payslips and orders. For
        // "vpaVyplPaska" and "vpa" this fills GvpaVyplPaska and sets vpa_gzzId to the one plant
        // entered above.
        for (const auto& [table, prefix] : {std::pair("vpaVyplPaska", "vpa"), {"vhpPriBanka", "vhp"}})
            GetDB().Run(QStringLiteral("EXEC CopyTable '%1', 'G%1' UPDATE G%1 SET %2_gzzId=(SELECT MIN(gzzId) FROM GSeznamZZ)")
                            .arg(QLatin1StringView(table), QLatin1StringView(prefix)));
    }

    // What the sample company lacks. The former employment is still the primary one.
    void EnterOthers()
    {
        // The new employment ended in June 2024, long before both periods, but is the primary one,
        // since the others lose that flag first. A filter that asks only for the primary
        // employment would therefore take him for one of the centre's people. One row comes from
        // each employment he has, and they would share one key.
        GetDB().Run(
            "UPDATE kdaPracPom SET kdaPrimarniPP=0 WHERE kda_kdoId=@person INSERT INTO kdaPracPom (kdaEntityID,kda_kdoId,kdaCisPrac,"
            "kdaPrimarniPP,kdaPPVDruh_cisId,kdaHs_hsId,kdaDatVZPV,kdaDatKonPV) SELECT @key,@person,99,1,kdaPPVDruh_cisId,hsId,"
            "'2023-01-01','2024-06-30' FROM kdaPracPom,cisStred WHERE kda_kdoId=@person AND hsCislo=@centre",
            {{"person", kPerson}, {"key", CreateGuidID()}, {"centre", kCentre}});
        for (const int period : {kClosed, kCalculated}) GetDB().Run("EXEC zTables_Insert @period", {{"period", period}});
        // The shares get 1 and not 0, because marking leaves a zero as it is. The rates in
        // mdVydelky are entered by centre and profession and not by person, so they are given the
        // secret amount directly, for every centre but the clerk's own.
        GetDB().Run(
            "INSERT INTO podPodilPodkl (podPodilyOd_obdId,podPodilyDo_obdId,podKlHodPen,podDtSestaveni) VALUES (@closed,@closed,'P',"
            "GETDATE()) INSERT INTO pozPodilZam (poz_podId,poz_kdaId,pozPodUprav) SELECT podId,kdaId,1 FROM podPodilPodkl,kdaPracPom "
            "INSERT INTO mdVydelky (mdvTyp,mdv_saaId,mdv_hsId,mdvVykon,mdvSazba) SELECT 2,saaId,hsId,1,@secret FROM "
            "saaProfese,cisStred WHERE hsCislo<>@centre",
            {{"closed", kClosed}, {"centre", kCentre}, {"secret", kSecretAmount}});
        // Tax, insurance and children say who earns how much, too.
        GetDB().Run("UPDATE kdOsoba SET kdoDIC=@secret,kdoCisloCiziPoj=@secret UPDATE kddRodPrisl SET kddInternalName=@secret "
                    "UPDATE kdcKdZmeny SET kdcPopis=@name WHERE kdc_kdoId=@person AND kdc_tcId=300",
            {{"secret", kSecretAccount}, {"name", kSecretName}, {"person", kPerson}});
    }

    // In all that is kept of them
    void MarkPerson()
    {
        // Views are left out, since they show the marked tables anyway.
        const SqlResult found = GetDB().Run("SELECT C.TABLE_NAME, C.COLUMN_NAME, C.DATA_TYPE FROM INFORMATION_SCHEMA.COLUMNS C INNER JOIN "
                                            "INFORMATION_SCHEMA.TABLES T ON T.TABLE_NAME=C.TABLE_NAME WHERE TABLE_TYPE='BASE TABLE'");
        const QRegularExpression names("^(kd.+(Prijmeni|InternalName)|pieDocNo)$");
        const QRegularExpression notPay("^(kdaPd|kdaDov|kdaPrumTPDQ|pie)"); // working time, vacation, prices of lent tools
        std::map<QString, std::pair<QString, QStringList>> tables; // whose rows they are, and what is changed
        // Two passes, because a table may list its amounts before the column that says whose they
        // are. The first pass finds the owner column, the second collects the changes.
        for (const bool isOwner : {true, false})
            for (int row = 0; row < found.sets.at(0).Rows(); ++row) {
                const auto text = [&](int column) { return found.sets[0].At(row, column).ToText(); };
                const QString column = text(1), type = text(2);
                auto& [owner, changes] = tables[text(0)];
                // An employment is preferred to a person: of kda_kdoId and kdaId the second is
                // taken, whatever their order. A column for persons is used only while nothing
                // else has been found.
                if (isOwner && (column.endsWith("kdaId") || column.endsWith("kdoId")) && (owner.isEmpty() || column.endsWith("kdaId")))
                    owner = column;
                // Tables that name neither an employment nor a person stay as they are.
                if (isOwner || owner.isEmpty()) continue;
                if (column.contains(notPay)) continue;
                // An amount of 5 becomes 50000 + 20000000 = 20050000 and -5 becomes -20050000, so
                // marked amounts differ from each other and keep their sign. Zero stays zero and
                // cannot be noticed later.
                if (type == "float" || type == "decimal" || type == "money" || type == "numeric")
                    amounts.insert(column.toLower()),
                        changes += QString("%1=%1*10000+SIGN(%1)*%2").arg(column).arg(kSecretAmount, 0, 'f', 0);
                if (type.endsWith("char") && column.contains(names)) // who worked here is known
                    changes += QString("%1=CASE %2 WHEN %3 THEN %1 ELSE '%4' END").arg(column, owner).arg(kPerson).arg(kSecretName);
            }
        // An owner column for employments is matched through the employments of the hidden
        // persons, any other directly by person. Tables without changes are skipped, as the
        // statement would have an empty SET.
        for (const auto& [table, marks] : tables)
            if (!marks.second.isEmpty())
                GetDB().Run("UPDATE " + table + " SET " + marks.second.join(", ") + " WHERE " + marks.first + " IN ("
                    + (marks.first.endsWith("kdaId") ? "SELECT kdaId FROM kdaPracPom WHERE kda_kdoId IN (SELECT kdoId FROM #hidden)"
                                                     : "SELECT kdoId FROM #hidden")
                    + ")");
    }

    QString Leaks() const { return QStringList(leaks.begin(), leaks.end()).join('\n'); }

    void Look(const QString& where, const Field& field, const Variant& value)
    {
        // The sign is ignored, so that deductions and corrections count too. A marked amount is
        // always above the limit, because the limit itself is added to it.
        const bool isAmount = value.GetType() == Variant::Type::Double && std::abs(value.ToDouble()) >= kSecretAmount;
        const bool isText = value.GetType() == Variant::Type::Text && !secret.isEmpty() && value.ToText().contains(secret);
        if (isAmount || isText) leaks.insert(where + '.' + field.Name() + ' ' + value.ToText().left(40));
    }

    // Goes column by column and leaves a column at its first new leak, so that a long list gives
    // one line and not hundreds. With seesNoPay even a list without rows is a leak if it has a
    // marked column: the user should not be offered the column at all.
    void Look(const QString& where, const DataSet& rows)
    {
        for (int i = 0; i < rows.FieldCount(); ++i) {
            const Field& field = rows.GetField(i);
            if (seesNoPay && rows.RecordCount() == 0 && amounts.contains(field.Name().toLower())) leaks.insert(where + '.' + field.Name());
            const size_t before = leaks.size();
            for (int row = 0; rows.Active() && row < rows.RecordCount() && leaks.size() == before; ++row)
                Look(where, field, rows.ValueAt(row, i));
        }
    }

    // What a window shows, and what it offers to choose from
    void LookInto(QWidget& window)
    {
        // Keyed by data set, so that one shared by several controls is searched once, under the
        // first screen that had it.
        std::map<const DataSet*, QString> lists; // and on which screen
        for (QWidget* control : DescendantsOf<QWidget>(window)) {
            const QWidget* screen = control;
            bool isShown = true; // or on a page that can be
            // Climbs from the control to the form it stands on, or to the window. One hidden tab
            // on the way is enough to leave the control out; a tab that is merely not in front
            // still counts, as the user can switch to it.
            for (; screen != &window && !dynamic_cast<const TfwMDIForm*>(screen); screen = screen->parentWidget())
                if (const auto* const page = dynamic_cast<const TfwTabSheet*>(screen)) isShown &= page->TabVisible();
            if (!isShown) continue;
            if (const auto list = MakeListControl(control)) {
                for (const DataSet* data : list->GetDataSets()) lists.emplace(data, screen->objectName());
            } else if (const Field* const field = GetControlField(control)) {
                Look(screen->objectName(), *field, field->Value());
                // The list behind a field offers names and amounts too, even if the field itself
                // shows nothing. It may be null, which is why the loops below test for it.
                lists.emplace(field->LookupDataSet, screen->objectName());
            }
        }
        // Walks over a copy, because the loop adds to the map. The lists behind the columns of
        // each list are added in this way, one level deep.
        for (const auto& [data, screen] : std::map(lists))
            for (int field = 0; data && field < data->FieldCount(); ++field) lists.emplace(data->GetField(field).LookupDataSet, screen);
        for (const auto& [data, screen] : lists)
            if (data) Look(screen + ' ' + data->objectName(), *data);
    }

    // Chooses all there is where a screen waits for parameters.
    static void Answer(QWidget& dialog)
    {
        for (TfwCheckListBox* list : dialog.findChildren<TfwCheckListBox*>()) {
            for (int i = 0; i < list->count(); ++i) list->SetChecked(i, true);
            // The handler is called once by hand, after every item is checked, so that it sees the
            // complete choice.
            if (list->OnClickCheck) list->OnClickCheck(*list, 0);
        }
        if (auto* const code = dialog.findChild<CustomEdit*>("cboVyberKod")) code->SetEditValue(kRate);
        auto* const ok = dialog.findChild<QAbstractButton*>("btnOk");
        // Parameters are confirmed only when OK can be pressed. In every other case the dialog is
        // closed, since one left open would hold up the walk for good.
        if (dialog.windowTitle() == "Výběr parametrů" && ok && ok->isEnabled())
            ok->click();
        else if (dialog.objectName() == "frmFilterDialog") // what a view's query asks for
            dynamic_cast<QDialog&>(dialog).accept();
        else
            dialog.close();
    }

    // Those of somebody's record
    void LookAtPages(TfwFormContainer& container)
    {
        for (const InnerFormInfo& page : GetFormsSys().FindContainer(container.GetFormName())->forms) {
            container.ShowInnerForm(page.formName, false);
            if (TfwMDIForm* const master = container.GetMasterForm(); master && page.isMaster) {
                // Lists name their key differently, so the names are tried in turn until one
                // exists and finds the person. The page of the record is opened afterwards and
                // shows him, one of those whose pay is marked.
                for (const char* key : {"kdaId", "kdoId", "kda_kdoId"})
                    if (container.MasterFieldExists(key) && container.GetMasterDataSet()->Locate(key, {kPerson})) break;
                master->SwitchPage(1);
            }
            Work();
            LookInto(container);
        }
    }

    // Each screen by itself, and in its containers with all their pages. Answers how many opened.
    int WalkScreens()
    {
        SetObserver(&observer);
        // Questions are answered with No, so that looking at a screen does not confirm a change.
        observer.answer = DialogResult::No;
        QTimer closer;
        // A modal dialog blocks the walk in its own event loop. The timer still fires there and
        // answers it, which lets the walk go on.
        QObject::connect(&closer, &QTimer::timeout, [] {
            if (QWidget* const dialog = QApplication::activeModalWidget()) Answer(*dialog);
        });
        closer.start(20);
        int opened = 0;
        TfwParams ofPerson;
        ofPerson.SetValue("WhereValue", kPerson);
        const auto look = [&] {
            Work();
            // A copy of the list, since deleting a window changes the open forms.
            for (TfwAdvancedForm* window : std::vector(GetFormsSys().GetOpenForms())) {
                // Forms inside a container are seen with it by LookAtPages; they are neither
                // counted nor deleted by themselves.
                if (window->parentWidget() && dynamic_cast<TfwMDIForm*>(window) && dynamic_cast<TfwMDIForm*>(window)->Container()) continue;
                ++opened;
                if (auto* const container = dynamic_cast<TfwFormContainer*>(window)) LookAtPages(*container);
                // The click opens the dialog for parameters, which the timer fills in, so that the
                // screen has rows before it is searched.
                for (QAbstractButton* choice : window->findChildren<QAbstractButton*>("btnVyberPar")) choice->click();
                Work();
                LookInto(*window);
                // Closed at once, so that the next call finds and counts only what was opened
                // since.
                delete window;
            }
        };
        for (const QString& name : Rows("SELECT DISTINCT frmName FROM _Forms WHERE frmValid<>0 AND frmType IN (0,3)")) {
            const FormKind kind = GetFormsSys().GetFormRegInfo(name).GetKind();
            // These kinds are not opened by themselves here.
            if (kind == FormKind::Modal || kind == FormKind::Edit || kind == FormKind::None) continue;
            GetForms()->OpenForm(name, ofPerson);
            look();
        }
        for (const QString& name : Rows("SELECT DISTINCT cnsName FROM _Containers WHERE cnsValid<>0")) {
            GetForms()->OpenContainer(name);
            look();
        }
        return opened;
    }

    // The condition is put right behind the last join, so it may begin with a further INNER JOIN
    // as well as with WHERE.
    static QStringList OfferedReports(const QString& condition = {})
    {
        return Rows("SELECT repReportName FROM Reports INNER JOIN _RightObjects R ON rigObjectID=repID AND rigValid<>0 INNER JOIN ("
            + EffectiveRightsSQL(GetApp().GetUserID()) + ") G ON G.rigID=R.rigID" + condition);
    }

    int WalkReports() // those that he is offered
    {
        TfwReportManager& manager = dynamic_cast<TfwReportManager&>(*GetApp().GetReportManager());
        int made = 0;
        for (const QString& code : OfferedReports())
            for (const int period : {kClosed, kCalculated}) try {
                    // The range of years runs over ten more years: for 202605 from 2026 to 2036.
                    const int year = period / 100;
                    const auto report = manager.MakeReport({.code = code,
                        .parameters = {{"OBDOBI", period}, {"ROK", year}, {"ROK_OD", year}, {"ROK_DO", year + 10}, {"P130", true},
                            {"TISK_JMENA", true}}});
                    for (const ReportSet& set : report->sets)
                        if (set.name != "Organizace") Look(code + ' ' + set.name, *set.data); // the company itself
                    ++made;
                } catch (const Error& error) {
                    // A refusal because the report needs everybody's data is the right answer and
                    // is not counted as made. Any other error goes among the leaks, so that a
                    // report that fails cannot pass for one that shows nothing.
                    if (error.Text() != kNeedsEverybody) leaks.insert(code + ": " + error.Text());
                }
        return made;
    }
};

TEST_F(AccessTest, AClerkOfOneCentreSeesItsPeopleAlone)
{
    LogInAsPayClerk("stredisko");
    SeeOnlyCentre(kCentre);
    OpenMainWindow();
    EXPECT_FALSE(GetForms()->HasFormRight("frmPodily", true)) << "it pays all centres";
    // The lower limits guard against an empty walk, in which no leak could be found.
    EXPECT_GT(WalkScreens(), 50);
    EXPECT_GT(WalkReports(), 50);
    EXPECT_EQ(Leaks(), "");

    // What leaves without chosen rows is everybody's.
    SetExportDialog([this](const ExportRequest& request) { return leaks.insert(request.group), ExportChoice(); });
    // Rows joins the columns with a bar, so the part before the first one is the group and the
    // rest the subgroup. The dialog above records every export that gets as far as asking, which
    // none should.
    for (const QString& format : Rows("SELECT DISTINCT eifSkupina, eifPodSkup FROM eiFormats"))
        RunFormatExport({.group = format.section('|', 0, 0), .subgroup = format.section('|', 1), .period = kCalculated});
    EXPECT_EQ(Leaks(), "");
    EXPECT_EQ(observer.messages.last(), kNeedsEverybody);
}

// He keeps persons and employments, and picks from lists that decide pay without opening them.
TEST_F(AccessTest, AnOrdinaryAccountSeesNobodysPayNorWhereMoneyGoes)
{
    LogInAs("bezny");
    OpenMainWindow();
    // He may see the names of others, so the account takes the place of the name as the text to
    // look for.
    secret = kSecretAccount;
    seesNoPay = true;
    amounts.erase("kdaprumerppu"); // where lists of employments keep the rates of positions
    // Queries rename columns, and the names gathered from the tables would miss these. They have
    // to be in lower case like the rest.
    amounts.insert({"xsazbames", "kc", "plat", "zaklad"}); // what queries call them
    EXPECT_GT(WalkScreens(), 20);
    EXPECT_GT(WalkReports(), 10);
    EXPECT_EQ(Leaks(), "");
    EXPECT_EQ(OfferedReports(" INNER JOIN sesSestavy ON ses_repId=repReportName WHERE ses_skId IN (20,50)").join(' '), ""); // of wages
    // What nobody's rows tell here: what decides pay, and what has to be made or chosen first
    for (const char* const form :
        {"frmParams", "frmMdkod", "frmMdkodVERBOS", "frmMinMzda", "frmProfese", "frmPracKal", "frmSubBankaUcty", "frmOrgBankaUcty",
            "frmExportISP", "frmExportZamest", "frmPZVpaVyber", "frmVP2EMail", "frmPracPomerDanSlevy", "frmPracPomerPodklPD",
            "frmOsobaDuchod", "frmOsobaZPS", "frmOsobaRodPris", "frmOsobaZdrPoj", "frmOsobaFileStore", "frmPracPomerFileStore"})
        EXPECT_FALSE(GetForms()->HasFormRight(form, true)) << form;
    EXPECT_EQ(GetApp().GetRight(rights::kPayslipAddress), Right::None);

    // He keeps code lists, but not those that money follows.
    GetForms()->OpenForm("frmCisel");
    TfwMDIForm& lists = *GetActiveMDIForm();
    for (const auto& [list, grid, isKept] :
        {std::tuple(1, "grdcisBanka", false), {350, "grdcisCisel", false}, {380, "grdcisCisel", true}}) {
        // The row of the type decides which entries the other grid holds, so it is found first and
        // Work lets the screen follow. Append answers whether a new entry is allowed, and Cancel
        // drops it again.
        GetControlDataSet(lists.findChild<QWidget*>("grdTypCis"))->Locate("tcId", {list});
        Work();
        DataSet& entries = *GetControlDataSet(lists.findChild<QWidget*>(grid));
        EXPECT_EQ(entries.Append(), isKept) << list;
        entries.Cancel();
    }
    for (const auto& [type, isKept] : {std::pair(10, true), {20, false}, {120, false}}) { // insurers, unions, who gets deductions
        TfwParams of;
        of.SetValue("TypCis", type);
        GetForms()->OpenForm("frmAdresar", of);
        EXPECT_EQ(GetActiveMDIForm()->GetDataSet()->Append(), isKept) << type;
        GetActiveMDIForm()->GetDataSet()->Cancel();
        // Deleted so that the next type gets a form of its own.
        delete GetActiveMDIForm();
    }
}

TEST_F(AccessTest, SomebodyInNoGroupOpensNothing)
{
    const QString stranger = LogInAs("nikdo");
    // The row in which the user stands as his own group is kept; only membership in real groups
    // goes.
    GetDB().Run("DELETE FROM _Users2Groups WHERE u2g_usgID<>u2gUser_usgID AND u2gUser_usgID=@user", {{"user", stranger}});
    OpenMainWindow();
    // Here zero is the expected count, so there is nothing in which to look for leaks.
    EXPECT_EQ(WalkScreens(), 0);
    EXPECT_EQ(WalkReports(), 0);
}
