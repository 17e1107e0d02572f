/*
 * Runs the screen of electronic sick notes: a tab with the notes, one with the delivered items and
 * one with the log of runs. Each download or file read becomes a run in sszDPNLog, and its number
 * is what Import works with and what ties notes to their origin. Download and ReadFile create
 * runs, while FinishImports takes up those that stopped halfway. All three settle pending edits
 * first and, once they have worked on runs, read all three lists again. What can be done with a
 * note is decided by FindSickNoteAction, which feeds the caption, the colour, the hint and the
 * click alike.
 */
#include "efiling/screens/sick_notes.h"
#include "base/system.h"
#include "base/temp_folder.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "controls/label_edit.h"
#include "controls/mask_edit.h"
#include "core/key_lists.h"
#include "core/progress.h"
#include "efiling/screens/sick_note_question.h"
#include "exports/screens/parts.h"
#include "forms/input_dialogs.h"
#include "forms/open_file.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "shell/guard.h"
#include <QFileInfo>
#include <QMenu>

namespace {

constexpr char kNoteAction[] = "Akce", kEmployee[] = "ZamestnanecLook", kNumber[] = "CisloPPVLook", kActivityKind[] = "DruhVCLook";
const TfwStyle kNotImported{.Color = QColor(255, 215, 215), .TextColor = QColor(128, 0, 0), .Bold = {}};

// The number and the activity kind are two views of one field, dpn_kdaId, so picking in either
// column changes both. The action column has no counterpart in the table; AddFields supplies it.
constexpr EditColumn kNoteColumns[] = {EditColumn{kEmployee, "Zaměstnanec", 160}.Picks("dpn_kdoId", "persons", "kdoInternalName"),
    EditColumn{kNumber, "Číslo PPV", 70}.Picks("dpn_kdaId", "noteEmployments", "kdaCisPrac"),
    EditColumn{kActivityKind, "Druh VČ", 130}.Picks("dpn_kdaId", "noteEmployments", "DruhVC"), {kNoteAction, "Akce", 80},
    {"TypText", "Typ notifikace", 105}, {"dpnZamJmeno", "Jméno", 80}, {"dpnZamPrijmeni", "Příjmení", 100}, {"dpnZamRC", "Rodné číslo", 85},
    {"dpnZamNarozeni", "Dt.narození", 80}, {"dpnDruhCinn", "DruhČinn", 65}, {"dpnNeschopenOd", "Neschopnost od", 115},
    {"dpnNeschopenDo", "Neschopnost do", 115}, {"dpnVystaveno", "Vystaveno ke dni", 120}, {"Poznamka", "Profese", 80},
    {"dpnPracUraz", "Prac.úraz", 65}, {"dpnPracUrazOsobou", "Cizí zavinění", 85}, {"dpnDrogy", "Alkohol, OL", 80},
    {"dpnCisloRozhodnuti", "Číslo rozhodnutí", 110}, {"CisDokl", "Interní doklad", 90}, {"vpnZlikvid", "Zlikvidováno", 85},
    {"dpnZmena", "Typ změny", 100}, {"dpnPoznamka", "Poznámka", 160}, {"dpnIdNotifikace", "Id notifikace", 100},
    {"dpnIdPripadu", "Id případu", 90}, {"dpnDatumVznikuNotifikace", "Dt.vzniku notifikace", 120}, {"dpnZamAdresa", "Adresa pobytu", 150},
    {"dpnVychazky", "Vycházky", 100}, {"dpnLekarNazev", "Lékařské zařízení", 130}, {"dpnLekarAdresa", "Adresa LZ", 150},
    {"dpnLekarJmeno", "Jméno lékaře", 110}, {"dpnLog_dpnId", "LogID", 60}};

constexpr EditColumn kNoteItemColumns[] = {{"polo_dpnLogId", "Stažení (LogID)", 110}, {"dpnTyp", "Typ", 40},
    {"dpnIdNotifikace", "Id notifikace", 100}, {"dpnCisloRozhodnuti", "Číslo rozhodnutí", 110},
    {"dpnDatumVznikuNotifikace", "Dt. vzniku notifikace", 120}, {"dpnIdPripadu", "Id případu", 90},
    {"dpnVystaveno", "Vystaveno ke dni", 120}, {"dpnNeschopenOd", "Neschopnost od", 115}, {"dpnNeschopenDo", "Neschopnost do", 115},
    {"dpnZamJmeno", "Jméno", 80}, {"dpnZamPrijmeni", "Příjmení", 100}, {"dpnZamNarozeni", "Dt. narození", 80},
    {"dpnZamRC", "Rodné číslo", 85}, {"dpnDruhCinn", "Druh činnosti", 85}, {"dpnPracUraz", "Prac. úraz", 70},
    {"dpnPracUrazOsobou", "Cizí zavinění", 85}, {"dpnDrogy", "Alkohol, OL", 80}, {"dpnLekarNazev", "Zdrav. zařízení", 130},
    {"dpnLekarJmeno", "Lékař", 110}, {"dpnLekarAdresa", "Adresa lékaře", 150}, {"dpnZamAdresa", "Adresa pobytu", 150},
    {"dpnVychazky", "Vycházky", 100}, {"dpnPoznamka", "Poznámka", 160}, {"dpnZmena", "Typ změny", 100},
    {"poloNaimportovano", "Naimportováno", 95}, {"poloChybaPopis", "Chyba", 250}, {"poloDatumImport", "Datum importu", 130}};

// These names are also columns of sszDPNLog: ButtonPressed puts the pressed one into its SELECT,
// so they have to match the table.
constexpr char kRunQuestion[] = "dnpPozXML0", kRunMessage[] = "dpnOdpXML0", kRunAnswer[] = "dpnOdpXML1"; // buttons that open them
constexpr EditColumn kRunColumns[] = {EditColumn{"dpnId", "LogID", 60}.Format("0"), {"dpnDatum", "Datum", 130}, {"dpnWho", "Kdo", 80},
    {"dpnPozDatumOd", "Datum od", 80}, {"dpnPozDatumDo", "Datum do", 80}, {"dpnVS", "Variabilní symbol", 110},
    {"dpnVrepId", "Identifikátor podání / soubor", 180}, {"dpnStav", "Stav", 45}, {"dpnDatHotovo", "Hotovo", 130},
    {"dpnJeChyba", "Chyba", 50}, {"dpnChybaPopis", "Popis chyby", 300}, ButtonColumn(kRunQuestion, "dotaz"),
    ButtonColumn(kRunMessage, "zpráva"), ButtonColumn(kRunAnswer, "odpověď"), {"dpnCert2", "Podpisový certifikát", 130},
    {"dpnCert1", "Certifikát úřadu", 130}, {"dpnCert3", "Šifrovací certifikát", 130}};

const TfwStyle kPossible{.Color = {}, .TextColor = QColor(0, 70, 160), .Bold = true},
    kImpossible{.Color = {}, .TextColor = QColor(Qt::gray), .Bold = {}};

}

