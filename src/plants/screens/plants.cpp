/*
 * Runs a window of three pages: the register of plants, the import from their databases and the
 * import from files. InitForm builds the pages, ApplyCallParams loads the data and picks the page
 * to start with, and later a page change or a refresh reads only the page in front. The month
 * chosen in the combo is copied to databases_, whose SQL, row colours and import test all use it.
 * After an import, other open windows that show the transferred data are refreshed too.
 */
#include "plants/screens/plants.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "exports/screens/parts.h"
#include "forms/modal_form.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/shared_data.h"
#include "plants/plant_transfers.h"
#include "plants/screens/plant_views.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include "surveys/screens/earnings_survey.h"
#include <QMdiArea>

namespace {

// In other windows, but for those where somebody is typing.
void ShowTakenOver()
{
    for (TfwMDIForm* const screen : DescendantsOf<TfwMDIForm>(GetMainFormIntf()->GetWorkArea()))
        if ((dynamic_cast<TfrmPrikazyPZ*>(screen) || dynamic_cast<TfrmExportISPVPZ*>(screen)) && !screen->HasUnsavedInput())
            screen->RefreshForm();
}

}

TfrmPZSeznamZZ::~TfrmPZSeznamZZ()
{
    for (EditedGrid* const list : Lists()) delete list->GetGrid().data(); // they tell the screen, which is gone
    // Deleted while the members that its change handler uses still exist.
    delete cboObdobi_;
}

// Making it

bool TfrmPZSeznamZZ::InitForm(const TfwParams&)
{
    databases_.period = ShdGlob().CurrentPeriod().obdId;
    // The callbacks have to be set before any rows are read: the lists call them without a test,
    // and an empty std::function would throw.
    databases_.chosen = [this] { UpdateToolbar(); };
    plants_.saved = [this] { UpdateToolbar(); };
    pages_ = new TfwPageControl(&Client());
    pages_->setObjectName("pgcMain");
    Filled(Client()).addWidget(pages_);
    AddPage("tabZavody", "Seznam závodů", plants_);
    MakeDatabaseBar(AddPage("tabImportDB", "Import DB", databases_));
    MakeFileBar(AddPage("tabImportTX", "Import TXT", files_));
    for (EditedGrid* const list : {static_cast<EditedGrid*>(&databases_), static_cast<EditedGrid*>(&files_)})
        list->FindItem("eipDatExp")->GetProperties().Find("ShowTime")->Set(true);
    // Asked before the page changes, so that an unfinished edit is dealt with while its own page
    // is still in front.
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return CheckPendingChanges(true); };
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { PageChanged(); }); };
    return true;
}

TfwTabSheet& TfrmPZSeznamZZ::AddPage(const char* name, const char* caption, EditedGrid& list)
{
    TfwTabSheet* const page = AddSheet(*pages_, name, caption);
    list.MakeGrid(*page);
    Filled(*page).addWidget(list.GetGrid());
    RegisterGrids({list.GetGrid()});
    return *page;
}

void TfrmPZSeznamZZ::MakeDatabaseBar(TfwTabSheet& page)
{
    ChoiceBar bar(page, [](const QString& list) { return ShdGlob().Lists().Source(list); });
    cboObdobi_ = bar.Add("Import dat ze závodů za období", Lookup("cboObdobi", {}, "periods", "obdId", "Obdobi"), 90);
    cboObdobi_->SetEditValue(databases_.period);
    // Attached only after the first value is set. ChoosePeriod writes to the three check boxes,
    // which don't exist yet at this point.
    cboObdobi_->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ChoosePeriod(); }); };
    const auto box = [&](const char* before, const char* name, const char* caption) {
        constexpr int kRoomForBox = 36;
        const QString text = QString::fromUtf8(caption);
        // The width follows the font of the window: a caption 50 pixels wide gets a field of 86.
        CustomEdit* const made = bar.Add(before, Check(name, text), fontMetrics().horizontalAdvance(text) + kRoomForBox);
        made->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { UpdateToolbar(); };
        return made;
    };
    ckbMzdy_ = box("Přenášené tabulky", "ckbMzdy", "Mzdy");
    ckbHPU_ = box("", "ckbHPU", "Platební příkazy");
    ckbISPV_ = box("", "ckbISPV", "ISPV");
    QBoxLayout& line = bar.AddButtons();
    btnImport_ = AddButton(line, *this, "btnImport", "&Import", [this] { ImportDatabase(); });
    btnImport_->setAutoDefault(true); // Enter presses it
    bar.Finish();
}

void TfrmPZSeznamZZ::MakeFileBar(TfwTabSheet& page)
{
    auto* const line = new QHBoxLayout;
    line->setContentsMargins(6, 6, 6, 6);
    btnNacist_ = AddButton(*line, *this, "btnNacist", QStringLiteral("&Načíst data ze závodů"), [this] { ImportFiles(); });
    btnNacist_->setAutoDefault(true);
    line->addStretch(1);
    static_cast<QBoxLayout*>(page.layout())->insertLayout(0, line);
}

