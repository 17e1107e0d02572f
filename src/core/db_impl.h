// The database object.
#pragma once
#include "core/doc_num_reg.h"
#include "core/factory.h"

// One object behind both interfaces. What depends on a connection goes through Factory(),
// GetLanguages() or GetDocNumReg(), which throw Error until Connect has filled the member behind
// them; the confirm and trace switches work without one.
class TfwDBImpl final : public IfwDB, public IfwDBSys {
public:
    SqlDialect GetDialect() const override { return Factory().GetDialect(); }

    bool IsDataSetEmpty(const DataSet* dataSet) const override;
    DialogResult AskSaveChanges(DataSet* dataSet, bool withCancel) override;
    bool AskDelete(DataSet* dataSet, bool ask) override;
    bool AskCancelChanges(DataSet* dataSet, bool ask) override;
    bool GetPhysicalDelete() const override { return true; }
    bool GetConfirmDelete() const override { return confirmDelete_; }
    bool GetConfirmSave() const override { return confirmSave_; }

    QString GetFieldTextDef(const Field& field, const QString& fallback) const override;
    void SetFieldValueOrNull(Field& field, const Variant& value) override;
    bool DeleteRecord(DataSet& dataSet) override;
    void CopyFieldValues(const DataSet& source, DataSet& target, const QStringList& excluded) override;
    std::vector<Field*> CollectFields(const DataSet& dataSet, const QStringList& names, const QStringList& excluded) override;
    QString GetChangedFieldsSQL(const DataSet& dataSet, const QStringList& included, const QStringList& excluded) override;
    bool AppendDataSet(DataSet& source, DataSet& target) override;
    QString MaskToLike(const QString& mask) const override;
    Variant NullToDefault(const Variant& value, FieldType type) const override;
    qint64 GetRecordCount(const QString& select) override;
    TfwSelectParser ParseSelect(const QString& sql) const override { return TfwSelectParser(sql); }

    bool LangTextExists(int objectType, const QString& object) override;
    bool LangTextExistsForLang(int objectType, const QString& object, int language) override;
    bool SetLangText(int objectType, const QString& object, const TfwLangText& text) override;
    bool GetLangTexts(int objectType, const QString& object, bool skipSessionLanguage, const std::vector<TfwLangText>& texts) override;
    // The reference holds until the next successful Connect, which puts another data set in its
    // place. Don't keep it across a reconnection.
    DataSet& GetLanguages() override;
    bool AddRightObject(const QString& rightObject, const QString& parent, int objectType, const QString& object, bool readOnly) override;
    bool DeleteRightObject(const QString& rightObject) override;
    bool DeleteRightObjects(int objectType, const QString& object) override;

    // Ends like the languages: Connect replaces the register, and with it go its filter and the
    // items it handed out.
    IfwDocNumReg& GetDocNumReg() override;
    // Makes a new factory at each call and keeps no hold on it. The caller has to connect it, and
    // may set a dialect first, as ConnectFactoryByID does.
    std::shared_ptr<IfwDSFactory> GetFactory(int driverKind) override { return std::make_shared<TfwDSFactory>(driverKind); }
    // The result is a connection of its own, already open, in the dialect that the stored type
    // asks for. Two calls with the same ID give two factories.
    std::shared_ptr<IfwDSFactory> ConnectFactoryByID(const QString& connection) override;
    QString GetFactoryByCode(const QString& code) override;
    // Despite its name it opens nothing: it gives the connection text with its macros replaced,
    // empty when the ID is unknown.
    QString OpenConnectionByID(const QString& connection) override;

    void Connect(const QString& connectionText) override;
    // Shares ownership, so the factory outlives this object's own pointer if a caller still holds
    // it. Throws while there is no connection; Default() is the one to ask when that is a normal
    // case, as it answers nullptr.
    std::shared_ptr<IfwDSFactory> GetDefaultFactory() override { return Factory().shared_from_this(); }
    const TfwDSFactory* Default() const { return default_.get(); }
    // Needs a default connection to clone from, else Factory() throws.
    std::shared_ptr<IfwDSFactory> CloneForSession() override { return Factory().Clone(true); }
    void SetConfirmDelete(bool confirm) override { confirmDelete_ = confirm; }
    void SetConfirmSave(bool confirm) override { confirmSave_ = confirm; }
    bool GetSQLTrace() const override { return trace_; }
    void SetSQLTrace(bool trace) override { trace_ = trace; }

    bool DeleteOrphanLangTexts() override;
    bool DeleteObjectFilters(const QString& object) override;
    bool DeleteForm(const QString& form) override;
    bool DeleteFormParts(const QString& form) override;
    bool DeleteFormView(const QString& formView) override;
    bool DeleteDataSet(const QString& dataSet) override;
    bool DeleteSortGroups(const QString& object) override;

protected:
    // Throws instead of returning a null reference, so callers need no test of their own. It tells
    // whether Connect has ever succeeded, not whether the server still answers.
    TfwDSFactory& Factory() const override;

private:
    // All writes in one transaction; an error is shown after it was rolled back, and answered with false.
    bool WriteAll(const std::function<void()>& writes);
    bool DeleteScreenRights(int objectType, const QString& object);
    // Uses the first row only; without rows the text is empty, which ConnectFactoryByID and the
    // pool turn into an error.
    QString ConnectionText(const ResultSet& row) const;
    TfwLangText DefaultText(int objectType, const QString& object, const std::vector<TfwLangText>& texts);

    // Empty until the first successful Connect, then the same object for good: a reconnection
    // works on it in place.
    std::shared_ptr<TfwDSFactory> default_;
    // Replaced only after the new data set has opened, so a failed read leaves the former
    // languages in use.
    std::unique_ptr<IfwDEO> languages_;
    std::unique_ptr<IfwDocNumReg> docNumReg_;
    // Kept in memory only: a new process starts with both questions on and the trace off, until
    // the setters are called.
    bool confirmDelete_ = true, confirmSave_ = true, trace_ = false;
    bool writing_ = false; // inside WriteAll
};
