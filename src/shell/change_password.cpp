/*
 * Asks for the old password and twice for the new one, and hands all three to ChangePassword. Save
 * hangs on the button added first, so Enter runs it too. The dialog is accepted only when
 * ChangePassword returns true; after false or an error it stays open for another try.
 */
#include "shell/change_password.h"
#include "controls/mask_edit.h"
#include "core/password_policy.h"
#include "shell/guard.h"
#include <QFormLayout>

TfrmChangePass::TfrmChangePass(QWidget* parent)
    : ShellDialog(InLanguage("Změna hesla", "Change password"), parent)
    , fields_(new QFormLayout)
{
    setObjectName("frmChangePass");
    fields_->setVerticalSpacing(fontMetrics().height() / 2);
    fields_->setLabelAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    Rows()->addLayout(fields_);
    edOldPassword_ = AddEdit("edOldPassword", "Původní heslo", "Old password");
    edNewPassword_ = AddEdit("edNewPassword", "Nové heslo", "New password");
    edConfirm_ = AddEdit("edConfirm", "Potvrdit", "Confirm");
    AddButton("btnOK", InLanguage("Uložit", "Save"), [this] { Save(); });
    AddButton("btnCancel", InLanguage("Zavřít", "Close"), [this] { reject(); });
    edOldPassword_->setFocus();
}

TfwCustomMaskEdit* TfrmChangePass::AddEdit(const char* name, const char* czech, const char* english)
{
    auto* edit = new TfwMaskEdit(this);
    edit->setObjectName(name);
    edit->GetProperties().EchoMode = EchoMode::Password;
    edit->setMinimumWidth(fontMetrics().averageCharWidth() * 32);
    fields_->addRow(InLanguage(czech, english), edit);
    return edit;
}

void TfrmChangePass::Save()
{
    const auto typed = [](TfwCustomMaskEdit* edit) {
        // Posting comes first, so that the value read next includes what is still being typed.
        edit->PostEditValue();
        return edit->EditValue().ToText();
    };
    if (ChangePassword(typed(edOldPassword_), typed(edNewPassword_), typed(edConfirm_))) accept();
}
