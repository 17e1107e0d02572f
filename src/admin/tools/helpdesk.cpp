/*
 * Shows a customer's helpdesk requests in a grid and opens each one in a modal window to read,
 * answer or create it. ShowHelpDesk turns the settings into an account, the list window owns that
 * account, and the detail windows borrow it. Both windows appear first and call the service
 * afterwards, through Load. A detail window remembers the number of the message it has sent, and
 * from that the list knows whether to read the requests again. Attachments are numbered in the
 * order in which the conversation is written, and the text, the combo box and the vector all rely
 * on that same order.
 */
#include "admin/tools/helpdesk.h"
#include "admin/tools/button_column.h"
#include "admin/tools/helpdesk_service.h"
#include "admin/tools/settings_pages.h"
#include "base/system.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/form_builder.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "core/app.h"
#include "core/pump.h"
#include "data/data_set.h"
#include "forms/forms.h"
#include "forms/modal_form.h"
#include "forms/screen_controls.h"
#include "shell/guard.h"
#include <QFile>
#include <QFileInfo>
#include <QFormLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QTextBlock>
#include <QTextEdit>

namespace {

constexpr int kIntegration = 13, kServer = 13002, kCustomer = 13003; // settings
// Stands in for a request's number when a window opens for a new one. It decides which controls
// are built, what Load asks for and which operation Send calls.
constexpr int kNewRequest = 0;
constexpr char kNoAnswer[] = "Selhala komunikace s helpdesk serverem.";
const QColor kAuthorColour(0, 123, 255);

struct HelpDeskAccount {
    HelpDeskSoap service;
    int customer = 0;
};

// Is there before it asks the service, whose answer may take long.
class HelpDeskWindow : public TfwModalForm {
public:
    using TfwModalForm::TfwModalForm;

protected:
    virtual void Load() = 0;
    void showEvent(QShowEvent* event) override
    {
        TfwModalForm::showEvent(event);
        // exchange returns the old value and sets the flag, so a window that is hidden and shown
        // again doesn't ask twice. Later lets showEvent return first, and Guarded stands around
        // Load because no code of this window is above it to catch an error.
        if (!std::exchange(isAsked_, true)) Later(this, [this] { Guarded([this] { Load(); }); });
    }

private:
    bool isAsked_ = false;
};

// One request

class THelpdeskDetailFrm final : public HelpDeskWindow {
public:
    THelpdeskDetailFrm(const HelpDeskAccount& account, int project, QWidget* parent);
    // True as soon as the service has numbered the message, even if its file then failed and the
    // window was closed by Zavřít. The list must be read again in that case too.
    bool IsSent() const { return messageId_ != 0; }

private:
    struct Attachment {
        QString id, fileName;
        int place; // of its number in the conversation
    };
    QWidget* MakeConversation();
    QWidget* MakeMessage();
    void Load() override;
    void LoadConversation();
    void LoadPriorities();
    void ShowMessage(QTextCursor& at, const HelpDeskTask& message);
    void SelectAttachmentAt(int caret);
    void SaveAttachment();
    void ChooseFile();
    void Send();
    int ChosenPriority() const;

