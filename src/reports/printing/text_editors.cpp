#include "reports/printing/text_editors.h"
#include "base/code_pages.h"
#include "base/formats.h"
#include "base/system.h"
#include "controls/button.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "richtext/rtf.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include "shell/main_form.h"
#include "shell/standard_actions.h"
#include <QAbstractItemView>
#include <QActionGroup>
#include <QApplication>
#include <QBoxLayout>
#include <QCheckBox>
#include <QFileInfo>
#include <QFontComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QMenuBar>
#include <QScreen>
#include <QSignalBlocker>
#include <QTextEdit>
#include <QToolBar>

namespace {

// Gives the keys back to the text once something was chosen from its list.
template <typename Box> class Picker : public Box {
public:
    explicit Picker(std::function<void()> closed)
        : closed_(std::move(closed))
    {
    }
    void hidePopup() override
    {
        const bool wasOpen = this->view()->isVisible();
        Box::hidePopup();
        if (wasOpen) closed_();
    }

private:
    const std::function<void()> closed_;
};

enum class TextMenu { Edit, Style, Paragraph };

struct TextCommand {
    TextMenu menu;
    const char *action, *czech, *english; // the action is one of the program's own
    const char* keys = nullptr;
    bool isOneOf = false; // of the alignments
};

constexpr TextCommand kCommands[] = {
    {TextMenu::Edit, "actEditUndo", "&Zpět", "&Undo"},
    {TextMenu::Edit, "actEditCut", "&Vyjmout", "Cu&t"},
    {TextMenu::Edit, "actEditCopy", "&Kopírovat", "&Copy"},
    {TextMenu::Edit, "actEditPaste", "V&ložit", "&Paste"},
    {TextMenu::Edit, "actEditSelectAll", "Vybrat v&še", "Select &all"},
    {TextMenu::Style, "actRichEditBold", "&Tučné", "&Bold", "Ctrl+B"},
    {TextMenu::Style, "actRichEditItalic", "&Kurzíva", "&Italic", "Ctrl+I"},
    {TextMenu::Style, "actRichEditUnderline", "&Podtržené", "&Underline", "Ctrl+U"},
    {TextMenu::Style, "actRichEditStrikeOut", "Pře&škrtnuté", "&Strikeout"},
    {TextMenu::Paragraph, "actRichEditAlignLeft", "Zarovnat v&levo", "Align &Left", "Ctrl+L", true},
    {TextMenu::Paragraph, "actRichEditAlignCenter", "Zarovnat na &střed", "&Center", "Ctrl+E", true},
    {TextMenu::Paragraph, "actRichEditAlignRight", "Zarovnat v&pravo", "Align &Right", "Ctrl+R", true},
    {TextMenu::Paragraph, "actRichEditBullets", "&Odrážky", "&Bullets"},
};

}

TextEditorForm::TextEditorForm(const char* name, const QString& caption)
    : TfwModalForm(name)
    , rows_(new QVBoxLayout(this))
    , menus_(new QMenuBar(this))
    , tools_(new QToolBar(this))
{
    setWindowTitle(caption);
    setWindowFlag(Qt::WindowMaximizeButtonHint);
    rows_->setMenuBar(menus_);
    tools_->setIconSize({16, 16});
    rows_->addWidget(tools_);
    resize(QSize(860, 600).boundedTo(screen()->availableSize() * 9 / 10));
}

// After the window's own menus and tools.
void TextEditorForm::AddFormats()
{
    QMenu* const edit = menus_->addMenu(InLanguage("Úp&ravy", "&Edit"));
    styles_ = menus_->addMenu(InLanguage("Pís&mo", "Fo&nt"));
    QMenu* const paragraph = menus_->addMenu(InLanguage("O&dstavec", "&Paragraph"));
    auto* const alignments = new QActionGroup(this);
    TextMenu group = TextMenu::Edit;
    for (const TextCommand& command : kCommands) {
        QMenu* const menu = command.menu == TextMenu::Edit ? edit : command.menu == TextMenu::Style ? styles_ : paragraph;
        const StandardAction* const standard = FindStandardAction(QString::fromLatin1(command.action));
        auto* const action = new QAction(GetPicture(QString::fromLatin1(command.action)), InLanguage(command.czech, command.english), this);
        action->setObjectName(command.action);
        if (command.keys) action->setShortcut(QKeySequence(QString::fromLatin1(command.keys)));
        connect(action, &QAction::triggered, this, [this, standard] {
            if (!text_) return;
            text_->setFocus();
            standard->run(GetMainFormIntf()->GetWorkArea());
            ShowFormat();
        });
        menu->addAction(action);
        if (command.menu == TextMenu::Edit) continue;
        action->setCheckable(true);
        if (command.isOneOf) alignments->addAction(action);
        if (group != command.menu) tools_->addSeparator();
        group = command.menu;
        tools_->addAction(action);
        marks_.emplace_back(action, standard->isChecked);
        formats_.push_back(action);
    }
}

