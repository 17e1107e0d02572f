#include "forms/record_form.h"
#include "controls/control_data.h"
#include "controls/page_control.h"
#include "core/db.h"
#include "core/pump.h"
#include "forms/entity_extender.h"
#include <QVBoxLayout>

TfwRecordForm::~TfwRecordForm()
{
    source_.SetDataSet(nullptr); // editors go after it
}

bool TfwRecordForm::InitEditForm()
{
    dataSet_ = MakeDataSet();
    dataSet_->HideKeyField = false;
    if (Data().objectName().isEmpty()) Data().setObjectName("dst" + GetFormName().mid(3));
    source_.SetDataSet(&Data());
    refused_.SetSource(&source_);
    Data().OnEditStateChange = [this](DataSet&) { NotifyEditStateChanged(); };

    FormBuilder builder([this](const QString& name) { return name.isEmpty() ? &source_ : FindSource(name); });
    if (const TfwStyle* mandatory = GetForms()->GetStyle({})) builder.MandatoryStyle = *mandatory;
    auto* const column = new QVBoxLayout(this);
    if (const std::vector<Node> head = MakeHead(); !head.empty()) {
        auto* const row = new QHBoxLayout;
        row->setContentsMargins(fontMetrics().height(), 0, fontMetrics().height(), 0);
        row->setSpacing(fontMetrics().height());
        for (const Node& control : head) row->addWidget(builder.Build(control, this));
        row->setStretch(row->count() - 1, 1);
        column->addLayout(row);
    }
    const std::vector<Node> pages = MakePages();
    if (pages.size() == 1 && !Entity())
        column->addWidget(builder.Build(pages[0], this));
    else {
        auto* const control = new TfwPageControl(this);
        builder.AddPages(pages, *control);
        if (Entity()) AddExtenders(*control);
        column->addWidget(control);
        pages_ = control;
    }
    if (QWidget* const details = MakeDetails()) column->addWidget(details, 1);
    return TfwEditForm::InitEditForm();
}

void TfwRecordForm::AddExtenders(TfwPageControl& pages)
{
    extenders_ = GetForms()->CreateEntityExtenderPages(pages, *dataSet_, Entity());
    for (TfwEntityExtender* extender : extenders_) refusedOfExtenders_.emplace_back(*this).SetSource(&extender->Source());
    pages.SetHideTabs(pages.PageCount() == 1);
}

bool TfwRecordForm::Open(const TfwParams& params, const Variant& key)
{
    Data().Close();
    for (int i = 0; i < params.Count(); ++i) Data().SetMacro(params.GetName(i), GetDB().FormatVariant(params.GetValue(params.GetName(i))));
    Data().SetMacro(QStringLiteral("ID"), GetDB().FormatVariant(key));
    return Data().Open();
}

bool TfwRecordForm::LoadRecord(const TfwParams& params)
{
    const Variant key = params.GetValue(QStringLiteral("ID"));
    return !key.IsNull() && Open(params, key) && !Data().IsEmpty();
}

bool TfwRecordForm::NewRecord(const TfwParams& params)
{
    if (!Open(params, {}) || !Data().Append()) return false;
    DefValues().ApplyDefaults(Data(), SharedFields().isEmpty(), FieldsWithoutDefaults()); // they go before what the program proposes
    FillNewRecord(params);
    Data().SetUntouched();
    return true;
}

bool TfwRecordForm::PostFocusedEditor()
{
    for (QWidget* widget = focusWidget(); widget && widget != this; widget = widget->parentWidget())
        if (auto* const edit = dynamic_cast<CustomEdit*>(widget)) return edit->PostEditValue();
    return true;
}

bool TfwRecordForm::SaveRecord(TfwSaveInfo&) { return !Data().IsEditing() || Data().Post(); }

// A lookup shows the field that holds its key.
void TfwRecordForm::FocusField(const Field& field)
{
    const auto shows = [&](const CustomEdit* edit) {
        const Field* const shown = edit->Binding() && !edit->isHidden() ? edit->Binding()->GetField() : nullptr;
        return shown == &field
            || (shown && shown->Kind() == FieldKind::Lookup && &shown->GetDataSet() == &Data()
                && shown->KeyFields.compare(field.Name(), Qt::CaseInsensitive) == 0);
    };
    const std::vector<CustomEdit*> editors = DescendantsOf<CustomEdit>(*this);
    const auto found = std::find_if(editors.begin(), editors.end(), shows);
    if (found == editors.end()) return;
    ShowPageOf(**found);
    Later(*found, [edit = *found] { edit->Input()->setFocus(); }); // whoever was asked to save still has it
}

bool TfwRecordForm::DeleteRecord(const TfwParams& params) { return !LoadRecord(params) || Data().Delete(); }

void TfwRecordForm::SetReadOnly(bool readOnly)
{
    Data().BeforeEdit = [readOnly](DataSet&) { return !readOnly; }; // a form's own buttons write past the editors
    SetDataSourceReadOnly(source_, readOnly);
    for (TfwEntityExtender* extender : extenders_) SetDataSourceReadOnly(extender->Source(), readOnly);
}

QString TfwRecordForm::FieldsWithoutDefaults() const
{
    const QStringList shared = SharedFields();
    QString others = '/' + dataSet_->GetKeyField() + '/';
    for (int i = 0; i < Data().FieldCount() && !shared.isEmpty(); ++i)
        if (const QString& name = Data().GetField(i).Name(); !shared.contains(name, Qt::CaseInsensitive)) others += name + '/';
    return others;
}

void TfwRecordForm::SaveDefValues() { DefValues().SaveDefaults(Data(), {}, {}, FieldsWithoutDefaults()); }

// A form called for a lookup field supplies the key behind it.
void TfwRecordForm::MapLookupField(QObject* control, QString& keyField, QString& fieldName)
{
    const Field* field = GetControlField(control);
    if (!field || field->Kind() != FieldKind::Lookup) return;
    fieldName = field->KeyFields;
    keyField = field->LookupKeyFields;
}

void TfwRecordForm::Enable(const char* control, bool enabled) { RequireControl(*this, control).setEnabled(enabled); }
