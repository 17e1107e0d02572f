// The company's hostel: buildings with rooms with beds, and who lives in them.
#pragma once
#include "data/data_set.h"

enum class HostelLevel { Bed = 0, Room = 1, Building = 2 }; // ubpUroven

QString HostelOrganisationsSQL();
QString HostelBedsSQL(); // "1_1_1": building, room, bed; Volna: nobody lives there today
QString HostelResidentsSQL();
QString HostelRoomsSQL(); // the tree, with who lives in each bed today

bool LivesThereToday(const DataSet& resident);
QString CheckResident(DataSet& resident); // what is wrong, for the user; clears what his organisation doesn't have
