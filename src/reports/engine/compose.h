// From a layout and its rows to pages.
#pragma once
#include "reports/engine/layout.h"
#include "reports/engine/pages.h"
#include "reports/engine/report_set.h"
#include "reports/engine/script.h"
#include <functional>

using PageBegins = std::function<void(int page)>; // may throw to give it up

// For tables pages are endless: a new one begins only where the layout wants it.
ReportPages Compose(const LayoutNode& layout, const std::vector<ReportSet>& sets, bool endless = false, const ProgramValues& program = {},
    const PageBegins& pageBegins = {});
