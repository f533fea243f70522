/*
 * Builds the marker for a selected target and moves it after each animation step. The ring is
 * drawn by the marker's own object, the board is its child, and the arrow is an object of its own.
 * Materials and the meshes of board and arrow are shared, while each marker has its own ring mesh,
 * since its corners are rewritten to fit the ground. Create measures the target, builds the parts
 * and runs the first update. Once the target is gone, the next update destroys the marker, and
 * OnDestroyed takes the arrow along.
 */
#include "control/targets/target_marker.h"

#include <algorithm>
#include <cmath>

#include "actors/local_player.h"
#include "base/clock.h"
#include "content/content_resources.h"
#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/physics/collider.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

constexpr float AboveGround = 0.1f;                                // metres
// The board is scaled by the height too, so its lower edge sits almost exactly at that height:
// 1.0908 - 0.0908 = 1. For 2.6 m its centre is at about 2.84 m and it reaches 0.24 m up and down.
constexpr float BoardPivot = 1.0907582f, BoardHalfSize = 0.0908f;  // of the height, and of the size
constexpr float ArrowFrom = 2.2f;                                  // metres to the target

/// Light that is added to what is there; none without its picture.
Ref<Material> Glow(const char* name, const char* picture, Color color) {
    const auto texture = ZoContentResources::Load<Texture>(picture);
    const auto material = texture ? Material::Make("Effect") : nullptr;
    if (!material) return nullptr;
    // Without clamping, filtering at the border would mix in the opposite edge of the picture.
    texture->wrap = TextureWrap::Clamp;
    material->name = name;
    material->Set("_MainTex", texture);
    material->Set("_Color", color);
    material->Set("_SrcBlend", float(Blend::One));
    material->Set("_DstBlend", float(Blend::One));
    material->SetOrder(3005);
    return material;
}

struct Looks {
    Ref<Material> ring, board, arrow;

    /// Shared by all markers.
    static const Looks* Get() {
        // What could not be made stays null and is tried again at the next call, so one early
        // failure is not final. The arrow may be missing; ring and board may not.
        static Looks looks;
        if (!looks.ring)
            looks.ring =
                Glow("ZO Target Ground Ring", "ZoTargetSymbol/target_symbol_plane", {0.45f, 0.8f, 1.6f, 1});
        if (!looks.board)
            looks.board = Glow("ZO Target Head Marker", "ZoTargetSymbol/target_symbol", Color(1));
        if (!looks.arrow && (looks.arrow = Material::Make("Sprites/Default"))) {
            looks.arrow->name = "ZO Target Direction Arrow";
            looks.arrow->SetOrder(3004);
        }
        return looks.ring && looks.board ? &looks : nullptr;
    }
};

// The two triangles share the edge between corners 1 and 2, so the corners have to come in zigzag
// order, not around the square. LieOnGround rewrites only the positions and must keep to that
// order.
Ref<Mesh> Square(const std::array<Vec3, 4>& corners) {
    return Mesh::Make({.vertices = {corners.begin(), corners.end()},
                       .uvs = {{0, 1}, {0, 0}, {1, 1}, {1, 0}},
                       .indices = {0, 1, 2, 2, 1, 3}});
}

const Ref<Mesh>& Board() {
    constexpr float h = BoardHalfSize;
    static const Ref<Mesh> mesh = Square({Vec3(-h, -h, 0), {-h, h, 0}, {h, -h, 0}, {h, h, 0}});
    return mesh;
}

/// Brightest at its tip, which points forward.
const Ref<Mesh>& Arrow() {
    constexpr Color bright(1, 0.85f, 0.25f, 0.95f), faint(1, 0.45f, 0.1f, 0.55f);
    // Six points in the horizontal plane form an open chevron, with its tip at z = 0.55 and its
    // notch at 0.26. Scaled by 1.4 in Create, it is 0.77 m long.
    static const Ref<Mesh> mesh = Mesh::Make(
        {.vertices =
             {{0, 0, 0.55f}, {-0.42f, 0, 0}, {-0.2f, 0, 0}, {0, 0, 0.26f}, {0.2f, 0, 0}, {0.42f, 0, 0}},
         .tints = {bright, faint, faint, bright, faint, faint},
         .indices = {0, 5, 4, 0, 4, 3, 0, 3, 2, 0, 2, 1}});
    return mesh;
}

void Draw(SceneObject& object, Ref<Mesh> mesh, const Ref<Material>& material) {
    auto& renderer = object.Add<MeshRenderer>();
    renderer.mesh = std::move(mesh);
    renderer.SetMaterial(material);
    renderer.castsShadows = renderer.receivesShadows = false;
}

// The fallback serves places where the terrain has no height to give.
float GroundAt(float x, float z, float otherwise) {
    float height = 0;
    return WorldGround::TryGetHeight(x, z, height) ? height : otherwise;
}

}  // namespace

