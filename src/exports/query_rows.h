#pragma once
#include "core/query_rows.h" // moved there; this name goes as soon as nobody uses it any more
