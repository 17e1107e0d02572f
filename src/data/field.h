// One column of a data set: how it is read, checked, shown and written.
#pragma once
#include "base/variant.h"
#include "data/field_type.h"
#include <QPointer>
#include <functional>

class DataSet;

enum class FieldKind { Data, Calculated, Lookup };

// What describes a column, before and after it becomes a field.
struct FieldDef {
    QString name;
    FieldType type = FieldType::String;
    int size = 0;
    bool required = false;
    int scale = -1; // decimals of a decimal number; -1: as many as come
};

class Field {
public:
    // Owned by its data set; made by DataSet::AddField and the like.
    Field(DataSet& dataSet, const FieldDef& def, FieldKind kind);
    Field(const Field&) = delete;

    DataSet& GetDataSet() const { return dataSet_; }
    const QString& Name() const { return name_; }
    FieldKind Kind() const { return kind_; }
    FieldType Type() const { return type_; }
    int Index() const { return index_; } // place among the data set's fields

    int Size = 0;
    int Scale = -1; // decimals of a decimal number; -1: as many as come
    bool Required = false;
    bool ReadOnly = false;
    bool Visible = true;
    bool Currency = false; // an amount, whatever its type
    QString DisplayLabel; // the name when empty: see Label()
    Qt::Alignment Alignment = Qt::AlignLeft;
    int DisplayWidth = 0; // characters; 0: by type and size
    QString DisplayFormat; // number or date pattern, by type
    QString EditFormat;
    QString EditMask; // shows texts in a fixed form: see ApplyMask
    qint64 Tag = 0;
    QString Label() const { return DisplayLabel.isEmpty() ? name_ : DisplayLabel; }

    // Of the current record. Setting needs an edit state, goes through OnValidate (false: refused) and ends in OnChange; a
    // value that the type can't hold throws Error and leaves the old one. Calculated fields are set in OnCalcFields only.
    Variant Value() const; // null without a record
    bool SetValue(const Variant& value);
    Variant OldValue() const; // before the edit; null for a new record
    bool IsChanged() const { return !Value().IsSame(OldValue()); } // a new record's field: once it has a value
    bool Clear() { return SetValue(Variant()); }
    void FocusControl(); // the record is refused because of this field: its cell gets the focus
    bool IsNull() const { return Value().IsNull(); }
    qint64 AsInteger() const { return Value().ToInt(); }
    double AsFloat() const { return Value().ToDouble(); }
    bool AsBoolean() const { return Value().ToBool(); }
    DateTime AsDateTime() const { return Value().ToDateTime(); }
    QString AsString() const { return Value().ToText(); }
    // As shown, or as edited: with formats and OnGetText.
    QString DisplayText() const { return TextOf(Value(), true); }
    QString EditText() const { return TextOf(Value(), false); }
    QString TextOf(const Variant& value, bool display) const; // of any record's value
    bool SetText(const QString& text); // through OnSetText, else converted by type; false: refused; throws Error

    // `text` comes as the formats make it.
    std::function<void(const Field&, const Variant& value, QString& text, bool display)> OnGetText;
    std::function<void(Field&, const QString& text)> OnSetText;
    std::function<bool(Field&, const Variant& value)> OnValidate; // false refuses the value
    std::function<void(Field&)> OnChange;

    // A lookup field shows `ResultField` of the lookup record whose `LookupKeyFields` equal this record's `KeyFields`.
    QPointer<DataSet> LookupDataSet;
    QString KeyFields; // separated by ";"
    QString LookupKeyFields;
    QString ResultField;

private:
    friend class DataSet;
    DataSet& dataSet_;
    QString name_;
    FieldKind kind_;
    FieldType type_;
    int index_ = -1;
    int column_ = -1; // its place in the stored record, or among the calculated values
};

bool IsTextType(FieldType type);
bool IsNumberType(FieldType type); // whole numbers too
bool IsIntegerType(FieldType type);
bool IsDateType(FieldType type); // dates, times and both
// The value as a field of the type holds it; throws Error when it can't. An empty text is null for all but texts.
Variant ConvertTo(FieldType type, const Variant& value, int size = 0, int scale = -1);
// The text in the form of an edit mask ("000000\\/0000;0"): the mask's own characters stand between those of the text. A
// second part other than 0 says that the text holds them already.
QString ApplyMask(const QString& mask, const QString& text);
