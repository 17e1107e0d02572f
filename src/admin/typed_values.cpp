#include "admin/typed_values.h"
#include "base/formats.h"
#include "controls/check_box.h"
#include "controls/date_edit.h"
#include "controls/edit_kinds.h"
#include "controls/number_edit.h"
#include "controls/tree_popup_edit.h"
#include "core/pump.h"
#include "forms/query_def.h"
#include "shell/guard.h"

namespace {

// With a point in all languages.
Variant AsText(double number) { return QString::number(number, 'g', 15); }

class StoredNumberProperties final : public TfwNumberEditProperties {
public:
    StoredNumberProperties()
    {
        OnValidate = [](CustomEdit&, Variant& value, QString&, bool&) {
            if (!value.IsNull()) value = AsText(value.ToDouble());
        };
    }
};

class StoredBoxProperties final : public TfwCheckBoxProperties {
public:
    StoredBoxProperties()
    {
        NullStyle = ::NullStyle::Unchecked;
        ImmediatePost = true;
        OnValidate = [](CustomEdit&, Variant& value, QString&, bool&) { value = AsText(value.ToBool()); };
    }
};

class StoredDayProperties final : public TfwDateEditProperties {
public:
    StoredDayProperties()
    {
        SaveTime = true;
        ShowTime = true;
        OnValidate = [](CustomEdit&, Variant& value, QString&, bool&) {
            if (!value.IsNull()) value = AsText(value.ToDateTime().days);
        };
    }
    QString DisplayText(const Variant& value, const ValueContext&) const override
    {
        double days = 0;
        const bool isStored = value.GetType() == Variant::Type::Text;
        if (isStored ? !value.ReadDouble(days) : value.IsNull()) return {};
        return Formats::Current().FormatDateTime(isStored ? DateTime(days) : value.ToDateTime());
    }
    bool ReadText(const QString& text, Variant& value, QString& error, const ValueContext& context) const override
    {
        if (!TfwDateEditProperties::ReadText(text, value, error, context)) value = {}; // what means no day is no usual value
        return true;
    }
};

}

TypedValueColumns::TypedValueColumns(const Fields& fields, std::vector<ValueKind> kinds, unsigned commandFlags)
    : fields_(fields)
    , kinds_(std::move(kinds))
    , commands_(fields.key, commandFlags)
    , number_(std::make_unique<StoredNumberProperties>())
    , box_(std::make_unique<StoredBoxProperties>())
    , day_(std::make_unique<StoredDayProperties>())
{
    commands_.edited = [this] { Refresh(); };
}

TypedValueColumns::~TypedValueColumns() = default;

void TypedValueColumns::SetUp(TfwGridView& view, IfwDEO& rows, IfwParamProvider& macros)
{
    view_ = &view;
    data_ = &rows;
    macros_ = &macros;
    TfwGridColumn& command = *view.GetColumnByFieldName(QString::fromLatin1(fields_.command));
    commands_.SetUp(command, rows);
    noCommand_.Assign(command.GetProperties());
    noCommand_.Buttons = {};
    command.OnGetProperties = [this](TfwGridColumn&, int record) { return IsChosen(KindOf(record)) ? nullptr : &noCommand_; };
    view.GetColumnByFieldName(QString::fromLatin1(fields_.value))->OnGetProperties = [this](TfwGridColumn&, int record) {
        return ValueEditor(record);
    };
    view.OnGetCellUse = [this](TfwGridView&, TfwGridColumn& cell, int record) {
        return cell.FieldName() != fields_.command || IsChosen(KindOf(record)) ? CellUse::Typed : CellUse::Closed;
    };
}

void TypedValueColumns::Refresh()
{
    lists_.clear();
    commands_.Refresh();
    if (view_) view_->LayoutChanged();
}

// The usual value

Variant TypedValueColumns::ValueOf(int record, const char* field) const
{
    return record >= 0 && record < data_->RecordCount() ? data_->ValueAt(record, data_->FieldByName(field).Index()) : Variant();
}

ValueKind TypedValueColumns::KindOf(int record) const
{
    const qint64 type = ValueOf(record, fields_.type).ToInt();
    return type > 0 && type <= qint64(kinds_.size()) ? kinds_[size_t(type - 1)] : ValueKind::Text;
}

EditProperties* TypedValueColumns::ValueEditor(int record)
{
    switch (const ValueKind kind = KindOf(record)) {
    case ValueKind::Number: return number_.get();
    case ValueKind::Box: return box_.get();
    case ValueKind::Day: return day_.get();
    case ValueKind::List:
    case ValueKind::Tree: return ListEditor(ValueOf(record, fields_.command), kind);
    case ValueKind::Text: break;
    }
    return nullptr; // the column's own
}

// Asked while the grid paints: the query runs afterwards. Records with the same command share its list.
EditProperties* TypedValueColumns::ListEditor(const Variant& command, ValueKind kind)
{
    List& list = lists_[{kind, command.ToText()}];
    if (list.editor) return list.editor.get();
    list.editor = CreateEditProperties(kind == ValueKind::Tree ? "TfwTreePopupEditProperties" : "TfwLookupComboBoxProperties");
    if (!command.IsNull()) Later(this, [this, command, kind] { OpenList(command, kind); });
    return list.editor.get();
}

// One that can't be read stays empty.
void TypedValueColumns::OpenList(const Variant& command, ValueKind kind)
{
    const auto found = lists_.find({kind, command.ToText()});
    if (found == lists_.end() || found->second.rows.Data()) return;
    List& list = found->second;
    auto& editor = dynamic_cast<LookupProperties&>(*list.editor);
    try {
        if (!list.rows.OpenCommand(command, macros_)) return;
    } catch (const Error&) {
        return;
    }
    list.rows.SetUp(editor);
    if (auto* const tree = dynamic_cast<TfwTreePopupEditProperties*>(&editor)) tree->ListParentFieldName = QStringLiteral("ParentID");
    view_->LayoutChanged();
}
