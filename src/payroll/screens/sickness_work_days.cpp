/*
 * Edits the days worked during a benefit, as date ranges on one page and day by day in a month on
 * another. Both show the same stored work: the ranges through ranges_, the month through
 * ReadWorkedDays() and SaveWorkedDays(). The month page is made for a positive obdId alone, so
 * days_ can be null. Changing the page and closing the dialog both go through LeavePage(), which
 * settles unsaved changes first, and ShowPage() then prepares the page that is opened.
 */
#include "payroll/screens/sickness_work_days.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/date_edit.h"
#include "controls/grid.h"
#include "controls/label_edit.h"
#include "controls/page_control.h"
#include "core/db.h"
#include "forms/forms.h"
#include "payroll/registers/work_calendars.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QHeaderView>
#include <QKeyEvent>
#include <QTableWidget>

namespace {

// kDayRows is the number of rows, so it stays last; kRowTitles follows the same order.
enum DayRow { kTitleRow, kWorkedRow, kSickRow, kDayRows };
constexpr const char* kRowTitles[] = {"", "PR", "ND"};
constexpr char kYes[] = "/", kNo[] = "-";
constexpr QColor kWeekendColor(255, 170, 170), kHolidayColor(255, 235, 130), kMarkedColor(175, 225, 175);
QString TextOf(QDate date) { return Variant(date).ToText(); }

constexpr QSize kRangesSize(330, 320), kMonthSize(820, 220);

}

// The month: its days, those that were worked, those of the benefit. Only the document's days can be reached.
class TfrmCSSZPracePriND::DayGrid final : public QTableWidget {
public:
    // For obdId 202402 the month starts on 1 February 2024 and has 29 days, which makes 30
    // columns. Column 0 holds the row titles, so a column's number is the day of the month.
    DayGrid(const SicknessWork& work, QWidget* parent)
        : QTableWidget(kDayRows, QDate(work.obdId / 100, work.obdId % 100, 1).daysInMonth() + 1, parent)
        , first_(work.obdId / 100, work.obdId % 100, 1)
        , ofDocument_(ClipToMonth({work.from, work.to}, work.obdId))
    {
        setObjectName("grdRozpis");
        horizontalHeader()->hide();
        verticalHeader()->hide();
        setSelectionMode(SingleSelection);
        setEditTriggers(NoEditTriggers);
        setTabKeyNavigation(false);
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        verticalHeader()->setSectionResizeMode(QHeaderView::Stretch);
        // With the scroll bars off, all days have to fit the width, so columns may become narrower
        // than the style's minimum.
        horizontalHeader()->setMinimumSectionSize(1);
        horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
        // Has to follow the call for all columns, which would otherwise replace this column's own
        // mode.
        horizontalHeader()->setSectionResizeMode(0, QHeaderView::ResizeToContents);
        const QSet<int> holidays = HolidaysOf(first_);
        for (int row = 0; row < kDayRows; ++row)
            for (int day = 0; day < columnCount(); ++day) {
                auto* const cell = new QTableWidgetItem(day == 0 ? QString(kRowTitles[row]) : QString::number(day));
                cell->setTextAlignment(Qt::AlignCenter);
                const bool isReached = row != kTitleRow && IsOfDocument(day);
                cell->setFlags(isReached ? Qt::ItemIsEnabled | Qt::ItemIsSelectable : Qt::NoItemFlags);
                cell->setForeground(Qt::black);
                if (row == kTitleRow && day > 0 && first_.addDays(day - 1).dayOfWeek() > 5) cell->setBackground(kWeekendColor);
                // Comes after the weekend, so a holiday on a Sunday gets the holiday colour.
                if (row == kTitleRow && holidays.contains(day)) cell->setBackground(kHolidayColor);
                setItem(row, day, cell);
            }
        item(kTitleRow, 0)->setText(QStringLiteral("%1/%2").arg(first_.month()).arg(first_.year()));
        connect(this, &QTableWidget::cellClicked, this, &DayGrid::Mark);
    }
    void Show(const MonthDays& worked)
    {
        for (int day = 1; day < columnCount(); ++day) {
            SetDay(kWorkedRow, day, worked[size_t(day)]);
            // The benefit's row is derived, not stored: it marks the document's days without work.
            // For a document from the 5th to the 10th with work on the 7th, it marks the 5th, 6th,
            // 8th, 9th and 10th.
            SetDay(kSickRow, day, IsOfDocument(day) && !worked[size_t(day)]);
        }
        // A document with no day in this month has a range that ends before it starts, and then no
        // cell is made current.
        if (!currentItem() && ofDocument_.from <= ofDocument_.to) setCurrentCell(kWorkedRow, ofDocument_.from.day());
    }
    MonthDays Worked() const
    {
        MonthDays worked{};
        // The cell texts are the state of the grid. Index 0 and days past the end of the month
        // stay false, which matters when the result is compared with stored_.
        for (int day = 1; day < columnCount(); ++day) worked[size_t(day)] = item(kWorkedRow, day)->text() == kYes;
        return worked;
    }

protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        // Handled here and not passed on, so the table doesn't use the key for its selection.
        if (event->key() == Qt::Key_Space || event->key() == Qt::Key_Slash) return Mark(currentRow(), currentColumn());
        QTableWidget::keyPressEvent(event);
    }

