// Small dialogs that ask for one value. Each answers false when the user cancelled or gave none; then nothing is changed.
#pragma once
#include "base/variant.h"
#include <QStringList>
#include <functional>

enum InputFlags : unsigned {
    kHideOK = 1 << 0, // texts
    kRequired = 1 << 1, // texts and dates
    kConfirmsWithEnter = 1 << 2, // texts
    kSecret = 1 << 3, // texts: a password
    kWithTime = 1 << 4 // dates
};

bool InputListIndexDlg(const QString& caption, const QString& prompt, const QStringList& items, int& index);
bool InputListTextDlg(const QString& caption, const QString& prompt, const QStringList& items, QString& text); // also another text
// A row of the query: its key comes back, and on demand its text. A key that is given stands there at first.
bool InputSelectDlg(const QString& caption, const QString& prompt, const QString& sql, const QString& keyField, const QString& shownField,
    Variant& key, QString* text = nullptr);
// Null for an emptied date. `validate` may refuse the value, and tells the user why.
bool InputDateDlg(const QString& caption, const QString& prompt, Variant& value, const std::function<bool(const Variant&)>& validate = {},
    unsigned flags = 0);
bool InputTextDlg(const QString& caption, const QString& prompt, QString& text, unsigned flags = 0, const QString& mask = {});
// Null for an emptied number. With `most` only numbers from 0 to that are taken.
bool InputNumberDlg(const QString& caption, const QString& prompt, int decimals, Variant& value, const Variant& most = {});
bool InputFloatDlg(const QString& caption, const QString& prompt, int decimals, double& value, const Variant& most = {});
bool InputIntDlg(const QString& caption, const QString& prompt, int& value);

// Whether so many records are to be deleted, and those that hang below them.
bool ConfirmDelete(int count, int below = 0);
