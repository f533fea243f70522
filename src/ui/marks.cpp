/*
 * Cleans texts of tags. OwnMarks copies the text piece by piece, writes accepted tags anew in
 * lower case and keeps the open ones on a stack, so that they close in order. Of anything else it
 * drops only the bracket that opens it.
 */
#include "ui/marks.h"

#include <algorithm>
#include <vector>

#include "base/text.h"

namespace ZoMobile {

/// In the form that texts understand; empty for none.
static std::string OpeningTag(std::string_view tag) {
    constexpr std::string_view color = "color=#", digits = "0123456789abcdef";
    std::string lower = LowerInvariant(tag);
    if (lower == "b" || lower == "i") return lower;
    // What follows the prefix of 7 letters: 6 for color=#ff8800. The minimum keeps shorter tags at
    // 0 instead of wrapping around.
    const std::size_t length = lower.size() - std::min(lower.size(), color.size());
    const bool plain = lower.find_first_not_of(digits, color.size()) == std::string::npos;
    return lower.starts_with(color) && (length == 6 || length == 8) && plain ? lower : "";
}

bool HasMarks(std::string_view text) { return ContainsIgnoringCase(text, "<color="); }

std::string OwnMarks(std::string_view text) {
    std::string safe;
    std::vector<std::string> open;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t start = std::min(text.find('<', at), text.size());
        safe += text.substr(at, start - at);
        at = start + 1;
        // A tag holds no other, so every letter is looked at twice at most.
        const std::size_t end = text.find_first_of("<>", at);
        if (end == std::string_view::npos || text[end] == '<') continue;
        const std::string_view tag = text.substr(at, end - at);
        if (std::string opening = OpeningTag(tag); !opening.empty()) {
            safe += "<" + opening + ">";
            // Closing tags carry the name alone: color, without its value.
            open.push_back(opening.substr(0, opening.find('=')));
        } else if (!open.empty() && tag.starts_with('/') && LowerInvariant(tag.substr(1)) == open.back()) {
            // Only the innermost tag can be closed: <b><i>x</b> becomes <b><i>x/b></i></b>.
            safe += "</" + open.back() + ">";
            open.pop_back();
        } else {
            // The position is still right behind the bracket, so the rest is copied as text.
            continue;
        }
        at = end + 1;
    }
    for (; !open.empty(); open.pop_back()) safe += "</" + open.back() + ">";
    return safe;
}

std::string WithoutMarks(std::string_view text) { return Replaced(std::string(text), "<", ""); }

}  // namespace ZoMobile
