#include "forms/control_help.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/control_data.h"
#include "controls/form_builder.h"
#include "controls/grid_site.h"
#include "controls/page_control.h"
#include "controls/pivot_grid.h"
#include "core/app.h"
#include "core/db.h"
#include "core/ds.h"
#include "core/tools.h"
#include "forms/control_metadata.h"
#include "forms/describe_form.h"
#include "forms/forms_sys.h"
#include "forms/named_parts.h"
#include "forms/system_info.h"
#include "shell/guard.h"
#include <QApplication>
#include <QBoxLayout>
#include <QCursor>
#include <QKeyEvent>
#include <QTextEdit>
#include <span>

namespace {

struct DescriptionField {
    const char* column; // the name of its editor too
    const char *caption, *englishCaption;
    bool isFlag;
};
constexpr DescriptionField kFields[] = {
    {"frcRecordType", "Typy záznamů", "Record type", false},
    {"frcDefValue", "Výchozí hodnota", "Default value", false},
    {"frcValidation", "Podmínka platnosti", "Validation", false},
    {"frcDefault", "Výchozí popis", "Default", true},
    {"frcVisible", "Viditelný", "Visible", true},
    {"frcEditable", "Lze upravovat", "Editable", true},
    {"frcMandatory", "Povinný", "Mandatory", true},
    {"frcMassUpdate", "Hromadné změny", "Multiple update", true},
};
constexpr DescriptionField kTexts[] = {
    {"lntShortText", "Text", "Langtext", false},
    {"lntShortcut", "Zkratka", "Shortcut", false},
};
constexpr char kItemEditor[] = "frmItemRepositoryContainer", kItemForm[] = "frmItemRepository";

QString CaptionOf(const DescriptionField& field) { return InLanguage(field.caption, field.englishCaption); }

// A label stands for its control.
QObject* DescribedBy(const NamedParts& names, QObject* control)
{
    const QString name = control ? control->objectName() : QString();
    QObject* const labelled = name.startsWith(QLatin1StringView("lbl")) ? names[name.mid(3)] : nullptr;
    return labelled ? labelled : control;
}

// A column of a list or a field of a pivot; nullptr: none is there.
QObject* ListPartAt(QWidget& widget, const QPoint& globalPos)
{
    if (auto* const site = dynamic_cast<TfwGridSite*>(&widget)) return site->HitTest(site->viewport()->mapFromGlobal(globalPos)).item;
    auto* const pivot = dynamic_cast<TfwDBPivotGrid*>(&widget);
    return pivot ? pivot->HitTest(pivot->viewport()->mapFromGlobal(globalPos)).field : nullptr;
}

// Parts of controls have no name of their own.
bool IsNamed(const QWidget& widget)
{
    return !widget.objectName().isEmpty() && !widget.objectName().startsWith(QLatin1StringView("qt_"))
        && !dynamic_cast<CustomEdit*>(widget.parentWidget());
}

ControlPlace FocusedControl()
{
    QWidget* const focus = QApplication::focusWidget();
    ControlPlace place = FindControlAt(focus, {-1, -1});
    if (TfwGridColumn* const column = GetControlColumn(focus)) place.control = column;
    return place;
}

}

ControlPlace FindControlAt(QWidget* widget, const QPoint& globalPos)
{
    ControlPlace place;
    for (; widget; widget = widget->isWindow() ? nullptr : widget->parentWidget()) {
        if (!place.control) place.control = ListPartAt(*widget, globalPos);
        if (!place.control && IsNamed(*widget)) place.control = widget;
        if (!RegistryNameOf(*widget).isEmpty()) {
            place.form = widget;
            return place;
        }
    }
    return {};
}

