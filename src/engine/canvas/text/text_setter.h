#pragma once

#include <vector>

#include "engine/canvas/text/rich_text.h"

namespace ZoMobile {
inline namespace Engine {

/// Sets signs into lines, from the upper left corner, at their own sizes times a scale.
class TextSetter {
public:
    TextSetter(const std::vector<RichSign>& signs, const TextStyle& style, std::size_t textEnd)
        : signs_(signs),
          style_(style),
          font_(style.font ? *style.font : *Font::Default()),
          textEnd_(textEnd) {}

    /// Without a width nothing wraps.
    TextLayout Set(float scale, float width);
    /// A word, or one that is a number, was longer than a line in the last call.
    bool BrokeWord() const { return brokeWord_; }
    bool BrokeNumber() const { return brokeNumber_; }

private:
    std::size_t EndOfLine(std::size_t begin, float scale, float width);
    void AddLine(TextLayout& out, std::size_t begin, std::size_t end, float scale) const;

    const std::vector<RichSign>& signs_;
    const TextStyle& style_;
    const Font& font_;
    std::size_t textEnd_;
    bool brokeWord_ = false, brokeNumber_ = false;
};

/// Sums of floats must not push the last word or line out of a rectangle that was made for it.
constexpr float TextSlack = 0.01f;

bool IsBlank(char32_t code);

/// A word from its first sign to behind its last.
struct TextWord {
    std::size_t begin = 0, end = 0;
    /// Sums, counts and times are numbers, also with a letter or two: "x2", "3/20". So is no name with a
    /// year.
    enum class Kind { Letters, Number, Marks } kind = Kind::Marks;
};
TextWord WordAt(const std::vector<RichSign>& signs, std::size_t at);

/// Sets them as `style.fits` says.
TextLayout FitText(const std::vector<RichSign>& signs, const TextStyle& style, std::size_t textEnd,
                   Vec2 area);

}  // namespace Engine
}  // namespace ZoMobile
