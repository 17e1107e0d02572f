// The employer: one row of sysOrganiz and its own row among the subjects.
#pragma once
#include "data/data_set.h"

QString CheckOrganisationRows(); // what is wrong, for the user; empty when there is exactly one of each

// The region of a tax office: entries of code list 500 end in "00". False: there is none, and `description` says so.
bool GetCiselPopis(int officeCode, QString& numericCode, QString& description);

// Persons whom offices may ask
void MarkContactPersons(const QString& kdoIds, bool areContacts); // joined by ","; only those whom the user may see
