#include "exports/content.h"

ContentMaker FindBuiltInFormat(const QString&) { return nullptr; }