private:
    bool IsOfDocument(int day) const
    {
        return day > 0 && ofDocument_.from <= first_.addDays(day - 1) && first_.addDays(day - 1) <= ofDocument_.to;
    }
    void SetDay(int row, int day, bool marked)
    {
        // A worked day outside the document still shows its mark, but without the colour of days
        // that can be changed.
        item(row, day)->setText(marked ? kYes : kNo);
        item(row, day)->setBackground(marked && IsOfDocument(day) ? QBrush(kMarkedColor) : QBrush());
    }
    void Mark(int row, int day) // a day is either worked or sick
    {
        // Also covers a key pressed with no current cell, where row and column are -1.
        if (row == kTitleRow || !IsOfDocument(day)) return;
        // This sets and doesn't toggle: marking the same cell again changes nothing. A worked day
        // is taken back by marking its ND cell.
        SetDay(row, day, true);
        SetDay(row == kWorkedRow ? kSickRow : kWorkedRow, day, false);
    }

    const QDate first_;
    const DayRange ofDocument_;
};

TfrmCSSZPracePriND::TfrmCSSZPracePriND(const SicknessWork& work, const QString& caption, bool isReadOnly)
    : TfwModalForm(QStringLiteral("frmCSSZPracePriND"))
    , work_(work)
    , ranges_(RangesSQL(work), {.table = "SSZPracePriND", .keyField = "pndId", .editable = !isReadOnly})
    , pages_(new TfwPageControl(this))
{
    setWindowTitle(caption);
    pages_->setObjectName("pgcPrace");
    auto* const rows = new QVBoxLayout(this);
    auto* const document = new TfwLabel(this);
    document->setObjectName("pnlDoklad");
    document->SetCaption(QStringLiteral("    Doklad %1   %2 - %3").arg(work.document).arg(TextOf(work.from), TextOf(work.to)));
    rows->addWidget(document);
    rows->addWidget(pages_, 1);
    // The ranges have to be page 0 and the month page 1; setCurrentIndex(1) and the page handler
    // below count on it.
    MakeRanges();
    if (work_.obdId > 0) {
        auto* const month = new TfwTabSheet(pages_);
        month->setObjectName("tabR");
        month->SetCaption(QStringLiteral("R"));
        month->SetPageControl(pages_);
        days_ = new DayGrid(work_, month);
        (new QVBoxLayout(month))->addWidget(days_);
        pages_->setCurrentIndex(1);
    }
    pages_->SetHideTabs(!days_);
    MakeButtons();
    if (isReadOnly) {
        grid_->ActiveView()->OptionsData.Editing = false;
        grid_->ActiveView()->OptionsData.Appending = false;
        // Runs after MakeButtons() and reverses what it shows: of all buttons just "btnZpet"
        // remains.
        for (QPushButton* const button : findChildren<QPushButton*>()) button->setVisible(button->objectName() == "btnZpet");
    }
    // The handlers are set once both pages stand, so building them asks no questions; that is why
    // the first ShowPage() is called by hand.
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet& next) {
        // The page being left is worked out as the other one of the two: going to page 0 leaves
        // page 1, and the reverse.
        return LeavePage(pages_->GetPage(&next == pages_->GetPage(0) ? 1 : 0), false);
    };
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { ShowPage(); }); };
    ShowPage();
}

