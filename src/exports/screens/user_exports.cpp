/*
 * Edits, tries and stores the SQL queries behind user-defined export formats, and writes the rows
 * of free queries to a text file. InitForm turns the opening parameters into places in
 * kUserExportGroups, and the list of stored definitions, the group choice and the saving all work
 * from them. ShowUserDefinition loads one definition into the controls; later edits clear isSaved_
 * and, if the query text changes, isEvaluated_ too. EvaluateUserSql runs the query through
 * OpenResult into rows_, which the grid reads through resultSource_. Saving requires isEvaluated_,
 * and moving on to another definition first goes through AskSaveUserDefinition.
 */
#include "exports/screens/user_exports.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "exports/screens/parts.h"
#include "exports/stored_query.h"
#include "exports/user_exports.h"
#include "forms/forms.h"
#include "forms/input_dialogs.h"
#include "forms/modal_form.h"
#include "forms/open_file.h"
#include "forms/sql_text_edit.h"
#include "payroll/monthly/choice_bar.h"
#include "shell/guard.h"
#include <QFontDialog>
#include <QLabel>
#include <QVBoxLayout>

namespace {

constexpr char kUserExportForm[] = "frmDefiniceUsrSql";

// The caption is what the user picks and the text is what goes between the values. MakeExportPanel
// presets the first entry, so the order matters.
constexpr struct {
    const char *caption, *text;
} kSeparators[] = {{"TAB", "\t"}, {"Středník", ";"}, {"Čárka", ","}, {"Mezera", " "}, {"Žádný", ""}};

constexpr int kNameWidth = 320, kGroupWidth = 240, kSeparatorWidth = 110;

// GroupIndex finds the group again by comparing this caption, so the choice box must be filled and
// set with exactly this text.
QString OfferedGroup(int index) { return QString::fromUtf8(kUserExportGroups[index].caption); }

}

void OpenUserExportDefinitions(const QString& group, const QString& subgroup)
{
    // The cast gives null both when no such form is open and when the open one is of another type.
    // IsFor compares whole strings, so "PLATBY,UCTO" and "UCTO,PLATBY" count as different places.
    const auto* const open = dynamic_cast<TfrmDefiniceUsrSql*>(GetForms()->FindOpenForm(kUserExportForm));
    if (open && !open->IsFor(group, subgroup)) {
        FwMessageDlg(QStringLiteral("Formulář je otevřen v jiné části aplikace !"), DialogType::Warning);
        return;
    }
    // Both values are set even if empty, because InitForm looks only for the presence of "Skupina"
    // and then reads "PodSkup" as well.
    TfwParams params;
    params.SetValue("Skupina", group);
    params.SetValue("PodSkup", subgroup);
    GetForms()->OpenForm(kUserExportForm, params);
}

void OfferUserExportDefinitions(IfwToolBar& bar, bool isShown, bool isEnabled)
{
    IfwAction* const define = bar.FindAction(kDefineExports);
    if (!define) return;
    // The caller's wish to show the action cannot override a missing right to the form; the
    // enabled state is the caller's alone.
    define->SetVisible(isShown && GetForms()->HasFormRight(kUserExportForm, true));
    define->SetEnabled(isEnabled);
}

// Members are destroyed before the base class deletes its child widgets, so the two controls that
// read rows_ and definitions_ must go first. If InitForm gave up before LayOut, both pointers are
// still null and the deletes do nothing.
TfrmDefiniceUsrSql::~TfrmDefiniceUsrSql()
{
    delete grid_; // it reads the rows
    delete cboFormat_;
}

// Making it

