// What each kind of request does at each step: one table. Whoever would ask for a kind adds a column there.
#pragma once
#include "core/ds.h"
#include "personnel/requests.h"

struct Realization { // of one request, in its transaction
    const DataSet& request;
    Variant vacationWeeks; // of a new employment
    QDate from = request.Value("etchDate").ToDate();
    Variant employment = request.Value("etch_kdaId");
    Variant agreedEnd = request.Value("etchDatKonPV"); // what the request keeps as such
    bool isTold = true; // in the career history
    QString remark = {}; // for the user
    int Id() const { return int(request.Value("etchID").ToInt()); }
};

struct TfwGetEmtInfo {
    RequestKind kind;
    // asked for
    const char* series; // that numbers its documents
    int texts; // setting with the caption of etchText1; those of the other three follow
    const char* date; // what etchDate is called
    bool ofPerson; // a person is chosen, who gets an employment at the request's cost centre; else an employment
    bool hasJob; // it says what the job is like
    const char *required, *requiredCaption; // besides who and when
    bool remembersEmployment; // as it was when the request was saved
    // realized
    bool onlyInItsMonth; // a later one waits, an earlier one is only noted
    void (*realize)(Realization&); // writes the employment
    // cancelled
    const char* givesBack; // the question; nullptr: what was written stays
    QString (*cancel)(const DataSet& request, bool givesBack); // answers what the user should know
};
const TfwGetEmtInfo& InfoOf(RequestKind kind); // throws for others
const TfwGetEmtInfo& InfoOf(const DataSet& request);
QString KindsThat(bool TfwGetEmtInfo::*flag, bool isSet = true); // for SQL: "3361,3362"

void ExtendTerm(const DataSet& request); // its agreed duration and end, into the employment

struct RequestColumn {
    const char *request, *employment;
};
std::vector<RequestColumn> RememberedColumns(); // all that a change can change but the address
