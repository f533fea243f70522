#pragma once

#include <string>
#include <vector>

#include "session/entry/account.h"

namespace ZoMobile {

/// A server as players know it: its channels are entries of the server list.
struct ServerGroup {
    std::string name;
    std::vector<int> channels;  ///< places in the list

    /// "Name|Channel" tells both; else the list's group number joins them.
    static std::vector<ServerGroup> Of(const std::vector<ServerListEntry>& servers);
};

/// What stands behind the "|", or the whole name.
std::string ChannelName(const ServerListEntry& server);
/// "120 / 500 oyuncu"
std::string PlayersText(const ServerListEntry& server);

}  // namespace ZoMobile
