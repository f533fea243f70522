#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ZoMobile {

/// The letters that a text can have where it is going.
enum class LetterSet : std::uint8_t {
    Game,   ///< of game text
    Latin,  ///< of ISO-8859-1, without those that game text reads as other ones
    Every
};

/// A text as others will read it: what cannot go there becomes its nearest plain letter, or is left out.
std::string Spelled(std::string_view text, LetterSet letters);
/// For what people search: without case and marks, so that "kilic" is found in "Kılıç".
bool ContainsPlainly(std::string_view text, std::string_view part);

}  // namespace ZoMobile
