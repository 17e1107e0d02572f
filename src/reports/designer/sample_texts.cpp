#include "reports/designer/sample_texts.h"
#include "base/error.h"
#include <cmath>

void SampleTexts::Collect(const LayoutNode& node, std::vector<Wanted>& missing) const
{
    if (node.values.contains("Text") && !samples_.contains(WantedBy(node))) missing.push_back(WantedBy(node));
    for (const LayoutNode& child : node.children) Collect(child, missing);
}

void SampleTexts::Prepare(const LayoutNode& layout)
{
    std::vector<Wanted> missing;
    Collect(layout, missing);
    try {
        if (!missing.empty()) Fill(missing);
    } catch (const Error&) { // one of them can't be printed: each is tried when it is asked for
    }
}

const SampleTexts::Sample& SampleTexts::Of(const LayoutNode& element)
{
    const Wanted wanted = WantedBy(element);
    if (const auto known = samples_.find(wanted); known != samples_.end()) return known->second;
    try {
        Fill({wanted});
    } catch (const Error& error) {
        samples_[wanted] = {wanted.first, {}, error.Text().section(": ", 1).remove("Error: ")}; // without the name that it had there
    }
    return samples_[wanted];
}

// They are printed below each other on an endless page, which keeps each in one piece.
void SampleTexts::Fill(const std::vector<Wanted>& wanted)
{
    constexpr int kStep = 1000;
    LayoutNode band{"Ukazky", "Title", {{"Height", "1"}}, {}};
    for (size_t i = 0; i < wanted.size(); ++i)
        band.children.push_back({"Ukazka", "Text",
            {{"At", QStringLiteral("0 %1 %2 %2").arg(i * kStep).arg(kStep)}, {"Text", wanted[i].first}, {"Format", wanted[i].second}}, {}});
    const ReportPages pages = Compose({"Ukazky", "FwReport", {}, {band}}, sets_, true, program_);
    for (const Wanted& one : wanted) samples_[one] = {}; // empty ones leave nothing on the page
    for (const PageItem& item : pages.pages.at(0).items)
        samples_[wanted.at(size_t(std::lround((item.at.top() - kPageMargin) / kStep)))] = {item.text, item.value};
}
