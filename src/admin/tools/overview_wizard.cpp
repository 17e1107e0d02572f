/*
 * Lets the user edit one overview page by page: the query, then the settings of a tree or a grid
 * chart if the chosen kind is one of these, and last the note. The overview as it was read stays
 * in overview_; ShowOverview puts it into the controls, and Entered makes a changed copy from
 * them. Next tries the query before it leaves the first page, because the fields it finds fill the
 * choices of the later pages. Nothing is written until Finish saves that copy.
 */
#include "admin/tools/overview_wizard.h"
#include "admin/tools/overview_definition.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/control_data.h"
#include "controls/form_builder.h"
#include "controls/grid.h"
#include "controls/page_control.h"
#include "core/fw_data_set.h"
#include "forms/forms.h"
#include "forms/modal_form.h"
#include "forms/query_def.h"
#include "forms/sql_text_edit.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QLabel>

namespace {

constexpr char kName[] = "edtName", kKind[] = "cboType", kConnection[] = "cboConnection", kSeries[] = "field", kNote[] = "mmoNote";
constexpr int kNameLength = 20, kNoteLines = 12;

class TfrmBrmtWizard final : public TfwModalForm {
public:
    TfrmBrmtWizard(Overview overview, IfwParamProvider& macros);
    ~TfrmBrmtWizard() override;

private:
    // These values are the indexes of the pages, so the constructor has to build the pages in the
    // same order.
    enum PageNumber { QueryPage, TreePage, ChartPage, NotePage };
    QVBoxLayout* AddPage(const char* name);
    QWidget* Build(const QString& caption, const std::vector<Node>& nodes);
    void BuildQueryPage();
    void BuildTreePage();
    void BuildChartPage();
    void BuildSeries(QVBoxLayout& rows);
    void BuildNotePage();
    void ShowOverview();

    CustomEdit& Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }
    QString Text(const char* name) const { return Editor(name).Text().trimmed(); }
    ViewerKind Kind() const { return ViewerKind(Editor(kKind).EditValue().ToInt()); }
    QStringList Series() const;
    Overview Entered() const;
    int PageOfKind() const; // on which its settings stand; NotePage: it has none
    void OfferFields(const QStringList& fields);
    bool IsComplete(int page) const;
    void UpdateButtons();
    void GoTo(int page);
    void Next();
    void Finish();

    // Stays as it was read: Entered starts from it and compares the kind with it, and Kinds keeps
    // its kind on offer.
    const Overview overview_;
    IfwParamProvider& macros_; // of its query
    TfwDataSet connections_;
    DataSource connectionSource_, seriesSource_;
    MemTable series_;
    TfwPageControl* pages_;
    SqlTextEdit* sql_ = nullptr;
    TfwGrid* seriesGrid_ = nullptr;
    TfwButton *back_, *next_;
};

// A new overview is a table, a tree or cards; what it is already stays offered.
std::vector<ImageComboItem> Kinds(ViewerKind present)
{
    const struct {
        ViewerKind kind;
        const char *czech, *english;
        bool isOffered = true;
    } kinds[] = {{ViewerKind::Table, "Tabulka", "Grid Table View"}, {ViewerKind::Banded, "Tabulka s pásy", "Grid Banded Table View"},
        {ViewerKind::Card, "Karty", "Grid Card VIew"}, {ViewerKind::Tree, "Strom", "Tree View"},
        {ViewerKind::GridChart, "Graf", "Grid Chart View", false}, {ViewerKind::Pivot, "Kontingenční tabulka", "Pivot Grid", false},
        {ViewerKind::Chart, "Samostatný graf", "Chart", false}};
    std::vector<ImageComboItem> items;
    // A pivot overview gets five entries, the four that are offered to all and its own; without
    // its own entry the list couldn't show the present kind.
    for (const auto& one : kinds)
        if (one.isOffered || one.kind == present) items.push_back({int(one.kind), InLanguage(one.czech, one.english)});
    return items;
}

