// An insurer's PDF forms, filled for one employment by a program that stands beside this one.
#pragma once
#include <QString>

void ChooseInsurerPdfForm(int kdaId); // asks which one
void FillInsurerPdfForm(const QString& code, int kdaId);
