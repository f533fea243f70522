/*
 * Replaces the materials of a model by copies that are drawn solid or cut out, not blended. The
 * copies are in one table for all models, by the id of their source, so equal sources share a
 * copy. It goes when its last user is destroyed.
 */
#include "character/surface_materials.h"

#include <algorithm>
#include <unordered_map>

#include "engine/draw/renderers/renderer.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

namespace {

constexpr int LastSolidOrder = 2999;
constexpr float CutOff = 0.2f;

struct SharedSurface {
    Ref<Material> material;
    int users = 0;
};
/// By the material that a copy was made from.
std::unordered_map<std::uint64_t, SharedSurface>& Shared() {
    static std::unordered_map<std::uint64_t, SharedSurface> shared;
    return shared;
}

void SetIfKnown(Material& material, Property property, float value) {
    if (material.Has(property)) material.Set(property, value);
}

}  // namespace

void ZoCleanSurfaceMaterials::Apply(SceneObject* model) {
    if (!model) return;
    auto& surfaces = model->GetOrAdd<ZoCleanSurfaceMaterials>();
    // A second run would take the copies for sources and copy them again.
    if (surfaces.applied_) return;
    surfaces.applied_ = true;
    for (Renderer* renderer : model->AllBelow<Renderer>(Among::All)) {
        auto materials = renderer->Materials();
        for (Ref<Material>& material : materials)
            if (material) material = surfaces.Retain(material);
        renderer->SetMaterials(std::move(materials));
    }
}

Ref<Material> ZoCleanSurfaceMaterials::Retain(const Ref<Material>& source) {
    SharedSurface& shared = Shared()[source.Id()];
    if (!shared.material) {
        shared.material = source->Copy();
        shared.material->name += "_CleanSolid";
        Configure(*shared.material);
    }
    // A model counts once per source, however many renderers use it, which matches the single
    // decrement in OnDestroyed.
    if (std::find(sources_.begin(), sources_.end(), source.Id()) == sources_.end()) {
        sources_.push_back(source.Id());
        ++shared.users;
    }
    return shared.material;
}

void ZoCleanSurfaceMaterials::Configure(Material& material) {
    const bool cut = material.Has("_AlphaClip") && material.Number("_AlphaClip") > 0.5f;
    // Must be worked out before the lines below overwrite the keyword it reads. Order 3000 is past
    // the limit, so such a material becomes cut out.
    const bool opaque =
        material.Order() <= LastSolidOrder && !material.Keyword("_SURFACE_TYPE_TRANSPARENT") && !cut;
    for (const char* property :
         {"_Cull", "_CullMode", "_OpaqueCullMode", "_TransparentCullMode", "_Surface", "_Blend"})
        SetIfKnown(material, property, 0);
    SetIfKnown(material, "_SrcBlend", float(Blend::One));
    SetIfKnown(material, "_DstBlend", float(Blend::Zero));
    SetIfKnown(material, "_ZWrite", 1);
    material.SetKeyword("_SURFACE_TYPE_TRANSPARENT", false);
    material.SetKeyword("_ALPHATEST_ON", !opaque);
    if (opaque) {
        // The colour stays, but its alpha is set to 1.
        if (material.Has("_BaseColor"))
            material.Set("_BaseColor", Vec4(Vec3(material.Vector("_BaseColor")), 1));
        material.SetOrder(OpaqueOrder);
        return;
    }
    // What was blended now drops pixels by their alpha, with the low limit keeping most of a soft
    // edge.
    SetIfKnown(material, "_AlphaClip", 1);
    SetIfKnown(material, "alphaCutoff", CutOff);
    SetIfKnown(material, "_Cutoff", CutOff);
    material.SetOrder(CutOutOrder);
}

int ZoCleanSurfaceMaterials::SharedCount() { return int(Shared().size()); }

void ZoCleanSurfaceMaterials::OnDestroyed() {
    for (std::uint64_t source : sources_)
        if (auto shared = Shared().find(source); shared != Shared().end() && --shared->second.users == 0)
            Shared().erase(shared);
    sources_.clear();
}

}  // namespace ZoMobile
