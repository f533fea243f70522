#pragma once

#include "base/event.h"
#include "engine/draw/sprite.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

class TarrowOnlineSession;
struct ClanLook;

/// The pictures that clans have chosen for themselves, for all clients. They are not decoded yet, so none is
/// asked for.
struct ZoClanMarkStore {
    static void RequestIfNeeded(TarrowOnlineSession&, std::uint16_t /*clan*/, std::uint16_t /*version*/) {}
    static Ref<Sprite> Resolve(std::uint16_t /*clan*/, std::uint16_t /*version*/) { return nullptr; }
    /// That clan's has come.
    static inline Event<std::uint16_t> OnMarkReady;
};

/// Cape and armband.
void WearClan(SceneObject& actor, const ClanLook& clan, std::uint8_t race);
/// On nameplate and cape.
void ShowClanMark(SceneObject& actor, TarrowOnlineSession& session, const ClanLook& clan);

}  // namespace ZoMobile
