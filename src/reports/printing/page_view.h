// The pages of a report below each other, at any size.
#pragma once
#include "reports/engine/pages.h"
#include <QAbstractScrollArea>
#include <functional>

struct FoundText {
    int page; // from 1
    QRectF at;
};
std::vector<FoundText> FindInPages(const ReportPages& pages, const QString& text); // without regard to letter case and accents

class TfwPageView : public QAbstractScrollArea {
public:
    explicit TfwPageView(QWidget* parent = nullptr);
    void SetPages(const ReportPages* pages); // not owned

    enum class Zoom { WholePage, PageWidth, Percent100, Percentage };
    Zoom ZoomSetting() const { return zoom_; }
    void SetZoomSetting(Zoom zoom);
    int ZoomPercentage() const;
    void SetZoomPercentage(int percentage);

    int PageCount() const { return pages_ ? int(pages_->pages.size()) : 0; }
    int CurrentPage() const; // from 1; the first one that is mostly seen
    void GoToPage(int page);
    void ShowFound(const std::vector<FoundText>& found, int current); // all are marked, this one is brought into view

    std::function<void()> OnChange; // another page or size
    std::function<void(Qt::MouseButton)> OnClick;

private:
    double FittingScale() const;
    QSizeF PageSize() const { return pages_->size * scale_; }
    double TopOf(int page) const;
    void Arrange(bool keepsMiddle = true);
    void PaintFound(QPainter& painter, int page) const;
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent*) override { } // the right button makes pages smaller
    void keyPressEvent(QKeyEvent* event) override;

    const ReportPages* pages_ = nullptr;
    Zoom zoom_ = Zoom::Percent100;
    int percentage_ = 100; // chosen without a setting
    double scale_ = 0; // pixels for a hundredth of a millimetre
    std::vector<FoundText> found_;
    int currentFound_ = -1;
};
