/*
 * Lets the user pick an import schema, adjust what it leaves open, choose a source and run the
 * import, with the protocol shown beside the parameters. Choosing a schema reads it into schema_,
 * which then decides the visible panels, the values in the editors, the kind of source and whether
 * the import button works. Edits stay in the editors until Import() writes them to importSchema
 * and reads the schema back, so the run works from stored values. The row range and the column
 * positions are not stored; they go straight into the ImportSource. The pick lists must exist
 * before the editors are built and must outlive those that read them.
 */
#include "imports/screens/import_page.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/form_builder.h"
#include "controls/lists.h"
#include "controls/look.h"
#include "core/app.h"
#include "core/db.h"
#include "exports/screens/parts.h"
#include "forms/input_dialogs.h"
#include "forms/mdi_form.h"
#include "forms/modal_form.h"
#include "forms/open_file.h"
#include "imports/batches.h"
#include "imports/data_types.h"
#include "imports/procedures.h"
#include "imports/schema_rules.h"
#include "imports/screens/run_progress.h"
#include "imports/screens/staged_rows.h"
#include "payroll/calc/log.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/wage_code_inputs.h"
#include "payroll/screens/month_detail.h"
#include "reports/printing/data_preview.h"
#include "shell/guard.h"
#include <QDir>
#include <QFileInfo>
#include <QKeyEvent>
#include <QLabel>
#include <QPlainTextEdit>

namespace {

constexpr int kParametersWidth = 420;
constexpr int kLastRow = 99999;

constexpr std::pair<const char*, const char*> kSeparators[] = {{"TAB", "T"}, {";", ";"}, {",", ","}, {"|", "|"}}; // shown, stored
constexpr std::pair<const char*, const char*> kQuotes[] = {{"nic", "0"}, {"\"", "\""}};

// Editors bear their panel's name, too.
constexpr char kSchema[] = "pnlSchemaisaId", kSeparator[] = "pnlFormatTXDisaTxdOddelovac", kQuote[] = "pnlFormatTXDisaTxdUvozovac",
               kHeader[] = "pnlFormatTXDisaTxdZahlavi", kFirstRow[] = "pnlFormatXLSgrpFormatXlsN1",
               kLastRowOf[] = "pnlFormatXLSgrpFormatXlsN2", kNumbers[] = "pnlKdoKdaisaKdoKda", kCode[] = "pnlVyberKodisa_mdkodId",
               kPeriod[] = "pnlVyberObdisa_obdId", kHeaderOfRpv[] = "pnlMorvikRPVisaTxdZahlavi", kEmployeeAt[] = "pnlMorvikRPVposCisZam",
               kMinutesAt[] = "pnlMorvikRPVposNormoMin", kOperationAt[] = "pnlMorvikRPVposKodOperace",
               kChangeAt[] = "pnlMorvikRPVposIndZmeny", kExcluded[] = "pnlMorvikRPVisaParam1", kMarks[] = "pnlMorvikRPVisaParam2";
// The destructor deletes exactly these editors, so another editor bound to an entry of lists_ has
// to be added here.
constexpr const char* kLists[] = {kSchema, kCode, kPeriod}; // editors that choose from lists

// The editor holds the shown half of a pair; ShownSign() and StoredSign() translate between it and
// the database.
Node SignChoice(const char* name, const char* caption, std::span<const std::pair<const char*, const char*>> signs)
{
    QStringList shown;
    for (const auto& sign : signs) shown.append(QString::fromUtf8(sign.first));
    return Choice(name, QString::fromUtf8(caption), shown).Free().Set("ImmediatePost", true);
}

// Stored "T" gives "TAB" and stored "0" gives "nic" for a quote. A sign that the table lacks gives
// null, which leaves the choice empty.
Variant ShownSign(std::span<const std::pair<const char*, const char*>> signs, const QString& stored)
{
    const auto sign = std::ranges::find_if(signs, [&](const auto& one) { return stored == QLatin1StringView(one.second); });
    return sign == signs.end() ? Variant() : Variant(sign->first);
}

// The reverse of ShownSign(): "TAB" gives "T". An empty choice matches no pair and so gives null.
Variant StoredSign(std::span<const std::pair<const char*, const char*>> signs, const QString& shown)
{
    const auto sign = std::ranges::find_if(signs, [&](const auto& one) { return shown == QString::fromUtf8(one.first); });
    return sign == signs.end() ? Variant() : Variant(sign->second);
}

// The least value differs by use: a count of header lines may be 0, while rows and positions are
// counted from 1.
Node WholeFrom(const char* name, const char* caption, int least, int most)
{
    return Edit("TfwSpinEditProperties", name, QString::fromUtf8(caption))
        .Free()
        .Set("MinValue", least)
        .Set("MaxValue", most)
        .Set("ImmediatePost", true);
}

// The schema of the latest import
Variant LastImportedSchema()
{
    // The id found may belong to a schema that is no longer listed; ShowSchemas() then falls back
    // to the first one.
    return GetDB().Value("SELECT TOP 1 eipFkId FROM eiParams INNER JOIN eiFormats ON eifId=eip_eifId WHERE eifSkupina='IMPORT' ORDER BY "
                         "eipDatExp DESC");
}

// For the built-in administrator
void ShowStagedRows(const StagedRows& staged)
{
    // The columns are taken from the first row's schema, so without rows there is nothing to
    // define the table by.
    if (staged.rows.empty()) return;
    MemTable table;
    std::vector<FieldDef> columns{{"CisRad", FieldType::Integer}};
    for (const ImportField& field : staged.rows.front().schema.fields) columns.push_back({field.name, FieldType::Variant});
    table.Define(std::move(columns));
    table.Open();
    for (const ImportRow& row : staged.rows) {
        // The line number goes first because CisRad is the first column defined; the cells follow
        // in the order of the schema's fields.
        std::vector<Variant> cells{row.line};
        cells.insert(cells.end(), row.cells.begin(), row.cells.end());
        table.AppendRow(std::move(cells));
    }
    table.Resync();
    ShowXDataPreview(table);
}

}

