// What a folder adds to a package that a folder below it registers. Nothing there can name it: the program hands it over.
#pragma once
#include <vector>

struct PackageAction { // a menu entry that calls the package
    const char* name;
    void (*run)();
};

struct PackagePart {
    void (*registerForms)(); // when the main window is there
    std::vector<PackageAction> actions;
};
