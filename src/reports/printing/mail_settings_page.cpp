/*
 * Two forms for sending payslips: the page with the mail server's settings, and a dialog for the
 * address and password of a common message. The page copies a MailSettings into its controls with
 * SetSettings and reads them back with Settings, both driven by the tables kTexts and kTicks.
 * Controls are found by name, so the names in the tables, in the constructor and in the lookups
 * have to agree. Changes in watched controls call back at once to enable or disable what depends
 * on them.
 */
#include "reports/printing/mail_settings_page.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/form_builder.h"
#include "forms/modal_form.h"
#include "forms/screen_controls.h"
#include "reports/mailing/payslip_mailer.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QLineEdit>

namespace {

constexpr int kShortestAddress = 9;

Node Line(const char* name, const char* caption) { return Text(name, QString::fromUtf8(caption)).Free().Wide(); }
Node Tick(const char* name, const char* caption) { return Check(name, QString::fromUtf8(caption)).Free(); }

// Answers with every letter.
Node Watched(const Node& node, std::function<void()> changed)
{
    // The handler is attached once the control exists. The cast is to a reference, so a node whose
    // control isn't a CustomEdit throws instead of staying silently unwatched.
    return node.With([changed = std::move(changed)](QWidget& control) {
        dynamic_cast<CustomEdit&>(control).OwnProperties().OnChange = [changed](CustomEdit&) { changed(); };
    });
}

CustomEdit& Editor(const QWidget& form, const char* name) { return RequireControl<CustomEdit>(form, name); }

// Posting first takes in text that is still being typed, as when a button is pressed by its
// shortcut and the editor keeps the focus.
Variant Value(const QWidget& form, const char* name)
{
    CustomEdit& editor = Editor(form, name);
    editor.PostEditValue();
    return editor.EditValue();
}

bool IsTicked(const QWidget& form, const char* name) { return RequireControl<TfwCustomCheckBox>(form, name).Checked(); }

// Pairs a control with the member it edits. One table serves both directions, so a new text
// setting needs a line in kTexts and a control of that name in the constructor.
struct TextLine {
    const char* name;
    QString MailSettings::*value;
};
constexpr TextLine kTexts[] = {{"edHost", &MailSettings::host}, {"edUserName", &MailSettings::userName},
    {"edPassword", &MailSettings::password}, {"edFromName", &MailSettings::fromName}, {"edFromMail", &MailSettings::fromMail}};
struct TickBox {
    const char* name;
    bool MailSettings::*value;
};
constexpr TickBox kTicks[] = {
    {"ckbAutentizace", &MailSettings::authenticates}, {"ckbTLS", &MailSettings::tls}, {"ckbLog", &MailSettings::isLogged}};

}

MailSettingsPage::MailSettingsPage()
{
    setObjectName("tabParamsSMTP");
    FormBuilder builder([](const QString&) { return nullptr; });
    const auto access = [this] { ShowAccess(); };
    auto* const rows = new QVBoxLayout(this);
    rows->setContentsMargins({});
    const Node server = Group("", "SMTP",
        {Line("edHost", "Host"), Whole("edPort", "Port").Free().Wide().Set("MinValue", 1).Set("MaxValue", 65535),
            Watched(Tick("ckbAutentizace", "Autentizace"), access).Wide(), Line("edUserName", "UserName"),
            Line("edPassword", "Password").Set("EchoMode", "eemPassword"), Watched(Tick("ckbTLS", "TLS"), access),
            Tick("ckbLog", "Zapsat Log"), Control("TfwRadioButton", "rbtDLLIndy", "&Indy"),
            Control("TfwRadioButton", "rbtDLLMime", "&Mimekit"),
            Button("btnConnect", "Ověřit připojení", [this] { Guarded([this] { Try(); }); })});
    rows->addWidget(
        builder.Build(Page("", {}, {server, Group("", "Odesílatel", {Line("edFromName", "Jméno"), Line("edFromMail", "E-mail")})}), this));
    // Listening to one of the two buttons is enough, because toggled comes both when it is
    // switched on and when it is switched off. SetSettings can set it off too, not just the user.
    // OnChannel is looked up at the time of the call, so it may be assigned after construction.
    connect(&RequireControl<TfwRadioButton>(*this, "rbtDLLMime"), &QRadioButton::toggled, this, [this] {
        if (OnChannel) OnChannel();
    });
}

// The user name and password are just disabled, not cleared: Settings still returns them, and they
// are there again when the box is ticked.
void MailSettingsPage::ShowAccess()
{
    for (const char* name : {"edUserName", "edPassword"}) Editor(*this, name).setEnabled(IsTicked(*this, "ckbAutentizace"));
}

