// Layouts that administrators draw: stored with the report, their words among the texts of all languages.
#pragma once
#include "reports/engine/layout.h"

QByteArray ReadStoredLayout(const QString& repID); // as it stands in the catalogue, also one of another program; empty: none

// All or nothing. `language` is that of the layout's texts. Throws Error when the report has another layout by now than `replaced`.
// `original`: what was printed where no layout is stored yet, in its own words.
// `renamed`: elements whose names have changed since; their texts in all languages go with them.
void SaveLayout(const QString& repID, const LayoutNode& layout, int language, const QByteArray& replaced, const LayoutNode& original = {},
    const ElementNames& renamed = {});
