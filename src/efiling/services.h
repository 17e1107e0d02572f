// What the dialog of parameters needs for submissions, and what its answers mean for those who send them.
#pragma once
#include "efiling/submission.h"
#include "exports/export.h"

void OfferSubmissions(); // from now on the dialog has certificates and gateways

FilingSigner GetSigner(const ExportChoice& choice); // chosen in the dialog
SubmissionChannel GetChannel(const ExportChoice& choice, const ExportBatch& batch);

// The unified report signs in alike for every employer. Whoever looks for mistakes has a gateway and an employer's number for it.
QString ReportVariableSymbol();
QString ReportGateway(); // empty: there is none
GatewayLogin GetReportLogin(const QString& gateway);
