/*
 * Places the boards and meshes of cosmetics for a given moment. TickCosmetic first brings the
 * player's own node in line with the actor and then ticks the parts. PoseCosmetic works out each
 * place afresh from the seconds passed, with no sum kept between frames; it hands meshes to
 * PoseMesh and turns boards towards the camera.
 */
#include <algorithm>

#include "effects/bundles/fx_player.h"
#include "engine/draw/camera.h"

namespace ZoMobile {

// How the boards and meshes of cosmetics are placed.

namespace {

void PoseMesh(const ZoQ5FxBundle::Part& part, SceneObject& node, Vec3 place, float t) {
    const auto& own = *part.Cosmetic;
    const auto& shape = *own.shape;
    float frame = own.meshFps * t;
    // The longest of the three tracks sets the loop. With 20 keys at 10 frames a second, 2.5
    // seconds give frame 25, which wraps to 5.
    if (const int keys = std::max({shape.posKey.n, shape.rotKey.n, shape.scaleKey.n});
        own.meshLoop && keys > 1)
        frame = Wrapped(frame, float(keys));
    const Quat turn = shape.rotKey.Rotation(frame, RotationOf(shape.rot));
    const Vec3 scale = shape.scaleKey.Vector(frame, shape.RestScale());
    // The files are made for a growth with the cube of the time.
    const Vec3 grow = glm::max(part.MeshScale + own.scaleVel * t + own.scaleAcc * (15 * t * t * t), Vec3(0));
    // The spin is applied outside the keyed turn and also to the keyed place, so the mesh circles
    // its place as it spins. Growth is held at zero or above, so it cannot turn the mesh inside
    // out.
    const Quat spin = TurnXyz(part.RotationVelocity * t);
    const Vec3 keyed = shape.posKey.Vector(frame, own.pos) + turn * (scale * VectorOf(shape.pivot));
    node.SetLocalPosition(place + grow * (spin * keyed));
    node.SetLocalRotation(spin * turn);
    node.SetLocalScale(scale * grow);
}

}  // namespace

void ZoQ5FxPlayer::TickCosmetic(const SceneObject& actor) {
    cosmeticAnchorDriven_ = true;
    Owner().SetLocalPosition(Vec3(0));
    Owner().SetRotation(actor.Rotation());
    const Vec3 above = Owner().Parent() ? Owner().Parent()->WorldScale() : Vec3(1);
    // The parent's scale is divided out so that the actor's is what remains: an actor at 2 under a
    // parent at 4 gives 0.5. The small least value avoids dividing by zero.
    const Vec3 scale = actor.WorldScale() / glm::max(glm::abs(above), Vec3(1e-4f));
    if (scale != Owner().LocalScale()) Owner().SetLocalScale(scale);
    TickParts();
}

void ZoQ5FxPlayer::PoseCosmetic(const Part& part, SceneObject& node, float seconds, const Camera* camera) {
    constexpr float NearestToCamera = 0.6f;
    const auto& own = *part.Cosmetic;
    const Vec3 place = own.pos + Travelled(own.vel, own.acc, seconds);
    // A mesh whose shape is absent goes on below and is posed as a board.
    if (part.Type == ZoQ5FxBundle::Mesh && own.shape) return PoseMesh(part, node, place, seconds);

    node.SetLocalPosition(place);
    const Vec2 size = part.BoardSize + Travelled(part.BoardScaleVelocity, part.BoardScaleAccel, seconds);
    node.SetLocalScale(Vec3(glm::max(size, Vec2(0)), 1));
    // Without a camera the board still has its place and size, and keeps the turn it had.
    if (!camera) return;
    const Vec3 eye = camera->Owner().Position(), flat(1, 0, 1);
    if (const float away = glm::distance(eye, node.Position()); own.radius != 0 && away > 1e-4f) {
        // Draws the board towards the eye by its radius, but not nearer than 0.6. With a radius of
        // 1 and a distance of 1.2 it moves 0.6; at 0.5 it stays. Boards that turn about Y alone
        // keep their height.
        const float pull = std::min(own.radius, std::max(away - NearestToCamera, 0.0f));
        node.SetPosition(node.Position() +
                         (eye - node.Position()) * (pull / away) * (own.rotY ? flat : Vec3(1)));
    }
    Quat look = camera->Owner().Rotation();
    if (own.rotY) {
        const Vec3 away = (node.Position() - eye) * flat;
        // Straight above or below the eye there is no level direction to face, so the last turn
        // stays.
        if (glm::dot(away, away) <= 1e-4f) return;
        look = LookRotation(away);
    }
    // Read from the right: the board's own turn, then its spin about the forward axis, then the
    // turn to the camera. Another order would tilt the spin axis.
    node.SetRotation(look * glm::angleAxis(own.boardSpin * seconds, ForwardAxis) * own.boardRotation);
}

}  // namespace ZoMobile
