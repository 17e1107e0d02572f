// Asks for the first and the last month of those that a list shows.
#pragma once

// Offers the periods between `first` and `last`; from and to stand there at first. False: cancelled, nothing is changed.
bool AskPeriodRange(int first, int last, int& from, int& to);
