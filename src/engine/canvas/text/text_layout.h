#pragma once

#include <string_view>
#include <vector>

#include "engine/canvas/place.h"
#include "engine/canvas/text/font.h"

namespace ZoMobile {
inline namespace Engine {

struct TextStyle {
    float size = 14;
    Color color{1};
    Vec2 align = Corner::Center;
    bool bold = false, italic = false;
    bool wrap = true;   ///< else a long line runs beyond the rectangle
    bool cut = false;   ///< leaves out lines that do not fit below, else they run out of the rectangle
    bool tags = false;  ///< reads <color=#RRGGBB>, <b>, <i> and <size=n>; never on for names from outside
    /// Gets as small as 60 % where it does not fit, and then ends with "…". Numbers are never cut; they get
    /// as small as they must. One line may be higher than its place, and a text with line feeds stays as it
    /// is.
    bool fits = false;
    int smallestSize = 0;  ///< when set, the largest whole size up to `size` that fits is used
    float lineSpacing = 1;
    Ref<Font> font{};  ///< none for the built-in one
};

/// A text set in lines, in canvas units from the upper left corner of its rectangle, y downwards.
struct TextLayout {
    struct Glyph {
        Font::Glyph shape;
        Vec2 pen{0};  ///< on the base line
        float size = 0;
        Color color{1};
        bool colored = false;    ///< by a tag
        std::size_t source = 0;  ///< where its character begins in the source text, in bytes
    };
    struct Line {
        float top = 0, height = 0, left = 0, width = 0;
        std::size_t first = 0;  ///< where it begins in the source text, tags included, in bytes
        std::size_t end = 0;    ///< of its characters
        std::size_t firstGlyph = 0, glyphCount = 0;
    };
    std::vector<Glyph> glyphs;
    std::vector<Line> lines;
    Vec2 size{0};        ///< what the text takes
    float fontSize = 0;  ///< that was chosen

    /// Where a caret stands before that character: its x, and the line.
    struct Caret {
        float x = 0;
        std::size_t line = 0;
    };
    Caret CaretAt(std::size_t source) const;
    /// The character boundary nearest to a point.
    std::size_t SourceAt(Vec2 point) const;
};

/// Sets a text into an area; without wrapping, cutting and fitting the area only matters for alignment.
TextLayout LayOutText(std::string_view text, const TextStyle& style, Vec2 area);
/// The width of its longest line when nothing wraps.
float TextWidth(std::string_view text, const TextStyle& style);
float TextHeight(std::string_view text, const TextStyle& style, float width);

}  // namespace Engine
}  // namespace ZoMobile
