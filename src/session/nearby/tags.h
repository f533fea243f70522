#pragma once

#include <array>
#include <string>
#include <unordered_map>

#include "base/event.h"
#include "base/vectors.h"
#include "session/session_link.h"

namespace ZoMobile {

/// A text that a player has chosen to stand over the name.
struct PlayerTag {
    std::string Text;
    ZoMobile::Color Color{1};
};

/// Tags and military ranks of players, as the server announces them, and what it adds when one is inspected.
class TagsFamily {
public:
    explicit TagsFamily(SessionLink& link) : link_(link) {}

    static constexpr std::uint32_t TagChangeItemId = 800099000;
    static constexpr int LongestTag = 20, ViewInfoPerkCount = 13;

    /// Null without one; good until the next packet.
    const PlayerTag* TryGetPlayerTag(std::uint16_t userId) const;
    /// Empty without one.
    std::string MilitaryRankOf(std::uint16_t userId) const;
    void ClearTags();
    /// A player goes by another id now, and takes tag and rank along.
    void NoteNewId(std::uint16_t before, std::uint16_t now);

    /// The colour has red in its lowest byte, then green and blue.
    bool SendTagChange(std::string_view tag, std::uint32_t color);

    void HandleTagVarlock(ZoByteBuffer& in);
    /// The packet of the balances goes on to others.
    bool ReadSelfTagFromUiInfo(ZoByteBuffer& in);
    bool HandleViewInfoVarlock(ByteSpan payload);

    Event<> OnTagsChanged;
    /// A tag card was used: the player may choose.
    Event<> OnTagChangeRequested;
    /// What to tell the player, and whether the tag was changed.
    Event<const std::string&, bool> OnTagResult;
    // Of the player who is being inspected.
    Event<std::uint64_t> OnViewInfoCoins;
    Event<const std::array<std::uint16_t, ViewInfoPerkCount>&> OnViewInfoPerks;

private:
    std::string ReadTag(ZoByteBuffer& in, std::uint16_t userId);
    void ReadRank(ZoByteBuffer& in);

    SessionLink& link_;
    std::unordered_map<std::uint16_t, PlayerTag> tags_;
    std::unordered_map<std::uint16_t, std::string> ranks_;
};

}  // namespace ZoMobile
