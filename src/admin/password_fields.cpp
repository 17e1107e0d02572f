#include "admin/password_fields.h"
#include "controls/custom_edit.h"

PasswordFields::PasswordFields(CustomEdit& password, CustomEdit& confirmation, std::function<void()> typed)
    : password_(password)
    , confirmation_(confirmation)
    , typed_(std::move(typed))
{
    password_.OwnProperties().OnChange = [this](CustomEdit&) { Typed(); };
    confirmation_.OwnProperties().OnChange = [this](CustomEdit&) {
        if (typed_ && !isResetting_) typed_();
    };
    Reset();
}

void PasswordFields::Reset()
{
    const QWidget* const focus = confirmation_.window()->focusWidget();
    if (focus && (focus == &confirmation_ || confirmation_.isAncestorOf(focus)))
        password_.Input()->setFocus(); // a closed field would hand it to anybody
    isResetting_ = true;
    for (CustomEdit* const field : {&password_, &confirmation_}) field->SetEditValue(QString(16, 'x'));
    confirmation_.setEnabled(false);
    isResetting_ = false;
}

void PasswordFields::Typed()
{
    if (isResetting_) return;
    if (!confirmation_.isEnabled()) {
        confirmation_.setEnabled(true);
        isResetting_ = true;
        confirmation_.SetEditValue({});
        isResetting_ = false;
    }
    if (typed_) typed_();
}

void PasswordFields::ReadInto(UserAccount& account) const
{
    const auto typed = [](CustomEdit& edit) { // the text of an editor without the focus is dots
        edit.PostEditValue();
        return edit.EditValue().ToText();
    };
    account.password = confirmation_.isEnabled() ? std::optional(typed(password_)) : std::nullopt;
    account.confirmation = typed(confirmation_);
}
