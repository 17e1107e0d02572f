/*
 * Keeps what users arrange in grids, tree lists, pivot grids and charts as images, one for each
 * numbered store, in the table _PropertyStore or in a file. The Add methods first name the parts
 * and register their settings with a store; only then can that store be saved or loaded. What
 * plain settings can't express passes through StoreHook as small blocks of bytes. While an image
 * is read, the places of columns are only collected in places_, and Restore applies them at the
 * end. The database path chooses between a user's row and a default row; the file path writes and
 * reads all stores together.
 */
#include "forms/form_storage.h"
#include "base/sql_literals.h"
#include "controls/chart_view.h"
#include "controls/grid.h"
#include "controls/pivot_grid.h"
#include "controls/tree_list.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/forms.h"
#include "forms/open_file.h"
#include "forms/print_link.h"
#include "forms/stored_settings.h"
#include "shell/guard.h"
#include <QDataStream>
#include <QFile>
#include <QSaveFile>
#include <QtEndian>
#include <algorithm>

namespace {

// What a column or view needs besides its plain settings: a sign, a version, then numbers of 32 bits.
constexpr char kSign = '$';
// HookBytes writes this version, and ReadPlaces still reads the orders of numbers used by 1 and 2.
// Whoever changes the order of numbers in a block needs a new version and a branch there for the
// old one.
constexpr char kVersion = 3;

// Reads the numbers of a block one after another, so callers must ask for them in the order of
// writing. It holds only a reference: the bytes must outlive the reader.
class HookReader {
public:
    explicit HookReader(const QByteArray& bytes)
        : bytes_(bytes)
    {
    }
    // 0 stands for a block that is empty, too short or without the sign; callers then leave the
    // component alone. The cast keeps versions above 127 from turning negative.
    int Version() const { return bytes_.size() >= 2 && bytes_[0] == kSign ? uchar(bytes_[1]) : 0; }
    int Number()
    {
        // Past the end the answer is -1 and the position stays, so a block that is cut short gives
        // -1 for each number it lacks.
        if (at_ + 4 > bytes_.size()) return -1;
        at_ += 4;
        return int(qFromLittleEndian<qint32>(bytes_.constData() + at_ - 4));
    }
    QByteArray Text()
    {
        // The length comes first, then the characters. The position isn't moved behind the text,
        // so nothing can be read after it.
        const int length = Number();
        return length > 0 ? bytes_.mid(at_, length) : QByteArray();
    }

private:
    // Reading starts at 2, behind the sign and the version.
    const QByteArray& bytes_;
    qsizetype at_ = 2;
};

// Two bytes of head and four for each number, the lowest byte first on every machine: three
// numbers make 2 + 3 * 4 = 14 bytes.
QByteArray HookBytes(std::initializer_list<int> numbers)
{
    QByteArray bytes;
    bytes += kSign;
    bytes += kVersion;
    for (const int number : numbers) {
        const qint32 little = qToLittleEndian(qint32(number));
        bytes.append(reinterpret_cast<const char*>(&little), 4);
    }
    return bytes;
}

// Decides for saving, loading and resetting alike which row is meant: the default of the object
// group, or the user's own.
bool KeepsDefaults() { return GetApp().IsAdmin() || GetApp().CanEditDefaults(); }

void Tell(const QString& what, const QString& why) { FwMessageDlg(what + '\n' + why, DialogType::Warning); }

constexpr char kFileFilter[] = "Soubor uložení vzhledu formulářů (*.stg)|*.stg";
constexpr quint32 kFileMark = 0x4B565346; // "KVSF"

}

// Setting places from the lowest up makes each land where it belongs.
struct TfwFormStorage::Places {
    // For version 3, col stays -1 here and the real value waits in the map `col`; only version 2
    // fills it.
    struct Banded {
        QPointer<TfwGridColumn> column;
        int band, col, lines, row;
    };
    std::vector<Banded> banded;
    // The maps sort by the stored value, and several columns may share one, such as -1 for a
    // missing number. The pointers turn null if a column is deleted before Apply.
    std::multimap<int, QPointer<TfwGridColumn>> index, col, sort, group;
    std::multimap<int, QPointer<TfwPivotField>> area;

