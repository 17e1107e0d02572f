/*
 * Joins the report manager to the program's windows. Small adapters let it read values from the
 * active window, ask for parameters and edit texts; ProgramReports owns them together with the
 * previews and the manager, which GetApp() knows for as long as that object lives. The
 * registerForms step hooks the payroll's reports onto the manager only if there is one by then, so
 * CreateReportManager has to run before it.
 */
#include "reports/printing/program_reports.h"
#include "core/app.h"
#include "core/ds.h"
#include "forms/filter_params.h"
#include "forms/forms.h"
#include "forms/mdi_form.h"
#include "payroll/screens/month_detail.h"
#include "payroll/screens/payroll_run.h"
#include "reports/printing/data_preview.h"
#include "reports/printing/matrix_printing.h"
#include "reports/printing/payslip_mail.h"
#include "reports/printing/person_picker.h"
#include "reports/printing/previews.h"
#include "reports/printing/rep_manager.h"
#include "reports/printing/report_list.h"
#include "reports/printing/text_editors.h"
#include "reports/procedures/matrix_payslips.h"
#include "reports/procedures/payroll_reports.h"

namespace {

class ActiveWindow final : public ReportCaller {
public:
    QString FormClass() const override
    {
        const TfwMDIForm* const form = GetActiveMDIForm();
        // A form named frmSestavy is reported as TfrmSestavy.
        return form ? 'T' + form->GetFormName() : QString();
    }
    Variant Value(const QString& name) const override
    {
        TfwMDIForm* const form = GetActiveMDIForm();
        Variant value;
        if (!form) return value;
        // A name with a leading colon skips the fields and is looked up as a parameter, as is a
        // name that is no field of the form.
        if (!name.startsWith(':') && form->FieldExists(name)) return form->GetFieldValue(name);
        form->GetParamValue(name, value);
        return value;
    }
    std::optional<ReportRun> PreparedRun() const override
    {
        if (const auto* const window = dynamic_cast<const IfwPreparedRun*>(GetActiveMDIForm())) return window->PreparedRun();
        // The active window comes first; failing that, an open frmSestavy is taken before an open
        // frmSestavyPZ.
        for (const char* name : {"frmSestavy", "frmSestavyPZ"})
            if (const auto* const window = dynamic_cast<const IfwPreparedRun*>(GetForms()->FindOpenForm(name)))
                return window->PreparedRun();
        return {};
    }
};

class ParamsDialog final : public ReportQuestions {
public:
    bool AskValues(const QString& repID, IfwDEO& query) override
    {
        TfrmFilterParams panel(nullptr);
        panel.LoadParamsForSql(repID, query.GetSQLIntf().GetSQL());
        if (!panel.ShowDialog(false)) return false;
        // The query gets its values only after the user confirms; a cancelled dialog returns
        // before this.
        panel.ApplyDataSetParams(query);
        return true;
    }
};

class TextsDialog final : public ReportTextEditor {
public:
    bool EditTexts(ReportTexts& texts) override
    {
        TfrmRtfEditors editors;
        editors.LoadTexts(texts);
        if (!editors.Execute()) return false;
        editors.SaveTexts(texts);
        return true;
    }
};

// What is made for dot-matrix printers goes there at once; all others are shown.
class ProgramReportManager final : public TfwReportManager {
public:
    using TfwReportManager::TfwReportManager;
    void Run(const ReportRun& run, IfwParamProvider* provider, bool modal) override
    {
        // The resolved run decides the way and is what the matrix printer gets. Other reports go
        // on with the run as it came.
        const ReportRun payslips = RunOfProcedure(run);
        if (IsMatrixPayslip(payslips.code))
            PrintPayslipsMatrix(payslips, WindowsWith(provider));
        else
            TfwReportManager::Run(run, provider, modal);
    }
};

class ProgramReports final : public QObject {
public:
    explicit ProgramReports(QObject* owner)
        : QObject(owner)
        , manager_(&previews_, {.caller = &caller_, .picker = &picker_, .questions = &questions_, .texts = &texts_})
    {
        GetApp().SetReportManager(&manager_);
    }
    // This body runs before the members are destroyed, so GetApp() stops offering the manager
    // while it is still whole.
    ~ProgramReports() override { GetApp().SetReportManager(nullptr); }
    TfwReportManager& Manager() { return manager_; }

private:
    ActiveWindow caller_;
    TfrmVyberOsobP picker_;
    ParamsDialog questions_;
    TextsDialog texts_;
    TfwReportPreviews previews_;
    // Keep this last: it holds the addresses of the members above, so it must be built after them
    // and destroyed before them.
    ProgramReportManager manager_;
};

}

// ProgramReports becomes a child of the owner, which deletes it; the returned form only refers to
// its manager.
QWidget* CreateReportManager(QWidget* owner) { return new TfwRepManagerForm((new ProgramReports(owner))->Manager(), owner); }

PackagePart ReportsPart()
{
    const auto registerForms = [] {
        if (IfwReportManager* const manager = GetApp().GetReportManager()) {
            RegisterPayrollReports(*manager);
            // Copies the bare manager pointer, so it may be called only while that manager lives.
            ShowRunProtocol = [manager](int obdId) {
                manager->Run({.code = "pam652", .parameters = {{"OBDOBI", obdId}}, .output = "Preview"}, nullptr, false);
            };
        }
        IfwForms& forms = *GetForms();
        forms.RegisterMDIForm<TfrmSestavy>("frmSestavy");
        forms.RegisterMDIForm<TfrmSestavyPZ>("frmSestavyPZ");
        forms.RegisterMDIForm<TfrmRepDataPreview>("frmRepDataPreview", false);
        forms.RegisterMDIForm<TfrmVP2EMail>("frmVP2EMail");
    };
    return {.registerForms = registerForms, .actions = {{kMonthChanged, ForgetReportAnswers}, {kMonthCalculated, RenewReportTimes}}};
}
