/*
 * Keeps a sparse cache of directory pages for one query. SetQuery drops them and starts a new
 * generation, Needs tells whether a page has to be fetched, and Apply files an answer only if it
 * carries the current generation. Readers look players up by index through TryGet.
 */
#include "windows/social/hub/roster.h"

namespace ZoMobile {

bool SocialHubRoster::SetQuery(std::string_view search, std::uint8_t filter) {
    search = SocialHubProtocol::Clip(search);
    if (search == search_ && filter == filter_) return false;
    search_ = search;
    filter_ = filter;
    pages_.clear();
    total_ = -1;
    ++generation_;
    ++revision_;
    return true;
}

const SocialHubPlayer* SocialHubRoster::TryGet(int index) const {
    auto page = index < 0 ? pages_.end() : pages_.find(index / PageSize);
    const auto place = static_cast<std::size_t>(index % PageSize);
    return page != pages_.end() && place < page->second.players.size() ? &page->second.players[place]
                                                                       : nullptr;
}

bool SocialHubRoster::Needs(int page) const {
    auto held = pages_.find(page);
    return page >= 0 && (held == pages_.end() || held->second.stale);
}

void SocialHubRoster::MarkStale() {
    for (auto& [number, page] : pages_) page.stale = true;
}

bool SocialHubRoster::Apply(int generation, const SocialHubPage& page) {
    if (generation != generation_) return false;
    total_ = page.Total;
    pages_[page.Offset / PageSize] = {page.Players};
    const int last = total_ < 1 ? -1 : (total_ - 1) / PageSize;
    // A directory that shrank leaves pages past its new end. For an empty one last is -1, so the
    // page just stored goes too.
    pages_.erase(pages_.upper_bound(last), pages_.end());
    ++revision_;
    return true;
}

}  // namespace ZoMobile
