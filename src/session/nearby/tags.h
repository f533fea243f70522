#pragma once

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

/// Tags and military ranks of players, as the server announces them.
class TagsFamily {
public:
    /// Null without one; good until the next packet.
    const PlayerTag* TryGetPlayerTag(std::uint16_t userId) const;
    /// Empty without one.
    std::string MilitaryRankOf(std::uint16_t userId) const;
    void ClearTags();

    void HandleTagVarlock(ZoByteBuffer& in);

    Event<> OnTagsChanged;

private:
    void ReadTag(ZoByteBuffer& in);
    void ReadRank(ZoByteBuffer& in);

    std::unordered_map<std::uint16_t, PlayerTag> tags_;
    std::unordered_map<std::uint16_t, std::string> ranks_;
};

}  // namespace ZoMobile
