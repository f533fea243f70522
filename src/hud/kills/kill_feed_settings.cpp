/*
 * Keeps the kill feed's choices in the settings store and raises Changed when one of them really
 * becomes another. Numbers are checked both when read and when written; the editing flag lives in
 * memory and is shared by all clients.
 */
#include "hud/kills/kill_feed_settings.h"

#include <utility>

#include "base/numbers.h"
#include "base/settings.h"

namespace ZoMobile {

namespace {

constexpr const char *EnabledKey = "ZO.KillFeed.Enabled", *GlowKey = "ZO.KillFeed.Glow";

// A stored number with its default and limits.
struct Number {
    const char* key;
    float fallback, least, most;

    // A clamp does not help against NaN, so what is not finite becomes the default. A scale of 2
    // becomes 1.5.
    float Valid(float value) const { return std::isfinite(value) ? Clamp(value, least, most) : fallback; }
    float Get() const { return Valid(Settings::GetFloat(key, fallback)); }
    /// Whether it is another now.
    bool Set(float value) const {
        const float from = Get(), to = Valid(value);
        // The tolerance grows with the values, so rounding noise does not raise Changed. Stepping
        // up at the upper limit also ends here, as the clamped value is the old one.
        if (std::abs(to - from) < 1e-6f * std::max({std::abs(from), std::abs(to), 1.0f})) return false;
        Settings::SetFloat(key, to);
        return true;
    }
};
constexpr Number Size{"ZO.KillFeed.Scale", 1, 0.6f, 1.5f}, Seconds{"ZO.KillFeed.Duration", 6, 3, 10};
constexpr Number X{"ZO.KillFeed.X", 0, -4096, 4096}, Y{"ZO.KillFeed.Y", 0, -4096, 4096};

void Switch(const char* key, bool on) {
    // A missing key counts as on.
    if ((Settings::GetInt(key, 1) != 0) == on) return;
    Settings::SetInt(key, on);
    ZoKillFeedSettings::Changed();
}

}  // namespace

bool ZoKillFeedSettings::Enabled() { return Settings::GetInt(EnabledKey, 1) != 0; }
void ZoKillFeedSettings::SetEnabled(bool on) { Switch(EnabledKey, on); }
bool ZoKillFeedSettings::GlowEnabled() { return Settings::GetInt(GlowKey, 1) != 0; }
void ZoKillFeedSettings::SetGlowEnabled(bool on) { Switch(GlowKey, on); }

float ZoKillFeedSettings::Scale() { return Size.Get(); }
void ZoKillFeedSettings::SetScale(float scale) {
    if (Size.Set(scale)) Changed();
}
float ZoKillFeedSettings::Duration() { return Seconds.Get(); }
void ZoKillFeedSettings::SetDuration(float seconds) {
    if (Seconds.Set(seconds)) Changed();
}
Vec2 ZoKillFeedSettings::Offset() { return {X.Get(), Y.Get()}; }
void ZoKillFeedSettings::SetOffset(Vec2 offset) {
    // Both are set before the test; calling them inside the || would skip Y whenever X had
    // changed.
    const bool across = X.Set(offset.x), up = Y.Set(offset.y);
    if (across || up) Changed();
}

void ZoKillFeedSettings::SetEditing(bool on) {
    if (std::exchange(editing, on) != on) Changed();
}

void ZoKillFeedSettings::Reset() {
    for (const char* key : {EnabledKey, GlowKey}) Settings::SetInt(key, 1);
    // Written past the setters, so listeners hear one Changed for the whole reset.
    for (const Number& number : {Size, Seconds, X, Y}) Settings::SetFloat(number.key, number.fallback);
    Changed();
    Save();
}

void ZoKillFeedSettings::Save() { Settings::Save(); }

}  // namespace ZoMobile
