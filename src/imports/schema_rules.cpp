#include "imports/schema_rules.h"
#include "core/db.h"
#include "imports/batches.h"
#include "imports/data_types.h"

void FillUsrDefFromCatalogue(int schema)
{
    GetDB().Run("INSERT INTO importUsrDef (isu_isaId, isu_isId, isuImport, isuMdKodContain, isuDbfField) SELECT isaId, isId, isMandatory, 0, "
                "CASE WHEN isaFormat=2 THEN isDBFieldName END FROM importSchema INNER JOIN importStruct ON isTyp=isaTypDat WHERE @schema IN "
                "(0,isaId) AND NOT EXISTS (SELECT 1 FROM importUsrDef WHERE isu_isaId=isaId AND isu_isId=isId AND "
                "ISNULL(isuMdKodContain,0)=0) ORDER BY isaId, isId",
        {{"schema", schema}});
}
