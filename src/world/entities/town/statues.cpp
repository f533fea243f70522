/*
 * Keeps up to six places for statues, three for each nation, and fills them with the players that
 * lead the server's ranking. The places are made once, by whichever of Bind and OnFrame comes
 * first. Poll asks for the ranking, and an answer goes through Refresh to Rebuild, a routine that
 * spreads the work over several frames and replaces only statues whose player or equipment has
 * changed. Errors and long silence go through Clear, which stops that routine before it empties
 * the slots they share.
 */
#include "world/entities/town/statues.h"

#include <fmt/ranges.h>

#include <algorithm>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "character/character_prefabs.h"
#include "character/rig/motion_source.h"
#include "character/rig/statue_pose.h"
#include "character/worn/armor_mount.h"
#include "character/worn/weapon_mount.h"
#include "character/worn/wings/wing_appearance.h"
#include "engine/draw/camera.h"
#include "engine/physics/collider.h"
#include "session/nearby/nearby.h"
#include "session/party/statues.h"
#include "world/entities/plates/nameplate.h"
#include "world/entities/town/ranker_pedestal.h"
#include "world/entities/town/town.h"
#include "world/entities/world_sync.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

// In seconds.
constexpr float PollEagerly = 15, PollSeldom = 60, Patience = 12, StaleAfter = 180, BotCheck = 0.5f;
constexpr float PlateAboveSeat = 5.2f;
constexpr int LongestBotName = 21;
const std::string Waiting = "Sıralama bekleniyor";

// Nation 2 with rank 3 gives 23. The keys are distinct as long as ranks stay below 10.
int KeyOf(int nation, int rank) { return nation * 10 + rank; }
const char* NationLabel(int nation) { return nation == 1 ? "Dorvak" : "Human"; }

void Write(ZoNameplate& plate, std::string above, std::string name) {
    plate.Set(std::move(above), std::move(name), ZoNameplate::FriendlyColor);
}

/// From afar the long lines of neighbours would run into each other: the nearer one is shown.
void KeepApart(std::vector<ZoNameplate*> plates) {
    constexpr float Gap = 8;
    const Camera* camera = Camera::Main();
    if (!camera) return;
    // The nearest come first and so claim their room first.
    std::ranges::stable_sort(plates, {}, [&](const ZoNameplate* plate) {
        return PlanarDistance(camera->Owner().Position(), plate->Owner().Position());
    });
    std::vector<Rect> taken;
    for (ZoNameplate* plate : plates) {
        const auto area = plate->LinesArea();
        const bool covered = area && std::ranges::any_of(taken, [&](const Rect& other) {
                                 // The distance on each axis, negative where the two overlap.
                                 // Lines that share some height and are 5 apart sideways count as
                                 // covered, at 10 apart both stay. A covered plate takes no room
                                 // and so hides no other.
                                 const Vec2 between =
                                     glm::max(area->Min() - other.Max(), other.Min() - area->Max());
                                 return between.x < Gap && between.y < 0;
                             });
        if (area && !covered) taken.push_back(*area);
        plate->SetVisualBudget({.visible = !covered});
    }
}

const SceneObject* FindThrone(const SceneObject& object) {
    // Thrones built by this program are skipped together with all that is below them; only those
    // of the map count.
    if (object.Get<ZoRankerPedestal>()) return nullptr;
    if (ContainsIgnoringCase(object.Name(), "havelranker")) return &object;
    for (const SceneObject* child : object.Children())
        if (const SceneObject* found = FindThrone(*child)) return found;
    return nullptr;
}

bool Prepare(const HavelmereStatueEntry& entry) {
    // Rebuild asks again each frame until all four agree. The first one that is not ready ends the
    // question, so later ones wait for it.
    return ZoCleanCharacterPrefabs::TryPrepare(entry.Race, entry.ClassId) &&
           ZoCleanMotionSource::TryPrepare(entry.Race, entry.ClassId) &&
           ZoCleanArmorMount::TryPrepare(entry.Race, entry.ClassId, entry.Equipment) &&
           ZoCleanWeaponMount::TryPrepare(entry.Equipment);
}

}  // namespace