    void Apply()
    {
        // Bands come before the pass over `col` below: for version 3 this loop sets the column
        // index to -1, and that pass then gives the real one.
        for (const Banded& place : banded) {
            if (!place.column) continue;
            place.column->SetBandIndex(place.band);
            place.column->SetColIndex(place.col);
            place.column->SetLineCount(place.lines);
            place.column->SetRowIndex(place.row);
        }
        const auto each = [](const auto& places, void (TfwGridColumn::*set)(int)) {
            for (const auto& [value, column] : places)
                if (column) (column->*set)(value);
        };
        // Stored indexes 2, 0 and 1 are set as 0, 1, 2. Each move goes behind the columns already
        // placed and so doesn't shift them.
        each(index, &TfwGridColumn::SetIndex);
        each(col, &TfwGridColumn::SetColIndex);
        each(sort, &TfwGridColumn::SetSortIndex);
        each(group, &TfwGridColumn::SetGroupIndex);
        for (const auto& [value, field] : area)
            if (field) field->SetAreaIndex(value);
    }
};

TfwFormStorage::TfwFormStorage(const QString& formName)
    : formName_(formName)
{
}

// Defined here because unique_ptr can destroy Places only where the type is complete; the header
// merely declares it.
TfwFormStorage::~TfwFormStorage() = default;

// What is kept

namespace {

// Stored descriptions know columns by these names too.
template <typename Part> void NamePart(Part& part, const QString& list, const QString& fieldName, int index)
{
    // A name that is already set stays. Otherwise view "orders" with field "Price" gives
    // "ordersPrice", and a column without a field at position 3 gives "orders3", which therefore
    // depends on the order of columns at registration.
    if (part.objectName().isEmpty()) part.setObjectName(list + (fieldName.isEmpty() ? QString::number(index) : fieldName));
}

template <typename Settings>
void AddColumns(TfwPropertiesStore& store, TfwGridView& view, const QStringList& sharedEditors, const Settings& settings)
{
    // The settings function gets false for columns whose editor is shared, and true for the
    // others. Names are compared without regard to case, after NamePart has made sure there is
    // one.
    for (int i = 0; i < view.ItemCount(); ++i) {
        TfwGridColumn& column = view.Items(i);
        NamePart(column, view.objectName(), column.FieldName(), i);
        store.Add(column, settings(!sharedEditors.contains(column.objectName(), Qt::CaseInsensitive)));
    }
}

}

// Their editors come from the item repository, and so do their formats.
QStringList TfwFormStorage::SharedEditorColumns() const { return GetForms()->ListRepositoryItemColumns(GetForms()->GetFormID(formName_)); }

void TfwFormStorage::AddGrid(TfwGrid& grid, int store)
{
    const QStringList shared = SharedEditorColumns();
    for (TfwGridView* view : grid.Views()) {
        Store(store).Add(*view, StoredViewSettings(*view));
        AddColumns(Store(store), *view, shared, StoredColumnSettings);
        auto* const chart = dynamic_cast<TfwGridChartView*>(view);
        // The loop doesn't run at all for views that aren't charts, as the pointer is null then.
        for (int i = 0; chart && i < chart->SeriesCount(); ++i) {
            NamePart(chart->Series(i), view->objectName(), chart->Series(i).Data().FieldName(), i);
            Store(store).Add(chart->Series(i), StoredSeriesSettings());
        }
    }
    AddPrintPreview(grid, store);
}

void TfwFormStorage::AddTreeList(TfwCustomTreeList& tree, int store)
{
    // The view must get the tree's name before AddColumns, which builds the names of the columns
    // from it.
    TfwGridView& view = tree.View();
    view.setObjectName(tree.objectName());
    Store(store).Add(view, StoredTreeSettings());
    AddColumns(Store(store), view, SharedEditorColumns(), StoredTreeColumnSettings);
    AddPrintPreview(tree, store);
}

