/*
 * Sets the look of the whole application: locale, style, font, palettes and Qt's own translated
 * texts. The style draws scroll bars itself and leaves other complex controls to Fusion. Widths
 * meant for the usual letter size are scaled by the application font, so ForLetters gives its
 * final result only after SetUpLook has set that font.
 */
#include "controls/look.h"
#include <QApplication>
#include <QFont>
#include <QLibraryInfo>
#include <QLocale>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>
#include <QStyleOption>
#include <QTranslator>
#include <algorithm>

namespace {
// 9 points are 12 pixels at 96 dots per inch; this is the size at which LetterScale gives 1.
constexpr int kUsualPoints = 9, kUsualPixels = 12;

// Scroll bars are painted again with every step of every list: plain areas take a tenth of the time of shaded ones.
class FlatStyle : public QProxyStyle {
public:
    FlatStyle()
        : QProxyStyle("Fusion")
    {
    }
    void drawComplexControl(
        ComplexControl control, const QStyleOptionComplex* option, QPainter* painter, const QWidget* widget) const override
    {
        const auto* bar = control == CC_ScrollBar ? qstyleoption_cast<const QStyleOptionSlider*>(option) : nullptr;
        if (!bar) return QProxyStyle::drawComplexControl(control, option, painter, widget);
        const QColor groove(0xF0, 0xF1, 0xF3), slider(0xC3, 0xC8, 0xCE), held(0xA2, 0xAA, 0xB3), arrow(0x6B, 0x74, 0x7E);
        painter->fillRect(bar->rect, groove);
        const auto isHeld = [&](SubControl part) {
            return (bar->activeSubControls & part) && (bar->state & (State_Sunken | State_MouseOver));
        };
        // When minimum equals maximum there is nothing to scroll: the slider is left out and the
        // arrows turn pale.
        const bool enabled = (bar->state & State_Enabled) && bar->minimum < bar->maximum;
        const bool lies = bar->orientation == Qt::Horizontal;
        if (enabled) {
            const QRect rect = subControlRect(control, bar, SC_ScrollBarSlider, widget);
            painter->fillRect(lies ? rect.adjusted(0, 3, 0, -3) : rect.adjusted(3, 0, -3, 0), isHeld(SC_ScrollBarSlider) ? held : slider);
        }
        for (const SubControl part : {SC_ScrollBarSubLine, SC_ScrollBarAddLine}) {
            const QRect rect = subControlRect(control, bar, part, widget);
            if (enabled && isHeld(part)) painter->fillRect(rect, slider);
            const QPoint middle = rect.center();
            constexpr int kDeep = 4;
            for (int i = 0; i < kDeep; ++i) { // a triangle, line by line from its tip
                // For the upper arrow the offset runs from -2 to 1 while the lines grow from 1 to
                // 7 pixels, so the tip points up. The other arrow turns the sign, and so does a
                // horizontal bar laid out from right to left, where the two ends change places.
                const int off = (i - kDeep / 2) * ((part == SC_ScrollBarSubLine) != (lies && bar->direction == Qt::RightToLeft) ? 1 : -1);
                const QRect line(lies ? middle.x() + off : middle.x() - i, lies ? middle.y() - i : middle.y() + off, lies ? 1 : 2 * i + 1,
                    lies ? 2 * i + 1 : 1);
                painter->fillRect(line, enabled ? arrow : slider);
            }
        }
    }
};
}

// Uses the size of the font really found, not the one asked for. 18 pixels give 1.5; smaller
// letters than usual still give 1, so widths never shrink.
double LetterScale(const QFont& font) { return std::max(1., double(QFontInfo(font).pixelSize()) / kUsualPixels); }

int ForLetters(int width) { return qRound(width * LetterScale(QApplication::font())); }

void SetUpLook(QApplication& app)
{
    QLocale::setDefault(QLocale(QLocale::Czech, QLocale::CzechRepublic));
    // The application takes ownership of the style.
    QApplication::setStyle(new FlatStyle);
    QFont font("DejaVu Sans");
    // The system's menu font can make the letters larger than usual, but not smaller.
    font.setPointSizeF(std::max<double>(kUsualPoints, QFontInfo(QApplication::font("QMenu")).pointSizeF()));
    QApplication::setFont(font);

    QPalette colors(QColor(0xF6, 0xF6, 0xF6));
    colors.setColor(QPalette::Window, QColor(0xF6, 0xF6, 0xF6));
    colors.setColor(QPalette::Base, Qt::white);
    colors.setColor(QPalette::AlternateBase, QColor(0xF7, 0xF9, 0xFB));
    const QColor ink(0x22, 0x27, 0x2D);
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) colors.setColor(role, ink);
    colors.setColor(QPalette::Highlight, QColor(0x2F, 0x6F, 0xB5));
    colors.setColor(QPalette::HighlightedText, Qt::white);
    colors.setColor(QPalette::ToolTipBase, QColor(0xFF, 0xFF, 0xE8));
    colors.setColor(QPalette::ToolTipText, ink);
    // Has to follow the loop above, since setColor without a group sets the disabled colour too.
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        colors.setColor(QPalette::Disabled, role, QColor(0x7C, 0x84, 0x8C));
    }
    // Comes before the menu palettes, because setting a palette for all widgets overrides those
    // set for single classes. Later changes to colors don't reach the palette set here.
    QApplication::setPalette(colors);

    // Pictures have dark lines, which a dark mark would swallow.
    colors.setColor(QPalette::Highlight, QColor(0xCF, 0xE0, 0xF3));
    colors.setColor(QPalette::HighlightedText, ink);
    for (const char* menu : {"QMenu", "QMenuBar"}) QApplication::setPalette(colors, menu);

    auto* texts = new QTranslator(&app);
    // If the file can't be loaded, nothing is installed and Qt's built-in texts remain; the
    // translator still belongs to the application.
    if (texts->load("qtbase_cs", QLibraryInfo::path(QLibraryInfo::TranslationsPath))) QApplication::installTranslator(texts);
}