void TextEditorForm::AddFonts()
{
    constexpr int kSizes[] = {6, 7, 8, 9, 10, 11, 12, 14, 16, 18, 20, 24, 28, 36, 48, 72};
    font_ = new Picker<QFontComboBox>([this] { ReturnToText(); });
    font_->setObjectName("edFont");
    font_->setToolTip(InLanguage("Písmo", "Font"));
    size_ = new Picker<QComboBox>([this] { ReturnToText(); });
    size_->setObjectName("edSize");
    size_->setToolTip(InLanguage("Velikost písma", "Font size"));
    size_->setEditable(true);
    for (const int size : kSizes) size_->addItem(QString::number(size));
    for (QComboBox* const box : {static_cast<QComboBox*>(font_), size_}) {
        box->setInsertPolicy(QComboBox::NoInsert);
        box->setFocusPolicy(Qt::StrongFocus);
        box->installEventFilter(this);
    }
    connect(font_, &QComboBox::activated, this, [this] { UseFont(); });
    connect(size_, &QComboBox::activated, this, [this] { UseSize(); });
    tools_->addSeparator();
    formats_.push_back(tools_->addWidget(font_));
    formats_.push_back(tools_->addWidget(size_));
    styles_->addSeparator();
    for (const auto& [caption, box] : {std::pair(InLanguage("&Druh písma", "Font &name"), static_cast<QComboBox*>(font_)),
             {InLanguage("&Velikost písma", "Font si&ze"), size_}}) {
        formats_.push_back(styles_->addAction(caption));
        connect(formats_.back(), &QAction::triggered, this, [this, box = box] { Later(this, [box] { box->setFocus(); }); });
    }
}

TfwRichEdit* TextEditorForm::AddEditor(QWidget* parent, const QString& name)
{
    if (marks_.empty()) {
        AddFormats();
        AddFonts();
    }
    auto* const editor = new TfwRichEdit(parent);
    editor->setObjectName(name);
    editor->OwnProperties().Find("WantTabs")->Set(true);
    QTextEdit& text = editor->Area();
    text.installEventFilter(this);
    connect(&text, &QTextEdit::currentCharFormatChanged, this, [this] { ShowFormat(); });
    connect(&text, &QTextEdit::cursorPositionChanged, this, [this] { ShowFormat(); });
    if (!text_) Follow(text);
    return editor;
}

void TextEditorForm::Follow(QTextEdit& text)
{
    text_ = &text;
    ShowFormat();
}

void TextEditorForm::SetFormatting(bool offered)
{
    for (QAction* const action : formats_) action->setEnabled(offered);
}

void TextEditorForm::ReturnToText()
{
    Later(this, [this] {
        if (text_) text_->setFocus();
    });
}

// Marks are read from the text that has the focus.
void TextEditorForm::ShowFormat()
{
    if (!text_) return;
    if (text_->hasFocus())
        for (const auto& [action, isChecked] : marks_) action->setChecked(isChecked());
    const QSignalBlocker fontStays(font_), sizeStays(size_);
    const QFont font = text_->currentFont();
    font_->setCurrentFont(font);
    font_->setEditText(font_->currentFont().family()); // also in place of a name that there isn't
    size_->setEditText(QString::number(qRound(font.pointSizeF())));
}

void TextEditorForm::UseFont()
{
    const int known = font_->findText(font_->currentText(), Qt::MatchFixedString);
    if (known < 0) {
        QApplication::beep();
        ShowFormat();
    } else if (text_) {
        QTextCharFormat format;
        format.setFontFamilies({font_->itemText(known)});
        text_->mergeCurrentCharFormat(format);
    }
}

void TextEditorForm::UseSize()
{
    constexpr int kLargest = 500;
    bool isNumber = false;
    const int size = size_->currentText().trimmed().toInt(&isNumber);
    if (!isNumber || size < 1 || size > kLargest) {
        QApplication::beep();
        ShowFormat();
    } else if (text_)
        text_->setFontPointSize(size);
}

