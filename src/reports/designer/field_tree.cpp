/*
 * Shows report sets, their fields, the page numbers and, where asked for, script functions as a
 * tree whose lines carry a text to insert. That text lies under kText in the first column; a
 * double click, Enter and a drag all take it from the current line. Headings carry no text, so an
 * empty Text() is what keeps them from being chosen or dragged. FindReportField works without the
 * tree and finds a field again from its "Set.Field" name.
 */
#include "reports/designer/field_tree.h"
#include "base/formats.h"
#include "controls/roomy_rows.h"
#include "reports/designer/layout_view.h"
#include "reports/engine/script.h"
#include <QDrag>
#include <QHeaderView>
#include <QKeyEvent>
#include <QMimeData>

namespace {

constexpr int kText = Qt::UserRole, kIsField = Qt::UserRole + 1;

// The caption comes from the column record with the same name, in any case. Without a record, or
// with an empty caption there, the name of the field serves as both caption and heading.
ReportFieldInfo InfoOf(const ReportSet& set, const Field& field)
{
    const auto column = std::find_if(set.columns.begin(), set.columns.end(),
        [&](const TRepColumnsRec& known) { return known.Name.compare(field.Name(), Qt::CaseInsensitive) == 0; });
    const bool isNamed = column != set.columns.end() && !column->Caption.isEmpty();
    const QString caption = isNamed ? column->Caption : field.Name();
    return {set.name + '.' + field.Name(), caption, IsNumberType(field.Type()), isNamed ? column->Heading() : caption};
}

QTreeWidgetItem* Add(QTreeWidgetItem& parent, const QStringList& shown, const QString& text, bool isField)
{
    auto* const item = new QTreeWidgetItem(&parent, shown);
    item->setData(0, kText, text);
    item->setData(0, kIsField, isField);
    item->setToolTip(0, shown.last());
    // Items can be dragged by default, so lines of functions have to lose the flag.
    if (!isField) item->setFlags(item->flags() & ~Qt::ItemIsDragEnabled);
    return item;
}

}

ReportFieldInfo FindReportField(const std::vector<ReportSet>& sets, const QString& name)
{
    // The name is split at its first dot. A set that matches but lacks the field doesn't end the
    // search: later sets of that name are tried too.
    for (const ReportSet& set : sets)
        if (set.name.compare(name.section('.', 0, 0), Qt::CaseInsensitive) == 0)
            if (const Field* const field = set.data->FindField(name.section('.', 1))) return InfoOf(set, *field);
    return {name, {}, false};
}

FieldTree::FieldTree(const std::vector<ReportSet>& sets, Offers offers, QWidget* parent)
    : QTreeWidget(parent)
{
    setObjectName("fieldTree");
    setItemDelegate(new RoomyRows(this));
    setHeaderHidden(true);
    setDragEnabled(offers == Offers::Fields);
    setDragDropMode(offers == Offers::Fields ? QAbstractItemView::DragOnly : QAbstractItemView::NoDragDrop);
    const bool hasFunctions = offers == Offers::Functions;
    setColumnCount(hasFunctions ? 2 : 1);
    for (const ReportSet& set : sets) {
        auto* const heading = new QTreeWidgetItem(this, {set.name});
        heading->setFlags(heading->flags() & ~Qt::ItemIsDragEnabled);
        for (int i = 0; i < set.data->FieldCount(); ++i) {
            const ReportFieldInfo field = InfoOf(set, set.data->GetField(i));
            const QString name = field.name.section('.', 1);
            // The comparison minds case: the caption "Price" of the field "price" is shown as
            // "Price (price)", while equal ones are shown once.
            const QString both = field.caption == name ? name : field.caption + " (" + name + ')';
            Add(*heading, hasFunctions ? QStringList{name, field.caption} : QStringList{both}, field.name, true);
        }
        if (!set.columns.empty() && set.master.isEmpty()) heading->setExpanded(true);
    }
    auto* const paging = new QTreeWidgetItem(this, {InLanguage("Stránkování", "Paging")});
    paging->setFlags(paging->flags() & ~Qt::ItemIsDragEnabled);
    for (const auto& [text, caption] :
        {std::pair("page", InLanguage("Číslo stránky", "Page number")), {"pages", InLanguage("Počet stránek", "Number of pages")}})
        Add(*paging, hasFunctions ? QStringList{text, caption} : QStringList{caption}, text, true);
    if (hasFunctions) AddFunctions();
    // OnChosen is looked up at the click, so it may be set after the constructor has run.
    connect(this, &QTreeWidget::itemDoubleClicked, this, [this] {
        if (!Text().isEmpty() && OnChosen) OnChosen();
    });
    if (topLevelItemCount() > 0) setCurrentItem(topLevelItem(0));
}

void FieldTree::AddFunctions()
{
    QHash<QString, QTreeWidgetItem*> categories;
    for (const ScriptFunction& function : ScriptFunctions()) {
        QTreeWidgetItem*& category = categories[function.category];
        if (!category) category = new QTreeWidgetItem(this, {function.category});
        // Only the commas are written: three arguments give "name(, , )", one gives "name()", and
        // none gives the bare name.
        const QString arguments = QString(", ").repeated(std::max(0, function.arguments - 1));
        Add(*category, {function.name, function.signature},
            function.arguments ? QString(function.name) + '(' + arguments + ')' : function.name, false);
    }
    header()->setStretchLastSection(true);
    // A first child that isn't a field marks a category of functions; only those are opened here.
    for (int i = 0; i < topLevelItemCount(); ++i)
        if (topLevelItem(i)->childCount() > 0 && !topLevelItem(i)->child(0)->data(0, kIsField).toBool()) topLevelItem(i)->setExpanded(true);
    resizeColumnToContents(0);
}

QString FieldTree::Text() const { return currentItem() ? currentItem()->data(0, kText).toString() : QString(); }

void FieldTree::keyPressEvent(QKeyEvent* event)
{
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (isEnter && !Text().isEmpty() && OnChosen) return OnChosen();
    QTreeWidget::keyPressEvent(event);
}

// Without its picture, which would hide the place that the page shows.
void FieldTree::startDrag(Qt::DropActions actions)
{
    if (Text().isEmpty()) return;
    auto* const drag = new QDrag(this);
    drag->setMimeData(mimeData({currentItem()}));
    // A copy is preferred wherever the view offers it.
    drag->exec(actions & Qt::CopyAction ? Qt::CopyAction : actions);
}

QMimeData* FieldTree::mimeData(const QList<QTreeWidgetItem*>& items) const
{
    auto* const data = new QMimeData;
    // Only the first item travels, as UTF-8.
    if (!items.isEmpty()) data->setData(TfwLayoutView::kFieldMime, items.first()->data(0, kText).toString().toUtf8());
    return data;
}
