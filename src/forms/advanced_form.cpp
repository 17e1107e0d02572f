#include "forms/advanced_form.h"
#include "controls/control_data.h"
#include "controls/custom_edit.h"
#include "controls/grid_site.h"
#include "controls/page_control.h"
#include "core/tools.h"
#include "forms/forms_sys.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QAbstractButton>
#include <QCloseEvent>
#include <QCoreApplication>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QShortcut>
#include <algorithm>

namespace {

constexpr char kLook[] = "ApplicationLook";
constexpr char kWindowState[] = "WindowState";
enum StoredState { Normal = 0, Minimised = 1, Maximised = 2 };

// While the program has put two windows side by side, none of them all is as large as the user had it.
bool HasArranged(const QMdiArea& area)
{
    return std::ranges::any_of(area.subWindowList(), [](const QMdiSubWindow* window) {
        const auto* const form = dynamic_cast<const TfwAdvancedForm*>(window->widget());
        return form && form->IsArranged();
    });
}

// A new window opens as those that are open already, else as the last one was when it closed. A minimised one opens normal.
bool OpensMaximised(const QMdiArea& area, const QMdiSubWindow* own)
{
    if (!HasArranged(area))
        for (const QMdiSubWindow* other : area.subWindowList())
            if (other != own) return other->isMaximized();
    return GetTools().ReadIniValue(kLook, kWindowState, int(Maximised)).ToInt() == Maximised;
}

bool IsTaken(const TfwAdvancedForm& form, const QString& name)
{
    const auto& open = GetFormsSys().GetOpenForms();
    return std::any_of(open.begin(), open.end(),
        [&](const TfwAdvancedForm* other) { return other != &form && other->objectName().compare(name, Qt::CaseInsensitive) == 0; });
}

}

TfwAdvancedForm::TfwAdvancedForm(QWidget* parent)
    : QWidget(parent)
{
}

TfwAdvancedForm::~TfwAdvancedForm()
{
    if (GetForms()) GetFormsSys().RemoveOpenForm(*this);
}

QMdiSubWindow* TfwAdvancedForm::Frame() const { return dynamic_cast<QMdiSubWindow*>(parentWidget()); }

void TfwAdvancedForm::ShowInWorkArea()
{
    setAttribute(Qt::WA_DeleteOnClose);
    for (const bool back : {false, true}) { // the work area would take them for its windows
        auto* const keys =
            new QShortcut(back ? QKeySequence(Qt::CTRL | Qt::SHIFT | Qt::Key_Tab) : QKeySequence(Qt::CTRL | Qt::Key_Tab), this);
        keys->setContext(Qt::WidgetWithChildrenShortcut);
        connect(keys, &QShortcut::activated, this, [this, back] { ChangePage(back); });
    }
    IfwMainForm* const mainForm = GetMainFormIntf();
    if (!mainForm) {
        show();
        return;
    }
    QMdiSubWindow* const frame = mainForm->GetWorkArea().addSubWindow(this);
    for (QAction* const entry : frame->systemMenu()->actions()) { // "Zavřít" of the menu Okno has that key: of two none would work
        QList<QKeySequence> keys = entry->shortcuts();
        if (keys.removeAll(QKeySequence(Qt::CTRL | Qt::Key_F4)) > 0) entry->setShortcuts(keys);
    }
    Guarded([this] { RestorePlacement(); });
    if (OpensMaximised(mainForm->GetWorkArea(), frame))
        frame->showMaximized();
    else
        frame->show();
    show();
}

void TfwAdvancedForm::RestorePlacement()
{
    QWidget* const frame = Frame();
    if (!frame || !StoresPosition()) return;
    const QString section = GetFormName();
    const auto read = [&](const char* key, int usual) { return int(GetTools().ReadIniValue(section, key, usual).ToInt(usual)); };
    const QRect area = frame->parentWidget()->rect();
    const QSize usual = frame->sizeHint().boundedTo(area.size());
    const QSize size = QSize(read("Width", usual.width()), read("Height", usual.height())).boundedTo(area.size());
    // A place from a larger screen would lie outside.
    const int left = std::clamp(read("Left", frame->x()), 0, std::max(0, area.width() - size.width()));
    const int top = std::clamp(read("Top", frame->y()), 0, std::max(0, area.height() - size.height()));
    frame->setGeometry({QPoint(left, top), size});
}

void TfwAdvancedForm::StorePlacement()
{
    const QMdiSubWindow* const frame = Frame();
    if (!frame || !StoresPosition() || HasArranged(*frame->mdiArea())) return;
    const bool normal = !frame->isMaximized() && !frame->isMinimized();
    if (normal)
        GetTools().WriteIniValues(
            GetFormName(), {{"Top", frame->y()}, {"Left", frame->x()}, {"Height", frame->height()}, {"Width", frame->width()}});
    GetTools().WriteIniValue(kLook, kWindowState, int(normal ? Normal : frame->isMaximized() ? Maximised : Minimised));
}

