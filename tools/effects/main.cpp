/*
 * A command line tool that plays effects without a visible window and saves pictures of them as
 * one PNG. It makes the effect files from the plans, puts them into a temporary folder and mounts
 * that as the store of assets before drawing is set up. DrawRow then builds a fresh scene for each
 * argument, lets Play start the effect, and moves a manual clock on in small steps. At even
 * distances in time it copies the screen into the sheet, which is written once all rows are done.
 */
#include <cstdio>

#include "base/clock.h"
#include "base/files.h"
#include "base/settings.h"
#include "base/text.h"
#include "effects/bundles/fx_player.h"
#include "effects/skills/fx_carriers.h"
#include "effects/skills/fx_spawn.h"
#include "effects/skills/fx_tables.h"
#include "effects/skills/skill_fx.h"
#include "effects/weapons/element_fx.h"
#include "effects/weapons/rank_aura.h"
#include "effects/weapons/weapon_fx.h"
#include "effects/weapons/windforce_hit.h"
#include "engine/assets/asset_store.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/graphics.h"
#include "engine/draw/pictures.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/shapes.h"
#include "engine/platform/window.h"
#include "engine/scene/frame_loop.h"
#include "tools/effects/plan.h"

using namespace ZoMobile;

namespace {

// Pixels along each side of a shot, and shots in a row: the sheet is 1600 pixels wide.
constexpr int Cell = 200, Columns = 8;

SceneObject& Prop(const Ref<Mesh>& mesh, Vec3 place, Vec3 size, Color color) {
    auto& renderer = SceneObject::Make("Prop").Add<MeshRenderer>();
    renderer.mesh = mesh;
    renderer.SetMaterial(Material::Make("Unlit"));
    renderer.overrides.Set("_BaseColor", color);
    renderer.Owner().SetPosition(place);
    renderer.Owner().SetLocalScale(size);
    return renderer.Owner();
}

// The first word between slashes chooses the kind of effect, and the others are its arguments.
// Anything unknown is read as the number of a skill, so a misspelt kind ends in an exception from
// std::stoi, as a missing word does in one from at().
void Play(const std::string& what, float height) {
    SceneObject& actor = SceneObject::Make("Actor");
    const auto words = Split(what, '/');
    auto number = [&](std::size_t word) { return std::stoi(std::string(words.at(word))); };
    const Vec3 origin(0, height, 0);
    if (words[0] == "weapon") {
        actor.SetPosition(origin + Vec3(0.4f, 0, -0.4f));
        ZoFarholtWeaponFx::TryAttach(actor, std::string(words.at(1)), std::uint32_t(number(2)));
    } else if (words[0] == "aura") {
        Settings::SetInt("ZO.RankAura", 1);
        ZoRankAura::Apply(actor, std::uint8_t(number(1)));
    } else if (words[0] == "bundle") {
        actor.SetPosition(origin);
        ZoQ5FxPlayer::Create(actor, "Bundle", {std::string(words.at(1))}, true, false);
    } else if (words[0] == "lasting") {
        ZoSkillFxRenderer::PlayPersistentEffect(number(1), actor);
    } else if (words[0] == "element") {
        actor.SetPosition(origin + Vec3(0.4f, 0, -0.4f));
        ZoOfficialWeaponFx::TryAttach(actor, std::string(words.at(1)), std::string(words.at(2)));
    } else if (words[0] == "smoke") {
        actor.SetPosition(origin + Vec3(0.5f, 0, 0));
        ZoQ5FxPlayer::Create(actor, "Hand", {}).AddPathosSmokeTrail(std::string(words.at(1)));
    } else if (words[0] == "arrow") {
        ZoArrowFallback::Launch(origin - Vec3(2, 0, 1), origin + Vec3(2, 0, -1), 0.3f);
    } else if (words[0] == "windforce") {
        ZoFarholtWindforceHitFx::Spawn(origin, NoTurn);
    } else if (SkillFxTables::SpeedOf(number(0))) {
        // Skills with a speed fly, so they get two ends, six units apart along x. The others below
        // stay in one place and are told where the ground is, which differs from their origin once
        // a height is given.
        SpawnEffect(number(0), {.origin = origin - Vec3(3, 0, 1), .destination = origin + Vec3(3, 0, -1)});
    } else {
        SpawnEffect(number(0), {.origin = origin, .ground = Vec3(0)});
    }
}

/// One row of the sheet, from its top.
void DrawRow(Bytes& sheet, std::size_t rowsBelow, const std::string& argument, bool evening) {
    char what[128] = "";
    float seconds = 1, height = 0, distance = 6;
    // Values that are missing keep their defaults: "3002,0.3" sets the seconds and leaves height 0
    // and distance 6. The 127 leaves room for the closing zero in the array of 128, so the two
    // have to change together.
    std::sscanf(argument.c_str(), "%127[^,],%f,%f,%f", what, &seconds, &height, &distance);
    Clock::Manual clock;
    Drawing::Start();
    auto& camera = SceneObject::Make("Camera").Add<Camera>();
    camera.fieldOfView = 45;
    camera.clear = ClearTo::Color;
    camera.background = Rgb(evening ? 0x2A2440 : 0x9DBBDD);
    camera.Owner().SetRotation(FromEuler({22, 0, 0}));
    // Moves back along its own line of sight, so the point 1.2 above the ground stays in the
    // centre at any distance.
    camera.Owner().SetPosition(Vec3(0, 1.2f, 0) - camera.Owner().Forward() * distance);
    Prop(Shapes::Cube(), {0, -0.5f, 0}, {40, 1, 16}, Rgb(evening ? 0x3A3630 : 0xA09880));
    Prop(Shapes::Capsule(), {0, 0.9f, 0}, {0.35f, 0.9f, 0.2f}, Rgb(0x505868));
    FrameLoop::Step();
    Play(what, height);
    const float start = Clock::Time();
    for (int column = 0; column < Columns; ++column) {
        do {
            clock.Pass(1.0 / 120);
            // True for the frame that reaches the middle of the column's share of the time. For
            // one second these are 0.0625, 0.1875 and so on up to 0.9375. The loop ends with that
            // frame, and the screen is read right after it.
            Graphics::Watched =
                Clock::Time() + 1.0f / 120 - start >= seconds * (float(column) + 0.5f) / Columns;
            FrameLoop::Step();
        } while (!Graphics::Watched);
        const Ref<Texture> shot = Graphics::ReadScreen();
        // Line by line, as the lines of one shot are not adjacent in the sheet: each is followed
        // by those of the other columns. A pixel has 4 bytes.
        for (std::size_t y = 0; y < Cell; ++y)
            std::copy_n(&shot->Pixels()[y * Cell * 4], Cell * 4,
                        &sheet[((rowsBelow * Cell + y) * Columns + std::size_t(column)) * Cell * 4]);
    }
    // Clears the scene, so that the next row does not show what is left of this one.
    FrameLoop::Reset();
}

}  // namespace