SceneObject* ZoTargetSymbol::Create(SceneObject& target) {
    const Looks* looks = Looks::Get();
    if (!looks) return nullptr;
    SceneObject& object = SceneObject::Make("SelectedTargetSymbol");
    auto& marker = object.Add<ZoTargetSymbol>();
    marker.selected_ = &target;
    // Has to come before the board is placed and scaled, since both use the measured size.
    marker.Measure();
    // All four corners are still zero; this call fixes only the triangles and picture coordinates,
    // and the first update sets the positions.
    marker.ring_ = Square({});
    Draw(object, marker.ring_, looks->ring);

    SceneObject& board = SceneObject::Make("HeadMarker", &object);
    board.SetLocalPosition({0, marker.height_ * BoardPivot, 0});
    board.SetLocalScale({marker.diameter_, marker.height_, marker.diameter_});
    Draw(board, Board(), looks->board);
    marker.board_ = &board;

    if (looks->arrow) {
        // It has no parent because it follows the own character and not the target. For the same
        // reason it does not go with the marker and is destroyed by hand.
        SceneObject& arrow = SceneObject::Make("TargetDirectionArrow");
        arrow.SetLocalScale(Vec3(1.4f));
        Draw(arrow, Arrow(), looks->arrow);
        marker.arrow_ = &arrow;
    }
    // Puts all parts in place at once, so they are not seen at their starting positions first.
    marker.OnAfterAnimation();
    return &object;
}

// Without a capsule the default sizes remain. A radius of 0.3 and a height of 1.8 at scale 1 give
// a diameter of 0.8, the least allowed, and a height of 2.34. The absolute scale keeps mirrored
// objects from getting negative sizes.
void ZoTargetSymbol::Measure() {
    const auto* body = selected_->Get<CapsuleCollider>();
    if (!body) return;
    const Vec3 scale = glm::abs(selected_->WorldScale());
    diameter_ = std::max(2 * body->Radius() * std::max(scale.x, scale.z), 0.8f);
    height_ = 1.3f * std::max(body->Height() * scale.y, 1.0f);
}

void ZoTargetSymbol::OnAfterAnimation() {
    if (!selected_) return Owner().Destroy();
    const Vec3 at = selected_->Position();
    LieOnGround({at.x, GroundAt(at.x, at.z, at.y), at.z});
    PointFromPlayer();
    FaceCamera();
}

/// Its corners follow the slope.
void ZoTargetSymbol::LieOnGround(Vec3 center) {
    Owner().SetPosition(center);
    // The ring breathes by 6 percent: for a diameter of 1.1 the half side swings between about
    // 0.93 and 1.05 m.
    const float half = diameter_ * 0.9f * (1 + 0.06f * std::sin(4 * Clock::Time()));
    ring_->Rewrite([&](MeshData& mesh) {
        constexpr Vec2 corners[] = {{1, 1}, {1, -1}, {-1, 1}, {-1, -1}};
        for (std::size_t i = 0; i < 4; ++i) {
            const Vec2 away = corners[i] * half;
            const float ground = GroundAt(center.x + away.x, center.z + away.y, center.y);
            // Vertices are relative to the marker, which stands at the centre, hence the
            // subtraction. A corner where the ground is 0.5 m higher gets a local height of 0.6.
            mesh.vertices[i] = {away.x, ground + AboveGround - center.y, away.y};
        }
    });
}

void ZoTargetSymbol::PointFromPlayer() {
    if (!arrow_) return;
    const LocalPlayer* player = LocalPlayer::Find();
    const Vec3 from = player ? player->Owner().Position() : Vec3(0);
    const Vec3 way(selected_->Position().x - from.x, 0, selected_->Position().z - from.z);
    // Besides hiding a needless arrow, the least distance makes sure that there is a direction to
    // normalize below.
    const bool shown = player && selected_ != &player->Owner() && glm::length(way) > ArrowFrom;
    if (arrow_->Active() != shown) arrow_->SetActive(shown);
    if (!shown) return;
    const Vec3 direction = Normalized(way);
    const Vec3 at = from + direction * (1.15f + 0.12f * std::sin(5 * Clock::Time()));
    // Lies 0.03 m higher than the ring, so the two do not share a plane where they overlap.
    arrow_->SetPosition({at.x, GroundAt(at.x, at.z, from.y) + AboveGround + 0.03f, at.z});
    arrow_->SetRotation(LookRotation(direction));
}

void ZoTargetSymbol::FaceCamera() {
    const Camera* camera = ZoClientContext::Camera();
    if (!camera || !board_) return;
    const Vec3 way = camera->Owner().Position() - board_->Position();
    // Height is left out so that the board stays upright. With the camera straight above there is
    // no direction left, and the board keeps its last rotation.
    if (way.x * way.x + way.z * way.z > 0.0001f) board_->SetRotation(LookRotation({way.x, 0, way.z}));
}

void ZoTargetSymbol::OnDestroyed() {
    if (arrow_) arrow_->Destroy();
}

}  // namespace ZoMobile