// The source is declared after the data and is therefore destroyed before the data set it points
// to.
ImportPage::PickList::PickList(const QString& sql, const QString& keyField)
    : data(sql, {.keyField = keyField, .editable = false})
{
    data.Refresh();
    source.SetDataSet(&data.GetDataSet());
}

// Making it

ImportPage::ImportPage(TfwMDIForm& form, QWidget& page)
    : form_(form)
    , page_(page)
{
    // The lists come before BuildParameters(), whose form builder looks them up by name with at(),
    // which throws for a name not added yet.
    AddList("schemas", ImportSchemasSQL(), "isaId");
    // The condition 1=0 keeps this list empty until ShowSchemaParams() puts in the code type of
    // the chosen schema.
    AddList("importCodes", EnteredWageCodesSQL("1=0"), "mdkodId");
    AddList("importPeriods",
        "SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM cisObdobi WHERE (obdStav>0 OR obdAktualni=1) AND obdId>201800 "
        "ORDER BY obdId DESC",
        "obdId");
    auto* const parts = new QHBoxLayout(&page);
    parts->addWidget(BuildParameters(&page));
    // The stretch gives all spare width to the protocol; the parameters keep their fixed width.
    parts->addWidget(BuildProtocol(&page), 1);
}

ImportPage::~ImportPage()
{
    // The page is only referenced here and its widgets can outlive this object, while lists_ goes
    // with it. Deleting the lookups first keeps them from pointing into destroyed sources. An
    // editor that is not found gives a null pointer, and deleting that does nothing.
    for (const char* const name : kLists) delete FindControl(page_, name); // they read lists of this page
}

void ImportPage::AddList(const char* name, const QString& sql, const char* keyField)
{
    lists_[name] = std::make_unique<PickList>(sql, keyField);
}

CustomEdit& ImportPage::Editor(const char* name) const { return RequireControl<CustomEdit>(page_, name); }

