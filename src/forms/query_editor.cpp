#include "forms/query_editor.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "controls/grid.h"
#include "controls/page_control.h"
#include "core/app.h"
#include "core/db.h"
#include "core/tools.h"
#include "forms/connection_edit.h"
#include "forms/forms.h"
#include "forms/lang_text_grid.h"
#include "forms/sql_text_edit.h"
#include "forms/text_dialogs.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QClipboard>
#include <QGuiApplication>
#include <QLabel>
#include <QScopedValueRollback>

namespace {

struct CommandField {
    const char* column; // the name of its editor too
    QString TfwSqlCommand::*text;
    const char *caption, *englishCaption;
    unsigned flag; // which shows it; 0: always
    bool inList; // for shared commands too
};
constexpr CommandField kFields[] = {
    {"sqcKeyField", &TfwSqlCommand::KeyField, "Klíčové pole", "Key field", 0, true},
    {"sqcDefParams", &TfwSqlCommand::DefParams, "Výchozí hodnoty", "Default values", 0, true},
    {"sqcListFields", &TfwSqlCommand::ListFields, "Pole seznamu", "List fields", qdListMode, true},
    {"sqcListWidths", &TfwSqlCommand::ListWidths, "Šířky polí", "List field widths", qdListMode, true},
    {"sqcMasterPart", &TfwSqlCommand::MasterPart, "Část nadřízeného", "Master part", qdMasterDetail, false},
    {"sqcDetailPart", &TfwSqlCommand::DetailPart, "Část podřízeného", "Detail part", qdMasterDetail, false},
};
constexpr int kPartLines = 2;
constexpr char kCommandList[] = "sqcID", kConnection[] = "sqc_conID";

QString CaptionOf(const CommandField& field) { return InLanguage(field.caption, field.englishCaption); }
QString ListCaption() { return InLanguage("Výběr", "List"); }

void TellMustBeFilled(const QString& caption)
{
    FwMessageDlg(QStringLiteral("Položka %1 musí být vyplněna!").arg(caption), DialogType::Information);
}

}

TfrmQueryDefinition::TfrmQueryDefinition(TfwQueryDefHelper& helper, unsigned flags)
    : TfwModalForm("frmQueryDefinition")
    , helper_(helper)
    , flags_(flags)
{
    setWindowTitle(InLanguage("Definice SQL dotazu", "SQL query definition"));
    auto* const rows = new QVBoxLayout(this);
    BuildEditors(*rows);
    BuildPages();
    rows->addWidget(pages_, 1);
    for (const auto& [flag, text] : {std::pair(qdForOthers, &HiddenPeopleHint), {qdOfReport, &PickedRecordsHint}}) {
        if (!Has(flag)) continue;
        auto* const hint = new QLabel(text(), this);
        hint->setWordWrap(true);
        rows->addWidget(hint);
    }
    auto* const buttons = new QHBoxLayout;
    BuildButtons(*buttons);
    rows->addLayout(buttons);
    resize(fontMetrics().height() * 60, fontMetrics().height() * 42);
    if (Has(qdListMode))
        LoadCommands(helper.CommandID);
    else
        Show(helper);
    if (Has(qdReadOnly)) {
        fields_->setEnabled(false);
        text_->setReadOnly(true);
    }
    text_->setFocus();
}

TfrmQueryDefinition::~TfrmQueryDefinition()
{
    delete result_; // before its rows
    delete fields_;
}

// Making it

