#include "payroll/monthly/pay_items.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "controls/grid.h"
#include "forms/screen_controls.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/select_periods.h"
#include "shell/guard.h"
#include <QLabel>
#include <QVBoxLayout>

namespace {

constexpr char kItemCrowns[] = ",0.##", kItemHours[] = "0.00", kItemCounts[] = "0.0000", kItemRates[] = ",0.####";
constexpr char kItemBox[] = "TfwCheckBoxProperties";
constexpr char kItemTotal[] = "vpaPen";

// What somebody looks for first stands first.
constexpr GridColumn kItemColumns[] = {
    {"kdaCisPrac", "číslo", 50, "Zaměstnanec"},
    {"kdoInternalName", "jméno", 150, "Zaměstnanec"},
    {"CeleKS", "KmStř.", 110, "Zaměstnanec"},
    {"SkupPrac", "zvláštní skupina", 100, "Zaměstnanec"},
    {"vpaOd", "od", 80, "Datum"},
    {"vpaDo", "do", 80, "Datum"},
    {"vpaDnyKd", "KD", 40, "Dny/Hod/Počet/%", kItemCrowns},
    {"vpaDny", "PD", 40, "Dny/Hod/Počet/%", kItemCrowns},
    {"vpaHod", "Hod/%", 60, "Dny/Hod/Počet/%", kItemHours},
    {"vpaPocet", "Počet", 70, "Dny/Hod/Počet/%", kItemCounts},
    {"vpaProcento", "Procento", 65, "Dny/Hod/Počet/%", kItemRates},
    {"vpaSazba", "Sazba", 75, "Dny/Hod/Počet/%", kItemRates},
    {"vpaDluh", "dluh", 95, "Kč", kItemCrowns},
    {kItemTotal, "celkem", 85, "Kč", kItemCrowns},
    {"vpaPenRuc", "z toho ručně", 85, "Kč", kItemCrowns},
    {"DluhPoSr", "dluh po srážce", 95, "Kč", kItemCrowns},
    {"Obdobi", "Období", 60, "Parametry"},
    {"Rok", "Rok", 45, "Parametry"},
    {"Mes", "Měsíc", 50, "Parametry"},
    {"mdkodKod", "Kód MS", 55, "Parametry"},
    {"KodNazev", "Mzdová složka", 170, "Parametry"},
    {"Fond", "Fond", 110, "Parametry"},
    {"vpaSoz", "Soz", 45, "Parametry", nullptr, kItemBox},
    {"vpaAnoSoz", "AnoSoz", 60, "Parametry", nullptr, kItemBox},
    {"vpaVzp", "Vzp", 45, "Parametry", nullptr, kItemBox},
    {"vpaAnoVzp", "AnoVzp", 60, "Parametry", nullptr, kItemBox},
    {"subNazev", "subjekt", 130, "Identifikace"},
    {"ZpOdes", "odeslání", 90, "Identifikace"},
    {"kdsNeodesilat", "Neodesílat", 75, "Identifikace", nullptr, kItemBox},
    {"AdresaUcet", "účet/adresa", 140, "Identifikace"},
    {"vpaEvidCis1", "VS/ev.č.1", 90, "Identifikace"},
    {"vpaEvidCis2", "SS/ev.č.2", 90, "Identifikace"},
    {"Popis", "popis", 100, "Identifikace"},
    {"Doklad", "doklad", 70, "Identifikace"},
    {"pwpCode", "Kód PP", 60, "Pracovní zařazení"},
    {"pwpName", "Název pracovní pozice", 130, "Pracovní zařazení"},
    {"CelaPrPoz", "Pracovní pozice", 130, "Pracovní zařazení"},
    {"hsCislo", "HS", 45, "Pracovní zařazení"},
    {"hsNazev", "Název HS", 110, "Pracovní zařazení"},
    {"CeleHS", "HS", 130, "Pracovní zařazení"},
    {"kdaVS", "VS", 60, "Pracovní zařazení"},
    {"CelaProf", "profese", 130, "Pracovní zařazení"},
    {"DL4Ctr", "DL/IDL", 50, "Pracovní zařazení"},
    {"Kateg", "kategorie", 120, "Pracovní zařazení"},
    {"Category", "Category", 70, "Pracovní zařazení"},
    {"vpaZakazka", "zakázka", 80, "Pracovní zařazení"},
    {"posCode", "Kód", 60, "Pracoviště"},
    {"posName", "Název", 110, "Pracoviště"},
    {"Vedouci", "Vedoucí", 110, "Pracoviště"},
    {"kdaDatVZPV", "Dt.vzniku PPV", 90, "Evidenční údaje"},
    {"kdaDatKonPV", "Dt.ukončení PPV", 100, "Evidenční údaje"},
    {"DuvodRPV", "Důvod RPV", 90, "Evidenční údaje"},
    {"DruhPPV", "Druh PPV", 120, "Evidenční údaje"},
    {"DobaPPV", "Sjednaná doba", 110, "Evidenční údaje"},
};

struct LeastWidth {
    const char* column;
    int width;
};
constexpr LeastWidth kRoomForOthers[] = {
    {"kdoInternalName", 150}, {kItemTotal, 110}, {"KodNazev", 170}}; // lines chosen later may be longer
constexpr const char* kColumnsOfBandsThatCome[] = {"vpaOd", "vpaHod", kItemTotal, "subNazev"}; // and go

}

