// Who made the current record and who changed it last, and when: from the fields that every entity has.
#pragma once
#include "controls/page_control.h"
#include "core/fw_data_set.h"
#include "data/data_source.h"

class TfwEntityRowInfoPanel : public PageArea {
public:
    TfwEntityRowInfoPanel(QWidget& parent, TfwDataSet& master);
    ~TfwEntityRowInfoPanel() override;

private:
    DataSource source_;
};