    // A reference to the list window's account. This window is modal and lives on the stack inside
    // ShowRequest, so it ends before its owner.
    const HelpDeskAccount& account_;
    const int project_;
    // 0 means that nothing was sent yet. The service layer throws on numbers that aren't positive,
    // so a sent message can't look like an unsent one.
    int messageId_ = 0; // of what was sent from here
    std::vector<Attachment> attachments_;
    QTextEdit* conversation_ = nullptr;
    TfwComboBox *attachmentList_ = nullptr, *priority_ = nullptr;
    TfwButton* btnSaveAs_ = nullptr;
    CustomEdit *subject_ = nullptr, *text_ = nullptr, *file_ = nullptr;
};

THelpdeskDetailFrm::THelpdeskDetailFrm(const HelpDeskAccount& account, int project, QWidget* parent)
    : HelpDeskWindow("frmHelpdeskDetail", parent)
    , account_(account)
    , project_(project)
{
    const int unit = fontMetrics().height();
    setWindowTitle(project == kNewRequest ? QStringLiteral("Nový požadavek") : QStringLiteral("Požadavek #%1").arg(project));
    auto* const rows = new QVBoxLayout(this);
    // For a new request conversation_, attachmentList_ and btnSaveAs_ stay null. That holds
    // because Load then reads the priorities and doesn't touch them.
    if (project != kNewRequest) rows->addWidget(MakeConversation(), 3);
    rows->addWidget(MakeMessage(), 2);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnOdeslat", "&Odeslat", [this] { Send(); });
    AddButton(*buttons, *this, "btnZavritPozadavek", "&Zavřít", [this] { reject(); });
    rows->addLayout(buttons);
    resize(unit * 44, unit * (project == kNewRequest ? 20 : 38));
    (subject_ ? subject_ : text_)->Input()->setFocus();
}

QWidget* THelpdeskDetailFrm::MakeConversation()
{
    auto* const group = new TfwGroupBox(this);
    group->SetCaption(QStringLiteral(" Konverzace "));
    auto* const rows = new QVBoxLayout(group);
    conversation_ = new QTextEdit(group);
    conversation_->setObjectName("edtKonverzace");
    conversation_->setReadOnly(true);
    // Must follow setReadOnly, which resets these flags. Keyboard selection gives the text a caret
    // that the arrow keys can move, and the caret picks the attachment.
    conversation_->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    conversation_->setTabChangesFocus(true);
    rows->addWidget(conversation_, 1);

    auto* const files = new QHBoxLayout;
    files->addWidget(new QLabel(QStringLiteral("Přílohy:"), group));
    attachmentList_ = new TfwComboBox(group);
    attachmentList_->setObjectName("cboPrilohy");
    attachmentList_->GetProperties().DropDownListStyle = DropDownStyle::FixedList;
    files->addWidget(attachmentList_, 1);
    btnSaveAs_ = AddButton(*files, *this, "btnUlozitJako", "&Uložit jako..", [this] { SaveAttachment(); });
    rows->addLayout(files);
    // LoadConversation enables both once there is an attachment. SaveAttachment takes the chosen
    // index without checking for an empty list, so they mustn't be enabled earlier.
    attachmentList_->setEnabled(false);
    btnSaveAs_->setEnabled(false);
    return group;
}

QWidget* THelpdeskDetailFrm::MakeMessage()
{
    auto* const group = new TfwGroupBox(this);
    group->SetCaption(QStringLiteral(" Nová zpráva "));
    auto* const fields = new QFormLayout(group);
    FormBuilder builder({});
    const auto make = [&](const Node& node) { return dynamic_cast<CustomEdit*>(builder.Build(node.Free(), group)); };
    // These two rows belong to a new request. An answer leaves both pointers null, and Send
    // doesn't read them then.
    if (project_ == kNewRequest) {
        fields->addRow(QStringLiteral("Předmět:"), subject_ = make(Text("edtPredmet", {})));
        priority_ = dynamic_cast<TfwComboBox*>(make(Choice("cboPriorita", {}, {})));
        fields->addRow(QStringLiteral("Priorita:"), priority_);
    }
    fields->addRow(QStringLiteral("Zpráva:"), text_ = make(Notes("edtZprava", {})));
    auto* const attachment = new QHBoxLayout;
    attachment->addWidget(file_ = make(Text("edtPriloha", {})), 1);
    AddButton(*attachment, *this, "btnVybrat", "&Vybrat..", [this] { ChooseFile(); });
    fields->addRow(QStringLiteral("Příloha:"), attachment);
    return group;
}

void THelpdeskDetailFrm::Load()
{
    try {
        // A failure shows one general message and leaves the window open, so a message can still
        // be written without the conversation or the priorities.
        project_ == kNewRequest ? LoadPriorities() : LoadConversation();
    } catch (const Error&) {
        FwMessageDlg(QString::fromUtf8(kNoAnswer), DialogType::Error);
    }
}

void THelpdeskDetailFrm::LoadPriorities()
{
    std::vector<ComboItem> items;
    QString usual;
    for (const HelpDeskPriority& priority : account_.service.GetPrioryties()) {
        items.emplace_back(priority.name, priority.id);
        // If several priorities are marked as default, the last one wins. If none is, the box
        // stays without a choice.
        if (priority.isDefault) usual = priority.name;
    }
    priority_->GetProperties().Items = items;
    if (!usual.isEmpty()) priority_->SetEditValue(usual);
}

int THelpdeskDetailFrm::ChosenPriority() const
{
    const int index = priority_->ItemIndex();
    // Each item carries the priority's id beside its name, and that id is what the service gets.
    // With nothing chosen the index is negative and the answer is 0.
    return index < 0 ? 0 : int(priority_->GetProperties().Items()[size_t(index)].object);
}

void THelpdeskDetailFrm::LoadConversation()
{
    const std::vector<HelpDeskTask> messages = account_.service.GetMessageDetail(project_, account_.customer);
    // One cursor writes all the messages. ShowMessage takes it by reference and each insertion
    // moves it on, so it stays at the end of the text.
    QTextCursor end(conversation_->document());
    for (const HelpDeskTask& message : messages) ShowMessage(end, message);
    conversation_->setTextCursor(end);
    conversation_->ensureCursorVisible();
    // Without attachments the signal below isn't connected. SelectAttachmentAt steps back from the
    // end of the vector and needs at least one element.
    if (attachments_.empty()) return;
    std::vector<ComboItem> items;
    // items.size() + 1 is evaluated before the item is added, so the first file gets #1, the
    // number ShowMessage wrote in the text. It also tells files of the same name apart.
    for (const Attachment& one : attachments_) items.emplace_back(QStringLiteral("#%1 %2").arg(items.size() + 1).arg(one.fileName));
    attachmentList_->GetProperties().Items = items;
    attachmentList_->SetItemIndex(0);
    attachmentList_->setEnabled(true);
    btnSaveAs_->setEnabled(true);
    // Connected after the caret was put at the end, otherwise that move would replace the first
    // attachment with the last one. Load runs once in this window, so there is a single
    // connection.
    connect(conversation_, &QTextEdit::cursorPositionChanged, this, [this] { SelectAttachmentAt(conversation_->textCursor().position()); });
}

// Everything goes in as plain text, whatever it looks like.
void THelpdeskDetailFrm::ShowMessage(QTextCursor& at, const HelpDeskTask& message)
{
    QTextCharFormat plain, bold, author;
    bold.setFontWeight(QFont::Bold);
    author = bold;
    author.setForeground(kAuthorColour);
    QTextBlockFormat indented;
    indented.setIndent(1);
    // Both formats are given each time, because a plain insertBlock would carry the indent or the
    // bold type over from the line before.
    const auto beginLine = [&](const QTextBlockFormat& format = {}) { at.insertBlock(format, plain); };

    at.insertText(message.author, author);
    at.insertText(' ' + message.dateSended, plain);
    if (!message.subject.isEmpty()) {
        beginLine();
        at.insertText(message.subject, bold);
    }
    beginLine(indented);
    // A new line inside the text starts a new block with the same indent, so a message of several
    // lines stays indented as a whole.
    at.insertText(QString(message.text).remove('\r'), plain);
    if (!message.idFileStore.isEmpty()) {
        beginLine();
        at.insertText(QStringLiteral("Příloha "), plain);
        // Stored before the number is written, so place is the position just in front of the #
        // sign. Being pushed first also makes size() the file's own number, 1 for the first.
        attachments_.push_back({message.idFileStore, message.originalFileName, at.position()});
        at.insertText(QStringLiteral("#%1: ").arg(attachments_.size()), plain);
        at.insertText(message.originalFileName, bold);
    }
    // The first ends the message and the second leaves an empty line. The next author is then
    // written into the block that is already open.
    beginLine();
    beginLine();
}

// The next one behind the caret.
void THelpdeskDetailFrm::SelectAttachmentAt(int caret)
{
    // Places grow with the text, so the first match is the nearest one. With files at 40 and 120,
    // a caret at 40 gives index 0 and one at 41 gives index 1. A caret at 130 finds nothing, and
    // min brings it back to the last file, index 1.
    const auto next = std::ranges::find_if(attachments_, [caret](const Attachment& one) { return one.place >= caret; });
    attachmentList_->SetItemIndex(int(std::min(next, attachments_.end() - 1) - attachments_.begin()));
}

void THelpdeskDetailFrm::SaveAttachment()
{
    const Attachment& chosen = attachments_.at(size_t(attachmentList_->ItemIndex()));
    // The name may come with the sender's folders, written with either slash. From C:\docs\a.pdf
    // just a.pdf is left before it is made fit for a file name and offered in the dialog.
    const QString name = TextToFileName(chosen.fileName.section('\\', -1).section('/', -1));
    const QString target = GetObserver().AskFile({.save = true, .filter = QStringLiteral("Všechny soubory (*.*)|*"), .folder = name});
    if (target.isEmpty()) return;
    QByteArray content;
    // The try covers the download alone, so an error while writing the file keeps its own text and
    // isn't reported as a failed connection.
    try {
        content = account_.service.GetFileContent(chosen.id);
    } catch (const Error&) {
        throw Error(QString::fromUtf8(kNoAnswer));
    }
    WriteFile(target, content);
}

void THelpdeskDetailFrm::ChooseFile()
{
    const QString file = GetObserver().AskFile({.filter = QStringLiteral("Všechny soubory (*.*)|*")});
    if (!file.isEmpty()) file_->SetEditValue(file);
}

// What has arrived is never sent again: after a failure only the file is still to go.
void THelpdeskDetailFrm::Send()
{
    // A second press after a failed attachment runs through here again. messageId_ decides which
    // steps are skipped.
    const std::vector<CustomEdit*> message = subject_ ? std::vector<CustomEdit*>{subject_, priority_, text_} : std::vector{text_};
    // Takes what is still being typed into the edit's value. If an edit refuses its content,
    // nothing is sent.
    for (CustomEdit* const edit : message)
        if (!edit->PostEditValue()) return;
    if (!file_->PostEditValue()) return;
    const QString text = text_->EditValue().ToText(), path = file_->EditValue().ToText().trimmed();
    QFile file(path);
    // The file is opened before anything is sent, so a wrong path stops the whole step and doesn't
    // leave a message without its attachment.
    if (!path.isEmpty() && !file.open(QIODevice::ReadOnly)) throw Error(QStringLiteral("%1: %2").arg(path, file.errorString()));
    // A file alone is enough for a message. Once the message is sent, the path may be cleared, and
    // the next press then just closes the window.
    if (text.trimmed().isEmpty() && path.isEmpty() && !IsSent()) throw Error(QStringLiteral("Zpráva je prázdná."));
    if (!IsSent()) {
        // If the call throws, messageId_ stays 0 and the next press sends the message again.
        messageId_ = project_ == kNewRequest
            ? account_.service.SaveNewTask(account_.customer, text, subject_->EditValue().ToText(), ChosenPriority())
            : account_.service.SaveResponseMessage(project_, account_.customer, text);
        // Later changes to these fields would reach nobody. The file's field stays open, so that
        // another file can be tried.
        for (CustomEdit* const edit : message) edit->OwnProperties().ReadOnly = true;
    }
    try {
        // The service gets the bare file name, without the local folder. After a failure the file
        // goes to the same message number.
        if (!path.isEmpty()) account_.service.SaveFileContent(messageId_, QFileInfo(path).fileName(), file.readAll());
    } catch (const Error& error) {
        throw Error(QStringLiteral("Zpráva je odeslaná, její příloha ne.\n\n%1").arg(error.Text()));
    }
    accept();
}

// The list

constexpr GridColumn kRequestColumns[] = {
    {"idProject", "ID", 60},
    {"statusText", "Stav", 100},
    {"subject", "Předmět", 250},
    {"priorityCS", "Priorita", 80},
    {"dateSended", "Vytvořen", 140},
    {"countMessages", "Příspěvků", 75},
    {"lastSended", "Poslední příspěvek", 140},
};

class THelpdeskFrm final : public HelpDeskWindow {
public:
    explicit THelpdeskFrm(HelpDeskAccount account);
    // Needed for the order of destruction. The members die before QWidget deletes its children, so
    // the grid would outlive its rows and its source.
    ~THelpdeskFrm() override;

private:
    void Load() override;
    void ShowRequest(int project);
    void ShowCurrent();
    void keyPressEvent(QKeyEvent* event) override;

