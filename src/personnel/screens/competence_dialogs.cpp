#include "personnel/screens/competence_dialogs.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "core/app.h"
#include "core/db.h"
#include "core/query_rows.h"
#include "forms/forms.h"
#include "forms/lookups.h"
#include "forms/screen_controls.h"
#include "forms/select_grid.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/sheets.h"
#include "personnel/competences.h"
#include "shell/guard.h"
#include <QLabel>

namespace {

Node FreeLookup(const char* name, const char* caption, const char* list)
{
    return Lookup(name, QString::fromUtf8(caption), list, "cisId", "cisPopis").Free().With(OnlyValidRows());
}

constexpr const char* kStates[] = {record::kFulfilled, record::kWaived, record::kFailed};
enum { kFulfilledState, kWaivedState };
constexpr double kBestGrade = 99.99;

constexpr char kState[] = "grpStavrgrStav", kDay[] = "grpStavedDne", kFulfilledHow[] = "grpSplnenorgrSplneno",
               kFulfilledTill[] = "grpSplnenoedOmezeno", kWaivedHow[] = "grpProminutorgrProminuto", kWaivedTill[] = "grpProminutoedDoData";

}

// One result for all

TfrmPerZpeStavPar::TfrmPerZpeStavPar(int chosen)
    : TfwModalForm("frmPerZpeStavPar")
{
    setWindowTitle(QStringLiteral("Parametry stavu požadavku"));
    auto* const rows = new QVBoxLayout(this);
    rows->setSizeConstraint(QLayout::SetFixedSize);
    FormBuilder builder([](const QString& name) { return ShdGlob().Lists().Source(name); });
    rows->addWidget(
        builder.Build(Group("grpStav", "Stav",
                          {FreeRadio("rgrStav", {"Splněno", "Prominuto", "Nesplněno"}), Date("edDne", "Dne").Free(),
                              Group("grpSplneno", "Splněno",
                                  {FreeRadio("rgrSplneno", {"Zachovat časovou platnost", "Omezeno do data"}),
                                      Date("edOmezeno", "Omezeno do data").Free()}),
                              Group("grpProminuto", "Prominuto",
                                  {FreeRadio("rgrProminuto", {"Trvale", "Na 1 období", "Do data"}), Date("edDoData", "Do data").Free()}),
                              Group("grpHodnoceni", "Hodnocení",
                                  {FreeLookup("cboForma", "Forma zkoušky", "cis1019"), FreeLookup("cboOsvedceni", "Osvědčení", "cis1020"),
                                      Text("edZnamka", "Známka").Free(), Text("edText1", "Text 1").Max(255).Free().Wide(),
                                      Text("edText2", "Text 2").Max(255).Free().Wide()})}),
            this));
    auto* const box = new TfwGroupBox(this);
    box->SetCaption(FillText("Parametry pro %d vybraných záznamů", {chosen}));
    auto* const buttons = new QHBoxLayout(box);
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnOk", "&Ok", [this] { accept(); })->setDefault(true);
    AddButton(*buttons, *this, "btnStorno", "&Storno", [this] { reject(); });
    rows->addWidget(box);
    Editor(kDay).SetEditValue(GetDB().GetServerDay().Date());
    for (const char* const choice : {kState, kFulfilledHow, kWaivedHow})
        Editor(choice).OwnProperties().OnEditValueChanged = [this](CustomEdit&) { ShowState(); };
    ShowState();
}

CustomEdit& TfrmPerZpeStavPar::Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }
int TfrmPerZpeStavPar::Choice(const char* name) const { return dynamic_cast<TfwCustomRadioGroup&>(Editor(name)).ItemIndex(); }

void TfrmPerZpeStavPar::Propose(const CompetenceResult& result)
{
    for (const auto& [editor, value] :
        {std::pair(kDay, Variant(result.day)), {"grpHodnocenicboForma", result.examForm}, {"grpHodnocenicboOsvedceni", result.certificate},
            {"grpHodnoceniedText1", result.text1}, {"grpHodnoceniedText2", result.text2}})
        if (!value.IsEmpty()) Editor(editor).SetEditValue(value);
}

// The options of the other states are cleared and closed.
void TfrmPerZpeStavPar::ShowState()
{
    if (std::exchange(isShowing_, true)) return;
    const int state = Choice(kState);
    const auto offer = [&](const char* how, const char* till, bool offered, int limited) {
        if (!offered) Editor(how).Clear();
        const bool hasDay = offered && Choice(how) == limited;
        if (!hasDay) Editor(till).Clear();
        Editor(how).setEnabled(offered);
        Editor(till).setEnabled(hasDay);
    };
    offer(kFulfilledHow, kFulfilledTill, state == kFulfilledState, 1);
    offer(kWaivedHow, kWaivedTill, state == kWaivedState, 2);
    isShowing_ = false;
}