QWidget* ImportPage::BuildParameters(QWidget* parent)
{
    const auto choice = [](const char* name, const char* caption, const char* list, const char* key, const char* shown) {
        return Lookup(name, QString::fromUtf8(caption), list, key, shown).Free().Wide().Set("ImmediatePost", true);
    };
    // Built without items, because the caption of the first one depends on the data type;
    // ShowSchemaParams() fills them in.
    const Node numbers = Edit("TfwRadioGroupProperties", "isaKdoKda", {}).Free().Wide();
    // An editor is later found by its group's name followed by its own. That is why isaTxdZahlavi
    // can occur in two groups: one becomes kHeader, the other kHeaderOfRpv. Renaming a group or an
    // editor here means changing the constants above as well.
    const std::vector<Node> groups = {
        Group("pnlSchema", "",
            {choice("isaId", "Schéma", "schemas", "isaId", "isaNazev"), Text("isaTypDat", "Typ dat").Free().Wide().ReadOnly(),
                Text("isaFormat", "Format zdrojových dat").Free().Wide().ReadOnly()}),
        Group("pnlFormatTXD", " Parametry textového formátu ",
            {SignChoice("isaTxdOddelovac", "Oddělovač položek", kSeparators).Wide(),
                SignChoice("isaTxdUvozovac", "Uvození znakových položek", kQuotes).Wide(),
                WholeFrom("isaTxdZahlavi", "Počet řádků záhlaví", 0, kLastRow).Wide()}),
        Group("pnlFormatXLS", " Parametry formátu XLS ",
            {WholeFrom("grpFormatXlsN1", "Rozsah importovaných řádků od", 1, kLastRow).Wide(),
                WholeFrom("grpFormatXlsN2", "do", 1, kLastRow).Wide()}),
        Group("pnlKdoKda", " Číslo zaměstnance vázat na ", {numbers}),
        Group("pnlVyberKod", "Výběr kódu", {Prompted(choice("isa_mdkodId", "", "importCodes", "mdkodId", "KodNazev"), "<vyberte kód>")}),
        Group("pnlVyberObd", "Výběr období", {choice("isa_obdId", "", "importPeriods", "obdId", "Obdobi")}),
        Group("pnlMorvikRPV", " Parametry RPV (pozice, podmínky)",
            {WholeFrom("isaTxdZahlavi", "Počet řádků záhlaví", 0, kLastRow).Wide(),
                WholeFrom("posCisZam", "Číslo zaměstnance", 1, kLastRow).Wide(),
                WholeFrom("posNormoMin", "Normominuty", 1, kLastRow).Wide(), WholeFrom("posKodOperace", "Kód operace", 1, kLastRow),
                Text("isaParam1", "").Free().Hint(QStringLiteral("Seznam vyloučených kódů operací")),
                WholeFrom("posIndZmeny", "Indikace změny", 1, kLastRow),
                Text("isaParam2", "").Free().Hint(QStringLiteral("Seznam prvních znaků indikace změny"))}),
    };
    auto* const panel = new QWidget(parent);
    panel->setObjectName("pnlParams");
    panel->setFixedWidth(ForLetters(kParametersWidth));
    QBoxLayout& rows = Filled(*panel);
    FormBuilder builder([this](const QString& name) { return &lists_.at(name)->source; });
    for (const Node& group : groups) rows.addWidget(builder.Build(group, panel));
    auto* const buttons = new QHBoxLayout;
    btnShowData_ = AddButton(*buttons, *panel, "btnShowData", "Z&obraz data", [this] { ShowData(); });
    btnImport_ = AddButton(*buttons, *panel, "btnImport", "&Import", [this] { Import(); });
    btnImport_->setAutoDefault(true); // Enter presses it
    rows.addLayout(buttons);
    rows.addStretch(1);

    // ShowSchemas() sets the value itself and then calls ChooseSchema(); without the flag the
    // schema would be read and checked twice, and its warnings could appear twice.
    Editor(kSchema).OwnProperties().OnEditValueChanged = [this](CustomEdit&) {
        if (!isShowing_) Guarded([this] { ChooseSchema(); });
    };
    // Keeps the range from ending before it begins. With rows 1 to 5, changing the first to 10
    // raises the last to 10 and then makes 10 its least value. The value is raised before the
    // limit, so the last row is not left below its own minimum. Lowering the first row only lowers
    // the limit.
    Editor(kFirstRow).OwnProperties().OnEditValueChanged = [this](CustomEdit& first) {
        CustomEdit& last = Editor(kLastRowOf);
        if (last.EditValue().ToInt() < first.EditValue().ToInt()) last.SetEditValue(first.EditValue());
        last.OwnProperties().Find("MinValue")->Set(first.EditValue());
    };
    return panel;
}

