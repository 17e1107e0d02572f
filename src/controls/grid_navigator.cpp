/*
 * Builds a row of tool buttons for a grid and turns each click into a call on the view's
 * controller, its data or the site. The look, the visibility and the enabled state of a button are
 * all found by its number in NavigatorButton. Refresh reads the state of the current view, and
 * Press ends with it, because an action can change what the other buttons may do.
 */
#include "controls/grid_navigator.h"
#include "controls/grid_site.h"
#include <QHBoxLayout>
#include <QToolButton>

namespace {
struct ButtonLook {
    const char* text;
    const char* hint;
};
// The entries must stand in the order of NavigatorButton, as a button's number picks its text and
// hint.
constexpr ButtonLook kLooks[kNavigatorButtonCount] = {{"|◀", "První záznam"}, {"◀◀", "Předchozí stránka"}, {"◀", "Předchozí záznam"},
    {"▶", "Další záznam"}, {"▶▶", "Další stránka"}, {"▶|", "Poslední záznam"}, {"+", "Nový záznam"}, {"−", "Smazat záznam"},
    {"✎", "Upravit záznam"}, {"✓", "Uložit změny"}, {"✕", "Zrušit změny"}, {"↻", "Obnovit data"}, {"★", "Zapamatovat záznam"},
    {"☆", "Přejít na zapamatovaný záznam"}, {"▽", "Zrušit filtr"}};
}

GridNavigator::GridNavigator(TfwGridSite& site)
    : QWidget(&site)
    , site_(site)
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 4, 0);
    row->setSpacing(0);
    for (int i = 0; i < kNavigatorButtonCount; ++i) {
        auto* button = buttons_[i] = new QToolButton(this);
        button->setText(QString::fromUtf8(kLooks[i].text));
        button->setAccessibleName(QString::fromUtf8(kLooks[i].hint));
        button->setAutoRaise(true);
        // A click must not take the keyboard focus away from the grid or its open editor.
        button->setFocusPolicy(Qt::NoFocus);
        button->setFixedWidth(i == 1 || i == 4 ? 26 : 20);
        connect(button, &QToolButton::clicked, this, [this, i] { Press(NavigatorButton(i)); });
        row->addWidget(button);
    }
}

void GridNavigator::Refresh()
{
    if (!site_.View().OptionsView.Navigator()) return;
    const TfwGridView& view = site_.View();
    layout()->setContentsMargins(0, 0, std::max(0, view.OptionsView.NavigatorOffset()), 0); // the scroll bar begins behind it
    const TfwGridDataController& data = view.DataController;
    // With ten rows and the focus on row 9, before is true and behind is false; without rows both
    // are false.
    const bool any = data.RowCount() > 0, before = any && data.FocusedRow() > 0, behind = any && data.FocusedRow() < data.RowCount() - 1;
    const bool edits = view.OptionsData.Editing() && data.CanEdit(), editing = data.IsEditing();
    // In the order of NavigatorButton again. Inserting needs no record, deleting and editing do;
    // posting and cancelling wait for a running edit, which in turn disables the edit button.
    const bool enabled[kNavigatorButtonCount] = {before, before, before, behind, behind, behind, edits && view.OptionsData.Inserting(),
        edits && any && view.OptionsData.Deleting(), edits && any && !editing, editing, editing, data.IsBound(), any,
        bookmark_ != kNoBookmark, !data.Filter().empty()};
    for (int i = 0; i < kNavigatorButtonCount; ++i) {
        buttons_[i]->setVisible(view.NavigatorButtons.Visible[i]());
        buttons_[i]->setEnabled(enabled[i]);
        buttons_[i]->setToolTip(view.OptionsBehavior.NavigatorHints() ? QString::fromUtf8(kLooks[i].hint) : QString());
    }
}

void GridNavigator::Press(NavigatorButton button)
{
    TfwGridDataController& data = site_.View().DataController;
    TfwGridTableController& user = site_.View().Controller;
    site_.Try([&] {
        using B = NavigatorButton;
        switch (button) {
        case B::First: user.GoToFirst(); break;
        // Paging stops at the ends: from row 5 a page of 20 rows leads to row 0.
        case B::PriorPage: data.GoToRow(std::max(0, data.FocusedRow() - site_.PageRows())); break;
        case B::Prior: user.GoToPrev(); break;
        case B::Next: user.GoToNext(); break;
        case B::NextPage: data.GoToRow(std::min(data.RowCount() - 1, data.FocusedRow() + site_.PageRows())); break;
        case B::Last: user.GoToLast(); break;
        case B::Insert: data.Insert(); break;
        case B::Delete: site_.DeleteRecords(); break;
        case B::Edit: site_.OpenEditor(); break;
        case B::Post:
            // The editor goes first, so its value is in the record before that is posted. If it
            // refuses to close, nothing is posted.
            if (site_.CloseEditor(true)) data.Post();
            break;
        case B::Cancel:
            // Here the editor's answer does not matter, as its value is thrown away with the other
            // changes.
            site_.CloseEditor(false);
            data.Cancel();
            break;
        case B::Refresh:
            if (data.GetDataSet()) data.GetDataSet()->Refresh();
            break;
        case B::SaveBookmark: bookmark_ = data.BookmarkOf(data.FocusedRecord()); break;
        case B::GotoBookmark: data.FocusRecord(data.RecordOfBookmark(bookmark_)); break;
        case B::Filter: data.SetFilter({}); break;
        }
    });
    Refresh();
}
