/*
 * Finds the face and glyph for a sign in a style and remembers the answer. A font read from
 * content has four faces over one file. The default font has three families of four files, opened
 * when first needed. Find tries the font's own families in order, then hands over to the default
 * font, which settles for glyph 0 if it has no match either.
 */
#include "engine/canvas/font.h"

#include <array>

#include "base/files.h"
#include "base/log.h"
#include "engine/canvas/font_face.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

constexpr int Styles = 4;  // plain, bold, italic, both

// In the order in which a sign is looked for.
constexpr std::array<std::array<const char*, Styles>, 3> BuiltIn{
    {{"opentype/inter/Inter-Regular.otf", "opentype/inter/Inter-Bold.otf", "opentype/inter/Inter-Italic.otf",
      "opentype/inter/Inter-BoldItalic.otf"},
     {"truetype/dejavu/DejaVuSans.ttf", "truetype/dejavu/DejaVuSans-Bold.ttf",
      "truetype/dejavu/DejaVuSans-Oblique.ttf", "truetype/dejavu/DejaVuSans-BoldOblique.ttf"},
     {"truetype/dejavu/DejaVuSansMono.ttf", "truetype/dejavu/DejaVuSansMono-Bold.ttf",
      "truetype/dejavu/DejaVuSansMono-Oblique.ttf", "truetype/dejavu/DejaVuSansMono-BoldOblique.ttf"}}};

std::unique_ptr<FontFace> Open(const char* file) {
    static const std::filesystem::path folder = "/usr/share/fonts";
    try {
        // Both style flags stay off, as every style has a file of its own here.
        if (auto content = Files::Read(folder / file))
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
        // Twelve empty places; Face fills them one by one.
        made->faces_.resize(Styles * BuiltIn.size());
        return made;
    }());
    return font;
}

Ref<Font> Font::Read(std::string name, Bytes content) {
    auto font = MakeAsset<Font>();
    font->name = std::move(name);
    auto file = std::make_shared<FontFile>(std::move(content));
    // Bit 0 stands for bold and bit 1 for italic, as in Find, so 3 is both.
    for (std::size_t style = 0; style < Styles; ++style)
        font->faces_[style] = std::make_unique<FontFace>(file, style & 1, style & 2);
    return font;
}

FontFace* Font::Face(std::size_t index) const {
    auto& face = faces_[index];
    // Only the built-in font has faces that are opened when they are first needed.
    if (!face && !missing_[index]) {
        // Index 6 is family 1, style 2: the oblique of the second family. A file that fails is
        // noted in missing_, so it is tried and logged only once.
        face = Open(BuiltIn[index / Styles][index % Styles]);
        missing_[index] = !face;
    }
    return face.get();
}

Font::Glyph Font::Find(char32_t sign, bool bold, bool italic) const {
    std::size_t style = (bold ? 1 : 0) + (italic ? 2 : 0);
    // Four keys per sign, one for each style: bold 'A' is 65 * 4 + 1 = 261. Failed searches are
    // kept as well.
    auto [place, isNew] = found_.try_emplace(static_cast<std::uint32_t>(sign) * Styles + style);
    Glyph& glyph = place->second;
    if (!isNew) return glyph;

    // Index 0 means that the face lacks the sign. Steps of four keep the style, so bold tries
    // faces 1, 5 and 9.
    for (std::size_t family = 0; family < faces_.size() && !glyph.index; family += Styles)
        if (FontFace* face = Face(family + style); face && (glyph.index = face->IndexOf(sign)))
            glyph.face = face;
    // The answer is copied into this font's own table, so the default font is asked once per sign
    // and style. The default font itself skips this line, which ends the recursion.
    if (!glyph.index && this != Default().Get()) return glyph = Default()->Find(sign, bold, italic);
    if (!glyph.face) glyph.face = Face(style);  // its first glyph is the empty box
    if (glyph.face) glyph.advance = glyph.face->Advance(glyph.index);
    return glyph;
}

// Line measures come from the plain face whatever the style; the fixed numbers stand in when it
// could not be opened.
float Font::Ascent() const { return Face(0) ? Face(0)->Ascent() : 1; }
float Font::Descent() const { return Face(0) ? Face(0)->Descent() : 0.25f; }

}  // namespace Engine
}  // namespace ZoMobile