QWidget* ImportPage::BuildProtocol(QWidget* parent)
{
    auto* const panel = new QWidget(parent);
    QBoxLayout& rows = Filled(*panel);
    memProtokol_ = new QPlainTextEdit(panel);
    memProtokol_->setObjectName("memProtokol");
    memProtokol_->setReadOnly(true);
    // Each line of the protocol stays on one line and long ones scroll sideways.
    memProtokol_->setLineWrapMode(QPlainTextEdit::NoWrap);
    // Sends the keys pressed in the protocol through eventFilter(), so searching works only while
    // the protocol has the focus.
    memProtokol_->installEventFilter(this);
    auto* const caption = new QLabel("Protokol o importu", panel);
    caption->setBuddy(memProtokol_);
    progress_ = new RunProgress(panel);
    rows.addWidget(caption);
    rows.addWidget(memProtokol_, 1);
    rows.addWidget(progress_);
    return panel;
}

void ImportPage::SetFocus() { Editor(kSchema).Input()->setFocus(); }

void ImportPage::SetEditable(bool editable)
{
    isEditable_ = editable;
    UpdateImportButton();
}

// The two conditions change independently: isEditable_ is set from outside, canImport_ follows the
// chosen schema. Whoever changes either has to call this.
void ImportPage::UpdateImportButton() { btnImport_->setEnabled(isEditable_ && canImport_); }

// Choosing a schema

void ImportPage::ShowSchemas()
{
    TfwDataSet& schemas = lists_.at("schemas")->data;
    schemas.Refresh();
    lists_.at("importPeriods")->data.Refresh(); // a month may have been closed
    // The order of preference is the schema already chosen, then the one imported last, then the
    // first in the list. With an empty list the choice becomes null and ChooseSchema() leaves the
    // import forbidden.
    Variant chosen = Editor(kSchema).EditValue();
    if (chosen.IsNull()) chosen = LastImportedSchema();
    if (!schemas.GetDataSet().Locate("isaId", {chosen})) {
        schemas.GetDataSet().First();
        chosen = schemas.IsEmpty() ? Variant() : schemas.GetDataSet().Value("isaId");
    }
    // The change event is muted and ChooseSchema() called outright, so the schema is read again
    // exactly once even if the same one stays chosen; its stored parameters may differ by now.
    isShowing_ = true;
    Editor(kSchema).SetEditValue(chosen);
    isShowing_ = false;
    ChooseSchema();
}

void ImportPage::ChooseSchema()
{
    // Importing stays forbidden unless CanImport() below agrees, which also covers the case of no
    // schema chosen.
    canImport_ = false;
    const int chosen = int(Editor(kSchema).EditValue().ToInt());
    // Has to be compared before schema_ is overwritten two lines below.
    const bool isAnother = chosen != schema_.id;
    if (chosen > 0) {
        schema_ = ReadImportSchema(chosen);
        // The row range belongs to the page, not to the schema, so it survives a repeated reading
        // of the same schema and starts anew for another. The first row is reset before the last:
        // from 10 to 20, setting the first to 1 lowers the least value of the last to 1, and only
        // then does 1 fit there.
        if (isAnother)
            for (const char* const row : {kFirstRow, kLastRowOf}) Editor(row).SetEditValue(1);
        // Comes before the check, which may open a message, so that the page already shows the
        // schema the message is about.
        ShowSchemaParams();
        canImport_ = CanImport();
    }
    UpdateImportButton();
}