void TfrmQueryDefinition::BuildEditors(QVBoxLayout& rows)
{
    fields_ = new QWidget(this);
    auto* const column = new QVBoxLayout(fields_);
    column->setContentsMargins(0, 0, 0, 0);
    std::vector<Node> nodes;
    if (Has(qdListMode)) {
        commands_.Define({{"id", FieldType::String, 32}, {"name", FieldType::String, 300}, {"uses", FieldType::Integer}});
        commandSource_.SetDataSet(&commands_);
        nodes.push_back(Lookup(kCommandList, ListCaption(), "commands", "id", "name").Set("ImmediatePost", true).Free().Wide());
        auto* const buttons = new QHBoxLayout;
        AddButton(*buttons, *fields_, "spbAdd", InLanguage("Založit nový", "Create new"), [this] { CreateCommand(); });
        rename_ = AddButton(*buttons, *fields_, "spbEdit", InLanguage("Přejmenovat", "Edit current"), [this] { RenameCommand(); });
        copy_ = AddButton(*buttons, *fields_, "spbCopy", InLanguage("Kopírovat", "Copy from current"), [this] { CopyCommand(); });
        delete_ = AddButton(*buttons, *fields_, "spbDel", InLanguage("Smazat", "Delete current"), [this] { DeleteCommand(); });
        buttons->addStretch(1);
        column->addLayout(buttons);
    }
    if (Has(qdConnection)) {
        connections_ = std::make_unique<TfwDataSet>("SELECT conID,conCode FROM _Connections WHERE conValid<>0 ORDER BY conCode",
            TfwDataSetOptions{.keyField = "conID", .editable = false});
        connections_->Refresh();
        connectionSource_.SetDataSet(&connections_->GetDataSet());
        nodes.push_back(Lookup(kConnection, InLanguage("Spojení", "Connection"), "connections", "conID", "conCode").Free());
        nodes.push_back(Button("spbEditConn", InLanguage("Upravit spojení", "Edit connection"), [this] {
            const Variant connection = Editor(kConnection)->EditValue();
            if (!connection.IsNull() && EditConnectionByID(connection.ToText())) outside_.reset();
        }));
    }
    for (const CommandField& field : kFields)
        if ((!field.flag || Has(QueryDefFlag(field.flag))) && (field.inList || !Has(qdListMode)))
            nodes.push_back(
                (field.inList ? Text(field.column, CaptionOf(field)) : Notes(field.column, CaptionOf(field), kPartLines)).Free());
    FormBuilder builder([this](const QString& name) { return name == "commands" ? &commandSource_ : &connectionSource_; });
    column->insertWidget(0, builder.Build(Group("", InLanguage("Příkaz", "Command"), nodes), fields_));
    if (Has(qdListMode))
        Editor(kCommandList)->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { CommandChosen(); }); };
    rows.addWidget(fields_);
}

void TfrmQueryDefinition::BuildPages()
{
    pages_ = new TfwPageControl(this);
    const auto addPage = [this](const char* name, const QString& caption, QWidget* content) {
        auto* const page = new TfwTabSheet(pages_);
        page->setObjectName(name);
        page->SetCaption(caption);
        auto* const rows = new QVBoxLayout(page);
        rows->setContentsMargins(0, 0, 0, 0);
        rows->addWidget(content);
        page->SetPageControl(pages_);
    };
    text_ = new SqlTextEdit;
    text_->setObjectName("mmoCommand");
    result_ = new TfwGrid;
    result_->setObjectName("grdResult");
    result_->AddView("TfwGridDBTableView", "grdResultView").DataController.SetDataSource(&resultSource_);
    GetForms()->SetupBrowseGrid(*result_);
    addPage("tabQuery", InLanguage("SQL dotaz", "SQL Query"), text_);
    addPage("tabResult", InLanguage("Výsledek SQL dotazu", "SQL Query Result"), result_);
    pages_->OnPageChanging = [this](TfwPageControl& pages, TfwTabSheet& next) {
        bool ran = pages.indexOf(&next) == 0;
        if (!ran) Guarded([&] { ran = Run(); });
        return ran;
    };
}

