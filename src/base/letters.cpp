#include "base/letters.h"

#include <utf8proc.h>

#include <algorithm>
#include <iterator>
#include <utility>

#include "base/text.h"

namespace ZoMobile {

namespace {

/// Letters that utf8proc does not take for a plain one with a mark, and quotes.
constexpr std::pair<char32_t, std::string_view> PlainForms[] = {
    {U'ı', "i"}, {U'Đ', "D"}, {U'đ', "d"},  {U'Ð', "D"},  {U'ð', "d"},  {U'Þ', "Th"}, {U'þ', "th"},
    {U'Ł', "L"}, {U'ł', "l"}, {U'Œ', "OE"}, {U'œ', "oe"}, {U'“', "\""}, {U'”', "\""}, {U'„', "\""}};

/// May be several: "…" is three points. What has no plain form stays.
std::u32string Plain(char32_t c) {
    if (c < 0x80) return {c};
    for (auto [character, plain] : PlainForms)
        if (character == c) return {plain.begin(), plain.end()};
    constexpr auto options = static_cast<utf8proc_option_t>(UTF8PROC_DECOMPOSE | UTF8PROC_COMPAT |
                                                            UTF8PROC_STRIPMARK | UTF8PROC_LUMP);
    utf8proc_int32_t plain[32];
    int lastClass = 0;
    const auto length = utf8proc_decompose_char(static_cast<utf8proc_int32_t>(c), plain, std::ssize(plain),
                                                options, &lastClass);
    return {plain, plain + std::clamp<utf8proc_ssize_t>(length, 0, std::ssize(plain))};
}

/// A letter with its marks behind it becomes one character, as the wire needs it.
std::u32string Composed(std::string_view text) {
    std::u32string characters = ToCodePoints(text);
    const auto length = utf8proc_normalize_utf32(
        reinterpret_cast<utf8proc_int32_t*>(characters.data()), std::ssize(characters),
        static_cast<utf8proc_option_t>(UTF8PROC_COMPOSE | UTF8PROC_STABLE));
    if (length >= 0) characters.resize(static_cast<std::size_t>(length));
    return characters;
}

std::string PlainLetters(std::string_view text) {
    std::string plain;
    plain.reserve(text.size());
    for (std::size_t at = 0; at < text.size();)
        if (const char letter = text[at]; letter < 0x80) {  // most are, and lists are long
            plain += letter >= 'A' && letter <= 'Z' ? char(letter + 'a' - 'A') : letter;
            ++at;
        } else {
            std::string letters;
            for (char32_t c : Plain(NextCodePoint(text, at))) AppendCodePoint(letters, c);
            plain += LowerInvariant(letters);
        }
    return plain;
}

}  // namespace

std::string Spelled(std::string_view text, LetterSet letters) {
    if (letters == LetterSet::Every) return std::string(text);
    std::string spelled;
    for (char32_t character : Composed(text)) {
        std::string letter;
        AppendCodePoint(letter, character);
        // Everybody reads names as game text, too: whoever writes one into a chat has it so.
        const std::string read =
            TextFromTurkish(letters == LetterSet::Latin ? LatinFromText(letter) : TurkishFromText(letter));
        if (read == letter || (letters == LetterSet::Game && read.find('?') == std::string::npos))
            spelled += read;
        else
            for (char32_t plain : Plain(character))
                if (plain <= 0xFF) AppendCodePoint(spelled, plain);
    }
    return spelled;
}

bool ContainsPlainly(std::string_view text, std::string_view part) {
    return PlainLetters(text).find(PlainLetters(part)) != std::string::npos;
}

}  // namespace ZoMobile
