/*
 * Runs a window of four pages: one chooses people and mails them payslips, passwords or other
 * files, two list what was sent, and one holds addresses and passwords. A changed tick or period
 * goes through KindsChanged, which rereads the recipients if the choice differs and then enables
 * what can be used. Send gathers controls and selected rows into a run and passes the window
 * along, which gets log lines, progress and questions back while it waits. Lists marked stale are
 * read when their page is opened, and changed settings are saved on closing.
 */
#include "reports/printing/payslip_mail.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/form_builder.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "controls/look.h"
#include "controls/page_control.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "forms/forms.h"
#include "forms/modal_form.h"
#include "forms/screen_controls.h"
#include "payroll/registers/shared_data.h"
#include "reports/mailing/payslip_lists.h"
#include "reports/mailing/payslip_mailer.h"
#include "reports/printing/mail_settings_page.h"
#include "shell/guard.h"
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QScopedValueRollback>
#include <QVBoxLayout>

namespace {

constexpr char kCheck[] = "TfwCheckBoxProperties", kPickList[] = "TfwImageComboBoxProperties", kDay[] = "TfwDateEditProperties";
constexpr const char *kPayslips = "ckbPasky", *kPasswords = "ckbHesla", *kOthers = "ckbOstatni", *kTogether = "ckbHromadnaVP";
constexpr int kParametersWidth = 450;
// The order is that of the AddPage calls in MakePages. The arrays in PageChanged and RefreshForm
// are indexed by it too, so a new page has to be put in at the same place everywhere.
enum PageNumber { RecipientsPage, ServedPage, BatchesPage, PeoplePage };

// What belongs to each kind of message: of no use while it isn't sent.
struct KindControls {
    const char* box;
    std::initializer_list<const char*> controls;
};
const KindControls kKinds[] = {{kPayslips, {"cboObdobi", "cboTypVP", "blbBodyP", "ckbTestVP", kTogether}}, {kPasswords, {"blbBodyH"}},
    {kOthers, {"lstVPO", "btnVlozPrilohy", "btnZrusPrilohy"}}};

constexpr GridColumn kRecipientColumns[] = {
    {"oswOsCis", "číslo", 50, "Zaměstnanci"},
    {"oswInternalName", "jméno", 140, "Zaměstnanci"},
    {"hsCislo", "HS", 40, "Zaměstnanci"},
    {"kdoVPEmail", "e-mail", 238, "Kontakty"},
    {"kdoHeslo4PDF", "heslo", 52, "Kontakty"},
    {"PDatOdes", "odesláno", 80, "Výplatní pásky", nullptr, kDay},
    {"PDavka", "dávka", 50, "Výplatní pásky"},
    {"HDatOdes", "odesláno", 80, "Hesla", nullptr, kDay},
    {"HDavka", "dávka", 50, "Hesla"},
};
constexpr GridColumn kServedColumns[] = {
    {"oswOsCis", "Osobní číslo", 85},
    {"oswInternalName", "Jméno", 200},
    {"hsCislo", "Číslo HS", 70},
    {"hsNazev", "Název HS", 160},
    {"TypH", "Heslo", 60, "", nullptr, kCheck},
    {"TypP", "Páska", 60, "", nullptr, kCheck},
    {"TypO", "Ostatní", 60, "", nullptr, kCheck},
    {"eipObdobi", "Období", 70, "", kYearMonth},
    {"eipDatExp", "Dt.odeslání", 145},
    {"eipId", "Dávka", 60},
};
constexpr GridColumn kBatchColumns[] = {
    {"eipId", "Dávka", 55},
    {"eipHodnS1", "Typ exportu", 80},
    {"TypH", "Hesla", 50, "", nullptr, kCheck},
    {"TypP", "Pásky", 50, "", nullptr, kCheck},
    {"eipHodnS2", "Typ VP", 70},
    {"eipObdobi", "Období", 65, "", kYearMonth},
    {"TypO", "Ostatní", 55, "", nullptr, kCheck},
    {"eipHodnS3", "Jiné přílohy", 150},
    {"eipDatExp", "Dt.odeslaní", 145},
    {"eipUserName", "Odeslal", 120},
    {"eipPocExp", "Počet zpráv", 80},
    {"eipRetMessage", "Protokol", 320, "", nullptr, "TfwBlobEditProperties"},
};

// The query gives the value in its first column and the text in its second. Its first row is
// chosen to begin with, so the order of the query decides the default.
Node PickFrom(const char* name, const char* caption, const QString& sql)
{
    // Holds its own copy of the query, because it is called again when the list is opened, long
    // after this function has returned.
    const auto read = [sql] {
        std::vector<ImageComboItem> items;
        const ResultSet rows = GetDB().Run(sql).sets.at(0);
        for (int row = 0; row < rows.Rows(); ++row) items.push_back({rows.At(row, 0), rows.At(row, 1).ToText()});
        return items;
    };
    return Edit(kPickList, name, caption).Free().Wide().Set("ImmediatePost", true).With([read](QWidget& control) {
        auto& combo = dynamic_cast<TfwCustomImageComboBox&>(control);
        const std::vector<ImageComboItem> items = read();
        combo.GetProperties().Items = items;
        if (!items.empty()) combo.SetEditValue(items[0].value);
        // Another month may have been calculated meanwhile.
        combo.GetProperties().OnInitPopup = [read, &combo](CustomEdit&) { combo.GetProperties().Items = read(); };
    });
}

// Hands back the layout, so that callers can put a row of buttons above the widget or a progress
// bar below it.
QVBoxLayout& FillFrom(QWidget& place, QWidget& first)
{
    auto* const rows = new QVBoxLayout(&place);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addWidget(&first);
    return *rows;
}

}

