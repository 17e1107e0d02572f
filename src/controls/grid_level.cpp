/*
 * Keeps a tree of levels, each of which can have a view and further levels for details below it.
 * The methods that alter the tree end in Changed, which tells the views from that level up to the
 * root whether they have details to show, and then calls the root's OnChange with the level that
 * changed.
 */
#include "controls/grid_view.h"
#include <algorithm>

TfwGridLevel::TfwGridLevel(TfwGridLevel* parent)
    : parent_(parent)
{
}

TfwGridLevel::~TfwGridLevel() = default;

void TfwGridLevel::Changed()
{
    TfwGridLevel* root = this;
    for (TfwGridLevel* level = this; level; level = level->parent_) {
        if (level->view_)
            level->view_->DataController.HasDetails =
                std::ranges::any_of(level->levels_, [](const auto& l) { return l->visible_ && l->view_; });
        root = level;
    }
    if (root->OnChange) root->OnChange(*this);
}

void TfwGridLevel::SetVisible(bool visible)
{
    visible_ = visible;
    Changed();
}

int TfwGridLevel::Index() const
{
    if (!parent_) return 0;
    return int(std::ranges::find_if(parent_->levels_, [this](const auto& l) { return l.get() == this; }) - parent_->levels_.begin());
}

TfwGridLevel& TfwGridLevel::Add(const QString& caption)
{
    levels_.push_back(std::make_unique<TfwGridLevel>(this));
    levels_.back()->Caption = caption;
    Changed();
    // Levels are held by pointer, so this reference stays good when the list grows.
    return *levels_.back();
}

void TfwGridLevel::Delete(int index)
{
    if (index < 0 || index >= Count()) return;
    const std::unique_ptr<TfwGridLevel> gone = std::move(levels_[size_t(index)]); // it lives until nobody shows it any more
    levels_.erase(levels_.begin() + index);
    active_ = std::clamp(active_, 0, std::max(0, Count() - 1));
    Changed();
}

TfwGridView& TfwGridLevel::SetGridView(std::unique_ptr<TfwGridView> view)
{
    // The new view must not be null. The old one lives until the return, so OnChange can still let
    // go of it.
    const std::unique_ptr<TfwGridView> before = std::exchange(view_, std::move(view));
    view_->level_ = this;
    Changed();
    return *view_;
}

TfwGridLevel* TfwGridLevel::ActiveDetail() const
{
    const auto shown = [](const auto& level) { return level->visible_ && level->view_; };
    // A chosen level that is hidden or has no view gives way to the first that can be shown, but
    // active_ still remembers it.
    if (active_ < Count() && shown(levels_[size_t(active_)])) return levels_[size_t(active_)].get();
    const auto first = std::ranges::find_if(levels_, shown);
    return first == levels_.end() ? nullptr : first->get();
}

void TfwGridLevel::SetActiveDetail(TfwGridLevel* level)
{
    if (!level || level->parent_ != this || level == ActiveDetail()) return;
    active_ = level->Index();
    Changed();
}
