#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/object.h"
#include "session/items/item_slot.h"

namespace ZoMobile {

inline namespace Engine {
class UiRect;
}
class TarrowOnlineSession;

/// Explains an item beside its slot. Each window that shows items has one as a member; it is made on the
/// current client's canvas when it is first shown, and goes with its owner.
///
///   slot.Tap = [this, &slot] { tooltip_.Show({.Id = slot.ItemId}, {.session = Session(), .slot =
///   &slot.Area()}); };
class ZoItemTooltipWindow {
public:
    /// A button of the footer; it needs both. It runs once the tooltip is hidden.
    struct Action {
        std::string label{};
        std::function<void()> run{};
    };
    struct Options {
        /// Whose character and equipment the item is held against.
        Ref<TarrowOnlineSession> session{};
        UiRect* slot = nullptr;
        /// It stays until it is closed, and has a footer; else it is a preview.
        bool pin = true;
        bool equipped = false;
        /// Pieces of its set that the character wears count.
        bool withInventory = true;
        std::string priceLine{};
        Action action{}, action2{};
    };

    ZoItemTooltipWindow();
    ~ZoItemTooltipWindow();

    /// An empty slot closes it.
    void Show(const ZoItemSlot& item, Options options);
    /// Without force a pinned one stays.
    void Hide(bool force = true);
    void BringToFront();
    bool Visible() const;
    bool Pinned() const { return pinned_; }

private:
    struct Panel;
    void Run(const Action& action);

    std::unique_ptr<Panel> panel_;
    Action action_, action2_;
    Ref<UiRect> activeSlot_;
    Ref<UiRect> dismissedSlot_;  ///< closed by the player: no preview until another one was shown
    bool pinned_ = false;
};

}  // namespace ZoMobile
