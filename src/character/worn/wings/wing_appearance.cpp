/*
 * Hangs the wing model of an item on its wearer's rig and moves it by what the wearer does. Apply
 * and Set take an item, whose manifest row gives the model file and the rig joint. Refresh drops
 * the old model, and TryBuild hangs the new one, scales it and adds its effects. From then on
 * OnAfterAnimation keeps it on its joint, picks its action and hides the wings of other players
 * close to the camera; it also builds a model that could not be hung before. Both tables are
 * shared by all wearers.
 */
#include "character/worn/wings/wing_appearance.h"

#include <algorithm>
#include <map>

#include "base/clock.h"
#include "base/measuring/timing.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"
#include "character/rig/character_rig.h"
#include "character/worn/culling_note.h"
#include "character/worn/item_looks.h"
#include "character/worn/wings/wing_flame.h"
#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "quality/view_options.h"
#include "quality/visual_sizes.h"

namespace ZoMobile {

namespace {

const std::string FilePrefix = "fh_";
// The first three are seconds, the last is a distance.
constexpr float SocketCheckEvery = 0.5f, LookupEvery = 0.25f, MovesOn = 0.25f, NearestCamera = 0.5f;

struct WingEffect {
    std::string Bundle;
    int Joint;  ///< of the wing
    Vec3 Position, Direction;
    float Scale;  ///< of a flame its density
};

// A table that cannot be read counts as empty, so its wearers just go without.
std::vector<TableRow> RowsOf(const char* path) {
    return ReadTable(path, '\t').value_or(std::vector<TableRow>());
}

std::map<std::uint32_t, ZoWingAppearance::WingEntry> LoadManifest() {
    std::map<std::uint32_t, ZoWingAppearance::WingEntry> entries;
    for (const TableRow& row : RowsOf("ZoWings/manifest_v2"))
        if (const auto item = row.TryNumber<std::uint32_t>(0); item && row.Size() >= 2) {
            // A later row of the same item replaces the whole entry. Its joint starts from the
            // default 2 again and keeps that if the third column is no number.
            auto& entry = entries[*item] = {std::string(row.Text(1))};
            entry.Joint = row.TryNumber<int>(2).value_or(entry.Joint);
        }
    return entries;
}

std::multimap<std::string, WingEffect> LoadEffects() {
    std::multimap<std::string, WingEffect> effects;
    for (const TableRow& row : RowsOf("ZoWings/effects")) {
        const auto joint = row.TryNumber<int>(2);
        // Seven numbers from column 3 on: position, direction and scale. A row that lacks one is
        // skipped.
        const auto numbers = TryFloats<7>(row, 3);
        if (!joint || !numbers) continue;
        const auto& n = *numbers;
        effects.emplace(
            LowerInvariant(row.Text(0)),
            WingEffect{std::string(row.Text(1)), *joint, {n[0], n[1], n[2]}, {n[3], n[4], n[5]}, n[6]});
    }
    return effects;
}

LazyTable<std::map<std::uint32_t, ZoWingAppearance::WingEntry>> manifest{LoadManifest};
LazyTable<std::multimap<std::string, WingEffect>> effects{LoadEffects};

}  // namespace

const ZoWingAppearance::WingEntry* ZoWingAppearance::TryGetEntry(std::uint32_t item) {
    // Item 41237 without a row of its own takes that of 41000.
    return RowOfItem(*manifest, item);
}

void ZoWingAppearance::Apply(SceneObject& actor, std::uint32_t item) {
    // Item 0 must still reach an actor that has the component, or its old wings would stay on. On
    // others it adds nothing.
    if (item != 0 || actor.Get<ZoWingAppearance>()) actor.GetOrAdd<ZoWingAppearance>().Set(item);
}

bool ZoWingAppearance::CanHover(const SceneObject& actor) {
    const auto* wings = actor.Get<ZoWingAppearance>();
    const auto* rig = actor.Get<ZoCleanCharacterRig>();
    return wings && wings->SupportsHoverRest() && rig && rig->HasActionId(RiseIntoAir) &&
           rig->HasActionId(HoverInAir) && rig->HasActionId(LeaveAir);
}

void ZoWingAppearance::Set(std::uint32_t item) {
    // The same item is built again while no model hangs. As Refresh resets assetMissing_, a
    // missing file gets another try that way.
    if (std::exchange(itemId_, item) != item || !Wing()) Refresh();
}

void ZoWingAppearance::Refresh() {
    wing_.Clear();
    assetMissing_ = false;
    const WingEntry* entry = itemId_ ? TryGetEntry(itemId_) : nullptr;
    // An empty entry_ also keeps OnAfterAnimation from building after item 0.
    entry_ = entry ? std::optional(*entry) : std::nullopt;
    if (entry_) TryBuild();
}

void ZoWingAppearance::TryBuild() {
    wearer_.Resolve(Owner());
    const auto result = wing_.Hang(FilePrefix + entry_->File, wearer_.Rig(), entry_->Joint);
    // Only a missing file ends the attempts. Where the joint is not there yet, OnAfterAnimation
    // tries again at each socket check.
    assetMissing_ = result == HungModel::Result::NoFile;
    if (!Wing()) return;
    ApplyScale();
    AttachEffects();
    // Else the way to the place of building would count as a step.
    wearer_.StandAt(Owner().Position());
    movingUntil_ = 0;
    // A new model is not hidden yet. With an old true here, HideWingAtCamera would see no change
    // and leave it in the picture.
    nearCamera_ = false;
    TellCulling(Owner());
}

void ZoWingAppearance::AttachEffects() {
    const auto [first, last] = effects->equal_range(LowerInvariant(entry_->File));
    for (auto row = first; row != last; ++row) {
        const WingEffect& effect = row->second;
        // A flame spreads over all joints of the wing, so the row's joint, position and direction
        // go unused.
        if (effect.Bundle == "proc:flame") {
            ZoWingFlameFx::Attach(*Wing(), effect.Scale);
            continue;
        }
        SceneObject* joint = Wing()->GetJoint(effect.Joint);
        if (!joint || !ItemLooks::PlayBundles) continue;
        BundlePlayer& player = ItemLooks::PlayBundles(
            *joint, "ZoWingFX_" + effect.Bundle + "_" + std::to_string(effect.Joint), {effect.Bundle});
        player.Owner().SetLocalPosition(effect.Position);
        // A direction shorter than 0.01 tells nothing to look along, so the rotation stays as it
        // is.
        if (glm::dot(effect.Direction, effect.Direction) > 1e-4f)
            player.Owner().SetLocalRotation(LookRotation(effect.Direction));
        player.Owner().SetLocalScale(Vec3(effect.Scale));
        // An unknown length becomes 0: that effect is not begun again.
        wing_.AddEffect(player, ItemLooks::BundleLength(effect.Bundle).value_or(0));
    }
}

void ZoWingAppearance::ApplyScale() {
    if (const auto* rig = wearer_.Rig())
        wing_.Scale(Owner(), rig->SizeShare() * ZoVisualSizeSettings::Of(VisualSize::Wing));
}

void ZoWingAppearance::OnAfterAnimation() {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::Wing);
    const float now = Clock::Time();
    const bool due = now >= nextSocketCheck_;
    if (due) nextSocketCheck_ = now + SocketCheckEvery;
    // They also go with the joint that they hung on.
    ZoWingModel* wing = Wing();
    if (!wing) {
        if (entry_ && due && !assetMissing_) TryBuild();
        return;
    }
    const bool shown = ZoViewOptions::Shows(ViewOption::Wing);
    if (wing->Owner().Active() != shown) wing->Owner().SetActive(shown);
    if (!shown || hiddenCheck_.Hidden(Owner()) || !Drawing::Visible(InWorld())) return;

