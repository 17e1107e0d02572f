// What a correction works with, and the list of them. They change data of certain months long past: the numbers of periods and wage codes
// in them stay as they are, whatever codes mean later.
#pragma once
#include "data/database.h"
#include "payroll/corrections/system_adjustments.h"

// All that a correction does stands in the transaction of whoever runs it: it throws when it fails.
class Adjustment {
public:
    explicit Adjustment(AdjustmentObserver& observer)
        : observer_(observer)
    {
    }
    AdjustmentObserver& Observer() const { return observer_; }

    static int LastClosed(); // the last closed period, 0: none
    static void Reopen(); // the current month has to be calculated again
    static ResultSet Rows(const QString& select, const std::vector<SqlParameter>& parameters = {});

private:
    AdjustmentObserver& observer_;
};

// The progress is closed however the work ends.
class AdjustmentProgress {
public:
    AdjustmentProgress(const Adjustment& adjustment, int rows)
        : observer_(adjustment.Observer())
        , rows_(rows)
    {
        observer_.ShowAdjustmentProgress(true);
    }
    ~AdjustmentProgress() { observer_.ShowAdjustmentProgress(false); }
    AdjustmentProgress(const AdjustmentProgress&) = delete;
    void Step() { observer_.StepDetail(++done_, rows_); }

private:
    AdjustmentObserver& observer_;
    int done_ = 0;
    const int rows_;
};

namespace adjustments {

using Work = void(Adjustment&);

// vacation.cpp
Work Oprava_DovBez, Oprava_Dovol, Oprava_PodklDovol, KALINDO_DovDalsi;
// sickness.cpp
Work Oprava_VKD_VKP, UPR_090702, Oprav_VPN_MDN, Oprav_VPN_MDN_2018, VPN_HodFond, UPR_100302, UPR_100210, UPR_1502xx;
// wage_sheets.cpp
Work Oprava_PrumerPPU, UPR_091014, UPR_091216, DoplnDnyDoVPA;
// persons.cpp
Work UPR_1401xx, UPR_1411xx, ConvertFotoBmp2Jpg, Lurendo_Zamena_PracPoz_Funkce;
// code_lists.cpp
Work IFSParams, DoplnDnyDoCisObdobi, PracKalDoplnFondPd, UPR_2512_CZEM, OpravaImportUsrDef;
// screens.cpp
Work FormDelete, ContextReportRights, Brusmet2Report;

}
