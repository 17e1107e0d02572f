#include "payroll/screens/month_detail.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/grid_theme.h"
#include "controls/lists.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/form_container.h"
#include "forms/screen_controls.h"
#include "payroll/registers/month_results.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/sheets.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QMdiArea>
#include <QScrollArea>

namespace {

// What somebody looks for first stands first: a low and narrow window shows it without scrolling.
constexpr GridColumn kPayslipColumns[] = {
    {"mdkodKod", "kód", 45, "Mzdová složka"},
    {"mdkodNazev", "název", 210, "Mzdová složka"},
    {"vpaOd", "od", 85, "Datum"},
    {"vpaDo", "do", 85, "Datum"},
    {"vpaDnyKd", "kalendářní", 75, "Dny", kAmount},
    {"vpaDny", "pracovní", 60, "Dny", kAmount},
    {"vpaHod", "hodiny", 60, "", kPrecise},
    {"vpaPen", "celkem", 80, "Kč", kAmount},
    {"vpaPenRuc", "z toho ručně", 75, "Kč", kAmount},
    {"vpaSazba", "Základ", 80, "Výpočet", kAmount},
    {"vpaProcento", "%", 55, "Výpočet", kAmount},
    {"kdsDoklad", "doklad", 80},
    {"CeleHS", "útvar", 120, "Pracovní zařazení"},
    {"CelaProf", "profese", 130, "Pracovní zařazení"},
    {"vpaZakazka", "zakázka", 70, "Pracovní zařazení"},
    {"Obdobi", "Období", 60},
    {"mdkodTyp", "typ", 40, "Zatřídění", kAmount},
    {"mdkodTrid", "třída", 40, "Zatřídění", kAmount},
    {"KategKod", "kategorie", 60, "Zatřídění"},
};
constexpr const char* kHiddenBandsOf[] = {"vpaOd", "mdkodTyp"};

constexpr GridColumn kWageSheetRows[] = {
    {"vkdTarif", "Osobní tarif", 0, "", kPrecise},
    {"vkdPlat", "Měsíční mzda", 0, "", kAmount},
    {"DovNevybHod", "Zůstatek dovolené", 0, "", kAmount},
    {"vkdDovNevybPd", "ve dnech", 0, "", kAmount},
    {"vkdNormoHodSkut", "Měsíční fond hodin", 0, "", kAmount},
    {"vkdHodOdprac", "Odpracované hodiny", 0, "", kAmount},
    {"vkdPdOdprac", "Odpracované dny", 0, "", kAmount},
    {"vkdFlexiFond", "FlexiFond", 0, "", kAmount},
    {"PenZdan", "Příjmy zdaněné", 0, "", kAmount},
    {"vkdPenNezdan", "Příjmy nezdaněné", 0, "", kAmount},
    {"vkdZaklSoz", "Základ SOZ", 0, "", kAmount},
    {"SocPoj", "Sociální pojištění", 0, "", kAmount},
    {"vkdZaklVzp", "Základ VZP", 0, "", kAmount},
    {"ZdrPoj", "Zdravotní pojištění", 0, "", kAmount},
    {"vkdPripPojDan", "Zvýš.zákl.daň zal.", 0, "", kAmount},
    {"vkdZaklTab", "Zákl.daň zal.", 0, "", kAmount},
    {"Dan", "Daň zál.po slevě", 0, "", kAmount},
    {"vkdPripPojDanSr", "Zvýš.zákl.daň sr.", 0, "", kAmount},
    {"ZaklSrDPP", "Zákl.daň DPP", 0, "", kAmount},
    {"ZaklSrPaus", "Zákl.daň pauš.", 0, "", kAmount},
    {"ZaklSrOst", "Zakl.daň ost.sr.", 0, "", kAmount},
    {"ZaklSrNerez", "Zákl.daň odm.stat.", 0, "", kAmount},
    {"Nemoc", "Náhrada nemoc", 0, "", kAmount},
    {"OstatniPrijmy", "Ostatní příjmy", 0, "", kAmount},
    {"HrubaMzda", "Hrubá mzda", 0, "", kAmount},
    {"Srazky", "Srážky", 0, "", kAmount},
    {"CistaMzda", "Čistá mzda", 0, "", kAmount},
    {"KVyplate", "K výplatě", 0, "", kAmount},
};

constexpr GridColumn kBenefitColumns[] = {
    {"vpnCisDokl", "doklad", 70},
    {"mdkodKod", "kód", 45, "Dávka"},
    {"mdkodNazev", "název", 190, "Dávka"},
    {"vpnNemocenOd", "od", 85, "Dávka"},
    {"vpnNemocenDo", "do", 85, "Dávka"},
    {"vpnZlikvid", "zlikvidováno", 85, "Dávka"},
    {"vpnKdCelk", "celkem", 55, "Kalendářní dny", kAmount},
    {"vpnKdRok", "v roce", 55, "Kalendářní dny", kAmount},
    {"vpnPd", "prac.dny", 65, "", kAmount},
    {"vpnHod1Den", "1.den", 55, "Hodiny", kPrecise},
    {"vpnHodPoslDen", "posl.den", 60, "Hodiny", kPrecise},
    {"DnyND", "Nd", 45, "Dny", kAmount},
    {"DnyVD", "Vd", 45, "Dny", kAmount},
    {"DnyNepl", "Nepl", 45, "Dny", kAmount},
    {"vpnPrumCely", "plný", 70, "Průměry", kPrecise},
    {"vpnPrumerNP", "reduk.", 70, "Průměry", kPrecise},
    {"vpnPrumerNd", "Nd", 70, "Průměry", kPrecise},
    {"vpnPrumerVd", "Vd", 70, "Průměry", kPrecise},
    {"vpnHodNd", "Nd", 55, "Počet hodin", kPrecise},
    {"vpnHodVd", "Vd", 55, "Počet hodin", kPrecise},
    {"vpnHodNepl", "Nepl", 55, "Počet hodin", kPrecise},
    {"PenND", "Nd", 65, "Kč", kAmount},
    {"PenVD", "Vd", 65, "Kč", kAmount},
    {"PenCelk", "celkem", 70, "Kč", kAmount},
    {"DoklCsszOpr", "opravovaný doklad", 125},
    {"vpnKracDavky", "%", 45, "Krácení", kAmount},
    {"vpnKracOd", "od", 85, "Krácení"},
    {"vpnKracDo", "do", 85, "Krácení"},
    {"Obdobi", "Období", 60},
};

constexpr GridColumn kRunLogColumns[] = {{"Obdobi", "Období", 60}, {"Text", "úloha", 80}, {"zprZprava", "zpráva", 1000}};

struct ResultLook {
    const char *grid, *view;
    QString (*sql)();
    std::span<const GridColumn> columns;
};
const ResultLook kResultLooks[] = {
    {"grdVPA", "TfwGridDBBandedTableView", PayslipLinesSQL, kPayslipColumns},
    {"grdVKD", "TfwGridDBCardView", WageSheetSQL, kWageSheetRows},
    {"grdVPN", "TfwGridDBBandedTableView", BenefitRowsSQL, kBenefitColumns},
    {"grdZPR", "TfwGridDBTableView", CalculationLogSQL, kRunLogColumns},
};

const TfwStyle kFaultFound{.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}};