/// Draws effects over their lives, a row for each, straight from the plans; from the top of the project:
///   effect_sheet fire.png day 3002,0.3,1 3202,1,1 bundle/boxp01,2,0.3,3 weapon/1_2201_00_0/149111007
///   aura/1 lasting/30745 element/1_2101_00_0/ice smoke/red arrow windforce
/// After each: the seconds that its row shows, its height over the ground, and the camera's distance.
int main(int count, char** arguments) {
    if (count < 4) {
        std::fprintf(stderr,
                     "usage: effect_sheet OUT.png day|evening EFFECT[,SECONDS[,HEIGHT[,DISTANCE]]]...\n");
        return 2;
    }
    // Has to live until the last row is drawn, since the mounted assets lie in it.
    Files::TemporaryFolder content;
    for (const auto& [path, bytes] : Tools::MakeEffects(
             [](const std::string& name) { return Files::ReadText("assets/plans/effects/" + name).value(); }))
        Files::Replace(content.Path() / path, bytes);
    AssetStore::Mount(content.Path());
    Drawing::Register();
    Window window({.title = "effects", .width = Cell, .height = Cell, .offscreen = true});
    const int rows = count - 3;
    // The cast comes first, so the product is computed in std::size_t. Three rows need 3,840,000
    // bytes.
    Bytes sheet(std::size_t(rows) * Columns * Cell * Cell * 4);
    // The first effect has the most rows below it: of three it gets 2 and fills the lines from 400
    // on, which is the top of a sheet counted from the bottom. Any word other than "evening" gives
    // daylight.
    for (int row = 0; row < rows; ++row)
        DrawRow(sheet, std::size_t(rows - 1 - row), arguments[3 + row],
                arguments[2] == std::string_view("evening"));
    Files::Replace(arguments[1], WritePng(Columns * Cell, rows * Cell, sheet));
}
