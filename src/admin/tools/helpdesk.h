// The helpdesk's windows: the customer's requests, and the conversation about one of them.
#pragma once

void ShowHelpDesk();
