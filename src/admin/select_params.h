// "Select parameters": which of the shared parameters a report or a list asks for, and in which order.
#pragma once
#include <QString>

bool SelectParams(const QString& object); // repID or vwsID; answers whether the choice was written
