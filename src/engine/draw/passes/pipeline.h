#pragma once

namespace ZoMobile {
inline namespace Engine {

/// How a world gets onto the screen. Each world has its own: world.Part<RenderPipeline>(). Cameras that film
/// into a picture draw straight into it, without any of this.
struct RenderPipeline {
    static constexpr float LeastScale = 0.1f, MostScale = 2;
    static constexpr const char* Name = "Forward";

    float renderScale = 1;      ///< pixels drawn for each pixel of the screen, across and up
    int samples = 1;            ///< of each pixel; more make edges smooth
    float shadowDistance = 50;  ///< how far from the camera the sun's shadows reach
    bool hdr = false;           ///< cameras that want it may keep light that is brighter than white

    /// That of the current world.
    static RenderPipeline& Current();
    /// Whether volumes can be shown. False for a device whose driver refused their shaders.
    static inline bool PostProcessing = true;
    /// No pipeline gets more. Drawn in software, four take three times as long as one.
    static inline int MostSamples = 16;
    /// Whether reflection probes film at all.
    static inline bool RealtimeProbes = true;
};

}  // namespace Engine
}  // namespace ZoMobile
