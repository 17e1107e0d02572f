/*
 * Shows the records of a data set as a tree hung by a parent field or a path of keys, or as a flat
 * list. The data link reports openings and changes, which lead to RefreshTree or, where the
 * options don't follow them, only set readingPending_. RefreshTree notes the known records and
 * refreshes the controller; Arrange then picks the records to show and fills parents_, from which
 * ParentOf answers. Moving goes the other way: MoveNode works out the new places of a whole
 * branch, then writes them one by one.
 */
#include "controls/virtual_db_tree.h"
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <algorithm>

namespace {

constexpr TDBVTOptions kTracking = dboTrackActive | dboTrackChanges | dboTrackCursor;

// What options have become of once those that need or exclude each other agree; what was just changed decides.
TDBVTOptions SettleOptions(TDBVTOptions before, TDBVTOptions now)
{
    // Only differences from the settled options before decide, so the same request can end
    // differently depending on what was set already.
    const TDBVTOptions added = now & ~before, removed = before & ~now;
    const auto set = [&](TDBVTOptions options, bool on) { now = on ? now | options : now & ~options; };

    // Following the cursor needs the other two: added alone, it brings both along and turns
    // dboAllowChecking off. If both were on already, ticking stays as asked.
    if (added & dboTrackCursor) {
        if ((now & kTracking) != kTracking) set(dboAllowChecking, false);
        set(kTracking, true);
    } else if (added & dboTrackChanges) {
        set(dboTrackActive, true);
    } else if (!(added & dboTrackActive) && (removed & kTracking)) {
        // Removal runs down the chain: without dboTrackActive all three go, without
        // dboTrackChanges only the cursor goes too.
        if (removed & dboTrackActive) set(dboTrackChanges, false);
        if (removed & (dboTrackActive | dboTrackChanges)) set(dboTrackCursor, false);
    }
    // Only newly requested boxes are dropped; those already there stay when the cursor is followed
    // later.
    if ((added & dboShowChecks) && (now & dboTrackCursor)) set(dboShowChecks, false);
    // Without boxes, hiding what isn't ticked would leave the user no way to bring it back.
    if (!(now & dboShowChecks)) set(dboViewAll, true);

    // Exactly one structure remains, as StructureField looks at dboPathStructure alone. If both
    // are added the path wins; if the only one is removed, the other takes its place.
    if (added & dboPathStructure)
        set(dboParentStructure, false);
    else if (added & dboParentStructure)
        set(dboPathStructure, false);
    else if (!(now & (dboPathStructure | dboParentStructure)))
        set(removed & dboPathStructure ? dboParentStructure : dboPathStructure, true);

    if ((removed & dboAlwaysStructured) && (now & dboShowChecks)) set(dboAlwaysStructured, true);
    // Nothing here clears it when tracking returns; the caller has to pass options without it.
    if ((now & kTracking) != kTracking) set(dboReadOnly, true); // what isn't followed can't be written
    return now;
}

QString PathBelow(const QString& path, const QString& key) { return path.isEmpty() ? key : path + '.' + key; }

}

TfwVirtualDBTree::TfwVirtualDBTree(QWidget* parent)
    : TfwDBTreeList(parent)
{
    View().DataController.OnArrange = [this](std::vector<int>& records) { Arrange(records); };
    // parents_ may be filled in a flat list too, when dboAlwaysStructured makes Hang look for lost
    // records, so the list answers -1 by itself.
    View().DataController.ParentOf = [this](int record) { return Has(dboListView) ? -1 : parents_[size_t(record)]; };
    View().OnEditing = [this](TfwGridView&, TfwGridColumn& column) {
        return column.FieldName().compare(fields_.ViewFieldName, Qt::CaseInsensitive) == 0 && CanWriteToDataSet(FocusedNode(), dbcmEdit);
    };
    View().OnEditValueChanged = [this](TfwGridView&, TfwGridColumn&) {
        QMetaObject::invokeMethod(
            this, [this] { Try([this] { PostEdited(); }); }, Qt::QueuedConnection); // once the editor is closed
    };
}

