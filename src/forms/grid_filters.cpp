/*
 * Narrows the rows of a grid by the value or text of one of its columns. AddColumnFilters puts the
 * entries into a popup menu, and AddFilter then chooses between two ways: a table in memory gets a
 * predicate at once, while a database list goes through ChangeFilters. That one waits for the menu
 * to go, settles unsaved edits, alters the filter items of the query and reads the rows again,
 * taking a new item back if this fails. A search without a result can end in the same place, by
 * way of the hook set in SearchInDatabase.
 */
#include "forms/grid_filters.h"
#include "controls/grid.h"
#include "controls/look.h"
#include "controls/lookup_edit.h"
#include "core/db.h"
#include "core/ds.h"
#include "core/pump.h"
#include "forms/input_dialogs.h"
#include "forms/mdi_form.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QWidgetAction>

namespace {

// Unsaved changes are settled first: the rows are read again.
bool SettleChanges(TfwGridView& view, TfwMDIForm* form)
{
    if (form) return form->CheckPendingChanges(true);
    IfwDS* const data = GetDSIntf(view.DataController.GetDataSet(), true); // in a dialog
    // The site hands over its input before the data set asks about saving, and a refusal there
    // ends the matter without the question. A view with no site, or a data set without the
    // interface, counts as settled.
    return (!view.Site() || view.Site()->HandOverInput()) && (!data || data->AskSave(true) != DialogResult::Cancel);
}

// After the menu has gone: the database may take its time, and errors are shown.
void ChangeFilters(TfwGridView& view, std::function<bool(IfwSQL&)> change)
{
    // The view is held by reference and must still exist when this runs. What a caller passes in
    // change has to own its texts and indexes, since the menu they came from is gone by then.
    Later(&view, [&view, change = std::move(change)] {
        Guarded([&] {
            IfwDEO* const data = GetDEOIntf(view.DataController.GetDataSet(), true);
            TfwMDIForm* const form = FindMDIForm(view.Site());
            if (!data || !SettleChanges(view, form)) return;
            const CursorGuard cursor(CursorKind::Hourglass);
            IfwSQL& sql = data->GetSQLIntf();
            // An addition is recognised by the count: with 2 items before and 3 after, isNew is
            // true and the new item is taken to be at index 2, the one deleted when reopening
            // fails.
            const qsizetype before = sql.GetFilterItemTexts().size();
            // False means that nothing was changed, so the rows needn't be read again. Both
            // cancelling callers return true by way of the comma operator.
            if (!change(sql)) return;
            const bool isNew = sql.GetFilterItemTexts().size() > before;
            if (!isNew && form) form->ClearGridFilter();
            data->InstallClientFilter();
            // Taken before the reopening, as it is the way back to the current record if the new
            // filter fails and the former rows are loaded once more.
            const auto record = data->GetMark();
            if (!data->ReopenChecked(true) && isNew) { // the list stays as it was
                sql.DeleteFilterItem(int(before));
                data->InstallClientFilter();
                if (data->ReopenChecked(true)) data->GotoMark(record);
            }
            if (sql.HasClientFilterItems()) data->FetchMore(true); // only what is there can be tested
            if (view.Site()) view.Site()->MakeFocusVisible();
            if (form) form->UpdateToolbar();
        });
    });
}

// The column must have a data set, and for a table in memory a field too. The constructor of
// TfwMemDSFilter throws for types it can't compare, so callers run this inside Guarded.
void AddFilter(TfwGridColumn& column, FilterKind kind, const QString& typed = {})
{
    TfwGridView& view = column.View();
    DataSet& data = *view.DataController.GetDataSet();
    if (dynamic_cast<MemTable*>(&data)) {
        const TfwMemDSFilter filter(kind, column, typed);
        if (!filter.Notice().isEmpty()) FwMessageDlg(filter.Notice(), DialogType::Information);
        data.SetUserFilter(filter);
        return;
    }
    // Name and caption are copied so that the later call needs no column. The field is looked up,
    // and for a lookup read, only then, after pending changes are settled.
    ChangeFilters(view, [&data, kind, name = column.FieldName(), caption = column.DisplayCaption(), typed](IfwSQL& sql) {
        const Field& field = data.FieldByName(name);
        const bool byValue = kind == FilterKind::Equal || kind == FilterKind::NotEqual;
        if (!byValue || field.Kind() == FieldKind::Data) return sql.AddFilterItem(kind, field, caption, typed);
        // Equal on a lookup field that shows Praha becomes MatchLoaded with the text Praha. Match
        // and NotMatch pass through above for any kind of field.
        const FilterKind onLoaded = kind == FilterKind::Equal ? FilterKind::MatchLoaded : FilterKind::NotMatchLoaded;
        return sql.AddFilterItem(onLoaded, field, caption, field.AsString()); // the query has no such column
    });
}

// One list of types serves both the enabling of the menu entries and the check in TfwMemDSFilter.
// The latter passes no engine and thereby refuses Guid.
bool CanFilterBy(const Field& field, const IfwDEO* engine)
{
    const FieldType type = field.Type();
    return IsTextType(type) || IsNumberType(type) || IsDateType(type) || type == FieldType::Boolean || type == FieldType::Memo
        || (engine && type == FieldType::Guid);
}

// The captions of both text entries are made at least this wide, so that their edits line up. A
// longer label would have to take its place here.
const QString kLongestLabel = QStringLiteral("Filtr mimo:");

// An entry to type into; Enter takes the text.
void AddTextEntry(QMenu& menu, const QString& label, bool enabled, std::function<void(const QString&)> take)
{
    constexpr int kLeft = 27, kWidth = 160; // in line with the texts of the other entries
    auto* const row = new QWidget(&menu);
    auto* const line = new QHBoxLayout(row);
    line->setContentsMargins(kLeft, 1, 6, 1);
    auto* const edit = new QLineEdit(row);
    edit->setMinimumWidth(ForLetters(kWidth));
    edit->setPlaceholderText(QStringLiteral("% = libovolná písmena"));
    edit->setToolTip(QStringLiteral("Znak % zastupuje libovolná písmena: %Dana% najde Danu kdekoli v textu."));
    auto* const caption = new QLabel(label, row);
    caption->setMinimumWidth(caption->fontMetrics().horizontalAdvance(kLongestLabel));
    line->addWidget(caption);
    line->addWidget(edit, 1);
    row->setFocusPolicy(Qt::StrongFocus); // the arrows lead here
    row->setFocusProxy(edit);
    row->setEnabled(enabled);
    // The action takes ownership of the row and belongs to the menu itself, so the whole entry is
    // deleted with the menu.
    auto* const entry = new QWidgetAction(&menu);
    entry->setText(label);
    entry->setDefaultWidget(row);
    entry->setEnabled(enabled);
    menu.addAction(entry);
    QObject::connect(edit, &QLineEdit::returnPressed, edit, [&menu, edit, take = std::move(take)] {
        // The text is read before the menu closes, and the menu closes before the text is used,
        // because AddFilter may show a message that shouldn't meet an open popup.
        const QString typed = edit->text();
        menu.close();
        take(typed);
    });
}

void FilterInsteadOfSearch(TfwGridColumn& column, const QString& text)
{
    TfwGridDataController& data = column.View().DataController;
    // A search for Nov is offered as the mask Nov*.
    QString mask = text + '*';
    const bool filters = InputTextDlg(QStringLiteral("Dotaz"),
        QStringLiteral("Záznam nebyl nalezen mezi prvními %1 záznamy.\r\nBude aplikován kontextový filtr místo vyhledávání.\r\n"
                       "Zvolte Ano - pro aplikaci filtru\r\nZvolte Zrušit - pro ukončení vyhledávání.")
            .arg(data.GetDataSet()->RecordCount()),
        mask, kConfirmsWithEnter | kRequired);
    // The search ends whatever the answer was.
    data.CancelSearch();
    if (filters) AddFilter(column, FilterKind::Match, mask);
}

// False: the search is over.
bool LoadMoreToSearch(TfwGridView& view, const QString& field, const QString& text)
{
    IfwDEO* const data = GetDEOIntf(view.DataController.GetDataSet(), true);
    if (!data || !data->Active() || data->AllRowsLoaded()) return false;
    // Before the ask point rows are simply fetched, and the search goes on only if their number
    // grew: 100 before and 150 after gives true, 100 and 100 gives false.
    if (!data->AskPointReached()) {
        const int before = data->RecordCount();
        data->FetchMore(false);
        return data->RecordCount() > before;
    }
    // The dialog is put off because this runs in the middle of the controller's search, which must
    // get its answer first. The column may be deleted meanwhile, hence the QPointer.
    if (TfwGridColumn* const column = view.GetColumnByFieldName(field); column && column->GetField())
        Later(&view, [column = QPointer(column), text] {
            if (column) Guarded([&] { FilterInsteadOfSearch(*column, text); });
        });
    return false;
}

}

