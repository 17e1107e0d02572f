// Requests for new, changed and ended employments: their states, and what a realized one writes into the register.
#pragma once
#include "base/variant.h"
#include <optional>

// etchType; also the kind of what it leaves in the career history
enum class RequestKind { New = 3361, Change = 3362, End = 3363 };
enum class RequestState { New = 1, Approved, Signed, Realized, Cancelled }; // pEtchStatus

constexpr int kRequestSettings = 10; // their group
enum class RequestProcedure { Complete, WithoutApproval, AtOnce }; // setting 10003
enum class RequestStep { Approve, TakeApprovalBack, Sign, TakeSignatureBack, Realize, Cancel };
std::optional<RequestState> StateAfter(RequestStep step, RequestState state, RequestProcedure procedure); // nothing: it can't be done now
bool HasStep(RequestProcedure procedure, RequestStep step);
RequestProcedure GetRequestProcedure(); // that is set now

// By setting 10022: what requests write into employments is changed by hand no more, once the employment exists.
bool AreChangesLeftToRequests();
bool IsWrittenByRequests(const QString& column); // of kdaPracPom

// " AND .." on pEmtChanges: requests tell of pay. Of new employments those for the cost centres whose people the user may see.
QString VisibleRequestsCondition();

constexpr char kWasChanged[] = "Záznam nebo jeho sazby mezitím změnil jiný uživatel. Zkontrolujte, co v něm stojí teď.";
constexpr char kIsKept[] = "Podepsaný, realizovaný ani stornovaný záznam nelze smazat.";

// What the user saw when he decided: whoever comes second is told so.
struct SeenRequest {
    SeenRequest(RequestState ofState, const Variant& itsContent = {})
        : state(ofState)
        , content(itsContent)
    {
    }
    RequestState state;
    Variant content; // acfObsahZadosti then; null: only the state counts
};

// Each is one transaction and throws: nothing was written then. They answer what the user should know besides.
void MoveRequest(int request, const SeenRequest& seen, RequestState to); // the state alone
QString RealizeRequest(int request, const SeenRequest& seen, const Variant& vacationWeeks = {}); // those of a new employment
QString CancelRequest(int request, bool givesBack); // a realized one; of an ended employment: its former end holds again
void DeleteRequest(int request); // with its rates and what it remembers of the employment; none that was signed

// "Pracovní pozice Účetní platí jen do ..": what somebody should confirm before it is realized, since it may have become true after the
// request was approved: a place was closed, the person was taken on already, or the employment was ended. Null: nothing.
Variant FindDoubt(int request);

// The agreed duration and end of a change, written before the whole of it is realized.
void ExtendEmployment(int request);

// A change remembers how its employment was when it was asked for; another employment is remembered anew. In the post of the request.
void KeepFormerEmployment(int request);
QString FormerEmploymentSQL(
    const Variant& request, const Variant& employment); // as remembered, else as it is; named like the request's columns
