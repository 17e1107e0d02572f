// The bar below a protocol: it costs a run nothing, as it is painted a few times a second.
#pragma once
#include <QElapsedTimer>
#include <QProgressBar>

class RunProgress final : public QProgressBar {
public:
    explicit RunProgress(QWidget* parent)
        : QProgressBar(parent)
    {
        setObjectName("ProgressBar1");
        setTextVisible(false);
    }
    void Step(int done, int of)
    {
        constexpr int kPaintEvery = 50; // milliseconds
        if (painted_.isValid() && painted_.elapsed() < kPaintEvery) return;
        setRange(0, of);
        setValue(done);
        repaint();
        painted_.start();
    }

private:
    QElapsedTimer painted_;
};
