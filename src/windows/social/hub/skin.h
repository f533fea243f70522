/*
 * Gives the hub's screen one palette and one set of shapes to draw from. Since the shapes are
 * white, one sprite can serve parts of many colours, each tinted where it is drawn.
 */
#pragma once

#include <string>

#include "engine/draw/renderers/sprite.h"
#include "windows/social/hub/glyph.h"

/// The hub's colours and shapes. Sprites are white, made at first use and kept.
namespace ZoMobile::SocialHubSkin {

inline constexpr Color Back{0.052f, 0.05f, 0.046f, 0.985f}, Head{0.09f, 0.082f, 0.07f, 0.98f};
// One hue at two opacities, 0.9 and 0.28, for a strong and a faint edge.
inline constexpr Color Edge{0.62f, 0.5f, 0.3f, 0.9f}, EdgeSoft{0.62f, 0.5f, 0.3f, 0.28f};
inline constexpr Color Ink = Rgb(0xF4E0B1), Body = Rgb(0xE8E2D6), Gold = Rgb(0xE3B341);
inline constexpr Color Soft{0.68f, 0.65f, 0.6f, 1}, Faint{0.47f, 0.45f, 0.42f, 1};
inline constexpr Color Good = Rgb(0x6EE678), Wait = Rgb(0xF5CD5A), Bad = Rgb(0xEB5041);
inline constexpr Color Dorvak = Rgb(0xFF6E64), Aurenth = Rgb(0x76B4FF);
// Row is white at 3.5 % opacity, so it lightens what lies under it instead of covering it.
inline constexpr Color Field{0.11f, 0.105f, 0.098f, 1}, Row{1, 1, 1, 0.035f};
inline constexpr Color Mine{0.34f, 0.26f, 0.1f, 0.96f}, Theirs{0.135f, 0.13f, 0.122f, 0.98f};
inline constexpr Color Action{0.19f, 0.4f, 0.21f, 1}, ActionOff{0.2f, 0.19f, 0.18f, 1};
inline constexpr Color Danger{0.42f, 0.15f, 0.12f, 1}, Scrim{0, 0, 0, 0.62f};

// 1 and 2 have their own colours; 0 and the rest fall back to Body.
inline Color Nation(std::uint8_t nation) { return nation == 1 ? Dorvak : nation == 2 ? Aurenth : Body; }
/// "RRGGBB", for tags.
std::string Hex(const Color& color);
std::string Zone(std::uint8_t zone);

Ref<Sprite> Round(int radius);
Ref<Sprite> Frame(int radius);
Ref<Sprite> Tab(bool frame);
Ref<Sprite> Disc();
Ref<Sprite> Glow();
Ref<Sprite> Glyph(SocialGlyph icon);

}  // namespace ZoMobile::SocialHubSkin
