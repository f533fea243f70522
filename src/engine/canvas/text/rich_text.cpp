/*
 * Splits a text into characters that carry their glyph, size, colour and place in the source. Open
 * tags form a stack of looks whose lowest entry is the style itself; ReadTag pushes or pops, and a
 * character takes the look on top. Offsets count bytes of the source with its tags, so the x of
 * "<b>x" begins at 3.
 */
#include "engine/canvas/text/rich_text.h"

#include <charconv>
#include <optional>

#include "base/text.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

struct Look {
    std::string_view tag;  ///< that began it
    bool bold, italic;
    float size;
    std::optional<Color> color;
};

template <class Number>
std::optional<Number> Parse(std::string_view text, int base) {
    Number number{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
    // The whole text must be used up: "12x" and an empty text give nothing.
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

std::optional<Color> ParseColor(std::string_view text) {
    // "#FF8000" is opaque; "#FF800080" has the alpha 128 / 255, about half.
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return std::nullopt;
    auto rgb = Parse<std::uint32_t>(text.substr(1, 6), 16);
    auto alpha = text.size() == 9 ? Parse<std::uint32_t>(text.substr(7), 16) : 255u;
    if (!rgb || !alpha) return std::nullopt;
    return Rgb(*rgb, static_cast<float>(*alpha) / 255);
}

/// Reads what stands between < and >; false when it is no tag.
bool ReadTag(std::string_view tag, std::vector<Look>& looks) {
    if (tag.starts_with('/')) {
        // Only the innermost tag can be closed, and the style's own look is never popped. In
        // "<b><i>x</b>" the last tag stays text.
        if (looks.size() < 2 || looks.back().tag != tag.substr(1)) return false;
        looks.pop_back();
        return true;
    }
    // Starts from the look on top, so nested tags add up. It is pushed only once the tag is known
    // to be good, so a refused one leaves the stack as it was.
    Look look = looks.back();
    look.tag = tag.substr(0, tag.find('='));
    std::string_view value =
        look.tag.size() < tag.size() ? tag.substr(look.tag.size() + 1) : std::string_view();
    if (tag == "b") {
        look.bold = true;
    } else if (tag == "i") {
        look.italic = true;
    } else if (auto color = ParseColor(value); look.tag == "color" && color) {
        look.color = color;
    } else if (auto size = Parse<int>(value, 10); look.tag == "size" && size && *size > 0 && *size <= 500) {
        look.size = static_cast<float>(*size);
    } else {
        return false;
    }
    looks.push_back(look);
    return true;
}

}  // namespace

std::vector<RichSign> ReadRichText(std::string_view text, const TextStyle& style) {
    // Default returns a Ref by value, but its static one keeps the font alive, so the reference
    // holds.
    const Font& font = style.font ? *style.font : *Font::Default();
    std::vector<Look> looks{{"", style.bold, style.italic, style.size, std::nullopt}};
    std::vector<RichSign> signs;
    signs.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) {
        if (style.tags && text[at] == '<') {
            std::size_t end = text.find('>', at);
            // When this fails, just the "<" becomes text and reading goes on behind it, so in "a <
            // <b>x" the second "<" still begins a tag.
            if (end != std::string_view::npos && ReadTag(text.substr(at + 1, end - at - 1), looks)) {
                at = end + 1;
                continue;
            }
        }
        const Look& look = looks.back();
        RichSign sign{.source = at, .size = look.size};
        sign.code = NextCodePoint(text, at);
        sign.next = at;
        // Dropped, so "\r\n" counts as one line feed. A line feed itself is kept, without a glyph.
        if (sign.code == '\r') continue;
        if (sign.code != '\n')
            sign.shape = font.Find(sign.code == '\t' ? ' ' : sign.code, look.bold, look.italic);
        if (look.color) {
            sign.color = *look.color;
            sign.colored = true;
        }
        signs.push_back(sign);
    }
    return signs;
}

}  // namespace Engine
}  // namespace ZoMobile
