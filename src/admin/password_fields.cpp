/*
 * Runs a pair of password editors that show dots until somebody types. Whether the confirmation is
 * enabled is the state itself: Typed opens it at the first change, ReadInto delivers a password
 * only while it is open, and Reset closes it again. The flag isResetting_ keeps changes made by
 * the code from counting as typing.
 */
#include "admin/password_fields.h"
#include "controls/mask_edit.h"

namespace {
constexpr int kDots = 16; // of a password that nobody sees
constexpr int kLongest = 50;

// The first key may come among the dots, behind a click: they are no part of the new password.
class PasswordProperties final : public TfwMaskEditProperties {
public:
    std::function<bool()> IsHidden;
    bool CheckTyping(QString& text, int& caret, int inserted) const override
    {
        // Keeps just the inserted characters. With 16 dots and a key typed at position 5, the text
        // has 17 characters and the caret is at 6: mid(5, 1) leaves the new one. Deleting a dot
        // leaves 15 with nothing inserted, so the text becomes empty; hence the limit of kDots -
        // 1.
        if (IsHidden() && text.size() >= kDots - 1) {
            text = text.mid(std::max(0, caret - inserted), inserted);
            caret = inserted;
        }
        return TfwMaskEditProperties::CheckTyping(text, caret, inserted);
    }
};
}

PasswordFields::PasswordFields(CustomEdit& password, CustomEdit& confirmation, std::function<void()> typed)
    : password_(password)
    , confirmation_(confirmation)
    , typed_(std::move(typed))
{
    auto properties = std::make_unique<PasswordProperties>();
    properties->EchoMode = EchoMode::Password;
    properties->MaxLength = kLongest;
    properties->IsHidden = [this] { return !confirmation_.isEnabled(); };
    properties->OnChange = [this](CustomEdit&) { Typed(); };
    password_.SetRepositoryItem(new EditRepositoryItem(std::move(properties), &password_));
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
    for (CustomEdit* const field : {&password_, &confirmation_}) field->SetEditValue(QString(kDots, 'x'));
    confirmation_.setEnabled(false);
    isResetting_ = false;
}

void PasswordFields::Typed()
{
    if (isResetting_) return;
    if (!confirmation_.isEnabled()) {
        confirmation_.setEnabled(true);
        isResetting_ = true;
        // Emptied silently, so that typed_ is told once, below.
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
    // No value means that the password stays as it is; the confirmation then still carries its
    // placeholder characters.
    account.password = confirmation_.isEnabled() ? std::optional(typed(password_)) : std::nullopt;
    account.confirmation = typed(confirmation_);
}
