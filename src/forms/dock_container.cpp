/*
 * Shows the inner screens of a container side by side in dock panels and reads them again at
 * intervals. First the panels are made for the screens that the user may see, then the screens are
 * initialized, and those that fail lose their panel. One screen at a time is active, and with it
 * its toolbar and panel. The timer only marks a refresh as due; it takes place when container and
 * application are active and no dialog, menu or pressed mouse button is in the way.
 */
#include "forms/dock_container.h"
#include "core/pump.h"
#include "forms/form_storage.h"
#include "shell/guard.h"
#include <QApplication>
#include <QScopeGuard>
#include <QShortcut>
#include <QVBoxLayout>
#include <algorithm>

TfrmDockContainer::TfrmDockContainer(const ContainerInfo& info, TfwFormCreationInfo context)
    : TfwFormContainer(info, std::move(context))
    , docks_(new TfwDockingManager(this))
{
    docks_->setObjectName("dckManager");
    refreshTimer_.setObjectName("tmrRefresh");
    // Each refresh starts the next wait when it has ended, so slow reads can't pile up.
    refreshTimer_.setSingleShot(true);
    connect(&refreshTimer_, &QTimer::timeout, this, [this] {
        isRefreshDue_ = true;
        RefreshIfDue();
    });
    AddKey(*this, Qt::CTRL | Qt::SHIFT | Qt::Key_F6, [this] { ShowPlaces(); });
    auto* const rows = new QVBoxLayout(this);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addWidget(docks_);
}

// Opening

bool TfrmDockContainer::PrepareInnerForms()
{
    const auto isLoaded = [](const auto& inner) { return GetFormsSys().LoadPackage(inner->registration.packageID); };
    // All packages are loaded before the first panel is made, so a missing one doesn't leave a
    // half-built container.
    if (!std::ranges::all_of(InnerForms(), isLoaded)) return false;
    GetStatusWin().Show(QStringLiteral("Připravuji..."));
    const auto prepared = qScopeGuard([] { GetStatusWin().Close(); });
    for (const auto& inner : InnerForms())
        if (IsGroupIncluded(inner->registration.group)) AddPanel(*inner);
    Storage().AddProperties(*docks_, {QStringLiteral("DockLayout")});
    // False if not a single screen could be made.
    return std::ranges::any_of(InnerForms(), [](const auto& inner) { return inner->form; }); // who may see none was told so
}

void TfrmDockContainer::AddPanel(TfwIFInfo& inner)
{
    const QString& name = inner.registration.formName;
    if (!GetForms()->HasFormRight(name, false)) return;
    auto panel = std::make_unique<TfwDockPanel>("dkp" + name, GetForms()->GetFormCaption(name));
    inner.host = &panel->Host();
    // On failure the panel is destroyed on return, so the pointer to its host has to be cleared
    // first.
    if (!CreateInnerForm(inner)) {
        inner.host = nullptr;
        return;
    }
    inner.form->ActiveToolBar().SetActive(false); // one of them is, see SetActiveForm
    // The entry is captured by reference and has to stay in place as long as the panel lives.
    panel->OnClicked = [this, &inner] { Guarded([&] { FocusForm(inner.form); }); };
    // A window of its own doesn't know the container's keys.
    for (QShortcut* key : {AddKey(*panel, Qt::CTRL | Qt::Key_F6, [this] { GoToOtherPart(); }),
             AddKey(*panel, Qt::CTRL | Qt::SHIFT | Qt::Key_F6, [this] { ShowPlaces(); })}) {
        // Enabled only while the panel floats. In a docked panel the same keys would exist twice
        // in one window, and Qt runs neither of two ambiguous shortcuts.
        key->setEnabled(false);
        connect(panel.get(), &QDockWidget::topLevelChanged, key, &QShortcut::setEnabled);
    }
    // From here on the docking manager has the panel.
    docks_->AddPanel(*panel.release());
}

void TfrmDockContainer::RemovePanel(TfwIFInfo& inner)
{
    // The panel is found through the form, so it has to be looked up before the form closes. It is
    // deleted at the end of this method.
    const std::unique_ptr<TfwDockPanel> panel(PanelOf(inner.form));
    inner.form->close();
    inner.host = nullptr;
}

