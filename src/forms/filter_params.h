// Asks for what narrows a list: values for the conditions of stored filters and parameters of stored queries. Each question is a
// row with a caption, an operator and a value in the editor that suits it; the answers go into SQL texts as literals.
#pragma once
#include "base/properties.h"
#include "controls/edit_properties.h"
#include "core/ds.h"
#include "data/data_source.h"
#include <QWidget>

class IfwSQLFormatter;
class QueryRows;
class TfwGrid;
class TfwGridColumn;
struct FieldCaptions;

enum FilterParamKind : unsigned { fpCondition = 1, fpDataSetParam = 2, fpOwn = 4 }; // joined by |

struct TfwFilterValue {
    QString name;
    FieldType type = FieldType::Unknown;
    bool isText = false; // a mask with * and ?, for LIKE
    Variant value;
};

struct TfwFilterValues {
    QString dataSetName; // of a report, that they belong to
    std::vector<TfwFilterValue> items;
};

// As a literal. A missing value is the empty one of its type: no NULL gets into a condition.
QString FormatFilterValue(const TfwFilterValue& value, const IfwSQLFormatter& formatter);
Variant GetFilterValueVariant(const TfwFilterValue& value); // of texts the pattern for LIKE

enum class FilterEditor { Text, Number, Date, Time, Check, FieldList, SqlList, SqlTree, Memo };

struct TfwParamCreateInfo {
    QString name, caption;
    FilterEditor editor = FilterEditor::Text;
    Variant value = {}; // at first
    QString operation = QStringLiteral("=");
    bool ask = true; // also where only open questions are asked
    bool withTime = false; // dates
    QString lookupSQL = {}, connection = {}, keyField = {}, listFields = {}, listWidths = {}; // lists
    const Field* lookupField = nullptr; // its list, for FieldList
    bool extra = false; // the main query doesn't need it
    std::function<void()> onChange = {};
};

class TfrmFilterParams : public QWidget, public IfwParamProvider {
public:
    explicit TfrmFilterParams(QWidget* owner);
    ~TfrmFilterParams() override;

    void AddParam(FilterParamKind kind, const TfwParamCreateInfo& description, FieldType type);
    void AddOwnParam(const TfwParamCreateInfo& description) { AddParam(fpOwn, description, FieldType::Unknown); }
    void ClearParams(unsigned kinds, bool withExtra = false);
    enum class Count { WithHidden, Shown, Open }; // open: those that nothing answers by itself
    int CountParams(unsigned kinds, Count count) const;

    // What is stored for an object: a form view, a viewer's level or a report.
    void LoadFilterParams(const QString& objectID, const QString& filterID, DataSet* dataSet); // nullptr: the report's own
    void LoadDataSetParams(const QString& objectID, const QString& sql, bool all, const QString& extraSQL = {});
    void LoadReportParams(const QString& reportID);
    void LoadParamsForSql(const QString& objectID, const QString& sql);
    void ReloadReportParams(const QString& reportID, const QString& filterID, const QString& sql);

    // The data set that a report's filters narrow, not opened. nullptr: the report has none.
    std::unique_ptr<IfwDEO> ReportDataSet(const QString& reportID);

    // Both answer false when the user cancels; then nothing has changed.
    bool ShowDialog(bool openOnly); // for parameters of data sets; true at once when there are none
    // Asks for the conditions of a stored filter and puts the answers into its text. Replace the text's other macros before:
    // an answer may look like one.
    struct AskFlags {
        bool keepValues = false; // of the same questions before
        bool all = false; // not only open ones
    };
    bool AskAndApply(
        DataSet* dataSet, const QString& viewID, AskFlags flags, QString& filterSQL, const QString& filterID, const QString& objectID = {});

    // The text of a stored filter with the answers in it, as literals. Its other macros stay.
    QString WithAnswers(const QString& filterSQL, const IfwSQLFormatter& formatter) const;

    Variant GetFilterParamValue(const QString& name) const; // null when there is none
    void SetFilterParamValue(const QString& name, const Variant& value);
    void ResetValues();
    void SaveValues(TfwBaseProperties& bag, unsigned kinds) const;
    void LoadValues(const TfwBaseProperties& bag, unsigned kinds);
    TfwFilterValues GetFilterValues() const { return Values(fpCondition); }
    TfwFilterValues GetDataSetValues() const; // those never asked too
    void ApplyDataSetParams(IfwDEO& dataSet) const;
    void RefreshFilterLookups();
    QString GetFilterText() const; // "Příjmení like Nov*, Obdobi = 202605"

    // A parameter's value as a literal, for queries that name it
    bool GetParamValue(const QString& name, Variant& value) override;
    // By the report manager: whether the chosen report prepares its data itself and so asks for all its parameters.
    std::function<bool()> HasReportHandler;

    bool PostEditing(); // false: the value being typed was refused
    void CancelEditing();
    void FocusFirst();

private:
    friend class TfrmFilterDialog;
    struct TfwFilterParam;
    bool RunDialog();
    TfwFilterParam* Find(const QString& name) const;
    TfwFilterValues Values(unsigned kinds) const;
    void ShowRows();
    void MakeEditor(TfwFilterParam& param, const TfwParamCreateInfo& description);
    void OpenList(TfwFilterParam& param, const TfwParamCreateInfo& description);
    void AddCondition(QueryRows& row, DataSet& dataSet, const FieldCaptions& captions);

    TfwGrid* grid_;
    TfwGridColumn *name_, *operation_, *value_;
    std::vector<std::shared_ptr<TfwFilterParam>> params_; // as the grid's records
    std::vector<TfwFilterValue> hidden_; // parameters that are never asked
    QString dataSetName_;
};
