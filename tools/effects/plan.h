#pragma once

#include <array>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/record.h"
#include "engine/scene/fields.h"
#include "engine/scene/space.h"

namespace ZoMobile::Tools {

/// A part of an effect as assets/plans/effects tells it, whatever file it ends in. Metres, seconds, radians.
struct FxPartPlan {
    /// Stands for all parts of a recipe: in this colour, so much larger, later and elsewhere, and with this
    /// life for those that name none.
    std::string use;
    float scale = 1;

    std::string kind = "board";  ///< board, flat (a board that lies), ground, sparks, or a mesh of meshes.cpp
    std::string picture, color;  ///< a brush and a palette of pictures.cpp
    bool solid = false;          ///< covers what is behind it, and so keeps its colour by day
    float start = 0, life = 0;
    Vec2 fade{0};
    Vec3 at{0}, moves{0};
    Vec2 size{1};  ///< width and height; of sparks the least and the most; of meshes across and along
    Vec2 grows{0}, brakes{0};
    float spin = 0, lean = 0;  ///< lean is a board's turn in the picture, in degrees
    float fps = 12;
    bool loops = false, upright = false;

    // Sparks.
    float rate = 0;  ///< a second
    Vec2 lasts{0.5f};
    Vec3 box{0};  ///< half its size
    Vec3 toward{0, 1, 0};
    float spread = 0;  ///< 1 is any direction
    float speed = 0, gravity = 0;
    bool gathers = false, cools = false;  ///< fly to the middle; darken as they age
    float ring = 0, turns = 0;            ///< born on a circle; with turns a second, on two points of it

    bool IsMesh() const { return kind != "board" && kind != "flat" && kind != "ground" && kind != "sparks"; }
    std::string PictureName() const { return picture + "_" + color + "_"; }
    /// The scale of a mesh, for its size or growth.
    Vec3 MeshScale(Vec2 of) const { return kind == "dart" ? Vec3(of.x, of.x, of.y) : Vec3(of.x, of.y, of.x); }
    int TargetBlend() const { return solid ? 6 : 2; }
    int MostSparks() const { return int(rate * (lasts.y + fade.x + fade.y)) + 2; }
    /// The box in the axes of an emitter that looks where the sparks head.
    Vec3 EmitterBox() const { return glm::abs(FromTo(Normalized(toward), {0, 0, 1}) * box); }

    template <class Visitor>
    void Fields(Visitor& field) {
        field("use", use);
        field("scale", scale);
        field("kind", kind);
        field("picture", picture);
        field("color", color);
        field("solid", solid);
        field("start", start);
        field("life", life);
        field("fade", fade);
        field("at", at);
        field("moves", moves);
        field("size", size);
        field("grows", grows);
        field("brakes", brakes);
        field("spin", spin);
        field("lean", lean);
        field("fps", fps);
        field("loops", loops);
        field("upright", upright);
        field("rate", rate);
        field("lasts", lasts);
        field("box", box);
        field("toward", toward);
        field("spread", spread);
        field("speed", speed);
        field("gravity", gravity);
        field("gathers", gathers);
        field("cools", cools);
        field("ring", ring);
        field("turns", turns);
    }
};
using FxPartsPlan = std::vector<FxPartPlan>;

/// The files that the plans become, by path.
class FxFiles {
public:
    /// `recipes` is the text of recipes.json.
    explicit FxFiles(std::string_view recipes)
        : recipes_(ReadJson<std::map<std::string, FxPartsPlan>>(recipes)) {}

    /// With the parts of recipes in place of their names.
    FxPartsPlan Expanded(const FxPartsPlan& parts) const;
    void AddText(const std::string& path, std::string_view text) { files[path] = {text.begin(), text.end()}; }
    /// All frames of a part's picture: stem + the number with so many digits. Tells how many there are.
    int AddFrames(const std::string& stem, const FxPartPlan& part, int digits = 4);
    /// The same in one row, with a border around each; stem + their count is its name.
    void AddAtlas(const std::string& stem, const FxPartPlan& part, int border = 0);

    std::map<std::string, Bytes> files;

private:
    std::map<std::string, FxPartsPlan> recipes_;
};

// Each reads the plan of its name.
void AddSkillEffects(FxFiles& out, std::string_view plan);
void AddBundles(FxFiles& out, std::string_view plan);
void AddWeaponEffects(FxFiles& out, std::string_view plan);
/// All of it; `read` gives the text of a plan by its file's name.
std::map<std::string, Bytes> MakeEffects(const std::function<std::string(const std::string&)>& read);

inline JsonValue List(std::initializer_list<float> numbers) { return ToJson(std::vector<float>(numbers)); }
inline JsonValue List(Vec2 v) { return List({v.x, v.y}); }
inline JsonValue List(Vec3 v) { return List({v.x, v.y, v.z}); }
/// 0xAARRGGBB over the life of a spark that fades, and may cool down.
JsonValue FadingColors(int count, bool cools);

}  // namespace ZoMobile::Tools