// A card is higher than the room that a detail usually has.
QScrollArea& ScrolledCard(TfwGrid& grid)
{
    auto* const area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setWidgetResizable(true);
    grid.setMinimumHeight((grid.ActiveView()->ItemCount() + 2) * GridTheme(grid.font()).rowHeight);
    area->setWidget(&grid);
    return *area;
}

}

TfrmUVPDetailBase::~TfrmUVPDetailBase()
{
    for (Result& result : results_) result.source.SetDataSet(nullptr);
    delete pgcUVP_; // its grids read the results
}

bool TfrmUVPDetailBase::InitForm(const TfwParams&)
{
    pgcUVP_ = new TfwPageControl(&Client());
    pgcUVP_->setObjectName("pgcUVP");
    Filled(Client()).addWidget(pgcUVP_);
    MakeInputPages();

    BuildResults();
    auto* const payslip = new TfwSplitter(pgcUVP_);
    payslip->addWidget(ResultOf(ResultKind::Payslip).grid);
    payslip->addWidget(&ScrolledCard(*ResultOf(ResultKind::WageSheet).grid));
    payslip->setStretchFactor(0, 1);
    payslip->setSizes({900, 290});
    AddPage("tabVPA", "Výplatní páska", *payslip);
    AddPage("tabVPN", "Nemocenské dávky", *ResultOf(ResultKind::Benefits).grid);
    AddPage("tabZPR", "Protokol", *ResultOf(ResultKind::RunLog).grid);
    for (const Result& result : results_) RegisterGrids({result.grid});

    pgcUVP_->setCurrentIndex(0);
    pgcUVP_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return CheckPendingChanges(true); };
    pgcUVP_->OnChange = [this](TfwPageControl&) { Guarded([this] { PageShown(); }); };
    return true;
}

TfwTabSheet& TfrmUVPDetailBase::AddPage(const char* name, const char* caption, QWidget& content)
{
    TfwTabSheet& page = *AddSheet(*pgcUVP_, name, caption);
    Filled(page).addWidget(&content);
    return page;
}

