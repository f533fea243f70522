#include <algorithm>
#include <optional>

#include "engine/canvas/text/text_setter.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

constexpr float Least = 0.6f;  ///< letters become no smaller than that, numbers do
constexpr int Steps = 8;       ///< between that and their own size
constexpr char32_t Ellipsis = U'…';

/// A place for a text.
class Fitter {
public:
    Fitter(const TextStyle& style, std::size_t textEnd, Vec2 area)
        : style_(style), textEnd_(textEnd), area_(area) {}

    /// None when it does not fit at that scale.
    std::optional<TextLayout> Try(const std::vector<RichSign>& signs, float scale, bool mayBreakWords) const {
        TextSetter setter(signs, style_, textEnd_);
        TextLayout layout = setter.Set(scale, style_.wrap ? area_.x : 0);
        const bool low = layout.lines.size() < 2 || area_.y <= 0 || layout.size.y <= area_.y + TextSlack;
        const bool whole = mayBreakWords ? !setter.BrokeNumber() : !setter.BrokeWord();
        if (!low || !whole || layout.size.x > area_.x + TextSlack) return std::nullopt;
        return layout;
    }

    /// At the largest scale of some at which it fits.
    std::optional<TextLayout> Largest(const std::vector<RichSign>& signs, float from, float to,
                                      bool mayBreakWords) const {
        auto best = Try(signs, from, mayBreakWords);
        int low = 0, high = Steps + 1;
        while (best && high - low > 1) {
            const int middle = (low + high) / 2;
            const float scale = from + (to - from) * float(middle) / float(Steps);
            if (auto layout = Try(signs, scale, mayBreakWords)) {
                best = std::move(layout);
                low = middle;
            } else {
                high = middle;
            }
        }
        return best;
    }

    /// Names give way to numbers, the longest first.
    TextLayout Shortened(std::vector<RichSign> signs) const {
        // Of more, no place shows the end, and to look for names again and again would take seconds.
        constexpr std::size_t Most = 4000;
        if (signs.size() > Most) signs = Without(signs, {0, signs.size()}, Most);
        for (TextWord name = LongestName(signs); name.end - name.begin > 2; name = LongestName(signs)) {
            std::size_t low = 1, high = name.end - name.begin;
            std::vector<RichSign> shorter = Without(signs, name, low);
            auto best = Try(shorter, Least, true);
            while (best && high - low > 1) {
                const std::size_t middle = (low + high) / 2;
                if (auto layout = Try(Without(signs, name, middle), Least, true)) {
                    best = std::move(layout);
                    low = middle;
                } else {
                    high = middle;
                }
            }
            if (best) return std::move(*best);
            signs = std::move(shorter);
        }
        for (float scale = Least; scale > Least / 16; scale /= 2)
            if (auto layout = Largest(signs, scale / 2, scale, true)) return std::move(*layout);
        return TextSetter(signs, style_, textEnd_).Set(Least / 16, 0);
    }

private:
    /// The longest row of words without a number, "Grey Wolf" of "Grey Wolf : 3/20".
    static TextWord LongestName(const std::vector<RichSign>& signs) {
        TextWord longest, name;
        bool beforeNumber = false, inName = false;
        for (std::size_t at = signs.size(); at-- > 0;) {
            if (IsBlank(signs[at].code)) continue;
            const TextWord word = WordAt(signs, at);
            at = word.begin;
            beforeNumber =
                word.kind == TextWord::Kind::Number || (word.kind == TextWord::Kind::Marks && beforeNumber);
            if (!beforeNumber) name = {word.begin, inName ? name.end : word.end};
            inName = !beforeNumber;
            if (inName && name.end - name.begin >= longest.end - longest.begin) longest = name;
        }
        return longest;
    }

    std::vector<RichSign> Without(const std::vector<RichSign>& signs, TextWord name, std::size_t kept) const {
        const Font& font = style_.font ? *style_.font : *Font::Default();
        while (kept > 1 && IsBlank(signs[name.begin + kept - 1].code)) --kept;
        const auto cut = signs.begin() + std::ptrdiff_t(name.begin + kept);
        std::vector<RichSign> shorter(signs.begin(), cut + 1);
        shorter.back().code = Ellipsis;
        shorter.back().shape = font.Find(Ellipsis, style_.bold, style_.italic);
        shorter.insert(shorter.end(), signs.begin() + std::ptrdiff_t(name.end), signs.end());
        return shorter;
    }

    const TextStyle& style_;
    std::size_t textEnd_;
    Vec2 area_;
};

}  // namespace

TextLayout FitText(const std::vector<RichSign>& signs, const TextStyle& style, std::size_t textEnd,
                   Vec2 area) {
    const Fitter fitter(style, textEnd, area);
    if (area.x <= 0 || std::ranges::count(signs, U'\n', &RichSign::code))
        return TextSetter(signs, style, textEnd).Set(1, style.wrap ? area.x : 0);
    if (auto layout = fitter.Try(signs, 1, false)) return std::move(*layout);
    // A word is broken only where it can be read in no other way.
    for (bool mayBreakWords : {false, true})
        if (auto layout = fitter.Largest(signs, Least, 1, mayBreakWords)) return std::move(*layout);
    return fitter.Shortened(signs);
}

}  // namespace Engine
}  // namespace ZoMobile