void ZoHavelmereStatues::Bootstrap() { Town::Furnish<ZoHavelmereStatues>("Havelmere_NP_Statues"); }

// ---- The six places

Vec3 ZoHavelmereStatues::Position(std::uint8_t nation, std::uint8_t rank) {
    // The rows grow away from each other: x is 790, 782, 774 for nation 1 and 842, 850, 858 for
    // the other.
    const float aside = float(rank - 1) * 8;
    return {nation == 1 ? 790 - aside : 842 + aside, ThroneBaseY, 561};
}

bool ZoHavelmereStatues::HasBakedThrones() const {
    for (const Scene* scene : InWorld().Scenes())
        for (const SceneObject* root : scene->Roots())
            if (const SceneObject* throne = Town::Is(*scene) ? FindThrone(*root) : nullptr) {
                Log::Info("HAVELMERE_STATUE: haritada taht bulundu: {}", throne->Name());
                return true;
            }
    return false;
}

void ZoHavelmereStatues::EnsurePlaces() {
    // The flag is set before the work, so further calls do nothing. The map is searched before the
    // first place is added.
    if (std::exchange(placed_, true)) return;
    const bool baked = HasBakedThrones();
    for (std::uint8_t nation : {1, 2})
        for (std::uint8_t rank : {1, 2, 3}) AddPlace(nation, rank, baked);
}

void ZoHavelmereStatues::AddPlace(std::uint8_t nation, std::uint8_t rank, bool baked) {
    constexpr float LikelyGround = 6;
    SceneObject& root = SceneObject::Make(fmt::format("{}_NP_{}", NationLabel(nation), rank), &Owner());
    Vec3 place = Position(nation, rank);
    // The measured ground is used only where a throne has to be built and when it is less than 6
    // from the expected height; otherwise the fixed height stays.
    if (float ground; !baked && Town::HasKnownMap(InWorld()) &&
                      WorldGround::TryGetHeight(place.x, place.z, ground) &&
                      std::abs(ground - ThroneBaseY) < LikelyGround)
        place.y = ground;
    root.SetPosition(place);
    const auto height =
        baked ? std::optional(ThroneSeatY - ThroneBaseY) : ZoRankerPedestal::TryBuild(root, nation, rank);
    if (!height) {
        Log::Error("HAVELMERE_STATUE: native pedestal missing: {}/{}", nation, rank);
        // A place without a throne gets no slot, and Rebuild passes over its entry.
        return root.Destroy();
    }
    SceneObject& seat = SceneObject::Make("CharacterSeat", &root);
    seat.SetLocalPosition({0, *height, 0});
    seat.SetRotation(FromEuler({0, 180, 0}));
    // Takes the pedestal's scale out again: under a root of scale 2 the seat gets half of
    // StatueScale, and the statue comes out as intended. It has to follow TryBuild, which sets
    // that scale. The lower bound prevents a division by zero.
    seat.SetLocalScale(StatueScale / glm::max(root.WorldScale(), Vec3(0.001f)));
    ZoNameplate& plate = ZoNameplate::Attach(root, *height + PlateAboveSeat);
    Write(plate, fmt::format("{} #{}", NationLabel(nation), rank), Waiting);
    slots_[KeyOf(nation, rank)] = {.seat = &seat, .plate = &plate};
}

// ---- The ranking

void ZoHavelmereStatues::Bind(TarrowOnlineSession& session) {
    EnsurePlaces();
    // Empties what an earlier session left before listening to the new one. A ranking that is
    // already there is shown without waiting for the next change.
    Unbind();
    StatuesFamily& statues = session.Statues();
    Listen(statues.OnHavelmereStatuesChanged, [this] { Refresh(); });
    Listen(statues.OnHavelmereStatuesError, [this](const std::string& text) { HandleError(text); });
    if (statues.HasHavelmereStatueSnapshot()) Refresh();
}

