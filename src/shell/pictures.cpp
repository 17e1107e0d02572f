// Our own pictures. Each is drawn on a sheet of 16 by 16 units with a thin grey pen; $b $g $r $y $w are blue, green, red, amber and
// white. The words in front are the actions that it belongs to, or a name by which a window asks for it.
#include "shell/image_list.h"
#include <QHash>
#include <QIconEngine>
#include <QPainter>
#include <QSvgRenderer>

namespace {

struct Picture {
    // The index of the icon in a TfwImageList, not the position of the row: rows stand in any
    // order and the numbers have gaps, such as 18, 28 and 49. Since screens store them, a number
    // in use must keep its picture. If two rows had the same one, the later would win, because the
    // constructor of the list would write that slot twice.
    int number; // stored screens know some pictures by number
    // Separated by exactly one blank, since PictureOf splits there and keeps empty parts: two
    // blanks would enter an empty name. Upper and lower case make no difference.
    const char* names;
    // The inside of an SVG document without its outer element, which SvgOf adds. Attributes stand
    // in single quotes, so that the literal needs no escapes. A shape that sets no fill or stroke
    // inherits them from the group in SvgOf: no fill, and the grey pen. Nothing checks a drawing
    // when the list is built, so a mistake shows only when the picture is painted.
    const char* drawing;
};

// The base shapes are macros because the compiler joins only literals: FUNNEL CROSS becomes one
// constant text, which two pointers could not give. Later shapes are painted over earlier ones, so
// a row names the base first and the mark after it. The spout ends at x 9.4, which leaves the
// lower right corner to the marks.
#define FUNNEL "<path fill='$w' d='M2 2.5h12l-4.6 5.3v5.7l-2.8-1.7v-4z'/>"
// The frame ends at y 11, and not at 13.5 as in TABLE, so that an arrow can reach out below it:
// the one of actSaveLayout runs from 7 to 14.2. The blue bar has round ends of radius 1, so from
// 2.2 to 13.8 it covers 1.2 to 14.8 and stays within the outer edge of the frame.
#define WINDOW "<rect x='1.5' y='2' width='13' height='9' rx='1' fill='$w'/><path stroke='$b' stroke-width='2' d='M2.2 3.4h11.6'/>"
// Only the frame and its head; rows add the lines they need. The bar at y 4 is 2 thick and covers
// 3 to 5, which is why the upright line of actGridPage begins at 5.
#define TABLE "<rect x='1.5' y='2.5' width='13' height='11' rx='1' fill='$w'/><path stroke='$b' stroke-width='2' d='M2.2 4h11.6'/>"
// The head covers 3.8 to 5.8, so marks belong below it. Where a drawing is broken over two
// literals, the blank at the end of the first is part of the path: without it "M5 " and "1.5v2"
// would join to M51.5v2, and the left ring would land far outside the sheet.
#define MONTH                                                                                                                              \
    "<rect x='1.5' y='3' width='13' height='11' rx='1' fill='$w'/><path stroke='$b' stroke-width='2' d='M2.2 4.8h11.6'/><path d='M5 "      \
    "1.5v2M11 1.5v2'/>"
// The page runs from 3.5 to 12.5 across and from 1.5 to 14.5 down. The first path cuts the upper
// right corner by going 3 right and 3 down from x 9.5, and the second draws the fold between the
// same two points, so both have to change together.
#define SHEET "<path fill='$w' d='M3.5 1.5h6l3 3v10h-9z'/><path d='M9.5 1.5v3h3'/>"
// The figure stands to the left: its shoulders end at x 10.7, and the strip beside it takes the
// mark. actOsoby, for one, puts three lines there, from 12 to 14.5. A figure in the middle would
// collide with them.
#define PERSON "<circle cx='6' cy='4.8' r='2.6' fill='$w'/><path fill='$w' d='M1.3 13.8c0-3.4 2-5 4.7-5s4.7 1.6 4.7 5z'/>"
// The body is an open path: the fill closes it by itself, but the pen draws no line across the
// top. The blue lid has to come second, as it covers that opening.
#define DATA                                                                                                                               \
    "<path fill='$w' d='M2.5 3.8v8.4c0 1.1 2 2 4.5 2s4.5-.9 4.5-2V3.8'/><ellipse cx='7' cy='3.8' rx='4.5' ry='2' fill='$b' stroke='$b'/>"
// The handle starts about 5.1 units from the centre, just outside the glass of radius 4.6. A mark
// inside the glass has to be centred on 6.8: zoomPage draws its plus from 4.5 over 4.6 units,
// which is 2.3 to each side.
#define MAGNIFIER "<circle cx='6.8' cy='6.8' r='4.6' fill='$w'/><path stroke-width='2.2' d='M10.4 10.4l3.6 3.6'/>"
#define NOTE "<rect x='1.5' y='2.5' width='13' height='7.5' rx='1' fill='$w'/><circle cx='8' cy='6.2' r='1.8' fill='$g' stroke='$g'/>"
// Lies in the lower right corner, between 10.2 and 14.2, and has no ground of its own. It has to
// stand after the base shape, whose white fill could otherwise cover it. The same goes for PLUS.
#define CROSS "<path stroke='$r' stroke-width='1.7' d='M10.2 10.2l4 4M14.2 10.2l-4 4'/>"
#define PLUS "<path stroke='$g' stroke-width='1.8' d='M12 9.2v5.2M9.4 11.8h5.2'/>"
// The argument must be a literal, because it is joined with the text around it: LED("$g") puts $g
// into both fill and stroke, and a variable would not compile. The mark is not yet a colour; SvgOf
// replaces it later. The white spot comes second, or the lamp would hide it.
#define LED(colour)                                                                                                                        \
    "<circle cx='8' cy='8' r='5' fill='" colour "' stroke='" colour "'/><circle cx='6.4' cy='6.2' r='1' fill='$w' stroke='$w'/>"
// Takes the path data alone, which may hold several strokes, each begun by its own M. The colour
// comes from the group in SvgOf, so a row that wants another one writes its path out in full.
#define LINES(d) "<path stroke-width='1.4' d='" d "'/>"
// Differs from LINES by the pen alone, 1.9 against 1.4. This makes actRichEditBold heavier than
// actRichEditItalic beside it.
#define LETTER(d) "<path stroke-width='1.9' d='" d "'/>"

// Lines first, boxes over them: the upper line starts at y 5 inside a box that reaches 5.2, and
// the lower ends stop at 11 under boxes that begin at 10.8. This overlap of 0.2 hides the ends,
// which would show on the fill if the order were turned round.
#define ORGANISATION                                                                                                                       \
    "<path d='M8 5v3M3.5 11V8h9v3'/><rect x='5.2' y='1.8' width='5.6' height='3.4' fill='$b' stroke='$b'/><rect x='1.5' y='10.8' "         \
    "width='4.6' height='3.2' fill='$w'/><rect x='9.9' y='10.8' width='4.6' height='3.2' fill='$w'/>"
// The ribbon is drawn before the seal, which covers its upper ends. In "1.2-.9 1.2.9" SVG starts a
// new number at a minus and at a second point, so these are the steps 1.2, -0.9 and 1.2, 0.9: up
// and down again, which makes the notch of the ribbon.
#define DIPLOMA                                                                                                                            \
    "<rect x='1.5' y='2' width='13' height='9.5' rx='1' fill='$w'/><path d='M4 4.8h8M4 7.3h5'/><path stroke='$y' d='M10.8 "                \
    "11.5v3l1.2-.9 1.2.9v-3'/><circle cx='12' cy='10' r='2' fill='$y' stroke='$y'/>"
// Made for the lower left corner of DIPLOMA: its handle ends at x 7.8, before the ribbon that
// begins at 10.8. MAGNIFIER cannot serve here, since its coordinates are fixed and span the sheet.
#define MAGNIFIER_SMALL "<circle cx='4.2' cy='11' r='2.4' fill='$w' stroke='$b'/><path stroke='$b' stroke-width='1.7' d='M6 12.8l1.8 1.7'/>"
// The handle comes down to y 4.5, the upper edge of the case, so the two meet without a gap. Marks
// such as PLUS lie partly on the white case and therefore have to follow it.
#define BRIEFCASE                                                                                                                          \
    "<path d='M5.8 4.5V2.8h4.4v1.7'/><rect x='1.8' y='4.5' width='12.4' height='8.6' rx='1' fill='$w'/><path stroke='$b' "                 \
    "stroke-width='1.6' d='M1.8 8.4h12.4'/>"

// A new picture needs a number that no other row has. The order of rows matters when two share a
// name, for PictureOf then gives the later one: actNumReg stands at 74 and 231 and yields 231, so
// 74 is not reached by that name. The highest number is 461, hence a list starts with 462 slots; a
// higher one would shift the numbers that TfwImageList::Add gives out.
constexpr Picture kPictures[] = {
    {0, "actExit actCloseActive",
        "<rect x='2' y='2' width='12' height='12' rx='2' fill='$w'/><path stroke='$r' stroke-width='1.7' d='M5.2 5.2l5.6 5.6M10.8 5.2l-5.6 "
        "5.6'/>"},
    {1, "actNew actAddGroup actAddUser actAddRight", SHEET PLUS},
    {2, "actSave",
        "<path fill='$w' d='M2 2h10l2 2v10H2z'/><path d='M5 2v4h5.5V2'/><rect x='4.5' y='9' width='7' height='5' fill='$b' stroke='$b'/>"},
    {3, "actCancel actEditUndo", "<path stroke='$b' stroke-width='1.7' d='M3 6.2h6.6a3.6 3.6 0 0 1 0 7.2H6M6 3L2.8 6.2 6 9.4'/>"},
    {4, "actDelete actDeleteLayout actDelGroup actDelUser actDelRight",
        "<path stroke='$r' d='M2.5 4.5h11M6 4.3V2.5h4v1.8M4 4.5l.7 9.3h6.6l.7-9.3M6.7 7v4.4M9.3 7v4.4'/>"},
    {5, "actExtFunctions", "<path fill='$y' stroke='$y' d='M9.2 1.5L4 9h3.4l-1 5.5L12 6.6H8.4z'/>"},
    {6, "actGridPage", TABLE "<path d='M1.5 7.8h13M1.5 10.7h13M5.5 5v8.5'/>"},
    {7, "actFormPage actGridFormSwitch actFormControls actFormCallRegister actFormMetadata actForms actFormControlsAll",
        "<rect x='1.5' y='2.5' width='13' height='11' rx='1' fill='$w'/><path d='M3.7 5.7H7M3.7 8.2H7M3.7 10.7H7'/><path stroke='$b' "
        "stroke-width='1.7' d='M8.8 5.7h3.7M8.8 8.2h3.7M8.8 10.7h3.7'/>"},
    {8, "actReturnValue", "<path stroke='$g' stroke-width='2.2' d='M2.5 8.5l3.8 4L13.5 4'/>"},
    {9, "actSaveLayout actPropertyStore", WINDOW "<path stroke='$g' stroke-width='1.7' d='M8 7v7M5.4 11.6L8 14.2l2.6-2.6'/>"},
    {10, "actSaveLayoutTo actSavePropertyStore",
        WINDOW "<path stroke='$g' stroke-width='1.7' d='M5 7v7M2.4 11.6L5 14.2l2.6-2.6'/><path stroke='$b' stroke-width='1.7' d='M10 "
               "13.8h.1M12.5 13.8h.1'/>"},
    {11, "actLoadLayout actLoadPropertyStore", WINDOW "<path stroke='$b' stroke-width='1.7' d='M8 14.5v-7M5.4 10L8 7.4l2.6 2.6'/>"},
    {12, "actBuild",
        "<path fill='$w' d='M8 1.6l5.6 3.1v6.6L8 14.4l-5.6-3.1V4.7z'/><path stroke='$b' d='M2.4 4.7L8 7.9l5.6-3.2M8 7.9v6.5'/>"},
    {13, "actRefresh",
        "<path stroke='$g' stroke-width='1.7' d='M13 6A5.4 5.4 0 0 0 3 6.2M3 10a5.4 5.4 0 0 0 10-.2M13.4 2.6V6H10M2.6 13.4V10H6'/>"},
    {14, "filter", FUNNEL},
    {15, "actEdit actEditGroup actEditUser actEditRight",
        "<path fill='$w' d='M2.5 13.5l.8-3.4 7.9-7.9 2.6 2.6-7.9 7.9z'/><path stroke='$b' stroke-width='1.7' d='M9.4 4l2.6 2.6'/>"},
    {16, "actEditSelectAll",
        "<rect x='2' y='2' width='12' height='12' stroke-dasharray='2 1.4'/><rect x='4.6' y='4.6' width='6.8' height='6.8' fill='$b' "
        "stroke='$b'/>"},
    {17, "actEditLangText actItemRepository actSwitchToRepository",
        "<path stroke='$b' stroke-width='1.7' d='M1.8 12.5L5.3 3.3l3.5 9.2M3 9.6h4.6'/><path d='M10 6.5h4.5M12.2 5v1.5c0 2.6-1 4.6-2.5 "
        "5.8M10.8 9c.8 1.6 2 2.7 3.5 3.3'/>"},
    {19, "actExpand", "<rect x='2' y='2' width='12' height='12' rx='1' fill='$w'/><path stroke='$b' stroke-width='1.7' d='M8 5v6M5 8h6'/>"},
    {20, "actColapse", "<rect x='2' y='2' width='12' height='12' rx='1' fill='$w'/><path stroke='$b' stroke-width='1.7' d='M5 8h6'/>"},
    {21, "actFormFilter actRepFilter",
        FUNNEL "<path stroke='$b' stroke-width='1.7' d='M11 10.5h.1M13.5 10.5h.1M11 13.5h.1M13.5 13.5h.1'/>"},
    {22, "actFormFilterRefresh", FUNNEL "<path stroke='$g' stroke-width='1.6' d='M14.6 10.4a2.6 2.6 0 1 0 .2 2.4M14.8 8.8v2h-2'/>"},
    {23, "actGridPreview",
        SHEET "<circle cx='9.8' cy='9.8' r='2.6' stroke='$b' fill='$w' stroke-width='1.6'/><path stroke='$b' stroke-width='1.8' d='M11.8 "
              "11.8l2.6 2.6'/>"},
    {24, "actPrint",
        "<path fill='$w' d='M4 6V1.8h8V6M4 12H1.8V6h12.4v6H12'/><rect x='4' y='9.5' width='8' height='4.7' fill='$w' stroke='$b'/>"},
    {25, "actExport2XLS actExport2HTML actExport2XML actExport2TXT",
        TABLE "<path d='M1.5 7.8h6M5.5 5v8.5'/><path stroke='$g' stroke-width='1.8' d='M8 10h6.4M11.8 7.4l2.7 2.6-2.7 2.6'/>"},
    {26, "actChangePass actRight actRightObjectGridView actRightObjectTreeView actGroupRightsChange",
        "<circle cx='5' cy='8' r='3.2' stroke='$y' stroke-width='1.8'/><path stroke='$y' stroke-width='1.8' d='M8.2 8h6M11.4 8v2.8M14.2 "
        "8v2.8'/>"},
    {27, "actConfig actAdministrationMenu",
        "<path d='M2 4h12M2 8h12M2 12h12'/><circle cx='10.5' cy='4' r='1.7' fill='$b' stroke='$b'/><circle cx='5' cy='8' r='1.7' fill='$b' "
        "stroke='$b'/><circle cx='9' cy='12' r='1.7' fill='$b' stroke='$b'/>"},
    {29, "actSystemInfo", WINDOW "<path d='M8 11v2.5M5 14h6'/><path stroke='$b' stroke-width='1.6' d='M8 7.2v2M8 5.8v.1'/>"},
    {30, "actRightsMan",
        PERSON "<rect x='9.4' y='9.6' width='5.2' height='4.6' rx='.6' fill='$y' stroke='$y'/><path stroke='$y' d='M10.4 9.6V8.2a1.6 1.6 0 "
               "0 1 3.2 0v1.4'/>"},
    {31, "actFirst", "<path stroke='$b' stroke-width='1.8' d='M3.2 3v10'/><path fill='$b' stroke='$b' d='M12.5 3.2v9.6L5.8 8z'/>"},
    {32, "actPrior", "<path fill='$b' stroke='$b' d='M11 3.2v9.6L4.3 8z'/>"},
    {33, "actNext", "<path fill='$b' stroke='$b' d='M5 3.2v9.6L11.7 8z'/>"},
    {34, "actLast", "<path stroke='$b' stroke-width='1.8' d='M12.8 3v10'/><path fill='$b' stroke='$b' d='M3.5 3.2v9.6L10.2 8z'/>"},
    {35, "actTranslatePanel actDescribeForm actRepLocalization",
        WINDOW "<path stroke='$b' stroke-width='1.5' d='M4.6 14.2L8 6l3.4 8.2M5.8 11.6h4.4'/>"},
    {36, "actAbout actHelpMenu actHelp",
        "<circle cx='8' cy='8' r='6.3' fill='$w' stroke='$b'/><path stroke='$b' stroke-width='1.8' d='M8 7.3v4M8 4.7v.1'/>"},
    {37, "views",
        "<path fill='$w' d='M1.4 8C4.6 2.6 11.4 2.6 14.6 8 11.4 13.4 4.6 13.4 1.4 8z'/><circle cx='8' cy='8' r='2.3' fill='$b' "
        "stroke='$b'/>"},
    {38, "actSaveDefValues actDefaultValues",
        SHEET "<path fill='$y' stroke='$y' d='M8 6.4l1 2.1 2.3.3-1.7 1.6.4 2.3-2-1.1-2 1.1.4-2.3-1.7-1.6 2.3-.3z'/>"},
    {39, "actEditCopy actCopyDataset actCopyAndReplaceDataset",
        "<rect x='2' y='2' width='8' height='10' rx='1' fill='$w'/><rect x='5.5' y='4.5' width='8.5' height='10' rx='1' fill='$w' "
        "stroke='$b'/><path stroke='$b' d='M7.7 8h4M7.7 11h4'/>"},
    {40, "actEditCut",
        "<path d='M4.8 2l5 8.3M11.2 2l-5 8.3'/><circle cx='4.6' cy='12' r='2' stroke='$b' stroke-width='1.5'/><circle cx='11.4' cy='12' "
        "r='2' stroke='$b' stroke-width='1.5'/>"},
    {41, "actEditPaste actPasteRows",
        "<rect x='2' y='2.8' width='9.5' height='11.4' rx='1' fill='$w'/><path fill='$b' stroke='$b' d='M4.8 1.7h4v2h-4z'/><rect x='7' "
        "y='6.5' width='7' height='8' fill='$w' stroke='$b'/>"},
    {42, "actComplexRights",
        "<path fill='$w' d='M8 1.5l5.5 2v4.2c0 3.4-2.3 5.6-5.5 6.8-3.2-1.2-5.5-3.4-5.5-6.8V3.5z'/><path stroke='$g' stroke-width='1.7' "
        "d='M5.5 8l2 2.1 3.3-4'/>"},
    {43, "tools",
        "<path fill='$w' d='M13.8 4.4l-2.4 2.3-2.1-2.1 2.3-2.4a3.6 3.6 0 0 0-4.7 4.7L2.2 11.5l2.3 2.3 4.6-4.7a3.6 3.6 0 0 0 4.7-4.7z'/>"},
    {44, "actWindowTileHoriz",
        "<rect x='2' y='2' width='12' height='5.4' fill='$w'/><rect x='2' y='8.8' width='12' height='5.4' fill='$w'/><path stroke='$b' "
        "stroke-width='1.8' d='M2.6 3h10.8M2.6 9.8h10.8'/>"},
    {45, "actWindowCascade actWindowMenu",
        "<rect x='2' y='2' width='9' height='8' fill='$w'/><rect x='5' y='5.8' width='9' height='8.2' fill='$w'/><path stroke='$b' "
        "stroke-width='1.8' d='M2.6 3h7.8M5.6 6.8h7.8'/>"},
    {46, "actWindowTileVert",
        "<rect x='2' y='2' width='5.4' height='12' fill='$w'/><rect x='8.8' y='2' width='5.4' height='12' fill='$w'/><path stroke='$b' "
        "stroke-width='1.8' d='M2.6 3h4.2M9.4 3h4.2'/>"},
    {47, "actFormFilterCancel actRepFilterCancel", FUNNEL CROSS},
    {48, "actNewChild", "<path d='M3 2v9.5h4M3 5.5h4'/><rect x='7' y='3.6' width='6.5' height='3.8' fill='$w'/>" PLUS},
    {50, "actConnMan", DATA "<path stroke='$g' stroke-width='1.7' d='M9 8.5h5.5M12.2 6.2l2.3 2.3-2.3 2.3'/>"},
    {51, "actStyleRepository",
        "<path fill='$w' d='M8 1.8a6.2 6.2 0 1 0 0 12.4c1.6 0 1.6-1.3 1-2.1-.7-1 0-2 1.2-2h1.6c1.5 0 2.4-1 2.4-2.3C14.2 4.4 11.4 1.8 8 "
        "1.8z'/><path stroke='$r' stroke-width='2.2' d='M5 6v.1'/><path stroke='$g' stroke-width='2.2' d='M8.3 4.5v.1'/><path stroke='$b' "
        "stroke-width='2.2' d='M11.3 6.2v.1'/><path stroke='$y' stroke-width='2.2' d='M5 9.8v.1'/>"},
    {52, "actReportsMan actReportsMenu", SHEET "<path stroke='$b' stroke-width='1.8' d='M5.8 12V9.5M8 12V7M10.2 12V8.5'/>"},
    {53, "actRichEditBold", LETTER("M4.5 2.8h4a2.6 2.6 0 0 1 0 5.2h-4zM4.5 8h4.7a2.6 2.6 0 0 1 0 5.2H4.5z")},
    {54, "actRichEditItalic", LINES("M6.5 2.8h5M4.5 13.2h5M9.5 2.8L6.5 13.2")},
    {55, "actRichEditUnderline", LINES("M4.5 2.5v5a3.5 3.5 0 0 0 7 0v-5M3.5 13.8h9")},
    {56, "actRichEditStrikeOut",
        LINES("M11.3 4.5C10 2.2 5 2.2 5 5c0 3.2 6.5 2.5 6.5 6 0 3-5.8 3-7 .4") "<path stroke='$r' stroke-width='1.4' d='M2 8h12'/>"},
    {57, "actRichEditBullets", LINES("M6 4h8M6 8h8M6 12h8") "<path stroke='$b' stroke-width='2.4' d='M2.8 4v.1M2.8 8v.1M2.8 12v.1'/>"},
    {58, "actRichEditAlignLeft", LINES("M2 3.5h12M2 6.5h7M2 9.5h12M2 12.5h7")},
    {59, "actRichEditAlignRight", LINES("M2 3.5h12M7 6.5h7M2 9.5h12M7 12.5h7")},
    {60, "actRichEditAlignCenter", LINES("M2 3.5h12M4.5 6.5h7M2 9.5h12M4.5 12.5h7")},
    {61, "actRepFolders", "<path fill='$y' stroke='$y' fill-opacity='.35' d='M1.8 13V3.5h4.5l1.5 1.8h6.4V13z'/>"},
    {62, "actFormFilterCancelAll",
        FUNNEL "<path stroke='$r' stroke-width='1.6' d='M10 9.5l4.5 4.5M14.5 9.5L10 14'/><path stroke='$r' d='M9 15.3h6.5'/>"},
    {63, "actRepSortCancel", LINES("M4.5 2.5v10M2.3 10.3l2.2 2.4 2.2-2.4M8.5 3.5h5.5M8.5 6.5h3.5") CROSS},
    {64, "actSqcMan actMonitorSql", DATA "<path stroke='$g' stroke-width='1.6' d='M11.8 8.8L9.5 11.2l2.3 2.4M13.2 8.8l2.3 2.4-2.3 2.4'/>"},
    {65, "actTreeState",
        "<rect x='3' y='7' width='10' height='7' rx='1' fill='$y' fill-opacity='.35' stroke='$y'/><path stroke='$y' stroke-width='1.5' "
        "d='M5 7V5a3 3 0 0 1 6 0v2M8 9.8v1.8'/>"},
    {68, "actGridOptions",
        TABLE "<path d='M1.5 7.8h6M5.5 5v8.5'/><circle cx='11.5' cy='10.8' r='2' fill='$w' stroke='$b' stroke-width='1.6'/><path "
              "stroke='$b' stroke-width='1.6' d='M11.5 7.2v1M11.5 13.4v1M7.9 10.8h1M14.1 10.8h1'/>"},
    {72, "actRepSort actRepOrderBy",
        LINES("M4.5 2.5v10M2.3 10.3l2.2 2.4 2.2-2.4") "<path stroke='$b' stroke-width='1.6' d='M8.5 3.5H14M8.5 7h4M8.5 10.5h2.5'/>"},
    {74, "actNumReg",
        "<rect x='1.5' y='4' width='13' height='8' rx='1' fill='$w'/><path stroke='$b' stroke-width='1.5' d='M4 7l1.2-.8V10M7.3 6.8c.8-1 "
        "2.3-.3 1.8.9L7.3 10h2M11.3 6.2h1.9l-1 1.4c1.5.2 1.2 2.3-.9 2.2'/>"},
    // Ours alone: screens name them.
    {75, "actModulesMenu actExitMenu",
        "<rect x='2' y='2' width='5' height='5' rx='1' fill='$b' stroke='$b'/><rect x='9' y='2' width='5' height='5' rx='1' "
        "fill='$w'/><rect x='2' y='9' width='5' height='5' rx='1' fill='$w'/><rect x='9' y='9' width='5' height='5' rx='1' fill='$w'/>"},
    {76, "actPersonsMenu actGroup actRightGroupView actUserGroupsChange actObjectGroupsChange user",
        PERSON "<path stroke='$b' stroke-width='1.5' d='M10.5 2.6a2.5 2.5 0 0 1 0 4.5M12 9.2c1.7.8 2.7 2.3 2.7 4.6'/>"},
    {77, "actMonthlyMenu",
        "<rect x='2' y='3' width='12' height='11' rx='1' fill='$w'/><path stroke='$b' stroke-width='2.2' d='M2.8 4.6h10.4'/><path d='M5 "
        "1.6v2.8M11 1.6v2.8'/><path stroke='$b' stroke-width='1.6' d='M5 8.5v.1M8 8.5v.1M11 8.5v.1M5 11.3v.1M8 11.3v.1'/>"},
    {78, "actPayrollMenu",
        "<rect x='3' y='1.5' width='10' height='13' rx='1' fill='$w'/><rect x='5' y='3.5' width='6' height='2.5' fill='$b' "
        "stroke='$b'/><path stroke-width='1.7' d='M5.5 8.6v.1M8 8.6v.1M10.5 8.6v.1M5.5 11.6v.1M8 11.6v.1M10.5 11.6v.1'/>"},
    {79, "actExportsMenu", "<path fill='$w' d='M2.5 8v5.5h11V8'/><path stroke='$g' stroke-width='1.7' d='M8 10.5v-8M5 5.3l3-3 3 3'/>"},
    {80, "actCodeListsMenu actEntity",
        "<path fill='$w' d='M2 2.5h4.5c1 0 1.5.6 1.5 1.5v10c0-.9-.5-1.5-1.5-1.5H2zM14 2.5H9.5C8.5 2.5 8 3.1 8 4v10c0-.9.5-1.5 "
        "1.5-1.5H14z'/><path stroke='$b' d='M3.8 5.5H6M3.8 8H6M10 5.5h2.2M10 8h2.2'/>"},
    {81, "actActions", "<path fill='$w' d='M2 2.5h12v11H2z'/><path fill='$y' stroke='$y' d='M8.8 4L5.5 8.6h2.2L7 12l3.5-4.9H8.3z'/>"},
    {82, "actEditMenu", "<path d='M3 13.5h10'/><path fill='$w' d='M4.5 10.8l.6-2.5 5.5-5.8 2 2-5.6 5.7z'/>"},
    {83, "actCloseAll",
        "<rect x='2' y='2' width='9' height='8' fill='$w'/><rect x='5' y='5.8' width='9' height='8.2' fill='$w'/><path stroke='$r' "
        "stroke-width='1.5' d='M7.6 7.9l3.8 3.9M11.4 7.9l-3.8 3.9'/>"},
    {84, "favourites actStartPanelGroup actStartPanelUser",
        "<path fill='$y' stroke='$y' d='M8 1.8l1.9 4 4.4.5-3.3 3 .9 4.3L8 11.4l-3.9 2.2.9-4.3-3.3-3 4.4-.5z'/>"},
    {85, "actQuickDMS actDMSFilesCheckOut actDMSOpenCheckedOutFile actDMSFilesCheckIn",
        "<path d='M11.5 5.5l-5 5a1.4 1.4 0 0 0 2 2l5-5.2a2.8 2.8 0 0 0-4-4L4 8.8a4.2 4.2 0 0 0 6 5.9'/>"},
    {86, "warning", "<path fill='$y' stroke='$y' d='M8 1.8L15 14H1z'/><path stroke='$w' stroke-width='1.5' d='M8 6v4M8 12v.1'/>"},
    {87, "error",
        "<circle cx='8' cy='8' r='6.6' fill='$r' stroke='$r'/><path stroke='$w' stroke-width='1.6' d='M5.6 5.6l4.8 4.8M10.4 5.6l-4.8 "
        "4.8'/>"},
    {88, "information",
        "<circle cx='8' cy='8' r='6.6' fill='$b' stroke='$b'/><path stroke='$w' stroke-width='1.6' d='M8 7.3v4.2M8 4.7v.1'/>"},
    {89, "question",
        "<circle cx='8' cy='8' r='6.6' fill='$b' stroke='$b'/><path stroke='$w' stroke-width='1.5' d='M6 6.3c.1-2.8 4.1-2.7 4 0 0 1.5-2 "
        "1.5-2 3.2M8 11.8v.1'/>"},
    {90, "korvat",
        "<rect x='.8' y='.8' width='14.4' height='14.4' rx='3' fill='$b' stroke='none'/><path stroke='$w' stroke-width='2' d='M5 "
        "3.8v8.4M11.2 3.8L6.4 8l4.8 4.2'/>"},
    {91, "watermark", "<g stroke='#E4E9EE' stroke-width='2.2'><path d='M4 2.5v11M12.2 2.5L5.9 8l6.3 5.5'/></g>"},
    {92, "actUser actRightUserView actGroupUsersChange", PERSON},
    {93, "actRepImportXls",
        TABLE "<path d='M1.5 7.8h6M5.5 5v8.5'/><path stroke='$b' stroke-width='1.8' d='M14.4 10H8M10.7 7.4L8 10l2.7 2.6'/>"},
    {94, "actVypocetDoplatkuMzdy",
        "<rect x='2' y='1.5' width='9' height='13' rx='1' fill='$w'/><rect x='4' y='3.5' width='5' height='2.2' fill='$b' "
        "stroke='$b'/><path "
        "stroke-width='1.6' d='M4.4 8.4v.1M6.6 8.4v.1M4.4 11.4v.1'/><path fill='$g' stroke='$g' d='M8.6 8.6v5.8l5-2.9z'/>"},
    {95, "actChangeStatus", PERSON "<path stroke='$g' stroke-width='1.5' d='M10.4 4.4h4.4M12.8 2.4l2 2-2 2'/>"},
    {96, "actImportPersonFoto",
        "<rect x='1.5' y='3' width='13' height='10.5' rx='1' fill='$w'/><circle cx='8' cy='6.8' r='1.8' fill='$b' stroke='$b'/><path "
        "fill='$b' "
        "stroke='$b' d='M4.6 13c.2-2.4 1.6-3.3 3.4-3.3s3.2.9 3.4 3.3z'/>"},
    {97, "actVolnaCislaO actVolnaCislaP", "<path stroke='$b' stroke-width='1.6' d='M6.4 2.5L5 13.5M11 2.5L9.6 13.5M3 6h10.6M2.4 10H13'/>"},
    {98, "actCistPrij",
        "<ellipse cx='8' cy='11.4' rx='5.5' ry='2.4' fill='$y' stroke='$y'/><ellipse cx='8' cy='8' rx='5.5' ry='2.4' fill='$w' "
        "stroke='$y'/><ellipse cx='8' cy='4.6' rx='5.5' ry='2.4' fill='$w' stroke='$y'/>"},
    {99, "actOsoby", PERSON LINES("M12 5.5h2.5M12 8h2.5M12 10.5h2.5")},
    {100, "actPracPomery",
        "<rect x='1.5' y='5' width='13' height='8.5' rx='1' fill='$w'/><path d='M5.5 5V3c0-.6.4-1 1-1h3c.6 0 1 .4 1 1v2'/><path "
        "stroke='$b' "
        "stroke-width='1.6' d='M2 8.6h12M8 8v1.6'/>"},
    {101, "actZdravPoj",
        "<path fill='$w' d='M8 1.5l5.5 2v4.2c0 3.2-2.2 5.5-5.5 6.8-3.3-1.3-5.5-3.6-5.5-6.8V3.5z'/><path stroke='$r' stroke-width='1.8' "
        "d='M8 "
        "5v5M5.5 7.5h5'/>"},
    {102, "actDragAndDropState",
        "<rect x='1.5' y='2' width='6' height='4' fill='$w'/><rect x='8.5' y='10' width='6' height='4' fill='$b' stroke='$b'/><path "
        "stroke='$g' stroke-width='1.6' d='M4.5 8v4h2.5M5.6 10.4L7.2 12l-1.6 1.6'/>"},
    {103, "actHromZmena actMassUpdate", TABLE "<path d='M1.5 7.2h13M1.5 10.4h13'/><path stroke='$g' stroke-width='3' d='M8 6.6v5.4'/>"},
    {104, "actZmenaMDKodu", TABLE "<path stroke='$g' stroke-width='1.8' d='M4.2 9.2h7M8.8 6.8l2.4 2.4-2.4 2.4'/>"},
    {105, "actMesData", MONTH "<path stroke='$b' stroke-width='1.4' d='M4 8h3M4 11h3M9 8h3M9 11h3'/>"},
    {106, "actMesSazby", MONTH "<circle cx='8' cy='9.6' r='2.8' fill='$y' stroke='$y'/>"},
    {107, "actKolektivVydelek",
        "<circle cx='4.6' cy='4.4' r='2' fill='$w'/><circle cx='11.4' cy='4.4' r='2' fill='$w'/><path d='M1.4 10.4c.2-2.2 1.4-3 3.2-3s3 "
        ".8 3.2 3M8.2 10.4c.2-2.2 1.4-3 3.2-3s3 .8 3.2 3'/><circle cx='8' cy='12' r='2.4' fill='$y' stroke='$y'/>"},
    {108, "actPodily", "<circle cx='7.6' cy='8.4' r='5.6' fill='$w'/><path fill='$y' stroke='$y' d='M9 7V1.6A5.6 5.6 0 0 1 14.4 7z'/>"},
    {109, "actVpaVyber actPZVpaVyber",
        SHEET "<path stroke='$b' stroke-width='1.5' d='M5.4 7h5.2M5.4 9.4h5.2'/><path stroke='$y' stroke-width='1.8' d='M5.4 12h5.2'/>"},
    {330, "actGribelPrescasy actPrescasyTUMEK",
        "<circle cx='7' cy='7.6' r='5.6' fill='$w'/><path stroke='$b' stroke-width='1.5' d='M7 4.4v3.4l2.3 1.4'/><path stroke='$g' "
        "stroke-width='1.8' d='M12 9.4v5.2M9.4 12h5.2'/>"},
    {331, "actKalindoReportHR1",
        TABLE
        "<path d='M9 7h3.8M9 9.4h3.8M9 11.8h3.8'/><circle cx='5.2' cy='7.8' r='1.3'/><path d='M3.2 12.2c.1-1.7.8-2.3 2-2.3s1.9.6 2 2.3'/>"},
    {332, "actMdkodVERBOS",
        SHEET "<path stroke='$g' stroke-width='1.6' d='M5 7.6h5.6M8.8 5.8l1.8 1.8-1.8 1.8M11 11.4H5.4M7.2 9.6l-1.8 1.8 1.8 1.8'/>"},
    {333, "actPelgarZpravyVP actMdaPoznamkaVP",
        SHEET "<path stroke='$b' stroke-width='1.4' d='M5.4 7h5.2M5.4 9.4h3'/><path fill='$y' stroke='$y' d='M8.4 14.4l.4-2 4.4-4.4 1.6 "
              "1.6-4.4 4.4z'/>"},
    {118, "actUVP",
        SHEET "<path stroke='$b' stroke-width='1.6' d='M5.4 6.5h3M5.4 9h5.2'/><path stroke='$g' stroke-width='1.6' d='M5.4 11.6h5.2'/>"},
    {166, "actSeznamSestav actPZSestavy",
        SHEET "<path stroke='$b' stroke-width='1.6' d='M5.4 6.5h.1M5.4 9h.1M5.4 11.5h.1M7.8 6.5h2.8M7.8 9h2.8M7.8 11.5h2.8'/>"},
    {257, "actPrehledy", TABLE "<path stroke='$b' stroke-width='1.8' d='M4.8 11.6V9M8 11.6V6.8M11.2 11.6V8.4'/>"},
    {165, "actVP2EMail", "<path fill='$w' d='M1.5 4h13v8.5h-13z'/><path stroke='$b' stroke-width='1.5' d='M1.8 4.4L8 9.2l6.2-4.8'/>"},
    {120, "actPracKal", MONTH "<path stroke='$g' stroke-width='1.6' d='M5 9.6l2.2 2.2L11.2 8'/>"},
    {121, "actPracKalPar", MONTH PLUS},
    {122, "actPlanFondy", MONTH "<path stroke='$b' stroke-width='1.8' d='M5 12V9.6M8 12V7.6M11 12V8.6'/>"},
    {123, "actParams",
        "<path stroke-width='1.4' d='M2 4h12M2 8h12M2 12h12'/><circle cx='5' cy='4' r='1.7' fill='$b' stroke='$b'/><circle cx='10.6' "
        "cy='8' "
        "r='1.7' fill='$b' stroke='$b'/><circle cx='6.6' cy='12' r='1.7' fill='$b' stroke='$b'/>"},
    {124, "actMdkod", SHEET "<path stroke='$b' stroke-width='1.6' d='M5.4 8h5.2M5.4 11h5.2'/>"},
    {125, "actMinMzda",
        "<ellipse cx='8' cy='7' rx='5.5' ry='2.6' fill='$w' stroke='$y'/><path stroke='$y' d='M2.5 7v1.6c0 1.4 2.5 2.6 5.5 2.6s5.5-1.2 "
        "5.5-2.6V7'/><path stroke='$b' stroke-width='1.7' d='M3 14h10'/>"},
    {126, "actKontrolaMesDat", MONTH "<path stroke='$r' stroke-width='1.8' d='M8 7.4v3M8 12.2v.1'/>"},
    {127, "actCisel",
        TABLE "<path stroke='$b' stroke-width='1.6' d='M3.8 7h.1M3.8 9.4h.1M3.8 11.8h.1'/><path d='M6 7h6.5M6 9.4h6.5M6 11.8h6.5'/>"},
    {128, "actUzaverkaMesObdobi",
        MONTH
        "<rect x='5' y='9.2' width='6' height='4' rx='.6' fill='$y' stroke='$y'/><path stroke='$y' stroke-width='1.3' d='M6.4 9V8c0-2 "
        "3.2-2 3.2 0v1'/>"},
    {129, "actRokVyrDan", SHEET "<path stroke='$b' stroke-width='1.6' d='M6 12.2l4-5M6.2 7.8v.1M9.8 11.7v.1'/>"},
    {130, "actOrganiz actPZOrganizace",
        "<path fill='$w' d='M2 14V5.5h6V14M8 14V2h6v12z'/><path d='M1 14h14'/><path stroke='$b' stroke-width='1.6' d='M4 8h2M4 11h2M10 "
        "5h2M10 8h2M10 11h2'/>"},
    {131, "actAdresar",
        "<rect x='3.5' y='1.5' width='10' height='13' rx='1' fill='$w'/><path stroke='$b' stroke-width='1.6' d='M2 4.5h3M2 8h3M2 "
        "11.5h3'/><circle cx='9' cy='6.2' r='1.7'/><path d='M6.2 11.6c.2-1.9 1.2-2.7 2.8-2.7s2.6.8 2.8 2.7'/>"},
    {140, "actProfese", PERSON "<circle cx='12' cy='5' r='2.4' fill='$y' stroke='$y'/>"},
    {141, "actSeznamHS",
        "<rect x='5.5' y='1.5' width='5' height='4' fill='$b' stroke='$b'/><path d='M8 5.5v2.5M3.5 10.5V8h9v2.5'/><rect x='1.5' y='10.5' "
        "width='4' height='3.5' fill='$w'/><rect x='10.5' y='10.5' width='4' height='3.5' fill='$w'/>"},
    {142, "actSeznamHSPrava", PERSON "<path stroke='$y' stroke-width='1.6' d='M10.5 9.5h4v4h-4zM11.5 9.3V8a1 1 0 0 1 2 0v1.3'/>"},
    {195, "actPrehled", TABLE "<path d='M2 8.4h12M8 4.6v3.6'/><path stroke='$b' stroke-width='1.5' d='M4 11h8'/>"},
    {143, "actEvidKDCisla", PERSON LINES("M11 5h3.5M11 8h3.5M12.5 11h2")},
    {160, "actPrikazy actPlatebniPrikaz actPZExportHPU",
        NOTE "<path stroke='$g' stroke-width='1.8' d='M8 12.8h6M11.8 10.6l2.4 2.2-2.4 2.2'/>"},
    {161, "actPodnikSpor", NOTE "<path stroke='$y' stroke-width='1.8' d='M9 12.4h5.5M9 14.6h5.5'/>"},
    {178, "actZdrPojPPZ", NOTE "<path stroke='$r' stroke-width='1.8' d='M12 10v5M9.5 12.5h5'/>"},
    {188,
        "actCSSZVPDPP actCSSZPVPoj actZmenySocPoj actRELDP actCSSZNemPri actCSSZNemPri25 actCSSZHZUPN actCSSZOZUSPOJ actCSSZDZDPN "
        "actCSSZOstatniXML actCSSZDalsiXML actJMHZRegZec actJMHZMesZec actZmenyZdrPoj",
        SHEET "<path stroke='$g' stroke-width='1.8' d='M8 12V6.4M5.6 8.6 8 6.2l2.4 2.4'/>"}, // filings to offices
    {189, "actImportDat actImportSyst acImportID4JMHZ",
        DATA "<path stroke='$g' stroke-width='1.8' d='M14.5 11.5h-5M11.7 9.2l-2.4 2.3 2.4 2.3'/>"},
    {187, "actExportZamest actExportISPV actExportISP actExportPodnikZpr actPZExportISPV",
        DATA "<path stroke='$b' stroke-width='1.8' d='M9.5 11.5h5M12.3 9.2l2.4 2.3-2.4 2.3'/>"},
    {193, "actPodnikZprac actPZSeznamZZ", // a factory
        "<path fill='$w' d='M1.5 14V7.5L5.5 5v2.5L9.5 5v2.5L11 6.6V2h2.5v12z'/><path stroke='$b' stroke-width='1.6' d='M4 10.5h1.8M7.6 "
        "10.5h1.8'/>"},
    {169, "actDefiniceVetIFS", DATA "<path stroke='$g' stroke-width='1.8' d='M9.5 11.5h5M12.3 9.2l2.4 2.3-2.4 2.3'/>"},
    {162, "actSrazky", SHEET "<path stroke='$r' stroke-width='1.8' d='M5.4 9.4h5.2'/>"},
    {163, "actUcty4Zalohy", NOTE "<path stroke='$b' stroke-width='1.8' d='M14.4 12.8H8.6M10.8 10.6l-2.4 2.2 2.4 2.2'/>"},
    {179, "actUcto", SHEET "<path stroke='$g' stroke-width='1.6' d='M8 5.6v7M4.8 7h6.4'/>"},
    {167, "actCopyItems", "<rect x='2' y='2' width='8' height='9' fill='$w'/><rect x='6' y='5' width='8' height='9' fill='$w'/>"},
    {168, "actInsertItems", SHEET PLUS},
    {164, "actUsrExporty actDefiniceUsrSql", DATA "<path stroke='$b' stroke-width='1.8' d='M12.6 13.5v-6M10.2 9.6l2.4-2.4L15 9.6'/>"},
    {144, "actVosparPracPom", SHEET "<path stroke='$r' stroke-width='1.8' d='M8 7v5M5.5 9.5h5'/>"},
    {290, "actHelpDesk",
        "<path fill='$w' d='M1.5 2.5h13v8.6H7.6L4.4 14v-2.9H1.5z'/><path stroke='$b' stroke-width='1.6' d='M6.2 5.4c.1-1.9 3.6-1.8 3.6.1 "
        "0 1.3-1.8 1.2-1.8 2.3M8 9.4v.1'/>"},
    {291, "actPohledy",
        "<path fill='$y' fill-opacity='.35' stroke='$y' d='M1.5 12V2.8h4l1.5 1.8h7V12z'/><rect x='6' y='7.4' width='8.5' height='6.6' "
        "fill='$w'/><path stroke='$b' stroke-width='1.6' d='M6.6 8.6h7.3'/>"},
    {292, "actPohledyExportDat",
        TABLE "<path d='M1.5 7.8h6M5.5 5v8.5'/><path stroke='$g' stroke-width='1.8' d='M8 10.8h6.5M12 8.4l2.5 2.4-2.5 2.4'/>"},
    {150, "actDovolena",
        "<circle cx='8' cy='6.4' r='3' fill='$y' stroke='$y'/><path stroke='$y' stroke-width='1.4' d='M8 1v.8M2.6 6.4h.8M12.6 6.4h.8M4.2 "
        "2.6l.6.6M11.8 2.6l-.6.6'/><path stroke='$b' stroke-width='1.6' d='M1.8 12.6c2-1.6 4-1.6 6.2 0s4.2 1.6 6.2 0'/>"},
    {152, "actNemDavkyHrom", PERSON "<path stroke='$r' stroke-width='1.8' d='M12.2 6v5M9.7 8.5h5'/>"},
    {153, "actBenefity",
        "<rect x='2' y='6.5' width='12' height='7.5' fill='$w'/><path stroke='$r' stroke-width='1.8' d='M8 6.5V14M2 9.6h12'/><path "
        "stroke='$r' d='M8 6.3C5.6 6.3 4 5 4.8 3.5S8 3.8 8 6.3c0-2.5 2.4-4.3 3.2-2.8S10.4 6.3 8 6.3z'/>"},
    {156, "folder", "<path fill='$y' fill-opacity='.35' stroke='$y' d='M1.8 13V3.2h4.4l1.6 1.9h6.4V13z'/>"},
    {151, "actStanoveniDovolene",
        "<circle cx='6' cy='5.6' r='2.8' fill='$y' stroke='$y'/><path stroke='$b' stroke-width='1.8' d='M8.6 10.6h5.4M8.6 13.4h5.4'/>"},
    {230, "actTablesFields", DATA "<circle cx='11.5' cy='11' r='3.2' fill='$w' stroke='$g'/><path stroke='$g' d='M11.5 9.4v1.8h1.4'/>"},
    {231, "actNumReg", SHEET "<path stroke='$b' stroke-width='1.4' d='M6.6 6v6M9.6 6v6M5 7.8h6M5 10.4h6'/>"},
    {232, "actDataSetParams actRepSelectParams",
        DATA "<path stroke='$b' stroke-width='1.8' d='M10 9.4c.1-2.6 4-2.5 4 0 0 1.5-2 1.5-2 2.9M12 14.6v.1'/>"},
    {233, "actConnMan", DATA "<path stroke='$b' stroke-width='1.6' d='M9 12.4h5.6M10.8 10.2L8.6 12.4l2.2 2.2'/>"},
    {245, "actDuplicateForm",
        "<path fill='$w' d='M5.5 4.5V1.8h8.7v8.7h-2.7'/><rect x='1.8' y='4.5' width='9.7' height='9.7' fill='$w'/><path stroke='$b' "
        "stroke-width='1.8' d='M1.8 6h9.7'/><path d='M4 9h5.3M4 11.6h5.3'/>"},
    {240, "actActionStruct",
        "<rect x='1.5' y='2' width='13' height='3' fill='$b' stroke='$b'/><path fill='$w' d='M3.5 5h8v9h-8z'/><path d='M5.3 7.3h4.4M5.3 "
        "9.5h4.4M5.3 11.7h4.4'/>"},
    {241, "actContainers",
        WINDOW "<rect x='3.5' y='8' width='9' height='6.5' rx='1' fill='$w'/><path stroke='$g' stroke-width='2' d='M4.2 9.4h7.6'/>"},
    {242, "actStyles",
        "<path fill='$w' d='M8 2c3.6 0 6.3 2.3 6.3 5.3 0 2.2-1.6 3-3.3 3-1.4 0-2 .8-1.6 1.9.4 1-.2 1.8-1.4 1.8-3.6 0-6.3-2.7-6.3-6S4.4 2 8 "
        "2z'/><circle cx='5' cy='7.6' r='1.2' fill='$r' stroke='$r'/><circle cx='7.6' cy='4.9' r='1.2' fill='$g' stroke='$g'/><circle "
        "cx='11' cy='6.4' r='1.2' fill='$b' stroke='$b'/>"},
    {243, "actFormats", TABLE "<path stroke='$b' stroke-width='1.6' d='M4 7.6h.1M6.4 7.6H12M4 10.8h.1M6.4 10.8h3.4'/>"},

    // Of the preview
    {170, "quickPrint",
        "<path fill='$w' d='M4 6V1.8h8V6M4 12H1.8V6h12.4v6H12'/><path fill='$y' stroke='$y' d='M9 7.6l-3.4 4h2l-.8 3.2 3.6-4.2h-2z'/>"},
    {171, "exportFile", SHEET "<path stroke='$g' stroke-width='1.8' d='M6 9.8h6.6M10.2 7.2l2.6 2.6-2.6 2.6'/>"},
    {172, "sendFile",
        "<rect x='1.5' y='3.5' width='13' height='9.5' rx='1' fill='$w'/><path stroke='$b' stroke-width='1.5' d='M2 4.5l6 4.8 6-4.8'/>"},
    {173, "findText", MAGNIFIER},
    {174, "wholePage", SHEET "<path stroke='$b' stroke-width='1.5' d='M8 6.2v6M6.4 7.6L8 6l1.6 1.6M6.4 10.9L8 12.5l1.6-1.6'/>"},
    {175, "pageWidth", SHEET "<path stroke='$b' stroke-width='1.5' d='M4.9 9.3h6.2M6.4 7.7L4.8 9.3l1.6 1.6M9.6 7.7l1.6 1.6-1.6 1.6'/>"},
    {176, "fullSize", SHEET "<path stroke='$b' stroke-width='1.4' d='M5.4 8.2l1-.9v4.5M8.3 8.4v.1M8.3 11v.1M9.8 8.2l1-.9v4.5'/>"},
    {177, "zoomPage", MAGNIFIER "<path stroke='$b' stroke-width='1.4' d='M4.5 6.8h4.6M6.8 4.5v4.6'/>"},

    // Of the designer of reports
    {260, "designText", LETTER("M3.5 3.6h9M8 3.6v9.4")},
    {261, "designRich", LETTER("M2.2 3.6h6.6M5.5 3.6v9.4") "<path stroke='$b' stroke-width='1.5' d='M9.6 7.4h5M9.6 10.2h5M9.6 13h3'/>"},
    {262, "designLine", "<path stroke='$b' stroke-width='1.8' d='M2 8h12'/>"},
    {263, "designBox", "<rect x='2' y='3.5' width='12' height='9' fill='$w' stroke='$b' stroke-width='1.6'/>"},
    {264, "designCheck",
        "<rect x='2.8' y='2.8' width='10.4' height='10.4' fill='$w'/><path stroke='$b' stroke-width='1.8' d='M5.2 8.2l2 2.2 3.8-4.8'/>"},
    {265, "designImage",
        "<rect x='1.5' y='3' width='13' height='10.5' rx='1' fill='$w'/><circle cx='5' cy='6.2' r='1.3' fill='$y' stroke='$y'/><path "
        "fill='$g' stroke='$g' d='M3 12.2l3-3 1.8 1.6L10.5 7.6l3 4.6z'/>"},
    {266, "designCode", "<path stroke-width='1.2' d='M2.5 3v10M5 3v10M11 3v10'/><path stroke-width='2' d='M7.8 3v10M13.4 3v10'/>"},
    {267, "designSum", "<path stroke='$b' stroke-width='1.8' d='M12 4.8V3H4l4.6 5L4 13h8v-1.8'/>"},
    {268, "designLeft",
        "<path stroke='$b' stroke-width='1.6' d='M2.4 2v12'/><rect x='4.5' y='3.6' width='9' height='3' fill='$w'/><rect x='4.5' y='9.4' "
        "width='5' height='3' fill='$w'/>"},
    {269, "designRight",
        "<path stroke='$b' stroke-width='1.6' d='M13.6 2v12'/><rect x='2.5' y='3.6' width='9' height='3' fill='$w'/><rect x='6.5' y='9.4' "
        "width='5' height='3' fill='$w'/>"},
    {270, "designTop",
        "<path stroke='$b' stroke-width='1.6' d='M2 2.4h12'/><rect x='3.6' y='4.5' width='3' height='9' fill='$w'/><rect x='9.4' y='4.5' "
        "width='3' height='5' fill='$w'/>"},
    {271, "designWidth",
        "<rect x='3' y='2.5' width='10' height='3.6' fill='$w'/><path stroke='$b' stroke-width='1.5' d='M3 10.5h10M5 8.7l-2 1.8 2 1.8M11 "
        "8.7l2 1.8-2 1.8'/>"},
    {285, "actArchivaceKD actArchivKda actArchivKdo",
        "<path fill='$y' d='M2 6h12v7.5H2z'/><path fill='$w' d='M1.5 2.5h13V6h-13z'/><path stroke='$b' stroke-width='1.6' d='M6 8.5h4'/>"},
    {286, "actPrumerKontoPd",
        "<circle cx='6.6' cy='7' r='5' fill='$w'/><path d='M6.6 4v3h2.2'/><circle cx='11.4' cy='11.6' r='2.8' fill='$y' stroke='$y'/>"},
    {287, "actSestVyber",
        SHEET
        "<circle cx='8' cy='7.2' r='1.8' stroke='$b'/><path stroke='$b' stroke-width='1.4' d='M5 12.4c.2-2 1.2-2.8 3-2.8s2.8.8 3 2.8'/>"},
    {288, "actVyberSestavKopie",
        "<path fill='$w' d='M2 2h7v9H2z'/><path fill='$w' stroke='$g' d='M6.5 5h7v9h-7z'/><path stroke='$g' d='M8.4 8h3.2M8.4 10.6h3.2'/>"},
    {281, "actFileStoreAll", "<path fill='$y' d='M1.5 3.5H6l1.5 1.8h7v8.2h-13z'/>" LINES("M4 8.2h8M4 10.8h5")},
    {282, "actMFiles",
        "<path fill='$y' d='M1.5 3.5H6l1.5 1.8h7v8.2h-13z'/><path stroke='$b' stroke-width='1.7' d='M6 11.5l4-4M7 7.3h3.2v3.2'/>"},
    {272, "redo", "<path stroke='$b' stroke-width='1.7' d='M13 6.2H6.4a3.6 3.6 0 0 0 0 7.2H10M10 3l3.2 3.2L10 9.4'/>"},

    // Lights of the status bar
    {190, "ledGreen", LED("$g")},
    {191, "ledYellow", LED("$y")},
    {192, "ledRed", LED("$r")},

    // Of the menus over grids
    {180, "copyRows actCopyRows", TABLE "<path d='M1.5 7.2h13M1.5 10.4h13'/><path stroke='$b' stroke-width='2.2' d='M2.4 8.8h11.2'/>"},
    {181, "sortUp",
        LINES("M4.5 13.5v-10M2.3 5.7l2.2-2.4 2.2 2.4") "<path stroke='$b' stroke-width='1.6' d='M8.5 3.5H11M8.5 7h4M8.5 10.5H14'/>"},
    {182, "sortDown",
        LINES("M4.5 2.5v10M2.3 10.3l2.2 2.4 2.2-2.4") "<path stroke='$b' stroke-width='1.6' d='M8.5 3.5H14M8.5 7h4M8.5 10.5H11'/>"},
    {183, "groupBy",
        "<path stroke='$b' stroke-width='1.8' d='M2 3.2h5M2 9.8h5'/><path d='M4.5 5.6H14M4.5 7.6H14M4.5 12.2H14M4.5 14.2H14'/>"},
    {184, "columns", TABLE "<path d='M5.8 5v8.5M10.2 5v8.5'/><path stroke='$g' stroke-width='2.2' d='M8 6.2v6'/>"},
    {185, "filterByCell", FUNNEL "<rect x='9.5' y='9.5' width='5' height='4' fill='$b' stroke='$b'/>"},
    {186, "bestFit", "<path d='M2.2 3v10M13.8 3v10'/><path stroke='$b' stroke-width='1.6' d='M4.4 8h7.2M6.4 6L4.4 8l2 2M9.6 6l2 2-2 2'/>"},
    {400, "actPersonnelMenu actPerOrgStruct actOrgChartNastavFiltr actOrgChartZrusFiltr", ORGANISATION},
    {401, "actOrgChartRotate", ORGANISATION "<path stroke='$g' stroke-width='1.6' d='M12 1.8a3 3 0 0 1 2.6 3M13.4 3.6l1.2 1.6 1.2-1.6'/>"},
    {402, "actOrgChartLidiAno actPerInfo actPersonStatus", PERSON "<path stroke='$g' stroke-width='1.8' d='M10.6 5.6l1.6 1.7 2.6-3.4'/>"},
    {403, "actOrgChartLidiNe", PERSON CROSS},
    {404, "actPerWorkPlace", BRIEFCASE},
    {405, "actCopyWorkPlace", BRIEFCASE PLUS},
    {406, "actPerPracStru",
        "<path d='M3.5 4v9h4M3.5 8.5h4'/><rect x='1.5' y='1.5' width='6' height='3' fill='$b' stroke='$b'/><rect x='7.5' y='7' width='7' "
        "height='3' fill='$w'/><rect x='7.5' y='11.5' width='7' height='3' fill='$w'/>"},
    {407, "actPerEmtChangeNew", PERSON PLUS},
    {408, "actPerEmtChangeUpd", PERSON "<path stroke='$b' stroke-width='1.7' d='M10.5 12h4M12.8 10l2 2-2 2'/>"},
    {409, "actPerEmtChangeEnd actEmtChStorno", PERSON "<path stroke='$r' stroke-width='1.8' d='M10.2 12h4.6'/>"},
    {410, "actEmtChChecked", SHEET "<path stroke='$g' stroke-width='1.7' d='M5.2 9.2l2 2.2 3.6-4.6'/>"},
    {411, "actEmtChCheckedX actEmtChSignX", SHEET CROSS},
    {412, "actEmtChSign", SHEET "<path stroke='$b' stroke-width='1.5' d='M5 12c1.4-3 2-3 2.2-1.2s1 .9 1.6-.2 1-.8 1.8-.1'/>"},
    {413, "actEmtChRealized", PERSON "<path stroke='$g' stroke-width='1.8' d='M10.4 11.6l1.7 1.9 2.9-4'/>"},
    {414, "actPersonnelListsMenu actPerTestPeriod actPerDotations actActivitiesType actValidityType", TABLE LINES("M4 7.5h8M4 10.5h8")},
    {450, "actPerZpusobPlan actZpusHistorie", DIPLOMA},
    {451, "actPerQualif",
        "<path d='M3 2v10.5h3.5M3 5h3.5'/><rect x='6.5' y='3' width='8' height='4' fill='$w'/><rect x='6.5' y='10.5' width='8' height='4' "
        "fill='$y' stroke='$y'/>"},
    {452, "actPerActivities", BRIEFCASE "<path stroke='$g' stroke-width='1.8' d='M9.6 12l1.7 1.9 3.2-4.2'/>"},
    {453, "actPerProfese",
        "<path d='M4.5 4.5V2.8h3.4v1.7'/><rect x='1.5' y='4.5' width='9.4' height='6.6' rx='1' fill='$w'/><rect x='5' y='7.5' width='9.4' "
        "height='6.6' rx='1' fill='$w' stroke='$b'/>"},
    {454, "actPerImportCinn", DIPLOMA "<path stroke='$g' stroke-width='1.8' d='M4.5 8v6M2 11.8l2.5 2.4L7 11.8'/>"},
    {455, "actZpusZapsat", DIPLOMA "<path stroke='$g' stroke-width='1.8' d='M2 12l2 2.2L7.5 9.6'/>"},
    {456, "actZpusObjednat actZpusDuplEvid", DIPLOMA "<path stroke='$g' stroke-width='1.8' d='M4.5 8.8v5.4M1.8 11.5h5.4'/>"},
    {457, "actZpusDuplObj",
        "<rect x='1.5' y='2' width='9' height='8' rx='1' fill='$w'/><rect x='5.5' y='5.5' width='9' height='8' rx='1' fill='$w' "
        "stroke='$b'/><path stroke='$b' d='M7.5 8.2h5M7.5 10.8h5'/>"},
    {458, "actZpusDoArchivu",
        "<rect x='1.8' y='2.5' width='12.4' height='3.6' fill='$w'/><path fill='$w' d='M2.8 6.1h10.4v7.6H2.8z'/><path stroke='$b' "
        "stroke-width='1.7' d='M6 8.8h4'/>"},
    {459, "actZpusOpravaDate3", DIPLOMA MAGNIFIER_SMALL},
    {460, "actZpusConfig",
        "<rect x='1.5' y='2.5' width='13' height='3.2' fill='$r' stroke='$r'/><rect x='1.5' y='6.7' width='13' height='3.2' fill='$y' "
        "stroke='$y'/><rect x='1.5' y='10.9' width='13' height='3.2' fill='$g' stroke='$g'/>"},
    {461, "actChangeQlfRef",
        "<path stroke='$b' stroke-width='1.8' d='M2 5.5h10M9.4 2.8l2.8 2.7-2.8 2.7'/><path stroke='$g' stroke-width='1.8' d='M14 "
        "10.5H4M6.6 7.8l-2.8 2.7 2.8 2.7'/>"},
    {416, "actVERBOSUbytovna",
        "<path stroke='$b' stroke-width='1.6' d='M2 3v10M2 11h12M14 13V8.5'/><rect x='3' y='7' width='11' height='4' fill='$w'/><circle "
        "cx='5' cy='5.4' r='1.3' fill='$w'/>"},
    {415, "actPerConfigRPP", BRIEFCASE "<circle cx='12' cy='12' r='2.4' fill='$y' stroke='$y'/>"},
};

// Makes a complete document that QSvgRenderer can read. It runs for each row when a list is built,
// but only joins and replaces text; parsing waits until SvgPicture paints. Pictures handed to
// TfwImageList::Add do not pass through here.
QByteArray SvgOf(const char* drawing)
{
    // The viewBox ties the 16 units to whatever rectangle is painted: in 32 pixels a unit is 2
    // pixels and the pen of 1.1 becomes 2.2. Shapes inherit what they do not set themselves, so a
    // change of the pen here reaches all over the table. The round ends also make the dots: a path
    // like M8 12v.1 is only 0.1 long, and its ends turn it into a dot as wide as the pen.
    QByteArray text = "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 16 16'><g fill='none' stroke='#4A525C' stroke-width='1.1' "
                      "stroke-linecap='round' stroke-linejoin='round'>";
    text.append(drawing).append("</g></svg>");
    // No mark may be the beginning of a longer one: "$b" would also be replaced inside "$blue". No
    // colour contains a dollar sign, so the order of the replacements makes no difference. Colours
    // written out in a drawing, like that of the watermark, pass unchanged.
    constexpr const char* kColours[][2] = {{"$b", "#2F6FB5"}, {"$g", "#2E8B57"}, {"$r", "#C43D3D"}, {"$y", "#D4912A"}, {"$w", "#FFFFFF"}};
    for (const auto& [mark, colour] : kColours) text.replace(mark, colour);
    return text;
}

// Sharp at every size, and read only when it is first painted.
class SvgPicture : public QIconEngine {
public:
    // Keeps the text and parses nothing, so that a list can make an engine for each row cheaply.
    // The text must already be a full document with real colours.
    explicit SvgPicture(const QByteArray& svg)
        : svg_(svg)
    {
    }
    // QIcon asks for a clone when an icon that shares its engine is about to be changed. The new
    // engine gets the text alone and starts without renderer and cache, so it parses again at its
    // first painting. The caller owns it.
    QIconEngine* clone() const override { return new SvgPicture(svg_); }
    // Draws straight into the rectangle, without the cache. The state is not used, so an icon
    // looks the same on and off. Of the modes only Disabled differs; active and selected icons are
    // drawn like normal ones.
    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override
    {
        // Parsed once, at the first painting in any size, since the renderer does not depend on
        // the size. In the constructor this would parse the whole table whenever a list is made.
        if (!renderer_) renderer_ = std::make_shared<QSvgRenderer>(svg_);
        // The painter belongs to the caller, who may go on drawing with it. Without save and
        // restore the opacity would stay set, and whatever is painted after a disabled icon would
        // be faint as well.
        painter->save();
        // The value replaces the opacity of the painter and is not multiplied with it: one that
        // stood at 0.5 is set to 0.35, not to 0.175.
        if (mode == QIcon::Disabled) painter->setOpacity(0.35);
        // The sheet is stretched to the rectangle without keeping its proportions: in 32 by 16
        // pixels a circle becomes twice as wide as high. An undistorted picture needs a square.
        renderer_->render(painter, QRectF(rect));
        painter->restore();
    }
    // Gives the picture in exactly the size asked for, drawn anew and not scaled from another one.
    // The result stays in drawn_, so an icon painted over and over in one size and mode is drawn
    // once.
    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override
    {
        // Has to come before the look-up, which would leave an entry for a size that cannot be
        // painted.
        if (size.isEmpty()) return {}; // of a window that has no room
        // QIcon::Mode has the values 0 to 3, so each width owns four keys: 16 gives 64 for normal
        // and 65 for disabled, and 17 starts at 68. The state is left out because paint ignores
        // it. operator[] enters an empty pixmap under a new key. The reference holds only while
        // nothing else is entered in drawn_, so paint must not touch the cache.
        QPixmap& picture = drawn_[size.width() * 4 + int(mode)];
        // The height is not part of the key and is checked here. A new entry measures 0 by 0 and
        // never matches, as empty sizes have already left. Asking in turn for 16 by 16 and 16 by
        // 24 gives correct pictures but draws each time, since they replace each other in one
        // entry.
        if (picture.size() == size) return picture;
        picture = QPixmap(size);
        // A new pixmap has undefined contents, and the drawings leave parts of the sheet bare. It
        // has to be filled before a painter is open on it.
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        // Goes through the same routine as direct painting, so that both ways look alike, the
        // dimming of disabled icons included.
        paint(&painter, QRect(QPoint(), size), mode, state);
        return picture;
    }

private:
    // Kept after parsing too, because clone needs it.
    QByteArray svg_;
    // Null until the first call of paint, which alone creates it.
    std::shared_ptr<QSvgRenderer> renderer_;
    // Entries are replaced but not removed, so it grows with the number of different widths. Code
    // that changed svg_ later would have to empty this and drop the renderer.
    QHash<int, QPixmap> drawn_;
};

}

