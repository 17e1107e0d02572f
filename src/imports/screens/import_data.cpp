/*
 * Runs the screen of imports: a page to import on, a page of batches and a page of schemas with
 * their definitions, under one toolbar that follows the page shown. InitForm builds the pages and
 * wires the lists' callbacks, ApplyCallParams reads the schemas and picks the first page, and from
 * then on PageChanged refreshes whichever page comes up. CanLeave stands before each change of
 * page and settles unsaved edits first. Definitions follow the current schema, so choosing or
 * saving a schema updates them too.
 */
#include "imports/screens/import_data.h"
#include "base/texts.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "core/app.h"
#include "core/db.h"
#include "exports/screens/parts.h"
#include "imports/procedures.h"
#include "imports/schema_rules.h"
#include "shell/guard.h"
#include <QLabel>

TfrmImportDat::~TfrmImportDat()
{
    // Without InitForm there are no pages to move.
    if (pages_) pages_->setParent(&Client()); // its toolbar outlives it
    for (EditedGrid* const list : Lists()) delete list->GetGrid().data(); // they tell the screen, which is gone
}

// Making it

bool TfrmImportDat::InitForm(const TfwParams&)
{
    schemas_.chosen = [this] { SchemaChosen(); };
    // Saving a schema may add definition rows from the catalogue, so they are read again before
    // their places are shown.
    schemas_.saved = [this] {
        definitions_.Rows().Reopen(true);
        SchemaChosen();
    };
    batches_.chosen = [this] { UpdateToolbar(); };
    batches_.canCancel = [this] { return IsEditable(); };

    pages_ = new TfwPageControl(&Client());
    pages_->setObjectName("pgcImport");
    pages_->setFocusPolicy(Qt::NoFocus);
    pages_->tabBar()->setFocusPolicy(Qt::NoFocus);
    Filled(Client()).addWidget(pages_);
    // The sheets must be added in the order of the enum Page, because the current index is
    // compared with its values.
    import_ = std::make_unique<ImportPage>(*this, *AddSheet(*pages_, "tabImport", "Import dat"));
    MakePage("tabDavky", "&Přehled dávek", {{&batches_, ""}});
    MakePage("tabSchema", "Definice schémat", {{&schemas_, "Seznam definovaných schémat"}, {&definitions_, "Definice struktury věty"}});
    // The definitions' query returns the rows of all schemas; this link narrows them to the
    // current one.
    definitions_.FwRows().SetMasterDataSet(&schemas_.FwRows(), "isu_isaId");
    definitions_.HideColumns({"isuMdKodContain"}, !GetApp().IsDeveloperMode());
    for (const char* const time : {"eipDatExp", "eipHodnD1"}) batches_.FindItem(time)->GetProperties().Find("ShowTime")->Set(true);
    TfwGridColumn& protocol = *batches_.FindItem("eipRetMessage");
    protocol.SetPropertiesClass("TfwBlobEditProperties");
    for (const auto& [size, pixels] : {std::pair("PopupWidth", 760), {"PopupHeight", 400}})
        protocol.GetProperties().Find(size)->Set(pixels);
    schemas_.HideColumns({"LicProcLook"}, OfferedProcedures().empty());

    // Set only after the pages exist, so adding them can't call PageChanged on a half-built
    // screen.
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet& next) { return CanLeave(pages_->indexOf(&next)); };
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { PageChanged(); }); };
    return true;
}

// Lists side by side, each below its title
void TfrmImportDat::MakePage(const char* name, const char* caption, std::initializer_list<std::pair<EditedGrid*, const char*>> lists)
{
    auto* const split = new TfwSplitter(&Client());
    Filled(*AddSheet(*pages_, name, caption)).addWidget(split);
    for (const auto& [list, title] : lists) {
        auto* const part = new QWidget(split);
        QBoxLayout& rows = Filled(*part);
        if (*title) rows.addWidget(new QLabel(QString::fromUtf8(title), part));
        list->MakeGrid(*part);
        rows.addWidget(list->GetGrid());
        RegisterGrids({list->GetGrid()});
        // Definitions share their page with the schemas, which the screen's toolbar serves, so
        // they need a bar of their own.
        if (list != &definitions_) continue;
        definitionBar_ = &AddToolBar(*part);
        definitionBar_->SetGrid(list->GetGrid());
    }
    for (int i = 0; i < split->count(); ++i) split->setStretchFactor(i, 1);
    split->setSizes(QList<int>(split->count(), width())); // equal parts
}

