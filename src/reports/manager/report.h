// What a run has made: its rows, and the layout that prints them.
#pragma once
#include "reports/engine/compose.h"
#include <functional>
#include <memory>

struct Report {
    QString code; // may be another one than was run: of the layout of that time, or "xNoData"
    QString title, documentName;
    bool avoidsEditing = false; // it may not leave in a form that others can change
    LayoutNode layout;
    std::vector<ReportSet> sets;
    ProgramValues program; // for scripts of the layout
    std::function<void()> afterOutput; // whoever has printed, sent or exported it calls this
    std::vector<std::pair<QString, QString>> queries; // what its stored sets were asked with, by their names
    std::vector<std::shared_ptr<void>> owned; // what the sets read from

    ReportPages Pages(bool endless = false, const PageBegins& pageBegins = {}) const; // endless pages are what tables want
    const ReportSet* FindSet(const QString& name) const; // also "dst" + name; nullptr: none
};
