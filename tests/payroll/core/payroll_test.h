// The sample company, with the payroll's packages: rules alone, or the whole program with its main window.
#pragma once
#include "../../shell/shell_test.h"
#include "forms/forms_impl.h"
#include "payroll/registers/shared_data.h"

struct PayrollTest : DatabaseTest {
    ShellObserver shell; // real dialogs once the main window is open: answer them with kit::answer or with steps
    std::unique_ptr<TfrmKorvatMain> main;

    PayrollTest();
    ~PayrollTest() override;
    void OpenMainWindow(); // the packages hear of it
    static Variant Value(const QString& sql); // of the first row
    static QStringList Rows(const QString& sql); // cells joined by "|"
};
