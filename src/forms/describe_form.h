// Writes the description of a window's controls from the window itself, so that administrators can change captions, access and rules.
#pragma once
#include <QString>

class QPoint;
class QWidget;

constexpr char kMetadataEditor[] = "frmFormsContainer"; // the container in which descriptions are edited

QString RegistryNameOf(const QWidget& form); // of a screen, a dialog or an edit form; empty: it has none
bool MayDescribeForms(); // the working user, by his right on the form "frmFormControls"
void ShowDescribeMenu(const QPoint& at); // of the dialog in front; nothing for whoever may not
