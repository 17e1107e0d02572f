#include "reports/manager/catalogue.h"
#include "core/app.h"
#include "core/db.h"
#include <QHash>

std::optional<StoredReport> FindStoredReport(const QString& code)
{
    const SqlResult found =
        GetDB().Run("SELECT repID,rep_frmID,rep_rptID,lntShortText,lntShortcut,repTemplate FROM _Reports INNER JOIN _Forms"
                    " ON frmID=rep_frmID LEFT JOIN _LangText ON lntObjectID=frmID AND lnt_obtID=3 AND lnt_lngID=@language"
                    " WHERE frmName=@code AND frmType=1 AND frmValid<>0 AND repValid<>0",
            {{"language", GetApp().GetLanguageID()}, {"code", code}});
    const ResultSet& rows = found.sets.at(0);
    if (rows.Rows() == 0) return {};
    const auto text = [&](int column) { return rows.At(0, column).ToText().trimmed(); };
    StoredReport report{text(0), text(1), int(rows.At(0, 2).ToInt()), text(3), text(4), {}};
    const QString layout = QString::fromUtf8(rows.At(0, 5).ToBytes()).trimmed();
    const QString head = layout.section('\n', 0, 0);
    if (head.startsWith("object ", Qt::CaseInsensitive) && head.section(':', 1).trimmed().compare("FwReport", Qt::CaseInsensitive) == 0)
        report.layout = layout;
    return report;
}

namespace {

void SetTexts(LayoutNode& node, const QHash<QString, QString>& texts)
{
    const auto text = texts.constFind(node.name.toLower());
    if (text != texts.cend() && node.values.contains("Text")) node.values["Text"] = *text;
    for (LayoutNode& child : node.children) SetTexts(child, texts);
}

}

void Translate(LayoutNode& layout, const QString& frmID, int language)
{
    const SqlResult found =
        GetDB().Run("SELECT frcFieldName,COALESCE(rtlText,lntShortText,lntLongText) FROM _FormControls LEFT JOIN _LangText"
                    " ON lntObjectID=frcID AND lnt_obtID=4 AND lnt_lngID=@language LEFT JOIN _ReportTextsLang ON"
                    " rtl_frcID=frcID AND rtl_lngID=@language AND rtlValid<>0 WHERE frc_frvID=@form AND frcValid<>0",
            {{"language", language}, {"form", frmID}});
    QHash<QString, QString> texts;
    for (int row = 0; row < found.sets.at(0).Rows(); ++row)
        if (!found.sets[0].At(row, 1).IsEmpty())
            texts.insert(found.sets[0].At(row, 0).ToText().toLower(), found.sets[0].At(row, 1).ToText());
    SetTexts(layout, texts);
}