TfrmBrmtWizard::TfrmBrmtWizard(Overview overview, IfwParamProvider& macros)
    : TfwModalForm("frmBrmtWizard")
    , overview_(std::move(overview))
    , macros_(macros)
    , connections_("SELECT conID,conCode FROM _Connections WHERE conValid<>0 ORDER BY conCode", {.keyField = "conID", .editable = false})
    , pages_(new TfwPageControl(this))
{
    connections_.Refresh();
    connectionSource_.SetDataSet(&connections_.GetDataSet());
    setWindowTitle(InLanguage("Úprava přehledu", "Edit Brusmet"));
    auto* const rows = new QVBoxLayout(this);
    pages_->setObjectName("pgcWizard");
    pages_->SetHideTabs(true);
    rows->addWidget(pages_, 1);
    BuildQueryPage();
    BuildTreePage();
    BuildChartPage();
    BuildNotePage();

    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    // From the note, Back returns to the tree or chart page if the kind has one; from anywhere
    // else it leads to the query.
    back_ = AddButton(*buttons, *this, "btnBack", InLanguage("<< &Zpět", "<< &Back"),
        [this] { GoTo(pages_->currentIndex() == NotePage && PageOfKind() != NotePage ? PageOfKind() : QueryPage); });
    // It needs no caption here, because UpdateButtons sets one for each page.
    next_ = AddButton(*buttons, *this, "btnNext", {}, [this] { Next(); });
    next_->setDefault(true);
    AddButton(*buttons, *this, "btnClose", InLanguage("Za&vřít", "&Close"), [this] { reject(); });
    rows->addLayout(buttons);
    resize(fontMetrics().height() * 44, fontMetrics().height() * 32);
    // The buttons have to exist by now: filling the SQL editor fires textChanged, and
    // UpdateButtons then uses back_ and next_. The other editors are connected only after they are
    // filled, so that loading them doesn't count as a change by the user.
    ShowOverview();
    // Editors inside the grid are left out, since a series counts only when its row is posted;
    // series_ reports that itself.
    for (CustomEdit* const edit : DescendantsOf<CustomEdit>(*this))
        if (!seriesGrid_->isAncestorOf(edit)) edit->OwnProperties().OnChange = [this](CustomEdit&) { UpdateButtons(); };
    GoTo(QueryPage);
}

TfrmBrmtWizard::~TfrmBrmtWizard() { delete pages_; } // before the lists that its editors read

// Making it

QVBoxLayout* TfrmBrmtWizard::AddPage(const char* name)
{
    auto* const page = new TfwTabSheet(pages_);
    page->setObjectName(name);
    page->SetPageControl(pages_);
    return new QVBoxLayout(page);
}

QWidget* TfrmBrmtWizard::Build(const QString& caption, const std::vector<Node>& nodes)
{
    std::vector<Node> fields;
    for (const Node& node : nodes) fields.push_back(node.Free());
    // Whatever name a field asks for, it gets connectionSource_, as the lookup of connections is
    // the only field here that needs a list from a data set.
    return FormBuilder([this](const QString&) { return &connectionSource_; }).Build(Group("", caption, fields), this);
}

void TfrmBrmtWizard::BuildQueryPage()
{
    QVBoxLayout* const rows = AddPage("tabQuery");
    const auto setKinds = [this](QWidget& control) {
        TfwImageComboBoxProperties& list = dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties();
        list.Items = Kinds(overview_.kind);
        list.DropDownListStyle = DropDownStyle::FixedList;
        list.ImmediatePost = true;
        list.ClearKey = 0;
    };
    rows->addWidget(Build(InLanguage("Přehled", "Overview"),
        {::Text(kName, InLanguage("Název", "Name")).Max(kNameLength),
            Edit("TfwImageComboBoxProperties", kKind, InLanguage("Zobrazení", "View")).With(setKinds),
            Lookup(kConnection, InLanguage("Spojení", "Connection"), "connections", "conID", "conCode").Set("ImmediatePost", true)}));
    auto* const label = new QLabel(InLanguage("S&QL dotaz:", "S&QL query:"), this);
    sql_ = new SqlTextEdit(this);
    sql_->setObjectName("mmoSQL");
    // Tab moves on to the next control instead of putting a tab into the query.
    sql_->setTabChangesFocus(true);
    label->setBuddy(sql_);
    // The SQL editor reports changes by a signal of Qt and not by OnChange, so it is connected on
    // its own.
    connect(sql_, &QPlainTextEdit::textChanged, this, [this] { UpdateButtons(); });
    rows->addWidget(label);
    rows->addWidget(sql_, 1);
    auto* const hint = new QLabel(HiddenPeopleHint(), this);
    hint->setWordWrap(true);
    rows->addWidget(hint);
}

// The list starts empty and is filled by OfferFields once the query has been tried. The control
// bears the name of its setting, which lets the loops in ShowOverview and Entered use one name for
// both.
Node FieldChoice(const char* name, const QString& caption) { return Choice(name, caption, {}).Wide().Set("ImmediatePost", true); }

void TfrmBrmtWizard::BuildTreePage()
{
    QVBoxLayout* const rows = AddPage("tabTree");
    rows->addWidget(Build(InLanguage("Strom", "Tree view"),
        {FieldChoice(kTreeKey, InLanguage("Klíčové pole", "ID field")),
            FieldChoice(kTreeParent, InLanguage("Pole nadřízeného", "Parent ID field")),
            ::Text(kTreeRoot, InLanguage("Hodnota kořene", "Root value")).Max(kNameLength),
            Button("btnSetNull", InLanguage("Nastavit &NULL", "Set to &Null"), [this] {
                // IsComplete wants some text as the root value, so a null root is written as the
                // mark "{NULL}"; the viewer turns it back into a null when it binds the tree.
                Editor(kTreeRoot).SetEditValue(kNoRoot);
                UpdateButtons();
            })}));
    rows->addStretch(1);
}

