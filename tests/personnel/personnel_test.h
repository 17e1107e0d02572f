// The sample company with the personnel package, and somebody who works in its screens.
#pragma once
#include "forms/mdi_form.h"
#include "personnel/screens/package.h"
#include <payroll_test.h>

struct PersonnelTest : PayrollTest {
    PersonnelTest() { RegisterPersonnelPackage(); }

    static TfwMDIForm& Open(const char* name)
    {
        GetForms()->OpenForm(name);
        Work();
        TfwMDIForm* const form = GetActiveMDIForm();
        if (!form) throw Error(QStringLiteral("%1 wasn't opened").arg(name));
        return *form;
    }
};
