// The program's look: style, colours, font, language of Qt's own texts. Program, gallery and tests all start with it.
#pragma once
class QApplication;
void SetUpLook(QApplication& app);
