// Lists that many screens choose from: each is read once, when somebody first needs it.
#pragma once
#include "core/fw_data_set.h"
#include <map>

class SharedLists {
public:
    SharedLists();
    ~SharedLists();
    // By the names in shared_lists.cpp ("osoby", "strediska"), "cis140" for the entries of a code list, "items3310" for entity items. Throws Error when unknown.
    TfwDataSet& Get(const QString& name);
    DataSource* Source(const QString& name); // the same for editors
    void Refresh(const QString& name); // its rows changed; nothing when nobody has read it
    void RefreshAll(); // another month is the current one

private:
    struct List;
    List& Find(const QString& name);
    std::map<QString, std::unique_ptr<List>> lists_;
};

// Entries of a code list with Plati and the texts cisKodPopis, cisNumKodPopis and cisUsrKodPopis.
QString CodeListSQL(int type, const QString& orderBy = QStringLiteral("cisNumKod"));
