// Posted to a list in which a key wasn't found: another user may have added that row since the list was read.
#pragma once
#include "data/data_set.h"
#include <QCoreApplication>
#include <QEvent>

struct MissedRow : QEvent {
    static Type Kind()
    {
        static const int kind = registerEventType();
        return Type(kind);
    }
    static void Tell(
        DataSet& list, const QString& keyField, const Variant& key, const DataSet* asker = nullptr, std::function<void()> found = {})
    {
        if (!key.IsEmpty() && !keyField.contains(';'))
            QCoreApplication::postEvent(&list, new MissedRow(keyField, key, asker, std::move(found)), Qt::LowEventPriority);
    }

    const QString keyField;
    const Variant key;
    const void* const asker; // a data set that looks it up, which shall hear ...
    const std::function<void()> found; // ... once such rows came

private:
    MissedRow(const QString& keyField, const Variant& key, const void* asker, std::function<void()> found)
        : QEvent(Kind())
        , keyField(keyField)
        , key(key)
        , asker(asker)
        , found(std::move(found))
    {
    }
};
