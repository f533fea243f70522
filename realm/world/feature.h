#pragma once

#include <functional>
#include <map>
#include <memory>

#include "net/opcodes.h"
#include "realm/world/game_world.h"

namespace ZoMobile::Realm {

// Short names for the fields of packets: hero.Say(WizAttack, u8(1), u16(7)).
using u8 = std::uint8_t;
using u16 = std::uint16_t;
using u32 = std::uint32_t;
using u64 = std::uint64_t;
using i8 = std::int8_t;
using i16 = std::int16_t;
using i32 = std::int32_t;
using i64 = std::int64_t;

/// One subject of the practice realm: just enough rules for a believable round trip and for a refusal. It is
/// one file, and one row in realm/features.cpp. Its constructor says which packets it answers, and brings its
/// NPCs:
///
///   explicit Post(GameWorld& world) : Feature(world) {
///       On(WizShoppingMall, &Post::Letter);
///       world.Get<NpcMenus>().Add(MakeTownsman("Postacı", 1201, TownSquare + Vec3(4, 0, 9)),
///                                 [](Hero& hero, Creature&) { hero.Say(WizShoppingMall, u8(6), u8(1)); });
///   }
///   bool Letter(Hero& hero, ZoByteBuffer& in);
class Feature {
public:
    virtual ~Feature() = default;

    /// Once for each character that the practice accounts begin with: what it needs to try this feature.
    virtual void Furnish(Hero&) {}
    /// A client's hero has been shown its zone: after the login, a zone change or a reconnect.
    virtual void OnEntered(Hero&) {}
    virtual void OnLeft(Hero&) {}
    virtual void OnKilled(Being& /*killer*/, Being& /*victim*/) {}
    virtual void Step(double /*now*/) {}

protected:
    explicit Feature(GameWorld& world) : world_(world) {}

    /// Features are offered a packet in the order of their rows, until one takes it. A method that returns
    /// nothing always does.
    template <class Self, class Result>
    void On(u8 opcode, Result (Self::*method)(Hero&, ZoByteBuffer&)) {
        world_.Answer(opcode,
                      [this, method](Hero& hero, ZoByteBuffer& in) { return Call(method, hero, in); });
    }
    /// The same for one first byte of the payload, which the method finds read: On(Varlock, 0xE3,
    /// &Perks::Raise).
    template <class Self, class Result>
    void On(u8 opcode, u8 first, Result (Self::*method)(Hero&, ZoByteBuffer&)) {
        world_.Answer(opcode, [this, first, method](Hero& hero, ZoByteBuffer& in) {
            return in.Size() > 0 && in.ReadUInt8() == first && Call(method, hero, in);
        });
    }

    GameWorld& world_;

private:
    template <class Self, class Result>
    bool Call(Result (Self::*method)(Hero&, ZoByteBuffer&), Hero& hero, ZoByteBuffer& in) {
        if constexpr (std::is_void_v<Result>)
            return (static_cast<Self*>(this)->*method)(hero, in), true;
        else
            return (static_cast<Self*>(this)->*method)(hero, in);
    }
};

/// Gives the world all its features.
void AddFeatures(GameWorld& world);

}  // namespace ZoMobile::Realm
