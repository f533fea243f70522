/*
 * Runs HTTP transfers on one background thread through libcurl's multi interface. The constructor
 * of HttpTransfer sets up a curl handle on the caller's thread and passes it to HttpWorker, which
 * drives it, stores the body in memory or a file and marks it done. Inner is shared by both sides,
 * so a transfer can be given up while the worker still holds it. Status, error and body are
 * written by the worker and are to be read once Done says true.
 */
#include "net/http.h"

#include <curl/curl.h>
#include <fmt/core.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <mutex>

#include "base/async/threads.h"
#include "net/certificates.h"

namespace ZoMobile {

struct HttpTransfer::Inner {
    explicit Inner(HttpRequest asked) : request(std::move(asked)) { Prepare(); }

    void Prepare();
    /// Takes a piece of the body; false ends the transfer.
    bool Take(const char* data, std::size_t size);
    bool Write(const char* data, std::size_t size);
    void Finish(CURLcode result);

    // Returning a count other than the one offered makes curl end the transfer with a write error.
    static std::size_t OnBody(const char* data, std::size_t, std::size_t size, void* self) {
        return static_cast<Inner*>(self)->Take(data, size) ? size : 0;
    }
    int CurrentStatus() const {
        long code = 0;
        curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &code);
        return static_cast<int>(code);
    }

    HttpRequest request;
    std::string formText;
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers{nullptr, curl_slist_free_all};
    // Declared after the headers and the form text, so it is destroyed before them; curl keeps
    // pointers to both.
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> easy{curl_easy_init(), curl_easy_cleanup};

    /// Held while the body is written, so that nothing is after the transfer was given up.
    std::mutex guard;
    std::atomic<bool> givenUp{false};
    std::unique_ptr<FILE, decltype(&std::fclose)> file{nullptr, std::fclose};
    // Set when a file was asked for and the server's status doesn't fit. The transfer then fails
    // without an error text, and Status tells why.
    bool unwanted = false;
    bool tooLong = false;

    std::atomic<std::int64_t> received{0};
    std::atomic<bool> done{false};
    int status = 0;
    std::string error, body;
};

void HttpTransfer::Inner::Prepare() {
    CURL* curl = easy.get();
    bool secure = request.url.starts_with("https:");
    curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    // A transfer that began with https can't be redirected to plain http.
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, secure ? "https" : "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, request.redirects > 0 ? 1L : 0L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, long{request.redirects});
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, long{request.idleSeconds});
    // Less than a byte per second for idleSeconds ends the transfer. There is no limit on the
    // whole duration, so a long download may go on while data flows.
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, long{request.idleSeconds});
    std::error_code unknown;
    if (!request.certificate.empty()) {
        curl_blob own{request.certificate.data(), request.certificate.size(), CURL_BLOB_COPY};
        curl_easy_setopt(curl, CURLOPT_CAINFO_BLOB, &own);
        // Clears the default stores, which would otherwise be accepted beside the request's own
        // certificate.
        for (CURLoption store : {CURLOPT_CAINFO, CURLOPT_CAPATH}) curl_easy_setopt(curl, store, nullptr);
    } else if (const auto& store = Certificates::Store(); !store.empty()) {
        // The error code keeps is_directory from throwing; a path that can't be examined is passed
        // as a file.
        curl_easy_setopt(curl, is_directory(store, unknown) ? CURLOPT_CAPATH : CURLOPT_CAINFO, store.c_str());
    }
    // Keeps curl from using signals for timeouts, which doesn't suit a process with several
    // threads.
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_BUFFERSIZE, 256L << 10);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, &Inner::OnBody);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
    // Appending returns the head of the list, new for the first header, so ownership is released
    // and taken back each time.
    for (const auto& [name, value] : request.headers)
        headers.reset(curl_slist_append(headers.release(), (name + ": " + value).c_str()));
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers.get());
    // With 500 bytes present this asks for "500-", all from offset 500 on.
    if (request.resumeAt > 0)
        curl_easy_setopt(curl, CURLOPT_RANGE, fmt::format("{}-", request.resumeAt).c_str());
    for (const auto& [name, value] : request.form) {
        if (!formText.empty()) formText += '&';
        formText += EscapedForUrl(name) + '=' + EscapedForUrl(value);
    }
    // Makes the request a POST. Curl doesn't copy this text, so it must be complete by now and
    // stay unchanged.
    if (!request.form.empty()) curl_easy_setopt(curl, CURLOPT_POSTFIELDS, formText.c_str());
}

bool HttpTransfer::Inner::Take(const char* data, std::size_t size) {
    std::lock_guard lock(guard);
    if (givenUp || !Write(data, size)) return false;
    received += static_cast<std::int64_t>(size);
    return true;
}

bool HttpTransfer::Inner::Write(const char* data, std::size_t size) {
    // Counts this transfer's bytes without the resumed part. With a limit of 1000 and 900
    // received, a piece of 200 makes 1100 and is refused whole.
    tooLong = received + static_cast<std::int64_t>(size) > request.longestBody;
    if (request.file.empty()) {
        if (tooLong) return false;
        body.append(data, size);
        return true;
    }
    // Opened only with the first piece, when the status is known, so an error page never
    // overwrites the file. Resuming needs 206: a 200 would bring the whole content and append it
    // to the part already there.
    if (!file) {
        unwanted = CurrentStatus() != (request.resumeAt > 0 ? 206 : 200);
        if (unwanted) return false;
        file.reset(std::fopen(request.file.c_str(), request.resumeAt > 0 ? "ab" : "wb"));
        if (!file) return false;
        // Unbuffered, so a failed write shows in the count below and not first at closing.
        std::setvbuf(file.get(), nullptr, _IONBF, 0);
    }
    return !tooLong && std::fwrite(data, 1, size, file.get()) == size;
}

