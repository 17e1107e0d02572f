// A plant's month as a text file: a line for each row, enciphered by a pass phrase that all plants share. Other installations write and
// read the same. Inside, texts stand between ";" and have Czech forms, whatever language the user works in; a blank stands for a ";".
#pragma once
#include "plants/plant_rows.h"

QString GetPlantPassPhrase(); // throws Error while the setting is empty

QString NameOfPlantFile(const PlantMonth& month); // "DOP_202605_01.txt"
std::optional<PlantMonth> ReadPlantFileName(const QString& name); // nothing: it is none. Its plant has no key yet

QByteArray WritePlantRows(PlantRows rows, const PlantMonth& month, const QString& passPhrase);
// All tables that it holds, in their order. Throws Error for a damaged line, and for one of another plant or month.
std::vector<PlantRows> ReadPlantFile(const QByteArray& file, const PlantMonth& month, const QString& passPhrase);