void TfwFormStorage::AddPivotGrid(TfwDBPivotGrid& pivot, int store)
{
    Store(store).Add(pivot, StoredPivotSettings(), &pivot.Data);
    for (int i = 0; i < pivot.Data.FieldCount(); ++i) {
        TfwPivotField& field = pivot.Data.Fields(i);
        NamePart(field, pivot.objectName(), field.FieldName(), i);
        Store(store).Add(field, StoredPivotFieldSettings());
    }
    AddPrintPreview(pivot, store);
}

// Registered with no settings: all that is kept of a chart is the layout that StoreHook gets from
// SaveLayout.
void TfwFormStorage::AddComponent(TfwDBChart& chart, int store) { Store(store).Add(chart, {}); }

void TfwFormStorage::AddPrintPreview(QWidget& list, int store)
{
    // The print link is kept under the list's sake only if the list has a name; one without a name
    // is passed over.
    if (!list.objectName().isEmpty()) Store(store).Add(GetPrintLink(list), {QStringLiteral("PrinterPage")});
}

void TfwFormStorage::AddSize(QWidget& control, int store)
{
    Store(store).Add(control, {QStringLiteral("Height"), QStringLiteral("Width")});
}

void TfwFormStorage::AddProperties(QObject& component, const QStringList& paths, int store)
{
    if (!paths.isEmpty()) Store(store).Add(component, paths);
}

// Called around the storing and restoring of each component. The first matching type decides:
// chart, pivot field, then column or view. For other components both pointers below are null and
// nothing happens.
void TfwFormStorage::StoreHook(Hook hook, QObject& component, QByteArray& bytes)
{
    if (auto* const chart = dynamic_cast<TfwDBChart*>(&component)) {
        if (hook == Hook::AfterStore) bytes = chart->SaveLayout();
        if (hook == Hook::AfterRestore) chart->LoadLayout(bytes);
        return;
    }
    if (auto* const field = dynamic_cast<TfwPivotField*>(&component)) {
        if (hook == Hook::AfterStore) bytes = HookBytes({field->AreaIndex()});
        // Without the check of the version, a field with no stored block would be given the area
        // index -1.
        if (HookReader reader(bytes); hook == Hook::AfterRestore && reader.Version() > 0) places_->area.emplace(reader.Number(), field);
        return;
    }
    auto* const column = dynamic_cast<TfwGridColumn*>(&component);
    auto* const view = dynamic_cast<TfwGridView*>(&component);
    // A column goes by the kind of its view, a view by its own. The flag selects the layout of the
    // block, so storing and restoring must find the same kind.
    const bool banded =
        column ? column->View().GetKind() == TfwGridView::Kind::Banded : view && view->GetKind() == TfwGridView::Kind::Banded;
    switch (hook) {
    case Hook::BeforeStore:
        if (column) {
            // The class name of the column's properties, with its length before it: a name of 10
            // characters makes 2 + 4 + 10 = 16 bytes.
            const QByteArray name = column->GetProperties().ClassName().toLatin1();
            bytes = HookBytes({int(name.size())}) + name;
        }
        break;
    case Hook::BeforeRestore: // before the settings, which are those of this kind
        // With an unknown block or an empty name the column keeps the class it has.
        if (HookReader reader(bytes); column && reader.Version() > 0)
            if (const QByteArray name = reader.Text(); !name.isEmpty()) column->SetPropertiesClass(QString::fromLatin1(name));
        break;
    case Hook::AfterStore:
        // ReadPlaces must read these numbers in just this order: group, sort, then column, band,
        // lines and row, or the plain index where there are no bands.
        if (column && banded)
            bytes = HookBytes({column->GroupIndex(), column->SortIndex(), column->ColIndex(), column->BandIndex(), column->LineCount(),
                column->RowIndex()});
        else if (column)
            bytes = HookBytes({column->GroupIndex(), column->SortIndex(), column->Index()});
        else if (banded)
            bytes = StoreBands(*view);
        break;
    case Hook::AfterRestore:
        // Places of columns are only noted here, since other columns are still to be read. Bands
        // are set at once, so they are there when Apply puts columns into them.
        if (column) {
            column->KeepsWidth = true;
            ReadPlaces(*column, banded, bytes);
        } else if (banded)
            RestoreBands(*view, bytes);
        break;
    }
}

