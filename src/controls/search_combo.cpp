#include "controls/search_combo.h"
#include "controls/grid.h"
#include "controls/look.h"
#include <QKeyEvent>

namespace {
constexpr int kWaitMs = 500;
constexpr int kScrollBarRoom = 20, kListFrame = 2;
constexpr int kListHeight = 200;

bool IsEnterAlone(const QKeyEvent& key) { return IsPlain(key) && (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter); }
}

QString TfwSearchComboBoxProperties::DisplayText(const Variant& value, const ValueContext&) const
{
    Variant shown;
    if (!value.IsNull()) OnGetResultListValue(value, shown);
    return shown.ToText();
}

TfwCustomSearchComboBox::TfwCustomSearchComboBox(QWidget* parent, std::unique_ptr<EditProperties> properties)
    : EditOf(parent, std::move(properties))
{
    wait_.setSingleShot(true);
    wait_.setInterval(kWaitMs);
    connect(&wait_, &QTimer::timeout, this, [this] { Try([this] { SetDroppedDown(true); }); });
    connect(&Line(), &QLineEdit::textEdited, &wait_, [this] { wait_.start(); });
}

bool TfwCustomSearchComboBox::CanModify() const
{
    const AccessFlags flags = InPlace() ? GetPropertiesAccess(&ActiveProperties()) : GetAccess();
    return !(flags & (faDataReadOnly | faControlReadOnly)) && EditOf::CanModify();
}

// Only an emptied text means another value: what was typed without a choice falls back to the chosen record.
bool TfwCustomSearchComboBox::ReadInput(Variant& value, QString&) const
{
    const bool emptied = Text().isEmpty() && !Active().DisplayText(EditValue()).isEmpty();
    value = emptied ? Variant() : EditValue();
    return true;
}

void TfwCustomSearchComboBox::Left()
{
    wait_.stop();
    EditOf::Left();
}

QWidget* TfwCustomSearchComboBox::PopupContent()
{
    if (grid_) return grid_;
    grid_ = new TfwGrid(this);
    grid_->hide();
    grid_->setFrameShape(QFrame::NoFrame);
    found_ = &grid_->AddView("TfwGridDBTableView", "SearchGridView");
    found_->OptionsData.Editing = false;
    found_->OptionsSelection.CellSelect = false;
    found_->OptionsView.Header = false;
    found_->OptionsView.GridLines = GridLines::Vertical;
    found_->OnCellClick = [this](TfwGridView&, const GridCell&) {
        ChooseRecord();
        return true;
    };
    grid_->Site()->installEventFilter(this);
    grid_->Site()->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    return grid_;
}

bool TfwCustomSearchComboBox::PreparePopup()
{
    wait_.stop();
    DataSource* source = Active().GridDataSource();
    DataSet* list = source ? source->GetDataSet() : nullptr;
    Active().OnSetSearchGridQuery(*this, list, Text());
    if (!list) return false;
    list->Open();

    PopupContent();
    found_->BeginUpdate();
    found_->DataController.SetDataSource(source);
    found_->DataController.KeyFieldNames = Active().KeyFieldName();
    found_->ClearItems();
    const QStringList widths = Active().ListFieldWidths().split(';');
    int sum = 0;
    for (const QString& name : Active().ListFieldNames().split(';', Qt::SkipEmptyParts)) {
        const int width = widths.value(found_->ItemCount()).trimmed().toInt();
        TfwGridColumn& column = found_->CreateColumn(name.trimmed());
        column.MinWidth = 0;
        column.Width = width;
        sum += width;
    }
    const int room = int((width() - kListFrame - kScrollBarRoom) / LetterScale(font()));
    if (sum < room && found_->ItemCount() > 0) {
        TfwGridColumn& last = found_->Items(found_->ItemCount() - 1);
        last.Width = last.Width() + room - sum;
    }
    found_->EndUpdate();
    return true;
}

QSize TfwCustomSearchComboBox::PopupSize()
{
    int width = 0;
    for (int i = 0; i < found_->ItemCount(); ++i) width += found_->Items(i).Width();
    return {std::max(ForLetters(width), this->width() - kListFrame), ForLetters(kListHeight)};
}

bool TfwCustomSearchComboBox::HandleKey(QKeyEvent& key)
{
    if (EditOf::HandleKey(key)) return true;
    if (key.key() == Qt::Key_Escape) wait_.stop();
    const bool opens = IsPlain(key) && (key.key() == Qt::Key_Down || key.key() == Qt::Key_Right);
    if (!opens && !(wait_.isActive() && IsEnterAlone(key))) return false; // Enter need not wait for the list
    SetDroppedDown(true);
    return true;
}

bool TfwCustomSearchComboBox::eventFilter(QObject* watched, QEvent* event)
{
    if (!grid_ || watched != grid_->Site() || event->type() != QEvent::KeyPress) return EditOf::eventFilter(watched, event);
    bool used = true;
    Try([&] { used = ListKey(*static_cast<QKeyEvent*>(event)); });
    return used;
}

bool TfwCustomSearchComboBox::ListKey(QKeyEvent& key)
{
    if (key.key() == Qt::Key_Up || key.key() == Qt::Key_Down) return false;
    if (IsEnterAlone(key)) {
        ChooseRecord();
        return true;
    }
    ClosePopup();
    if (key.key() != Qt::Key_Escape) ForwardKey(key); // typing goes on in the editor
    return true;
}

void TfwCustomSearchComboBox::ChooseRecord()
{
    const int record = found_->DataController.FocusedRecord();
    const DataSet* list = found_->DataController.GetDataSet();
    const Field* key = list ? list->FindField(Active().KeyFieldName()) : nullptr;
    if (record < 0 || !key) return; // nothing was found: the chosen record stays
    const Variant chosen = list->ValueAt(record, key->Index());
    ClosePopup();
    Choose(chosen);
}
