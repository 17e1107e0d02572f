// The options of grid views and columns, as stored layouts and the configuration dialog name them.
#pragma once
#include "controls/edit_properties.h"
#include "controls/grid_controller.h"

// Declares the settings of a grid view and of its columns as groups of properties. Each property
// gets its owner, the name under which it is stored and, where one is given, a preset. Each enum
// has a table of names ended by nullptr and tied to it through kEnumNames. A name is found by the
// enum's number, so a table must keep the order of its enum, and a new value needs its name at the
// same place. The strings are what stored layouts hold; changing one cuts the tie to layouts
// already stored.
constexpr const char* kSortOrderNames[] = {"soNone", "soAscending", "soDescending", nullptr};
template <> inline constexpr const char* const* kEnumNames<SortOrder> = kSortOrderNames;
constexpr const char* kSummaryKindNames[] = {"skNone", "skSum", "skMin", "skMax", "skCount", "skAverage", nullptr};
template <> inline constexpr const char* const* kEnumNames<SummaryKind> = kSummaryKindNames;
constexpr const char* kGroupFootersNames[] = {"gfInvisible", "gfVisibleWhenExpanded", "gfAlwaysVisible", nullptr};
template <> inline constexpr const char* const* kEnumNames<GroupFooters> = kGroupFootersNames;

// On a column, Default hands the question to the view's own setting. If the view says Default as
// well, no button is painted.
enum class ShowEditButtons { Default, Never, ForFocusedRecord, Always };
constexpr const char* kShowEditButtonsNames[] = {"isebDefault", "isebNever", "isebForFocusedRecord", "isebAlways", nullptr};
template <> inline constexpr const char* const* kEnumNames<ShowEditButtons> = kShowEditButtonsNames;
// The painter splits this into lines across and lines down; Both sets the two.
enum class GridLines { Both, None, Horizontal, Vertical };
constexpr const char* kGridLinesNames[] = {"glBoth", "glNone", "glHorizontal", "glVertical", nullptr};
template <> inline constexpr const char* const* kEnumNames<GridLines> = kGridLinesNames;
// Office leaves group rows in the background colour with a line two pixels high below; Standard
// fills them. A colour in the view's group style goes before either.
enum class GroupRowStyle { Standard, Office };
constexpr const char* kGroupRowStyleNames[] = {"grsStandard", "grsOffice11", nullptr};
template <> inline constexpr const char* const* kEnumNames<GroupRowStyle> = kGroupRowStyleNames;
enum class LayoutDirection { Horizontal, Vertical }; // cards fill a row, or a column, before the next
constexpr const char* kLayoutDirectionNames[] = {"ldHorizontal", "ldVertical", nullptr};
template <> inline constexpr const char* const* kEnumNames<LayoutDirection> = kLayoutDirectionNames;
// None takes the button away even where cards can be opened and closed.
enum class CardButton { None, Left, Right };
constexpr const char* kCardButtonNames[] = {"cebaNone", "cebaLeft", "cebaRight", nullptr};
template <> inline constexpr const char* const* kEnumNames<CardButton> = kCardButtonNames;
// The layout asks only top bands for this; the bands below them follow. New values belong at the
// end, or stored numbers change their meaning.
enum class FixedKind { None, Left, Right }; // stored as numbers
constexpr const char* kFixedKindNames[] = {"fkNone", "fkLeft", "fkRight", nullptr};
template <> inline constexpr const char* const* kEnumNames<FixedKind> = kFixedKindNames;
// Right comes before Center here, so 1 is right and 2 is centred. Sums in footers are aligned by
// this type too.
enum class HeaderAlign { Left, Right, Center };
constexpr const char* kHeaderAlignNames[] = {"taLeftJustify", "taRightJustify", "taCenter", nullptr};
template <> inline constexpr const char* const* kEnumNames<HeaderAlign> = kHeaderAlignNames;

