/*
 * Turns the bytes of each connection into web requests, asks a callback for the answers and sends
 * them back, plain or over TLS. Each guest owns an Exchange, which gathers bytes until a request
 * is whole, so a request may come in pieces and several may come at once. The callback belongs to
 * the lambda that the loop keeps for making guests; the guests only refer to it.
 */
#include "realm/servers/web_server.h"

#include <fmt/core.h>

#include "base/numbers.h"
#include "base/text.h"
#include "realm/servers/tls_guest.h"

namespace ZoMobile::Realm {

namespace {

using Respond = std::function<WebAnswer(const WebRequest&)>;

/// The request at the start of `text` and its length; a length of 0 while more must come.
std::pair<WebRequest, std::size_t> ReadRequest(std::string_view text) {
    std::size_t headEnd = text.find("\r\n\r\n");
    if (headEnd == std::string_view::npos) return {};
    WebRequest request;
    std::vector<std::string_view> lines = Split(text.substr(0, headEnd), '\n');
    std::vector<std::string_view> first = Split(lines[0], ' ');
    if (first.size() < 2) throw DataError("no request");
    // Without a question mark the npos becomes the length, so the whole target is the path and the
    // query stays empty. For "/a?b=1" this is 2: path "/a", query "b=1".
    std::size_t question = std::min(first[1].find('?'), first[1].size());
    request.method = first[0];
    request.path = first[1].substr(0, question);
    request.query = first[1].substr(std::min(question + 1, first[1].size()));
    for (std::string_view line : lines) {
        std::size_t colon = line.find(':');
        if (colon != std::string_view::npos)
            request.headers[LowerInvariant(line.substr(0, colon))] = Trimmed(line.substr(colon + 1));
    }
    auto length = static_cast<std::size_t>(ParseInteger(request.headers["content-length"]).value_or(0));
    std::size_t bodyStart = headEnd + 4;
    // The body is still on its way: nothing is consumed, and the next call reads the head again
    // from the start.
    if (text.size() < bodyStart + length) return {};
    request.body = text.substr(bodyStart, length);
    return {std::move(request), bodyStart + length};
}

// Serves only the open form "bytes=N-"; for other forms the whole answer stays. Of 10 bytes,
// "bytes=4-" leaves 6 and says "bytes 4-9/10". A start at or past the end, as with an empty body,
// gives 416, so size - 1 below cannot wrap.
void CutRange(const WebRequest& request, WebAnswer& answer) {
    auto range = request.headers.find("range");
    if (answer.status != 200 || !answer.takesRanges || range == request.headers.end()) return;
    std::string_view asked = range->second;
    if (!asked.starts_with("bytes=") || !asked.ends_with("-")) return;
    asked.remove_prefix(6);
    asked.remove_suffix(1);
    auto from = static_cast<std::size_t>(ParseInteger(asked).value_or(0));
    std::size_t size = answer.body.size();
    if (from >= size) {
        answer = {416, {}, {{"Content-Range", fmt::format("bytes */{}", size)}}};
        return;
    }
    answer.status = 206;
    answer.headers["Content-Range"] = fmt::format("bytes {}-{}/{}", from, size - 1, size);
    answer.body.erase(0, from);
}

/// The requests of one guest, and their answers.
class Exchange {
public:
    explicit Exchange(const Respond& respond) : respond_(respond) {}

    /// What there is to say to that.
    std::string Hear(ByteSpan bytes, Guest& guest) {
        received_ += AsText(bytes);
        for (std::string text;;) {
            auto [request, length] = ReadRequest(received_);
            if (length == 0) return text;
            received_.erase(0, length);
            WebAnswer answer = respond_(request);
            CutRange(request, answer);
            // The length is that of the whole body, even if breakAfter or stallAfter sends less,
            // so the client can tell that bytes are missing. Both count from the start of the cut
            // range.
            text += fmt::format("HTTP/1.1 {} Answer\r\nContent-Length: {}\r\n", answer.status,
                                answer.body.size());
            for (const auto& [name, value] : answer.headers) text += name + ": " + value + "\r\n";
            text += "\r\n";
            text += std::string_view(answer.body).substr(0, std::min(answer.breakAfter, answer.stallAfter));
            if (answer.breakAfter < answer.body.size()) guest.Leave();
        }
    }

private:
    const Respond& respond_;
    std::string received_;
};

class WebGuest final : public Guest {
public:
    explicit WebGuest(const Respond& respond) : exchange_(respond) {}
    void Receive(ByteSpan bytes) override { Write(AsBytes(exchange_.Hear(bytes, *this))); }

private:
    Exchange exchange_;
};

class SecureWebGuest final : public TlsGuest {
public:
    SecureWebGuest(const Certificate& certificate, const Respond& respond)
        : TlsGuest(certificate), exchange_(respond) {}

private:
    void Hear(ByteSpan plain) override {
        if (const std::string text = exchange_.Hear(plain, *this); !text.empty()) Say(AsBytes(text));
    }

    Exchange exchange_;
};

}  // namespace

int ServeWeb(ServerLoop& loop, int port, Respond respond) {
    auto kept = std::make_shared<Respond>(std::move(respond));
    return loop.Listen(port, [kept] { return std::make_unique<WebGuest>(*kept); });
}

int ServeWeb(ServerLoop& loop, const Certificate& certificate, Respond respond) {
    auto kept = std::make_shared<Respond>(std::move(respond));
    // The certificate is captured by reference and used for each new guest, while kept holds the
    // callback alive.
    return loop.Listen(0,
                       [kept, &certificate] { return std::make_unique<SecureWebGuest>(certificate, *kept); });
}

}  // namespace ZoMobile::Realm