bool TfrmImportDat::ApplyCallParams(const TfwParams&, bool repeated)
{
    // A repeated call leaves the page and the lists as the user has them.
    if (repeated) return true;
    schemas_.Read();
    definitions_.Read();
    const bool hasSchemas = !schemas_.Rows().IsEmpty();
    if (hasSchemas) import_->ShowSchemas();
    pages_->setCurrentIndex(hasSchemas ? kImport : kSchemas);
    // Called directly, since setting the index tells nothing when that page is already the current
    // one.
    PageChanged();
    return true;
}

void TfrmImportDat::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    if (pages_->currentIndex() == kImport)
        import_->SetFocus();
    else if (GetMainGrid())
        GetMainGrid()->setFocus();
}

void TfrmImportDat::FormClosing()
{
    for (EditedGrid* const list : Lists()) list->Rows().Close();
}

// Pages

bool TfrmImportDat::CanLeave(int next)
{
    if (!CheckPendingChanges(true)) return false;
    // Only the import page needs a schema. While the list isn't open, nothing can be said of its
    // being empty, so the change is allowed.
    if (next != kImport || !schemas_.Rows().Active() || !schemas_.Rows().IsEmpty()) return true;
    FwMessageDlg(QStringLiteral("Není definováno žádné schéma"), DialogType::Warning);
    return false;
}

void TfrmImportDat::PageChanged()
{
    switch (pages_->currentIndex()) {
    case kImport: import_->ShowSchemas(); break;
    case kBatches: batches_.Read(); break;
    default:
        // Once for each screen, when the schemas are first shown, and before the reopening so that
        // the added rows appear.
        if (!std::exchange(areCompleted_, true)) FillUsrDefFromCatalogue();
        schemas_.Rows().Reopen(true);
        definitions_.Rows().Reopen(true);
        definitions_.ShowPlaces();
    }
    // In the order of Page. The import page has no grid, so the toolbar gets null there.
    EditedGrid* const lists[] = {nullptr, &batches_, &schemas_};
    EditedGrid* const list = lists[pages_->currentIndex()];
    ToolBar().SetGrid(list ? list->GetGrid().data() : nullptr);
    UpdateToolbar();
}

void TfrmImportDat::SchemaChosen()
{
    definitions_.ShowPlaces();
    UpdateToolbar();
}

void TfrmImportDat::RefreshForm()
{
    // Reopening would lose unsaved edits, so they are settled first; if they can't be, nothing is
    // refreshed.
    if (CheckPendingChanges(true)) PageChanged();
}

void TfrmImportDat::UpdateActionStates()
{
    // The base class decides first. What follows only disables, so it never allows an action that
    // the base refused.
    TfwMDIForm::UpdateActionStates();
    const int page = pages_->currentIndex();
    if (page != kSchemas)
        for (const char* const action : {"actNew", "actSave", "actCancel"}) ToolBar().GetAction(action).SetEnabled(false);
    // A batch with rows has to be cancelled before its record may be deleted.
    if (page == kImport || (page == kBatches && batches_.HasRows())) ToolBar().GetDeleteAction().SetEnabled(false);
    if (page != kSchemas || !definitions_.CanAdd()) definitionBar_->GetNewAction().SetEnabled(false);
    if (page != kSchemas || !definitions_.IsOfWageCode(definitions_.CurrentRecord())) definitionBar_->GetDeleteAction().SetEnabled(false);
    import_->SetEditable(IsEditable());
}

void TfrmImportDat::DeleteRecord()
{
    // Other grids, and a new schema not yet stored, go the usual way. A stored schema takes its
    // definitions and batches with it, which needs DeleteSchema.
    if (GetMainGrid() != schemas_.GetGrid() || schemas_.CurrentSchema() == 0) return TfwMDIForm::DeleteRecord();
    const QString question = FillText("Zrušit schéma \"%s\"", {schemas_.Rows().Value("isaNazev").ToText()});
    Guarded([&] {
        // False means refused or not agreed to, and then the page needs no refresh.
        if (DeleteSchema(schemas_.CurrentSchema(), [&] { return Asks(question); })) PageChanged();
    });
}
