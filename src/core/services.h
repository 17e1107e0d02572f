// Where the windows' services are found by code below them. The main window registers them.
#pragma once

class IfwForms; // the form registry
class IfwMainForm; // the main window

IfwForms* GetForms(); // nullptr before the main window exists
void SetForms(IfwForms* forms); // only the first one counts; nullptr takes it away
IfwMainForm* GetMainFormIntf();
void SetMainForm(IfwMainForm* form);
