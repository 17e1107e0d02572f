// Monthly bases of the averages for sickness benefits (vkpPodklPrum): those that weren't calculated here are entered by hand.
#pragma once
#include "data/data_set.h"

// The month of a row. What is wrong with it, for the user; empty when all is well. A failed query throws.
QString CheckMonthOfBase(const DataSet& base);
