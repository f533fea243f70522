#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace ZoMobile {

// Texts are UTF-8 inside; the wire and the rules of the game count UTF-16 units. Nothing here depends on
// the process's locale: a Turkish one would break "i".

/// Length in UTF-16 units, as limits of names and chat lines count it.
int TextLength(std::string_view text);
/// The first `units` UTF-16 units; never half a character.
std::string_view FirstUnits(std::string_view text, int units);
/// Without white space (also Unicode's) at both ends.
std::string_view Trimmed(std::string_view text);
bool IsBlank(std::string_view text);

/// Case folding of single characters that is the same everywhere: "i" and "I" are one letter.
std::string LowerInvariant(std::string_view text);
std::string UpperInvariant(std::string_view text);
bool SameIgnoringCase(std::string_view a, std::string_view b);
bool ContainsIgnoringCase(std::string_view text, std::string_view part);
bool StartsIgnoringCase(std::string_view text, std::string_view start);
/// Below, at or above zero, by UTF-16 units without case.
int CompareIgnoringCase(std::string_view a, std::string_view b);

/// As log lines and reports write it.
constexpr const char* TrueOrFalse(bool value) { return value ? "True" : "False"; }

std::vector<std::string_view> Split(std::string_view text, char separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Replaced(std::string text, std::string_view what, std::string_view with);
/// With blanks where lines end.
std::string OnOneLine(std::string text);

std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view text);
std::u32string ToCodePoints(std::string_view text);
void AppendCodePoint(std::string& text, char32_t character);
/// Reads one character and moves on; broken UTF-8 reads as one replacement character a byte.
char32_t NextCodePoint(std::string_view text, std::size_t& at);

// Game text: one byte a character, ISO-8859-1 (Latin) or that with the six Turkish letters at their
// places of code page 1254 (Turkish).
std::string LatinFromText(std::string_view text);
std::string TextFromLatin(std::string_view bytes);
std::string TurkishFromText(std::string_view text);
std::string TextFromTurkish(std::string_view bytes);

}  // namespace ZoMobile
