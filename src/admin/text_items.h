// The texts of a window's controls and of a report's elements. Each has texts of its own, or a code of the item repository, whose texts
// many of them share.
#pragma once
#include "controls/grid_view.h"
#include "core/fw_data_set.h"

class IfwCallerForm;

enum class TextItemsOf { Form, Report };

// All items of a view (frvID), editable, with their rules. Besides the columns of _FormControls it has lntShortText and lntShortcut: what
// is shown, to be changed only where the texts are the item's own; ShortText, the same for sorting; frc_iryLook, the code to choose. Those
// of reports also have IsRtl (texts for each language that are longer than a caption: "[TEXT]" stands for them) and IsRTF (they are rich
// text).
class TextItems : public TfwDataSet {
public:
    explicit TextItems(TextItemsOf owner);
    void Load(const QString& view); // empty: none
    bool HasOwnTexts(int record) const; // captions that can be typed
    // Once the columns are there: what may be typed in each row, and codes that are chosen from a list or from the repository itself.
    void SetUp(TfwGridView& view, IfwCallerForm& caller);

private:
    void TakeRepositoryTexts();
    void WriteTexts();
    void WriteCaption(const Variant& item) const;

    TextItemsOf owner_;
    TfwDataSet codes_;
};

// Which item of the repository a code means for this installation; empty: none.
QString FindRepositoryItem(const QString& code);

// From now on these items share the texts of the repository; their own ones are put there when it has none of that name. Asks first, and
// says when the plain format is missing. Each item is switched as a whole; the first error ends it. False: nothing was changed.
bool SwitchToRepository(const QStringList& items); // frcID
