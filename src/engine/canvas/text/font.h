#pragma once

#include <array>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/bytes.h"
#include "base/object.h"
#include "base/vectors.h"

namespace ZoMobile {
inline namespace Engine {

class FontFace;

/// A typeface. Signs that it lacks come from the built-in one.
class Font final : public Object {
public:
    /// The built-in one: with Turkish letters, arrows and signs.
    static Ref<Font> Default();
    /// From a font file's content; throws DataError when it is none.
    static Ref<Font> Read(std::string name, Bytes file);

    struct Glyph {
        FontFace* face = nullptr;
        std::uint32_t index = 0;
        float advance = 0;  ///< at size 1
    };
    /// A sign that no typeface has is shown as an empty box.
    Glyph Find(char32_t sign, bool bold, bool italic) const;
    /// Of a line at size 1, above and below the base line.
    float Ascent() const;
    float Descent() const;

    std::string name;

    Font();
    ~Font() override;

private:
    FontFace* Face(std::size_t index) const;

    /// Plain, bold, italic and both; the built-in font has them for each family.
    mutable std::vector<std::unique_ptr<FontFace>> faces_;
    mutable std::array<bool, 12> missing_{};
    mutable std::unordered_map<std::uint32_t, Glyph> found_;
};

}  // namespace Engine
}  // namespace ZoMobile