void SearchInDatabase(TfwGridView& view)
{
    view.DataController.LoadMoreToSearch = [&view](const GridDataColumn& column, const QString& text) {
        // Stays false when the guarded call fails, so an error ends the search.
        bool loaded = false;
        Guarded([&] { loaded = LoadMoreToSearch(view, column.FieldName(), text); });
        return loaded;
    };
}

// The wanted value is taken once, from the current record or from the typed text, so moving to
// another record later doesn't alter the filter.
TfwMemDSFilter::TfwMemDSFilter(FilterKind kind, TfwGridColumn& column, const QString& typed)
{
    const Field& field = *column.GetField();
    if (!CanFilterBy(field, nullptr)) throw Error(QStringLiteral("Podle tohoto typu nelze zatím filtrovat."));
    // Match and NotMatch don't count as typed here, which is why AddColumnFilters sends the loaded
    // kinds for tables in memory.
    const bool isTyped = kind == FilterKind::MatchLoaded || kind == FilterKind::NotMatchLoaded;
    const bool negative = kind == FilterKind::NotEqual || kind == FilterKind::NotMatchLoaded;
    const QString name = field_ = field.Name();
    if (field.Type() == FieldType::Boolean) {
        // With the current value true, Equal wants true and NotEqual wants true != true, that is
        // false.
        accepts_ = [name, wanted = field.Value().ToBool() != negative](const DataSet& record) {
            return record.Value(name).ToBool() == wanted; // nothing counts as no
        };
        return;
    }
    // A mask can't be negated here: Nov% with NotMatchLoaded sets the notice and keeps the records
    // whose shown text isn't literally Nov%.
    const bool hasMask = isTyped && typed.contains(QRegularExpression(QStringLiteral("[%_*?]")));
    if (hasMask && negative)
        notice_ = QStringLiteral("Částečné porovnávání (tj. s užitím speciáních znaků *, %, _ nebo ?) není v této tabulce podporováno.\r\n"
                                 "Aplikuji exaktní filtr (nerovno, jenž je reprezentován operátorem <>).");
    // Such texts are compared with what people see.
    const bool byText = hasMask || (isTyped && column.GetProperties().ShowsOtherText());
    // The shown text comes from the column's properties, so once the column is deleted the plain
    // value is compared.
    const auto valueOf = [name, byText, column = QPointer(&column)](const DataSet& record) {
        const Field& own = record.FieldByName(name);
        return byText && column ? Variant(column->GetProperties().DisplayText(own.Value(), {&own})) : own.Value();
    };
    const Variant wanted = !isTyped ? field.Value() : byText ? Variant(typed) : ConvertTo(field.Type(), typed);
    // An empty wanted value asks about blanks: Equal keeps the records without a value, NotEqual
    // those with one.
    if (wanted.IsEmpty())
        accepts_ = [valueOf, negative](const DataSet& record) { return valueOf(record).IsEmpty() != negative; };
    else if (hasMask && !negative)
        accepts_ = [valueOf, pattern = LikePattern(typed, true)](
                       const DataSet& record) { return pattern.match(valueOf(record).ToText()).hasMatch(); };
    else
        accepts_ = [valueOf, wanted, negative](const DataSet& record) {
            // An empty value equals nothing that is wanted here. For NotEqual and 5, the values 5,
            // 7 and empty give false, true and true, whereas <> in SQL would leave the null out.
            const Variant value = valueOf(record);
            return (!value.IsEmpty() && Variant::Compare(value, wanted) == 0) != negative;
        };
}