TfrmVP2EMail::~TfrmVP2EMail()
{
    // Deleting a null grid does nothing, so this also works for a window whose pages were not
    // made.
    for (List* list : {&recipients_, &served_, &batches_}) {
        delete list->grid; // before the rows that it reads
        list->source.SetDataSet(nullptr);
    }
}

// Making it

bool TfrmVP2EMail::InitForm(const TfwParams&)
{
    MakePages();
    RegisterGrids({recipients_.grid, served_.grid, batches_.grid, people_.GetGrid()});
    for (const List* list : {&recipients_, &served_, &batches_}) GetForms()->SetupBrowseGrid(*list->grid);
    people_.SetUp();
    ShowSettings(LoadMailSettings());
    // The handlers are attached after pages and settings are in place, so that nothing done while
    // building reads a list. A false answer keeps the user on the page with his unsaved changes.
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return CheckPendingChanges(true); };
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { PageChanged(); }); };
    return true;
}

void TfrmVP2EMail::MakePages()
{
    pages_ = new TfwPageControl(&Client());
    pages_->setObjectName("pgcGrids");
    FillFrom(Client(), *pages_);
    auto* const halves = new TfwSplitter(pages_);
    parameters_ = new TfwPageControl(halves);
    parameters_->setObjectName("pgcParams");
    halves->addWidget(parameters_);
    halves->addWidget(MakeList(recipients_, "grdVPVyber", "kdoId", kRecipientColumns));
    halves->setStretchFactor(1, 1);
    halves->setSizes({ForLetters(kParametersWidth), 2 * kParametersWidth});
    // These four calls give the pages their numbers and must stay in the order of PageNumber.
    AddPage("tabVPVyber", "Odeslání hesel a výplatních pásek", *halves);
    AddPage("tabPrehledOsob", "Přehled odeslání podle osob", *MakeList(served_, "grdPrehledOsob", "", kServedColumns));
    AddPage("tabPrehledDavek", "Přehled odeslání podle dávek", *MakeList(batches_, "grdPrehledDavekMaster", "eipId", kBatchColumns));
    AddPage("tabVyberOsob", "Nastavení e-mailových adres a hesel", *MakeMailPeople());

    auto* const message = new TfwTabSheet(parameters_);
    message->setObjectName("tabParamsVP");
    message->SetCaption(QStringLiteral("Základní parametry"));
    FillFrom(*message, *MakeParameters());
    message->SetPageControl(parameters_);
    // Made after the parameters, whose controls may call ShowWhatIsReady earlier; that leaves at
    // once while this pointer is null. The layout gives the page its parent.
    connection_ = new MailSettingsPage;
    connection_->OnChannel = [this] { ShowWhatIsReady(); };
    auto* const connection = new TfwTabSheet(parameters_);
    connection->SetCaption(QStringLiteral("Paramerty připojení"));
    FillFrom(*connection, *connection_);
    connection->SetPageControl(parameters_);
}

