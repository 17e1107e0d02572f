#include "forms/control_metadata.h"
#include "controls/blob_edit.h"
#include "controls/check_box.h"
#include "controls/date_edit.h"
#include "controls/grid.h"
#include "controls/label_edit.h"
#include "controls/lists.h"
#include "controls/number_edit.h"
#include "controls/page_control.h"
#include "core/app.h"
#include <QAbstractButton>
#include <QAction>
#include <QLabel>
#include <map>

namespace {

// Form and data may have locked the control as well: that stays.
void SetStoredAccess(IfwControlAccess& control, AccessFlags flags)
{
    control.SetAccess(AccessFlags(flags | (control.GetAccess() & (faDataReadOnly | faControlReadOnly))));
}

class FormatSettings {
public:
    explicit FormatSettings(const QString& text)
    {
        QString part;
        bool quoted = false;
        for (const QChar c : text + ';') {
            if (c == '"') {
                quoted = !quoted;
            } else if (c == ';' && !quoted) {
                if (const qsizetype at = part.indexOf('='); at > 0) values_[part.left(at).trimmed().toLower()] = part.mid(at + 1);
                part.clear();
            } else
                part += c;
        }
    }
    QString operator[](const char* name) const
    {
        const auto found = values_.find(QString::fromLatin1(name).toLower());
        return found == values_.end() ? QString() : found->second;
    }

private:
    std::map<QString, QString> values_;
};

template <typename Properties> Properties* UseEditor(TfwGridColumn& column, const char* className)
{
    column.SetRepositoryItem(nullptr);
    column.SetPropertiesClass(QString::fromLatin1(className));
    return dynamic_cast<Properties*>(&column.GetProperties());
}

void UseNumberFormat(TfwGridColumn& column, const FormatSettings& settings)
{
    auto* const number = UseEditor<TfwNumberEditProperties>(column, "TfwNumberEditProperties");
    if (!number) return;
    const QString format = settings["DisplayFormat"];
    const qsizetype point = format.indexOf('.');
    number->DisplayFormat = format;
    number->DecimalPlaces = point < 0 ? 0 : int(format.size() - point - 1);
    number->UseDisplayFormatWhenEditing = true;
    column.Find("Summary.FooterFormat")->Set(settings["FooterFormat"]);
    column.Find("Summary.GroupFooterFormat")->Set(settings["GroupFooterFormat"]);
}

void UseDateFormat(TfwGridColumn& column, int kind)
{
    enum { Date, DateWithTime, Time, TimeWithSeconds, HoursWithDate };
    if (kind == Date || kind == DateWithTime) {
        if (auto* const date = UseEditor<TfwDateEditProperties>(column, "TfwDateEditProperties"))
            for (Property<bool>* time : {&date->ShowTime, &date->SaveTime}) *time = kind == DateWithTime;
    } else if (kind >= Time && kind <= HoursWithDate) {
        auto* const time = UseEditor<TfwTimeEditProperties>(column, "TfwTimeEditProperties");
        if (!time) return;
        time->TimeFormat = kind == TimeWithSeconds ? TimeFormat::HourMinSec : TimeFormat::HourMin;
        time->ShowDate = kind == HoursWithDate;
    }
}

}

void ApplyDisplayFormat(QObject& control, const QString& type, const QString& format)
{
    auto* const column = dynamic_cast<TfwGridColumn*>(&control);
    if (!column || type.isEmpty() || format.isEmpty()) return;
    const FormatSettings settings(format);
    if (type == "NUMBER")
        UseNumberFormat(*column, settings);
    else if (type == "DATETIME")
        UseDateFormat(*column, settings["Format"].toInt());
    else if (type == "CHECK") {
        if (auto* const check = UseEditor<TfwCheckBoxProperties>(*column, "TfwCheckBoxProperties")) {
            check->ValueChecked = settings["ValueChecked"];
            check->ValueUnchecked = settings["ValueUnchecked"];
            check->NullStyle = NullStyle::Unchecked;
        }
    } else if (type == "IMAGE")
        if (auto* const image = UseEditor<TfwImageProperties>(*column, "TfwImageProperties")) {
            image->GraphicClassName = settings["Format"];
            image->Stretch = true;
        }
}

void ApplyControlRow(QObject& control, const ControlRow& row, const TfwStyle& mandatoryStyle, bool reveal)
{
    auto* const widget = qobject_cast<QWidget*>(&control);
    const bool shown = row.visible && (reveal || !widget || !widget->isHidden());
    if (auto* const label = dynamic_cast<TfwCustomLabel*>(&control)) {
        label->SetCaption(row.shortText);
        label->SetAccess(row.visible ? faVisible : 0);
        label->setVisible(shown);
        return;
    }
    if (auto* const access = dynamic_cast<IfwControlAccess*>(&control)) {
        access->SetStyle(mandatoryStyle);
        SetStoredAccess(*access, row.Access());
    }
    if (auto* const column = dynamic_cast<TfwGridColumn*>(&control)) {
        column->Caption = row.Caption();
        ApplyDisplayFormat(*column, row.formatType, row.format);
        return;
    }
    if (auto* const sheet = dynamic_cast<TfwTabSheet*>(&control)) {
        sheet->SetTabVisible(row.visible && (reveal || sheet->TabVisible()));
        sheet->setEnabled(row.editable);
        sheet->SetCaption(row.shortText);
        return;
    }
    if (auto* const action = qobject_cast<QAction*>(&control)) {
        action->setVisible(row.visible && (reveal || action->isVisible()));
        action->setEnabled(row.editable);
        action->setText(row.shortText);
        return;
    }
    if (!widget) return;
    if (!row.longText.isEmpty()) widget->setToolTip(row.longText);
    widget->setVisible(shown);
    if (auto* const check = dynamic_cast<TfwCustomCheckBox*>(widget))
        check->SetCaption(row.shortText);
    else if (auto* const radio = dynamic_cast<TfwCustomRadioGroup*>(widget))
        radio->SetCaption(row.Caption());
    if (dynamic_cast<CustomEdit*>(widget)) return; // locked by its access
    widget->setEnabled(row.editable);
    if (auto* const box = dynamic_cast<TfwGroupBox*>(widget))
        box->SetCaption(row.Caption());
    else if (auto* const button = qobject_cast<QAbstractButton*>(widget))
        button->setText(row.Caption());
    else if (auto* const text = qobject_cast<QLabel*>(widget))
        text->setText(row.shortText);
}

void NarrowAccess(QObject& control, Right right)
{
    if (right == Right::Full) return;
    if (auto* const access = dynamic_cast<IfwControlAccess*>(&control))
        access->SetAccess(AccessFlags(right == Right::None ? access->GetAccess() & ~faVisible : access->GetAccess() | faReadOnly));
    if (dynamic_cast<CustomEdit*>(&control)) return;
    auto* const widget = qobject_cast<QWidget*>(&control);
    auto* const action = qobject_cast<QAction*>(&control);
    if (auto* const sheet = dynamic_cast<TfwTabSheet*>(&control); sheet && right == Right::None) sheet->SetTabVisible(false);
    if (right == Right::None) {
        if (widget) widget->hide();
        if (action) action->setVisible(false);
    } else {
        if (widget) widget->setEnabled(false);
        if (action) action->setEnabled(false);
    }
}
