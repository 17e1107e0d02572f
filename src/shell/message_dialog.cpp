/*
 * Shows one message and turns a click or a key into a DialogResult. The constructor builds icon,
 * text and buttons from two tables, and AddButton ties each button to its result, which Result()
 * gives once the dialog has closed. Buttons carry fixed object names, by which the usual button
 * and the one for Escape are found. A typed letter answers only after a pause, so keyPressEvent
 * and the timer share meant_ and typing_.
 */
#include "shell/message_dialog.h"
#include "controls/button.h"
#include "shell/help.h"
#include "shell/image_list.h"
#include <QApplication>
#include <QBoxLayout>
#include <QClipboard>
#include <QKeyEvent>
#include <QLabel>
#include <QRegularExpression>
#include <QScreen>
#include <QScrollArea>

struct MessageButton {
    DialogButton bit;
    const char* name;
    const char* caption;
    DialogResult result;
};

namespace {

constexpr int kIconSide = 32, kWordMs = 300; // between two letters of a word

// Buttons appear from left to right in this order, however the caller joined the flags.
constexpr MessageButton kMessageButtons[] = {
    {mbYes, "Yes", "&Ano", DialogResult::Yes},
    {mbNo, "No", "&Ne", DialogResult::No},
    {mbOK, "OK", "OK", DialogResult::OK},
    {mbCancel, "Cancel", "&Zavřít", DialogResult::Cancel},
    {mbAbort, "Abort", "&Přerušit", DialogResult::Abort},
    {mbRetry, "Retry", "&Opakovat", DialogResult::Retry},
    {mbIgnore, "Ignore", "&Ignorovat", DialogResult::Ignore},
    {mbAll, "All", "&Vše", DialogResult::All},
    {mbNoToAll, "NoToAll", "N&e všem", DialogResult::NoToAll},
    {mbYesToAll, "YesToAll", "Ano &všem", DialogResult::YesToAll},
    {mbHelp, "Help", "&Nápověda", DialogResult::None},
};
// Indexed by message.type, so the rows must keep the order of that enum. The last one shows no
// icon and takes the program's name as title.
constexpr struct {
    const char* caption;
    const char* picture;
} kTypes[] = {{"Varování", "warning"}, {"Chyba", "error"}, {"Informace", "information"}, {"Potvrdit", "question"}, {"", ""}};

// The letter comes from the caption shown: "&Ano" answers to A, while "OK" has no letter and is
// never found.
QPushButton* ButtonOfLetter(const QDialog& dialog, int key)
{
    for (QPushButton* button : dialog.findChildren<QPushButton*>())
        if (QKeySequence::mnemonic(button->text()) == QKeySequence(Qt::ALT | Qt::Key(key))) return button;
    return nullptr;
}

// The first of these that is shown.
QPushButton* FirstOf(const QDialog& dialog, std::initializer_list<const char*> names)
{
    for (const char* name : names)
        if (auto* button = dialog.findChild<QPushButton*>(QLatin1StringView(name))) return button;
    return nullptr;
}

}

