// Small things that payroll screens do with their controls.
#pragma once
#include "base/variant.h"

class IfwFormContainer;
class QWidget;
class TfwComboBoxProperties;
class TfwGridView;

TfwGridView* GetGridView(QWidget* control); // the active view; nullptr when it is no grid
Variant FieldValueOrNull(const IfwFormContainer& container, const QString& field); // null while the master is empty or inserts
void FillComboItemsSQL(TfwComboBoxProperties& combo, const QString& sql); // the first column, without empty values; throws
void AddComboItem(TfwComboBoxProperties& combo, const QString& text); // unless it is there, or empty
void IgnoreSignKeys(QWidget& editor); // "+" and "-" do nothing in it