void TfrmUVPDetailBase::BuildResults()
{
    for (size_t i = 0; i < results_.size(); ++i) {
        Result& result = results_[i];
        const ResultLook& look = kResultLooks[i];
        result.data = std::make_unique<TfwDataSet>(look.sql(), TfwDataSetOptions{.editable = false});
        result.data->GetDataSet().setObjectName(QString("dst") + (look.grid + 3));
        result.source.SetDataSet(&result.data->GetDataSet());
        result.grid = new TfwGrid(&Client());
        result.grid->setObjectName(look.grid);
        TfwGridView& view = result.grid->AddView(look.view, QString(look.grid) + "View");
        AddGridColumns(view, look.columns);
        view.DataController.SetDataSource(&result.source);
        view.OptionsData.Editing = false;
    }

    TfwGridView& payslip = *ResultOf(ResultKind::Payslip).grid->ActiveView();
    for (const char* field : kHiddenBandsOf) payslip.GetColumnByFieldName(field)->Band()->Visible = false;
    payslip.GetColumnByFieldName("vpaZakazka")->SetVisible(HasOrders());

    ResultOf(ResultKind::Benefits).grid->ActiveView()->GetColumnByFieldName("vpnZlikvid")->SetPropertiesClass("TfwCheckBoxProperties");

    TfwGridView& sheet = *ResultOf(ResultKind::WageSheet).grid->ActiveView();
    sheet.OptionsView.EmptyRows = false;
    sheet.OptionsView.CardWidth = 240;

    ResultOf(ResultKind::RunLog).grid->ActiveView()->Styles.OnGetContentStyle = [this](TfwGridView&, int record,
                                                                                    TfwGridColumn*) -> const TfwStyle* {
        const DataSet& log = ResultOf(ResultKind::RunLog).data->GetDataSet();
        const Field* const flag = log.Active() ? log.FindField("zprPriznak") : nullptr;
        const bool isSet =
            flag && record >= 0 && record < log.RecordCount() && !log.ValueAt(record, flag->Index()).ToText().trimmed().isEmpty();
        return isSet ? &kFaultFound : nullptr;
    };
}

void TfrmUVPDetailBase::PageShown()
{
    if (const std::vector<TfwGrid*> grids = DescendantsOf<TfwGrid>(*pgcUVP_->GetActivePage()); !grids.empty()) ToolBar().SetGrid(grids[0]);
    UpdateToolbar();
}

void TfrmUVPDetailBase::ShowResult(ResultKind kind)
{
    TfwGrid* const grid = ResultOf(kind).grid;
    for (int page = 0; page < pgcUVP_->PageCount(); ++page)
        if (pgcUVP_->GetPage(page)->isAncestorOf(grid)) pgcUVP_->setCurrentIndex(page);
    if (isAncestorOf(window()->focusWidget())) grid->setFocus(); // the user may have gone on
}

bool TfrmUVPDetailBase::IsResultShown() const
{
    return std::ranges::any_of(results_, [this](const Result& result) { return result.grid && result.grid == GetMainGrid(); });
}

bool TfrmUVPDetailBase::CheckPendingChanges(bool) { return PostPending(); }

bool TfrmUVPDetailBase::ApplyCallParams(const TfwParams&, bool)
{
    if (!Container()) return true;
    Container()->Params().AddCallback("fc_AfterMasterSeek", this, &TfrmUVPDetailBase::FollowMasterRecord);
    OpenMesic();
    return true;
}

void TfrmUVPDetailBase::FormClosing()
{
    if (Container()) Container()->Params().RemoveCallback("fc_AfterMasterSeek", this, &TfrmUVPDetailBase::FollowMasterRecord);
    for (Result& result : results_)
        if (result.data) result.data->Close();
}

void TfrmUVPDetailBase::OpenMesic()
{
    const bool isAnother = std::exchange(shown_, GetMonthKeys()) != GetMonthKeys();
    ReadResults();
    if (TfwGridView* const main = isAnother && IsResultShown() ? GetGridView(GetMainGrid()) : nullptr) main->Controller.GoToFirst();
}

void TfrmUVPDetailBase::ReadResults()
{
    for (const Result& result : results_) ReadMonth(result.data->GetDataSet());
}

void TfrmUVPDetailBase::ReadMonth(IfwDEO& rows) const
{
    const MonthKeys keys = GetMonthKeys();
    rows.SetMacro("KDAID", QString::number(keys.employment.ToInt())); // filters look at the columns before anybody is chosen
    rows.SetMacro("OBDOBI", QString::number(keys.period.ToInt()));
    if (!keys.employment.IsNull()) rows.Reopen(true);
}

void TfrmUVPDetailBase::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    if (!IsResultShown()) return;
    for (const char* name : {"actNew", "actSave", "actCancel", "actDelete"}) ToolBar().GetAction(name).SetEnabled(false);
}

void TfrmUVPDetailBase::RefreshForm()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    OpenMesic();
}

void ReloadShownMonths()
{
    if (!GetMainFormIntf()) return;
    for (TfrmUVPDetailBase* month : DescendantsOf<TfrmUVPDetailBase>(GetMainFormIntf()->GetWorkArea()))
        if (month->isVisibleTo(month->window())) month->ReadResults();
    GetApp().NotifyPackages({}, kMonthCalculated); // what they store the screens show
    for (TfwMDIForm* screen : DescendantsOf<TfwMDIForm>(GetMainFormIntf()->GetWorkArea())) screen->ActionNotify(kMonthCalculated, {});
}
