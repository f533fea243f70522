/*
 * Turns a character and a style into a glyph that can be measured and drawn. A font read from
 * content makes its four faces at once over one shared file, while the built-in font opens a
 * face's file when a lookup first reaches it. Find goes through the families in order, falls back
 * to the built-in font and keeps the answer, so these const methods do change the mutable caches.
 */
#include "engine/canvas/text/font.h"

#include <filesystem>

#include "base/files.h"
#include "base/log.h"
#include "engine/assets/asset_store.h"
#include "engine/canvas/text/built_in_faces.h"
#include "engine/canvas/text/font_face.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

constexpr int Styles = 4;  // plain, bold, italic, both

// The packed copy is looked up by bare file name, then the system's folder is tried. A file that
// is missing or raises DataError is logged and gives null, so the other families stay usable.
std::unique_ptr<FontFace> Open(const char* file) {
    auto packed = "Fonts/" + std::filesystem::path(file).filename().string();
    try {
        auto content = AssetStore::ReadFile(packed);
        if (!content) content = Files::Read(std::string(SystemFonts) + file);
        if (content)
            return std::make_unique<FontFace>(std::make_shared<FontFile>(std::move(*content)), false, false);
        Log::Error("ZOMOBILE_CANVAS: the font {} is missing", file);
    } catch (const DataError& error) {
        Log::Exception("ZOMOBILE_CANVAS", error);
    }
    return nullptr;
}

}  // namespace

Font::Font() : faces_(Styles) {}
Font::~Font() = default;

Ref<Font> Font::Default() {
    // Stays to the end of the process: labels may outlive everything else.
    static auto& font = *new Ref<Font>([] {
        auto made = MakeAsset<Font>();
        made->name = "Inter";
        // Three families of four styles make twelve faces, null until Face opens them. missing_
        // has twelve places to match, so a further family needs a larger one.
        made->faces_.resize(Styles * BuiltInFaces.size());
        return made;
    }());
    return font;
}

Ref<Font> Font::Read(std::string name, Bytes content) {
    auto font = MakeAsset<Font>();
    font->name = std::move(name);
    auto file = std::make_shared<FontFile>(std::move(content));
    for (std::size_t style = 0; style < Styles; ++style)
        font->faces_[style] = std::make_unique<FontFace>(file, style & 1, style & 2);
    return font;
}

FontFace* Font::Face(std::size_t index) const {
    auto& face = faces_[index];
    // Only the built-in font has faces that are opened when they are first needed.
    if (!face && !missing_[index]) {
        // Index 9 is family 2, style 1: the bold file of the third row. A failure is remembered,
        // so the file is not tried again for the next character.
        face = Open(BuiltInFaces[index / Styles][index % Styles]);
        missing_[index] = !face;
    }
    return face.get();
}

Font::Glyph Font::Find(char32_t sign, bool bold, bool italic) const {
    std::size_t style = (bold ? 1 : 0) + (italic ? 2 : 0);
    // A bold 'A' has the key 65 * 4 + 1 = 261.
    auto [place, isNew] = found_.try_emplace(static_cast<std::uint32_t>(sign) * Styles + style);
    Glyph& glyph = place->second;
    if (!isNew) return glyph;

    for (std::size_t family = 0; family < faces_.size() && !glyph.index; family += Styles)
        if (FontFace* face = Face(family + style); face && (glyph.index = face->IndexOf(sign)))
            glyph.face = face;
    // The copied glyph points to a face of the built-in font, which stays valid because that font
    // is not released.
    if (!glyph.index && this != Default().Get()) return glyph = Default()->Find(sign, bold, italic);
    if (!glyph.face) glyph.face = Face(style);  // its first glyph is the empty box
    if (glyph.face) glyph.advance = glyph.face->Advance(glyph.index);
    return glyph;
}

float Font::Ascent() const { return Face(0) ? Face(0)->Ascent() : 1; }
float Font::Descent() const { return Face(0) ? Face(0)->Descent() : 0.25f; }

}  // namespace Engine
}  // namespace ZoMobile