bool TfrmDefiniceUsrSql::InitForm(const TfwParams& params)
{
    // Without "Skupina" the form is opened for free queries: every known group is offered and
    // LayOut adds the export panel.
    const bool isForGroup = params.Exists("Skupina");
    group_ = isForGroup ? params.GetValue("Skupina").ToText() : kFreeQueries;
    subgroup_ = isForGroup ? params.GetValue("PodSkup").ToText() : kFreeQueries;
    // Groups and subgroups are matched independently, not in pairs: "PLATBY,UCTO" with "HPU"
    // offers the entries PLATBY/HPU and UCTO/HPU where the table has them.
    const QStringList groups = group_.split(','), subgroups = subgroup_.split(',');
    for (int i = 0; i < int(std::size(kUserExportGroups)); ++i)
        if (!isForGroup || (groups.contains(kUserExportGroups[i].group) && subgroups.contains(kUserExportGroups[i].subgroup)))
            offered_.push_back(i);
    if (offered_.empty()) {
        FwMessageDlg(FillText("Chybně definované parametry (%s, %s)", {group_, subgroup_}), DialogType::Error);
        return false;
    }
    // The order matters: LayOut binds the list to definitionSource_, which MakeDefinitions fills,
    // and ShowUserDefinition needs both the data set and the controls.
    MakeDefinitions();
    LayOut();
    GetForms()->SetupBrowseGrid(*grid_);
    ToolBar().SetGrid(grid_);
    ToolBar().SetFilterVisible(false);
    ShowUserDefinition(int(definitions_->GetDataSet().IsEmpty() ? 0 : definitions_->GetDataSet().Value("eifId").ToInt()));
    return true;
}

void TfrmDefiniceUsrSql::MakeDefinitions()
{
    QStringList ofGroups;
    // Each offered entry gives one condition, such as eifSkupina='UCTO' AND eifPodSkup='HPU'. The
    // values come from kUserExportGroups, not from the form's parameters. The brackets around the
    // joined conditions keep the eifFormat test valid for all of them, since AND binds tighter
    // than OR.
    for (const int index : offered_) {
        const UserExportGroup& known = kUserExportGroups[index];
        ofGroups.append(QStringLiteral("eifSkupina='%1' AND eifPodSkup='%2'").arg(known.group, known.subgroup));
    }
    definitions_ =
        std::make_unique<TfwDataSet>("SELECT * FROM eiFormats WHERE eifFormat='USER' AND (" + ofGroups.join(" OR ") + ") ORDER BY eifPopis",
            TfwDataSetOptions{.keyField = "eifId", .editable = false});
    definitions_->Refresh();
    definitionSource_.SetDataSet(&definitions_->GetDataSet());
}

void TfrmDefiniceUsrSql::LayOut()
{
    QBoxLayout& rows = Filled(Client());
    ChoiceBar bar(Client(), [this](const QString&) { return &definitionSource_; });
    // Shared by the name and the group. It leaves isEvaluated_ alone, as neither changes the
    // query, so a renamed definition can be saved without running it again.
    const auto changed = [this](CustomEdit&) {
        if (isShowing_) return;
        isSaved_ = false;
        UpdateUserDefButtons();
    };
    edtFormat_ = bar.Add("Formát", Edit("TfwButtonEditProperties", "edtFormat", {}).Max(255), kNameWidth);
    edtFormat_->OwnProperties().OnChange = changed;
    edtFormat_->OwnProperties().OnButtonClick = [this](CustomEdit&, int) { ShowChooser(true); };
    cboFormat_ = bar.Add("", Lookup("cboFormat", {}, "formats", "eifId", "eifPopis"), kNameWidth);
    cboFormat_->OwnProperties().OnCloseUp = [this](CustomEdit&) {
        Later(this, [this] { DefinitionChosen(); }); // the editor has its value then
    };
    QStringList groups;
    for (const int index : offered_) groups.append(OfferedGroup(index));
    cboSkupina_ = bar.Add("Skupina", Choice("cboSkupina", {}, groups), kGroupWidth);
    cboSkupina_->OwnProperties().OnEditValueChanged = changed;
    bar.Finish();

    auto* const parts = new TfwSplitter(&Client());
    parts->setOrientation(Qt::Vertical);
    auto* const upper = new QWidget(parts);
    auto* const upperRows = new QVBoxLayout(upper);
    memSql_ = new SqlTextEdit(upper);
    memSql_->setObjectName("memSql");
    // A changed text has not been tried yet, so it loses isEvaluated_ and cannot be saved until it
    // is evaluated. isShowing_ keeps the loading of a definition from counting as an edit.
    connect(memSql_, &QPlainTextEdit::textChanged, this, [this] {
        if (isShowing_) return;
        isEvaluated_ = isSaved_ = false;
        UpdateUserDefButtons();
    });
    auto* const caption = new QLabel("&Dotaz", upper);
    caption->setBuddy(memSql_);
    upperRows->addWidget(caption);
    upperRows->addWidget(memSql_, 1);
    auto* const buttons = new QHBoxLayout;
    MakeButtons(*buttons);
    upperRows->addLayout(buttons);

    auto* const lower = new QWidget(parts);
    auto* const lowerRows = new QVBoxLayout(lower);
    lowerRows->addWidget(new QLabel(QStringLiteral("Výsledek"), lower));
    grid_ = new TfwGrid(lower);
    grid_->setObjectName("grdVysledek");
    grid_->AddView("TfwGridDBTableView", "grdVysledekView").DataController.SetDataSource(&resultSource_);
    lowerRows->addWidget(grid_, 1);
    // For other groups btnExport_ and cboOddelovac_ stay null, which is why UpdateUserDefButtons
    // tests the button first.
    if (group_ == kFreeQueries) MakeExportPanel(*lowerRows);
    rows.addWidget(parts, 1);
}

