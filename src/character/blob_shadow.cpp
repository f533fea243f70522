/*
 * Lays a dark, soft-edged quad just above an actor's origin and keeps it flat and equally wide
 * while the actor turns, leans or changes size. Attach adds the component once, OnCreated hangs
 * the quad below the actor, and OnAfterAnimation refits it to the pose. Mesh and material are
 * shared, so a change to either shows under all actors.
 */
#include "character/blob_shadow.h"

#include <cmath>

#include "base/numbers.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"

namespace ZoMobile {

namespace {

constexpr float Width = 1.1f, AboveGround = 0.05f, SmallestScale = 0.001f;  // metres
constexpr int ShadowOrder = 2950;

Ref<Texture> MakePicture() {
    constexpr int size = 64;
    constexpr float darkest = 150;
    Bytes pixels;
    for (int row = 0; row < size; ++row)
        for (int column = 0; column < size; ++column) {
            // Maps pixel centres to -1 to 1: column 0 lies at 0.5 / 64 * 2 - 1, about -0.98. The
            // alpha falls with the square of the nearness, so halfway to the rim it is 150 * 0.25,
            // cut to 37, and the corners clamp to 0.
            const Vec2 place = (Vec2(float(column), float(row)) + 0.5f) / float(size) * 2.0f - 1.0f;
            const float near = Clamp01(1 - std::hypot(place.x, place.y));
            pixels.insert(pixels.end(), {0, 0, 0, std::uint8_t(darkest * near * near)});
        }
    auto picture = Texture::Make(size, size, std::move(pixels));
    picture->name = "ZoBlobShadow";
    picture->ReleasePixels();
    return picture;
}

}  // namespace

void ZoBlobShadow::Attach(SceneObject* actor) {
    if (actor) actor->GetOrAdd<ZoBlobShadow>();
}

Ref<Material> ZoBlobShadow::SharedMaterial() {
    static Ref<Material> material;
    // Made at the first call that succeeds; after a failure the next call tries again.
    if (!material && (material = Material::Make("Effect"))) {
        material->name = "ZoBlobShadow";
        material->Set("_MainTex", MakePicture());
        material->Set("_SrcBlend", float(Blend::SourceAlpha));
        material->Set("_DstBlend", float(Blend::OneMinusSourceAlpha));
        material->SetOrder(ShadowOrder);
    }
    return material;
}

Ref<Mesh> ZoBlobShadow::Quad() {
    static const Ref<Mesh> quad = [] {
        auto mesh =
            Mesh::Make({.vertices = {{-0.5f, -0.5f, 0}, {0.5f, -0.5f, 0}, {0.5f, 0.5f, 0}, {-0.5f, 0.5f, 0}},
                        .uvs = {{0, 0}, {1, 0}, {1, 1}, {0, 1}},
                        .indices = {0, 2, 1, 0, 3, 2}});
        mesh->name = "ZoBlobShadowQuad";
        return mesh;
    }();
    return quad;
}

void ZoBlobShadow::OnCreated() {
    auto material = SharedMaterial();
    // Without a material blob_ stays null, and the later calls do nothing.
    if (!material) return;
    SceneObject& blob = SceneObject::Make("BlobShadow", &Owner());
    blob.SetLocalPosition({0, AboveGround, 0});
    blob.SetLocalRotation(FromEuler({90, 0, 0}));
    blob.SetLayer(Owner().Layer());
    auto& renderer = blob.Add<MeshRenderer>();
    renderer.mesh = Quad();
    renderer.SetMaterial(material);
    renderer.castsShadows = renderer.receivesShadows = false;
    blob_ = &blob;
}

void ZoBlobShadow::OnAfterAnimation() {
    if (!blob_) return;
    // Who stands upright takes it along as it is.
    const Quat turn = Owner().Rotation();
    const Vec3 scale = Owner().WorldScale();
    // With x and z near 0 the actor is only turned about its vertical axis, and such a turn leaves
    // the child flat.
    const bool upright = std::abs(turn.x) + std::abs(turn.z) < 1e-4f;
    // Skips the work only if the actor was upright at the last pass too and has kept its scale.
    // While it leans, each pass refits.
    if (upright && std::exchange(upright_, true) && std::exchange(scale_, scale) == scale) return;
    upright_ = upright;
    // Cancels the scale inherited from the actor: at scale 2 the quad gets 0.55, which is 1.1
    // metres again. The quad lies on its back, so its y runs along the actor's z. The lower bound
    // prevents a division by zero.
    blob_->SetLocalScale({Width / std::max(std::abs(scale.x), SmallestScale),
                          Width / std::max(std::abs(scale.z), SmallestScale), 1});
    // Set in world space with the actor's heading alone, so that its lean does not tilt the
    // shadow.
    blob_->SetRotation(FromEuler({90, ToEuler(Owner().Rotation()).y, 0}));
}

void ZoBlobShadow::OnDestroyed() {
    if (blob_) blob_->Destroy();
}

}  // namespace ZoMobile
