#pragma once

#include <map>

#include "session/social/hub_protocol.h"

namespace ZoMobile {

/// The pages of the server's directory of players that have been fetched for one query.
class SocialHubRoster {
public:
    static constexpr int PageSize = SocialHubProtocol::PageSize;

    int Total() const { return total_; }  ///< -1 while it is not known
    const std::string& Search() const { return search_; }
    std::uint8_t Filter() const { return filter_; }
    int Generation() const { return generation_; }  ///< counts the queries
    int Revision() const { return revision_; }

    /// Whether it is another one.
    bool SetQuery(std::string_view search, std::uint8_t filter);
    /// Null while its page is not here.
    const SocialHubPlayer* TryGet(int index) const;
    bool Needs(int page) const;
    /// All pages are needed again, and can be read until they come.
    void MarkStale();
    /// False for the answer to an earlier query.
    bool Apply(int generation, const SocialHubPage& page);

private:
    struct Page {
        std::vector<SocialHubPlayer> players;
        bool stale = false;
    };
    std::map<int, Page> pages_;
    std::string search_;
    std::uint8_t filter_ = 0;
    int total_ = -1, generation_ = 0, revision_ = 0;
};

}  // namespace ZoMobile
