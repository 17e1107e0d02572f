#include "payroll/registers/code_lists.h"
#include "base/formats.h"
#include "core/db.h"
#include "payroll/calc/parameters.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/references.h"
#include <algorithm>

namespace {

constexpr CodeTable kCodeTables[] = {
    {1, "cisBanka", "banId", "banKod", "banKod", "banks"},
    {kOccupationList, "cisKzam", "kzamKod", "kzamKod", "kzamKod", "occupations"},
    {3, "cisIcse", "icseKod", "icseKod", "icseKod", "employmentStatuses"},
    {4, "cisSkolZam", "ckspKod", "ckspKod", "ckspKod", "schoolStaff"},
    {kFieldOfStudyList, "cisKkov", "kkovId", "kkovId", "kkovId", "fieldsOfStudy"},
    {6, "cisNuts", "nutsKod", "nutsKod", "nutsKod", "regions"},
    {7, "cisOkec", "okecId", "okecId", "okecId", "activities"},
    {8, "cisPForm", "pfmId", "pfmId", "pfmId", "legalForms"},
    {9, "cisFinKont", "fikId", "fikId", "fikId", "financialControls"},
    {10, "cisZem", "czemKod", "czemKod", "czemNazev", "countries"},
    {11, "cisPsc", "pscKod", "pscKod", "pscKod", "postcodes"},
};

constexpr int kListNameLength = 50;
constexpr int kUnitLength = 5, kUnitLevel = 0; // of occupations: only units are chosen

bool Refuse(IfwDEO& row, const QString& why, const QString& field)
{
    row.FieldByName(field).FocusControl();
    row.Refusal = why;
    return false;
}

bool RequireTexts(IfwDEO& row, const QStringList& fields)
{
    QStringList labels;
    QString missing;
    for (const QString& field : fields) {
        labels.append('"' + row.FieldByName(field).Label() + '"');
        if (missing.isEmpty() && row.Value(field).ToText().trimmed().isEmpty()) missing = field;
    }
    return missing.isEmpty() || Refuse(row, QStringLiteral("Položka %1 musí být vyplněna!").arg(labels.join(" a ")), missing);
}

QString ListNameText(const QString& name) { return GetDB().FormatString(name.trimmed().left(kListNameLength)); }

void SetShareCodes(DataSet& entry)
{
    entry.SetValue("cisKod", "PU");
    entry.SetValue("cisNumKod", 2);
}

bool CheckOccupation(IfwDEO& unit)
{
    const QString code = unit.Value("kzamKod").ToText();
    if (code.toInt() == 0) return Refuse(unit, QStringLiteral("Mimo povolené zadání!!!"), "kzamKod");
    if (code.size() != kUnitLength) return Refuse(unit, QStringLiteral("Chybná velikost (5 znaků)"), "kzamKod");
    const QString group = code.left(kUnitLength - 1);
    if (!GetDB().Exists("cisKzam WHERE kzamKod=@group", {{"group", group}}))
        return Refuse(unit, QStringLiteral("Nenalezena nadřízená podskupina %1").arg(group), "kzamKod");
    unit.SetValue("kzamParent", group);
    unit.SetValue("kzamUroven", kUnitLevel);
    return true;
}

}

const CodeTable* FindCodeTable(int list)
{
    const auto found = std::ranges::find(kCodeTables, list, &CodeTable::list);
    return found == std::end(kCodeTables) ? nullptr : found;
}

// Lists

QString CodeListTypesSQL(bool withInternal)
{
    return QStringLiteral(
        "SELECT tcId, tcNazev, tcDruh, CONVERT(BIT, CASE WHEN tcDruh<2 THEN 1 ELSE 0 END) AS Systemovy FROM (SELECT tcId, "
        "tcNazev, tcDruh FROM sysTypCis WHERE tcId>99 AND tcDruh>=%1 UNION ALL SELECT cisNumKod, cisPopis, cisPristup FROM "
        "cisCisel WHERE cis_tcId=1) T ORDER BY tcNazev")
        .arg(withInternal ? 0 : 1);
}

int AddUserList(const QString& name)
{
    int list = 0;
    const bool isAdded = GetDB().RunInTransaction([&] {
        const int last = int(GetDB().GetInt("SELECT MAX(tcId) FROM sysTypCis"));
        list = std::max(last + 1, kFirstUserList);
        return last >= 0
            && GetDB().ExecSQL(QStringLiteral("INSERT INTO sysTypCis (tcId, tcNazev, tcDruh) VALUES (%1, %2, %3)")
                                   .arg(QString::number(list), ListNameText(name), QString::number(kUserKind)));
    });
    return isAdded ? list : 0;
}

bool RenameUserList(int list, const QString& name)
{
    return GetDB().ExecSQL(QStringLiteral("UPDATE sysTypCis SET tcNazev=%1 WHERE tcId=%2 AND tcId>=%3")
                               .arg(ListNameText(name), QString::number(list), QString::number(kFirstUserList)));
}

