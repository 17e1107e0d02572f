// Identity documents and cards of persons: rows of pInfo2Entity in a group of their own.
#pragma once
#include "data/data_set.h"

int GetDocumentsGroup(); // pinId; made when there is none. Throws

// The number and expiry of the document that was issued last, of those of a kind that hold today, stand in its owner's record too. When
// none holds any more, the last one that did, unless the record names one that isn't in the list. Asked after one was posted or deleted;
// `formerNumber`: that it had before. True when something was written there.
bool CopyDocumentToPerson(const Variant& person, const Variant& type, const Variant& formerNumber = {});