// Further lists

EditedGrid::Setup TfrmCSSZDZDPN::ItemList::GetSetup() const { return {"Polozky", "sszDPNPolozka", "poloId", kNoteItemColumns}; }

QString TfrmCSSZDZDPN::ItemList::GetSQL() const
{
    // The 1=1 gives the appended condition something to follow. Only items of employments the user
    // may see are listed.
    return "SELECT * FROM sszDPNPolozka WHERE 1=1" + OfVisibleEmployments("dpn_kdaId") + " ORDER BY poloId DESC";
}

const TfwStyle* TfrmCSSZDZDPN::ItemList::StyleOf(int record, const TfwGridColumn&) const
{
    // nullptr leaves the usual look, so just the items that weren't imported stand out in red.
    return ValueAt(record, "poloNaimportovano").ToBool() ? nullptr : &kNotImported;
}

EditedGrid::Setup TfrmCSSZDZDPN::RunList::GetSetup() const { return {"Protokol", "sszDPNLog", "dpnId", kRunColumns}; }

QString TfrmCSSZDZDPN::RunList::GetSQL() const
{
    // The XML texts behind the three buttons aren't read with the list; ButtonPressed fetches one
    // text of one run when it is wanted.
    return QStringLiteral(
        "SELECT dpnId, dpnDatum, dpnWho, dpnPozDatumOd, dpnPozDatumDo, dpnVS, dpnVrepId, dpnStav, dpnDatHotovo, dpnJeChyba, dpnChybaPopis, "
        "dpnCert1, dpnCert2, dpnCert3 FROM sszDPNLog ORDER BY dpnId DESC");
}

