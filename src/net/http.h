#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace ZoMobile {

/// What to ask a web server for; http and https only.
struct HttpRequest {
    std::string url;
    std::vector<std::pair<std::string, std::string>> headers;
    /// Fields of a form; with any, the request is a POST.
    std::vector<std::pair<std::string, std::string>> form;
    /// Gives up when nothing has come for so long; a slow download may take its time.
    int idleSeconds = 30;
    int redirects = 0;
    std::int64_t longestBody = 8 << 20;  ///< a longer one is a failure
    /// As PEM text: the only certificate that may vouch for the server. Empty leaves that to the system's.
    std::string certificate;

    /// Streams the body into this file instead. With `resumeAt` only what follows that byte is asked for and
    /// appended. Only the answer that was asked for is written (200, or 206 when resuming): no error page
    /// gets into the file, and no second beginning.
    std::filesystem::path file;
    std::int64_t resumeAt = 0;
};

/// An exchange with a web server, under way from its construction on and given up with the object, after
/// which nothing is written any more. A routine waits for it with
///
///   co_await Until([&] { return transfer.Done(); });
class HttpTransfer {
public:
    explicit HttpTransfer(HttpRequest request);
    ~HttpTransfer();
    HttpTransfer(HttpTransfer&&) noexcept;
    HttpTransfer& operator=(HttpTransfer&&) noexcept;

    bool Done() const;
    /// Bytes of the body so far.
    std::int64_t Received() const;

    // Once it is done:
    /// An answer came to its end, and it was a good one.
    bool Succeeded() const;
    int Status() const;                ///< of the answer; 0 without one
    const std::string& Error() const;  ///< empty when the server answered in order, whatever the status
    const std::string& Body() const;

private:
    struct Inner;
    friend class HttpWorker;
    std::shared_ptr<Inner> inner_;
};

/// Every character outside of A-Z a-z 0-9 - . _ ~ as %XX: a part of an address, without its "/".
std::string EscapedForUrl(std::string_view part);

}  // namespace ZoMobile