void TfrmVP2EMail::AddPage(const char* name, const char* caption, QWidget& content)
{
    auto* const page = new TfwTabSheet(pages_);
    page->setObjectName(name);
    page->SetCaption(QString::fromUtf8(caption));
    FillFrom(*page, content);
    page->SetPageControl(pages_);
}

QWidget* TfrmVP2EMail::MakeMailPeople()
{
    auto* const place = new QWidget(pages_);
    people_.MakeGrid(*place);
    auto* const buttons = new QHBoxLayout;
    buttons->setContentsMargins(6, 6, 6, 0);
    btnGenerHesla_ = AddButton(*buttons, *place, "btnGenerHesla", "&Generovat hesla", [this] {
        // Open edits in the grid are settled first, and no passwords are made if that fails.
        if (CheckPendingChanges(true)) people_.MakePasswords();
    });
    buttons->addStretch(1);
    FillFrom(*place, *people_.GetGrid()).insertLayout(0, buttons);
    return place;
}

TfwGrid* TfrmVP2EMail::MakeList(List& list, const char* name, const char* keyField, std::span<const GridColumn> columns)
{
    list.rows = std::make_unique<TfwDataSet>(QString(), TfwDataSetOptions{.keyField = keyField, .editable = false});
    list.rows->HideKeyField = false;
    // The first three letters of the grid's name are replaced: "grdVPVyber" gives "dstVPVyber".
    list.rows->GetDataSet().setObjectName(QString("dst") + (name + 3));
    list.source.SetDataSet(&list.rows->GetDataSet());
    list.grid = new TfwGrid(pages_);
    list.grid->setObjectName(name);
    // The first column decides for the whole grid: kRecipientColumns names a band there and gets
    // the banded view. The band has to be a text, even if an empty one, because its first letter
    // is read.
    const bool isBanded = *columns.front().band != 0;
    TfwGridView& view = list.grid->AddView(isBanded ? "TfwGridDBBandedTableView" : "TfwGridDBTableView", QString(name) + "View");
    AddGridColumns(view, columns);
    view.DataController.SetDataSource(&list.source);
    view.OptionsData.Editing = false;
    return list.grid;
}

