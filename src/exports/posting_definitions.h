// What the screen of accounting definitions offers to choose from, and what it writes beside its grids.
#pragma once
#include <QStringList>

QString OfferedWageCodesSQL(int pair); // those that it doesn't post yet
void AddWageCodes(int pair, const QStringList& codes); // it keeps those that it has
QString FormulaSourcesSQL(int position); // rows that a formula in this place may add up: Id, Text
void SetFormulaSources(int pair, const QStringList& sources); // those that stay keep their percentage

// Values of a condition, by its kind (ucpdPodmTyp): Id, Kod, Text
enum class ConditionKind { Centres = 1, Categories, Groups, Employments, Payees };
QString ConditionValuesSQL(ConditionKind kind);

QString PostingOverviewSQL(); // a row for each wage code of a pair
