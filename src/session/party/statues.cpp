/*
 * Requests the statue ranking of Havelmere, checks the reply strictly and keeps the last good one.
 * TryRead accepts a reply as a whole or not at all, so a single bad entry discards it.
 * HandleHavelmereStatues then either replaces the stored entries and raises the change event, or
 * leaves them alone and raises an error text.
 */
#include "session/party/statues.h"

#include <algorithm>

#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"
#include "session/entry/recovery.h"
#include "session/self/zones.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t Success = 1, FirstTownZone = 21, LastTownZone = 25;
// Two nations with three ranks each make the six entries.
constexpr int MostEntries = 6, LongestName = 30;
constexpr double RequestPause = 10;

HavelmereStatueEntry ReadEntry(ZoByteBuffer& in) {
    HavelmereStatueEntry entry;
    entry.Nation = in.ReadUInt8();
    entry.Rank = in.ReadUInt8();
    entry.Name = in.ReadZoText();
    entry.Loyalty = in.ReadUInt32();
    entry.Race = in.ReadUInt8();
    entry.ClassId = in.ReadUInt16();
    for (std::uint32_t& item : entry.Equipment) item = in.ReadUInt32();
    return entry;
}

bool IsSound(const HavelmereStatueEntry& entry) {
    return (entry.Nation == 1 || entry.Nation == 2) && entry.Rank >= 1 && entry.Rank <= 3 &&
           !IsBlank(entry.Name) && TextLength(entry.Name) <= LongestName && entry.Loyalty != 0;
}

}  // namespace

std::optional<std::vector<HavelmereStatueEntry>> HavelmereStatueProtocol::TryRead(ByteSpan payload) {
    try {
        ZoByteBuffer in(payload);
        // The conditions run left to right, each consuming one byte, so their order is the order
        // of the header.
        if (in.ReadUInt8() != SubOpcode || in.ReadUInt8() != Ranking || in.ReadUInt8() != Success) return {};
        const int count = in.ReadUInt8();
        if (count > MostEntries) return {};
        std::vector<HavelmereStatueEntry> entries;
        for (int i = 0; i < count; ++i) {
            HavelmereStatueEntry entry = ReadEntry(in);
            auto repeats = [&](const HavelmereStatueEntry& seen) {
                return (seen.Nation == entry.Nation && seen.Rank == entry.Rank) ||
                       SameIgnoringCase(seen.Name, entry.Name);
            };
            // Each place and each name may appear once: a second entry for nation 1, rank 2
            // rejects the reply, as does a name that differs only in case.
            if (!IsSound(entry) || std::ranges::any_of(entries, repeats)) return {};
            entries.push_back(std::move(entry));
        }
        // Bytes left over mean that the layout differs from the one read here, so the entries are
        // not used.
        if (in.Remaining() != 0) return {};
        return entries;
    } catch (const std::exception&) {
        return {};
    }
}

bool HavelmereStatueProtocol::IsDatabaseFailure(ByteSpan payload) {
    // The whole payload must be these four bytes; the answer only selects the error text.
    return std::ranges::equal(payload, Bytes{SubOpcode, Ranking, 0, 0});
}

bool StatuesFamily::RequestHavelmereStatues() {
    const std::uint8_t zone = link_.Session().Zones().SelectedZone();
    if (!link_.MayPlay() || link_.Session().Recovery().IsReconnecting() || zone < FirstTownZone ||
        zone > LastTownZone || Clock::RealSeconds() < nextRequest_)
        return false;
    // The pause starts before sending, so further calls within ten seconds return false.
    nextRequest_ = Clock::RealSeconds() + RequestPause;
    return link_.Send(Varlock, HavelmereStatueProtocol::SubOpcode, HavelmereStatueProtocol::Ranking);
}

void StatuesFamily::HandleHavelmereStatues(ByteSpan payload) {
    if (auto entries = HavelmereStatueProtocol::TryRead(payload)) {
        entries_ = std::move(*entries);
        hasSnapshot_ = true;
        return OnHavelmereStatuesChanged();
    }
    const std::string text = HavelmereStatueProtocol::IsDatabaseFailure(payload)
                                 ? "Sıralama sorgusu başarısız"
                                 : "Sıralama verisi uyumsuz";
    Log::Warn("HAVELMERE_STATUE: {}", text);
    OnHavelmereStatuesError(text);
}

void StatuesFamily::ResetHavelmereStatues() {
    entries_.clear();
    hasSnapshot_ = false;
    // Lifts the pause, so that a request after a reset need not wait for the old one.
    nextRequest_ = 0;
    OnHavelmereStatuesChanged();
}

}  // namespace ZoMobile
