// Corrections of code lists, calendars and settings.
#include "payroll/registers/code_lists.h"
#include "base/code_pages.h"
#include "core/app.h"
#include "core/db.h"
#include "payroll/corrections/adjustment.h"
#include <QFile>

namespace adjustments {

// What the accounting interface exchanges, by customer.
void IFSParams(Adjustment& adjustment)
{
    struct Item {
        const char* type;
        int side;
        const char* name;
        int kind;
        std::initializer_list<int> installations; // which exchange it
    };
    const Item kItems[] = {
        {"S", 0, "ZAMEST", 2, {4, 5, 83, 110, 112, 113, 114, 123, 141}},
        {"Z", 0, "COMPANY_PERSON", 0, {4, 5, 83, 110, 112, 113, 114, 123, 141}},
        {"Z", 1, "WORK_SCHED_ASSIGN", 0, {4, 83, 110, 112, 113, 114, 123, 141}},
        {"Z", 2, "EMP_EMPLOYED_TIME", 0, {5, 110, 123}},
        {"Z", 3, "COMPANY_PERS_ASSIGN", 0, {4, 5, 83, 110, 112, 113, 114, 123, 141}},
        {"Z", 4, "EMP_JOB_ASSIGN", 0, {110, 123}},
        {"Z", 5, "COMP_PERS_PROP", 0, {4, 110, 112, 113, 114, 123, 141}},
        {"Z", 6, "COMM_METHOD", 0, {112, 113, 114}},
    };
    const ResultSet found = adjustment.Rows("SELECT MAX(ifsId), SUM(CASE WHEN ifsParamType='Z' THEN 1 ELSE 0 END) FROM ifsParams");
    qint64 id = found.At(0, 0).ToInt();
    if (id == 0 || found.At(0, 1).ToInt() > 0) return;
    const int installation = GetApp().GetInstallationType();
    for (const Item& item : kItems) {
        const bool exchanged = std::ranges::count(item.installations, installation) > 0;
        GetDB().Run("INSERT INTO ifsParams (ifsId, ifsParamType, ifsStrana, ifsItem, ifsPmItem, ifsPmItemType) VALUES (@id, @type, @side, "
                    "@name, @exchanged, @kind)",
            {{"id", ++id}, {"type", item.type}, {"side", item.side}, {"name", item.name}, {"exchanged", exchanged ? "True" : "False"},
                {"kind", item.kind}});
    }
}

void DoplnDnyDoCisObdobi(Adjustment& adjustment)
{
    const ResultSet open = adjustment.Rows("SELECT obdId FROM cisObdobi WHERE obdStav<2 ORDER BY obdId");
    for (int row = 0; row < open.Rows(); ++row) GetDB().Run("EXEC acpObdobi_Insert @id, 0", {{"id", open.At(row, 0)}});
}

// The hours of a calendar's month; holidays count as the first shift.
void PracKalDoplnFondPd(Adjustment&)
{
    constexpr int kDays = 31;
    QStringList days;
    for (int day = 1; day <= kDays; ++day)
        days.append(QStringLiteral("CASE WHEN pkbPocKd<%1 THEN 0 WHEN pkbD%2<0 THEN ISNULL(pkbSmena1,0) ELSE ISNULL(pkbD%2,0) END")
                        .arg(day)
                        .arg(day, 2, 10, QLatin1Char('0')));
    GetDB().Run(QStringLiteral("UPDATE C SET pkbFondPd=hours FROM pkbPracRozvrh C INNER JOIN (SELECT pkbId AS id, %1 AS hours FROM "
                               "pkbPracRozvrh) S ON id=pkbId WHERE pkbFondPd IS NULL OR pkbFondPd<>hours")
                    .arg(days.join('+')));
}

void UPR_2512_CZEM(Adjustment&)
{
    const QString name = GetApp().GetAppPath() + QStringLiteral("CZEM2025.csv");
    QFile file(name);
    if (!file.open(QIODevice::ReadOnly)) throw Error(QStringLiteral("Nenalezen soubor \"%1\"").arg(name));
    int count = 0;
    for (const QString& line : DecodeText(file.readAll()).split('\n')) {
        if (line.trimmed().isEmpty()) continue;
        AddCountry(line.trimmed().split(';'));
        ++count;
    }
    if (count == 0) throw Error(QStringLiteral("Nepřenesl se žádný záznam"));
}

// Definitions of imports for fields that their schema can't have, and doubled ones. A workbook has a column for each wage code.
void OpravaImportUsrDef(Adjustment&)
{
    GetDB().Run(
        "DELETE D FROM importUsrDef D WHERE NOT EXISTS (SELECT 1 FROM importSchema INNER JOIN importStruct ON isTyp=isaTypDat WHERE "
        "isaId=D.isu_isaId AND isId=D.isu_isId) OR EXISTS (SELECT 1 FROM importUsrDef F WHERE F.isu_isaId=D.isu_isaId AND "
        "F.isu_isId=D.isu_isId AND ISNULL(F.isu_mdkodId,0)=ISNULL(D.isu_mdkodId,0) AND F.isuId<D.isuId)");
}

}
