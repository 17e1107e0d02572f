// The plain text editor: one line, on demand with a mask, a pattern or hidden letters. Also the editor with an ellipsis button.
#pragma once
#include "controls/text_edit.h"

enum class MaskKind { Standard, RegExpr };
constexpr const char* kMaskKindNames[] = {"emkStandard", "emkRegExpr", nullptr};
template <> inline constexpr const char* const* kEnumNames<MaskKind> = kMaskKindNames;

enum class EchoMode { Normal, Password };
constexpr const char* kEchoModeNames[] = {"eemNormal", "eemPassword", nullptr};
template <> inline constexpr const char* const* kEnumNames<EchoMode> = kEchoModeNames;

class MaskProperties : public TextProperties {
public:
    QString DisplayText(const Variant& value, const ValueContext& context = {}) const override;
    bool ReadText(const QString& text, Variant& value, QString& error, const ValueContext& context = {}) const override;

    bool IsSecret() const override { return EchoMode() == ::EchoMode::Password; }

    QString MaskFor(const Field* field) const; // the field's where the settings have none

    Property<::MaskKind> MaskKind{this, "MaskKind"};
    // Standard: "000 00;1;_" (mask; 1 keeps the literals in the value; blank): 0 digit, 9 digit or none, # also a sign, L l letter,
    // A a letter or digit, C c any, > < upper and lower case, \ takes the next letter as it is.
    Property<QString> EditMask{this, "EditMask"};
    Property<::EchoMode> EchoMode{this, "EchoMode"};
};

class TfwMaskEditProperties : public KindProperties<MaskProperties, "TfwMaskEditProperties", "fwMaskEdit"> { };

class TfwCustomMaskEdit : public EditOf<TfwMaskEditProperties, CustomTextEdit> {
public:
    using EditOf::EditOf;

protected:
    void ApplyProperties() override;
    void Entered() override;

private:
    const MaskProperties& Mask() const { return static_cast<const MaskProperties&>(ActiveProperties()); }
};

using TfwMaskEdit = FreeEdit<TfwCustomMaskEdit, "TfwMaskEdit">;
using TfwDBMaskEdit = BoundEdit<TfwCustomMaskEdit, "TfwDBMaskEdit">;
using TfwEditRepositoryMaskItem = RepositoryItem<TfwMaskEditProperties, "TfwEditRepositoryMaskItem">;

class TfwButtonEditProperties : public KindProperties<MaskProperties, "TfwButtonEditProperties", "fwButtonEdit"> {
public:
    TfwButtonEditProperties() { Buttons = {EditButton{}}; } // one ellipsis
    Property<int> ClickKey{this, "ClickKey", int(Qt::CTRL) | int(Qt::Key_Return)}; // presses the first button
};

class TfwCustomButtonEdit : public TfwCustomMaskEdit {
public:
    explicit TfwCustomButtonEdit(QWidget* parent)
        : TfwCustomMaskEdit(parent, std::make_unique<TfwButtonEditProperties>())
    {
    }
    TfwButtonEditProperties& GetProperties() const { return static_cast<TfwButtonEditProperties&>(OwnProperties()); }

protected:
    bool HandleKey(QKeyEvent& key) override;
};

using TfwButtonEdit = FreeEdit<TfwCustomButtonEdit, "TfwButtonEdit">;
using TfwEditRepositoryButtonItem = RepositoryItem<TfwButtonEditProperties, "TfwEditRepositoryButtonItem">;