void TfwFormStorage::ReadPlaces(TfwGridColumn& column, bool banded, const QByteArray& bytes)
{
    HookReader reader(bytes);
    const int version = reader.Version();
    // Grouping and sorting lead the block only since version 3; in older ones the first number is
    // already the index or the band.
    if (version >= 3) {
        places_->group.emplace(reader.Number(), &column);
        places_->sort.emplace(reader.Number(), &column);
    }
    if (!banded) {
        if (version >= 1) places_->index.emplace(reader.Number(), &column);
        return;
    }
    // Version 1 holds nothing usable for a banded column, which then stays where it is.
    if (version < 2) return;
    Places::Banded place{&column, -1, -1, -1, -1};
    // The order changed between versions: 3 has column, band, lines, row, while 2 has band,
    // column, lines, row.
    if (version >= 3) places_->col.emplace(reader.Number(), &column);
    place.band = reader.Number();
    if (version == 2) place.col = reader.Number();
    place.lines = reader.Number();
    place.row = reader.Number();
    places_->banded.push_back(place);
}

QByteArray TfwFormStorage::StoreBands(const TfwGridView& view)
{
    // The number of bands, then five numbers for each. mid(2) drops the head that HookBytes puts
    // before every group, so the block has just one. Two bands make 2 + 4 + 2 * 20 = 46 bytes.
    QByteArray bytes = HookBytes({view.Bands.Count()});
    for (int i = 0; i < view.Bands.Count(); ++i) {
        const TfwGridBand& band = view.Bands.Items(i);
        bytes += HookBytes({int(band.FixedKind()), band.BandIndex(), band.ColIndex(), band.Width(), band.Visible()}).mid(2);
    }
    return bytes;
}

void TfwFormStorage::RestoreBands(TfwGridView& view, const QByteArray& bytes)
{
    HookReader reader(bytes);
    if (reader.Version() < 2) return;
    const int count = reader.Number();
    // A band takes 20 bytes, so 46 bytes allow (46 - 2) / 20 = 2 bands. This keeps a damaged count
    // from adding a huge number of them.
    if (count < 0 || count > (bytes.size() - 2) / 20) return;
    while (view.Bands.Count() < count) view.Bands.Add();
    // Bands beyond the stored count stay as they are. The kind is clamped because a damaged
    // number, or -1 for a missing one, may be no value of the enumeration.
    for (int i = 0; i < count; ++i) {
        TfwGridBand& band = view.Bands.Items(i);
        band.FixedKind = FixedKind(std::clamp(reader.Number(), 0, 2));
        band.BandIndex = reader.Number();
        band.ColIndex = reader.Number();
        band.Width = reader.Number();
        band.Visible = reader.Number() != 0;
    }
}

void TfwFormStorage::Restore(int store, const QByteArray& image)
{
    // StoreHook and ReadPlaces write to places_ without a check, so it must exist before Load. It
    // is emptied afterwards, as it is of use for a single image only.
    places_ = std::make_unique<Places>();
    Store(store).Load(image);
    places_->Apply();
    places_.reset();
}

// Where it is kept

namespace {

constexpr char kUserRow[] = "pseDefault=0 AND pse_usgID=@user";
constexpr char kDefaultRow[] = "pseDefault=1";

// `parameters` are those of every statement here; an unused one does no harm.
QString Statement(const char* verb, const char* row, const QString& condition, const char* more = "")
{
    // In SQL a comparison with NULL is never true, so an empty condition needs IS NULL. Parameters
    // sends NULL for it too, which lets the INSERT store what this finds again.
    return QLatin1StringView(verb) + " WHERE pseObjectID=@object AND pse_otgID=@group AND pseStoreID=@store AND pseCondition"
        + QLatin1StringView(condition.isEmpty() ? " IS NULL" : "=@condition") + " AND pseValid<>0 AND " + QLatin1StringView(row)
        + QLatin1StringView(more);
}

std::vector<SqlParameter> Parameters(const QString& objectID, int store, const QString& condition)
{
    // The order matters: FindImage replaces the group by its position, 1.
    return {{"object", objectID}, {"group", GetApp().GetUserObjectGroupID()}, {"store", store},
        {"condition", condition.isEmpty() ? Variant() : Variant(condition)}, {"user", GetApp().GetUserID()},
        {"node", GetApp().GetNodeID()}};
}

}

