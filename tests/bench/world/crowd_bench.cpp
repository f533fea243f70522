/*
 * Fills the town with hundreds of moving players, beasts and villagers and prints what a frame
 * costs the main thread. The fixture opens towns, announces people through the session, steps
 * frames until all are built, and wakes or puts to sleep a share of them. The tests measure size
 * and hidden towns, capes and wings, market stalls, casting, and the memory left after many
 * arrivals. Time in the game comes from the rig's clock and places from a fixed seed, so that runs
 * can be compared.
 */
#include <malloc.h>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <random>

#include "actors/network_target.h"
#include "catalogs/new_character_set.h"
#include "character/rig/character_rig.h"
#include "character/worn/clan/armband_appearance.h"
#include "character/worn/clan/cape_appearance.h"
#include "character/worn/clan/cape_cloth.h"
#include "character/worn/item_looks.h"
#include "character/worn/wings/wing_appearance.h"
#include "effects/bundles/fx_player.h"
#include "effects/fx_drawing.h"
#include "effects/skills/fx_preloader.h"
#include "effects/skills/skill_fx.h"
#include "effects/weapons/worn_effects.h"
#include "engine/assets/asset_store.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/camera.h"
#include "engine/draw/gpu/draw_list.h"
#include "engine/draw/renderers/particle_system.h"
#include "engine/physics/physics.h"
#include "quality/performance_settings.h"
#include "quality/player_focus.h"
#include "session/nearby/nearby.h"
#include "session/self/magic.h"
#include "tests/folders.h"
#include "tests/world/entities/world_rig.h"
#include "windows/merchants/stalls/player_merchant_ui.h"
#include "world/register.h"

namespace ZoMobile {

namespace {

/// The town's square, full of players in armour, beasts and villagers who all walk about.
class Crowd : public testing::Test {
protected:
    // What the towns need is registered, started and mounted before a test opens the first one,
    // and the session is made current so that their objects find it.
    Crowd() {
        FrameLoop::Reset();
        Drawing::Register();
        RegisterPhysics();
        RegisterWorld();
        Drawing::Start();
        StartCanvases();
        AssetStore::Mount(Tests::Assets());
        GameSession::Current().SetActiveSession(&*rig);
        ZoPerformanceOptions options = ZoPerformanceSettings::Current();
        options.maxCharacters = 0;  // all
        ZoPerformanceSettings::Set(options, true);
    }
    ~Crowd() override {
        // The scenes go first, while the assets and the session that their objects may use are
        // still there. The rig is a member and goes only after this body.
        FrameLoop::Reset();
        AssetStore::Reset();
        GameSession::Current().SetActiveSession(nullptr);
        ZoPerformanceSettings::RestoreDefaults();
    }

