#include "exports/submissions.h"

namespace {
SubmissionServices* services = nullptr;
}

void SetSubmissionServices(SubmissionServices* given) { services = given; }

SubmissionServices* GetSubmissionServices() { return services; }
