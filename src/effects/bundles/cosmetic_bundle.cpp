
/*
 * Reads cosmetic effects from JSON into the same parts that binary bundles give. ParseCosmetic
 * walks the list of parts and ReadPart fills one from its short keys. What has no place among the
 * common fields goes into the part's cosmetic block, whose presence tells the player to treat the
 * part as a cosmetic one.
 */
#include "base/record.h"
#include "effects/bundles/fx_bundle.h"
#include "effects/fx_drawing.h"

namespace ZoMobile {

// Bundles as the JSON of cosmetics tells them.

namespace {

/// The turn of a transform whose sixteen numbers stand column by column.
Quat TurnOf(const Numbers& m) {
    // Numbers 4 to 6 are the second column, taken as up, and 8 to 10 the third, taken as forward.
    // Any other count of numbers, or a forward column without length, gives no turn.
    if (m.size() != 16) return NoTurn;
    const Vec3 up(m[4], m[5], m[6]), forward(m[8], m[9], m[10]);
    return Normalized(forward) == Vec3(0) ? NoTurn : LookRotation(forward, up);
}

ZoQ5FxBundle::Part ReadPart(const JsonValue& json) {
    JsonFieldReader field(json);
    // Starts from an empty list at each call, so nothing is carried over from the key before.
    auto numbers = [&](std::string_view key) {
        Numbers read;
        field(key, read);
        return read;
    };
    auto blend = [&](std::string_view key) {
        int code = 0;
        field(key, code);
        return BlendOfCode(code);
    };
    ZoQ5FxBundle::Part part;
    field("type", part.Type);
    field("start", part.StartTime);
    field("life", part.Life);
    field("fadeIn", part.FadeIn);
    field("fadeOut", part.FadeOut);
    field("textureKey", part.TexKey);
    field("numTex", part.TexCount);
    field("texFps", part.TexFps);
    part.Src = blend("src");
    part.Dst = blend("dst");
    part.RotationVelocity = VectorOf(numbers("rotVel"));

    field("sx", part.BoardSize.x);
    field("sy", part.BoardSize.y);
    field("svx", part.BoardScaleVelocity.x);
    field("svy", part.BoardScaleVelocity.y);
    field("sax", part.BoardScaleAccel.x);
    field("say", part.BoardScaleAccel.y);

    field("num", part.ParticleMax);
    field("numCreate", part.ParticleCreateCount);
    field("createDelay", part.ParticleCreateDelay);
    field("angle", part.ParticleEmitAngle);
    field("pvel", part.ParticleVelocity);
    field("pacc", part.ParticleAcceleration);
    field("prot", part.ParticleRotationVelocity);
    field("grav", part.ParticleGravity);
    field("texRot", part.ParticleTextureRotationVelocity);
    // Particles grow by the same two numbers as boards, so this has to come after "svx" and "svy"
    // are read.
    part.ParticleSizeVelocity = part.BoardScaleVelocity.x;
    part.ParticleSizeVelocityY = part.BoardScaleVelocity.y;
    part.ParticleSize = PairOf(numbers("size"));
    part.ParticleLife = PairOf(numbers("plife"));
    part.ParticleRangeMin = VectorOf(numbers("minR"));
    part.ParticleRangeMax = VectorOf(numbers("maxR"));
    part.ParticleEmitDir = VectorOf(numbers("dir"));

    field("meshKey", part.ShapeKey);
    // Asked for first, so that a part without this key keeps the scale it was made with.
    if (!json["unitScale"].IsNull()) part.MeshScale = VectorOf(numbers("unitScale"));

    // Made for every part, whatever its type: BuildParticles asks for the block to choose its
    // cosmetic settings, and PoseCosmetic uses it without a check.
    auto& own = part.Cosmetic.emplace(ZoQ5FxBundle::CosmeticPart{});
    own.pos = VectorOf(numbers("pos"));
    own.vel = VectorOf(numbers("vel"));
    own.acc = VectorOf(numbers("acc"));
    own.scaleVel = VectorOf(numbers("scaleVel"));
    own.scaleAcc = VectorOf(numbers("scaleAcc"));
    // The whole of "rotVel" went to the rotation velocity, which turns meshes. Boards spin about
    // one axis and take the first number alone, in radians a second.
    if (const Numbers spin = numbers("rotVel"); !spin.empty()) own.boardSpin = spin[0];
    own.boardRotation = TurnOf(numbers("mtx"));
    field("meshFps", own.meshFps);
    field("radius", own.radius);
    field("rotY", own.rotY);
    field("meshLoop", own.meshLoop);
    field("texLoop", own.texLoop);
    field("atlasKey", own.atlasKey);
    field("shape", own.shape);
    return part;
}

}  // namespace

// Text without "parts" gives an empty bundle. Errors are not caught here; Load logs them and keeps
// no bundle for that name.
ZoQ5FxBundle ZoQ5FxBundle::ParseCosmetic(std::string_view text) {
    const JsonValue json = ParseJson(text);
    ZoQ5FxBundle bundle;
    if (const JsonValue& parts = json["parts"]; !parts.IsNull())
        for (const JsonValue& part : parts.Items()) bundle.Parts.push_back(ReadPart(part));
    return bundle;
}

}  // namespace ZoMobile