// An empty text means that nothing stands in the way. The log isn't narrowed to visible
// employments, so its XML is open only to users who see everybody.
QString TfrmCSSZDZDPN::RunList::WhyKept() const { return ShdGlob().SeesEverybody() ? QString() : QString::fromUtf8(kNeedsEverybody); }

void TfrmCSSZDZDPN::RunList::ButtonPressed(const QString& column)
{
    if (Rows().IsEmpty()) return;
    if (const QString why = WhyKept(); !why.isEmpty()) {
        FwMessageDlg(why, DialogType::Information);
        return;
    }
    // A column name can't be a query parameter, so it is joined into the text, while the run
    // number is bound. The name has to be one of the button columns.
    const QString text = GetDB().Value("SELECT " + column + " FROM sszDPNLog WHERE dpnId=@run", {{"run", Rows().Value("dpnId")}}).ToText();
    // A run without this text, such as one still waiting for its answer, opens nothing.
    if (text.isEmpty()) return;
    // The answer of run 57 is named "dpnOdpXML1 57.xml". arg() gets all three values in one call,
    // so a percent sign in the folder's name isn't taken for a placeholder.
    const QString file = QStringLiteral("%1%2 %3.xml").arg(MakeHandoverFolder(), column, Rows().Value("dpnId").ToText());
    WriteFile(file, text.toUtf8());
    OpenFileOutside(file, QString::fromUtf8(FindColumn(column)->caption));
}

// The notes

TfrmCSSZDZDPN::Setup TfrmCSSZDZDPN::GetSetup() const { return {"DZDPN", "sszDZDPN", "dpnId", kNoteColumns}; }

QString TfrmCSSZDZDPN::GetSQL() const { return SickNotesSQL(shown_); }

void TfrmCSSZDZDPN::MakeLists()
{
    // Holds the employments of all visible people; GetLookupFilter narrows them to the person of
    // the current note. The LEFT JOIN keeps employments that have no activity kind.
    AddList("noteEmployments",
        "SELECT kdaId, kda_kdoId, kdaCisPrac, LTRIM(cisKod)+' - '+cisPopis AS DruhVC FROM kdaPracPom LEFT JOIN cisCisel ON "
        "cisId=kdaDruhCinSoz_cisId "
        "WHERE 1=1"
            + VisibleEmploymentsCondition() + " ORDER BY kdaCisPrac",
        "kdaId");
}

void TfrmCSSZDZDPN::AddFields(TfwDataSet& rows)
{
    constexpr int kLongest = 20;
    // A calculated field of at most 20 characters, so captions from FindSickNoteAction have to
    // fit.
    rows.AddField(FieldType::String, kNoteAction, kLongest);
    // The caption is worked out from the row's own values by the function that ActionOf uses too,
    // so what the cell says and what a click does agree.
    Rows().OnCalcFields = [](DataSet& row) {
        row.SetValue(kNoteAction, FindSickNoteAction([&](const char* column) { return row.Value(column); }).caption);
    };
}

std::optional<QString> TfrmCSSZDZDPN::GetLookupFilter(const QString& column) const
{
    // The employment columns offer only employments of the person now set in the row; the employee
    // column keeps the filter of the base class.
    return column == kEmployee ? TfrmEditList::GetLookupFilter(column) : "kda_kdoId=" + KeyText(Rows().Value("dpn_kdoId"));
}

FieldUse TfrmCSSZDZDPN::UseOf(const QString& field, int) const
{
    // The action counts as edited so that its button can be reached, though InitForm makes its
    // text read-only. Person and employment are the only data that can be corrected by hand.
    return field == "dpn_kdoId" || field == "dpn_kdaId" || field == kNoteAction ? FieldUse::Edited : FieldUse::Shown;
}