QWidget* TfrmVP2EMail::MakeParameters()
{
    // The name is handed on as the same pointer, which KindsChanged relies on when it compares.
    const auto box = [this](const char* name, const char* caption) {
        return Check(name, QString::fromUtf8(caption)).Free().Set("ImmediatePost", true).With([this, name](QWidget& control) {
            dynamic_cast<CustomEdit&>(control).OwnProperties().OnEditValueChanged = [this, name](CustomEdit&) {
                Guarded([&] { KindsChanged(name); });
            };
        });
    };
    const auto text = [](const char* name, const char* caption) { return Notes(name, QString::fromUtf8(caption), 3).Free(); };
    // Sorted downwards, so that the period with the highest number is the one chosen to begin
    // with.
    const Node period = PickFrom(
        "cboObdobi", "Období", "SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') FROM cisObdobi WHERE obdStav>0 ORDER BY obdId DESC");
    // In SQL a text joined with NULL is NULL, so a type without a DocName is shown by its id alone
    // instead of as an empty line.
    const Node type = PickFrom("cboTypVP", "Typ VP",
        "SELECT ses_repId, ses_repId+ISNULL(' - '+DocName,'') FROM sesSestavy LEFT JOIN Reports ON repReportName=ses_repId WHERE "
        "sesPDF2EMail=1"
        " ORDER BY ses_repId");
    // Several files can be marked at once, and RemoveFiles takes them out together.
    const Node files = Control("TfwListBox", "lstVPO", {}).Wide(3).With([this](QWidget& list) {
        files_ = &dynamic_cast<TfwListBox&>(list);
        files_->setSelectionMode(QAbstractItemView::ExtendedSelection);
    });
    const auto button = [this](const char* name, const char* caption, void (TfrmVP2EMail::*run)()) {
        return Button(name, QString::fromUtf8(caption), [this, run] { Guarded([&] { (this->*run)(); }); });
    };
    auto* const place = new QWidget;
    FormBuilder builder([](const QString&) { return nullptr; });
    QWidget* const page = builder.Build(
        Page("", {},
            {Group("", {},
                 {box(kPayslips, "Výplatní pásky").Wide(), period.With([this](QWidget& control) {
                      dynamic_cast<CustomEdit&>(control).OwnProperties().OnEditValueChanged = [this](CustomEdit&) {
                          Guarded([&] { KindsChanged(""); });
                      };
                  }),
                     type, text("blbBodyP", "Text"), Check("ckbTestVP", "Testovací VP").Free(), box(kTogether, "Hromadný e-mail")}),
                Group("", {}, {box(kPasswords, "Hesla").Wide(), text("blbBodyH", "Text")}),
                Group("", {},
                    {box(kOthers, "Jiné přílohy").Wide(), files, button("btnVlozPrilohy", "&Přidat", &TfrmVP2EMail::AddFiles),
                        button("btnZrusPrilohy", "&Odebrat", &TfrmVP2EMail::RemoveFiles)}),
                Group("", {}, {button("btnOdeslat", "Odeslat e-mail", &TfrmVP2EMail::Send), Notes("memProtokol", "Protokol", 4).Free()})}),
        place);
    btnOdeslat_ = &RequireControl<TfwButton>(*page, "btnOdeslat");
    protocol_ = &RequireControl<CustomEdit>(*page, "memProtokol");
    protocol_->OwnProperties().ReadOnly = true;
    progress_ = new QProgressBar(page);
    progress_->setTextVisible(false);
    // Needed before ShowSettings and ShowWhatIsReady run, as both use it.
    mayBeTogether_ = MaySendTogether();
    auto& together = RequireControl<TfwCustomCheckBox>(*page, kTogether);
    // The built-in administrator sees the box without the right to it, but ShowWhatIsReady then
    // keeps it disabled.
    together.setVisible(mayBeTogether_ || GetApp().IsBuiltInAdmin());
    FillFrom(*place, *page).addWidget(progress_);
    return place;
}

// Settings

void TfrmVP2EMail::ShowSettings(const MailSettings& settings)
{
    // Setting the boxes one by one would otherwise read the recipients several times. They are
    // read later, by ApplyCallParams.
    const QScopedValueRollback guard(isGuarded_, true);
    connection_->SetSettings(settings);
    const auto set = [&](const char* name, const Variant& value) { RequireControl<CustomEdit>(*this, name).SetEditValue(value); };
    // Without a saved type the first one of the list stays chosen.
    if (!settings.payslipType.isEmpty()) set("cboTypVP", settings.payslipType);
    set("blbBodyP", settings.payslipText);
    set("blbBodyH", settings.passwordText);
    for (const char* box : {kPasswords, kOthers, "ckbTestVP"}) set(box, false);
    set(kPayslips, true);
    set(kTogether, settings.together && mayBeTogether_);
    // As long as no host is set, the connection page is opened first.
    parameters_->setCurrentIndex(settings.host.isEmpty() ? 1 : 0);
    // Taken back from the controls instead of copied from the argument, because they may hold
    // something else, such as the first type where none was saved. A window in which nothing was
    // changed then compares as equal on closing.
    saved_ = Settings();
}