    World& OpenTown() {
        // Loaded in addition to what is there, so that one test can keep several towns side by
        // side.
        Scene& scene = Scenes::Load("World_Havelmere_Mobile", LoadMode::Additive);
        // From here on World::Current, Camera::Main and new objects mean this town. The scope ends
        // with the method, so callers that work in the town have to open their own.
        World::Scope inside(scene.InWorld());
        auto& player = World::Current().FindTagged("Player")->Add<StandingPlayer>();
        player.PlaceAt(Square);
        PlayerFocus::Of(World::Current()).self = &player.Owner();
        Camera::Main()->Owner().SetPosition(Square + Vec3(0, 5, -11));
        Camera::Main()->Owner().SetRotation(FromEuler({24, 0, 0}));
        SceneObject::Make("World").Add<NetworkWorldSync>().Bind(*rig);
        return scene.InWorld();
    }
    Vec3 Somewhere() {
        // A square of 50 by 50 metres that begins at the player and lies in front of the camera.
        std::uniform_real_distribution<float> side(-25, 25), ahead(0, 50);
        return Square + Vec3(side(random), 0, ahead(random));
    }
    // Players get the ids from 1 and the others those from 10,001, the same ranges that Walk and
    // the removals use. More than 10,000 players would run into the second range.
    void Arrive(int players, int npcs) {
        constexpr std::pair<std::uint8_t, std::uint16_t> kinds[] = {
            {1, 101}, {2, 102}, {3, 103}, {4, 104}, {11, 201}, {12, 202}, {13, 203}, {12, 204}};
        for (int i = 1; i <= players; ++i) {
            PlayerSpawnInfo info = WorldTest::Player(std::uint16_t(i), Somewhere());
            // Two neighbours share a kind: players 2 and 3 are both {2, 102}. When Wake takes
            // every second actor in order of arrival, the half that remains has nearly the same
            // mix as the whole.
            std::tie(info.Race, info.ClassId) = kinds[i / 2 % std::size(kinds)];
            info.EquippedItemIds = ZoNewCharSet::EquipmentFor(info.ClassId);
            info.ClanName = "Dawn";
            info.ClanId = 1;
            info.TotalNpRank = std::uint8_t(i);
            rig->Nearby().OnPlayerSpawned(info);
        }
        for (int i = 1; i <= npcs; ++i) {
            NpcSpawnInfo info = WorldTest::Monster(std::uint16_t(10'000 + i), Somewhere());
            // One in ten is a villager, such as 20 and 21; the beasts go through 101, 102 and 103.
            const bool villager = i / 2 % 10 == 0;
            info.Kind = villager ? 2 : 1;
            // The inner assignment comes first, so the picture is the same number as the
            // prototype.
            info.PictureId = std::uint16_t(info.ProtoId = std::int16_t(villager ? 1001 : 101 + i / 2 % 3));
            rig->Nearby().OnNpcSpawned(info);
        }
        // Walk moves this many and BuildUp waits for them.
        players_ = players;
        npcs_ = npcs;
    }
    /// Each is told a new way about twice a second.
    void Walk() {
        auto sometimes = [&] { return random() % 30 == 0; };
        for (int i = 1; i <= players_; ++i)
            if (sometimes())
                rig->Nearby().OnPlayerMoved(
                    {.UserId = std::uint16_t(i), .Position = Somewhere(), .Speed = 45, .Flag = 1});
        for (int i = 1; i <= npcs_; ++i)
            if (sometimes()) rig->Nearby().OnNpcMoved(std::uint16_t(10'000 + i), Somewhere(), 4.5f);
    }
    void Frame(double seconds = 1.0 / 60) {
        // The clock moves by a fixed step however long the frame really took, so that a slow
        // machine simulates the same events.
        rig.clock.Pass(seconds);
        FrameLoop::Step();
    }
    /// Until everybody is there, in that world.
    void BuildUp(World& world) {
        World::Scope inside(world);
        // People appear over several frames. The limit of 9000 frames, 150 seconds in the game,
        // turns a missing actor into a failed check instead of an endless loop.
        for (int frame = 0; frame < 9000 && Targetables::All().size() < std::size_t(players_ + npcs_);
             ++frame) {
            const double start = Worked();
            Frame();
            arriving.push_back(Worked() - start);
        }
        EXPECT_EQ(Targetables::All().size(), std::size_t(players_ + npcs_));
    }
    /// Actors that sleep cost nothing; `share` of them are awake.
    static void Wake(World& world, float share) {
        // The share adds up from actor to actor, and one wakes whenever the sum reaches 1. With
        // 0.5 that is every second one, with 1 all and with 0 none, without a random choice.
        float due = 0;
        // The roots are copied before the walk, so that switching an actor can't disturb the list
        // it runs through.
        for (Scene* scene : world.Scenes())
            for (SceneObject* root :
                 std::vector<SceneObject*>(scene->Roots().begin(), scene->Roots().end())) {
                // Ground, camera and other roots without a NetworkTarget stay as they are.
                if (!root->Get<NetworkTarget>()) continue;
                due += share;
                root->SetActive(due >= 1);
                if (due >= 1) due -= 1;
            }
    }
    /// The main thread's work for some frames, in milliseconds each.
    void Measure(std::vector<double>& times) {
        // The first four frames are not counted, because actors who have just woken may have work
        // to catch up on. Walk stands before the clock starts, so a call adds twelve times without
        // the handling of the movement messages.
        for (int frame = 0; frame < 16; ++frame) {
            Walk();
            const double start = Worked();
            Frame();
            if (frame >= 4) times.push_back(Worked() - start);
        }
    }
    // Partly reorders the caller's list, which must not be empty. Of an even number it gives the
    // upper middle value.
    static double Median(std::vector<double>& times) {
        std::nth_element(times.begin(), times.begin() + std::ptrdiff_t(times.size() / 2), times.end());
        return times[times.size() / 2];
    }
    static double Worked() { return Clock::ThreadSeconds() * 1e3; }

    static constexpr Vec3 Square{817, 4.74f, 480};
    SessionRig rig;
    // The fixed seed gives the same places and walks in each run.
    std::mt19937 random{3};
    std::vector<double> arriving;  ///< the work of each frame in which people were built
    int players_ = 0, npcs_ = 0;
};

}  // namespace

TEST_F(Crowd, ATownFullOfPeople) {
    World* worlds[3];
    // All three towns are filled alike, but only the first is shown and takes input.
    for (World*& world : worlds) {
        world = &OpenTown();
        world->SetShown(world == worlds[0]);
        world->SetTakesInput(world == worlds[0]);
        Arrive(200, 300);
        BuildUp(*world);
    }
    // Sorted, the value at 99 hundredths of the way is the limit that 99 frames of 100 keep: of
    // 300 frames, number 297.
    std::sort(arriving.begin(), arriving.end());
    std::printf("while they arrive: %.2f ms or less in 99 frames of 100, %.2f at the worst\n",
                arriving[arriving.size() * 99 / 100], arriving.back());
    // In turns, so that whatever else the machine does disturbs all alike.
    std::vector<double> half, full, three;
    for (int round = 0; round < 12; ++round) {
        // Three states follow each other: half of the first town awake, then all of it, then the
        // two hidden towns awake as well. The hidden ones sleep again at the start of the next
        // round, or they would weigh on the first two figures.
        for (World* hidden : {worlds[1], worlds[2]}) Wake(*hidden, 0);
        Wake(*worlds[0], 0.5f);
        Measure(half);
        Wake(*worlds[0], 1);
        Measure(full);
        for (World* hidden : {worlds[1], worlds[2]}) Wake(*hidden, 1);
        Measure(three);
    }
    std::printf("a frame of the town: %.2f ms with 250 people, %.2f with 500, %.2f beside two hidden ones\n",
                Median(half), Median(full), Median(three));
    // Twice the people take more than twice the time once they outgrow the processor's cache.
    EXPECT_LT(Median(full), 3.6 * Median(half)) << "grows with the people";
    // A thousand people awake in hidden towns may add at most a third to the frame of the 500 in
    // sight.
    EXPECT_LT(Median(three), 1.33 * Median(full));
}

TEST_F(Crowd, EverybodyInCapeAndWings) {
    // Set before anybody is built, so that looks made from then on find it. It is cleared at the
    // end, because it would outlast this test.
    ItemLooks::EffectMaterial = ZoQ5FxPlayer::SharedMaterial;
    // Two towns with the same people; one sleeps while the other is measured.
    World& plain = OpenTown();
    Arrive(200, 300);
    BuildUp(plain);
    World& adorned = OpenTown();
    // Arrive has drawn numbers for the first town; starting over from the fixture's seed puts the
    // second crowd in the same places.
    random.seed(3);
    Arrive(200, 300);
    BuildUp(adorned);
    std::vector<SceneObject*> wearers;
    for (NetworkTarget* target : adorned.FindAll<NetworkTarget>())
        if (!target->IsNpc) wearers.push_back(&target->Owner());
    auto dress = [](SceneObject& actor, bool on) {
        const int number = actor.Get<NetworkTarget>()->Id;
        const std::uint8_t race = actor.Get<ZoCleanCharacterRig>()->Race();
        // Spreads different capes over the crowd: number 13 gets 6 * 100 + 3 = 603. When
        // undressing, -1 stands for no cape and 0 for no wings.
        ZoCapeAppearance::Apply(actor, std::int16_t(on ? number % 7 * 100 + number % 5 : -1), 0, 0, 0, race);
        ZoClanArmbandAppearance::Apply(actor, on, std::uint8_t(1 + number % 5), race, 0, 0);
        ZoWingAppearance::Apply(actor, on ? 810178000 : 0);
        actor.Get<ZoPerformanceVisual>()->Refresh();
    };
    {
        World::Scope inside(adorned);
        for (SceneObject* actor : wearers) dress(*actor, true);
    }

    std::vector<double> times[2], dressing;
    std::size_t calls[2] = {};
    for (int round = 0; round < 24; ++round) {
        // Even rounds show the plain town and odd ones the adorned, twelve each.
        World &shown = round % 2 ? adorned : plain, &other = round % 2 ? plain : adorned;
        for (World* world : {&shown, &other}) {
            World::Scope inside(*world);
            world->SetShown(world == &shown);
            world->SetTakesInput(world == &shown);
            // The comparison becomes a share of 1 or 0: the town in sight is wide awake, the other
            // sleeps completely.
            Wake(*world, world == &shown);
        }
        Measure(times[round % 2]);
        World::Scope inside(shown);
        DrawList list;
        list.Build(*Camera::Main());
        calls[round % 2] = 0;
        // Neighbouring items that Alike joins count as one call: a group of five moves the index
        // on by five.
        for (std::size_t item = 0; item < list.Size(); item += list.Alike(item)) ++calls[round % 2];
        if (&shown != &adorned) continue;
        // Only the adorned rounds come this far, each with a wearer of its own. Undressing is left
        // out of the time, while the frame after dressing is included, so that work put off until
        // then counts.
        dress(*wearers[round], false);
        const double start = Worked();
        dress(*wearers[round], true);
        Frame();
        dressing.push_back(Worked() - start);
    }
    // The last round showed the adorned town, so the last frame is one in which its capes could be
    // seen.
    const auto capes = std::ranges::count_if(adorned.FindAll<ZoCapeCloth>(), [](ZoCapeCloth* cloth) {
        return cloth->Owner().Get<Renderer>()->SeenLastFrame();
    });
    std::printf(
        "the crowd: %.2f ms and %zu draw calls; in capes, wings and armbands: %.2f ms (%.2f times) and %zu, "
        "with %td capes in sight\n",
        Median(times[0]), calls[0], Median(times[1]), Median(times[1]) / Median(times[0]), calls[1], capes);
    std::printf("a frame in which somebody puts all three on: %.2f times the usual\n",
                Median(dressing) / Median(times[1]));
    ItemLooks::EffectMaterial = nullptr;
}

TEST_F(Crowd, AHundredStalls) {
    constexpr u16 Stalls = 100;
    World& world = OpenTown();
    World::Scope inside(world);
    Canvas& canvas = Canvas::Make("HUD", 1000, {.reference = {1920, 1080}});
    canvas.Owner().Add<ZoPlayerMerchantUI>();
    // Ten rows of ten vendors, two metres apart: x from -9 to 9 and z from 4 to 22 before the
    // square's centre. The ids start at 1.
    for (u16 i = 0; i < Stalls; ++i)
        rig->Nearby().OnPlayerSpawned(
            WorldTest::Player(i + 1, Square + Vec3(i % 10 * 2 - 9, 0, 4 + i / 10 * 2)));
    // Set by hand, since Arrive isn't used here and BuildUp would otherwise wait for nobody.
    players_ = Stalls;
    BuildUp(world);
    // Vendors sit, but the camera never rests, so that every sign moves in every frame.
    auto measure = [&](std::vector<double>& times) {
        for (int frame = 0; frame < 24; ++frame) {
            Camera::Main()->Owner().SetPosition(Square + Vec3(0.05f * float(frame), 5, -11));
            const double start = Worked();
            Frame();
            if (frame >= 4) times.push_back(Worked() - start);
        }
    };
    std::vector<double> crowd, market;
    std::ptrdiff_t signs = 0;
    for (int round = 0; round < 8; ++round) {
        // In each round the crowd is measured after the message with 2 and the market after the
        // one with 7, so that both figures come from the same vendors under the same conditions.
        for (u16 id = 1; id <= Stalls; ++id) rig.Receive(WizMerchant, u8(2), id);
        measure(crowd);
        for (u16 id = 1; id <= Stalls; ++id)
            rig.Receive(WizMerchant, u8(7), u16(1), GameText{"Ucuz iksir ve ok"}, id, u8(0), u32(389010000));
        measure(market);
        signs = std::ranges::count_if(canvas.Owner().FindBelow("ZoMerchantDisplays")->Children(),
                                      &SceneObject::Active);
    }
    EXPECT_EQ(signs, Stalls);
    std::printf("a frame of a hundred vendors: %.2f ms, with signs and counters %.2f (%+.0f %%)\n",
                Median(crowd), Median(market), (Median(market) / Median(crowd) - 1) * 100);
}

TEST_F(Crowd, EverybodyCastsOnceASecond) {
    WornEffects::Wire();
    World& world = OpenTown();
    Arrive(200, 300);
    BuildUp(world);
    World::Scope inside(world);
    auto drawCalls = [] {
        DrawList list;
        list.Build(*Camera::Main());
        return list.Size();
    };
    // Each takes the three steps of one skill after the other, at somebody near by in the list.
    int tick = 0;
    // Everybody repeats a cycle of 60 frames, shifted by the id, with steps at 0, 40 and 55, so
    // casts spread over the frames. Caster 7 begins at tick 53, where (53 + 7) / 60 = 1 picks
    // skill 7 + 1 = 8 of the table. At tick 93 the quotient is still 1, so the second step belongs
    // to the same skill. The tick runs on between calls, and the cycle with it.
    auto cast = [&](int frames, bool casting) {
        constexpr std::uint32_t skills[] = {101001, 101002, 101505, 102003, 102710, 103001,
                                            103505, 103705, 103805, 104002, 104605, 104705};
        std::vector<double> times;
        for (int frame = 0; frame < frames; ++frame, ++tick) {
            Walk();
            // Walk stays outside the time again, but the casts are inside it, because their
            // handling is what is being measured.
            const double start = Worked();
            for (int id = 1; casting && id <= 200; ++id)
                if (const int at = (tick + id) % 60; at == 0 || at == 40 || at == 55)
                    rig->Magic().OnMagicProcess(
                        {.Stage = std::uint8_t(at == 0    ? 1
                                               : at == 40 ? 2
                                                          : 3),
                         .SkillId = skills[std::size_t(id + (tick + id) / 60) % std::size(skills)],
                         .CasterId = std::int16_t(id),
                         .TargetId = std::int16_t(id % 200 + 1)});
            Frame();
            times.push_back(Worked() - start);
        }
        return Median(times);
    };
    const double plain = cast(60, false);
    const std::size_t plainCalls = drawCalls();

    constexpr std::uint32_t Fireball = 103505;
    // Loaded to the end before the clock starts, so that the next figure shows the playing of the
    // effect and not the reading of its files.
    ZoSkillFxPreloader::Skill(Fireball);
    while (ZoSkillFxPreloader::Busy()) Frame();
    const double start = Worked();
    for (std::uint8_t stage : {1, 2})
        ZoSkillFxRenderer::Play(Fireball, world.FindTagged("Player"), nullptr, stage, {},
                                Square + Vec3(0, 1, 9));
    Frame();
    const double first = Worked() - start;

    // Ten seconds of casting come before the memory is read, so that effects loaded or kept for
    // reuse are mostly there already. What five more seconds add is then closer to real growth.
    cast(600, true);
    const auto memory = double(mallinfo2().uordblks);
    const double casting = cast(300, true);
    std::printf(
        "the crowd: %.2f ms and %zu draw calls; casting: %.2f ms and %zu; five more seconds of it: %.0f kB "
        "more\n",
        plain, plainCalls, casting, drawCalls(), (double(mallinfo2().uordblks) - memory) / 1024);
    std::printf("the frame of a first, prepared cast: %.2f ms\n", first);

    // While the town is hidden, casting is measured first. Two seconds without it let the last
    // effects end before the quiet figure is taken.
    world.SetShown(false);
    const double hiddenCasting = cast(120, true);
    cast(120, false);
    std::printf("in the background: %.2f ms, casting: %.2f ms\n", cast(60, false), hiddenCasting);
    world.SetShown(true);

    Wake(world, 0);
    // With everybody asleep, the five seconds give the last effects time to go and yield the cost
    // of the town alone, which is subtracted below.
    const double empty = cast(300, false);
    // Fifty systems of at most 200 make the 10,000. At 400 a second they need at least 30 of the
    // 120 frames to fill up, so the median can fall on full ones.
    for (int i = 0; i < 50; ++i) {
        auto& system = SceneObject::Make("Sparks").Add<ParticleSystem>();
        system.Owner().SetPosition(Somewhere());
        system.SetMaterial(FxMaterial({}));
        system.settings = {.looping = true,
                           .perSecond = 400,
                           .most = 200,
                           .speed = 1,
                           .spin = 1,
                           .colors = {{0, Color(1)}, {1, Color(0)}}};
        system.Play();
    }
    std::printf("10,000 particles: %.2f ms\n", cast(120, false) - empty);
    // The hooks are cleared, so that a later test doesn't find them still wired.
    ItemLooks::OnWeapon = nullptr;
    ItemLooks::OnArmor = nullptr;
}

TEST_F(Crowd, ComingAndGoingLeavesNothingBehind) {
    OpenTown();
    auto minutes = [&](int count) {
        // Each second in the game brings 24 actors and takes them away after 30 frames. The same
        // ids return in the next one, so remains of a former bearer would add up.
        for (int second = 0; second < count * 60; ++second) {
            Arrive(12, 12);
            for (int frame = 0; frame < 30; ++frame) Frame(1.0 / 30);
            for (int i = 1; i <= 12; ++i) {
                rig->Nearby().OnPlayerRemoved(std::uint16_t(i));
                rig->Nearby().OnNpcRemoved(std::uint16_t(10'000 + i));
            }
        }
        // One more frame after the last removals, so that objects which only go with a frame
        // aren't counted.
        Frame();
        return mallinfo2().uordblks;
    };
    // The first two minutes fill whatever is loaded once and kept, and only growth after that
    // counts. Eight minutes make 480 * 24 = 11,520 arrivals, so the limit of 500,000 bytes leaves
    // about 43 for each.
    const std::size_t before = minutes(2), after = minutes(8);
    std::printf("eight minutes of arriving and leaving: %.1f kB more\n",
                (double(after) - double(before)) / 1024);
    EXPECT_LT(after, before + 500'000);
}

}  // namespace ZoMobile
