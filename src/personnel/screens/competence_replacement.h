// "Záměna způsobilostí v evidenci": one competence takes the place of another, in all records, orders and requirements. The window stays
// beside the tree, from which both are taken.
#pragma once
#include "base/variant.h"
#include <QDialog>
#include <functional>

class CustomEdit;
class TfwButton;

struct CompetencePath {
    Variant node; // the lowest one
    QStringList names; // from the top
};

class TfrmPerQualifSys final : public QDialog {
public:
    TfrmPerQualifSys(QWidget* parent, std::function<CompetencePath()> focused, std::function<void()> replaced);

private:
    void Take(int side);
    void Replace();
    void ShowState();

    std::function<CompetencePath()> focused_;
    std::function<void()> replaced_;
    Variant nodes_[2]; // from, to
    CustomEdit* memos_[2] = {};
    TfwButton* replace_ = nullptr;
};