MailSettings TfrmVP2EMail::Settings() const
{
    MailSettings settings = connection_->Settings();
    const auto text = [&](const char* name) {
        auto& editor = RequireControl<CustomEdit>(*this, name);
        // Text still being typed isn't in the value yet. Reading the settings therefore also posts
        // the editor.
        editor.PostEditValue();
        return editor.EditValue().ToText();
    };
    settings.payslipType = PayslipType();
    settings.payslipText = text("blbBodyP");
    settings.passwordText = text("blbBodyH");
    settings.together = IsTicked(kTogether);
    return settings;
}

bool TfrmVP2EMail::IsTicked(const char* box) const { return RequireControl<TfwCustomCheckBox>(*this, box).Checked(); }

int TfrmVP2EMail::Period() const { return int(RequireControl<CustomEdit>(*this, "cboObdobi").EditValue().ToInt()); }

QString TfrmVP2EMail::PayslipType() const { return RequireControl<CustomEdit>(*this, "cboTypVP").EditValue().ToText(); }

// Who gets something

void TfrmVP2EMail::KindsChanged(const char* box)
{
    // Set while the boxes are changed by code; without it, taking off the other tick below would
    // come back in here.
    if (isGuarded_) return;
    {
        const QScopedValueRollback guard(isGuarded_, true); // a payslip and its password never go together
        // The names are compared as pointers, which works because MakeParameters passes these same
        // constants. The period passes "", which matches neither, so only the reading below is
        // done.
        for (const auto& [ticked, other] : {std::pair(kPayslips, kPasswords), {kPasswords, kPayslips}})
            if (box == ticked && IsTicked(ticked)) RequireControl<TfwCustomCheckBox>(*this, other).SetChecked(false);
    }
    ReadRecipients(false);
    ShowWhatIsReady();
}

void TfrmVP2EMail::ShowWhatIsReady()
{
    // Also called while the window is still being built, when one of the two may not exist.
    if (!btnOdeslat_ || !connection_) return;
    const bool isEditable = IsEditable();
    for (const KindControls& kind : kKinds)
        for (const char* name : kind.controls) RequireControl(*this, name).setEnabled(IsTicked(kind.box));
    // After the loop, as that has just enabled the box together with the payslips.
    if (!mayBeTogether_) RequireControl(*this, kTogether).setEnabled(false);
    // Payslips need a type and a period, other files at least one file, and passwords nothing
    // more. The button also needs the right to edit and at least one recipient.
    const bool isReady = (IsTicked(kPayslips) && !PayslipType().isEmpty() && Period() > 0) || IsTicked(kPasswords)
        || (IsTicked(kOthers) && files_->count() > 0);
    btnOdeslat_->setEnabled(isEditable && isReady && !recipients_.rows->IsEmpty());
    btnOdeslat_->setText(QStringLiteral("Odeslat e-mail ") + (connection_->Settings().isQueued ? "(M)" : "(I)"));
}

