// The lists of users, groups and rights, with the dialogs that change what belongs to their current row. The tree of rights can be
// rearranged with the mouse.
#pragma once
#include "forms/viewer_moves.h"

class TfrmRightViewer final : public TfrmBaseDnDViewer {
public:
    using TfrmBaseDnDViewer::TfrmBaseDnDViewer;
    void UpdateActionStates() override;
    bool HandleNotification(const QString& name, const std::any& data) override;
    bool ConfirmDelete(int below) override;

protected:
    bool MoveRecord(const Variant& key, const Variant& parent) override;
    std::vector<Variant> CollectDependentKeys(const Variant& key) override;
};
