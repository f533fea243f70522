/*
 * Drives a player controller, its third-person camera and the on-screen stick through whole frames
 * of a flat test world. Touches and keys go in as input events, frames turn them into movement,
 * and the checks read the resulting position, yaw and flags. A frame lasts 0.02 s, so the distance
 * covered in fifty frames equals the speed. The stick pulls relative to the camera, which is why a
 * test turns the camera before it pulls towards another compass direction.
 */
#include "actors/character_stats.h"
#include "actors/network_target.h"
#include "base/numbers.h"
#include "control/walking/camera_drag.h"
#include "control/walking/camera_rig.h"
#include "control/walking/joystick_layout.h"
#include "control/walking/player_controller.h"
#include "control/walking/virtual_joystick.h"
#include "engine/draw/surroundings.h"
#include "engine/physics/character_controller.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "session/self/self.h"
#include "tests/world/entities/world_rig.h"

namespace ZoMobile {

/// The own character at (100, 10, 100) in a flat world, with a stick and a camera behind it that looks north.
struct Walking : WorldTest {
    Walking() {
        player->Owner().Destroy();
        SceneObject& actor = SceneObject::Make("Player");
        actor.SetPosition({100, 10.03f, 100});
        actor.Add<CharacterController>().Set({0, 1, 0}, 0.35f, 2);
        actor.Add<CharacterStats>();
        walker = &actor.Add<PlayerController>();
        SceneObject& camera = SceneObject::Make("Camera");
        camera.SetTag("MainCamera");
        rig3 = &camera.Add<ThirdPersonCameraRig>();
        rig3->SetTarget(&actor);
        Canvas& canvas = Canvas::Make("HUD", 0, {.reference = {1920, 1080}});
        stick = &VirtualJoystick::Add(canvas);
        Frames(2);
    }
    // Some tests end with the stick held or W still down. Input is global, so without the reset
    // that state would reach the next test.
    ~Walking() override { Input::Reset(); }

    Vec3 At() const { return walker->Owner().Position(); }
    /// Pulls the stick by shares of its radius.
    void Pull(Vec2 by) {
        const UiRect& base = *UiRect::Of(stick->Owner());
        Touch(InputEvent::Kind::PointerDown, base.ToScreen() * Vec2(0));
        // Half the size of the base is one radius: {0, 1} lands on the upper rim, {0, 1.7f} well
        // outside it. Press and move take a frame each, so the character may already have moved
        // when this returns; read a start position for an exact speed afterwards.
        Touch(InputEvent::Kind::PointerMove, base.ToScreen() * (by * base.Size() / 2.0f));
    }
    void LetGo() { Touch(InputEvent::Kind::PointerUp, {640, 360}); }
    void Touch(InputEvent::Kind kind, Vec2 at) {
        Input::Push({.kind = kind, .pointer = 0, .position = at});
        Frames(1);
    }