void TfrmVP2EMail::ReadRecipients(bool again)
{
    // With no box ticked these values stay as they are. Payslips put in their period and keep
    // INNER, which leaves out people without a matching row; passwords and other files use LEFT,
    // which keeps them.
    Choice choice{.period = 0, .join = "INNER", .filter = kReadyForMail};
    if (IsTicked(kPayslips)) {
        choice.period = Period();
        // A common message goes to an address that AskCommonMessage asks for, so the people in it
        // need not be ready for mail themselves.
        if (IsTicked(kTogether)) choice.filter.clear();
    } else if (IsTicked(kPasswords) || IsTicked(kOthers))
        choice.join = "LEFT";
    // The same choice is read again only on request, so that a change of tick which alters nothing
    // costs no query.
    if (choice == choice_) return again ? Read(recipients_) : void();
    ReadForSelected(*recipients_.grid->ActiveView(), "kdoId", [&] {
        // Closing makes Read build the query anew; with open rows it would just repeat the old
        // one.
        recipients_.rows->Close();
        // Before Read, which takes the macros from it.
        choice_ = choice;
        Read(recipients_);
    });
}

void TfrmVP2EMail::Read(List& list)
{
    const CursorGuard cursor(CursorKind::Hourglass);
    ReadServedPeople();
    if (IfwDEO& rows = list.rows->GetDataSet(); !rows.Active()) { // else the same rows are read again and keep their place
        // The list is told by its address, so this takes the members themselves and not copies.
        list.rows->SetSQL(&list == &recipients_ ? PayslipRecipientsSQL() : &list == &served_ ? ServedPeopleSQL() : PayslipBatchesSQL());
        if (&list == &recipients_) {
            rows.SetMacro("OBDOBI", QString::number(choice_.period));
            rows.SetMacro("JOIN", choice_.join);
            rows.SetMacro("FILTER", choice_.filter);
        }
    }
    list.rows->Refresh();
    // Reached only if the reading didn't throw; after a failure a stale list stays stale and is
    // tried again when its page is next opened.
    list.isStale = false;
}

void TfrmVP2EMail::PageChanged()
{
    const int page = pages_->currentIndex();
    // TakeChange is asked on the first page only, so a change of addresses waits there until the
    // recipients are shown again.
    if (page == RecipientsPage && people_.TakeChange()) ReadRecipients(true);
    if (page == ServedPage && served_.isStale) Read(served_);
    if (page == BatchesPage && batches_.isStale) Read(batches_);
    const QPointer<TfwGrid> grids[] = {recipients_.grid, served_.grid, batches_.grid, people_.GetGrid()};
    ToolBar().SetGrid(grids[page]);
    UpdateToolbar();
}

void TfrmVP2EMail::AddFiles()
{
    const QString chosen = GetObserver().AskFile({.filter = QStringLiteral("Všechny soubory (*)|*"), .several = true});
    QStringList files = files_->Items();
    // The chosen paths come as one text with a line for each: "a.pdf\nb.pdf" adds two files. A
    // file already in the list isn't added twice, and an empty answer adds none.
    for (const QString& file : chosen.split('\n', Qt::SkipEmptyParts))
        if (!files.contains(file)) files.append(file);
    files_->SetItems(files);
    ShowWhatIsReady();
}

void TfrmVP2EMail::RemoveFiles()
{
    // A list item that is deleted takes itself out of its list, so nothing else has to be removed.
    qDeleteAll(files_->selectedItems());
    ShowWhatIsReady();
}

// Life of the window

bool TfrmVP2EMail::ApplyCallParams(const TfwParams&, bool repeated)
{
    // If the user keeps his unsaved changes, the repeated call still counts as handled, but
    // nothing is read over them.
    if (repeated && !CheckPendingChanges(true)) return true;
    ReadRecipients(true);
    people_.Read();
    return true;
}

void TfrmVP2EMail::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    // The filter is joined on behind 1=1, so it has to bring its own connecting word. If nobody is
    // ready for mail, the window opens where addresses are entered.
    const bool anyone = GetDB().GetInt(QStringLiteral("SELECT COUNT(*) FROM kdOsoba WHERE 1=1 ") + kReadyForMail) > 0;
    pages_->setCurrentIndex(anyone ? RecipientsPage : PeoplePage);
    // Called directly, because a page control reports no change when the page asked for is already
    // the current one.
    PageChanged();
    GetMainGrid()->setFocus(); // not the tabs
}

