// The text items of a report: captions of its elements and of its columns, in all languages.
#pragma once
#include <QMap>
#include <QString>

// Makes the items fit the report: each column of its data sets has one, and those that nothing on it is called by go, if the user agrees.
// Throws Error, also when a data set can't be opened; then nothing is changed.
void LocalizeReport(const QString& repID);

// Texts of an item that are longer than a caption, by language.
QMap<int, QString> ReadLongTexts(const QString& frcID);
void SaveLongTexts(const QString& frcID, const QMap<int, QString>& texts);
