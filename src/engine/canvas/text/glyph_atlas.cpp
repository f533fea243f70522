/*
 * Keeps drawn glyphs on one texture and tells where they stand. Get rounds the size and the pen's
 * offset, makes a key of them and draws what the map lacks. Page fills the sheet in rows, starting
 * beside a white corner; without room it begins a new sheet and forgets its pictures. Places
 * handed out before that belong to the old sheet, so a caller must compare Generation before using
 * them again.
 */
#include "engine/canvas/text/glyph_atlas.h"

#include <cmath>
#include <unordered_map>

#include "engine/canvas/text/font_face.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

constexpr int SmallestSheet = 1024, LargestSheet = 2048;
constexpr int WhiteSize = 4;
constexpr float LargestGlyph = 192;  ///< larger texts are stretched

struct Page {
    int size = SmallestSheet;
    std::uint32_t generation = 0;
    Ref<Texture> texture;
    // Glyphs stand in rows.
    int x = 0, y = 0, rowHeight = 0;
    std::unordered_map<std::uint64_t, GlyphAtlas::Picture> pictures;

    Page() { Begin(); }

    void Begin() {
        auto pixels = static_cast<std::size_t>(size) * static_cast<std::size_t>(size);
        texture = Texture::Make(size, size, Bytes(pixels), TextureFormat::Alpha8);
        texture->name = "Glyphs";
        texture->Update(0, 0, WhiteSize, WhiteSize, Bytes(WhiteSize * WhiteSize, 0xFF));
        x = WhiteSize;
        y = 0;
        rowHeight = WhiteSize;
        pictures.clear();
        ++generation;
    }

    /// Finds a place; a full sheet is replaced.
    void Reserve(int width, int height) {
        if (x + width > size) {
            x = 0;
            y += rowHeight;
            rowHeight = 0;
        }
        // A sheet of 1024 is followed by one of 2048; after that the size stays and the new sheet
        // just starts empty.
        if (y + height > size) {
            size = std::min(size * 2, LargestSheet);
            Begin();
        }
        rowHeight = std::max(rowHeight, height);
    }

    GlyphAtlas::Picture Add(const FontFace::Picture& drawn) {
        if (drawn.width == 0) return {};
        Reserve(drawn.width, drawn.height);
        texture->Update(x, y, drawn.width, drawn.height, drawn.opacity);
        // Read after Reserve, which may have changed the size.
        auto whole = static_cast<float>(size);
        GlyphAtlas::Picture picture{.corner = drawn.corner, .size = {drawn.width, drawn.height}};
        picture.uv = {static_cast<float>(x) / whole, static_cast<float>(y) / whole, picture.size.x / whole,
                      picture.size.y / whole};
        x += drawn.width;
        return picture;
    }
};

Page& Current() {
    static Page& sheet = *new Page;  // stays to the end of the process
    return sheet;
}

}  // namespace

GlyphAtlas::Picture GlyphAtlas::Get(const Font::Glyph& glyph, float pixels, float shift) {
    // Written this way round, the test also turns away NaN.
    if (!glyph.face || !(pixels > 0)) return {};
    // Sizes in quarters of a pixel and places in thirds look the same as exact ones, and can be used again.
    float size = std::min(std::max(std::round(pixels * 4) / 4, 1.0f), LargestGlyph);
    // A shift of 0.4 gives 1.7, cut to 1: one third. From 48 pixels on the shift is dropped, so
    // one picture serves every offset.
    auto third = pixels < 48 ? static_cast<int>(shift * 3 + 0.5f) % 3 : 0;
    // The third takes bits 0 and 1, the size in quarters, at most 768, bits 2 to 11, the glyph
    // index bits 16 to 39, and the face's id those above.
    std::uint64_t key = static_cast<std::uint64_t>(glyph.face->id) << 40 |
                        static_cast<std::uint64_t>(glyph.index & 0xFFFFFF) << 16 |
                        static_cast<std::uint64_t>(size * 4) << 2 | static_cast<std::uint64_t>(third);
    Page& sheet = Current();
    auto found = sheet.pictures.find(key);
    if (found == sheet.pictures.end()) {
        Picture picture = sheet.Add(glyph.face->Draw(glyph.index, size, static_cast<float>(third) / 3));
        // Stored after Add, which may clear the map. Blanks are stored too and not drawn again.
        found = sheet.pictures.emplace(key, picture).first;
    }
    Picture picture = found->second;
    // Only the copy is stretched: at 384 pixels, the stored picture of 192 doubles.
    if (pixels > LargestGlyph) {
        picture.corner *= pixels / LargestGlyph;
        picture.size *= pixels / LargestGlyph;
    }
    return picture;
}

const Ref<Texture>& GlyphAtlas::Sheet() { return Current().texture; }
// The middle of the white block, 2 / 1024 on the first sheet; it moves when the sheet grows.
Vec2 GlyphAtlas::White() { return Vec2(WhiteSize / 2.0f / static_cast<float>(Current().size)); }
std::uint32_t GlyphAtlas::Generation() { return Current().generation; }

}  // namespace Engine
}  // namespace ZoMobile