bool TextEditorForm::eventFilter(QObject* watched, QEvent* event)
{
    auto* const text = qobject_cast<QTextEdit*>(watched);
    if (text && event->type() == QEvent::FocusIn)
        Later(this, [this, text = QPointer(text)] {
            if (text) Follow(*text);
        });
    if (event->type() != QEvent::KeyPress) return TfwModalForm::eventFilter(watched, event);
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (text && key == Qt::Key_Escape) { // closes the window, and takes nothing back
        event->ignore();
        return true;
    }
    if (!text && (key == Qt::Key_Return || key == Qt::Key_Enter)) {
        watched == font_ ? UseFont() : UseSize();
        ReturnToText();
        return true;
    }
    return TfwModalForm::eventFilter(watched, event);
}

// The texts of a run

TfrmRtfEditors::TfrmRtfEditors()
    : TextEditorForm("frmRtfEditors", InLanguage("Texty sestavy", "Texts of the report"))
    , pages_(new TfwPageControl(this))
{
    QMenu* const file = Menus()->addMenu(InLanguage("&Soubor", "&File"));
    connect(file->addAction(InLanguage("&Zavřít", "&Close")), &QAction::triggered, this, [this] { close(); });
    pages_->setObjectName("pgcData");
    Rows()->addWidget(pages_, 1);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnClose", InLanguage("&Zavřít", "&Close"), [this] { close(); });
    Rows()->addLayout(buttons);
}

void TfrmRtfEditors::LoadTexts(const ReportTexts& texts)
{
    for (const ReportText& text : texts) {
        auto* const page = new TfwTabSheet;
        page->SetCaption(text.name);
        auto* const editor = AddEditor(page, text.name);
        (new QVBoxLayout(page))->addWidget(editor);
        page->SetPageControl(pages_);
        editor->SetEditValue(text.rtf);
        editors_.push_back(editor);
    }
    if (!editors_.empty()) editors_.front()->Area().setFocus();
}

void TfrmRtfEditors::SaveTexts(ReportTexts& texts) const
{
    for (ReportText& text : texts)
        for (const TfwRichEdit* const editor : editors_)
            if (editor->objectName() == text.name) text.rtf = WriteRtf(*editor->Area().document());
}

void TfrmRtfEditors::reject()
{
    const DialogResult answer =
        FwMessageDlg(QStringLiteral("Chcete ulozit zmeny a zavrit editor"), DialogType::Confirmation, mbYesNoCancel);
    if (answer == DialogResult::Yes) accept();
    if (answer == DialogResult::No) TextEditorForm::reject();
}

// A text in all languages

class TfrmRtfMultiLangEditor final : public TextEditorForm {
public:
    explicit TfrmRtfMultiLangEditor(TfwRtfMultiLangEditor& editor);

private:
    QString Content() const;
    void Show(int item);
    void Store() { editor_.items_[size_t(item_)].text = Content(); }
    void CopyToAll();
    void Load();
    void Save();
    void Wrap(bool on);
    void reject() override;
    QString Filter() const { return editor_.RichText ? QStringLiteral("RTF file (*.rtf)|*.rtf") : QStringLiteral("Text (*.txt)|*.txt"); }

    TfwRtfMultiLangEditor& editor_;
    QComboBox* language_;
    TfwRichEdit* text_;
    int item_ = 0;
    bool isChanged_ = false;
};

