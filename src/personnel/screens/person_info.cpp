/*
 * Two editable lists: the types of personal facts, and one person's facts of a single category. A
 * type may refer to up to three lists of values, and these references decide which value fields a
 * fact has, what they are called and what they offer. The kValues table ties these together, and
 * the methods of the facts form walk it or search it instead of treating the three lists one by
 * one. They read the type from the "types" list, which therefore has to be loaded before columns
 * are hidden or rules applied.
 */
#include "personnel/screens/person_info.h"
#include "controls/grid_view.h"
#include "controls/label_edit.h"
#include "core/db.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"

namespace {

// A column with Picks shows a text from the named list, while the key lies in the field given
// first: TypLook displays picName and pin_picId holds the choice.
constexpr EditColumn kTypeColumns[] = {
    EditColumn{"pinId", "Ident", 60}.ReadOnly(),
    EditColumn{"TypLook", "Typ", 180}.Picks("pin_picId", "infoCategories", "picName"),
    {"pinCode", "Kód", 90},
    {"pinName", "Název", 220},
    EditColumn{"TC1Look", "Číselník 1", 200}.Picks("pinType_tcId", "codeLists", "tcNazev"),
    EditColumn{"TC2Look", "Číselník 2", 200}.Picks("pinType2_tcId", "codeLists", "tcNazev"),
    EditColumn{"TSLook", "Číselník 3", 200}.Picks("pin_tsId", "subjectTypes", "tsNazev"),
};

// The number is compared with pin_picId in the queries, so it must agree with the keys in
// pInfoCategory.
constexpr std::pair<const char*, int> kCategories[] = {
    {"frmPerInfoTools", 1}, {"frmPerInfoInjury", 3}, {"frmPerInfoOblig", 4}, {"frmPerInfoMember", 5}, {"frmPerInfoVarious", 6}};
constexpr int kVarious = 6; // typed in the grid alone, by the codes of its types

// The first two columns pick the same key, pie_pinId, once by name and once by code. Plati is
// worked out by the query and has no field in the table to save to.
constexpr EditColumn kFactColumns[] = {
    EditColumn{"pie_pinLook", "Typ", 170}.Picks("pie_pinId", "types", "pinName;pinCode"),
    EditColumn{"pie_pinIdLook", "Kód typu", 80}.Picks("pie_pinId", "types", "pinCode;pinName"),
    EditColumn{"Cis1Look", "Číselník 1", 150}.Picks("pieType_cisId", "values1", "cisPopis"),
    EditColumn{"Cis2Look", "Číselník 2", 150}.Picks("pieType2_cisId", "values2", "cisPopis"),
    EditColumn{"SubjectLook", "Číselník 3", 150}.Picks("pie_subId", "subjects", "subNazev"),
    {"pieName", "Název", 170},
    {"piePrice", "Cena"},
    {"piePrice2", "Cena 2"},
    {"pieDocNo", "Číslo dokladu", 110},
    {"pieDuration", "Doba trvání", 100},
    {"pieDateFrom", "Datum od"},
    {"pieDateTo", "Datum do"},
    {"pieDate2", "Další datum"},
    {"pieDesc", "Popis", 200},
    {"pieDefault", "Výchozí"},
    EditColumn{"Plati", "Platné"}.ReadOnly(),
};

// Where a value comes from: the fact's field, the type's list, and what that is called.
struct ValueList {
    const char *field, *column, *type, *name;
    const char* filter; // of what its list offers
};
// The first row reads: pieType_cisId is shown in Cis1Look, is usable when the type has
// pinType_tcId, and takes its caption from Cis1Nazev. The type and name members must exist in the
// "types" query, the column member in kFactColumns.
constexpr ValueList kValues[] = {{"pieType_cisId", "Cis1Look", "pinType_tcId", "Cis1Nazev", "cis_tcId=%1"},
    {"pieType2_cisId", "Cis2Look", "pinType2_tcId", "Cis2Nazev", "cis_tcId=%1"},
    {"pie_subId", "SubjectLook", "pin_tsId", "SubjNazev", "sub_tsId=%1"}};

// `by` chooses the member to compare, so the same search works from a field's name or from a
// column's name. The result points into the constant table and is nullptr when nothing matches.
const ValueList* FindValue(const QString& name, const char* ValueList::*by)
{
    const auto found = std::ranges::find_if(
        kValues, [&](const ValueList& value) { return name.compare(QLatin1StringView(value.*by), Qt::CaseInsensitive) == 0; });
    return found == std::end(kValues) ? nullptr : &*found;
}

int CategoryOf(const QString& form)
{
    for (const auto& [name, category] : kCategories)
        if (form.compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0) return category;
    // Thrown while the constructor initialises category_, so a form with an unknown name never
    // comes into being.
    throw Error(QStringLiteral("Neznámý seznam „%1“.").arg(form));
}

}

