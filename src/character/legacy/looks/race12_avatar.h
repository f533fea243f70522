#pragma once

#include "character/legacy/common.h"
#include "engine/scene/templates.h"

namespace ZoMobile {

/// A model of its own for the warriors of race 12: it has a bare and an armoured piece for each part.
struct ZoRace12AvatarAppearance {
    static constexpr std::string_view ResourcePath = "ZoAvatars/Race12Male",
                                      TextureRoot = "ZoAvatars/Race12Textures/";

    /// None unless it can show all of that armour.
    static Ref<ObjectTemplate> MatchingPrefab(std::uint8_t race, int classGroup, Appearance equipment);
    /// No item matches too.
    static bool Matches(std::uint32_t itemId, std::uint32_t baseId) {
        return !itemId || itemId / 1000 * 1000 == baseId;
    }
    static void Apply(SceneObject* actor, Appearance equipment);
    static void ApplyNativeTextures(SceneObject& actor);
    static void SetPair(SceneObject& root, std::string_view defaultName, std::string_view itemName,
                        bool equipped);
};

}  // namespace ZoMobile
