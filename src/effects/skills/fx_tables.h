#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "effects/fx_numbers.h"

namespace ZoMobile {

struct ZoSkillParticleSpec {
    int max = 0, createCount = 0;
    Numbers size, life, rangeMin, rangeMax, gather, direction;
    float createDelay = 0;
    enum EmitType : int { Spread = 1, Gather = 2 };
    int emitType = 0;
    float emitAngle = 0, velocity = 0, gravity = 0;
    ColorCodes colors;
    float sizeVelocityX = 0, sizeVelocityY = 0, textureRotation = 0;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("max", max);
        field("createCount", createCount);
        field("size", size);
        field("life", life);
        field("rangeMin", rangeMin);
        field("rangeMax", rangeMax);
        field("gather", gather);
        field("direction", direction);
        field("createDelay", createDelay);
        field("emitType", emitType);
        field("emitAngle", emitAngle);
        field("velocity", velocity);
        field("gravity", gravity);
        field("colors", colors);
        field("sizeVelocityX", sizeVelocityX);
        field("sizeVelocityY", sizeVelocityY);
        field("textureRotation", textureRotation);
    }
};

/// A cloud of points, moved by tracks, on which particles are born.
struct ZoFxMeshEmitter : KeyedPlacement {
    Numbers vertices;

    /// One of them by chance, where it is so many frames after the start.
    Vec3 Point(float frames) const;

    template <class Visitor>
    void Fields(Visitor& field) {
        KeyedPlacement::Fields(field);
        field("vertices", vertices);
    }
};

/// The JSON at the end of a part's row. Turns are in radians a second, but for `angles`.
struct ZoSkillFxPartExtra {
    std::optional<ZoSkillParticleSpec> particle;
    std::optional<ZoFxMeshEmitter> emitterShape;
    int sourceBlend = 0, destinationBlend = 0;
    float fadeIn = 0, fadeOut = 0;
    Numbers velocity, acceleration, rotationVelocity;

    // Shapes.
    float meshFps = 0;
    bool meshLoop = false;
    Numbers unitScale, scaleVelocity, scaleAcceleration;

    // Boards.
    float sizeVelocityX = 0, sizeVelocityY = 0, sizeAccelerationX = 0, sizeAccelerationY = 0;
    float groundGap = 0;
    bool textureLoop = false, upright = false, fixedRotation = false;
    Numbers angles;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("particle", particle);
        field("emitterShape", emitterShape);
        field("sourceBlend", sourceBlend);
        field("destinationBlend", destinationBlend);
        field("fadeIn", fadeIn);
        field("fadeOut", fadeOut);
        field("velocity", velocity);
        field("acceleration", acceleration);
        field("rotationVelocity", rotationVelocity);
        field("meshFps", meshFps);
        field("meshLoop", meshLoop);
        field("unitScale", unitScale);
        field("scaleVelocity", scaleVelocity);
        field("scaleAcceleration", scaleAcceleration);
        field("sizeVelocityX", sizeVelocityX);
        field("sizeVelocityY", sizeVelocityY);
        field("sizeAccelerationX", sizeAccelerationX);
        field("sizeAccelerationY", sizeAccelerationY);
        field("groundGap", groundGap);
        field("textureLoop", textureLoop);
        field("upright", upright);
        field("fixedRotation", fixedRotation);
        field("angles", angles);
    }
};

/// The parts of each effect that skills, blows and the world ask for by its number.
class SkillFxTables {
public:
    struct Part {
        enum Kinds : int { Particles = 1, Board, Shape, Ground };
        int Kind = 0;  ///< any other is a board
        std::string Prefix;
        int Count = 0;
        float Fps = 0, Start = 0;
        float Life = 0;  ///< 0 or less leaves it to whoever plays it
        Vec3 Offset{0};
        Vec2 Size{0};
        std::string ShapeKey;
        std::shared_ptr<const ZoSkillFxPartExtra> Extra;

        bool HasPictures() const { return Count >= 1 && !Prefix.empty(); }
    };

    /// In the order in which they are merged.
    static std::span<const char* const> Files();
    static bool Loaded();
    /// Empty for an effect without rows, and for one whose rows are broken, which is logged once.
    static std::span<const Part> PartsOf(int effect);
    static bool ShouldSkipPart(int effect, const Part& part);
    /// Metres a second.
    static std::optional<float> SpeedOf(int projectile);
};

}  // namespace ZoMobile
