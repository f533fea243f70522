/*
 * Requests the ranking of fighters and stores it for both nations, along with the own rank. The
 * ranking arrives in one message; symbols and rewards come in another, made of blocks. Symbols are
 * matched to entries by position alone, so the ranking has to be in place before them. OnPkRank
 * has no arguments, and listeners read the public lists.
 */
#include "session/party/pk_ranking.h"

#include "base/log.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t Ranking = 1;
// Blocks of the extension message; every other kind has the symbols of the second nation.
constexpr std::uint8_t FirstSymbols = 1, Rewards = 3;

void ReadPkList(ZoByteBuffer& in, std::vector<PkRankEntry>& list) {
    list.clear();
    for (int left = in.ReadUInt16(); left > 0; --left) {
        PkRankEntry entry;
        entry.Name = in.ReadZoText();
        entry.Nation = in.ReadUInt8();
        entry.ClanId = in.ReadUInt16();
        entry.MarkVersion = in.ReadUInt16();
        entry.Clan = in.ReadZoText();
        entry.Loyalty = in.ReadUInt32();
        entry.Bonus = in.ReadUInt16();
        entry.Symbol = in.ReadInt8();
        list.push_back(std::move(entry));
    }
}

}  // namespace

bool PkRankingFamily::RequestPkRank() { return link_.MayPlay() && link_.Send(WizRank, Ranking); }

void PkRankingFamily::HandlePkRank(ZoByteBuffer& in) {
    if (in.Size() == 0 || in.ReadUInt8() != Ranking) return;
    try {
        // The order is fixed by the message: both lists first, then the own figures.
        ReadPkList(in, PkRankDorvak);
        ReadPkList(in, PkRankAurenth);
        PkMyRank = in.ReadUInt16();
        PkMyLoyalty = in.ReadUInt32();
        PkMyBonus = in.ReadUInt16();
    } catch (const ShortRead& error) {
        return Log::Warn("ZOMOBILE_PKRANK_PARSE: len={} {}", in.Size(), error.what());
    }
    OnPkRank();
}

void PkRankingFamily::HandlePkRankVarlock(ZoByteBuffer& in) {
    // One leading byte precedes the blocks. A block needs at least three bytes, one for its kind
    // and two for its count.
    in.Skip(1);
    try {
        while (in.Remaining() >= 3) ReadBlock(in);
    } catch (const ShortRead&) {
        // What came before the cut counts.
    }
    OnPkRank();
}

void PkRankingFamily::ReadBlock(ZoByteBuffer& in) {
    std::uint8_t kind = in.ReadUInt8();
    std::size_t count = in.ReadUInt16();
    if (kind == Rewards) {
        PkRankRewards.clear();
        while (count-- > 0) PkRankRewards.push_back({in.ReadUInt32(), in.ReadUInt16()});
        return;
    }
    auto& list = kind == FirstSymbols ? PkRankDorvak : PkRankAurenth;
    for (std::size_t i = 0; i < count; ++i) {
        // The symbol is read even when no entry is left for it, so that the next block starts at
        // the right byte: with five symbols for three entries the last two are dropped.
        std::uint8_t symbol = in.ReadUInt8();
        if (i < list.size()) list[i].SymbolId = symbol;
    }
}

}  // namespace ZoMobile
