/*
 * Adds the supported child to the dated codes that the base class lists, and passes on changes of
 * reliefs to the other forms in the container. The child columns all hang on the key kdc_kddId,
 * and only the name can be picked; the rest follow from it. Saving a row, or deleting one that
 * holds, ends in TellOthers.
 */
#include "payroll/screens/tax_reliefs.h"
#include "forms/form_container.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"

namespace {

constexpr char kChild[] = "kdc_kddId", kChildName[] = "JmenoLook";
constexpr int kLastWithoutChild = 10; // reliefs with a higher number are for a child
constexpr int kKindsOfRelatives = 132, kIsChild = 1; // a code list, and its number for children

constexpr EditColumn kChildColumns[] = {
    Band("Vyživované dítě"),
    EditColumn{kChildName, "Jméno dítěte", 160}.Picks(kChild, "children", "kddInternalName"),
    EditColumn{"RodCisLook", "Rodné číslo", 90}.Picks(kChild, "children", "kddRC").ReadOnly(),
    EditColumn{"InvalidaLook", "ZTP/P", 50}.Picks(kChild, "children", "kddInvalida").ReadOnly(),
    EditColumn{"PoradiLook", "Pořadí", 55}.Picks(kChild, "children", "kddPoradi").ReadOnly(),
};

int ChildType() { return ShdGlob().FindCodeListId(kKindsOfRelatives, kIsChild); }

}

TfrmOwnedList::Setup TfrmPracPomerDanSlevy::GetSetup() const
{
    Setup setup = TfrmKdcZmenyBase::GetSetup();
    // Joined on the first call only; later calls use the same columns again.
    static const std::vector<EditColumn> columns = JoinColumns(setup.columns, kChildColumns);
    setup.columns = columns;
    return setup;
}

void TfrmPracPomerDanSlevy::MakeLists()
{
    TfrmKdcZmenyBase::MakeLists();
    // Wider than what may be picked: it has the children of all visible people, supported or not,
    // so that a stored key still finds its name. GetLookupFilter narrows the choice to supported
    // children of this person.
    AddList("children",
        QStringLiteral("SELECT * FROM kddRodPrisl WHERE kddTypOsoby_cisId=%1").arg(ChildType()) + OfVisiblePeople("kdd_kdoId"), "kddId");
}

FieldUse TfrmPracPomerDanSlevy::UseOf(const QString& field, int record) const
{
    // Relief number 10 has no use for a child, number 11 lets one be chosen.
    const bool isForChild = ValueAt(record, "CisNumKodLook").ToInt() > kLastWithoutChild;
    return field == kChild && !isForChild ? FieldUse::None : FieldUse::Edited;
}

std::optional<QString> TfrmPracPomerDanSlevy::GetLookupFilter(const QString& column) const
{
    if (column != kChildName) return TfrmKdcZmenyBase::GetLookupFilter(column);
    return QStringLiteral("(kdd_kdoId=%1) AND (kddTypOsoby_cisId=%2) AND (kddVyzivovane=1)").arg(KeyText(GetPersonKey())).arg(ChildType());
}

bool TfrmPracPomerDanSlevy::PrepareCalledForm(FormCall& call)
{
    if (call.fieldNameEnd.compare(QLatin1StringView("_kddId"), Qt::CaseInsensitive) != 0) return TfrmKdcZmenyBase::PrepareCalledForm(call);
    // The called form gets the person from the row in hand, so that it deals with that person's
    // relatives.
    call.handler.SetMasterValue(QStringLiteral("WhereValue"), Rows().Value("kdc_kdoId"));
    call.handled = true;
    return true;
}

bool TfrmPracPomerDanSlevy::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    // Must come before the base class takes the value, which would otherwise be looked up in a
    // list read before the child was added.
    GetList("children").Refresh(); // it may be a new one
    return TfrmKdcZmenyBase::AcceptLookupValue(data, keyField, check);
}

void TfrmPracPomerDanSlevy::TellOthers()
{
    if (Container()) Container()->FireCallbacks(QStringLiteral("RefreshDanSlevy"));
}

void TfrmPracPomerDanSlevy::RowSaved()
{
    TfrmKdcZmenyBase::RowSaved();
    TellOthers();
}

void TfrmPracPomerDanSlevy::DeleteRecord()
{
    // Read before deleting, since afterwards the current row is another one or none.
    const bool held = Rows().Value("Plati").ToBool();
    const int before = Rows().RecordCount();
    TfrmKdcZmenyBase::DeleteRecord();
    // The base class may return without deleting; only a lower count shows that the row has gone.
    // A relief that didn't hold changes nothing for the others.
    if (held && Rows().RecordCount() < before) TellOthers();
}