QString TfrmPerZpeStavPar::ReadResult()
{
    using Lasts = CompetenceResult::Lasts;
    constexpr char kFewParameters[] = "Nedostatečné parametry";
    const auto wrongDay = [](const char* caption) { return FillText("Chybné datum \"%s\"", {QString::fromUtf8(caption)}); };
    const auto dayOf = [this](const char* name) { return Editor(name).EditValue().ToDate(); };
    const int state = Choice(kState);
    if (state < 0) return QString::fromUtf8(kFewParameters);
    result_ = {.state = kStates[state], .day = dayOf(kDay)};
    if (!result_.day.isValid() || result_.day > GetDB().GetServerDay().Date()) return wrongDay("Dne");
    if (state == kFulfilledState) {
        const int how = Choice(kFulfilledHow); // neither is a choice, too
        result_.lasts = how < 0 ? Lasts::Anew : std::array{Lasts::Cycle, Lasts::Till}.at(size_t(how));
        result_.until = dayOf(kFulfilledTill);
        if (result_.lasts == Lasts::Till && (!result_.until.isValid() || result_.until < result_.day)) return wrongDay("Omezeno do data");
    }
    if (state == kWaivedState) {
        const int how = Choice(kWaivedHow);
        if (how < 0) return QString::fromUtf8(kFewParameters);
        result_.lasts = std::array{Lasts::Forever, Lasts::OnePeriod, Lasts::Till}.at(size_t(how));
        result_.until = dayOf(kWaivedTill);
        if (result_.lasts == Lasts::Till && (!result_.until.isValid() || result_.until < result_.day)) return wrongDay("Do data");
    }
    const auto value = [this](const char* name) { return Editor(name).EditValue(); };
    if (const Variant grade = value("grpHodnoceniedZnamka"); !grade.IsEmpty()) {
        double number = -1;
        if (!grade.ReadDouble(number) || number < 0 || number > kBestGrade)
            return QStringLiteral("Údaj \"Známka\" mimo povolený rozsah (0 - 99,99)");
        result_.grade = number;
    }
    result_.examForm = value("grpHodnocenicboForma");
    result_.certificate = value("grpHodnocenicboOsvedceni");
    result_.text1 = value("grpHodnoceniedText1");
    result_.text2 = value("grpHodnoceniedText2");
    return {};
}

void TfrmPerZpeStavPar::accept()
{
    if (!PostEditors(*this)) return;
    if (const QString fault = ReadResult(); !fault.isEmpty())
        FwMessageDlg(fault, DialogType::Error);
    else
        TfwModalForm::accept();
}

// Colours

namespace {

constexpr int kBands = 3;
struct BandSetting {
    const char *editor, *field, *caption, *kind;
};
constexpr BandSetting kBandSettings[] = {{"edDny%1", "zpcPocetDnu%1", "Počet dní do\nukončení\nplatnosti", "TfwSpinEditProperties"},
    {"edFont%1", "zpcFontColor%1", "Barva textu", "TfwColorComboBoxProperties"},
    {"edBack%1", "zpcBackColor%1", "Barva pozadí", "TfwColorComboBoxProperties"}};
constexpr char kSample[] = "edText%1";

QString OfBand(const char* name, int band) { return QString(name).arg(band); }

}

TfrmPerZpusobConfig::TfrmPerZpusobConfig()
    : TfwModalForm("frmPerZpusobConfig")
{
    setWindowTitle(QStringLiteral("Konfigurace - Plán způsobilostí"));
    auto* const rows = new QVBoxLayout(this);
    rows->setSizeConstraint(QLayout::SetFixedSize);
    auto* const box = new TfwGroupBox(this);
    box->SetCaption(QStringLiteral(" Definice barev "));
    rows->addWidget(box);
    auto* const table = new QGridLayout(box);
    FormBuilder builder([](const QString&) { return nullptr; });
    QueryRows stored("SELECT TOP 1 * FROM pZpusobConfig ORDER BY zpcId");
    const bool hasRow = stored.Next();
    for (int column = 0; column < int(std::size(kBandSettings)); ++column)
        table->addWidget(new QLabel(QString::fromUtf8(kBandSettings[column].caption), box), 0, column, Qt::AlignBottom);
    for (int band = 1; band <= kBands; ++band) {
        int column = 0;
        for (const BandSetting& setting : kBandSettings) {
            const bool isDays = &setting == kBandSettings;
            Node node = Edit(setting.kind, OfBand(setting.editor, band), {}).Free().Set("ImmediatePost", true);
            if (!isDays) node = node.Set("DefaultDescription", QString());
            auto* const edit = dynamic_cast<CustomEdit*>(builder.Build(node, box));
            const Variant value = hasRow ? stored[OfBand(setting.field, band).toStdString()] : Variant();
            edit->SetEditValue(value.IsNull() && isDays ? Variant(0) : value);
            edit->OwnProperties().OnEditValueChanged = [this, band](CustomEdit&) { ShowSample(band); };
            table->addWidget(edit, band, column++);
        }
        auto* const sample = dynamic_cast<CustomEdit*>(builder.Build(Text(OfBand(kSample, band), {}).Free().ReadOnly(), box));
        sample->SetEditValue(QStringLiteral("Zkušební text"));
        sample->Input()->setFocusPolicy(Qt::NoFocus); // Tab leads from one band to the next
        table->addWidget(sample, band, column);
        ShowSample(band);
    }
    rows->addWidget(new QLabel(QStringLiteral("Pořadí dnů uvádějte vzestupně"), this));
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnOk", "&Ok", [this] {
        if (Save()) accept();
    });
    AddButton(*buttons, *this, "btnApply", "&Použít", [this] { Save(); });
    AddButton(*buttons, *this, "btnStorno", "&Storno", [this] { reject(); });
    rows->addLayout(buttons);
}

