#pragma once

#include <deque>
#include <string>

#include "base/async/routine.h"
#include "core/client_slot.h"

namespace ZoMobile {

class ZoMultiClient;

/// Moves clients to other zones, one at a time.
class ZoneChanges {
public:
    explicit ZoneChanges(ZoMultiClient& clients) : clients_(clients) {}

    /// Whether one waits or runs.
    bool Active() const { return running_.slot || !waiting_.empty(); }
    /// One has failed and can be tried again; of several, the newest comes first.
    bool CanRetry() const;
    void Retry();
    /// Closes the client that cannot go on; it may be one in the back.
    void CloseFailed();
    /// One line for the support.
    std::string Diagnostics() const;

private:
    friend class ZoMultiClient;
    struct Change {
        Ref<ClientSlot> slot;
        std::string scene;
    };
    struct End;

    /// It is on its way right now.
    bool Moves(const ClientSlot& slot) const { return running_.slot == &slot; }
    void Enqueue(ClientSlot& slot, const std::string& scene);
    /// Starts the next one.
    void Serve();
    void Forget(const ClientSlot& slot);
    void ForgetFailure(const ClientSlot& slot);
    /// Whose map could not be loaded has no world that follows the server on.
    void FollowFailed();
    Routine Load(Change change);
    void TellFailure();
    void Fail(const Change& change);

    ZoMultiClient& clients_;
    std::deque<Change> waiting_;
    Change running_;
    Ref<ClientSlot> returnTo_;   ///< who was in front when it began; none while the login has the screen
    std::deque<Change> failed_;  ///< the newest first
};

}  // namespace ZoMobile
