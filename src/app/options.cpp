/*
 * Turns the command line into an Options value. One table holds the name, value, help text and
 * action of each option; Read looks arguments up in it and runs the action, and Help prints it, so
 * a new option needs just one new row. The small parsers throw ArgumentError with an empty text,
 * and Read puts the message for the user in its place.
 */
#include "app/options.h"

#include <array>
#include <functional>
#include <vector>

#include <fmt/core.h>

#include "base/errors.h"
#include "base/numbers.h"
#include "base/text.h"

namespace ZoMobile {

namespace {

// An empty value marks a switch: Read then takes no further argument and passes an empty text to
// the action.
struct Option {
    std::string name;
    std::string value;  ///< how its value is called; none for a switch
    std::string help;
    std::function<void(Options&, const std::string&)> take;
};

// Wants exactly Count parts, none of them negative. With a Count of 4 and a comma, "0,0,1920,1080"
// gives four floats, while "0,0,1920" has three parts and throws.
template <std::size_t Count>
std::array<float, Count> Numbers(const std::string& text, char separator) {
    std::array<float, Count> numbers{};
    auto parts = Split(text, separator);
    if (parts.size() != Count) throw ArgumentError("");
    for (std::size_t i = 0; i < Count; ++i) {
        auto number = ParseNumber(parts[i]);
        if (!number || *number < 0) throw ArgumentError("");
        numbers[i] = static_cast<float>(*number);
    }
    return numbers;
}

// The separator is a line break, which an ordinary argument does not hold, so the whole text is
// read as one number.
float Number(const std::string& text) { return Numbers<1>(text, '\n')[0]; }

Vec2 Size(const std::string& text) {
    auto [width, height] = Numbers<2>(text, 'x');
    // Both sides must lie between 1 and 16384: "1920x1080" passes, "0x1080" throws.
    if (width < 1 || height < 1 || width > 16384 || height > 16384) throw ArgumentError("");
    return {width, height};
}

Reachability Network(const std::string& text) {
    if (text == "none") return Reachability::None;
    if (text == "carrier") return Reachability::Carrier;
    if (text == "local") return Reachability::Local;
    // Only the three lower-case words count; any other spelling is refused.
    throw ArgumentError("");
}

const std::vector<Option>& All() {
    using Text = const std::string&;
    // Built on the first call and kept, so the pointer that Read holds to a row stays valid.
    static const std::vector<Option> options = {
        {"--deployment", "FILE", "addresses and keys of the servers",
         [](Options& o, Text text) { o.deployment = text; }},
        {"--content", "PATH", "folder or archive of assets", [](Options& o, Text text) { o.content = text; }},
        {"--data", "FOLDER", "where settings and patched content are kept",
         [](Options& o, Text text) { o.data = text; }},
        {"--pictures", "FOLDER", "where F12 saves what the screen shows",
         [](Options& o, Text text) { o.pictures = text; }},
        {"--offscreen", "", "draw in memory, without a display",
         [](Options& o, Text) { o.offscreen = true; }},
        {"--fullscreen", "", "take the whole screen", [](Options& o, Text) { o.fullscreen = true; }},
        {"--size", "WIDTHxHEIGHT", "the screen, in pixels",
         [](Options& o, Text text) { o.device.screenSize = Size(text); }},
        {"--density", "DPI", "the screen's dots per inch",
         [](Options& o, Text text) { o.device.density = Number(text); }},
        {"--safe-area", "X,Y,WIDTH,HEIGHT", "the part of the screen that nothing covers, from the lower left",
         [](Options& o, Text text) {
             // Taken in the order typed and not compared with the screen size, which may be set by
             // a later option.
             auto [x, y, width, height] = Numbers<4>(text, ',');
             o.device.safeArea = {x, y, width, height};
         }},
        {"--phone", "", "behave as on a phone",
         [](Options& o, Text) {
             // One switch sets two fields; the share above 0 is also what makes ShowKeyboardArea
             // build its shade.
             o.device.phone = true;
             o.device.keyboardShare = 0.45f;
         }},
        {"--developer", "", "full log, and a login without patches",
         [](Options& o, Text) { o.device.developer = true; }},
        {"--version-code", "NUMBER", "the installed version, as the patch server counts",
         [](Options& o, Text text) { o.device.versionCode = RoundToInt(Number(text)); }},
        {"--version-name", "TEXT", "the same, as players read it",
         [](Options& o, Text text) { o.device.versionName = text; }},
        {"--network", "none|carrier|local", "how the device reaches the net",
         [](Options& o, Text text) { o.device.reachability = Network(text); }},
        {"--help", "", "this list", [](Options& o, Text) { o.help = true; }},
    };
    return options;
}

}  // namespace

void Options::Read(std::span<const char* const> arguments) {
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string name = arguments[i];
        const Option* known = nullptr;
        // The search runs through to the end, so of two rows with the same name the later one
        // would be used.
        for (const Option& option : All())
            if (option.name == name) known = &option;
        if (!known) throw ArgumentError("unknown option " + name + "; --help lists them");
        std::string value;
        if (!known->value.empty()) {
            // Steps on to the next argument and takes it as the value whatever it looks like:
            // "--data --phone" names a folder "--phone" and sets no phone. At the end of the list
            // there is nothing to take.
            if (++i == arguments.size()) throw ArgumentError(name + " needs a value: " + known->value);
            value = arguments[i];
        }
        try {
            // Options act in the order typed, so when one is repeated the last value stays.
            known->take(*this, value);
        } catch (const ArgumentError&) {
            throw ArgumentError(name + " takes " + known->value + ", not " + value);
        }
    }
}

std::string Options::Help() {
    std::string help = "zomobile [options]\n";
    // Name and value are padded to 32 characters: "--size WIDTHxHEIGHT" has 19 and gets 13 spaces
    // more. A longer pair would push its help text to the right and not be cut.
    for (const Option& option : All())
        help += fmt::format("  {:<32} {}\n", option.name + " " + option.value, option.help);
    return help;
}

}  // namespace ZoMobile