void TfrmVP2EMail::FormClosing()
{
    // The rows are missing if the window closes before its pages were made.
    for (List* list : {&recipients_, &served_, &batches_})
        if (list->rows) list->rows->Close();
    if (people_.GetGrid()) people_.Rows().Close();
    // Others may have changed the file meanwhile.
    if (connection_ && Settings() != saved_) SaveMailSettings(Settings());
}

void TfrmVP2EMail::RefreshForm()
{
    if (!CheckPendingChanges(true)) return;
    // The null stands for the page of people, whose rows the base class refreshes.
    List* const lists[] = {&recipients_, &served_, &batches_, nullptr};
    if (List* const list = lists[pages_->currentIndex()])
        Read(*list);
    else
        TfwMDIForm::RefreshForm();
}

void TfrmVP2EMail::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    // The states may be asked for before the pages exist.
    const int page = pages_ ? pages_->currentIndex() : RecipientsPage;
    ToolBar().GetAction("actNew").SetVisible(false);
    ToolBar().GetAction("actNew").SetEnabled(false);
    ToolBar().GetAction("actDelete").SetEnabled(page == BatchesPage && IsEditable() && !batches_.rows->IsEmpty());
    if (btnGenerHesla_) btnGenerHesla_->setEnabled(IsEditable());
    // After the base class, whose states are overruled here: editing is possible on the page of
    // people alone.
    if (page != PeoplePage)
        for (const char* name : {"actEdit", "actSave", "actCancel"}) ToolBar().GetAction(name).SetEnabled(false);
    ShowWhatIsReady();
}

void TfrmVP2EMail::DeleteRecord()
{
    if (pages_->currentIndex() != BatchesPage || batches_.rows->IsEmpty()) return;
    const Variant batch = batches_.rows->GetDataSet().Value("eipId");
    const QString question = QStringLiteral("Odstranit záznam o dávce č. %1?").arg(batch.ToText());
    if (FwMessageDlg(question, DialogType::Confirmation, mbYesNo) != DialogResult::Yes) return;
    // A refusal ends here, before a list is marked or read again.
    if (!DeletePayslipBatch(batch)) throw Error(QStringLiteral("Dávka obsahuje i osoby, které nemáte právo vidět."));
    // The overview by person waits until it is opened. The recipients are read at once, since
    // their columns show the date and batch of what was sent, and so are the batches on the page
    // in view.
    served_.isStale = true;
    ReadRecipients(true);
    Read(batches_);
}

// Reports that are run while this window is active get nobody's payslip.
bool TfrmVP2EMail::GetParamValue(const QString& name, Variant& value)
{
    // Names are matched without regard to case. The lines below store the value and then answer
    // true through the comma; other names go to the base class.
    const auto is = [&](const char* known) { return name.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; };
    if (is("OBDOBI")) return value = Period(), true;
    if (is("RECID")) return value = "0", true;
    if (is("TESTVP")) return value = IsTicked("ckbTestVP"), true;
    return TfwMDIForm::GetParamValue(name, value);
}

// Sending

PayslipRun TfrmVP2EMail::ChosenRun() const
{
    PayslipRun run{.payslips = IsTicked(kPayslips),
        .passwords = IsTicked(kPasswords),
        .others = IsTicked(kOthers),
        .period = Period(),
        .type = PayslipType(),
        .test = IsTicked("ckbTestVP"),
        .files = files_->Items()};
    const DataSet& rows = recipients_.rows->GetDataSet();
    // The column is looked up once, and the selected records are then read by number, without
    // moving the current row.
    const int key = rows.FieldByName("kdoId").Index();
    for (const int record : recipients_.grid->ActiveView()->DataController.SelectedRecords())
        run.people.append(rows.ValueAt(record, key).ToText());
    return run;
}

