// What persons and employments have in the document store, for whoever deletes them. Administration shows and changes it.
#pragma once
#include "base/variant.h"

QString FileStoreAddress(); // of the settings; empty: there is no store
// The valid ones, as a line of what depends on the record; empty: none. `owner` is a column of FileStoreTab.
QString ValidDocuments(const char* owner, const Variant& key);
// False: they lie in the store, where nobody would find them again. The user was told that he has to invalidate them first.
bool MayLeaveDocuments(const QString& documents);