// Types

TfrmEditList::Setup TfrmPerInfo::GetSetup() const { return {"InfoTypes", "pInfo", "pinId", kTypeColumns}; }

QString TfrmPerInfo::GetSQL() const
{
    return QStringLiteral(
        "SELECT * FROM pInfo WHERE pin_picId IN (SELECT picID FROM pInfoCategory WHERE picSystem=0) ORDER BY pin_picId, pinCode");
}

bool TfrmPerInfo::InitForm(const TfwParams& params)
{
    if (!TfrmEditList::InitForm(params)) return false;
    FwRows().AddAutoInc("pInfo", "pinId");
    // Other screens read the types through the shared list, which would otherwise keep its old
    // rows after a save or a deletion.
    Rows().AfterPostLast = Rows().AfterDeleteLast = [](DataSet&) { ShdGlob().Lists().Refresh("infoTypes"); };
    return true;
}

std::optional<QString> TfrmPerInfo::GetLookupFilter(const QString& column) const
{
    // The same condition as in GetSQL: a type moved to a system category would vanish from this
    // list.
    return column == "TypLook" ? QStringLiteral("picSystem = 0") : QString();
}

bool TfrmPerInfo::CheckBeforePost(DataSet& type)
{
    QStringList missing;
    const char* first = nullptr;
    // All gaps are gathered for one message, and the first one is passed on as the field to refuse
    // at. Text of spaces alone counts as missing: with the code " " and no name, the message lists
    // Kód and Název and `first` is pinCode.
    for (const auto& [field, caption] : {std::pair("pin_picId", "Typ"), {"pinCode", "Kód"}, {"pinName", "Název"}}) {
        if (!type.Value(field).ToText().trimmed().isEmpty()) continue;
        if (!first) first = field;
        missing.append(caption);
    }
    return missing.isEmpty() || Refuse(MissingValuesText(missing), first);
}

QString TfrmPerInfo::WhyKept() const { return IsReferenced("pinId", Rows().Value("pinId")) ? QString(kIsReferenced) : QString(); }

// Facts

TfrmPerInfoBase::TfrmPerInfoBase(const FormCreation& creation)
    : TfrmEditList(creation)
    , category_(CategoryOf(creation.formName))
{
}

TfrmEditList::Setup TfrmPerInfoBase::GetSetup() const { return {"Info", "pInfo2Entity", "pieID", kFactColumns}; }

QString TfrmPerInfoBase::GetSQL() const
{
    // Plati is 1 or NULL, never 0, because the CASE has no ELSE. Today's date is stripped of its
    // time so that the comparison goes by whole days.
    return QStringLiteral(
        "SELECT P.*, CASE WHEN CONVERT(DATE, GETDATE()) BETWEEN dbo.acfGetNull2Date(pieDateFrom,0) AND "
        "dbo.acfGetNull2Date(pieDateTo,1) THEN CONVERT(BIT, 1) END AS Plati FROM pInfo2Entity P WHERE pie_pinId IN (SELECT "
        "pinId FROM pInfo WHERE pin_picId=%1) AND pie_kdoId=%2 ORDER BY pieDateFrom, pieID")
        .arg(category_)
        .arg(KeyText(MasterValue("kdoId")));
}

