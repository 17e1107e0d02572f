// Nobody sees more pay than he may: every screen, report and export of the program, opened by people who may not see everything. The
// others are called "Tajenka", and earn ten thousand times their wages, so that no sum hides them.
#include "controls/control_data.h"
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
#include <QTimer>
#include <payroll_test.h>
#include <set>

namespace {

constexpr char kCentre[] = "300", kSecretName[] = "Tajenka", kSecretAccount[] = "7777777770";
constexpr int kCalculated = 202605, kClosed = 202604;
constexpr double kSecretAmount = 2e7; // no honest sum of the sample company comes near it

}

struct AccessTest : PayrollTest {
    QString secret = kSecretName;
    QStringList leaks;

    AccessTest()
        : PayrollTest(PayrollParts())
    {
        RegisterOtherPackages();
        reportManager = CreateReportManager;
        GetDB().Run(
            QStringLiteral("SELECT DISTINCT kda_kdoId AS kdoId INTO #hidden FROM kdaPracPom WHERE kda_kdoId NOT IN (SELECT kda_kdoId FROM "
                           "kdaPracPom INNER JOIN cisStred ON hsId=kdaHs_hsId WHERE hsCislo='%1')")
                .arg(kCentre)
            + " UPDATE kdOsoba SET kdoKontOsoba=0 UPDATE pOrgStructure SET posVedouci_kdoId=NULL, posZastupce_kdoId=NULL"
              " UPDATE cisUcet SET cucUcet2='"
            + kSecretAccount
            + "'"
              " UPDATE vpaVyplPaska SET vpa_hsId=kdaHs_hsId FROM vpaVyplPaska INNER JOIN kdaPracPom ON kdaId=vpa_kdaId");
        MarkHidden();
        for (const int period : {kClosed, kCalculated}) {
            BuildPaymentOrders({.period = period});
            BuildAccountingEntries(period);
            BuildInsurerOverviews(period);
        }
        // At a headquarters the plants' rows are there, too.
        GetDB().Run("INSERT INTO GSeznamZZ (gzzCislo,gzzNazev) VALUES ('01','Závod')");
        for (const auto& [table, prefix] : {std::pair("vpaVyplPaska", "vpa"), {"vhpPriBanka", "vhp"}})
            GetDB().Run(QStringLiteral("EXEC CopyTable '%1', 'G%1' UPDATE G%1 SET %2_gzzId=(SELECT MIN(gzzId) FROM GSeznamZZ)")
                            .arg(QLatin1StringView(table), QLatin1StringView(prefix)));
    }

    // In all that is kept of them
    static void MarkHidden()
    {
        const SqlResult found = GetDB().Run("SELECT C.TABLE_NAME, C.COLUMN_NAME, C.DATA_TYPE FROM INFORMATION_SCHEMA.COLUMNS C INNER JOIN "
                                            "INFORMATION_SCHEMA.TABLES T ON T.TABLE_NAME=C.TABLE_NAME WHERE TABLE_TYPE='BASE TABLE'");
        std::map<QString, std::pair<QString, QStringList>> tables; // whose rows they are, and what is changed
        for (const bool isOwner : {true, false})
            for (int row = 0; row < found.sets.at(0).Rows(); ++row) {
                const auto text = [&](int column) { return found.sets[0].At(row, column).ToText(); };
                const QString column = text(1), type = text(2);
                auto& [owner, changes] = tables[text(0)];
                if (isOwner && (column.endsWith("kdaId") || column.endsWith("kdoId")) && (owner.isEmpty() || column.endsWith("kdaId")))
                    owner = column;
                if (isOwner || owner.isEmpty()) continue;
                if (type == "float" || type == "decimal" || type == "money" || type == "numeric")
                    changes += column + '=' + column + "*10000";
                if (type.endsWith("char") && QStringList{"kdoPrijmeni", "kdoInternalName"}.contains(column))
                    changes += column + "='" + kSecretName + '\'';
            }
        for (const auto& [table, marks] : tables)
            if (!marks.second.isEmpty())
                GetDB().Run("UPDATE " + table + " SET " + marks.second.join(", ") + " WHERE " + marks.first + " IN ("
                    + (marks.first.endsWith("kdaId") ? "SELECT kdaId FROM kdaPracPom WHERE kda_kdoId IN (SELECT kdoId FROM #hidden)"
                                                     : "SELECT kdoId FROM #hidden")
                    + ")");
    }

    void Look(const QString& where, const DataSet& rows)
    {
        for (int field = 0; rows.Active() && field < rows.FieldCount(); ++field)
            for (int row = 0; row < rows.RecordCount(); ++row) {
                const Variant value = rows.ValueAt(row, field);
                const bool isAmount = value.GetType() == Variant::Type::Double && std::abs(value.ToDouble()) >= kSecretAmount;
                const bool isText = value.GetType() == Variant::Type::Text && !secret.isEmpty() && value.ToText().contains(secret);
                if (!isAmount && !isText) continue;
                leaks += where + ' ' + rows.objectName() + '.' + rows.GetField(field).Name() + ' ' + value.ToText().left(40);
                break;
            }
    }

    // What a window shows, and what it offers to choose from
    void LookInto(QWidget& window)
    {
        std::set<const DataSet*> shown;
        for (QWidget* control : DescendantsOf<QWidget>(window)) {
            if (const DataSet* const data = GetControlDataSet(control)) shown.insert(data);
            if (const auto list = MakeListControl(control))
                for (const DataSet* data : list->GetDataSets()) shown.insert(data);
        }
        for (const DataSet* data : std::set(shown))
            for (int field = 0; data && field < data->FieldCount(); ++field) shown.insert(data->GetField(field).LookupDataSet);
        for (const DataSet* data : shown)
            if (data) Look(window.objectName(), *data);
    }

