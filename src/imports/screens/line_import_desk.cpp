/*
 * Imports files line by line in one of three ways: one item of a table, a ready-made batch, or a
 * structured layout. The same desk serves three windows, and place_ decides which layouts it
 * offers, whether there are tabs to switch between the ways, and whether the item count and the
 * binding are shown. The current page of pages_ tells Prepare() how to make the LineImport, to
 * which Import() adds its callbacks before running it on the chosen file. BuildParameters() has to
 * run first, since it creates the pages and the grid that the later steps use.
 */
#include "imports/screens/line_import_desk.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/form_builder.h"
#include "controls/lists.h"
#include "controls/look.h"
#include "controls/page_control.h"
#include "core/app.h"
#include "exports/screens/parts.h"
#include "forms/open_file.h"
#include "imports/item_imports.h"
#include "imports/screens/run_progress.h"
#include "shell/guard.h"
#include <QHeaderView>
#include <QLabel>
#include <QPlainTextEdit>
#include <QScopedValueRollback>

namespace {

constexpr int kDeskWidth = 300, kNameWidth = 170, kMostLines = 99999;
// The shown text is also the value: PrepareLayout() passes it on as it stands.
constexpr const char* kBindings[] = {"kda", "kdo"};

Node FreeText(const char* name, const char* caption) { return Text(name, QString::fromUtf8(caption)).Free().Wide(); }

Node FreeNumber(const char* name, const char* caption)
{
    return Edit("TfwSpinEditProperties", name, QString::fromUtf8(caption)).Free().Wide().Set("MinValue", 0).Set("MaxValue", kMostLines);
}

// PrepareItem() turns the number of the chosen rbtZdroj button into an ItemSource, so the order of
// the buttons must follow that type.
Node ItemPage()
{
    return Group("", "",
        {Prompted(FreeText("edTabulka", "Tabulka"), "<název tabulky>"), Prompted(FreeText("edID", "Primary key"), "<název pk>"),
            Prompted(FreeText("edKlic", "Klíč"), "<název klíčové položky>"), FreeNumber("edPoradiID", "Pořadí (1-x)"),
            Prompted(FreeText("edPolozka", "Položka"), "<název importované položky>"), FreeNumber("edPoradiPol", "Pořadí (1-x)"),
            FreeRadio("rbtZdroj", {"Přímo", "cisCisel", "cisSubject", "Jiný"}), FreeNumber("edCisTyp", "Typ"),
            FreeText("edCisId", "Primary key"), FreeText("edCisKlic", "Klíč")});
}

// The buttons follow the order of BatchImports(), because Prepare() uses the chosen number as an
// index into it.
Node BatchPage()
{
    QStringList names;
    for (const BatchImport& batch : BatchImports()) names.append(QString::fromUtf8(batch.name));
    return Group("", "", {FreeRadio("rbtDavka", names)});
}

}

// Making it

LineImportDesk::LineImportDesk(QWidget* parent, StructuredImport::Place place)
    : QWidget(parent)
    , place_(place)
{
    auto* const parts = new QHBoxLayout(this);
    parts->addWidget(BuildParameters());
    parts->addWidget(BuildProtocol(), 1);
    // Fills the grid for the layout chosen first, which was set before its change handler existed.
    ShowLayout();
}

QWidget* LineImportDesk::BuildParameters()
{
    auto* const panel = new QWidget(this);
    panel->setObjectName("pnlParams");
    panel->setFixedWidth(ForLetters(kDeskWidth));
    QBoxLayout& rows = Filled(*panel);
    // No editor here chooses from a data list, so the builder gets no source for any name.
    FormBuilder builder([](const QString&) { return nullptr; });

    pages_ = new TfwPageControl(panel);
    pages_->setObjectName("pgcParams");
    pages_->SetHideTabs(true);
    rows.addWidget(pages_, 1);
    // The order of the three sheets has to agree with kItem, kBatch and kLayout and with the tab
    // captions in BuildProtocol(), since pages are chosen and recognised by index.
    Filled(*AddSheet(*pages_, "tabParPolozka", "Parametry importu")).addWidget(builder.Build(ItemPage(), pages_), 0, Qt::AlignTop);
    Filled(*AddSheet(*pages_, "tabParDavka", "Parametry importu")).addWidget(builder.Build(BatchPage(), pages_), 0, Qt::AlignTop);
    Filled(*AddSheet(*pages_, "tabParStruct", "Parametry importu")).addWidget(BuildLayoutPage());

    QStringList bindings;
    for (const char* const binding : kBindings) bindings.append(binding);
    // For personnel the fields are hidden but still built, because PrepareLayout() reads
    // cboVazbaKd in every window and Editor() requires it to exist.
    const auto ofEmployments = [this](const Node& choice) { return place_ == StructuredImport::kPersonnel ? choice.Hidden() : choice; };
    rows.addWidget(builder.Build(
        Group("", "",
            {ofEmployments(FreeNumber("edPocPol", "Počet položek").ReadOnly()), FreeNumber("edPocRadZahl", "Počet řádků záhlaví"),
                ofEmployments(Prompted(Choice("cboVazbaKd", "Vazba", bindings).Free().Wide(), "<vyber>"))}),
        panel));
    auto* const buttons = new QHBoxLayout;
    // Only opens a file for viewing; Import() asks for its own.
    AddButton(*buttons, *panel, "btnShowData", "Z&obraz data", [] {
        if (const QString file = GetObserver().AskFile({}); !file.isEmpty()) OpenFileOutside(file, QStringLiteral("Zobraz data"));
    });
    AddButton(*buttons, *panel, "btnImport", "&Import", [this] { Import(); })->setAutoDefault(true); // Enter presses it
    rows.addLayout(buttons);
    return panel;
}