TfrmRtfMultiLangEditor::TfrmRtfMultiLangEditor(TfwRtfMultiLangEditor& editor)
    : TextEditorForm("frmRtfMultiLangEditor", InLanguage("Editor textu", "Text editor"))
    , editor_(editor)
    , language_(new Picker<QComboBox>([this] { ReturnToText(); }))
{
    language_->setParent(this); // Tab begins there
    auto* const top = new QHBoxLayout;
    auto* const caption = new QLabel(InLanguage("&Jazyk:", "&Language:"), this);
    caption->setBuddy(language_);
    language_->setObjectName("edLang");
    for (const TfwTextItem& item : editor.items_) language_->addItem(item.code, item.language);
    top->addWidget(caption);
    top->addWidget(language_);
    AddButton(*top, *this, "btnCopyToAll", InLanguage("Zkopírovat do &všech", "Copy to &all"), [this] { CopyToAll(); });
    auto* const wrap = new QCheckBox(InLanguage("&Zalamovat řádky", "&Word wrap"), this);
    wrap->setObjectName("chkWordWrap");
    top->addWidget(wrap);
    top->addStretch(1);
    AddButton(*top, *this, "btnLoad", InLanguage("&Načíst ze souboru...", "Load from &file..."), [this] { Load(); });
    AddButton(*top, *this, "btnSave", InLanguage("&Uložit do souboru...", "Save &to file..."), [this] { Save(); });
    Rows()->insertLayout(0, top);

    text_ = AddEditor(this, "edText");
    text_->Area().setAcceptRichText(editor.RichText);
    SetFormatting(editor.RichText);
    Rows()->addWidget(text_, 1);
    connect(wrap, &QCheckBox::toggled, this, [this](bool on) { Wrap(on); });
    Wrap(false);

    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnOK", "&OK", [this] {
        Store();
        accept();
    });
    AddButton(*buttons, *this, "btnCancel", InLanguage("&Storno", "&Cancel"), [this] { done(Rejected); });
    Rows()->addLayout(buttons);

    language_->setCurrentIndex(std::max(0, language_->findData(GetApp().GetLanguageID())));
    Show(language_->currentIndex());
    connect(language_, &QComboBox::activated, this, [this](int chosen) {
        Store();
        Show(chosen);
    });
    connect(&text_->Area(), &QTextEdit::textChanged, this, [this] { isChanged_ = true; });
    text_->Area().setFocus();
}

QString TfrmRtfMultiLangEditor::Content() const
{
    const QTextEdit& area = text_->Area();
    if (!editor_.RichText) return area.toPlainText();
    return area.document()->isEmpty() ? QString() : WriteRtf(*area.document());
}

void TfrmRtfMultiLangEditor::Show(int item)
{
    const bool wasChanged = isChanged_;
    item_ = item;
    text_->SetEditValue(editor_.items_[size_t(item)].text);
    isChanged_ = wasChanged;
}

void TfrmRtfMultiLangEditor::CopyToAll()
{
    for (TfwTextItem& item : editor_.items_) item.text = Content();
    isChanged_ = true;
    ReturnToText();
}

void TfrmRtfMultiLangEditor::Load()
{
    const QString name = GetObserver().AskFile({.filter = Filter(), .title = InLanguage("Načíst ze souboru", "Load from file")});
    if (name.isEmpty()) return;
    const QByteArray content = ReadFile(name);
    const QString rtf = QString::fromLatin1(content); // tells itself how its letters are written
    text_->SetEditValue(editor_.RichText && IsRtf(rtf) ? rtf : DecodeText(content));
    isChanged_ = true;
    ReturnToText();
}

void TfrmRtfMultiLangEditor::Save()
{
    const QString name =
        GetObserver().AskFile({.save = true, .filter = Filter(), .title = InLanguage("Uložit do souboru", "Save to file")});
    if (!name.isEmpty()) WriteFile(name, Content().toUtf8());
    ReturnToText();
}

void TfrmRtfMultiLangEditor::Wrap(bool on)
{
    text_->Area().setLineWrapMode(on ? QTextEdit::WidgetWidth : QTextEdit::NoWrap);
    text_->Area().setHorizontalScrollBarPolicy(on ? Qt::ScrollBarAlwaysOff : Qt::ScrollBarAsNeeded);
}

// By Escape or the window's frame, where a slip would cost a long text.
void TfrmRtfMultiLangEditor::reject()
{
    const bool leaves =
        !isChanged_ || FwMessageDlg(QStringLiteral("Přejete si zrušit změny?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
    if (leaves) TextEditorForm::reject();
}

TfwRtfMultiLangEditor::TfwRtfMultiLangEditor()
{
    const DataSet& languages = GetDB().GetLanguages();
    const int id = languages.FieldByName("lngID").Index(), code = languages.FieldByName("lngLangCode").Index();
    for (int row = 0; row < languages.RecordCount(); ++row)
        items_.push_back({int(languages.ValueAt(row, id).ToInt()), languages.ValueAt(row, code).ToText()});
}

void TfwRtfMultiLangEditor::SetText(int language, const QString& text)
{
    for (TfwTextItem& item : items_)
        if (item.language == language) item.text = text;
}

QString TfwRtfMultiLangEditor::GetText(int language) const
{
    const auto found = std::ranges::find(items_, language, &TfwTextItem::language);
    return found == items_.end() ? QString() : found->text;
}

bool TfwRtfMultiLangEditor::Execute() { return !items_.empty() && TfrmRtfMultiLangEditor(*this).Execute(); }