void TfrmPerZpusobConfig::ShowSample(int band)
{
    auto& sample = RequireControl<CustomEdit>(*this, OfBand(kSample, band));
    const auto colour = [&](const char* name) {
        const Variant value = RequireControl<CustomEdit>(*this, OfBand(name, band)).EditValue();
        return value.IsNull() ? QString() : ColorFromValue(value).name();
    };
    const QString text = colour("edFont%1"), back = colour("edBack%1");
    sample.Input()->setStyleSheet(
        (text.isEmpty() ? QString() : "color:" + text + ';') + (back.isEmpty() ? QString() : "background:" + back));
}

bool TfrmPerZpusobConfig::Save()
{
    std::vector<SqlParameter> values{{"user", GetApp().GetUserLogin()}};
    QStringList changes, names, parameters, same;
    for (int band = 1; band <= kBands; ++band)
        for (const BandSetting& setting : kBandSettings) {
            auto& edit = RequireControl<CustomEdit>(*this, OfBand(setting.editor, band));
            if (!edit.PostEditValue()) return false;
            const QString field = OfBand(setting.field, band);
            const bool isDays = &setting == kBandSettings;
            values.push_back({field, isDays ? Variant(edit.EditValue().ToInt()) : edit.EditValue()});
            names.append(field);
            parameters.append('@' + field);
            changes.append(field + "=@" + field);
            same.append(QStringLiteral("ISNULL(%1,%2)=ISNULL(@%1,%2)").arg(field, isDays ? "0" : "-1"));
        }
    if (GetDB().Exists("pZpusobConfig WHERE " + same.join(" AND "), values)) return true;
    const auto days = [&](int band) { return values[size_t(1 + band * int(std::size(kBandSettings)))].value.ToInt(); };
    if (days(0) >= days(1) || days(1) >= days(2)) {
        FwMessageDlg(QStringLiteral("Chybné pořadí dnů !"), DialogType::Warning);
        return false;
    }
    GetDB().RunInTransaction([&] {
        if (GetDB().Run("UPDATE pZpusobConfig SET " + changes.join(", "), values).affected == 0)
            GetDB().Run("INSERT INTO pZpusobConfig (zpcId, zpcTyp, zpcUserName, " + names.join(", ") + ") VALUES (1, 0, @user, "
                    + parameters.join(", ") + ')',
                values);
        return true;
    });
    return isChanged_ = true;
}

// Records from before the employment

namespace {

constexpr int kUsualDays = 30;
constexpr GridColumn kEarlyColumns[] = {
    {"kdoOsCis", "Číslo", 60, "Zaměstnanec"},
    {"kdoInternalName", "Příjmení a jméno, titul", 170, "Zaměstnanec"},
    {"kdaDatVZPV", "Dt.vzniku PV", 90, "Zaměstnanec"},
    {"ZpTyp", "Typ", 110, "Způsobilost"},
    {"Zpusob", "Způsobilost", 190, "Způsobilost"},
    {"SpecUrov", "Specifikace / Úroveň", 140, "Způsobilost"},
    {"zpeDate1", "Ke dni", 85, "Evidence"},
    {"DoPlanuOd", "Do plánu od", 90, "Evidence"},
    {"PocDni", "Počet dnů", 75, "Evidence"},
    {"Pozadovano", "Požadováno", 80, "Evidence"},
};

}

