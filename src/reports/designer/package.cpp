#include "reports/designer/package.h"

PayrollPart ReportDesignPart()
{
    const auto registerForms = [] {};
    return {.registerForms = registerForms, .actions = {}};
}
