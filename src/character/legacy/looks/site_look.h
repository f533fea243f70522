#pragma once

#include <optional>

#include "character/legacy/common.h"

namespace ZoMobile {

/// Dresses an actor as a stored snapshot of a character says.
struct ZoSiteCharacterLook {
    static constexpr std::string_view DefaultLookResource = "ZoSiteCharacters/default_look";

    struct Snapshot {
        std::string character;
        int nation = 0, race = 0, classId = 0;
        std::string attachmentMode, avatarPose;
        std::int64_t wing = 0;
        std::vector<std::int64_t> inventoryEquipment;  ///< by the inventory's slots
        std::string panelModel, idleModel;

        template <class Visitor>
        void Fields(Visitor& field) {
            field("character", character);
            field("nation", nation);
            field("race", race);
            field("classId", classId);
            field("attachmentMode", attachmentMode);
            field("avatarPose", avatarPose);
            field("wing", wing);
            field("inventoryEquipment", inventoryEquipment);
            field("panelModel", panelModel);
            field("idleModel", idleModel);
        }
    };
    /// Nothing unless it has all fourteen slots.
    static std::optional<Snapshot> TryLoad(std::string_view resourcePath);
    static std::array<std::uint32_t, 8> ToAppearanceEquipment(std::span<const std::int64_t> inventory14);

    /// The own character becomes that one for its client; any other actor gets a figure of today's kind.
    static bool Apply(SceneObject* actor, std::string_view resourcePath);
    static bool ApplyDefaultLook(SceneObject* actor) { return Apply(actor, DefaultLookResource); }
    /// A new actor, or null.
    static SceneObject* SpawnPanelPreview(std::string_view resourcePath, Vec3 worldPos);
};

/// The build of the older models. Each call scales again.
struct ZoCharacterProportions {
    static constexpr Vec3 BodyScale{0.98f, 0.94f, 0.98f};

    static void ApplyToModel(SceneObject* model);
    /// Its capsule keeps its size in the world.
    static void ApplyToLocalPlayer(SceneObject* player);
};

}  // namespace ZoMobile
