/*
 * Lets the database work out the sums below a list's columns, instead of adding up just the rows
 * fetched so far. RecomputeSums turns each footer item that stands on a stored column into an SQL
 * expression, reads them all in one call and puts the results back as fixed values. It doesn't
 * test for a missing data set or viewer level itself, so callers must ask CanRecomputeSums first,
 * and HasRowKeys before summing selected rows.
 */
#include "forms/footer_sums.h"
#include "forms/viewer.h"

namespace {

TfwViewerLevel* LevelOf(TfwGridView& view)
{
    auto* const viewer = dynamic_cast<TfwViewer*>(FindMDIForm(view.Site()));
    return viewer ? viewer->RootLevel().FindLevel(&view) : nullptr;
}

QString SelectedRows(TfwGridView& view)
{
    const TfwViewerLevel& level = *LevelOf(view);
    QStringList keys;
    for (const Variant& key : level.SelectedKeys()) keys.append(level.KeyLiteral(key));
    return keys.isEmpty() ? QString() : GetDB().QuoteName(level.Info().keyField) + " IN (" + keys.join(',') + ')';
}

// Empty when the database doesn't know the column.
QString ExpressionOf(const TfwGridTableSummaryItem& item)
{
    constexpr const char* kFunctions[] = {nullptr, "Sum(%1)", "Min(%1)", "Max(%1)", "Count(%1)", "Avg(%1)"}; // by SummaryKind
    const Field* const field = item.Column ? item.Column->GetField() : nullptr;
    if (!field || field->Kind() != FieldKind::Data || item.Kind == SummaryKind::None) return {};
    // SQL Server cuts the fraction off an Avg over integers: 1 and 2 would give 1, while
    // Avg(1.0*column) gives 1.5.
    const bool isWhole = item.Kind == SummaryKind::Average && IsIntegerType(field->Type()); // its average needn't be
    return QString::fromLatin1(isWhole ? "Avg(1.0*%1)" : kFunctions[int(item.Kind)]).arg(GetDB().QuoteName(field->Name()));
}

}

bool CanRecomputeSums(const TfwGridView& view)
{
    const IfwDEO* const data = GetDEOIntf(view.DataController.GetDataSet(), true);
    return view.IsTable() && view.DataController.GridMode && data && data->Active();
}

bool HasRowKeys(TfwGridView& view)
{
    const TfwViewerLevel* const level = LevelOf(view);
    return level && level->FieldExists(level->Info().keyField);
}

void RecomputeSums(TfwGridView& view, bool selectedRows)
{
    const CursorGuard cursor(CursorKind::Hourglass);
    TfwGridDBDataController& rows = view.DataController;
    IfwDEO& data = *GetDEOIntf(rows.GetDataSet());
    // Old fixed values go first, because the branch for local filters leaves the summing to the
    // grid.
    rows.ForgetFixedSums();
    const bool narrowedHere = data.HasUserFilter() || data.Filtered() || !rows.Filter().empty();
    const QString selected = selectedRows ? SelectedRows(view) : QString();
    if (narrowedHere && selected.isEmpty()) { // the database doesn't know these filters
        data.FetchMore(true);
        return rows.SummariesChanged();
    }
    std::vector<TfwGridTableSummaryItem*> items;
    QStringList expressions;
    // The numbers count accepted items only, so FootRes0 belongs to items[0]: if the second of
    // three items has no expression, the third becomes FootRes1.
    for (const auto& item : rows.FooterSummaryItems)
        if (const QString expression = ExpressionOf(*item); !expression.isEmpty()) {
            expressions.append(expression + " As FootRes" + QString::number(items.size()));
            items.push_back(item.get());
            item->FixedValue = Variant(); // in case of an error
        }
    if (items.empty()) return;
    // Runs on an exception too, so that the emptied sums are shown then.
    const auto shown = qScopeGuard([&] { rows.SummariesChanged(); });
    const std::vector<Variant> sums = data.ReadTotals(expressions.join(','), selected);
    for (size_t i = 0; i < items.size(); ++i) items[i]->FixedValue = sums.at(i);
}
