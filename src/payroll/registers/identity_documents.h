// Identity documents and cards of persons: rows of pInfo2Entity in a group of their own.
#pragma once
#include "data/data_set.h"

int GetDocumentsGroup(); // pinId; made when there is none. Throws

// The number and expiry of a document that holds today stand in its owner's record too. True when they were written there.
bool CopyDocumentToPerson(const DataSet& document);
