/*
 * Runs a fighting figure in a scene without a session as a small state machine. Creation notes its
 * home, and the start finds its stats and the player or switches it off. Each frame sets it on the
 * ground and then lets Think either act in the present state or change it, so a new state acts
 * from the next frame on. Death arrives through the OnDied event and ends all of this.
 */
#include "control/offline/npc_ai.h"

#include <glm/geometric.hpp>
#include <random>

#include "actors/character_stats.h"
#include "actors/local_player.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "control/offline/offline_loot.h"
#include "core/client_context.h"
#include "engine/physics/physics.h"
#include "world/entities/npcs/npc_animator_binder.h"

namespace ZoMobile {

// In metres and seconds.
constexpr float Sight = 6, Leash = 12, Reach = 1.8f, AtHome = 0.3f, Speed = 3, BlowEvery = 1.5f;

/// The way over the ground; nothing when it is too short to have a direction.
static std::optional<Vec3> Direction(Vec3 from, Vec3 to) {
    const Vec3 way = (to - from) * Vec3(1, 0, 1);
    // Compares the squared length, so 0.01 stands for 0.1 m. Normalising a way of no length would
    // give no usable numbers.
    return glm::dot(way, way) < 0.01f ? std::nullopt : std::optional(glm::normalize(way));
}

void NpcAI::OnCreated() {
    spawnPosition_ = Owner().Position();
    spawnRotation_ = Owner().Rotation();
}

void NpcAI::OnStarted() {
    // Leaves before anything is subscribed or looked up, so the members stay empty.
    if (GameSession::Current().ActiveSession()) return Owner().SetActive(false);
    stats_ = &Owner().GetOrAdd<CharacterStats>();
    stats_->Configure(stats_->DisplayName(), 150, 0);
    Listen(stats_->OnDied, [this](SceneObject*) { Die(); });
    player_ = ZoClientContext::FindTagged(LocalPlayer::Tag);
    playerStats_ = player_ ? player_->Get<CharacterStats>() : nullptr;
    if (auto* model = Owner().GetBelow<ModelClips>(); model && !animator)
        binder_ = ZoNpcAnimatorBinder::Bind(model->Owner(), model->clips);
}

void NpcAI::OnFrame() {
    if (state_ == State::Dead) return;
    Vec3 place = Owner().Position();
    std::array<RayHit, 8> hits;
    // The ray starts 2 m above the feet and is 10 m long, so it finds ground from 2 m above to 8 m
    // below.
    const std::size_t count =
        Physics::Here().RaycastAll({place + Vec3(0, 2, 0), {0, -1, 0}}, 10, hits, {.layers = groundMask});
    float ground = -INFINITY;
    // Its own body is nothing to stand on.
    for (const RayHit& hit : std::span(hits).first(count))
        if (hit.Object().GetAbove<CharacterStats>() == nullptr) ground = std::max(ground, hit.point.y);
    // Without a hit the height stays minus infinity, and the figure keeps its place rather than
    // dropping out of the world.
    if (std::isfinite(ground)) Owner().SetPosition({place.x, ground, place.z});
    if (player_) Think();
}

void NpcAI::Think() {
    const float toPlayer = glm::distance(Owner().Position(), player_->Position());
    const float fromHome = glm::distance(Owner().Position(), spawnPosition_);
    const bool foe = playerStats_ && playerStats_->IsAlive();
    if (state_ == State::Idle) {
        SetSpeed(0);
        if (foe && toPlayer <= Sight) state_ = State::Chase;
    } else if (state_ == State::Chase) {
        // The leash is tested before the reach, so a figure drawn too far goes home even with the
        // player beside it. On its way back it does not look for foes until it is Idle again.
        if (!foe || fromHome > Leash)
            state_ = State::Return;
        else if (toPlayer <= Reach)
            state_ = State::Attack;
        else
            MoveToward(player_->Position());
    } else if (state_ == State::Attack) {
        SetSpeed(0);
        if (!foe)
            state_ = State::Return;
        else if (toPlayer > Reach)
            state_ = State::Chase;
        else
            Strike();
    } else if (fromHome > AtHome) {
        MoveToward(spawnPosition_);
    } else {
        // Steps of a frame's length seldom end exactly at home, so the last bit is a jump. Full
        // health follows, and the next fight starts anew.
        Owner().SetPosition(spawnPosition_);
        Owner().SetRotation(spawnRotation_);
        state_ = State::Idle;
        stats_->ReviveFull();
    }
}

void NpcAI::Strike() {
    static std::minstd_rand random{std::random_device{}()};
    // Turns in every frame of the attack, also between blows. Think calls this only with a living
    // player, so playerStats_ is set.
    Face(player_->Position());
    // lastAttackTime_ begins at -999, which lets the first blow fall at once.
    if (Clock::Time() < lastAttackTime_ + BlowEvery) return;
    lastAttackTime_ = Clock::Time();
    if (animator) animator->SetTrigger("Attack");
    if (binder_) binder_->PlayAttack();
    // Rounding gives whole numbers from 5 to 12. The two ends come half as often as the others, as
    // only half an interval rounds to each.
    playerStats_->ApplyDamage(RoundToInt(std::uniform_real_distribution<double>(5, 12)(random)), &Owner());
}

void NpcAI::Die() {
    // Set first, as it stops OnFrame from moving or fighting during the 3 seconds in which the
    // body remains.
    state_ = State::Dead;
    if (animator) animator->SetTrigger("Death");
    if (binder_) binder_->PlayDeath();
    if (const auto* drop = Owner().Get<LootDrop>()) drop->SpawnLoot(Owner().Position());
    Owner().DestroyAfter(3);
}

void NpcAI::SetSpeed(float speed) {
    if (animator) animator->Set("Speed", speed);
    if (binder_) binder_->SetSpeed(speed);
}

void NpcAI::MoveToward(Vec3 point) {
    const auto direction = Direction(Owner().Position(), point);
    if (!direction) return;
    Owner().SetPosition(Owner().Position() + *direction * Speed * Clock::FrameTime());
    Face(point);
    // A value for the animation, not metres per second. The distance comes from Speed: 0.06 m in a
    // frame of 0.02 s.
    SetSpeed(1);
}

void NpcAI::Face(Vec3 point) {
    if (const auto direction = Direction(Owner().Position(), point))
        Owner().SetRotation(
            glm::slerp(Owner().Rotation(), LookRotation(*direction), Clamp01(Clock::FrameTime() * 10)));
}

}  // namespace ZoMobile
