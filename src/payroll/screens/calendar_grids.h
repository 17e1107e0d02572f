// What the lists of work calendars have in common: a grid with its records, and columns for the days of a month.
#pragma once
#include "core/fw_data_set.h"
#include "data/data_source.h"
#include <set>

class TfwGrid;
class TfwGridView;

struct CalendarList {
    std::unique_ptr<TfwDataSet> stored; // none: the grid shows counted rows
    DataSource source;
    TfwGrid* grid = nullptr;

    ~CalendarList();
    // "PracKal" makes the grid grdPracKal and calls its rows dstPracKal.
    void MakeGrid(QWidget& parent, DataSet& rows, const char* name, const char* kind = "TfwGridDBBandedTableView");
    void MakeGrid(QWidget& parent, const char* name) { MakeGrid(parent, Rows(), name); }
    IfwDEO& Rows() const { return stored->GetDataSet(); }
    TfwGridView& View() const;
};

constexpr char kDaysBand[] = "Dny";

int DayOfField(const QString& field); // 0: it holds none

// "V", "S" or hours. The cells take whole quarters of an hour, and what is in use already.
class CalendarDays {
public:
    void Learn(const std::vector<double>& values);
    void UseEditor(TfwGridView& view, const QString& field, bool isShift); // a shift has hours only
    void AddColumns(CalendarList& months); // and what the days add up to
    void FitColumns();

private:
    std::set<double> known_;
    std::vector<TfwGridView*> views_;
    int width_ = 0;
    QObject editors_;
};
