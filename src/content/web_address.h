#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ZoMobile {

/// An absolute http or https address in its parts.
struct WebAddress {
    std::string scheme, userInfo, host;  ///< scheme and host in lower case
    int port = 0;
    std::string path = "/", query, fragment;

    /// Nothing for any other scheme and for what is no address.
    static std::optional<WebAddress> Parse(std::string_view text);
    std::string ToText() const;
};

}  // namespace ZoMobile