void TfrmPerInfoBase::MakeLists()
{
    // ISNULL supplies a general caption where a type lacks a list, so the three names are filled
    // for every type. ApplyRowRules relies on it to replace the caption left by the previous type.
    AddList("types",
        QStringLiteral("SELECT P.*, ISNULL(A.tcNazev,'Číselník 1') AS Cis1Nazev, ISNULL(B.tcNazev,'Číselník 2') AS Cis2Nazev, "
                       "ISNULL(tsNazev,'Číselník 3') AS SubjNazev FROM pInfo P LEFT JOIN sysTypCis A ON A.tcId=pinType_tcId LEFT JOIN "
                       "sysTypCis B ON B.tcId=pinType2_tcId LEFT JOIN sysTypSubj ON tsId=pin_tsId WHERE pin_picId=%1 ORDER BY pinCode")
            .arg(category_),
        "pinId");
    // Holds the values of all lists that any type refers to, whatever its category;
    // GetLookupFilter narrows them to the list of the record's own type.
    AddList("values1", "SELECT * FROM cisCisel WHERE cis_tcId IN (SELECT pinType_tcId FROM pInfo) ORDER BY cisPopis", "cisId");
    AddList("values2", "SELECT * FROM cisCisel WHERE cis_tcId IN (SELECT pinType2_tcId FROM pInfo) ORDER BY cisPopis", "cisId");
    AddList("subjects", "SELECT * FROM cisSubject WHERE sub_tsId IN (SELECT pin_tsId FROM pInfo) ORDER BY subNazev", "subId");
}

std::vector<Node> TfrmPerInfoBase::MakeRecordPage()
{
    if (category_ == kVarious) return {};
    // ApplyRowRules finds the labels of the second group by "lblgrpCiselniky" and the column's
    // name, so renaming that group or its pickers would leave their captions unchanged.
    return {Group("grpEvidence", "Evidence",
                {Picker("pie_pinLook", "Typ"), Text("pieName", "Název"), Date("pieDateFrom", "Datum od"), Date("pieDateTo", "Datum do")}),
        Group("grpCiselniky", "Přiřazené číselníky",
            {Picker("Cis1Look", "Číselník 1"), Picker("Cis2Look", "Číselník 2"), Picker("SubjectLook", "Číselník 3")}),
        Group("grpDalsi", "Další údaje",
            {Date("pieDate2", "Další datum"), Text("pieDocNo", "Číslo dokladu"), Text("pieDuration", "Doba trvání"),
                Money("piePrice", "Cena"), Money("piePrice2", "Cena 2")}),
        Group("grpPopis", "Popis", {Notes("pieDesc", "").Wide(4)})};
}

// A list that no type of the category uses has no column here.
bool TfrmPerInfoBase::ApplyCallParams(const TfwParams& params, bool repeated)
{
    // Types may have been edited since the last call, and the choice of columns below depends on
    // them.
    for (const char* const list : {"types", "values1", "values2", "subjects"}) GetList(list).Refresh();
    const DataSet& types = GetList("types").GetDataSet();
    for (const ValueList& value : kValues) {
        bool isUsed = false;
        // One type with the list is enough to keep the column. With no types at all, all three are
        // hidden.
        for (int row = 0; row < types.RecordCount(); ++row) isUsed |= !types.ValueAt(row, types.FieldByName(value.type).Index()).IsNull();
        HideColumns({value.column}, !isUsed);
    }
    HideColumns({"pie_pinIdLook"}, category_ != kVarious);
    return TfrmEditList::ApplyCallParams(params, repeated);
}

