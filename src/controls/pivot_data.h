// A cross table of a data set's records, without any window: rows and columns by the values of fields, summaries in the cells.
#pragma once
#include "controls/grid_ranks.h"
#include "controls/pivot_fields.h"
#include "data/data_source.h"
#include <QSet>
#include <memory>

class TfwPivotData : public PropertyOwner, private DataLink {
public:
    TfwPivotData();
    ~TfwPivotData() override;
    void SetDataSource(DataSource* source) { SetSource(source), ActiveChanged(); }
    DataSource* GetDataSource() const { return Source(); }
    using DataLink::GetDataSet;

    TfwPivotField& AddField(const QString& fieldName); // among the filter fields
    void CreateAllFields(); // one for each field of the data set
    void DeleteField(int index);
    int FieldCount() const { return int(fields_.size()); }
    TfwPivotField& Fields(int index) const { return *fields_.at(size_t(index)); }
    TfwPivotField* FindField(const QString& fieldName) const; // letter case ignored; nullptr: none
    std::vector<TfwPivotField*> FieldsIn(PivotArea area) const; // those shown, in their order

    const std::vector<PivotFieldGroup>& Groups() const { return groups_; }
    // A field is in one group at most; the fields go to the place of the group's first one.
    void SetGroups(std::vector<PivotFieldGroup> groups);

    PivotOptionsCustomize OptionsCustomize{this, "OptionsCustomize"};
    PivotOptionsData OptionsData{this, "OptionsData"};
    PivotOptionsDataField OptionsDataField{this, "OptionsDataField"};
    PivotOptionsSelection OptionsSelection{this, "OptionsSelection"};
    PivotOptionsView OptionsView{this, "OptionsView"};

    // One row or column of cells
    struct Line {
        int node = 0; // 0: the grand total
        int data = -1; // which data field; -1: the other side says
        int total = -1; // which of the field's custom totals
        bool isTotal = false;
    };
    // A heading beside or above lines
    struct Heading {
        int level = 0, levels = 1;
        int first = 0, count = 1; // lines
        int node = 0;
        QString text;
        bool canExpand = false, expanded = false, isTotal = false;
    };
    struct Side {
        std::vector<Line> lines;
        std::vector<std::vector<Heading>> headings; // by level, in the order of the lines
        std::vector<TfwPivotField*> fields; // by level; nullptr: captions of the data fields
    };
    const Side& Rows() const { return Sync(), rows_.side; }
    const Side& Columns() const { return Sync(), columns_.side; }
    TfwPivotField* DataFieldAt(int row, int column) const; // nullptr: there is none
    Variant Value(int row, int column) const; // null: no record behind it
    QString Text(int row, int column) const;
    void SetExpanded(bool ofRows, int node, bool expanded);
    void ExpandAll(bool expanded);
    QStringList ValuesOf(const TfwPivotField& field) const; // all that could be filtered out

    void BeginUpdate() { ++locked_; }
    void EndUpdate();
    void Refresh(); // the data or their arrangement may have changed
    std::function<void()> OnChange; // the window's

private:
    friend class TfwPivotField;
    struct Node { // a value below the values round it
        int parent = -1;
        int level = -1;
        int before = -1; // the value shown before it
        QString text = {};
        quint64 path = 1;
        std::vector<int> children = {};
    };
    struct Axis {
        std::vector<Node> nodes;
        std::vector<int> nodeOf; // by record: the innermost; -1: filtered out
        Side side;
    };
    struct GroupedValues { // of a field
        std::vector<int> group; // by record
        std::vector<QString> texts; // by group, in their order
    };
    struct Sum { // of one field over some records
        int records = 0, values = 0;
        double sum = 0, mean = 0, squares = 0; // squares: of the distances from the mean
        int least = -1, most = -1; // records
    };

    void ActiveChanged() override { DataSetChanged(); }
    void LayoutChanged() override { Refresh(); }
    void DataSetChanged() override;
    void RecordChanged(Field*) override { Refresh(); }
    void PropertyChanged(const NamedProperty&) override { Refresh(); }

    void MoveField(TfwPivotField& field, PivotArea area, int index);
    const PivotFieldGroup* GroupOf(const TfwPivotField& field) const;
    const Variant& RawValue(int record, const TfwPivotField& field) const;
    GroupedValues GroupValues(const TfwPivotField& field) const;
    const Field* SourceField(const TfwPivotField& field) const;

    void Sync() const;
    void BuildAxis(Axis& axis, PivotArea area, const std::vector<char>& kept) const;
    void SplitNodes(Axis& axis, const TfwPivotField& field, int level) const;
    void BuildSide(Axis& axis, bool ofRows) const;
    void SumCells() const;
    void Add(Sum& sum, int record, const TfwPivotField& field, const ValueRanks& ranks) const;
    static void Merge(Sum& into, const Sum& other, const ValueRanks& ranks);
    const Sum* SumAt(int rowNode, int columnNode, int data) const;
    Variant Summary(const Sum& sum, PivotSummary type, const TfwPivotField& field) const;
    Variant ValueOf(int rowNode, int columnNode, int data, PivotSummary type) const;
    Variant CustomSummary(int rowNode, int columnNode, const TfwPivotField& field) const;
    int DataAt(const Line& row, const Line& column) const;
    const PivotCustomTotal* TotalAt(const Line& row, const Line& column) const;
    bool IsExpanded(const Node& node) const { return expanded_ != exceptions_.contains(node.path); }
    static bool LiesIn(const Axis& axis, int node, int ancestor);

    class SideBuilder;
    std::vector<std::unique_ptr<TfwPivotField>> fields_;
    std::vector<TfwPivotField*> places_[4]; // by area, hidden ones too
    std::vector<PivotFieldGroup> groups_;
    std::unique_ptr<LinkedProperty> groupsLink_;
    bool expanded_ = true;
    QSet<quint64> exceptions_; // nodes that are not as expanded_ says
    int locked_ = 0;
    mutable bool dirty_ = true;
    mutable Axis rows_, columns_;
    mutable std::vector<TfwPivotField*> dataFields_;
    mutable std::vector<ValueRanks> ranks_; // of the data fields, for the least and the most
    mutable std::vector<Sum> sums_; // dataFields_.size() for each cell
    mutable QHash<quint64, int> cells_; // row and column node to the first of its sums
};
