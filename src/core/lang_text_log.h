// Which texts were changed, for those who show them.
#pragma once
#include "core/db.h"

struct TfwLangTextLogItem {
    QString object;
    TfwLangText before;
    TfwLangText after;
};

class TfwLangTextLog {
public:
    TfwLangTextLogItem& AddItem() { return items_.emplace_back(); }
    int Count() const { return int(items_.size()); }
    const std::vector<TfwLangTextLogItem>& Items() const { return items_; }

private:
    std::vector<TfwLangTextLogItem> items_;
};
