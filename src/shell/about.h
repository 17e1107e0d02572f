// Versions, user and database.
#pragma once
#include "shell/dialog.h"

class TfrmAbout : public ShellDialog {
public:
    explicit TfrmAbout(QWidget* parent = nullptr);
};

QString UpdateNumber(const QString& stored); // two bytes in Base64 as a number; empty for anything else
