#pragma once

#include <functional>
#include <vector>

#include "engine/canvas/elements.h"

namespace ZoMobile {

/// A list of any length that has only as many rows as are seen at once.
class SocialHubList {
public:
    /// Shows that item in a row.
    using Binder = std::function<void(int index)>;
    /// `create` builds the parts of a new row, and answers how they are filled.
    SocialHubList(Parent parent, std::string name, const Place& place,
                  std::function<Binder(UiRect& row)> create, std::function<float(int index)> measure);

    /// When it is at its end, it stays there while its height changes.
    bool StickOnResize = false;

    SceneObject& Host() const { return scroll_->Owner(); }
    int Count() const { return static_cast<int>(tops_.size()) - 1; }
    /// Of those that are seen; -1 for none.
    int First() const { return first_; }
    int Last() const { return last_; }
    float Width() const { return scroll_->Rectangle().Width(); }
    bool AtBottom() const;

    /// Measures every item once.
    void Reload(int count, bool stick);
    void Rebind();
    void ToBottom() { Jump(scroll_->MostOffset()); }
    void ToTop() { Jump(0); }
    /// Once a frame while it is shown.
    void Tick();

private:
    struct Row {
        Ref<UiRect> root;
        Binder bind;
        int index = -1;
    };
    void Jump(float offset);
    void Show(int index);

    Ref<ScrollView> scroll_;
    std::function<Binder(UiRect&)> create_;
    std::function<float(int)> measure_;
    std::vector<Row> rows_;
    std::vector<float> tops_{0};  ///< of each item, and at last the end of all
    float lastY_ = -1, lastHeight_ = -1;
    int first_ = -1, last_ = -1;
    bool stale_ = false;
};

}  // namespace ZoMobile
