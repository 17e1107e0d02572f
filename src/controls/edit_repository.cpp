/*
 * Picks the editor settings for a field or a bare value type and hands out one shared item per
 * class name. Both public functions map their argument to a name and then ask the same cache,
 * which creates the item on first demand. Callers that arrive at one name get the same object, so
 * a changed setting reaches them all.
 */
#include "controls/edit_repository.h"
#include "controls/edit_kinds.h"
#include <QCoreApplication>
#include <QHash>

namespace {
const char* ItemOfField(const Field& field)
{
    // The order decides: a lookup field wins over its data type, and the currency flag over the
    // number types below, so a Float field with Currency set gets the currency item.
    if (field.Kind() == FieldKind::Lookup) return "TfwEditRepositoryLookupComboBoxItem";
    if (field.Currency && IsNumberType(field.Type())) return "TfwEditRepositoryCurrencyItem";
    switch (field.Type()) {
    case FieldType::Currency: return "TfwEditRepositoryCurrencyItem";
    case FieldType::Boolean: return "TfwEditRepositoryCheckBoxItem";
    case FieldType::Date:
    case FieldType::DateTime:
    case FieldType::TimeStamp: return "TfwEditRepositoryDateItem";
    case FieldType::Time: return "TfwEditRepositoryTimeItem";
    case FieldType::Memo: return "TfwEditRepositoryMemoItem";
    case FieldType::Graphic: return "TfwEditRepositoryImageItem";
    case FieldType::Bytes:
    case FieldType::VarBytes:
    case FieldType::Blob:
    case FieldType::FormattedMemo:
    case FieldType::OleGraphic:
    case FieldType::OleObject:
    case FieldType::TypedBinary: return "TfwEditRepositoryBlobItem";
    case FieldType::SmallInt:
    case FieldType::Integer:
    case FieldType::Word:
    case FieldType::Float: return "TfwEditRepositoryNumberItem";
    default: return "TfwEditRepositoryMaskItem";
    }
}

const char* ItemOfType(Variant::Type type)
{
    switch (type) {
    case Variant::Type::Boolean: return "TfwEditRepositoryCheckBoxItem";
    case Variant::Type::DateTime: return "TfwEditRepositoryDateItem";
    default: return "TfwEditRepositoryMaskItem";
    }
}

EditRepositoryItem& SharedItem(const char* itemClass)
{
    static QHash<QString, QPointer<EditRepositoryItem>> items; // owned by the application, so gone before Qt is
    // This is a reference into the hash: a new name enters as null, and the assignment below fills
    // that same entry for later calls.
    QPointer<EditRepositoryItem>& item = items[itemClass];
    if (!item) item = CreateRepositoryItem(itemClass, QCoreApplication::instance());
    return *item;
}
}

EditRepositoryItem& DefaultRepositoryItem(const Field& field) { return SharedItem(ItemOfField(field)); }
EditRepositoryItem& DefaultRepositoryItem(Variant::Type type) { return SharedItem(ItemOfType(type)); }
