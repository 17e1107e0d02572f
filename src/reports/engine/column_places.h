// How wide the columns of a list are that is laid out at the run: nothing is cut, and the longest texts are broken into lines.
#pragma once
#include "reports/engine/report_set.h"
#include <map>

// How the columns of a list are made to fit: the page's width, letters, captions of narrow figures turned upwards.
struct ListShape {
    double width;
    int size;
    bool isTurned = false;
    double longText = 6000; // texts take more lines rather than a wider column than this
    double Line() const { return size * 42; }
};

constexpr double kColumnGap = 250; // room between columns
const QString kTotal = QStringLiteral("Celkem");
const QString kWholeNumbers = QStringLiteral("#,##0.##;-#,##0.##;#"); // nothing for 0; decimals if there are some

struct ColumnPlace {
    const TRepColumnsRec* column;
    double width = 0;
    bool isNumber = false, isTurned = false;
    QString pattern = {};
    double caption = 0; // its width on one line
    bool IsToSign() const { return column->Marks & ToSign; }
};

double TotalWidth(const std::vector<ColumnPlace>& places);
void WidenForCaptions(std::vector<ColumnPlace>& places, double room); // so that they stand in one line where there is room
bool HasLikeColumns(const ReportSet& a, const ReportSet& b);

class ColumnPlacer {
public:
    ColumnPlacer(const std::vector<ReportSet>& sets, bool isForAllData) // see MakeLayout
        : sets_(sets)
        , isForAllData_(isForAllData)
    {
    }
    // Like sets line up, whatever their rows are called. Columns without any value are left out.
    std::vector<ColumnPlace> Place(const ReportSet& set, const ListShape& shape, double room, bool isBold = false) const;
    bool Fits(const ReportSet& set, const ListShape& shape, bool isBold = false) const;

private:
    struct Content { // of a column: what decides about its width and its decimals
        std::vector<Variant> values; // each text, the highest and the lowest number, one with a fraction
        double sum = 0; // without signs
        QStringList captions;
    };
    const Content& ContentOf(const ReportSet& set, size_t column) const;

    const std::vector<ReportSet>& sets_;
    const bool isForAllData_;
    mutable std::map<std::pair<const ReportSet*, size_t>, Content> contents_; // all rows are read once, not for each shape
};