void TfrmDefiniceUsrSql::MakeButtons(QBoxLayout& row)
{
    QWidget& form = Client();
    btnVyhodnotit_ = AddButton(row, form, "btnVyhodnotit", "&Vyhodnotit", [this] { EvaluateUserSql(true); });
    btnNacist_ = AddButton(row, form, "btnNacist", QStringLiteral("Načíst vzor"), [this] { CopyUserDefSql(false); });
    btnUlozit_ = AddButton(row, form, "btnUlozit", QStringLiteral("Uložit jako vzor"), [this] { CopyUserDefSql(true); });
    btnExecSql_ = AddButton(row, form, "btnExecSql", "ExecSql", [this] { ExecuteCommand(); });
    btnExecSql_->setVisible(GetApp().IsDeveloperMode());
    row.addStretch(1);
    AddButton(row, form, "btnPismo", QStringLiteral("Písmo"), [this] { ChooseFont(); });
}

void TfrmDefiniceUsrSql::MakeExportPanel(QBoxLayout& rows)
{
    auto* const panel = new QWidget(&Client());
    Filled(*panel);
    // The only control on this panel has a fixed list of captions, so there is no lookup source to
    // give.
    ChoiceBar bar(*panel, [](const QString&) { return nullptr; });
    QStringList separators;
    for (const auto& separator : kSeparators) separators.append(QString::fromUtf8(separator.caption));
    cboOddelovac_ = bar.Add("Oddělovač", Choice("cboOddelovac", {}, separators), kSeparatorWidth);
    cboOddelovac_->SetEditValue(separators[0]);
    btnExport_ = new TfwButton("&Export", panel);
    btnExport_->setObjectName("btnExport");
    btnExport_->setAutoDefault(true); // Enter presses it
    connect(btnExport_, &QPushButton::clicked, this, [this] { Guarded([this] { ExportUserResult(); }); });
    bar.Add(*btnExport_);
    bar.Finish();
    rows.addWidget(panel);
}

void TfrmDefiniceUsrSql::ActionNotify(const QString& name, const std::any&)
{
    // LayOut adds both the name and the list without hiding either; this leaves just the name
    // visible.
    if (name == "can_AfterLocalize") ShowChooser(false);
}

void TfrmDefiniceUsrSql::DoAfterShow()
{
    // After the base class has shown the form, the cursor goes to the query of a stored
    // definition, or to the name of a new one, which has to be filled in first.
    TfwMDIForm::DoAfterShow();
    (id_ ? static_cast<QWidget*>(memSql_) : edtFormat_)->setFocus();
}

void TfrmDefiniceUsrSql::FormClosing()
{
    CloseResult();
    definitions_->Close();
}

// Choosing a definition: its list takes the place of the name

void TfrmDefiniceUsrSql::ShowChooser(bool shown)
{
    // The list stays closed if there is nothing to choose from or the user cancels the question
    // about unsaved changes.
    if (shown && (definitions_->IsEmpty() || !AskSaveUserDefinition(true))) return;
    edtFormat_->setVisible(!shown);
    cboFormat_->setVisible(shown);
    if (!shown) return;
    // A new definition has no row in the list, so the list starts with no value instead of the key
    // 0.
    cboFormat_->SetEditValue(id_ ? Variant(id_) : Variant());
    cboFormat_->setFocus();
    cboFormat_->SetDroppedDown(true);
}

