// What the dialog of parameters needs for submissions, and what its answers mean for those who send them.
#pragma once
#include "efiling/submission.h"
#include "exports/export.h"

void OfferSubmissions(); // from now on the dialog has certificates and gateways

FilingSigner GetSigner(const ExportChoice& choice); // chosen in the dialog
SubmissionChannel GetChannel(const ExportChoice& choice, const ExportBatch& batch);
GatewayLogin GetOwnLogin(); // for questions that no dialog of parameters sends: to the test gateway while somebody looks for mistakes
