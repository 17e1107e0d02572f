// Which of the rows that a company's database prepared are imported: whole cost centres, or single ones.
#pragma once
#include <QString>

// A condition on eiDataLine. Throws Error when he gave it up or chose none.
QString SelectStagedRows(int period, int dataType);
