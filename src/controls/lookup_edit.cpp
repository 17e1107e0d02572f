#include "controls/lookup_edit.h"
#include "controls/pick_list.h"
#include "data/missed_row.h"

// The text for each key, so that a grid full of keys reads the list once. Follows the list's data.
class LookupProperties::Texts : public DataLink {
public:
    explicit Texts(LookupProperties& owner)
        : owner_(owner)
    {
    }
    void ActiveChanged() override
    {
        if (Active()) DataSetChanged(); // a closed list keeps its texts: forms load it only while it is open
    }
    void DataSetChanged() override
    {
        stale_ = true;
        owner_.Changed();
    }
    void RecordChanged(Field*) override { stale_ = true; }

    QString Find(const Variant& key)
    {
        if (stale_ && Active()) Read();
        const auto text = texts_.constFind(key.ToText().toCaseFolded());
        if (text != texts_.constEnd()) return *text;
        if (Active()) MissedRow::Tell(*GetDataSet(), owner_.KeyFieldNames(), key);
        return {};
    }

private:
    void Read()
    {
        stale_ = false;
        texts_.clear();
        const DataSet& list = *GetDataSet();
        const auto columns = owner_.ShownColumns();
        const Field* key = list.FindField(owner_.KeyFieldNames());
        const int shown = owner_.ListFieldIndex();
        const Field* text = shown >= 0 && shown < int(columns.size()) ? list.FindField(columns[shown].fieldName) : nullptr;
        if (!key || !text) return;
        const int count = list.RecordCount();
        texts_.reserve(count);
        for (int i = 0; i < count; ++i) {
            texts_.insert(list.ValueAt(i, key->Index()).ToText().toCaseFolded(), text->TextOf(list.ValueAt(i, text->Index()), true));
        }
    }
    LookupProperties& owner_;
    QHash<QString, QString> texts_;
    bool stale_ = true;
};

LookupProperties::LookupProperties()
    : texts_(std::make_unique<Texts>(*this))
{
    DropDownRows = 15;
    ImmediatePost = true;
    DropDownSizeable = true;
    ClearKey = Qt::Key_Delete;
    Listen(texts_.get(), [this] {
        if (texts_->Source() != ListSource()) texts_->SetSource(ListSource());
    });
}

LookupProperties::~LookupProperties() = default;

std::vector<ListColumn> LookupProperties::ShownColumns() const
{
    if (!ListColumns().empty()) return ListColumns();
    std::vector<ListColumn> columns;
    for (const QString& name : ListFieldNames().split(';', Qt::SkipEmptyParts)) columns.push_back({name.trimmed(), {}});
    return columns;
}

QString LookupProperties::DisplayText(const Variant& value, const ValueContext& context) const
{
    const bool ready = context.field && context.field->Kind() == FieldKind::Lookup; // its value is the text already
    if (ready && !context.focused && context.field->OnGetText) return context.field->TextOf(value, true);
    if (value.IsNull() || ready) return value.ToText();
    return texts_->Find(value);
}

// The list that a lookup field names itself is used where the settings name none.
void LookupEdit::FillList(PickList& list)
{
    keys_.clear();
    const Field* field = CurrentField();
    const bool ofField = !Settings().ListSource() && field && field->Kind() == FieldKind::Lookup;
    DataSet* data = ofField ? field->LookupDataSet.data() : Settings().ListSource() ? Settings().ListSource()->GetDataSet() : nullptr;
    if (!data || !data->Active()) return list.SetRows({});
    const bool isReadBefore = OwnProperties().OnInitPopup || Settings().OnInitPopup; // as those do that offer valid rows only
    if (!isReadBefore && !data->IsEditing()) data->Refresh(); // others may have added what is looked for
    const Field* key = data->FindField(ofField ? field->LookupKeyFields : Settings().KeyFieldNames());
    if (!key) return list.SetRows({});

    std::vector<const Field*> shown;
    QStringList headers;
    std::vector<int> widths;
    for (const ListColumn& column : ofField ? std::vector<ListColumn>{{field->ResultField, {}}} : Settings().ShownColumns()) {
        const Field* source = data->FindField(column.fieldName);
        if (!source) continue;
        shown.push_back(source);
        headers += column.caption.isEmpty() ? source->Label() : column.caption;
        widths.push_back(column.width);
    }
    std::vector<PickRow> rows;
    const int count = data->RecordCount();
    rows.reserve(count);
    int current = -1;
    const Field* const source = field && field->Kind() == FieldKind::Lookup ? field->GetDataSet().FindField(field->KeyFields) : nullptr;
    const Variant chosen = source ? source->Value() : ShownValue();
    for (int i = 0; i < count; ++i) {
        keys_.push_back(data->ValueAt(i, key->Index()));
        if (current < 0 && !chosen.IsNull() && keys_.back() == chosen) current = i;
        QStringList texts;
        for (const Field* column : shown) texts += column->TextOf(data->ValueAt(i, column->Index()), true);
        rows.push_back({texts});
    }
    list.SetRows(std::move(rows), Settings().ShowHeader() ? headers : QStringList(), widths);
    list.SetCurrent(current);
}

void LookupEdit::Picked(int row)
{
    const Field* field = CurrentField();
    pickedKey_ = keys_[row];
    const Variant value = field && field->Kind() == FieldKind::Lookup ? Variant(List().Rows()[row].texts.value(TextColumn())) : pickedKey_;
    ClosePopup();
    Choose(value);
}

bool LookupEdit::WriteField(Field& field, const Variant& value, QString& error)
{
    if (field.Kind() != FieldKind::Lookup) return SearchListEdit::WriteField(field, value, error);
    Field* key = field.GetDataSet().FindField(field.KeyFields);
    return key && SearchListEdit::WriteField(*key, value.IsNull() ? Variant() : pickedKey_, error);
}

void LookupEdit::ButtonClicked(int index)
{
    if (index > 0) return CustomTextEdit::ButtonClicked(index);
    if (!IsFocused()) Input()->setFocus(Qt::MouseFocusReason);
    SetDroppedDown(!DroppedDown()); // no event: it only opens and closes
}
