/*
 * Finds the database side of a plain data set by a dynamic cast and answers questions about its
 * filters, the field rules kept with it and its current record. The rule lookups walk short lists,
 * ignore case and take the first match.
 */
#include "core/ds.h"
#include <algorithm>

IfwDS* GetDSIntf(DataSet* dataSet, bool silent)
{
    // A null data set fails the cast too, so it also throws unless silent is set.
    auto* found = dynamic_cast<IfwDS*>(dataSet);
    if (!found && !silent) throw Error(QStringLiteral("Unsupported IfwDS typecast."));
    return found;
}

IfwDEO* GetDEOIntf(DataSet* dataSet, bool silent)
{
    auto* found = dynamic_cast<IfwDEO*>(dataSet);
    if (!found && !silent) throw Error(QStringLiteral("Unsupported IfwDEO typecast."));
    return found;
}

bool IsDataSetFiltered(DataSet& dataSet)
{
    // Silent, so a data set without a database side counts as not filtered instead of throwing.
    IfwDEO* data = GetDEOIntf(&dataSet, true);
    return data && (data->GetSQLIntf().HasFilterItems() || !data->GetSQLIntf().GetCondition().trimmed().isEmpty());
}

bool IfwDEO::IsMarkedField(const QString& name) const
{
    return std::any_of(MandatoryFields.begin(), MandatoryFields.end(),
        [&](const TfwMandatoryValue& mandatory) { return mandatory.field.compare(name, Qt::CaseInsensitive) == 0; });
}

// An empty answer means either no rule or a rule with an empty value.
QString IfwDEO::GetDefaultValue(const QString& name) const
{
    for (const TfwDefValue& value : DefaultValues)
        if (value.field.compare(name, Qt::CaseInsensitive) == 0) return value.value;
    return {};
}

QString IfwDEO::FindFieldExpression(const QString& name) const
{
    for (const TfwFieldExpression& expression : FieldExpressions)
        if (expression.field.compare(name, Qt::CaseInsensitive) == 0) return expression.expression;
    return {};
}

// The QPointer turns null when the data set is destroyed, so a late caller sees no data, as with a
// closed one.
bool TfwDSAbstractData::IsDataEmpty() const { return !dataSet_ || !dataSet_->Active() || dataSet_->IsEmpty(); }

Variant TfwDSAbstractData::GetFieldValue(const QString& name) const { return dataSet_ ? dataSet_->Value(name) : Variant(); }
