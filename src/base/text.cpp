/*
 * Handles UTF-8 text by whole characters: NextCodePoint decodes one and moves the position on,
 * AppendCodePoint encodes one. Trimming, case mapping, counting and the conversions to and from
 * UTF-16 and one-byte game text are loops over one or both of them. Functions that return a
 * string_view point into the caller's text, which must outlive the result.
 */
#include "base/text.h"

#include <utf8proc.h>

#include <algorithm>
#include <iterator>

namespace ZoMobile {

namespace {

constexpr char32_t Replacement = 0xFFFD;

bool IsWhite(char32_t c) {
    return (c >= 0x09 && c <= 0x0D) || c == 0x20 || c == 0x85 || c == 0xA0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F ||
           c == 0x3000;
}

/// The dotted and dotless i keep to themselves, as everywhere outside of a Turkish locale.
char32_t Upper(char32_t c) {
    // The general mapping would turn this letter into a plain "I", and it would then compare equal
    // to "i". Lower keeps 0x130 for the same reason.
    if (c == 0x131) return c;
    return static_cast<char32_t>(utf8proc_toupper(static_cast<utf8proc_int32_t>(c)));
}
char32_t Lower(char32_t c) {
    if (c == 0x130) return c;
    return static_cast<char32_t>(utf8proc_tolower(static_cast<utf8proc_int32_t>(c)));
}

template <char32_t (*Map)(char32_t)>
std::string Mapped(std::string_view text) {
    std::string result;
    result.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) AppendCodePoint(result, Map(NextCodePoint(text, at)));
    return result;
}

struct TurkishLetter {
    char16_t character;
    unsigned char byte;
};
constexpr TurkishLetter TurkishLetters[] = {{0x11E, 0xD0}, {0x11F, 0xF0}, {0x130, 0xDD},
                                            {0x131, 0xFD}, {0x15E, 0xDE}, {0x15F, 0xFE}};

std::string ToBytes(std::string_view text, bool turkish) {
    std::string bytes;
    // Goes by UTF-16 units, so the result has as many bytes as TextLength counts: a character
    // above 0xFFFF becomes two question marks. The table is looked up last and overrides the
    // question mark, as for 0x130, which becomes 0xDD.
    for (char16_t unit : ToUtf16(text)) {
        char byte = unit > 0xFF ? '?' : static_cast<char>(unit);
        if (turkish)
            for (auto letter : TurkishLetters)
                if (letter.character == unit) byte = static_cast<char>(letter.byte);
        bytes.push_back(byte);
    }
    return bytes;
}

std::string FromBytes(std::string_view bytes, bool turkish) {
    std::string text;
    text.reserve(bytes.size());
    // Read as unsigned, since a signed char would turn 0xF0 into a negative number and not the
    // character 0xF0.
    for (unsigned char byte : bytes) {
        char32_t character = byte;
        if (turkish)
            for (auto letter : TurkishLetters)
                if (letter.byte == byte) character = letter.character;
        AppendCodePoint(text, character);
    }
    return text;
}

}  // namespace

// The position must be below the text's size. It moves by at least one byte even on broken input,
// which is what lets the loops over it end.
char32_t NextCodePoint(std::string_view text, std::size_t& at) {
    utf8proc_int32_t character = -1;
    auto length = utf8proc_iterate(reinterpret_cast<const utf8proc_uint8_t*>(text.data()) + at,
                                   static_cast<utf8proc_ssize_t>(text.size() - at), &character);
    if (length <= 0) {
        ++at;
        return Replacement;
    }
    at += static_cast<std::size_t>(length);
    return static_cast<char32_t>(character);
}

void AppendCodePoint(std::string& text, char32_t character) {
    utf8proc_uint8_t bytes[4];
    auto length = utf8proc_encode_char(static_cast<utf8proc_int32_t>(character), bytes);
    // Numbers that have no encoding, such as 0x110000, are written as the replacement character.
    if (length <= 0) length = utf8proc_encode_char(Replacement, bytes);
    text.append(reinterpret_cast<char*>(bytes), static_cast<std::size_t>(length));
}

int TextLength(std::string_view text) {
    int units = 0;
    for (std::size_t at = 0; at < text.size();) units += NextCodePoint(text, at) > 0xFFFF ? 2 : 1;
    return units;
}

// A character that would exceed the limit is left out whole: with 2 units, "a" followed by U+1F600
// leaves 1 after the "a", then -1, so only "a" is returned. Zero or fewer units give an empty
// view.
std::string_view FirstUnits(std::string_view text, int units) {
    std::size_t at = 0;
    while (at < text.size()) {
        std::size_t next = at;
        units -= NextCodePoint(text, next) > 0xFFFF ? 2 : 1;
        if (units < 0) break;
        at = next;
    }
    return text.substr(0, at);
}

