// What the dialog of parameters asks for: one class for each page, and a table that says which format shows which one and how its
// file is called (parameter_pages.cpp).
#pragma once
#include "controls/form_builder.h"
#include "exports/export.h"

// An editor whose value the batch keeps.
struct Parameter {
    const char *editor, *column;
    Variant usual = {};
    bool isOffered = false; // again, as it was typed the last time
    bool isRequired = false;
};

class ParameterPage {
public:
    struct Context {
        const ExportRequest& request;
        const ExportFormat& format;
        std::optional<ExportBatch> last; // the format's, failed or not
        std::function<void()> changed; // the file may be called otherwise now, or not be needed
    };
    explicit ParameterPage(Context context)
        : context_(std::move(context))
    {
    }
    virtual ~ParameterPage() = default;
    QWidget* Build(QWidget* parent); // with its values

    virtual QWidget* FirstEditor() const { return nullptr; } // which has the focus; nullptr: the first one
    virtual QString FileName() const { return {}; } // empty: as the table says
    virtual bool KeepsFileName() const { return false; } // only the folder may be chosen
    virtual bool IsReady() const { return true; } // false: something is missing without which nothing can leave
    virtual bool WritesFile() const { return true; }
    virtual bool Check(); // false: the user was told why, and stands where he can mend it
    virtual void Store(ExportBatch& batch) const;
    virtual void Answer(ExportChoice&) const { } // what batches don't keep

protected:
    virtual std::vector<Node> MakeGroups() = 0;
    virtual std::vector<Parameter> GetParameters() const { return {}; }
    virtual DataSource* FindSource(const QString&) { return nullptr; }
    virtual void Show() { } // after the parameters have their values

    const ExportRequest& Request() const { return context_.request; }
    const ExportFormat& Format() const { return context_.format; }
    const std::optional<ExportBatch>& Last() const { return context_.last; }
    QWidget& Panel() const { return *panel_; }
    CustomEdit& Editor(const char* name) const { return RequireControl<CustomEdit>(*panel_, name); }
    QString TextOf(const char* editor) const { return Editor(editor).EditValue().ToText().trimmed(); }
    bool IsTicked(const char* editor) const { return Editor(editor).EditValue().ToBool(); }
    bool Refuse(const QString& problem, const char* editor) const;
    bool RefuseMissing(const char* editor, const char* name = nullptr) const;
    Node Watched(const Node& editor) const; // the file's name follows its value
    void Changed() const { context_.changed(); }

private:
    const Context context_;
    QWidget* panel_ = nullptr;
};

// For the format, with the name and the ending of its file.
struct FormatParameters {
    std::unique_ptr<ParameterPage> page; // nullptr: it asks for nothing
    QString fileName; // empty: the one of last time
    QString ending;
};
FormatParameters MakeFormatParameters(const ParameterPage::Context& context);

std::unique_ptr<ParameterPage> MakeSocialSecurityPage(const ParameterPage::Context& context); // submission_pages.cpp
std::unique_ptr<ParameterPage> MakeMonthlyReportPage(const ParameterPage::Context& context);