void TfrmBrmtWizard::BuildChartPage()
{
    QVBoxLayout* const rows = AddPage("tabChart");
    const auto setKinds = [](QWidget& control) {
        TfwImageComboBoxProperties& list = dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties();
        // The keys are what the settings store: "DB" or "DC", whatever the language of the
        // captions.
        list.Items = std::vector<ImageComboItem>{
            {kBarChart, InLanguage("Pruhy", "Bar chart")}, {kColumnChart, InLanguage("Sloupce", "Column chart")}};
        list.DropDownListStyle = DropDownStyle::FixedList;
        list.ImmediatePost = true;
    };
    rows->addWidget(Build(InLanguage("Graf", "Chart view"),
        {Edit("TfwImageComboBoxProperties", kChartKind, InLanguage("Druh grafu", "Chart type")).With(setKinds),
            FieldChoice(kChartCategories, InLanguage("Kategorie", "Categories"))}));
    BuildSeries(*rows);
}

void TfrmBrmtWizard::BuildSeries(QVBoxLayout& rows)
{
    series_.Define({{kSeries, FieldType::String, 128}});
    series_.Open();
    // Posting or deleting a row can make the page complete or incomplete, so both update the Next
    // button.
    series_.AfterPost = series_.AfterDelete = [this](DataSet&) { UpdateButtons(); };
    seriesSource_.SetDataSet(&series_);
    seriesGrid_ = new TfwGrid(this);
    seriesGrid_->setObjectName("grdSeries");
    TfwGridView& view = seriesGrid_->AddView("TfwGridDBTableView", "grdSeriesView");
    view.DataController.SetDataSource(&seriesSource_);
    // This has to stay the first column, because OfferFields reaches its list of fields through
    // Items(0).
    TfwGridColumn& field = view.CreateColumn(kSeries);
    field.Caption = InLanguage("Řady", "Series");
    field.SetPropertiesClass("TfwComboBoxProperties");
    GetForms()->SetupEditGrid(*seriesGrid_);
    view.OptionsView.ColumnAutoWidth = true;
    view.OptionsData.Appending = true;
    view.OptionsData.Deleting = true;
    rows.addWidget(seriesGrid_, 1);
}

void TfrmBrmtWizard::BuildNotePage()
{
    QVBoxLayout* const rows = AddPage("tabNote");
    rows->addWidget(Build(InLanguage("Poznámka", "Note"), {Notes(kNote, InLanguage("Poznámka", "Note"), kNoteLines)}));
    rows->addStretch(1);
}

void TfrmBrmtWizard::ShowOverview()
{
    Editor(kName).SetEditValue(overview_.name);
    Editor(kKind).SetEditValue(int(overview_.kind));
    Editor(kConnection).SetEditValue(overview_.connection);
    Editor(kNote).SetEditValue(overview_.note);
    sql_->setPlainText(overview_.sql);
    for (const char* const setting : {kTreeKey, kTreeParent, kTreeRoot, kChartKind, kChartCategories})
        Editor(setting).SetEditValue(OverviewSetting(overview_.settings, setting));
    // "Price;;Cost" gives two rows, Price and Cost, because empty parts are skipped.
    for (const QString& field : OverviewSetting(overview_.settings, kChartSeries).split(';', Qt::SkipEmptyParts))
        series_.AppendRow({field});
    series_.Resync();
}

// What was entered

QStringList TfrmBrmtWizard::Series() const
{
    QStringList fields;
    // Rows that are blank after trimming don't count, so a grid with nothing but such rows leaves
    // the chart page incomplete.
    for (int row = 0; row < series_.RecordCount(); ++row)
        if (const QString field = series_.ValueAt(row, 0).ToText().trimmed(); !field.isEmpty()) fields += field;
    return fields;
}

int TfrmBrmtWizard::PageOfKind() const
{
    // Only a tree and a grid chart have a page of settings; a separate chart or a pivot table goes
    // straight to the note.
    return Kind() == ViewerKind::Tree ? TreePage : Kind() == ViewerKind::GridChart ? ChartPage : NotePage;
}