TfrmHelpForm::TfrmHelpForm(QWidget& form, QObject& control)
    : TfwModalForm("frmHelpForm", QApplication::activeWindow())
    , form_(form)
    , control_(DescribedBy(NamedParts(form), &control))
{
    setWindowTitle(InLanguage("Nápověda k prvku", "Help"));
    auto* const rows = new QVBoxLayout(this);
    auto* const pages = new TfwPageControl(this);
    pages->setObjectName("pctHelp");
    rows->addWidget(pages, 1);

    const auto addPage = [pages](const char* name, const QString& caption) {
        auto* const page = new TfwTabSheet(pages);
        page->setObjectName(name);
        page->SetCaption(caption);
        return page;
    };
    auto* const info = addPage("tabSystemInfo", InLanguage("Systémové informace", "System Info"));
    auto* const memo =
        new QTextEdit(DescribeForSupport(form_, control_, InLanguage("Systémové informace o prvku", "System help info")), info);
    memo->setObjectName("memInfo");
    memo->setReadOnly(true);
    (new QVBoxLayout(info))->addWidget(memo);
    if (MayDescribeForms()) BuildEditors(*addPage("tabEditProperties", InLanguage("Vlastnosti prvku", "Edit Properties")));

    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnClose", InLanguage("&Zavřít", "&Close"), [this] { reject(); });
    rows->addLayout(buttons);
    resize(fontMetrics().height() * 38, std::max(sizeHint().height(), fontMetrics().height() * 24));
    if (save_) LoadRow();
}

void TfrmHelpForm::BuildEditors(QWidget& page)
{
    std::vector<Node> editors;
    for (const DescriptionField& field : kTexts) editors.push_back(Text(field.column, CaptionOf(field)).Free().Wide().ReadOnly());
    for (const DescriptionField& field : kFields)
        editors.push_back(
            field.isFlag ? Control("TfwCheckBox", field.column, CaptionOf(field)) : Text(field.column, CaptionOf(field)).Free().Wide());
    auto* const rows = new QVBoxLayout(&page);
    rows->addWidget(FormBuilder({}).Build(Group("", InLanguage("Popis prvku", "Description"), editors), &page));
    rows->addStretch(1);
    for (const DescriptionField& field : kFields) {
        Editor(field.column).OwnProperties().OnChange = [this](CustomEdit&) { FollowChanges(true); };
        Editor(field.column).OwnProperties().OnEditValueChanged = [this](CustomEdit&) { FollowChanges(true); };
    }
    auto* const buttons = new QHBoxLayout;
    texts_ = AddButton(*buttons, *this, "btnEditLangText", InLanguage("&Texty v jazycích...", "Edit &langtext"), [this] { EditTexts(); });
    buttons->addStretch(1);
    save_ = AddButton(*buttons, *this, "btnSave", InLanguage("&Uložit změny", "&Save changes"), [this] { Save(); });
    rows->addLayout(buttons);
}

void TfrmHelpForm::RequireRight()
{
    if (!MayDescribeForms()) throw Error(InLanguage("Nemáte právo měnit popis prvků.", "You have no right to change descriptions."));
}

CustomEdit& TfrmHelpForm::Editor(const char* column) const { return RequireControl<CustomEdit>(*this, column); }

void TfrmHelpForm::FollowChanges(bool changed)
{
    if (loading_) return;
    changed_ = changed && !rowID_.isEmpty();
    save_->setEnabled(changed_);
}

// By the same names as the description is applied. A row for the record's type comes before the one for all.
void TfrmHelpForm::LoadRow()
{
    const IfwFormRegInfo& info = GetFormsSys().GetFormRegInfo(RegistryNameOf(form_));
    QString columns;
    for (const DescriptionField& field : kFields) columns += QLatin1StringView(",C.") + QLatin1StringView(field.column);
    const ResultSet rows =
        GetDB()
            .Run("SELECT C.frcID,C.frcParentGrid,C.frcParentForm,C.frcFieldName,I.iryID,L.lntShortText,L.lntShortcut" + columns
                    + FromDescribedControls(),
                {{"view", info.GetViewID().isEmpty() ? info.GetFormID() : info.GetViewID()}, {"language", GetApp().GetLanguageID()}})
            .sets.at(0);
    const auto value = [&](int row, const char* column) { return rows.At(row, rows.Find(QLatin1StringView(column))); };
    const IfwDEO* const data = GetDEOIntf(GetControlDataSet(control_), true);
    const QString type = data && !data->RecordType.isEmpty() ? '/' + data->RecordType + '/' : QString();
    const NamedParts names(form_);
    int found = -1;
    for (int row = 0; row < rows.Rows(); ++row) {
        const auto text = [&](const char* column) { return value(row, column).ToText(); };
        const bool isTyped = !type.isEmpty() && text("frcRecordType").contains(type, Qt::CaseInsensitive);
        if (!isTyped && (found >= 0 || !value(row, "frcDefault").ToBool())) continue;
        if (names.Find({text("frcParentGrid").trimmed(), text("frcParentForm").trimmed(), text("frcFieldName")}) != control_) continue;
        found = row;
        if (isTyped) break;
    }

    loading_ = true;
    rowID_ = found < 0 ? QString() : value(found, "frcID").ToText();
    itemID_ = found < 0 ? QString() : value(found, "iryID").ToText();
    for (const auto& fields : {std::span<const DescriptionField>(kFields), std::span<const DescriptionField>(kTexts)})
        for (const DescriptionField& field : fields) {
            Editor(field.column).SetEditValue(found < 0 ? Variant() : value(found, field.column));
            Editor(field.column).setEnabled(found >= 0);
        }
    texts_->setEnabled(found >= 0 && (itemID_.isEmpty() || GetFormsSys().FindContainer(kItemEditor)));
    loading_ = false;
    FollowChanges(false);
}

