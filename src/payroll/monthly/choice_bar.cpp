/*
 * Builds a line of captioned choices on top of a list and keeps a chosen period in step with the
 * data. Items appear from left to right in the order of the Add calls, and Finish comes last, as
 * its stretch takes the remaining width.
 */
#include "payroll/monthly/choice_bar.h"
#include "controls/custom_edit.h"
#include "controls/look.h"
#include "payroll/registers/shared_data.h"
#include <QBoxLayout>
#include <QLabel>

// The first row is taken as the newest, so the list has to start with it; an empty list counts as
// 0. When the newest goes from 202 to 203, a choice on 202 moves to 203, and one on 198 stays.
void FollowUsedPeriods(CustomEdit& choice, int& newest)
{
    TfwDataSet& periods = ShdGlob().Lists().Get("usedPeriods");
    periods.Refresh();
    const DataSet& rows = periods.GetDataSet();
    const int before = std::exchange(newest, rows.IsEmpty() ? 0 : int(rows.ValueAt(0, rows.FieldByName("obdId").Index()).ToInt()));
    if (newest != before && choice.EditValue().ToInt() == before) choice.SetEditValue(newest);
}

// An empty choice or the one already taken is no change, so mayLeave isn't asked. This also ends a
// nested call if putting the old period back triggers the change handler.
bool TakePeriod(CustomEdit& choice, int& taken, const std::function<bool()>& mayLeave)
{
    const int chosen = int(choice.EditValue().ToInt());
    if (chosen == 0 || chosen == taken) return false;
    if (mayLeave())
        taken = chosen;
    else
        choice.SetEditValue(taken);
    return taken == chosen;
}

ChoiceBar::ChoiceBar(QWidget& client, FormBuilder::Sources sources)
    : client_(client)
    , line_(new QHBoxLayout)
    , builder_(std::move(sources))
{
    line_->setContentsMargins(6, 6, 6, 6);
    // The client must already have a box layout; index 0 puts the line above its contents.
    static_cast<QBoxLayout*>(client.layout())->insertLayout(0, line_);
}

CustomEdit* ChoiceBar::Add(const char* caption, const Node& choice, int width)
{
    auto* const edit = dynamic_cast<CustomEdit*>(builder_.Build(choice.Free(), &client_));
    edit->OwnProperties().ImmediatePost = true; // on leaving, a button would find other rows than those the user saw
    edit->setMinimumWidth(ForLetters(width));
    line_->addWidget(new QLabel(QString::fromUtf8(caption), &client_));
    line_->addWidget(edit);
    return edit;
}

void ChoiceBar::Add(QWidget& note) { line_->addWidget(&note); }

QBoxLayout& ChoiceBar::AddButtons()
{
    auto* const place = new QWidget(&client_);
    auto* const buttons = new QHBoxLayout(place);
    buttons->setContentsMargins(0, 0, 0, 0);
    line_->addWidget(place);
    return *buttons;
}

void ChoiceBar::Finish() { line_->addStretch(1); }
