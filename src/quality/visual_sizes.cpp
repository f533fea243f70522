/*
 * Keeps the player's sizes and the place of the clan's armband in memory, backed by the stored
 * settings. The first use reads them all, swaps former defaults for the present ones and clamps
 * the sizes. Setters change memory and settings together and then raise Changed; Reset writes the
 * start values, saves them and drops the copy in memory.
 */
#include "quality/visual_sizes.h"

#include <array>
#include <cmath>
#include <optional>

#include "base/numbers.h"
#include "base/settings.h"

namespace ZoMobile {

namespace {

// The start value is used when nothing is stored; least and most bound each value, and step is the
// size of one nudge.
struct Rule {
    const char* key;
    float start, least, most, step;
};
// In the order of VisualSize, whose number is the index here and in the loaded values.
constexpr std::array<Rule, std::size_t(VisualSize::Count)> rules{{
    {"ZoMobile.VisualSize.Camera", 12, 3.5f, 16, 0.5f},
    {"ZoMobile.VisualSize.Character", 1, 0.7f, 1.3f, 0.05f},
    {"ZoMobile.VisualSize.Wing", 1, 0.5f, 1.1f, 0.05f},
    {"ZoMobile.VisualSize.Pathos", 0.7f, 0.4f, 1.1f, 0.05f},
    {"ZoMobile.VisualSize.Nameplate", 0.1f, 0.05f, 1.5f, 0.05f},
}};
constexpr const char* ArmbandKey = "ZoMobile.VisualSize.ClanArmbandPart";
constexpr int Forearm = 1, ArmParts = 3;

/// Earlier versions stored other defaults, which nobody chose.
bool WasDefault(VisualSize size, float value) {
    auto near = [value](float old, float by) { return std::abs(value - old) <= by; };
    return size == VisualSize::Camera      ? near(5.2f, 0.05f) || near(7, 0.05f)
           : size == VisualSize::Nameplate ? near(0.25f, 0.01f)
                                           : false;
}
/// Stored where the player has chosen what was a default once.
std::string ChosenKey(VisualSize size) { return std::string(rules[std::size_t(size)].key) + ".Chosen"; }

struct Sizes {
    std::array<float, rules.size()> values{};
    int armband = Clamp(Settings::GetInt(ArmbandKey, Forearm), 0, ArmParts - 1);

    Sizes() {
        for (std::size_t i = 0; i < rules.size(); ++i) {
            float value = Settings::GetFloat(rules[i].key, rules[i].start);
            // A stored camera distance of 7 becomes 12, unless the mark says that the player chose
            // 7.
            if (WasDefault(VisualSize(i), value) && !Settings::Has(ChosenKey(VisualSize(i))))
                value = rules[i].start;
            values[i] = Clamp(value, rules[i].least, rules[i].most);
        }
    }
};
std::optional<Sizes> sizes;
// The reference is good until Reset or ResetStatics empties the store.
Sizes& Loaded() { return sizes ? *sizes : sizes.emplace(); }

}  // namespace

float ZoVisualSizeSettings::Of(VisualSize size) { return Loaded().values[std::size_t(size)]; }

void ZoVisualSizeSettings::Set(VisualSize size, float value) {
    const Rule& rule = rules[std::size_t(size)];
    float& known = Loaded().values[std::size_t(size)];
    value = Clamp(value, rule.least, rule.most);
    const bool alwaysTold = size == VisualSize::Wing || size == VisualSize::Pathos;
    // The tolerance grows with the value, so rounding errors do not count as a change. Wing and
    // Pathos are stored and announced even when equal.
    if (!alwaysTold && std::abs(value - known) <= 1e-6f * std::max(std::abs(value), std::abs(known))) return;
    known = value;
    Settings::SetFloat(rule.key, value);
    // Ten nudges down from 12 lead the camera to 7, a former default. Without the mark the next
    // load would put it back to 12.
    if (WasDefault(size, value)) Settings::SetInt(ChosenKey(size), 1);
    Changed();
}

void ZoVisualSizeSettings::Nudge(VisualSize size, int steps) {
    Set(size, Of(size) + float(steps) * rules[std::size_t(size)].step);
}

std::string ZoVisualSizeSettings::Format(VisualSize size, float value) {
    switch (size) {
        case VisualSize::Camera:
            return Fixed(value, 1) + " m";
        case VisualSize::Nameplate:
            return Fixed(value, 2) + " m";
        default:
            return std::to_string(RoundToInt(value * 100)) + "%";
    }
}

int ZoVisualSizeSettings::ClanArmbandPart() { return Loaded().armband; }

void ZoVisualSizeSettings::NudgeClanArmbandPart(int steps) {
    // The remainder of a negative number is negative in C++, so the length is added once more: one
    // step back from 0 gives -1, then 2.
    const int part = ((Loaded().armband + steps) % ArmParts + ArmParts) % ArmParts;
    if (std::exchange(Loaded().armband, part) == part) return;
    Settings::SetInt(ArmbandKey, part);
    Changed();
}

std::string ZoVisualSizeSettings::FormatClanArmbandPart(int part) {
    return part == 0 ? "Üst kol" : part == 2 ? "El" : "Ön kol";
}

void ZoVisualSizeSettings::Reset() {
    for (const Rule& rule : rules) Settings::SetFloat(rule.key, rule.start);
    Settings::SetInt(ArmbandKey, Forearm);
    Settings::Save();
    // Emptied before Changed, so that listeners read the start values.
    sizes.reset();
    Changed();
}

void ZoVisualSizeSettings::ResetStatics() { sizes.reset(); }

}  // namespace ZoMobile
