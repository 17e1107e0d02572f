/*
 * Shows a read-only tree of three levels: screens, the reports offered on them and the data sets
 * that these reports use. One query delivers all nodes as flat rows with a key, a parent key and a
 * level; the tree list builds the hierarchy from the two keys, and the level picks the picture.
 * The rows are read each time the page is entered.
 */
#include "reports/designer/report_tree_page.h"
#include "base/formats.h"
#include "controls/tree_list.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/forms.h"
#include "shell/image_list.h"

namespace {

// These numbers are also written out as xLevel in the query below, so both have to change
// together.
enum Level { kScreen, kReport, kDataSet };

// A report may stand below several screens, and a data set below several reports: their keys hold those above them.
QString SelectTree()
{
    const QString offered = "[_DataSets] O INNER JOIN [_Reports2DataSets] OD ON O.dstID=OD.rep2dst_dstID AND OD.rep2dstValid=1 INNER JOIN "
                            "[_Reports] R ON R.repID=OD.rep2dst_repID AND R.repValid<>0",
                  isOffered = "O.dstType=1 AND O.dstValid<>0";
    // Keys are joined from the top down: report R under the screens S1 and S2 becomes S1R and S2R,
    // and its data set D becomes S1RD and S2RD, each with its own parent. The 96 characters have
    // to hold three keys. A report that several data sets of one screen offer is grouped into one
    // node, and MAX marks it as default if one of those links is. Sorting by level first puts
    // parents before their children.
    return QStringLiteral(
        "SELECT CONVERT(varchar(96),xID) AS xID,CONVERT(varchar(96),xParentID) AS xParentID,CONVERT(int,xLevel) AS xLevel,"
        "CONVERT(varchar(255),xName) AS xName,CONVERT(bit,xDefault) AS xDefault FROM ("
        "SELECT F.frmID AS xID,NULL AS xParentID,0 AS xLevel,L.lntShortText AS xName,0 AS xDefault FROM [_Forms] F INNER JOIN [_LangText] "
        "L ON F.frmID=L.lntObjectID WHERE L.lnt_obtID=%1 AND L.lnt_lngID=%2 AND F.frmValid<>0 AND F.frmType IN (0,3) UNION ALL "
        "SELECT O.dst_frmID+R.repID,O.dst_frmID,1,L.lntShortText,MAX(CONVERT(int,OD.rep2dstDefault)) FROM %3 INNER JOIN [_LangText] L ON "
        "R.rep_frmID=L.lntObjectID WHERE L.lnt_obtID=%1 AND L.lnt_lngID=%2 AND %4 GROUP BY O.dst_frmID,R.repID,L.lntShortText UNION ALL "
        "SELECT DISTINCT O.dst_frmID+R.repID+D.dstID,O.dst_frmID+R.repID,2,D.dstName,0 FROM %3 INNER JOIN [_Reports2DataSets] RD ON "
        "RD.rep2dst_repID=R.repID AND RD.rep2dstValid=1 INNER JOIN [_DataSets] D ON D.dstID=RD.rep2dst_dstID AND D.dstType=2 AND "
        "D.dstValid<>0 WHERE %4) X ORDER BY xLevel,%5xName%6")
        .arg(QString::number(obt::kForm), QString::number(GetApp().GetLanguageID()), offered, isOffered, GetApp().GetCollationWrap(false),
            GetApp().GetCollationWrap(true));
}

}

ReportTreePage::ReportTreePage(TfwMDIForm& form, CatalogueLists& lists)
    : CataloguePage("tabReportTree", InLanguage("Strom sestav", "Report Tree"), form, lists)
    , rows_(SelectTree(), {.keyField = "xID", .editable = false})
    , tree_(new TfwDBTreeList(this))
{
    source_.SetDataSet(&rows_.GetDataSet());
    tree_->setObjectName("treReports");
    layout()->addWidget(tree_);
    AddColumns(tree_->View(), {{"xName", "Název", "Name", 400}});
    GetForms()->SetupBrowseGrid(*tree_);
    tree_->View().OptionsView.ColumnAutoWidth = true;
    tree_->View().OptionsView.Header = false;
    tree_->View().OptionsSelection.CellSelect = false; // arrows open and close nodes
    tree_->Bind(&source_, "xID", "xParentID");
    // The node being drawn needn't be the current row, so its fields are read by its record
    // number.
    tree_->SetOnGetNodeImage([this](TfwTreeListNode node) {
        const DataSet& rows = rows_.GetDataSet();
        const auto value = [&](const char* field) { return rows.ValueAt(node.Record(), rows.FieldByName(field).Index()); };
        switch (value("xLevel").ToInt()) {
        case kScreen: return GetPicture("actFormPage");
        case kReport: return GetPicture(value("xDefault").ToBool() ? "favourites" : "actReportsMan");
        default: return GetPicture("actGridPage");
        }
    });
}

ReportTreePage::~ReportTreePage()
{
    delete tree_; // before the rows that it shows
}

void ReportTreePage::Enter()
{
    rows_.Refresh();
    tree_->setFocus();
}
