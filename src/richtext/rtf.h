// Rich text as it is stored: RTF with fonts, colours, paragraphs and bullets. Other content of foreign files is passed over.
#pragma once
#include <QString>

class QTextDocument;

bool IsRtf(const QString& text);
void ReadRtf(const QString& rtf, QTextDocument& document); // replaces what is there
QString WriteRtf(const QTextDocument& document);
QString EscapeRtf(const QString& text); // as it stands between groups and codes
QString PlainTextOfRtf(const QString& rtf);
