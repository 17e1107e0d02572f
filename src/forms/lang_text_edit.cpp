#include "forms/lang_text_edit.h"
#include "base/formats.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QClipboard>
#include <QGuiApplication>
#include <QMenu>
#include <QStackedWidget>

namespace {

struct CopiedTexts {
    std::vector<TfwLangText> texts;
    std::vector<LangTextKind> kinds; // those that were selected
};
CopiedTexts copied;

}

TfrmLngEditLocal::TfrmLngEditLocal()
    : TfwModalForm("frmLngEditLocal")
    , pages_(new QStackedWidget(this))
{
    setWindowTitle(InLanguage("Texty v jazycích", "Edit Language Mutations"));
    const auto addPage = [this](const char* name, LangTextGrid*& grid) {
        auto* const page = new QWidget(pages_);
        grid = new LangTextGrid(name, LangTextKinds(), page);
        auto* const rows = new QVBoxLayout(page);
        rows->addWidget(grid, 1);
        auto* const buttons = new QHBoxLayout;
        rows->addLayout(buttons);
        pages_->addWidget(page);
        return buttons;
    };
    QBoxLayout& editing = *addPage("grdLang", edited_);
    AddButton(
        editing, *this, "btnImport", InLanguage("Import textů v jazycích", "Import Language Mutations"), [this] { ShowImport(true); });
    editing.addStretch(1);
    AddButton(editing, *this, "btnOK", "&OK", [this] { Save(); });
    AddButton(editing, *this, "btnCancel", InLanguage("&Storno", "&Cancel"), [this] { reject(); });
    QBoxLayout& importing = *addPage("grdImport", imported_);
    AddButton(importing, *this, "btnPaste", InLanguage("&Vložit", "&Paste"), [this] { PasteFromClipboard(); });
    AddButton(importing, *this, "btnClear", InLanguage("Vy&mazat", "C&lear"), [this] { imported_->SetTexts({}); });
    importing.addStretch(1);
    AddButton(importing, *this, "btnImportOK", "&OK", [this] { TakeImported(); });
    AddButton(importing, *this, "btnImportCancel", InLanguage("&Storno", "&Cancel"), [this] { ShowImport(false); });

    TfwGridView& view = *edited_->ActiveView();
    view.OptionsSelection.MultiSelect = true;
    view.OptionsSelection.CellMultiSelect = true;
    view.OnColumnHeaderClick = [this](TfwGridView&, TfwGridColumn& column) { SelectColumn(column); };
    view.OnPopupMenu = [this](TfwGridView&, QMenu& menu, TfwGridColumn*) {
        const auto add = [&](const QString& caption, void (*run)(TfrmLngEditLocal&)) {
            connect(menu.addAction(caption), &QAction::triggered, this, [this, run] { Guarded([&] { run(*this); }); });
        };
        add(InLanguage("Kopírovat texty", "Copy"), [](TfrmLngEditLocal& form) { form.Copy(); });
        add(InLanguage("Vložit texty", "Paste"), [](TfrmLngEditLocal& form) { form.Paste(); });
        add(InLanguage("Zkopírovat aktuální do všech", "Copy to all from current"),
            [](TfrmLngEditLocal& form) { form.edited_->CopyToAll(); });
    };
    auto* const rows = new QVBoxLayout(this);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addWidget(pages_);
    resize(fontMetrics().height() * 52, fontMetrics().height() * 18);
    edited_->setFocus();
}

bool TfrmLngEditLocal::Execute(int objectType, const QString& object)
{
    objectType_ = objectType;
    object_ = object;
    stored_ = ReadLangTexts(objectType, object);
    std::vector<TfwLangText> texts;
    for (const auto& [place, text] : stored_) texts.push_back(text);
    edited_->SetTexts(texts);
    return TfwModalForm::Execute();
}

// What can't be saved stays in the dialog.
void TfrmLngEditLocal::Save()
{
    if (!edited_->HandOver()) return;
    LangTextsByPlace texts;
    for (const TfwLangText& text : edited_->GetTexts()) texts[{object_, text.language}] = text;
    SaveLangTexts(objectType_, stored_, texts, LangTextKinds());
    accept();
}

void TfrmLngEditLocal::SelectColumn(TfwGridColumn& column)
{
    if (!edited_->HandOver()) return;
    const bool extends = QGuiApplication::keyboardModifiers() & (Qt::ShiftModifier | Qt::ControlModifier);
    TfwGridView& view = *edited_->ActiveView();
    view.DataController.SelectAll();
    view.Controller.SetFocusedItem(&column, extends);
}

void TfrmLngEditLocal::Copy()
{
    if (!edited_->HandOver()) return;
    copied = {edited_->GetTexts(), {}};
    for (const TfwGridColumn* column : edited_->ActiveView()->Controller.SelectedItems())
        if (column->Index() > 0) copied.kinds.push_back(LangTextKinds()[size_t(column->Index()) - 1]);
}

void TfrmLngEditLocal::Paste()
{
    if (copied.texts.empty() || !edited_->HandOver()) return;
    std::vector<TfwLangText> texts = edited_->GetTexts();
    for (size_t row = 0; row < std::min(texts.size(), copied.texts.size()); ++row) {
        if (texts[row].language != copied.texts[row].language) {
            FwMessageDlg(InLanguage("Nesprávný jazyk", "Incorect language"), DialogType::Warning);
            continue;
        }
        for (const LangTextKind& kind : copied.kinds) texts[row].*kind.text = copied.texts[row].*kind.text;
    }
    edited_->SetTexts(texts);
}

// Texts from outside

void TfrmLngEditLocal::ShowImport(bool shown)
{
    if (shown && !edited_->HandOver()) return;
    pages_->setCurrentIndex(shown ? 1 : 0);
    (shown ? imported_ : edited_)->setFocus();
}

// A block of cells, as tables copy them, from the current cell on.
void TfrmLngEditLocal::PasteFromClipboard()
{
    if (!imported_->HandOver()) return;
    std::vector<TfwLangText> texts = imported_->GetTexts();
    const size_t firstRow = size_t(std::max(0, imported_->ActiveView()->DataController.FocusedRecord()));
    const size_t firstKind = size_t(std::max(0, imported_->FocusedText()));
    QStringList lines = QGuiApplication::clipboard()->text().remove('\r').split('\n');
    if (lines.size() > 1 && lines.back().isEmpty()) lines.removeLast();
    for (size_t line = 0; line < size_t(lines.size()) && firstRow + line < texts.size(); ++line) {
        const QStringList cells = lines[qsizetype(line)].split('\t');
        for (size_t cell = 0; cell < size_t(cells.size()) && firstKind + cell < LangTextKinds().size(); ++cell)
            texts[firstRow + line].*LangTextKinds()[firstKind + cell].text = cells[qsizetype(cell)];
    }
    imported_->SetTexts(texts);
}

void TfrmLngEditLocal::TakeImported()
{
    if (!imported_->HandOver()) return;
    std::vector<TfwLangText> texts = edited_->GetTexts();
    const std::vector<TfwLangText> from = imported_->GetTexts();
    for (size_t row = 0; row < texts.size(); ++row)
        for (const LangTextKind& kind : LangTextKinds())
            if (!(from[row].*kind.text).isEmpty()) texts[row].*kind.text = from[row].*kind.text;
    edited_->SetTexts(texts);
    ShowImport(false);
}