// Each list starts with the whole built-in table, so a number from the table finds its picture in
// any new list. This costs one engine and one text for each row, but no parsing.
TfwImageList::TfwImageList()
{
    for (const Picture& picture : kPictures) {
        // The maximum is needed because the rows are not in the order of their numbers: 118 comes
        // after 333, and a plain resize to 119 would throw away 330 to 333. The 1 makes room for
        // the index itself. Slots that no row fills, like 18, hold a null icon.
        icons_.resize(std::max(icons_.size(), size_t(picture.number) + 1));
        // QIcon takes over the engine and deletes it with the last copy of the icon, so nothing
        // here has to be freed. The slot must exist by now, for operator[] does not enlarge the
        // list.
        icons_[picture.number] = QIcon(new SvgPicture(SvgOf(picture.drawing)));
    }
}

// Appends and so leaves the fixed numbers alone: in a new list the first icon lands in slot 462.
// The same icon added twice takes two slots. The number depends on the order of the calls and
// holds for this list alone.
int TfwImageList::Add(const QIcon& icon)
{
    icons_.push_back(icon);
    return Count() - 1;
}

// Takes the bytes of a picture, either SVG text or an image that QPixmap can read, and returns its
// number, or -1 with the list unchanged. SVG must be a full document with real colours, since only
// SvgOf replaces marks such as $b. Both branches wrap the result in a QIcon and so lead to the
// other Add; this one does not call itself.
int TfwImageList::Add(const QByteArray& picture)
{
    // The first character after any blanks decides between the two kinds. Trimming serves this
    // test alone; the engine gets the bytes as they came. The renderer made here only tells
    // whether the text is valid and is thrown away, so SvgPicture parses again when it first
    // paints. Text that fails gives -1 and is not tried as a pixmap.
    if (picture.trimmed().startsWith('<')) return QSvgRenderer(picture).isValid() ? Add(QIcon(new SvgPicture(picture))) : -1;
    QPixmap pixels;
    // The format is recognised from the bytes, and empty data fails like unreadable data. Such an
    // icon has one size in pixels: QIcon makes it smaller on request but not larger, whereas an
    // SVG picture is drawn for the size asked for.
    return pixels.loadFromData(picture) ? Add(QIcon(pixels)) : -1;
}

