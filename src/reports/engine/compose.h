// From a layout and its rows to pages.
#pragma once
#include "reports/engine/layout.h"
#include "reports/engine/pages.h"
#include "reports/engine/report_set.h"
#include "reports/engine/script.h"
#include <functional>

using PageBegins = std::function<void(int page)>; // may throw to give it up

// On one endless page headings stand once: for spreadsheets and HTML.
ReportPages Compose(const LayoutNode& layout, const std::vector<ReportSet>& sets, bool onePage = false, const ProgramValues& program = {},
    const PageBegins& pageBegins = {});
