#include "shell/standard_actions.h"
#include "shell/screens.h"
#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QKeySequence>
#include <QLineEdit>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QPointer>
#include <QTextEdit>
#include <QTextList>
#include <optional>

namespace {

QPointer<QWidget> leftForMenuBar;

QWidget* FocusedWidget()
{
    QWidget* focus = QApplication::focusWidget();
    return qobject_cast<QMenuBar*>(focus) ? leftForMenuBar.data() : focus;
}

// A text that is only read leaves shortcuts to the menu: the key would come back as the action that sent it.
struct NoShortcut final : QObject {
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() != QEvent::ShortcutOverride) return false;
        event->accept();
        return true;
    }
};

// Editors know best what a key does to them, so they are sent the key.
template <QKeySequence::StandardKey Key> void SendKey(QMdiArea&)
{
    QWidget* target = FocusedWidget();
    const QList<QKeySequence> keys = QKeySequence::keyBindings(Key);
    if (!target || keys.isEmpty()) return;
    const QKeyCombination key = keys.first()[0];
    NoShortcut filter;
    target->installEventFilter(&filter);
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent event(type, key.key(), key.keyboardModifiers());
        QCoreApplication::sendEvent(target, &event);
    }
}

struct EditState {
    bool canUndo = false, hasSelection = false, canPaste = false, hasText = false, isReadOnly = true;
};

template <typename Area> EditState StateOfArea(const Area& edit)
{
    return {edit.document()->isUndoAvailable(), edit.textCursor().hasSelection(), edit.canPaste(), !edit.document()->isEmpty(),
        edit.isReadOnly()};
}

EditState FocusedEdit()
{
    const QWidget* focus = FocusedWidget();
    if (const auto* line = qobject_cast<const QLineEdit*>(focus)) {
        const QMimeData* clip = QApplication::clipboard()->mimeData();
        return {line->isUndoAvailable(), line->hasSelectedText(), clip && clip->hasText(), !line->text().isEmpty(), line->isReadOnly()};
    }
    if (const auto* text = qobject_cast<const QTextEdit*>(focus)) return StateOfArea(*text);
    if (const auto* text = qobject_cast<const QPlainTextEdit*>(focus)) return StateOfArea(*text);
    return {};
}

bool CanUndo(QMdiArea&) { return FocusedEdit().canUndo && !FocusedEdit().isReadOnly; }
bool CanCut(QMdiArea&) { return FocusedEdit().hasSelection && !FocusedEdit().isReadOnly; }
bool CanCopy(QMdiArea&) { return FocusedEdit().hasSelection; }
bool CanPaste(QMdiArea&) { return FocusedEdit().canPaste && !FocusedEdit().isReadOnly; }
bool CanSelect(QMdiArea&) { return FocusedEdit().hasText; }

// Formatted text

QTextEdit* RichText()
{
    auto* edit = qobject_cast<QTextEdit*>(FocusedWidget());
    return edit && edit->acceptRichText() && !edit->isReadOnly() ? edit : nullptr;
}

bool HasRichText(QMdiArea&) { return RichText(); }

template <typename Change> void ChangeLetters(const Change& change)
{
    if (QTextEdit* edit = RichText()) {
        QTextCharFormat now = edit->currentCharFormat(), wanted;
        change(now, wanted);
        edit->mergeCurrentCharFormat(wanted);
    }
}

