// Overviews that administrators define: a query, and what shows its rows. Reading and saving them, without windows.
#pragma once
#include "forms/viewer_structure.h"
#include <memory>

class IfwDEO;
class IfwParamProvider;

struct Overview {
    QString id, formName, name, note; // its form; the name in the user's language
    QString gridView, command; // keys of its other rows
    Variant connection; // null: this database
    ViewerKind kind = ViewerKind::Table;
    QString settings; // of its kind
    QString sql;
};

// Names of settings. Each entry ends with "#": "TVID=kzamKod#TVParent=kzamParent#".
constexpr char kTreeKey[] = "TVID", kTreeParent[] = "TVParent", kTreeRoot[] = "TVRootval", kChartKind[] = "CVType",
               kChartCategories[] = "CVCateg", kChartSeries[] = "CVSeries"; // series are joined by ";"
constexpr char kNoRoot[] = "{NULL}", kBarChart[] = "DB", kColumnChart[] = "DC";
constexpr char kOverviewFailed[] = "Chyba při načítání podkladového dotazu gridu.\r\n"; // and why
QString OverviewSetting(const QString& settings, const QString& name); // empty when missing
void SetOverviewSetting(QString& settings, const QString& name, const QString& value);

// Those that the user may see, by their names. All of these throw.
std::vector<Overview> ReadOverviews();
Overview ReadOverview(const QString& id);
void SaveOverview(const Overview& overview); // all or nothing
std::unique_ptr<IfwDEO> MakeOverviewQuery(const Overview& overview, IfwParamProvider& macros, bool editable = false); // not opened yet
QStringList ReadOverviewFields(const Overview& overview, IfwParamProvider& macros); // tries the query without reading rows
