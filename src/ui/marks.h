#pragma once

#include <string>
#include <string_view>

namespace ZoMobile {

/// Whether a line shows colours of its own.
bool HasMarks(std::string_view text);
/// A text from outside, safe among others that show tags: colours, bold and italic stay and end within it.
/// Whatever else looks like a tag is shown as plain text.
std::string OwnMarks(std::string_view text);
/// The same for names, which have no tags at all.
std::string WithoutMarks(std::string_view text);

}  // namespace ZoMobile
