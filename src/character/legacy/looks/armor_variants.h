#pragma once

#include "character/legacy/common.h"
#include "engine/scene/templates.h"

// Ways of dressing a model of the older kind, for whoever sets a scene up. Each ends silently on missing
// input. The code in a part's name means something else to each family of models.

namespace ZoMobile {

inline namespace Engine {
class SkinnedRenderer;
}

namespace Legacy {

enum ArmorSlot : int {
    NoSlot = -1,
    HelmetSlot,
    UpperSlot,
    ShoulderSlot,
    LowerSlot,
    GlovesSlot,
    BootsSlot,
    ArmorSlots
};

/// By which bones of two models are matched: "Hips/Spine/End_Site", from the last hips on and without
/// numbers.
std::string BonePath(const SceneObject& root, const SceneObject& bone);

}  // namespace Legacy

/// Shows the bare parts of another template wherever no item is worn.
struct ZoArmorAppearance {
    static void Apply(SceneObject* actor, const ObjectTemplate* selectedPrefab,
                      const ObjectTemplate* basicPrefab, Appearance equipment);
    /// "hair", "upper", "lower", "hands" or "feet"; else empty.
    static std::string_view PartOf(const SkinnedRenderer& renderer);
};

/// Exchanges each part for that of the catalog's model of the item's family.
struct ZoExactArmorAppearance {
    static constexpr std::string_view ReplacementName = "ZoExactArmorReplacement";

    static void Apply(SceneObject* model, const Ref<ObjectTemplate>& selectedPrefab, std::uint8_t race,
                      int classGroup, Appearance equipment);
    static int SlotOf(std::string_view name);
    /// Empty for an item of none.
    static std::string_view FamilyOf(std::uint32_t itemId);
};

/// What a model was last dressed in, so that the same again costs nothing.
class ZoExactArmorState final : public Component {
public:
    bool Matches(Appearance equipment, const Ref<ObjectTemplate>& selected) const;
    void Remember(Appearance equipment, const Ref<ObjectTemplate>& selected);

    template <class Visitor>
    void Fields(Visitor& field) {
        field("itemIds", itemIds_);
        field("prefab", prefab_);
    }

private:
    std::vector<std::uint32_t> itemIds_;
    Ref<ObjectTemplate> prefab_;
};

/// Lets the parts glow whose items are reborn.
struct ZoRebirthArmorAppearance {
    static void Apply(SceneObject* actor, Appearance equipment);
    static int SlotOf(std::string_view name);
    static int SlotOfMaterial(const SkinnedRenderer& renderer);
};

}  // namespace ZoMobile
