/*
 * Shows a long list through a small pool of rows that are bound anew as it scrolls. Reload
 * measures the items into running tops, and Tick finds the visible range by binary search, frees
 * the rows outside it and lets Show fill the gaps. Reload, Rebind and Jump only mark the list
 * stale, so nothing is drawn anew until the next Tick.
 */
#include "windows/social/hub/list.h"

#include <algorithm>
#include <cmath>

namespace ZoMobile {

namespace {

constexpr float NearTheEnd = 24, Noticed = 0.5f;

}  // namespace

SocialHubList::SocialHubList(Parent parent, std::string name, const Place& place,
                             std::function<Binder(UiRect&)> create, std::function<float(int)> measure)
    : scroll_(&AddScrollView(parent, std::move(name), place, {.slowing = 0.12f, .wheelStep = 40})),
      create_(std::move(create)),
      measure_(std::move(measure)) {}

bool SocialHubList::AtBottom() const { return scroll_->Offset() >= scroll_->MostOffset() - NearTheEnd; }

void SocialHubList::Reload(int count, bool stick) {
    tops_.assign(1, 0);
    for (int i = 0; i < count; ++i) tops_.push_back(tops_.back() + measure_(i));
    scroll_->SetContentHeight(tops_.back());
    if (stick)
        ToBottom();
    else if (scroll_->Offset() > scroll_->MostOffset())
        scroll_->SetOffset(scroll_->MostOffset());
    Rebind();
}

void SocialHubList::Rebind() {
    // An index of -1 marks a row as free, so Show must bind it again even for the same item.
    for (Row& row : rows_) row.index = -1;
    stale_ = true;
}

void SocialHubList::Jump(float offset) {
    scroll_->Stop();
    scroll_->SetOffset(offset);
    stale_ = true;
}

void SocialHubList::Tick() {
    const float height = scroll_->Rectangle().Height();
    const bool resized = std::abs(height - lastHeight_) >= Noticed;
    // Position and height from before the resize decide whether the list was at its end.
    if (StickOnResize && lastHeight_ > 0 && resized && lastY_ >= tops_.back() - lastHeight_ - NearTheEnd)
        ToBottom();
    const float y = std::max(scroll_->Offset(), 0.0f);
    if (!stale_ && !resized && std::abs(y - lastY_) < Noticed) return;
    stale_ = false;
    lastY_ = y;
    lastHeight_ = height;

    const auto begin = tops_.begin(), end = tops_.end() - 1;
    // With heights 50, 30 and 40 the tops are 0, 50, 80 and 120. An offset of 60 and a height of
    // 30 give first 1 and last 2. An empty list gives -1 for both.
    first_ = static_cast<int>(std::upper_bound(begin, end, y) - begin) - 1;
    last_ = std::max(first_, static_cast<int>(std::lower_bound(begin, end, y + height) - begin) - 1);
    for (Row& row : rows_)
        if (row.index < first_ || row.index > last_) row.index = -1;
    for (int index = std::max(first_, 0); index <= last_; ++index) Show(index);
    for (Row& row : rows_)
        if (row.index < 0) row.root->Owner().SetActive(false);
}

void SocialHubList::Show(int index) {
    auto showing = [this](int wanted) {
        return std::find_if(rows_.begin(), rows_.end(),
                            [wanted](const Row& row) { return row.index == wanted; });
    };
    if (showing(index) != rows_.end()) return;
    auto row = showing(-1);
    // The pool grows only when no row is free.
    if (row == rows_.end()) {
        UiRect& root = AddElement(*scroll_->Content(), "Row", Place::Row(0, 0));
        row = rows_.insert(row, {&root, create_(root)});
    }
    const auto top = tops_.begin() + index;
    row->index = index;
    row->root->SetPlace(Place::Row(top[0], top[1] - top[0]));
    row->root->Owner().SetActive(true);
    row->bind(index);
}

}  // namespace ZoMobile
