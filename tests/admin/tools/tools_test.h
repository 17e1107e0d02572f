// The sample company with the screens of the administration's tools.
#pragma once
#include "admin/package.h"
#include "admin/tools/package.h"
#include "payroll/monthly/package.h"
#include <payroll_test.h>

// The real dialogs, but for the one that asks for a file.
struct FileChooser : ShellObserver {
    QString file, proposed;
    QString AskFile(const FileQuestion& question) override { return proposed = question.folder, file; }
};

struct ToolsTest : PayrollTest {
    ToolsTest()
        : PayrollTest({MonthlyPart()})
    {
        RegisterAdministrationPackage({AdministrationToolsPart()});
    }
};
