/*
 * Runs a repeated job, set up by a Kind, from the button press to the stop. Toggle checks the
 * conditions and sends the start or stop, and the session's events come back through StateChanged,
 * Result and Error. OnFrame drives the rest by timers: the area check that shows the button, the
 * player's own attempts and motions, and the motions of others. Whether the player is working is
 * read from the session and not stored here, while request_ blocks further presses until an answer
 * arrives.
 */
#include "windows/quests/labour_controller.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "actors/targets.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "catalogs/lazy_table.h"
#include "character/rig/character_rig.h"
#include "core/client_context.h"
#include "effects/skills/skill_fx.h"
#include "engine/draw/painted_texture.h"
#include "engine/draw/renderers/sprite.h"
#include "session/items/items.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "ui/farholt_theme.h"
#include "ui/hud_place.h"
#include "ui/information/information_box.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "windows/quests/labour_kind.h"
#include "world/entities/world_sync.h"

namespace ZoMobile {

namespace {

constexpr float AttemptSeconds = 5.2f, CheckSeconds = 0.25f, StopSeconds = 1, MostStray = 0.3f;
// These share the numbering of the codes that arrive with onError, so Error can show local
// refusals too: 3 picks errors[1] and 5 picks errors[3].
constexpr std::uint16_t WrongPlace = 3, NoTool = 5;
constexpr std::uint32_t HintColor = 0x9BE7FF, ErrorColor = 0xFF8080, ResultColor = 0xFFD166;

SceneObject* Player() { return ZoClientContext::FindTagged("Player"); }

// Areas are listed once for a group of zones: 21 to 25 count as 21, 5 and 6 as 1, 7 and 8 as 2.
// Other zones stand for themselves.
int GroupOf(int zone) {
    return zone >= 21 && zone <= 25 ? 21 : zone == 5 || zone == 6 ? 1 : zone == 7 || zone == 8 ? 2 : zone;
}

// Paints a white rounded shape with corners of radius 24 around a core of half-width 8, which
// together fill the 32 pixels from centre to edge. Alpha falls from 1 to 0 within one pixel, which
// smooths the rim. White lets each user tint it.
LazyTable<Ref<Sprite>> pill{[] {
    const auto texture = PaintTexture(64, 64, [](Vec2 pixel) {
        const Vec2 out = glm::max(glm::abs(pixel + 0.5f - 32.0f) - 8.0f, 0.0f);
        return Color(1, 1, 1, Clamp01(24.5f - glm::length(out)));
    });
    return Sprite::Make(texture, {0, 0, 64, 64}, Vec4(24));
}};

}  // namespace

void LabourController::Bind(TarrowOnlineSession& session) {
    LabourFamily& labour = session.Labour();
    Listen(labour.*kind_.onState, [this](std::uint16_t user, bool active) { StateChanged(user, active); });
    Listen(labour.*kind_.onResult,
           [this](std::uint16_t user, std::uint16_t effect) { Result(user, effect); });
    Listen(labour.*kind_.onError, [this](std::uint16_t code) { Error(code); });
    // Those at work in the zone just left are forgotten, and the player's own work is stopped.
    Listen(session.Zones().OnZoneTeleport, [this](std::uint16_t) {
        Unbind();
        (Session()->Labour().*kind_.stop)();
    });
}

void LabourController::Unbind() {
    (Labourers::Here().*kind_.others).clear();
    // Frees the button from waiting for an answer that belongs to the earlier state.
    request_.Answered();
}

bool LabourController::Running() const { return Session() && (Session()->Labour().*kind_.running)(); }

// Needs a session. The ground's y is the world's z, and the far edges are outside: x 600 with
// width 66 covers 600 up to, but not including, 666.
bool LabourController::InArea(const SceneObject& player) const {
    const Vec3 at = player.Position();
    return std::ranges::any_of(
        kind_.areas, [&, zone = GroupOf(Session()->Zones().SelectedZone())](const Kind::Area& area) {
            const Rect& ground = area.ground;
            return area.zone == zone && at.x >= ground.x && at.x < ground.x + ground.width &&
                   at.z >= ground.y && at.z < ground.y + ground.height;
        });
}

bool LabourController::HoldsTool() const {
    const std::uint32_t held = Session()->Items().Inventory().Slots()[ZoInventory::RightHand].Id;
    // Dropping the last three digits makes 123456 into 123000, so one entry in tools covers a
    // thousand ids. An item of the right kind also counts, and id 0 is an empty hand.
    return held != 0 && (std::ranges::count(kind_.tools, held / 1000 * 1000) > 0 ||
                         ZoItemTooltipCatalog::KindOf(held) == kind_.toolKind);
}

SceneObject* LabourController::ActorOf(std::uint16_t userId) const {
    if (userId == Session()->Self().OwnUserId()) return Player();
    const auto* sync = NetworkWorldSync::Active();
    return sync ? sync->FindPlayer(userId) : nullptr;
}

void LabourController::OnFrame() {
    if (!Session() || Session()->Stage() != SessionStage::InWorld) {
        request_.Answered();  // or its answer went with the connection
        return ShowButton(false);
    }
    const float now = Clock::UnscaledTime();
    if (now >= nextCheck_) {
        nextCheck_ = now + CheckSeconds;
        CheckArea();
    }
    if (SceneObject* player = Running() ? Player() : nullptr) Work(*player, now);
    for (auto& [userId, next] : Labourers::Here().*kind_.others) {
        if (now < next) continue;
        // Set before the actor is looked up, so somebody without an actor is tried again only
        // after a full motion's time.
        next = now + kind_.motionSeconds;
        if (SceneObject* actor = ActorOf(userId)) PlayMotion(*actor);
    }
}

void LabourController::CheckArea() {
    const SceneObject* player = Player();
    const bool inside = player && InArea(*player);
    // The hint appears on entering the area, not at each check within it.
    if (inside && !inArea_ && !Running())
        ZoInformationBox::Write(HoldsTool() ? kind_.hintWithTool : kind_.hintWithoutTool, HintColor);
    inArea_ = inside;
    // While the work runs the button stays even outside the area, so that it can still be stopped.
    ShowButton(inside || Running());
}

void LabourController::Work(SceneObject& player, float now) {
    // Death or a stray of more than 0.3 from the start ends the work. Until the session reports
    // the stop, this branch also holds back attempts and motions, and repeats the request at most
    // once a second.
    if (!IsAlive(player) || glm::distance(player.Position(), startPosition_) > MostStray) {
        if (now < nextStop_) return;
        nextStop_ = now + StopSeconds;  // the answer may take a while
        return void((Session()->Labour().*kind_.stop)());
    }
    if (now >= nextAttempt_) {
        nextAttempt_ = now + AttemptSeconds;
        (Session()->Labour().*kind_.attempt)();
    }
    if (now >= nextMotion_) {
        nextMotion_ = now + kind_.motionSeconds;
        PlayMotion(player);
    }
}

// Tries the numbered action first, then the named ones until the rig accepts one. The dead do not
// move.
void LabourController::PlayMotion(SceneObject& actor) const {
    auto* rig = actor.GetBelow<ZoCleanCharacterRig>();
    if (!rig || !IsAlive(actor) || rig->TryPlayActionId(kind_.actionId)) return;
    for (const char* action : kind_.actions)
        if (rig->TryPlayAction(action)) return;
}

void LabourController::Toggle() {
    if (!Session() || request_.Waits(Session()->Heartbeat())) return;
    if (Running()) {
        nextAttempt_ = Clock::UnscaledTime() + AttemptSeconds;  // not while the answer is on its way
        if ((Session()->Labour().*kind_.stop)()) request_.Sent();
        return;
    }
    const SceneObject* player = Player();
    if (!player) return;
    if (!InArea(*player)) return Error(WrongPlace);
    if (!HoldsTool()) return Error(NoTool);
    // From here on the right hand is known to hold a tool, which both the durability check and
    // Lacks rely on.
    const auto& slots = Session()->Items().Inventory().Slots();
    if (slots[ZoInventory::RightHand].Duration <= 0)
        return ZoInformationBox::Write(kind_.wornOut, ErrorColor);
    if (const std::uint16_t lack = Lacks()) return Error(lack);
    if (std::ranges::none_of(std::span(slots).subspan(ZoInventory::InventInvent, ZoInventory::HaveMax),
                             &ZoItemSlot::IsEmpty))
        return ZoInformationBox::Write("Çantada yer yok.", ErrorColor);
    startPosition_ = player->Position();
    // Zero makes Work play the motion on its first frame, while the first attempt waits the full
    // 5.2 seconds.
    nextMotion_ = 0;
    nextAttempt_ = Clock::UnscaledTime() + AttemptSeconds;
    if ((Session()->Labour().*kind_.start)()) request_.Sent();
}

void LabourController::StateChanged(std::uint16_t userId, bool active) {
    SceneObject* actor = ActorOf(userId);
    if (actor && !active && IsAlive(*actor)) OnStopped(*actor);
    if (userId != Session()->Self().OwnUserId()) {
        auto& others = Labourers::Here().*kind_.others;
        // The time 0 makes a newcomer move on the next frame. A repeated start keeps the running
        // timer, because try_emplace does not overwrite.
        active ? void(others.try_emplace(userId, 0.0f)) : void(others.erase(userId));
        return;
    }
    request_.Answered();
    // Measures straying from where the player stands when the start is confirmed, so steps taken
    // while waiting do not count.
    if (active && actor) startPosition_ = actor->Position();
    if (active) ZoInformationBox::Write(kind_.started, HintColor);
    RefreshLabel();
}

void LabourController::Result(std::uint16_t userId, std::uint16_t effect) {
    // MayPlayEffect comes first and may record that it agreed, so it should be asked just once for
    // each result.
    if (SceneObject* actor = ActorOf(userId); MayPlayEffect(userId, effect) && effect != 0 && actor)
        ZoSkillFxRenderer::PlayStandaloneEffect(effect, *actor);
    if (const char* text = kind_.resultText(effect); text && userId == Session()->Self().OwnUserId())
        ZoInformationBox::Write(text, ResultColor);
}

void LabourController::Error(std::uint16_t code) {
    if (!Running()) request_.Answered();  // else an attempt has failed
    // Codes 2 to 7 map to errors[0] to errors[5]; others get the general failure text.
    ZoInformationBox::Write(code >= 2 && code <= 7 ? kind_.errors[code - 2] : kind_.failure, ErrorColor);
    RefreshLabel();
}

void LabourController::ShowButton(bool shown) {
    // The button is built when first needed. Without a canvas nothing is made, and a later call
    // tries again.
    if (Canvas* canvas = shown && !button_ ? ZoUiCanvas::Find() : nullptr) {
        const float boost = Clamp(ZoTouchUi::FontBoost(), 1.0f, 1.4f);
        Button& button = AddButton(canvas->Root(), kind_.buttonName,
                                   Place::At({0.62f, 0}, {0, 175}, Vec2(132, 50) * boost),
                                   {.sprite = *pill, .color = FarholtTheme::Gold}, [this] { Toggle(); });
        button.SetLook(
            ControlColors{Color(1), Color(1), {0.7f, 0.7f, 0.7f, 1}, Color(1), {0.5f, 0.5f, 0.5f, 1}, 0.06f});
        RaiseAbove(button, 6);
        StandOnHud(*UiRect::Of(button.Owner()), HudPlace::LabourButton);
        button_ = &button.Owner();
        fill_ = &AddImage(button, "Fill", Place::Fill(2.5f), {.sprite = *pill});
        AddImage(*fill_, "Shine", Place::Between({0, 0.52f}, {1, 1}, {4, 0}, {-4, -2}),
                 {.sprite = *pill, .color = {1, 1, 1, 0.07f}});
        label_ = &AddLabel(button, "Label", Place::Fill(), "",
                           {.size = RoundEven(17 * boost), .bold = true, .font = FarholtTheme::Inter()});
        label_->Owner().Add<Shadow>().Set({0, 0, 0, 0.8f}, {1, -1});
    }
    if (button_) button_->SetActive(shown);
    if (shown) RefreshLabel();
}

void LabourController::RefreshLabel() {
    // The label and the fill are made together with the button, so this one test covers all three.
    if (!button_) return;
    startOrStop_.Show(*button_, Running());
    label_->SetText(Running() ? "DURDUR" : kind_.caption);
    label_->SetColor(Running() ? Color(1, 0.86f, 0.80f, 1) : FarholtTheme::Gold);
    fill_->SetColor(Running() ? Color(0.42f, 0.08f, 0.07f, 0.96f) : Color(0.07f, 0.08f, 0.11f, 0.94f));
}

}  // namespace ZoMobile
