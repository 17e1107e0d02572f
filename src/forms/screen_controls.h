// Small things that screens do with their controls.
#pragma once
#include "base/variant.h"
#include <functional>
#include <span>

class IfwFormContainer;
class QWidget;
class TfwComboBoxProperties;
class TfwGridView;

// Formats of results: a zero is left blank.
constexpr char kAmount[] = ",0.##;-,0.##; ", kPrecise[] = ",0.00;-,0.00; ", kYearMonth[] = "0000/00";

struct GridColumn {
    const char *field, *caption;
    int width = 0; // 0: the usual one
    const char* band = ""; // a new one where it differs from the column before
    const char* format = nullptr; // of numbers
    const char* editor = nullptr; // nullptr: a number's with a format, else the usual one
};
void AddGridColumns(TfwGridView& view, std::span<const GridColumn> columns);
// Reads the rows of the list for another choice: who was selected stays selected; without one of them nobody is.
void ReadForSelected(TfwGridView& view, const QString& keyField, const std::function<void()>& read);
void LeaveZerosBlank(TfwGridView& view); // on the screen: exports have them

TfwGridView* GetGridView(QWidget* control); // the active view; nullptr when it is no grid
Variant FieldValueOrNull(const IfwFormContainer& container, const QString& field); // null while the master is empty or inserts
void FillComboItemsSQL(TfwComboBoxProperties& combo, const QString& sql); // the first column, without empty values; throws
void AddComboItem(TfwComboBoxProperties& combo, const QString& text); // unless it is there, or empty
void IgnoreSignKeys(QWidget& editor); // "+" and "-" do nothing in it
