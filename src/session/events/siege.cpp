/*
 * Tracks the fight for the castle from the server's timer, owner and rank messages, and handles
 * the results of using gates and anvils. CswProtocol checks and decodes timers and ranks without
 * touching any state; SiegeFamily then copies the result into its SiegeState base and raises
 * OnCswChanged. A payload that fails to decode leaves the state as it was.
 */
#include "session/events/siege.h"

#include "base/clock.h"
#include "session/events/event_basics.h"
#include "session/merchants/anvil.h"
#include "session/nearby/nearby.h"
#include "session/self/zones.h"
#include "session/session.h"

namespace ZoMobile {

namespace {
// Both 2s can coexist: RanksOfClans is compared with the second byte after Ranks, Owner with the
// first.
constexpr std::uint8_t Ranks = 5, RanksOfClans = 2, Owner = 2;
}

// The try covers the whole body, so a payload that ends in the middle of a field gives nullopt
// instead of an exception.
std::optional<CswTimerInfo> CswProtocol::TryTimer(ByteSpan payload) try {
    constexpr std::uint8_t Timer = 0xE1, Running = 0, Closed = 1;
    if (payload.size() < 2 || payload[0] != Timer) return std::nullopt;
    // Closed needs no more than these two bytes; the defaults already mean closed, with no time
    // left and no owner.
    if (payload[1] == Closed) return CswTimerInfo{};
    if (payload[1] != Running || payload.size() < 8) return std::nullopt;
    ZoByteBuffer in(payload.subspan(2));
    in.SByte();
    CswTimerInfo timer;
    timer.Seconds = in.ReadUInt32();
    timer.Owner = in.ReadZoText();
    timer.Phase = CswPhase{in.ReadUInt8()};
    // The cast accepts any byte, so a value above War has to be turned away here.
    if (timer.Phase > CswPhase::War) return std::nullopt;
    if (in.Remaining() >= 4) timer.PhaseMinutes = in.ReadUInt32();
    return timer;
} catch (const ShortRead&) {
    return std::nullopt;
}

std::optional<std::vector<CswRankEntry>> CswProtocol::TryRanks(ByteSpan payload) try {
    constexpr int MostClans = 50;
    if (payload.size() <= 3 || payload[0] != Ranks || payload[1] != RanksOfClans) return std::nullopt;
    ZoByteBuffer in(payload.subspan(2));
    const int count = in.ReadUInt16();
    // Checked before the vector is sized by a count from the wire.
    if (count > MostClans) return std::nullopt;
    std::vector<CswRankEntry> ranks(count);
    for (CswRankEntry& entry : ranks) {
        entry.ClanId = in.ReadUInt16();
        entry.MarkVersion = in.ReadUInt16();
        entry.Name = in.ReadZoText();
        in.Skip(1);
        entry.Kills = in.ReadUInt16();
        in.Skip(1);
        entry.Rank = in.ReadUInt8();
    }
    return ranks;
} catch (const ShortRead&) {
    return std::nullopt;
}

bool SiegeFamily::RequestCswRank() {
    constexpr double Pause = 2;
    if (!MayTakePart(link_) || link_.Session().Zones().SelectedZone() != CswProtocol::CastleZone ||
        Clock::RealSeconds() < nextRankRequest_)
        return false;
    // The pause begins before the send, so an attempt that fails counts as well.
    nextRankRequest_ = DeadlineIn(Pause);
    return link_.Send(WizSiege, Ranks, RanksOfClans, std::uint16_t{0});
}

void SiegeFamily::HandleCswTimer(ByteSpan payload) {
    const auto timer = CswProtocol::TryTimer(payload);
    if (!timer) return;
    Phase = timer->Phase;
    CswOwnerName = timer->Owner;
    CswDeadline = DeadlineIn(timer->Seconds);
    // The length of the phase is never less than what is left: 900 seconds left of 30 minutes give
    // 1800, and without minutes 900. The product is taken in 64 bits, since minutes times 60 may
    // not fit in 32.
    CswPhaseSeconds = std::max<std::uint64_t>(timer->Seconds, std::uint64_t{timer->PhaseMinutes} * 60);
    if (Phase == CswPhase::Closed) {
        CswRanks.clear();
        CswRankReceived = false;
    }
    OnCswChanged();
}

void SiegeFamily::HandleSiege(ByteSpan payload) {
    if (auto ranks = CswProtocol::TryRanks(payload)) {
        CswRanks = std::move(*ranks);
        CswRankReceived = true;
        OnCswChanged();
    } else if (payload.size() >= 8 && payload[0] == Owner && payload[1] == 0) {
        CswOwnerClanId = ReadAt<std::uint16_t>(payload, 2);
        CswOwnerMark = ReadAt<std::uint16_t>(payload, 4);
        CswOwnerGrade = payload[7];
        if (CswOwnerClanId != 0) OnOwnerNamed(CswOwnerClanId, CswOwnerMark);
        OnCswChanged();
    }
}

void SiegeFamily::ResetCsw() {
    // Only the base part is replaced, which keeps the link and the listeners; nextRankRequest_
    // lies outside it and is reset by itself.
    static_cast<SiegeState&>(*this) = {};
    nextRankRequest_ = 0;
    OnCswChanged();
}

void SiegeFamily::HandleObjectEvent(ByteSpan payload) {
    constexpr std::uint8_t Anvil = 8, Refused = 0, Done = 1, Broken = 2;
    if (payload.size() < 2) return;
    if (payload[0] == Anvil) {
        if (payload.size() >= 4 && payload[1] <= Done)
            link_.Session().Anvil().OnAnvilEffect(ReadAt<std::uint16_t>(payload, 2), payload[1]);
    } else if (payload[1] == Refused) {
        ShowEventNotice(link_,
                        "Obje kullanılamadı. Yaklaş; CSW kapı kolunu yalnız kale sahibi clan kullanabilir.");
    } else if (payload[1] == Done && payload.size() >= 5 && payload[4] <= Broken) {
        const auto npcId = ReadAt<std::uint16_t>(payload, 2);
        // The NPC may not be known nearby; OnGateState is raised either way.
        if (NpcSpawnInfo* npc = link_.Session().Nearby().FindNpc(npcId)) npc->GateState = payload[4];
        OnGateState(npcId, payload[4]);
    }
}

}  // namespace ZoMobile
