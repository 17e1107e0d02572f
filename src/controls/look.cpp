#include "controls/look.h"
#include <QApplication>
#include <QFont>
#include <QLibraryInfo>
#include <QLocale>
#include <QPalette>
#include <QTranslator>

void SetUpLook(QApplication& app)
{
    QLocale::setDefault(QLocale(QLocale::Czech, QLocale::CzechRepublic));
    QApplication::setStyle("Fusion");
    QApplication::setFont(QFont("DejaVu Sans", 9));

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
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        colors.setColor(QPalette::Disabled, role, QColor(0x7C, 0x84, 0x8C));
    }
    QApplication::setPalette(colors);

    // Pictures have dark lines, which a dark mark would swallow.
    colors.setColor(QPalette::Highlight, QColor(0xCF, 0xE0, 0xF3));
    colors.setColor(QPalette::HighlightedText, ink);
    for (const char* menu : {"QMenu", "QMenuBar"}) QApplication::setPalette(colors, menu);

    auto* texts = new QTranslator(&app);
    if (texts->load("qtbase_cs", QLibraryInfo::path(QLibraryInfo::TranslationsPath))) QApplication::installTranslator(texts);
}
