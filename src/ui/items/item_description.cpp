/*
 * Turns the item table's markup into label markup in one pass over the text. Recognised tags go
 * through a Markup, which holds the output and a stack of the tags still open, or become plain
 * text; an unrecognised tag is dropped. A colour is cut out of its tag by ColorValue and mapped to
 * hex by NormalizeColor. What the stack still holds at the end is closed there.
 */
#include "ui/items/item_description.h"

#include <algorithm>
#include <cctype>
#include <optional>
#include <vector>

#include "base/text.h"

namespace ZoMobile {

namespace {

bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

/// What follows "color=" in a tag: a word, or # and 6 or 8 digits.
std::string_view ColorValue(std::string_view tag) {
    // A hit without a value doesn't end the search: in "<font color color=red>" the first "color"
    // lacks its "=", so the second one gives "red".
    for (std::size_t start = 0; start + 5 < tag.size(); ++start) {
        if (!SameIgnoringCase(tag.substr(start, 5), "color")) continue;
        std::string_view rest = tag.substr(start + 5);
        auto take = [&](std::string_view oneOf) {
            // With nothing but blanks left the search gives npos, which min cuts to the size that
            // remove_prefix accepts.
            rest.remove_prefix(std::min(rest.find_first_not_of(" \t\r\n"), rest.size()));
            const bool there = !rest.empty() && oneOf.find(rest[0]) != oneOf.npos;
            if (there) rest.remove_prefix(1);
            return there;
        };
        if (!take("=")) continue;
        take("'\"@");
        // No character is in an empty set, so this just skips blanks after the quote.
        take("");
        if (rest.starts_with('#')) {
            const std::size_t digits =
                std::min(rest.find_first_not_of("0123456789abcdefABCDEF", 1), rest.size()) - 1;
            // Seven digits count as six and more than eight are cut: "#FF33331" gives "#FF3333".
            if (digits >= 6) return rest.substr(0, digits >= 8 ? 9 : 7);
        } else if (const auto letters = std::ranges::find_if_not(rest, IsLetter) - rest.begin();
                   letters > 0) {
            return rest.substr(0, std::size_t(letters));
        }
    }
    return {};
}

std::optional<std::string_view> NormalizeColor(std::string_view value) {
    static constexpr std::pair<std::string_view, std::string_view> Named[] = {
        {"red", "#FF3333"},   {"blue", "#3399FF"},   {"lime", "#00FF00"},   {"green", "#00CC55"},
        {"white", "#FFFFFF"}, {"orange", "#FF9933"}, {"purple", "#CC66FF"}, {"yellow", "#FFFF33"}};
    if (value.starts_with('#')) return value;
    for (auto [name, color] : Named)
        if (SameIgnoringCase(value, name)) return color;
    return std::nullopt;
}

struct Markup {
    std::string text;
    std::vector<std::string> open;

    void Open(const std::string& tag, std::string_view value = "") {
        text += "<" + tag + (value.empty() ? "" : "=") + std::string(value) + ">";
        open.push_back(tag);
    }
    void CloseLast() {
        text += "</" + open.back() + ">";
        open.pop_back();
    }
    /// With all that was opened since.
    void Close(std::string_view tag) {
        // Without this check a closing tag that has no partner would run the stack empty in the
        // loop below.
        if (std::ranges::find(open, tag) == open.end()) return;
        while (open.back() != tag) CloseLast();
        CloseLast();
    }
};

}  // namespace

std::string FormatItemDescription(std::string_view raw, std::string_view playerName) {
    constexpr std::size_t LongestTag = 120;
    const std::string source = Replaced(Replaced(std::string(raw), "|", "\n"), "&nbsp;", " ");
    Markup out;
    for (std::size_t at = 0; at < source.size(); ++at) {
        const std::string_view ahead = std::string_view(source).substr(at, LongestTag + 2);
        const std::size_t end = source[at] == '<' ? ahead.find('>') : ahead.npos;
        // A '<' with no '>' inside the window, or directly followed by one, stays as text.
        if (end == ahead.npos || end < 2) {
            out.text += source[at];
            continue;
        }
        const std::string_view written = ahead.substr(0, end + 1);
        const std::string tag = LowerInvariant(written);
        // Stops on the '>', which the loop's own step then passes.
        at += end;
        if (tag.starts_with("<font") || tag.starts_with("<color")) {
            if (auto color = NormalizeColor(ColorValue(written))) out.Open("color", *color);
        } else if (tag.starts_with("</font") || tag == "</color>") {
            out.Close("color");
        } else if (tag == "<b>" || tag == "<i>") {
            out.Open(tag.substr(1, 1));
        } else if (tag == "</b>" || tag == "</i>") {
            out.Close(tag.substr(2, 1));
        } else if (tag == "<p>" || tag == "</p>" || tag.starts_with("<br")) {
            out.text += '\n';
        } else if (tag == "<selfname>") {
            // Without its angle brackets the name can't form a tag in the label.
            out.text += Replaced(Replaced(std::string(playerName), "<", ""), ">", "");
        }
    }
    while (!out.open.empty()) out.CloseLast();
    return std::string(Trimmed(out.text));
}

}  // namespace ZoMobile
