/*
 * Asks the server for the burning level at intervals and takes it from either of two kinds of
 * message; a message that yields none leaves the stored level as it was.
 */
#include "session/self/burning.h"

#include <algorithm>
#include <optional>

#include "base/clock.h"
#include "session/entry/recovery.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t CharacterInfo = 0xA7, BurningInfo = 0xB1;  // on the extension channel
constexpr float AskEvery = 120;

std::optional<std::uint16_t> LevelIn(ByteSpan payload) try {
    // The level fills bytes 27 and 28, hence at least 29 bytes.
    if (payload[0] == BurningInfo && payload.size() >= 29) return ReadAt<std::uint16_t>(payload, 27);
    if (payload[0] != CharacterInfo || payload.size() < 46) return {};
    ByteReader in(payload.subspan(45));
    // Two fields carry their own length here, so the level has no fixed offset.
    in.Skip(in.U16());
    in.Skip(9);
    in.Skip(in.U16());
    in.Skip(4);
    return in.U16();
} catch (const ShortRead&) {
    return {};
}

}  // namespace

void BurningFamily::RequestBurningInfo() {
    if (Clock::UnscaledTime() < nextRequest_ || !link_.MayPlay(Allow::Suspended) ||
        link_.Session().Recovery().IsReconnecting())
        return;
    nextRequest_ = Clock::UnscaledTime() + AskEvery;
    link_.Send(Varlock, BurningInfo);
}

void BurningFamily::ReadBurning(ByteSpan payload) {
    // A level of 260 becomes 3 before the cast, which would otherwise wrap it to 4.
    if (const auto level = LevelIn(payload))
        level_ = static_cast<std::uint8_t>(std::min<int>(*level, HighestLevel));
}

}  // namespace ZoMobile
