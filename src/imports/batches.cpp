#include "imports/batches.h"
#include "core/db.h"
#include "exports/batch.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr char kOfImports[] = "eip_eifId IN (SELECT eifId FROM eiFormats WHERE eifSkupina='IMPORT')";

int Count(const QString& sql, const std::vector<SqlParameter>& parameters)
{
    return int(GetDB().Run(sql, parameters).sets.at(0).At(0, 0).ToInt());
}

}

int NextImportBatch()
{
    GetDB().Run("UPDATE eiFormats SET eifPopis=eifPopis WHERE eifSkupina='IMPORT'"); // two imports at once would take one number
    if (Count("SELECT COUNT(*) FROM cisObdobi WHERE obdId=@month AND obdAktualni=1 AND obdStav<2",
            {{"month", ShdGlob().CurrentPeriod().obdId}})
        == 0)
        throw Error(QStringLiteral("Období %1 mezitím někdo uzavřel.").arg(ShdGlob().CurrentPeriod().obdId));
    return Count(QStringLiteral("SELECT ISNULL(MAX(eipHodnI1),0)+1 FROM eiParams WHERE ") + kOfImports, {});
}

int WriteBatchRow(const ImportBatch& batch)
{
    return AddBatch({.format = ReadExportFormats("IMPORT", "IMPORT").at(0),
        .period = ShdGlob().CurrentPeriod().obdId,
        .fkId = batch.schema,
        .fileName = batch.source,
        .values = {
            {"eipHodnI1", batch.number}, {"eipHodnI2", batch.dataType}, {"eipPocExp", batch.rows}, {"eipRetMessage", batch.protocol}}});
}

bool IsImported(const ImportSchema& schema, const QString& stagedBatch)
{
    return Count(QStringLiteral("SELECT COUNT(*) FROM eiParams WHERE eipHodnI2=@type AND eipObdobi=@month AND eipFileName=@batch AND "
                                "ISNULL(eipHodnB1,0)=0 AND ")
                   + kOfImports,
               {{"type", schema.dataType}, {"month", ShdGlob().CurrentPeriod().obdId}, {"batch", stagedBatch}})
        > 0;
}
