#pragma once

#include <string_view>

#include "base/event.h"

namespace ZoMobile {

/// The player's choices for party voice, kept on the device. Volumes go from 0 to 100.
class PartyVoiceSettings {
public:
    static constexpr int PlainVolume = 50;

    static bool Enabled() { return Get("enabled", false); }
    static void SetEnabled(bool on) { Set("enabled", on); }
    static bool MicMuted() { return Get("micMuted", false); }
    static void SetMicMuted(bool muted) { Set("micMuted", muted); }
    static bool SpeakerMuted() { return Get("speakerMuted", false); }
    static void SetSpeakerMuted(bool muted) { Set("speakerMuted", muted); }
    static bool NoiseSuppression() { return Get("noise", true); }
    static void SetNoiseSuppression(bool on) { Set("noise", on); }
    static bool EchoCancellation() { return Get("echo", true); }
    static void SetEchoCancellation(bool on) { Set("echo", on); }
    static bool AutoGain() { return Get("gain", true); }
    static void SetAutoGain(bool on) { Set("gain", on); }
    static int OutputVolume() { return Get("output", PlainVolume); }
    static void SetOutputVolume(int volume) { SetVolume("output", volume); }
    static int InputVolume() { return Get("input", PlainVolume); }
    static void SetInputVolume(int volume) { SetVolume("input", volume); }

    // By the character's name, in any case.
    static bool IsMemberMuted(std::string_view name);
    static void SetMemberMuted(std::string_view name, bool muted);
    static int MemberVolume(std::string_view name);
    static void SetMemberVolume(std::string_view name, int volume);

    /// Saves, if something was written.
    static void Flush();
    /// On the scale of the voice service.
    static int ToChordaVolume(int slider);

    /// Inside every write that changes a value.
    static Event<> Changed;

private:
    static int Get(std::string_view key, int fallback);
    static void Set(std::string_view key, int value);
    static void SetVolume(std::string_view key, int volume);
};

}  // namespace ZoMobile
