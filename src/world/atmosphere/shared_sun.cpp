/*
 * Settles value by value what the sun shows: the atmosphere's wish, else the ground's, else the
 * sun's own value, which was saved when the first wish for it came.
 */
#include "world/atmosphere/shared_sun.h"

#include <utility>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

void SharedSun::Ask(Light& sun, By who, const Wish& wish) {
    SharedSun& shared = sun.Owner().GetOrAdd<SharedSun>();
    shared.wishes_[who] = wish;
    // What is to be written, if anything.
    auto settle = [&]<class T>(std::optional<T> Wish::*value, T now) {
        std::optional<T>& own = shared.own_.*value;
        for (By by : {Atmosphere, Ground})
            if (const std::optional<T>& wished = shared.wishes_[by].*value) {
                // Only at the first wish is the present value the sun's own; later it may be a
                // wished one, and must not be saved.
                if (!own) own = now;
                return wished;
            }
        // Hands the saved value out once and empties it, so that with no wish and nothing saved
        // the sun is left alone.
        return std::exchange(own, std::nullopt);
    };
    // Has to come before settle saves softShadows: after that castsShadows may be on because of a
    // wish, and would be taken for the sun's own.
    if (!shared.own_.softShadows) shared.ownCasts_ = sun.castsShadows;
    if (const auto soft = settle(&Wish::softShadows, sun.softShadows)) sun.softShadows = *soft;
    sun.castsShadows = shared.own_.softShadows.has_value() || shared.ownCasts_;
    if (const auto strength = settle(&Wish::shadowStrength, sun.shadowStrength))
        sun.shadowStrength = *strength;
    if (const auto rotation = settle(&Wish::rotation, sun.Owner().Rotation()))
        sun.Owner().SetRotation(*rotation);
}

}  // namespace ZoMobile
