// Fields of one's own on records: EntityExtenders and EntityExtenderItems say which, and a table of their own keeps the values, one row
// for each record. They are saved, deleted and given up with the record.
#pragma once
#include "controls/page_control.h"
#include "core/fw_data_set.h"
#include "forms/stored_list.h"

class CustomEdit;
class PlacedFields;
struct ResultSet;

class TfwEntityExtender : public PageArea, public IfwEntityExtender, private IfwParamProvider {
public:
    TfwEntityExtender(QWidget& parent, TfwDataSet& owner);
    ~TfwEntityExtender() override;
    bool Load(const QString& name); // eexIntName; false: there is no such extension. Throws when its table lacks what it says

    CustomEdit* GetControl(const QString& field) const; // nullptr: no item has it
    DataSource& Source() { return source_; }
    void RestoreLastValues(); // what SaveLastValues has kept, into the present record

    void Open(const QString& key) override;
    void AppendDefaults() override;
    void Post() override;
    void Delete() override;
    void Close() override;
    void MasterFieldChanged(Field& field) override;
    void SaveLastValues() override;
    QStringList CheckMandatory() override;
    void TransactionEnded(bool done) override;

private:
    struct Item {
        QString field, caption;
        Variant defValue;
        bool mandatory = false;
        CustomEdit* editor = nullptr;
        std::unique_ptr<StoredList> list = {};
        QStringList follows = {}; // fields of the record that the list depends on
    };
    // Hears that the record is about to be posted or left.
    struct OwnerLink : DataLink {
        explicit OwnerLink(TfwEntityExtender& extender)
            : extender(extender)
        {
        }
        void UpdateData() override;
        TfwEntityExtender& extender;
    };
    void HookEvents();
    void AddItem(const ResultSet& items, int row, PlacedFields& fields);
    void OpenList(Item& item, const Variant& command);
    void FillDefaults();
    bool EditOwner(); // false: it has no record, or refuses
    DataSet* OwnerData() const { return owner_ ? &owner_->GetDataSet() : nullptr; }
    bool GetParamValue(const QString& name, Variant& value) override; // "MDST_kdoId": the record's field

    QPointer<TfwDataSet> owner_; // may go first
    DataSource ownerSource_;
    OwnerLink ownerLink_{*this};
    std::unique_ptr<IfwDEO> data_;
    DataSource source_;
    std::vector<Item> items_;
    std::vector<std::pair<QString, Variant>> lastValues_;
    bool written_ = false; // in a transaction that may still be undone
};