    const HelpDeskAccount account_;
    MemTable requests_;
    DataSource source_;
    TfwGrid* grid_;
};

THelpdeskFrm::THelpdeskFrm(HelpDeskAccount account)
    : HelpDeskWindow("frmHelpdesk")
    , account_(std::move(account))
    , grid_(new TfwGrid(this))
{
    constexpr int kTextLength = 50;
    const int unit = fontMetrics().height();
    setWindowTitle(QStringLiteral("Helpdesk"));
    resize(unit * 70, unit * 32);
    // The names tie these fields to kRequestColumns, and the order is the one in which Load lists
    // the values for AppendRow. A new column has to be added in all three places.
    requests_.Define({{"idProject", FieldType::Integer}, {"statusText", FieldType::String, kTextLength},
        {"subject", FieldType::String, kTextLength}, {"priorityCS", FieldType::String, kTextLength}, {"dateSended", FieldType::DateTime},
        {"countMessages", FieldType::Integer}, {"lastSended", FieldType::DateTime}});
    requests_.Open();
    source_.SetDataSet(&requests_);

    grid_->setObjectName("grdPozadavky");
    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdPozadavkyView");
    AddGridColumns(view, kRequestColumns);
    AddButtonColumn(
        view, QStringLiteral("Zobrazit"), [](int) { return true; }, [this] { ShowCurrent(); });
    view.DataController.SetDataSource(&source_);
    GetForms()->SetupBrowseGrid(*grid_);
    // Double click, the button in the row and Enter all lead to ShowCurrent.
    view.OnCellDblClick = [this](TfwGridView&, const GridCell&) {
        ShowCurrent();
        return true;
    };

    auto* const rows = new QVBoxLayout(this);
    rows->addWidget(grid_, 1);
    auto* const buttons = new QHBoxLayout;
    AddButton(*buttons, *this, "btnNovy", "&Nový požadavek", [this] { ShowRequest(kNewRequest); });
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnZavrit", "&Zavřít", [this] { reject(); });
    rows->addLayout(buttons);
    grid_->setFocus();
}

THelpdeskFrm::~THelpdeskFrm()
{
    source_.SetDataSet(nullptr);
    delete grid_; // before the rows that it shows
}

// The request that has the focus keeps it.
void THelpdeskFrm::Load()
{
    // Asked before the table is emptied, so a failed call leaves the old list on the screen. The
    // error goes on to the caller, unlike in the detail window.
    const std::vector<HelpDeskView> requests = account_.service.GetMessages(account_.customer);
    const Variant current = requests_.IsEmpty() ? Variant() : requests_.Value("idProject");
    requests_.EmptyTable();
    for (const HelpDeskView& one : requests)
        requests_.AppendRow(
            {one.idProject, one.statusText, one.subject, one.priorityCS, one.dateSended, one.countMessages, one.lastSended});
    requests_.Resync();
    // The first row takes the focus if the request is gone or the table was empty before, when
    // current is null.
    if (!requests_.Locate("idProject", {current})) requests_.First();
}

void THelpdeskFrm::ShowRequest(int project)
{
    // Execute returns when the window is closed. IsSent is asked instead of its result, because
    // the window can be cancelled after the message has gone out.
    THelpdeskDetailFrm window(account_, project, this);
    window.Execute();
    if (window.IsSent()) Load();
    grid_->setFocus();
}

void THelpdeskFrm::ShowCurrent()
{
    // Opens the modal window from the event loop, when the grid's own handler has returned. The
    // row is read at that moment, and an empty table opens nothing.
    Later(this, [this] {
        Guarded([this] {
            if (!requests_.IsEmpty()) ShowRequest(int(requests_.Value("idProject").ToInt()));
        });
    });
}

void THelpdeskFrm::keyPressEvent(QKeyEvent* event)
{
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Enter counts just while the focus is in the grid. Elsewhere, as on a button, it keeps its
    // usual meaning.
    isEnter && grid_->isAncestorOf(focusWidget()) ? ShowCurrent() : HelpDeskWindow::keyPressEvent(event);
}

}

void ShowHelpDesk()
{
    const auto setting = [](int code) { return GetApp().GetParam(kIntegration, code).ToText().trimmed(); };
    const QString server = setting(kServer), customer = setting(kCustomer), hash = GetHelpdeskHash();
    // All three are needed to build the address, so one that is missing ends here with a message
    // and no window.
    if (server.isEmpty() || customer.isEmpty() || hash.isEmpty()) {
        FwMessageDlg(QStringLiteral("Není definováno připojení"), DialogType::Error);
        return;
    }
    bool isNumber = false;
    // The number goes into the address and, as idAdrP, into the calls. A setting of 42 with spaces
    // around it passes, while 42a is refused.
    const int id = customer.toInt(&isNumber);
    if (!isNumber) throw Error(QStringLiteral("„%1“ není platné číslo.").arg(customer));
    THelpdeskFrm({HelpDeskSoap(HelpDeskAddress(server, id, hash)), id}).Execute();
}
