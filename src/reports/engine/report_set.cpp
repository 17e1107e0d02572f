#include "reports/engine/report_set.h"

namespace {
QString KeyOf(const DataSet& data, int record, const QString& fields)
{
    QString key;
    for (const QString& field : fields.split(';')) key += data.ValueAt(record, data.FieldByName(field).Index()).ToText() + '\n';
    return key;
}
}

std::vector<int> DetailRecords::Find(const ReportSet& detail, const DataSet& master, int record)
{
    if (byMaster_.isEmpty())
        for (int i = 0; i < detail.data->RecordCount(); ++i) byMaster_[KeyOf(*detail.data, i, detail.detailFields)].push_back(i);
    return byMaster_.value(KeyOf(master, record, detail.masterFields));
}
