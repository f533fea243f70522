/*
 * Works out one look for a world from its running volumes. Volumes enter a list kept by their
 * world when they are enabled and leave it when disabled. LookOf goes through that list once for
 * each value, so one look may mix values of several volumes.
 */
#include "engine/draw/passes/post_volume.h"

#include "engine/scene/world.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// Plain pointers that own nothing: a volume has to be taken out before it is destroyed.
struct RunningVolumes {
    std::vector<const PostVolume*> list;
};

}  // namespace

void PostVolume::OnEnabled() { InWorld().Part<RunningVolumes>().list.push_back(this); }
void PostVolume::OnDisabled() { std::erase(InWorld().Part<RunningVolumes>().list, this); }

PostLook PostVolume::LookOf(World& world) {
    const auto& volumes = world.Part<RunningVolumes>().list;
    // Volumes that leave the value unset do not compete, so a volume of priority 5 that sets just
    // the exposure leaves the bloom to one of priority 0. Between equals the one enabled last
    // wins, because of the >=.
    auto won = [&]<class T>(std::optional<T> PostValues::*value, T neutral) {
        const PostVolume* winner = nullptr;
        for (const PostVolume* volume : volumes)
            if (volume->*value && (!winner || volume->priority >= winner->priority)) winner = volume;
        return winner ? *(winner->*value) : neutral;
    };
    return {.tonemap = won(&PostValues::tonemap, Tonemap::None),
            .bloomThreshold = won(&PostValues::bloomThreshold, 0.9f),
            .bloomIntensity = won(&PostValues::bloomIntensity, 0.0f),
            .bloomScatter = won(&PostValues::bloomScatter, 0.7f),
            .bloomTint = won(&PostValues::bloomTint, Color(1)),
            .exposure = won(&PostValues::exposure, 0.0f),
            .contrast = won(&PostValues::contrast, 0.0f),
            .saturation = won(&PostValues::saturation, 0.0f),
            .filter = won(&PostValues::filter, Color(1)),
            .vignette = won(&PostValues::vignette, 0.0f),
            .vignetteSmoothness = won(&PostValues::vignetteSmoothness, 0.2f),
            .vignetteColor = won(&PostValues::vignetteColor, Color(0, 0, 0, 1))};
}

}  // namespace Engine
}  // namespace ZoMobile