QWidget* LineImportDesk::BuildLayoutPage()
{
    auto* const page = new QWidget(pages_);
    QBoxLayout& rows = Filled(*page);
    QStringList names;
    for (const StructuredImport* const one : Layouts()) names.append(QString::fromUtf8(one->name));
    FormBuilder builder([](const QString&) { return nullptr; });
    auto* const choice = dynamic_cast<CustomEdit*>(builder.Build(Choice("cboTabulka", {}, names).Free().Set("ImmediatePost", true), page));
    // Set before the handler is attached: ShowLayout() writes to grdStru_, which is created only
    // below.
    choice->SetEditValue(names.value(0));
    choice->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { ShowLayout(); };
    rows.addWidget(choice);
    grdStru_ = new TfwAdvStringGrid(page);
    grdStru_->setObjectName("grdStru");
    grdStru_->SetColCount(2);
    // The grid's own headers are hidden because ShowLayout() puts the column titles into row 0.
    grdStru_->horizontalHeader()->hide();
    grdStru_->verticalHeader()->hide();
    grdStru_->horizontalHeader()->setStretchLastSection(true);
    grdStru_->setColumnWidth(0, ForLetters(kNameWidth));
    rows.addWidget(grdStru_, 1);
    return page;
}

QWidget* LineImportDesk::BuildProtocol()
{
    auto* const panel = new QWidget(this);
    QBoxLayout& rows = Filled(*panel);
    // Only the system window offers all three ways; the others have no tabs and tabs_ is not set
    // for them.
    if (place_ == StructuredImport::kSystem) {
        tabs_ = new TfwTabControl(panel);
        tabs_->setObjectName("tabImport");
        tabs_->SetTabs({"Import položky", "Import dávky", "Import podle struktury"});
        tabs_->OnChange = [this](TfwTabControl& tabs) { pages_->setCurrentIndex(tabs.TabIndex()); };
        tabs_->SetTabIndex(kBatch);
        rows.addWidget(tabs_);
    }
    // Without tabs nothing else turns the pages, so those windows stay on the layouts.
    pages_->setCurrentIndex(place_ == StructuredImport::kSystem ? kBatch : kLayout);
    memProtokol_ = new QPlainTextEdit(panel);
    memProtokol_->setObjectName("memProtokol");
    memProtokol_->setReadOnly(true);
    memProtokol_->setLineWrapMode(QPlainTextEdit::NoWrap);
    rows.addWidget(new QLabel("Protokol o importu", panel));
    rows.addWidget(memProtokol_, 1);
    progress_ = new RunProgress(panel);
    rows.addWidget(progress_);
    return panel;
}

CustomEdit& LineImportDesk::Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }
int LineImportDesk::Number(const char* name) const { return int(Editor(name).EditValue().ToInt()); }

// Layouts

std::vector<const StructuredImport*> LineImportDesk::Layouts() const
{
    // An index into this result is also the index in cboTabulka, whose names come from the same
    // call. That holds as long as both keep the order of StructuredImports(). A layout can belong
    // to several places, as places is tested bit by bit.
    std::vector<const StructuredImport*> layouts;
    for (const StructuredImport& one : StructuredImports())
        if (one.places & place_) layouts.push_back(&one);
    return layouts;
}

void LineImportDesk::ShowLayout()
{
    const int chosen = dynamic_cast<TfwCustomComboBox&>(Editor("cboTabulka")).ItemIndex();
    // The index is negative when no layout is chosen, which also happens if this place has none.
    if (chosen < 0) return;
    std::vector<TStruDef> rows = Layouts()[size_t(chosen)]->layout();
    // The titles are inserted as row 0, so a layout of three items fills four rows.
    rows.insert(rows.begin(), {QStringLiteral("Položka"), QStringLiteral("Sloupec")});
    grdStru_->SetRowCount(int(rows.size()));
    for (int row = 0; row < int(rows.size()); ++row) {
        grdStru_->SetCell(0, row, rows[size_t(row)].name);
        grdStru_->SetCell(1, row, rows[size_t(row)].value);
    }
    grdStru_->SetFixed(0, 1);
}

