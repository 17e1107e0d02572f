/*
 * Puts up small always-on-top windows that keep a long run visible, and notices with a button.
 * Three interface objects work on two slots: status and progress share one, notices have the
 * other. Show fills a slot with a window, later calls reach it through Mine(), and Do paints it
 * after a change without waiting for the event loop. SetText first lets the previous text stand
 * for the slot's minimum time, pumping meanwhile, so a window can close during a call.
 */
#include "shell/status_window.h"
#include "controls/button.h"
#include "core/pump.h"
#include <QApplication>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QLabel>
#include <QPainter>
#include <QProgressBar>
#include <QScreen>
#include <QThread>
#include <QWindow>
#include <memory>

// Above all other windows, and none of them takes input while it is open.
class TInProgFrm : public QWidget {
public:
    enum class Kind { Status, Progress, Notice };

    explicit TInProgFrm(Kind kind)
        : QWidget(nullptr, Qt::Dialog | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint)
        , kind_(kind)
        , activeBefore_(QApplication::activeWindow())
    {
        setAttribute(Qt::WA_DeleteOnClose);
        setWindowModality(Qt::ApplicationModal);
        setWindowTitle(QApplication::applicationName());
        setObjectName("InProg");
        QPalette colours = palette();
        colours.setColor(QPalette::Window, Qt::white);
        setPalette(colours);
        const int room = fontMetrics().height();
        auto* rows = new QVBoxLayout(this);
        rows->setContentsMargins(room * 3, room * 2, room * 3, room * 2);
        rows->setSpacing(room);
        // The layout holds the window at its content's size, so showing the second bar or a longer
        // caption resizes it, and resizeEvent centres it again.
        rows->setSizeConstraint(QLayout::SetFixedSize);
        label_ = new QLabel(this);
        label_->setObjectName("Message");
        label_->setTextFormat(Qt::PlainText);
        label_->setAlignment(Qt::AlignCenter);
        QFont bold = font();
        bold.setBold(true);
        label_->setFont(bold);
        rows->addWidget(label_);
        if (kind == Kind::Progress) {
            for (QProgressBar** bar : {&master_, &bar_}) {
                *bar = new QProgressBar(this);
                (*bar)->setMinimumWidth(room * 18);
                (*bar)->setTextVisible(false);
                rows->addWidget(*bar);
            }
            // Stays hidden until SetMaster gets a positive maximum.
            master_->hide();
        }
        if (kind == Kind::Notice) {
            button_ = new TfwButton("OK", this);
            button_->setMinimumWidth(room * 6);
            button_->setFocusPolicy(Qt::NoFocus); // whoever types when it appears types on
            rows->addWidget(button_, 0, Qt::AlignCenter);
            connect(button_, &QPushButton::clicked, this, [this] {
                // Closing first marks the window closed, so a Show inside the handler makes a new
                // notice. The copy keeps the function alive should the handler run events that
                // delete the window.
                const std::function<void()> handler = handler_;
                close();
                if (handler) handler();
            });
        }
        ServeInPump(this);
    }
    ~TInProgFrm() override
    {
        if (activeBefore_) activeBefore_->activateWindow();
    }

    Kind GetKind() const { return kind_; }
    bool IsClosed() const { return closed_; } // it lives until the next event
    void SetText(const QString& text)
    {
        // Line ends shrink before the cut, so a pair counts once and can't be split: 254 letters
        // and a CR LF make 255 characters and fit whole.
        label_->setText(QString(text).replace("\r\n", "\n").left(kLongestText));
        adjustSize();
        Centre();
    }
    QProgressBar* Bar() { return bar_; }
    QProgressBar* Master() { return master_; }
    QPushButton* Button() { return button_; }
    void SetHandler(std::function<void()> handler) { handler_ = std::move(handler); }

private:
    static constexpr int kLongestText = 255;
    void Centre()
    {
        const QRect area = screen()->availableGeometry();
        // An area of 1920 by 1040 at 0,0 has its centre at 959,519; a window of 400 by 100 has
        // 199,49 and goes to 760,470.
        move(area.center() - rect().center());
    }
    void resizeEvent(QResizeEvent*) override { Centre(); }
    void closeEvent(QCloseEvent* event) override
    {
        if (event->spontaneous() && kind_ != Kind::Notice) return event->ignore(); // the run goes on: without it the program seems dead
        closed_ = true;
    }
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.setPen(QColor(0xB8, 0xC2, 0xCC));
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
    }

    const Kind kind_;
    QPointer<QWidget> activeBefore_;
    QLabel* label_;
    QProgressBar *master_ = nullptr, *bar_ = nullptr;
    QPushButton* button_ = nullptr;
    std::function<void()> handler_;
    bool closed_ = false;
};

