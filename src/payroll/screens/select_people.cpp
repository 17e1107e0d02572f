/*
 * Offers a caller's list of people in a banded grid and returns the keys of the selected rows. The
 * constructor creates every column from one table without knowing the data. The caller then sets
 * the source, and the first showEvent hides what this list lacks or what doesn't suit its kind.
 * ChoosePeople wraps all these steps for a plain query.
 */
#include "payroll/screens/select_people.h"
#include "core/fw_data_set.h"
#include "core/observer.h"

namespace {

enum PeopleBand { kWho, kWhere };
constexpr const char* kPeopleBands[] = {"Zaměstnanec", "Středisko"};

struct PeopleColumn {
    const char *field, *caption;
    PeopleBand band = kWho;
    const char* notOf = ""; // kinds of lists that never show it
};
// InitColumns compares these three by address, not by text, so the table below must use the
// constants themselves and not literals that read the same.
constexpr const char kPeopleKey[] = "Id", kOrderCode[] = "kdaZakazka", kOutOfRegister[] = "DruhEs";
constexpr PeopleColumn kPeopleColumns[] = {
    {kPeopleKey, ""},
    {"Cislo", "číslo"},
    {"kdoInternalName", "jméno"},
    {"Status", "Stav", kWho, "P"},
    {"DruhPPV", "Druh PPV", kWho, "O"},
    {"kdaPozn", "Poznámka", kWho, "O"},
    {kOutOfRegister, "Mimoevidenční stav"},
    {"Aktivni", "Aktivní"},
    {"hsCislo", "Číslo", kWhere},
    {"hsNazev", "Název", kWhere},
    {kOrderCode, "Zakázka", kWhere},
};

}

TfrmHromVybOsob::TfrmHromVybOsob(const QString& formName, QWidget* parent)
    : TfrmShdSelectGrid(formName, parent, "TfwGridDBBandedTableView")
{
    setWindowTitle(QStringLiteral("Výběr zaměstnanců"));
    resize(fontMetrics().height() * 56, height());
    TfwGridView& view = View();
    while (view.Bands.Count() < int(std::size(kPeopleBands))) view.Bands.Add();
    for (int band = 0; band < int(std::size(kPeopleBands)); ++band) view.Bands.Items(band).Caption = QString::fromUtf8(kPeopleBands[band]);
    for (const PeopleColumn& one : kPeopleColumns) {
        TfwGridColumn& column = view.CreateColumn(one.field);
        column.Caption = QString::fromUtf8(one.caption);
        column.SetBandIndex(one.band);
    }
    view.GetColumnByFieldName("Aktivni")->SetPropertiesClass("TfwCheckBoxProperties");
}

QString TfrmHromVybOsob::Kind() const
{
    const DataSet* list = srcVyber.GetDataSet();
    const Field* kind = list ? list->FindField("Kod") : nullptr;
    // Only the first row is asked, so a list must not mix kinds. An empty list gives "X" even if
    // it has the column.
    return kind && list->RecordCount() > 0 ? list->ValueAt(0, kind->Index()).ToText() : QStringLiteral("X");
}

// The same dialog serves lists with more and with fewer columns.
void TfrmHromVybOsob::InitColumns()
{
    const DataSet* list = srcVyber.GetDataSet();
    const auto has = [&](const char* field) { return list && list->FindField(field); };
    const QString kind = Kind();
    for (const PeopleColumn& one : kPeopleColumns) {
        TfwGridColumn& column = *View().GetColumnByFieldName(one.field);
        const bool never = one.field == kPeopleKey || one.field == kOutOfRegister || kind == QLatin1StringView(one.notOf);
        // A column needs its field in the list and must suit the kind: with "O", DruhPPV stays
        // hidden even if the query returns it. The columns of the second band also depend on
        // hsCislo, so hsNazev alone isn't shown.
        const bool offered = has(one.field) && !never && (one.band != kWhere || has("hsCislo"));
        column.SetHidden(!offered);
        column.SetVisible(offered && one.field != kOrderCode); // who books by orders adds it
    }
    View().Bands.Items(kWhere).Visible = has("hsCislo");
}

void TfrmHromVybOsob::showEvent(QShowEvent* event)
{
    // Done once, at the first show, so the source must be set by then. Later shows leave the
    // columns as they are.
    if (!prepared_) InitColumns();
    prepared_ = true;
    TfrmShdSelectGrid::showEvent(event);
}

QStringList TfrmHromVybOsob::CollectSelected() const
{
    if (View().GetColumnByFieldName(KeyFieldName)) return SelectedValues(KeyFieldName);
    FwMessageDlg(QStringLiteral("Field \"%1\" nenalezen v gridu!").arg(KeyFieldName), DialogType::Error);
    return {};
}

QStringList ChoosePeople(const QString& offered)
{
    TfwDataSet people(offered, {.keyField = "Id", .editable = false});
    // CollectSelected reads the answer from the key's column, so the key has to stay among the
    // fields.
    people.HideKeyField = false;
    people.Refresh();
    // Declared after the data set and therefore destroyed before it, so the grid never outlives
    // its rows.
    TfrmHromVybOsob dialog;
    dialog.srcVyber.SetDataSet(&people.GetDataSet());
    return dialog.Execute() ? dialog.CollectSelected() : QStringList();
}
