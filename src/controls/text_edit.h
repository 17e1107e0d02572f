// Editors that are typed into on one line; the base of masks, numbers, dates and everything that drops down.
#pragma once
#include "controls/edit_flavours.h"
#include <QElapsedTimer>
#include <QLineEdit>

enum class CharCase { Normal, Upper, Lower };
constexpr const char* kCharCaseNames[] = {"ecNormal", "ecUpperCase", "ecLowerCase", nullptr};
template <> inline constexpr const char* const* kEnumNames<CharCase> = kCharCaseNames;

// Ctrl and Alt alone mean commands; both together write letters on Czech keyboards.
bool WritesLetter(const QKeyEvent& key);
bool IsPlain(const QKeyEvent& key); // without Shift, Ctrl and Alt

class TextProperties : public EditProperties {
public:
    // Judges the text that a key or a paste would give, and may mend it. False refuses the change; `inserted` counts its new letters.
    virtual bool CheckTyping(QString& text, int& caret, int inserted) const;
    virtual bool IsSecret() const { return false; } // then each character counts
    virtual QString PasteError() const { return "Vložený text sem nepatří."; }

    Property<bool> AutoSelect{this, "AutoSelect", true}; // entering selects all
    Property<int> MaxLength{this, "MaxLength"}; // 0: by the field's size
    Property<::CharCase> CharCase{this, "CharCase"};
    Property<bool> UseLeftAlignmentOnEditing{this, "UseLeftAlignmentOnEditing", true};
};

class CustomTextEdit : public CustomEdit {
public:
    CustomTextEdit(QWidget* parent, std::unique_ptr<EditProperties> properties);
    ~CustomTextEdit() override;
    QString Text() const override { return line_->text(); }
    void SetText(const QString& text); // as if it had been typed
    void SelectAll() override { line_->selectAll(); }

protected:
    QLineEdit& Line() const { return *line_; }
    void ShowText(const QString& text); // which nobody typed, so that no rule judges it
    void ShowValue() override;
    void ApplyLook() override;
    void ApplyProperties() override;
    void Entered() override;
    void Left() override;
    void CopySelection() override { line_->copy(); }
    bool NeedsKey(const QKeyEvent& key) const override;
    bool eventFilter(QObject* watched, QEvent* event) override;

    const TextProperties& Settings() const { return static_cast<const TextProperties&>(ActiveProperties()); }

private:
    class Rules;
    void ShowIcon(const QIcon& icon);
    QLineEdit* line_;
    QAction* icon_ = nullptr; // before the text
    int most_ = 0; // letters that may be typed; 0: any number
    bool showing_ = false;
    bool clickedInto_ = false;
    QElapsedTimer entered_; // by the mouse
};
