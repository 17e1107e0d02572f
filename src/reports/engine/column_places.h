// How wide the columns of a list are that is laid out at the run: nothing is cut, and the longest texts are broken into lines.
#pragma once
#include "reports/engine/report_set.h"

// How the columns of a list are made to fit: the page's width, letters, captions of narrow figures turned upwards.
struct ListShape {
    double width;
    int size;
    bool isTurned = false;
    double Line() const { return size * 42; }
};

inline constexpr double kColumnGap = 250; // room between columns
inline const QString kTotal = QStringLiteral("Celkem");
inline const QString kWholeNumbers = QStringLiteral("#,##0.##;-#,##0.##;#"); // nothing for 0; decimals if there are some

struct ColumnPlace {
    const TRepColumnsRec* column;
    double width = 0;
    bool isNumber = false, isTurned = false;
    QString pattern = {};
    bool IsToSign() const { return column->Marks & ToSign; }
};

double TotalWidth(const std::vector<ColumnPlace>& places);
void WidenForCaptions(std::vector<ColumnPlace>& places, int size, double room); // so that they stand in one line where there is room
bool HasLikeColumns(const ReportSet& a, const ReportSet& b);

class ColumnPlacer {
public:
    ColumnPlacer(const std::vector<ReportSet>& sets, bool isForAllData) // see MakeLayout
        : sets_(sets)
        , isForAllData_(isForAllData)
    {
    }
    // All values are looked at, which costs little, since letters have fixed widths. Like sets line up. Columns without any value are left
    // out.
    std::vector<ColumnPlace> Place(const ReportSet& set, const ListShape& shape, double room, bool isBold = false) const;
    bool Fits(const ReportSet& set, const ListShape& shape) const;

private:
    std::vector<const Variant*> ValuesOf(const ReportSet& set, const QString& column) const;

    const std::vector<ReportSet>& sets_;
    const bool isForAllData_;
};
