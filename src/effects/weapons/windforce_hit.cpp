/*
 * Shows a short burst of sparks where a Windforce hit lands, then removes itself. The parts are
 * read and checked once; Spawn makes one emitter for each of them, in the same order, and works
 * out when the last spark must be gone. OnAfterAnimation relies on that order to pair emitters
 * with parts, throws sparks while a part is alive and destroys the object at the end.
 */
#include "effects/weapons/windforce_hit.h"

#include "base/numbers.h"
#include "base/record.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "effects/weapons/sparks.h"
#include "effects/weapons/windforce_fx.h"

namespace ZoMobile {

namespace {

using Windforce = ZoFarholtWindforceFx;

struct HitPart {
    float life = 0;  ///< for so long it emits
    int maxParticles = 0, createCount = 0;
    // size and particleLife hold the two ends of a range; offset counts only if it has exactly
    // three numbers.
    Numbers size, particleLife, offset;
    // createDelay is the pause between bursts, and angle the full opening of the cone in degrees.
    float createDelay = 0, angle = 0, speed = 0, gravity = 0;
    float rotationSpeed = 0, textureRotationSpeed = 0, sizeSpeedX = 0, sizeSpeedY = 0;
    ColorCodes colors;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("life", life);
        field("maxParticles", maxParticles);
        field("createCount", createCount);
        field("size", size);
        field("particleLife", particleLife);
        field("offset", offset);
        field("createDelay", createDelay);
        field("angle", angle);
        field("speed", speed);
        field("gravity", gravity);
        field("rotationSpeed", rotationSpeed);
        field("textureRotationSpeed", textureRotationSpeed);
        field("sizeSpeedX", sizeSpeedX);
        field("sizeSpeedY", sizeSpeedY);
        field("colors", colors);
    }
};

std::vector<HitPart> ReadParts() {
    std::vector<HitPart> parts;
    if (auto file = ZoContentResources::Load<DataAsset>(std::string(Windforce::Root) + "windforce_hit")) {
        const JsonValue json = ParseJson(file->Text());
        JsonFieldReader{json}("parts", parts);
    }
    // One bad part refuses the whole file. The checks ensure that the ranges below have both their
    // ends and that no capacity comes from a negative number.
    for (const HitPart& part : parts)
        if (parts.size() > Windforce::MostEmitters || part.maxParticles < 0 ||
            part.maxParticles > Windforce::MostSparks || part.size.size() < 2 ||
            part.particleLife.size() < 2 || part.colors.empty())
            throw DataError("windforce_hit: sparks without a sound number, size, life or colour");
    return parts;
}
LazyTable<std::vector<HitPart>> parts{ReadParts};

}  // namespace

void ZoFarholtWindforceHitFx::Spawn(Vec3 position, const Quat& rotation) {
    const auto picture = LoadFxPicture(std::string(Windforce::Root) + "hit");
    // A missing file gives an empty list, so hits then simply show nothing.
    if (parts->empty() || !picture) return;
    SceneObject& object = SceneObject::Make("FarholtWindforceHitFX_32002");
    object.SetPosition(position);
    object.SetRotation(rotation);
    auto& hit = object.Add<ZoFarholtWindforceHitFx>();
    for (const HitPart& part : *parts) {
        auto& sparks = SparkRenderer::Make(object, {}, part.colors);
        sparks.capacity = std::size_t(part.maxParticles);
        sparks.winding = part.rotationSpeed;
        sparks.spin = part.textureRotationSpeed;
        sparks.gravity = part.gravity;
        sparks.growth = {part.sizeSpeedX, part.sizeSpeedY};
        sparks.frames = {{picture}};
        hit.emitters_.emplace_back(&sparks);
        // A part throws until its life is over, and its last spark may take the longest particle
        // life: 0.3 and 0.5 give 0.3 + 0.5 + 0.1 = 0.9 seconds. The part that takes longest
        // decides.
        hit.stopAfter_ = std::max(hit.stopAfter_, part.life + part.particleLife[1] + 0.1f);
    }
}

void ZoFarholtWindforceHitFx::OnAfterAnimation() {
    float step = 0;
    // Every emitter has to be stepped, but they all return the same capped frame time, so the last
    // value serves for all. The effect's clock thus keeps pace with its sparks even in long
    // frames.
    for (const auto& sparks : emitters_) step = sparks->Step();
    elapsed_ += step;
    if (elapsed_ >= stopAfter_) return Owner().Destroy();
    for (std::size_t i = 0; i < std::min(emitters_.size(), parts->size()); ++i) {
        const HitPart& part = (*parts)[i];
        SparkRenderer& sparks = *emitters_[i];
        // The first burst waits for createDelay too, so a part with a delay of 0.5 and a life of
        // 0.3 throws nothing.
        if (elapsed_ > part.life || !sparks.Due(step, part.createDelay)) continue;
        // Mirrored in z: an offset of 1, 2, 3 becomes (1, 2, -3), in the space of the hit object.
        const Vec3 offset = part.offset.size() == 3 ? VectorOf(part.offset) * Vec3(1, 1, -1) : Vec3(0);
        // The cone opens around the hit's own -z, as the rotation given to Spawn turns it. An
        // angle of 30 offers 30 whole tilts, from -15 to 14 degrees.
        for (int made = 0; made < part.createCount && sparks.HasRoom(); ++made)
            sparks.Throw({.origin = TransformPoint(Owner().ToWorld(), offset),
                          .speed = Owner().Rotation() *
                                   SparkRenderer::InCone(part.angle, RoundToInt(part.angle)) * part.speed,
                          .life = SparkRenderer::Within(PairOf(part.particleLife)),
                          .size = SparkRenderer::Within(PairOf(part.size))});
    }
}

}  // namespace ZoMobile
