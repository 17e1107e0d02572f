#include "controls/edit_kinds.h"
#include "controls/blob_edit.h"
#include "controls/button.h"
#include "controls/calc_edit.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/date_edit.h"
#include "controls/label_edit.h"
#include "controls/lists.h"
#include "controls/lookup_edit.h"
#include "controls/mask_edit.h"
#include "controls/memo.h"
#include "controls/number_edit.h"
#include "controls/page_control.h"
#include "controls/rich_edit.h"
#include "controls/search_combo.h"
#include "controls/tree_popup_edit.h"

namespace {
struct None {
    static constexpr const char* kClassName = nullptr;
};

// One row: properties, free control, bound control and repository item of a kind; None where it has no such flavour.
template <typename P, typename Free, typename Bound = None, typename Item = None> constexpr EditKind Kind()
{
    EditKind kind{P::kClassName, Free::kClassName, Bound::kClassName, Item::kClassName,
        []() -> std::unique_ptr<EditProperties> { return std::make_unique<P>(); },
        [](QWidget* parent) -> CustomEdit* { return new Free(parent); }, nullptr, nullptr};
    if constexpr (!std::is_same_v<Bound, None>) kind.createBound = [](QWidget* parent) -> CustomEdit* { return new Bound(parent); };
    if constexpr (!std::is_same_v<Item, None>) kind.createItem = [](QObject* owner) -> EditRepositoryItem* { return new Item(owner); };
    return kind;
}

const EditKind kKinds[] = {
    Kind<TfwMaskEditProperties, TfwMaskEdit, TfwDBMaskEdit, TfwEditRepositoryMaskItem>(),
    Kind<TfwButtonEditProperties, TfwButtonEdit, None, TfwEditRepositoryButtonItem>(),
    Kind<TfwMemoProperties, TfwMemo, TfwDBMemo, TfwEditRepositoryMemoItem>(),
    Kind<TfwNumberEditProperties, TfwNumberEdit, TfwDBNumberEdit, TfwEditRepositoryNumberItem>(),
    Kind<TfwCurrencyEditProperties, TfwCurrencyEdit, None, TfwEditRepositoryCurrencyItem>(),
    Kind<TfwCalcEditProperties, TfwCustomCalcEdit, None, TfwEditRepositoryCalcItem>(),
    Kind<TfwSpinEditProperties, TfwSpinEdit, TfwDBSpinEdit, TfwEditRepositorySpinItem>(),
    Kind<TfwDateEditProperties, TfwDateEdit, TfwDBDateEdit, TfwEditRepositoryDateItem>(),
    Kind<TfwTimeEditProperties, TfwTimeEdit, None, TfwEditRepositoryTimeItem>(),
    Kind<TfwCheckBoxProperties, TfwCheckBox, TfwDBCheckBox, TfwEditRepositoryCheckBoxItem>(),
    Kind<TfwRadioGroupProperties, TfwRadioGroup, TfwDBRadioGroup, TfwEditRepositoryRadioGroupItem>(),
    Kind<TfwComboBoxProperties, TfwComboBox, TfwDBComboBox, TfwEditRepositoryComboBoxItem>(),
    Kind<TfwImageComboBoxProperties, TfwImageComboBox, TfwDBImageComboBox, TfwEditRepositoryImageComboBoxItem>(),
    Kind<TfwCheckComboBoxProperties, TfwCheckComboBox, None, TfwEditRepositoryCheckComboBox>(),
    Kind<TfwColorComboBoxProperties, TfwColorComboBox, None, TfwEditRepositoryColorComboBox>(),
    Kind<TfwLookupComboBoxProperties, TfwLookupComboBox, TfwDBLookupComboBox, TfwEditRepositoryLookupComboBoxItem>(),
    Kind<TfwExtLookupComboBoxProperties, TfwExtLookupComboBox, None, TfwEditRepositoryExtLookupComboBoxItem>(),
    Kind<TfwTreePopupEditProperties, TfwTreePopupEdit>(),
    Kind<TfwSearchComboBoxProperties, TfwSearchComboBox>(),
    Kind<TfwPopupEditProperties, TfwPopupEdit, None, TfwEditRepositoryPopupItem>(),
    Kind<TfwBlobEditProperties, TfwBlobEdit, TfwDBBlobEdit, TfwEditRepositoryBlobItem>(),
    Kind<TfwImageProperties, TfwImage, TfwDBImage, TfwEditRepositoryImageItem>(),
    Kind<TfwRichEditProperties, TfwRichEdit, TfwDBRichEdit, TfwEditRepositoryRichItem>(),
    Kind<TfwLabelProperties, TfwLabel, TfwDBLabel, TfwEditRepositoryLabel>(),
    Kind<TfwProgressBarProperties, TfwProgressBar, None, TfwEditRepositoryProgressBar>(),
};

struct PlainControl {
    const char* className;
    QWidget* (*create)(QWidget* parent);
};
template <typename T> QWidget* Create(QWidget* parent) { return new T(parent); }
const PlainControl kPlainControls[] = {
    {"TfwButton", Create<TfwButton>},
    {"TfwRadioButton", Create<TfwRadioButton>},
    {"TfwPageControl", Create<TfwPageControl>},
    {"TfwTabSheet", Create<TfwTabSheet>},
    {"TfwTabControl", Create<TfwTabControl>},
    {"TfwGroupBox", Create<TfwGroupBox>},
    {"TfwSplitter", Create<TfwSplitter>},
    {"TfwListBox", Create<TfwListBox>},
    {"TfwCheckListBox", Create<TfwCheckListBox>},
    {"TfwAdvStringGrid", Create<TfwAdvStringGrid>},
};

bool Same(const char* name, const QString& wanted) { return name && wanted.compare(QLatin1String(name), Qt::CaseInsensitive) == 0; }
}

std::span<const EditKind> EditKinds() { return kKinds; }

const EditKind* FindEditKind(const QString& propertiesClass)
{
    for (const EditKind& kind : kKinds) {
        if (Same(kind.propertiesClass, propertiesClass)) return &kind;
    }
    return nullptr;
}

std::unique_ptr<EditProperties> CreateEditProperties(const QString& propertiesClass)
{
    const EditKind* kind = FindEditKind(propertiesClass);
    return kind ? kind->createProperties() : nullptr;
}

EditRepositoryItem* CreateRepositoryItem(const QString& itemClass, QObject* owner)
{
    for (const EditKind& kind : kKinds) {
        if (Same(kind.itemClass, itemClass)) return kind.createItem(owner);
    }
    return nullptr;
}

QWidget* CreateControl(const QString& controlClass, QWidget* parent)
{
    for (const EditKind& kind : kKinds) {
        if (Same(kind.freeClass, controlClass)) return kind.createFree(parent);
        if (Same(kind.boundClass, controlClass)) return kind.createBound(parent);
    }
    for (const PlainControl& control : kPlainControls) {
        if (Same(control.className, controlClass)) return control.create(parent);
    }
    return nullptr;
}
