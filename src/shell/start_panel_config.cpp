/*
 * Edits a list of favourites by moving items between a hidden and a selected bar. The constructor
 * resolves the holder, reads the candidates and the stored names and fills both bars; moves then
 * change the bars alone, and nothing is stored before Save. For a holder given by id an empty list
 * is shown as empty, without falling back on the groups' list.
 */
#include "shell/start_panel_config.h"
#include "core/app.h"
#include "shell/main_form.h"
#include <QAbstractButton>
#include <QBoxLayout>
#include <QLabel>

TfrmStartPanelConfig::TfrmStartPanelConfig(IfwMainActions& actions, const QString& holder, QWidget* parent)
    : ShellDialog(InLanguage("Nastavení oblíbených", "Favorities configurator"), parent)
    , holder_(holder.isEmpty() ? GetApp().GetUserID() : holder)
    , candidates_(VisibleCandidates(actions))
    , before_(ReadFavourites(holder_))
    , lists_(new QHBoxLayout)
{
    setObjectName("frmStartPanelConfig");
    lists_->setSpacing(fontMetrics().height());
    Rows()->addLayout(lists_);
    barHidden_ = AddBar("barHidden", InLanguage("Skryté", "Hidden"));
    barSelected_ = AddBar("barSelected", InLanguage("Vybrané", "Selected"));
    // The item goes behind the last one of the other bar: with 3 selected items the new one gets
    // index 3.
    barHidden_->OnExecute = [this](const QString&) { barSelected_->TakeItem(*barHidden_, barSelected_->count()); };
    barSelected_->OnExecute = [this](const QString&) { barHidden_->TakeItem(*barSelected_, barHidden_->count()); };
    Rows()->addWidget(new QLabel(InLanguage("Položky přesunete myší, dvojklikem nebo klávesou Enter. Pořadí mění Ctrl a šipky.",
                                     "Move items by mouse, double click or Enter. Ctrl and arrows change the order."),
        this));
    AddButton("btnSave", InLanguage("Uložit", "Save"), [this] { Save(); });
    // This only refills the bars. before_ keeps the names read at the start, and the user can
    // still close without saving.
    btnDefault_ = AddButton("btnDefault", InLanguage("Výchozí", "Set default"), [this] { Fill(ReadGroupFavourites(holder_)); });
    // Stays hidden until ShowDefaultButton is called.
    btnDefault_->hide();
    AddButton("btnClose", InLanguage("Zavřít", "Close"), [this] { reject(); });
    // A user without a list of his own works with that of his groups.
    Fill(before_.isEmpty() && holder.isEmpty() ? ReadGroupFavourites(holder_) : before_);
    resize(fontMetrics().averageCharWidth() * 90, fontMetrics().height() * 30);
}

void TfrmStartPanelConfig::ShowDefaultButton(bool enabled)
{
    btnDefault_->show();
    btnDefault_->setEnabled(enabled);
}

TfwSideBar* TfrmStartPanelConfig::AddBar(const QString& name, const QString& caption)
{
    auto* column = new QVBoxLayout;
    auto* bar = new TfwSideBar(this);
    bar->setObjectName(name);
    bar->AllowDragging();
    auto* heading = new QLabel("<b>" + caption + "</b>", this);
    heading->setBuddy(bar);
    column->addWidget(heading);
    column->addWidget(bar);
    lists_->addLayout(column);
    return bar;
}

void TfrmStartPanelConfig::Fill(const QStringList& selected)
{
    barHidden_->clear();
    barSelected_->clear();
    // Selected items follow the order of the names, hidden ones below that of the candidates. A
    // name that matches no candidate appears in neither bar.
    for (const QString& name : selected)
        for (const TfwSideBarItemData& data : candidates_)
            if (data.name.compare(name, Qt::CaseInsensitive) == 0) barSelected_->AddItem(data);
    for (const TfwSideBarItemData& data : candidates_)
        if (!selected.contains(data.name, Qt::CaseInsensitive)) barHidden_->AddItem(data);
}

void TfrmStartPanelConfig::Save()
{
    QStringList offered;
    for (const TfwSideBarItemData& data : candidates_) offered.append(data.name);
    // Stored names that aren't among the candidates can't be seen in the bars, so the merge is
    // given the old list and the offered names besides the selection.
    SaveFavourites(holder_, MergeFavourites(before_, offered, barSelected_->Names()));
    // Comes last, so the dialog stays open if saving throws.
    accept();
}
