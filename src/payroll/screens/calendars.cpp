/*
 * Runs the screen where work calendars are edited, their months built, corrected and deleted, and
 * their funds and use looked at. InitForm makes the data sets and grids before LayOut places them
 * on pages, and ApplyCallParams opens the calendars before the months that depend on them. A saved
 * or deleted calendar leads to CalendarSaved, and a change of many months to ReadMonths; both end
 * in FollowCalendar, which fits the screen to the current calendar. The months shown lie between
 * from_ and to_, and only those of the current period or later can be edited.
 */
#include "payroll/screens/calendars.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "controls/lookup_edit.h"
#include "controls/mask_edit.h"
#include "controls/page_control.h"
#include "core/pump.h"
#include "core/query_rows.h"
#include "forms/lookups.h"
#include "forms/screen_controls.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/calendar_build.h"
#include "payroll/screens/period_range.h"
#include "shell/guard.h"
#include <QVBoxLayout>

namespace {

// Days up to this one exist in every month, so MakeOverview checks just 29 to 31 against the
// month's length.
constexpr int kShortestMonth = 28;

// MaxObdobi is the last period whose wage sheets use the calendar, null if there is none. The two
// joined captions read like 5 - Name and Name (5).
constexpr char kCalendarsSQL[] =
    "SELECT pka.*, (SELECT MAX(vkd_obdId) FROM vkdMzdList WHERE vkdTPK_pkaId=pkaId) AS MaxObdobi, CONVERT(VARCHAR, pkaTPK)+' - '+pkaNazev "
    "AS pkaTPKNazev, pkaNazev+' ('+CONVERT(VARCHAR, pkaTPK)+')' AS pkaNazevTPK FROM pkaPracKal pka ORDER BY pkaTPK";
// SetMacros puts from_ and to_ in place of #OD# and #DO#, both ends included. FollowCalendar
// relies on the order by period when it takes the first and last rows for the range.
constexpr char kMonthsSQL[] =
    "SELECT pkb.*, Rok, Obdobi FROM pkbPracRozvrh pkb, (SELECT obdId, obd_rokId AS Rok, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM "
    "cisObdobi) obd WHERE pkb_obdId BETWEEN #OD# AND #DO# AND pkb_obdId=obdId ORDER BY pkb_obdId";
// Used: by anybody now or in a period's snapshot; in that month: on its wage sheets, or now while it is the current one.
constexpr char kOverviewSQL[] =
    "SELECT pkb.*, pkaTPK, pkaNazev, dbo.acfGetObdText(pkb_obdId, 'RRRR/MM') AS Obdobi, CONVERT(BIT, CASE WHEN EXISTS (SELECT * FROM "
    "kdaPracPom WHERE kda_pkaId=pkaId) OR EXISTS (SELECT * FROM zkdaPracPom WHERE kda_pkaId=pkaId) THEN 1 ELSE 0 END) AS Pouzit, "
    "CONVERT(BIT, CASE WHEN EXISTS (SELECT * FROM vkdMzdList WHERE vkdTPK_pkaId=pkaId AND vkd_obdId=pkb_obdId) OR (obdAktualni=1 AND "
    "EXISTS "
    "(SELECT * FROM kdaPracPom WHERE kda_pkaId=pkaId)) THEN 1 ELSE 0 END) AS PouzitMes FROM pkbPracRozvrh pkb INNER JOIN pkaPracKal ON "
    "pkaId=pkb_pkaId LEFT JOIN cisObdobi ON obdId=pkb_obdId ORDER BY pkaTPK, pkb_obdId";

// ShowShifts finds the bands by these captions, so a month's column is switched with the others
// only if it is grouped under one of them.
constexpr char kShifts[] = "Délka směny", kWeek[] = "Hodiny v týdnu";
constexpr GridColumn kCalendarColumns[] = {
    {"pkaTPK", "Číslo", 55},
    {"pkaNazev", "Název", 190},
    {"pkaZakladni", "Zakladní", 62, "", nullptr, "TfwCheckBoxProperties"},
    {"MaxObdobi", "Použito do", 78},
    {"pkaSmena1", "1.", 45, kShifts},
    {"pkaSmena2", "2.", 45, kShifts},
    {"pkaSmena3", "3.", 45, kShifts},
    {"pkaSmena4", "4.", 45, kShifts},
    {"PrumPd", "průměr", 56, kShifts, kAmount},
    {"pkaHod_po", "po", 42, kWeek},
    {"pkaHod_ut", "út", 42, kWeek},
    {"pkaHod_st", "st", 42, kWeek},
    {"pkaHod_ct", "čt", 42, kWeek},
    {"pkaHod_pa", "pá", 42, kWeek},
    {"pkaHod_so", "so", 42, kWeek},
    {"pkaHod_ne", "ne", 42, kWeek},
    {"pkaZkracPD", "ZPÚ", 42, "Zkrácený úvazek", nullptr, "TfwCheckBoxProperties"},
    {"ZakonnyLook", "Zákonný úvazek podle kalendáře", 215, "Zkrácený úvazek", nullptr, "TfwLookupComboBoxProperties"},
};
constexpr GridColumn kMonthColumns[] = {
    {"Obdobi", "Období", 58},
    {"ZakonnyLook", "Zákonný úvazek podle kalendáře", 170, "", nullptr, "TfwLookupComboBoxProperties"},
    {"pkbSmena1", "1.", 45, kShifts},
    {"pkbSmena2", "2.", 45, kShifts},
    {"pkbSmena3", "3.", 45, kShifts},
    {"pkbSmena4", "4.", 45, kShifts},
    {"pkbHod_po", "po", 42, kWeek},
    {"pkbHod_ut", "út", 42, kWeek},
    {"pkbHod_st", "st", 42, kWeek},
    {"pkbHod_ct", "čt", 42, kWeek},
    {"pkbHod_pa", "pá", 42, kWeek},
    {"pkbHod_so", "so", 42, kWeek},
    {"pkbHod_ne", "ne", 42, kWeek},
};
constexpr GridColumn kOverviewColumns[] = {
    {"pkaTPK", "Číslo", 50, "Kalendář"},
    {"pkaNazev", "Název", 170, "Kalendář"},
    {"Pouzit", "Použit", 50, "Kalendář", nullptr, "TfwCheckBoxProperties"},
    {"Obdobi", "Období", 58, "Měsíc"},
    {"PouzitMes", "Použit", 50, "Měsíc", nullptr, "TfwCheckBoxProperties"},
};

// Beyond a month's end
class NoSuchDay final : public TfwMaskEditProperties {
public:
    QString DisplayText(const Variant&, const ValueContext&) const override { return QStringLiteral("X"); }
};

// Its own months and planned funds do not count as use, since they are deleted along with the
// calendar.
bool IsCalendarUsed(const Variant& pkaId) { return IsReferenced("pkaId", pkaId, {"pkb_pkaId", "pkf_pkaId"}); }

}

