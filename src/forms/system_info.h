// What support asks for: which screen it is, which control of it, which version of the program.
#pragma once
#include "forms/modal_form.h"

// In three sections, as formatted text. The control is an editor, a grid, one of its columns or anything below them; nullptr: none.
QString DescribeForSupport(const QWidget& form, QObject* control, const QString& heading = {});

class TfrmSystemInfo : public TfwModalForm {
public:
    explicit TfrmSystemInfo(const QString& description);
};
void ShowSystemInfo(); // about the active screen and what has the focus in it