void TfwAdvancedForm::Arrange(const QRect& place)
{
    Frame()->showNormal();
    Frame()->setGeometry(arranged_ = place);
}

bool TfwAdvancedForm::IsArranged() const { return Frame() && Frame()->geometry() == arranged_; }

void TfwAdvancedForm::BringToFront()
{
    if (closing_) return; // asked while it was open still
    if (QMdiSubWindow* const frame = Frame()) {
        if (frame->isMinimized()) frame->showNormal();
        frame->mdiArea()->setActiveSubWindow(frame);
    } else if (auto* outer = dynamic_cast<TfwAdvancedForm*>(parentWidget() ? parentWidget()->window() : nullptr); outer && outer != this)
        outer->BringToFront();
    else if (isWindow())
        activateWindow();
}

namespace {

TfwPageControl* ShownPages(const QWidget& form)
{
    const std::vector<TfwPageControl*> all = DescendantsOf<TfwPageControl>(form);
    const auto found =
        std::find_if(all.begin(), all.end(), [](const TfwPageControl* pages) { return pages->isVisible() && !pages->HideTabs(); });
    return found == all.end() ? nullptr : *found;
}

// From that page on, it included; false when none is left.
bool ShowPageFrom(TfwPageControl& pages, int page, bool back)
{
    while (page >= 0 && page < pages.count() && !(pages.isTabVisible(page) && pages.isTabEnabled(page))) page += back ? -1 : 1;
    if (page < 0 || page >= pages.count()) return false;
    pages.GoToPage(page);
    // Those within were left behind their last page: they begin anew, or the next step would lead out again.
    TfwPageControl* const within = pages.JoinsInnerPages && pages.currentIndex() == page ? ShownPages(*pages.currentWidget()) : nullptr;
    if (within && within->currentIndex() == (back ? 0 : within->count() - 1)) ShowPageFrom(*within, back ? within->count() - 1 : 0, back);
    return true;
}

}

void TfwAdvancedForm::ChangePage(bool back)
{
    TfwPageControl* last = nullptr;
    for (QWidget* part = focusWidget() ? focusWidget() : this; part; part = part == this ? nullptr : part->parentWidget()) {
        auto* pages = dynamic_cast<TfwPageControl*>(part);
        if (!pages && !last && dynamic_cast<TfwAdvancedForm*>(part)) pages = ShownPages(*part); // the focus is beside them
        const bool isBeside = pages && pages->HideTabs(); // those of a record: the focus goes into them
        if (isBeside) pages = last ? nullptr : ShownPages(*pages->currentWidget());
        if (!pages || (last && !pages->JoinsInnerPages)) continue;
        if (ShowPageFrom(*pages, pages->currentIndex() + (back ? -1 : 1), back)) {
            if (isBeside) FocusFirstEditor(*pages->currentWidget());
            return;
        }
        last = pages;
    }
    if (last) ShowPageFrom(*last, back ? last->count() - 1 : 0, back);
}

bool TfwAdvancedForm::CloseForm() { return Frame() ? Frame()->close() : close(); }

void TfwAdvancedForm::closeEvent(QCloseEvent* event)
{
    event->ignore();
    if (closing_) return;
    Guarded([&] {
        if (!CloseQuery()) return;
        event->accept(); // from here on nothing keeps it open
        closing_ = true;
        StorePlacement();
    });
    if (closing_) Guarded([this] { DoClose(); });
}

int SetInstanceName(TfwAdvancedForm& form, const QString& name, bool numbered)
{
    int number = numbered ? 1 : 0;
    QString candidate = numbered ? name + "_1" : name;
    while (IsTaken(form, candidate)) candidate = name + '_' + QString::number(++number);
    form.setObjectName(candidate);
    return number;
}

void StepFocus(QWidget& from, bool back)
{
    QKeyEvent tab(QEvent::KeyPress, back ? Qt::Key_Backtab : Qt::Key_Tab, Qt::NoModifier); // editors check what they hold
    QCoreApplication::sendEvent(&from, &tab);
}

bool GoToNextControl(QWidget& form, QKeyEvent& key)
{
    if (key.key() != Qt::Key_Return && key.key() != Qt::Key_Enter) return false;
    const bool back = key.modifiers() & Qt::ShiftModifier;
    QWidget* const focus = form.focusWidget();
    for (QWidget* control = focus; control && control != &form; control = control->parentWidget()) {
        if (dynamic_cast<QAbstractButton*>(control) || dynamic_cast<TfwGridSite*>(control)) return false;
        if (const auto* edit = dynamic_cast<CustomEdit*>(control); edit && edit->InPlace()) return false;
    }
    if (!focus) return false;
    StepFocus(*focus, back);
    key.accept();
    return true;
}