    if (due) wing_.FollowJoint(wearer_.Rig());
    ApplyScale();
    if (now >= nextComponentLookup_) {
        nextComponentLookup_ = now + LookupEvery;
        wearer_.Resolve(Owner());
        onlinePlayer_ = Owner().Name().starts_with("OnlinePlayer_");
    }
    // Strayed compares with its last call, so it stands first, where the || cannot skip it. A step
    // at 10.0 s keeps the wings in WingMoving until 10.25 s, which bridges short gaps between
    // steps.
    if (wearer_.Strayed(Owner().Position()) || wearer_.Walks()) movingUntil_ = now + MovesOn;
    wing->PlaybackRate = 1;
    if (wing->UsesNativeMotion()) wing->SetAction(ResolveAction());
    wing_.RestartEffects();
    if (onlinePlayer_) HideWingAtCamera();
}

// The order is the rank: death goes before sitting, sitting before moving, and a gesture shows
// only on one that stands still.
WingAction ZoWingAppearance::ResolveAction() {
    if (wearer_.Dead()) return WingDeath;
    if (wearer_.Sitting()) return WingIdle;
    return Clock::Time() < movingUntil_ ? WingMoving : wearer_.Gesture();
}

/// Those of others must not fill the picture.
void ZoWingAppearance::HideWingAtCamera() {
    const Camera* camera = ZoClientContext::Camera();
    if (!camera) return;
    const Vec3 eye = camera->Owner().Position();
    // Measures from the eye to the nearest point of each box; inside a box that is 0. With half a
    // width of 1 and the eye 1.3 from the centre along x, 0.3 is left, which is near.
    const bool near = std::ranges::any_of(Wing()->Visuals(), [eye](const Ref<Renderer>& visual) {
        if (!visual) return false;
        const Bounds box = visual->Box();
        return glm::length(glm::max(glm::abs(eye - box.center) - box.extents, Vec3(0))) < NearestCamera;
    });
    // Renderers and effects are touched only when the answer changes.
    if (std::exchange(nearCamera_, near) == near) return;
    for (const auto& visual : Wing()->Visuals())
        if (visual) visual->Hide(HiddenAtCamera, near);
    for (const auto& effect : wing_.Effects())
        if (effect.player) effect.player->Owner().SetActive(!near);
}

}  // namespace ZoMobile
