/*
 * Keeps the voice choices as integers in the device settings under a common prefix. Every write
 * goes through Set, which raises Changed at once but leaves the saving to Flush, so that a dragged
 * slider need not save at each step.
 */
#include "voice/voice_settings.h"

#include "base/numbers.h"
#include "base/settings.h"
#include "base/text.h"

namespace ZoMobile {

Event<> PartyVoiceSettings::Changed;

static bool dirty = false;

static std::string Stored(std::string_view key) { return std::string("ZO.voice.").append(key); }
// Makes "Kara " and "kara" share one entry.
static std::string Key(std::string_view name) { return LowerInvariant(Trimmed(name)); }

int PartyVoiceSettings::Get(std::string_view key, int fallback) {
    return Settings::GetInt(Stored(key), fallback);
}

void PartyVoiceSettings::Set(std::string_view key, int value) {
    // A value equal to the fallback is still written when nothing was stored before.
    if (Settings::Has(Stored(key)) && Get(key, 0) == value) return;
    Settings::SetInt(Stored(key), value);
    dirty = true;
    Changed();
}

void PartyVoiceSettings::SetVolume(std::string_view key, int volume) { Set(key, Clamp(volume, 0, 100)); }

bool PartyVoiceSettings::IsMemberMuted(std::string_view name) {
    return !name.empty() && Get("mute." + Key(name), false);
}

void PartyVoiceSettings::SetMemberMuted(std::string_view name, bool muted) {
    if (!name.empty()) Set("mute." + Key(name), muted);
}

int PartyVoiceSettings::MemberVolume(std::string_view name) {
    return name.empty() ? PlainVolume : Get("vol." + Key(name), PlainVolume);
}

void PartyVoiceSettings::SetMemberVolume(std::string_view name, int volume) {
    if (!name.empty()) SetVolume("vol." + Key(name), volume);
}

void PartyVoiceSettings::Flush() {
    if (std::exchange(dirty, false)) Settings::Save();
}

int PartyVoiceSettings::ToChordaVolume(int slider) {
    // The loud side has half the range of the quiet one: 0 gives -50, 50 gives 0, 75 gives 12 and
    // 100 gives 25.
    const int above = Clamp(slider, 0, 100) - PlainVolume;
    return above <= 0 ? above : above / 2;
}

}  // namespace ZoMobile