void TfrmQueryDefinition::BuildButtons(QBoxLayout& row)
{
    AddButton(row, *this, "btnCopy", InLanguage("Doplnit hodnoty a zkopírovat do schránky", "Fill params and copy to clipboard"),
        [this] { CopyFilled(); });
    row.addStretch(1);
    TfwButton* const clear = AddButton(row, *this, "btnDelete", InLanguage("Vymazat", "Clear"), [this] { ClearCommand(); });
    TfwButton* const save = AddButton(row, *this, "btnOK", InLanguage("&Uložit", "&Save"), [this] { Save(); });
    AddButton(row, *this, "btnCancel", InLanguage("&Storno", "&Cancel"), [this] { reject(); });
    for (TfwButton* button : {clear, save}) button->setEnabled(!Has(qdReadOnly));
}

// The command in its editors

CustomEdit* TfrmQueryDefinition::Editor(const char* column) const { return dynamic_cast<CustomEdit*>(FindControl(*fields_, column)); }

void TfrmQueryDefinition::Show(const TfwSqlCommand& command)
{
    for (const CommandField& field : kFields)
        if (CustomEdit* const edit = Editor(field.column)) edit->SetEditValue(command.*field.text);
    if (CustomEdit* const connection = Editor(kConnection)) connection->SetEditValue(command.ConnectionID);
    text_->setPlainText(command.Command);
    shown_ = command;
    shown_ = Entered(); // as the editors give it back
}

// What isn't shown stays as it is.
TfwSqlCommand TfrmQueryDefinition::Entered() const
{
    TfwSqlCommand command = shown_;
    for (const CommandField& field : kFields)
        if (CustomEdit* const edit = Editor(field.column)) command.*field.text = edit->Text().trimmed();
    if (CustomEdit* const connection = Editor(kConnection)) command.ConnectionID = connection->EditValue();
    command.Command = text_->toPlainText().trimmed();
    return command;
}

bool TfrmQueryDefinition::HasAll()
{
    const TfwSqlCommand command = Entered();
    const auto needs = [](bool missing, const QString& caption) {
        if (missing) TellMustBeFilled(caption);
        return !missing;
    };
    return needs(Has(qdListMode) && Chosen().isEmpty(), ListCaption())
        && needs(command.Command.isEmpty(), InLanguage("SQL dotaz", "SQL Query"))
        && needs(!Has(qdKeyOptional) && command.KeyField.isEmpty(), CaptionOf(kFields[0]))
        && needs(Has(qdListMode) && command.ListFields.isEmpty(), CaptionOf(kFields[2]));
}

// A query that can't be asked for its columns here may have any.
bool TfrmQueryDefinition::GivesKey()
{
    const TfwSqlCommand command = Entered();
    if (Has(qdKeyOptional) || !command.ConnectionID.IsNull()) return true;
    const CursorGuard cursor;
    try {
        const std::unique_ptr<IfwDEO> query = MakeQuery(true);
        if (!query->GetStatements().GetText().isEmpty()) return true;
        for (const QString& name : CollectMacroNames(query->GetBaseSQL()))
            if (query->GetMacro(name).isEmpty()) query->SetMacro(name, "NULL");
        query->GetSQLIntf().SetFieldsOnly(true);
        query->MakeFields();
        if (query->FindField(command.KeyField)) return true;
    } catch (const Error&) {
        return true;
    }
    FwMessageDlg(InLanguage("Klíčové pole „%1“ dotaz nevrací.", "The query has no key field \"%1\".").arg(command.KeyField),
        DialogType::Information);
    return false;
}

void TfrmQueryDefinition::Save()
{
    if (!HasAll() || !GivesKey()) return;
    const bool changed = Changed();
    const TfwSqlCommand command = Entered();
    if (Has(qdListMode)) {
        if (changed) WriteCommand(Chosen(), command, true);
        helper_.CommandID = Chosen();
    } else {
        if (helper_.CommandID.IsNull()) helper_.CommandID = helper_.DeletedID.isEmpty() ? CreateGuidID() : helper_.DeletedID;
        helper_.MarkDeleted(false);
        helper_.Modified = helper_.Modified || changed;
    }
    static_cast<TfwSqlCommand&>(helper_) = command;
    accept();
}

