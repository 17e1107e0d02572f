#pragma once
#include "exports/document_facts.h"

namespace kit {
// What the office's schema refuses in the document; empty: nothing.
inline QString SchemaProblem(const QByteArray& document)
{
    const auto faults = CheckDocument(document);
    if (!faults) return "unknown document: " + QString::fromUtf8(document.first(std::min(document.size(), qsizetype(200))));
    QString problem;
    for (const DocumentFault& fault : *faults) problem += fault.place + ": " + fault.Tell(fault.place.section('/', -1)) + '\n';
    return problem;
}
}