void TfrmCSSZDZDPN::FieldChanged(Field& field)
{
    if (field.Name() == "dpn_kdoId") Rows().SetValue("dpn_kdaId", {}); // another person's
}

const TfwStyle* TfrmCSSZDZDPN::StyleOf(int record, const TfwGridColumn& column) const
{
    if (column.FieldName() != kNoteAction) return nullptr;
    return ActionOf(record).isPossible ? &kPossible : &kImpossible;
}

QString TfrmCSSZDZDPN::WhyKept() const { return QStringLiteral("Neschopenky se ruší v protokolu, se stažením, které je přineslo."); }

SickNoteAction TfrmCSSZDZDPN::ActionOf(int record) const
{
    return FindSickNoteAction([&](const char* column) { return ValueAt(record, column); });
}

void TfrmCSSZDZDPN::ApplyRowRules()
{
    // status_ is null until MakeBar has run, which is after the base class has set up its part of
    // the form. With no rows the hint is emptied, so that none stays from an earlier note.
    if (status_) status_->SetEditValue(Rows().IsEmpty() ? QString() : ActionOf(CurrentRecord()).hint);
}

void TfrmCSSZDZDPN::ButtonPressed(const QString& column)
{
    // CheckPendingChanges stands last because it can act, not just test. It has to come before the
    // transfer, which gets only the key of the note and not the values being edited in the row.
    if (column != kNoteAction || Rows().IsEmpty() || !IsEditable() || !CheckPendingChanges(true)) return;
    const SickNoteAction action = ActionOf(CurrentRecord());
    if (!action.isPossible) {
        FwMessageDlg(action.hint, DialogType::Information);
        return;
    }
    // The illness code is preselected; 0 stands for a cancelled choice.
    const auto askCode = [] {
        Variant code = payroll::codes::kIllness;
        const bool isChosen = InputSelectDlg(
            QStringLiteral("Výběr typu dokladu ND"), QStringLiteral("Druh dávky"), SicknessKindsOfNotesSQL(), "mdkodId", "KodNazev", code);
        return isChosen ? int(code.ToInt()) : 0;
    };
    if (TransferSickNote(int(Rows().Value("dpnId").ToInt()), askCode)) Rows().Reopen(true); // other notes of the same sickness, too
}

// Making it

bool TfrmCSSZDZDPN::InitForm(const TfwParams& params)
{
    // The base class goes first: the action column and the widget that MakePages moves into a tab
    // come from it.
    if (!TfrmEditList::InitForm(params)) return false;
    TfwGridColumn& action = *FindItem(kNoteAction);
    action.Options.ShowEditButtons = ShowEditButtons::Always;
    action.SetPropertiesClass("TfwButtonEditProperties");
    action.GetProperties().ReadOnly = true; // nothing is typed there
    // The button in the cell and a click anywhere in it lead to the same method. The click handler
    // returns true for the action column alone.
    action.GetProperties().OnButtonClick = [this](CustomEdit&, int) { Guarded([this] { ButtonPressed(kNoteAction); }); };
    View().OnCellClick = [this](TfwGridView&, const GridCell& cell) {
        const bool isAction = cell.item && cell.item->FieldName() == kNoteAction;
        if (isAction) Guarded([this] { ButtonPressed(kNoteAction); });
        return isAction;
    };
    MakePages();
    return true;
}

