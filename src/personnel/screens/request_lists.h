// The lists of requests for new, changed and ended employments. What can be done with a request depends on its own kind and state.
#pragma once
#include "forms/viewer.h"
#include "personnel/request_kinds.h"

class TfrmPerEmtChangeBaseViewer final : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool InitForm(const TfwParams& params) override;
    void UpdateActionStates() override;
    bool GetParamValue(const QString& name, Variant& value) override;
    bool HandleNotification(const QString& name, const std::any& data) override;
    bool ConfirmDelete(int below) override;

private:
    struct Step;
    static const Step kSteps[];
    RequestState State() const;
    const TfwGetEmtInfo& Info() const { return InfoOf(RequestKind(GetFieldValue("etchType").ToInt())); }
    void Take(const Step& step);
    bool TakeShown(const Step& step);
    bool HasDate(const Step& step); // the day of an approval or signature; false: the user was told
    bool AskToTake(const Step& step, bool& marksOnly); // marksOnly: a change of a past month is noted as realized
    RequestProcedure procedure_ = RequestProcedure::Complete; // of when the list was opened
};
