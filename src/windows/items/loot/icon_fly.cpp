/*
 * Turns each pickup result that brought an item into a small framed icon that waits on a circle
 * around the player's head on screen, then spirals in while it shrinks and fades. Launch takes a
 * flyer from the pool and books its start time; OnAfterAnimation ages the active ones, has Show
 * draw them, and gives finished ones back to the pool. The canvas is made along with the first
 * flyer, so Target, which divides by its factor, needs a launch before it.
 */
#include "windows/items/loot/icon_fly.h"

#include <numbers>

#include "actors/local_player.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "engine/platform/device.h"
#include "session/items/loot.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

static constexpr float Hold = 0.7f, Fly = 1.5f;

void ZoLootIconFly::Bind(TarrowOnlineSession& session) {
    Listen(session.Loot().OnLootPickupResult, [this](const LootPickupResult& result) {
        if (auto icon = result.BroughtItem() ? ZoItemIcons::Get(result.ItemId) : nullptr) Launch(icon);
    });
}

ZoLootIconFly::Flyer ZoLootIconFly::MakeFlyer() {
    constexpr int BehindTheHud = -44;
    if (!canvas_)
        canvas_ = &Canvas::Make("ZoLootIconFly", BehindTheHud,
                                {.factor = std::max(1.0f, Device::Current().screenSize.y / 540)});
    Image& frame =
        AddImage(*canvas_, "LootIcon", {.anchorMin = Vec2(0), .anchorMax = Vec2(0), .size = Vec2(40)});
    Outlined(frame, {0.85f, 0.85f, 0.8f, 0.95f}, 1.5f).Owner().SetActive(false);
    return {&frame, &AddImage(frame, "Icon", Place::Fill(2), {.keepAspect = true})};
}

void ZoLootIconFly::Launch(const Ref<Sprite>& icon) {
    constexpr float Stagger = 0.12f, AngleStep = 0.5f, FanGap = 0.6f;
    // The fan starts afresh once 0.6 s have passed since the next free start time, which is 0.72 s
    // after the last icon's start.
    if (Clock::Time() > nextSlotTime_ + FanGap) slot_ = 0;
    if (pool_.empty()) pool_.push_back(MakeFlyer());
    Flyer& flyer = active_.emplace_back(pool_.back());
    pool_.pop_back();
    flyer.icon->SetSprite(icon);
    flyer.center.reset();
    // Icons launched in one frame start 0.12 s apart. A start may thus lie in the future, which is
    // why OnAfterAnimation skips negative ages.
    flyer.born = std::max(Clock::Time(), nextSlotTime_);
    // Slots 0, 1, 2, 3, 4 get 0, -0.5, 0.5, -1, 1 radians, so the fan opens to both sides in turn.
    flyer.angle = float((slot_ + 1) / 2) * (slot_ % 2 ? -AngleStep : AngleStep);
    nextSlotTime_ = flyer.born + Stagger;
    ++slot_;
}

Vec2 ZoLootIconFly::Target() const {
    const Camera* camera = ZoClientContext::Camera();
    const LocalPlayer* player = LocalPlayer::Find();
    const Vec3 head =
        camera && player ? camera->ToScreen(player->Owner().Position() + Vec3(0, 1.1f, 0)) : Vec3(0);
    // Without a camera or player, z is 0 and the icon takes the middle of the screen, as it does
    // when the head is behind the camera.
    return (head.z > 0 ? Vec2(head) : Device::Current().screenSize / 2.0f) / canvas_->Factor();
}

void ZoLootIconFly::OnAfterAnimation() {
    // Backwards, because erasing moves only later elements, which have had their turn.
    for (std::size_t i = active_.size(); i-- > 0;) {
        Flyer& flyer = active_[i];
        const float age = Clock::Time() - flyer.born;
        if (age < 0) continue;
        if (!flyer.center) flyer.center = Target();
        if (age < Hold + Fly) {
            Show(flyer, age);
            continue;
        }
        flyer.frame->Owner().SetActive(false);
        // Copied before the erase, which ends what the reference points to.
        pool_.push_back(flyer);
        active_.erase(active_.begin() + std::ptrdiff_t(i));
    }
}

void ZoLootIconFly::Show(const Flyer& flyer, float age) {
    constexpr float Radius = 150, Pop = 0.12f, Turn = 1.35f * std::numbers::pi_v<float>;
    if (!flyer.frame->Owner().Active()) ShowInFront(flyer.frame->Owner());
    // Progress stays 0 during the hold. At age 1.45 it is 0.5, eased is 0.5 too, and the icon is
    // 75 from the centre.
    const float progress = Clamp01((age - Hold) / Fly), eased = progress * progress * (3 - 2 * progress);
    const float direction = eased * Turn + flyer.angle, alpha = Clamp01((1 - progress) / 0.2f);
    UiRect& rect = flyer.frame->Rectangle();
    rect.SetPosition(*flyer.center + (1 - eased) * Radius * Vec2(std::cos(direction), std::sin(direction)));
    // Grows from 0.4 to 1.1 in the first 0.12 s, then goes on from 1 and shrinks to 0.45 during
    // the flight.
    rect.SetScale(age < Pop ? 0.4f + 0.7f * age / Pop : 1 - 0.55f * eased);
    flyer.icon->SetAlpha(alpha);
    flyer.frame->SetColor({0.04f, 0.04f, 0.05f, 0.9f * alpha});
}

void ZoLootIconFly::OnDestroyed() { DestroyElements(canvas_); }

}  // namespace ZoMobile
