/*
 * Turns access flags and styles into the colours and font a control paints with. Follow translates
 * the flags into Grey and Highlight, and the getters read only those, so changed flags have no
 * effect on the look until Follow runs again.
 */
#include "controls/access.h"
#include "controls/edit_properties.h"

void TfwStyle::Assign(const TfwStyle& source)
{
    // Members that the source leaves unset keep their value, so one style can be laid over
    // another.
    if (source.Color) Color = source.Color;
    if (source.TextColor) TextColor = source.TextColor;
    if (source.Bold) Bold = source.Bold;
}

AccessFlags GetPropertiesAccess(const EditProperties* properties)
{
    return properties && properties->CarriesAccess() ? properties->GetAccess() : FwDefaultAccess;
}

void SetPropertiesAccess(EditProperties* properties, AccessFlags flags)
{
    if (properties && properties->CarriesAccess()) properties->SetAccess(flags);
}

void EditStyle::Follow(AccessFlags flags, bool readOnly)
{
    Grey = readOnly || (flags & kAnyReadOnly);
    Highlight = flags & faMandatory;
}

QColor EditStyle::GetColor(const QColor& usual) const
{
    if (Own.Color) return *Own.Color;
    if (Grey) return kReadOnlyColor;
    return Highlight && Override.Color ? *Override.Color : usual;
}

QColor EditStyle::GetTextColor(const QColor& usual) const
{
    if (Own.TextColor) return *Own.TextColor;
    if (Grey) return GreyText.value_or(usual);
    return Highlight && Override.TextColor ? *Override.TextColor : usual;
}

QFont EditStyle::GetFont(QFont usual) const
{
    // A Bold of false counts as set, so Own can switch off the bold that Highlight would bring.
    if (Own.Bold)
        usual.setBold(*Own.Bold);
    else if (Highlight && Override.Bold)
        usual.setBold(*Override.Bold);
    return usual;
}
