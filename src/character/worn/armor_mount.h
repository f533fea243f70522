#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/scene/templates.h"

namespace ZoMobile {

class ZoCleanCharacterRig;

/// What a character shows, by place: helmet, upper armour, shoulder, lower armour, gloves, boots, right hand,
/// left hand. What is missing counts as nothing worn.
using Appearance = std::span<const std::uint32_t>;

/// Puts armour on a character's rig, a skinned piece for each slot, and hides the bare body below it.
class ZoCleanArmorMount final : public Component {
public:
    /// False with what could not be shown; everything else is. The same items again cost nothing.
    static bool TryApply(SceneObject* actor, Appearance equipment, std::string& error);
    /// True when all models that the equipment needs are loaded; ask once a frame.
    static bool TryPrepare(std::uint8_t race, std::uint16_t classId, Appearance equipment);

    /// The equipment with a costume over it: a costume top may bring lower armour, gloves and boots.
    static std::vector<std::uint32_t> WithTavisk(Appearance equipment, std::uint32_t costumeHelmet,
                                                 std::uint32_t costumeTop, std::uint8_t race,
                                                 std::uint16_t classId);
    struct Costume {
        std::uint32_t helmet = 0, top = 0;
        bool hideHelmet = false, hideCostume = false;
    };
    /// The same, but for what its wearer does not want to be seen in.
    static std::vector<std::uint32_t> AsShown(Appearance equipment, const Costume& costume, std::uint8_t race,
                                              std::uint16_t classId);
    static bool TryPrepareTavisk(Appearance equipment, std::uint32_t costumeHelmet, std::uint32_t costumeTop,
                                 std::uint8_t race, std::uint16_t classId);
    /// A top whose lower armour, gloves and boots have the ids that follow its own.
    static bool IsValkyrieTop(std::uint32_t itemId);

    /// Hides the bare body at that place of the appearance.
    void HideNativeDefault(int slot);

    void OnDestroyed() override;

private:
    static constexpr int PieceCount = 5;
    struct Piece {
        std::uint32_t itemId = 0;
        std::string stem;
        Ref<ObjectTemplate> prefab;
        Ref<SceneObject> instance;
    };

    bool Apply(Appearance equipment, std::string& error);
    std::array<Piece, PieceCount> Plan(Appearance equipment, std::vector<std::string>& errors) const;
    void Mount(int piece, Piece planned, std::vector<std::string>& errors);
    void Clear(int piece);
    void SetVisualMode(bool wearing);
    void ShowBare(int piece, bool visible);

    std::array<Piece, PieceCount> mounted_;
    Ref<ZoCleanCharacterRig> rig_;
    Ref<SceneObject> modelRoot_;
    std::array<std::uint32_t, PieceCount> worn_{};
    std::string lastError_;
};

}  // namespace ZoMobile
