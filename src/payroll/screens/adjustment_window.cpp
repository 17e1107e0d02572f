/*
 * Runs the enabled corrections of stored data and shows a progress window while they ask for one.
 * When the run reports true, the shared period and lists are read again, since they may hold data
 * from before it. A request is a row in mzdParams, inserted first so that the same run can pick it
 * up.
 */
#include "payroll/screens/adjustment_window.h"
#include "core/db.h"
#include "core/services.h"
#include "payroll/corrections/system_adjustments.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/progress_window.h"
#include "shell/main_form.h"
#include <QMdiArea>

namespace {

class AdjustmentWindow final : public AdjustmentObserver {
    void ShowAdjustmentProgress(bool shown) override
    {
        // The old window goes before another is made, so two are not open at once.
        window_.reset();
        if (!shown) return;
        window_ = std::make_unique<TfrmPrubeh>(
            QStringLiteral("Systémová úprava"), GetMainFormIntf() ? GetMainFormIntf()->GetWorkArea().window() : nullptr);
        window_->HideButton();
        window_->show();
        window_->SetProgress(0, 0, QStringLiteral("Čekejte, probíhá systémová úprava ..."));
    }
    void StepDetail(int done, int all) override
    {
        // A step may be reported while no window is shown.
        if (!window_) return;
        window_->SetProgress(done, all);
        window_->Interrupted(); // lets it paint
    }
    std::unique_ptr<TfrmPrubeh> window_;
};

}

void RunPendingAdjustments()
{
    AdjustmentWindow window;
    if (!RunEnabledSystemAdjustments(window)) return;
    ShdGlob().SetCurrentPeriod(); // they may have opened the month again, or changed what was read already
    ShdGlob().Lists().RefreshAll();
}

void RequestAdjustment(const QString& name)
{
    const int period = ShdGlob().LastClosedPeriod().obdId;
    GetDB().Run("INSERT INTO mzdParams (par_tpId, parPlatiOd, parPlatiDo, parValText, parValBool, parValNum, parValFkId) VALUES (1000, "
                "GETDATE(), GETDATE(), @name, 1, 0, @period)",
        {{"name", name}, {"period", period}});
    RunPendingAdjustments();
}
