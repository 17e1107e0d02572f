// Records that hang below each other, drawn as boxes joined by lines. Arrows walk, plus and minus fold, Ctrl with the wheel or an arrow
// zooms.
//   TfwOrgChart chart;
//   chart.Bind(source, "wpsID", "wpsParent_wpsID", "wpsItemName");
#pragma once
#include "controls/named_properties.h"
#include "data/data_source.h"
#include <QGraphicsView>
#include <QHash>

class QPagedPaintDevice;

class TfwOrgChart : public QGraphicsView, public PropertyOwner, private DataLink {
public:
    explicit TfwOrgChart(QWidget* parent = nullptr);
    void Bind(DataSource& source, const QString& key, const QString& parent, const QString& text);
    DataSource* GetDataSource() const { return Source(); }

    // Keys name nodes; null: none. The selected node is the data set's current record.
    const Variant& Selected() const { return selected_; }
    void Select(const Variant& key); // opens what hides it and scrolls to it
    Variant FirstTop() const;
    Variant ParentOf(const Variant& key) const;
    int DepthOf(const Variant& key) const; // 0: at the top
    std::vector<Variant> Below(const Variant& key) const; // all of them; children come before their parents
    void ExpandAll(bool expanded);
    void Print(QPagedPaintDevice& device, const QString& title, const QString& origin); // on one page, never enlarged

    Property<bool> Rotated{this, "Rotated"}; // levels from left to right
    Property<int> Zoom{this, "Zoom", 100}; // per cent

    std::function<bool(const QString& text)> IsBold;
    std::function<void()> OnSelected, OnFolded;
    struct Target {
        Variant node; // null: free space
        bool below = false; // in the strip below a folded node
    };
    // `source` is this chart when its selected node is dragged, else the list that the rows come from. Without handlers nothing is dropped.
    std::function<bool(QObject* source, const Target& target)> OnDragOver;
    std::function<void(QObject* source, const Target& target)> OnDrop;

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dragLeaveEvent(QDragLeaveEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    class Box;
    struct Node {
        Variant key;
        QString text;
        int parent = -1;
        std::vector<int> children;
        bool folded = false, bold = false;
        double height = 0; // as its text needs it
        double span = 0; // what it and all below it take beside others
        QRectF box;
    };
    void PropertyChanged(const NamedProperty& property) override;
    void ActiveChanged() override { Read(); }
    void DataSetChanged() override { Read(); }
    void DataSetScrolled(int) override;
    void RecordChanged(Field*) override;

    void Read();
    QFont FontOf(bool bold) const;
    void Measure();
    void Arrange();
    void MeasureSpan(int node, size_t depth, std::vector<double>& levels);
    void Place(int node, double from, size_t depth, const std::vector<double>& levels);
    void Draw(int node);
    int IndexOf(const Variant& key) const; // -1: there is none
    int Neighbour(int key) const; // where an arrow key leads from the selected node
    Target TargetAt(const QPoint& point) const;
    void Fold(int node, bool folded);
    void MarkDrop(int node);
    void ZoomBy(double steps);

    QString keyField_, parentField_, textField_;
    std::vector<Node> nodes_; // by record
    QHash<QString, int> places_;
    std::vector<int> tops_;
    Variant selected_;
    int dropMark_ = -1;
    QPoint pressed_;
    bool isSelecting_ = false;
};