void TfwVirtualDBTree::Bind(DataSource* source, const TDBVTFields& fields)
{
    // Detached first, so that the link reads nothing while the fields change. If a field is
    // missing, the throw below leaves the link without a source.
    link_.SetSource(nullptr);
    fields_ = fields;
    TfwDBTreeList::Bind(source, fields.KeyFieldName, fields.ParentFieldName);
    RequireFields(source);
    link_.SetSource(source); // and reads
}

// Reading

void TfwVirtualDBTree::RequireFields(const DataSource* source) const
{
    const DataSet* const data = source ? source->GetDataSet() : nullptr;
    // A closed data set passes; LinkActiveChanged asks again once it opens.
    if (!data || !data->Active()) return;
    for (const QString& name :
        {fields_.KeyFieldName, fields_.ParentFieldName, fields_.PathFieldName, fields_.LevelFieldName, fields_.ViewFieldName})
        if (!name.isEmpty()) data->FieldByName(name);
}

bool TfwVirtualDBTree::CanReadDataSet() const
{
    // OnOpeningDataSet comes last, so it is asked only when nothing else prevents reading.
    return link_.Active() && !fields_.KeyFieldName.isEmpty() && !fields_.ViewFieldName.isEmpty()
        && (HangsNothing() || !StructureField().isEmpty()) && (!OnOpeningDataSet || OnOpeningDataSet());
}

void TfwVirtualDBTree::LinkActiveChanged()
{
    // Cleared before the fields are checked: should one be missing, Arrange shows no records
    // instead of reading by a wrong field.
    isRead_ = false;
    readingPending_ = !Has(dboTrackActive);
    Try([this] {
        RequireFields(link_.Source());
        if (Has(dboTrackActive)) ReloadTree();
    });
}

void TfwVirtualDBTree::LinkDataSetChanged()
{
    if (Has(dboTrackChanges))
        Try([this] { RefreshTree(); });
    else
        readingPending_ = true;
}

void TfwVirtualDBTree::ReloadTree()
{
    // With nothing known, RefreshTree takes each record for a new one and reports it to
    // OnReadNodeFromDB again.
    known_.clear();
    checked_.clear();
    RefreshTree();
}

void TfwVirtualDBTree::RefreshTree()
{
    // A handler of OnReadNodeFromDB may cause another refresh, which would replace known_ in the
    // middle of the loop.
    if (isReading_) return;
    readingPending_ = false;
    isRead_ = CanReadDataSet();
    // The old set tells what is new. If A and B were known and now B and C are there, only C is
    // reported, and A loses its tick.
    const QSet<Bookmark> before = std::exchange(known_, {});
    const int count = isRead_ ? link_.GetDataSet()->RecordCount() : 0;
    for (int record = 0; record < count; ++record) known_.insert(link_.GetDataSet()->BookmarkAt(record));
    checked_.intersect(known_);
    if (OnReadNodeFromDB) {
        // Lets SetChecked tick without permission, and is reset even if the handler throws.
        const QScopedValueRollback reading(isReading_, true);
        for (int record = 0; record < count; ++record)
            if (!before.contains(link_.GetDataSet()->BookmarkAt(record))) OnReadNodeFromDB(NodeOf(record));
    }
    View().DataController.Refresh();
}

// Where records hang. Asked again whenever any of them may have changed, so that every node shows what its record holds now.
void TfwVirtualDBTree::Arrange(std::vector<int>& records)
{
    // Indexed by record number, so it must be sized before any record is taken out, and each
    // number must be below the incoming count.
    parents_.assign(records.size(), -1);
    const DataSet* const data = link_.GetDataSet();
    if (!isRead_ || !link_.Active()) return records.clear();
    // Records that came since the last reading stay hidden until RefreshTree knows them.
    if (!Has(dboTrackChanges)) std::erase_if(records, [&](int record) { return !known_.contains(data->BookmarkAt(record)); });
    Hang(records);
    // Must follow Hang, as it climbs through parents_.
    if (Has(dboShowChecks) && !Has(dboViewAll)) KeepChecked(records);
}

