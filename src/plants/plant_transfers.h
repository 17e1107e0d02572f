// A plant's month on its way to the headquarters, from the first question to what the user is told in the end. Each one is a batch of the
// format PODNIKZPR; the same month again is the same batch.
#pragma once
#include "plants/plant_rows.h"

constexpr char kTransferFormat[] = "PODNIKZPR";
int GetTransferFormat(); // its key

struct PlantExport {
    int period = 0;
    bool advances = false;
    QStringList tables = {}; // prefixes
    QString folder = {};
};
// At a plant, into a file. The dialog belongs to the screens.
void ExportPlantData(const std::function<std::optional<PlantExport>()>& ask);

std::shared_ptr<IfwDSFactory> ConnectToPlant(const QString& number); // its database stands beside this one; throws
// At the headquarters, straight from there. False: nothing has changed.
bool ImportFromPlantDatabase(int plant, int period, const QStringList& tables);
void ImportTransferFiles(); // which the user chooses
