/*
 * Puts a player who can fight into the world of WorldTest and gives tests short ways to act and to
 * see what was sent. A typical test calls Target for a monster, then Use for a skill and Wait for
 * time to pass. It then compares Acts with packets built by Step, while Hear plays the server's
 * replies. The helpers that prepare a scene empty the list of sent packets, so Acts starts from
 * the test's own deeds.
 */
#pragma once

#include <chrono>
#include <thread>

#include "actors/character_stats.h"
#include "actors/network_target.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "control/fighter.h"
#include "control/skills/skill_casting.h"
#include "control/targets/combat_controller.h"
#include "control/targets/target_selector.h"
#include "control/walking/camera_rig.h"
#include "control/walking/player_controller.h"
#include "engine/assets/asset_store.h"
#include "engine/canvas/elements.h"
#include "engine/draw/camera.h"
#include "engine/physics/character_controller.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "net/opcodes.h"
#include "session/items/items.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "tests/folders.h"
#include "tests/world/entities/world_rig.h"
#include "ui/taskbar.h"

namespace ZoMobile {

/// "Selvora" at (100, 10, 100), looking north, ready to fight. A camera looks over her shoulder.
struct FightTest : WorldTest {
    using Skill = ZoSkillCatalog::Skill;
    // Takes the place of the real taskbar and keeps just the latest notice, so a test has to look
    // before the next one comes.
    struct Notices final : ZoTaskbar {
        std::string last;
        void ShowLine(const std::string& notice, double) override { last = notice; }
        bool CanTell(const std::string&) const override { return true; }
        void Bind(TarrowOnlineSession&) override {}
    };

    FightTest() {
        AssetStore::Mount(Tests::Assets());
        // The base fixture's player goes away, because an own actor with controller and fighting
        // parts is built below.
        player->Owner().Destroy();
        Device::Use(&device);
        notices = &SceneObject::Make("Taskbar").Add<Notices>();
        ZoClientInstance<ZoTaskbar>::Set(notices.Get());
        SceneObject& eye = SceneObject::Make("Camera");
        eye.SetTag("MainCamera");
        // Ten behind the player along z and six above.
        eye.SetPosition({100, 16, 90});
        eye.SetRotation(FromEuler({25, 0, 0}));
        camera = &eye.Add<Camera>();
        SceneObject::Make("Directions").Add<ThirdPersonCameraRig>();
        SceneObject& actor = SceneObject::Make("Player");
        actor.SetTag("Player");
        actor.SetPosition({100, 10.03f, 100});
        actor.Add<CharacterController>().Set({0, 1, 0}, 0.35f, 2);
        actor.Add<CharacterStats>().SetServerVitals(1000, 1000, 500, 500);
        walker = &actor.Add<PlayerController>();
        LetFight(actor);
        // These parts are not added here by hand, so they can be fetched only after LetFight.
        casting = actor.Get<SkillCasting>();
        selector = actor.Get<TargetSelector>();
        combat = actor.Get<CombatController>();
        // Two frames let the new objects start up; what they send meanwhile is thrown away.
        Frames(2);
        rig.Sent();
    }
    // The frame loop is cleared first, before the catalogs and assets its objects use. The device
    // is a member of this fixture, so the global pointer to it must be taken back.
    ~FightTest() override {
        FrameLoop::Reset();
        ZoSkillCatalog::Reset();
        ZoItemTooltipCatalog::Reset();
        AssetStore::Reset();
        Device::Use(nullptr);
        Input::Reset();
    }

    /// Models come from a background thread, so this may take a few frames.
    template <class Info>
    NetworkTarget& Add(const Info& info) {
        Appear(info);
        const std::uint16_t id = IdOf(info);
        // Each try sleeps a real millisecond for the loader but passes only 0.001 seconds of game
        // time, so even 2000 tries add just 2 seconds to the game.
        for (int i = 0; i < 2000 && !sync->FindActor(id); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Frames(1, 0.001);
        }
        rig.Sent();
        return *sync->FindActor(id)->Get<NetworkTarget>();
    }
    // The overloads tell Add which field holds the id; another kind of info needs its own.
    static std::uint16_t IdOf(const NpcSpawnInfo& info) { return info.NpcId; }
    static std::uint16_t IdOf(const PlayerSpawnInfo& info) { return info.UserId; }
    // The monster stands straight ahead along z: Target(5) puts it at z = 105. Its id is fixed at
    // 10, so further monsters should come through Add with other ids.
    NetworkTarget& Target(float metres) {
        NetworkTarget& monster = Add(Monster(10, {100, 10, 100 + metres}));
        selector->SetTarget(&monster);
        rig.Sent();
        return monster;
    }
    // Runs 20 frames per second and cuts off the remainder: Wait(0.12) gives int(2.4) = 2 frames,
    // or 0.1 seconds.
    void Wait(double seconds) { Frames(int(seconds * 20), 0.05); }
    bool Use(const Skill& skill) { return casting->Use({.skill = skill}); }

    /// Steps of skills and blows that were sent since the last call.
    std::vector<WirePacket> Acts() {
        // This takes the whole list, so packets of other kinds are dropped for good and cannot be
        // checked afterwards.
        auto sent = rig.Sent();
        std::erase_if(sent, [](const WirePacket& packet) {
            return packet.opcode != WizMagicProcess && packet.opcode != WizAttack;
        });
        return sent;
    }
    // The packet expected from the player, whose id is 321 here and in Hear. The casts fix the
    // type of each field, as a bare 0 would be passed as an int.
    static WirePacket Step(u8 stage, u32 skill, u16 target, i16 x = 0, i16 y = 0, i16 z = 0, i16 index = 0) {
        return Packet(WizMagicProcess, stage, skill, u16(321), target, x, y, z, index, i16(0), i16(0),
                      i16(0));
    }
    /// The server's word about an own skill.
    void Hear(u8 stage, u32 skill, i16 target, i16 y = 0, i16 seconds = 0) {
        rig->Magic().OnMagicProcess({.Stage = stage,
                                     .SkillId = skill,
                                     .CasterId = 321,
                                     .TargetId = target,
                                     .Y = y,
                                     .DurationSeconds = seconds});
    }

    Device device;
    Ref<Notices> notices;
    Ref<Camera> camera;
    Ref<PlayerController> walker;
    Ref<SkillCasting> casting;
    Ref<TargetSelector> selector;
    Ref<CombatController> combat;
};

}  // namespace ZoMobile
