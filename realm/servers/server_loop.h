#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "net/tcp_stream.h"

namespace ZoMobile::Realm {

/// Seconds of real time: the realm's own, whatever a test does to the client's clocks.
double Now();

/// How well a line carries what the server says.
enum class Line {
    Good,
    SingleBytes,  ///< one byte at a time
    Bursts,       ///< nothing for a while, then everything at once
    Silent,       ///< nothing, although it stands
};

/// One client of one of the realm's servers. Everything happens on the loop's thread.
class Guest {
public:
    virtual ~Guest() = default;
    virtual void Receive(ByteSpan bytes) = 0;

    void Write(ByteSpan bytes) { waiting_.insert(waiting_.end(), bytes.begin(), bytes.end()); }
    /// The line breaks once everything written is out.
    void Leave() { leaving_ = true; }

    Line line = Line::Good;

private:
    friend class ServerLoop;
    std::size_t MayGoNow() const;
    ByteSpan Unsent() const { return ByteSpan(waiting_).subspan(sent_); }

    Bytes waiting_;
    std::size_t sent_ = 0;
    bool leaving_ = false;
    double tookAt_ = Now();  ///< when it last had all, or took some
};

/// Serves any number of listening ports of this machine alone, on one thread.
class ServerLoop {
public:
    using Greeting = std::function<std::unique_ptr<Guest>()>;

    ServerLoop();
    ~ServerLoop();
    ServerLoop(const ServerLoop&) = delete;

    /// Port 0 takes a free one. Returns the port; throws SocketError when it is taken.
    int Listen(int port, Greeting greeting);
    /// Runs this on the loop's thread and waits for it: the only way to look at what its guests look at.
    void Do(const std::function<void()>& work);
    /// Calls this some fifty times a second.
    void Repeat(std::function<void()> work);

private:
    struct Door {
        int descriptor;
        Greeting greeting;
    };
    struct Seat {
        TcpStream stream;
        std::unique_ptr<Guest> guest;
    };

    void Run();
    void Wait();
    void Welcome(const Door& door);
    /// False when the guest has left.
    static bool Serve(Seat& seat);

    WakeSignal wake_;
    std::atomic<bool> stopping_{false};
    std::vector<Door> doors_;
    std::vector<Seat> seats_;
    std::vector<std::function<void()>> repeated_;
    std::mutex guard_;
    std::vector<std::function<void()>> work_;
    std::thread thread_;
};

}  // namespace ZoMobile::Realm
