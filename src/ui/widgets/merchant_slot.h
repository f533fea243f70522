#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"
#include "session/items/item_slot.h"

namespace ZoMobile {

inline namespace Engine {
class Canvas;
}

/// Makes an area of a layout show an item, to be tapped, held, or dragged elsewhere. Drags that it has no use
/// for reach the list or window behind it.
class MerchantSlot final : public Component,
                           public PointerDownHandler,
                           public PointerUpHandler,
                           public PointerClickHandler,
                           public PointerHoverHandler,
                           public DragHandler {
public:
    /// That of the area, made if there is none yet.
    static MerchantSlot& Attach(SceneObject& area);

    /// Its picture and upgrade level, and the count if that is above 1.
    void Set(std::uint32_t itemId, int shownCount);
    /// As the bag shows it: with the tint of a lock, and by name where it has no picture.
    /// Costs nothing when that is shown already.
    void Show(const ZoItemSlot& item);
    /// A ring of that tint turns around the item; none takes it away.
    void SetRing(std::optional<Color> tint, float startDegrees = 0);
    Ref<Sprite> Icon() const { return icon_->GetSprite(); }
    UiRect& Area() const;

    std::uint32_t ItemId = 0;  ///< 0 for none; setting it changes nothing that is seen
    /// It is a place of the own bag, from which the hotbar takes items.
    bool InBag = false;
    /// Whether Show has a number for a stack of one, as the bag does.
    bool CountsOne = true;

    std::function<void()> Tap;
    /// Held for half a second, or clicked with the right button.
    std::function<void()> LongPress;
    float HoldSeconds = 0.5f;
    /// For a LongPress that found nothing to do: the press still ends as a tap.
    void LetTapFollow() { held_ = false; }
    /// In place of LongPress for the right button.
    std::function<void()> RightClick;
    /// A pointer came over it (true) or left.
    std::function<void(bool)> Hover;
    /// Asked when a drag begins; false refuses it.
    std::function<bool()> MayDrag;
    /// The item was dragged away, onto that object or onto none. Without it the slot cannot be dragged.
    std::function<void(SceneObject*)> DropOn;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnDragBegin(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnDragEnd(PointerEvent& event) override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void ShowGhost(const Canvas& root, const PointerEvent& event);
    void PassOn(PointerEvent& event);
    void TapUnlessHeld();

    Ref<Image> icon_, ring_;
    Ref<Label> count_, name_;
    std::optional<ZoItemSlot> shown_;
    Color ringTint_{1};
    float ringStart_ = 0;
    float scale_ = 1;          ///< of its texts
    Ref<DragHandler> behind_;  ///< gets a drag that is not the slot's own
    float downAt_ = -1;
    bool held_ = false;
    std::uint32_t dragged_ = 0;  ///< the item that a finger drags out of it
};

}  // namespace ZoMobile
