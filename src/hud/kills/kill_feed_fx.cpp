/*
 * Chooses the animated light that goes behind a weapon's icon and makes the material that draws
 * it. TryGet asks the effect sources in a fixed order and falls back to the weapon's element; an
 * empty result means no glow.
 */
#include "hud/kills/kill_feed_fx.h"

#include "catalogs/items/item_visuals.h"
#include "effects/weapons/element_fx.h"
#include "effects/weapons/item_fx_source.h"
#include "effects/weapons/windforce_fx.h"
#include "engine/draw/material.h"

namespace ZoMobile {

// The first element in the order of the list wins, not the strongest. Fire 10 with ice 70 gives
// "ice", but on a unique weapon "fire", since there any value above 0 is enough.
static const char* ElementOf(const ZoItemVisualDatabase::Visual& weapon) {
    constexpr int Strong = 64, Unique = 4;
    if (weapon.ResourceStem() == "1_2741_00_0") return "lightning";
    for (auto [value, name] : {std::pair(weapon.Fire, "fire"),
                               {weapon.Ice, "ice"},
                               {weapon.Lightning, "lightning"},
                               {weapon.Poison, "poison"}})
        if (value >= Strong || (value > 0 && weapon.Rarity == Unique)) return name;
    return "";
}

ZoKillFeedFx::Glow ZoKillFeedFx::TryGet(std::uint32_t itemId) {
    const auto weapon = ZoItemVisualDatabase::TryGet(itemId);
    if (!weapon || !weapon->IsWeapon()) return {};
    const std::string stem = weapon->ResourceStem();
    if (ZoFarholtWindforceFx::IsWindforce(stem)) {
        const auto shell = ZoFarholtWindforceFx::UiFrames(itemId);
        return {shell.frames, shell.framesPerSecond};
    }
    // At least one frame a second, so that a rate of 0 does not freeze the picture.
    if (const auto* effect = ZoFarholtItemFxSource::TryGet(itemId))
        return {ZoFarholtItemFxSource::Frames(effect->main), std::max(effect->main.texFps, 1.0f)};
    // An item that has a row but no effect stays dark instead of taking the light of its element.
    if (ZoFarholtItemFxSource::HasRow(itemId) || stem == "1_6930_20_0") return {};
    const auto* element = ZoOfficialWeaponFx::TryGetUiFrames(stem, ElementOf(*weapon));
    return element ? Glow{element->frames, element->framesPerSecond} : Glow{};
}

Ref<Material> ZoKillFeedFx::MakeMaterial() {
    // Registered once, at the first call. The blend adds light, so black parts of a frame leave
    // the background as it is. The outer 15% on each side fades to nothing, which hides the border
    // of the picture: 0.075 from one edge the strength is half.
    static const Shader& shader = Shader::Register({.name = "ZoMobile/KillFeedGlow",
                                                    .paths = {"UI/ZO/KillFeed/KillFeedGlow"},
                                                    .properties = {{"_BaseMap", Ref<Texture>()}},
                                                    .code = R"(vec4 Surface() {
    vec2 edge = smoothstep(0.0, 0.15, min(Uv, 1.0 - Uv));
    return texture(_BaseMap, Uv) * Tint * vec4(1.0, 1.0, 1.0, edge.x * edge.y);
})",
                                                    .source = Blend::SourceAlpha,
                                                    .target = Blend::One,
                                                    .cull = Cull::None,
                                                    .writesDepth = false,
                                                    .testsDepth = false});
    return Material::Make(shader.name);
}

}  // namespace ZoMobile
