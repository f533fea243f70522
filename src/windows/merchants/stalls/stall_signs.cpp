/*
 * Keeps a sign over the head of each vendor and a counter in front of him. Refresh brings the
 * entry of one stall in line with the session: it makes the sign, changes its title and kind, or
 * removes it. Tick then runs over the entries: it finds the owners and the nearest stall, opens or
 * closes boards, places the signs on the canvas and the counters in the world. Signs live below
 * one layer of the canvas, while counters are scene objects of their own and are destroyed
 * separately.
 */
#include "windows/merchants/stalls/stall_signs.h"

#include "actors/local_player.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "core/client_context.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/effects.h"
#include "engine/canvas/safe_area.h"
#include "engine/draw/camera.h"
#include "session/merchants/stalls.h"
#include "session/nearby/nearby.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/hud_place.h"
#include "ui/layout/uif_atlas.h"
#include "ui/touch_ui.h"
#include "ui/widgets/item_icons.h"
#include "windows/merchants/stalls/stall_art.h"
#include "windows/merchants/stalls/stall_counters.h"
#include "windows/social/social_window.h"
#include "world/entities/plates/nameplate.h"
#include "world/entities/world_sync.h"

namespace ZoMobile {

namespace {

constexpr float RowHeight = 24, RowGap = 3, ScreenLift = 46;
// These are measured differently: BoardDistance on the ground from the player, MaxDistance as
// depth before the camera, CounterDistance straight from the camera's position.
constexpr float BoardDistance = 7, MaxDistance = 45, CounterDistance = 80, TallestHead = 1.9f;

/// A title is set anew at each new size.
constexpr float ScaleSteps = 50;

Vec2 BoardSize(bool eight) { return eight ? Vec2(195, 128) : Vec2(207, 55); }

/// By shares from the upper left corner.
Ref<Sprite> Cut(const Ref<Texture>& texture, Vec2 corner, Vec2 size) {
    // The shares count down from the top but sprite areas count up from the bottom, so y is turned
    // over. Both corners are rounded and the size follows from them. On a texture of 512 by 512
    // the cut for sell8_ starts at (213, 382) and is 195 by 128, the size of the board.
    const Vec2 low = glm::roundEven(Vec2(corner.x, 1 - corner.y - size.y) * texture->Size());
    const Vec2 high = glm::roundEven(Vec2(corner.x + size.x, 1 - corner.y) * texture->Size());
    return Sprite::Make(texture, {low.x, low.y, high.x - low.x, high.y - low.y});
}

void AddRowButton(Parent row, const char* name, const Place& place, const char* text, Ref<Sprite> icon,
                  std::function<void()> click) {
    constexpr float IconSize = 15, Gap = 4;
    const TextStyle style{
        .size = 11, .color = {0.94f, 0.88f, 0.74f, 1}, .align = Corner::Left, .bold = true, .wrap = false};
    Button& button = AddButton(row, name, place, {.color = {0.09f, 0.08f, 0.065f, 0.94f}}, std::move(click));
    button.SetLook(ControlColors{.pressed = {0.75f, 0.7f, 0.55f, 1}});
    button.Owner().Add<Outline>().Set({0.74f, 0.58f, 0.3f, 0.95f}, {1, -1});
    // Icon, gap and text are centred as one group: in a button 100 wide, a text of 39 counts as
    // 41, so the icon starts at (100 - 15 - 4 - 41) / 2 = 20 and the label at 39.
    const float width = TextWidth(text, style) + 2, left = (place.size.x - IconSize - Gap - width) / 2;
    AddImage(button, "Icon", Place::At(Corner::Left, {left, 0}, Vec2(IconSize)),
             {.sprite = icon, .color = {0.94f, 0.84f, 0.62f, 1}});
    AddLabel(button, "Label", Place::At(Corner::Left, {left + IconSize + Gap, 0}, {width, RowHeight}), text,
             style);
}

}  // namespace

struct ZoMerchantHeadDisplays::View {
    Mat4 toClip;
    Vec2 size;
    // The top is the upper end of the safe area in canvas units; boost enlarges signs, more so on
    // touch devices.
    float top, boost;
    float pixels;  ///< of a unit
};

ZoMerchantHeadDisplays::ZoMerchantHeadDisplays(TarrowOnlineSession& session, Canvas& canvas)
    : session_(&session), layer_(&AddElement(canvas.Root(), "ZoMerchantDisplays", Place::Fill())) {
    layer_->Owner().SetSiblingIndex(0);
    RaiseAbove(*layer_, 1);
    if (const Ref<Texture> texture = ZoUifAtlas::Load("UI/FarholtZO/Merchant/ak_re_trade")) {
        sell4_ = Cut(texture, {0.00781f, 0.13281f}, {0.40235f, 0.10742f});
        buy4_ = Cut(texture, {0.00977f, 0.02734f}, {0.40234f, 0.10743f});
        sell8_ = Cut(texture, {0.41602f, 0.00391f}, {0.38086f, 0.25f});
    }
    // Stalls the session already knows get their signs here; later changes have to come through
    // Refresh.
    for (const auto& [sid, display] : session.Stalls().MerchantDisplays()) Refresh(sid);
}

ZoMerchantHeadDisplays::~ZoMerchantHeadDisplays() {
    for (auto& [sid, sign] : signs_) Remove(sign);
    if (layer_) layer_->Owner().Destroy();
}

bool ZoMerchantHeadDisplays::IsOwn(std::uint16_t sid) const { return sid == session_->Self().OwnUserId(); }

void ZoMerchantHeadDisplays::Remove(Sign& sign) {
    if (sign.root) sign.root->Owner().Destroy();
    if (sign.counter) sign.counter->Destroy();
}

void ZoMerchantHeadDisplays::Refresh(std::uint16_t sid) {
    const auto& displays = session_->Stalls().MerchantDisplays();
    const auto known = displays.find(sid);
    // This makes an entry even for an unknown stall, which the next branch erases again. The
    // reference is dead after that, hence the return.
    Sign& sign = signs_[sid];
    if (known == displays.end() || known->second.State < 0) {
        Remove(sign);
        signs_.erase(sid);
        return;
    }
    const MerchantDisplay& display = known->second;
    if (!sign.root) {
        sign.root = &AddElement(*layer_, "Merchant_" + std::to_string(sid),
                                Place::At(Corner::BottomLeft, {0, 0}, {0, 0}));
        // Hidden until Tick has found a place for it, or it would show up in the corner of the
        // screen first.
        sign.root->Owner().SetActive(false);
        Label& title = AddLabel(
            *sign.root, "Title", Place::At(Corner::Bottom, {0, 0}, {320, 20}), "",
            {.size = 13, .color = Rgb(0xFFA040), .align = Corner::Bottom, .bold = true, .wrap = false});
        title.Owner().Add<Outline>().Set({0, 0, 0, 1}, {1, -1});
        sign.title = UiRect::Of(title.Owner());
    }
    const std::string_view kind = ZoMerchantCounters::KindOf(display.State, display.Premium);
    // A counter of another kind is only destroyed here; PlaceCounter makes the new one. That
    // relies on a Ref reading as empty once its object is destroyed, as ShowBoard does with the
    // board.
    if (std::exchange(sign.kind, kind) != kind && sign.counter) sign.counter->Destroy();
    sign.eight = display.Visible() == 8;
    sign.title->Owner().Get<Label>()->SetText(display.Title);
    if (!sign.board) return;
    // ShowBoard does nothing when the board is already as asked, so new items or a new size need
    // it closed and opened again.
    ShowBoard(sid, sign, false);
    ShowBoard(sid, sign, true);
}

void ZoMerchantHeadDisplays::ShowBoard(std::uint16_t sid, Sign& sign, bool shown) {
    if (shown == bool(sign.board)) return;
    const Vec2 size = BoardSize(sign.eight);
    // The title sits above row, gap and board: for the small board 55 + 24 + 3 + 2 = 84, without a
    // board at 0.
    sign.title->SetPosition({0, shown ? size.y + RowHeight + RowGap + 2 : 0});
    if (!shown) return sign.board->Destroy();

    // The lookup throws for an unknown stall, so Refresh has to be called when one goes, before
    // the next Tick.
    const MerchantDisplay& display = session_->Stalls().MerchantDisplays().at(sid);
    sign.board = &AddElement(*sign.root, "Board", Place::Fill()).Owner();
    sign.root->Owner().SetSiblingIndex(-1);
    const Ref<Sprite>& back = sign.eight ? sell8_ : display.State == MerchantDisplay::Buys ? buy4_ : sell4_;
    Button& box = AddButton(*sign.board, "Box", Place::At(Corner::Bottom, {0, RowHeight + RowGap}, size),
                            {.sprite = back, .color = Color(back ? 1 : 0)},
                            [this, sid] { session_->Stalls().RequestMerchantLook(sid); });
    box.SetLook(PlainLook{});
    for (int i = 0; i < display.Visible(); ++i) {
        // Four icons to a row, 39 apart, with rows 40 apart: on the large board item 5 is at (22 +
        // 39, 26 + 40) = (61, 66). An item without an icon leaves its place free.
        const Vec2 corner = (sign.eight ? Vec2(22, 26) : Vec2(28, 11)) + Vec2(i % 4 * 39, i / 4 * 40);
        if (auto icon = ZoItemIcons::Get(display.Items[std::size_t(i)]))
            AddImage(box, "Icon" + std::to_string(i), Place::TopLeft(corner, Vec2(32)), {.sprite = icon});
    }
    AddButtons(sid, *sign.board, size.x);
}

void ZoMerchantHeadDisplays::AddButtons(std::uint16_t sid, SceneObject& board, float width) {
    UiRect& row = AddElement(board, "Buttons", Place::At(Corner::Bottom, {0, 0}, {width, RowHeight}));
    // The own stall has no whisper button, so OPEN takes the whole row. Otherwise two buttons
    // share it with 4 between them: (207 - 4) / 2 = 101.5 each.
    const Vec2 size(IsOwn(sid) ? width : (width - 4) / 2, RowHeight);
    AddRowButton(row, "Open", Place::At(Corner::Left, {0, 0}, size), "OPEN", StallArt::Eye(),
                 [this, sid] { session_->Stalls().RequestMerchantLook(sid); });
    if (IsOwn(sid)) return;
    AddRowButton(row, "Whisper", Place::At(Corner::Right, {0, 0}, size), "WHISPER", StallArt::SpeechBubble(),
                 [this, sid] { ZoSocialWindow::Whisper(session_->Nearby().EntityName(sid)); });
}

std::optional<std::uint16_t> ZoMerchantHeadDisplays::FindOwnersAndNearest() {
    if (!world_) world_ = ZoClientContext::Find<NetworkWorldSync>();
    LocalPlayer* player = LocalPlayer::Find();
    std::optional<std::uint16_t> nearest;
    float least = BoardDistance;
    for (auto& [sid, sign] : signs_) {
        // Owners are looked up only while the Ref is empty, so one that appears late or is made
        // anew is found on a later frame.
        if (!sign.owner && IsOwn(sid) && player) sign.owner = &player->Owner();
        if (!sign.owner && world_) sign.owner = world_->FindPlayer(sid);
        // The own stall is left out because Tick opens its board anyway; it would otherwise take
        // the place of the nearest other one.
        if (!player || !sign.owner || !sign.owner->ActiveInHierarchy() || IsOwn(sid)) continue;
        if (const float distance = PlanarDistance(sign.owner->Position(), player->Owner().Position());
            distance < least) {
            least = distance;
            nearest = sid;
        }
    }
    return nearest;
}

void ZoMerchantHeadDisplays::Tick() {
    const Camera* camera = signs_.empty() || !layer_ ? nullptr : ZoClientContext::Camera();
    if (!camera) return;
    const auto nearest = FindOwnersAndNearest();
    const Canvas& canvas = layer_->InCanvas()->Root();
    const View view{camera->ToClip(), canvas.Size(), canvas.Size().y * SafeAreaPlace().anchorMax.y,
                    ZoTouchUi::Active() ? 1.6f : 1.25f, canvas.Factor()};
    const Vec3 eye = camera->Owner().Position();
    for (auto& [sid, sign] : signs_) {
        const bool present = sign.owner && sign.owner->ActiveInHierarchy();
        // The board comes before PlaceSign, which needs to know whether there is one. PlaceSign
        // reads the owner, so it may run only for one that is present.
        ShowBoard(sid, sign, sid == nearest || IsOwn(sid));
        sign.root->Owner().SetActive(present && PlaceSign(sign, view));
        PlaceCounter(sign, present && glm::distance(sign.owner->Position(), eye) <= CounterDistance);
    }
}

bool ZoMerchantHeadDisplays::PlaceSign(Sign& sign, const View& view) {
    // The height is measured every two seconds, not each frame; nextMeasure starts at 0, so the
    // first call measures at once.
    if (Clock::UnscaledTime() >= sign.nextMeasure) {
        sign.nextMeasure = Clock::UnscaledTime() + 2;
        auto* plate = sign.owner->Get<ZoNameplate>();
        sign.height = std::min(
            TallestHead, plate ? plate->WorldHeight() : ZoNameplate::HeadHeight(*sign.owner, TallestHead));
    }
    const Vec4 clip = view.toClip * Vec4(sign.owner->Position() + Vec3(0, sign.height, 0), 1);
    const float depth = clip.w;
    // A depth near or below 0 lies at or behind the camera and cannot be divided by. A point is
    // beside the screen when x or y exceeds the depth.
    if (depth <= 0.3f || depth >= MaxDistance || std::abs(clip.x) > depth || std::abs(clip.y) > depth)
        return false;
    const Vec2 head = (Vec2(clip) / depth + 1.0f) * 0.5f * view.size, board = BoardSize(sign.eight);
    // Full size up to a depth of 22, then smaller down to 0.8 from 27.5 on. At 24 the share 0.917
    // is rounded to 0.92, and a boost of 1.25 makes it 1.15.
    const float scale = RoundEven(Clamp(22 / depth, 0.8f, 1.0f) * ScaleSteps) / ScaleSteps * view.boost,
                side = board.x * scale / 2 + 4;
    // Keeps the whole sign below the top: 49 is the title's offset of 29 above the board plus its
    // height of 20.
    const float highest = view.top - scale * (sign.board ? board.y + 49 : 22) - 6;
    Vec2 at(Clamp(head.x, side, view.size.x - side), std::min(head.y + ScreenLift, highest)), way(0);
    if (sign.board) {
        // Only the nearest stall and the own one have a board, so mostly nobody asks for these.
        std::vector<Rect> taken;
        if (const UiRect* hotbar = SeenOnHud(layer_->InCanvas()->Root(), HudPlace::Hotbar))
            for (const Button* button : hotbar->Owner().AllBelow<Button>())
                taken.push_back(layer_->AreaOf(button->Rectangle()));
        const Rect screen = layer_->Area();
        const Vec2 size(2 * side, scale * (board.y + RowHeight + RowGap));
        auto wayFrom = [&](Vec2 place) {
            // The sign hangs from the middle of its lower edge, so its area starts half a width to
            // the left. The title is not counted in the area.
            const Vec2 low = screen.Min() + place - Vec2(side, 0);
            return WayToFreePlace({low.x, low.y, size.x, size.y}, screen, taken);
        };
        way = wayFrom(at);
        // Until it can go home it stays on the same side of them.
        if (way != Vec2(0) && sign.way != Vec2(0)) way = sign.way + wayFrom(at + sign.way);
    }
    // Past the buttons it glides. What is seen anew is there at once.
    const float share = sign.root->Owner().Active() ? 1 - std::exp(-12 * Clock::UnscaledFrameTime()) : 1;
    // The right side runs first: the way moves toward its goal, then the new way is added to the
    // place.
    at += sign.way += (way - sign.way) * share;
    // What moves by whole pixels keeps its triangles.
    const Vec2 place = glm::roundEven(at * view.pixels) / view.pixels;
    if (place != sign.root->Position()) sign.root->SetPosition(place);
    if (scale != sign.root->Owner().LocalScale().x) sign.root->SetScale(scale);
    return true;
}

void ZoMerchantHeadDisplays::PlaceCounter(Sign& sign, bool shown) {
    // For a kind without a model Create gives null, and the next shown frame asks again.
    if (shown && !sign.counter) sign.counter = ZoMerchantCounters::Create(sign.kind, *sign.owner);
    if (!sign.counter) return;
    // A counter that the section test has switched off stays off.
    if (const bool was = std::exchange(sign.counterShown, shown); !shown || !was)
        sign.counter->SetActive(shown);
    if (shown &&
        std::exchange(sign.placedAt, sign.owner->PlacementVersion()) != sign.owner->PlacementVersion())
        ZoMerchantCounters::Place(*sign.counter, *sign.owner);
}

}  // namespace ZoMobile