// Making it

bool TfrmPracKal::InitForm(const TfwParams&)
{
    days_.Learn(DayValuesInUse());
    // Periods are numbered as year times 100 plus month: for 2024 the range begins at 202401.
    // kLastObdobi leaves its end open.
    from_ = ShdGlob().CurrentPeriod().year * 100 + 1;
    to_ = kLastObdobi;
    // Comes before MakeCalendars and MakeMonths, as both take it for their lookups. It is read
    // separately from calendars_, so CalendarSaved has to refresh it.
    statutory_ = std::make_unique<TfwDataSet>("SELECT pkaId, pkaTPK, pkaNazev, pkaZkracPD FROM pkaPracKal ORDER BY pkaTPK",
        TfwDataSetOptions{.keyField = "pkaId", .editable = false});
    statutory_->Refresh();
    srcStatutory_.SetDataSet(&statutory_->GetDataSet());
    MakeCalendars();
    MakeMonths();
    funds_.Make(Client());
    MakeOverview();
    days_.FitColumns();
    // Needs the grids, which it moves into the pages, and makes monthBar_ and quarterBar_, which
    // are used further down.
    LayOut();
    RegisterGrids({calendars_.grid, months_.grid, &funds_.Stored(), &funds_.Counted(), overview_.grid});
    months_.View().OptionsCustomize.ColumnSorting = false;
    overview_.View().OptionsData.Editing = false;
    monthBar_->SetGrid(months_.grid);
    monthBar_->SetPageActionsVisible(true);
    quarterBar_->HideAllActions();
    quarterBar_->SetGrid(&funds_.Counted());
    ShowShifts(false);
    return true;
}