QString TMessageForm::ToHtml(const QString& text)
{
    static const QRegularExpression markup(QStringLiteral("&lt;(/?(?:b|i|u)|br ?/?)&gt;"), QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression endlessWord(QStringLiteral("(\\S{60})(?=\\S)")); // the window would be wider than the screen
    // Words are split before escaping, so that 60 counts real characters and no entity is cut. A
    // word of 130 gets breaks after 60 and 120, one of 60 gets none.
    QString html = QString(text).replace(endlessWord, QStringLiteral("\\1\u200B")).toHtmlEscaped();
    // Everything is escaped by now, and only the permitted tags are turned back. "\r\n" goes
    // first, or it would give two line breaks.
    html.replace(markup, QStringLiteral("<\\1>")).replace("\r\n", "\n").replace('\r', '\n').replace('\n', "<br>");
    return html;
}

QString TMessageForm::ToPlainText(const QString& text)
{
    static const QRegularExpression lineBreak(QStringLiteral("<br ?/?>"), QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression markup(QStringLiteral("</?[biu]>"), QRegularExpression::CaseInsensitiveOption);
    return QString(text).replace(lineBreak, "\n").remove(markup);
}

TMessageForm::TMessageForm(const Message& message, QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::WindowTitleHint | Qt::WindowCloseButtonHint | Qt::WindowStaysOnTopHint)
    , message_(message)
{
    const auto& type = kTypes[size_t(message.type)];
    const QString typeCaption = QString::fromUtf8(type.caption);
    setWindowTitle(!message.caption.isEmpty() ? message.caption : !typeCaption.isEmpty() ? typeCaption : QApplication::applicationName());
    setProperty("messageText", message.text);
    QPalette colours = palette();
    // A negative colour means white; any other is read as 0xRRGGBB.
    colours.setColor(QPalette::Window, message.colour < 0 ? QColor(Qt::white) : QColor(QRgb(message.colour)));
    setPalette(colours);

    const int room = fontMetrics().height();
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(room * 3 / 2, room * 3 / 2, room * 3 / 2, room);
    rows->setSpacing(room * 3 / 2);
    auto* top = new QHBoxLayout;
    top->setSpacing(room);
    if (*type.picture) {
        auto* icon = new QLabel(this);
        icon->setPixmap(GetPicture(type.picture).pixmap(QSize(kIconSide, kIconSide), devicePixelRatio()));
        top->addWidget(icon, 0, Qt::AlignTop);
    }

    auto* text = new QLabel(ToHtml(message.text));
    text->setObjectName("Message");
    text->setTextFormat(Qt::RichText);
    text->setTextInteractionFlags(Qt::TextSelectableByMouse);
    // Must follow the interaction flags, which let a selectable label take the focus on a click;
    // Ctrl+C would then go to the label and not to keyPressEvent.
    text->setFocusPolicy(Qt::NoFocus);
    text->setMinimumHeight(kIconSide);
    // Long lines are broken, and a text that is too long for the screen is scrolled.
    const QSize screen = this->screen()->availableSize();
    if (text->sizeHint().width() > screen.width() / 2) {
        text->setWordWrap(true);
        text->setFixedWidth(screen.width() / 2);
    }
    // On a screen with 1080 usable pixels of height, a text higher than 720 goes into a scroll
    // area at least 540 high.
    if (text->heightForWidth(text->width()) > screen.height() * 2 / 3 || text->sizeHint().height() > screen.height() * 2 / 3) {
        auto* scroll = new QScrollArea(this);
        scroll->setWidget(text);
        scroll->setFrameShape(QFrame::NoFrame);
        scroll->setMinimumSize(text->sizeHint().width() + room * 2, screen.height() / 2);
        top->addWidget(scroll, 1);
    } else {
        top->addWidget(text, 1, Qt::AlignVCenter);
    }
    rows->addLayout(top);

    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(room / 2);
    buttons->addStretch();
    int width = fontMetrics().averageCharWidth() * 13;
    std::vector<QPushButton*> made;
    for (const MessageButton& button : kMessageButtons) {
        if (!(message.buttons & button.bit)) continue;
        made.push_back(AddButton(button));
        buttons->addWidget(made.back());
        width = std::max(width, made.back()->sizeHint().width());
    }
    // Equal widths need a second pass, since the widest caption is known only when all buttons
    // exist.
    for (QPushButton* button : made) button->setMinimumWidth(width);
    buttons->addStretch();
    rows->addLayout(buttons);

    QPushButton* usual = FirstOf(*this, {"OK", "Yes", "Retry"});
    // focusedButton is the number of a bit: 2 asks for the button whose flag is 4. If that one is
    // not shown, the usual button stays.
    for (const MessageButton& button : kMessageButtons)
        if (message.focusedButton >= 0 && button.bit == 1u << message.focusedButton)
            if (auto* wanted = FirstOf(*this, {button.name})) usual = wanted;
    if (usual) {
        usual->setDefault(true);
        usual->setFocus();
    }
    layout()->setSizeConstraint(QLayout::SetFixedSize);
    // Whoever was typing when the question came up goes on for a moment: a word is no answer.
    typing_.setSingleShot(true);
    typing_.setInterval(kWordMs);
    connect(&typing_, &QTimer::timeout, this, [this] {
        if (meant_) meant_->click();
    });
}

QPushButton* TMessageForm::AddButton(const MessageButton& button)
{
    // With No beside it, Cancel reads "&Storno" and answers to S instead of Z.
    const bool keepsInput = button.bit == mbCancel && message_.buttons & mbNo; // "Zavřít" would sound like leaving without saving
    auto* made = new TfwButton(keepsInput ? QStringLiteral("&Storno") : QString::fromUtf8(button.caption), this);
    made->setObjectName(QLatin1StringView(button.name));
    connect(made, &QPushButton::clicked, this, [this, result = button.result] {
        if (result == DialogResult::None) {
            ShowHelp();
            return;
        }
        // accept() closes the dialog for No and Cancel too, so the answer is in result_ and not in
        // what exec returns. Closing by the title bar leaves the initial Cancel.
        result_ = result;
        accept();
    });
    return made;
}

void TMessageForm::ShowHelp() { ShowHelpTopic(message_.helpFile); }

void TMessageForm::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Copy)) {
        QApplication::clipboard()->setText(ToPlainText(message_.text));
    } else if (event->key() == Qt::Key_Escape) {
        // When none of the three is shown, Escape does nothing and the dialog stays.
        if (QPushButton* button = FirstOf(*this, {"Cancel", "No", "OK"})) button->click();
    } else if (event->key() > Qt::Key_Space && event->key() < Qt::Key_Escape
        && !(event->modifiers() & ~(Qt::ShiftModifier | Qt::KeypadModifier))) {
        // Has to be read before typing_ starts again. Typing "ano" quickly picks Yes at the first
        // letter and drops it at the second, so the timer finds nothing to click.
        const bool isAlone = !typing_.isActive() && event->modifiers() == Qt::NoModifier; // no Alt: nothing can be typed here
        meant_ = isAlone ? ButtonOfLetter(*this, event->key()) : nullptr;
        typing_.start();
        setFocus(); // or the usual button would take the Enter or the blank that follows for its own
    } else if (typing_.isActive() && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)) {
        // Enter confirms a lone letter at once; the timer is stopped first, or it would click
        // again. After a word meant_ is null and Enter is swallowed.
        typing_.stop();
        if (meant_) meant_->click();
    } else {
        QDialog::keyPressEvent(event);
    }
}
