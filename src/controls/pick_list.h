// The list that drops down under an editor: columns of text, pictures and boxes; typing narrows it down.
#pragma once
#include <QIcon>
#include <QTreeView>
#include <functional>
#include <optional>
#include <vector>

struct PickRow {
    QStringList texts; // one a column
    QIcon icon = {};
    std::optional<bool> checked = {}; // rows with a box
    bool enabled = true;
};

class PickList : public QTreeView {
public:
    explicit PickList(QWidget* parent);
    void SetRows(std::vector<PickRow> rows, const QStringList& headers = {}, const std::vector<int>& widths = {});
    const std::vector<PickRow>& Rows() const { return rows_; }
    // Shows only rows whose first shown text starts with `text`, as Czech compares letters. How many are left.
    int Filter(const QString& text, int column = 0);
    bool Find(const QString& text, int column = 0); // makes the first such row the current one and shows all
    int Current() const; // as given to SetRows; -1: none
    void SetCurrent(int row);
    void SetChecked(int row, bool checked);
    int HeightFor(int rows) const;
    int NeededWidth() const;
    QSize minimumSizeHint() const override { return {40, 20}; }
    std::function<void(int)> OnPick; // a click; a box was ticked already

protected:
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    class Model;
    Model* model_;
    std::vector<PickRow> rows_;
    std::vector<int> shown_; // rows that passed the filter
    std::vector<int> widths_;
};

constexpr int kSearchPauseMs = 2000; // after it typing searches anew, in lists and grids
bool FollowsSoon(const QKeyEvent& key); // by when this and the last one were pressed: a busy program reads both later
void PressLetters(const QInputMethodEvent& composed, QWidget& receiver); // "ň" of two keys as if it had one of its own
inline QString NotInList(const QString& typed) { return QString("„%1“ v seznamu není.").arg(typed); } // why Enter takes no row
bool StartsWithText(const QString& text, const QString& beginning); // letter case and accents as in Czech lists
// The text from where `typed` stands: its beginning, or the name behind its code, "Prémie" of "4000 Prémie". Null: nowhere.
QString FoundPart(const QString& text, const QString& typed);
