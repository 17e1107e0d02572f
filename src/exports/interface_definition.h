// What the outside accounting system gets from which payroll value: rows of ifsParams, by their types.
#pragma once
#include <QString>
#include <span>

struct IfsDefinition {
    const char *type, *caption, *subject; // "D", "Účetní doklady", "účetních dokladů"
};
std::span<const IfsDefinition> IfsDefinitions();

// The usual items take the place of those of this type; without a type of all of them.
void CreateIfsDefinition(const QString& type = {});
int CountIfsItems(const QString& type = {});

// A placeholder lets the numbering of batches go on behind `number`, as far as the outside system has got.
enum class BatchNumbering { Fits, Moved, Taken };
BatchNumbering MoveIfsNumbering(int number);
