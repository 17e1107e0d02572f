// What the lists of administrators have in common.
#pragma once
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "controls/lookup_edit.h"
#include "controls/page_control.h"
#include "core/fw_data_set.h"
#include "data/data_source.h"

struct AdminColumn {
    const char *field, *czech, *english;
    int width;
    const char* editor = nullptr; // nullptr: a text's
};
using AdminColumns = std::vector<AdminColumn>;
void AddColumns(TfwGridView& view, const AdminColumns& columns);

void SetChoices(TfwGridColumn& column, const std::vector<ImageComboItem>& items); // one of them is chosen
LookupProperties& SetLookup(TfwGridColumn& column, DataSource& rows, const char* key, const char* shown); // a record of another list is
// A text that a window edits: only its button changes it.
void SetEditButton(TfwGridColumn& column, QObject& form, std::function<void()> edit);
void ShowChangeTime(TfwGridColumn& column); // stamped by the program
QString TextsOf(int objectType); // a condition on _LangText: those in the user's language
// The valid records of a table whose columns begin with `prefix`, with their texts. `rest`: more conditions, and the order.
std::unique_ptr<TfwDataSet> RecordsWithTexts(
    const QString& table, const QString& prefix, int objectType, const QString& columns, const QString& rest);
// What every record has: "iryID", "iryValid", "iryLastUpdated".
void AddRecordRules(TfwDataSet& data, const QString& prefix, bool showsTime = false);
TfwColorComboBoxProperties& SetColors(TfwGridColumn& column); // by name, or none
constexpr char kObjectGroupsToChoose[] = "SELECT otgID,otgName FROM _ObjectGroup ORDER BY otgName";

// What came with the program is found by its name. The records of these lists belong to an object group each; nobody else than its owner
// gives them another name or group.
bool MayIdentify(const DataSet& rows, int record, const char* groupField);
void RequireIdentity(const DataSet& row, const char* nameField, const char* groupField); // before a post; throws
void KeepSystemRecords(IfwDEO& rows, const char* groupField, const char* systemField = nullptr); // nobody else deletes them either

// For records that others refer to: throws `why` when the query counts rows with that @key.
void RequireUnused(const QString& countUses, const Variant& key, const QString& why);

// Above the list in `client`: which part of it is shown, at first the first one. `show` answers false when the user stays where he is.
void AddPartChoice(QWidget& client, const QStringList& parts, std::function<bool(int part)> show);

// How far a right goes, as it is stored: null no right, true to read only, false all of it. With the marks of the window of rights.
void ShowAsAccess(TfwGridColumn& column);
QIcon AccessIcon(const Variant& readOnly);

// The lists below the record of a user, group or right. In their queries #ID# stands for its key; each row has one in ID.
class AdminDetails : public TfwPageControl {
public:
    explicit AdminDetails(QWidget* parent);
    ~AdminDetails() override;
    void AddList(const char* name, const QString& caption, const QString& sql, const AdminColumns& columns);
    // A tree and a list of what the functions of that name give: "RightUserRights" and "RightUserRightsStruct".
    void AddRights(const QString& function, const QString& treeCaption, const QString& listCaption);
    void Load(const Variant& key); // null: of a new record, which has nothing yet
    void Close();

private:
    struct List {
        std::unique_ptr<TfwDataSet> data;
        DataSource source;
    };
    TfwTabSheet& AddPage(const char* name, const QString& caption);
    List& AddData(const QString& sql);
    std::vector<std::unique_ptr<List>> lists_;
    class TfwVirtualDBTree* tree_ = nullptr;
};
