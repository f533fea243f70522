/*
 * Gives effect tests a small world to run in: a performance manager, a tagged camera and a content
 * folder mounted in the asset store. A test writes tables, meshes and pictures into that folder,
 * spawns effects, moves time on with Pass and then looks at the boards in the world. The
 * performance settings are static, so they are reset before and after each test.
 */
#pragma once

#include "catalogs/skill_catalog.h"
#include "engine/draw/drawing.h"
#include "engine/draw/gpu/draw_list.h"
#include "engine/draw/pictures.h"
#include "engine/draw/renderers/board_renderer.h"
#include "engine/scene/world.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "tests/own_content.h"

namespace ZoMobile {

/// A world with a camera, and content that the test writes itself.
class FxRig : public OwnContent {
protected:
    FxRig() {
        ZoPerformanceSettings::ResetStatics();
        Drawing::Register();
        AssetStore::Mount(content.Path());
        ZoPerformanceManager::Ensure(SceneObject::Make("World"));
        camera = &SceneObject::Make("Camera").Add<Camera>();
        camera->Owner().SetTag("MainCamera");
        camera->Owner().SetPosition({0, 0, -10});
        FrameLoop::Step();
    }
    ~FxRig() override { ZoPerformanceSettings::ResetStatics(); }

    void Text(const std::string& path, std::string_view text) {
        Files::Replace(content.Path() / (path + ".txt"), text);
    }
    void File(const std::string& path, const Bytes& bytes) {
        Files::Replace(content.Path() / (path + ".bytes"), bytes);
    }
    // Numbers start at 0 and are padded, so "ring" with a count of 3 gives ring0000 to ring0002.
    void Pictures(const std::string& stem, int count = 1, int digits = 4) {
        for (int i = 0; i < count; ++i)
            Files::Replace(content.Path() / fmt::format("{}{:0{}}.png", stem, i, digits),
                           WritePng(1, 1, Bytes(4, 255)));
    }
    void Pass(double seconds, double step = 0.01) {
        // Rounding to whole frames keeps floating-point error from adding or dropping one: 0.2 s
        // in steps of 1/60 is 12 frames.
        for (long i = std::lround(seconds / step); i > 0; --i) {
            clock.Pass(step);
            FrameLoop::Step();
        }
    }
    static void Choose(const std::function<void(ZoPerformanceOptions&)>& change) {
        // Starting from a copy of the current options lets successive calls add up.
        ZoPerformanceOptions options = ZoPerformanceSettings::Current();
        change(options);
        ZoPerformanceSettings::Set(options, true);
    }
    static SceneObject& At(Vec3 place) {
        SceneObject& object = SceneObject::Make("Actor");
        object.SetPosition(place);
        return object;
    }
    /// The boards that show a picture with this in its name.
    static std::vector<BoardRenderer*> Shown(std::string_view picture = "") {
        // An empty name is found in any string, so the default lists each enabled board that has a
        // picture. Hidden() is not asked, so hidden boards are listed too.
        auto boards = World::Current().FindAll<BoardRenderer>();
        std::erase_if(boards, [&](BoardRenderer* board) {
            return !board->Enabled() || !board->picture ||
                   board->picture->name.find(picture) == std::string::npos;
        });
        return boards;
    }
    /// One triangle, with whatever its header and last index say.
    static Bytes MeshFile(int header = 4, int vertices = 3, std::uint16_t lastIndex = 2) {
        // A header above 4 adds that many bytes more, and one below 4 is written with no padding.
        // The vertices argument changes only the stated count: the data is always three vertices
        // of 32 zero bytes, then three 16-bit indices.
        ByteWriter out;
        out.Put(header)
            .Append(Bytes(std::size_t(std::max(header, 4) - 4 + 12)))
            .Put(vertices)
            .Put(3)
            .Append(Bytes(8 + 3 * 32));
        return out.Put(std::uint16_t{0}).Put(std::uint16_t{1}).Put(lastIndex).Release();
    }

    Ref<Camera> camera;
};

// The first argument is expanded up to four times, so it must have no side effects.
#define EXPECT_AT(place, x, y, z)                         \
    EXPECT_LT(glm::distance(place, Vec3(x, y, z)), 0.02f) \
        << (place)[0] << ", " << (place)[1] << ", " << (place)[2]

}  // namespace ZoMobile
