// All screens at once, each in a panel that users arrange, and read again every few seconds.
#pragma once
#include "controls/docking.h"
#include "forms/form_container.h"
#include <QTimer>

class TfrmDockContainer final : public TfwFormContainer {
public:
    TfrmDockContainer(const ContainerInfo& info, TfwFormCreationInfo context);

    void SetActiveForm(TfwMDIForm* form) override;
    void ContainerActivated(bool active) override;
    void NotifyApplicationActivated(bool active) override;
    bool IsDocking() const override { return true; }

protected:
    bool PrepareInnerForms() override;
    bool InitializeInnerForms(bool repeated) override;
    std::vector<TfwMDIForm*> FormsToShow() const override { return Forms(); }
    void GoToOtherPart() override; // the next panel

private:
    void AddPanel(TfwIFInfo& inner);
    void RemovePanel(TfwIFInfo& inner);
    std::vector<TfwMDIForm*> Forms() const; // that were made
    TfwDockPanel* PanelOf(const TfwMDIForm* form) const; // nullptr for none
    void ShowPlaces(); // of the active one
    void RefreshIfDue();
    void RefreshForms();

    TfwDockingManager* docks_;
    QTimer refreshTimer_{this};
    int refreshEvery_ = 0; // milliseconds; 0: never
    bool isActive_ = false, isApplicationActive_ = true, isRefreshDue_ = false;
};
