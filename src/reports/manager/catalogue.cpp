#include "reports/manager/catalogue.h"
#include "core/app.h"
#include "core/repository_items.h"
#include "reports/engine/elements.h"

std::optional<StoredReport> FindStoredReport(const QString& code)
{
    const SqlResult found =
        GetDB().Run("SELECT repID,rep_frmID,rep_rptID,lntShortText,lntShortcut,repTemplate,repAvoidEditExport,frmEverybody FROM _Reports "
                    "INNER JOIN _Forms"
                    " ON frmID=rep_frmID LEFT JOIN _LangText ON lntObjectID=frmID AND lnt_obtID=3 AND lnt_lngID=@language"
                    " WHERE frmName=@code AND frmType=1 AND frmValid<>0 AND repValid<>0",
            {{"language", GetApp().GetLanguageID()}, {"code", code}});
    const ResultSet& rows = found.sets.at(0);
    if (rows.Rows() == 0) return {};
    const auto text = [&](int column) { return rows.At(0, column).ToText().trimmed(); };
    StoredReport report{text(0), text(1), int(rows.At(0, 2).ToInt()), text(3), text(4), rows.At(0, 7).ToBool(), rows.At(0, 6).ToBool(), {}};
    report.layout = StoredLayout(rows.At(0, 5).ToBytes());
    return report;
}

QString StoredLayout(const QByteArray& repTemplate)
{
    const QString layout = QString::fromUtf8(repTemplate).trimmed(), head = layout.section('\n', 0, 0);
    const bool isOurs =
        head.startsWith("object ", Qt::CaseInsensitive) && head.section(':', 1).trimmed().compare("FwReport", Qt::CaseInsensitive) == 0;
    return isOurs ? layout : QString();
}

namespace {

void SetTexts(LayoutNode& node, const QHash<QString, QString>& texts)
{
    const auto text = texts.constFind(node.name.toLower());
    if (text != texts.cend() && HasWords(node)) node.values["Text"] = *text; // a field may be called like its caption
    for (LayoutNode& child : node.children) SetTexts(child, texts);
}

}

QHash<QString, QString> ReadReportTexts(const QString& frmID, int language)
{
    const SqlResult found =
        GetDB().Run("SELECT frcFieldName,COALESCE(NULLIF(rtlText,''),NULLIF(lntShortText,''),lntLongText) FROM _FormControls"
                    " LEFT JOIN _ItemRepository I ON iryID="
                + RepositoryItemOf("frcIryCode")
                + " LEFT JOIN _LangText ON lnt_lngID=@language AND lntObjectID=CASE WHEN frcIryCode IS NULL THEN frcID ELSE iryID END AND"
                  " lnt_obtID=CASE WHEN frcIryCode IS NULL THEN 4 ELSE 17 END"
                  " LEFT JOIN _ReportTextsLang ON rtl_frcID=frcID AND rtl_lngID=@language AND rtlValid<>0"
                  " WHERE frc_frvID=@form AND frcValid<>0",
            {{"language", language}, {"form", frmID}});
    const ResultSet& rows = found.sets.at(0);
    QHash<QString, QString> texts;
    for (int row = 0; row < rows.Rows(); ++row)
        if (!rows.At(row, 1).IsEmpty()) texts.insert(rows.At(row, 0).ToText().toLower(), rows.At(row, 1).ToText());
    return texts;
}

void Translate(LayoutNode& layout, const QString& frmID, int language) { SetTexts(layout, ReadReportTexts(frmID, language)); }
