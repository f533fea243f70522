/*
 * Opens font files with FreeType, measures glyphs relative to the font size and renders them to
 * opacity bytes. Several FontFace objects can share one FontFile, and with it one FreeType face
 * whose size and glyph slot the next call overwrites. Draw therefore sets the size and loads the
 * glyph anew each time, and copies the bitmap out before it returns.
 */
#include "engine/canvas/text/font_face.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <cmath>

#include "base/errors.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

FT_Library Library() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made)) throw std::runtime_error("the font library does not start");
        return made;
    }();
    return library;
}

// Ids are not given out again when a face goes, so the glyph atlas, which puts them in its keys,
// cannot take an old face's picture for a new one's.
std::uint32_t NextId() {
    static std::uint32_t last = 0;
    return ++last;
}

}  // namespace

// FreeType reads these bytes in place, so content_ must live as long as the face.
FontFile::FontFile(Bytes content) : content_(std::move(content)) {
    if (FT_New_Memory_Face(Library(), content_.data(), static_cast<FT_Long>(content_.size()), 0, &face))
        throw DataError("no font file");
    if (!FT_IS_SCALABLE(face) || face->units_per_EM == 0) {
        // A constructor that throws gets no destructor call, so the face is released here.
        FT_Done_Face(face);
        throw DataError("a font without outlines");
    }
}

FontFile::~FontFile() { FT_Done_Face(face); }

FontFace::FontFace(std::shared_ptr<FontFile> file, bool thicken, bool slant)
    : id(NextId()), file_(std::move(file)), thicken_(thicken), slant_(slant) {}

std::uint32_t FontFace::IndexOf(char32_t sign) const { return FT_Get_Char_Index(file_->face, sign); }

float FontFace::Advance(std::uint32_t index) const {
    if (FT_Load_Glyph(file_->face, index, FT_LOAD_NO_SCALE)) return 0;
    // 1024 units at 2048 per em give 0.5. Thickening and slanting do not change the advance.
    return static_cast<float>(file_->face->glyph->metrics.horiAdvance) /
           static_cast<float>(file_->face->units_per_EM);
}

float FontFace::Ascent() const {
    return static_cast<float>(file_->face->ascender) / static_cast<float>(file_->face->units_per_EM);
}

float FontFace::Descent() const {
    return static_cast<float>(-file_->face->descender) / static_cast<float>(file_->face->units_per_EM);
}

FontFace::Picture FontFace::Draw(std::uint32_t index, float pixels, float shift) const {
    constexpr float Fine = 64;  // the library counts in 64ths of a pixel
    FT_Face face = file_->face;
    Picture picture;
    auto size = static_cast<FT_F26Dot6>(std::lround(pixels * Fine));
    if (size <= 0 || FT_Set_Char_Size(face, size, size, 72, 72)) return picture;
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return picture;

    FT_GlyphSlot glyph = face->glyph;
    if (glyph->format != FT_GLYPH_FORMAT_OUTLINE) return picture;
    // At 24 pixels the size is 1536, so the strength is 64, one pixel.
    if (thicken_) FT_Outline_Embolden(&glyph->outline, size / 24);
    if (slant_) {
        // In 16.16 fixed point 0x3500 is about 0.21: a point 10 pixels above the base line moves 2
        // pixels to the right.
        FT_Matrix matrix{0x10000, 0x3500, 0, 0x10000};
        FT_Outline_Transform(&glyph->outline, &matrix);
    }
    FT_Outline_Translate(&glyph->outline, std::lround(shift * Fine), 0);
    if (FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL)) return picture;

    const FT_Bitmap& bitmap = glyph->bitmap;
    auto across = static_cast<int>(bitmap.width), down = static_cast<int>(bitmap.rows);
    if (across == 0 || down == 0) return picture;
    picture.width = across + 2;
    picture.height = down + 2;
    // With bitmap_top 10 and 12 rows the lowest row is at -2, and the empty edge makes it -3.
    picture.corner = {glyph->bitmap_left - 1, glyph->bitmap_top - down - 1};
    picture.opacity.resize(static_cast<std::size_t>(picture.width) *
                           static_cast<std::size_t>(picture.height));
    // FreeType's top row comes first here and goes to row `down`, just below the empty edge; the
    // last goes to row 1.
    for (int row = 0; row < down; ++row)
        std::copy_n(bitmap.buffer + static_cast<std::ptrdiff_t>(row) * bitmap.pitch, across,
                    picture.opacity.begin() + static_cast<std::ptrdiff_t>(down - row) * picture.width + 1);
    return picture;
}

}  // namespace Engine
}  // namespace ZoMobile
