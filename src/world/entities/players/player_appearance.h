#pragma once

#include "base/event.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

class TarrowOnlineSession;

/// Shows the own character as its client knows it, by race, class and what it wears.
class PlayerAppearance final : public Component {
public:
    /// The own character's actor in the current client's world, with everything that belongs to it.
    static SceneObject& EnsureLocalPlayer();
    /// Rooms above put on what they have for it: each time, so add only what is missing.
    static inline std::function<void(SceneObject&)> FurnishLocalPlayer;

    void RefreshEquipment();

    void OnStarted() override;
    void OnFrame() override;

private:
    bool RefreshModel();
    void FollowInventory();

    Ref<TarrowOnlineSession> session_;  ///< whose inventory it follows
    Subscription inventory_, helmet_;
    Ref<SceneObject> model_, placeholder_;
    std::uint8_t race_ = 0;
    std::uint16_t class_ = 0;
    float nextTry_ = 0;  ///< after a figure could not be made
    std::string error_;  ///< the last one, which is logged once
};

}  // namespace ZoMobile