TfrmCSSZPracePriND::~TfrmCSSZPracePriND()
{
    pages_->OnPageChanging = {};
    pages_->OnChange = {};
    source_.SetDataSet(nullptr);
    // Left to the QWidget base, the pages would be deleted after ranges_ and source_ are gone.
    delete pages_; // its columns read the ranges
}

void TfrmCSSZPracePriND::MakeRanges()
{
    auto* const page = new TfwTabSheet(pages_);
    page->setObjectName("tabD");
    page->SetCaption(QStringLiteral("D"));
    page->SetPageControl(pages_);
    grid_ = new TfwGrid(page);
    grid_->setObjectName("grdPrace");
    (new QVBoxLayout(page))->addWidget(grid_);
    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdPraceView");
    // Both hooks are in place before the first rows are loaded, so no range can be added without
    // its keys or stored unchecked.
    Rows().OnNewRecord = [this](DataSet& range) { TakeRange(range); };
    ranges_.BeforePostHook = [this](DataSet& range) { return CheckRange(range); };
    source_.SetDataSet(&Rows());
    ranges_.Refresh();
    view.DataController.SetDataSource(&source_);
    for (const auto& [field, caption] : {std::pair("pndDtPraceOd", "Od"), {"pndDtPraceDo", "Do"}}) {
        TfwGridColumn& column = view.CreateColumn(field);
        column.Caption = QString::fromUtf8(caption);
        column.SetPropertiesClass("TfwDateEditProperties");
        dynamic_cast<TfwDateEditProperties&>(column.GetProperties()).OfPast = true;
        column.Width = 110;
    }
    if (GetForms()) GetForms()->SetupEditGrid(*grid_);
}

void TfrmCSSZPracePriND::MakeButtons()
{
    auto* const row = new QHBoxLayout;
    const auto add = [&](const char* name, const QString& caption, void (TfrmCSSZPracePriND::*click)()) {
        auto* const button = new TfwButton(caption, this);
        button->setObjectName(name);
        // Keeps Enter, pressed while a date is being edited, from clicking a button of the dialog.
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, [this, click] { Guarded([&] { (this->*click)(); }); });
        row->addWidget(button);
        return button;
    };
    rangeButtons_ = {add("btnNew", QStringLiteral("Nový"), &TfrmCSSZPracePriND::NewRange),
        add("btnCancel", QStringLiteral("Storno"), &TfrmCSSZPracePriND::CancelRange)};
    add("btnSave", QStringLiteral("Uložit"), &TfrmCSSZPracePriND::Save);
    // Added apart from the first two because Save stands between them in the row but must stay
    // enabled on the month page.
    rangeButtons_.push_back(add("btnDelete", QStringLiteral("Zrušit"), &TfrmCSSZPracePriND::DeleteRange));
    // Hidden here; the constructor shows it again when the dialog is read-only.
    add("btnZpet", QStringLiteral("Zpět"), &TfrmCSSZPracePriND::accept)->hide();
    row->addStretch(1);
    static_cast<QBoxLayout*>(layout())->addLayout(row);
}

// Pages

bool TfrmCSSZPracePriND::IsMonthPage() const { return days_ && pages_->currentWidget() == days_->parentWidget(); }

void TfrmCSSZPracePriND::ShowPage()
{
    const bool isMonth = IsMonthPage();
    for (TfwButton* button : rangeButtons_) button->setEnabled(!isMonth);
    // Read from the database at every showing, so ranges stored on the other page are already in
    // it.
    if (isMonth) ReadMonth();
    resize(isMonth ? kMonthSize : kRangesSize);
    (isMonth ? static_cast<QWidget*>(days_) : grid_)->setFocus();
}

