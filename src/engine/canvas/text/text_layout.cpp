#include "engine/canvas/text/text_layout.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/text/rich_text.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// Sums of floats must not push the last word or line out of a rectangle that was made for it.
constexpr float Slack = 0.01f;

bool IsBreak(char32_t code) { return code == ' ' || code == '\t' || code == 0x3000; }

/// Sets signs into lines, at their own sizes times `scale`.
class Setter {
public:
    Setter(const std::vector<RichSign>& signs, const TextStyle& style, std::size_t textEnd)
        : signs_(signs),
          style_(style),
          font_(style.font ? *style.font : *Font::Default()),
          textEnd_(textEnd) {}

    TextLayout Set(float scale, float width) {
        TextLayout out;
        out.fontSize = style_.size * scale;
        out.glyphs.reserve(signs_.size());
        brokeWord_ = false;
        std::size_t begin = 0;
        bool more = !signs_.empty();
        while (more) {
            std::size_t end = EndOfLine(begin, scale, width);
            std::size_t next = end;
            // The break itself belongs to the line before it.
            if (next < signs_.size() && signs_[next].code == '\n') ++next;
            more = next < signs_.size() || (next > end);
            AddLine(out, begin, end, scale);
            begin = next;
        }
        return out;
    }
    /// A word was longer than a line in the last call.
    bool BrokeWord() const { return brokeWord_; }

private:
    std::size_t EndOfLine(std::size_t begin, float scale, float width) {
        float x = 0;
        std::size_t lastBreak = begin;
        for (std::size_t at = begin; at < signs_.size(); ++at) {
            const RichSign& sign = signs_[at];
            if (sign.code == '\n') return at;
            if (IsBreak(sign.code)) {
                lastBreak = at + 1;  // blanks at the end may hang over the edge
                x += sign.shape.advance * sign.size * scale;
                continue;
            }
            x += sign.shape.advance * sign.size * scale;
            if (width > 0 && x > width + Slack && at > begin) {
                if (lastBreak > begin) return lastBreak;
                brokeWord_ = true;
                return at;
            }
        }
        return signs_.size();
    }

    void AddLine(TextLayout& out, std::size_t begin, std::size_t end, float scale) {
        TextLayout::Line line{.top = out.size.y, .firstGlyph = out.glyphs.size(), .glyphCount = end - begin};
        line.first = begin < signs_.size() ? signs_[begin].source : textEnd_;
        line.end = end < signs_.size() ? signs_[end].source : textEnd_;

        float largest = 0, x = 0;
        for (std::size_t at = begin; at < end; ++at) {
            const RichSign& sign = signs_[at];
            float size = sign.size * scale;
            out.glyphs.push_back({sign.shape, {x, 0}, size, sign.color, sign.colored, sign.source});
            x += sign.shape.advance * size;
            if (!IsBreak(sign.code)) line.width = x;
            largest = std::max(largest, size);
        }
        if (largest == 0) largest = (begin < signs_.size() ? signs_[begin].size : style_.size) * scale;

        float tall = (font_.Ascent() + font_.Descent()) * largest;
        line.height = tall * style_.lineSpacing;
        float base = line.top + (line.height - tall) / 2 + font_.Ascent() * largest;
        for (std::size_t at = line.firstGlyph; at < out.glyphs.size(); ++at) out.glyphs[at].pen.y = base;
        out.size = {std::max(out.size.x, line.width), line.top + line.height};
        out.lines.push_back(line);
    }

    const std::vector<RichSign>& signs_;
    const TextStyle& style_;
    const Font& font_;
    std::size_t textEnd_;
    bool brokeWord_ = false;
};

/// The largest whole size that fits, found by halving.
TextLayout Fitted(Setter& setter, const TextStyle& style, Vec2 area, float wrapWidth) {
    int low = std::min(style.smallestSize, static_cast<int>(style.size)), high = static_cast<int>(style.size);
    auto at = [&](int size) { return setter.Set(static_cast<float>(size) / style.size, wrapWidth); };
    TextLayout best = at(high);
    auto fits = [&](const TextLayout& layout) {
        return layout.size.y <= area.y + Slack && layout.size.x <= area.x + Slack && !setter.BrokeWord();
    };
    if (fits(best)) return best;
    best = at(low);
    while (high - low > 1) {
        int middle = (low + high) / 2;
        TextLayout layout = at(middle);
        if (fits(layout)) {
            low = middle;
            best = std::move(layout);
        } else {
            high = middle;
        }
    }
    return best;
}

