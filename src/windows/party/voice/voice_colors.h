/*
 * Gives voice its shared colours and turns a voice state into one of them, while the caller picks
 * the shades for off and unavailable.
 */
#pragma once

#include "base/vectors.h"
#include "voice/voice_manager.h"

namespace ZoMobile {

inline constexpr Color VoiceIdle{0.93f, 0.87f, 0.74f, 1}, VoiceDim{0.5f, 0.48f, 0.44f, 1},
    VoiceOn = Rgb(0x6EE678), VoiceWait = Rgb(0xF5CD5A), VoiceBad = Rgb(0xEB5041);

inline Color VoiceColor(PartyVoiceState state, Color off, Color unavailable) {
    switch (state) {
        case PartyVoiceState::Unavailable:
            return unavailable;
        case PartyVoiceState::Off:
            return off;
        case PartyVoiceState::Connected:
            return VoiceOn;
        case PartyVoiceState::Failed:
            return VoiceBad;
        // Every state not named above, Reconnecting among them, shows as waiting.
        default:
            return VoiceWait;
    }
}

}  // namespace ZoMobile