void CancelColumnFilters(TfwGridView& view)
{
    DataSet* const data = view.DataController.GetDataSet();
    // An empty function takes the filter off, and this happens at once, without ChangeFilters.
    if (dynamic_cast<MemTable*>(data)) return void(data->SetUserFilter({}));
    ChangeFilters(view, [](IfwSQL& sql) { return sql.ClearFilterItems(), true; });
}

void CancelColumnFilter(TfwGridView& view, int index)
{
    // The index is a position in GetFilterItemTexts as it was when the menu was built, and must
    // still hold when the change runs.
    ChangeFilters(view, [index](IfwSQL& sql) { return sql.DeleteFilterItem(index), true; });
}

void AddColumnFilters(TfwGridView& view, QMenu& menu, TfwGridColumn* column)
{
    DataSet* const data = view.DataController.GetDataSet();
    IfwDEO* const engine = GetDEOIntf(data, true);
    const bool inMemory = dynamic_cast<MemTable*>(data);
    if (!data || !data->Active() || (!engine && !inMemory)) return;
    menu.addSeparator();
    const Field* const field = column ? column->GetField() : nullptr;
    // Without a column the entries appear but are disabled, while a column with any other kind of
    // field gets only the cancelling entries below.
    if (!column || (field && (field->Kind() == FieldKind::Data || field->Kind() == FieldKind::Lookup))) {
        const auto run = [column = QPointer(column)](FilterKind kind) {
            return [column, kind](const QString& typed) {
                if (column) Guarded([&] { AddFilter(*column, kind, typed); });
            };
        };
        // The value comes from the current record, so there must be one.
        const bool byValue = field && !data->IsEmpty() && CanFilterBy(*field, engine);
        const QIcon icon = GetPicture(QStringLiteral("filterByCell"));
        for (const auto& [text, kind] :
            {std::pair("Filtrovat podle buňky", FilterKind::Equal), {"Filtr mimo buňku", FilterKind::NotEqual}}) {
            QAction* const entry = menu.addAction(kind == FilterKind::Equal ? icon : QIcon(), QString::fromUtf8(text));
            entry->setEnabled(byValue);
            QObject::connect(entry, &QAction::triggered, &view, [add = run(kind)] { add({}); });
        }
        const bool isLookup = field && (field->Kind() == FieldKind::Lookup || dynamic_cast<LookupProperties*>(&column->GetProperties()));
        const bool onLoaded = isLookup || inMemory;
        // Booleans are filtered by cell only. Dates take typed text in memory and, with an engine,
        // only in the T-SQL dialect.
        const bool byText = field && field->Type() != FieldType::Boolean && CanFilterBy(*field, engine)
            && (!engine || !IsDateType(field->Type()) || engine->GetFactory().GetDialect() == SqlDialect::TSql);
        AddTextEntry(menu, QStringLiteral("Filtr pro:"), byText, run(onLoaded ? FilterKind::MatchLoaded : FilterKind::Match));
        AddTextEntry(menu, kLongestLabel, byText, run(onLoaded ? FilterKind::NotMatchLoaded : FilterKind::NotMatch));
    }
    const QStringList active = engine ? engine->GetSQLIntf().GetFilterItemTexts() : QStringList();
    const QIcon cancel = GetPicture(QStringLiteral("actFormFilterCancelAll"));
    // Qt reads a single & in a menu text as the mark of a shortcut, so R&D has to be passed as
    // R&&D.
    for (int i = 0; i < active.size(); ++i)
        menu.addAction(cancel, QStringLiteral("Zrušit filtr ") + QString(active[i]).replace('&', QLatin1StringView("&&")), &view,
            [&view, i] { CancelColumnFilter(view, i); });
    // Guarded is needed for tables in memory, which are changed directly. They may have no items
    // in the list above, so their user filter is asked about too.
    menu.addAction(
            cancel, QStringLiteral("Zrušit VŠECHNY kontextové filtry"), &view, [&view] { Guarded([&] { CancelColumnFilters(view); }); })
        ->setEnabled(!active.isEmpty() || data->HasUserFilter());
}