Overview TfrmBrmtWizard::Entered() const
{
    Overview overview = overview_;
    overview.name = Text(kName);
    overview.note = Editor(kNote).Text();
    overview.kind = Kind();
    overview.connection = Editor(kConnection).EditValue();
    overview.sql = sql_->toPlainText();
    // Settings of another kind would be left over, so a changed kind starts with none: going from
    // a tree to a grid chart drops TVID, TVParent and TVRootval. If the kind stays a tree or a
    // grid chart, entries that its page doesn't show are kept, and those below are replaced.
    if (overview.kind != overview_.kind || PageOfKind() == NotePage) overview.settings.clear();
    const auto set = [&](const char* name, const QString& value) { SetOverviewSetting(overview.settings, name, value); };
    if (PageOfKind() == TreePage)
        for (const char* const setting : {kTreeKey, kTreeParent, kTreeRoot}) set(setting, Text(setting));
    if (PageOfKind() == ChartPage) {
        set(kChartKind, Editor(kChartKind).EditValue().ToText());
        set(kChartCategories, Text(kChartCategories));
        set(kChartSeries, Series().join(';'));
    }
    return overview;
}

// What the query doesn't have any more has to be chosen again.
void TfrmBrmtWizard::OfferFields(const QStringList& fields)
{
    const std::vector<ComboItem> items(fields.begin(), fields.end());
    for (const char* const name : {kTreeKey, kTreeParent, kChartCategories}) {
        CustomEdit& edit = Editor(name);
        dynamic_cast<TfwCustomComboBox&>(edit).GetProperties().Items = items;
        // Case doesn't matter here: a stored "kzamkod" stays, spelled as it is, if the query
        // returns "kzamKod". A field that is gone is emptied, and IsComplete then holds the user
        // on that page until another is chosen.
        if (!fields.contains(edit.EditValue().ToText(), Qt::CaseInsensitive)) edit.SetEditValue({});
    }
    dynamic_cast<TfwComboBoxProperties&>(seriesGrid_->ActiveView()->Items(0).GetProperties()).Items = items;
    // The series are read before the table is emptied, then those that the query still returns are
    // put back in the same order.
    const QStringList chosen = Series();
    series_.EmptyTable();
    for (const QString& field : chosen)
        if (fields.contains(field, Qt::CaseInsensitive)) series_.AppendRow({field});
    series_.Resync();
}

// Going from page to page

bool TfrmBrmtWizard::IsComplete(int page) const
{
    // Text trims, so a value of nothing but spaces counts as missing.
    const auto has = [this](const char* name) { return !Text(name).isEmpty(); };
    switch (page) {
    case QueryPage: return has(kName) && !sql_->toPlainText().trimmed().isEmpty();
    case TreePage: return has(kTreeKey) && has(kTreeParent) && has(kTreeRoot);
    case ChartPage: return has(kChartKind) && has(kChartCategories) && !Series().isEmpty();
    default: return true;
    }
}

void TfrmBrmtWizard::UpdateButtons()
{
    // Reads the page from pages_, so GoTo has to switch the page before it calls this.
    const int page = pages_->currentIndex();
    back_->setEnabled(page != QueryPage);
    next_->setText(page == NotePage ? InLanguage("&Ukončit", "&Finish") : InLanguage("&Další >>", "&Next >>"));
    next_->setEnabled(IsComplete(page));
}

void TfrmBrmtWizard::GoTo(int page)
{
    pages_->setCurrentIndex(page);
    UpdateButtons();
    FocusFirstEditor(*pages_->currentWidget());
}

void TfrmBrmtWizard::Next()
{
    const int page = pages_->currentIndex();
    if (page == NotePage) return Finish();
    // A series still being typed is in the cell or in an unposted row. It is handed over and
    // posted first, and if either step fails the page stays open.
    if (page == ChartPage && (!seriesGrid_->Site()->HandOverInput() || (series_.IsEditing() && !series_.Post()))) return;
    if (page == QueryPage) {
        const CursorGuard cursor;
        try {
            // Entered already holds the changed SQL and connection, so what is tried here is what
            // would be saved. If it fails, the message gives the reason and the query page stays.
            OfferFields(ReadOverviewFields(Entered(), macros_));
        } catch (const Error& error) {
            FwMessageDlg(kOverviewFailed + error.Text(), DialogType::Error);
            return;
        }
    }
    GoTo(page == QueryPage ? PageOfKind() : NotePage);
}

void TfrmBrmtWizard::Finish()
{
    {
        // The block ends the busy cursor before the window closes. If saving throws, accept isn't
        // reached and nothing that was entered is lost.
        const CursorGuard cursor;
        SaveOverview(Entered());
    }
    accept();
}

}

// ReadOverview comes first, so for an overview that can't be found it throws before any window is
// made.
bool EditOverview(const QString& id, IfwParamProvider& macros) { return TfrmBrmtWizard(ReadOverview(id), macros).Execute(); }
