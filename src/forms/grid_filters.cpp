#include "forms/grid_filters.h"
#include "controls/grid.h"
#include "controls/lookup_edit.h"
#include "core/ds.h"
#include "core/pump.h"
#include "forms/mdi_form.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QWidgetAction>

namespace {

// After the menu has gone: the database may take its time, and errors are shown.
void ChangeFilters(TfwGridView& view, std::function<bool(IfwSQL&)> change)
{
    Later(&view, [&view, change = std::move(change)] {
        Guarded([&] {
            IfwDEO* const data = GetDEOIntf(view.DataController.GetDataSet(), true);
            TfwMDIForm* const form = GetActiveMDIForm();
            if (!data || (form && !form->CheckPendingChanges(true))) return;
            const CursorGuard cursor(CursorKind::Hourglass);
            if (!change(data->GetSQLIntf())) return;
            if (data->GetSQLIntf().HasClientFilterItems())
                data->InstallClientFilter();
            else
                data->SetFiltered(false);
            data->ReopenChecked(true);
            if (view.Site()) view.Site()->MakeFocusVisible();
            if (form) form->UpdateToolbar();
        });
    });
}

void AddFilter(TfwGridView& view, FilterKind kind, const QString& column, const QString& caption, const Variant& typed = {})
{
    ChangeFilters(view, [&view, kind, column, caption, typed](IfwSQL& sql) {
        return sql.AddFilterItem(kind, view.DataController.GetDataSet()->FieldByName(column), caption, typed);
    });
}

// An entry to type into; Enter takes the text.
void AddTextEntry(QMenu& menu, const QString& label, std::function<void(const QString&)> take)
{
    constexpr int kLeft = 27, kWidth = 160; // in line with the texts of the other entries
    auto* const row = new QWidget(&menu);
    auto* const line = new QHBoxLayout(row);
    line->setContentsMargins(kLeft, 1, 6, 1);
    auto* const edit = new QLineEdit(row);
    edit->setMinimumWidth(kWidth);
    edit->setPlaceholderText(QStringLiteral("% = libovolná písmena"));
    edit->setToolTip(QStringLiteral("Znak % zastupuje libovolná písmena: %Dana% najde Danu kdekoli v textu."));
    line->addWidget(new QLabel(label, row));
    line->addWidget(edit, 1);
    row->setFocusProxy(edit);
    auto* const entry = new QWidgetAction(&menu);
    entry->setText(label);
    entry->setDefaultWidget(row);
    menu.addAction(entry);
    QObject::connect(edit, &QLineEdit::returnPressed, edit, [&menu, edit, take = std::move(take)] {
        take(edit->text());
        menu.close();
    });
}

}

void CancelColumnFilters(TfwGridView& view)
{
    ChangeFilters(view, [](IfwSQL& sql) { return sql.ClearFilterItems(), true; });
}

void CancelColumnFilter(TfwGridView& view, int index)
{
    ChangeFilters(view, [index](IfwSQL& sql) { return sql.DeleteFilterItem(index), true; });
}

void AddColumnFilters(TfwGridView& view, QMenu& menu, TfwGridColumn* column)
{
    IfwDEO* const data = GetDEOIntf(view.DataController.GetDataSet(), true);
    if (!data || !data->Active()) return;
    menu.addSeparator();
    const Field* const field = column ? column->GetField() : nullptr;
    if (field && (field->Kind() == FieldKind::Data || field->Kind() == FieldKind::Lookup)) {
        const QString name = field->Name(), caption = column->DisplayCaption();
        const bool isLookup = field->Kind() == FieldKind::Lookup || dynamic_cast<LookupProperties*>(&column->GetProperties());
        for (const auto& [text, kind] : {std::pair("Filtrovat podle buňky", FilterKind::Equal), {"Filtr mimo buňku", FilterKind::NotEqual}})
            menu.addAction(QString::fromUtf8(text), &view, [=, &view, kind = kind] { AddFilter(view, kind, name, caption); })
                ->setEnabled(!data->IsEmpty());
        const std::pair<const char*, FilterKind> typed[] = {{"Filtr pro:", isLookup ? FilterKind::MatchLoaded : FilterKind::Match},
            {"Filtr mimo:", isLookup ? FilterKind::NotMatchLoaded : FilterKind::NotMatch}};
        for (const auto& [text, kind] : typed)
            if (field->Type() != FieldType::Boolean)
                AddTextEntry(menu, QString::fromUtf8(text),
                    [=, &view, kind = kind](const QString& entered) { AddFilter(view, kind, name, caption, entered); });
    }
    const QStringList active = data->GetSQLIntf().GetFilterItemTexts();
    for (int i = 0; i < active.size(); ++i)
        menu.addAction(QStringLiteral("Zrušit filtr ") + QString(active[i]).replace('&', QLatin1StringView("&&")), &view,
            [&view, i] { CancelColumnFilter(view, i); });
    menu.addAction(QStringLiteral("Zrušit VŠECHNY kontextové filtry"), &view, [&view] { CancelColumnFilters(view); })
        ->setEnabled(!active.isEmpty());

    if (IfwMainForm* const main = GetMainFormIntf()) main->AttachUserPopup(menu);
    if (TfwMDIForm* const form = GetActiveMDIForm()) form->ActionNotify(QStringLiteral("can_BeforePopup"), {});
}