void TfrmDefiniceUsrSql::DefinitionChosen()
{
    // This runs later than the closing of the list, so the name may already be back in its place;
    // then there is nothing left to take over.
    if (!cboFormat_->isVisible()) return;
    const int chosen = int(cboFormat_->EditValue().ToInt());
    ShowChooser(false);
    edtFormat_->setFocus();
    // An empty choice reads as 0 and loads nothing. Choosing the definition already shown does not
    // reload it either, so edits in the controls remain.
    if (chosen && chosen != id_) ShowUserDefinition(chosen);
}

void TfrmDefiniceUsrSql::ShowUserDefinition(int id)
{
    IfwDEO& stored = definitions_->GetDataSet();
    // Locate also moves the data set to the row, and text() reads from there. An id of 0 or one no
    // longer stored gives empty texts and is shown as a new definition.
    const bool isKnown = id && stored.Locate("eifId", {id});
    const auto text = [&](const char* column) { return isKnown ? stored.Value(column).ToText() : QString(); };
    isShowing_ = true;
    id_ = isKnown ? id : 0;
    edtFormat_->SetEditValue(text("eifPopis"));
    pattern_ = text("eifSqlOri");
    memSql_->setPlainText(text("eifSqlUsr"));
    // A sole offered group is preset and its box disabled. With several, a new definition starts
    // without a group, and CanSave refuses it until one is chosen.
    Variant group = offered_.size() == 1 ? Variant(OfferedGroup(offered_[0])) : Variant();
    for (const int index : offered_)
        if (text("eifSkupina") == kUserExportGroups[index].group && text("eifPodSkup") == kUserExportGroups[index].subgroup)
            group = OfferedGroup(index);
    cboSkupina_->SetEditValue(group);
    cboSkupina_->setEnabled(offered_.size() > 1);
    isShowing_ = false;
    CloseResult();
    // A stored query counts as evaluated without being run, since saving had already required
    // that. The flags are set after the controls are filled and before the buttons are updated
    // from them.
    isEvaluated_ = isKnown;
    isSaved_ = true;
    UpdateUserDefButtons();
}

// What can be done

QString TfrmDefiniceUsrSql::Query() const { return memSql_->toPlainText(); }

// Only the first characters count, untrimmed: "select 1" passes, but a text that begins with a
// space or a comment does not.
bool TfrmDefiniceUsrSql::IsSelect() const { return Query().startsWith("SELECT", Qt::CaseInsensitive); }

int TfrmDefiniceUsrSql::GroupIndex() const
{
    const QString chosen = cboSkupina_->EditValue().ToText();
    // The search covers only the offered entries but returns the place in kUserExportGroups, not
    // in offered_. If two offered captions were equal, the first would be taken.
    const auto found = std::find_if(offered_.begin(), offered_.end(), [&](int index) { return OfferedGroup(index) == chosen; });
    return found == offered_.end() ? -1 : *found;
}

bool TfrmDefiniceUsrSql::CanSave() const
{
    // SaveUserDefinition indexes kUserExportGroups with GroupIndex(), so the last condition is
    // also what keeps -1 out of it.
    return IsEditable() && isEvaluated_ && !edtFormat_->Text().trimmed().isEmpty() && GroupIndex() >= 0;
}

void TfrmDefiniceUsrSql::UpdateUserDefButtons()
{
    btnVyhodnotit_->setEnabled(IsSelect());
    btnNacist_->setEnabled(!pattern_.trimmed().isEmpty());
    btnUlozit_->setEnabled(isEvaluated_);
    btnExecSql_->setEnabled(IsEditable() && !Query().trimmed().isEmpty() && !IsSelect());
    if (btnExport_) btnExport_->setEnabled(isEvaluated_ && rows_ && !rows_->IsEmpty());
    UpdateToolbar();
}

