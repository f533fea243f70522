/*
 * Places effect bundles on a map from a table of text and keeps only those near the camera active.
 * Ensure makes one object for each map name and has Read fill its entries. OnFrame then checks
 * distances twice a second, builds an entry's player the first time it is near, and afterwards
 * only switches its anchor on and off.
 */
#include "effects/bundles/map_fx.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "base/text.h"
#include "content/content_resources.h"
#include "effects/bundles/fx_player.h"
#include "engine/draw/camera.h"
#include "engine/scene/world.h"
#include "quality/performance_settings.h"
#include "world/streaming/chunk_streamer.h"

namespace ZoMobile {

void ZoMapFx::Ensure(const std::string& map, std::string_view replaced) {
    const std::string name = "ZoMapFx_" + map;
    if (World::Current().FindNamed(name, Among::All)) return;
    const auto table = ZoContentResources::Load<DataAsset>("ZoMapFx/" + map);
    if (!table) return;
    auto& effects = SceneObject::Make(name).Add<ZoMapFx>();
    effects.Read(table->Text());
    // The old object goes only if at least one row could be read, so an unusable table leaves the
    // scene as it was.
    if (!replaced.empty() && !effects.entries_.empty())
        if (SceneObject* old = World::Current().FindNamed(replaced)) old->SetActive(false);
    Log::Info("ZOMOBILE_MAP_FX: {} count={}", map, effects.entries_.size());
}

// A row holds the bundle, the position x y z, the turn x y z w and the scale, parted by tabs;
// further cells are ignored.
void ZoMapFx::Read(std::string_view table) {
    for (std::string_view line : Split(table, '\n')) {
        const auto cells = Split(Trimmed(line), '\t');
        if (cells.size() < 9 || cells[0].starts_with('#')) continue;
        Numbers n;
        for (std::size_t cell = 1; cell <= 8; ++cell)
            if (const auto number = DecimalOf(cells[cell])) n.push_back(*number);
        // A cell that is no number leaves the list short. The whole row is dropped then, as the
        // later values would have slipped into the wrong places.
        if (n.size() < 8) continue;
        // The constructor takes w first, while the table has it last.
        const Quat turn(n[6], n[3], n[4], n[5]);
        entries_.push_back({std::string(cells[0]), VectorOf(n),
                            glm::length(turn) > 1e-4f ? glm::normalize(turn) : NoTurn,
                            Clamp(n[7], 0.05f, 20.0f), nullptr});
    }
}

void ZoMapFx::OnFrame() {
    // Spreads the building out: with 20 entries near at once the last ones are made at the fourth
    // check, 1.5 seconds after the first.
    constexpr int BuildPerCheck = 6;
    if (Clock::UnscaledTime() < nextCheck_) return;
    nextCheck_ = Clock::UnscaledTime() + 0.5f;
    // Without a camera no entry counts as near, so hiding the glow also switches off all anchors
    // that are already built.
    const Camera* camera = ZoPerformanceSettings::Current().hideItemGlow ? nullptr : EffectCamera();
    const auto* props = InWorld().Find<GrestanChunkStreamer>();
    int built = 0;
    for (Entry& entry : entries_) {
        const bool near =
            camera && glm::distance(camera->Owner().Position(), entry.Position) <= ZoQ5FxPlayer::Range() &&
            !(props && props->Hides(entry.Position));
        if (entry.Anchor) {
            if (!near || !Measuring::SectionTest) entry.Anchor->SetActive(near);  // it may have it off
        } else if (near && built++ < BuildPerCheck) {
            entry.Anchor = &SceneObject::Make("MapFx_" + entry.Bundle, &Owner());
            entry.Anchor->SetPosition(entry.Position);
            entry.Anchor->SetRotation(entry.Rotation);
            entry.Anchor->SetLocalScale(Vec3(entry.Scale));
            ZoQ5FxPlayer::Create(*entry.Anchor, "MapFx", {entry.Bundle}, true, false);
        }
    }
}

}  // namespace ZoMobile
