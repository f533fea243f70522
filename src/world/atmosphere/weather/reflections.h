#pragma once

#include "engine/draw/passes/reflection_probe.h"
#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {

/// Whether the options let wet ground mirror anything.
bool MapReflectionsAllowed();
/// Whether the current client draws fewer than 25 frames a second, so that the weather had better spare it.
bool FramesAreSlow();

/// Films the player, mirrored in the ground, some times a second into a small picture for the world's
/// shaders.
class ZoWeatherReflection {
public:
    static constexpr int CaptureLayer = 31;

    void Tick(const Camera& camera, SceneObject& player, float groundHeight);
    void Dispose();

private:
    void EnsureCamera(const Camera& source);
    void Mirror(const Camera& source, float groundHeight);
    /// False when nothing can be filmed.
    bool FilmPlayer();

    Ref<Camera> camera_;
    Ref<RenderTexture> texture_;
    Ref<SceneObject> player_;
    std::vector<Ref<Renderer>> renderers_;
    std::vector<std::pair<Ref<SceneObject>, int>> savedLayers_;
    float nextCapture_ = 0, nextRefresh_ = 0;
    bool unavailable_ = false;
};

/// Keeps a probe above the player, and hands its picture to the world's shaders.
class ZoWeatherEnvironment {
public:
    void Tick(const SceneObject& player);
    void Dispose();

private:
    Ref<ReflectionProbe> probe_;
    bool rendering_ = false;
    float nextRender_ = 0;
};

}  // namespace ZoMobile