bool DeleteUserList(int list)
{
    return GetDB().RunInTransaction([list] {
        if (IsReferenced("tcId", list)) throw Error(kIsReferenced);
        return GetDB().ExecSQL(QStringLiteral("DELETE FROM sysTypCis WHERE tcId=%1 AND tcId>=%2").arg(list).arg(kFirstUserList));
    });
}

// Entries

bool IsOwnEntry(const Variant& access) { return access.ToInt() == kUserKind; }

bool AddMissingEducation()
{
    return GetDB().ExecSQL(
        QStringLiteral("INSERT INTO cisCisel (cis_tcId, cisKod, cisNumKod, cisPopis, cisPouzit, cisPristup, cisObdobiOd, "
                       "cisObdobiDo) SELECT 190, 'Z', 99, 'nerelevantní', 1, 1, %1, %2 WHERE NOT EXISTS (SELECT * FROM "
                       "cisCisel WHERE cis_tcId=190 AND cisKod='Z')")
            .arg(kFirstObdobi)
            .arg(kLastObdobi));
}

void AddCountry(const QStringList& fields)
{
    const auto field = [&](int index) { return fields.value(index).isEmpty() ? Variant() : Variant(fields[index]); };
    GetDB().Run("INSERT INTO cisCZEM (czemKodN3, czemKodA2, czemKodA3, czemNazev, czemNazevZkrac, czemNazevA, czemNazevAZkrac, "
                "czemPouzit) VALUES (@n3, @a2, @a3, @name, @short, @english, @shortEnglish, (SELECT czemPouzit FROM cisZem WHERE "
                "czemKod=@a2))",
        {{"n3", field(0)}, {"a2", field(1)}, {"a3", field(2)}, {"name", field(3)}, {"short", field(4)}, {"english", field(5)},
            {"shortEnglish", field(6)}});
}

void InitCodeListEntry(DataSet& entry, int list)
{
    entry.SetValue("cis_tcId", list);
    entry.SetValue("cisPristup", kUserKind);
    entry.SetValue("cisPouzit", true);
    entry.SetValue("cisObdobiOd", kFirstObdobi);
    entry.SetValue("cisObdobiDo", kLastObdobi);
    if (list == kShareOfBaseList) SetShareCodes(entry);
}

void DescribeShareOfBase(DataSet& entry)
{
    entry.SetValue(
        "cisPopis", Formats::Current().FormatNumber(entry.Value("cisNumVal").ToDouble()) + QStringLiteral("% z vyměřovacího základu"));
}

bool CheckCodeListEntry(IfwDEO& entry)
{
    if (!RequireTexts(entry, {"cisPopis"})) return false;
    if (entry.Value("cis_tcId").ToInt() == kShareOfBaseList && IsOwnEntry(entry.Value("cisPristup"))) SetShareCodes(entry);
    return true;
}

bool CheckCodeTableRow(IfwDEO& row, const CodeTable& list)
{
    const bool isOccupation = list.list == kOccupationList;
    if (!RequireTexts(row, isOccupation ? QStringList{"kzamKod", "kzamNazev"} : QStringList{list.codeField})) return false;
    const Field& code = row.FieldByName(list.codeField);
    const bool isNew = row.State() == DataSetState::Insert;
    if (isNew || code.IsChanged()) {
        if (isOccupation && !CheckOccupation(row)) return false;
        if (GetDB().Exists(QStringLiteral("%1 WHERE %2=@code").arg(list.table, list.codeField), {{"code", code.Value()}}))
            return Refuse(row, QStringLiteral("Duplicitní údaj \"'%1'\"").arg(code.Label()), list.codeField);
        if (!isNew && qstrcmp(list.codeField, list.keyField) == 0 && IsReferenced(list.keyField, code.OldValue()))
            return Refuse(row, QStringLiteral("Kód nelze změnit, pravděpodobně na něj existuje odkaz."), list.codeField);
    }
    return !isOccupation || !row.Value("kzamPouzit").ToBool() || row.Value("kzamUroven").ToInt() == kUnitLevel
        || Refuse(row, QStringLiteral("Pro výběr lze použít pouze úroveň 0!"), "kzamPouzit");
}

QString WhyCodeStays(const QString& keyField, const Variant& key)
{
    const auto isParameter = [&] { // they name entries without saying so in the column's name
        return GetDB().Exists("mzdParams WHERE parValFkId=@key AND par_tpId<>@reduction",
            {{"key", key}, {"reduction", int(payroll::parameter::wageReduction)}}); // its key is a year
    };
    return IsReferenced(keyField, key) || (keyField == "cisId" && isParameter()) ? QString::fromUtf8(kIsReferenced) : QString();
}