void TfrmDefiniceUsrSql::UpdateActionStates()
{
    // The base class goes first so that its own settings of these actions do not replace the ones
    // below.
    TfwMDIForm::UpdateActionStates();
    ToolBar().GetAction("actTreeState").SetVisible(false);
    ToolBar().GetEditAction().SetVisible(false);
    ToolBar().GetNewAction().SetEnabled(IsEditable());
    ToolBar().GetSaveAction().SetEnabled(CanSave());
    ToolBar().GetCancelAction().SetEnabled(!isSaved_);
    ToolBar().GetDeleteAction().SetEnabled(IsEditable() && id_);
}

// Storing

void TfrmDefiniceUsrSql::NewRecord()
{
    if (!AskSaveUserDefinition(true)) return;
    ShowUserDefinition(0);
    edtFormat_->setFocus();
}

void TfrmDefiniceUsrSql::SaveRecord()
{
    if (CanSave()) Guarded([this] { SaveUserDefinition(); });
}

void TfrmDefiniceUsrSql::SaveUserDefinition()
{
    const UserExportGroup& group = kUserExportGroups[GroupIndex()];
    ExportFormat format;
    // An id of 0 stands for a new definition; SaveUserExport returns the id that the form keeps
    // from then on.
    format.id = id_;
    format.group = group.group;
    format.subgroup = group.subgroup;
    format.description = edtFormat_->Text().trimmed();
    format.pattern = pattern_;
    format.query = Query();
    id_ = SaveUserExport(format);
    // Reached only if the saving did not throw; AskSaveUserDefinition relies on this flag to tell
    // whether it succeeded.
    isSaved_ = true;
    definitions_->Refresh();
    // The refreshed data set is put back on the saved row, because DeleteRecord asks about the
    // data set's row but deletes by id_; the two must agree.
    definitions_->GetDataSet().Locate("eifId", {id_});
    UpdateUserDefButtons();
}

void TfrmDefiniceUsrSql::CancelRecord()
{
    if (!isSaved_ && Asks(QStringLiteral("Zrušit změny?"))) ShowUserDefinition(id_);
}

void TfrmDefiniceUsrSql::DeleteRecord()
{
    // A new definition has nothing stored, so it ends here without a question.
    if (!id_ || !GetDB().AskDelete(&definitions_->GetDataSet())) return;
    Guarded([this] {
        DeleteUserExport(id_);
        definitions_->Refresh();
        const IfwDEO& left = definitions_->GetDataSet();
        // Shows the row the data set stands on after the refresh, or an empty new definition when
        // none is left.
        ShowUserDefinition(left.IsEmpty() ? 0 : int(left.Value("eifId").ToInt()));
    });
}

// Returns true when the caller may go on. Yes is offered only if the definition can be saved, and
// Cancel only if the caller allows staying.
bool TfrmDefiniceUsrSql::AskSaveUserDefinition(bool canStay)
{
    if (isSaved_ || !IsSelect()) return true;
    const unsigned buttons = (CanSave() ? mbYes : 0u) | mbNo | (canStay ? mbCancel : 0u);
    const DialogResult answer = FwMessageDlg(QStringLiteral("Formát byl změněn. Uložit ?"), DialogType::Confirmation, buttons);
    if (answer == DialogResult::Yes) SaveRecord();
    // After Yes the answer is isSaved_, so a failed saving keeps the user where he is. No lets the
    // changes go, and any other answer means stay.
    return answer == DialogResult::Yes ? isSaved_ : answer == DialogResult::No;
}

void TfrmDefiniceUsrSql::CopyUserDefSql(bool toPattern)
{
    // Only a query that can be opened may become the pattern, so an unevaluated one is tried
    // first, without keeping its rows.
    if (toPattern && !isEvaluated_ && !EvaluateUserSql(false)) return;
    const QString source = toPattern ? Query() : pattern_, target = toPattern ? pattern_ : Query();
    if (source.trimmed().isEmpty()) return;
    // Overwriting is confirmed only when the target holds more than blanks.
    if (!target.trimmed().isEmpty() && !Asks(QStringLiteral("Definovaný dotaz bude přepsán. Opravdu provést ?"))) return;
    if (toPattern)
        pattern_ = source;
    else
        memSql_->setPlainText(source);
    // Set by hand because pattern_ has no control whose change would do it. Loading the pattern
    // into the editor also clears isEvaluated_ through textChanged, while storing the query as the
    // pattern leaves it set.
    isSaved_ = false;
    UpdateUserDefButtons();
}

