#include "forms/select_grid.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "forms/forms.h"
#include "forms/screen_controls.h"
#include <QBoxLayout>

namespace {

struct NavigationButton {
    const char* name;
    const char* caption;
    const char* hint;
    bool (TfwGridTableController::*move)();
};
const NavigationButton kNavigation[] = {
    {"btnFirst", "|<", "První", &TfwGridTableController::GoToFirst},
    {"btnPrior", "<", "Předchozí", &TfwGridTableController::GoToPrev},
    {"btnNext", ">", "Další", &TfwGridTableController::GoToNext},
    {"btnLast", ">|", "Poslední", &TfwGridTableController::GoToLast},
};

// Colours are stored with red in the lowest byte.
QColor ColorOf(qint64 stored) { return QColor(int(stored & 0xFF), int(stored >> 8 & 0xFF), int(stored >> 16 & 0xFF)); }

}

TfrmShdSelectGrid::TfrmShdSelectGrid(const QString& formName, QWidget* parent, const char* viewClass)
    : TfwModalForm(formName, parent)
{
    setWindowTitle(QStringLiteral("Výběr"));
    const int unit = fontMetrics().height();
    resize(unit * 45, unit * 32);
    auto* rows = new QVBoxLayout(this);
    pnlParams_ = new QWidget(this);
    pnlParams_->setObjectName("pnlParams");
    pnlParams_->hide();
    rows->addWidget(pnlParams_);

    grid_ = new TfwGrid(this);
    grid_->setObjectName("grdVyber");
    TfwGridView& view = grid_->AddView(viewClass, "grdVyberMain");
    view.DataController.SetDataSource(&srcVyber);
    view.OptionsData.Editing = false;
    view.Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn*) { return StyleOf(record); };
    if (GetForms()) GetForms()->SetupBrowseGrid(*grid_);
    rows->addWidget(grid_, 1);

    auto* buttons = new QHBoxLayout;
    for (int i = 0; i < int(std::size(kNavigation)); ++i) {
        navigation_.push_back(AddButton(*buttons, *this, kNavigation[i].name, kNavigation[i].caption, [this, i] { Move(i); }));
        navigation_.back()->setToolTip(QString::fromUtf8(kNavigation[i].hint));
    }
    buttons->addStretch(1);
    ok_ = AddButton(*buttons, *this, "btnOk", "Ok", [this] { accept(); });
    ok_->setDefault(true);
    AddButton(*buttons, *this, "btnStorno", "Storno", [this] { reject(); });
    rows->addLayout(buttons);
}

void TfrmShdSelectGrid::SetColumns(bool hideMode)
{
    TfwGridView& view = View();
    const DataSet* list = srcVyber.GetDataSet();
    view.ClearItems();
    for (const Column& column : Columns) {
        if (!list || !list->FindField(column.field)) continue;
        TfwGridColumn& item = view.CreateColumn(column.field);
        item.Caption = column.caption;
        item.SetVisible(!column.hidden);
        item.SetHidden(column.hidden && hideMode);
        if (list->FieldByName(column.field).Type() != FieldType::Boolean) continue;
        item.SetPropertiesClass("TfwCheckBoxProperties");
        dynamic_cast<TfwCheckBoxProperties&>(item.GetProperties()).NullStyle = NullStyle::Unchecked; // empty means no
    }
}

void TfrmShdSelectGrid::CreateAllColumns(bool hideFirst)
{
    View().ClearItems();
    View().DataController.CreateAllItems();
    if (hideFirst && View().ItemCount() > 0) View().Items(0).SetVisible(false);
}

void TfrmShdSelectGrid::showEvent(QShowEvent* event)
{
    const int records = srcVyber.GetDataSet() ? srcVyber.GetDataSet()->RecordCount() : 0;
    for (TfwButton* button : navigation_) button->setEnabled(records > 1);
    ok_->setEnabled(records > 0);
    View().OptionsSelection.MultiSelect = MultiSelect;
    View().ApplyBestFit();
    View().Controller.GoToFirst();
    TfwModalForm::showEvent(event);
}

void TfrmShdSelectGrid::Move(int button)
{
    grid_->setFocus();
    (View().Controller.*kNavigation[button].move)();
}

const TfwStyle* TfrmShdSelectGrid::StyleOf(int record)
{
    const DataSet* list = srcVyber.GetDataSet();
    const auto colour = [&](const char* name) {
        const Field* field = list ? list->FindField(name) : nullptr;
        return field ? list->ValueAt(record, field->Index()).ToInt(-1) : qint64(-1);
    };
    const std::pair key(colour("FontColor"), colour("BackColor"));
    if (key == std::pair<qint64, qint64>(-1, -1)) return nullptr;
    TfwStyle& style = styles_[key];
    if (key.first >= 0) style.TextColor = ColorOf(key.first);
    if (key.second >= 0) style.Color = ColorOf(key.second);
    return &style;
}

QStringList TfrmShdSelectGrid::SelectedValues(const QString& field) const
{
    const DataSet* list = srcVyber.GetDataSet();
    const Field* source = list ? list->FindField(field) : nullptr;
    if (!source) return {};
    QStringList values;
    for (const int record : View().DataController.SelectedRecords()) values.append(list->ValueAt(record, source->Index()).ToText());
    return values;
}
