/*
 * Runs listeners and connections on one thread. Each turn of Run waits in poll, then does queued
 * work, repeated work, new connections and at last the reading and writing of the guests. What
 * guests write piles up in waiting_, and Serve sends as much as their line allows. Other threads
 * hand in work through Do, as Listen and Repeat do.
 */
#include "realm/servers/server_loop.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <future>

#include "base/async/threads.h"
#include "base/log.h"

namespace ZoMobile::Realm {

static constexpr int TickMilliseconds = 20;
static constexpr double BurstEvery = 0.3;
/// What is said to a client that stands still would pile up.
static constexpr double Patience = 60;

double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// thread_ is the last member, so all that Run touches is built before the thread starts.
ServerLoop::ServerLoop() : thread_(StartThread("PracticeRealm", [this] { Run(); })) {}

ServerLoop::~ServerLoop() {
    stopping_ = true;
    wake_.Wake();
    // The descriptors close only after the thread has ended, since it may still be polling them.
    // Remaining guests are destroyed later, on the caller's thread, so what they refer to must
    // outlive the loop.
    thread_.join();
    for (const Door& door : doors_) close(door.descriptor);
}

int ServerLoop::Listen(int port, Greeting greeting) {
    // Non-blocking, because Welcome accepts until nobody is left; otherwise the last accept4 would
    // stop the whole loop.
    int descriptor = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    int on = 1;
    setsockopt(descriptor, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    auto* generic = reinterpret_cast<sockaddr*>(&address);
    if (bind(descriptor, generic, sizeof address) || listen(descriptor, 16)) {
        close(descriptor);
        throw SocketError("port " + std::to_string(port) + " is taken");
    }
    socklen_t size = sizeof address;
    getsockname(descriptor, generic, &size);
    Do([&] { doors_.push_back({descriptor, std::move(greeting)}); });
    return ntohs(address.sin_port);
}

void ServerLoop::Do(const std::function<void()>& work) {
    // On the loop's own thread a queued task would never get its turn, as this call would block
    // it.
    if (std::this_thread::get_id() == thread_.get_id()) return work();
    std::promise<void> done;
    {
        std::lock_guard lock(guard_);
        work_.push_back([&] {
            work();
            done.set_value();
        });
    }
    wake_.Wake();
    done.get_future().wait();
}

void ServerLoop::Repeat(std::function<void()> work) {
    Do([&] { repeated_.push_back(std::move(work)); });
}

void ServerLoop::Run() {
    while (!stopping_) {
        Wait();
        std::vector<std::function<void()>> work;
        {
            std::lock_guard lock(guard_);
            // Swapped out so that tasks run without the lock. Wait has cleared the signal before
            // this, so work added later sets it anew and the next poll returns at once.
            work.swap(work_);
        }
        for (const auto& task : work) task();
        for (const auto& task : repeated_) task();
        for (const Door& door : doors_) Welcome(door);
        // A seat may shift within the vector, but its guest keeps its address, so a raw pointer to
        // it holds until its destructor runs.
        std::erase_if(seats_, [](Seat& seat) { return !Serve(seat); });
    }
}

void ServerLoop::Wait() {
    std::vector<pollfd> waiting{{wake_.Descriptor(), POLLIN, 0}};
    for (const Door& door : doors_) waiting.push_back({door.descriptor, POLLIN, 0});
    for (const Seat& seat : seats_) {
        // A socket is usually writable, so asking for POLLOUT with nothing to send would make poll
        // return at once, turn after turn.
        short events = seat.guest->MayGoNow() ? POLLIN | POLLOUT : POLLIN;
        waiting.push_back({seat.stream.Descriptor(), events, 0});
    }
    poll(waiting.data(), waiting.size(), TickMilliseconds);
    if (waiting[0].revents) wake_.Clear();
}

void ServerLoop::Welcome(const Door& door) {
    int descriptor;
    while ((descriptor = accept4(door.descriptor, nullptr, nullptr, SOCK_CLOEXEC)) >= 0)
        seats_.push_back({TcpStream(descriptor), door.greeting()});
}

std::size_t Guest::MayGoNow() const {
    std::size_t unsent = Unsent().size();
    switch (line) {
        case Line::Good:
            return unsent;
        case Line::SingleBytes:
            return std::min<std::size_t>(unsent, 1);
        case Line::Bursts:
            // The window is 0.03 of every 0.3 seconds, wider than one tick: at 9.91 the remainder
            // is 0.01 and all may go, at 10.0 it is 0.1 and nothing may.
            return std::fmod(Now(), BurstEvery) < BurstEvery / 10 ? unsent : 0;
        case Line::Silent:
            return 0;
    }
    return 0;
}

bool ServerLoop::Serve(Seat& seat) {
    Guest& guest = *seat.guest;
    std::array<std::uint8_t, 65536> bytes;
    try {
        auto count = seat.stream.Read(bytes);
        if (!count) return false;
        if (*count) guest.Receive(ByteSpan(bytes).first(*count));
        const std::size_t taken = seat.stream.Write(guest.Unsent().first(guest.MayGoNow()));
        guest.sent_ += taken;
        // A guest with nothing to take is not slow. One whose line lets nothing through counts as
        // slow: after 60 seconds with bytes unsent it is dropped.
        if (taken > 0 || guest.Unsent().empty()) guest.tookAt_ = Now();
        if (Now() - guest.tookAt_ > Patience) throw SocketError("it takes nothing any more");
        if (guest.Unsent().empty()) {
            guest.waiting_ = Bytes();  // it may have held a whole bundle
            guest.sent_ = 0;
        }
    } catch (const std::exception& error) {
        Log::Info("REALM: a guest is gone: {}", error.what());
        return false;
    }
    return !guest.leaving_ || !guest.Unsent().empty();
}

}  // namespace ZoMobile::Realm
