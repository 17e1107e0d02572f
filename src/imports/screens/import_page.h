// The page "Import dat": a schema, what it leaves to be chosen, and the protocol of the run.
#pragma once
#include "core/fw_data_set.h"
#include "data/data_source.h"
#include "imports/import_run.h"
#include <map>

class CustomEdit;
class FormBuilder;
class Node;
class QPlainTextEdit;
class RunProgress;
class TfwButton;
class TfwMDIForm;

class ImportPage final : public QObject {
public:
    ImportPage(TfwMDIForm& form, QWidget& page);
    ~ImportPage() override;

    void ShowSchemas(); // as they are stored now; the chosen one stays
    void SetFocus();
    void SetEditable(bool editable);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override; // finding in the protocol

private:
    struct PickList {
        TfwDataSet data;
        DataSource source;
        PickList(const QString& sql, const QString& keyField);
    };
    QWidget* BuildParameters(QWidget* parent);
    QWidget* BuildProtocol(QWidget* parent);
    void AddList(const char* name, const QString& sql, const char* keyField);
    CustomEdit& Editor(const char* name) const;

    void ChooseSchema();
    void ShowSchemaParams(); // the panels that the schema needs
    void FillParams();
    void StoreParams() const;
    bool CanImport() const; // tells what is missing
    void UpdateImportButton();

    void ShowData();
    void Import();
    QString ChooseSourceFile(const QString& proposed) const;
    bool ChooseSource(ImportSource& source); // false: the user gave it up
    bool PrepareStagedRows(ImportSource& source);
    void ShowResult(const ImportResult& result);
    void FindInProtocol(bool again);

    TfwMDIForm& form_;
    QWidget& page_;
    std::map<QString, std::unique_ptr<PickList>> lists_;
    QPlainTextEdit* memProtokol_ = nullptr;
    RunProgress* progress_ = nullptr;
    TfwButton *btnShowData_ = nullptr, *btnImport_ = nullptr;
    ImportSchema schema_;
    bool canImport_ = false, isEditable_ = true, isShowing_ = false;
    QString sought_;
};
