// Lets the user narrow a report to some of its people (or cost centres).
#pragma once
#include "reports/manager/report_run.h"

class TfrmVyberOsobP : public ReportPicker {
public:
    QStringList Pick(const ReportRows& offered, const std::vector<TRepColumnsRec>& columns, const QString& order) override;
};
