/*
 * Sets one line of text in the middle of a given width and answers, pixel by pixel, how strongly
 * the text covers it. The constructor draws the glyphs once and keeps them with their places; At
 * then only looks them up.
 */
#pragma once

#include <cmath>
#include <glm/common.hpp>

#include "base/text.h"
#include "engine/canvas/text/font_face.h"

namespace ZoMobile::Tools {

// For workshops that are built with engine/canvas/text/font_face.cpp.

/// How much of each pixel a text covers, set in the middle of a picture.
class Lettering {
public:
    Lettering(Bytes font, std::string_view text, float size, float spacing, int width, float baseLine) {
        FontFace face(std::make_shared<FontFile>(std::move(font)), false, false);
        // Starting at -spacing leaves n signs with n - 1 gaps: three advances of 10 with a spacing
        // of 2 make 34, so in a width of 100 the pen starts at 33.
        float length = -spacing;
        for (char32_t sign : ToCodePoints(text)) length += face.Advance(face.IndexOf(sign)) * size + spacing;
        Vec2 pen{(static_cast<float>(width) - length) / 2, baseLine};
        for (char32_t sign : ToCodePoints(text)) {
            std::uint32_t index = face.IndexOf(sign);
            // The place is kept in whole pixels, and the fraction of the pen goes into the drawing
            // itself, so uneven advances are not rounded away.
            glyphs_.push_back({glm::floor(pen), face.Draw(index, size, pen.x - std::floor(pen.x))});
            pen.x += face.Advance(index) * size + spacing;
        }
    }
    float At(Vec2 pixel) const {
        float covered = 0;
        for (const auto& [pen, picture] : glyphs_) {
            Vec2 in = glm::floor(pixel - pen - picture.corner);
            if (in.x < 0 || in.y < 0 || in.x >= static_cast<float>(picture.width) ||
                in.y >= static_cast<float>(picture.height))
                continue;
            auto at = static_cast<std::size_t>(in.y) * static_cast<std::size_t>(picture.width) +
                      static_cast<std::size_t>(in.x);
            // The strongest glyph counts instead of the sum, so overlapping neighbours never cover
            // more than 1.
            covered = std::max(covered, static_cast<float>(picture.opacity[at]) / 255);
        }
        return covered;
    }

private:
    std::vector<std::pair<Vec2, FontFace::Picture>> glyphs_;
};

}  // namespace ZoMobile::Tools
