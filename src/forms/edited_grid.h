// A grid whose rows are edited in it: a query, a table of columns and its rules are all that a screen says. TfrmEditList is a screen
// with one of them; a screen with several has a class for each.
#pragma once
#include "controls/form_builder.h"
#include "core/fw_data_set.h"
#include <map>
#include <optional>
#include <span>

class TfwGrid;
class TfwGridColumn;
class TfwGridView;
class TfwMDIForm;

// Its editor and width suit the field. Zeros are left blank.
struct EditColumn {
    const char *field, *caption;
    int width = 0; // 0: as usual for its kind
    const char *keyField = nullptr, *list = nullptr, *shown = nullptr;
    const char* format = nullptr;
    double most = 0;
    bool isBand = false, hasSwitch = false, isButton = false, readOnly = false, hidden = false, learns = false, beside = false;

    template <typename T> constexpr EditColumn With(T EditColumn::*setting, T value) const
    {
        EditColumn column = *this;
        column.*setting = value;
        return column;
    }
    // Shows `shown` ("pscKod;pscPosta": the first one) of the row of a list whose key stands in `keyField`, and lets the user pick it.
    // Lists go by their names in GetLists(), or in AddList.
    constexpr EditColumn Picks(const char* key, const char* ofList, const char* fields) const
    {
        EditColumn column = *this;
        column.keyField = key, column.list = ofList, column.shown = fields;
        return column;
    }
    constexpr EditColumn Format(const char* numbers) const { return With(&EditColumn::format, numbers); }
    constexpr EditColumn AtMost(double value) const { return With(&EditColumn::most, value); } // a slip of the finger beyond it is refused
    constexpr EditColumn ReadOnly() const { return With(&EditColumn::readOnly, true); }
    constexpr EditColumn Hidden() const { return With(&EditColumn::hidden, true); } // for rules and layouts
    constexpr EditColumn Beside() const { return With(&EditColumn::beside, true); } // the same as the column before: Enter and Tab pass it
    constexpr EditColumn Learns() const { return With(&EditColumn::learns, true); } // offers what the table holds already
};
// The columns behind it stand in it.
constexpr EditColumn Band(const char* caption) { return {.field = nullptr, .caption = caption, .isBand = true}; }
// Holds "Plati". A click into its header shows ended rows too, or no more.
constexpr EditColumn ValidityBand() { return {.field = nullptr, .caption = "Platnost", .isBand = true, .hasSwitch = true}; }
constexpr EditColumn ButtonColumn(const char* name, const char* caption) { return {.field = name, .caption = caption, .isButton = true}; }

// For lists that show more than their base: a static one of these holds all their columns.
inline std::vector<EditColumn> JoinColumns(std::span<const EditColumn> first, std::span<const EditColumn> second)
{
    std::vector<EditColumn> all(first.begin(), first.end());
    all.insert(all.end(), second.begin(), second.end());
    return all;
}

// What a row does with a field. A value that it has no use for is cleared while the row is edited; Enter and Tab pass what is optional.
enum class FieldUse { None, Shown, Optional, Edited };

class EditedGrid {
public:
    explicit EditedGrid(TfwMDIForm& form)
        : form_(form)
    {
    }
    virtual ~EditedGrid();

    struct Setup {
        const char* name; // "Adresa" makes the grid grdAdresa and the data set dstAdresa
        const char *table, *keyField;
        std::span<const EditColumn> columns;
    };

