#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "net/tcp_stream.h"

namespace ZoMobile::Realm {

/// One client of one of the realm's servers. Everything happens on the loop's thread.
class Guest {
public:
    virtual ~Guest() = default;
    virtual void Receive(ByteSpan bytes) = 0;
    /// Many times a second.
    virtual void Tick() {}

    void Write(ByteSpan bytes) { waiting_.insert(waiting_.end(), bytes.begin(), bytes.end()); }
    /// The line breaks once everything written is out.
    void Leave() { leaving_ = true; }

    /// Hands out what is written byte by byte, as a bad line does.
    bool dribbles = false;

private:
    friend class ServerLoop;
    ByteSpan Unsent() const { return ByteSpan(waiting_).subspan(sent_); }

    Bytes waiting_;
    std::size_t sent_ = 0;
    bool leaving_ = false;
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
    std::mutex guard_;
    std::vector<std::function<void()>> work_;
    std::thread thread_;
};

}  // namespace ZoMobile::Realm
