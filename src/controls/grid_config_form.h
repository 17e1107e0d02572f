// The dialog behind TfwGridConfig.
#pragma once
#include "controls/chart_view.h"
#include "controls/grid_config.h"
#include "controls/settings_list.h"
#include <QDialog>

class TfwButton;
class TfwTabControl;

// A removed one keeps its number, empty and hidden: the screen and stored layouts know the others by theirs.
std::vector<int> ShownBands(const TfwGridBands& bands);

class TfrmGridConfigForm : public QDialog {
public:
    TfrmGridConfigForm(TfwGrid* grid, TfwGridView* view, const GridConfigOptions& options, QWidget* parent);
    TfwGrid& Pages() { return pages_; } // a level for each page

private:
    friend struct GridConfigSetting;
    enum Page { Bands, Columns, Series, Data, Chart, Other, Behavior, Navigator, PageCount };
    void MakePages();
    TfwGridColumn& AddItem(TfwGridView& page, const char* caption, const char* editor, const QStringList& choices = {});
    void FillViewTabs();
    void TabChosen(int index);
    void SetCurrentView(TfwGridView* view);
    void RefreshPages();
    void Edited(Page page, TfwGridColumn& item);

    void LoadBandsPage();
    void EditBand(int column, const Variant& value);
    void AddBand();
    void DeleteBand();
    int FocusedBand() const; // -1: none
    void UpdateBandButtons();
    void LoadColumnsPage();
    void LoadSeriesPage();
    void EditSeries(int column, const Variant& value);
    void LoadSettingsPage(Page page);
    bool HasOption(Page page, int option) const;
    TfwGridChartView* ChartView() const { return dynamic_cast<TfwGridChartView*>(view_); }

    const GridConfigOptions options_;
    QPointer<TfwGrid> grid_;
    TfwGridView* view_ = nullptr;
    std::vector<std::pair<QString, TfwGridView*>> views_; // beside the tabs
    TfwTabControl* tabs_;
    std::unique_ptr<SettingsList> settings_[PageCount]; // of the pages that are such lists
    TfwGrid pages_;
    TfwGridView* page_[PageCount] = {};
    std::vector<TfwGridColumn*> shown_; // on the page of columns, by record
    TfwButton *addBand_, *deleteBand_;
    bool ready_ = false; // false while pages are being loaded: nothing was edited then
};
