/*
 * Turns weapon kill notices from the session into short-lived rows on the HUD. OnCreated reads the
 * layout and builds the root, Bind listens to the session, and Receive filters what arrives before
 * Add makes a row of it. OnFrame then drops rows whose time is over, places the feed and moves the
 * rest into their slots. While the feed is being placed, samples that can be dragged stand in for
 * real notices; the drag writes to the shared settings, and Layout picks the new offset up on the
 * next frame.
 */
#include "hud/kills/kill_feed.h"

#include <algorithm>

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "catalogs/appearance_hands.h"
#include "catalogs/items/item_upgrades.h"
#include "core/multi_client.h"
#include "engine/draw/material.h"
#include "hud/kills/kill_feed_settings.h"
#include "hud/state/state_bar.h"
#include "quality/performance_settings.h"
#include "session/events/tournament.h"
#include "session/self/zones.h"
#include "ui/hud_place.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

namespace {

using Feed = ZoKillFeedSettings;
constexpr std::size_t MostRows = 2;
constexpr float RowStep = 82, GlowSeconds = 2.4f;
constexpr const char* Resource = "UI/ZO/KillFeed/re_weapon_kill_feed";

Color NationColor(int nation) { return Rgb(nation == 1 ? 0xFF9687 : nation == 2 ? 0x71D7FF : 0xF0D7AA); }

// Moves the feed by changing the stored offset, not the element itself, which Layout places from
// that offset. The sum is made from where the drag began: an offset of (0, 0) grabbed at (100, 50)
// and now at (130, 40) becomes (30, -10). Limits applied on the way therefore do not add up to a
// drift.
class ZoKillFeedDrag final : public Component, public DragHandler {
    void OnDragBegin(PointerEvent& event) override {
        pointer_ = event.pointer;
        start_ = PointOf(event);
        offset_ = Feed::Offset();
    }
    void OnDrag(PointerEvent& event) override {
        if (Feed::Editing() && pointer_ == event.pointer) Feed::SetOffset(offset_ + PointOf(event) - start_);
    }
    void OnDragEnd(PointerEvent&) override {
        pointer_.reset();
        Feed::Save();
    }
    Vec2 PointOf(const PointerEvent& event) const {
        // Measured in the parent, because the feed's own rectangle moves under the finger during
        // the drag.
        return UiRect::Of(*Owner().Parent())->FromScreen(event.position);
    }

    std::optional<int> pointer_;
    Vec2 start_{0}, offset_{0};
};

}  // namespace

// False leaves root_ null, and then Bind, Receive and OnFrame do nothing.
bool ZoKillFeed::ReadLayout() {
    if (!ZoContentResources::Load<DataAsset>(Resource))
        return Log::Error("ZOMOBILE_KILLFEED: UIF missing"), false;
    try {
        layout_ = ZoUif::OpenInCorner(Resource);
        // PlaceOf and Add use the result of Find without a check, so an id they ask for has to be
        // in this list.
        for (const char* id :
             {"row_template", "img_frame", "img_glow", "str_killer", "str_victim", "img_weapon", "str_plus"})
            if (!layout_.Find(id)) throw DataError(std::string("missing ") + id);
        return true;
    } catch (const std::exception& error) {
        Log::Error("ZOMOBILE_KILLFEED_UIF: {}", error.what());
        return false;
    }
}

void ZoKillFeed::OnCreated() {
    auto* canvas = Owner().GetAbove<Canvas>(Among::All);
    if (!canvas || !ReadLayout()) return;
    if (auto art = ZoContentResources::Load<Texture>("UI/ZO/KillFeed/kill_feed_frame")) {
        // The cut is given in pixels of a 1983 by 793 picture and scaled to the real one: at half
        // that size unit is 0.5, and the left edge of 20 becomes 10.
        const Vec2 unit = art->Size() / Vec2(1983, 793);
        frame_ = Sprite::Make(art, {20 * unit.x, 245 * unit.y, 1943 * unit.x, 350 * unit.y});
    }
    glowMaterial_ = ZoKillFeedFx::MakeMaterial();
    canvas_ = &canvas->Root();
    // The root has no colour of its own; it carries the rows and is what the finger grabs during
    // placing.
    root_ = &AddImage(*canvas_, "WeaponKillFeed",
                      Place::TopLeft(Vec2(0), Vec2(layout_.rect.width, layout_.rect.height)),
                      {.color = Color(0)});
    root_->Owner().Add<ZoKillFeedDrag>();
    StandOnHud(root_->Rectangle(), HudPlace::KillFeed);
    root_->Owner().SetActive(false);
}

