/*
 * Hangs up to two models, a fairy and a tattoo, on joints of an actor's rig and drives their
 * actions and effects. Apply resolves the wearer and fills both slots; Set looks the item up in a
 * catalog read at first use, and Build hangs the model and starts its effects. After animation,
 * one action is chosen from the wearer's state and given to both slots. Every half second the
 * wearer's parts and joints are looked up again, and a slot that still lacks its model is retried.
 */
#include "character/worn/wings/cosmetic_appearance.h"

#include <map>

#include "base/clock.h"
#include "base/measuring/timing.h"
#include "base/record.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "character/rig/character_rig.h"
#include "character/worn/culling_note.h"
#include "character/worn/item_looks.h"
#include "content/async_cache.h"
#include "engine/draw/drawing.h"
#include "quality/view_options.h"

namespace ZoMobile {

namespace {

using Entries = std::map<std::uint32_t, ZoCosmeticAppearance::Entry>;
constexpr float CheckEvery = 0.5f, MovesOn = 0.15f;

// A missing or blank file gives an empty catalog, so no item shows anything. Of two entries with
// the same id the later one wins.
Entries LoadCatalog() {
    const auto file = ZoContentResources::Load<DataAsset>("ZoCosmetics/catalog");
    if (!file || IsBlank(file->Text())) return {};
    const JsonValue json = ParseJson(file->Text());
    std::vector<ZoCosmeticAppearance::Entry> listed;
    JsonFieldReader{json}("entries", listed);
    Entries entries;
    for (const auto& entry : listed) entries[entry.id] = entry;
    return entries;
}

LazyTable<Entries> catalog{LoadCatalog};

}  // namespace

const ZoCosmeticAppearance::Entry* ZoCosmeticAppearance::Find(std::uint32_t item) {
    return item ? RowOfItem(*catalog, item) : nullptr;
}

// An item without an entry counts as ready. The &= does not stop at a false, so both files are
// asked for in the same call.
bool ZoCosmeticAppearance::TryPrepare(std::uint32_t fairyItem, std::uint32_t tattooItem) {
    bool ready = true;
    for (const Entry* entry : {Find(fairyItem), Find(tattooItem)})
        if (Ref<DataAsset> file; entry)
            ready &= ZoAsyncResourceCache::TryLoad(WingFile::PathOf(entry->file), file);
    return ready;
}

void ZoCosmeticAppearance::Apply(SceneObject& actor, std::uint32_t fairyItem, std::uint32_t tattooItem) {
    // A bare actor is left without a component, but one that already has it must go on, so that
    // its slots are emptied.
    if (!fairyItem && !tattooItem && !actor.Get<ZoCosmeticAppearance>()) return;
    auto& worn = actor.GetOrAdd<ZoCosmeticAppearance>();
    worn.wearer_.Resolve(actor);
    worn.wearer_.StandAt(actor.Position());
    worn.Set(worn.fairy_, fairyItem);
    worn.Set(worn.tattoo_, tattooItem);
    worn.SetEnabled(worn.fairy_.entry || worn.tattoo_.entry);
}

void ZoCosmeticAppearance::OnDestroyed() {
    fairy_.hung.Clear();
    tattoo_.hung.Clear();
}

void ZoCosmeticAppearance::Set(Slot& slot, std::uint32_t item) {
    // The same item is passed over if its model stands or it has no entry. An entry whose model is
    // absent is tried again.
    if (std::exchange(slot.item, item) == item && (slot.hung.Model() || !slot.entry)) return;
    slot.hung.Clear();
    const Entry* entry = Find(item);
    slot.entry = entry ? std::optional(*entry) : std::nullopt;
    if (entry) Build(slot);
}

void ZoCosmeticAppearance::Build(Slot& slot) {
    // A file that cannot be had drops the entry, which ends the retries. A missing joint keeps it,
    // so Tick can build once the rig has one.
    if (slot.hung.Hang(slot.entry->file, wearer_.Rig(), slot.entry->joint) == HungModel::Result::NoFile)
        slot.entry.reset();
    ZoWingModel* model = slot.hung.Model();
    if (!model) return;
    model->Owner().SetName("ZoCosmetic_" + std::to_string(slot.item));
    slot.hung.Scale(Owner(), wearer_.Rig()->SizeShare());
    for (const Fx& fx : slot.entry->fx) {
        SceneObject* joint = model->GetJoint(fx.joint);
        // An effect is left out if the model lacks the joint, no player is registered or the
        // bundle's length is unknown, since restarting needs the length.
        const auto length =
            joint && ItemLooks::PlayBundles ? ItemLooks::BundleLength(fx.bundle) : std::nullopt;
        if (!length) continue;
        BundlePlayer& player = ItemLooks::PlayBundles(*joint, "ZoCosmeticFX_" + fx.bundle, {fx.bundle});
        slot.hung.AddEffect(player, *length);
        player.TickCosmetic(Owner());
    }
    TellCulling(Owner());
}

// Death comes before sitting, and sitting before gestures. Moving replaces only idle, so a hit
// while walking still shows as a hit.
WingAction ZoCosmeticAppearance::Action() {
    if (wearer_.Dead()) return WingDeath;
    if (wearer_.Sitting()) return WingIdle;
    const WingAction gesture = wearer_.Gesture();
    return gesture == WingIdle && Clock::Time() < movingUntil_ ? WingMoving : gesture;
}

void ZoCosmeticAppearance::OnAfterAnimation() {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::Wing);
    // Done before the test for hidden actors, so the option takes effect on them too.
    if (ZoWingModel* tattoo = Tattoo())
        if (const bool shown = ZoViewOptions::Shows(ViewOption::Emblem); tattoo->Owner().Active() != shown)
            tattoo->Owner().SetActive(shown);
    if (hiddenCheck_.Hidden(Owner()) || !Drawing::Visible(InWorld())) return;

    const float now = Clock::Time();
    const bool check = now >= nextSocketCheck_;
    if (check) {
        nextSocketCheck_ = now + CheckEvery;
        // Others are dressed before they can walk or die.
        wearer_.Resolve(Owner());
    }
    // Strayed must stand first, because it also stores the position and a short circuit would skip
    // that. Movement seen at 10.0 s counts until 10.15 s, which bridges single frames without any.
    if (wearer_.Strayed(Owner().Position()) || (wearer_.IsOwnCharacter() && wearer_.Walks()))
        movingUntil_ = now + MovesOn;
    const WingAction action = Action();
    Tick(fairy_, action, check);
    Tick(tattoo_, action, check);
}

void ZoCosmeticAppearance::Tick(Slot& slot, WingAction action, bool check) {
    ZoWingModel* model = slot.hung.Model();
    if (!model && slot.entry && check) return Build(slot);
    const auto* rig = wearer_.Rig();
    if (!model || !rig) return;
    // Must come before Scale: it forgets the last size, so the scale is worked out again for the
    // present parent.
    if (check) slot.hung.FollowJoint(rig);
    slot.hung.Scale(Owner(), rig->SizeShare());
    model->SetAction(action);
    slot.hung.RestartEffects();
    for (const auto& effect : slot.hung.Effects())
        if (effect.player) effect.player->TickCosmetic(Owner());
}

}  // namespace ZoMobile