// The user's own layout, else the default of his object group, else that of the shipped one.
Variant TfwFormStorage::FindImage(const QString& objectID, int store, const QString& condition)
{
    std::vector<SqlParameter> parameters = Parameters(objectID, store, condition);
    const auto read = [&](const char* row) -> Variant {
        // A row emptied by ResetStore still exists; leaving out NULL images lets the search go on
        // to the next default.
        const SqlResult result =
            GetDB().Run(Statement("SELECT pseStore FROM _PropertyStore", row, condition, " AND pseStore IS NOT NULL"), parameters);
        return result.Value();
    };
    // Whoever keeps defaults sees the default, not a row of his own, so he loads the same row that
    // SaveStore writes.
    Variant image = KeepsDefaults() ? Variant() : read(kUserRow);
    if (image.IsNull()) image = read(kDefaultRow);
    // The last step is skipped when the user's group is the base group itself, as the same row has
    // just been read.
    if (!image.IsNull() || GetApp().GetUserObjectGroupID().compare(QLatin1StringView(kBaseObjectGroupID), Qt::CaseInsensitive) == 0)
        return image;
    parameters[1].value = kBaseObjectGroupID;
    return read(kDefaultRow);
}

bool TfwFormStorage::HasStoredLayout(const QString& objectID, int store, const QString& condition)
{
    return !FindImage(objectID, store, condition).IsNull();
}

void TfwFormStorage::LoadStore(const QString& objectID, int store, const QString& condition)
{
    const CursorGuard cursor(CursorKind::Hourglass);
    try {
        if (const Variant image = FindImage(objectID, store, condition); !image.IsNull()) Restore(store, image.ToBytes());
    } catch (const Error& error) {
        Tell(QStringLiteral("Chyba v načítání nastavení.\n"), error.Text());
    }
}

void TfwFormStorage::SaveStore(const QString& objectID, int store, const QString& condition)
{
    const CursorGuard cursor(CursorKind::Hourglass);
    const bool defaults = KeepsDefaults();
    try {
        std::vector<SqlParameter> parameters = Parameters(objectID, store, condition);
        parameters.push_back({"image", Store(store).Save()});
        parameters.push_back({"id", CreateGuidID()});
        // The update and the insert share one transaction. The update also matches a row with an
        // emptied image, so saving after a reset fills that row again instead of adding a second
        // one.
        GetDB().RunInTransaction([&] {
            const SqlResult changed =
                GetDB().Run(Statement("UPDATE _PropertyStore SET pseStore=@image,pseLastNodeID=@node,pseLastUpdated=GETDATE()",
                                defaults ? kDefaultRow : kUserRow, condition),
                    parameters);
            if (changed.affected > 0) return true;
            GetDB().Run(
                QStringLiteral("INSERT INTO _PropertyStore (pseID,pseObjectID,pseStoreID,pseCondition,pse_otgID,pse_usgID,pseDefault,"
                               "pseStore,pseLastNodeID,pseValid,pseLastUpdated) VALUES (@id,@object,@store,@condition,@group,%1,@image,"
                               "@node,1,GETDATE())")
                    .arg(defaults ? "NULL,1" : "@user,0"),
                parameters);
            return true;
        });
    } catch (const Error& error) {
        Tell(QStringLiteral("Chyba v ukládání nastavení."), error.Text());
    }
}