void TfwVirtualDBTree::Hang(std::vector<int>& records)
{
    const DataSet& data = *link_.GetDataSet();
    const int key = data.FieldByName(fields_.KeyFieldName).Index();
    const int structure = HangsNothing() ? -1 : data.FieldByName(StructureField()).Index();
    // RecNo counts from 1, records from 0: RecNo 5 is record 4.
    const int inserted = data.State() == DataSetState::Insert ? data.RecNo() - 1 : -1; // has no key yet
    QHash<QString, int> recordAt; // by key, or by path and key
    std::vector<QString> above(parents_.size());
    // Besides telling doubles, this fills `above` and recordAt, which the steps below rely on. The
    // first record to register a place keeps it.
    const auto isDouble = [&](int record) {
        const QString name = data.ValueAt(record, key).ToText().toCaseFolded();
        QString& parent = above[size_t(record)];
        if (structure >= 0) parent = data.ValueAt(record, structure).ToText();
        if (structure >= 0 && Has(dboPathStructure) && OnReadPathFromDB) OnReadPathFromDB(parent);
        parent = parent.toCaseFolded();
        // A record that names itself as its parent hangs at the top.
        if (parent == name && !Has(dboPathStructure)) parent.clear();
        if (record == inserted) return false;
        // With paths a key needs to be unique only below its parent: key 3 under path "1" is "1.3"
        // and doesn't collide with a 3 at the top.
        const QString place = Has(dboPathStructure) ? PathBelow(parent, name) : name;
        if (name.isEmpty() || recordAt.contains(place)) return true;
        recordAt.insert(place, record);
        return false;
    };
    std::erase_if(records, isDouble);

    const auto isLost = [&](int record) {
        const QString& parent = above[size_t(record)];
        return !parent.isEmpty() && !recordAt.contains(parent) && record != inserted;
    };
    // If 3 hangs below 2 and 2 below a missing 9, the first round drops 2, the second 3, and the
    // third finds nothing and ends.
    for (bool goesOn = true; goesOn;) { // with all that is below them
        QSet<int> lost;
        for (int record : records)
            if (isLost(record)) lost.insert(record);
        std::erase_if(records, [&](int record) { return lost.contains(record); });
        recordAt.removeIf([&](const auto& entry) { return lost.contains(entry.value()); });
        goesOn = !lost.isEmpty();
    }
    // Records without a key were not registered, so an empty parent is not found and gives -1, the
    // top. So does an inserted record whose parent isn't there.
    for (int record : records) parents_[size_t(record)] = recordAt.value(above[size_t(record)], -1);
}

void TfwVirtualDBTree::KeepChecked(std::vector<int>& records) const
{
    // Each ticked record marks itself and the way up. The climb stops at a marked node, because
    // what is above it is marked already; a flat list doesn't climb.
    std::vector<char> stays(parents_.size(), 0);
    for (int checked : records) {
        if (!checked_.contains(link_.GetDataSet()->BookmarkAt(checked))) continue;
        int record = checked;
        do stays[size_t(record)] = 1, record = parents_[size_t(record)];
        while (!Has(dboListView) && record >= 0 && !stays[size_t(record)]);
    }
    std::erase_if(records, [&](int record) { return !stays[size_t(record)]; });
}

TfwTreeListNode TfwVirtualDBTree::FindNodeByKey(const Variant& key) const
{
    // Searches only the shown records and compares as text, so the number 5 finds "5". With paths,
    // keys may repeat and the first in order wins.
    for (int record : View().DataController.Order())
        if (KeyText(NodeOf(record)).compare(key.ToText(), Qt::CaseInsensitive) == 0) return NodeOf(record);
    return {};
}

