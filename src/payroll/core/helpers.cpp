/*
 * Free functions with no state of their own between calls: they rework SQL and other texts, read
 * one-column queries, adjust editors and combo lists, and check the employer's data. GetIdList and
 * FillComboItemsSQL share ReadFirstColumn and do not catch its errors, so those reach the caller.
 * Where the user has to know something, the function shows the message itself.
 */
#include "payroll/core/helpers.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/form_container.h"
#include "payroll/core/shared_data.h"
#include <QDir>
#include <QFile>
#include <QKeyEvent>
#include <QUuid>

QString ConvertSQLToMSSQL(const QString& sql)
{
    // The pairs run one after another over the whole text, ignoring case: "nvl(a,0)||b" becomes
    // "ISNULL(a,0)+b". No replacement contains a pattern of another pair, so their order doesn't
    // matter.
    static constexpr const char* kReplacements[][2] = {
        {"NVL", "ISNULL"}, {"SYSDATE", "GETDATE()"}, {"||", "+"}, {"LENGTH", "LEN"}, {"FROM DUAL", ""}};
    QString text = sql;
    for (const auto& [from, to] : kReplacements) text.replace(QLatin1StringView(from), QLatin1StringView(to), Qt::CaseInsensitive);
    return text;
}

QString GetSQLWithoutOrderBy(const QString& select)
{
    const TfwSelectParser parts = GetDB().ParseSelect(select);
    if (!parts.IsSelect()) return select;
    QStringList clauses;
    // The parts stand in the order SQL needs, with the ordering left out. Empty ones are skipped
    // so that the join adds no double spaces.
    for (const QString& clause :
        {parts.GetPrefix(), parts.GetSelect(), parts.GetFrom(), parts.GetWhere(), parts.GetGroupBy(), parts.GetTail()})
        if (!clause.trimmed().isEmpty()) clauses.append(clause.trimmed());
    return clauses.join(' ');
}

namespace {
QStringList ReadFirstColumn(const QString& sql)
{
    const SqlResult result = GetDB().Run(sql);
    QStringList values;
    for (int row = 0; row < result.sets.at(0).Rows(); ++row) values.append(result.sets[0].At(row, 0).ToText());
    return values;
}
}

// Rows 3 and 7 give "3,7". No rows give an empty text, which a caller must handle before putting
// it into IN ( ).
QString GetIdList(const QString& sql) { return ReadFirstColumn(sql).join(','); }

void SaveSQLToFile(const QString& sql, const QString& fileName)
{
    if (!GetApp().IsBuiltInAdmin()) return;
    const QString path = QDir::cleanPath(GetApp().GetAppPath() + "../sql-mssql/" + fileName);
    QFile file(path);
    // QFile buffers what is written, so a full disk may show up only at the flush. A missing
    // folder is not created: opening fails and the message below appears.
    if (file.open(QIODevice::WriteOnly | QIODevice::Truncate) && file.write(sql.toUtf8() + '\n') >= 0 && file.flush()) return;
    FwMessageDlg(QStringLiteral("%1\r\n(Zápis SQL do \"%2\")").arg(file.errorString(), path), DialogType::Information);
}

// Cutting comes before filling: with width 3 and "0", "7" gives "007" and "12345" gives "345".
QString PadLeft(const QString& text, int width, QChar fill) { return text.right(width).rightJustified(width, fill); }

QString FilterPrintable(const QString& text)
{
    QString kept;
    // Letters with diacritics go away as well as control characters: "Kč" leaves "K".
    std::copy_if(text.begin(), text.end(), std::back_inserter(kept), [](QChar c) { return c.unicode() >= 32 && c.unicode() <= 127; });
    return kept;
}

QString NewGuidString() { return QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper(); }

TfwGridView* GetGridView(QWidget* control)
{
    auto* grid = dynamic_cast<TfwGrid*>(control);
    return grid ? grid->ActiveView() : nullptr;
}

Variant FieldValueOrNull(const IfwFormContainer& container, const QString& field)
{
    // The state is tested before the field is read, so a record that isn't saved yet gives no key
    // to its callers.
    return container.IsMasterEmpty() || container.IsMasterInserting() ? Variant() : container.GetMasterFieldValue(field);
}

void FillComboItemsSQL(TfwComboBoxProperties& combo, const QString& sql)
{
    std::vector<ComboItem> items;
    for (const QString& value : ReadFirstColumn(sql))
        if (!value.trimmed().isEmpty()) items.emplace_back(value);
    // The old list is replaced only here, so a query that throws leaves it as it was. Values keep
    // their outer spaces, and duplicates stay.
    combo.Items = items;
}

void AddComboItem(TfwComboBoxProperties& combo, const QString& text)
{
    std::vector<ComboItem> items = combo.Items();
    // The whole text is compared, spaces included, so "A" and "A " are two items.
    const auto same = [&](const ComboItem& item) { return item.text == text; };
    if (text.trimmed().isEmpty() || std::any_of(items.begin(), items.end(), same)) return;
    items.emplace_back(text);
    combo.Items = items;
}

namespace {
class SignKeyFilter : public QObject {
public:
    using QObject::QObject;
    // True swallows the key before the editor gets it. Comparing the typed text covers the numeric
    // keypad too; pasted text doesn't pass through here.
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() != QEvent::KeyPress) return false;
        const QString typed = static_cast<QKeyEvent*>(event)->text();
        return typed == "+" || typed == "-";
    }
};
}

void IgnoreSignKeys(QWidget& editor)
{
    // A CustomEdit takes its keys in an inner input, so the filter has to sit there. The editor
    // owns the filter, which is deleted with it.
    const auto* edit = dynamic_cast<CustomEdit*>(&editor);
    (edit ? edit->Input() : &editor)->installEventFilter(new SignKeyFilter(&editor));
}

bool CheckOrganizace(bool withAddress)
{
    const Organisation& employer = ShdGlob().Employer();
    const auto missing = [](const QString& text) { return text.trimmed().isEmpty(); };
    // Spaces alone count as missing. The address is looked at only once these are complete, so one
    // call shows at most one message.
    if (missing(employer.orgNazev) || missing(employer.orgICO) || missing(employer.orgVariabilni) || missing(employer.orgOSSZKod)) {
        FwMessageDlg(QStringLiteral("Chybí povinné údaje o organizaci (Název, IČO, VS, Kód OSSZ)"), DialogType::Information);
        return false;
    }
    if (withAddress && (missing(employer.adrKodZUJ) || missing(employer.adrMisto) || missing(employer.adrPopis))) {
        FwMessageDlg(QStringLiteral("Chybí povinné údaje o adrese organizace (Místo výkonu, Obec, Kód ZUJ)"), DialogType::Information);
        return false;
    }
    return true;
}
