
/*
 * Throws the sparks of an effect's tail from random points within the weapon's mesh. Configure
 * copies the part's numbers into a SparkRenderer on the same object and has to come first; until
 * then OnAfterAnimation does nothing. Afterwards every call of OnAfterAnimation moves the living
 * sparks, and once the delay has passed Emit adds a burst to them.
 */
#include "base/numbers.h"
#include "effects/weapons/sparks.h"
#include "effects/weapons/weapon_shell.h"
#include "effects/weapons/weapon_tails.h"

namespace ZoMobile {

void ZoFarholtTailFx::Configure(const ZoFarholtItemFxSource::Part& part, const Bounds& bounds,
                                const Frames& textures, bool dependent) {
    constexpr int MostSparks = 100;
    constexpr float AtlasBorder = 4;  // texels around each frame
    part_ = part;
    bounds_ = bounds;
    // Extents of 0.5 in y and 0.25 in z give 1.4 * 0.75 = 1.05. The floor keeps a flat box from
    // shrinking the sparks to nothing.
    scale_ = dependent ? std::max(0.7f * 2 * (bounds.extents.y + bounds.extents.z), 0.01f) : 1;
    auto& sparks = SparkRenderer::Make(Owner(), part.Look(), part.colors);
    sparks.capacity = std::size_t(Clamp(part.num, 1, MostSparks));
    sparks.winding = part.prot;
    sparks.spin = part.texRot;
    sparks.gravity = part.grav;
    sparks.growth = {part.svx, part.svy};
    sparks.fadeIn = part.fadeIn;
    sparks.fadeOut = part.fadeOut;
    sparks.framesPerSecond = part.texFps;
    const Ref<Texture> atlas = ZoFarholtItemFxSource::TailAtlas(part);
    for (const Ref<Texture>& texture : textures) {
        if (!atlas) {
            sparks.frames.push_back({texture});
            continue;
        }
        const Vec2 cell = textures[0]->Size(), all = atlas->Size();
        const float left = (cell.x + 2 * AtlasBorder) * float(sparks.frames.size());
        // Half a texel in from each edge, so that filtering does not pick up the border. With
        // cells 64 wide, the second frame starts at 72 + 4 + 0.5 = 76.5 texels and is 63 wide.
        const Vec2 corner = (Vec2(left, 0) + AtlasBorder + 0.5f) / all, size = (cell - 1.0f) / all;
        sparks.frames.push_back({atlas, {corner.x, corner.y, size.x, size.y}});
    }
    // Fills the waiting time in advance, so that the first burst does not have to sit out the
    // delay.
    sparks.MakeDue(std::max(part.createDelay, 0.0f));
    sparks_ = &sparks;
}

void ZoFarholtTailFx::OnAfterAnimation() {
    if (sparks_ && sparks_->Due(sparks_->Step(), std::max(part_.createDelay, 0.001f))) Emit();
}

void ZoFarholtTailFx::Emit() {
    constexpr int Gathering = 2;
    const Vec3 origin = TransformPoint(Owner().ToWorld(), PointWithin(bounds_) + SourceVector(part_.pos));
    const Vec3 low = SourceVector(part_.minR) * scale_, high = SourceVector(part_.maxR) * scale_;
    const Vec3 way = Normalized(SourceVector(part_.dir)), axis = way == Vec3(0) ? -ForwardAxis : way;
    const Quat turn = FromTo(-ForwardAxis, axis);
    const auto within = SparkRenderer::Within;
    for (int i = 0; i < std::max(part_.numCreate, 1) && sparks_->HasRoom(); ++i) {
        const Vec3 offset =
            turn * Vec3(within({low.x, high.x}), within({low.y, high.y}), within({low.z, high.z}));
        // Gathering sparks head for one common point, at a pace that scale_ does not change; the
        // others leave in a cone around the axis.
        const Vec3 speed =
            part_.emit == Gathering
                ? Normalized(turn * SourceVector(part_.gather) - offset)
                : turn * SparkRenderer::InCone(std::max(part_.angle, 0.0f), WholePart(part_.angle)) * scale_;
        sparks_->Throw({.origin = origin,
                        .offset = offset,
                        .speed = speed * part_.pvel,
                        .axis = axis,
                        .life = part_.plife.size() < 2 ? 0.1f : within(PairOf(part_.plife)),
                        .size = part_.size.size() < 2 ? 0.1f : within(PairOf(part_.size)) * scale_});
    }
}

}  // namespace ZoMobile
