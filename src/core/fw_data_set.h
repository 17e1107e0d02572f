// The data set with the rules of a record: keys and values filled in, who changed it and when, lookups, texts, mandatory fields.
#pragma once
#include "core/ds.h"

class IfwDSFactory;

// Extends a record by fields of its own data set; the form runtime implements it.
class IfwEntityExtender {
public:
    virtual ~IfwEntityExtender() = default;
    virtual void Delete() = 0; // the record was deleted
    virtual void Open(const QString& key) = 0; // another record is current
    virtual void AppendDefaults() = 0; // a record was inserted
    virtual void Post() = 0;
    virtual void Close() = 0;
    virtual QStringList CheckMandatory() = 0; // captions of what is missing
    virtual void MasterFieldChanged(Field& field) = 0;
    virtual void SaveLastValues() = 0; // a record will be inserted as a copy
    virtual void TransactionEnded(bool done) = 0; // in which the record was posted or deleted; not done: all of it was undone
};

enum class AutoFill {
    NewKey, // 32 hexadecimal digits
    Value,
    CopyOfField, // also over a value
    Language,
    Now,
    AlwaysNow, // also over a value
    Today
};

enum class KeyKind { None = 0, Numbered = 2 };

// Fields of an audit set; each may be empty.
struct TfwAutoCreateUpdateUser {
    QString whenInserted, whoInserted, whoUpdated, whenUpdated;
};

// Keeps the row of EntityItem that tells who made and changed a record, by the server's clock.
struct TfwAutoSetEntityItem {
    QString keyField; // holds the eitID
    int entity = 0; // eit_entID
};

struct TfwDataSetOptions {
    QString table = {}; // its main table
    QString keyField = {};
    KeyKind keyKind = KeyKind::None;
    bool editable = true;
    bool clientCursor = true;
    std::shared_ptr<IfwDSFactory> factory = {}; // none: the default connection
};

class TfwDataSet : public QObject {
public:
    explicit TfwDataSet(const QString& sql, const TfwDataSetOptions& options = {}, QObject* owner = nullptr);
    ~TfwDataSet() override;

    IfwDEO& GetDataSet() const { return *ds_; } // fields, records and events
    const QString& GetKeyField() const { return keyField_; }
    void SetKeyField(const QString& keyField, KeyKind kind, const QString& table);
    void SetSQL(const QString& sql) { ds_->SetSQL(sql); }
    void Refresh(bool keepPosition = true) { ds_->Reopen(keepPosition); } // opens it or reads it again
    bool RefreshEx(bool keepPosition = true) { return ds_->ReopenChecked(keepPosition); }
    void Close() { ds_->Close(); }
    bool IsEmpty() const;

    // Fields can be changed and added while the data set is closed, once they are prepared.
    void PrepareFields();
    void ClearFields();
    bool FieldsPrepared() const;
    Field& AddField(FieldType type, const QString& name, int size = 0); // calculated
    // Shows `resultField` of the record of `list` whose `lookupKeys` (its key field when empty) equal this record's `keyFields`.
    void AddLookup(
        const QString& name, const QString& keyFields, const QString& resultField, DataSet& list, const QString& lookupKeys = {});
    void AddLookupEx(const QString& name, const QString& keyFields, const QString& resultField, DataSet& list, const QString& lookupKeys,
        const Variant& defaultValue); // of the key field in a new record
    void RefreshLookups(bool again = true); // opens their lists, or reads them again
    QString HiddenFields; // separated by ";"
    bool HideKeyField = true;

    // Applied to new records and before each post; a new rule replaces that of the same field.
    void AddAutoFill(const QString& field, AutoFill kind, bool visible = false, const Variant& value = {});
    void AddAutoInc(const QString& table, const QString& field, int step = 1, const QString& target = {});
    void RemoveAutoInc(const QString& table, const QString& field, int step = 1, const QString& target = {});
    void SetAutoCreateUpdateUser(
        const QString& whenInserted, const QString& whoInserted, const QString& whoUpdated, const QString& whenUpdated);
    void SetEntityItem(const TfwAutoSetEntityItem& rule);
    // The record's texts stand in _LangText: a new one is copied to the languages that have none yet.
    void AddLangText(int objectType, const QString& objectField, bool copyToLanguages, bool deleteTexts);
    bool HasLangTexts() const { return langTexts_; }

    enum class SubKind { BeforeDelete, AfterDelete };
    // A statement that belongs to a delete; #field# stands for the deleted record's values. The delete itself removes the row of the key
    // field's table: rows of joined tables that belong to the record alone need a statement each.
    void AddSubDataSet(SubKind kind, const QString& sql);

    void SetMasterDataSet(TfwDataSet* master, const QString& detailField);
    void AddEntityExtender(IfwEntityExtender* extender); // not owned
    void RemoveEntityExtender(IfwEntityExtender* extender);
    void ApplyDefaultValues(bool force);

    bool InsertForbidden = false;
    bool DeleteForbidden = false;
    std::function<bool(DataSet&)> BeforePostHook; // false refuses
    std::function<bool(const QString& field)> RequiredFieldHook; // false: may stay empty
    std::function<void(const QString& lookup, bool opens)> PrepareLookup; // its list is about to open for the current record, or was closed

private:
    struct AutoFillRule {
        QString field;
        AutoFill kind;
        bool visible;
        Variant value;
    };
    struct AutoIncRule {
        QString table, field, target;
        int step;
        bool Is(const AutoIncRule& other) const;
    };
    struct Lookup {
        QString name, keyFields, resultField, lookupKeys;
        QPointer<DataSet> list;
    };
    struct SubStatement {
        SubKind kind;
        QString sql;
        QString filled; // with the values of the record that is being deleted
    };

    void HookEvents();
    void CreateLookupField(const Lookup& lookup);
    void HideFields();
    void HideField(const QString& name);
    void BeforeInsert();
    void OnNewRecord();
    bool BeforePost();
    void AfterPost();
    void BeforeDelete();
    void AfterDelete();
    void RunSubStatements(SubKind kind);
    void ApplyAutoFill();
    void ApplyAutoInc();
    void StampAudit();
    void WriteEntityItem();
    bool CheckMandatory();
    void CopyLangTexts();
    void ReopenExtenders();

    std::unique_ptr<IfwDEO> ds_;
    std::shared_ptr<IfwDSFactory> factory_;
    QString table_, keyField_;
    KeyKind keyKind_ = KeyKind::None;
    bool fieldsPrepared_ = false;
    bool langTexts_ = false, copyLangTexts_ = false;
    std::vector<AutoFillRule> autoFill_;
    std::vector<AutoIncRule> autoInc_;
    std::vector<TfwAutoCreateUpdateUser> audits_;
    std::vector<TfwAutoSetEntityItem> entityItems_;
    std::vector<Lookup> lookups_;
    std::vector<SubStatement> subStatements_;
    std::vector<std::pair<QString, Variant>> lastValues_;
    std::vector<IfwEntityExtender*> extenders_;
};

// The component that owns a back-end data set; nullptr when none does.
TfwDataSet* DataSetToFwDataSet(DataSet* dataSet);
