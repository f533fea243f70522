/*
 * Switches classic ground between its own renderers and baked, cheaper copies. Register adds the
 * component to terrain roots as scenes load, and OnCreated notes the classic renderers with their
 * materials. Apply decides from the settings which side is seen, and starts Build the first time
 * the fast one is wanted. Build makes the copies over several frames below one holder object. A
 * source and its copy form a Piece, of which Show enables at most one.
 */
#include "world/terrain/fast/ground_fast.h"

#include "base/numbers.h"
#include "engine/scene/scene.h"
#include "quality/automatic/hd_auto.h"
#include "quality/performance_settings.h"
#include "world/terrain/fast/ground_bake.h"
#include "world/terrain/terrain_marker.h"

namespace ZoMobile {

static bool IsClassic(const MeshRenderer* renderer) {
    const auto material = renderer ? SharedMaterial(*renderer) : nullptr;
    return material && material->Look().name == ZoGroundFast::ClassicShader;
}

void ZoGroundFast::Register() {
    static Subscription loads;
    lastError_.clear();
    // Ends the earlier subscription, so that a second call does not leave two.
    loads.End();
    loads = Scenes::OnLoaded.Subscribe([](Scene& scene, LoadMode) {
        // Walks a copy of the roots, because adding the component can start Build, which moves a
        // new object into this scene.
        for (SceneObject* root : std::vector(scene.Roots().begin(), scene.Roots().end()))
            if (root->Get<WorldTerrainMarker>() &&
                std::ranges::any_of(root->AllBelow<MeshRenderer>(Among::All), IsClassic))
                root->GetOrAdd<ZoGroundFast>();
    });
}

void ZoGroundFast::OnCreated() {
    for (MeshRenderer* renderer : Owner().AllBelow<MeshRenderer>(Among::All))
        if (IsClassic(renderer) && renderer->mesh) grounds_.push_back({renderer, SharedMaterial(*renderer)});
    Listen(ZoPerformanceSettings::Changed, [this] { Apply(); });
    Listen(ZoHdAuto::Changed, [this] { Apply(); });
}

void ZoGroundFast::OnEnabled() {
    if (holder_) holder_->SetActive(true);
    Apply();
}

void ZoGroundFast::OnDisabled() {
    if (holder_) holder_->SetActive(false);
    Apply();
}

void ZoGroundFast::OnDestroyed() {
    // The holder is not made below the owner, so it has to be destroyed here.
    if (holder_) holder_->Destroy();
}

void ZoGroundFast::Apply() {
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    const bool wanted = Running() && options.groundFast && ZoHdAuto::Hd(options) == 0;
    if (wanted == active_) return;
    active_ = wanted;
    // At the first switch there are no pieces yet; those that Build adds later are shown by
    // AddPiece as active_ stands by then.
    for (const Piece& piece : pieces_) Show(piece);
    if (wanted && !std::exchange(begun_, true)) Start(Build());
}

void ZoGroundFast::Show(const Piece& piece) const {
    if (piece.source) piece.source->SetEnabled(piece.wasEnabled && !active_);
    if (piece.drawn) piece.drawn->SetEnabled(piece.wasEnabled && active_);
}

Routine ZoGroundFast::Build() {
    lastError_.clear();
    const Shader* shader = Shader::Named("ZoGroundFast/ZoGroundFast");
    if (!shader) {
        lastError_ = "shader yok ya da desteklenmiyor";
        co_return;
    }
    holder_ = &SceneObject::Make("ZoGroundFast");
    Scenes::Move(*holder_, Owner().InScene());
    std::unordered_map<Ref<Material>, Ref<Material>> baked;
    for (const auto& ground : std::exchange(grounds_, {})) {
        if (!ground.renderer) continue;
        const Material& classic = *ground.original;
        try {
            const auto [material, fresh] = baked.try_emplace(ground.original);
            // When CreateMaterial throws, its entry stays in the map with no material, so later
            // grounds with the same one are skipped below instead of trying the bake again.
            if (fresh) material->second = GroundBake::CreateMaterial(classic, *shader);
            if (!material->second) continue;
            AddPiece(*ground.renderer,
                     GroundBake::CreateMesh(*ground.renderer->mesh, *classic.Picture("_TileIndex"),
                                            RoundToInt(classic.Number("_ValidTileCount"))),
                     material->second);
        } catch (const DataError& error) {
            // Only this ground stays classic; the loop goes on with the others, and the last
            // reason is the one kept.
            lastError_ = error.what();
            continue;
        }
        if (pieces_.size() % ChunksPerFrame == 0) co_await NextFrame();
    }
    if (pieces_.empty() && lastError_.empty()) lastError_ = "uygun zemin parçası yok";
}

void ZoGroundFast::AddPiece(MeshRenderer& source, Ref<Mesh> mesh, Ref<Material> material) {
    const SceneObject& from = source.Owner();
    SceneObject& object = SceneObject::Make(from.Name() + " (Fast)", holder_.Get());
    object.SetLayer(from.Layer());
    object.SetPosition(from.Position());
    object.SetRotation(from.Rotation());
    object.SetLocalScale(from.WorldScale());
    auto& drawn = object.Add<MeshRenderer>();
    drawn.mesh = std::move(mesh);
    drawn.SetMaterial(std::move(material));
    drawn.castsShadows = source.castsShadows;
    drawn.receivesShadows = source.receivesShadows;
    // Whether the source was enabled is taken before Show may turn it off. A source that was off
    // at the bake keeps both sides off.
    Show(pieces_.emplace_back(Piece{&source, &drawn, source.Enabled()}));
}

}  // namespace ZoMobile