bool TfrmPerInfoBase::GetParamValue(const QString& name, Variant& value)
{
    if (name.compare(QLatin1StringView(":Filter"), Qt::CaseInsensitive) != 0) return TfrmEditList::GetParamValue(name, value);
    // The filter is the key of the current fact, as text.
    value = ValueAt(CurrentRecord(), "pieID").ToText();
    return true;
}

// Without a type to choose, CheckBeforePost would refuse any new row.
bool TfrmPerInfoBase::CanAdd() const { return TfrmEditList::CanAdd() && GetList("types").GetDataSet().RecordCount() > 0; }

// Ties the new fact to the person whose rows GetSQL selects.
void TfrmPerInfoBase::InitNewRow(DataSet& fact) { fact.SetValue("pie_kdoId", MasterValue("kdoId")); }

Variant TfrmPerInfoBase::OfType(int record, const char* field) const
{
    return GetList("types").GetDataSet().LookupValue("pinId", {ValueAt(record, "pie_pinId")}, field);
}

FieldUse TfrmPerInfoBase::UseOf(const QString& field, int record) const
{
    if (field == "pie_pinId")
        return Rows().State() == DataSetState::Insert && record == CurrentRecord() ? FieldUse::Edited : FieldUse::Shown;
    const ValueList* const value = FindValue(field, &ValueList::field);
    // A value field disappears when the type has no list for it; fields outside kValues are
    // editable.
    return value && OfType(record, value->type).IsNull() ? FieldUse::None : FieldUse::Edited;
}

void TfrmPerInfoBase::FieldChanged(Field& field)
{
    if (field.Name().compare(QLatin1StringView("pie_pinId"), Qt::CaseInsensitive) == 0)
        for (const ValueList& value : kValues) Rows().SetValue(value.field, {});
}

// Columns and labels are called as the lists behind them.
void TfrmPerInfoBase::ApplyRowRules()
{
    for (const ValueList& value : kValues) {
        const Variant name = OfType(CurrentRecord(), value.name);
        // Without a type the captions stay as they were.
        if (name.IsNull()) continue;
        FindItem(value.column)->Caption = name.ToText();
        // The category typed in the grid alone has no record page, so there may be no label to
        // rename.
        if (auto* const label = dynamic_cast<TfwCustomLabel*>(FindControl(Client(), QStringLiteral("lblgrpCiselniky") + value.column)))
            label->SetCaption(name.ToText());
    }
}

std::optional<QString> TfrmPerInfoBase::GetLookupFilter(const QString& column) const
{
    const ValueList* const value = FindValue(column, &ValueList::column);
    // For a type whose pinType_tcId is 12, Cis1Look offers the rows with cis_tcId=12. Columns
    // outside kValues get an empty filter.
    return value ? QString(value->filter).arg(OfType(CurrentRecord(), value->type).ToInt()) : QString();
}

// A type without that list has nothing to open.
bool TfrmPerInfoBase::PrepareCalledForm(FormCall& call)
{
    // Searched by the stored field, not by the column as in GetLookupFilter.
    const ValueList* const value = FindValue(call.fieldName, &ValueList::field);
    if (!value) return TfrmEditList::PrepareCalledForm(call);
    const Variant list = OfType(CurrentRecord(), value->type);
    if (list.IsNull()) return false;
    call.handler.SetMasterValue("TypCis", list);
    call.handled = true;
    return true;
}

bool TfrmPerInfoBase::CheckBeforePost(DataSet& fact)
{
    // The type is the only required value, and it has to be right at the first save because UseOf
    // locks it afterwards.
    return !fact.Value("pie_pinId").IsNull() || Refuse(QStringLiteral("Položka %1 musí být vyplněna!").arg("\"Typ\""), "pie_pinId");
}

QString TfrmPerInfoBase::WhyKept() const { return IsReferenced("pieID", Rows().Value("pieID")) ? QString(kIsReferenced) : QString(); }