TfrmVpaVyberBase::~TfrmVpaVyberBase()
{
    source_.SetDataSet(nullptr);
    delete grid_; // its columns read the lines
}

TfwGridView& TfrmVpaVyberBase::View() const { return *grid_->ActiveView(); }

// Making it

bool TfrmVpaVyberBase::InitForm(const TfwParams&)
{
    if (!HasMonths()) {
        FwMessageDlg(QStringLiteral("Nebylo zpracováno žádné období"), DialogType::Error);
        return false;
    }
    items_ = std::make_unique<TfwDataSet>(GetItemsSQL({}), TfwDataSetOptions{.keyField = "vpaId", .editable = false});
    items_->GetDataSet().setObjectName("dstVPA");
    source_.SetDataSet(&items_->GetDataSet());
    grid_ = new TfwGrid(&Client());
    grid_->setObjectName("grdVPA");
    TfwGridView& view = grid_->AddView("TfwGridDBBandedTableView", "grdVPAView");
    AddGridColumns(view, GetColumns());
    view.GetColumnByFieldName("mdkodKod")->SetVisible(false); // its name says it, too
    view.Bands.Items(0).FixedKind = FixedKind::Left;
    view.DataController.SetDataSource(&source_);
    LeaveZerosBlank(view);
    LayOut();
    RegisterGrids({grid_});
    view.OptionsData.Editing = false;
    view.OptionsView.Footer = true;
    view.OptionsView.GroupFooters = GroupFooters::VisibleWhenExpanded;
    for (const char* const column : GetSummedColumns())
        for (const bool ofGroups : {false, true}) {
            GridDataColumn& total = view.GetColumnByFieldName(column)->Data();
            view.DataController.SetSummary(total, SummaryKind::Sum, ofGroups);
            view.DataController.FindSummary(total, ofGroups)->Format = kItemCrowns;
        }
    view.MissingChoice = QStringLiteral("Vyberte parametry.");
    items_->Refresh();
    return true;
}

void TfrmVpaVyberBase::LayOut()
{
    auto* const bar = new QHBoxLayout;
    bar->setContentsMargins(6, 6, 6, 6);
    btnVyberPar_ = new TfwButton("&Výběr parametrů ...", &Client());
    btnVyberPar_->setObjectName("btnVyberPar");
    btnVyberPar_->setAutoDefault(true); // Enter presses it
    connect(btnVyberPar_, &QPushButton::clicked, this, [this] { Guarded([this] { ChooseParameters(); }); });
    bar->addWidget(btnVyberPar_);
    FormBuilder builder([](const QString&) { return nullptr; });
    const auto addText = [&](const char* name, const char* caption, int share) {
        auto* const text = dynamic_cast<CustomEdit*>(builder.Build(Text(name, {}).Free().ReadOnly(), &Client()));
        text->Input()->setFocusPolicy(Qt::NoFocus);
        bar->addWidget(new QLabel(QString::fromUtf8(caption), &Client()));
        bar->addWidget(text, share);
        return text;
    };
    memObd_ = addText("memObd", "Obdobi", 2);
    memKod_ = addText("memKod", "Kódy", 3);
    auto* const rows = new QVBoxLayout(&Client());
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addLayout(bar);
    rows->addWidget(grid_, 1);
}

