// The texts of a window's controls and of a report's elements. Each has texts of its own, or a code of the item repository, whose texts
// many of them share.
#pragma once
#include "core/fw_data_set.h"

enum class TextItemsOf { Form, Report };

// All items of a view (frvID), editable, with their rules. Besides the columns of _FormControls it has ShortText (what is shown),
// lntShortText and lntShortcut (its own texts), iryShortText and iryShortcut, frc_iryLook (the code to choose); those of reports also have
// IsRtl (texts for each language that are longer than a caption) and IsRTF (they are rich text).
class TextItems {
public:
    explicit TextItems(TextItemsOf owner);
    TfwDataSet& Data() { return data_; }
    void Load(const QString& view); // empty: none

private:
    TextItemsOf owner_;
    QString view_;
    TfwDataSet codes_, data_;
};

// Which item of the repository a code means for this installation; empty: none.
QString FindRepositoryItem(const QString& code);

// From now on these items share the texts of the repository; their own ones are put there when it has none of that name. Asks first, and
// says when the plain format is missing. Each item is switched as a whole; the first error ends it. False: nothing was changed.
bool SwitchToRepository(const QStringList& items); // frcID
