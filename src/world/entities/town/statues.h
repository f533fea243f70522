#pragma once

#include <map>
#include <optional>
#include <string>

#include "core/session_follower.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

class ZoNameplate;
struct HavelmereStatueEntry;

/// The statues of the three best players of each nation, on the town's thrones.
class ZoHavelmereStatues final : public SessionFollower {
public:
    static constexpr float ThroneBaseY = 4.741241f, ThroneSeatY = 7.741241f, StatueScale = 2;

    static void Bootstrap();
    static Vec3 Position(std::uint8_t nation, std::uint8_t rank);
    /// The map has thrones of its own.
    bool HasBakedThrones() const;

    void OnFrame() override;

private:
    struct Slot {
        Ref<SceneObject> seat, actor;
        Ref<ZoNameplate> plate;
        std::string fingerprint;  ///< of what the actor shows
        std::string botName;      ///< of the player that the server stands there for other clients
        std::uint32_t wing = 0;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void EnsurePlaces();
    void AddPlace(std::uint8_t nation, std::uint8_t rank, bool baked);
    void Poll();
    void Refresh();
    void HandleError(const std::string& text);
    void Clear(const std::string& text);
    static void ResetSlot(Slot& slot, const std::string& text);
    /// One statue a frame at most.
    Routine Rebuild(std::vector<HavelmereStatueEntry> entries);
    static bool Erect(Slot& slot, const HavelmereStatueEntry& entry);
    void HideServerBot(Slot& slot) const;

    std::map<int, Slot> slots_;
    bool placed_ = false;
    RoutineRunner::Handle rebuild_;
    float nextPoll_ = 0, nextBotCheck_ = 0;
    std::optional<float> lastSuccess_, waitingSince_;
};

}  // namespace ZoMobile
