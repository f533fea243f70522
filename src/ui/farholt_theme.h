#pragma once

#include <cstdint>

#include "base/object.h"
#include "base/vectors.h"

namespace ZoMobile {

inline namespace Engine {
class Font;
}

/// The colours and letters of the game's own screens: warm gold on deep slate. What generates pictures for
/// them paints with the same colours (docs/art.md).
struct FarholtTheme {
    static constexpr Color Bg = Rgb(0x0B0D12);
    static constexpr Color Panel = Rgb(0x0E1016, 0.82f);
    static constexpr Color Border = Rgb(0xC9A227, 0.45f);
    static constexpr Color Gold = Rgb(0xE3B341);
    static constexpr Color Text = Rgb(0xE8E6E1);
    static constexpr Color Muted = Rgb(0x9A968C);
    static constexpr Color Human = Rgb(0x3B82F6);
    static constexpr Color Orc = Rgb(0xDC2626);
    static constexpr Color Error = Rgb(0xF87171);
    static constexpr Color PrimaryTop = Rgb(0xC9A227);
    static constexpr Color PrimaryBot = Rgb(0x8A6A12);
    static constexpr Color PrimaryText = Rgb(0x1A1404);
    static constexpr Color SlotFill = Rgb(0x000000, 0.25f);
    static constexpr Color SlotGlow = Rgb(0xE3B341, 0.12f);
    static constexpr Color SelectedBg = Rgb(0xE3B341, 0.12f);
    static constexpr Color GhostBg = Rgb(0xFFFFFF, 0.05f);
    static constexpr Color InputBg = Rgb(0x000000, 0.45f);

    /// For titles. Either is the built-in one where the content has none.
    static Ref<Font> Cinzel();
    /// For everything else.
    static Ref<Font> Inter();
};

}  // namespace ZoMobile
