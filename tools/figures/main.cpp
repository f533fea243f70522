/*
 * Draws a sheet of posed figures into a picture file, without a visible window. It first makes the
 * figures and the item tables from their sources into a temporary folder and mounts that as the
 * content. Then it starts the drawing, reads one Shot from each remaining argument and hands them
 * to DrawSheet. There each shot becomes an actor that is dressed, posed and drawn in a row with
 * the others.
 */
#include <cstdio>
#include <cstring>

#include "base/clock.h"
#include "base/files.h"
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "character/worn/armor_mount.h"
#include "character/worn/weapon_mount.h"
#include "content/async_cache.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/graphics.h"
#include "engine/draw/light.h"
#include "engine/draw/surroundings.h"
#include "engine/platform/window.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/world.h"
#include "tools/figures/figures.h"
#include "tools/tables/item_source.h"

using namespace ZoMobile;

namespace {

// One figure of the sheet. `seconds` is the moment within the action, `yaw` is in degrees with 0
// facing the camera, and `worn` holds item numbers.
struct Shot {
    int race, classId;
    std::string action;
    float seconds, yaw;
    std::vector<std::uint32_t> worn;
};

/// Draws figures side by side, each with its own motion, time and turn.
void DrawSheet(const std::string& file, const std::vector<Shot>& shots, float height, float distance,
               int width, float apart) {
    Window window({.title = "figures", .width = width, .height = 900, .offscreen = true});
    auto& camera = SceneObject::Make("Camera").Add<Camera>();
    camera.fieldOfView = 24;
    camera.nearest = 0.05f;
    camera.clear = ClearTo::Color;
    camera.background = Rgb(0x46505c);
    camera.Owner().SetPosition({0, height, -distance});
    auto& sun = SceneObject::Make("Sun").Add<Light>();
    sun.Owner().SetRotation(FromEuler({42, 28, 0}));
    sun.color = Rgb(0xfff0dc);
    auto& fill = SceneObject::Make("Fill").Add<Light>();
    fill.Owner().SetRotation(FromEuler({10, -120, 0}));
    fill.strength = 0.35f;
    // The pointers lead into `shots`, which must stay unchanged until the poses are set.
    std::vector<std::pair<ZoCleanCharacterRig*, const Shot*>> rigs;
    for (std::size_t i = 0; i < shots.size(); ++i) {
        const Shot& shot = shots[i];
        SceneObject& actor = SceneObject::Make("Figure");
        // The row is centred on the origin: three figures 0.95 apart stand at -0.95, 0 and 0.95. A
        // figure that can't be made leaves its place empty.
        actor.SetPosition({(float(i) - float(shots.size() - 1) / 2) * apart, 0, 0});
        // The camera stands on the negative z side, so half a turn makes the figure face it.
        actor.SetRotation(FromEuler({0, 180 + shot.yaw, 0}));
        std::string error;
        auto* rig = ZoCleanCharacterPrefabs::TryInstantiate(&actor, std::uint8_t(shot.race),
                                                            std::uint16_t(shot.classId), error);
        if (!rig) {
            std::printf("r%d c%d: %s\n", shot.race, shot.classId, error.c_str());
            continue;
        }
        // A failure to dress is printed but the figure is still drawn, unlike a missing rig, which
        // skips it.
        if (!shot.worn.empty()) {
            if (!ZoCleanArmorMount::TryApply(&actor, shot.worn, error))
                std::printf("armour: %s\n", error.c_str());
            if (!ZoCleanWeaponMount::TryApply(&actor, shot.worn, error))
                std::printf("weapons: %s\n", error.c_str());
        }
        rigs.emplace_back(rig, &shot);
    }
    // Runs the new figures once before their poses are set. The picture is saved after the second
    // step, so that it shows the sampled poses.
    FrameLoop::Step();
    for (auto [rig, shot] : rigs) {
        rig->SetEnabled(false);  // keeps the pose of the moment
        if (!rig->TrySampleAction(shot->action, shot->seconds))
            std::printf("no action %s\n", shot->action.c_str());
    }
    FrameLoop::Step();
    Graphics::SaveScreen(file);
    FrameLoop::Reset();
}

}  // namespace

/// Draws figures in their motions, straight from the sources; from the top of the project:
///   figure_sheet run.png 0.95 6.4 2000 0.95 12:201:run:0:90 12:201:run:0.2:90
/// shows two moments of a run from the side. HEIGHT and DISTANCE are the camera's, in metres.
int main(int count, char** arguments) {
    // The program's name, five settings and at least one figure.
    if (count < 7) {
        std::fprintf(stderr,
                     "usage: figure_sheet OUT.png HEIGHT DISTANCE WIDTH APART "
                     "RACE:CLASS:ACTION:SECONDS:YAW[:ITEM,ITEM…]...\n");
        return 2;
    }
    const std::string folder = "assets/plans/figures/";
    // Lives until main returns, because the mounted content is in it while the sheet is drawn.
    Files::TemporaryFolder content;
    const double start = Clock::RealSeconds();
    for (const auto& [path, bytes] : Tools::MakeFigures(Files::ReadText(folder + "figures.json").value(),
                                                        Files::ReadText(folder + "motions.json").value()))
        Files::Replace(content.Path() / path, bytes);
    const auto items = Tools::ReadItemSources(Files::ReadText("assets/ZoItemTooltipData.items.json").value());
    for (const auto& [path, bytes] : Tools::WriteItemSideTables(items))
        Files::Replace(content.Path() / path, bytes);
    std::printf("made in %.1f s\n", Clock::RealSeconds() - start);
    // Mounted once both the figures and the item tables are written.
    AssetStore::Mount(content.Path());
    Drawing::Register();
    Drawing::Start();
    std::vector<Shot> shots;
    for (int i = 6; i < count; ++i) {
        // Both start empty, so an argument without the item part leaves `worn` empty and the
        // figure undressed.
        char action[64] = "", worn[256] = "";
        Shot shot{};
        // The widths 63 and 255 leave room for the closing zero in the buffers. The action reads
        // up to the next colon, so 12:201:run:0.2:90 gives race 12, class 201, "run", 0.2 seconds
        // and 90 degrees.
        std::sscanf(arguments[i], "%d:%d:%63[^:]:%f:%f:%255s", &shot.race, &shot.classId, action,
                    &shot.seconds, &shot.yaw, worn);
        shot.action = action;
        // strtok writes into the text it splits, which is why the items are read into a buffer of
        // their own.
        for (char* item = std::strtok(worn, ","); item; item = std::strtok(nullptr, ","))
            shot.worn.push_back(std::uint32_t(std::strtoul(item, nullptr, 10)));
        shots.push_back(shot);
    }
    DrawSheet(arguments[1], shots, float(std::atof(arguments[2])), float(std::atof(arguments[3])),
              std::atoi(arguments[4]), float(std::atof(arguments[5])));
}