void ZoHavelmereStatues::Unbind() {
    waitingSince_ = lastSuccess_ = std::nullopt;
    nextPoll_ = 0;
    Clear(Waiting);
}

void ZoHavelmereStatues::OnFrame() {
    EnsurePlaces();
    if (!Session()) return;
    const float now = Clock::UnscaledTime();
    Poll();
    // Players come into view at any time, so the search for the server's bots is repeated twice a
    // second.
    if (now >= nextBotCheck_) {
        nextBotCheck_ = now + BotCheck;
        std::vector<ZoNameplate*> plates;
        for (auto& [key, slot] : slots_) {
            if (!slot.botName.empty()) HideServerBot(slot);
            plates.push_back(slot.plate.Get());
        }
        KeepApart(std::move(plates));
    }
    if (lastSuccess_ && now - *lastSuccess_ > StaleAfter) {
        Clear("Sıralama güncellenemedi");
        // Forgetting the success keeps this from running each frame and lets later errors show
        // their text.
        lastSuccess_.reset();
    }
}

void ZoHavelmereStatues::Poll() {
    const float now = Clock::UnscaledTime();
    StatuesFamily& statues = Session()->Statues();
    // A refused request leaves the time as it is and is tried again in the next frame.
    if (now >= nextPoll_ && statues.RequestHavelmereStatues()) {
        waitingSince_ = now;
        nextPoll_ = now + (statues.HasHavelmereStatueSnapshot() ? PollSeldom : PollEagerly);
    }
    // Patience is shorter than the shortest pause between accepted requests, so silence is noticed
    // before the next one restarts the wait. HandleError ends the wait, which gives one warning
    // for each unanswered request.
    if (!waitingSince_ || now - *waitingSince_ < Patience) return;
    HandleError("Sunucudan sıralama yanıtı yok");
    Log::Warn(
        "HAVELMERE_STATUE: No Varlock 0x90 reply. Check deployed GameServer version and ranking job log.");
}

void ZoHavelmereStatues::Refresh() {
    waitingSince_.reset();
    if (!Session() || !Session()->Statues().HasHavelmereStatueSnapshot()) {
        lastSuccess_.reset();
        return Clear(Waiting);
    }
    lastSuccess_ = Clock::UnscaledTime();
    nextPoll_ = *lastSuccess_ + PollSeldom;
    // Two routines at once would build in the same slots.
    rebuild_.Stop();
    rebuild_ = Start(Rebuild(Session()->Statues().HavelmereStatues()));
}

void ZoHavelmereStatues::HandleError(const std::string& text) {
    waitingSince_.reset();
    // Brings the next request forward but never puts it off: asked at 0 and due at 60, a failure
    // at 12 moves it to 27. Statues already shown stay; the text appears only when there was no
    // success.
    nextPoll_ = std::min(nextPoll_, Clock::UnscaledTime() + PollEagerly);
    if (!lastSuccess_) Clear(text);
}

// ---- The statues

void ZoHavelmereStatues::Clear(const std::string& text) {
    rebuild_.Stop();
    for (auto& [key, slot] : slots_) ResetSlot(slot, text);
}

void ZoHavelmereStatues::ResetSlot(Slot& slot, const std::string& text) {
    if (slot.actor) slot.actor->Destroy();
    slot.fingerprint = slot.botName = "";
    Write(*slot.plate, "Toplam NP", text);
}

