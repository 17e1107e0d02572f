// The organisation chart: pairs of a work position and a cost centre below each other, each pair at most once. Whoever comes second where
// two change it at once is told so.
#pragma once
#include "base/variant.h"
#include <QStringList>
#include <map>

// Nodes with their position and cost centre, and whether all of that holds today; of one branch on demand.
QString ChartSQL(const Variant& branch = {});
QString PairsSQL(); // all pairs, those that the chart lacks first

using ChartPeople = std::map<QString, QStringList>; // who has a pair today, by e2eID
ChartPeople ReadChartPeople();

Variant FindPlacedNode(const Variant& pair); // null: the chart lacks it
// All throw.
QString PlacePair(const Variant& pair, const Variant& superior); // the new node; without a superior at the top
void MoveChartNode(const Variant& node, const Variant& superior); // on its level
void DeleteBranch(const Variant& node);
