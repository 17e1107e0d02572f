/*
 * Brings the stored description of a control onto the control, whatever its class, and then lets
 * the user's rights take away from it. ApplyControlRow tries the known classes in turn, and the
 * first that matches decides which of caption, format, visibility and locking are set.
 * NarrowAccess has to run after it: applying a row computes the access flags anew and would drop a
 * lock or a hiding that a right had put there. For widgets and actions, a Taken object attached to
 * the control keeps up what the right took. FromDescribedControls supplies the common part of the
 * queries for the stored rows.
 */
#include "forms/control_metadata.h"
#include "base/named_items.h"
#include "controls/blob_edit.h"
#include "controls/check_box.h"
#include "controls/date_edit.h"
#include "controls/grid.h"
#include "controls/label_edit.h"
#include "controls/lists.h"
#include "controls/number_edit.h"
#include "controls/page_control.h"
#include "controls/pivot_fields.h"
#include "core/app.h"
#include "core/repository_items.h"
#include <QAbstractButton>
#include <QAction>
#include <QEvent>
#include <QLabel>
#include <algorithm>

namespace {

// What the form itself hides, locks or asks for stays so, however often it is described; data may have locked the control as well.
void SetStoredAccess(QObject& control, IfwControlAccess& access, AccessFlags flags, bool reveal)
{
    // The first call records the access that the form gave, as a dynamic property of the control,
    // and later calls start from that record. Reading the current access instead would take the
    // result of an earlier row for the form's own wish. Example: if the form made the control
    // read-only, a row with editable = true still leaves faReadOnly set.
    constexpr char kOwn[] = "accessOfForm";
    if (!control.property(kOwn).isValid()) control.setProperty(kOwn, access.GetAccess());
    const auto own = AccessFlags(control.property(kOwn).toInt());
    if (!reveal && !(own & faVisible)) flags &= AccessFlags(~faVisible);
    access.SetAccess(AccessFlags(flags | (own & (faReadOnly | faMandatory)) | (access.GetAccess() & (faDataReadOnly | faControlReadOnly))));
}

// The repository item is removed first, so that the column uses properties of its own. The result
// is nullptr when the properties created are not of the type asked for, so callers test it.
template <typename Properties> Properties* UseEditor(TfwGridColumn& column, const char* className)
{
    column.SetRepositoryItem(nullptr);
    column.SetPropertiesClass(QString::fromLatin1(className));
    return dynamic_cast<Properties*>(&column.GetProperties());
}

void UseNumberFormat(TfwGridColumn& column, const NamedItems& settings)
{
    auto* const number = UseEditor<TfwNumberEditProperties>(column, "TfwNumberEditProperties");
    if (!number) return;
    const QString format = settings["DisplayFormat"];
    const qsizetype point = format.indexOf('.');
    // Counts the run of 0 and # after the point: "#,##0.00" has its point at 5, and the two zeros
    // behind it give 2 places. Any other character, such as a blank before a unit, ends the run.
    // Without a point this iterator is not used and the places are 0.
    const auto decimals = format.begin() + point + 1;
    number->DisplayFormat = format;
    number->DecimalPlaces =
        point < 0 ? 0 : int(std::find_if(decimals, format.end(), [](QChar c) { return c != '0' && c != '#'; }) - decimals);
    number->UseDisplayFormatWhenEditing = true;
    column.Find("Summary.FooterFormat")->Set(settings["FooterFormat"]);
    column.Find("Summary.GroupFooterFormat")->Set(settings["GroupFooterFormat"]);
}

// The enumerators count from 0 and are the stored numbers, so their order must not change. A kind
// outside 0 to 4 leaves the editor of the column as it was.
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

QString FromDescribedControls()
{
    // Starts with a blank, because the caller puts its SELECT list in front, and needs @language
    // and @view bound. The left joins keep a control that has no item, format or text. Texts
    // belong to the control itself when frcIryCode is null, otherwise to the repository item; both
    // CASE expressions must choose alike, or texts of another kind of object would be joined.
    return " FROM _FormControls C LEFT JOIN _ItemRepository I ON I.iryID=" + RepositoryItemOf("C.frcIryCode")
        + " LEFT JOIN _FormatRepository F ON F.fryID=I.iry_fryID LEFT JOIN _LangText L ON L.lnt_lngID=@language AND"
          " L.lntObjectID=CASE WHEN C.frcIryCode IS NULL THEN C.frcID ELSE I.iryID END AND"
          " L.lnt_obtID=CASE WHEN C.frcIryCode IS NULL THEN 4 ELSE 17 END WHERE C.frc_frvID=@view AND C.frcValid<>0";
}

void ApplyDisplayFormat(QObject& control, const QString& type, const QString& format)
{
    auto* const column = dynamic_cast<TfwGridColumn*>(&control);
    // Type and settings are both needed: "CHECK" with an empty format changes nothing, and neither
    // does a type that isn't compared below.
    if (!column || type.isEmpty() || format.isEmpty()) return;
    const NamedItems settings(format);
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
    // isHidden() tells only whether the widget itself was hidden. isVisible() would be false for
    // every control of a window that isn't on the screen yet, and all of them would end up hidden.
    const bool shown = row.visible && (reveal || !widget || !widget->isHidden());
    // A label is finished here, before its access is recorded, so it never gets the mandatory
    // style, and of the flags only visibility reaches it.
    if (auto* const label = dynamic_cast<TfwCustomLabel*>(&control)) {
        label->SetCaption(row.shortText);
        label->SetAccess(row.visible ? faVisible : 0);
        label->setVisible(shown);
        return;
    }
    // No return here: columns, edits and others with an access go on to their own branch for
    // caption and the rest.
    if (auto* const access = dynamic_cast<IfwControlAccess*>(&control)) {
        access->SetStyle(mandatoryStyle);
        SetStoredAccess(control, *access, row.Access(), reveal);
    }
    if (auto* const column = dynamic_cast<TfwGridColumn*>(&control)) {
        column->Caption = row.Caption();
        ApplyDisplayFormat(*column, row.formatType, row.format);
        return;
    }
    // Without `reveal` a hidden field stays hidden, even when the row says visible.
    if (auto* const field = dynamic_cast<TfwPivotField*>(&control)) {
        field->Caption = row.Caption();
        field->Visible = row.visible && (reveal || field->Visible());
        return;
    }
    // Unlike sheets and fields, a level follows the row alone; whether it was hidden before isn't
    // asked.
    if (auto* const level = dynamic_cast<TfwGridLevel*>(&control)) {
        level->Caption = row.Caption();
        level->SetVisible(row.visible);
        return;
    }
    // Asks for the state of the widget itself, whatever its ancestors are. With isEnabled(), a
    // form that happens to be disabled at this moment would leave each of its controls disabled
    // for good.
    const bool isEnabled = row.editable && (reveal || !widget || widget->isEnabledTo(widget->parentWidget()));
    if (auto* const sheet = dynamic_cast<TfwTabSheet*>(&control)) {
        sheet->SetTabVisible(row.visible && (reveal || sheet->TabVisible()));
        sheet->setEnabled(isEnabled);
        sheet->SetCaption(row.shortText);
        return;
    }
    if (auto* const action = qobject_cast<QAction*>(&control)) {
        action->setVisible(row.visible && (reveal || action->isVisible()));
        action->setEnabled(row.editable);
        action->setText(row.shortText);
        return;
    }
    // What is neither a widget nor handled above has got at most its access.
    if (!widget) return;
    // An empty text keeps the tool tip that the form gave.
    if (!row.longText.isEmpty()) widget->setToolTip(row.longText);
    widget->setVisible(shown);
    // These captions come before the return for edits, so that a control which is an edit as well
    // still gets its caption.
    if (auto* const check = dynamic_cast<TfwCustomCheckBox*>(widget))
        check->SetCaption(row.shortText);
    else if (auto* const radio = dynamic_cast<TfwCustomRadioGroup*>(widget))
        radio->SetCaption(row.Caption());
    // A disabled Qt widget takes no focus, so its text couldn't be selected; a read-only edit is
    // therefore left enabled.
    if (dynamic_cast<CustomEdit*>(widget)) return; // locked by its access
    widget->setEnabled(isEnabled);
    // Boxes and buttons take the text with the shortcut if there is one: with shortText "Save" and
    // shortcut "&Save" a button gets "&Save", while a plain QLabel gets "Save".
    if (auto* const box = dynamic_cast<TfwGroupBox*>(widget))
        box->SetCaption(row.Caption());
    else if (auto* const button = qobject_cast<QAbstractButton*>(widget))
        button->setText(row.Caption());
    else if (auto* const text = qobject_cast<QLabel*>(widget))
        text->setText(row.shortText);
}

QString DescribedCaption(const QObject& control)
{
    // The order of the tests follows ApplyControlRow, so that an object of several of these
    // classes is read where it was written. An object of none of them gives an empty text.
    if (const auto* const label = dynamic_cast<const TfwCustomLabel*>(&control)) return label->Caption();
    if (const auto* const column = dynamic_cast<const TfwGridColumn*>(&control)) return column->DisplayCaption();
    if (const auto* const field = dynamic_cast<const TfwPivotField*>(&control)) return field->DisplayCaption();
    if (const auto* const level = dynamic_cast<const TfwGridLevel*>(&control)) return level->Caption;
    if (const auto* const sheet = dynamic_cast<const TfwTabSheet*>(&control)) return sheet->Caption();
    if (const auto* const check = dynamic_cast<const TfwCustomCheckBox*>(&control)) return check->Caption();
    if (const auto* const radio = dynamic_cast<const TfwCustomRadioGroup*>(&control)) return radio->Caption();
    if (const auto* const box = dynamic_cast<const TfwGroupBox*>(&control)) return box->Caption();
    if (const auto* const button = qobject_cast<const QAbstractButton*>(&control)) return button->text();
    const auto* const text = qobject_cast<const QLabel*>(&control);
    return text ? text->text() : QString();
}

namespace {

// What rights took from a widget or an action stays taken: screens show and enable their controls by rules of their own, later too.
class Taken final : public QObject {
public:
    // Keeps one Taken per control and reuses it on later calls. Hiding wins over locking: once a
    // call has denied the control, a later read-only right doesn't bring it back.
    static void From(QObject& control, bool isHidden)
    {
        const QObjectList& children = control.children();
        const auto before = std::ranges::find_if(children, [](const QObject* child) { return dynamic_cast<const Taken*>(child); });
        Taken* const taken = before == children.end() ? new Taken(control, isHidden) : static_cast<Taken*>(*before);
        taken->isHidden_ |= isHidden;
        taken->Take();
    }
    bool eventFilter(QObject*, QEvent* event) override
    {
        // ShowToParent comes on each explicit show, even while the parent is hidden, so the
        // control is hidden again before it can appear. Returning false lets the event go on to
        // the control.
        if (event->type() == QEvent::ShowToParent || event->type() == QEvent::EnabledChange) Take();
        return false;
    }

private:
    // The control is the parent: it deletes this object with itself, and Take finds it through
    // parent(). Actions get no such events, so their signal `changed` is used instead.
    Taken(QObject& control, bool isHidden)
        : QObject(&control)
        , isHidden_(isHidden)
    {
        control.installEventFilter(this);
        if (auto* const action = qobject_cast<QAction*>(&control)) connect(action, &QAction::changed, this, &Taken::Take);
    }
    // Each change is made only if it is still needed. Hiding an action or disabling a widget
    // reports a change, which calls Take again; the test ends that round.
    void Take()
    {
        if (auto* const action = qobject_cast<QAction*>(parent())) {
            if (isHidden_ ? action->isVisible() : action->isEnabled()) isHidden_ ? action->setVisible(false) : action->setEnabled(false);
        } else if (auto* const widget = qobject_cast<QWidget*>(parent())) {
            if (isHidden_ ? !widget->isHidden() : widget->isEnabledTo(widget->parentWidget()))
                isHidden_ ? widget->hide() : widget->setEnabled(false);
        }
    }
    bool isHidden_;
};

}

// Right::None hides, and each right other than Full and None locks.
void NarrowAccess(QObject& control, Right right)
{
    if (right == Right::Full) return;
    const bool isDenied = right == Right::None;
    if (auto* const access = dynamic_cast<IfwControlAccess*>(&control))
        access->SetAccess(AccessFlags(isDenied ? access->GetAccess() & ~faVisible : access->GetAccess() | faReadOnly));
    // A grouped column would still show its values in the group headings, so a denied one leaves
    // the grouping too.
    if (auto* const column = dynamic_cast<TfwGridColumn*>(&control); column && isDenied) {
        column->Data().IsDenied = true;
        column->SetGroupIndex(-1);
    }
    if (auto* const field = dynamic_cast<TfwPivotField*>(&control); field && isDenied) {
        field->IsDenied = true;
        field->Visible = false;
    }
    // A denied sheet is handled wholly by Deny and gets no Taken; one that is only locked goes on
    // and is disabled below.
    if (auto* const sheet = dynamic_cast<TfwTabSheet*>(&control); sheet && isDenied) return sheet->Deny();
    if (!isDenied && dynamic_cast<CustomEdit*>(&control)) return; // locked by its access
    Taken::From(control, isDenied);
}