// The entries are taken by value because the routine goes on in later frames, when the caller's
// list may have changed.
Routine ZoHavelmereStatues::Rebuild(std::vector<HavelmereStatueEntry> entries) {
    for (auto& place : slots_)
        if (std::ranges::none_of(
                entries, [&](const auto& entry) { return KeyOf(entry.Nation, entry.Rank) == place.first; }))
            ResetSlot(place.second, "Henüz oyuncu yok");
    for (const HavelmereStatueEntry& entry : entries) {
        const auto found = slots_.find(KeyOf(entry.Nation, entry.Rank));
        if (found == slots_.end()) continue;
        Slot& slot = found->second;
        // Holds only what changes the statue's look or name. The points are left out, so a new
        // total rewrites the plate without a rebuild.
        const std::string fingerprint = fmt::format("{}/{}/{}/{}", entry.Name, entry.Race, entry.ClassId,
                                                    fmt::join(entry.Equipment, ","));
        Write(*slot.plate,
              fmt::format("{} #{} · {} NP", NationLabel(entry.Nation), entry.Rank, Grouped(entry.Loyalty)),
              entry.Name);
        // Must equal the name the server's bot bears, since HideServerBot compares them exactly.
        // The prefix for rank 1, [NP1], takes 5 units and leaves 16 for the name.
        slot.botName = FirstUnits(fmt::format("[NP{}]{}", entry.Rank, entry.Name), LongestBotName);
        if (slot.fingerprint == fingerprint && slot.actor) continue;
        if (slot.actor) slot.actor->Destroy();
        // Stays empty until the statue stands, so one that was interrupted or failed is tried
        // again at the next ranking.
        slot.fingerprint.clear();
        while (!Prepare(entry)) co_await NextFrame();
        if (!Erect(slot, entry)) {
            slot.actor->Destroy();
            continue;
        }
        slot.fingerprint = fingerprint;
        // At most one new statue is put up in a frame.
        co_await NextFrame();
    }
}

bool ZoHavelmereStatues::Erect(Slot& slot, const HavelmereStatueEntry& entry) {
    SceneObject& actor = SceneObject::Make("Statue_" + entry.Name, slot.seat.Get());
    // Stored before anything can fail, because Rebuild destroys the actor through the slot when
    // this returns false.
    slot.actor = &actor;
    slot.wing = 0;
    if (std::string error;
        !ZoCleanCharacterPrefabs::TryInstantiate(&actor, entry.Race, entry.ClassId, error)) {
        Log::Warn("HAVELMERE_STATUE: {}", error);
        return false;
    }
    // Missing armour or weapons only give a warning and the statue still stands; without a body or
    // a pose it is given up.
    if (std::string error; !ZoCleanArmorMount::TryApply(&actor, entry.Equipment, error))
        Log::Warn("HAVELMERE_STATUE_ARMOR: {}", error);
    if (std::string error; !ZoCleanWeaponMount::TryApply(&actor, entry.Equipment, error))
        Log::Warn("HAVELMERE_STATUE_WEAPON: {}", error);
    if (!ZoRankerStatuePose::Apply(actor, entry.Equipment, slot.seat->Position().y)) {
        Log::Warn("HAVELMERE_STATUE: Combat-ready pose missing for {}", entry.Name);
        return false;
    }
    // Only the figure's colliders are switched off; those of the pedestal are not below it and
    // keep working.
    for (Collider* collider : actor.AllBelow<Collider>(Among::All)) collider->SetEnabled(false);
    return true;
}

// The server also sends the ranked player as a bot. Its object is hidden, and the wings it wears
// are passed on to the statue.
void ZoHavelmereStatues::HideServerBot(Slot& slot) const {
    for (const auto& [id, player] : Session()->Nearby().NearbyPlayers()) {
        if (player.Name != slot.botName) continue;
        const NetworkWorldSync* sync = NetworkWorldSync::Active();
        if (SceneObject* bot = sync ? sync->FindPlayer(id) : nullptr) bot->SetActive(false);
        // The new wing is remembered only when there is a statue to wear it. Erect sets the memory
        // to 0, so a rebuilt statue gets its wings at the next check, and an unchanged wing is not
        // applied again.
        if (slot.actor && std::exchange(slot.wing, player.WingItemId) != player.WingItemId)
            ZoWingAppearance::Apply(*slot.actor, slot.wing);
        return;
    }
}

}  // namespace ZoMobile
