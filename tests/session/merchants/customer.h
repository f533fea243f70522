#pragma once

#include "realm/world/wire_records.h"
#include "session/items/items.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

/// Selvora has the id 3 and 10,000 coins.
inline void TellOwnRecord(SessionRig& rig) {
    SelfPlayerInfo self;
    self.UserId = 3;
    self.Name = "Selvora";
    self.Nation = self.Race = self.Level = 1;
    self.ClassId = 101;
    self.MaxHP = self.HP = self.MaxMP = self.MP = 500;
    self.Gold = 10'000;
    rig.Receive(WizMyinfo, Realm::MyInfo(self).View());
    rig->Items().Inventory().Load(ZoInventory::SlotList{}, self.Gold, 0, 1000);
    rig.Sent();
}

/// A stall comes into view: state 0 sells, 1 buys.
inline WirePacket StallAppears(u16 sid, i8 state = 0) {
    return Packet(WizMerchantInout, u8(1), u16(1), sid, state, u8(0));
}

/// What a selling stall with one offer shows to a visitor.
inline WirePacket SellerList(u16 sid, u32 item, u16 count, u32 price) {
    return Packet(WizMerchant, u8(5), i16(1), sid, item, count, i16(1), price, u32(0),
                  ByteSpan(Bytes(11 * 16)));
}

}  // namespace ZoMobile
