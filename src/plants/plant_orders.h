// A plant's payment orders at the headquarters, which pays them.
#pragma once
#include "plants/plant_rows.h"

// Codes of banks that the headquarters doesn't know yet. What goes there waits.
QStringList FindUnknownBanks(const PlantRows& orders);

// Makes room for the plant's orders, and fits them in: payees get the keys that they have here, and what was sent before is taken off, so
// that only the rest is paid. Within the caller's transaction.
void ReplaceOrders(PlantRows& orders, const PlantMonth& month);
