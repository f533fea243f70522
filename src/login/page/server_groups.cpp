#include "login/page/server_groups.h"

#include <map>

#include "base/text.h"

namespace ZoMobile {

static std::string_view GroupPart(std::string_view name) {
    name = Trimmed(name);
    std::size_t bar = name.find('|');
    return bar == std::string_view::npos || bar == 0 ? name : Trimmed(name.substr(0, bar));
}

std::string ChannelName(const ServerListEntry& server) {
    std::string_view name = Trimmed(server.Name);
    std::size_t bar = name.find('|');
    bool told = bar != std::string_view::npos && bar + 1 < name.size();
    return std::string(told ? Trimmed(name.substr(bar + 1)) : name);
}

std::string PlayersText(const ServerListEntry& server) {
    if (server.UserCount < 0) return "Dolu";
    std::string users = std::to_string(server.UserCount);
    if (server.PlayerCap >= 1) users += " / " + std::to_string(server.PlayerCap);
    return users + " oyuncu";
}

std::vector<ServerGroup> ServerGroup::Of(const std::vector<ServerListEntry>& servers) {
    std::vector<ServerGroup> groups;
    std::map<std::string, std::size_t> known;
    for (std::size_t i = 0; i < servers.size(); ++i) {
        const ServerListEntry& server = servers[i];
        std::string head(GroupPart(server.Name));
        std::size_t bar = server.Name.find('|');
        bool named = (bar != std::string::npos && bar > 0) || server.GroupId < 1;
        std::string key = named ? "name:" + UpperInvariant(head) : "id:" + std::to_string(server.GroupId);
        auto [place, first] = known.try_emplace(key, groups.size());
        if (first) groups.push_back({IsBlank(head) ? "Sunucu " + std::to_string(server.ServerId) : head, {}});
        groups[place->second].channels.push_back(static_cast<int>(i));
    }
    return groups;
}

}  // namespace ZoMobile
