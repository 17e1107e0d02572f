// One condition that a user sets on a column of a grid: the SQL text for the server, and a description for people.
#pragma once
#include "core/db.h"
#include "core/ds.h"
#include <QRegularExpression>

class TfwPopupFilterItem {
public:
    // `column` is the SQL expression of the field. Throws Error, with a text for the user, when the field's type or the typed date
    // can't be filtered by.
    TfwPopupFilterItem(FilterKind kind, const Field& field, const QString& caption, const Variant& value, const QString& column,
        const IfwSQLFormatter& formatter);

    const QString& GetFieldName() const { return field_; }
    FilterKind GetKind() const { return kind_; }
    const QString& GetCondition() const { return condition_; } // in parentheses
    const QString& GetDescription() const { return description_; }
    bool IsClientSide() const { return kind_ == FilterKind::MatchLoaded || kind_ == FilterKind::NotMatchLoaded; }
    bool Accepts(const DataSet& record) const; // for the kinds that are tested on loaded rows

private:
    FilterKind kind_;
    QString field_;
    QRegularExpression pattern_; // matches the texts that were asked for; none for null
    bool wantsNull_ = false;
    QString condition_;
    QString description_;
};
