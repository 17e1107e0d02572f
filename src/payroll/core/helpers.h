// Small things that screens and rules all over the payroll call.
#pragma once
#include "base/variant.h"
#include <QStringList>

class IfwFormContainer;
class QWidget;
class TfwComboBoxProperties;
class TfwGridView;

// SQL
QString ConvertSQLToMSSQL(const QString& sql); // texts that users wrote for the other dialect; replaces inside words and literals too
QString GetSQLWithoutOrderBy(const QString& select);
QString GetIdList(const QString& sql); // the first column, joined by ","; throws
void SaveSQLToFile(const QString& sql, const QString& fileName); // for the built-in administrator; an error is shown
inline QString PlatnostCondition(bool onlyNotEnded) { return onlyNotEnded ? QStringLiteral(" AND Platnost > 0") : QString(); }

// Texts
QString PadLeft(const QString& text, int width, QChar fill); // a longer text keeps its end
QString FilterPrintable(const QString& text); // what a chip reader sends besides characters goes away
QString NewGuidString(); // 36 characters with dashes

// Screens
TfwGridView* GetGridView(QWidget* control); // the active view; nullptr when it is no grid
Variant FieldValueOrNull(const IfwFormContainer& container, const QString& field); // null while the master is empty or inserts
void FillComboItemsSQL(TfwComboBoxProperties& combo, const QString& sql); // the first column, without empty values; throws
void AddComboItem(TfwComboBoxProperties& combo, const QString& text); // unless it is there, or empty
void IgnoreSignKeys(QWidget& editor); // "+" and "-" do nothing in it

// Whether the employer's mandatory data are there; the user is told what is missing.
bool CheckOrganizace(bool withAddress);