void Bold(QMdiArea&)
{
    ChangeLetters([](const QTextCharFormat& now, QTextCharFormat& wanted) {
        wanted.setFontWeight(now.fontWeight() > QFont::Normal ? QFont::Normal : QFont::Bold);
    });
}
void Italic(QMdiArea&)
{
    ChangeLetters([](const QTextCharFormat& now, QTextCharFormat& wanted) { wanted.setFontItalic(!now.fontItalic()); });
}
void Underline(QMdiArea&)
{
    ChangeLetters([](const QTextCharFormat& now, QTextCharFormat& wanted) { wanted.setFontUnderline(!now.fontUnderline()); });
}
void StrikeOut(QMdiArea&)
{
    ChangeLetters([](const QTextCharFormat& now, QTextCharFormat& wanted) { wanted.setFontStrikeOut(!now.fontStrikeOut()); });
}
bool IsBold() { return RichText() && RichText()->currentCharFormat().fontWeight() > QFont::Normal; }
bool IsItalic() { return RichText() && RichText()->currentCharFormat().fontItalic(); }
bool IsUnderlined() { return RichText() && RichText()->currentCharFormat().fontUnderline(); }
bool IsStruckOut() { return RichText() && RichText()->currentCharFormat().fontStrikeOut(); }

void Bullets(QMdiArea&)
{
    QTextEdit* edit = RichText();
    if (!edit) return;
    QTextCursor cursor = edit->textCursor();
    if (QTextList* list = cursor.currentList()) {
        list->remove(cursor.block());
        QTextBlockFormat format = cursor.blockFormat();
        format.setIndent(0);
        cursor.setBlockFormat(format);
    } else {
        cursor.createList(QTextListFormat::ListDisc);
    }
}
bool HasBullets() { return RichText() && RichText()->textCursor().currentList(); }

template <Qt::AlignmentFlag Side> void Align(QMdiArea&)
{
    if (QTextEdit* edit = RichText()) edit->setAlignment(Side);
}
template <Qt::AlignmentFlag Side> bool IsAligned() { return RichText() && (RichText()->alignment() & Side); }

// Windows

bool HasWindows(QMdiArea& area) { return !area.subWindowList().isEmpty(); }

// One above the other, or side by side.
template <Qt::Orientation Way> void Tile(QMdiArea& area)
{
    QList<QMdiSubWindow*> windows;
    for (QMdiSubWindow* window : area.subWindowList(QMdiArea::StackingOrder))
        if (window->isVisible() && !window->isMinimized()) windows.prepend(window);
    if (windows.isEmpty()) return;
    const QRect room = area.viewport()->rect();
    const int count = int(windows.size()), length = Way == Qt::Vertical ? room.height() : room.width();
    for (int i = 0; i < count; ++i) {
        const int from = length * i / count, size = length * (i + 1) / count - from;
        windows[i]->showNormal();
        windows[i]->setGeometry(Way == Qt::Vertical ? QRect(0, from, room.width(), size) : QRect(from, 0, size, room.height()));
    }
}

constexpr StandardAction kStandardActions[] = {
    {"actEditUndo", SendKey<QKeySequence::Undo>, CanUndo, nullptr},
    {"actEditCut", SendKey<QKeySequence::Cut>, CanCut, nullptr},
    {"actEditCopy", SendKey<QKeySequence::Copy>, CanCopy, nullptr},
    {"actEditPaste", SendKey<QKeySequence::Paste>, CanPaste, nullptr},
    {"actEditSelectAll", SendKey<QKeySequence::SelectAll>, CanSelect, nullptr},
    {"actWindowCascade", [](QMdiArea& area) { area.cascadeSubWindows(); }, HasWindows, nullptr},
    {"actWindowTileHoriz", Tile<Qt::Vertical>, HasWindows, nullptr},
    {"actWindowTileVert", Tile<Qt::Horizontal>, HasWindows, nullptr},
    {"actRichEditBold", Bold, HasRichText, IsBold},
    {"actRichEditItalic", Italic, HasRichText, IsItalic},
    {"actRichEditUnderline", Underline, HasRichText, IsUnderlined},
    {"actRichEditStrikeOut", StrikeOut, HasRichText, IsStruckOut},
    {"actRichEditBullets", Bullets, HasRichText, HasBullets},
    {"actRichEditAlignLeft", Align<Qt::AlignLeft>, HasRichText, IsAligned<Qt::AlignLeft>},
    {"actRichEditAlignRight", Align<Qt::AlignRight>, HasRichText, IsAligned<Qt::AlignRight>},
    {"actRichEditAlignCenter", Align<Qt::AlignHCenter>, HasRichText, IsAligned<Qt::AlignHCenter>},
};