    // Each screen by itself, and in its containers with all their pages. Answers how many opened.
    int WalkScreens()
    {
        SetObserver(&observer);
        observer.answer = DialogResult::No;
        QTimer closer;
        QObject::connect(&closer, &QTimer::timeout, [] {
            if (QWidget* const dialog = QApplication::activeModalWidget()) dialog->close();
        });
        closer.start(20);
        int opened = 0;
        const auto look = [&] {
            Work();
            for (TfwAdvancedForm* window : std::vector(GetFormsSys().GetOpenForms())) {
                if (window->parentWidget() && dynamic_cast<TfwMDIForm*>(window) && dynamic_cast<TfwMDIForm*>(window)->Container()) continue;
                ++opened;
                auto* const container = dynamic_cast<TfwFormContainer*>(window);
                for (const InnerFormInfo& inner :
                    container ? GetFormsSys().FindContainer(container->GetFormName())->forms : std::vector<InnerFormInfo>()) {
                    container->ShowInnerForm(inner.formName, false);
                    Work();
                }
                LookInto(*window);
                delete window;
            }
        };
        for (const QString& name : Rows("SELECT DISTINCT frmName FROM _Forms WHERE frmValid<>0 AND frmType IN (0,3)")) {
            const FormKind kind = GetFormsSys().GetFormRegInfo(name).GetKind();
            if (kind == FormKind::Modal || kind == FormKind::Edit || kind == FormKind::None) continue;
            GetForms()->OpenForm(name);
            look();
        }
        for (const QString& name : Rows("SELECT DISTINCT cnsName FROM _Containers WHERE cnsValid<>0")) {
            GetForms()->OpenContainer(name);
            look();
        }
        return opened;
    }

    int WalkReports() // those that he is offered
    {
        TfwReportManager& manager = dynamic_cast<TfwReportManager&>(*GetApp().GetReportManager());
        int made = 0;
        for (const QString& code :
            Rows("SELECT repReportName FROM Reports INNER JOIN _RightObjects R ON rigObjectID=repID AND rigValid<>0 INNER JOIN ("
                + EffectiveRightsSQL(GetApp().GetUserID()) + ") G ON G.rigID=R.rigID"))
            for (const int period : {kClosed, kCalculated}) try {
                    const int year = period / 100;
                    const auto report = manager.MakeReport({.code = code,
                        .parameters = {{"OBDOBI", period}, {"ROK", year}, {"ROK_OD", year}, {"ROK_DO", year + 10}, {"P130", true},
                            {"TISK_JMENA", true}}});
                    for (const ReportSet& set : report->sets)
                        if (set.name != "Organizace") Look(code + ' ' + set.name, *set.data); // the company itself
                    ++made;
                } catch (const Error& error) {
                    if (error.Text() != kNeedsEverybody) leaks += code + ": " + error.Text();
                }
        return made;
    }
};

TEST_F(AccessTest, AClerkOfOneCentreSeesItsPeopleAlone)
{
    LogInAsPayClerk("stredisko");
    SeeOnlyCentre(kCentre);
    OpenMainWindow();
    EXPECT_GT(WalkScreens(), 50);
    EXPECT_GT(WalkReports(), 50);
    EXPECT_EQ(leaks.join('\n'), "");

    // What leaves without chosen rows is everybody's.
    SetExportDialog([this](const ExportRequest& request) { return leaks += request.group, ExportChoice(); });
    for (const QString& format : Rows("SELECT DISTINCT eifSkupina, eifPodSkup FROM eiFormats"))
        RunFormatExport({.group = format.section('|', 0, 0), .subgroup = format.section('|', 1), .period = kCalculated});
    EXPECT_EQ(leaks.join('\n'), "");
    EXPECT_EQ(observer.messages.last(), kNeedsEverybody);
}

// He keeps persons and employments, and picks from lists that decide pay without opening them.
TEST_F(AccessTest, AnOrdinaryAccountSeesNobodysPayNorWhereMoneyGoes)
{
    LogInAs("bezny");
    OpenMainWindow();
    secret = kSecretAccount;
    EXPECT_GT(WalkScreens(), 20);
    EXPECT_GT(WalkReports(), 10);
    EXPECT_EQ(leaks.join('\n'), "");
    for (const char* const form : {"frmParams", "frmMdkod", "frmMinMzda", "frmProfese", "frmPracKal", "frmSubBankaUcty", "frmOrgBankaUcty"})
        EXPECT_FALSE(GetForms()->HasFormRight(form, true)) << form;
    EXPECT_EQ(GetApp().GetRight(rights::kPayslipAddress), Right::None);

    // He keeps code lists, but not those that money follows.
    GetForms()->OpenForm("frmCisel");
    TfwMDIForm& lists = *GetActiveMDIForm();
    for (const auto& [list, grid, isKept] :
        {std::tuple(1, "grdcisBanka", false), {350, "grdcisCisel", false}, {380, "grdcisCisel", true}}) {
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
        delete GetActiveMDIForm();
    }
}

TEST_F(AccessTest, SomebodyInNoGroupOpensNothing)
{
    const QString stranger = LogInAs("nikdo");
    GetDB().Run("DELETE FROM _Users2Groups WHERE u2g_usgID<>u2gUser_usgID AND u2gUser_usgID=@user", {{"user", stranger}});
    OpenMainWindow();
    EXPECT_EQ(WalkScreens(), 0);
    EXPECT_EQ(WalkReports(), 0);
}