void TfrmCSSZDZDPN::MakePages()
{
    // What the base class put into the form becomes the content of the first tab; adding it to the
    // tab's layout takes it out of the form's own.
    auto* const inner = Client().layout()->itemAt(0)->widget();
    outer_ = new TfwPageControl(&Client());
    Client().layout()->addWidget(outer_);
    TfwTabSheet& notes = *AddSheet(*outer_, "tabDPN", "E-Neschopenky");
    Filled(notes).addWidget(inner);
    MakeBar(notes);
    // The order of the tabs matters: OnChange goes by index, and DeleteRecord and
    // UpdateActionStates take the last tab for the log. A tab added behind the log would break
    // both.
    for (const auto& [list, name, caption] : {std::tuple<EditedGrid*, const char*, const char*>(&items_, "tabPolozky", "Polozky"),
             {&runs_, "tabProtokol", "Protokol o provedených transakcích"}}) {
        TfwTabSheet& page = *AddSheet(*outer_, name, caption);
        // The grid exists only from here on, so laying it out, registering it and reading its rows
        // have to follow.
        list->MakeGrid(page);
        Filled(page).addWidget(list->GetGrid());
        RegisterGrids({list->GetGrid()});
        list->Read();
    }
    // These columns hold moments, not mere days, so the time is shown as well.
    for (const auto& [list, moment] :
        {std::tuple<EditedGrid*, const char*>(&items_, "poloDatumImport"), {&runs_, "dpnDatum"}, {&runs_, "dpnDatHotovo"}})
        list->FindItem(moment)->GetProperties().Find("ShowTime")->Set(true);
    // Edits are settled before another tab opens, so the other tabs can reread the lists without
    // asking again.
    outer_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return CheckPendingChanges(true); };
    outer_->OnChange = [this](TfwPageControl&) {
        const int page = outer_->currentIndex();
        // The toolbar serves one grid at a time and has to be pointed at the one now visible, or
        // its actions would go to a hidden list.
        ToolBar().SetGrid(page == 0 ? GetGrid() : page == 1 ? items_.GetGrid() : runs_.GetGrid());
        UpdateToolbar();
    };
}

void TfrmCSSZDZDPN::MakeBar(QWidget& page)
{
    ChoiceBar bar(page, {});
    const Node shown = Edit("TfwImageComboBoxProperties", "cboZobrazit", {}).With([](QWidget& control) {
        // The item values are the numbers of SickNotesShown, which the handler below casts back;
        // items and enumeration have to stay in step.
        dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties().Items =
            std::vector<ImageComboItem>{{int(SickNotesShown::Active), QStringLiteral("Aktivní")},
                {int(SickNotesShown::Settled), QStringLiteral("Zlikvidované")}, {int(SickNotesShown::All), QStringLiteral("Vše")}};
    });
    cboZobrazit_ = bar.Add("Zobrazit", shown, 110);
    // Set before the handler is attached, so the initial value doesn't start a refresh while the
    // bar is still being built.
    cboZobrazit_->SetEditValue(int(shown_));
    cboZobrazit_->OwnProperties().OnEditValueChanged = [this](CustomEdit& edit) {
        Guarded([&] {
            shown_ = SickNotesShown(edit.EditValue().ToInt());
            RefreshFromMaster();
        });
    };
    QBoxLayout& line = bar.AddButtons();
    // The click itself does nothing; the menu attached below offers the two sources, the office
    // and a file.
    TfwButton* const load = AddButton(line, *this, "btnNacist", "&Načíst neschopenky", [] {});
    auto* const menu = new QMenu(load);
    menu->addAction(QStringLiteral("ČSSZ"), this, [this] { Guarded([this] { Download(); }); });
    menu->addAction("XML", this, [this] { Guarded([this] { ReadFile(); }); });
    load->setMenu(menu);
    AddButton(line, *this, "btnDoimportovat", "&Doimportovat", [this] {
        Guarded([this] { FinishImports(); });
    })->setToolTip(QStringLiteral("Zpracuje stažená data neschopenek, u kterých import nedoběhl úspěšně."));
    auto* const status = new TfwLabel(&page);
    status->setObjectName("pnlStav");
    status_ = status;
    bar.Add(*status);
    bar.Finish();
}

void TfrmCSSZDZDPN::FormClosing()
{
    TfrmEditList::FormClosing();
    // InitForm can return before MakePages, and then these lists have no grid and nothing to
    // close.
    for (EditedGrid* const list : std::initializer_list<EditedGrid*>{&items_, &runs_})
        if (list->GetGrid()) list->FwRows().Close();
}

