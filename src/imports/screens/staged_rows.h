// Which of the rows that a company's database prepared are imported: whole cost centres, or single ones.
#pragma once
#include <QString>

// A condition on eiDataLine; empty when the user gave it up. Throws Error when he chose none.
QString SelectStagedRows(int period, int dataType);
