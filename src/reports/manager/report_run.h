// A run of a report is a value: all that was chosen for it. Whoever starts one (a window, the command `report`, a test) fills it in and
// gets rows with the layout that prints them.
#pragma once
#include "core/tools.h"
#include "reports/engine/report_set.h"
#include "reports/manager/report_rows.h"
#include <optional>

class IfwDEO;

struct ReportChoices { // of the panel "Reporty"
    QStringList keys = {}; // of the records picked, as SQL literals: they stand for #Filter#. None: NULL
    QStringList codes = {}; // of the same records, for people
    QString filteredSet = {}, condition = {}; // a stored filter with its answers in it, and the data set that it narrows
    QString sortGroup = {}; // obgID of a stored order
    ReportValues values = {}; // answers to what the report asks for
    QString description = {}; // of filter and answers, for people
    bool isAboutList = false; // offered for the list in front: it may ask for its records; else all was chosen in the panel
};

struct ReportRun {
    QString code;
    ReportValues parameters = {}; // by name: {{"OBDOBI", 202605}, {"P70", 1}}; a text is read as the parameter's type
    int language = 0; // of the layout's texts; 0: the user's
    QString output = "Printer"; // or "Preview", "Export"
    std::optional<ReportChoices> choices = {}; // without them whoever asks for values of stored queries is asked
    QString copy = {}; // of the report `code`: its own parameters and title hold
    bool isSample = false; // of the designer: without picked records #Filter# lets all pass
    bool withStoredData = true; // also the data sets that the catalogue has for the report, not only those of its procedure
};

// What every stored query of a report may ask for: #RepID#, #RepLang#, #FilterInfo#
struct ReportIdentity {
    QString repID;
    int language;
    QString filterInfo; // see ReportChoices::description
};
bool GetReportValue(const ReportIdentity& report, const QString& name, Variant& value); // false: another name
constexpr char kChosenRecords[] = "fn_ReportNameExt"; // asks for what a document's name says of the records that were picked
QString ChosenRecordsText(const QStringList& codes); // " (1001,1002)", of more than three the first and the last

// What a run asks of windows. Each may be missing: then nobody answers.

class ReportCaller { // the window from which reports are run
public:
    virtual ~ReportCaller() = default;
    virtual QString FormClass() const = 0; // "TfrmSestavy"
    virtual Variant Value(const QString& name) const = 0; // of its record or its parameters; ":FILTER" is its filter. Null: none
    // The run that the open window of reports has prepared, whichever window is active.
    virtual std::optional<ReportRun> PreparedRun() const { return {}; }
};

class ReportPicker { // lets the user pick some rows
public:
    virtual ~ReportPicker() = default;
    // Keys of those picked, in his order; none when he cancels. The first column is the key. `order`: columns by which the list stands at
    // first.
    virtual QStringList Pick(const ReportRows& offered, const std::vector<TRepColumnsRec>& columns, const QString& order) = 0;
};

class ReportQuestions { // asks for what a stored query of a report wants to know
public:
    virtual ~ReportQuestions() = default;
    virtual bool AskValues(const QString& repID, IfwDEO& query) = 0; // and gives it the answers; false: cancelled
};

struct ReportText {
    QString name, rtf; // of an element
};
using ReportTexts = std::vector<ReportText>;

class ReportTextEditor { // lets the user change the rich texts of a report for this run
public:
    virtual ~ReportTextEditor() = default;
    virtual bool EditTexts(ReportTexts& texts) = 0; // false: they stay
};

struct ReportWindows {
    IfwParamProvider* provider = nullptr; // of whoever runs the report: asked for parameters before the caller
    ReportCaller* caller = nullptr;
    ReportPicker* picker = nullptr;
    ReportQuestions* questions = nullptr;
    ReportTextEditor* texts = nullptr;
};
