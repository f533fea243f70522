#pragma once

#include <string>

#include "base/deployment.h"

namespace ZoMobile {

/// Where the game's servers listen; the deployment file's section "servers".
struct ServerSettings {
    std::string loginHost;
    int loginPort = 15100;
    /// Of every game server; their addresses come from the login server.
    int gamePort = 15001;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("loginHost", loginHost);
        field("loginPort", loginPort);
        field("gamePort", gamePort);
    }
    static ServerSettings Read();
};
inline const Deployment::Section<ServerSettings> ServerSettingsSection("servers");
inline ServerSettings ServerSettings::Read() { return ServerSettingsSection.Read(); }

}  // namespace ZoMobile
