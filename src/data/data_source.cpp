// Tells the controls what happens in their data set.
#include "data/data_source.h"
#include "data/data_set_private.h"
#include <algorithm>

DataSource::~DataSource()
{
    RunAll all; // no error may leave a destructor, so nobody finishes it
    if (dataSet_) std::erase(dataSet_->d->sources, this);
    dataSet_ = nullptr;
    while (!links_.empty()) {
        DataLink* link = links_.back();
        links_.pop_back();
        link->source_ = nullptr;
        all.Run([&] { link->ActiveChanged(); });
    }
}

void DataSource::SetDataSet(DataSet* dataSet)
{
    if (dataSet == dataSet_) return;
    for (const DataSet* master = dataSet; master && master->MasterSource(); master = master->MasterSource()->GetDataSet())
        if (master->MasterSource() == this) throw Error(QStringLiteral("Circular datalinks are not allowed"));
    if (dataSet_) std::erase(dataSet_->d->sources, this);
    dataSet_ = dataSet;
    if (dataSet_) dataSet_->d->sources.push_back(this);
    Tell({DataChange::Active});
}

DataSetState DataSource::State() const { return Enabled && dataSet_ ? dataSet_->State() : DataSetState::Inactive; }

bool DataSource::Edit()
{
    if (State() == DataSetState::Inactive) return false;
    return dataSet_->IsEditing() || (AutoEdit && dataSet_->CanModify() && dataSet_->Edit());
}

bool DataSource::LetGo()
{
    for (DataLink* link : std::vector(links_))
        if (std::find(links_.begin(), links_.end(), link) != links_.end() && !link->LeavingRecord()) return false;
    return true;
}

void DataSource::Tell(const DataChange& change)
{
    if (!Enabled) return;
    RunAll all;
    auto tell = [&](DataLink& link) {
        switch (change.kind) {
        case DataChange::Active: return link.ActiveChanged();
        case DataChange::Layout: return link.LayoutChanged();
        case DataChange::Records: return link.DataSetChanged();
        case DataChange::Scroll: return link.DataSetScrolled(change.distance);
        case DataChange::Record: return link.RecordChanged(change.field);
        case DataChange::Editing: return link.EditingChanged();
        case DataChange::Update: return link.UpdateData();
        case DataChange::Focus: return link.FocusField(*change.field);
        }
    };
    for (DataLink* link : std::vector(links_))
        if (std::find(links_.begin(), links_.end(), link) != links_.end()) all.Run([&] { tell(*link); });
    all.Run([&] {
        if (change.kind == DataChange::Update) {
            if (OnUpdateData) OnUpdateData(*this);
        } else if (change.kind == DataChange::Active || change.kind == DataChange::Editing) {
            if (OnStateChange) OnStateChange(*this);
        } else if (change.kind != DataChange::Layout && change.kind != DataChange::Focus && OnDataChange)
            OnDataChange(*this, change.field);
    });
    all.Finish();
}

DataLink::~DataLink()
{
    if (source_) std::erase(source_->links_, this);
}

void DataLink::SetSource(DataSource* source)
{
    if (source == source_) return;
    if (source_) std::erase(source_->links_, this);
    source_ = source;
    if (source_) source_->links_.push_back(this);
    ActiveChanged();
}

bool DataLink::Active() const { return source_ && source_->State() != DataSetState::Inactive; }
bool DataLink::Editing() const { return !ReadOnly && Active() && GetDataSet()->IsEditing(); }
bool DataLink::Edit() { return !ReadOnly && source_ && source_->Edit(); }

void FieldDataLink::SetFieldName(const QString& name)
{
    if (name == fieldName_) return;
    fieldName_ = name;
    ActiveChanged();
}

Field* FieldDataLink::GetField() const { return Active() ? GetDataSet()->FindField(fieldName_) : nullptr; }

// Choosing in a list writes the key behind a lookup field.
static const Field* WrittenField(const Field* field)
{
    return field && field->Kind() == FieldKind::Lookup ? field->GetDataSet().FindField(field->KeyFields) : field;
}

bool FieldDataLink::CanModify() const
{
    const Field* field = WrittenField(GetField());
    return !ReadOnly && field && !field->ReadOnly && field->Kind() == FieldKind::Data && GetDataSet()->CanModify();
}

void FieldDataLink::ActiveChanged()
{
    modified_ = false;
    if (OnActiveChange) OnActiveChange();
    RecordChanged(nullptr);
}

void FieldDataLink::LayoutChanged() { RecordChanged(nullptr); }
void FieldDataLink::DataSetChanged() { RecordChanged(nullptr); }
void FieldDataLink::DataSetScrolled(int) { RecordChanged(nullptr); }

void FieldDataLink::RecordChanged(Field* field)
{
    const Field* const own = GetField();
    const bool isWritten = field && field == WrittenField(own);
    if (!isWritten && own && own->Kind() != FieldKind::Data) field = nullptr; // it is worked out from the others
    if (!isWritten && (field || (modified_ && Editing()))) return; // what is being typed stays
    modified_ = false;
    if (OnDataChange) OnDataChange();
}

void FieldDataLink::EditingChanged()
{
    if (OnEditingChange) OnEditingChange();
}

void FieldDataLink::UpdateData()
{
    if (!modified_ || !GetField()) return;
    const DataSet* dataSet = GetDataSet();
    int refusals = dataSet->d->refusals;
    if (OnUpdateData) OnUpdateData();
    if (GetDataSet() == dataSet) modified_ = refusals != dataSet->d->refusals;
}