void TfrmPracKal::MakeCalendars()
{
    calendars_.stored = std::make_unique<TfwDataSet>(kCalendarsSQL, TfwDataSetOptions{.table = "pkaPracKal", .keyField = "pkaId"});
    calendars_.stored->AddLookup("ZakonnyLook", "pkaParent_pkaId", "pkaNazev", statutory_->GetDataSet());
    calendars_.stored->AddField(FieldType::Float, "PrumPd");
    calendars_.stored->AddSubDataSet(TfwDataSet::SubKind::BeforeDelete,
        "DELETE FROM pkbPracRozvrh WHERE pkb_pkaId=#pkaId# DELETE FROM pkfPlanFond WHERE pkf_pkaId=#pkaId#");
    calendars_.stored->BeforePostHook = [this](DataSet&) { return CheckCalendar(calendars_.Rows()); };
    IfwDEO& rows = calendars_.Rows();
    rows.OnCalcFields = [](DataSet& calendar) {
        double sum = 0;
        int count = 0;
        // Empty shifts are left out of the average: 8 and 7,5 with two empty ones give 15,5 / 2 =
        // 7,75. Without any shift the result is 0, and nothing is divided.
        for (const char* shift : {"pkaSmena1", "pkaSmena2", "pkaSmena3", "pkaSmena4"})
            if (const double hours = calendar.Value(shift).ToDouble(); hours > 0) sum += hours, ++count;
        calendar.SetValue("PrumPd", count > 0 ? sum / count : 0);
    };
    rows.AskBeforePost = [this](DataSet& calendar) { return AskAboutMonths(calendar); };
    // DeleteRecord asks the same beforehand to warn the user; here a deletion of the row is
    // stopped whichever way it was started.
    rows.BeforeDelete = [](DataSet& calendar) {
        if (IsCalendarUsed(calendar.Value("pkaId"))) throw Error(QString::fromUtf8(kIsReferenced));
        return true;
    };
    // The flag comes from AskAboutMonths, asked earlier in the same post. The months are changed
    // in the database at once, but reading them again is left to CalendarSaved, which goes through
    // Later so as not to run inside the data set's own event.
    rows.AfterPost = [this](DataSet& calendar) {
        if (correctsMonths_) SetParentOfOpenMonths(calendar.Value("pkaId"), calendar.Value("pkaParent_pkaId"));
        Later(this, [this] { Guarded([this] { CalendarSaved(); }); });
    };
    rows.AfterDelete = [this](DataSet&) { Later(this, [this] { Guarded([this] { CalendarSaved(); }); }); };
    rows.AfterScroll = [this](DataSet&) { Later(this, [this] { FollowCalendar(); }); };

    calendars_.MakeGrid(Client(), "PracKal");
    TfwGridView& view = calendars_.View();
    AddGridColumns(view, kCalendarColumns);
    for (const GridColumn& column : kCalendarColumns)
        if (const QString field = column.field; field.startsWith("pkaSmena") || field.startsWith("pkaHod"))
            days_.UseEditor(view, field, true);
    for (const char* field : {"MaxObdobi", "PrumPd"}) view.GetColumnByFieldName(field)->Options.Editing = false;
    auto& parent = dynamic_cast<LookupProperties&>(view.GetColumnByFieldName("ZakonnyLook")->GetProperties());
    parent.ListSource = QPointer<DataSource>(&srcStatutory_);
    parent.KeyFieldNames = QStringLiteral("pkaId");
    parent.ListFieldNames = QStringLiteral("pkaNazev");
    OfferOnlyValidRows(parent, [this] {
        const DataSet& calendar = calendars_.Rows();
        // A calendar with the flag may be linked to any other one that lacks it, a null flag
        // counting as unset. For the rest, 1=0 leaves the list empty.
        return calendar.Value("pkaZkracPD").ToBool()
            ? QStringLiteral("ISNULL(pkaZkracPD, 0)=0 AND pkaId<>%1").arg(calendar.Value("pkaId").ToInt())
            : QStringLiteral("1=0");
    });
}

