// Sums below the columns of a list, worked out by the database: lists hold only the first rows until more are needed.
#pragma once
class TfwGridView;

bool CanRecomputeSums(const TfwGridView& view);
bool HasRowKeys(TfwGridView& view); // so that selected rows can be summed up
void RecomputeSums(TfwGridView& view, bool selectedRows); // an error empties them, and is thrown on
