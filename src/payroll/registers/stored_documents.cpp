/*
 * Finds the valid documents of a record and holds up its deletion while there are any: the text
 * from ValidDocuments is what MayLeaveDocuments judges and shows.
 */
#include "payroll/registers/stored_documents.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/query_rows.h"

QString FileStoreAddress()
{
    constexpr int kOutsideServices = 13, kStoreAddress = 13001; // setting group, setting
    return TrimRightSet(GetApp().GetParam(kOutsideServices, kStoreAddress).ToText().trimmed(), QStringLiteral("/"));
}

QString ValidDocuments(const char* owner, const Variant& key)
{
    QStringList names;
    // A column name can't be a parameter and goes into the text itself, so `owner` has to be a
    // fixed name from the code.
    for (QueryRows document(
             QStringLiteral("SELECT fstFileName FROM FileStoreTab WHERE %1=@key AND ISNULL(fstDeleted,0)=0 ORDER BY fstFileName")
                 .arg(owner),
             {{"key", key}});
         document.Next();)
        names.append(document.Text("fstFileName"));
    return names.isEmpty() ? QString() : "\r\nDokumenty: " + names.join(", ");
}

bool MayLeaveDocuments(const QString& documents)
{
    // Without a store address, documents that were found don't hold up the deletion.
    if (documents.isEmpty() || FileStoreAddress().isEmpty()) return true;
    FwMessageDlg(QStringLiteral("Záznam nelze zrušit, v úložišti má platné dokumenty. Nejdřív je zneplatněte.\r\n") + documents,
        DialogType::Warning);
    return false;
}
