#pragma once

#include <memory>
#include <vector>

#include "ui/items/item_tooltip.h"
#include "ui/window.h"

namespace ZoMobile {

class ZoClientCountPrompt;
class ZoInventory;

/// What the character wears and carries. It changes nothing itself: it asks the session, and shows what the
/// server has confirmed.
class ZoInventoryWindow final : public ZoWindow {
public:
    enum class Section { Equip, Bag, Cos, Mbag };

    /// Stands on each of its slots, so that whoever drops something there knows which place that is.
    struct SlotView final : Component, DragHandler {
        Section section = Section::Bag;
        int pos = 0;
        Ref<MerchantSlot> view;
        Vec2 draggedTo{0};

        /// Among all slots of the inventory.
        int AbsoluteIndex(int mbagPage) const;
        std::uint8_t ServerPos(int mbagPage) const;
        void OnDrag(PointerEvent& event) override { draggedTo = event.position; }
        void OnDragEnd(PointerEvent& event) override { draggedTo = event.position; }
    };

    // Of the current client's window.
    static bool IsOpen() { return OpenPanel() != nullptr; }
    static UiRect* OpenPanel();
    static void EnsureOpen();
    static void RefreshSlots();
    /// What of it is seen now, the main panel first.
    static std::vector<UiRect*> CollectVisibleRects();
    /// That of the button which opens the costume panel.
    static Ref<Sprite> SideButtonSprite();

    ZoInventoryWindow();
    ~ZoInventoryWindow() override;
    void OnFrame() override;

private:
    struct TwoStates {
        std::string id;
        std::function<bool()> on;
    };
    struct Removal {
        int index = -1;
        std::uint8_t type = 0, position = 0;
        std::uint32_t itemId = 0;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void OnOpened() override;
    void OnClosed() override;
    void HandleInventoryChanged();
    void Refresh();
    void UpdateToggles();
    void SetCosOpen(bool open);
    /// Stays until the next message.
    void ShowInfo(const std::string& message);
    ZoInventory* Inventory() const;
    ZoItemSlot ItemOf(const SlotView& slot) const;
    /// It is a place of a magic bag that is not worn.
    bool Lacks(const SlotView& slot) const {
        return slot.section == Section::Mbag && !MagicBagPageEquipped();
    }
    bool MagicBagPageEquipped() const;

    // From the layout; inventory_build.cpp.
    void Build(LayoutView& frame) override;
    void Finish(const ZoUif::Node& node, SceneObject& object);
    void BuildSlot(const ZoUif::Node& node, SceneObject& object);
    std::function<void()> ActionOf(const std::string& id);
    std::function<void()> AddToggle(const std::string& id, std::function<bool()> on,
                                    std::function<void()> flip);

    // What the player does; inventory_actions.cpp.
    void Tap(SlotView& slot);
    bool Hold(SlotView& slot);
    void RightClick(SlotView& slot);
    std::optional<Color> RingOf(const SlotView& slot) const;
    void ShowItemInfo(SlotView& slot, bool pin);
    ZoItemTooltipWindow::Action FirstAction(SlotView& slot, const ZoItemSlot& item);
    ZoItemTooltipWindow::Action SecondAction(SlotView& slot, const ZoItemSlot& item);
    void AutoEquip(const SlotView& slot);
    void Unequip(const SlotView& slot);
    bool BeginDrag(const SlotView& slot);
    void EndDrag(SlotView& slot, SceneObject* target);
    void OpenTrashConfirm(const SlotView* slot);
    void ConfirmTrash();
    void CancelTrash();
    void AskSeal(int bagPosition, bool lock);
    void ConfirmSeal();
    void HandleSealResult(std::uint8_t operation, std::uint8_t result);
    void ToggleHelmet(bool costume);
    void ArrangeInventory();
    void HandleMaintenancePrompt(std::uint8_t stage);

    std::unique_ptr<LayoutView> view_;
    std::vector<Ref<SlotView>> slots_;
    std::vector<TwoStates> toggles_;
    Ref<UiRect> mainBlocker_, cosBlocker_, trashImage_, trashButton_;
    Ref<Label> info_;
    ZoItemTooltipWindow tooltip_;
    bool lacksLayout_ = false;  ///< so that those who ask for its art in every frame cause one attempt
    int mbagPage_ = 0;

    Ref<SlotView> selected_;
    Removal removal_;  ///< that waits for the player's word
    float nextArrangeAt_ = 0;
    std::unique_ptr<ZoClientCountPrompt> sealPrompt_;
    int sealBag_ = 0;
    std::uint32_t sealItem_ = 0;
    bool sealLock_ = false;
};

}  // namespace ZoMobile
