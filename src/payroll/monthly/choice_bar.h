// Above a list: what chooses its rows.
#pragma once
#include "controls/form_builder.h"
#include <functional>

class QBoxLayout;
class QHBoxLayout;

// "usedPeriods" read again, once a month was calculated. A choice that stands on the newest one, `newest`, goes on to the new one.
void FollowUsedPeriods(CustomEdit& choice, int& newest);
// Whether another period was chosen, which `taken` then is. The choice goes back where the rows may not be left.
bool TakePeriod(CustomEdit& choice, int& taken, const std::function<bool()>& mayLeave);

class ChoiceBar {
public:
    ChoiceBar(QWidget& client, FormBuilder::Sources sources); // in front of what the client holds
    CustomEdit* Add(const char* caption, const Node& choice, int width);
    void Add(QWidget& note);
    QBoxLayout& AddButtons(); // a place for them
    void Finish(); // the rest of the line stays empty

private:
    QWidget& client_;
    QHBoxLayout* line_;
    FormBuilder builder_;
};