void ImportPage::ShowSchemaParams()
{
    // Stays null for the other formats and for a procedure that FindProcedure() does not know; the
    // settings are then None and add no panel.
    const UserProcedure* const own = schema_.format == ImportFormat::Procedure ? FindProcedure(schema_.procedure) : nullptr;
    const auto settings = own ? own->settings : UserProcedure::None;
    const TTypDat& type = schema_.Type();
    const bool isDelimited = schema_.format == ImportFormat::Delimited;
    // A panel can be called for by the format or by the settings of a user procedure. A Workbook
    // schema shows the row range, and so does a Procedure schema whose settings are SheetRows.
    const std::pair<const char*, bool> panels[] = {
        {"pnlFormatTXD", isDelimited || schema_.format == ImportFormat::FixedWidth || settings == UserProcedure::HeaderLines},
        {"pnlFormatXLS", schema_.format == ImportFormat::Workbook || settings == UserProcedure::SheetRows},
        {"pnlKdoKda", type.isOfPersons || type.wageCodes > 0}, {"pnlVyberKod", schema_.AsksForWageCode()},
        {"pnlVyberObd", schema_.AsksForPeriod()}, {"pnlMorvikRPV", settings == UserProcedure::Positions}};
    for (const auto& [panel, isShown] : panels) RequireControl(page_, panel).setVisible(isShown);
    // Fixed-width files share this panel for their header lines, but their items are not split by
    // a separator, so these two are only disabled.
    for (const char* const sign : {kSeparator, kQuote}) Editor(sign).setEnabled(isDelimited);
    // The item values are those of EmployeeNumber, the same numbers that FillParams() sets and
    // StoreParams() writes. The items have to be in place before a value is chosen among them.
    dynamic_cast<TfwCustomRadioGroup&>(Editor(kNumbers)).GetProperties().Items =
        std::vector<RadioItem>{{FillText("osobní číslo%s", {QString(type.isOfPersons ? "" : " (PPP)")}), int(EmployeeNumber::OfPerson)},
            {QStringLiteral("číslo prac.poměru"), int(EmployeeNumber::OfEmployment)}};
    // The codes are reloaded for this data type before FillParams() sets the stored code, so the
    // lookup has the row it needs to show.
    TfwDataSet& codes = lists_.at("importCodes")->data;
    codes.SetSQL(EnteredWageCodesSQL(QStringLiteral("mdkodTyp=%1").arg(type.wageCodes)));
    codes.Refresh();
    FillParams();
}

void ImportPage::FillParams()
{
    IfwDEO& stored = lists_.at("schemas")->data.GetDataSet();
    // The separator and the quote are read from this row of the list rather than from schema_, so
    // the list must stand on the chosen schema.
    stored.Locate("isaId", {schema_.id});
    // Finds the description of a number in a shared code list: list 50 describes data types, list
    // 51 formats.
    const auto textOf = [](int list, int number) {
        return ShdGlob().Lists().Get(QStringLiteral("cis%1").arg(list)).GetDataSet().LookupValue("cisNumKod", {number}, "cisPopis");
    };
    // An id of 0 or less means that nothing is set; null leaves the lookup empty instead of
    // seeking a row with that id.
    const auto key = [](int id) { return id > 0 ? Variant(id) : Variant(); };
    // Hidden editors are filled too, because StoreParams() writes back most of them whatever is
    // shown. Both header editors get the same count. The positions return to the values of a fresh
    // RpvColumns each time, as no schema keeps them.
    const std::pair<const char*, Variant> values[] = {{"pnlSchemaisaTypDat", textOf(50, schema_.dataType)},
        {"pnlSchemaisaFormat", textOf(51, int(schema_.format))},
        {kSeparator, ShownSign(kSeparators, stored.Value("isaTxdOddelovac").ToText())},
        {kQuote, schema_.format == ImportFormat::Delimited ? ShownSign(kQuotes, stored.Value("isaTxdUvozovac").ToText()) : Variant()},
        {kHeader, schema_.headerLines}, {kHeaderOfRpv, schema_.headerLines}, {kNumbers, int(schema_.numbers)},
        {kCode, key(schema_.wageCode)}, {kPeriod, key(schema_.period)}, {kExcluded, schema_.param1}, {kMarks, schema_.param2},
        {kEmployeeAt, RpvColumns().employee}, {kMinutesAt, RpvColumns().minutes}, {kOperationAt, RpvColumns().operation},
        {kChangeAt, RpvColumns().change}};
    for (const auto& [name, value] : values) Editor(name).SetEditValue(value);
}

