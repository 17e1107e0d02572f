/*
 * Shows the user's favourite actions in a side bar, or a label in its place when there are none.
 * Reload joins the stored names with the candidates that are visible now, and Customize runs the
 * dialog that edits those names and then reloads. A click on an entry goes to the callback given
 * to the constructor.
 */
#include "shell/start_panel.h"
#include "controls/button.h"
#include "core/app.h"
#include "shell/guard.h"
#include "shell/start_panel_config.h"
#include <QBoxLayout>
#include <QLabel>

TfwStartPanelForm::TfwStartPanelForm(IfwMainActions& actions, std::function<void(const QString& name)> run, QWidget* parent)
    : QWidget(parent)
    , actions_(actions)
    , SideBar(new TfwSideBar(this))
    , empty_(new QLabel(this))
{
    auto* rows = new QVBoxLayout(this);
    const int room = fontMetrics().height() / 2;
    rows->setContentsMargins(2, room / 2, 2, room);
    rows->setSpacing(room);
    SideBar->setObjectName("SideBar");
    SideBar->OnExecute = std::move(run);
    QPalette colours = SideBar->palette();
    // The list's background takes the colour of the window around it.
    colours.setColor(QPalette::Base, palette().color(QPalette::Window));
    SideBar->setPalette(colours);
    empty_->setText(InLanguage("Zatím tu nejsou žádné oblíbené akce.", "There are no favourite actions yet."));
    empty_->setWordWrap(true);
    empty_->setAlignment(Qt::AlignTop | Qt::AlignHCenter);
    empty_->setMargin(room * 2);
    rows->addWidget(empty_, 1);
    rows->addWidget(SideBar, 1);
    auto* tbiCustomize = new QAction(InLanguage("Přizpůsobit...", "Customize..."), this);
    tbiCustomize->setObjectName("tbiCustomize");
    connect(tbiCustomize, &QAction::triggered, this, [this] { Guarded([this] { Customize(); }); });
    addAction(tbiCustomize);
    setContextMenuPolicy(Qt::ActionsContextMenu);
    auto* button = new TfwButton(this);
    button->SetAction(tbiCustomize);
    rows->addWidget(button, 0, Qt::AlignHCenter);
    setFocusProxy(SideBar);
    Reload();
}

void TfwStartPanelForm::Reload()
{
    SideBar->clear();
    QStringList names = ReadFavourites(GetApp().GetUserID());
    // A user without a list of his own sees that of his groups.
    if (names.isEmpty()) names = ReadGroupFavourites(GetApp().GetUserID());
    const std::vector<TfwSideBarItemData> candidates = VisibleCandidates(actions_);
    // The outer loop sets the order: entries stand as in the stored list, not as in the
    // candidates. A name without a visible candidate adds nothing.
    for (const QString& name : names)
        for (const TfwSideBarItemData& data : candidates)
            if (data.name.compare(name, Qt::CaseInsensitive) == 0) SideBar->AddItem(data);
    SideBar->setVisible(SideBar->count() > 0);
    empty_->setVisible(SideBar->count() == 0);
}

void TfwStartPanelForm::Customize()
{
    // The empty holder makes the dialog edit the current user's list. OnCustomized is called after
    // a cancel too.
    if (TfrmStartPanelConfig(actions_, {}, window()).exec() == QDialog::Accepted) Reload();
    if (OnCustomized) OnCustomized();
}
