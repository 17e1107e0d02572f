/*
 * Passes messages, cursors and small windows to the one registered Observer, or to a plain base
 * object while none is registered. The message functions differ only in the fields they fill; all
 * go through ShowOrHold, which queues plain notices while HoldMessages is in force. The queue, its
 * counter, the stack of cursors and the registered pointer are globals without a lock, so the
 * calls belong on one thread.
 */
#include "core/observer.h"
#include <cstdio>
#include <cstdlib>
#include <vector>

namespace {

Observer* registeredObserver = nullptr;
std::vector<CursorKind> cursors;
int holders = 0;
std::vector<Message> heldMessages;

DialogResult ShowOrHold(const Message& message)
{
    // The buttons must be exactly OK. A question can't wait, because its caller needs the answer;
    // a held notice is answered OK before anybody has seen it.
    if (holders == 0 || message.buttons != mbOK) return GetObserver().ShowMessage(message);
    heldMessages.push_back(message);
    return DialogResult::OK;
}

// Without windows there is nothing to see; only notices go to standard error.
template <typename Window> class NoWindow : public Window {
    void Show(const QString&, int) override { }
    void SetText(const QString&) override { }
    void Close() override { }
    void Hide() override { }
    void Restore() override { }
};

class NoProgressWindow final : public NoWindow<IfwProgressWin> {
    void SetRange(int, int) override { }
    void SetPosition(int) override { }
    void StepBy(int) override { }
    void SetMaster(int, int) override { }
};

class NoNoticeWindow final : public NoWindow<IfwSpecDialogWin> {
    void Show(const QString& text, int) override { std::fprintf(stderr, "%s\n", qUtf8Printable(text)); }
    void SetButtonCaption(const QString&) override { }
    // The handler is dropped: without a window nobody can press the button.
    void SetButtonHandler(std::function<void()>) override { }
    void EnableButton(bool) override { }
};

}

DialogResult Observer::ShowMessage(const Message& message)
{
    std::fprintf(stderr, "%s\n", qUtf8Printable(message.text));
    // The order makes the most cautious answer win: Yes, No and Cancel together give No, OK and
    // Cancel give Cancel.
    return message.buttons & mbNo ? DialogResult::No : message.buttons & mbCancel ? DialogResult::Cancel : DialogResult::OK;
}

QString Observer::AskFile(const FileQuestion&) { return {}; }

IfwStatusWin& Observer::StatusWin()
{
    // One for all observers that don't bring their own; it lives until the program ends.
    static NoWindow<IfwStatusWin> window;
    return window;
}

IfwProgressWin& Observer::ProgressWin()
{
    static NoProgressWindow window;
    return window;
}

IfwSpecDialogWin& Observer::SpecDialogWin()
{
    static NoNoticeWindow window;
    return window;
}

// Runs no destructors and no exit handlers, and reports 0 to the system.
void Observer::EndProgram() { std::_Exit(0); }

// The caller can keep the answer to put the former observer back later.
Observer* SetObserver(Observer* observer) { return std::exchange(registeredObserver, observer); }

Observer& GetObserver()
{
    static Observer none;
    return registeredObserver ? *registeredObserver : none;
}

DialogResult FwMessageDlg(const QString& text, DialogType type, unsigned buttons)
{
    return ShowOrHold({.text = text, .type = type, .buttons = buttons});
}

DialogResult FwMessageDlgEx(const QString& text, DialogType type, unsigned buttons, const QString& helpFile, int helpContext)
{
    return ShowOrHold({.text = text, .type = type, .buttons = buttons, .helpFile = helpFile, .helpContext = helpContext});
}

DialogResult FwMessageDlgDef(const QString& text, DialogType type, unsigned buttons, const QString& caption)
{
    return ShowOrHold({.text = text, .type = type, .buttons = buttons, .caption = caption});
}

DialogResult FwMessageDlgOpt(const QString& text, DialogType type, unsigned buttons, int colour, int focusedButton)
{
    return ShowOrHold({.text = text, .type = type, .buttons = buttons, .colour = colour, .focusedButton = focusedButton});
}

bool ConfirmRisk(const QString& question, DialogType type)
{
    // Only Yes confirms. Closing the dialog gives Cancel and the base observer gives No, so both
    // refuse.
    return FwMessageDlgOpt(question, type, mbYesNo, -1, kFocusNo) == DialogResult::Yes;
}

void HoldMessages(bool hold)
{
    // Each hold needs its release. After two holds the first release leaves the counter at 1 and
    // shows nothing; the second brings it to 0 and shows all in their order.
    holders += hold ? 1 : -1;
    if (holders > 0) return;
    // The queue is emptied before the first is shown, so messages held anew while a dialog is open
    // go into a fresh one and don't disturb the loop.
    const std::vector<Message> held = std::exchange(heldMessages, {});
    for (const Message& message : held) GetObserver().ShowMessage(message);
}

void PushCursor(CursorKind cursor)
{
    cursors.push_back(cursor);
    GetObserver().SetCursor(cursor);
}

void PopCursor()
{
    // One pop too many does nothing.
    if (cursors.empty()) return;
    cursors.pop_back();
    // Goes back to the cursor below, so an inner guard that ends leaves the outer one's cursor on.
    GetObserver().SetCursor(cursors.empty() ? CursorKind::Normal : cursors.back());
}

// Asks the current observer at each call; a reference kept by the caller would miss a later
// SetObserver.
IfwStatusWin& GetStatusWin() { return GetObserver().StatusWin(); }
IfwProgressWin& GetProgressWin() { return GetObserver().ProgressWin(); }
IfwSpecDialogWin& GetSpecDialogWin() { return GetObserver().SpecDialogWin(); }
