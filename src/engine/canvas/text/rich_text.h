#pragma once

#include <string_view>
#include <vector>

#include "engine/canvas/text/text_layout.h"

namespace ZoMobile {
inline namespace Engine {

/// A character of a text with the look that its tags give it.
struct RichSign {
    char32_t code = 0;
    std::size_t source = 0, next = 0;  ///< where it begins and ends in the source text
    Font::Glyph shape;
    float size = 0;
    Color color{1};
    bool colored = false;
};

/// Anything that is no known tag stays text.
std::vector<RichSign> ReadRichText(std::string_view text, const TextStyle& style);

}  // namespace Engine
}  // namespace ZoMobile
