/*
 * Shows how long the player has been sitting and the experience gained from it. OnFrame drives
 * everything: it asks Wanted whether the player sits in the world, hides the frame if not, and
 * calls Show at the start of a sitting. Show resets the clock and the session's training total, so
 * both count from the same moment. After that, the two texts are written again only when their
 * values change.
 */
#include "windows/character/self/training_window.h"

#include <fmt/format.h>

#include "actors/local_player.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "base/text.h"
#include "content/content_resources.h"
#include "control/walking/sit_controller.h"
#include "engine/draw/texture.h"
#include "session/self/labour.h"
#include "ui/hud_place.h"
#include "ui/widgets/drag_handle.h"

namespace ZoMobile {

namespace {

const std::string PlaceKey = "ZO.Training";

void Fit(UiRect& panel, Vec2 room) {
    // Scales with the height of the room within limits: 768 gives 1.25, while 1080 would give
    // about 1.76 and is held at 1.6.
    panel.SetScale(Clamp(room.y / 768 * 1.25f, 0.9f, 1.6f));
    // A place saved by dragging wins over the default, which is relative to the room: 1000 wide
    // gives an X of -180.
    panel.SetPosition({Settings::GetFloat(PlaceKey + ".X", -0.18f * room.x),
                       Settings::GetFloat(PlaceKey + ".Y", 0.12f * room.y)});
    // Comes last, because it has to work on the scale and position just set; a saved place may
    // stem from a room of another size.
    SocialDragHandle::Clamp(&panel);
}

void ApplyPurpleSkin(SceneObject& root) {
    const auto purple = ZoContentResources::Load<Texture>("UI/ZO/re_trade_purple");
    if (!purple) return;
    for (Image* image : root.AllBelow<Image>(Among::All)) {
        const Ref<Sprite> old = image->GetSprite();
        if (!old || !ContainsIgnoringCase(old->Picture()->name, "re_trade")) continue;
        // The purple picture may have another size than the old one, so the part is scaled per
        // axis. If it is twice as wide, a part at x 10 with width 20 becomes x 20 with width 40.
        const Vec2 ratio = purple->Size() / old->Picture()->Size();
        const Rect& part = old->Pixels();
        image->SetSprite(Sprite::Make(
            purple, {part.x * ratio.x, part.y * ratio.y, part.width * ratio.x, part.height * ratio.y}));
    }
}

}  // namespace

ZoTrainingWindow::ZoTrainingWindow()
    : frame_({.resource = "UI/ZO/re_training",
              .mayLackPictures = true,
              .tag = "ZOMOBILE_TRAINING_UIF",
              .inSafeArea = false,
              .fit = Fit},
             [this](LayoutView& view) { Build(view); }) {}

void ZoTrainingWindow::Build(LayoutView& view) {
    view.Object()->SetName("ZoTraining_re_training");
    ApplyPurpleSkin(*view.Object());
    auto& handle = view.Object()->Add<SocialDragHandle>();
    handle.Panel = &view.Root();
    handle.PreferenceKey = PlaceKey;
    handle.LeastFactor = 0.01f;
    StandOnHud(view.Root(), HudPlace::Training, PlaceKey + ".X");
    view.Text("str_count", "0");
    auto* move = view.Get<Button>("btn_move");
    // A layout without this button still works; it merely lacks the switch.
    if (!move) return;
    view.Click("btn_move", [this] {
        // The setting belongs to PlayerSitController and not to this window. It is read back after
        // the flip, so the button shows what is really in force.
        PlayerSitController::SetStandOnMove(!PlayerSitController::StandOnMove());
        frame_.Check("btn_move", PlayerSitController::StandOnMove());
    });
    // It shows its state alone, also under a mouse.
    if (const auto* sprites = std::get_if<ControlSprites>(&move->Look()))
        move->SetLook(
            ControlSprites{.highlighted = {}, .pressed = sprites->pressed, .chosen = {}, .disabled = {}});
}

bool ZoTrainingWindow::Wanted() const {
    const LocalPlayer* player =
        Session() && Session()->Stage() == SessionStage::InWorld ? LocalPlayer::Find() : nullptr;
    const auto* seat = player ? player->Owner().Get<PlayerSitController>() : nullptr;
    // Sitting as a merchant uses the same controller but is no training.
    return seat && seat->IsSitting() && !seat->IsMerchantPose();
}

void ZoTrainingWindow::Show() {
    // A failed attempt is remembered, and OnFrame then stops before Show instead of trying to load
    // the layout each frame.
    failed_ = !frame_.Show();
    frame_.Check("btn_move", PlayerSitController::StandOnMove());
    sitStartedAt_ = Clock::UnscaledTime();
    Session()->Labour().ResetTraining();
    // No real second or total is -1, so the next comparison in OnFrame writes both texts even when
    // they are 0.
    lastSecond_ = lastExp_ = -1;
}

void ZoTrainingWindow::OnFrame() {
    if (failed_ || !Wanted()) return frame_.Hide();
    if (!frame_.Visible()) Show();
    if (failed_) return;
    // Cuts off the fraction, so the text changes once a second. 3725 seconds read 01:02:05: 3725 /
    // 3600 = 1, 62 % 60 = 2 and 3725 % 60 = 5.
    const auto second = std::int64_t(Clock::UnscaledTime() - sitStartedAt_);
    const std::int64_t exp = Session()->Labour().TrainingTotalExp();
    // The exchange stores the new value and compares the old one in a single step, so the text is
    // formatted only on a change.
    if (std::exchange(lastSecond_, second) != second)
        frame_.View()->Text("str_time",
                            fmt::format("{:02}:{:02}:{:02}", second / 3600, second / 60 % 60, second % 60));
    if (std::exchange(lastExp_, exp) != exp) frame_.View()->Text("str_exp", std::to_string(exp));
}

}  // namespace ZoMobile