bool TfrmHelpForm::Save()
{
    for (const DescriptionField& field : kFields)
        if (!Editor(field.column).PostEditValue()) return false;
    if (!changed_) return true;
    RequireRight();
    QString values;
    std::vector<SqlParameter> parameters{{"id", rowID_}};
    for (const DescriptionField& field : kFields) {
        const Variant typed = Editor(field.column).EditValue();
        values += QString("%1=@%1,").arg(QLatin1StringView(field.column));
        parameters.push_back({field.column, field.isFlag ? Variant(typed.ToBool()) : typed.IsEmpty() ? Variant() : typed});
    }
    GetDB().Run("UPDATE _FormControls SET " + values + "frcLastUpdated=GETDATE() WHERE frcID=@id", parameters);
    FollowChanges(false);
    return true;
}

void TfrmHelpForm::EditTexts()
{
    RequireRight();
    if (!itemID_.isEmpty()) {
        const QString item = itemID_;
        accept();
        if (isVisible()) return; // something is unsaved
        TfwParams params;
        params.Text = kItemForm;
        params.SetValue(QStringLiteral("LocateID"), item);
        GetForms()->OpenContainer(kItemEditor, {}, {}, {params});
    } else if (GetForms()->EditLangTexts(obt::kFormControl, rowID_)) {
        const ResultSet texts = GetDB()
                                    .Run("SELECT lntShortText,lntShortcut FROM _LangText WHERE lnt_obtID=4 AND lnt_lngID=@language AND"
                                         " lntObjectID=@id",
                                        {{"language", GetApp().GetLanguageID()}, {"id", rowID_}})
                                    .sets.at(0);
        for (const DescriptionField& text : kTexts) // what is typed in the others stays
            Editor(text.column).SetEditValue(texts.Rows() ? texts.At(0, texts.Find(QLatin1StringView(text.column))) : Variant());
    }
}

void TfrmHelpForm::done(int result)
{
    bool mayClose = true;
    Guarded([&] {
        mayClose =
            !changed_ || FwMessageDlg(QStringLiteral("Přejete si uložit změny?"), DialogType::Confirmation, mbYesNo) != DialogResult::Yes;
        if (!mayClose) mayClose = Save();
    });
    if (mayClose) TfwModalForm::done(result);
}

ControlHelpKey::ControlHelpKey(QObject* owner)
    : QObject(owner)
{
    QCoreApplication::instance()->installEventFilter(this);
}

bool ControlHelpKey::eventFilter(QObject* receiver, QEvent* event)
{
    if (event->type() == QEvent::MouseMove || event->type() == QEvent::MouseButtonPress) pointed_ = true;
    if (event->type() != QEvent::KeyPress || !receiver->isWidgetType()) return false;
    const auto* const key = static_cast<QKeyEvent*>(event);
    if (key->key() == Qt::Key_Shift) return false;
    const bool pointed = std::exchange(pointed_, false);
    if (key->key() != Qt::Key_F1 || key->modifiers() != Qt::ShiftModifier) return false;
    Guarded([&] {
        ControlPlace place;
        if (pointed) place = FindControlAt(QApplication::widgetAt(QCursor::pos()), QCursor::pos());
        if (!place.form) place = FocusedControl();
        if (place.form) TfrmHelpForm(*place.form, *place.control).Execute();
    });
    return true;
}