void TfrmQueryDefinition::ClearCommand()
{
    if (Has(qdListMode)) { // the owner has none now; the command itself stays
        helper_.Clear(false);
        helper_.CommandID = {};
    } else
        helper_.MarkDeleted(true);
    accept();
}

void TfrmQueryDefinition::reject()
{
    if (!Changed()) return TfwModalForm::reject();
    const DialogResult answer = FwMessageDlg(QStringLiteral("Přejete si uložit změny?"), DialogType::Confirmation, mbYesNoCancel);
    if (answer == DialogResult::Yes) return Guarded([this] { Save(); });
    if (answer == DialogResult::No) TfwModalForm::reject();
}

bool TfrmQueryDefinition::SettleChanges()
{
    if (chosen_.isEmpty() || !Changed()) return true;
    const DialogResult answer = FwMessageDlg(QStringLiteral("Přejete si uložit změny?"), DialogType::Confirmation, mbYesNoCancel);
    if (answer == DialogResult::Yes) WriteCommand(chosen_, Entered(), true);
    return answer == DialogResult::Yes || answer == DialogResult::No;
}

// Shared commands

QString TfrmQueryDefinition::Chosen() const { return Editor(kCommandList)->EditValue().ToText(); }

void TfrmQueryDefinition::LoadCommands(const Variant& chosen)
{
    const SqlResult result = GetDB().Run("SELECT S.sqcID,COALESCE(dbo.ObjectText(@type,S.sqcID,@language),S.sqcID),"
            + CountUses("sqcID", "S.sqcID") + " FROM _SqlCommands S WHERE S.sqcList=1 AND S.sqcValid<>0"
            + (Has(qdConnection) ? "" : " AND (S.sqc_conID IS NULL OR S.sqcID=@own)") + " ORDER BY 2",
        {{"type", obt::kSqlCommand}, {"language", GetApp().GetLanguageID()}, {"own", helper_.CommandID}});
    const ResultSet& rows = result.sets.at(0);
    commands_.Close();
    commands_.EmptyTable();
    for (int row = 0; row < rows.Rows(); ++row)
        commands_.AppendRow({rows.At(row, 0).ToText().trimmed(),
            QStringLiteral("%1 (%2)").arg(rows.At(row, 1).ToText(), rows.At(row, 2).ToText()), rows.At(row, 2)});
    commands_.Open();
    {
        const QScopedValueRollback guard(choosing_, true);
        Editor(kCommandList)->SetEditValue(chosen);
    }
    ShowChosen();
}

void TfrmQueryDefinition::ReloadCommands()
{
    const TfwSqlCommand entered = Entered(), before = shown_;
    LoadCommands(chosen_);
    Show(entered);
    shown_ = before;
}

void TfrmQueryDefinition::CommandChosen()
{
    if (choosing_ || Chosen() == chosen_) return;
    const QScopedValueRollback guard(choosing_, true);
    const QString wanted = Chosen();
    bool settled = false;
    Guarded([&] { settled = SettleChanges(); });
    Editor(kCommandList)->SetEditValue(settled ? wanted : chosen_);
    if (settled) ShowChosen();
}

void TfrmQueryDefinition::ShowChosen()
{
    chosen_ = Chosen();
    TfwSqlCommand command;
    ReadCommand(chosen_.isEmpty() ? Variant() : Variant(chosen_), command);
    Show(command);
    const bool isKnown = commands_.Locate("id", {chosen_});
    rename_->setEnabled(isKnown);
    copy_->setEnabled(isKnown);
    delete_->setEnabled(isKnown && commands_.Value("uses") == 0);
}

void TfrmQueryDefinition::CreateCommand()
{
    if (!SettleChanges()) return;
    TfrmMultilangAdd names(InLanguage("Název výběru", "Name of the list"));
    if (!names.Execute()) return;
    const QString id = CreateGuidID();
    const bool created = GetDB().RunInTransaction([&] {
        WriteCommand(id, {}, true);
        return GetDB().GetLangTexts(obt::kSqlCommand, id, false, names.GetTexts());
    });
    if (created) LoadCommands(id);
}

