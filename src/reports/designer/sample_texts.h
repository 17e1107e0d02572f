// What elements of a layout show while they are being drawn: their values in the first records, as they will be printed.
#pragma once
#include "reports/engine/compose.h"

class SampleTexts {
public:
    SampleTexts(const std::vector<ReportSet>& sets, const ProgramValues& program) // not owned
        : sets_(sets)
        , program_(program)
    {
    }
    struct Sample {
        QString text;
        Variant value = {}; // of a single field
        QString error = {}; // why it can't be printed
    };
    void Prepare(const LayoutNode& layout); // all of its texts: at once they cost less
    const Sample& Of(const LayoutNode& element);

private:
    using Wanted = std::pair<QString, QString>; // text and format
    static Wanted WantedBy(const LayoutNode& element) { return {element.values.value("Text"), element.values.value("Format")}; }
    void Collect(const LayoutNode& node, std::vector<Wanted>& missing) const;
    void Fill(const std::vector<Wanted>& wanted); // throws Error
    const std::vector<ReportSet>& sets_;
    const ProgramValues& program_;
    std::map<Wanted, Sample> samples_;
};