void PaintAtOnce(QWidget& window)
{
    constexpr int kLongestWait = 200; // milliseconds until a new window is seen
    QElapsedTimer since;
    since.start();
    // A window that is hidden or has no native handle is not waited for, and one that is never
    // exposed holds up the run only for about kLongestWait.
    while (window.isVisible() && window.windowHandle() && !window.windowHandle()->isExposed() && since.elapsed() < kLongestWait) {
        QThread::msleep(5);
        Pump();
    }
    window.repaint();
    Pump();
}

template <typename Interface> class TWinHandler::Window : public Interface {
public:
    Window(Slot& slot, TInProgFrm::Kind kind)
        : slot_(slot)
        , kind_(kind)
    {
    }
    void Show(const QString& text, int minimumMilliseconds) override
    {
        slot_.minimumMilliseconds = minimumMilliseconds;
        if (slot_.window && !slot_.window->IsClosed()) {
            SetText(text);
            return;
        }
        // A closed window may still await its deletion. It deletes itself, so the slot can take
        // the new one.
        slot_.window = new TInProgFrm(kind_);
        slot_.window->SetText(text);
        slot_.window->show();
        slot_.shownSince.start();
        PaintAtOnce(*slot_.window);
    }
    void SetText(const QString& text) override
    {
        // Mine() is asked afresh in each round, as pumping may close the window. With a minimum of
        // 500 and a text 480 milliseconds old, about four rounds remain.
        while (Mine() && slot_.shownSince.elapsed() < slot_.minimumMilliseconds) {
            QThread::msleep(5);
            Pump();
        }
        Do([&](TInProgFrm& window) {
            window.SetText(text);
            slot_.shownSince.start();
        });
    }
    void Close() override
    {
        // Deleting empties the slot at once through its QPointer, without waiting out the minimum
        // time.
        if (TInProgFrm* window = Mine()) delete window;
    }
    void Hide() override
    {
        Do([](TInProgFrm& window) { window.hide(); });
    }
    void Restore() override
    {
        Do([](TInProgFrm& window) { window.show(); });
    }

protected:
    // Null stands for no window, a closed one or one of the other kind. The kind check also keeps
    // ProgressWindow from reaching for bars that a status window lacks.
    TInProgFrm* Mine() const
    {
        return slot_.window && !slot_.window->IsClosed() && slot_.window->GetKind() == kind_ ? slot_.window.data() : nullptr;
    }
    // The change must not delete the window, which is painted afterwards.
    template <typename Change> void Do(const Change& change)
    {
        TInProgFrm* window = Mine();
        if (!window) return;
        change(*window);
        PaintAtOnce(*window);
    }

private:
    Slot& slot_;
    const TInProgFrm::Kind kind_;
};

class TWinHandler::ProgressWindow final : public Window<IfwProgressWin> {
public:
    using Window::Window;
    void SetRange(int maximum, int) override
    {
        Do([&](TInProgFrm& window) { window.Bar()->setRange(0, maximum); });
    }
    void SetPosition(int position) override
    {
        Do([&](TInProgFrm& window) { window.Bar()->setValue(position); });
    }
    void StepBy(int delta) override
    {
        Do([&](TInProgFrm& window) { window.Bar()->setValue(window.Bar()->value() + delta); });
    }
    void SetMaster(int position, int maximum) override
    {
        Do([&](TInProgFrm& window) {
            window.Master()->setVisible(maximum > 0);
            // The range goes first, as setValue ignores values outside it: 150 of 200 would be
            // lost on a bar still at 0 to 100. A range of 0 to 0 would show as busy, hence at
            // least 1.
            window.Master()->setRange(0, std::max(1, maximum));
            window.Master()->setValue(position);
        });
    }
};

class TWinHandler::NoticeWindow final : public Window<IfwSpecDialogWin> {
public:
    using Window::Window;
    void SetButtonCaption(const QString& caption) override
    {
        Do([&](TInProgFrm& window) { window.Button()->setText(caption); });
    }
    void SetButtonHandler(std::function<void()> handler) override
    {
        if (Mine()) Mine()->SetHandler(std::move(handler));
    }
    void EnableButton(bool enabled) override
    {
        Do([&](TInProgFrm& window) { window.Button()->setEnabled(enabled); });
    }
};

// The slots are declared before the interface objects that refer to them, so they are made first
// and destroyed last.
TWinHandler::TWinHandler()
    : status_(std::make_unique<Window<IfwStatusWin>>(run_, TInProgFrm::Kind::Status))
    , progress_(std::make_unique<ProgressWindow>(run_, TInProgFrm::Kind::Progress))
    , noticeWindow_(std::make_unique<NoticeWindow>(notice_, TInProgFrm::Kind::Notice))
{
}

TWinHandler::~TWinHandler()
{
    // The windows have no parent to delete them. Deleting a null pointer does nothing.
    delete run_.window;
    delete notice_.window;
}

IfwStatusWin& TWinHandler::Status() { return *status_; }
IfwProgressWin& TWinHandler::Progress() { return *progress_; }
IfwSpecDialogWin& TWinHandler::Notice() { return *noticeWindow_; }
