#include "shell/splash.h"
#include "base/ini_file.h"
#include "base/system.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/mask_edit.h"
#include "core/app.h"
#include "core/db.h"
#include "core/password_policy.h"
#include "shell/change_password.h"
#include "shell/image_list.h"
#include <QApplication>
#include <QFormLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QScreen>
#include <QStackedWidget>

namespace {

constexpr int kLoginTimeOut = 180000;
constexpr char kLastUserName[] = "LastUserName";
const QColor kBand(0x2F, 0x6F, 0xB5);

void Warn(const QString& text) { FwMessageDlg(text, DialogType::Warning); }

QLabel* BandLabel(const QString& text, double scale, QWidget* parent)
{
    auto* label = new QLabel(text, parent);
    QFont font = label->font();
    font.setPointSizeF(font.pointSizeF() * scale);
    font.setBold(scale > 1);
    label->setFont(font);
    QPalette colours = label->palette();
    colours.setColor(QPalette::WindowText, Qt::white);
    label->setPalette(colours);
    return label;
}

}

TfrmSplash::TfrmSplash(const TfwCoreExeParams& params)
    : QWidget(nullptr, Qt::Window | Qt::FramelessWindowHint)
    , params_(params)
    , databases_(DatabaseList::Read(params.database))
    , pgcSplash_(new QStackedWidget(this))
{
    setObjectName("frmSplash");
    setWindowTitle(QApplication::applicationName());
    setWindowIcon(GetPicture("korvat"));
    QPalette colours = palette();
    colours.setColor(QPalette::Window, Qt::white);
    setPalette(colours);

    const int room = fontMetrics().height();
    auto* band = new QWidget(this);
    band->setAutoFillBackground(true);
    colours.setColor(QPalette::Window, kBand);
    band->setPalette(colours);
    auto* bandRows = new QVBoxLayout(band);
    bandRows->setContentsMargins(room * 2, room * 2, room * 2, room * 2);
    bandRows->setSpacing(room / 2);
    bandRows->addStretch();
    bandRows->addWidget(BandLabel(QStringLiteral("KORVAT"), 2.2, band));
    bandRows->addWidget(BandLabel(QStringLiteral("Mzdy a personalistika"), 1, band));
    bandRows->addStretch();
    auto* sides = new QHBoxLayout(this);
    sides->setContentsMargins(1, 1, 1, 1);
    sides->setSpacing(0);
    sides->addWidget(band);
    sides->addWidget(pgcSplash_, 1);
    pgcSplash_->addWidget(MakeLoginPage());
    pgcSplash_->addWidget(MakeProgressPage());

    const bool offersDomain = TfwDomainInfo::IsDomainAccountOfOtherMachine();
    cbDomainLogin_->setVisible(offersDomain);
    if (params_.domainLogin && offersDomain) {
        cbDomainLogin_->SetChecked(true);
        DomainLoginClicked();
    } else if (!params_.user.isEmpty()) {
        edUserName_->SetEditValue(params_.user);
    } else {
        remembersUser_ = IniFile(GetApp().GetGlobalIniFile()).ReadString("Settings", "SetLastUserName") != "0";
        if (remembersUser_) edUserName_->SetEditValue(RegistryValues::ReadString(kRegistryKey, kLastUserName));
    }
    timeOut_.setSingleShot(true);
    timeOut_.callOnTimeout([] { GetObserver().EndProgram(); });
    timeOut_.start(kLoginTimeOut);
    adjustSize();
    move(QApplication::primaryScreen()->availableGeometry().center() - rect().center());
}