    void MakeGrid(QWidget& parent); // once; the caller gives it its place and registers it
    void Read(); // again, by its query of now
    // Rows were entered past the grid, from this key on (0: none). It is read again, shows them whatever its filter and groups, and the
    // first has the focus, or that of `key`. False: none has it, so that nothing is typed into another one.
    bool ShowNewRows(int first, int key = 0);
    void FollowMonth(); // reads when the query has changed, as it does where it names the current month
    QPointer<TfwGrid> GetGrid() const { return grid_; }
    IfwDEO& Rows() const { return rows_->GetDataSet(); }
    TfwDataSet& FwRows() const { return *rows_; }
    TfwGridView& View() const;
    TfwGridColumn* FindItem(const QString& column) const; // also of a button; nullptr: none
    void HideColumns(std::initializer_list<const char*> columns, bool hide = true); // users don't find them either
    Variant ValueAt(int record, const char* field) const; // null without that record
    int CurrentRecord() const { return Rows().RecNo() - 1; }
    QStringList SelectedKeys() const;
    bool ConfirmDeleteSelected() const; // asks about several rows
    static QString KeyText(const Variant& key) { return QString::number(key.ToInt()); } // for SQL texts; "0" when it is null

protected:
    virtual Setup GetSetup() const = 0;
    virtual QString GetSQL() const = 0; // asked before each reading
    virtual void MakeLists() { } // AddList for those that nobody else needs
    virtual void AddFields(TfwDataSet&) { } // calculated ones, before the columns that show them

    // Rules. Refusing and telling: `return Refuse("Není uveden typ")`; Rows().Notice for what was put right.
    virtual void InitNewRow(DataSet&) { }
    virtual FieldUse UseOf(const QString& /*field*/, int /*record*/) const { return FieldUse::Edited; } // the stored one, behind a lookup
    virtual void FieldChanged(Field&) { } // of the row being edited
    virtual void OpenInputs() { } // at once: the key that ended a value may lead there
    virtual void ApplyRules() { ApplyRowRules(); }
    virtual void ApplyRowRules() { } // another row, value or page: captions, groups
    virtual bool IsWorthless(const DataSet&) const { return false; } // nothing is lost without the row: it is given up instead of posted
    virtual bool AskBeforePost(DataSet&) { return true; } // the only place for questions; false: the row stays as it is
    // In the post's transaction: what belongs to the row is written there.
    virtual bool CheckBeforePost(DataSet&) { return true; }
    virtual void AfterPostHook(DataSet&) { }
    virtual void RowSaved(); // afterwards: others may have to read it
    virtual bool CanAdd() const { return true; } // also by the grid's own keys
    // Tells why the current row can't be deleted: before the question, and again in the delete.
    virtual QString WhyKept() const { return {}; }
    // Of the rows that an open list offers, besides being valid. Nothing: it offers all.
    virtual std::optional<QString> GetLookupFilter(const QString& /*column*/) const { return QString(); }
    virtual const TfwStyle* StyleOf(int /*record*/, const TfwGridColumn&) const { return nullptr; }
    virtual void ButtonPressed(const QString& /*column*/) { }

    // For them
    // Rows are typed one after another: behind the last typed cell a new one begins, also when the focus comes to this column of a new row.
    void GoOnBehind(const char* column); // once the grid is registered
    bool Refuse(const QString& text, const char* field = nullptr); // false; the field gets the focus
    bool RequireValues(std::initializer_list<const char*> fields); // by their columns' captions
    TfwDataSet& AddList(const QString& name, const QString& sql, const QString& keyField);
    TfwDataSet& GetList(const QString& name) const;
    DataSource* FindListSource(const QString& name) const;
    const EditColumn* FindColumn(const QString& name) const;
    bool IsEdited(const QString& name) const; // in the current row
    void SetUpLookup(EditProperties& settings, const EditColumn& column);
    DataSource& Source() { return source_; }

private:
    struct List {
        TfwDataSet data;
        DataSource source;
        List(const QString& sql, const QString& keyField);
    };
    void BuildRows(const Setup& setup);
    void BuildGrid(const Setup& setup, QWidget& parent);
    void AddColumn(const EditColumn& column, const Setup& setup);
    void ChangedField(Field& field);
    void BeginNextRow();
    void ClearUnused();
    QString StoredField(const QString& name) const;

    TfwMDIForm& form_;
    std::map<QString, std::unique_ptr<List>> lists_;
    std::unique_ptr<TfwDataSet> rows_;
    DataSource source_;
    QPointer<TfwGrid> grid_;
    bool rulesQueued_ = false;
};
