// The data of a report as authors of layouts see them: sets with their fields, the number of the page, and functions of scripts.
#pragma once
#include "reports/engine/report_set.h"
#include <QTreeWidget>
#include <functional>

struct ReportFieldInfo {
    QString name; // "Set.Field"
    QString caption;
    bool isNumber = false;
    QString heading = {}; // of its column: the caption, or where it is read from
};
ReportFieldInfo FindReportField(const std::vector<ReportSet>& sets, const QString& name); // without a caption: there is none

class FieldTree : public QTreeWidget {
public:
    enum class Offers { Fields, Functions }; // the latter too, each with its signature
    FieldTree(const std::vector<ReportSet>& sets, Offers offers, QWidget* parent = nullptr);
    QString Text() const; // of the chosen line, as it stands between the brackets of a text; empty: a heading
    std::function<void()> OnChosen; // by a double click or Enter

private:
    void AddFunctions();
    void keyPressEvent(QKeyEvent* event) override;
    void startDrag(Qt::DropActions actions) override;
    QMimeData* mimeData(const QList<QTreeWidgetItem*>& items) const override;
};
