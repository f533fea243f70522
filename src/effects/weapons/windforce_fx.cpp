/*
 * Mounts the effect of the Windforce model on a bow and keeps it running. One lazily read table
 * holds the eligible items and the numbers of shell and sparks; TryAttach checks these, builds the
 * objects and, for items with a rebirth mode, swaps the bow's materials for glowing copies. After
 * that OnAfterAnimation feeds the spark emitters, UpdateRebirth sets the brightness of the copies,
 * and OnDestroyed gives the bow its own materials back.
 */
#include "effects/weapons/windforce_fx.h"

#include <algorithm>

#include "base/clock.h"
#include "base/log.h"
#include "base/record.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "effects/visual_switches.h"
#include "effects/weapons/rebirth_glow.h"
#include "effects/weapons/sparks.h"
#include "effects/weapons/weapon_shell.h"
#include "quality/performance_settings.h"

namespace ZoMobile {

namespace {

using Windforce = ZoFarholtWindforceFx;
const std::string Stem = "1_8042_00_0";

struct Source {
    std::vector<int> itemIds, rebirthModes;  ///< ascending; and for each of them
    float mainFps = 0;
    int mainFrames = 0;
    // Each bundle becomes an emitter of its own, and the other two numbers hold for each emitter:
    // 4 bundles of at most 50 sparks can show 200 together.
    int tailBundles = 0, tailMaxParticles = 0, tailCreateCount = 0;
    float tailCreateDelay = 0, tailSpeed = 0, tailGravity = 0;
    // The first two numbers are the ends of a range from which each spark draws its value.
    Numbers tailSize, tailLife;
    float tailRotationSpeed = 0, tailTextureRotationSpeed = 0, tailSizeSpeedX = 0, tailSizeSpeedY = 0;
    ColorCodes tailColors;

    std::optional<std::size_t> IndexOf(std::uint32_t item) const {
        // The binary search relies on ascending ids. Both sides are compared in 64 bits, since an
        // item above the range of int would otherwise turn negative and could match a wrong id.
        const auto found = std::lower_bound(itemIds.begin(), itemIds.end(), std::int64_t(item));
        if (found == itemIds.end() || *found != std::int64_t(item)) return {};
        return std::size_t(found - itemIds.begin());
    }
    // Runs when the effect is attached, not when the table is read, so IsEligible can be true for
    // an item that TryAttach then refuses.
    void Check() const {
        // The three passes of the shell show consecutive frames, so with fewer than three some
        // would show the same picture.
        if (mainFrames < 3) throw DataError("fewer than three frames");
        if (tailBundles < 0 || tailBundles > Windforce::MostEmitters || tailMaxParticles < 0 ||
            tailMaxParticles > Windforce::MostSparks)
            throw DataError("no sound number of sparks");
        if (tailSize.size() < 2 || tailLife.size() < 2 || tailColors.empty())
            throw DataError("sparks without size, life or colour");
    }

