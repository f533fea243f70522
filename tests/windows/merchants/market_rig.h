#pragma once

#include "catalogs/lazy_table.h"
#include "tests/hud/hud_rig.h"
#include "tests/session/merchants/customer.h"

namespace ZoMobile {

struct MarketTest : HudTest {
    static constexpr u32 Potion = 389010000, Sword = 121101000;

    MarketTest() {
        LazyTables::ResetAll();
        TellOwnRecord(rig);
    }
    template <class Window>
    Window& Add() {
        Window& window = *HudParts::Current<Window>();
        Frames(2);
        rig.Sent();
        return window;
    }
    /// The element of that name that is seen.
    void Press(std::string_view name) {
        const SceneObject* seen = canvas->Owner().FindBelow(name, Among::Active);
        ASSERT_TRUE(seen) << name;
        Tap(*seen);
    }
    /// The store's entries from id 1 on, all of one category and for premium cash.
    void Offer(const std::vector<u32>& prices, u8 category = 1) {
        auto list = ZoByteBuffer::Of(u8(0xA8), u32(prices.size()));
        for (u32 id = 1; u32 price : prices)
            list.Append(Packet(0, id++, Potion, price, category, u32(1), u8(0), u32(0)).payload);
        rig.Receive(Varlock, list.View());
    }
    /// What was sent under that opcode.
    std::vector<WirePacket> Sent(u8 opcode) {
        auto sent = rig.Sent();
        std::erase_if(sent, [&](const WirePacket& packet) { return packet.opcode != opcode; });
        return sent;
    }
};

}  // namespace ZoMobile
