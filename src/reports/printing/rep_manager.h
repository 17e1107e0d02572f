// The panel "Reporty": finds a report, takes what is chosen for it, and prints it. Reports that belong to the list in front stand above
// the others.
#pragma once
#include "controls/tree_list.h"
#include "reports/manager/report_manager.h"
#include "reports/manager/report_tree.h"
#include "reports/printing/main_action.h"
#include <QWidget>
#include <map>

class QSplitter;
class ReportChoicesPanel;
class TfwButton;
class TfwMDIForm;

class TfwRepManagerForm : public QWidget {
public:
    TfwRepManagerForm(TfwReportManager& manager, QWidget* parent);
    ~TfwRepManagerForm() override;

    void ReloadTree(); // reports, their folders or rights are others now
    bool LocateReport(const QString& code); // false: it isn't offered
    void RunFocusedReport(bool modal);
    void ShowSQL(); // of the focused report's data sets, filled in as a run would

private:
    struct TfwContextRep { // of a list, or of a screen without one
        QPointer<TfwMDIForm> form; // the last one that showed it
        QString repID; // had the focus when it was left
    };

    void BuildTree();
    void AddFolder(const TfwTreeListNode& node, const ReportFolder& folder);
    void AddReports(const TfwTreeListNode& node, const std::vector<OfferedReport>& reports);
    TfwTreeListNode Find(const std::vector<TfwTreeListNode>& nodes, const TfwGridColumn& column, const QString& value) const;
    OfferedReport ReportOf(const TfwTreeListNode& node) const; // without a key: a folder

    friend void ForgetReportAnswers();
    friend void RenewReportTimes();
    void ContextChanged(TfwMDIForm& form, bool closing);
    void ShowContextReports();
    void FocusReport(const QString& repID); // the top when it isn't there any more

    void FocusChanged(bool again = false); // `again`: what can be chosen for the same report may be another
    void ShowPrintAction();
    void ShowPopup(const TfwTreeListNode& node, const QPoint& at);

    TfwReportManager& manager_;
    MainAction print_;
    QString printHint_;
    QSplitter* parts_;
    TfwTreeList* RepTree;
    TfwGridColumn *colName, *colRepID, *colRepName, *colRepType, *colRepSubType;
    ReportChoicesPanel* choices_;
    TfwButton* btnPrint;
    int bottomHeight_ = 0; // where the user has moved the splitter; 0: he hasn't
    bool busy_ = false; // the tree changes

    TfwTreeListNode root_, contextNode_; // the latter only while there are such reports
    std::map<QString, TfwContextRep> contexts_;
    QString context_; // the one in front
    QPointer<TfwMDIForm> contextForm_;
};

void ForgetReportAnswers(); // in the program's panel: another month is open
void RenewReportTimes(); // a month was calculated: reports propose it from now on
void ReloadReportPanel(); // the one of the program, if there is one: what it offers was changed