// Takes the rows from the grid, not from the layout's definition, so what the grid holds is what
// counts. Reading starts at row 1 to leave out the titles.
LineImport LineImportDesk::PrepareLayout() const
{
    std::vector<TStruDef> rows;
    for (int row = 1; row < grdStru_->RowCount(); ++row) rows.push_back({grdStru_->Cell(0, row), grdStru_->Cell(1, row)});
    const int chosen = dynamic_cast<TfwCustomComboBox&>(Editor("cboTabulka")).ItemIndex();
    if (chosen < 0) throw SilentAbort();
    return Layouts()[size_t(chosen)]->prepare(rows, Editor("cboVazbaKd").EditValue().ToText());
}

LineImport LineImportDesk::PrepareItem() const
{
    // Blanks around a typed name are dropped, so they do not become part of a table or column
    // name.
    const auto text = [this](const char* name) { return Editor(name).EditValue().ToText().trimmed(); };
    return ImportItem({.table = text("edTabulka"),
        .primaryKey = text("edID"),
        .key = text("edKlic"),
        .item = text("edPolozka"),
        .keyColumn = Number("edPoradiID"),
        .itemColumn = Number("edPoradiPol"),
        .source = ItemSource(Number("rbtZdroj")),
        .listType = Number("edCisTyp"),
        .listValue = text("edCisId"),
        .listKey = text("edCisKlic")});
}

LineImport LineImportDesk::Prepare() const
{
    if (pages_->currentIndex() == kBatch) { // all of its lines are data
        const Variant batch = Editor("rbtDavka").EditValue();
        // The value is null until a button is marked, and there is no batch to index by then.
        if (batch.IsNull()) throw Error(QStringLiteral("Není označena žádná volba"));
        return BatchImports()[size_t(batch.ToInt())].prepare();
    }
    LineImport prepared = pages_->currentIndex() == kItem ? PrepareItem() : PrepareLayout();
    // The number of header lines is taken from the editor for items and layouts, replacing
    // whatever their preparation set; a batch has returned above and keeps its own.
    prepared.headerLines = Number("edPocRadZahl");
    return prepared;
}

void LineImportDesk::Import()
{
    if (!PostEditors(*this)) return;
    // Comes before the file dialog, so a missing choice ends the import before the user is asked
    // for a file.
    LineImport prepared = Prepare();
    const QString file = GetObserver().AskFile({});
    if (file.isEmpty()) return;
    // Both callbacks use this desk during the run: one moves the progress, the other shows the
    // protocol it is handed.
    prepared.step = [this](int line, int lines) { progress_->Step(line, lines); };
    prepared.found = [this](const ImportProtocol& protocol) { ShowProtocol(protocol); };
    ImportProtocol protocol;
    {
        const QScopedValueRollback running(isRunning_, true); // a lost connection ends it, too: else the window would never close
        RunLineImport(file, prepared, protocol);
    }
    progress_->reset();
    // Shown once more after the run, so the final text is there whatever the callback showed last.
    ShowProtocol(protocol);
}

void LineImportDesk::ShowProtocol(const ImportProtocol& protocol) { memProtokol_->setPlainText(protocol.Text().replace("\r\n", "\n")); }

// The windows

bool TfrmImportSyst::InitForm(const TfwParams&)
{
    // The window is refused outside developer mode, before any desk is created.
    if (!GetApp().IsDeveloperMode()) return false;
    desk_ = new LineImportDesk(&Client(), StructuredImport::kSystem);
    Filled(Client()).addWidget(desk_);
    return true;
}

// This window is modal and creates its desk in the constructor; the other two wait for InitForm().
TfrmPerZpeImport::TfrmPerZpeImport()
    : TfwModalForm("TfrmPerZpeImport")
    , desk_(new LineImportDesk(this, StructuredImport::kCompetences))
{
    constexpr QSize kSize(764, 478);
    setWindowTitle(QStringLiteral("Import evidence způsobilostí"));
    Filled(*this).addWidget(desk_);
    resize(kSize);
}

bool TfrmPerImportCinn::InitForm(const TfwParams&)
{
    // This place leaves out the tabs and hides the item count and the binding.
    desk_ = new LineImportDesk(&Client(), StructuredImport::kPersonnel);
    Filled(Client()).addWidget(desk_);
    return true;
}
