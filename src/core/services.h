// Where the windows' services are found by code below them. The main window registers them.
#pragma once

class IfwForms; // the form registry
class IfwMainForm; // the main window
class QString;
class DataSource;
class TfwDataSet;

// Lists that many screens pick from. Each has a name; "cis140" are the entries of a code list.
class IfwLists {
public:
    virtual ~IfwLists() = default;
    virtual TfwDataSet& Get(const QString& name) = 0; // throws Error when unknown
    virtual DataSource* Source(const QString& name) = 0; // the same for editors
};

IfwForms* GetForms(); // nullptr before the main window exists
void SetForms(IfwForms* forms); // only the first one counts; nullptr takes it away
IfwMainForm* GetMainFormIntf();
void SetMainForm(IfwMainForm* form);
IfwLists& GetLists(); // throws Error while nobody has them
void SetLists(IfwLists* lists); // the last ones count
void UnsetLists(const IfwLists* lists);
