// The program's look: style, colours, font, language of Qt's own texts. Program, gallery and tests all start with it.
#pragma once
class QApplication;
class QFont;
void SetUpLook(QApplication& app);

// Widths in the code and in stored layouts are meant for letters of 9 points. Larger ones, which the system asks for, take more room.
double LetterScale(const QFont& font);
int ForLetters(int width); // of a control, in the program's font
