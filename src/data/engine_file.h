// The own engine behind OpenEmbeddedDatabase, for those who mean nothing else.
#pragma once
#include "data/database.h"

std::unique_ptr<Database> OpenEngineFile(const QString& file, const EmbeddedOptions& options = {});

// For tests: from now on OpenEmbeddedDatabase calls this, which may reach the file through a server.
using EmbeddedOpener = std::unique_ptr<Database> (*)(const QString& file, const EmbeddedOptions& options);
void SetEmbeddedOpener(EmbeddedOpener opener);
