// A copy of a stored form under a name of its own, with all that belongs to it: levels with their queries, views with controls and layouts,
// lists with filters, context views, rights. It belongs to this installation.
#pragma once
#include <QString>

// "frmOsoba" becomes "Copy1OffrmOsoba", and a copy of that "Copy2OffrmOsoba".
QString FreeCopyName(const QString& name);
QString DuplicateForm(const QString& formID); // all or nothing, throws; answers the copy's key
