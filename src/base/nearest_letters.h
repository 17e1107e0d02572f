// Texts for code pages that lack some of their letters: these become the nearest ones, "?" where there are none.
#pragma once
#include <QByteArray>
#include <QString>

constexpr int kNoPage = 0; // letters without accents alone
QByteArray EncodeNearest(const QString& text, int codePage);