struct GridOptionsBehavior : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<bool> AlwaysShowEditor{this, "AlwaysShowEditor"};
    Property<int> BestFitMaxRecordCount{this, "BestFitMaxRecordCount"}; // 0: all
    Property<bool> CellHints{this, "CellHints", true};
    Property<bool> ExpandMasterRowOnDblClick{this, "ExpandMasterRowOnDblClick", true};
    Property<bool> FocusCellOnCycle{this, "FocusCellOnCycle", true}; // behind a row's last cell comes the next row's first
    Property<bool> FocusCellOnTab{this, "FocusCellOnTab"};
    Property<bool> FocusFirstCellOnNewRecord{this, "FocusFirstCellOnNewRecord"};
    Property<bool> GoToNextCellOnEnter{this, "GoToNextCellOnEnter"};
    Property<bool> ImmediateEditor{this, "ImmediateEditor", true}; // a click into a cell opens its editor
    Property<bool> IncSearch{this, "IncSearch"};
    // Only the tooltips depend on this; the buttons have their accessible names either way.
    Property<bool> NavigatorHints{this, "NavigatorHints"};
    Property<bool> PullFocusing{this, "PullFocusing"}; // the focus follows a pressed mouse
};

struct GridOptionsCustomize : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<bool> BandHiding{this, "BandHiding"};
    Property<bool> BandMoving{this, "BandMoving", true};
    Property<bool> BandSizing{this, "BandSizing", true};
    // While this is off, cards show all their rows, whatever the view remembers about closed ones.
    Property<bool> CardExpanding{this, "CardExpanding"}; // a closed card shows its first row
    Property<bool> CardSizing{this, "CardSizing", true};
    Property<bool> ColumnFiltering{this, "ColumnFiltering", true};
    Property<bool> ColumnGrouping{this, "ColumnGrouping", true};
    Property<bool> ColumnHiding{this, "ColumnHiding"};
    Property<bool> ColumnHorzSizing{this, "ColumnHorzSizing", true};
    Property<bool> ColumnMoving{this, "ColumnMoving", true};
    Property<bool> ColumnSorting{this, "ColumnSorting", true};
    Property<bool> GroupBySorting{this, "GroupBySorting"}; // a click into a header also groups
    Property<bool> GroupRowSizing{this, "GroupRowSizing"};
    Property<bool> RowFiltering{this, "RowFiltering", true};
    Property<bool> RowMoving{this, "RowMoving"};
};

struct GridOptionsData : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<bool> Appending{this, "Appending"};
    Property<bool> CancelOnExit{this, "CancelOnExit", true}; // an untouched new record goes when the grid loses the focus
    Property<bool> Deleting{this, "Deleting", true};
    Property<bool> DeletingConfirmation{this, "DeletingConfirmation", true};
    // Off also disables the navigator's buttons for inserting, deleting and editing, whatever the
    // options for these say.
    Property<bool> Editing{this, "Editing", true};
    Property<bool> Inserting{this, "Inserting", true};
};

struct GridOptionsSelection : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<bool> CellMultiSelect{this, "CellMultiSelect"}; // blocks of cells instead of whole rows
    Property<bool> CellSelect{this, "CellSelect", true}; // one cell of the focused row has the focus
    Property<bool> HideFocusRect{this, "HideFocusRect", true};
    Property<bool> HideSelection{this, "HideSelection"}; // while the grid has no focus
    Property<bool> InvertSelect{this, "InvertSelect", true};
    Property<bool> MultiSelect{this, "MultiSelect"};
};

