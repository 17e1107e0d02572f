// Overviews, documents, the archive, the helpdesk and screens of single customers.
#pragma once
#include "core/package_part.h"

PackagePart AdministrationToolsPart();
