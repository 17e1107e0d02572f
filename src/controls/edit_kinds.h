// Every editor kind and other control of the program, found by class name. The one list is in edit_kinds.cpp.
#pragma once
#include "controls/edit_properties.h"
#include <span>

struct EditKind {
    const char* propertiesClass;
    const char* freeClass;
    const char* boundClass; // nullptr where a kind has none; so below
    const char* itemClass;
    std::unique_ptr<EditProperties> (*createProperties)();
    CustomEdit* (*createFree)(QWidget* parent);
    CustomEdit* (*createBound)(QWidget* parent);
    EditRepositoryItem* (*createItem)(QObject* owner);
};
std::span<const EditKind> EditKinds();
const EditKind* FindEditKind(const QString& propertiesClass); // nullptr when unknown

// By class name, letter case ignored; nullptr when unknown.
std::unique_ptr<EditProperties> CreateEditProperties(const QString& propertiesClass);
EditRepositoryItem* CreateRepositoryItem(const QString& itemClass, QObject* owner);
QWidget* CreateControl(const QString& controlClass, QWidget* parent); // editors of both flavours, buttons, pages, groups ...
