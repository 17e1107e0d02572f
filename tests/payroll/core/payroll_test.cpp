#include "payroll_test.h"
#include "forms/advanced_form.h"
#include "payroll/core/package.h"

PayrollTest::PayrollTest()
    : DatabaseTest(true)
{
    SetObserver(&observer);
    qputenv("XDG_CONFIG_HOME", folder.path().toUtf8());
    GetApp().SetGlobalIniFile(folder.filePath("ini/Global.ini"));
    RegisterPayrollPackage();
    ShdGlob().SetCurrentPeriod();
    ShdGlob().LoadSettings();
    ShdGlob().LoadOrganizace();
}

PayrollTest::~PayrollTest()
{
    if (main && GetForms())
        for (TfwAdvancedForm* form : std::vector(GetFormsSys().GetOpenForms())) delete form;
    main.reset();
    GetAppSys().PackageCommand("_Destroy_");
    SetObserver(&observer);
}

void PayrollTest::OpenMainWindow()
{
    main = std::make_unique<TfrmKorvatMain>(ProgramParts{.screens = CreateFormRegistry, .reportManager = {}}, shell);
    ASSERT_TRUE(main->InitMainWindow([](const QString&) {}));
    main->resize(1280, 800);
    main->ShowFirst();
    SetObserver(&shell);
}

QStringList PayrollTest::Rows(const QString& sql)
{
    const SqlResult result = GetDB().Run(sql);
    const ResultSet& set = result.sets.at(0);
    QStringList rows;
    for (int row = 0; row < set.Rows(); ++row) {
        QStringList cells;
        for (int column = 0; column < int(set.columns.size()); ++column) cells.append(set.At(row, column).ToText());
        rows.append(cells.join('|'));
    }
    return rows;
}

Variant PayrollTest::Value(const QString& sql) { return GetDB().Run(sql).sets.at(0).At(0, 0); }