void TfrmPracKal::MakeMonths()
{
    months_.stored = std::make_unique<TfwDataSet>(kMonthsSQL, TfwDataSetOptions{.table = "pkbPracRozvrh", .keyField = "pkbId"});
    months_.Rows().SetMacros(QStringLiteral("OD=%1;DO=%2").arg(from_).arg(to_));
    months_.stored->AddLookup("ZakonnyLook", "pkbParent_pkaId", "pkaNazev", statutory_->GetDataSet());
    months_.stored->BeforePostHook = [this](DataSet&) { return CheckCalendarMonth(months_.Rows()); };
    months_.stored->InsertForbidden = true; // months are built
    months_.stored->SetMasterDataSet(calendars_.stored.get(), "pkb_pkaId");
    months_.Rows().BeforeEdit = [this](DataSet&) { return IsOpenMonth(); };
    months_.MakeGrid(Client(), "PracRozvrh");
    TfwGridView& view = months_.View();
    AddGridColumns(view, kMonthColumns);
    days_.AddColumns(months_);
    for (const GridColumn& column : kMonthColumns)
        if (const QString field = column.field; field.startsWith("pkb")) days_.UseEditor(view, field, true);
    for (const char* field : {"Obdobi", "ZakonnyLook"}) view.GetColumnByFieldName(field)->Options.Editing = false;
    view.OnGetCellUse = [this](TfwGridView&, TfwGridColumn& cell, int) {
        // DayOfField gives 0 for other columns, so they do not count as beyond the month. Day 31
        // with pkbPocKd at 30 does, and its cell is closed.
        const bool isBeyondMonth = DayOfField(cell.FieldName()) > months_.Rows().Value("pkbPocKd").ToInt();
        return !IsOpenMonth() || isBeyondMonth ? CellUse::Closed : CellUse::Typed;
    };
}

void TfrmPracKal::MakeOverview()
{
    overview_.stored = std::make_unique<TfwDataSet>(kOverviewSQL, TfwDataSetOptions{.keyField = "pkbId", .editable = false});
    overview_.stored->PrepareFields();
    overview_.MakeGrid(Client(), "Harmonogramy");
    TfwGridView& view = overview_.View();
    AddGridColumns(view, kOverviewColumns);
    // Goes after the overview's own columns: it fixes the band at index 0 on the left, which would
    // otherwise be the days.
    days_.AddColumns(overview_);
    view.Bands.Items(1).FixedKind = FixedKind::Left; // the month stays beside its calendar
    // Null leaves the column its own editor. Where the day exceeds that row's pkbPocKd, as 30 does
    // with 28, the cell shows X. The handler keeps none alive through its shared pointer.
    for (int day = kShortestMonth + 1; day <= kDaysOfMonth; ++day)
        view.GetColumnByFieldName(DayField(day))->OnGetProperties = [this, day, none = std::make_shared<NoSuchDay>()](
                                                                        TfwGridColumn&, int record) -> EditProperties* {
            const DataSet& rows = overview_.Rows();
            return day > rows.ValueAt(record, rows.FieldByName("pkbPocKd").Index()).ToInt() ? none.get() : nullptr;
        };
}

void TfrmPracKal::LayOut()
{
    pages_ = new TfwPageControl(&Client());
    pages_->setObjectName("pgcPracKal");
    const auto fill = [](QWidget& place) {
        auto* const rows = new QVBoxLayout(&place);
        rows->setContentsMargins(0, 0, 0, 0);
        return rows;
    };
    fill(Client())->addWidget(pages_);
    const auto add = [&](Page page, const char* name, const char* caption, QWidget* content) {
        auto* const sheet = sheets_[page] = new TfwTabSheet(pages_);
        sheet->setObjectName(name);
        sheet->SetCaption(QString::fromUtf8(caption));
        sheet->SetPageControl(pages_);
        fill(*sheet)->addWidget(content);
    };
    // part enters the splitter through its constructor, so the upper grid is inserted at 0 to
    // stand above it. A share of 40 divides the height 40 to 60.
    const auto above = [&](TfwGrid& upper, TfwGrid& lower, IfwToolBar*& bar, int share) {
        auto* const split = new TfwSplitter(pages_);
        split->setOrientation(Qt::Vertical);
        auto* const part = new QWidget(split);
        fill(*part)->addWidget(&lower);
        bar = &AddToolBar(*part);
        split->insertWidget(0, &upper);
        split->setSizes({share, 100 - share});
        return split;
    };
    // Added in the order of Page, because PageChanged and UpdateActionStates read the current
    // index as a Page.
    add(kCalendars, "tabDefinice", "Definice pracovních kalendářů", above(*calendars_.grid, *months_.grid, monthBar_, 40));
    add(kFunds, "tabPlanFond", "Plánovaný roční fond pracovní doby", above(funds_.Stored(), funds_.Counted(), quarterBar_, 40));
    add(kOverview, "tabPrehled", "Úplný přehled harmonogramů", overview_.grid);

    range_ = new TfwButton(&Client());
    range_->setObjectName("btnObdobi");
    range_->setFocusPolicy(Qt::NoFocus);
    connect(range_, &QPushButton::clicked, this, [this] { Guarded([this] { ChooseRange(); }); });
    monthBar_->InsertControl(*range_, 0);
    // Unsaved changes are settled before the page is left; a false answer keeps the user on it.
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return CheckPendingChanges(true); };
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { PageChanged(); }); };
}