bool ImportPage::CanImport() const
{
    // The endings follow the Czech number: one missing item gives "importované položky", more give
    // "importovaných položek".
    if (const int unplaced = CountUnplaced(schema_); unplaced > 0) {
        const bool isOne = unplaced == 1;
        FwMessageDlg(
            FillText("Chybí lokalizace importovan%s polož%s.", {QString::fromUtf8(isOne ? "é" : "ých"), QString(isOne ? "ky" : "ek")}),
            DialogType::Warning);
        return false;
    }
    if (schema_.format != ImportFormat::Procedure) return true;
    // An empty text means that the procedure suits the data type; otherwise the text is shown and
    // the import stays forbidden.
    const QString problem = CheckUserProcedure(schema_.procedure, schema_.dataType);
    if (!problem.isEmpty()) FwMessageDlg(problem, DialogType::Information);
    return problem.isEmpty();
}

void ImportPage::StoreParams() const
{
    // isHidden() asks about the panel itself; isVisible() would also be false whenever the page
    // around it is not on display, and the wrong header editor would be read.
    const bool isOfRpv = !RequireControl(page_, "pnlMorvikRPV").isHidden();
    const auto value = [this](const char* name) { return Editor(name).EditValue(); };
    // Every listed column is overwritten, including those whose panels are hidden; these get back
    // what FillParams() put into the editors. The quote of a format other than Delimited is thus
    // stored as null.
    GetDB().Run("UPDATE importSchema SET isaTxdOddelovac=@separator, isaTxdUvozovac=@quote, isaTxdZahlavi=@header, isaKdoKda=@numbers, "
                "isa_mdkodId=@code, isa_obdId=@period, isaParam1=@excluded, isaParam2=@marks WHERE isaId=@id",
        {{"separator", StoredSign(kSeparators, value(kSeparator).ToText())}, {"quote", StoredSign(kQuotes, value(kQuote).ToText())},
            {"header", value(isOfRpv ? kHeaderOfRpv : kHeader)}, {"numbers", value(kNumbers)}, {"code", value(kCode)},
            {"period", value(kPeriod)}, {"excluded", value(kExcluded)}, {"marks", value(kMarks)}, {"id", schema_.id}});
}

// The source

QString ImportPage::ChooseSourceFile(const QString& proposed) const
{
    // A filter is made of pairs divided by bars: the caption shown, then its patterns.
    constexpr char kAll[] = "Všechny soubory (*.*)|*.*", kTexts[] = "Textové soubory (*.txt;*.csv)|*.txt;*.csv|Všechny soubory (*.*)|*.*",
                   kSheets[] = "Tabulka xls (*.xls;*.xlsx)|*.xls;*.xlsx";
    const bool isText = schema_.format == ImportFormat::Delimited || schema_.format == ImportFormat::FixedWidth;
    // The proposed path is passed on only if its folder still exists; a source on a removed drive
    // would otherwise give the dialog a folder that is not there.
    return GetObserver().AskFile({.filter = QString::fromUtf8(isText                 ? kTexts
                                          : schema_.format == ImportFormat::Workbook ? kSheets
                                                                                     : kAll),
        .folder = QFileInfo(proposed).dir().exists() ? proposed : QString(),
        .title = QStringLiteral("Vyberte soubor pro import")});
}

// Only opens a file for viewing; the choice is not remembered for Import(), which asks again.
void ImportPage::ShowData()
{
    const QString file = ChooseSourceFile(LastSource(schema_));
    if (!file.isEmpty()) OpenFileOutside(file, QStringLiteral("Zobraz data"));
}

bool ImportPage::ChooseSource(ImportSource& source)
{
    const UserProcedure* const own = schema_.format == ImportFormat::Procedure ? FindProcedure(schema_.procedure) : nullptr;
    // A procedure with its own run function needs no file, so source.name stays empty. One without
    // it goes on to the file dialog below.
    if (own && own->run) return true;
    if (schema_.format == ImportFormat::Staged) return PrepareStagedRows(source);
    source.name = ChooseSourceFile(LastSource(schema_));
    return !source.name.isEmpty();
}

bool ImportPage::PrepareStagedRows(ImportSource& source)
{
    if (ShdGlob().Customer().stagesImports) {
        // The staging procedure runs before its rows are selected; its name serves as the name of
        // the source and heads the error text if the selection fails.
        source.name = RunStagingProcedure();
        try {
            source.chosenRows = SelectStagedRows(ShdGlob().CurrentPeriod().obdId, schema_.dataType);
        } catch (const Error& error) {
            throw Error(source.name + "\r\n" + error.Text());
        }
        // Developer mode asks for consent once the rows are selected; elsewhere the import goes on
        // at once.
        return !GetApp().IsDeveloperMode() || Asks(QStringLiteral("Zapsat"));
    }
    Variant batch;
    if (!InputSelectDlg(
            QStringLiteral("Dávky k importu"), QStringLiteral("Vyberte dávku"), StagedBatchesSQL(schema_), "Davka", "Davka;PocRad", batch))
        return false;
    // Only the batch is named here; chosenRows stays as it was.
    source.name = batch.ToText();
    return true;
}

