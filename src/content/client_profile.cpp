/*
 * Lets the deployment's "profile" section override server addresses, and redirects layout paths
 * while a classic scope lives.
 */
#include "content/client_profile.h"

#include "base/deployment.h"
#include "base/text.h"

namespace ZoMobile {

namespace {

struct ServerConfig {
    std::string loginIp;
    int loginPort = 0;
    std::string patchBaseUrl;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("loginIp", loginIp);
        field("loginPort", loginPort);
        field("patchBaseUrl", patchBaseUrl);
    }
};

const Deployment::Section<ServerConfig> section("profile");
// Read anew at each call, so nothing is kept here.
ServerConfig Server() { return section.Read(); }

// A value of spaces alone counts as unset.
std::string OwnOr(const std::string& own, std::string_view fallback) {
    return std::string(IsBlank(own) ? fallback : Trimmed(own));
}

}  // namespace

std::string ZoClientProfile::LoginIp(std::string_view fallback) { return OwnOr(Server().loginIp, fallback); }

int ZoClientProfile::LoginPort(int fallback) {
    int own = Server().loginPort;
    // Zero, the default, and negative ports yield to the fallback.
    return own >= 1 ? own : fallback;
}

std::string ZoClientProfile::PatchBaseUrl(std::string_view fallback) {
    return OwnOr(Server().patchBaseUrl, fallback);
}

std::optional<std::string> ZoClientProfile::OverridePath(std::string_view path) {
    if (classicDepth == 0 || !StartsIgnoringCase(path, UiRoot)) return std::nullopt;
    // The root matches in any case, the rest is kept: "ui/zo/Bag" becomes "UI/ZO1098/Bag".
    return std::string(Ui1098Root) + std::string(path.substr(UiRoot.size()));
}

}  // namespace ZoMobile