bool TfrmDockContainer::InitializeInnerForms(bool repeated)
{
    const StatusText status(QStringLiteral("Připravuji..."));
    for (const auto& inner : InnerForms()) {
        // On a repeated call a screen with unsaved input is left as it is, and one that fails
        // keeps its panel.
        if (!inner->form || (repeated && inner->form->HasUnsavedInput())) continue;
        if (!InitializeInnerForm(*inner, repeated) && !repeated) RemovePanel(*inner);
    }
    TfwMDIForm* const wanted = FirstToShow() ? FirstToShow()->form.data() : nullptr;
    if (repeated)
        FocusForm(wanted);
    else if (!Forms().empty())
        SetActiveForm(wanted ? wanted : Forms().front());

    constexpr int kLeastSeconds = 10;
    const int seconds = int(Params().GetValue(QStringLiteral("_RefreshTimer_")).ToInt());
    // 5 seconds become 10000 ms, 30 become 30000; zero, a negative number or no parameter turns
    // refreshing off.
    refreshEvery_ = seconds > 0 ? std::max(seconds, kLeastSeconds) * 1000 : 0;
    if (refreshEvery_ > 0) refreshTimer_.start(refreshEvery_);
    return true;
}

// Panels

std::vector<TfwMDIForm*> TfrmDockContainer::Forms() const
{
    std::vector<TfwMDIForm*> forms;
    for (const auto& inner : InnerForms())
        if (inner->form) forms.push_back(inner->form);
    return forms;
}

TfwDockPanel* TfrmDockContainer::PanelOf(const TfwMDIForm* form) const
{
    for (TfwDockPanel* panel : docks_->Panels())
        if (form && panel->isAncestorOf(form)) return panel;
    return nullptr;
}

void TfrmDockContainer::SetActiveForm(TfwMDIForm* form)
{
    TfwMDIForm* const before = GetActiveForm();
    if (form == before) return;
    // The old toolbar goes off before the new one comes on, so two are never active together. A
    // closing screen is no longer touched.
    if (before && !before->IsClosing()) before->ActiveToolBar().SetActive(false);
    TfwFormContainer::SetActiveForm(form);
    docks_->Activate(PanelOf(form));
    if (form) form->ActiveToolBar().SetActive(true);
}

void TfrmDockContainer::GoToOtherPart()
{
    if (GetActiveForm() && !GetActiveForm()->CheckPendingChanges(true)) return;
    const std::vector<TfwDockPanel*> panels = docks_->Panels();
    auto next = std::ranges::find(panels, PanelOf(GetActiveForm()));
    // With panels A, B and C the step from C leads to A, and so does one without an active panel.
    if (next == panels.end() || ++next == panels.end()) next = panels.begin();
    for (TfwMDIForm* form : Forms())
        if (PanelOf(form) == *next) return FocusForm(form);
}

void TfrmDockContainer::ShowPlaces()
{
    if (TfwDockPanel* const panel = PanelOf(GetActiveForm())) docks_->ShowPlaces(*panel);
}

// Refreshing

void TfrmDockContainer::ContainerActivated(bool active)
{
    isActive_ = active;
    // A container can be activated only by a working application, so this makes up for a missed
    // notice. Deactivating it says nothing about the application.
    isApplicationActive_ = isApplicationActive_ || active;
    Later(this, [this] { RefreshIfDue(); });
}

void TfrmDockContainer::NotifyApplicationActivated(bool active)
{
    TfwFormContainer::NotifyApplicationActivated(active);
    isApplicationActive_ = active;
    RefreshIfDue();
}

// Not under a question, whose answer is about the row that is current now, and not under a menu or while something is dragged.
void TfrmDockContainer::RefreshIfDue()
{
    // The mark stays set, so a refresh missed in the background is made up for on return.
    if (!isRefreshDue_ || !isActive_ || !isApplicationActive_ || IsClosing()) return;
    constexpr int kAgainSoon = 1000;
    if (QApplication::activeModalWidget() || QApplication::activePopupWidget() || QApplication::mouseButtons() != Qt::NoButton)
        refreshTimer_.start(kAgainSoon);
    else
        RefreshForms();
}

// Told in the status bar: a window would take the keys from whoever is typing.
void TfrmDockContainer::RefreshForms()
{
    isRefreshDue_ = false;
    refreshTimer_.stop();
    // Runs after errors too, or one failed read would end refreshing for good. Events during the
    // reads may destroy the container, hence the guarded pointer.
    const auto again = qScopeGuard([this, self = QPointer<QWidget>(this)] {
        if (self) refreshTimer_.start(refreshEvery_);
    });
    const StatusText status(QStringLiteral("Obnovuji data..."));
    Guarded([this] {
        // An error ends this round for the screens that follow; they get their turn in the next
        // one.
        for (TfwMDIForm* form : Forms()) form->RefreshUnasked();
    });
}
