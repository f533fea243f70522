/*
 * Keeps the loot boxes that lie in the world, and one panel with the contents of the box opened
 * last. OnFrame subscribes to drops once it finds the world's sync, while Bind listens for the
 * session's answers. OpenBundle only notes the id and sends a request; ReceiveOpen later fills
 * slots_ and calls Draw. Take also just asks, and the slot is emptied when the result comes
 * through ReceivePickup to Taken. All records are keyed by bundle id, and Forget drops the box and
 * its known contents together.
 */
#include "windows/items/loot/loot_window.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "engine/physics/collider.h"
#include "ui/hud_place.h"
#include "ui/information/information_box.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/plain_parts.h"
#include "windows/items/loot/auto_drop_result.h"
#include "windows/items/loot/loot_cell.h"
#include "world/entities/world_sync.h"
#include "world/objects/loot_box.h"
#include "world/objects/loot_reward.h"

namespace ZoMobile {

namespace {

constexpr float Lifetime = 10;
constexpr std::uint32_t Red = 0xFF3C3C;

bool Occupied(const LootSlot& slot) { return slot.ItemId && slot.Count; }

}  // namespace

// ---- Boxes

void ZoLootWindow::OnCreated() { ZoLootRewardComet::Ensure(); }

void ZoLootWindow::SpawnAt(std::uint32_t bundleId, Vec3 position) {
    // A repeated drop of a known bundle changes nothing, so its box and its start time stay as
    // they were.
    if (bundleId == 0 || worldBundles_.contains(bundleId)) return;
    SceneObject& object = SceneObject::Make("ZO_ItemBox_" + std::to_string(bundleId));
    auto& box = object.Add<ZoLootBundleWorldObject>();
    box.Init(bundleId, position);
    const Ref<ZoLootWindow> self(this);
    box.Opened = [self, bundleId] { self->OpenBundle(bundleId); };
    // The box reports its own end here, and the window may be gone by then, hence the test.
    box.Expired = [self, bundleId] {
        if (self) self->Forget(bundleId);
    };
    worldBundles_[bundleId] = {&object, Clock::UnscaledTime()};
    ZoLootRewardComet::RememberBundle(bundleId, object.Position());
}

void ZoLootWindow::RemoveBundle(std::uint32_t bundleId) {
    constexpr float Lingers = 3;
    const auto found = worldBundles_.find(bundleId);
    if (found == worldBundles_.end()) return;
    if (SceneObject* box = found->second.box.Get()) {
        for (Collider* collider : box->AllBelow<Collider>()) collider->SetEnabled(false);
        // The box stays for three more seconds. If it still reported its end, it could make Forget
        // drop a newer bundle that came under the same id.
        box->Get<ZoLootBundleWorldObject>()->Expired = nullptr;
        box->DestroyAfter(Lingers);
    }
    // Comes last, since it erases the entry that found points to.
    Forget(bundleId);
}

// Hides the panel but leaves currentBundle_ as it is. A late answer for that id still reaches
// Draw, which finds no box and keeps the panel hidden.
void ZoLootWindow::Forget(std::uint32_t bundleId) {
    worldBundles_.erase(bundleId);
    bundleItems_.erase(bundleId);
    ZoLootRewardComet::ForgetBundle(bundleId);
    if (bundleId == currentBundle_) Hide();
}

float ZoLootWindow::Remaining(std::uint32_t bundleId) const {
    const auto found = worldBundles_.find(bundleId);
    // An id without a box counts as just dropped, with the full ten seconds left.
    if (found == worldBundles_.end()) return Lifetime;
    return std::max(found->second.droppedAt + Lifetime - Clock::UnscaledTime(), 0.0f);
}

void ZoLootWindow::OnDestroyed() {
    // The map is emptied before any box is destroyed, so a callback during the loop finds no
    // bundle and cannot change what is being walked.
    for (const auto& [id, bundle] : std::exchange(worldBundles_, {})) {
        ZoLootRewardComet::ForgetBundle(id);
        if (bundle.box) bundle.box->Destroy();
    }
    DestroyElements(panel_);
}

void ZoLootWindow::OnFrame() {
    constexpr float ContentsDue = 1.5f;
    // Searched for in each frame until it is found. While sync_ is set the search is skipped, so
    // the events are not subscribed to twice.
    if (auto* sync = sync_ ? nullptr : InWorld().Find<NetworkWorldSync>()) {
        sync_ = sync;
        Listen(sync->OnLootDropped, [this](std::uint32_t bundle, Vec3 place) { SpawnAt(bundle, place); });
        Listen(sync->OnNpcKilled, ZoLootRewardComet::RememberKill);
    }
    // Something was taken from a bundle with unknown contents, so nobody can tell whether it is
    // empty now. ReceiveOpen cancels the wait; with no answer after 1.5 s the box is taken as
    // empty and removed.
    std::erase_if(untrackedPickups_, [this](const auto& pickup) {
        if (Clock::UnscaledTime() - pickup.second <= ContentsDue) return false;
        // RemoveBundle must not touch untrackedPickups_, which is being walked here.
        if (!bundleItems_.contains(pickup.first)) RemoveBundle(pickup.first);
        return true;
    });
    if (!Shown()) return;
    if (Remaining(currentBundle_) <= 0) return RemoveBundle(currentBundle_);
    Tick();
    Follow();
}

// ---- With the server

void ZoLootWindow::Bind(TarrowOnlineSession& session) {
    Listen(
        session.Loot().OnLootBundleOpened,
        [this](std::uint32_t bundle, const std::vector<LootSlot>& entries) { ReceiveOpen(bundle, entries); });
    Listen(session.Loot().OnLootPickupResult,
           [this](const LootPickupResult& result) { ReceivePickup(result); });
}

void ZoLootWindow::OpenBundle(std::uint32_t bundleId) {
    currentBundle_ = bundleId;
    // The panel may still show the previous bundle until the answer comes. With empty slots a tap
    // sends nothing and a hold shows no tip, so no old item is asked for under the new id.
    slots_ = {};
    if (Session()) Session()->Loot().RequestLootBundle(bundleId);
}

void ZoLootWindow::ReceiveOpen(std::uint32_t bundleId, const std::vector<LootSlot>& entries) {
    untrackedPickups_.erase(bundleId);
    // Holds slot indexes, not item ids: entries of item, empty, item give {0, 2}. Taken later
    // erases by the same index.
    std::set<std::uint16_t> held;
    for (std::uint16_t i = 0; i < entries.size(); ++i)
        if (Occupied(entries[i])) held.insert(i);
    if (held.empty()) {
        RemoveBundle(bundleId);
        // RemoveBundle stops early when it knows no box under the id, so the contents are erased
        // here as well.
        bundleItems_.erase(bundleId);
    } else {
        bundleItems_[bundleId] = held;
    }
    // An answer about another bundle updates the records but leaves the panel alone.
    if (bundleId != currentBundle_) return;
    for (std::size_t i = 0; i < SlotCount; ++i) slots_[i] = i < entries.size() ? entries[i] : LootSlot();
    Draw();
}

void ZoLootWindow::Take(std::uint16_t slot) {
    tip_.Hide();
    const std::uint32_t item = slots_[slot].ItemId;
    // An empty slot is ignored without a word. The message appears only when there is no session
    // or the request could not be made.
    if (item && !(Session() && Session()->Loot().RequestLootItem(currentBundle_, item, slot)))
        ZoInformationBox::Write("Sunucuya bağlanılamadı.", Red);
}

void ZoLootWindow::ReceivePickup(const LootPickupResult& result) {
    enum { Refused = 0, PartyGold = 2, Changed = 4, TooHeavy = 6, BagFull = 7 };
    if (result.BroughtItem() && result.BagPosition < 0) ZoAutoDropResult::TellOfBank(result.ItemId);
    switch (result.Code) {
        case Refused:
            return ZoInformationBox::Write("İtem alınamadı.", Red);
        case TooHeavy:
            return ZoInformationBox::Write("Ağırlık sınırı dolu.", Red);
        case BagFull:
            return ZoInformationBox::Write("Envanter dolu.", Red);
        case Changed:
            // The contents on screen are out of date; the new answer goes through ReceiveOpen and
            // replaces them.
            Session()->Loot().RequestLootBundle(currentBundle_);
            return;
        default:
            // PartyGold empties the slot even where Taken() says no. Any other code that is not a
            // taking changes nothing.
            if (result.Taken() || result.Code == PartyGold) Taken(result.BundleId, result.SlotIndex);
    }
}

void ZoLootWindow::Taken(std::uint32_t bundleId, std::uint16_t slot) {
    if (const auto known = bundleItems_.find(bundleId); known != bundleItems_.end()) {
        known->second.erase(slot);
        if (known->second.empty()) {
            // Erased through the iterator first, because RemoveBundle drops the same key in Forget
            // and would leave it dangling.
            bundleItems_.erase(known);
            RemoveBundle(bundleId);
        }
    } else if (bundleId != 0) {
        untrackedPickups_[bundleId] = Clock::UnscaledTime();
    }
    // If the last item of the open bundle went, Forget has hidden the panel and the work ends
    // here.
    if (!Shown() || bundleId != currentBundle_) return;
    // The index comes with the result and may lie beyond the eight cells.
    if (slot < SlotCount) slots_[slot] = {};
    Draw();
}

// ---- The column

void ZoLootWindow::Build() {
    // The pivot is at the bottom, so the column grows upwards from the point above the box when
    // Draw sets its height.
    panel_ = &AddElement(*this, "ZO_LootBox", {.pivot = Corner::Bottom, .size = Vec2(LootCell::Edge)});
    panel_->Owner().Add<Button>();  // hears all taps, so that quick ones count while the cells move down
    ZoUiCanvas::PlaceWindowAboveHotbar(*panel_);
    for (std::uint16_t i = 0; i < SlotCount; ++i) {
        cells_[i] = &LootCell::Add(*panel_, i);
        cells_[i]->Tap = [this, i] { Take(i); };
        cells_[i]->Hold = [this, i] { ShowTip(i); };
    }
    Shadowed(
        AddLabel(*panel_, "LootBoxLabel", Place::TopLeft(-160, 58, 158, 30),
                 "<color=#C8C8C8>[ </color><b><color=#E6C36A>Loot Box</color></b><color=#C8C8C8> |</color>",
                 {.size = 21, .align = Corner::Right, .wrap = false, .tags = true}));
}

bool ZoLootWindow::Shown() const { return panel_ && panel_->Owner().Active(); }

void ZoLootWindow::Hide() {
    tip_.Hide();
    if (panel_) panel_->Owner().SetActive(false);
}

void ZoLootWindow::Draw() {
    constexpr std::size_t MinSlots = 4;
    // Only empty places at the end are cut; gaps stay, so a cell's index is still its slot number.
    // Items in slots 0 and 5 show six cells, and one in slot 0 alone shows the minimum of four.
    std::size_t used = SlotCount;
    while (used > 0 && !Occupied(slots_[used - 1])) --used;
    // The box may have gone while the answer was on its way.
    if (used == 0 || !worldBundles_.contains(currentBundle_)) {
        // Needed besides RemoveBundle, which returns without hiding anything when the box is
        // already forgotten.
        Hide();
        return RemoveBundle(currentBundle_);
    }
    if (!panel_) Build();
    const std::size_t visible = std::max(used, MinSlots);
    panel_->SetHeight(LootCell::Edge * float(visible));
    for (std::size_t i = 0; i < SlotCount; ++i) {
        cells_[i]->Owner().SetActive(i < visible);
        cells_[i]->Show(slots_[i]);
    }
    ShowInFront(panel_->Owner());
    // Sets the clock and the place at once, so the panel does not stand wrong until the next
    // OnFrame.
    Tick();
    Follow();
}

void ZoLootWindow::Tick() {
    const float left = Remaining(currentBundle_);
    const std::string seconds = Fixed(left, 1);
    // With 2.5 s left, elapsed is 0.75.
    for (const auto& cell : cells_) cell->Tick(seconds, Clamp01(1 - left / Lifetime));
}

void ZoLootWindow::Follow() {
    const auto found = worldBundles_.find(currentBundle_);
    const Camera* camera = ZoClientContext::Camera();
    const UiRect* hud = UiRect::Of(Owner());
    if (found == worldBundles_.end() || !found->second.box || !camera || !hud) return;
    const Vec3 pixel = camera->ToScreen(found->second.box->Position() + Vec3(0, 1.4f, 0));
    // The box is behind the camera. Scale 0 hides the column while Shown() stays true, so OnFrame
    // keeps following and it returns when the camera turns back.
    if (pixel.z <= 0) return panel_->SetScale(0.0f);
    // Sets the height of a cell: 5% of a HUD 1080 high is 54, 7.5% with touch is 81, and it is
    // never under 52.
    panel_->SetScale(std::max(hud->Height() * (ZoTouchUi::Active() ? 0.075f : 0.05f), 52.0f) /
                     LootCell::Edge);
    const Vec2 at = hud->FromScreen(Vec2(pixel)) - hud->Area().Center();
    // Placed once before measuring, because AreaOf has to see the column where it would stand.
    panel_->SetPosition(at);
    // All of a high column can be tapped. One whose box is beside the screen is gone with it.
    const Canvas& canvas = panel_->InCanvas()->Root();
    const Vec2 way = WayToFreePlace(canvas.Rectangle().AreaOf(*panel_), canvas.SafeArea(), {});
    // The upward or downward shift always applies, the sideways one only while the box's point is
    // within the HUD's width.
    panel_->SetPosition(at + Vec2(std::abs(at.x) < hud->Width() / 2 ? way.x : 0, way.y));
}

void ZoLootWindow::ShowTip(std::size_t slot) {
    if (!Occupied(slots_[slot])) return;
    tip_.Show({.Id = slots_[slot].ItemId, .Count = slots_[slot].Count},
              {.session = Session(), .slot = UiRect::Of(cells_[slot]->Owner())});
    tip_.BringToFront();
}

}  // namespace ZoMobile