// Trying it

bool TfrmDefiniceUsrSql::EvaluateUserSql(bool show)
{
    // Cleared first, so that an error or a given-up parameter leaves the query unevaluated.
    isEvaluated_ = false;
    CloseResult();
    try {
        isEvaluated_ = OpenResult();
    } catch (const Error& error) {
        // The error may have come after rows_ was taken over, for example while the columns were
        // being made, so the half-opened result is removed before the message.
        CloseResult();
        FwMessageDlg(show ? error.Text() : QStringLiteral("Chybný dotaz! Nelze vyhodnotit."), DialogType::Error);
    }
    // With show false the run is only a test: the rows are dropped, though isEvaluated_ keeps the
    // outcome.
    if (!show) CloseResult();
    UpdateUserDefButtons();
    return isEvaluated_;
}

// False when the user gives up a question for a parameter.
bool TfrmDefiniceUsrSql::OpenResult()
{
    // A query can be tried before a group is chosen; the first offered group then supplies the
    // trial batch.
    const UserExportGroup& group = kUserExportGroups[GroupIndex() < 0 ? offered_[0] : GroupIndex()];
    const ExportBatch trial = FindTrialBatch(group.group, group.subgroup);
    // The data set stays local until it has opened. A cancelled question or an error frees it, and
    // rows_ remains empty.
    std::unique_ptr<IfwDEO> rows = GetDB().CreateDS(FillStoredQuery(Query(), trial));
    for (int i = 0; i < rows->GetMacroCount(); ++i) {
        QString value;
        const QString name = rows->GetMacroName(i);
        if (!InputTextDlg(windowTitle(), QStringLiteral("Parametr \"%1\"").arg(name), value)) return false;
        rows->SetMacro(name, value);
    }
    // Set only after the questions, so the input dialogs do not appear under an hourglass.
    const CursorGuard busy(CursorKind::Hourglass);
    CheckStoredQuery(rows->GetExpandedSQL()); // a value may have made something else of it
    rows->Open();
    rows_ = std::move(rows);
    resultSource_.SetDataSet(rows_.get());
    grid_->ActiveView()->DataController.CreateAllItems();
    return true;
}

void TfrmDefiniceUsrSql::CloseResult()
{
    // The grid is detached before the rows are freed, since it reads them through resultSource_.
    // Calling this with nothing open does no harm.
    resultSource_.SetDataSet(nullptr);
    rows_.reset();
    grid_->ActiveView()->ClearItems();
}

// Only while the built-in administrator works: he may run anything.
void TfrmDefiniceUsrSql::ExecuteCommand()
{
    const CursorGuard busy(CursorKind::Hourglass);
    // The command may change the data that the grid shows, so the old result is closed before it
    // runs.
    isEvaluated_ = false;
    CloseResult();
    // The text goes out as typed: unlike OpenResult, this neither fills it through FillStoredQuery
    // nor asks for parameters.
    GetDB().ExecSQL(Query());
    UpdateUserDefButtons();
}

void TfrmDefiniceUsrSql::ExportUserResult()
{
    const QString file = AskTargetFile(edtFormat_->Text().trimmed(), "txt");
    if (file.isEmpty()) return;
    const QString chosen = cboOddelovac_->EditValue().ToText();
    // Turns the chosen caption back into its text, so "Středník" gives ";".
    const auto* const separator =
        std::find_if(std::begin(kSeparators), std::end(kSeparators), [&](const auto& known) { return chosen == known.caption; });
    int lines = 0;
    {
        // The block ends the hourglass before the closing message appears. rows_ must be open
        // here; UpdateUserDefButtons enables the button only when it holds rows.
        const CursorGuard busy(CursorKind::Hourglass);
        lines = WriteSeparated(*rows_, separator->text, file);
    }
    FwMessageDlg(FillText("Export úspěšně dokončen,\r\rpřevedeno %d záznamů.", {lines}), DialogType::Information);
}

void TfrmDefiniceUsrSql::ChooseFont()
{
    bool isChosen = false;
    const QFont font = QFontDialog::getFont(&isChosen, memSql_->font(), this);
    if (!isChosen) return;
    memSql_->setFont(font);
    grid_->setFont(font);
}
