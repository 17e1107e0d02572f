// What a user may do with a control, and the looks that follow from it: one byte and one style for editors and grid columns.
#pragma once
#include "base/variant.h"
#include <QColor>
#include <QFont>
#include <optional>

using AccessFlags = quint8;
enum AccessFlag : AccessFlags {
    faVisible = 1,
    faReadOnly = 2, // by the form's definition or the user's rights
    faMandatory = 4,
    faDataReadOnly = 8, // the data source behind it was made read-only
    faControlReadOnly = 16, // the control itself was made read-only
};
constexpr AccessFlags kAnyReadOnly = faReadOnly | faDataReadOnly | faControlReadOnly;

inline AccessFlags FwDefaultAccess = faVisible; // every new control and properties object starts with it
const QColor FwFaceColor(0xF6, 0xF6, 0xF6);
const QColor kReadOnlyColor(0xF0, 0xF0, 0xF0);

// Only what is assigned takes effect.
struct TfwStyle {
    std::optional<QColor> Color, TextColor;
    std::optional<bool> Bold;
    QString Hint = {}; // of a cell: why it looks so
    void Assign(const TfwStyle& source);
    bool operator==(const TfwStyle&) const = default;
};

class IfwControlAccess {
public:
    virtual ~IfwControlAccess() = default;
    virtual void SetAccess(AccessFlags flags) = 0;
    virtual AccessFlags GetAccess() const = 0;
    virtual void SetStyle(const TfwStyle& mandatory) = 0;
};

class IfwPropertiesAccess {
public:
    virtual ~IfwPropertiesAccess() = default;
    virtual void SetAccess(AccessFlags flags) = 0;
    virtual AccessFlags GetAccess() const = 0;
};

class EditProperties;
AccessFlags GetPropertiesAccess(const EditProperties* properties); // the default where there are none or they carry no flags
void SetPropertiesAccess(EditProperties* properties, AccessFlags flags);

// Answers in which colours a control paints itself. A colour of its own always wins, then grey, then the mandatory look.
class EditStyle {
public:
    TfwStyle Own;
    TfwStyle Override; // the mandatory look, shown while Highlight
    bool Highlight = false;
    bool Grey = false;
    std::optional<QColor> GreyText; // lists grey their text too

    void Follow(AccessFlags flags, bool readOnly);
    QColor GetColor(const QColor& usual) const;
    QColor GetTextColor(const QColor& usual) const;
    QFont GetFont(QFont usual) const;
};