bool TfrmCSSZPracePriND::LeavePage(QWidget* page, bool canStay)
{
    // Stays false if MayLeave() throws, so a failed save keeps the page and its changes.
    bool mayLeave = false;
    Guarded([&] { mayLeave = MayLeave(page, canStay); });
    return mayLeave;
}

bool TfrmCSSZPracePriND::MayLeave(QWidget* page, bool canStay)
{
    // A save that was refused leaves the row in editing, and that holds the page just as Cancel
    // does.
    if (!days_ || page != days_->parentWidget()) return Rows().AskSave(canStay) != DialogResult::Cancel && !Rows().IsEditing();
    // The marks are compared, not the clicks: a day marked and then put back counts as no change.
    if (days_->Worked() == stored_) return true;
    const DialogResult answer =
        FwMessageDlg(QStringLiteral("Rozpis byl změněn. Uložit?"), DialogType::Confirmation, canStay ? mbYesNoCancel : mbYesNo);
    if (answer == DialogResult::Yes) return SaveMonth();
    return answer == DialogResult::No;
}

void TfrmCSSZPracePriND::done(int result)
{
    // Accepting and rejecting a QDialog both end in done(), so either way of closing asks about
    // changes.
    if (LeavePage(pages_->currentWidget(), true)) TfwModalForm::done(result);
}

// The month

void TfrmCSSZPracePriND::ReadMonth()
{
    stored_ = ReadWorkedDays(work_);
    days_->Show(stored_);
}

bool TfrmCSSZPracePriND::SaveMonth()
{
    bool saved = false;
    Guarded([&] {
        SaveWorkedDays(work_, days_->Worked());
        // Set after the save, so a failed one leaves the month counted as changed. The refresh
        // comes last: if it fails, the days are stored and the result is still true.
        stored_ = days_->Worked();
        saved = true;
        ranges_.Refresh();
    });
    return saved;
}

void TfrmCSSZPracePriND::Save()
{
    if (!IsMonthPage())
        Rows().PostIfEditing();
    else if (days_->Worked() == stored_)
        FwMessageDlg(QStringLiteral("Beze změny"), DialogType::Information);
    else
        SaveMonth();
}

// Ranges

void TfrmCSSZPracePriND::NewRange()
{
    grid_->setFocus();
    Rows().AppendRecord();
}

void TfrmCSSZPracePriND::CancelRange() { Rows().AskCancel(true); }

void TfrmCSSZPracePriND::DeleteRange() { Rows().DeleteRecord(true, true); }

void TfrmCSSZPracePriND::TakeRange(DataSet& range)
{
    // These three tie a new range to its document; the user fills in the dates alone.
    range.SetValue("pndTyp", QString(work_.type));
    range.SetValue("pnd_kdaId", work_.kdaId);
    range.SetValue("pndCisDokl", work_.document);
}

bool TfrmCSSZPracePriND::CheckRange(DataSet& range)
{
    const QDate from = range.Value("pndDtPraceOd").ToDate(), to = range.Value("pndDtPraceDo").ToDate();
    const auto refuse = [&](const char* field, const QString& why) {
        range.FieldByName(field).FocusControl();
        Rows().Refusal = why;
        return false;
    };
    // The focus goes to the first date missing, "od" before "do".
    if (!from.isValid() || !to.isValid())
        return refuse(from.isValid() ? "pndDtPraceDo" : "pndDtPraceOd", QStringLiteral("Není uveden povinný údaj \"od / do\""));
    // For type P with a benefit from the 5th to the 20th, a range from the 3rd to the 22nd gives
    // two notices on two lines.
    QStringList notices; // it is stored all the same
    if (work_.type == u'P' && from < work_.from)
        notices.append(QStringLiteral("Datum \"od\" je nižší než začátek dávky (%1)").arg(TextOf(work_.from)));
    if (work_.type == u'P' && to > work_.to)
        notices.append(QStringLiteral("Datum \"do\" je vyšší než konec dávky (%1)").arg(TextOf(work_.to)));
    // Set on every accepted range, so an empty text also clears the notice of the one before.
    Rows().Notice = notices.join('\n');
    return true;
}
