// Lookup editors that offer only what holds today, while records with older values still show their texts.
#pragma once
#include "controls/form_builder.h"

class IfwAbstractData;

// For a node of a form: its list is narrowed to valid rows (and `condition`) while it is open.
//   Lookup("PPVDruhLook", ...).With(OnlyValidRows())
std::function<void(QWidget&)> OnlyValidRows(std::function<QString()> condition = {}, const QString& orderBy = {});
void OfferOnlyValidRows(EditProperties& settings, std::function<QString()> condition = {}, const QString& orderBy = {}); // of grid columns

DataSet* GetLookupList(const CustomEdit& editor); // its own, else that of the lookup field
QString GetLookupValidityFilter(const CustomEdit& editor); // "Plati = 1"; empty when the list knows no validity
// The list's query with that filter, a further condition and an order. An empty order keeps that of `sql`.
void SetLookupSQL(CustomEdit& editor, const QString& sql, const QString& condition = {}, const QString& orderBy = {});
void SetLookupSQLText(CustomEdit& editor, const QString& sql); // puts a query back as it was

// A row that was chosen in a called form. One that doesn't hold today needs the user's yes.
bool ConfirmValidItem(const IfwAbstractData& row);
