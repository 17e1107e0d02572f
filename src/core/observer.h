// What code without windows shows and asks. The windows implement Observer; tests implement it to answer and to look on.
#pragma once
#include <QString>
#include <functional>

enum class DialogType { Warning, Error, Information, Confirmation, Titled };

// Buttons of a message, joined by |.
enum DialogButton : unsigned {
    mbYes = 1u << 0,
    mbNo = 1u << 1,
    mbOK = 1u << 2,
    mbCancel = 1u << 3,
    mbAbort = 1u << 4,
    mbRetry = 1u << 5,
    mbIgnore = 1u << 6,
    mbAll = 1u << 7,
    mbNoToAll = 1u << 8,
    mbYesToAll = 1u << 9,
    mbHelp = 1u << 10,
    mbYesNo = mbYes | mbNo,
    mbYesNoCancel = mbYesNo | mbCancel
};

enum class DialogResult { None, OK, Cancel, Abort, Retry, Ignore, Yes, No, All, NoToAll, YesToAll };

struct Message {
    QString text; // lines parted by line breaks or <BR>; b, i and u are markup
    DialogType type = DialogType::Information;
    unsigned buttons = mbOK;
    QString caption = {}; // empty: that of the type
    QString helpFile = {};
    int helpContext = 0;
    int colour = -1; // 0xRRGGBB; -1: the usual one
    int focusedButton = -1; // bit number of the button that has the focus at first; -1: the default button
};

// The program's message dialog: everything that is told or asked goes through it. A dialog closed by its frame answers Cancel.
DialogResult FwMessageDlg(const QString& text, DialogType type, unsigned buttons = mbOK);
DialogResult FwMessageDlgEx(const QString& text, DialogType type, unsigned buttons, const QString& helpFile, int helpContext);
DialogResult FwMessageDlgDef(const QString& text, DialogType type, unsigned buttons, const QString& caption);
DialogResult FwMessageDlgOpt(const QString& text, DialogType type, unsigned buttons, int colour, int focusedButton);
constexpr int kFocusNo = 1, kFocusCancel = 3; // as its last argument
// Of what costs money or can't be taken back: Enter, pressed in haste, means no.
bool ConfirmRisk(const QString& question, DialogType type = DialogType::Confirmation);

// While messages are held, those that only want an OK wait for the end: nobody may keep the others from writing while he reads.
// Connections hold them during a transaction. Nested.
void HoldMessages(bool hold);

struct FileQuestion {
    bool save = false;
    bool isFolder = false; // a folder that exists, instead of a file
    QString filter = {}; // "Ini soubor (*.ini)|*.ini"
    QString folder = {}; // with the proposed name of a new file
    QString title = {};
    bool several = false; // of files to open; the names are joined by line breaks
};

enum class CursorKind { Normal, Hourglass, SqlWait };
void PushCursor(CursorKind cursor);
void PopCursor();

// The busy cursor for as long as it lives.
class CursorGuard {
public:
    explicit CursorGuard(CursorKind cursor = CursorKind::SqlWait) { PushCursor(cursor); }
    ~CursorGuard() { PopCursor(); }
    CursorGuard(const CursorGuard&) = delete;
};

// A small window above all others with a text. Each call lets the program paint.
class IfwStatusWin {
public:
    virtual ~IfwStatusWin() = default;
    virtual void Show(const QString& text, int minimumMilliseconds = 0) = 0; // how long the text stays at least
    virtual void SetText(const QString& text) = 0;
    virtual void Close() = 0;
    virtual void Hide() = 0;
    virtual void Restore() = 0;
};

// The same with a progress bar.
class IfwProgressWin : public IfwStatusWin {
public:
    virtual void SetRange(int maximum, int step = 1) = 0;
    virtual void SetPosition(int position) = 0;
    virtual void StepBy(int delta) = 0;
    virtual void SetMaster(int position, int maximum) = 0; // a second bar above it, for runs through several lists; 0 hides it
};

// The same with a button: notices such as the announced shut-down, which also open while a progress window is open.
class IfwSpecDialogWin : public IfwStatusWin {
public:
    virtual void SetButtonCaption(const QString& caption) = 0;
    virtual void SetButtonHandler(std::function<void()> handler) = 0;
    virtual void EnableButton(bool enabled) = 0;
};

IfwStatusWin& GetStatusWin();
IfwProgressWin& GetProgressWin();
IfwSpecDialogWin& GetSpecDialogWin();

// The base is what a program without windows does: messages go to standard error, and a question is answered with No,
// Cancel or OK, whichever it offers first.
class Observer {
public:
    virtual ~Observer() = default;
    virtual DialogResult ShowMessage(const Message& message);
    virtual QString AskFile(const FileQuestion& question); // empty when refused
    virtual void SetCursor(CursorKind) { }
    virtual IfwStatusWin& StatusWin();
    virtual IfwProgressWin& ProgressWin();
    virtual IfwSpecDialogWin& SpecDialogWin();
    virtual void ConnectionLost() { } // told once; the main window then tries to reconnect
    virtual void EndProgram(); // at once, nothing is saved
};

// One at a time, not owned; nullptr puts the base back. Answers the one before.
Observer* SetObserver(Observer* observer);
Observer& GetObserver();