    Ref<PlayerController> walker;
    Ref<ThirdPersonCameraRig> rig3;
    Ref<VirtualJoystick> stick;
};

TEST_F(Walking, TheStickRunsWhereTheCameraLooks) {
    rig3->SetYaw(90);
    Pull({0, 1});
    const Vec3 from = At();
    Frames(50);
    EXPECT_NEAR(At().x - from.x, PlayerController::RunSpeed, 0.05f) << "a second eastwards";
    EXPECT_NEAR(At().z, from.z, 0.01f);
    EXPECT_FLOAT_EQ(At().y, 10.03f);
    EXPECT_NEAR(ToEuler(walker->Owner().Rotation()).y, 90, 1);
    EXPECT_TRUE(walker->HasMovementInput());
    LetGo();
    const Vec3 stopped = At();
    Frames(10);
    // Exact equality holds because the frame inside LetGo already ends the run; there is no
    // sliding on.
    EXPECT_EQ(At(), stopped);
}

TEST_F(Walking, TheCameraDivesWithoutLookingThroughTheSurface) {
    const float level = rig3->Owner().Position().y;
    auto& around = World::Current().Part<Surroundings>();
    const auto heightAt = [&](float surface) {
        around.veilAt = [surface](Vec3 eye) {
            return eye.y < surface ? std::optional(Veil{.top = surface}) : std::nullopt;
        };
        Frames(1);
        return rig3->Owner().Position().y;
    };
    // The eye keeps 0.25 above a surface that it would nearly touch: with the surface at level -
    // 0.05 it is lifted to level - 0.05 + 0.25 = level + 0.2. A surface far below, or one already
    // above the eye, leaves the height alone.
    EXPECT_NEAR(heightAt(level - 1), level, 0.02f);
    EXPECT_FLOAT_EQ(heightAt(level - 0.05f), level + 0.2f);
    EXPECT_NEAR(heightAt(level + 0.05f), level, 0.02f) << "below it";
}

TEST_F(Walking, StraightBackIsWalkedBackwards) {
    Pull({0, -1});
    Frames(50);
    EXPECT_NEAR(100 - At().z, PlayerController::BackwardSpeed, 0.1f);
    EXPECT_NEAR(ToEuler(walker->Owner().Rotation()).y, 0, 1) << "it still looks north";
}

TEST_F(Walking, KeysWalkWhileNobodyTypes) {
    Input::Push({.kind = InputEvent::Kind::KeyDown, .key = Key::W});
    Frames(11);
    EXPECT_GT(At().z, 100.8f);
}

TEST_F(Walking, PulledFarUpTheStickLocks) {
    Pull({0.2f, 1.7f});
    // A release beyond the upper rim leaves the stick locked, so the character runs on with no
    // finger down. The next touch takes the lock away, and the release after it really lets go.
    LetGo();
    EXPECT_TRUE(stick->Locked());
    const float from = At().z;
    Frames(10);
    EXPECT_GT(At().z, from + 0.8f);
    Pull({0, 0});
    EXPECT_FALSE(stick->Locked());
    LetGo();
    EXPECT_FALSE(stick->IsHeld());
}

TEST_F(Walking, ALockedStickDoesNotActByItself) {
    // A hold has to drop an existing lock without waiting for a frame, refuse a new one while it
    // lasts, and not bring the old one back when it ends. Each round locks afresh, which also
    // shows that the hold before it left nothing behind.
    for (const Hold hold : {Hold::Rest, Hold::Death, Hold::Connection, Hold::Trade, Hold::Stall}) {
        SCOPED_TRACE(int(hold));
        const auto lock = [this] {
            Pull({0, 1.7f});
            LetGo();
            return stick->IsHeld();
        };
        EXPECT_TRUE(lock());
        walker->MovementLocked.Set(hold, true);
        EXPECT_FALSE(stick->IsHeld()) << "at once, or it would be asked why it pulls";
        Frames(1);
        EXPECT_FALSE(lock());
        walker->MovementLocked.Set(hold, false);
        Frames(1);
        EXPECT_FALSE(stick->IsHeld());
    }
}

TEST_F(Walking, WhoRunsByItselfTurnsToItsEnemy) {
    SceneObject& enemy = SceneObject::Make("Enemy");
    enemy.SetPosition({100, 10, 90});
    Pull({0, 1.7f});
    LetGo();
    Frames(5);
    const float from = At().z;
    // The locked stick pulls north and the enemy stands south, so a falling z shows that the
    // follow overrides the lock.
    walker->FollowAttackTarget(&enemy, 1.5f);
    Frames(10);
    EXPECT_LT(At().z, from - 0.5f);
    EXPECT_TRUE(walker->AttackFollowActive());
}

TEST_F(Walking, BuffsHelpUpToTheClassLimit) {
    // The first row gives the speed without a buff: 5.4 / 1.2 = 4.5. At 200 percent that makes 9,
    // which class 102 reaches while class 101 is held at 6.7. At 300 percent class 102 stays at 9
    // instead of 13.5.
    struct {
        std::uint16_t classId;
        int percent;
        float speed;
    } cases[] = {{101, 120, 5.4f}, {101, 200, 6.7f}, {102, 200, 9}, {102, 300, 9}};
    for (const auto& c : cases) {
        rig->Self().SelfInfo().ClassId = c.classId;
        walker->ApplyMovementSpeedBuff(7, c.percent, 100);
        Pull({0, 1});
        const float from = At().z;
        Frames(10);
        EXPECT_NEAR((At().z - from) / 0.2f, c.speed, 0.1f) << c.classId;
        LetGo();
    }
    walker->ClearMovementSpeedBuff(8);
    walker->ClearMovementSpeedBuff(7);
}

TEST_F(Walking, AFollowStopsInTimeAndEndsByHand) {
    SceneObject& target = SceneObject::Make("Target");
    target.SetPosition({100, 10, 103});
    walker->FollowAttackTarget(&target, 1.5f);
    Frames(100);
    // The walk ends at 103 - 1.5 = 101.5. Arriving does not end the follow; pulling the stick
    // does.
    EXPECT_NEAR(At().z, 101.5f, 0.03f);
    EXPECT_TRUE(walker->AttackFollowActive());
    int began = 0;
    walker->OnManualMovement.Subscribe([&] { ++began; });
    Pull({1, 0});
    Frames(5);
    EXPECT_FALSE(walker->FollowActive());
    EXPECT_EQ(began, 1);
    EXPECT_TRUE(walker->ManualMovementActive());
}

TEST_F(Walking, EnemiesStandInTheWay) {
    Appear(Player(9, {100, 10, 101}));
    Frames(10);
    NetworkTarget& enemy = *sync->FindPlayer(9)->Get<NetworkTarget>();
    enemy.Nation = 2;
    rig->Self().HandleZoneAbility(Packet(0, u8(1), u8(1), u8(1), u8(0), u16(0)).payload);
    // Hostility is the precondition for being blocked here, so the test stops if the nation and
    // the packet have not brought it about.
    ASSERT_TRUE(enemy.IsHostile());
    Pull({0, 1});
    Frames(20);
    EXPECT_NEAR(At().z, 100, 0.05f);
    LetGo();
    Pull({0, -1});
    Frames(20);
    EXPECT_LT(At().z, 99.7f) << "the way back is free";
}

TEST_F(Walking, TheDeadAndTheLockedStay) {
    Pull({0, 1});
    walker->MovementLocked.Set(Hold::Trade, true);
    const Vec3 from = At();
    Frames(10);
    // The stick stays pulled all the time. No frame runs between lifting the lock and setting the
    // vitals to zero, or the character would take a step and the exact comparison would fail.
    walker->MovementLocked.Set(Hold::Trade, false);
    walker->Owner().Get<CharacterStats>()->SetServerVitals(0, 100, 0, 0);
    Frames(10);
    EXPECT_EQ(At(), from);
}

TEST_F(Walking, WhoLeavesTheWorldIsPutBack) {
    walker->PlaceAt({0.5f, 10.03f, 100});
    Frames(2);
    rig3->SetYaw(270);
    Pull({0, 1});
    // The run starts half a unit from the edge at x = 0. Two seconds at 4.5 would lead about nine
    // units out, so ending near the edge and above 8.5 means that the fall was undone.
    Frames(100);
    EXPECT_GT(At().y, 8.5f);
    EXPECT_NEAR(At().x, 0, 1.2f);
    LetGo();
    walker->PlaceAt({-300, 20, 100});
    Frames(100);
    EXPECT_NEAR(At().x, -300, 0.1f) << "the server has put it there";
    EXPECT_GT(At().y, 18);
}

TEST_F(Walking, TheCameraStaysInFrontOfWallsAndAboveTheGround) {
    const Vec3 pivot = At() + Vec3(0, 1.4f, 0);
    auto distance = [&] { return glm::distance(rig3->Owner().Position(), pivot); };
    EXPECT_NEAR(distance(), 12, 0.01f);
    SceneObject& wall = SceneObject::Make("Collision_Wall");
    wall.SetLayer(8);
    wall.SetPosition({100, 12, 96});
    wall.Add<BoxCollider>().Set({0, 0, 0}, {20, 20, 0.5f});
    Frames(1);
    // The near face of the wall is at z = 96.25, which is 3.75 behind the pivot. The camera looks
    // down at a slant, so the way to the face is slightly longer.
    EXPECT_NEAR(distance(), 3.8f, 0.4f);
    wall.Destroy();
    Frames(1);
    EXPECT_NEAR(distance(), 12, 0.01f);
}

TEST_F(Walking, TheCameraTakesAnotherPivotAndOtherWalls) {
    SceneObject& wall = SceneObject::Make("Collision_Wall");
    wall.SetLayer(8);
    wall.SetPosition({100, 12, 96});
    wall.Add<BoxCollider>().Set({0, 0, 0}, {20, 20, 0.5f});
    rig3->SetCollisionMask(0);
    rig3->SetPivotHeight(3);
    Frames(1);
    EXPECT_NEAR(glm::distance(rig3->Owner().Position(), At() + Vec3(0, 3, 0)), 12, 0.01f);
}

TEST_F(Walking, LookingAroundKeepsTheWay) {
    FreeLookEye& eye = FreeLookEye::Add(*UiRect::Of(stick->Owner())->InCanvas());
    Input::Push({.kind = InputEvent::Kind::KeyDown, .key = Key::W});
    Frames(5);
    const Flat pad = UiRect::Of(eye.Owner())->ToScreen();
    Touch(InputEvent::Kind::PointerDown, pad * Vec2(0, 0));
    Touch(InputEvent::Kind::PointerMove, pad * Vec2(60, 0));
    Frames(50);
    EXPECT_NEAR(rig3->Yaw(), 90, 5);
    // The held key keeps leading north although the view has turned east. That direction outlasts
    // the release of the eye and is given up when the character stops.
    EXPECT_NEAR(At().x, 100, 0.01f);
    LetGo();
    Frames(5);
    EXPECT_NEAR(At().x, 100, 0.01f) << "until it stops";
    Input::Push({.kind = InputEvent::Kind::KeyUp, .key = Key::W});
    Frames(5);
    EXPECT_NEAR(rig3->GetForward().x, 1, 0.02f);
}

TEST(JoystickLayout, MakesRoomForTheChat) {
    const Rect screen{0, 0, 1000, 500};
    auto fit = [&](Vec2 wanted, std::optional<Rect> chat) {
        return ZoJoystickLayout::Fit(wanted, {50, 50}, screen, chat);
    };
    // The middle stays 50 inside each screen edge: x = -20 becomes 50, and y = 900 becomes 500 -
    // 50 = 450.
    EXPECT_EQ(fit({-20, 900}, {}), Vec2(50, 450));
    EXPECT_EQ(fit({100, 100}, Rect{300, 0, 200, 200}), Vec2(100, 100));
    // The gap to the chat is 16, so the middle goes to 200 + 50 + 16 = 266.
    EXPECT_EQ(fit({100, 100}, Rect{0, 0, 300, 200}), Vec2(100, 266)) << "above";
    // Above this chat the middle would need 450 + 50 + 16 = 516, over the limit of 450, so it goes
    // to the side: 300 + 50 + 16 = 366.
    EXPECT_EQ(fit({100, 100}, Rect{0, 0, 300, 450}), Vec2(366, 100)) << "beside";
}

TEST_F(Walking, BeyondTheTerrainOnlyWhatIsSolidCarries) {
    SceneObject& pier = SceneObject::Make("Pier");
    pier.SetPosition({-50, 19.5f, 100});
    pier.Add<BoxCollider>().Set({0, 0, 0}, {4, 1, 4});
    walker->PlaceAt({-50, 20.03f, 100});
    Pull({0, 1});
    float lowest = 20;
    // The top of the pier is at y = 20 and spans z from 98 to 102, so three seconds northwards
    // lead over its end. The height is taken in each frame because the character may be back on
    // top by the last one.
    for (int frame = 0; frame < 150; ++frame) {
        Frames(1);
        lowest = std::min(lowest, At().y);
    }
    EXPECT_GT(lowest, 18.5f) << "who steps off is put back";
    EXPECT_NEAR(At().x, -50, 0.1f) << "onto the pier, not where the terrain was left";
}

TEST_F(Walking, TheOtherThumbTurnsTheCameraAndTapsButtonsWhileTheStickIsHeld) {
    using enum InputEvent::Kind;
    Canvas& canvas = *UiRect::Of(stick->Owner())->InCanvas();
    // First among its siblings, the area lies beneath the button and the stick, which therefore
    // get their touches before it.
    CameraDragArea::Add(canvas).Owner().SetSiblingIndex(0);
    int taps = 0;
    Button& button = AddButton(canvas.Root(), "Skill", Place::At(Corner::TopRight, {0, 0}, {200, 200}), {},
                               "", {}, [&] { ++taps; });
    auto other = [&](InputEvent::Kind kind, Vec2 at) {
        Input::Push({.kind = kind, .pointer = 1, .position = at});
        Frames(1);
    };
    Frames(60);
    Pull({0, 1});

    const Vec2 middle = UiRect::Of(button.Owner())->ScreenArea().Center();
    other(PointerDown, middle);
    other(PointerUp, middle);
    EXPECT_EQ(taps, 1);
    EXPECT_NEAR(rig3->Yaw(), 0, 0.01f);

    other(PointerDown, {600, 400});
    other(PointerMove, {700, 400});
    // Both moves count: from 600 to 960 is 360 pixels, and 360 / 4 = 90 degrees.
    other(PointerMove, {960, 400});
    other(PointerUp, {960, 400});
    EXPECT_NEAR(rig3->Yaw(), 90, 0.5f) << "a degree for four pixels";
    const float from = At().x;
    Frames(25);
    EXPECT_GT(At().x, from + 1.5f) << "the stick still walks, now eastwards";
}

TEST_F(Walking, TiltTurnsTheViewFromHowThePhoneWasHeld) {
    struct Tilting final : Device {
        void UseAttitudeSensor(bool on) override { running += on ? 1 : -1; }
        int running = 0;
    } device;
    device.phone = true;
    device.attitude = FromEuler({0, 40, 0});
    Device::Use(&device);
    GyroLook look;
    // Adds up the yaw over 60 frames, so it does not matter how the turn is spread among them. The
    // calls share one look, so each result depends on the calls before it.
    auto turned = [&](float heldAt, bool freeLook = true) {
        device.attitude = FromEuler({0, heldAt, 0});
        float yaw = 0;
        for (int frame = 0; frame < 60; ++frame) {
            Frames(1);
            yaw += look.Follow(freeLook).x;
        }
        return RoundToInt(yaw);
    };
    ZoCameraMotionSettings::Set({.enabled = true, .horizontal = 2});
    EXPECT_EQ(turned(40), 0);
    // The first attitude seen, 40, became level; (50 - 40) * 2 = 20.
    EXPECT_EQ(turned(50), 20);
    ++device.screenTurns;
    EXPECT_EQ(turned(120), 0) << "turned over, it is level anew";
    EXPECT_EQ(turned(100, false), 0) << "only while the eye is held";
    ZoCameraMotionSettings::Set({.enabled = true, .invertX = true, .onlyFreeLook = false});
    EXPECT_EQ(turned(100, false), 0);
    // The call before took 100 as level, and invertX flips the sign of the 10 degrees since.
    EXPECT_EQ(turned(110, false), -10);
    device.attitude = Quat(INFINITY, 0, 0, 0);
    EXPECT_EQ(look.Follow(true), Vec2(0)) << "a sensor may fail";
    EXPECT_EQ(device.running, 1);
    look.Release();
    EXPECT_EQ(device.running, 0) << "the sensor costs power";
    ZoCameraMotionSettings::Set({});
    EXPECT_EQ(turned(130), 0);
    // The device is a local variable, so the global pointer to it must be cleared before the test
    // returns.
    Device::Use(nullptr);
}

}  // namespace ZoMobile
