// Filters of the persons' list, kept by a clerk and by the administrator.
#include "../../shell/shell_test.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "core/password.h"
#include "forms/filter_editor.h"
#include "forms/viewer.h"
#include "payroll_test.h"

struct FiltersTest : PayrollTest {
    static constexpr char kClerk[] = "ucetni";
    FiltersTest()
    {
        GetDB().Run("UPDATE _UsersGroups SET usgPass=@pass,usgPassChanged=GETDATE() WHERE usgLoginName='ucetni'",
            {{"pass", StoredPassword::Of(Value("SELECT usgID FROM _UsersGroups WHERE usgLoginName='ucetni'").ToText(), "heslo123", false).pass}});
    }
    static void LogIn(const QString& name)
    {
        ASSERT_EQ(GetAppSys().LoginUser({.userName = name, .password = name == kClerk ? "heslo123" : kPassword}), LoginResult::OK);
    }
    TfwViewer* OpenPersons()
    {
        GetForms()->OpenForm("frmOsobaViewer");
        Work();
        return dynamic_cast<TfwViewer*>(GetForms()->FindOpenForm("frmOsobaViewer"));
    }
    static void Shot(const char* name)
    {
        if (qEnvironmentVariableIsSet("SHOTS") && QApplication::activeModalWidget())
            QApplication::activeModalWidget()->grab().save(QString("/tmp/w/filters/%1.png").arg(name));
    }
    // Into the cell of the row that was added last.
    static void Click(const char* column)
    {
        TfwGridView& view = *Shown<TfwGrid>("grdFilter")->ActiveView();
        const QRect cell = view.Site()->CellRect(view.DataController.RecordCount() - 1, view.findChild<TfwGridColumn*>(column));
        kit::click(view.Site()->viewport(), cell.center().x(), cell.center().y());
        Work();
    }
    static QString ShownFilter(const QWidget& form) { return form.findChild<TfwImageComboBox*>("cboFormFilter")->Text(); }
};

TEST_F(FiltersTest, AClerkIsAskedByHisOwnDefault)
{
    LogIn(kClerk);
    OpenMainWindow();
    TfwViewer* list = OpenPersons();
    ASSERT_TRUE(list);
    const int all = list->GetRecordCount();
    {
        const Steps user({[&] { return Press("spbAdd"); },
            [&] {
                if (!Shown("grdNames")) return false;
                Shot("names");
                Type("Podle jména");
                return Press("btnOk");
            },
            [&] {
                if (!IsInDialog() || !Shown("grdFilter")) return false;
                Type("jm"); // the column's list
                Type("li"); // and that of operators
                Click("colAsk");
                Keys({Qt::Key_Space});
                Shot("rows");
                return Press("btnSave") && Press("btnClose");
            }});
        EXPECT_TRUE(RunAction(*list, "actFormFilter"));
    }
    EXPECT_EQ(Rows("SELECT fltFilter FROM _Filters"), QStringList("InterParse.kdoInternalName LIKE #Row1# "));
}