QString TfwVirtualDBTree::KeyText(TfwTreeListNode node) const
{
    const DataSet& data = *link_.GetDataSet();
    return data.ValueAt(node.Record(), data.FieldByName(fields_.KeyFieldName).Index()).ToText();
}

// Options

void TfwVirtualDBTree::SetDBOptions(TDBVTOptions options)
{
    CloseEditor(true);
    const TDBVTOptions before = std::exchange(options_, SettleOptions(options_, options));
    const TDBVTOptions changed = before ^ options_, added = changed & options_;
    TfwGridDataController& data = View().DataController;
    data.SyncMode = Has(dboTrackCursor);
    data.ReadOnly = Has(dboReadOnly);
    if (changed & dboShowChecks) {
        if (Has(dboShowChecks))
            SetMarks([this](TfwTreeListNode node) { return IsChecked(node) ? CheckState::Checked : CheckState::Unchecked; },
                [this](TfwTreeListNode node) { SetChecked(node, !IsChecked(node)); });
        else
            SetMarks({}, {});
    }
    // Changes missed while not followed are caught up here. This path reloads and so drops the
    // ticks, as does a switch of structure; RefreshTree below keeps them.
    const bool follows = readingPending_ && (added & kTracking);
    if (follows || ((changed & dboPathStructure) && Has(dboTrackActive)))
        LinkActiveChanged();
    else if (isRead_)
        RefreshTree();
    if ((added & dboTrackCursor) && link_.Active()) NodeOf(link_.GetDataSet()->RecNo() - 1).Focus();
}

// Boxes

bool TfwVirtualDBTree::IsChecked(TfwTreeListNode node) const { return checked_.contains(View().DataController.BookmarkOf(node.Record())); }

bool TfwVirtualDBTree::SetChecked(TfwTreeListNode node, bool checked)
{
    // Nothing to change counts as success, a missing node as refusal.
    if (!node || IsChecked(node) == checked) return bool(node);
    const bool allowed = Has(dboShowChecks) && Has(dboAllowChecking) && (!OnChecking || OnChecking(node));
    if (!isReading_ && !allowed) return false;
    const Bookmark record = View().DataController.BookmarkOf(node.Record());
    if (checked)
        checked_.insert(record);
    else
        checked_.remove(record);
    // While reading, a tick neither spreads to children nor calls OnChecked; RefreshTree refreshes
    // the view once at its end.
    if (isReading_) return true;
    // Only ticking spreads, unticking leaves the children alone. Each child asks OnChecking for
    // itself, and its refusal doesn't undo the parent.
    if (checked && Has(dboCheckChildren))
        for (const TfwTreeListNode child : node.Children()) SetChecked(child, true);
    if (!Has(dboViewAll)) View().DataController.Refresh(); // it may have to go
    viewport()->update();
    if (OnChecked) OnChecked(node);
    return true;
}

// Writing

bool TfwVirtualDBTree::CanWriteToDataSet(TfwTreeListNode node, TDBVTChangeMode mode) const
{
    if (Has(dboReadOnly) || !isRead_ || !View().DataController.CanEdit()) return false;
    const auto takes = [this](const QString& name) {
        const Field* const field = name.isEmpty() ? nullptr : link_.GetDataSet()->FindField(name);
        return field && field->Kind() == FieldKind::Data && !field->ReadOnly;
    };
    if (mode == dbcmEdit) return takes(fields_.ViewFieldName) && (!OnWritingDataSet || OnWritingDataSet(node));
    // In a flat list nothing can go below a node, so only the top is accepted.
    if (Has(dboListView)) return !node;
    // One writable structure field is enough, but with dboWriteLevel the level must be writable as
    // well.
    const bool takesPath = (Has(dboPathStructure) || Has(dboWriteSecondary)) && takes(fields_.PathFieldName);
    const bool takesParent = (Has(dboParentStructure) || Has(dboWriteSecondary)) && takes(fields_.ParentFieldName);
    return (takesPath || takesParent) && (!Has(dboWriteLevel) || takes(fields_.LevelFieldName));
}

