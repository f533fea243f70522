/*
 * Checks what a large map loads and shows around the player. A chunk streamer brings cells of 256
 * m in and out by distance, the culling hides props by kind, size and options, and texture
 * animators change pictures while they are seen. Chunks are loaded outside the frame, so those
 * tests step frames in real time until a condition holds. For the others a few frames on the rig's
 * clock are enough.
 */
#include <thread>

#include "base/log.h"
#include "base/settings.h"
#include "core/game_session.h"
#include "engine/assets/asset_store.h"
#include "engine/draw/drawing.h"
#include "engine/draw/gpu/draw_list.h"
#include "engine/platform/device.h"
#include "engine/scene/frame_loop.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "tests/session/session_rig.h"
#include "world/register.h"
#include "world/streaming/chunk_streamer.h"
#include "world/streaming/prop_culling.h"
#include "world/streaming/texture_animator.h"

namespace ZoMobile {

namespace {

/// Has a box and draws nothing.
struct Prop final : Renderer {
    // The edge of the box; Box gives half of it as the extent to each side.
    float size = 2;
    Bounds Box() const override { return {Owner().Position(), Vec3(size / 2)}; }
    void Collect(DrawList&) const override {}
};

struct WarZone : testing::Test {
    WarZone() {
        FrameLoop::Reset();
        Settings::Reset();
        Device::Use(&device);
        ZoPerformanceSettings::ResetStatics();
        Drawing::Register();
        RegisterWorld();
        player = &SceneObject::Make("Player");
        player->SetTag("Player");
    }
    ~WarZone() override {
        // The device and the rig are members and outlive this body, so the static pointers to them
        // are cleared while both still exist.
        GameSession::PutInFront(nullptr);
        FrameLoop::Reset();
        AssetStore::Reset();
        Device::Use(nullptr);
    }
    void Frame(double seconds = 0.6) {
        rig.clock.Pass(seconds);
        FrameLoop::Step();
    }
    void Choose(const std::function<void(ZoPerformanceOptions&)>& edit) {
        ZoPerformanceOptions options = ZoPerformanceSettings::Current();
        // Switched off so that the edited limits take effect instead of being overruled in favour
        // of quality.
        options.preserveVisualQuality = false;
        edit(options);
        ZoPerformanceSettings::Set(options, true);
    }

