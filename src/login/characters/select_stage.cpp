/*
 * Runs the selection scene: it opens the nation's place, puts a figure on each occupied seat, and
 * points one camera at the chosen slot. Seats, rooms and camera places come from ZoChrSelectWorld,
 * while this component owns the figures, indexed by slot. Open has to finish before BuildFigures,
 * because seat positions depend on whether the map is loaded. Close undoes both and leaves the
 * object inactive until the next Open.
 */
#include "login/characters/select_stage.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/clock.h"
#include "base/log.h"
#include "base/vector_text.h"
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "character/rig/select_ground_lock.h"
#include "engine/draw/camera.h"
#include "engine/platform/device.h"
#include "login/characters/preview_figure.h"
#include "login/characters/select_world.h"
#include "login/characters/walk_in.h"
#include "session/entry/entry.h"

namespace ZoMobile {

static constexpr std::string_view Tag = "CLEAN_CHARACTER_SELECT";

void SelectStage::OnCreated() {
    place_ = &Owner().GetOrAdd<ZoChrSelectWorld>();
    camera_ = &SceneObject::Make("PreviewCamera", &Owner()).Add<Camera>();
    // Stays off until there is something to film; ApplyCamera switches it on.
    camera_->SetEnabled(false);
}

Routine SelectStage::Open(std::uint8_t nation, Status status) {
    camera_->SetEnabled(false);
    Owner().SetActive(true);
    place_->SetNation(nation);
    co_await place_->EnsureIntroLoaded(std::move(status));
    // Only now is it settled whether the map or the small room is shown, and the camera place
    // differs between them.
    place_->ApplyCamera(*camera_, 0);
}

// ---- Figures

Routine SelectStage::BuildFigures(std::vector<CharacterSlot> slots, Status status) {
    // The slots came by value, so the references and the iterator into them stay valid across each
    // wait below.
    RemoveFigures();
    const std::size_t count = std::min<std::size_t>(slots.size(), ZoChrSelectWorld::SeatCount);
    const bool all = !Device::Current().phone;
    const auto first =
        std::find_if(slots.begin(), slots.end(), [](const auto& slot) { return !slot.IsEmpty; });
    for (std::size_t i = 0; i < count; ++i) {
        // An entry is added even for an empty slot or a failed figure. Otherwise later figures
        // would move up and no longer match their slot numbers.
        figures_.emplace_back();
        const CharacterSlot& slot = slots[i];
        if (slot.IsEmpty) continue;
        status(fmt::format("Karakter hazırlanıyor: {}/{}", i + 1, count));
        const double since = Clock::RealSeconds();
        // Asks again until the model is prepared; there is no time limit here.
        co_await Until([&] { return ZoCleanCharacterPrefabs::TryPrepare(slot.Race, slot.Class); });
        SceneObject* figure = MakePreviewFigure(
            Owner(), fmt::format("PreviewCharacter_{}_{}", i, slot.CharId), slot.Race, slot.Class, Tag);
        if (!figure) continue;
        figures_.back() = figure;
        const auto seat = place_->GetSeat(int(i));
        figure->SetLocalPosition(seat.position);
        figure->SetLocalRotation(FromEuler({0, seat.yaw, 0}));
        figure->SetLocalScale(Vec3(ZoChrSelectWorld::CharacterScale));
        DressPreviewFigure(*figure, slot, Tag);
        // A phone starts with the first occupied slot alone. If `first` were the end, no slot
        // would be occupied and this line would not be reached.
        figure->SetActive(all || &slot == &*first);
        Log::Info("ZOMOBILE_CHRSELECT_SEAT: {} {} pos={}", i, slot.CharId, VectorText(seat.position));
        Log::Info("ZOMOBILE_CHRSELECT_MODEL_DONE: slot={} elapsed={:.1f}s", i, Clock::RealSeconds() - since);
        // Gives the screen a frame between two figures, so that the status text can change.
        co_await NextFrame();
    }
    // Once they breathe their feet can be found.
    co_await EndOfFrame();
    for (std::size_t i = 0; i < figures_.size(); ++i) SitDown(int(i));
}

/// Brings a figure to the common size, and its feet to the ground at its seat.
void SelectStage::SitDown(int seat) {
    constexpr float Tallest = 1.5f;  // from the ankles to the head
    constexpr float SoleHeight = 0.03f;
    SceneObject* figure = Figure(seat);
    if (!figure) return;
    // Those of the body: what it wears may have bones of the same names, and goes when it is dressed anew.
    const auto& rig = *figure->Get<ZoCleanCharacterRig>();
    SceneObject* hips = rig.TryResolveJoint("Hips");
    SceneObject* head = rig.TryResolveJoint("Head");
    SceneObject* left = rig.TryResolveJoint("LeftAnkle");
    SceneObject* right = rig.TryResolveJoint("RightAnkle");
    if (!hips || !head || !left || !right) return;
    // Measured anew at each call, because scaling and moving the figure both shift the ankles.
    auto ankles = [&] { return std::min(left->Position().y, right->Position().y); };

    const float height = head->Position().y - ankles();
    // Such a height means that the skeleton is not in a usable pose, and fitting to it would throw
    // the figure out of place.
    if (height < 0.3f || height > 20) return;
    // Only shrinks: a height of 2 gives 1.5 / 2 = 0.75, which turns a scale of 0.8 into 0.6.
    // Smaller figures keep their size.
    if (height > Tallest) figure->SetLocalScale(figure->LocalScale() * (Tallest / height));
    const Vec3 place = TransformPoint(Owner().ToWorld(), place_->GetSeat(seat).position);
    const float floor = place.y + SoleHeight;
    const Vec3 at = hips->Position();
    // Has to follow the scaling, which moves the joints. The hips are centred over the seat, while
    // the lower ankle decides the height.
    const Vec3 correction(place.x - at.x, floor - ankles(), place.z - at.z);
    figure->SetPosition(figure->Position() + correction);
    Log::Info(
        "ZOMOBILE_CHRSELECT_FIT: slot={} skeletonHeight={:.3f} scale={} correction={} hip={} ankle={:.3f}",
        seat, height, VectorText(figure->LocalScale()), VectorText(correction), VectorText(hips->Position()),
        ankles());
    figure->GetOrAdd<ZoChrSelectGroundLock>().Configure(hips, left, right, place, floor);
}

// Gives null for a slot out of range as well as for one without a figure, so callers need a single
// check.
SceneObject* SelectStage::Figure(int slot) const {
    return slot >= 0 && std::size_t(slot) < figures_.size() ? figures_[std::size_t(slot)].Get() : nullptr;
}

void SelectStage::RemoveFigures() {
    for (const auto& figure : figures_)
        if (figure) figure->Destroy();
    figures_.clear();
}

void SelectStage::Dress(int slot, const CharacterSlot& character) {
    if (SceneObject* figure = Figure(slot)) DressPreviewFigure(*figure, character, Tag);
}

// ---- Camera

void SelectStage::Focus(int slot, bool occupied) {
    // Remembered for SetFilmed, which returns to this seat after a pause.
    focused_ = slot;
    // A phone has no power to spare for those beside the picture.
    for (int i = 0; i < int(figures_.size()); ++i)
        if (SceneObject* figure = Figure(i)) figure->SetActive(!Device::Current().phone || i == slot);
    // Who had walked in, and was refused, is back at the seat.
    if (SceneObject* figure = Figure(slot))
        if (auto* lock = figure->Get<ZoChrSelectGroundLock>()) lock->SetEnabled(true);
    place_->FocusSlot(slot, occupied);
    place_->ApplyCamera(*camera_, slot);
}

float SelectStage::WalkIn(int slot) {
    SceneObject* figure = Figure(slot);
    if (!figure) return 0;
    // Released before the walk begins, as the lock was set up with the seat's place; Focus turns
    // it on again.
    if (auto* lock = figure->Get<ZoChrSelectGroundLock>()) lock->SetEnabled(false);
    ZoChrSelectWalkIn::Begin(*figure, camera_->Owner());
    // Without a running camera there is nothing to watch, so the caller gets 0 to wait.
    return camera_->Running() ? ZoChrSelectWalkIn::Duration : 0;
}

void SelectStage::SetFilmed(bool filmed) {
    camera_->SetEnabled(filmed);
    if (filmed) place_->ApplyCamera(*camera_, focused_);
}

void SelectStage::Close() {
    camera_->SetEnabled(false);
    // Comes while the object is still active. The small rooms are not brought back here; the next
    // Open does that through SetNation.
    place_->UnloadIntro();
    RemoveFigures();
    Owner().SetActive(false);
}

}  // namespace ZoMobile
