/*
 * Keeps a list of sparks, ages them and draws each as a quad spanned by the draw list's Right and
 * Up. An owner calls Step, then Due with the time that it returned, and throws new sparks only
 * after that. Step moves offsets and falls, while winding, spin, growth and colour are worked out
 * from the age when drawing.
 */
#include "effects/weapons/sparks.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "base/random.h"
#include "engine/draw/gpu/draw_list.h"

namespace ZoMobile {

SparkRenderer& SparkRenderer::Make(SceneObject& object, const FxLook& look, const ColorCodes& colors) {
    auto& sparks = object.Add<SparkRenderer>();
    sparks.SetMaterial(FxMaterial(look));
    sparks.castsShadows = sparks.receivesShadows = false;
    for (std::int64_t code : colors) sparks.colors.push_back(ColorOfCode(code));
    return sparks;
}

float SparkRenderer::Within(Vec2 range) { return Lerp(range.x, range.y, float(Random::Below(100)) / 100); }

Vec3 SparkRenderer::InCone(float opening, int steps) {
    // An opening of 30 with 30 steps gives tilts from -15 to 14 degrees, which the turn below then
    // spreads around the axis.
    const float spread = glm::radians(float(Random::Below(steps)) - opening / 2);
    return glm::angleAxis(glm::radians(-float(Random::Below(360))), ForwardAxis) *
           Vec3(std::sin(spread), 0, -std::cos(spread));
}

float SparkRenderer::Step() {
    constexpr float LongestStep = 0.1f;
    const float fades = colors.empty() ? fadeIn + fadeOut : 0, step = lastStep_;
    // Moves by the time that the previous call returned, so a spark thrown after that call ages by
    // just that frame. The end is checked before ageing, and the negated comparison also drops an
    // age that is not a number.
    std::erase_if(sparks_, [&](Spark& spark) {
        if (!(spark.age < spark.life + fades)) return true;
        spark.age += step;
        spark.fallSpeed += gravity * step;
        spark.fall += spark.fallSpeed * step;
        spark.offset += spark.speed * step;
        return false;
    });
    return lastStep_ = std::min(Clock::FrameTime(), LongestStep);
}

bool SparkRenderer::Due(float seconds, float every) {
    waited_ += seconds;
    if (waited_ < every) return false;
    // The surplus is not carried over: a delay of 0.05 at frames of 0.03 fires every 0.06. A
    // hidden renderer loses its turn and does not catch up later.
    waited_ = 0;
    return !Unseen(*this);
}

Bounds SparkRenderer::Box() const {
    Bounds box{Owner().Position()};
    float reach = 0;
    for (const Spark& spark : sparks_) {
        box.Include(spark.origin - UpAxis * spark.fall);
        // Winding only turns the offset, so its length holds for the whole way round.
        reach = std::max(
            reach, glm::length(spark.offset) + spark.size + spark.age * std::max({growth.x, growth.y, 0.0f}));
    }
    box.extents += reach;
    return box;
}

Color SparkRenderer::ColorOf(const Spark& spark) const {
    // At an age of 0.5 in a life of 2 this is colour 25. Collect has skipped lives of zero before
    // it asks, so the division holds.
    if (!colors.empty())
        return colors[std::min(colors.size() - 1, std::size_t(WholePart(spark.age * 100 / spark.life)))];
    return {1, 1, 1, FadeAt(spark.age, spark.life + fadeIn + fadeOut, fadeIn, fadeOut)};
}

void SparkRenderer::Collect(DrawList& list) const {
    Batches::Batch* batch = nullptr;
    const Texture* batched = nullptr;
    for (const Spark& spark : sparks_) {
        const Vec2 half = (spark.size + growth * spark.age) * 0.5f;
        if (!(spark.life > 0 && half.x > 0 && half.y > 0)) continue;
        const Frame& frame = frames[FrameAt(spark.age, framesPerSecond, frames.size())];
        // Asks for a batch only when the picture differs from that of the spark drawn before;
        // frames within one atlas share theirs.
        if (std::exchange(batched, frame.picture.Get()) != frame.picture.Get() || !batch)
            batch = &list.BatchFor(Materials()[0], frame.picture);
        const Vec3 way =
            winding == 0 ? spark.offset : glm::angleAxis(-winding * spark.age, spark.axis) * spark.offset;
        const float cosine = std::cos(spark.age * spin), sine = std::sin(spark.age * spin);
        batch->AddQuad(spark.origin + way - UpAxis * spark.fall,
                       (list.Right() * cosine + list.Up() * sine) * half.x,
                       (list.Up() * cosine - list.Right() * sine) * half.y, ColorOf(spark), frame.uv);
    }
}

}  // namespace ZoMobile
