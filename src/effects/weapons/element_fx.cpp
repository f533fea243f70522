/*
 * Builds the glow of elemental weapons from bundles and numbered pictures, both for a weapon in
 * the world and as frames for the UI. Either way refuses unknown elements and stems without mesh
 * data, then gets its pictures from MainSource. An empty optional stands for failure and is passed
 * on from TryReadSource through WithFrames to the caller. TryAttach loads all it needs before it
 * makes its first object, so a failure adds nothing to the weapon.
 */
#include "effects/weapons/element_fx.h"

#include <map>

#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "effects/visual_switches.h"
#include "effects/weapons/weapon_shell.h"
#include "quality/budgeted_particles.h"

namespace ZoMobile {

namespace {

const std::string Root = "ZoItemFX/ClientOfficial/";
constexpr int ParticlePart = 1, BoardPart = 2;

struct FxSource {
    int TextureCount = 0;
    float TextureFps = 0;
    FxLook Look;
    ParticleSettings Particles;
    Frames frames;
};

bool IsElement(std::string_view name) {
    return name == "fire" || name == "ice" || name == "lightning" || name == "poison";
}

bool IsBow(std::string_view stem) {
    // 1_6500_00_0 is a bow and 1_2741_00_0 is not. A stem with fewer than two pieces, or whose
    // second piece is no number, is none either.
    const auto pieces = Split(stem, '_');
    const auto number = pieces.size() >= 2 && pieces[0] == "1" ? ParseInteger(pieces[1]) : std::nullopt;
    return number && *number >= 6000 && *number <= 7999;
}

std::string FolderOf(const std::string& stem, const std::string& element) {
    return Root + (IsBow(stem) ? "bow/" : "") + element;
}

/// The fields of a bundle's first part, at the places that they have in these files.
std::optional<FxSource> TryReadSource(const std::string& name, int type) {
    // Covers the furthest field that is read here, 4 bytes at 449, so one test of the size is
    // enough for all reads.
    constexpr std::size_t LeastSize = 460;
    constexpr int MostTextures = 64, NoDepth = 0x100;
    const auto file = ZoContentResources::Load<DataAsset>(Root + "Bundles/" + name);
    // Both readers use `file` unchecked, so they may be called only after the tests for null and
    // size, which is why the type is compared last.
    auto whole = [&](std::size_t at) { return ReadAt<std::int32_t>(file->Data(), at); };
    auto decimal = [&](std::size_t at) { return ReadAt<float>(file->Data(), at); };
    if (!file || file->Data().size() < LeastSize || whole(13) != type) {
        Log::Warn("ZOMOBILE_ITEM_FX: missing client FXB {}", name);
        return {};
    }
    FxSource source{.TextureCount = whole(77),
                    .TextureFps = decimal(81),
                    .Look = {.source = BlendOfCode(whole(345)),
                             .target = BlendOfCode(whole(349)),
                             .writesDepth = !(whole(361) & NoDepth)}};
    // The divisor is held at 0.001 or more, so a 0 in the file does not divide by zero. 30 over
    // 0.5 gives 60 per second.
    if (type == ParticlePart)
        source.Particles = {.looping = true,
                            .perSecond = float(whole(413)) / std::max(decimal(409), 0.001f),
                            .most = whole(365),
                            .life = {decimal(377), decimal(381)},
                            .size = {decimal(369), decimal(373)},
                            .gravity = decimal(449)};
    // The negated comparison refuses NaN as well as 0 and less.
    if (source.TextureCount < 1 || source.TextureCount > MostTextures || !(source.TextureFps > 0)) return {};
    return source;
}

std::optional<FxSource> WithFrames(std::optional<FxSource> source, const std::string& folder) {
    for (int i = 0; source && i < source->TextureCount; ++i) {
        const std::string path = fmt::format("{}{:02}", folder, i);
        // Names run from 00 up. One missing picture gives up the whole source, so a returned one
        // has exactly TextureCount frames and none of them is null.
        if (source->frames.emplace_back(LoadFxPicture(path))) continue;
        Log::Warn("ZOMOBILE_ITEM_FX_FRAME_MISSING: {}", path);
        return {};
    }
    return source;
}

std::optional<FxSource> MainSource(const std::string& stem, const std::string& element) {
    // Bows read no bundle and get 7 pictures at 20 per second with the default look. Others read
    // one such as fire_sword0_1; for lightning the name in the bundle is spelled "lighting".
    return WithFrames(
        IsBow(stem) ? FxSource{.TextureCount = 7, .TextureFps = 20}
                    : TryReadSource((element == "lightning" ? "lighting" : element) + "_sword0_1", BoardPart),
        FolderOf(stem, element) + "/main/");
}

// Keyed by folder, so stems that share a folder share its frames. Adding to a std::map moves no
// other entry, so pointers that were handed out stay good.
LazyTable<std::map<std::string, ZoOfficialWeaponFx::UiFrames>> uiFrames;

}  // namespace

SceneObject* ZoOfficialWeaponFx::TryAttach(SceneObject& weapon, const std::string& stem,
                                           const std::string& element) {
    constexpr std::string_view SwordWithTail = "1_2741_00_0";
    if (!IsElement(element)) return nullptr;
    const FxMeshData* data = FxMeshData::Of(stem);
    if (!data) {
        Log::Warn("ZOMOBILE_ITEM_FX_SOURCE_MISSING: mesh={} data=False shader=True", stem);
        return nullptr;
    }
    Ref<Mesh> mesh;
    // The mesh stays null both for invalid data and after a DataError, so the one test below
    // handles both.
    try {
        if (data->Valid()) mesh = data->ToMesh();
    } catch (const DataError&) {
    }
    if (!mesh) {
        Log::Warn("ZOMOBILE_ITEM_FX_SOURCE_INVALID: {}", stem);
        return nullptr;
    }
    const auto main = MainSource(stem, element);
    if (!main) return nullptr;
    std::optional<FxSource> tail;
    // For this stem the tail is required: if it cannot be loaded, nothing is attached at all.
    if (stem == SwordWithTail) {
        tail = WithFrames(TryReadSource("lighting_sword_tail0_1", ParticlePart),
                          FolderOf(stem, element) + "/tail/");
        if (!tail) return nullptr;
    }

    RepeatFor(*mesh, main->frames);
    SceneObject& root = SceneObject::Make("ZoOfficial_" + element + "_FX", &weapon);
    // Sits on the root, so that hiding the glow takes the tails below it along.
    root.Add<ZoItemGlowSwitch>();
    auto& animator = root.Add<ZoOfficialWeaponFxAnimator>();
    animator.Configure("ElementPass_", IsBow(stem) ? 1 : 3, mesh, main->Look, main->frames, main->TextureFps,
                       false);
    if (tail) {
        std::vector<Ref<ParticleSystem>> systems;
        for (const char* name : {"QestrelClientTail_0", "QestrelClientTail_1"}) {
            auto& system = BudgetedParticles::Make(SceneObject::Make(name, &root), FxMaterial(tail->Look),
                                                   tail->frames[0]);
            system.settings = tail->Particles;
            // Has to follow the copy of the settings, which replaces the shape as well.
            system.settings.shape = {
                .kind = EmitterShape::Kind::Box, .position = mesh->Box().center, .size = mesh->Box().extents};
            system.Play();
            systems.emplace_back(&system);
        }
        animator.SetTails(std::move(systems), tail->frames, tail->TextureFps);
    }
    Log::Info("ZOMOBILE_ITEM_FX: client FXB {} {} main={}fps {}", element, stem, main->TextureFps,
              tail ? "qestrel-tail=2" : "exact-mesh-only");
    return &root;
}

const ZoOfficialWeaponFx::UiFrames* ZoOfficialWeaponFx::TryGetUiFrames(const std::string& stem,
                                                                       const std::string& element) {
    if (stem.empty() || !IsElement(element) || !FxMeshData::Of(stem)) return nullptr;
    const std::string folder = FolderOf(stem, element);
    if (auto known = uiFrames->find(folder); known != uiFrames->end()) return &known->second;
    // A failure is not kept, so the next call for that folder tries to load again.
    const auto source = MainSource(stem, element);
    return source ? &((*uiFrames)[folder] = {source->frames, source->TextureFps}) : nullptr;
}

}  // namespace ZoMobile