QWidget* TfrmSplash::MakeLoginPage()
{
    auto* page = new QWidget(this);
    page->setObjectName("tabLogin");
    const int room = fontMetrics().height();
    auto* fields = new QFormLayout(page);
    fields->setContentsMargins(room * 2, room * 2, room * 2, room * 3 / 2);
    fields->setVerticalSpacing(room * 2 / 3);
    fields->setHorizontalSpacing(room);
    fields->setLabelAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    fields->setFieldGrowthPolicy(QFormLayout::AllNonFixedFieldsGrow);

    edDatabase_ = new TfwImageComboBox(page);
    edDatabase_->setObjectName("edDatabase");
    std::vector<ImageComboItem> items;
    for (int i = 0; i < int(databases_.entries.size()); ++i) items.push_back({i, databases_.entries[i].caption});
    edDatabase_->GetProperties().Items = items;
    edDatabase_->GetProperties().DropDownListStyle = DropDownStyle::FixedList;
    if (databases_.selected >= 0) edDatabase_->SetEditValue(databases_.selected);
    edUserName_ = new TfwMaskEdit(page);
    edUserName_->setObjectName("edUserName");
    edPassword_ = new TfwMaskEdit(page);
    edPassword_->setObjectName("edPassword");
    edPassword_->GetProperties().EchoMode = EchoMode::Password;
    edPassword_->setMinimumWidth(fontMetrics().averageCharWidth() * 34);
    cbDomainLogin_ = new TfwCheckBox(page);
    cbDomainLogin_->setObjectName("cbDomainLogin");
    cbDomainLogin_->SetCaption(QStringLiteral("Použít doménové přihlašování"));
    cbDomainLogin_->SetChecked(false);
    cbDomainLogin_->GetProperties().OnEditValueChanged = [this](CustomEdit&) { DomainLoginClicked(); };
    fields->addRow(QStringLiteral("Databáze"), edDatabase_);
    fields->addRow(QStringLiteral("Uživatel"), edUserName_);
    fields->addRow(QStringLiteral("Heslo"), edPassword_);
    fields->addRow({}, cbDomainLogin_);

    auto* buttons = new QHBoxLayout;
    buttons->setContentsMargins(0, room / 2, 0, 0);
    buttons->setSpacing(room / 2);
    buttons->addStretch();
    btnLogin_ = new TfwButton("OK", page);
    btnLogin_->setObjectName("btnLogin");
    btnCancel_ = new TfwButton(QStringLiteral("Zrušit"), page);
    btnCancel_->setObjectName("btnCancel");
    for (TfwButton* button : {btnLogin_, btnCancel_}) {
        button->setMinimumWidth(fontMetrics().averageCharWidth() * 14);
        buttons->addWidget(button);
    }
    connect(btnLogin_, &QPushButton::clicked, this, [this] { waiting_.exit(1); });
    connect(btnCancel_, &QPushButton::clicked, this, [this] { waiting_.exit(0); });
    fields->addRow(buttons);
    return page;
}

QWidget* TfrmSplash::MakeProgressPage()
{
    auto* page = new QWidget(this);
    page->setObjectName("tabImage");
    auto* rows = new QVBoxLayout(page);
    lblProgress_ = new QLabel(page);
    lblProgress_->setObjectName("lblProgress");
    lblProgress_->setTextFormat(Qt::PlainText);
    lblProgress_->setAlignment(Qt::AlignCenter);
    rows->addWidget(lblProgress_);
    return page;
}

void TfrmSplash::ShowStatusText(const QString& text)
{
    pgcSplash_->setCurrentIndex(1);
    lblProgress_->setText(text);
    repaint();
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

QString TfrmSplash::UserName() const { return edUserName_->EditValue().ToText().trimmed(); }

bool TfrmSplash::WaitForUser()
{
    pgcSplash_->setCurrentIndex(0);
    (UserName().isEmpty() ? edUserName_ : edPassword_)->setFocus();
    activateWindow();
    const bool accepted = waiting_.exec() == 1;
    edUserName_->PostEditValue();
    edPassword_->PostEditValue();
    return accepted;
}

bool TfrmSplash::RunLogin()
{
    bool waits = !cbDomainLogin_->Checked();
    do {
        if (waits && !WaitForUser()) return false;
        waits = true;
        ShowStatusText(QStringLiteral("Připojuji se k databázi"));
        if (!Connect()) return false;
        ShowStatusText(QStringLiteral("Inicializuji"));
    } while (!DoLogin());
    const CursorGuard cursor(CursorKind::Hourglass);
    return GetAppSys().StartSession();
}

// Another try at the same database keeps the connection.
bool TfrmSplash::Connect()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    try {
        const qint64 chosen = edDatabase_->EditValue().ToInt(-1);
        if (chosen < 0 || chosen >= qint64(databases_.entries.size())) throw Error(QStringLiteral("Není vybrána žádná databáze."));
        const TDbInfo& database = databases_.entries[chosen];
        const QString text = database.ConnectionText();
        if (text.compare(connectedTo_, Qt::CaseInsensitive) != 0) GetDBSys().Connect(text);
        connectedTo_ = text;
        if (params_.database == -1) databases_.Remember(database);
        return true;
    } catch (const Error& error) {
        FwMessageDlg(QStringLiteral("Chyba v načítání aplikace:") + '\n' + error.Text(), DialogType::Error);
        return false;
    }
}

