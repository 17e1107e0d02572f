// What is stored of a window's controls: captions, formats, access, rules of their data sets; and the user's rights on them.
#pragma once
#include "controls/access.h"
#include <QString>
#include <vector>

class QObject;
class QWidget;

// One row of _FormControls with its texts.
struct ControlRow {
    QString parentGrid = {}, parentForm = {}, fieldName = {};
    bool visible = true, editable = true, mandatory = false, massUpdate = false;
    QString shortText = {}, shortcut = {}, longText = {};
    QString defValue = {}, validation = {};
    QString formatType = {}, format = {}; // of the item repository; empty: none

    const QString& Caption() const { return shortcut.trimmed().isEmpty() ? shortText : shortcut; }
    AccessFlags Access() const
    {
        return AccessFlags((visible ? faVisible : 0) | (editable ? 0 : faReadOnly) | (mandatory ? faMandatory : 0));
    }
};

// Of an SQL text: the rows C of the view @view with their texts L in @language, their items I of the repository and formats F.
QString FromDescribedControls();

// Applies the row to a control of whatever class. `reveal`: also when the form itself hides it.
void ApplyControlRow(QObject& control, const ControlRow& row, const TfwStyle& mandatoryStyle, bool reveal);
QString DescribedCaption(const QObject& control); // the text that ApplyControlRow would replace
// "NUMBER", "DATETIME", "CHECK" or "IMAGE" with its settings: "DisplayFormat=#,##0.00;FooterFormat=#,##0".
void ApplyDisplayFormat(QObject& column, const QString& type, const QString& format);
// A right takes away: it hides or locks, and never gives back what the description takes.
enum class Right;
void NarrowAccess(QObject& control, Right right);
