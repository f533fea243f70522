#pragma once

#include <map>
#include <string>

#include "realm/servers/server_loop.h"

namespace ZoMobile::Realm {

class Certificate;

struct WebRequest {
    std::string method, path, query, body;
    std::map<std::string, std::string> headers;  ///< names in lower case
};

struct WebAnswer {
    int status = 200;
    std::string body;
    std::map<std::string, std::string> headers;
    /// Without it, a range that the request asks for is not cut out of a good answer.
    bool takesRanges = true;
    /// Breaks the line after so many bytes of the body.
    std::size_t breakAfter = std::string::npos;
    /// Says nothing at all any more after so many.
    std::size_t stallAfter = std::string::npos;
};

/// Listens on a port of the loop and answers each request with what `respond` says, on the loop's thread.
int ServeWeb(ServerLoop& loop, int port, std::function<WebAnswer(const WebRequest&)> respond);
/// The same over https, on a free port. The certificate must outlive the loop.
int ServeWeb(ServerLoop& loop, const Certificate& certificate,
             std::function<WebAnswer(const WebRequest&)> respond);

}  // namespace ZoMobile::Realm