void TfrmCSSZDZDPN::UpdateActionStates()
{
    TfrmEditList::UpdateActionStates();
    // outer_ is null until MakePages has run, and the states can be asked for before that.
    if (!outer_) return;
    const bool isLog = outer_->currentIndex() == outer_->count() - 1;
    // Notes and items can't be deleted on their own, so the action remains available just on the
    // log. This has to follow the base class, which sets the state first.
    if (!isLog) ToolBar().GetAction("actDelete").SetEnabled(false);
    for (const char* button : {"btnNacist", "btnDoimportovat"}) RequireControl(*this, button).setEnabled(IsEditable());
}

void TfrmCSSZDZDPN::ReadAgain()
{
    // Rereads without asking about pending edits. The callers settle them beforehand; for
    // DeleteRecord the change to the log tab has done so.
    Rows().Reopen(true);
    items_.Read();
    runs_.Read();
    UpdateToolbar();
}

void TfrmCSSZDZDPN::RefreshForm()
{
    if (CheckPendingChanges(true)) ReadAgain();
}

void TfrmCSSZDZDPN::DeleteRecord()
{
    if (outer_->currentIndex() != outer_->count() - 1) return; // only what the log shows can go
    const Variant run = runs_.Rows().IsEmpty() ? Variant() : runs_.Rows().Value("dpnId");
    // Only a run that brought notes takes the special way below, and only for a user who sees
    // everybody. The other cases go to the base class.
    const bool hasNotes = ShdGlob().SeesEverybody() && !run.IsNull() && GetDB().Exists("sszDZDPN WHERE dpnLog_dpnId=@run", {{"run", run}});
    if (!hasNotes) return TfrmEditList::DeleteRecord();
    if (!ConfirmRisk(FillText("Zrušit dávku č. %d?", {int(run.ToInt())}))) return;
    // The notes go before the run they refer to, and both in one transaction, so a failure can't
    // leave a run stripped of its notes.
    GetDB().RunInTransaction([&] {
        GetDB().Run("DELETE FROM sszDZDPN WHERE dpnLog_dpnId=@run; DELETE FROM sszDPNLog WHERE dpnId=@run", {{"run", run}});
        return true;
    });
    ReadAgain();
}

// How they come