    template <class Visitor>
    void Fields(Visitor& field) {
        field("itemIds", itemIds);
        field("rebirthModes", rebirthModes);
        field("mainFps", mainFps);
        field("mainFrames", mainFrames);
        field("tailBundles", tailBundles);
        field("tailMaxParticles", tailMaxParticles);
        field("tailCreateCount", tailCreateCount);
        field("tailCreateDelay", tailCreateDelay);
        field("tailSpeed", tailSpeed);
        field("tailGravity", tailGravity);
        field("tailSize", tailSize);
        field("tailLife", tailLife);
        field("tailRotationSpeed", tailRotationSpeed);
        field("tailTextureRotationSpeed", tailTextureRotationSpeed);
        field("tailSizeSpeedX", tailSizeSpeedX);
        field("tailSizeSpeedY", tailSizeSpeedY);
        field("tailColors", tailColors);
    }
};

LazyTable<Source> source{[] {
    const auto file = ZoContentResources::Load<DataAsset>(std::string(Windforce::Root) + "windforce_fx");
    // Without the file the list of ids is empty, so IndexOf finds nothing and no item counts as
    // eligible.
    return file ? ReadJson<Source>(file->Text()) : Source();
}};

/// Nothing unless all are there.
std::optional<Frames> MainFrames() {
    Frames frames;
    for (int i = 0; i < source->mainFrames; ++i) {
        if (!frames.emplace_back(LoadFxPicture(fmt::format("{}main/{:02}", Windforce::Root, i)))) return {};
        frames.back()->wrap = TextureWrap::Repeat;
    }
    return frames;
}

}  // namespace

bool Windforce::IsWindforce(std::string_view stem) { return SameIgnoringCase(stem, Stem); }
bool Windforce::IsEligible(std::uint32_t item) { return source->IndexOf(item).has_value(); }

ZoOfficialWeaponFx::UiFrames Windforce::UiFrames(std::uint32_t item) {
    constexpr int MostFrames = 64;
    // The negated comparison also refuses a rate that is not a number, and isfinite an infinite
    // one. Too many frames are refused here, before any picture is loaded.
    if (!IsEligible(item) || source->mainFrames > MostFrames || !(source->mainFps > 0) ||
        !std::isfinite(source->mainFps))
        return {};
    return {MainFrames().value_or(Frames()), source->mainFps};
}

SceneObject* Windforce::TryAttach(SceneObject& plug, std::uint32_t item) {
    const auto index = source->IndexOf(item);
    if (!index) return nullptr;
    const FxMeshData* data = FxMeshData::Of(Stem);
    if (!data) {
        Log::Warn("WINDForce FX source missing for item {}", item);
        return nullptr;
    }
    // Exactly 30 vertices with a place in the picture for each, and 26 triangles. This also turns
    // away a file that did not parse, as it has no numbers, and it covers what Valid and Textured
    // would ask.
    if (data->p.size() != 90 || data->u.size() != 60 || data->i.size() != 78) return nullptr;
    auto frames = MainFrames();
    if (!frames) return nullptr;
    const auto spark = LoadFxPicture(std::string(Root) + "tail/00");
    if (!spark) return nullptr;
    Ref<Mesh> mesh;
    try {
        source->Check();
        mesh = data->ToMesh();
    } catch (const DataError& error) {
        Log::Error("Windforce source FX could not be mounted: {}", error.what());
        return nullptr;
    }

    SceneObject& object = SceneObject::Make("FarholtWindforceFX_32000", &plug);
    auto& effect = object.Add<Windforce>();
    effect.bounds_ = mesh->Box();
    effect.rebirthBorn_ = Clock::Time();
    // The list of modes may be shorter than that of the ids; items beyond its end get 0 and so no
    // glow.
    effect.rebirthMode_ = *index < source->rebirthModes.size() ? source->rebirthModes[*index] : 0;
    // Has to come before the shell and the sparks are made. PrepareRebirth takes every renderer
    // that it finds below the plug, and would otherwise give theirs glowing copies as well. It
    // also reads the birth time and mode, which are therefore set above.
    if (effect.rebirthMode_ > 0) effect.PrepareRebirth(plug);
    object.Add<ZoOfficialWeaponFxAnimator>().Configure("ClientShell_", 3, mesh, {}, std::move(*frames),
                                                       source->mainFps, true);
    SceneObject& tail = SceneObject::Make("ClientTail_32001", &object);
    // The emitters share one object but keep separate lists and waiting times. None is made due in
    // advance, so the first burst comes after tailCreateDelay.
    for (int i = 0; i < source->tailBundles; ++i) {
        auto& sparks = SparkRenderer::Make(tail, {}, source->tailColors);
        sparks.capacity = std::size_t(source->tailMaxParticles);
        sparks.winding = source->tailRotationSpeed;
        sparks.spin = source->tailTextureRotationSpeed;
        sparks.gravity = source->tailGravity;
        sparks.growth = {source->tailSizeSpeedX, source->tailSizeSpeedY};
        sparks.frames = {{spark}};
        effect.emitters_.emplace_back(&sparks);
    }
    // Besides the update in OnFrame, the glow switch can trigger one, which reads the setting
    // anew.
    effect.Listen(object.Add<ZoItemGlowSwitch>().RefreshGlowVisibility,
                  [&effect] { effect.UpdateRebirth(); });
    return &object;
}

void Windforce::OnAfterAnimation() {
    for (const auto& sparks : emitters_) {
        // Step is an argument, so it runs for every emitter in every call, whether or not a burst
        // is due; without it the living sparks would stand still.
        if (!sparks->Due(sparks->Step(), source->tailCreateDelay)) continue;
        const Vec3 origin = TransformPoint(Owner().ToWorld(), PointWithin(bounds_));
        // The sparks of a burst share one origin and part only through their speeds. An opening of
        // 360 gives tilts from -180 to 179 degrees, so they fly to all sides.
        for (int i = 0; i < source->tailCreateCount && sparks->HasRoom(); ++i)
            sparks->Throw({.origin = origin,
                           .speed = SparkRenderer::InCone(360, 360) * source->tailSpeed,
                           .life = SparkRenderer::Within(PairOf(source->tailLife)),
                           .size = SparkRenderer::Within(PairOf(source->tailSize))});
    }
}

// ---- The glow

void Windforce::PrepareRebirth(SceneObject& plug) {
    for (Renderer* renderer : plug.AllBelow<Renderer>(Among::All)) {
        RebirthTarget target{renderer, renderer->Materials(), {}};
        for (const Ref<Material>& original : target.originals) {
            // Copies, because other objects may use the same material and must not glow along. An
            // empty slot gets an empty copy, which keeps the two lists in step.
            const Ref<Material>& copy = target.copies.emplace_back(original ? original->Copy() : nullptr);
            if (!copy) continue;
            copy->name += "_WindforceReverse";
            // With the main picture as emission map, the glow follows the bow's own colours.
            if (original->MainPicture() && copy->Has("_EmissionMap"))
                copy->Set("_EmissionMap", original->MainPicture());
            if (copy->Has("_EmissionColor")) copy->SetKeyword("_EMISSION", true);
        }
        // Must stay ahead of the move below, which empties target.
        renderer->SetMaterials(target.copies);
        rebirthTargets_.push_back(std::move(target));
    }
    UpdateRebirth();
}

void Windforce::UpdateRebirth() {
    static const Property emission("_EmissionColor");
    if (rebirthTargets_.empty()) return;
    const float pulse = ZoRebirthGlow::Pulse(Clock::Time() - rebirthBorn_);
    // For a pulse of 0.4, mode 1 gives 0.2 and mode 3 gives 1.3; mode 2 stays at 0.5 and higher
    // modes at 1.9. Mode 0 does not get here, as it has no targets. Hiding the glow sets the level
    // to 0 but leaves the copies in place.
    const float level = ZoPerformanceSettings::Current().hideItemGlow ? 0
                        : rebirthMode_ == 1                           ? pulse * 0.5f
                        : rebirthMode_ == 2                           ? 0.5f
                        : rebirthMode_ == 3                           ? pulse + 0.9f
                                                                      : 1.9f;
    for (const RebirthTarget& target : rebirthTargets_)
        for (const Ref<Material>& copy : target.copies)
            if (copy && copy->Has(emission)) copy->Set(emission, Vec4(level));
}

void Windforce::OnDestroyed() {
    // A renderer may be gone before the effect, hence the test. On the others this replaces
    // whatever materials they have by then with those from before the effect.
    for (const RebirthTarget& target : rebirthTargets_)
        if (target.renderer) target.renderer->SetMaterials(target.originals);
}

}  // namespace ZoMobile
