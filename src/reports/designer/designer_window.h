// The designer of a report: its parts, its data, the page, and what can be set of the selected part; and its pages as they are printed.
#pragma once
#include "reports/designer/layout_view.h"
#include "reports/manager/report.h"
#include <QMainWindow>

class FieldTree;
class PropertiesPanel;
class QAction;
class QLabel;
class QSpinBox;
class QSplitter;
class QStackedWidget;
class QTreeWidget;
class QTreeWidgetItem;
class TfwPageView;

struct DesignedReport {
    QString repID, title;
    int language = 0; // of its texts
    QByteArray stored; // what saving replaces
    LayoutNode layout;
    LayoutNode original; // the program's own one, in its own words
    std::unique_ptr<Report> data;
};

class TfrmReportDesigner : public QMainWindow {
public:
    explicit TfrmReportDesigner(DesignedReport report);
    ~TfrmReportDesigner() override;
    const QString& RepID() const { return report_.repID; }
    LayoutDocument& Document() { return document_; }
    void RenameSet(const QString& from, const QString& to); // it was done in the catalogue
    bool Save(); // false: the user doesn't want to replace what is there

private:
    QAction* Add(const char* name, const QString& text, const char* picture, const QKeySequence& key, std::function<void()> run);
    void OnPage(std::initializer_list<QAction*> actions); // their keys mean something else in other editors
    void AddActions();
    void AddMenus();
    void AddToolBar();
    void ArrangeParts();
    FieldTree* MakeFields(QWidget* parent);

    void Refresh();
    void FillTree();
    void FillBranch(const LayoutNode& node, const NodePath& path, QTreeWidgetItem* parent);
    void SelectInTree();
    void ShowActions();

    void InsertElement(const LayoutNode& element, QSizeF size);
    void InsertChosenField();
    void EditText();
    void ShowPages(bool shown);
    void SetZoom(int percentage);
    void RestorePlacement();
    void StorePlacement() const;
    bool TakeInput() const; // false: it was refused
    bool MayClose();
    void closeEvent(QCloseEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

    DesignedReport report_;
    LayoutDocument document_;
    SampleTexts samples_;
    ReportPages pages_;

    QSplitter *sides_, *left_;
    QStackedWidget* middle_;
    TfwLayoutView* view_;
    TfwPageView* printed_;
    QTreeWidget* tree_;
    FieldTree* fields_;
    PropertiesPanel* properties_;
    QSpinBox* percentage_;
    QLabel* status_;
    LayoutNode shown_; // in the tree
    std::map<NodePath, QTreeWidgetItem*> parts_;
    bool isRefreshing_ = false;

    std::map<QString, QAction*> actions_;
    std::vector<QAction*> designing_; // not while the pages are shown
    class QMenu *bands_ = nullptr, *lists_ = nullptr;
};
