// "Parametry exportu": what a plant hands over to its headquarters, of which month, and where the file goes.
#pragma once
#include "plants/plant_transfers.h"

std::optional<PlantExport> AskPlantExport(); // nothing: the user cancelled
