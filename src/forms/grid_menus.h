// The popup menus over grids, tree lists and pivots.
#pragma once
#include "controls/pivot_grid.h"
#include "controls/tree_list.h"
#include <QMenu>

// Makes its entries anew each time, and goes when it is closed.
class TfwCustomDBGridPopupMenu : public QMenu {
public:
    explicit TfwCustomDBGridPopupMenu(QWidget& control);
    void Show(const QPoint& at);

protected:
    virtual void BuildItems() = 0;
    void AddFormItems(TfwGridColumn* column); // context views, and what users and the screen add
    void AddSorting(SortOrder order, const std::function<void(SortOrder)>& sort);
    void AddColumnEditor(bool isOpen, const std::function<void(bool open)>& customize);

private:
    QWidget& control_;
};

// Over the headers and cells of a grid or tree list.
class TfwDBGridHeaderPopupMenu final : public TfwCustomDBGridPopupMenu {
public:
    TfwDBGridHeaderPopupMenu(TfwGridSite& site, const TfwGridSite::Hit& hit, bool byKey);

private:
    void BuildItems() override;
    void AddCopying();
    void AddGrouping();
    void AddAlignment();

    TfwGridSite& site_;
    TfwGridView& view_;
    TfwGridColumn* const column_; // nullptr: none was hit
    const bool onRecord_, byKey_;
};

// Over a field of a pivot.
class TfwDBPivotHeaderPopupMenu final : public TfwCustomDBGridPopupMenu {
public:
    TfwDBPivotHeaderPopupMenu(TfwDBPivotGrid& pivot, TfwPivotField& field);

private:
    void BuildItems() override;
    TfwDBPivotGrid& pivot_;
    TfwPivotField& field_;
};

// What is summed up below a column, or below its groups.
class TfwDBGridFooterPopupMenu final : public TfwCustomDBGridPopupMenu {
public:
    TfwDBGridFooterPopupMenu(TfwGridSite& site, TfwGridColumn& column, bool ofGroups);

private:
    void BuildItems() override;
    TfwGridColumn& column_;
    const bool ofGroups_;
};

void HookGridMenus(); // all controls open these from now on