/// On one line, if that does not make it too small to read.
TextLayout WithWholeWord(Setter& setter, TextLayout layout, const TextStyle& style, Vec2 area) {
    constexpr float Least = 0.6f;
    if (!setter.BrokeWord() || area.y >= 2 * layout.lines[0].height) return layout;
    const float size = std::floor(style.size * area.x / setter.Set(1, 0).size.x);
    return size < Least * style.size ? layout : setter.Set(size / style.size, 0);
}

/// Whole lines only; the first one always stays.
void Cut(TextLayout& layout, float height) {
    auto& lines = layout.lines;
    while (lines.size() > 1 && lines.back().top + lines.back().height > height + Slack) lines.pop_back();
    if (lines.empty()) return;
    layout.glyphs.resize(lines.back().firstGlyph + lines.back().glyphCount);
    layout.size.y = lines.back().top + lines.back().height;
}

}  // namespace

TextLayout LayOutText(std::string_view text, const TextStyle& style, Vec2 area) {
    std::vector<RichSign> signs = ReadRichText(text, style);
    Setter setter(signs, style, text.size());
    float wrapWidth = style.wrap ? area.x : 0;
    bool fit = style.smallestSize > 0 && area.x > 0 && area.y > 0 && style.size >= 1;
    TextLayout layout = fit ? Fitted(setter, style, area, wrapWidth) : setter.Set(1, wrapWidth);
    if (style.keepsWord && !fit) layout = WithWholeWord(setter, std::move(layout), style, area);
    if (style.cut) Cut(layout, area.y);

    float down = (area.y - layout.size.y) * (1 - style.align.y);
    for (auto& line : layout.lines) {
        line.left = (area.x - line.width) * style.align.x;
        line.top += down;
        for (std::size_t at = 0; at < line.glyphCount; ++at)
            layout.glyphs[line.firstGlyph + at].pen += Vec2(line.left, down);
    }
    return layout;
}

float TextWidth(std::string_view text, const TextStyle& style) {
    std::vector<RichSign> signs = ReadRichText(text, style);
    return Setter(signs, style, text.size()).Set(1, 0).size.x;
}

float TextHeight(std::string_view text, const TextStyle& style, float width) {
    std::vector<RichSign> signs = ReadRichText(text, style);
    return Setter(signs, style, text.size()).Set(1, style.wrap ? width : 0).size.y;
}

TextLayout::Caret TextLayout::CaretAt(std::size_t source) const {
    if (lines.empty()) return {};
    std::size_t index = 0;
    while (index + 1 < lines.size() && lines[index + 1].first <= source) ++index;
    const Line& line = lines[index];
    float x = line.left;
    for (std::size_t at = 0; at < line.glyphCount; ++at) {
        const Glyph& glyph = glyphs[line.firstGlyph + at];
        if (glyph.source >= source) return {glyph.pen.x, index};
        x = glyph.pen.x + glyph.shape.advance * glyph.size;
    }
    return {x, index};
}

std::size_t TextLayout::SourceAt(Vec2 point) const {
    if (lines.empty()) return 0;
    std::size_t index = 0;
    while (index + 1 < lines.size() && lines[index + 1].top <= point.y) ++index;
    const Line& line = lines[index];
    for (std::size_t at = 0; at < line.glyphCount; ++at) {
        const Glyph& glyph = glyphs[line.firstGlyph + at];
        if (point.x < glyph.pen.x + glyph.shape.advance * glyph.size / 2) return glyph.source;
    }
    // Behind the last character; on a wrapped line that is before the blank that broke it.
    bool wrapped = index + 1 < lines.size() && lines[index + 1].first == line.end && line.glyphCount > 0;
    return wrapped ? glyphs[line.firstGlyph + line.glyphCount - 1].source : line.end;
}

}  // namespace Engine
}  // namespace ZoMobile