// The whole structure is kept, because Settings builds its result on it.
void MailSettingsPage::SetSettings(const MailSettings& settings)
{
    settings_ = settings;
    for (const TextLine& line : kTexts) Editor(*this, line.name).SetEditValue(settings.*line.value);
    for (const TickBox& box : kTicks) RequireControl<TfwCustomCheckBox>(*this, box.name).SetChecked(settings.*box.value);
    Editor(*this, "edPort").SetEditValue(settings.port);
    RequireControl<TfwRadioButton>(*this, settings.isQueued ? "rbtDLLMime" : "rbtDLLIndy").setChecked(true);
    // Called directly, so the two editors are right even if setting the boxes changed nothing and
    // no handler ran.
    ShowAccess();
}

MailSettings MailSettingsPage::Settings() const
{
    // Starts from what SetSettings was given, so members without a control here pass through
    // unchanged.
    MailSettings settings = settings_;
    for (const TextLine& line : kTexts) settings.*line.value = Value(*this, line.name).ToText();
    for (const TickBox& box : kTicks) settings.*box.value = IsTicked(*this, box.name);
    // An empty port keeps the given one: with 25 given, clearing the field returns 25 and typing
    // 587 returns 587.
    if (const Variant port = Value(*this, "edPort"); !port.IsNull()) settings.port = int(port.ToInt());
    settings.isQueued = RequireControl<TfwRadioButton>(*this, "rbtDLLMime").isChecked();
    return settings;
}

// Tests what stands in the controls now, saved or not. An exception from the test skips the "OK"
// and goes to Guarded around the button's handler.
void MailSettingsPage::Try() const
{
    const MailSettings settings = Settings();
    // Settings for the queue are saved before the test runs, so trying them also stores them; the
    // others are tested without being saved.
    if (settings.isQueued) SaveMailSettings(settings);
    {
        // The block ends the hourglass before the message appears.
        const CursorGuard busy(CursorKind::Hourglass);
        TestMailServer(settings);
    }
    FwMessageDlg("OK", DialogType::Information);
}

namespace {

// Asks for one address and one password. Follow runs with each change and keeps the confirming
// button disabled until both look usable.
class TfrmVP2EMailPar final : public TfwModalForm {
public:
    TfrmVP2EMailPar(const QString& email, const QString& password)
        : TfwModalForm("frmVP2EMailPar")
    {
        setWindowTitle(QStringLiteral("Parametry E-mailu"));
        setMinimumWidth(fontMetrics().averageCharWidth() * 70); // the whole address is read before wages go there
        FormBuilder builder([](const QString&) { return nullptr; });
        const auto follow = [this] { Follow(); };
        auto* const rows = new QVBoxLayout(this);
        rows->addWidget(builder.Build(
            Page("", {}, {Watched(Line("edEmail", "E-mailová adresa"), follow), Watched(Line("edHeslo", "Heslo"), follow)}), this));
        auto* const buttons = new QHBoxLayout;
        buttons->addStretch(1);
        // ok_ has to be set before the editors get their values below, since a change there may
        // call Follow, which dereferences it.
        ok_ = AddButton(*buttons, *this, "btnOK", "Potvrdit", [this] { accept(); });
        AddButton(*buttons, *this, "btnStorno", "Storno", [this] { reject(); });
        rows->addLayout(buttons);
        Editor(*this, "edEmail").SetEditValue(email);
        Editor(*this, "edHeslo").SetEditValue(password);
        Follow();
    }

private:
    // Reads the raw text of the input, so Follow sees each letter without posting the value in the
    // middle of typing.
    QString Typed(const char* name) const { return dynamic_cast<QLineEdit&>(*Editor(*this, name).Input()).text().trimmed(); }
    void Follow()
    {
        const QString email = Typed("edEmail");
        const qsizetype at = email.indexOf('@');
        ok_->setEnabled(email.size() >= kShortestAddress && at >= 0 && email.indexOf('.', at) >= 0 && !Typed("edHeslo").isEmpty());
    }
    TfwButton* ok_ = nullptr;
};

}

// Both arguments are the values offered at first and the result. They are assigned after the
// dialog is confirmed, so cancelling leaves them as they were.
bool AskCommonMail(QString& email, QString& password)
{
    TfrmVP2EMailPar dialog(email, password);
    if (!dialog.Execute()) return false;
    email = Value(dialog, "edEmail").ToText();
    password = Value(dialog, "edHeslo").ToText();
    return true;
}