struct GridOptionsView : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<bool> BandHeaders{this, "BandHeaders", true};
    Property<CardButton> CardExpandButtonAlignment{this, "CardExpandButtonAlignment", CardButton::Right};
    // The layout takes at least 80.
    Property<int> CardWidth{this, "CardWidth", 220};
    // Only text values make a record or a card row higher; numbers and dates stay on one line.
    Property<bool> CellAutoHeight{this, "CellAutoHeight"};
    // Concerns text only: other values that are cut get their ellipsis in any case.
    Property<bool> CellEndEllipsis{this, "CellEndEllipsis", true};
    Property<int> CellTextMaxLineCount{this, "CellTextMaxLineCount"}; // 0: any
    // Columns are stretched or squeezed together to fill the width, in proportion to their own
    // widths.
    Property<bool> ColumnAutoWidth{this, "ColumnAutoWidth"};
    Property<bool> EmptyRows{this, "EmptyRows", true}; // cards show rows without a value
    Property<bool> Footer{this, "Footer"};
    // The leading :: is needed, because inside the struct the member of the same name hides the
    // enum. The same goes for the other members named like their type.
    Property<::GridLines> GridLines{this, "GridLines"};
    Property<bool> GroupByBox{this, "GroupByBox"};
    Property<::GroupFooters> GroupFooters{this, "GroupFooters"};
    // A value below the height of a normal row has no effect beyond that height.
    Property<int> GroupRowHeight{this, "GroupRowHeight"}; // 0: by the font
    Property<::GroupRowStyle> GroupRowStyle{this, "GroupRowStyle"};
    Property<bool> Header{this, "Header", true};
    Property<bool> Indicator{this, "Indicator"};
    Property<bool> Navigator{this, "Navigator"};
    // A negative value counts as 0.
    Property<int> NavigatorOffset{this, "NavigatorOffset", 50}; // room between its buttons and the scroll bar
    Property<bool> NewItemRow{this, "NewItemRow"};
    // Counts for columns whose own option is Default; with their preset of Never they do not ask
    // the view.
    Property<::ShowEditButtons> ShowEditButtons{this, "ShowEditButtons", ::ShowEditButtons::Never};
};

// Which buttons a view's navigator has, by their places.
enum class NavigatorButton {
    First,
    PriorPage,
    Prior,
    Next,
    NextPage,
    Last,
    Insert,
    Delete,
    Edit,
    Post,
    Cancel,
    Refresh,
    SaveBookmark,
    GotoBookmark,
    Filter
};
// Must equal the number of values above: the navigator's buttons, looks and enabled states are
// arrays of this size.
constexpr int kNavigatorButtonCount = 15;
struct GridNavigatorButtons : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<bool> ConfirmDelete{this, "ConfirmDelete", true};
    // In the order of NavigatorButton, which is the index. The bookmark and filter buttons at the
    // end are not preset to true like the others.
    Property<bool> Visible[kNavigatorButtonCount]{{this, "First.Visible", true}, {this, "PriorPage.Visible", true},
        {this, "Prior.Visible", true}, {this, "Next.Visible", true}, {this, "NextPage.Visible", true}, {this, "Last.Visible", true},
        {this, "Insert.Visible", true}, {this, "Delete.Visible", true}, {this, "Edit.Visible", true}, {this, "Post.Visible", true},
        {this, "Cancel.Visible", true}, {this, "Refresh.Visible", true}, {this, "SaveBookmark.Visible"}, {this, "GotoBookmark.Visible"},
        {this, "Filter.Visible"}};
    // The number is used as it is, without a check of its range.
    Property<bool>& Button(NavigatorButton button) { return Visible[int(button)]; }
    const Property<bool>& Button(NavigatorButton button) const { return Visible[int(button)]; }
};

struct GridItemOptions : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    // A value equal to the one in the record directly above is not painted again, so both look
    // like one cell.
    Property<bool> CellMerging{this, "CellMerging"};
    Property<bool> Editing{this, "Editing", true};
    Property<bool> Filtering{this, "Filtering"};
    Property<bool> FilteringMRUItemsList{this, "FilteringMRUItemsList"};
    Property<bool> Focusing{this, "Focusing", true};
    Property<bool> Grouping{this, "Grouping", true};
    Property<bool> HorzSizing{this, "HorzSizing", true};
    Property<bool> IncSearch{this, "IncSearch", true};
    Property<bool> Moving{this, "Moving", true};
    // Off leaves the column out of layouts made for paper; the other columns close up.
    Property<bool> Printing{this, "Printing", true};
    Property<::ShowEditButtons> ShowEditButtons{this, "ShowEditButtons", ::ShowEditButtons::Never};
    Property<bool> SortByDisplayText{this, "SortByDisplayText"};
    Property<bool> Sorting{this, "Sorting", true};
};
