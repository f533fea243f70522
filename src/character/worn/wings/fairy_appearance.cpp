/*
 * Looks an item up in a table read at first use, hangs its model directly below the actor and lets
 * it bob after animation. Set leads to Refresh, which replaces the model, scales it and places it;
 * from then on only PlaceBeside runs.
 */
#include "character/worn/wings/fairy_appearance.h"

#include <map>
#include <numbers>

#include "base/clock.h"
#include "base/random.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"
#include "character/rig/character_rig.h"
#include "character/worn/wings/wearer.h"
#include "quality/visual_sizes.h"

namespace ZoMobile {

namespace {

using Entries = std::map<std::uint32_t, ZoFairyAppearance::Entry>;
constexpr Vec3 BaseOffset{0.55f, 1.15f, 0.1f};
constexpr float Size = 0.42f, PlaybackRate = 0.85f, BobHeight = 0.06f, BobSpeed = 2.1f;

Entries LoadManifest() {
    auto rows = ReadTable("ZoWings/fairy_manifest", '\t');
    // The second table is read only if the first cannot be had, not if it is merely empty.
    if (!rows) rows = ReadTable("ZoWings/manifest", '\t');
    Entries entries;
    for (const TableRow& row : std::move(rows).value_or(std::vector<TableRow>()))
        if (const auto item = row.TryNumber<std::uint32_t>(0); item && row.Size() >= 2)
            entries[*item] = {std::string(row.Text(1))};
    return entries;
}

LazyTable<Entries> manifest{LoadManifest};

}  // namespace

const ZoFairyAppearance::Entry* ZoFairyAppearance::TryGetEntry(std::uint32_t item) {
    return RowOfItem(*manifest, item);
}

void ZoFairyAppearance::Apply(SceneObject& actor, std::uint32_t item) {
    if (item != 0 || actor.Get<ZoFairyAppearance>()) actor.GetOrAdd<ZoFairyAppearance>().Set(item);
}

// An unchanged item is built again only while it has no model.
void ZoFairyAppearance::Set(std::uint32_t item) {
    if (std::exchange(itemId_, item) != item || !model_) Refresh();
}

void ZoFairyAppearance::Refresh() {
    if (model_) model_->Owner().Destroy();
    const Entry* entry = itemId_ ? TryGetEntry(itemId_) : nullptr;
    model_ = entry ? ZoWingModel::Create(entry->File, Owner()) : nullptr;
    if (!model_) return;
    model_->PlaybackRate = PlaybackRate;
    // A random start keeps several companions from bobbing in step.
    bobPhase_ = Random::Between(0, 2 * std::numbers::pi_v<float>);
    ApplyScale();
    PlaceBeside();
}

// Without a ready rig the share counts as 1. Only Refresh calls this, so a changed size setting
// shows after the next Refresh.
void ZoFairyAppearance::ApplyScale() {
    const auto* rig = ZoCleanCharacterRig::ReadyOn(Owner());
    model_->Owner().SetLocalScale(
        Vec3(Size * ZoVisualSizeSettings::Of(VisualSize::Wing) * (rig ? rig->SizeShare() : 1)));
}

void ZoFairyAppearance::PlaceBeside() {
    if (!model_) return;
    // The height swings between 1.09 and 1.21, once in about 3 seconds (2 pi / 2.1).
    model_->Owner().SetLocalPosition(BaseOffset +
                                     Vec3(0, BobHeight * std::sin(BobSpeed * Clock::Time() + bobPhase_), 0));
    model_->Owner().SetLocalRotation(FromEuler({0, 180, 0}));
}

void ZoFairyAppearance::OnDestroyed() {
    if (model_) model_->Owner().Destroy();
}

}  // namespace ZoMobile
