/*
 * Shows the border defence on the HUD while the session is in the world, in the border zone and
 * inside the arena. OnFrame builds the view from a layout resource when these first hold together,
 * then toggles it and rewrites its texts on a change. A change is either the flag that the
 * listener from Bind raises, or a new second on one of the two clocks, which run on without an
 * event.
 */
#include "windows/events/border_score.h"

#include "base/log.h"
#include "base/numbers.h"
#include "content/content_resources.h"
#include "session/events/border.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "ui/hud_place.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/drag_handle.h"
#include "windows/events/event_parts.h"

namespace ZoMobile {

namespace {

// Sizes grow by 2 and start from at least 9 before scaling: a font height of 12 at scale 1.5 gives
// 21, while a height of 5 counts as 9, not 7.
void StyleText(const ZoUif::Node& node, Label& label, float scale) {
    const bool left =
        node.id == "str_name" || node.text == "Frag:" || node.text == "Altar" || node.text == "End";
    label.SetStyle({.size = RoundEven(scale * float(std::max(9, node.fontHeight + 2))),
                    .color = node.color,
                    .align = left ? Corner::Left : Corner::Center,
                    .bold = true,
                    .wrap = false,
                    .fits = true});
}

}  // namespace

void ZoBorderScorePanel::Bind(TarrowOnlineSession& session) {
    Listen(session.Border().OnBorderDefenceChanged, [this] { changed_ = true; });
    // A new session has to be drawn even if both its clocks happen to read what is already shown.
    changed_ = true;
}

// A DataError anywhere in here ends in the log instead of leaving OnFrame. The caller has set
// tried_ by then, so there is no second attempt.
void ZoBorderScorePanel::Build() try {
    constexpr const char* Resource = "UI/ZO/re_borderdff";
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas || !ZoContentResources::Load<DataAsset>(Resource)) return;
    const ZoUif::Node layout = ZoUif::Open(Resource);
    // Aims at a fifth of the canvas height: 1080 * 0.2 / 120 = 1.8 for a layout 120 high. One of
    // 60 would get 3.6 and is held to 2.6.
    const float scale =
        Clamp(UiRect::Of(canvas->Root().Owner())->Height() * 0.2f / float(std::max(1, layout.rect.height)),
              1.2f, 2.6f);
    view_ = std::make_unique<LayoutView>(
        layout, *canvas,
        LayoutStyle{.scale = Vec2(scale),
                    .smooth = true,
                    .mayLackPictures = true,
                    .textShadow = Color(0, 0, 0, 0.9f),
                    .skip = [](const ZoUif::Node& node) { return node.id == "img_anim"; },
                    .finish =
                        [scale](const ZoUif::Node& node, SceneObject& element) {
                            if (auto* label = element.Get<Label>()) StyleText(node, *label, scale);
                        }});
    UiRect& root = view_->Root();
    root.Owner().SetName("ZO_BorderScore");
    // Fully transparent, but it takes touches across the whole panel, so the panel can be grabbed
    // between its texts.
    root.Owner().Add<Image>().SetStyle({.color = Color(0), .touch = true});
    root.SetPlace(
        Place::At(Corner::TopRight, {-240, -12}, Vec2(layout.rect.width, layout.rect.height) * scale));
    MakeMovable(root, root, "ZoBorderScore");
    StandOnHud(root, HudPlace::BorderScore, "ZoBorderScore.X");
} catch (const DataError& error) {
    Log::Warn("ZOMOBILE_BORDER_SCORE_UIF: {}", error.what());
}

void ZoBorderScorePanel::OnFrame() {
    const bool shown = Session() && Session()->Stage() == SessionStage::InWorld &&
                       Session()->Zones().SelectedZone() == BorderFamily::BorderZone &&
                       Session()->Border().BorderDefence().InArena;
    if (shown && !std::exchange(tried_, true)) Build();
    SetShown(view_.get(), shown);
    if (!shown || !view_) return;

    const BorderDefenceState& state = Session()->Border().BorderDefence();
    const int altar = SecondsLeft(state.AltarUntil), match = SecondsLeft(state.MatchUntil);
    // The return above leaves changed_ set while the panel is hidden, so what happened meanwhile
    // is drawn when it next appears.
    if (!std::exchange(changed_, false) && altar == shownAltar_ && match == shownMatch_) return;
    shownAltar_ = altar;
    shownMatch_ = match;
    view_->Text("str_dorvakscore", std::to_string(state.DorvakScore));
    view_->Text("str_aurenthscore", std::to_string(state.AurenthScore));
    MarkedText(*view_, "str_name")
        .Show(state.Carrier, Rgb(state.CarrierNation == 1   ? 0xFF8080
                                 : state.CarrierNation == 2 ? 0x80C4FF
                                                            : 0xE6E6E6));
    // A running countdown wins over AltarAlive; "Ready" needs the clock at zero and the altar
    // alive.
    view_->Text("str_time", altar > 0 ? MinutesAndSeconds(altar) : state.AltarAlive ? "Ready" : "--:--");
    view_->Text("str_endTime", match > 0 ? MinutesAndSeconds(match) : "--:--");
}

}  // namespace ZoMobile