// Opening and closing

bool TfrmPracKal::ApplyCallParams(const TfwParams& params, bool repeated)
{
    // A repeated call only moves to the requested calendar. The first one opens the calendars
    // before the months, which depend on the current calendar.
    if (!repeated) {
        calendars_.Rows().Open();
        months_.Rows().Open();
        for (const Page page : {kFunds, kOverview}) sheets_[page]->SetTabVisible(!IsCalledForm());
        FollowCalendar();
    }
    if (const Variant key = params.GetValue("LocateID"); !key.IsNull()) calendars_.Rows().Locate("pkaId", {key});
    return true;
}

void TfrmPracKal::ApplyCalledFormState()
{
    TfwMDIForm::ApplyCalledFormState();
    for (CalendarList* list : {&calendars_, &months_}) {
        list->View().OptionsData.Editing = false;
        SetDataSourceReadOnly(list->source, true);
    }
    dynamic_cast<IfwToolBarSys&>(*monthBar_).SetReadOnly(true);
}

void TfrmPracKal::FormClosing()
{
    for (CalendarList* list : {&months_, &calendars_, &overview_})
        if (list->stored) list->stored->Close();
    funds_.Close();
}

void TfrmPracKal::PageChanged()
{
    const Page page = Page(pages_->currentIndex());
    // Both pages are read anew on each visit, so they take in what was changed on the first one.
    if (page == kFunds) funds_.Refresh();
    if (page == kOverview) overview_.stored->Refresh();
    ToolBar().SetActive(true);
    ToolBar().SetGrid(page == kCalendars ? calendars_.grid : page == kFunds ? &funds_.Stored() : overview_.grid);
    UpdateToolbar();
}

// Calendars

