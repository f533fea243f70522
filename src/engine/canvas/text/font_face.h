#pragma once

#include <filesystem>
#include <memory>

#include "base/bytes.h"
#include "engine/canvas/text/font.h"

struct FT_FaceRec_;

namespace ZoMobile {
inline namespace Engine {

/// An opened font file.
class FontFile {
public:
    explicit FontFile(Bytes content);
    ~FontFile();
    FontFile(const FontFile&) = delete;

    FT_FaceRec_* face = nullptr;

private:
    Bytes content_;
};

/// One style of a typeface. Where the family has no file for it, the plain one is thickened or slanted.
class FontFace {
public:
    FontFace(std::shared_ptr<FontFile> file, bool thicken, bool slant);

    std::uint32_t IndexOf(char32_t sign) const;
    /// At size 1.
    float Advance(std::uint32_t index) const;
    float Ascent() const;
    float Descent() const;

    /// A glyph's opacity, one byte a pixel, rows from the bottom up, with an empty edge of one pixel.
    /// `pixels` is the size; `shift` moves it right by a part of a pixel.
    struct Picture {
        int width = 0, height = 0;
        Vec2 corner{0};  ///< of the lower left pixel, from the pen
        Bytes opacity;
    };
    Picture Draw(std::uint32_t index, float pixels, float shift) const;

    const std::uint32_t id;

private:
    std::shared_ptr<FontFile> file_;
    bool thicken_, slant_;
};

}  // namespace Engine
}  // namespace ZoMobile