void TfwVirtualDBTree::PostEdited()
{
    // The call was queued, so another editor may be open by now; then nothing is posted.
    if (!Editor()) View().DataController.Post();
}

bool TfwVirtualDBTree::InsertBeside(TfwTreeListNode) { return CanWriteToDataSet({}, dbcmInsert) && View().DataController.Insert(); }

bool TfwVirtualDBTree::MayDrop(QObject* source, TfwTreeListNode target) const
{
    return CanWriteToDataSet(target, dbcmStructure) && TfwDBTreeList::MayDrop(source, target);
}

bool TfwVirtualDBTree::MoveNode(TfwTreeListNode node, TfwTreeListNode parent)
{
    // Below itself the branch would lose its connection to the top.
    if (!node || node == parent || View().DataController.IsBelow(parent.Record(), node.Record())) return false;
    if (!CanWriteToDataSet(parent, dbcmStructure)) return false;
    QString path;
    // Climbs from the parent, putting each key in front: "3", then "1.3".
    for (TfwTreeListNode above = parent; above; above = above.Parent())
        path = path.isEmpty() ? KeyText(above) : KeyText(above) + '.' + path;
    // The whole branch is collected before the first write, since writing may rearrange the nodes.
    // Bookmarks find the records afterwards.
    std::vector<Place> places;
    const Variant key = parent ? Variant(KeyText(parent)) : Variant();
    AddPlaces(node, {.record = {}, .parent = key, .path = path, .level = parent ? parent.Level() + 1 : 0}, places);

    DataSet& data = *link_.GetDataSet();
    const auto write = [&] { return std::ranges::all_of(places, [this](const Place& place) { return WritePlace(place); }); };
    data.DisableControls();
    const auto done = qScopeGuard([&] { data.EnableControls(); });
    // Declared after `done`, so it runs before the controls are enabled again. It also runs when a
    // write throws.
    auto undo = qScopeGuard([&] { // records that the transaction has taken back
        data.Cancel();
        if (RunTogether) data.Refresh();
    });
    // Writing ends on the last record of the branch; this returns to the moved node, which
    // AddPlaces put first.
    if (!(RunTogether ? RunTogether(write) : write()) || !data.GotoBookmark(places.front().record)) return false;
    undo.dismiss();
    return true;
}

void TfwVirtualDBTree::AddPlaces(TfwTreeListNode node, const Place& place, std::vector<Place>& places) const
{
    // Parents come before children. If key 5 gets path "1.3" and level 2, its child gets parent 5,
    // path "1.3.5" and level 3.
    places.push_back(place);
    places.back().record = View().DataController.BookmarkOf(node.Record());
    const QString key = KeyText(node);
    for (const TfwTreeListNode child : node.Children())
        AddPlaces(child, {.record = {}, .parent = key, .path = PathBelow(place.path, key), .level = place.level + 1}, places);
}

bool TfwVirtualDBTree::WritePlace(const Place& place)
{
    DataSet& data = *link_.GetDataSet();
    // A field that the options don't ask for, or that has no name, counts as written, so the chain
    // below goes on.
    const auto set = [&](TDBVTOptions when, const QString& name, const Variant& value) {
        return !(options_ & when) || name.isEmpty() || data.FieldByName(name).SetValue(value);
    };
    QString path = place.path;
    if (OnWritePathToDB) OnWritePathToDB(path);
    // The first refusal ends the chain before Post; the record may then still be in edit, which
    // MoveNode cancels.
    return data.GotoBookmark(place.record) && data.Edit() && set(dboPathStructure | dboWriteSecondary, fields_.PathFieldName, path)
        && set(dboParentStructure | dboWriteSecondary, fields_.ParentFieldName, place.parent)
        && set(dboWriteLevel, fields_.LevelFieldName, place.level) && data.Post();
}