bool TfrmPracKal::AskAboutMonths(DataSet& calendar)
{
    // Cleared first, in case an earlier post set it and then failed before CalendarSaved could
    // take it back.
    correctsMonths_ = false;
    // Without the flag the calendar counts as having no statutory one, whatever the field still
    // holds. Clearing the flag on a calendar linked to 3 therefore compares 0 with 3 and is a
    // change.
    const Variant pkaId = calendar.Value("pkaId"),
                  parent = calendar.Value("pkaZkracPD").ToBool() ? calendar.Value("pkaParent_pkaId") : Variant();
    if (calendar.State() == DataSetState::Insert || parent.ToInt() == calendar.FieldByName("pkaParent_pkaId").OldValue().ToInt())
        return true;
    if (CountMonthsOfOtherParent(pkaId, parent) == 0) return true;
    correctsMonths_ =
        FwMessageDlg(QStringLiteral("Změna vazby na zákonný úvazek. \r\nOpravit"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
    // Yes lets AfterPost correct the months; No refuses the post, so that calendar and months do
    // not end up with different links.
    return correctsMonths_;
}

void TfrmPracKal::CalendarSaved()
{
    ShdGlob().Lists().Refresh("calendars");
    statutory_->Refresh();
    // The months are read again only if AfterPost rewrote them in the database; the exchange
    // clears the flag for the next post.
    if (std::exchange(correctsMonths_, false)) ReadMonths();
    FollowCalendar();
}

void TfrmPracKal::FollowCalendar()
{
    // Calls put off by Later can arrive when the lists are not open.
    if (!calendars_.Rows().Active() || !months_.Rows().Active()) return;
    const DataSet& months = months_.Rows();
    const auto periodAt = [&](int record) { return months.ValueAt(record, months.FieldByName("pkb_obdId").Index()).ToInt(); };
    range_->setText(months.IsEmpty() ? QStringLiteral("Období")
                                     : QStringLiteral("Období %1 - %2").arg(periodAt(0)).arg(periodAt(months.RecordCount() - 1)));
    months_.View().GetColumnByFieldName("ZakonnyLook")->SetVisible(calendars_.Rows().Value("pkaZkracPD").ToBool());
    UpdateToolbar();
}

// Months

void TfrmPracKal::ShowShifts(bool shifts)
{
    TfwGridBands& bands = months_.View().Bands;
    for (int i = 0; i < bands.Count(); ++i) {
        const QString caption = bands.Items(i).Caption();
        if (caption == QString::fromUtf8(kShifts) || caption == QString::fromUtf8(kWeek)) bands.Items(i).Visible = shifts;
        if (caption == QString::fromUtf8(kDaysBand)) bands.Items(i).Visible = !shifts;
    }
    showsShifts_ = shifts;
}

void TfrmPracKal::SwitchPage(int page)
{
    // If the changes cannot be settled, the view stays as it is. The toolbar is updated anyway, so
    // that its buttons return to what showsShifts_ says.
    if (CheckPendingChanges(true)) ShowShifts(page != 0);
    UpdateToolbar();
}

void TfrmPracKal::ReadMonths()
{
    months_.Rows().SetMacros(QStringLiteral("OD=%1;DO=%2").arg(from_).arg(to_));
    months_.Rows().Open();
    FollowCalendar();
}

void TfrmPracKal::ChooseRange()
{
    // Asks the table and not the grid, which holds only the range chosen so far. Without months
    // the query still returns a row, with nulls in it.
    QueryRows months("SELECT MIN(pkb_obdId) AS first, MAX(pkb_obdId) AS last FROM pkbPracRozvrh WHERE pkb_pkaId=@id",
        {{"id", calendars_.Rows().Value("pkaId")}});
    if (!months.Next() || months["first"].IsNull() || !CheckPendingChanges(true)) return;
    const int first = months.Int("first"), last = months.Int("last");
    // The dialog starts from the overlap of the range shown and the months that exist: 202401 to
    // 202506 over months 202403 to 202412 gives 202403 to 202412.
    int from = std::max(from_, first), to = std::min(to_, last);
    if (!AskPeriodRange(first, last, from, to)) return;
    from_ = from;
    to_ = to;
    ReadMonths();
}

bool TfrmPracKal::IsOpenMonth() const { return HasMonth() && months_.Rows().Value("pkb_obdId").ToInt() >= ShdGlob().CurrentPeriod().obdId; }

void TfrmPracKal::BuildMonths()
{
    if (!CheckPendingChanges(true) || calendars_.Rows().IsEmpty()) return;
    const PayrollPeriod& current = ShdGlob().CurrentPeriod();
    // The dialog is offered the rest of the year from the current period on, or just the selected
    // month if that one is open.
    CalendarBuild build{.pkaId = int(calendars_.Rows().Value("pkaId").ToInt()),
        .from = current.from,
        .to = QDate(current.year, kMonthsOfYear, kDaysOfMonth),
        .sequence = {}};
    if (IsOpenMonth()) {
        const int obdId = int(months_.Rows().Value("pkb_obdId").ToInt());
        build.from = FirstDayOf(obdId);
        build.to = LastDayOf(obdId);
    }
    const double shift = calendars_.Rows().Value("pkaSmena1").ToDouble(); // which the months' rows take, too
    const std::optional<CalendarBuild> wanted = AskCalendarBuild(build, shift);
    if (!wanted) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    const int last = BuildCalendar(*wanted);
    // The lengths used in the pattern become known, so they can be typed into cells, and the
    // columns get room for them.
    days_.Learn(wanted->sequence);
    days_.FitColumns();
    // Widens the range so that the new months show, and never narrows it: with to_ at 202406 and
    // last at 202412 it becomes 202412.
    to_ = std::max(to_, last);
    ReadMonths();
}

bool TfrmPracKal::CanDeleteMonth() const
{
    if (!HasMonth()) return false;
    // With 202405 as the current period, 202406 can go at once. For 202405 or older a wage sheet
    // of any period blocks it, because the deletion reaches into all later months.
    if (months_.Rows().Value("pkb_obdId").ToInt() > ShdGlob().CurrentPeriod().obdId) return true;
    return !GetDB().Exists("vkdMzdList WHERE vkdTPK_pkaId=@id", {{"id", calendars_.Rows().Value("pkaId")}});
}

// With all that come later: a calendar has no gaps.
void TfrmPracKal::DeleteMonths()
{
    const Variant pkaId = calendars_.Rows().Value("pkaId"), first = months_.Rows().Value("pkb_obdId");
    // Read from the table, as months beyond to_ are deleted as well and the question has to name
    // them: with 202406 selected and 202412 stored last, it shows both.
    const int last = int(GetDB().Value("SELECT MAX(pkb_obdId) FROM pkbPracRozvrh WHERE pkb_pkaId=@id", {{"id", pkaId}}).ToInt());
    QString months = FormatObdobi(int(first.ToInt()), false, '/');
    if (last > first.ToInt()) months += " - " + FormatObdobi(last, false, '/');
    const QString question =
        QStringLiteral("V kalendáři č. %1\r\n\r\nzrušit období %2").arg(calendars_.Rows().Value("pkaTPK").ToInt()).arg(months);
    if (!ConfirmRisk(question)) return;
    GetDB().Run("DELETE FROM pkbPracRozvrh WHERE pkb_pkaId=@id AND pkb_obdId>=@first", {{"id", pkaId}, {"first", first}});
    ReadMonths();
}

void TfrmPracKal::DeleteRecord()
{
    const bool ofMonth = GetMainGrid() == months_.grid, ofCalendar = GetMainGrid() == calendars_.grid;
    // A row still being inserted is not in the database yet, and other grids have no rules of
    // their own here; the base class handles both.
    if (IsInserting() || !(ofMonth || ofCalendar)) return TfwMDIForm::DeleteRecord();
    if (ofMonth ? !CanDeleteMonth() : IsCalendarUsed(calendars_.Rows().Value("pkaId")))
        FwMessageDlg(QString::fromUtf8(kIsReferenced), DialogType::Warning);
    else if (!ofMonth)
        TfwMDIForm::DeleteRecord();
    else if (CheckPendingChanges(true))
        DeleteMonths();
}

// Actions

void TfrmPracKal::ActionNotify(const QString& name, const std::any& data)
{
    if (name == "actPracKalPar")
        BuildMonths();
    else if (name == "actPlanFondy")
        funds_.PlanSelected();
    else
        TfwMDIForm::ActionNotify(name, data);
}

void TfrmPracKal::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    const auto take = [](IfwToolBar& bar, std::initializer_list<const char*> actions) {
        for (const char* action : actions) bar.GetAction(action).SetEnabled(false);
    };
    if (pages_->currentIndex() == kOverview) take(ToolBar(), {"actNew", "actSave", "actCancel", "actDelete"});
    // Months come from BuildMonths alone, so a new row is not offered for them.
    take(*monthBar_, {"actNew"});
    if (!IsOpenMonth()) take(*monthBar_, {"actSave", "actCancel"});
    monthBar_->SetPageState(showsShifts_, showsShifts_, !showsShifts_);
    const auto offer = [](IfwToolBar& bar, const char* name, bool enabled) {
        IfwAction* const action = bar.FindAction(name);
        if (!action) return;
        action->SetVisible(true);
        action->SetEnabled(enabled);
    };
    const DataSet& calendars = calendars_.Rows();
    // Building needs a calendar and no month half edited. From the main toolbar the calendar must
    // not be in editing either, since BuildMonths reads its key and first shift.
    const bool canBuild = IsEditable() && !IsCalledForm() && calendars.Active() && !calendars.IsEmpty() && !months_.Rows().IsEditing();
    offer(*monthBar_, "actPracKalPar", canBuild);
    if (GetMainGrid() == calendars_.grid) offer(ToolBar(), "actPracKalPar", canBuild && !calendars.IsEditing()); // by its key, too
    quarterBar_->GetTreeStateAction().SetVisible(false);
    offer(*quarterBar_, "actPlanFondy", IsEditable() && funds_.CanPlan());
}
