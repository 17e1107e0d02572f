// The data of the lists of metadata that need no screen of their own: each stands in a single grid. What their rows offer to choose from is
// read once for all of them.
#pragma once
#include "core/fw_data_set.h"

class MetadataLists {
public:
    MetadataLists();
    // By the form's name, in whatever letter case; nullptr when it shows something else. These lists outlive what they build.
    std::unique_ptr<TfwDataSet> BuildFormDataSet(const QString& form);

private:
    std::unique_ptr<TfwDataSet> BuildItemRepository();
    std::unique_ptr<TfwDataSet> BuildContainerRegister();
    std::unique_ptr<TfwDataSet> BuildContextViews();
    std::unique_ptr<TfwDataSet> BuildEntities();
    std::unique_ptr<TfwDataSet> BuildFormFilters();
    std::unique_ptr<TfwDataSet> BuildFormCallRegister();
    void PrepareFilterLookup(const QString& contextView, bool opens);

    TfwDataSet objectGroups_, formats_, publicFilters_;
};