TfrmPerZpeKontrola::TfrmPerZpeKontrola(const QString& conditions, bool ofOnePerson)
    : TfwModalForm("frmPerZpeKontrola")
    , conditions_(conditions)
{
    constexpr QSize kSize(1000, 560);
    setWindowTitle(QStringLiteral("Kontrola evidence způsobilostí"));
    resize(kSize);
    auto* const rows = new QVBoxLayout(this);
    auto* const line = new QHBoxLayout;
    FormBuilder builder([](const QString&) { return nullptr; });
    days_ = dynamic_cast<CustomEdit*>(builder.Build(Edit("TfwSpinEditProperties", "edPocetDnu", {}).Free(), this));
    days_->SetEditValue(kUsualDays);
    line->addWidget(new QLabel(QStringLiteral("Způsobilosti získané před datem nástupu: Počet dnů před (0=vše)"), this));
    line->addWidget(days_);
    AddButton(*line, *this, "btnNacti", "&Načíst", [this] { Read(); })->setAutoDefault(true);
    line->addStretch(1);
    rows->addLayout(line);

    rows_ = std::make_unique<TfwDataSet>(EarlyRecordsSQL(0, " AND 1=0"), TfwDataSetOptions{.keyField = "zpeId", .editable = false});
    rows_->PrepareFields();
    source_.SetDataSet(&rows_->GetDataSet());
    grid_ = new TfwGrid(this);
    grid_->setObjectName("grdKontrola");
    TfwGridView& view = grid_->AddView("TfwGridDBBandedTableView", "grdKontrolaView");
    AddGridColumns(view, kEarlyColumns);
    view.DataController.SetDataSource(&source_);
    GetForms()->SetupBrowseGrid(*grid_);
    view.Bands.Items(0).Visible = !ofOnePerson;
    rows->addWidget(grid_, 1);

    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    write_ = AddButton(*buttons, *this, "btnZapsat", "&Zapsat \"Do plánu od\"", [this] { Write(); });
    AddButton(*buttons, *this, "btnKonec", "&Konec", [this] { reject(); });
    rows->addLayout(buttons);
    write_->setEnabled(false);
}

TfrmPerZpeKontrola::~TfrmPerZpeKontrola()
{
    delete grid_; // before its rows
    source_.SetDataSet(nullptr);
}

void TfrmPerZpeKontrola::Read()
{
    if (!days_->PostEditValue()) return;
    const int days = int(days_->EditValue().ToInt());
    if (days < 0) {
        FwMessageDlg(QStringLiteral("Pouze kladné hodnoty"), DialogType::Warning);
        return;
    }
    const CursorGuard busy;
    rows_->SetSQL(EarlyRecordsSQL(days, conditions_));
    rows_->Refresh();
    write_->setEnabled(!rows_->IsEmpty());
}

void TfrmPerZpeKontrola::Write()
{
    QStringList records;
    const DataSet& rows = rows_->GetDataSet();
    TfwGridDataController& shown = grid_->ActiveView()->DataController;
    for (const int record : shown.SelectedRecords()) records.append(rows.ValueAt(record, rows.FieldByName("zpeId").Index()).ToText());
    if (records.isEmpty()) return;
    const int row = shown.FocusedRow();
    CountFromEmployment(records);
    isChanged_ = true;
    Read();
    if (shown.RowCount() > 0) shown.GoToRow(std::min(row, shown.RowCount() - 1));
}

void ShowCompetenceHistory(const Variant& person, const Variant& competence)
{
    TfwDataSet rows(RecordHistorySQL(person, competence), {.keyField = "zpeId", .editable = false});
    rows.HideKeyField = false;
    rows.Refresh();
    TfrmShdSelectGrid dialog("frmPerZpusobHistorie");
    dialog.setWindowTitle(QStringLiteral("Historie"));
    dialog.MultiSelect = false;
    dialog.srcVyber.SetDataSet(&rows.GetDataSet());
    dialog.Columns = {{"zpeId", "", true}, {"Stav", "Stav"}, {"zpeDate1", "Ke dni"}, {"zpeDtAkce", "Provedeno"}, {"zpeDate2", "Omezeno do"},
        {"zpeDate3", "Do plánu od"}, {"zpeBezPozadavku", "Bez požadavku"}, {"zpeText1", "Text1"}, {"zpeText2", "Text2"},
        {"zpeArchiv", "Archiv"}};
    dialog.SetColumns();
    for (const char* const button : {"btnFirst", "btnPrior", "btnNext", "btnLast", "btnOk"}) RequireControl(dialog, button).hide();
    RequireControl<TfwButton>(dialog, "btnStorno").setText(QStringLiteral("Konec"));
    dialog.Execute();
    dialog.srcVyber.SetDataSet(nullptr);
}
