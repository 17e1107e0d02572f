// Where files of other programs are taken over line by line: what their columns are, and the protocol. Three windows have it.
#pragma once
#include "forms/mdi_form.h"
#include "forms/modal_form.h"
#include "imports/line_import.h"
#include "imports/structured_imports.h"

class CustomEdit;
class QPlainTextEdit;
class RunProgress;
class TfwAdvStringGrid;
class TfwPageControl;
class TfwTabControl;

// The forms below differ in how they are opened and closed, and each holds a pointer to one desk.
// They ask it IsRunning() before they let themselves be closed, so a run does not lose its window
// halfway.
class LineImportDesk final : public QWidget {
public:
    LineImportDesk(QWidget* parent, StructuredImport::Place place);
    bool IsRunning() const { return isRunning_; }

private:
    enum Kind { kItem, kBatch, kLayout }; // tabs and pages
    QWidget* BuildParameters();
    QWidget* BuildProtocol();
    QWidget* BuildLayoutPage();
    CustomEdit& Editor(const char* name) const;
    int Number(const char* name) const;
    std::vector<const StructuredImport*> Layouts() const;
    void ShowLayout();
    LineImport Prepare() const; // throws Error
    LineImport PrepareItem() const;
    LineImport PrepareLayout() const;
    void Import();
    void ShowProtocol(const ImportProtocol& protocol);

    // One bit of StructuredImport::Place. It is const, so a desk serves the same place for its
    // whole life.
    const StructuredImport::Place place_;
    TfwPageControl* pages_ = nullptr;
    TfwTabControl* tabs_ = nullptr;
    TfwAdvStringGrid* grdStru_ = nullptr;
    QPlainTextEdit* memProtokol_ = nullptr;
    RunProgress* progress_ = nullptr;
    bool isRunning_ = false;
};

class TfrmImportSyst final : public TfwMDIForm { // "Import dat (systémový)"
public:
    using TfwMDIForm::TfwMDIForm;
    bool InitForm(const TfwParams& params) override;
    // The run is asked about first: while it lasts, the base class is not consulted at all. desk_
    // is read without a null check, so it must be set before the window can be asked to close.
    bool CloseQuery() override { return !desk_->IsRunning() && TfwMDIForm::CloseQuery(); }

private:
    LineImportDesk* desk_ = nullptr;
};

class TfrmPerZpeImport final : public TfwModalForm { // "Import evidence způsobilostí"
public:
    TfrmPerZpeImport();
    // While a run lasts the wish to close is dropped without a message and the dialog stays open.
    void reject() override
    {
        if (!desk_->IsRunning()) TfwModalForm::reject();
    }

private:
    // Unlike in the other two forms there is no initial value here, so the constructor has to set
    // it before reject() can read it.
    LineImportDesk* desk_;
};

class TfrmPerImportCinn final : public TfwMDIForm { // "Import činností"
public:
    using TfwMDIForm::TfwMDIForm;
    bool InitForm(const TfwParams& params) override;
    bool CloseQuery() override { return !desk_->IsRunning() && TfwMDIForm::CloseQuery(); }

private:
    LineImportDesk* desk_ = nullptr;
};