void TfrmQueryDefinition::RenameCommand()
{
    const LangTextsByPlace stored = ReadLangTexts(obt::kSqlCommand, chosen_);
    std::vector<TfwLangText> known;
    for (const auto& [place, text] : stored) known.push_back(text);
    TfrmMultilangAdd names(InLanguage("Název výběru", "Name of the list"), known);
    if (!names.Execute()) return;
    LangTextsByPlace texts;
    for (const TfwLangText& text : names.GetTexts()) texts[{chosen_, text.language}] = text;
    SaveLangTexts(obt::kSqlCommand, stored, texts, LangTextKinds().subspan(1, 1));
    ReloadCommands();
}

void TfrmQueryDefinition::CopyCommand()
{
    if (!SettleChanges()) return;
    const QString id = CreateGuidID();
    GetDB().RunInTransaction([&] {
        TfwSqlCommand command;
        ReadCommand(chosen_, command);
        command.MasterPart = command.DetailPart = QString();
        WriteCommand(id, command, true);
        GetDB().Run("INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLastUpdated) SELECT lnt_obtID,lnt_lngID,@id,"
                    "LEFT(lntShortText,248)+' - copy',GETDATE() FROM _LangText WHERE lnt_obtID=@type AND lntObjectID=@from",
            {{"id", id}, {"type", obt::kSqlCommand}, {"from", chosen_}});
        return true;
    });
    LoadCommands(id);
}

void TfrmQueryDefinition::DeleteCommand()
{
    const bool deleted = GetDB().RunInTransaction([&] {
        const std::vector<SqlParameter> of{{"id", chosen_}, {"type", obt::kSqlCommand}};
        if (GetDB().Value("SELECT " + CountUses("sqcID", "@id"), of).ToInt() > 0) return false; // since the list was read
        GetDB().Run("DELETE FROM _SqlCommands WHERE sqcID=@id DELETE FROM _LangText WHERE lnt_obtID=@type AND lntObjectID=@id", of);
        return true;
    });
    if (deleted) {
        shown_ = Entered();
        return LoadCommands(helper_.CommandID);
    }
    ReloadCommands();
    FwMessageDlg(InLanguage("Výběr se už používá, nelze jej odstranit.", "The list is in use, it cannot be deleted."), DialogType::Warning);
}

// Trying it

std::unique_ptr<IfwDEO> TfrmQueryDefinition::MakeQuery(bool here)
{
    const TfwSqlCommand command = Entered();
    if (const QString id = command.ConnectionID.ToText(); !here && !id.isEmpty() && (!outside_ || outsideID_ != id)) {
        outside_ = GetDB().ConnectFactoryByID(id);
        outsideID_ = id;
    }
    std::unique_ptr<IfwDEO> query = here || command.ConnectionID.IsNull() ? GetDB().CreateDS() : outside_->CreateDS();
    QString text = command.Command;
    text.replace("#MDPART#", command.MasterPart, Qt::CaseInsensitive);
    for (const char* const ofCaller : {"#ExtraFilter#", "#CtxFilter#"}) text.replace(ofCaller, "", Qt::CaseInsensitive); // who opens a list
    query->SetSQL(query->SplitStatements(GetTools().ReplaceMacros(text)));
    query->SetMacros(command.DefParams);
    return query;
}

bool TfrmQueryDefinition::Run()
{
    const CursorGuard cursor;
    TfwGridView& view = *result_->ActiveView();
    view.ClearItems();
    resultSource_.SetDataSet(nullptr);
    rows_ = MakeQuery(false);
    rows_->Reopen(false);
    resultSource_.SetDataSet(rows_.get());
    view.DataController.CreateAllItems();
    return true;
}

void TfrmQueryDefinition::CopyFilled() { QGuiApplication::clipboard()->setText(MakeQuery(true)->GetExpandedSQL()); }
