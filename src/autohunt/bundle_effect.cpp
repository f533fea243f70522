/*
 * Checks in each frame whether the session's genie is active: if not, the light is destroyed,
 * otherwise the local player gets one, with half a second between searches while there is none.
 */
#include "autohunt/bundle_effect.h"

#include "actors/local_player.h"
#include "base/clock.h"
#include "session/self/genie.h"
#include "world/entities/players/remote_genie_effect.h"

namespace ZoMobile {

void ZoGenieBundleEffect::OnFrame() {
    constexpr float searchEvery = 0.5f;
    if (!Session() || !Session()->Genie().GenieActive()) return Unbind();
    if (light_ || Clock::UnscaledTime() < nextOwnerSearch_) return;
    nextOwnerSearch_ = Clock::UnscaledTime() + searchEvery;
    if (LocalPlayer* player = LocalPlayer::Find()) light_ = &player->Owner().Add<ZoRemoteGenieEffect>();
}

void ZoGenieBundleEffect::Unbind() {
    if (light_) light_->Destroy();
}

}  // namespace ZoMobile