bool TfrmVP2EMail::AskCommonMessage(PayslipRun& run) const
{
    TGetInfo4VPBase message = ProposeCommonMessage(run.people);
    // Without a password the number is proposed in its place. The user can change both address and
    // password before they go into the run.
    if (message.password.isEmpty()) message.password = message.number;
    if (!AskCommonMail(message.email, message.password)) return false;
    run.together = message;
    return true;
}

void TfrmVP2EMail::Send()
{
    const MailSettings settings = Settings();
    // A queued run saves the settings before sending and doesn't wait for the window to close.
    if (settings.isQueued) SaveMailSettings(settings);
    PayslipRun run = ChosenRun();
    if (!run.payslips && !run.passwords && !run.others) return;
    protocol_->SetEditValue({});
    // KindsChanged already keeps the two ticks apart; this holds the rule once more at the point
    // where messages would go out.
    if (run.payslips && run.passwords) {
        FwMessageDlg(QStringLiteral("Nelze odeslat společně výplatní pásku a heslo!"), DialogType::Warning);
        return;
    }
    if (run.people.isEmpty()) {
        FwMessageDlg(QStringLiteral("Nikdo není vybrán!"), DialogType::Information);
        return;
    }
    // Giving up the question about the common message ends the sending before a mailer is made.
    if (run.payslips && IsTicked(kTogether) && !AskCommonMessage(run)) return;
    auto* const reports = dynamic_cast<TfwReportManager*>(GetApp().GetReportManager());
    if (!reports) throw Error(QStringLiteral("Sestavy nejsou k dispozici."));
    PayslipMailer mailer(settings, run);
    PayslipRunResult result;
    {
        const CursorGuard cursor(CursorKind::Hourglass);
        // The window goes along as the last argument, and Log, Progress and AskStop below are what
        // it answers with. The call returns when the run is over, so the result can be used right
        // after it.
        result = SendPayslips(run, *reports, mailer, *this);
    }
    progress_->reset();
    // Log writes past the editor's value, so the finished text is taken into it here.
    protocol_->SetEditValue(dynamic_cast<QPlainTextEdit&>(*protocol_->Input()).toPlainText()); // it has shown the lines only
    if (result.wasTried) TellResult(result);
}

void TfrmVP2EMail::TellResult(const PayslipRunResult& result)
{
    QString text = QStringLiteral("Nepodařilo se odeslat žádný e-mail");
    // If nothing was sent, the lists are still right and stay unread. With 12 sent and 1 unsent,
    // the message gets a line for each of the two numbers; the second is left out when it is 0.
    if (result.sent > 0) {
        ReadRecipients(true);
        served_.isStale = batches_.isStale = true;
        text = QStringLiteral("Hotovo. Počet zpráv\nOdeslaných: %1").arg(result.sent);
        if (result.unsent > 0) text += QStringLiteral("\nNeodeslaných: %1").arg(result.unsent);
    }
    FwMessageDlg(text, DialogType::Information);
}

void TfrmVP2EMail::Log(const QString& line)
{
    auto& text = dynamic_cast<QPlainTextEdit&>(*protocol_->Input());
    // Blocked for this one line, so that the editor doesn't take the added text for typing.
    const QSignalBlocker nobodyTypes(text);
    text.appendPlainText(line);
}

void TfrmVP2EMail::Progress(int done, int all)
{
    // With nothing to count the range is 0 to 0, which Qt shows as a bar that is merely busy.
    progress_->setRange(0, all);
    progress_->setValue(done);
    // Comes after the new value, so that the bar can be redrawn while the sending keeps this
    // thread.
    Pump();
}

bool TfrmVP2EMail::AskStop(const QString& error)
{
    // Yes stops the run; another answer lets it go on with the next message.
    return FwMessageDlg(error + QStringLiteral("\nUkončit?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
}