void TfrmCSSZDZDPN::Download()
{
    if (!CheckPendingChanges(true)) return;
    TfrmCSSZDZDPNPar dialog;
    if (!dialog.Execute()) return;
    const SickNoteQuestion question = dialog.Question();
    // The run is logged before the office is asked, so a late or failed answer has a row to return
    // to.
    const int run = LogSickNoteQuestion(question);
    const SickNotePatience patience;
    SickNoteAnswer answer = SickNoteAnswer::Failed;
    {
        // The block ends the progress window before a message is shown.
        const ProgressForm progress(QStringLiteral("Probíhá komunikace s VREP - čekání na dokončení"));
        answer = FetchSickNotes(run, question, patience);
    }
    if (answer == SickNoteAnswer::Late) {
        // The patience is counted in milliseconds: 600'000 would be reported as 10 minutes.
        FwMessageDlg(FillText("Komunikace s ČSSZ (VREP) nebyla dokončena ani do %d minut.\r\n\r\nStahování mohlo být pomalé kvůli zatížení "
                              "ČSSZ nebo pomalému "
                              "spojení.\r\nStažená data se mezitím mohla uložit – zkuste je prosím za chvíli\r\ndohrát tlačítkem "
                              "\"Doimportovat\".\r\n\r\nPokud "
                              "potíž přetrvává, zkontrolujte připojení k internetu\r\na dostupnost služby ČSSZ.",
                         {patience.all / 60'000}),
            DialogType::Warning);
    } else if (answer == SickNoteAnswer::Failed) {
        // FetchSickNotes returns just the kind of outcome; the reason is read from the run's row.
        // If it mentions CSSZ_DZDPN, a hint about registering the certificate is added.
        const QString why = GetDB().Value("SELECT dpnChybaPopis FROM sszDPNLog WHERE dpnId=@run", {{"run", run}}).ToText();
        const QString registration = why.contains("CSSZ_DZDPN")
            ? QStringLiteral("\r\n\r\nZřejmě u ČSSZ není pro tuto e-službu zaregistrován váš\r\ncertifikát. Registraci řeší podpora ČSSZ "
                             "(e-Neschopenky).")
            : QString();
        FwMessageDlg(
            QStringLiteral(
                "ČSSZ (VREP) vrátila při zpracování chybu:\r\n\r\n%1%2\r\n\r\nText chyby je uložen i v protokolu (záložka Protokol).")
                .arg(why, registration),
            DialogType::Warning);
    } else {
        Import(run, false);
    }
    // Needed after a failure too, because the log has a new row whatever the outcome.
    ReadAgain();
}

void TfrmCSSZDZDPN::ReadFile()
{
    if (!CheckPendingChanges(true)) return;
    const QString file = GetObserver().AskFile({.filter = QStringLiteral("XML soubor (*.xml)|*.xml|Všechny soubory (*.*)|*.*"),
        .title = QStringLiteral("Vyberte XML soubor s neschopenkami")});
    if (file.isEmpty()) return;
    // ::ReadFile is the global function, not this method. The file is stored as a run under its
    // bare name, without the folder, and from there on takes the same way as a download.
    Import(AddSickNoteFile(QFileInfo(file).fileName(), ::ReadFile(file)), false);
    ReadAgain();
}

void TfrmCSSZDZDPN::Import(int run, bool silent)
{
    ImportedNotes notes;
    {
        const ProgressForm progress(FillText("Probíhá import do cílové tabulky. LogID=%d", {run}));
        notes = ImportSickNotes(run);
    }
    // Nothing is said when the run had no items to deal with, nor in silent mode, where
    // FinishImports sums up at the end.
    if (silent || notes.imported + notes.failed == 0) return;
    const QString done = FillText("Import dokončen: naimportováno %d, s chybou %d.", {notes.imported, notes.failed});
    if (notes.failed == 0)
        FwMessageDlg(done, DialogType::Information);
    else
        FwMessageDlg(done + QStringLiteral("\r\nChybné položky najdete v přehledu neschopenek."), DialogType::Warning);
}

void TfrmCSSZDZDPN::FinishImports()
{
    if (!CheckPendingChanges(true)) return;
    const QStringList unfinished = ReadFirstColumn(UnfinishedRunsSQL());
    if (unfinished.isEmpty()) {
        FwMessageDlg(QStringLiteral("Žádná nedokončená data k doimportování."), DialogType::Information);
        return;
    }
    if (!Asks(FillText("Nalezeno %d běhů k doimportování (od začátku aktuálního období). Pokračovat?", {int(unfinished.size())}))) return;
    std::optional<SickNoteQuestion> question; // to read what hadn't come
    int done = 0;
    for (int i = 0; i < unfinished.size(); ++i) {
        const int run = unfinished[i].toInt();
        // A run without a stored answer has to be fetched first; one that has its answer goes
        // straight to the import.
        if (GetDB().Exists("sszDPNLog WHERE dpnId=@run AND dpnOdpXML1 IS NULL", {{"run", run}})) {
            // The dialog appears only when the first such run is met, and its certificates then
            // serve for the rest. Cancelling it ends the loop, but runs finished before that stay
            // imported and are counted.
            if (!question) {
                TfrmCSSZDZDPNPar dialog(true);
                if (!dialog.Execute()) break;
                question = dialog.Question();
            }
            // Five minutes in milliseconds, granted to each run separately, so several slow runs
            // add up.
            constexpr int kPatience = 300'000;
            const ProgressForm progress(FillText("Doimportování běhu %d z %d", {i + 1, int(unfinished.size())}));
            // A run whose answer still isn't stored is passed over and not counted: of four runs
            // with one late, the final message says 3.
            if (FetchSickNotes(run, *question, {.all = kPatience}) != SickNoteAnswer::Stored) continue;
        }
        Import(run, true);
        // Counts runs, not notes; a run is counted even if some of its items ended with an error.
        ++done;
    }
    ReadAgain();
    FwMessageDlg(FillText("Doimportováno běhů: %d.", {done}), DialogType::Information);
}
