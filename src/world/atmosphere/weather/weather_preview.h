#pragma once

#include "engine/draw/surroundings.h"
#include "world/atmosphere/weather/rain.h"
#include "world/atmosphere/weather/reflections.h"
#include "world/atmosphere/weather/wet_materials.h"

namespace ZoMobile {

inline namespace Engine {
class Button;
class Scene;
}  // namespace Engine

/// A button that turns its world into a rainy evening and back, for this player's eyes only. It runs where a
/// scene carries it. All that it changes is put back when the last surface has dried.
class ZoWeatherPreview final : public Component {
public:
    static void Ensure(Component& hud) { hud.Owner().GetOrAdd<ZoWeatherPreview>(); }
    /// For a part of the map that arrives while it rains.
    static void RegisterMapRoot(const SceneObject& root);

    void Toggle();
    /// From the first drop until all is dry.
    bool Captured() const { return saved_.has_value(); }
    float Wetness() const { return wetness_; }

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    struct LightState {
        Ref<Light> light;
        Color color;
        float strength;
    };
    struct Saved {
        Surroundings around;
        Ref<Scene> scene;
        ClearTo clear;
        Color background;
        std::vector<LightState> lights;
    };

    bool ResolveReferences();
    bool Capture();
    void ApplyAtmosphere();
    void WetActors();
    void Reflect();
    void Restore();
    void ShowButton();

    bool requested_ = false;
    float amount_ = 0, wetness_ = 0;
    std::optional<Saved> saved_;
    Ref<Camera> camera_;
    Ref<SceneObject> player_;
    Ref<Button> button_;

    LocalRain rain_;
    ZoWeatherMaterials materials_;
    ZoWeatherReflection reflection_;
    ZoWeatherEnvironment environment_;
    std::vector<Ref<SceneObject>> actors_;  ///< still to be wetted, one in each frame
    float nextSearch_ = 0, nextMaterials_ = 0, nextActors_ = 0;
};

}  // namespace ZoMobile