// The whole name has to match, in any letter case: actSave and ACTSAVE give 2, while Save alone
// gives -1. Callers have to expect the -1, which is no index.
int PictureOf(const QString& name)
{
    // Filled at the first call, once even if several threads arrive together; later calls cost one
    // look-up. The table is constant, so the hash never has to be built again.
    static const QHash<QString, int> numbers = [] {
        QHash<QString, int> found;
        // Each name of a row gets the same number: actExit and actCloseActive both give 0. insert
        // overwrites an earlier entry, which is why the later of two rows wins. The names are
        // lowered here and at the look-up, and both must stay, or names with capitals would not be
        // found.
        for (const Picture& picture : kPictures)
            for (const QString& each : QString::fromLatin1(picture.names).toLower().split(' ')) found.insert(each, picture.number);
        return found;
    }();
    // The default has to be given, for value() would otherwise return 0 for an unknown name, and 0
    // is the picture of actExit.
    return numbers.value(name.toLower(), -1);
}

// Serves code that knows a picture only by name, such as the message dialog, whose "warning" and
// "error" are rows 86 and 87; a name changed in the table has to be changed there too. The icon
// returned shares its engine with the one in the list, so windows that ask for the same name also
// share the sizes already drawn.
QIcon GetPicture(const QString& name)
{
    // Built at first use and kept until the program ends, apart from the lists that others make: a
    // picture given to the Add of such a list is not found here. Being const, it holds the
    // pictures of the table alone.
    static const TfwImageList pictures;
    return pictures.At(PictureOf(name));
}