// The run

void ImportPage::Import()
{
    if (!PostEditors(page_)) return;
    // The parameters are stored before a source is chosen, so they stay stored even if the user
    // then cancels the dialog. Reading the schema again makes the check and the run use exactly
    // what the database holds.
    StoreParams();
    schema_ = ReadImportSchema(schema_.id);
    if (const QString reason = WhyNoImport(schema_); !reason.isEmpty()) {
        FwMessageDlg(reason, DialogType::Warning);
        return;
    }
    const auto number = [this](const char* name) { return int(Editor(name).EditValue().ToInt()); };
    // The four positions are given by order: employee, minutes, operation, change. They and the
    // row range are read even when their panels are hidden.
    ImportSource source{.firstRow = number(kFirstRow),
        .lastRow = number(kLastRowOf),
        .rpv = {number(kEmployeeAt), number(kMinutesAt), number(kOperationAt), number(kChangeAt)}};
    if (!ChooseSource(source)) return;
    ImportWatcher watcher{.step = [this](int row, int rows) { progress_->Step(row, rows); }};
    if (GetApp().IsDeveloperMode() && !RequireControl(page_, "pnlMorvikRPV").isHidden()) watcher.read = ShowStagedRows;
    // The button stays off for the whole run; ShowResult() turns it on again through
    // UpdateImportButton().
    btnImport_->setEnabled(false);
    memProtokol_->clear();
    // The inner function ends the hourglass together with the run, before ShowResult() opens its
    // message.
    const ImportResult result = [&] {
        const CursorGuard busy(CursorKind::Hourglass);
        return RunDataImport(schema_, source, watcher);
    }();
    ShowResult(result);
}

void ImportPage::ShowResult(const ImportResult& result)
{
    progress_->reset();
    // A copy is made because replace() changes the string in place and the result is const.
    memProtokol_->setPlainText(QString(result.protocol).replace("\r\n", "\n"));
    UpdateImportButton();
    // Without imported rows there is nothing new for the months on display to load.
    if (result.rows > 0) ReloadShownMonths();
    // The message comes after the protocol is filled in, so the details are already there behind
    // it. The focus then moves to the protocol, where searching works at once.
    FwMessageDlg(result.text, result.isFailure ? DialogType::Error : DialogType::Information);
    memProtokol_->setFocus();
}

// Finding in the protocol

bool ImportPage::eventFilter(QObject* watched, QEvent* event)
{
    // The filter receives every event of the protocol, and only key presses may be cast to
    // QKeyEvent below. Whatever is not a search key goes on as usual.
    if (event->type() != QEvent::KeyPress) return QObject::eventFilter(watched, event);
    const auto* const key = static_cast<QKeyEvent*>(event);
    const bool isAgain = key->key() == Qt::Key_F3;
    if (!isAgain && !key->matches(QKeySequence::Find)) return QObject::eventFilter(watched, event);
    Guarded([&] { FindInProtocol(isAgain); });
    // The key counts as handled, so the text box does not act on it as well.
    return true;
}

void ImportPage::FindInProtocol(bool again)
{
    // F3 repeats the last text without asking, unless nothing has been sought yet. Giving up the
    // dialog leaves the cursor where it was.
    if ((!again || sought_.isEmpty()) && !InputTextDlg(QStringLiteral("Hledat"), QStringLiteral("Text"), sought_)) return;
    memProtokol_->setFocus();
    // find() searches from the cursor on and selects what it finds. With a single match, the first
    // F3 after it finds nothing and returns to the start, and the second finds the match again.
    if (!memProtokol_->find(sought_, QTextDocument::FindCaseSensitively))
        memProtokol_->moveCursor(QTextCursor::Start); // the next one begins anew
}
