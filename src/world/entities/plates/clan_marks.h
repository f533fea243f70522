#pragma once

#include "base/event.h"
#include "engine/draw/renderers/sprite.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

class TarrowOnlineSession;
struct ClanLook;

/// The pictures that clans have chosen for themselves, kept once for all clients. Whoever shows one asks for
/// it, and looks again when it has come:
///
///   ZoClanMarkStore::RequestIfNeeded(session, clan, version);
///   image.SetSprite(ZoClanMarkStore::Resolve(clan, version, grade));
struct ZoClanMarkStore {
    /// Asks the server once.
    static void RequestIfNeeded(TarrowOnlineSession& session, std::uint16_t clan, std::uint16_t version);
    /// Version 0 is any. Without the mark: the flag of that grade, 1 to 5, or none.
    static Ref<Sprite> Resolve(std::uint16_t clan, std::uint16_t version, std::uint8_t grade = 0);
    static Ref<Texture> ResolveTexture(std::uint16_t clan, std::uint16_t version, std::uint8_t grade = 0);
    static Ref<Sprite> GradeFlag(std::uint8_t grade);

    /// A broken picture is logged, and the old one stays.
    static void StoreMark(std::uint16_t clan, std::uint16_t version, ByteSpan image);
    /// Forgets all marks and tells of each, so that other clients ask for theirs again.
    static void Clear();
    /// Begins empty, and follows what sessions hear from now on. A start-up hook.
    static void Boot();

    /// That clan's has come, or gone.
    static inline Event<std::uint16_t> OnMarkReady;
};

/// On nameplate and cape.
void ShowClanMark(SceneObject& actor, TarrowOnlineSession& session, const ClanLook& clan);

}  // namespace ZoMobile
