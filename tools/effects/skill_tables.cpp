/*
 * Writes the skill effects as tables of text, with the textures and meshes that they name.
 * AddSkillEffects resolves the recipes of each effect and gives every resulting part one row; what
 * has no column of its own goes into a JsonValue at the row's end, filled by AddSparks or
 * AddBoard, or in place for meshes. Pictures and meshes are added to the FxFiles along the way,
 * while the tables grow as strings and are stored after the last effect.
 */
#include <fmt/format.h>
#include <numbers>
#include <set>

#include "tools/effects/meshes.h"
#include "tools/effects/pictures.h"
#include "tools/effects/plan.h"

namespace ZoMobile::Tools {

// The tables of "ZoEffects/".

namespace {

// One effect of the plan; its parts become rows with the same id in the table named here.
struct EffectPlan {
    int id = 0;
    std::string table = "visuals";
    float speed = 0;  ///< of what flies
    FxPartsPlan parts;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("id", id);
        field("table", table);
        field("speed", speed);
        field("parts", parts);
    }
};

using Members = JsonValue::Members;
const std::string Folder = "ZoEffects/";
constexpr float FullTurn = 2 * std::numbers::pi_v<float>;

/// A circle around the way of the sparks, which turns once in 30 frames.
JsonValue RingOf(const FxPartPlan& part) {
    constexpr int Keys = 12;
    // Two opposite points when the ring turns, so that two trails can be told apart; otherwise 24
    // points stand for the whole circle.
    const int points = part.turns != 0 ? 2 : 24;
    std::vector<float> vertices, turns;
    for (int i = 0; i < points; ++i) {
        const float angle = FullTurn * float(i) / float(points);
        vertices.insert(vertices.end(), {std::cos(angle) * part.ring, std::sin(angle) * part.ring, 0});
    }
    for (int i = 0; i < Keys; ++i) {
        // A quaternion about z holds half the angle: key 3 is a quarter turn, so both sine and
        // cosine are of 45 degrees, about 0.707. The keys stop one step short of the full turn.
        const float half = FullTurn * float(i) / Keys / 2;
        turns.insert(turns.end(), {0, 0, std::sin(half), std::cos(half)});
    }
    return Members{{"vertices", ToJson(vertices)},
                   {"rotKey", Members{{"n", Keys}, {"rate", Keys}, {"d", ToJson(turns)}}}};
}

void AddSparks(JsonValue& extra, const FxPartPlan& part) {
    // The box is symmetric: its half size is never negative, so the negated one is the lower
    // corner. A rate of 20 with lives up to 0.5 and no fades allows for 12 sparks at once.
    JsonValue spec = Members{{"max", part.MostSparks()},
                             {"size", List(part.size)},
                             {"life", List(part.lasts)},
                             {"rangeMin", List(-part.EmitterBox())},
                             {"rangeMax", List(part.EmitterBox())},
                             {"createDelay", 1},
                             {"createCount", int(part.rate)},
                             {"emitType", part.gathers ? 2 : 1},
                             {"emitAngle", part.spread * 180},
                             {"direction", List(part.toward)},
                             {"velocity", part.speed},
                             {"gravity", part.gravity},
                             {"sizeVelocityX", part.grows.x},
                             {"sizeVelocityY", part.grows.y},
                             {"textureRotation", part.spin}};
    // Sparks with fade times of their own get no colours over their life, and cools has no say for
    // them.
    if (part.fade == Vec2(0)) spec.Set("colors", FadingColors(24, part.cools));
    extra.Set("particle", spec);
    if (part.ring == 0) return;
    extra.Set("emitterShape", RingOf(part));
    // A turn takes 30 frames, so two turns a second need 60 frames a second, and a ring without
    // turns stands still.
    extra.Set("meshFps", part.turns * 30);
}

void AddBoard(JsonValue& extra, const FxPartPlan& part) {
    extra.Set("sizeVelocityX", part.grows.x);
    extra.Set("sizeVelocityY", part.grows.y);
    // Brakes are positive in the plan and work against growth, hence the minus.
    extra.Set("sizeAccelerationX", -part.brakes.x);
    extra.Set("sizeAccelerationY", -part.brakes.y);
    extra.Set("textureLoop", part.loops);
    extra.Set("upright", part.upright);
    // What lies on the ground spins about the upright axis, other boards about the axis out of the
    // picture.
    extra.Set("rotationVelocity", part.kind == "ground" ? List({0, part.spin, 0}) : List({0, 0, part.spin}));
    if (part.kind == "ground") extra.Set("groundGap", 0.05);
    // Only boards that lie or lean get fixed angles; the others leave here without them.
    if (part.kind != "flat" && part.lean == 0) return;
    extra.Set("fixedRotation", true);
    extra.Set("angles", part.kind == "flat" ? List({90, 0, 0}) : List({20, 0, part.lean}));
}

}  // namespace

