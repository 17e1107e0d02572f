// The user changes his password: from the menu, or forced at the login.
#pragma once
#include "shell/dialog.h"

class TfwCustomMaskEdit;

class TfrmChangePass : public ShellDialog {
public:
    explicit TfrmChangePass(QWidget* parent = nullptr);

private:
    TfwCustomMaskEdit* AddEdit(const char* name, const char* czech, const char* english);
    void Save();
    class QFormLayout* fields_;
    TfwCustomMaskEdit *edOldPassword_, *edNewPassword_, *edConfirm_;
};