void ZoKillFeed::OnDestroyed() { DestroyElements(root_); }

// Rows left from an earlier session are cleared before listening to the new one.
void ZoKillFeed::Bind(TarrowOnlineSession& session) {
    // Without a listener the session writes its line into the chat.
    if (!root_) return;
    ClearRows();
    Listen(session.Tournament().OnWeaponKillNotice,
           [this](const WeaponKillNotice& notice) { Receive(notice); });
    Listen(session.Zones().OnZoneTeleport, [this](std::uint16_t) { ClearRows(); });
}

void ZoKillFeed::Receive(const WeaponKillNotice& notice) {
    const ClientSlot* slot = ZoMultiClient::For(*this);
    if (!root_ || !Feed::Enabled() || Feed::Editing() || (slot && slot->Suspended)) return;
    // The same killer, victim and weapon within one second count as one kill. A repeat after 0.4
    // seconds is dropped, one after 1.2 seconds gets its own row.
    const bool repeated = std::ranges::any_of(rows_, [&](const Row& row) {
        return row.killerId == notice.KillerId && row.victimId == notice.VictimId &&
               row.item == notice.WeaponId && Clock::UnscaledTime() - row.born < 1;
    });
    if (!repeated) Add(notice);
}

Place ZoKillFeed::PlaceOf(const char* id) const {
    const ZoUif::Area& area = layout_.Find(id)->rect;
    return Place::TopLeft(Vec2(area.x, area.y), Vec2(area.width, area.height));
}

// Makes room first by removing the oldest row at the front, so rows_ stays in order of arrival and
// holds no more than MostRows.
void ZoKillFeed::Add(const WeaponKillNotice& notice) {
    if (rows_.size() == MostRows) {
        DestroyElements(rows_.front().root);
        rows_.erase(rows_.begin());
    }
    UiRect& row =
        AddElement(*root_, "KillNotice",
                   Place::TopLeft({0, RowStep * float(rows_.size())}, PlaceOf("row_template").size));
    auto write = [&](const char* id, const std::string& text, Color color) {
        Outlined(AddLabel(row, id, PlaceOf(id), text,
                          {.size = float(layout_.Find(id)->fontHeight),
                           .color = color,
                           .bold = true,
                           .cut = true,
                           .smallestSize = 11}));
    };
    AddImage(row, "Frame", PlaceOf("img_frame"),
             {.sprite = frame_, .color = frame_ ? Color(1) : Color(0.06f, 0.07f, 0.09f, 0.96f)});
    TextureImage& glow = AddTexture(row, "WeaponGlow", PlaceOf("img_glow"), nullptr);
    glow.SetMaterial(glowMaterial_);
    glow.SetEnabled(false);
    write("str_killer", notice.Killer, NationColor(notice.KillerNation));
    write("str_victim", notice.Victim, NationColor(notice.VictimNation));
    // Without an icon the image is kept but made fully transparent, so that no blank box shows.
    const auto icon = ZoItemIcons::Get(notice.WeaponId);
    AddImage(row, "WeaponIcon", PlaceOf("img_weapon"),
             {.sprite = icon, .color = Color(icon ? 1 : 0), .keepAspect = true});
    write("str_plus", "+" + std::to_string(notice.Upgrade), {1, 0.88f, 0.4f, 1});

    const float now = Clock::UnscaledTime();
    // The end is fixed here, so a duration changed later applies to new rows and not to those
    // already shown.
    rows_.push_back({&row, &glow, ZoKillFeedFx::TryGet(notice.WeaponId), now, now + Feed::Duration(),
                     notice.KillerId, notice.VictimId, notice.WeaponId});
}

// Calls Add directly: Receive refuses notices during editing, and would also take the second
// sample for a repeat, as both have the ids 0 and 0 and the same weapon.
void ZoKillFeed::AddSamples() {
    using AppearanceHands::RightHand;
    const auto& worn = GameSession::Current().EquippedItemIds;
    // An empty right hand, or no equipment yet, gives item 0.
    const std::uint32_t weapon = worn && worn->size() > RightHand ? (*worn)[RightHand] : 0;
    const int upgrade = std::max(ZoItemUpgradeCatalog::PlusOf(weapon), 8);
    Add({0, 0, "ÖRNEK · Kesen", "Kesilen", weapon, 1, 2, upgrade});
    Add({0, 0, "İkinci bildirim", "Örnek oyuncu", weapon, 2, 1, upgrade});
}

