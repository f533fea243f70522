// Fills the town's square with people who walk about, and prints what a frame costs. With ZO_DRAW_ALL
// set the triangles are really drawn; with ZO_PICTURES a picture of each crowd goes where --pictures says.
#include <malloc.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <random>

#include "actors/targets.h"
#include "base/clock.h"
#include "catalogs/new_character_set.h"
#include "core/client_context.h"
#include "effects/fx_drawing.h"
#include "effects/skills/skill_fx.h"
#include "engine/draw/camera.h"
#include "engine/draw/graphics.h"
#include "engine/scene/world.h"
#include "quality/performance_settings.h"
#include "session/nearby/nearby.h"
#include "session/session.h"
#include "tests/bench/crowd/capture_costs.h"
#include "tests/driver/visit.h"
#include "world/entities/world_sync.h"

namespace ZoMobile::Driver {
namespace {

// The first two numbers in statm are the total and the resident size, both in pages, hence the
// factor. If the file can't be read, resident stays 0 and so does the result.
double ResidentMegabytes() {
    long size = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> size >> resident;
    return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

// Puts players and NPCs into the world through the same calls on NearbyFamily that report spawns,
// moves and removals. players_ and npcs_ count who is there and also give the next free id: the
// ids in use are FirstPlayer up to FirstPlayer + players_ - 1, and likewise for NPCs. Spawning,
// leaving and walking all rely on these ranges having no gaps.
class Crowd {
public:
    explicit Crowd(Visit& visit) : visit_(visit), nearby_(visit.session->Nearby()) {}

    // Adds only the missing ones, so the numbers are totals: from 60 players, GrowTo(200, 0)
    // spawns 140. Asking for fewer than are there removes nobody. It ends once the newcomers can
    // be found as targets.
    Routine GrowTo(int players, int npcs) {
        constexpr std::pair<std::uint8_t, std::uint16_t> kinds[] = {
            {1, 101}, {2, 102}, {3, 103}, {4, 104}, {11, 201}, {12, 202}, {13, 203}, {12, 204}};
        // Counts from the targets already there, which may include others than this crowd, and has
        // to be read before the loops raise players_ and npcs_.
        const std::size_t all = Targetables::All().size() + std::size_t(players - players_ + npcs - npcs_);
        for (; players_ < players; ++players_) {
            PlayerSpawnInfo info;
            info.UserId = std::uint16_t(FirstPlayer + players_);
            info.Name = "Guest" + std::to_string(players_);
            std::tie(info.Race, info.ClassId) = kinds[players_ % std::size(kinds)];
            info.Level = 60;
            info.RestState = 1;
            // The hundreds of the class give the nation: 104 gives 1, 204 gives 2.
            info.Nation = std::uint8_t(info.ClassId / 100);
            info.EquippedItemIds = ZoNewCharSet::EquipmentFor(info.ClassId);
            info.Position = Somewhere();
            nearby_.OnPlayerSpawned(info);
        }
        for (; npcs_ < npcs; ++npcs_) {
            NpcSpawnInfo info;
            // Every tenth is a villager, so 300 NPCs are 30 villagers and 270 beasts, the latter
            // spread over three kinds.
            const bool villager = npcs_ % 10 == 0;
            info.NpcId = std::uint16_t(FirstNpc + npcs_);
            info.Name = villager ? "Villager" : "Beast";
            info.Kind = villager ? 2 : 1;
            // The inner assignment runs first, so both ids get the same number.
            info.PictureId = std::uint16_t(info.ProtoId = std::int16_t(villager ? 1001 : 101 + npcs_ % 3));
            info.Position = Somewhere();
            nearby_.OnNpcSpawned(info);
        }
        co_await Await(
            "the crowd", [all] { return Targetables::All().size() >= all; }, 120);
    }
    Routine Leave() {
        while (players_ > 0) nearby_.OnPlayerRemoved(std::uint16_t(FirstPlayer + --players_));
        while (npcs_ > 0) nearby_.OnNpcRemoved(std::uint16_t(FirstNpc + --npcs_));
        // Gives the world time to let go of the bodies, so that the next measurement doesn't still
        // see them.
        co_await Seconds(6);
    }

    // Takes 90 frames and prints the median, entry 45 of the sorted times, and entry 9 for the
    // quickest tenth. The counts of draw calls and triangles are those of the last frame only.
    Routine Measure() {
        std::vector<double> times;
        for (int frame = 0; frame < 90; ++frame) {
            Walk();
            // Read after Walk, so that the cost of inventing the moves isn't counted; what the
            // world does with them during the frame is.
            const double start = Clock::ThreadSeconds();
            co_await NextFrame();
            times.push_back(Clock::ThreadSeconds() - start);
        }
        std::ranges::sort(times);
        std::printf(
            "%4d players %4d NPCs: %5lld draw calls, %5.2f M triangles, %5.2f ms main thread (%.2f in the "
            "quickest tenth), %4.0f MB resident, %4.0f in use\n",
            players_, npcs_, static_cast<long long>(Graphics::LastFrame.calls),
            double(Graphics::LastFrame.triangles) / 1e6, times[times.size() / 2] * 1e3,
            times[times.size() / 10] * 1e3, ResidentMegabytes(),
            double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6);
    }
    /// One of them throws a ball of fire at a monster.
    void Fight() {
        constexpr std::uint32_t fireball = 103505;
        constexpr std::uint8_t strikes = 3;
        Walk();
        const NetworkWorldSync& sync = *NetworkWorldSync::Active();
        // Needs at least one player and one NPC, as the remainder by zero is undefined.
        ZoSkillFxRenderer::Play(fireball, sync.FindActor(std::uint16_t(FirstPlayer + random_() % players_)),
                                sync.FindActor(std::uint16_t(FirstNpc + random_() % npcs_)), strikes, {}, {});
    }
    void Picture() const {
        // The picture needs real triangles, so empty drawing is switched off for it and then put
        // back to what it was.
        const bool empty = std::exchange(Graphics::DrawsEmpty, false);
        Graphics::Watched = false;  // so that it is drawn anew
        visit_.Picture("crowd-" + std::to_string(players_ + npcs_));
        Graphics::Watched = true;
        Graphics::DrawsEmpty = empty;
    }

private:
    static constexpr int FirstPlayer = 3000, FirstNpc = 20'000;

    /// Before the camera.
    Vec3 Somewhere() {
        std::uniform_real_distribution<float> side(-25, 25), ahead(0, 50);
        const Vec3 right = ZoClientContext::Camera()->Owner().Right();
        // Up to 25 to either side and up to 50 ahead. Swapping x and z with one sign turned makes
        // "ahead" out of "right": (1, 0, 0) becomes (0, 0, 1), level with the ground.
        return Visit::At() + right * side(random_) + Vec3(-right.z, 0, right.x) * ahead(random_);
    }
    /// Each is told a new way about once a second.
    void Walk() {
        auto sometimes = [this] { return random_() % 30 == 0; };
        for (int i = 0; i < players_; ++i)
            if (sometimes())
                nearby_.OnPlayerMoved({.UserId = std::uint16_t(FirstPlayer + i),
                                       .Position = Somewhere(),
                                       .Speed = 45,
                                       .Flag = 1});
        for (int i = 0; i < npcs_; ++i)
            if (sometimes()) nearby_.OnNpcMoved(std::uint16_t(FirstNpc + i), Somewhere(), 4.5f);
    }

    Visit& visit_;
    NearbyFamily& nearby_;
    // A fixed seed, so that each run draws the same sequence of numbers.
    std::mt19937 random_{3};
    int players_ = 0, npcs_ = 0;
};

// Hides or shows again the renderers that use the look of effects, and those under the statues'
// topmost object. It sets just the ForcedOff reason, so calling it with false takes back what true
// did.
void HideOrnaments(bool hidden) {
    for (Renderer* renderer : World::Current().FindAll<Renderer>(Among::All)) {
        const SceneObject* top = &renderer->Owner();
        while (top->Parent()) top = top->Parent();
        const bool effect = std::ranges::any_of(renderer->Materials(), [](const Ref<Material>& material) {
            // Looks are compared by address: a material counts as an effect if it shares the very
            // look that a fresh FxMaterial has.
            return material && &material->Look() == &FxMaterial({})->Look();
        });
        if (effect || top->Name() == "Havelmere_NP_Statues") renderer->Hide(HiddenBy::ForcedOff, hidden);
    }
}

// Runs the whole course: the empty square with and without ornaments, then growing crowds, then
// the square after everybody has left, and last the cost of capturing during a fight. The settings
// are fixed before entering, so that all the figures are taken under the same ones.
Routine Measure(Visit& visit) {
    ZoPerformanceOptions options = ZoPerformanceSettings::Current();
    options.screenBloom = options.shadows = false;
    options.mapGroundHd = 0;
    options.maxCharacters = 0;  // all
    ZoPerformanceSettings::Set(options, true);
    co_await visit.Enter();
    Graphics::Watched = true;
    // Without a graphics card the triangles would hide all else.
    Graphics::DrawsEmpty = !std::getenv("ZO_DRAW_ALL");

    Crowd crowd(visit);
    std::printf("with the town's statues and effects:\n");
    co_await crowd.Measure();
    std::printf("without:\n");
    HideOrnaments(true);
    options.hideItemGlow = options.hideMobFx = true;
    ZoPerformanceSettings::Set(options, true);
    // The sizes must not fall from one step to the next, since GrowTo only adds.
    for (auto [players, npcs] : {std::pair(0, 0), {60, 0}, {200, 0}, {200, 300}}) {
        co_await crowd.GrowTo(players, npcs);
        co_await crowd.Measure();
        if (std::getenv("ZO_PICTURES")) crowd.Picture();
    }
    co_await crowd.Leave();
    // Nobody is left, as in the step with no players and no NPCs, so comparing the two lines shows
    // what memory a crowd leaves behind.
    co_await crowd.Measure();
    HideOrnaments(false);
    options.hideItemGlow = options.hideMobFx = false;
    ZoPerformanceSettings::Set(options, true);
    // The fight picks its two sides from the crowd, which Leave has just emptied.
    co_await crowd.GrowTo(200, 300);
    // The reference to crowd stays valid, because this routine keeps it alive while it waits here.
    co_await MeasureCapture([&] { crowd.Fight(); });
}

}  // namespace
}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "crowd_costs", ZoMobile::Driver::Measure);
}
