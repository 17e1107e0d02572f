// How quick the page of the report designer follows the mouse, with 500 elements on it.
#include "controls/look.h"
#include "reports/designer/layout_view.h"
#include <QApplication>
#include <QElapsedTimer>
#include <QMouseEvent>
#include <algorithm>
#include <cstdio>

namespace {

// Bands times elements in a band make the 500 elements. The number of moves is also the number of
// times the median is taken from.
constexpr int kBands = 10, kInBand = 50, kMoves = 60;

// Fifty elements fill a band as ten columns by five rows. The steps of 1900 and 340 exceed the
// size of 1800 by 336, so none overlap, and five rows take just the band's height of 1700. Element
// 12 gets "3800 340 1800 336".
LayoutNode Page()
{
    LayoutNode page{"Sestava", "FwReport", {}, {}};
    for (int band = 0; band < kBands; ++band) {
        LayoutNode title{"Title", "Title", {{"Height", "1700"}}, {}};
        for (int i = 0; i < kInBand; ++i)
            title.children.push_back({"Prvek", "Text",
                {{"At", QStringLiteral("%1 %2 1800 336").arg(i % 10 * 1900).arg(i / 10 * 340)}, {"Text", "[Lide.Prijmeni]"},
                    {"Align", i % 2 ? "Right" : "Left"}},
                {}});
        page.children.push_back(title);
    }
    return page;
}

// Counts the paints of the object it is installed on. Returning false lets each event go on to
// that object, which paints as usual.
struct PaintCounter : QObject {
    int paints = 0;
    bool eventFilter(QObject*, QEvent* event) override
    {
        paints += event->type() == QEvent::Paint;
        return false;
    }
};

}

int main(int argc, char** argv)
{
    // Must be set before QApplication is constructed, since Qt chooses its platform there. With
    // "offscreen" the program needs no display.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication app(argc, argv);
    SetUpLook(app);
    MemTable people;
    people.Define({{"Prijmeni", FieldType::String, 30}});
    people.AppendRow({"Řezníčková"});
    people.Open();
    const std::vector<ReportSet> sets{{.name = "Lide", .data = &people}};
    SampleTexts samples(sets, {});
    LayoutDocument document(Page());
    TfwLayoutView view(document, samples);
    // Without this a change of the document would not reach the view. It is set before the drag,
    // whose cost includes the refresh.
    document.OnChanged = [&] { view.Refresh(); };
    view.Refresh();
    view.resize(900, 1000);
    view.SetZoom(70); // all are seen
    view.show();
    QApplication::processEvents();

    // Qt reports no button as the cause of a move. The one held down goes into the pressed
    // buttons, which are empty on release.
    const auto send = [&](QEvent::Type type, QPointF at, Qt::MouseButtons pressed) {
        const Qt::MouseButton button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
        QMouseEvent event(type, at, view.viewport()->mapToGlobal(at), button, pressed, Qt::NoModifier);
        QApplication::sendEvent(view.viewport(), &event);
    };
    // Takes the middle of one element in the first band, so the press lands on it and not in a gap
    // between two.
    const QPointF start = view.ToView(document.PlaceOf({0, 12}).center());
    send(QEvent::MouseButtonPress, start, Qt::LeftButton);
    // Installed after the press, so that paints caused by showing the page or by pressing are not
    // counted.
    PaintCounter counter;
    view.viewport()->installEventFilter(&counter);
    std::vector<double> times;
    // Each place is reckoned from the start, not from the last move: the first is 3 and 5 pixels
    // away, the last 180 and 300.
    for (int move = 1; move <= kMoves; ++move) {
        QElapsedTimer timer;
        timer.start();
        send(QEvent::MouseMove, start + QPointF(3 * move, 5 * move), Qt::LeftButton);
        // sendEvent returns when the move is handled, but the paint it asks for waits in the
        // queue. Without this call the time would lack the painting.
        QApplication::processEvents(); // paints
        times.push_back(double(timer.nsecsElapsed()) / 1e6);
    }
    // Taken before the button is released, so the paint after the drop can't make up for a missing
    // one.
    const bool allPainted = counter.paints >= kMoves;
    QElapsedTimer timer;
    timer.start();
    send(QEvent::MouseButtonRelease, start + QPointF(3 * kMoves, 5 * kMoves), {});
    QApplication::processEvents();
    const double drop = double(timer.nsecsElapsed()) / 1e6;
    // Sorted so that the middle item is the median and the last one the slowest move.
    std::sort(times.begin(), times.end());
    std::printf("drag one of %d elements: %.1f ms from the mouse to the paint, at most %.1f (aim 20)\n", kBands * kInBand,
        times[times.size() / 2], times.back());
    std::printf("drop it: %.1f ms\n", drop);
    return allPainted && document.CanUndo() ? 0 : 1; // it was really dragged
}
