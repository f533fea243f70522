/*
 * Sends WizPing on registered connections from a thread that lives from a pause to the next
 * resume. Bootstrap subscribes Register to new game connections and adds a listener that turns
 * pauses into SetBackground, which starts the thread or wakes and joins it. The mutex covers the
 * connection list and the flag; the thread handle is used outside it.
 */
#include "core/background_keep_alive.h"

#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

#include "base/async/threads.h"
#include "engine/scene/scene.h"
#include "net/connection.h"
#include "net/opcodes.h"
#include "session/entry/entry.h"

namespace ZoMobile {

namespace {

std::mutex guard;
std::vector<std::weak_ptr<ZoConnection>> connections;
std::condition_variable resumed;
bool background = false;
std::thread timer;  // only while the app is paused

void Ping(ZoConnection& connection) {
    if (connection.Connected() && !connection.GameplaySuspended() &&
        connection.State().Phase() == GameServerPhase::InGame)
        connection.SendRaw(WizPing);
}

void RunTimer(std::chrono::milliseconds interval) {
    std::unique_lock lock(guard);
    // A timeout gives false and leads to a round of pings, a resume gives true and ends the
    // thread. The first ping thus comes one interval after the pause.
    while (!resumed.wait_for(lock, interval, [] { return !background; })) {
        // Pings go to a copy with the lock released, so a slow send holds up neither Register nor
        // a resume.
        auto known = connections;
        lock.unlock();
        for (const auto& weak : known)
            if (auto connection = weak.lock()) Ping(*connection);
        lock.lock();
    }
}

struct PauseListener final : Component {
    void OnPause(bool paused) override { ZoBackgroundKeepAlive::SetBackground(paused); }
    void OnDestroyed() override { ZoBackgroundKeepAlive::SetBackground(false); }
};

}  // namespace

void ZoBackgroundKeepAlive::Bootstrap() {
    static Subscription made;
    made.End();
    made = EntryFamily::GameConnectionMade().Subscribe(Register);
    Scenes::MakePersistent("ZO Background KeepAlive").Add<PauseListener>();
}

void ZoBackgroundKeepAlive::Register(const std::shared_ptr<ZoConnection>& connection) {
    using Status = ZoConnection::ConnectionStatus;
    std::lock_guard lock(guard);
    std::erase_if(connections, [](const auto& weak) {
        auto known = weak.lock();
        return !known || known->Status() == Status::Disconnected || known->Status() == Status::Faulted;
    });
    connections.push_back(connection);
}

void ZoBackgroundKeepAlive::SetBackground(bool paused, std::chrono::milliseconds interval) {
    {
        std::lock_guard lock(guard);
        background = paused;
    }
    // A second pause keeps the running thread and its interval.
    if (paused && !timer.joinable()) timer = StartThread("ZoKeepAlive", [interval] { RunTimer(interval); });
    if (paused || !timer.joinable()) return;
    resumed.notify_all();
    // Joined without the lock, which the thread needs to wake; holding it here would deadlock.
    timer.join();
}

void ZoBackgroundKeepAlive::ResetStatics() {
    SetBackground(false);
    std::lock_guard lock(guard);
    connections.clear();
}

}  // namespace ZoMobile