void ZoKillFeed::RemoveRows(const std::function<bool(const Row&)>& over) {
    // The comma expression destroys the elements of a matching row and then yields true, so the
    // row leaves the list together with what it drew.
    std::erase_if(rows_, [&](const Row& row) { return over(row) && (DestroyElements(row.root), true); });
    if (root_ && rows_.empty()) root_->Owner().SetActive(false);
}

void ZoKillFeed::ClearRows() {
    RemoveRows([](const Row&) { return true; });
    // If placing is still on, the next OnFrame sees the difference and puts the samples back.
    preview_ = false;
}

void ZoKillFeed::OnFrame() {
    if (!root_) return;
    const ClientSlot* slot = Feed::Editing() ? ZoMultiClient::For(*this) : nullptr;
    // Editing is one flag for all clients, so with several of them just the one in the foreground
    // shows samples.
    const bool placing = Feed::Editing() && (!slot || slot == ZoMultiClient::Instance()->Foreground());
    if (placing != preview_) {
        // ClearRows resets preview_, so the new value has to be set after it.
        ClearRows();
        preview_ = placing;
        if (preview_) AddSamples();
    }
    if (rows_.empty()) return;
    // Samples do not run out while the feed is being placed.
    if (!preview_)
        RemoveRows([](const Row& row) { return !Feed::Enabled() || Clock::UnscaledTime() >= row.until; });
    if (rows_.empty()) return;

    root_->Owner().SetActive(true);
    // Outside placing, touches go through to what lies under the feed.
    root_->SetTakesTouches(preview_);
    Layout();
    // Easing by the time passed gives the same glide at any frame rate; at 60 frames a second a
    // row covers about 21% of what is left per frame. When the first row goes, the second moves
    // from -82 to 0.
    const float share = Clamp01(1 - std::exp(-14 * Clock::UnscaledFrameTime()));
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        UiRect& row = *rows_[i].root;
        row.SetPosition({0, Lerp(row.Position().y, -RowStep * float(i), share)});
        ShowGlow(rows_[i]);
    }
}

void ZoKillFeed::Layout() {
    constexpr float Margin = 8;
    UiRect& feed = root_->Rectangle();
    const UiRect& screen = canvas_->Rectangle();
    // The chosen scale gives way on a narrow screen so that the feed fits its width less 24, but
    // does not go below 0.2.
    const float scale = std::max(std::min(Feed::Scale(), (screen.Width() - 24) / feed.Width()), 0.2f);
    const Vec2 size = feed.Size() * scale, corner(screen.Area().x, screen.Area().Max().y);
    // Counted from the top left corner of the screen with y upwards, so -70 lies below the top
    // edge. It serves when there is no frame rate readout to stand beside.
    Vec2 at(330, -70);
    if (const UiRect* readout = ZoStateBar::FpsRect())
        at = screen.AreaOf(*readout).Max() - corner + Vec2(16, 0);
    at += Feed::Offset();

    const Rect safe = canvas_->SafeArea();
    const Vec2 low = safe.Min() - corner + Margin, high = safe.Max() - corner - Margin;
    feed.SetScale(scale);
    // The position is the feed's top left corner, hence the size is taken off on the right and
    // added at the bottom. If the feed is larger than the area, the left and top edges win.
    feed.SetPosition(
        {std::max(std::min(at.x, high.x - size.x), low.x), std::min(std::max(at.y, low.y + size.y), high.y)});
}

void ZoKillFeed::ShowGlow(const Row& row) const {
    const float age = std::max(Clock::UnscaledTime() - row.born, 0.0f);
    const auto& [frames, fps] = row.frames;
    const bool on = !frames.empty() && glowMaterial_ && (preview_ || age < GlowSeconds) &&
                    Feed::GlowEnabled() && !ZoPerformanceSettings::Current().hideItemGlow;
    row.glow->SetEnabled(on);
    if (!on) return;
    // The frames repeat: at 24 a second, an age of 1.5 seconds gives 36, which is frame 4 of 16.
    row.glow->SetTexture(frames[std::size_t(RoundToInt(std::floor(age * fps))) % frames.size()]);
    // Full until half a second before the end, then fading: at 2.2 seconds the alpha is 0.4.
    // Samples keep a steady 0.7.
    row.glow->SetAlpha(preview_ ? 0.7f : Clamp01((GlowSeconds - age) * 2));
}

}  // namespace ZoMobile