void TfrmVpaVyberBase::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    if (choice_.codes.isEmpty()) btnVyberPar_->setFocus();
}

void TfrmVpaVyberBase::FormClosing() { items_->Close(); }

void TfrmVpaVyberBase::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    for (const char* name : {"actNew", "actSave", "actCancel", "actDelete"}) {
        ToolBar().GetAction(name).SetVisible(false);
        ToolBar().GetAction(name).SetEnabled(false);
    }
}

// Choosing

void TfrmVpaVyberBase::ChooseParameters()
{
    TfrmVpaVyberPar dialog;
    dialog.SettingsKey = GetFormName();
    OfferMonthsAndCodes(dialog);
    dialog.SetCheckedFromList(CheckedKind::Periods, choice_.periods);
    dialog.SetCheckedFromList(CheckedKind::Codes, choice_.codes);
    dialog.OfferChosenPersons(!choice_.employments.isEmpty() && choice_.employments != "0");
    if (!dialog.Execute()) return;
    const auto periods = dialog.GetCheckedLists(CheckedKind::Periods), codes = dialog.GetCheckedLists(CheckedKind::Codes);
    PayItemChoice choice{periods.ids, codes.ids, choice_.employments};
    choice.employments = TakeChosenPersons(dialog, GetEmploymentsSQL(choice), choice_.employments);
    if (choice == choice_) return;
    choice_ = choice;
    for (const auto& [editor, text] : {std::pair(memObd_, periods.texts), {memKod_, codes.texts}}) {
        editor->SetEditValue(text);
        editor->setToolTip(text); // may be longer than the line
    }
    Requery();
    grid_->setFocus();
}

void TfrmVpaVyberBase::Requery()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    items_->Close();
    items_->SetSQL(GetItemsSQL(choice_));
    items_->Refresh(false);
    View().MissingChoice.clear();
    if (!items_->IsEmpty()) FitColumns(choice_.codes);
    View().Controller.GoToFirst();
}

// Of this company

bool TfrmVpaVyber::HasMonths() const
{
    ShdGlob().Lists().Refresh("usedPeriods");
    return !ShdGlob().Lists().Get("usedPeriods").IsEmpty();
}

std::span<const GridColumn> TfrmVpaVyber::GetColumns() const { return kItemColumns; }

std::vector<const char*> TfrmVpaVyber::GetSummedColumns() const { return {kItemTotal}; }

void TfrmVpaVyber::OfferMonthsAndCodes(TfrmVpaVyberPar& dialog) const { dialog.AddPaid(PayItemCodesSQL()); }

// The user's own arrangement stays as long as the lines say the same.
void TfrmVpaVyber::FitColumns(const QString& codes)
{
    const PayItemValues values = ValuesOfCodes(codes);
    const bool isFirst = !fitted_;
    if (fitted_ == values) return;
    fitted_ = values;
    TfwGridView& view = View();
    const auto show = [&](bool visible, std::initializer_list<const char*> columns) {
        for (const char* column : columns) view.GetColumnByFieldName(column)->SetVisible(visible);
    };
    show(values.profession, {"CelaProf"});
    show(values.order, {"vpaZakazka"});
    show(values.dates, {"vpaOd", "vpaDo"});
    show(values.days, {"vpaDnyKd", "vpaDny"});
    show(values.hours, {"vpaHod"});
    show(values.counts, {"vpaPocet"});
    show(values.money, {kItemTotal, "vpaPenRuc"});
    show(values.deductions, {"subNazev"});
    show(values.payee, {"ZpOdes", "kdsNeodesilat", "AdresaUcet", "vpaEvidCis1", "vpaEvidCis2", "Popis", "Doklad"});
    for (const char* column : kColumnsOfBandsThatCome) {
        TfwGridBand* const band = view.GetColumnByFieldName(column)->Band();
        if (band) band->Visible = std::ranges::any_of(band->Columns(), [](const TfwGridColumn* one) { return one->Visible(); });
    }
    if (!isFirst) return;
    view.ApplyBestFit();
    for (const auto& [column, width] : kRoomForOthers) {
        TfwGridColumn& item = *view.GetColumnByFieldName(column);
        item.Width = std::max(item.Width(), width);
    }
}
