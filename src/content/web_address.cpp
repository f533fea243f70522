/*
 * Splits a web address into parts and joins them again. Parse shortens one view step by step, from
 * the scheme at the front, then from the end inwards, until only the host is left. Each cut relies
 * on the ones before it, so their order matters.
 */
#include "content/web_address.h"

#include "base/numbers.h"
#include "base/text.h"

namespace ZoMobile {

std::optional<WebAddress> WebAddress::Parse(std::string_view text) {
    WebAddress address;
    auto colon = text.find("://");
    if (colon == std::string_view::npos) return std::nullopt;
    address.scheme = LowerInvariant(text.substr(0, colon));
    if (address.scheme != "http" && address.scheme != "https") return std::nullopt;
    text.remove_prefix(colon + 3);

    auto cutFrom = [&](char mark, std::string& part) {
        auto at = text.find(mark);
        if (at == std::string_view::npos) return;
        part = text.substr(at + 1);
        text = text.substr(0, at);
    };
    // The fragment goes first because it may hold a question mark: "a?b#c?d" gives the fragment
    // "c?d" and the query "b". The query goes before the path since it may hold slashes.
    cutFrom('#', address.fragment);
    cutFrom('?', address.query);
    if (auto slash = text.find('/'); slash != std::string_view::npos) {
        address.path = text.substr(slash);
        text = text.substr(0, slash);
    }
    // The path is already off, so an @ in it cannot be taken for the end of the user part.
    if (auto at = text.rfind('@'); at != std::string_view::npos) {
        address.userInfo = text.substr(0, at);
        text.remove_prefix(at + 1);
    }
    address.port = address.scheme == "https" ? 443 : 80;
    // The colons inside a bracketed IPv6 host are no port mark. "[::1]" is left whole, while
    // "[::1]:8080" is cut at its last colon.
    if (auto at = text.rfind(':'); at != std::string_view::npos && !text.ends_with(']')) {
        auto port = ParseInteger(text.substr(at + 1));
        if (!port || *port < 1 || *port > 65535) return std::nullopt;
        address.port = static_cast<int>(*port);
        text = text.substr(0, at);
    }
    address.host = LowerInvariant(text);
    if (address.host.empty() || address.host.find_first_of(" \t\r\n\"<>\\^`{|}") != std::string::npos)
        return std::nullopt;
    return address;
}

std::string WebAddress::ToText() const {
    std::string text = scheme + "://" + (userInfo.empty() ? "" : userInfo + "@") + host;
    // The usual port of the scheme is left out, so an address that spelled it out comes back
    // shorter.
    if (port != (scheme == "https" ? 443 : 80)) text += ":" + std::to_string(port);
    text += path;
    if (!query.empty()) text += "?" + query;
    if (!fragment.empty()) text += "#" + fragment;
    return text;
}

}  // namespace ZoMobile