void TfwFormStorage::ResetStore(const QString& objectID, int store, const QString& condition)
{
    // Only the image is emptied, the row stays. FindImage then falls back to the next default; the
    // screen itself isn't changed here. Without a row nothing happens.
    Guarded([&] {
        GetDB().Run(Statement("UPDATE _PropertyStore SET pseStore=NULL,pseLastNodeID=@node,pseLastUpdated=GETDATE()",
                        KeepsDefaults() ? kDefaultRow : kUserRow, condition),
            Parameters(objectID, store, condition));
    });
}

// Files

QString AskLayoutFile(bool save)
{
    const QString name = GetObserver().AskFile({.save = save, .filter = kFileFilter});
    // Only a name for saving gets the ending. An empty one must stay empty, because callers take
    // it for a cancelled choice.
    const bool isNamed = !save || name.isEmpty() || name.endsWith(QLatin1StringView(".stg"), Qt::CaseInsensitive);
    return isNamed ? name : AddEnding(name, "stg");
}

bool WriteLayoutFile(const QString& name, const std::vector<std::pair<int, QByteArray>>& stores)
{
    QSaveFile file(name); // the old file goes only when the new one is whole
    if (!file.open(QIODevice::WriteOnly)) return false;
    QDataStream stream(&file);
    // Fixed so that files don't depend on the Qt in use; ReadLayoutFile must set the same version.
    stream.setVersion(QDataStream::Qt_6_0);
    stream << kFileMark << quint32(stores.size());
    for (const auto& [store, image] : stores) stream << quint16(store) << image;
    // commit comes last and is reached only if all before it succeeded. Otherwise the new content
    // is dropped and the old file stays.
    return stream.status() == QDataStream::Ok && file.flush() && file.commit();
}

LayoutFile ReadLayoutFile(const QString& name)
{
    LayoutFile layouts;
    QFile file(name);
    QDataStream stream(&file);
    stream.setVersion(QDataStream::Qt_6_0);
    quint32 mark = 0, count = 0;
    // If the file can't be opened, the mark stays 0 and the result is no layout.
    if (file.open(QIODevice::ReadOnly)) stream >> mark >> count;
    layouts.isLayout = mark == kFileMark;
    for (quint32 i = 0; layouts.isLayout && i < count; ++i) {
        quint16 store = 0;
        QByteArray image;
        stream >> store >> image;
        // What was read before the damage is kept: with 3 stores announced and the third cut
        // short, two are returned and isWhole stays false. Stopping here also ends the loop early
        // for a false count.
        if (stream.status() != QDataStream::Ok) return layouts;
        layouts.stores.emplace_back(store, image);
    }
    layouts.isWhole = layouts.isLayout;
    return layouts;
}

void TfwFormStorage::SaveToFile()
{
    const QString name = AskLayoutFile(true);
    if (name.isEmpty()) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    std::vector<std::pair<int, QByteArray>> stores;
    // The number of a store is its identity in the file, so a screen must add its stores in the
    // same order for the file to fit later.
    for (int store = 0; store < StoreCount(); ++store) stores.emplace_back(store, Store(store).Save());
    if (!WriteLayoutFile(name, stores)) FwMessageDlg(QStringLiteral("Chyba v ukládání nastavení."), DialogType::Information);
}

void TfwFormStorage::LoadFromFile()
{
    const QString name = AskLayoutFile(false);
    if (name.isEmpty()) return;
    const LayoutFile layouts = ReadLayoutFile(name);
    if (!layouts.isLayout) {
        FwMessageDlg(QStringLiteral("Chyba v načítání nastavení."), DialogType::Information);
        return;
    }
    // A damaged file is still used as far as it goes; the message comes at the end.
    bool isRestored = layouts.isWhole;
    for (const auto& [store, image] : layouts.stores) {
        // For a screen with one store and a file with 0 and 1, store 0 is restored, then the loop
        // ends and the user is told.
        if (store >= StoreCount()) {
            isRestored = false;
            break;
        }
        Restore(store, image);
    }
    if (!isRestored) FwMessageDlg(QStringLiteral("Chyba při obnovení nastavení."), DialogType::Information);
}