// One pass forward: begin stays at the first character that is not white, and end moves behind
// each later one, so inner blanks stay. For " a b " they are 1 and 4.
std::string_view Trimmed(std::string_view text) {
    std::size_t begin = 0, end = 0;
    bool started = false;
    for (std::size_t at = 0; at < text.size();) {
        std::size_t here = at;
        if (IsWhite(NextCodePoint(text, at))) continue;
        if (!started) begin = here;
        started = true;
        end = at;
    }
    return started ? text.substr(begin, end - begin) : std::string_view();
}

bool IsBlank(std::string_view text) { return Trimmed(text).empty(); }

std::string LowerInvariant(std::string_view text) { return Mapped<Lower>(text); }
std::string UpperInvariant(std::string_view text) { return Mapped<Upper>(text); }

// Compares upper-case code points, so "a" (as 0x41) comes before "_" (0x5F). When one text begins
// with the other, the shorter comes first.
int CompareIgnoringCase(std::string_view a, std::string_view b) {
    std::size_t i = 0, j = 0;
    while (i < a.size() && j < b.size()) {
        char32_t left = Upper(NextCodePoint(a, i)), right = Upper(NextCodePoint(b, j));
        if (left != right) return left < right ? -1 : 1;
    }
    return i < a.size() ? 1 : j < b.size() ? -1 : 0;
}

bool SameIgnoringCase(std::string_view a, std::string_view b) { return CompareIgnoringCase(a, b) == 0; }

bool ContainsIgnoringCase(std::string_view text, std::string_view part) {
    // Searching bytes is enough, as a valid UTF-8 sequence never matches in the middle of another
    // character. An empty part is found in every text.
    return UpperInvariant(text).find(UpperInvariant(part)) != std::string::npos;
}

bool StartsIgnoringCase(std::string_view text, std::string_view start) {
    return SameIgnoringCase(text.substr(0, start.size()), start);
}

// Empty parts are kept: "a,,b" gives three, and an empty text gives one empty part.
std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (;;) {
        auto at = text.find(separator);
        parts.push_back(text.substr(0, at));
        if (at == std::string_view::npos) return parts;
        text.remove_prefix(at + 1);
    }
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string text;
    for (const auto& part : parts) {
        // The first part is known by its address, so even an empty one is followed by a separator.
        if (&part != parts.data()) text += separator;
        text += part;
    }
    return text;
}

std::string Replaced(std::string text, std::string_view what, std::string_view with) {
    // An empty search text would match at every position and the loop would not end. The search
    // goes on behind the inserted text, so replacing "a" with "aa" ends too.
    if (what.empty()) return text;
    for (auto at = text.find(what); at != std::string::npos; at = text.find(what, at + with.size()))
        text.replace(at, what.size(), with);
    return text;
}

std::string OnOneLine(std::string text) {
    std::replace_if(
        text.begin(), text.end(), [](char c) { return c == '\n' || c == '\r'; }, ' ');
    return text;
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) {
        char32_t c = NextCodePoint(text, at);
        if (c > 0xFFFF) {
            // U+1F600 leaves 0xF600, which splits into 0x3D and 0x200 and gives the pair D83D
            // DE00. FromUtf16 reverses this.
            c -= 0x10000;
            units.push_back(static_cast<char16_t>(0xD800 + (c >> 10)));
            units.push_back(static_cast<char16_t>(0xDC00 + (c & 0x3FF)));
        } else {
            units.push_back(static_cast<char16_t>(c));
        }
    }
    return units;
}

std::string FromUtf16(std::u16string_view units) {
    std::string text;
    for (std::size_t i = 0; i < units.size(); ++i) {
        char32_t c = units[i];
        if (c >= 0xD800 && c < 0xDC00 && i + 1 < units.size() && (units[i + 1] & 0xFC00) == 0xDC00)
            c = 0x10000 + ((c - 0xD800) << 10) + (units[++i] - 0xDC00u);
        AppendCodePoint(text, c);
    }
    return text;
}

std::u32string ToCodePoints(std::string_view text) {
    std::u32string characters;
    characters.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) characters.push_back(NextCodePoint(text, at));
    return characters;
}

std::string LatinFromText(std::string_view text) { return ToBytes(text, false); }
std::string TextFromLatin(std::string_view bytes) { return FromBytes(bytes, false); }
std::string TurkishFromText(std::string_view text) { return ToBytes(text, true); }
std::string TextFromTurkish(std::string_view bytes) { return FromBytes(bytes, true); }

}  // namespace ZoMobile
