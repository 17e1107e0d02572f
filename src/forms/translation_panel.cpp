/*
 * Shows the table of a Translation in a grid under two language boxes and lets the user export,
 * import and save it. Execute() loads the texts for the chosen languages before the window opens;
 * later each change of a box runs ChangeLanguages(), which deals with unsaved imports before it
 * reads again. Whatever alters the texts ends in ShowCells(), which copies the whole table into
 * the grid. An import stays in memory until OK or Apply saves it.
 */
#include "forms/translation_panel.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "core/app.h"
#include "core/tools.h"
#include "forms/forms.h"
#include "forms/open_file.h"
#include "shell/guard.h"
#include "shell/shell_observer.h"
#include <QBoxLayout>
#include <QLabel>
#include <QScopedValueRollback>

namespace {
constexpr char kSource[] = "cboSource", kTarget[] = "cboTarget"; // in the user's settings too
// Indexed by the value of TranslatedTexts, so the order must follow that enum: All,
// ShortcutAndName, Name.
constexpr int kPanelWidths[] = {945, 700, 800}; // by what is shown
}

// Builds the controls only. The grid gets its columns here, but captions and rows come with
// Execute().
TfrmLngEditGlobal::TfrmLngEditGlobal(int objectType, const QStringList& objects, TranslatedTexts shown)
    : TfwModalForm("frmLngEditGlobal")
    , translation_(objectType, shown, objects)
    , grid_(new TfwGrid(this))
{
    setWindowTitle(InLanguage("Panel překladů", "Translation panel"));
    languages_.SetDataSet(&GetDB().GetLanguages());
    auto* const top = new QHBoxLayout;
    FormBuilder builder([this](const QString&) { return &languages_; });
    for (const auto& [edit, name, caption] : {std::tuple(&source_, kSource, InLanguage("Výchozí jazyk", "Default language")),
             std::tuple(&target_, kTarget, InLanguage("Cílový jazyk", "Target language"))}) {
        // The box gets its stored language before its change handler is attached, so
        // ChangeLanguages() doesn't run while the grid has no view yet.
        top->addWidget(new QLabel(caption, this));
        *edit = dynamic_cast<CustomEdit*>(builder.Build(Lookup(name, {}, "languages", "lngID", "lngLangCode").Free(), this));
        (*edit)->SetEditValue(GetTools().ReadIniValue(GetFormName(), name, GetApp().GetLanguageID()).ToInt());
        (*edit)->OwnProperties().Find("ImmediatePost")->Set(true);
        (*edit)->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ChangeLanguages(); }); };
        top->addWidget(*edit);
    }
    top->addStretch(1);

    grid_->setObjectName("grdTranslation");
    TfwGridView& view = grid_->AddView("TfwGridTableView", "grdTranslationView");
    const int kinds = int(translation_.Kinds().size());
    // One grid column for each column of Translation::Cells(), hidden keys included, so that
    // ShowCells() can use the same index for both. With three kinds, column 7 takes its width from
    // kind (7 - 3) % 3 = 1.
    for (int column = 0; column < Translation::kKeyColumns + 2 * kinds; ++column) {
        TfwGridColumn& item = view.CreateItem();
        const bool isKey = column < Translation::kKeyColumns;
        item.SetVisible(!isKey);
        if (!isKey) item.Width = translation_.Kinds()[size_t((column - Translation::kKeyColumns) % kinds)].width;
    }
    GetForms()->SetupBrowseGrid(*grid_);
    view.OptionsView.ColumnAutoWidth = true;

    auto* const buttons = new QHBoxLayout;
    AddButton(*buttons, *this, "btnExport", "Export", [this] { Export(); });
    AddButton(*buttons, *this, "btnImport", "Import", [this] { Import(); });
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnOK", "&OK", [this] {
        // If saving throws, accept() isn't reached and the panel stays open with the imported
        // texts.
        translation_.Save();
        accept();
    })->setDefault(true); // Enter would export else
    AddButton(*buttons, *this, "btnApply", InLanguage("&Použít", "&Apply"), [this] { Apply(); });
    AddButton(*buttons, *this, "btnCancel", InLanguage("&Storno", "&Cancel"), [this] { reject(); });
    auto* const rows = new QVBoxLayout(this);
    rows->addLayout(top);
    rows->addWidget(grid_, 1);
    rows->addLayout(buttons);
    constexpr int kHeight = 520;
    resize(kPanelWidths[int(shown)], kHeight);
}

