/*
 * Tries a TCP connection to several ports at once and writes one line of text for each. Run gets
 * the targets, starts a detached thread for each and polls their futures as a routine, so that its
 * own thread does not block. It then saves and logs the report and hands it on. Answers that come
 * after the deadline are dropped.
 */
#include "core/connection_probe.h"

#include <algorithm>
#include <future>
#include <memory>
#include <vector>

#include "base/async/threads.h"
#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "content/client_profile.h"
#include "content/patch_config.h"
#include "content/web_address.h"
#include "engine/platform/device.h"
#include "net/server_settings.h"
#include "net/tcp_stream.h"

namespace ZoMobile {

namespace {

// Below AnswerSeconds, which leaves about 2 of the 6 seconds for looking up the name before a
// connect that takes its full 4.
constexpr std::chrono::milliseconds ConnectLimit(4000);
/// Looking up a host's name knows no limit of its own.
constexpr double AnswerSeconds = 6;

struct Target {
    std::string label, host;
    int port;
};

// Gives four targets for the login host, and four more if the patch address can be parsed and
// names another host. Their order is that of the report.
std::vector<Target> TargetsOf(const std::string& loginHost) {
    const ServerSettings servers = ServerSettings::Read();
    const int login = ZoClientProfile::LoginPort(servers.loginPort), game = servers.gamePort;
    std::vector<Target> targets;
    auto add = [&](const char* name, const std::string& host, int port) {
        targets.push_back({fmt::format("{} sunucusu {}", name, port), host, port});
    };
    add("Giriş", loginHost, login);
    add("Oyun", loginHost, game);
    for (int port : {80, 443}) add("Giriş", loginHost, port);
    auto patch = WebAddress::Parse(ZoPatchConfig::Current().PatchBaseUrl());
    if (patch && patch->host != loginHost)
        for (int port : {80, 443, login, game}) add("Patch", patch->host, port);
    return targets;
}

const char* NetworkLabel() {
    switch (Device::Current().Network()) {
        case Reachability::Local:
            return "Wi-Fi";
        case Reachability::Carrier:
            return "Mobil veri";
        case Reachability::None:
            break;
    }
    return "Bağlantı yok";
}

/// On a thread that may outlive its welcome: nobody waits for a network that swallows everything.
std::future<std::string> Ask(const Target& target) {
    std::promise<std::string> answer;
    auto result = answer.get_future();
    // The thread shares ownership of the promise, so it can still set its value after Run has
    // ended and dropped the future.
    auto shared = std::make_shared<std::promise<std::string>>(std::move(answer));
    StartThread("ZoNetProbe", [shared, target] {
        shared->set_value(ZoConnectionProbe::Probe(target.label, target.host, target.port));
    }).detach();
    return result;
}

}  // namespace

std::string ZoConnectionProbe::Probe(const std::string& label, const std::string& host, int port) {
    auto start = std::chrono::steady_clock::now();
    try {
        // The stream is not kept, so the connection closes again at once; only whether and how
        // fast it opened matters.
        TcpStream::Connect(host, port, ConnectLimit, WakeSignal());
        auto took = std::chrono::steady_clock::now() - start;
        return fmt::format("{}: açık ({} ms)", label,
                           std::chrono::duration_cast<std::chrono::milliseconds>(took).count());
    } catch (const ConnectTimeout&) {
        return label + ": zaman aşımı (ağ engelliyor)";
    } catch (const ConnectionRefused&) {
        return label + ": ulaşılıyor, port dinlenmiyor";
    } catch (const std::exception& error) {
        return label + ": hata (" + error.what() + ")";
    }
}

Routine ZoConnectionProbe::Run(std::string loginHost, std::function<void(const std::string&)> done) {
    // Shared by all runs. The guard object below resets it however the routine ends, also by an
    // exception. A run that is turned away here does not call `done`.
    static bool running = false;
    if (running) co_return;
    struct Running {
        Running() { running = true; }
        ~Running() { running = false; }
    } guard;

    std::string report;
    try {
        report = fmt::format("Bağlantı testi ({}, {})", NetworkLabel(), Clock::LocalTime("%H:%M:%S"));
        std::vector<std::future<std::string>> answers;
        for (const Target& target : TargetsOf(loginHost)) answers.push_back(Ask(target));
        auto there = [](const auto& answer) {
            // A wait of zero only asks for the state and does not block.
            return answer.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        };
        double deadline = Clock::RealSeconds() + AnswerSeconds;
        co_await Until(
            [&] { return std::ranges::all_of(answers, there) || Clock::RealSeconds() >= deadline; });
        // Only ready futures are read, since get() would block on the others; those show as "?".
        // Dropping them does not wait either, as they come from a promise and not from std::async.
        for (auto& answer : answers) report += "\n" + (there(answer) ? answer.get() : "?");
    } catch (const std::exception& error) {
        // Replaces whatever had been gathered; the message is still saved, logged and handed on
        // like a report.
        report = std::string("Bağlantı testi yapılamadı: ") + error.what();
    }
    try {
        Files::Replace(Files::PersistentFolder() / "netprobe.txt", report);
    } catch (const std::exception&) {
        // The player sees the report all the same.
    }
    Log::Info("ZOMOBILE_NETPROBE\n{}", report);
    // The guard is still alive here, so a Run started from within `done` ends at once.
    if (done) done(report);
}

}  // namespace ZoMobile