    SessionRig rig;
    Device device;
    Ref<SceneObject> player;
};

struct Chunks : WarZone {
    /// Cell 1 lacks its file, and cell 16 its flag.
    Chunks() {
        // The first number counts cells along x and the second along z, eight to a row: 2_0 is
        // cell 16 and 7_7 is cell 63.
        for (const char* name : {"0_0", "1_0", "2_0", "7_7"})
            Files::Replace(rig.folder.Path() / fmt::format("GrestanChunks/Chunk_{}.object.json", name),
                           std::string_view(R"({"components": [{"type": "GrestanPropCulling"}]})"));
        AssetStore::Mount(rig.folder.Path());
    }
    void Begin(std::initializer_list<std::size_t> cells) {
        // One flag for each of the 64 cells; Configure throws when given a list of another length,
        // as a test below shows.
        std::vector<bool> flags(64);
        for (std::size_t cell : cells) flags[cell] = true;
        streamer = &SceneObject::Make("Streamer").Add<GrestanChunkStreamer>();
        streamer->Configure(flags);
    }
    bool Soon(const std::function<bool()>& condition) {
        // The sleep gives the loading thread real time, which the rig's clock does not. 60000
        // rounds are at least a minute, so a chunk that never comes fails the test instead of
        // hanging it.
        for (int frame = 0; frame < 60000 && !condition(); ++frame) {
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }
    bool Loads(int cell) {
        return Soon([&] { return streamer->Chunk(cell) != nullptr; });
    }
    /// Long enough for a chunk whose template is there already.
    bool HasAt(float x, int cell) {
        player->SetPosition({x, 0, 100});
        // Twelve frames of 0.6 seconds, 7.2 in all, with no real waiting.
        for (int frame = 0; frame < 12; ++frame) Frame();
        return streamer->Chunk(cell);
    }
    Ref<GrestanChunkStreamer> streamer;
};

TEST_F(Chunks, OnAPhoneTheyComeAt88AndGoAt118) {
    device.phone = true;
    Choose([](auto& options) { options.enabled = false; });
    player->SetPosition({300, 50, 100});
    // Only the way in x counts, 300 - 256 = 44, and the height of 50 changes nothing.
    EXPECT_EQ(GrestanChunkStreamer::DistanceToCell(player->Position(), 0), 44);
    Begin({0, 8});
    ASSERT_TRUE(Loads(0) && Loads(8));
    // The gap between the two limits keeps a chunk from flickering at the edge: loaded, it stays
    // at 117 and goes at 120, and at 100 it does not return, since that is still beyond 88.
    EXPECT_TRUE(HasAt(256 + 117, 0));
    EXPECT_FALSE(HasAt(256 + 120, 0));
    EXPECT_FALSE(HasAt(256 + 100, 0));
    EXPECT_FALSE(HasAt(520, 16));
    // What is left is cell 8, which ends at 512 and is 8 m from the player at 520.
    EXPECT_EQ(streamer->Owner().Children().size(), 1u);

    Choose([](auto& options) { options.enabled = true, options.viewDistance = 150; });
    // With a view distance of 150 the limits move out: the chunk comes at 185 and not at 186, and
    // stays at 235 but not at 236.
    EXPECT_FALSE(HasAt(256 + 186, 0));
    player->SetPosition({256 + 185, 0, 100});
    EXPECT_TRUE(Loads(0));
    EXPECT_TRUE(HasAt(256 + 235, 0));
    EXPECT_FALSE(HasAt(256 + 236, 0));
    EXPECT_THROW(streamer->Configure({true}), ArgumentError);
}

TEST_F(Chunks, TheServersPlaceCountsUntilThePlayerStandsThere) {
    GameSession::Current().SetActiveSession(&*rig);
    GameSession::Current().IsOnlineConfirmed = true;
    // The figure starts far from where the session has the own character. Until it has been there
    // once, cell 0 near the session's place is loaded and not cell 63 around the figure.
    player->SetPosition({2000, 0, 2000});
    Begin({0, 63});
    ASSERT_TRUE(Loads(0));
    EXPECT_FALSE(streamer->Chunk(63));
    // One frame at the session's place is enough; from then on the figure's own position counts,
    // and cell 63 takes over.
    player->SetPosition({105, 0, 205});
    Frame();
    player->SetPosition({2000, 0, 2000});
    EXPECT_TRUE(Loads(63));
    EXPECT_FALSE(streamer->Chunk(0));
}

TEST_F(Chunks, AMissingOneHoldsUpNoOtherAndALateOneIsDropped) {
    Log::Capture log;
    player->SetPosition({250, 0, 250});
    Begin({1, 8});
    EXPECT_TRUE(Loads(8));
    EXPECT_THAT(log.Lines(), testing::Contains(testing::HasSubstr("CHUNK_MISSING: GrestanChunks/Chunk_0_1")));
    EXPECT_FALSE(HasAt(1500, 8));

    // It is left behind in the frame in which it is made, before the streamer has it.
    player->SetPosition({500, 0, 100});
    // Waits for the child object itself, which is there before Chunk returns it. Moving away at
    // that moment must still remove it, or it would remain with no cell to own it.
    ASSERT_TRUE(Soon([&] { return !streamer->Owner().Children().empty(); }));
    EXPECT_FALSE(HasAt(1500, 8));
    EXPECT_THAT(streamer->Owner().Children(), IsEmpty());
}

TEST_F(Chunks, BrokenOnesHoldUpNoOther) {
    // In turn: text that breaks off, a template that contains itself, a word where a number
    // belongs, and a valid empty object. Only the last, cell 9, can load, and the player is within
    // 6 m of all four.
    const std::pair<const char*, std::string_view> broken[] = {
        {"0_0", R"({"components": [{"type": "Grest)"},
        {"0_1", R"({"children": [{"template": "GrestanChunks/Chunk_0_1"}]})"},
        {"1_0", R"({"components": [{"type": "GrestanPropCulling", "visibleDistance": "far"}]})"},
        {"1_1", "{}"}};
    for (const auto& [name, text] : broken)
        Files::Replace(rig.folder.Path() / fmt::format("GrestanChunks/Chunk_{}.object.json", name), text);
    player->SetPosition({250, 0, 250});
    Begin({0, 1, 8, 9});
    EXPECT_TRUE(Loads(9));
    EXPECT_FALSE(streamer->Chunk(0));
}

TEST_F(Chunks, AWorldInTheBackgroundStreamsAroundItsOwnPlayer) {
    World& back = Scenes::Create("World_Back").InWorld();
    back.SetShown(false);
    {
        // The scope makes the other world current, so both its player and the streamer are created
        // there. Loading then runs outside the scope, where the current world has a player of its
        // own, who must not be followed.
        World::Scope scope(back);
        SceneObject& own = SceneObject::Make("Player");
        own.SetTag("Player");
        own.SetPosition({2000, 0, 2000});
        Begin({0, 63});
    }
    EXPECT_TRUE(Loads(63));
    EXPECT_FALSE(streamer->Chunk(0));
}

TEST_F(WarZone, TreesComeBeforeDecorAndDecorBeforeStructures) {
    using enum GrestanPropCategory;
    // Names that fit several kinds show the order: a fence with "house" in it is decor, and a tree
    // with "wall" and "lamp" stays a tree.
    for (auto [name, category] : {std::pair("Fence_01 wood_house", Decor),
                                  {"treepost wall lamp", Tree},
                                  {"WatchTower", Structure},
                                  {"boulder", Other},
                                  {"", Other}})
        EXPECT_EQ(GrestanPropKind::ClassifyName(name), category) << name;

    auto& stone = SceneObject::Make("stone").Add<Prop>();
    const auto picture = Texture::Make(1, 1, Bytes(4));
    // The folder says "Trees", but only the last part of the picture's name may count.
    picture->name = "Zones/Trees/stone";
    stone.SetMaterial(Material::Make("Lit"));
    stone.Materials()[0]->Set("_BaseMap", picture);
    EXPECT_EQ(GrestanPropKind::Classify(&stone), Other) << "a folder's name tells nothing";
}

struct Props : WarZone {
    Props() { ZoPerformanceManager::Ensure(SceneObject::Make("Client")); }
    Prop& Alone(const char* name, float size = 2) {
        SceneObject& chunk = SceneObject::Make("Chunk");
        auto& prop = SceneObject::Make(name, &chunk).Add<Prop>();
        prop.size = size;
        culling = &chunk.Add<GrestanPropCulling>();
        return prop;
    }
    bool SeenFrom(const Prop& prop, float distance) {
        // The player stands at the given distance from the face of the box, not from its centre:
        // for size 10 at 50 m that is x = 55. The height of 300 must not matter.
        player->SetPosition({distance + prop.size / 2, 300, 0});
        Frame();
        return !prop.Hidden();
    }
    Ref<GrestanPropCulling> culling;
};

TEST_F(Props, EachKindIsSeenAsFarAsTheDetailSays) {
    // The shares are parts of the view distance of 200 for details 0, 1 and 2. The branch at
    // detail 0 has 200 * 0.2475 = 49.5 m.
    const struct {
        const char* name;
        float size, shares[3];
    } kinds[] = {{"oak_branch", 2, {0.2475f, 0.56f, 1}},
                 {"lamp", 2, {0.22f, 0.52f, 0.65f}},
                 {"tower", 2, {0.4125f, 0.8f, 1}},
                 {"fence", 10, {0.55f, 0.8f, 1}}};
    for (const auto& kind : kinds)
        for (int detail : {0, 1, 2}) {
            SCOPED_TRACE(fmt::format("{} at {}", kind.name, detail));
            Choose(
                [&](auto& options) { options.viewDistance = 200, options.mapObjectHd = ZoDetail(detail); });
            const Prop& prop = Alone(kind.name, kind.size);
            const float limit = 200 * kind.shares[detail];
            // The order matters, since a prop that is seen stays so a little longer. With a limit
            // of 49.5 it is hidden at 50, appears at 49, is still there at 54 and is gone at 60.5.
            EXPECT_FALSE(SeenFrom(prop, limit + 0.5f));
            EXPECT_TRUE(SeenFrom(prop, limit - 0.5f));
            EXPECT_TRUE(SeenFrom(prop, limit + 4.5f));
            EXPECT_FALSE(SeenFrom(prop, limit + 11));
        }
}

TEST_F(Props, WhatALampCarriesIsHiddenWithIt) {
    Prop& lamp = Alone("lamp");
    EXPECT_TRUE(SeenFrom(lamp, 20));
    const Vec3 light = lamp.Box().center + Vec3(0, 0.5f, 0);
    EXPECT_FALSE(culling->HidesDecor(light));
    Choose([](auto& options) { options.mapShowProps = false; });
    EXPECT_FALSE(SeenFrom(lamp, 20));
    EXPECT_TRUE(culling->HidesDecor(light));
    // The lamp's box reaches 1 m to each side, so a point 5 m off does not belong to it.
    EXPECT_FALSE(culling->HidesDecor(light + Vec3(5, 0, 0)));
}

TEST_F(Props, SwitchesAndMovesCountAlsoForAPlayerWhoStandsStill) {
    Prop& tent = Alone("tent");
    EXPECT_FALSE(tent.castsShadows);
    EXPECT_TRUE(SeenFrom(tent, 20));
    // SeenFrom puts the player on the same spot each time, so a change has to come from the
    // options or from the chunk's move and not from walking.
    Choose([](auto& options) { options.mapShowBuildings = false; });
    EXPECT_FALSE(SeenFrom(tent, 20));
    Choose([](auto& options) { options.enabled = false; });
    EXPECT_TRUE(SeenFrom(tent, 20));
    culling->Owner().SetPosition({900, 0, 0});
    EXPECT_FALSE(SeenFrom(tent, 20));
    culling->SetEnabled(false);
    // No frame runs after the switch, so disabling the culling has to show the prop by itself.
    EXPECT_FALSE(tent.Hidden());
}

TEST_F(WarZone, TexturesMoveWhileTheyAreSeenAndStandStillOnAPhone) {
    auto& camera = SceneObject::Make("Camera").Add<Camera>();
    camera.Owner().SetPosition({0, 0, -5});
    std::vector<Ref<Texture>> frames;
    for (int i = 0; i < 8; ++i) frames.push_back(Texture::Make(1, 1, Bytes(4, 0)));
    auto animated = [&](float rate) -> Prop& {
        SceneObject& object = SceneObject::Make("Fire");
        // Kept inactive until the rate is set, so that the animator first wakes with the values
        // under test.
        object.SetActive(false);
        auto& prop = object.Add<Prop>();
        prop.SetMaterial(Material::Make("Unlit"));
        auto& animator = object.Add<GrestanTextureAnimator>();
        animator.Configure(&prop, frames, 1);
        // As a template sets it, unchecked.
        auto field = [&]<class T>(std::string_view, T& value) {
            if constexpr (std::same_as<T, float>) value = rate;
        };
        animator.Fields(field);
        object.SetActive(true);
        return prop;
    };
    auto shown = [&](const Prop& prop) {
        // Building the draw list is what counts as being seen. The index of the current picture is
        // returned, or -1 when none has been set.
        DrawList().Build(camera);
        Frame(0.13);
        const PropertyValue* value = prop.overrides.Find("_BaseMap");
        return value ? std::ranges::find(frames, std::get<Ref<Texture>>(*value)) - frames.begin() : -1;
    };
    Prop& fire = animated(10);
    for (int i = 0; i < 9; ++i) {
        const auto frame = shown(fire);
        // At 10 pictures a second, 0.91 seconds give 9, and 9 % 8 is picture 1. Nine steps of 0.13
        // seconds are enough to pass the end of the list.
        EXPECT_EQ(frame, int(double(Clock::Time()) * 10) % 8);
    }
    const auto last = shown(fire);
    fire.Hide(HiddenBy::ForcedOff);
    EXPECT_EQ(shown(fire), last);
    // A negative, undefined or endless rate must still give an index within the eight pictures.
    for (float rate : {-3.0f, NAN, INFINITY})
        EXPECT_THAT(shown(animated(rate)), testing::AllOf(testing::Ge(0), testing::Lt(8)));

    device.phone = true;
    const Prop& still = animated(10);
    // Picture 0 both times gives a sum of 0.
    EXPECT_EQ(shown(still) + shown(still), 0);
}

}  // namespace

}  // namespace ZoMobile
