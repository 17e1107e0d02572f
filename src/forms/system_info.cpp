#include "forms/system_info.h"
#include "base/formats.h"
#include "controls/control_data.h"
#include "controls/custom_edit.h"
#include "core/app.h"
#include "forms/describe_form.h"
#include "forms/mdi_form.h"
#include <QBoxLayout>
#include <QTextEdit>

namespace {

class Sections {
public:
    void Begin(const QString& heading)
    {
        if (!html_.isEmpty()) html_ += "<br>";
        html_ += QStringLiteral("<b><u><font color=\"#0000ff\">%1</font></u></b><br>").arg(heading);
    }
    void Add(const char* caption, const QString& value) { html_ += QString::fromUtf8(caption) + value.toHtmlEscaped() + "<br>"; }
    const QString& Html() const { return html_; }

private:
    QString html_;
};

// The control that a window names: its parts have the focus.
template <typename Class> Class* AroundOf(QObject* control)
{
    while (control && !dynamic_cast<Class*>(control)) control = control->parent();
    return dynamic_cast<Class*>(control);
}

// nullptr: it is no part of a list.
const TfwGridView* ViewAround(QObject* control)
{
    if (const auto* const column = dynamic_cast<TfwGridColumn*>(control)) return &column->View();
    if (const auto* const grid = AroundOf<TfwGrid>(control)) return grid->FocusedView();
    const auto* const site = AroundOf<TfwGridSite>(control);
    return site ? &site->View() : nullptr;
}

void AddList(Sections& text, const TfwGridView& view, const TfwGridColumn* column)
{
    text.Add("Grid name: ", view.objectName());
    text.Add("Column name: ", column ? column->FieldName() : QString());
    const DataSet* const dataSet = view.DataController.GetDataSet();
    if (!dataSet) return;
    text.Add("Jméno datasetu: ", dataSet->objectName());
    if (const auto* const stored = dynamic_cast<const IfwDS*>(dataSet)) text.Add("SQL datasetu: ", stored->GetBaseSQL().trimmed());
}

}

QString DescribeForSupport(const QWidget& form, QObject* control, const QString& heading)
{
    Sections text;
    if (!heading.isEmpty()) text.Begin(heading);
    text.Begin(QStringLiteral("Sekce formuláře"));
    text.Add("Jméno formuláře: ", form.objectName());
    text.Add("Titulek formuláře: ", form.windowTitle().isEmpty() ? GetForms()->GetFormCaption(RegistryNameOf(form)) : form.windowTitle());
    text.Begin(QStringLiteral("Sekce prvku"));
    if (auto* const edit = AroundOf<CustomEdit>(control); edit && !edit->objectName().isEmpty()) {
        text.Add("Jméno prvku: ", edit->objectName());
        if (const QString field = GetControlFieldName(edit); !field.isEmpty()) text.Add("Pole: ", field);
    } else if (const TfwGridView* const view = ViewAround(control)) {
        const auto* const column = dynamic_cast<const TfwGridColumn*>(control);
        AddList(text, *view, column ? column : view->Controller.FocusedItem());
    } else if (control)
        text.Add("Jméno prvku: ", control->objectName());
    text.Begin(QStringLiteral("Sekce počítačové prostředí"));
    text.Add("Jméno aplikace: ", "KORVAT");
    text.Add("Verze aplikace: ", GetApp().GetVersion("UAPP") + '.' + GetApp().GetVersion("MZDL"));
    return text.Html();
}

TfrmSystemInfo::TfrmSystemInfo(const QString& description)
    : TfwModalForm("frmSystemInfo")
{
    setWindowTitle(InLanguage("Systémové informace", "System info"));
    auto* const memo = new QTextEdit(description, this);
    memo->setObjectName("memInfo");
    memo->setReadOnly(true);
    auto* const rows = new QVBoxLayout(this);
    rows->addWidget(memo, 1);
    auto* const buttons = new QHBoxLayout;
    AddButton(*buttons, *this, "btnCopy", InLanguage("Zkopírovat do schránky", "Copy to clipboard"), [memo] {
        memo->selectAll();
        memo->copy();
    });
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnClose", InLanguage("&Zavřít", "&Close"), [this] { accept(); });
    rows->addLayout(buttons);
    resize(fontMetrics().height() * 36, fontMetrics().height() * 24);
}

void ShowSystemInfo()
{
    const TfwMDIForm* const form = GetActiveMDIForm();
    if (form) TfrmSystemInfo(DescribeForSupport(*form, form->focusWidget())).Execute(); // the menu has the focus now
}