void HttpTransfer::Inner::Finish(CURLcode result) {
    status = CurrentStatus();
    if (result != CURLE_OK && !unwanted)
        error = tooLong ? "longer than expected" : curl_easy_strerror(result);
    // The file is closed before done is set, so whoever sees Done finds it complete.
    std::lock_guard lock(guard);
    file.reset();
    done = true;
}

/// The one thread that serves all transfers.
class HttpWorker {
public:
    using Transfer = std::shared_ptr<HttpTransfer::Inner>;

    static HttpWorker& Shared() {
        static HttpWorker worker;
        return worker;
    }

    void Add(Transfer transfer) {
        {
            std::lock_guard lock(guard_);
            added_.push_back(std::move(transfer));
        }
        // A wake-up that comes before the worker polls makes that poll return at once, so a new
        // transfer doesn't wait out the second.
        Wake();
    }
    void Wake() { curl_multi_wakeup(multi_); }

private:
    HttpWorker() : thread_(StartThread("ZoHttp", [this] { Run(); })) {}
    ~HttpWorker() {
        stopping_ = true;
        Wake();
        // Joined first, because running_ is used without a lock and belongs to the thread until it
        // ends.
        thread_.join();
        for (auto& transfer : running_) curl_multi_remove_handle(multi_, transfer->easy.get());
        curl_multi_cleanup(multi_);
    }

    void Run() {
        while (!stopping_) {
            int active = 0;
            TakeAdded();
            curl_multi_perform(multi_, &active);
            RemoveFinished();
            curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
        }
    }
    void TakeAdded() {
        std::lock_guard lock(guard_);
        for (auto& transfer : added_) {
            curl_multi_add_handle(multi_, transfer->easy.get());
            running_.push_back(std::move(transfer));
        }
        added_.clear();
    }
    void RemoveFinished() {
        int left = 0;
        // Handles stay attached during this loop, since removing one would invalidate its message;
        // the removal follows below.
        while (CURLMsg* message = curl_multi_info_read(multi_, &left)) {
            for (auto& transfer : running_)
                if (transfer->easy.get() == message->easy_handle) transfer->Finish(message->data.result);
        }
        // Also drops transfers that were given up and never finish. Each handle leaves multi_
        // before the erased pointer, perhaps the last, cleans it up.
        std::erase_if(running_, [this](const Transfer& transfer) {
            bool over = transfer->done || transfer->givenUp;
            if (over) curl_multi_remove_handle(multi_, transfer->easy.get());
            return over;
        });
    }

    CURLM* multi_ = (curl_global_init(CURL_GLOBAL_DEFAULT), curl_multi_init());
    std::atomic<bool> stopping_{false};
    std::mutex guard_;
    std::vector<Transfer> added_;
    std::vector<Transfer> running_;
    // Last, so that the other members are ready when Run starts.
    std::thread thread_;
};

HttpTransfer::HttpTransfer(HttpRequest request) {
    // Fetched before Inner is made, so that curl's global setup precedes the first easy handle.
    HttpWorker& worker = HttpWorker::Shared();
    inner_ = std::make_shared<Inner>(std::move(request));
    worker.Add(inner_);
}

HttpTransfer::~HttpTransfer() {
    // Null after a move, and a finished transfer needs no stopping.
    if (!inner_ || inner_->done) return;
    {
        // Waits for a piece being written; afterwards the file is closed and Take refuses the
        // rest, so the caller may delete or reopen it.
        std::lock_guard lock(inner_->guard);
        inner_->givenUp = true;
        inner_->file.reset();
    }
    HttpWorker::Shared().Wake();
}
HttpTransfer::HttpTransfer(HttpTransfer&&) noexcept = default;
HttpTransfer& HttpTransfer::operator=(HttpTransfer&& other) noexcept {
    // The former transfer lives on in other and is given up when that is destroyed.
    std::swap(inner_, other.inner_);
    return *this;
}

bool HttpTransfer::Done() const { return inner_->done; }
std::int64_t HttpTransfer::Received() const { return inner_->received; }
bool HttpTransfer::Succeeded() const {
    return Done() && inner_->error.empty() && inner_->status / 100 == 2 && !inner_->unwanted;
}
int HttpTransfer::Status() const { return inner_->status; }
const std::string& HttpTransfer::Error() const { return inner_->error; }
const std::string& HttpTransfer::Body() const { return inner_->body; }

std::string EscapedForUrl(std::string_view part) {
    std::string escaped;
    // Unsigned, so bytes above 127 give two hex digits: é in UTF-8 becomes %C3%A9, and a space
    // %20.
    for (unsigned char c : part) {
        bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
                     std::string_view("-._~").find(char(c)) != std::string_view::npos;
        if (plain)
            escaped += char(c);
        else
            escaped += fmt::format("%{:02X}", c);
    }
    return escaped;
}

}  // namespace ZoMobile