bool TfrmSplash::DoLogin()
{
    const LoginResult result =
        GetAppSys().LoginUser({UserName(), edPassword_->EditValue().ToText(), cbDomainLogin_->Checked(), params_.language});
    if (result != LoginResult::OK) pgcSplash_->setCurrentIndex(0);
    switch (result) {
    case LoginResult::OK:
        if (remembersUser_ && !cbDomainLogin_->Checked()) RegistryValues::WriteString(kRegistryKey, kLastUserName, UserName());
        return true;
    case LoginResult::UnknownUser:
    case LoginResult::WrongPassword:
        edPassword_->Clear();
        Warn(QStringLiteral("Chybné přihlašovací jméno nebo heslo."));
        return false;
    case LoginResult::DomainLoginRequired:
        Warn(QStringLiteral("Použijte prosím doménové přihlášení. Přihlašování pomocí uživatelského jména a hesla\r\nje povoleno pouze pro "
                            "administrátory (uživatele s právem \"Nevyžadovat doménové přihlášení\")."));
        return false;
    case LoginResult::NoDomainUser: Warn(QStringLiteral("Nebyl určen doménový login. Kontaktujte prosím administrátora.")); return false;
    }
    return false;
}

// A domain's password is the domain's affair.
bool TfrmSplash::FinishLogin()
{
    const IfwApp& app = GetApp();
    bool accepted = true;
    const bool hasPolicy = !app.IsDomainLogin() && !IsExemptFromPolicy(app.GetUserID(), app.GetUserObjectGroupID());
    if (const PasswordPolicy policy = hasPolicy ? ReadPasswordPolicy() : PasswordPolicy(); policy.enabled) {
        const PasswordCheck check = ValidatePassword(edPassword_->EditValue().ToText(), policy);
        if (!check.valid) {
            if (check.expired)
                FwMessageDlg(QStringLiteral("Platnost přístupového hesla vyprchala. Prosím změňte si heslo."), DialogType::Information);
            else
                ShowPasswordPolicyError(policy, check);
            accepted = TfrmChangePass(this).exec() == QDialog::Accepted;
        }
    }
    edPassword_->Clear();
    timeOut_.stop(); // from here on the program works on the database
    return accepted;
}

void TfrmSplash::DomainLoginClicked()
{
    const bool domain = cbDomainLogin_->Checked();
    if (domain) {
        typedName_ = UserName();
        edUserName_->SetEditValue(TfwDomainInfo::GetUserNameSamCompatible());
        edPassword_->Clear();
    } else {
        edUserName_->SetEditValue(typedName_);
    }
    edUserName_->setEnabled(!domain);
    edPassword_->setEnabled(!domain);
}

void TfrmSplash::closeEvent(QCloseEvent*) { waiting_.exit(0); }

void TfrmSplash::keyPressEvent(QKeyEvent* event)
{
    const bool waits = waiting_.isRunning();
    if (waits && event->key() == Qt::Key_Escape)
        btnCancel_->click();
    else if (waits && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter))
        (btnCancel_->hasFocus() ? btnCancel_ : btnLogin_)->click();
    else
        QWidget::keyPressEvent(event);
}

void TfrmSplash::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setPen(kBand);
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}
