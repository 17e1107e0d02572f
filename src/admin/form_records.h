// What belongs to a stored form, without windows: its views with their controls, its lists, its right. Whoever writes several rows writes
// all of them or none; errors are thrown.
#pragma once
#include "core/db.h"

bool IsFormNameTaken(const QString& name, const QString& objectGroup, const QString& except = {}); // by another form than `except` (frmID)
bool IsShippedForm(const QString& formID); // it came with the program, and its right guards what the program shows under its name
// What begins with "dst" and the form's name begins with the new one; anything else is unchanged.
QString RenamedDataSet(const QString& dataSet, const QString& form, const QString& newForm);
void RenameDataSets(const QString& formID, const QString& form, const QString& newForm); // filters are found by their names
// Captions of its columns, and filters, are found by the name of a list's level.
void RenameLevel(const QString& formID, const QString& level, const QString& newLevel);
void AddDefaultView(const QString& formID); // without one nobody can open the form
void TouchForm(const QString& formID); // something that belongs to it has changed: the registry reads it again

// Views: what a form's controls are called, and which of them may be seen and changed. `texts`: their names; languages without one get
// another's.
QString AddFormView(const QString& formID, const QString& objectGroup, const std::vector<TfwLangText>& texts, const QString& copyFrom = {});
void ChangeFormView(const QString& view, const QString& objectGroup, const std::vector<TfwLangText>& texts);
void RemoveFormView(const QString& view);
enum class CopiedTexts { All, Captions };
void CopyControls(const QStringList& controls, const QString& view, CopiedTexts texts); // frcID, into a view of any form
QStringList ControlsOf(const QString& view);

Variant RightOn(int objectType, const QString& object); // its right object; null: it has none
bool AddRightOn(int objectType, const QString& object, const QString& parent); // tells the user what came of it; false: it has one