bool TfrmLngEditGlobal::Execute()
{
    translation_.SetLanguages(int(source_->EditValue().ToInt()), int(target_->EditValue().ToInt()));
    ShowCells();
    const bool accepted = TfwModalForm::Execute();
    // The languages are remembered after Cancel too; they are a matter of the panel, not of the
    // texts.
    for (const auto& [edit, name] : {std::pair(source_, kSource), std::pair(target_, kTarget)})
        GetTools().WriteIniValue(GetFormName(), name, edit->EditValue());
    return accepted;
}

void TfrmLngEditGlobal::ShowCells()
{
    const Translation::Table cells = translation_.Cells();
    TfwGridView& view = *grid_->ActiveView();
    view.BeginUpdate();
    // The first row of the table holds the headings, which become captions, so table row 1 is
    // record 0.
    view.DataController.SetRecordCount(int(cells.size()) - 1);
    for (int column = 0; column < view.ItemCount(); ++column) {
        view.Items(column).Caption = cells[0][column];
        for (size_t row = 1; row < cells.size(); ++row)
            view.DataController.SetValue(int(row) - 1, view.Items(column).Data(), cells[row][column]);
    }
    view.EndUpdate();
}

void TfrmLngEditGlobal::ChangeLanguages()
{
    const int target = int(target_->EditValue().ToInt());
    // Setting the target box back below can call this method again; the flag makes that inner call
    // return.
    if (changing_) return;
    const QScopedValueRollback guard(changing_, true);
    // Asked only when the target changes, as a new source leaves imported texts alone. After "No",
    // SetLanguages() drops them.
    if (target != translation_.Target() && translation_.Modified()
        && FwMessageDlg(QStringLiteral("Jestliže změníte jazyk, všechny dosavadní změny v cílovém jazyce budou ztraceny. Přejete si uložit "
                                       "dosavadní změny?"),
               DialogType::Confirmation, mbYesNo)
            == DialogResult::Yes)
        try {
            // Goes to the old target language, since translation_ hears of the new one only below.
            translation_.Save();
        } catch (...) {
            target_->SetEditValue(translation_.Target()); // what couldn't be saved stays
            throw;
        }
    translation_.SetLanguages(int(source_->EditValue().ToInt()), target);
    ShowCells();
}

// Once saved, nothing is modified, so ChangeLanguages() asks no question and reads both languages
// afresh from the database.
void TfrmLngEditGlobal::Apply()
{
    translation_.Save();
    ChangeLanguages();
}

void TfrmLngEditGlobal::Export()
{
    QString file = GetObserver().AskFile({.save = true, .filter = "Excel files|*.xlsx"});
    if (!file.isEmpty() && !file.endsWith(".xlsx", Qt::CaseInsensitive)) file = AddEnding(file, "xlsx");
    // The name of the text file is derived from the workbook's, so the user hasn't seen it in the
    // dialog; it gets a check of its own before it is replaced.
    if (file.isEmpty() || !MayReplace(Translation::TextFileOf(file))) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    translation_.Export(file);
}

void TfrmLngEditGlobal::Import()
{
    const QString file = GetObserver().AskFile({.filter = "Excel files|*.xls;*.xlsx|Text files|*.txt"});
    if (file.isEmpty()) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    // If the file is refused, the exception leaves here, and the grid goes on showing the texts as
    // they were.
    translation_.Import(file);
    ShowCells();
}
