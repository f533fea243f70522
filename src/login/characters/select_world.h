#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/async/routine.h"
#include "engine/scene/component.h"
#include "engine/scene/space.h"

namespace ZoMobile {

inline namespace Engine {
class Camera;
class Light;
class Material;
class Scene;
}  // namespace Engine

/// The place where the characters of an account wait to be chosen: a map of their nation with a seat and a
/// camera place for each, or a small room of that nation as long as there is no map.
class ZoChrSelectWorld final : public Component {
public:
    static constexpr int SeatCount = 4;
    static constexpr float CharacterScale = 0.8f;

    /// 1 or 2; anything else is 2.
    void SetNation(std::uint8_t nation);
    /// Brings in the nation's map; without one the room is shown.
    Routine EnsureIntroLoaded(std::function<void(const std::string&)> status);
    void UnloadIntro();
    bool IntroReady() const { return introScene_ && !introLoading_; }

    // Seats beyond the last or before the first count as those.
    struct Seat {
        Vec3 position{0};
        float yaw = 0;
    };
    Seat GetSeat(int seat) const;
    void ApplyCamera(Camera& camera, int seat) const;
    /// Lights a seat of the map if somebody stands there.
    void FocusSlot(int seat, bool occupied);

    void OnCreated() override;

private:
    std::string IntroScene() const;
    void AlignIntro(Scene& scene);
    void AddIntroGround(SceneObject& anchor) const;
    void DrawBothSides(SceneObject& below);
    void ShowRooms();

    std::uint8_t nation_ = 2;
    Ref<SceneObject> aurenthRoom_, dorvakRoom_;
    Ref<Scene> introScene_;
    bool introLoading_ = false;
    std::vector<Seat> seats_;  ///< of the maps, as far as the content says
    Ref<Light> spot_;
    std::unordered_map<Ref<Material>, Ref<Material>> bothSided_;
};

}  // namespace ZoMobile
