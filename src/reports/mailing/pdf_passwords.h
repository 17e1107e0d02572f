// The passwords that open people's payslips.
#pragma once
#include <QString>

// kdoHeslo4PDF holds them encrypted. Those of earlier years stand there as they were typed.
QString StoredPdfPassword(const QString& password);
QString PdfPassword(const QString& stored); // throws Error when it was encrypted with another key
QString ReadablePdfPassword(const QString& stored); // then empty: a new one has to be made and sent

QString MakePdfPassword(); // six digits

// Stands in protocols in place of the password: it tells that this person was sent this one.
QString PdfPasswordMark(const QString& person, const QString& password);
