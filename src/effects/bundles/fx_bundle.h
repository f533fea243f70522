#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "effects/fx_numbers.h"
#include "engine/draw/shader.h"

namespace ZoMobile {

/// A short timeline of particles, boards and meshes, from a binary file or from the JSON of a cosmetic.
class ZoQ5FxBundle {
public:
    enum PartType : int { Particle = 1, Board, Mesh, BottomBoard };

    struct CosmeticShape : KeyedPlacement {
        Numbers pivot;
        template <class Visitor>
        void Fields(Visitor& field) {
            KeyedPlacement::Fields(field);
            field("pivot", pivot);
        }
    };
    /// What only parts from JSON have.
    struct CosmeticPart {
        Vec3 pos{0}, vel{0}, acc{0}, scaleVel{0}, scaleAcc{0};
        float boardSpin = 0;  ///< the first number of "rotVel", also when it stands alone
        float meshFps = 0;
        float radius = 0;  ///< pulls a board towards the camera
        bool rotY = false, meshLoop = false, texLoop = false;
        std::string atlasKey;
        std::optional<CosmeticShape> shape;
        Quat boardRotation = NoTurn;
    };

    /// Times are in seconds, turns in radians a second.
    struct Part {
        std::optional<CosmeticPart> Cosmetic;
        int Type = 0;
        float StartTime = 0;
        float Life = 0;  ///< between the fades; 0 or less is endless
        float FadeIn = 0, FadeOut = 0;
        Vec3 Position{0}, Velocity{0}, Acceleration{0}, RotationVelocity{0};
        bool OnGround = false;

        std::string TexKey;
        int TexCount = 0;
        float TexFps = 0;
        Blend Src = Blend::Zero, Dst = Blend::Zero;

        bool BoardOnlyY = false;
        float BoardRadius = 0;
        Vec2 BoardSize{0}, BoardScaleVelocity{0}, BoardScaleAccel{0};

        int ParticleMax = 0, ParticleCreateCount = 0;
        Vec2 ParticleSize{0}, ParticleLife{0};
        float ParticleCreateDelay = 0;
        float ParticleEmitAngle = 0;  ///< in degrees
        float ParticleVelocity = 0, ParticleAcceleration = 0, ParticleGravity = 0;
        float ParticleSizeVelocity = 0, ParticleSizeVelocityY = 0;
        float ParticleRotationVelocity = 0, ParticleTextureRotationVelocity = 0;
        Vec3 ParticleRangeMin{0}, ParticleRangeMax{0}, ParticleEmitDir{0};

        std::string ShapeKey;
        Vec3 MeshScale{1};
    };

    std::vector<Part> Parts;

    /// Null when it is missing or broken; each name is tried once. Those of cosmetics begin with "cos:".
    static std::shared_ptr<const ZoQ5FxBundle> Load(const std::string& name);
    /// Throws when the header is cut short; later damage only ends the list of parts.
    static ZoQ5FxBundle Parse(ByteSpan file);
    static ZoQ5FxBundle ParseCosmetic(std::string_view json);
    /// The name of the asset for a stored path: "a/b/c.ext" is "b__c.ext".
    static std::string TexKey(std::string_view path);
};

}  // namespace ZoMobile
