// Texts of the program itself that InLanguage answered, in both languages.
#pragma once
#include <QString>

struct OwnText {
    QString czech, english;
};
OwnText FindOwnText(const QString& shown); // any other text is the same in both
