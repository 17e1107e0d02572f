// The whole program with the screens of administrators, over the sample company.
#pragma once
#include "admin/package.h"
#include "forms/advanced_form.h"
#include <payroll_test.h>

struct AdminTest : PayrollTest {
    AdminTest() { RegisterAdministrationPackage(); }
    void WorkAs(const QString& login, const QString& password) // the program is started again
    {
        for (TfwAdvancedForm* form : std::vector(GetFormsSys().GetOpenForms())) delete form;
        main.reset();
        RegisterPayrollPackage();
        RegisterAdministrationPackage();
        ASSERT_EQ(GetAppSys().LoginUser({.userName = login, .password = password}), LoginResult::OK);
        OpenMainWindow();
    }
};
