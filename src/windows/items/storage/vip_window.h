#pragma once

#include <memory>
#include <vector>

#include "session/items/item_slot.h"
#include "ui/window.h"

namespace ZoMobile {

class VipStorageFamily;
class ZoClientCountPrompt;

/// The premium warehouse. It stands beside the inventory, and closes with it.
class ZoVipWarehouseWindow final : public ZoWindow {
public:
    // Of the current client's window.
    static void OpenFromNpc(std::uint16_t npcId);
    /// Without an NPC, which takes an active key.
    static void ToggleFromAfar();
    /// An item of the bag was dropped on that object; false when that is no part of this window.
    static bool TryDepositFromInventory(std::uint8_t bagPosition, SceneObject* target);

    ZoVipWarehouseWindow();
    ~ZoVipWarehouseWindow() override;
    void OnFrame() override;

private:
    struct Slot {
        std::uint8_t position;
        Ref<MerchantSlot> view;
    };
    struct Transfer {
        bool deposit = false;
        std::uint8_t slot = 0, bagPosition = 0;
        std::uint32_t itemId = 0;
        std::uint16_t available = 0;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Close(); }
    void Build(LayoutView& frame) override;
    void AddSlot(std::uint8_t position, SceneObject& area);
    void OnClosed() override;
    VipStorageFamily& Storage() const { return Session()->VipStorage(); }
    void CloseStorage();
    bool ShowBesideInventory();
    void Dock();
    void Refresh();
    void Status(const std::string& text);
    void OnResult(std::uint8_t operation, std::uint8_t result);

    // Key and password.
    /// -1 for the first key in the bag.
    void UseKey(int bagPosition);
    void AskPassword(bool newOne);
    void ConfirmPassword();

    // Items; vip_moves.cpp.
    /// None while the storage is closed, as behind the question for its password.
    ZoItemSlot ItemOf(const Slot& slot) const;
    const Slot* SlotUnder(const SceneObject& target) const;
    void Choose(const Slot* slot);
    void Select(const Slot& slot);
    void Withdraw(const Slot& slot);
    void Drop(const Slot& slot, SceneObject* target);
    void Move(const Slot& from, const Slot& to);
    void Deposit(std::uint8_t bagPosition, SceneObject& target);
    void QueueTransfer(bool deposit, std::uint8_t slot, int bagPosition);
    void ConfirmQuantity();
    void SendTransfer(std::uint16_t count);

    std::vector<Slot> slots_;  ///< in the order of the layout
    std::vector<Ref<SceneObject>> locks_;
    Ref<Image> keyIcon_;
    Ref<Label> status_, expiration_;
    std::unique_ptr<ZoClientCountPrompt> quantityPrompt_, passwordPrompt_;
    float scale_ = 1;  ///< where there is room
    const Slot* selected_ = nullptr;
    Transfer transfer_;
    bool settingPassword_ = false;
    int keyBagPending_ = -1;  ///< to be used once the password is set
};

}  // namespace ZoMobile