void AddSkillEffects(FxFiles& out, std::string_view plan) {
    // All tables are entered up front, so each gets its file even without rows, and the lookup by
    // an effect's table throws for any other name.
    std::map<std::string, std::string> tables;
    for (const char* name : {"visuals", "hit_overrides", "source_overrides", "genie", "region", "upgrade"})
        tables[name];
    std::string speeds, shapes = "Shape\tPart\tMesh\tTextures\tFps\tX\tY\tZ\tSource\tDestination\n", motions;
    std::set<std::string> shapeKeys;
    for (const EffectPlan& effect : ReadJson<std::vector<EffectPlan>>(plan)) {
        if (effect.speed > 0) speeds += fmt::format("{}\t{}\n", effect.id, effect.speed);
        for (const FxPartPlan& part : out.Expanded(effect.parts)) {
            // A picture "wave" in "fire" on a tube gives "wave_fire_" and the shape
            // "wave_fire_tube"; other kinds leave the shape empty.
            const std::string picture = part.PictureName(), shape = part.IsMesh() ? picture + part.kind : "";
            const int frames = FrameCount(part.picture);
            JsonValue extra = Members{{"sourceBlend", 5},
                                      {"destinationBlend", part.TargetBlend()},
                                      {"fadeIn", part.fade.x},
                                      {"fadeOut", part.fade.y},
                                      {"velocity", List(part.moves)}};
            if (part.IsMesh()) {
                // The same mapping of axes for size, growth and brakes, so that a dart's length
                // stays on z in all three.
                extra.Set("unitScale", List(part.MeshScale(part.size)));
                extra.Set("scaleVelocity", List(part.MeshScale(part.grows)));
                extra.Set("scaleAcceleration", List(-part.MeshScale(part.brakes)));
                extra.Set("rotationVelocity",
                          part.kind == "dart" ? List({0, 0, part.spin}) : List({0, part.spin, 0}));
            } else if (part.kind == "sparks") {
                AddSparks(extra, part);
            } else {
                AddBoard(extra, part);
            }

            // Only the first part with a shape writes its files and its lines. A later one fits
            // none of the branches and just adds its row, as the size is in there and not in the
            // shape.
            if (part.IsMesh() && shapeKeys.insert(shape).second) {
                out.AddFrames(Folder + "ShapeTextures/" + picture, part);
                out.files[Folder + "Meshes/" + part.kind + ".bytes"] = EffectMeshFile(part.kind);
                // Names the first frame by its four digits, so it depends on the default digits of
                // AddFrames.
                shapes += fmt::format("{}\t0\t{}\t{}0000\t0\t0\t0\t0\t5\t2\n", shape, part.kind, picture);
                motions += shape +
                           "\t{\"scale\":[1,1,1]}\n";  // only a shape with a motion takes the size of its row
            } else if (part.kind == "sparks" && frames > 1) {
                // Sparks with several frames need them side by side in one picture; those with a
                // single frame take the plain texture below.
                out.AddAtlas(Folder + "ParticleAtlases/" + picture + "_atlas_", part);
            } else if (!part.IsMesh()) {
                out.AddFrames(Folder + "Textures/" + picture, part);
            }
            // Flat parts share 2 with boards and differ only by the angles that AddBoard sets.
            const int kind = part.IsMesh() ? 3 : part.kind == "sparks" ? 1 : part.kind == "ground" ? 4 : 2;
            // Columns are told by their place alone, so the picture of a mesh stays as an empty
            // one; its shape names the texture instead.
            tables.at(effect.table) +=
                fmt::format("{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\t{}\n", effect.id, kind,
                            part.IsMesh() ? "" : picture, frames, part.fps, part.start, part.life, part.at.x,
                            part.at.y, part.at.z, part.size.x, part.size.y, shape, ToJsonText(extra));
        }
    }
    for (const auto& [name, rows] : tables) out.AddText(Folder + "fx_" + name + "_2383.txt", rows);
    out.AddText(Folder + "fx_projectile_speed_2383.txt", speeds);
    out.AddText(Folder + "shape_visuals.txt", shapes);
    out.AddText(Folder + "shape_motion_2383.txt", motions);
}

}  // namespace ZoMobile::Tools
