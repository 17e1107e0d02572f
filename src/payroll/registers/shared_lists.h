// Lists that many screens choose from: each is read once, when somebody first needs it.
#pragma once
#include "core/fw_data_set.h"
#include "core/services.h"
#include <map>

class SharedLists final : public IfwLists {
public:
    SharedLists();
    ~SharedLists() override;
    TfwDataSet& Get(const QString& name) override; // by the names in shared_lists.cpp, "cis140", "items3310"
    DataSource* Source(const QString& name) override;
    void Refresh(const QString& name); // its rows changed; nothing when nobody has read it
    void RefreshAll(); // another month is the current one

private:
    struct List;
    List& Find(const QString& name);
    std::map<QString, std::unique_ptr<List>> lists_;
};

// Entries of a code list with Plati and the texts cisKodPopis, cisNumKodPopis and cisUsrKodPopis.
QString CodeListSQL(int type, const QString& orderBy = QStringLiteral("cisNumKod"));
