#include "forms/lookups.h"
#include "core/db.h"
#include "core/ds.h"
#include <QScopeGuard>

namespace {

constexpr const char* kValidityColumns[] = {"kdoArchiv", "Plati", "cisPouzit", "czemPouzit", "kzamPouzit", "mdkodPlati"};
constexpr const char* kValidityDates[][2] = {{"eitFrom", "eitTo"}, {"e2eFrom", "e2eTo"}, {"hsDatumOd", "hsDatumDo"}};

IfwDS* ListQuery(const CustomEdit& editor) { return GetDSIntf(GetLookupList(editor), true); }

}

DataSet* GetLookupList(const CustomEdit& editor)
{
    const auto* settings = dynamic_cast<const LookupProperties*>(&editor.ActiveProperties());
    if (settings && settings->ListSource()) return settings->ListSource()->GetDataSet();
    const Field* field = editor.CurrentField();
    return field ? field->LookupDataSet.data() : nullptr;
}

QString GetLookupValidityFilter(const CustomEdit& editor)
{
    const DataSet* list = GetLookupList(editor);
    for (const char* column : kValidityColumns)
        if (list && list->FindField(column))
            return column + (column == kValidityColumns[0] ? QStringLiteral(" = 0") : QStringLiteral(" = 1"));
    return {};
}

void SetLookupSQL(CustomEdit& editor, const QString& sql, const QString& condition, const QString& orderBy)
{
    IfwDS* list = ListQuery(editor);
    if (!list) return;
    QString text = GetSQLWithoutOrderBy(sql).trimmed();
    QStringList conditions;
    for (const QString& one : {GetLookupValidityFilter(editor), condition})
        if (!one.isEmpty()) conditions.append('(' + one + ')');
    if (!conditions.isEmpty()) text = "SELECT * FROM (" + text + ") InterParse WHERE " + conditions.join(" AND ");

    QString order = orderBy.isEmpty() ? GetDB().ParseSelect(sql).GetOrderBy().trimmed() : orderBy;
    const Field* field = editor.CurrentField();
    if (order.isEmpty() && field && field->Kind() == FieldKind::Lookup) order = "ORDER BY " + field->ResultField;
    text = (text + ' ' + order).trimmed();

    EditProperties& properties = editor.ActiveProperties();
    properties.BeginUpdate();
    const auto unlock = qScopeGuard([&] { properties.EndUpdate(); });
    const QString before = list->GetBaseSQL();
    if (text.compare(sql, Qt::CaseInsensitive) != 0) list->SetSQL(text);
    try {
        list->Reopen(true);
    } catch (const Error&) { // others show their texts by the same list
        list->SetSQL(before);
        list->Reopen(true);
        throw;
    }
}

void SetLookupSQLText(CustomEdit& editor, const QString& sql)
{
    IfwDS* list = ListQuery(editor);
    if (!list || list->GetBaseSQL() == sql) return;
    list->SetSQL(sql);
    list->Reopen(true);
}

void OfferOnlyValidRows(EditProperties& settings, std::function<QString()> condition, const QString& orderBy)
{
    if (auto* const lookup = dynamic_cast<LookupProperties*>(&settings)) lookup->OfferedRows = condition;
    const auto before = std::make_shared<QString>(); // the query while the list is open
    settings.OnInitPopup = [=](CustomEdit& opened) {
        const IfwDS* list = ListQuery(opened);
        *before = list ? list->GetBaseSQL() : QString();
        if (list) SetLookupSQL(opened, *before, condition ? condition() : QString(), orderBy);
    };
    settings.OnCloseUp = [=](CustomEdit& closed) {
        if (!before->isEmpty()) SetLookupSQLText(closed, std::exchange(*before, {}));
    };
}

std::function<void(QWidget&)> OnlyValidRows(std::function<QString()> condition, const QString& orderBy)
{
    return [condition = std::move(condition), orderBy](
               QWidget& control) { OfferOnlyValidRows(dynamic_cast<CustomEdit&>(control).OwnProperties(), condition, orderBy); };
}

bool ConfirmValidItem(const IfwAbstractData& row)
{
    const QDate today = QDate::currentDate();
    const auto holds = [&](const char* const(&dates)[2]) {
        if (!row.FieldExists(dates[0]) || !row.FieldExists(dates[1])) return true;
        const QDate from = row.GetFieldValue(dates[0]).ToDate(), to = row.GetFieldValue(dates[1]).ToDate();
        return (!from.isValid() || from <= today) && (!to.isValid() || today <= to);
    };
    const bool valid = row.FieldExists("Plati") ? row.GetFieldValue("Plati").ToBool()
                                                : std::all_of(std::begin(kValidityDates), std::end(kValidityDates), holds);
    return valid || FwMessageDlg(QStringLiteral("Vložit neplatnou položku?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
}
