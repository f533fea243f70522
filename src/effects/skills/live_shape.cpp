/*
 * Draws one shape part of an effect as a small tree: a motion root below the part's own object,
 * and one renderer for each piece below that. Spawn takes a matching shape from the pool or builds
 * one, and Init readies it in both cases. OnAfterAnimation then asks Advance for the age, places
 * and turns the object, lets PlayMotion set the motion root from the key tracks, and gives each
 * piece its picture and alpha. Pieces and renderers are matched by index alone, so the two lists
 * must keep the same order.
 */
#include "effects/skills/live_shape.h"

#include <algorithm>

#include "base/measuring/timing.h"
#include "base/text.h"
#include "engine/draw/renderers/board_renderer.h"

namespace ZoMobile {

LiveShape* LiveShape::Spawn(const PartLaunch& launch) {
    const auto& part = launch.part;
    auto shape = FxShape::Of(part.ShapeKey);
    if (!shape) return nullptr;
    FxPool& pool = FxPools::Current().shapes;
    // The extra data is part of the key because its blend codes go into the materials when the
    // shape is built. Reuse under the shape key alone could draw with another part's blending.
    const FxPool::Key key{part.ShapeKey, part.Extra.get()};
    LiveShape* live = pool.Take<LiveShape>(key);
    if (!live) {
        live = &pool.Make<LiveShape>("ZO_SkillShape_" + part.ShapeKey, key);
        live->motionRoot_ = &SceneObject::Make("SourceShapeMotion", &live->Owner());
        for (const FxShape::Part& piece : shape->parts) {
            SceneObject& object = SceneObject::Make("ShapePart", live->motionRoot_.Get());
            object.SetLocalPosition(piece.Pivot);
            const FxLook look = part.Extra ? FxLook{BlendOfCode(part.Extra->sourceBlend),
                                                    BlendOfCode(part.Extra->destinationBlend)}
                                           : piece.Look;
            live->renderers_.emplace_back(&BoardRenderer::Make(object, FxMaterial(look), piece.Geometry));
        }
        // Moved only here, since the loop above still reads the pieces. A shape from the pool
        // keeps the one it was built with.
        live->shape_ = std::move(shape);
    }
    live->Init(launch);
    return live;
}

void LiveShape::Init(const PartLaunch& launch) {
    // A duration of 0 or less becomes 0.75 seconds, and a longer one is cut at 60.
    Begin(launch, launch.duration > 0 ? std::min(launch.duration, 60.0f) : 0.75f);
    keyedOffset_ = ContainsIgnoringCase(launch.part.ShapeKey, "vote_2009") ? Vec3(0) : launch.offset;
    // Nothing shows until the first update has chosen pictures, or a reused shape would flash the
    // last ones of its former life.
    for (const auto& renderer : renderers_) renderer->SetEnabled(false);
}

void LiveShape::OnAfterAnimation() {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::FxShapes);
    const auto age = Advance();
    if (!age) return;
    const Quat turn = Turn();
    Owner().SetPosition(PlaceAt(*age, *age / life_, turn));
    if (std::ranges::all_of(renderers_, [](const auto& renderer) { return renderer->Hidden(); })) return;

    // A shape that travels by keys spins around itself, any other around the place of the effect.
    const Quat spin = TurnEuler(VectorOf(Extra().rotationVelocity) * *age);
    // With position keys the spin goes to the motion root, below the turned object; otherwise the
    // object itself takes it. It is applied in one of the two places, never in both.
    const bool travels = shape_->motion && shape_->motion->posKey.Runs(3);
    Owner().SetRotation(turn * rotation_ * (travels ? NoTurn : spin));
    if (shape_->motion) PlayMotion(*shape_->motion, *age, travels ? spin : NoTurn);
    for (std::size_t i = 0; i < renderers_.size(); ++i) {
        const FxShape::Part& piece = shape_->parts[i];
        BoardRenderer& renderer = *renderers_[i];
        renderer.SetEnabled(true);
        renderer.picture = piece.Frames[FrameAt(*age, piece.Fps, piece.Frames.size())];
        renderer.color.a = FadeAt(*age, life_, Extra().fadeIn, Extra().fadeOut);
    }
}

void LiveShape::PlayMotion(const KeyedPlacement& motion, float age, const Quat& spin) {
    const ZoSkillFxPartExtra& extra = Extra();
    float frame = age * extra.meshFps, last = 0;
    for (const KeyTrack* track : {&motion.posKey, &motion.rotKey, &motion.scaleKey})
        if (track->n >= 1) last = std::max(last, track->Frames(track->n - 1));
    // The last key of the longest track ends the motion. At age 2 with 30 frames a second the
    // frame is 60; if the last key is at 40, a loop goes on from 20 and other shapes stay at 40.
    if (last > 0) frame = extra.meshLoop ? Wrapped(frame, last) : std::min(frame, last);

    const Quat rest = RotationOf(motion.rot);
    const Vec3 size =
        motion.scaleKey.Runs(3) ? motion.scaleKey.Vector(frame, motion.RestScale()) : motion.RestScale();
    const Vec3 grown = VectorOf(extra.unitScale, Vec3(1)) +
                       Travelled(VectorOf(extra.scaleVelocity), VectorOf(extra.scaleAcceleration), age);
    motionRoot_->SetLocalPosition(motion.posKey.Runs(3) ? motion.posKey.Vector(frame, Vec3(0)) - keyedOffset_
                                                        : Vec3(0));
    motionRoot_->SetLocalRotation(spin *
                                  (motion.rotKey.Runs(4) ? motion.rotKey.Rotation(frame, rest) : rest));
    // Growth is held at 0 or above, since a shrinking shape would otherwise turn inside out and
    // grow again.
    motionRoot_->SetLocalScale(size * glm::max(grown, Vec3(0)));
}

}  // namespace ZoMobile