bool TfrmPZSeznamZZ::ApplyCallParams(const TfwParams&, bool repeated)
{
    // A repeated call leaves the window with the month and page that the user has chosen.
    if (repeated) return true;
    plants_.Read();
    // Must precede ChoosePeriod, which reads the rows and so needs the answers of the plants.
    databases_.AskPlants();
    ChoosePeriod();
    // Without any plant there is nothing to import, so the window starts on the register, where
    // the first one can be entered.
    pages_->setCurrentIndex(plants_.Rows().IsEmpty() ? kPlants : kDatabases);
    PageChanged();
    return true;
}

void TfrmPZSeznamZZ::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    GetMainGrid()->setFocus();
}

void TfrmPZSeznamZZ::FormClosing()
{
    for (EditedGrid* const list : Lists()) list->Rows().Close();
}

// What it shows

void TfrmPZSeznamZZ::ChoosePeriod()
{
    const int chosen = int(cboObdobi_->EditValue().ToInt());
    // An emptied combo gives 0; the previous month then stays in force and nothing is read.
    if (chosen == 0) return;
    databases_.period = chosen;
    // Each choice of a month puts the boxes back to their usual state, also those that the user
    // has changed: wages and payment orders ticked, ISPV only if HandsOverSurvey says so for that
    // month.
    for (const auto& [box, isUsual] : {std::pair(ckbMzdy_, true), {ckbHPU_, true}, {ckbISPV_, HandsOverSurvey(chosen)}})
        box->SetEditValue(isUsual);
    databases_.Read();
    UpdateToolbar();
}

void TfrmPZSeznamZZ::PageChanged()
{
    ToolBar().SetGrid(Lists()[size_t(pages_->currentIndex())]->GetGrid());
    ReadPage();
}

void TfrmPZSeznamZZ::ReadPage()
{
    switch (pages_->currentIndex()) {
    case kPlants: plants_.Read(); break;
    case kDatabases:
        databases_.AskPlants(); // others may have closed a month
        databases_.Read();
        break;
    default: files_.Read();
    }
    UpdateToolbar();
}

void TfrmPZSeznamZZ::RefreshForm()
{
    // Reading replaces the rows on the page, so it waits until CheckPendingChanges agrees.
    if (CheckPendingChanges(true)) ReadPage();
}

void TfrmPZSeznamZZ::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    // Comes after the call of the base, so that these four actions end up disabled on the import
    // pages whatever the base has decided.
    if (pages_->currentIndex() != kPlants)
        for (const char* const action : {"actNew", "actSave", "actCancel", "actDelete"}) ToolBar().GetAction(action).SetEnabled(false);
    btnImport_->setEnabled(MayImport());
    btnNacist_->setEnabled(IsEditable());
}

// Steps

QStringList TfrmPZSeznamZZ::ChosenTables() const
{
    QStringList tables;
    // One box stands for three tables. With wages and ISPV ticked, the result is vkd, vpa, vpn,
    // ispv; with no box ticked it is empty and MayImport refuses.
    if (ckbMzdy_->EditValue().ToBool())
        tables << "vkd"
               << "vpa"
               << "vpn";
    if (ckbHPU_->EditValue().ToBool()) tables << "vhp";
    if (ckbISPV_->EditValue().ToBool()) tables << "ispv";
    return tables;
}

bool TfrmPZSeznamZZ::MayImport() const
{
    const bool hasPlant = databases_.Rows().Active() && !databases_.Rows().IsEmpty();
    // The plant must have closed the chosen month or a later one: a last closed period of 8 allows
    // 7 and 8, but not 9. An unreadable database counts as 0 and is refused. The test for rows
    // stands first, because there has to be a current record to ask about.
    return IsEditable() && hasPlant && databases_.LastClosed(databases_.CurrentRecord()) >= databases_.period && !ChosenTables().isEmpty();
}

void TfrmPZSeznamZZ::ImportDatabase()
{
    // Tested here as well as for the button, so the import doesn't depend on the button's state
    // being up to date.
    if (!MayImport()) return;
    const int plant = int(databases_.Rows().Value("gzzId").ToInt()), period = databases_.period;
    const QString head = FillText("Závod '%s', Období '%d'\r\r", {databases_.Rows().Value("gzzCislo").ToText(), period});
    // Up to two questions come before the transfer. The first is asked when the plant has closed a
    // later month than the chosen one, say 9 against 8; the second when an import of the same
    // plant and month is on record. A refusal of either ends here with nothing transferred.
    if (databases_.LastClosed(databases_.CurrentRecord()) > period && !Asks(head + "Přenos za minulé období?")) return;
    const bool isKnown = GetDB().Exists("eiParams WHERE eip_eifId=@format AND eipFkId=@plant AND eipObdobi=@period AND eipHodnS1='I'",
        {{"format", GetTransferFormat()}, {"plant", plant}, {"period", period}});
    if (isKnown && !ConfirmRisk(head + "Údaje už byly přeneseny ! Přenést znovu ?")) return;
    if (ImportFromPlantDatabase(plant, period, ChosenTables())) {
        // Only the headquarters' own records have changed, so the rows are read again for the
        // import mark and date without asking the plants anew.
        databases_.Rows().Reopen(true);
        ShowTakenOver();
    }
    UpdateToolbar();
}

void TfrmPZSeznamZZ::ImportFiles()
{
    // No result is taken from the import, so the list and the other windows are refreshed whatever
    // came of it.
    ImportTransferFiles();
    files_.Read();
    ShowTakenOver();
    UpdateToolbar();
}
