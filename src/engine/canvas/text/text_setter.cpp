/*
 * Breaks signs into lines that fit a width and puts their glyphs on baselines. Set goes through
 * the signs line by line: EndOfLine finds where a line stops, and AddLine copies its glyphs and
 * stacks it under the lines before. The height gathered in out.size.y is the top of the next line,
 * so lines must be added in order. The flags for broken words are cleared at the start of Set and
 * tell of that call alone.
 */
#include "engine/canvas/text/text_setter.h"

#include <algorithm>

namespace ZoMobile {
inline namespace Engine {

bool IsBlank(char32_t code) { return code == ' ' || code == '\t' || code == 0x3000; }

static bool IsLetter(char32_t code) {
    constexpr char32_t FirstAccented = 0xC0, FirstMark = 0x2000, LastMark = 0x2BFF;
    // Setting bit 32 folds A-Z onto a-z, so one range serves both cases.
    return ((code | 32) >= 'a' && (code | 32) <= 'z') ||
           (code >= FirstAccented && (code < FirstMark || code > LastMark));
}

// At a blank or a break it gives the word that ends there, or an empty one of kind Marks when none
// does.
TextWord WordAt(const std::vector<RichSign>& signs, std::size_t at) {
    auto parts = [&](std::size_t sign) { return IsBlank(signs[sign].code) || signs[sign].code == '\n'; };
    TextWord word{at, at};
    while (word.begin > 0 && !parts(word.begin - 1)) --word.begin;
    while (word.end < signs.size() && !parts(word.end)) ++word.end;
    int letters = 0, digits = 0;
    for (std::size_t i = word.begin; i < word.end; ++i) {
        const char32_t code = signs[i].code;
        if (code >= '0' && code <= '9')
            ++digits;
        else if (IsLetter(code))
            ++letters;
    }
    // A tie goes to the number: "x2" has one digit and one letter. "Summer2024" has four digits
    // against six letters and stays Letters.
    if (digits > 0 && digits >= letters)
        word.kind = TextWord::Kind::Number;
    else if (letters > 0)
        word.kind = TextWord::Kind::Letters;
    return word;
}

TextLayout TextSetter::Set(float scale, float width) {
    TextLayout out;
    out.fontSize = style_.size * scale;
    out.glyphs.reserve(signs_.size());
    brokeWord_ = brokeNumber_ = false;
    std::size_t begin = 0;
    bool more = !signs_.empty();
    while (more) {
        std::size_t end = EndOfLine(begin, scale, width);
        std::size_t next = end;
        // The break itself belongs to the line before it.
        if (next < signs_.size() && signs_[next].code == '\n') ++next;
        // A break at the very end opens one more, empty line: after "a\n" next has reached the
        // size but lies past end. Empty text gets no line at all.
        more = next < signs_.size() || (next > end);
        AddLine(out, begin, end, scale);
        begin = next;
    }
    return out;
}

std::size_t TextSetter::EndOfLine(std::size_t begin, float scale, float width) {
    float x = 0;
    std::size_t lastBreak = begin;
    for (std::size_t at = begin; at < signs_.size(); ++at) {
        const RichSign& sign = signs_[at];
        if (sign.code == '\n') return at;
        if (IsBlank(sign.code)) {
            lastBreak = at + 1;  // blanks at the end may hang over the edge
            x += sign.shape.advance * sign.size * scale;
            continue;
        }
        x += sign.shape.advance * sign.size * scale;
        // At least one sign stays on each line, however narrow the width. Without at > begin this
        // could return begin, and Set would never move on.
        if (width > 0 && x > width + TextSlack && at > begin) {
            if (lastBreak > begin) return lastBreak;
            brokeWord_ = true;
            brokeNumber_ |= WordAt(signs_, at).kind == TextWord::Kind::Number;
            return at;
        }
    }
    return signs_.size();
}

void TextSetter::AddLine(TextLayout& out, std::size_t begin, std::size_t end, float scale) const {
    TextLayout::Line line{.top = out.size.y, .firstGlyph = out.glyphs.size(), .glyphCount = end - begin};
    line.first = begin < signs_.size() ? signs_[begin].source : textEnd_;
    line.end = end < signs_.size() ? signs_[end].source : textEnd_;

    float largest = 0, x = 0;
    for (std::size_t at = begin; at < end; ++at) {
        const RichSign& sign = signs_[at];
        float size = sign.size * scale;
        out.glyphs.push_back({sign.shape, {x, 0}, size, sign.color, sign.colored, sign.source});
        x += sign.shape.advance * size;
        // Blanks count only once a visible sign follows, so those hanging at the end do not widen
        // the text.
        if (!IsBlank(sign.code)) line.width = x;
        largest = std::max(largest, size);
    }
    // A line without glyphs is as tall as the break that ends it, or as the style says behind the
    // last sign.
    if (largest == 0) largest = (begin < signs_.size() ? signs_[begin].size : style_.size) * scale;

    // Spacing beyond the glyphs is split evenly above and below. With ascent 0.8, descent 0.2,
    // size 10 and spacing 1.5, tall is 10, the height 15, and the baseline lies 2.5 + 8 = 10.5
    // below the top.
    float tall = (font_.Ascent() + font_.Descent()) * largest;
    line.height = tall * style_.lineSpacing;
    float base = line.top + (line.height - tall) / 2 + font_.Ascent() * largest;
    // The baseline hangs on the largest sign, known only after the whole line, hence a second
    // pass.
    for (std::size_t at = line.firstGlyph; at < out.glyphs.size(); ++at) out.glyphs[at].pen.y = base;
    out.size = {std::max(out.size.x, line.width), line.top + line.height};
    out.lines.push_back(line);
}

}  // namespace Engine
}  // namespace ZoMobile
