// Short lists that stand in a single grid each: states of persons, subsidies, probation periods, periods of competences, types of
// activities.
#pragma once

void RegisterPersonnelCodeLists();
