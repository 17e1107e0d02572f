// The text of a layout's element, with the fields and functions that it may have.
#pragma once
#include "reports/designer/sample_texts.h"

class QWidget;

// False: cancelled.
bool EditElementText(LayoutNode& element, const std::vector<ReportSet>& sets, SampleTexts& samples, QWidget* parent);
