#pragma once

#include <array>
#include <initializer_list>
#include <string_view>

#include "base/event.h"
#include "session/items/item_slot.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

/// The premium storage. It takes items while a key is active, and may have a password of four digits.
class VipStorageFamily {
public:
    explicit VipStorageFamily(SessionLink& link) : link_(link) {}

    static constexpr int VipSlotCount = 48, PasswordLength = 4;
    static constexpr std::array<std::uint32_t, 4> VipKeyItems = {800442000, 810442000, 998019000, 931695000};
    enum Operation : std::uint8_t {
        None = 0,
        VipOpen = 1,
        VipDeposit = 2,
        VipWithdraw = 3,
        VipMove = 4,
        VipUseKey = 6,
        VipSetPassword = 8,
        VipEnterPassword = 11
    };
    static bool IsVipKey(std::uint32_t itemId);

    const std::array<ZoItemSlot, VipSlotCount>& VipItems() const { return items_; }
    bool VipIsOpen() const { return open_; }
    bool VipKeyActive() const { return keyActive_; }
    /// Seconds since 1970; 0 when it is not known.
    std::uint32_t VipExpiresAt() const { return expiresAt_; }
    bool VipPasswordSet() const { return passwordSet_; }
    /// 0 when it was asked for from afar.
    std::uint16_t VipNpcId() const { return npcId_; }
    /// The first bag position with a key, or -1.
    int VipKeyBagSlot() const;

    bool RequestVipOpen(std::uint16_t npcId);
    bool RequestVipEnterPassword(std::string_view password);
    bool RequestVipSetPassword(std::string_view password);
    bool RequestVipUseKey(int bagPosition);
    bool RequestVipTransfer(bool deposit, std::uint8_t slot, std::uint8_t bagPosition, std::uint16_t count);
    bool RequestVipSlotMove(std::uint8_t source, std::uint8_t destination);
    /// An item was asked for that goes to that position of the bag.
    bool Brings(int bagPosition) const;
    /// The server hears nothing of it. An item that is on its way still arrives.
    void CloseVipWarehouse();
    void Reset();

    void HandleVipWarehousePacket(ByteSpan payload);

    Event<> OnVipOpened, OnVipClosed, OnVipChanged, OnVipPasswordRequired;
    /// The operation and its result; 1 is success.
    Event<std::uint8_t, std::uint8_t> OnVipActionResult;

private:
    struct Pending {
        Operation operation = None;
        std::uint8_t source = 0, destination = 0;
        std::uint32_t itemId = 0;
        std::uint16_t count = 0;
    };

    bool Busy() const;
    std::optional<Pending> TakePending(std::initializer_list<Operation> operations);
    bool MayUse() const { return open_ && link_.MayPlay(Allow::AnyStage) && !Busy(); }
    bool SendPassword(Operation operation, std::string_view password);
    bool SendMove(Pending move);
    void HandleOpened(ByteSpan payload);
    void HandleKey(ByteSpan payload);
    void ApplyVipMove(const Pending& move);

    SessionLink& link_;
    std::array<ZoItemSlot, VipSlotCount> items_{};
    bool open_ = false, keyActive_ = false, passwordSet_ = false;
    std::uint32_t expiresAt_ = 0;
    std::uint16_t npcId_ = 0;
    OwedAnswers<Pending> pending_;
};

}  // namespace ZoMobile