template <auto Operation> void Call(IfwScreen& screen) { (screen.*Operation)(); }

constexpr ScreenCommand kScreenCommands[] = {
    {"actReturnValue", Call<&IfwScreen::ReturnValue>},
    {"actGridPage", [](IfwScreen& screen) { screen.SwitchPage(0); }},
    {"actFormPage", [](IfwScreen& screen) { screen.SwitchPage(1); }},
    {"actFirst", Call<&IfwScreen::FirstRecord>},
    {"actPrior", Call<&IfwScreen::PriorRecord>},
    {"actNext", Call<&IfwScreen::NextRecord>},
    {"actLast", Call<&IfwScreen::LastRecord>},
    {"actTreeState", Call<&IfwScreen::TreeStateChanged>},
    {"actNew", Call<&IfwScreen::NewRecord>},
    {"actNewChild", Call<&IfwScreen::NewChildRecord>},
    {"actEdit", Call<&IfwScreen::EditRecord>},
    {"actCancel", Call<&IfwScreen::CancelRecord>},
    {"actSave", Call<&IfwScreen::SaveRecord>},
    {"actDelete", Call<&IfwScreen::DeleteRecord>},
    {"actEditLangText", Call<&IfwScreen::EditLangText>},
    {"actTranslatePanel", Call<&IfwScreen::TranslatePanel>},
    {"actExpand", Call<&IfwScreen::ExpandAll>},
    {"actColapse", Call<&IfwScreen::CollapseAll>},
    {"actRefresh", Call<&IfwScreen::RefreshForm>},
    {"actGridOptions", Call<&IfwScreen::ShowGridConfig>},
    {"actGridPreview", Call<&IfwScreen::PreviewGrid>},
    {"actSaveLayout", Call<&IfwScreen::SaveLayout>},
    {"actSaveLayoutTo", Call<&IfwScreen::SaveLayoutTo>},
    {"actLoadLayout", Call<&IfwScreen::LoadLayout>},
    {"actDeleteLayout", Call<&IfwScreen::DeleteLayout>},
    {"actSaveDefValues", Call<&IfwScreen::SaveDefValues>},
};

template <typename Row, size_t N> const Row* FindRow(const Row (&rows)[N], const QString& name)
{
    for (const Row& row : rows)
        if (name.compare(QLatin1StringView(row.name), Qt::CaseInsensitive) == 0) return &row;
    return nullptr;
}

}

bool KeepForMenuBar(QObject* receiver, const QFocusEvent& event)
{
    if (event.reason() != Qt::MenuBarFocusReason || !receiver->isWidgetType() || qobject_cast<QMenuBar*>(receiver)) return false;
    leftForMenuBar = static_cast<QWidget*>(receiver);
    QFocusEvent kept(QEvent::FocusOut, Qt::PopupFocusReason);
    QCoreApplication::sendEvent(receiver, &kept);
    return true;
}

const StandardAction* FindStandardAction(const QString& name) { return FindRow(kStandardActions, name); }
const ScreenCommand* FindScreenCommand(const QString& name) { return FindRow(kScreenCommands, name); }

const char* const kNeededChildActions =
    "actReturnValue actGridPage actFormPage actGridFormSwitch actFirst actPrior actNext actLast actTreeState actNew actNewChild actEdit "
    "actSave actCancel actDelete actExtFunctions actEditLangText actTranslatePanel actRefresh actExpand actColapse actExport2XLS "
    "actExport2HTML actExport2XML actExport2TXT actFormFilter actFormFilterCancel actFormFilterCancelAll actFormFilterRefresh "
    "actGridOptions actSaveLayout actSaveLayoutTo actLoadLayout actSaveDefValues actDeleteLayout actGridPreview actAddGroup actEditGroup "
    "actDelGroup actAddUser actEditUser actDelUser actAddRight actEditRight actDelRight actComplexRights actBuild actRepFolders "
    "actRepLocalization actRepSelectParams";
