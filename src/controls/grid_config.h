// Lets the user arrange and tune the views of a grid in a dialog. Every edit shows at once; what is kept for the next run is
// the caller's business.
#pragma once
#include "controls/grid.h"

// Which settings the dialog offers. A page without any is not shown.
enum GridConfigBandOption { gcobVisible, gcobBandIndex, gcobCaption, gcobFixedKind };
// The values serve as bit numbers in a GridConfigSet, so order matters: UpTo(gcocCellMerging)
// takes in whatever stands at or before that name. A name added behind the last one is offered by
// default only once GridConfigOptions mentions it.
enum GridConfigColumnOption {
    gcocCaption,
    gcocVisible,
    gcocWidth,
    gcocMinWidth,
    gcocBandIndex,
    gcocLineCount,
    gcocRowIndex,
    gcocColIndex,
    gcocGrouping,
    gcocSort,
    gcocAlignment,
    gcocAlignmentVert,
    gcocPreview,
    gcocSummary,
    gcocCellMerging
};
enum GridConfigSeriesOption { gcosCaption, gcosSort, gcosValCapFormat, gcosVisible };
enum GridConfigDataOption {
    gcodGridMode,
    gcodFilterCaseInsensitive,
    gcodSmartRefresh,
    gcodAnsiSort,
    gcodSortCaseInsensitive,
    gcodSummaryNullIgnore,
    gcodSummarySelectedRecordsOnly
};
enum GridConfigOtherOption {
    gcooGroupBox,
    gcooFooter,
    gcooGroupFooter,
    gcooNewItem,
    gcooPreview,
    gcooCardWidth,
    gcooHeader,
    gcooBandHeader,
    gcooCellAutoHeight,
    gcooCellTextMaxLineCount,
    gcooCellEndEllipse,
    gcooColumnAutoWidth,
    gcooMultiSelect,
    gcooIndicator
};
enum GridConfigBehaviorOption {
    gcovAlwaysShowEditor,
    gcovBestFitMaxRecordCount,
    gcovCellHints,
    gcovExpandMasterRowOnDblClick,
    gcovFocusCellOnCycle,
    gcovFocusCellOnTab,
    gcovFocusFirstCellOnNewRecord,
    gcovGotoNextCellOnEnter,
    gcovImmediateEditor,
    gcovIncSearch,
    gcovNavigatorHints,
    gcovPullFocusing
};
enum GridConfigNavigatorOption {
    gconVisible,
    gconNavigatorOffset,
    gconConfirmDelete,
    gconCancelVisible,
    gconDeleteVisible,
    gconEditVisible,
    gconFilterVisible,
    gconFirstVisible,
    gconGotoBookmarkVisible,
    gconInsertVisible,
    gconLastVisible,
    gconNextVisible,
    gconNextPageVisible,
    gconPostVisible,
    gconPriorVisible,
    gconPriorPageVisible,
    gconRefreshVisible,
    gconSaveBookmarkVisible
};
enum GridConfigChartOption {
    gcotCategory,
    gcotDiagramAxisCategory,
    gcotDiagramAxisValues,
    gcotDiagramLegend,
    gcotDiagramValues,
    gcotLegend,
    gcotTittle
};

// Holds one bit per enumerator. The enumerators must count up from 0 and stay below the number of
// bits in an unsigned; a separate type for each enum keeps their sets from being mixed up.
template <typename E> class GridConfigSet {
public:
    constexpr GridConfigSet() = default;
    constexpr GridConfigSet(std::initializer_list<E> options)
    {
        // An option listed twice sets the same bit again, so duplicates change nothing.
        for (E option : options) bits_ |= 1u << option;
    }
    static constexpr GridConfigSet UpTo(E last) // all from the first one on
    {
        GridConfigSet set;
        // For gcobFixedKind, which is 3, 2u << 3 is 16 and less 1 gives 15, the bits 0 to 3.
        // Shifting 2 instead of 1 is what takes the last option in.
        set.bits_ = (2u << last) - 1;
        return set;
    }
    constexpr GridConfigSet Without(std::initializer_list<E> options) const
    {
        GridConfigSet set = *this;
        // Bits are cleared, not flipped, so an option that was not in the set stays out.
        set.bits_ &= ~GridConfigSet(options).bits_;
        return set;
    }
    // Takes a plain int because the settings tables keep options of different enums in one field.
    // The number must not be negative: a mark such as -1 has to be sorted out before the call.
    constexpr bool Has(int option) const { return bits_ >> option & 1; }
    constexpr bool IsEmpty() const { return bits_ == 0; }

private:
    unsigned bits_ = 0;
};
using TfwGridConfigBandOptions = GridConfigSet<GridConfigBandOption>;
using TfwGridConfigColumnOptions = GridConfigSet<GridConfigColumnOption>;
using TfwGridConfigSeriesOptions = GridConfigSet<GridConfigSeriesOption>;
using TfwGridConfigDataOptions = GridConfigSet<GridConfigDataOption>;
using TfwGridConfigOtherOptions = GridConfigSet<GridConfigOtherOption>;
using TfwGridConfigBehaviorOptions = GridConfigSet<GridConfigBehaviorOption>;
using TfwGridConfigNavigatorOptions = GridConfigSet<GridConfigNavigatorOption>;
using TfwGridConfigChartOptions = GridConfigSet<GridConfigChartOption>;

struct GridConfigOptions {
    TfwGridConfigBandOptions BandOptions = TfwGridConfigBandOptions::UpTo(gcobFixedKind);
    // UpTo gives 15 bits, 32767; without bits 3 and 7 it is 32631. Minimum width and column place
    // are thus offered only on request.
    TfwGridConfigColumnOptions ColumnOptions = TfwGridConfigColumnOptions::UpTo(gcocCellMerging).Without({gcocMinWidth, gcocColIndex});
    TfwGridConfigSeriesOptions SeriesOptions = TfwGridConfigSeriesOptions::UpTo(gcosVisible);
    // Empty until the caller fills it, as is NavigatorOptions.
    TfwGridConfigDataOptions DataOptions;
    TfwGridConfigOtherOptions OtherOptions = TfwGridConfigOtherOptions::UpTo(gcooIndicator);
    TfwGridConfigBehaviorOptions BehaviorOptions{gcovCellHints};
    TfwGridConfigNavigatorOptions NavigatorOptions;
    TfwGridConfigChartOptions ChartOptions = TfwGridConfigChartOptions::UpTo(gcotTittle);
};

// The options are inherited, so a caller sets them right on this object, and it can be handed to
// the form as its GridConfigOptions.
class TfwGridConfig : public QObject, public GridConfigOptions {
public:
    using QObject::QObject;
    QString Caption = "Grid Config";
    // Turns null when the grid is destroyed first, as a QPointer does.
    QPointer<TfwGrid> Grid;
    QPointer<TfwGridView> View; // shown first; empty: the grid's focused one
    int HelpContext = 0;
    bool Execute(); // true when it was left by its button; changes stay either way
};
