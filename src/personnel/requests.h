// Requests for new, changed and ended employments: their states, and what a realized one writes into the register.
#pragma once
#include "base/variant.h"
#include <optional>

// etchType; also the kind of what it leaves in the career history
enum class RequestKind { New = 3361, Change = 3362, End = 3363 };
enum class RequestState { New = 1, Approved, Signed, Realized, Cancelled }; // pEtchStatus

inline constexpr int kRequestSettings = 10; // their group
enum class RequestProcedure { Complete, WithoutApproval, AtOnce }; // setting 10003
enum class RequestStep { Approve, TakeApprovalBack, Sign, TakeSignatureBack, Realize, Cancel };
std::optional<RequestState> StateAfter(RequestStep step, RequestState state, RequestProcedure procedure); // nothing: it can't be done now
bool HasStep(RequestProcedure procedure, RequestStep step);
RequestProcedure GetRequestProcedure(); // that is set now

// " AND .." on pEmtChanges: requests tell of pay. Of new employments those for the cost centres whose people the user may see.
QString VisibleRequestsCondition();

inline constexpr char kStateWasChanged[] = "Stav záznamu mezitím změnil jiný uživatel.";

// Each is one transaction and throws: nothing was written then. `from` is the state that the user saw: whoever comes second is told so.
void MoveRequest(int request, RequestState from, RequestState to); // the state alone
QString RealizeRequest(int request, RequestState from); // answers what the user should know besides
void CancelRequest(int request, bool givesEndBack); // a realized one; of an ended employment: its former end holds again
void DeleteRequest(int request); // with its rates and what it remembers of the employment

// The agreed duration and end of a change, written before the whole of it is realized.
void ExtendEmployment(int request);

// A change remembers how its employment was when it was asked for; another employment is remembered anew. In the post of the request.
void KeepFormerEmployment(int request);
QString FormerEmploymentSQL(
    const Variant& request, const Variant& employment); // as remembered, else as it is; named like the request's columns
