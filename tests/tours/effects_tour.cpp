
/*
 * Checks by counting live effect components, and by pictures, that weapon and skill effects appear
 * when wanted and vanish when the player hides them. Tour prepares the hero in the realm before
 * entering, takes pictures of standing effects, then lets a Brawl add fighters to the realm and
 * send their skill packets. The client builds its effects from what the realm tells it, so the
 * counts are awaited rather than read at once. The last part hides the effects and repeats a skill
 * step to prove that nothing new shows.
 */
#include "base/clock.h"
#include "base/settings.h"
#include "control/walking/camera_rig.h"
#include "core/client_context.h"
#include "effects/bundles/fx_player.h"
#include "effects/skills/fx_sequence.h"
#include "effects/skills/skill_fx.h"
#include "effects/weapons/rank_aura.h"
#include "effects/weapons/rebirth_glow.h"
#include "effects/weapons/weapon_fx.h"
#include "effects/weapons/windforce_fx.h"
#include "net/opcodes.h"
#include "quality/performance_settings.h"
#include "realm/realm.h"
#include "realm/world/game_world.h"
#include "realm/world/rules.h"
#include "session/items/items.h"
#include "session/session.h"
#include "tests/driver/visit.h"

namespace ZoMobile::Driver {

// Stands before the gates of the town with weapons that burn and glow, and watches twenty others fight.

namespace {

constexpr Vec3 Start(817.5f, 4.8f, 512);
constexpr int Fighters = 20;

// Searches anew at each call, so that a polling Await notices both new effects and those that have
// ended.
template <class T>
std::size_t CountOf() {
    return ZoClientContext::FindAll<T>().size();
}

// Keeps the realm's id and the full skill id of its fighters. Gather must run once before Step,
// which reads the list by index up to Fighters.
class Brawl {
public:
    explicit Brawl(Visit& visit) : visit_(visit) {}

    /// In two rows that face each other.
    void Gather() {
        struct Kind {
            std::uint8_t race;
            std::uint16_t classId;
            std::vector<std::uint32_t> skills;
        };
        const Kind kinds[] = {{1, 101, {505, 2, 805, 605, 705}},
                              {3, 103, {505, 705, 805, 2, 605}},
                              {2, 102, {505, 515, 710, 605, 1}},
                              {4, 104, {705, 505, 605, 2, 1}}};
        visit_.realm.Do([&](Realm::GameWorld& world) {
            for (int i = 0; i < Fighters; ++i) {
                // The kind goes round by four, and the skill moves on after each round, so five
                // skills per kind serve twenty fighters. Fighter 6 is of kind 2 and has skill 1 of
                // that list: 102 * 1000 + 515 = 102515.
                const Kind& kind = kinds[i % 4];
                // The first ten stand on the lower x side, and odd ones two metres further out.
                // Fighter 13 gets the offset 7.5, 0, 5.5 and so stands at 825, 4.8, 517.5.
                const Vec3 place =
                    Start + Vec3(i < Fighters / 2 ? -5.5f - float(i % 2) * 2 : 5.5f + float(i % 2) * 2, 0,
                                 1 + float(i % 10) * 1.5f);
                Realm::Hero hero = Realm::MakeHero(("Er" + std::to_string(i + 1)).c_str(), kind.race,
                                                   kind.classId, 40, place);
                hero.walksAround = 0;
                // This holds for one kind in four, thus five fighters, which is the number of
                // windforce effects Tour waits for. The left hand is emptied along with it.
                if (kind.classId == 102) {
                    hero.items[ZoInventory::RightHand] = Realm::NewItem(170801000);
                    hero.items[ZoInventory::LeftHand] = {};
                }
                fighters_.push_back(
                    {world.Add(std::move(hero)).id, kind.classId * 1000u + kind.skills[std::size_t(i / 4)]});
            }
        });
    }

    /// Everybody takes a step of their skill.
    void Step(std::uint8_t stage) {
        visit_.realm.Do([&](Realm::GameWorld& world) {
            for (std::size_t i = 0; i < fighters_.size(); ++i) {
                const auto [id, skillId] = fighters_[i];
                // The moral decides whom the packet names: 10 names nobody (-1), 7 names the foe,
                // and other values name the caster. The skill must be in the catalogue, since the
                // result is read without a test.
                const int moral = ZoSkillCatalog::TryGet(skillId)->Moral;
                // Eleven places on, wrapping at twenty: fighter 0 takes 11 and fighter 12 takes 3.
                // The position sent is the foe's even where the target is somebody else.
                const auto foe = fighters_[(i + Fighters / 2 + 1) % Fighters].first;
                const auto target = std::int16_t(moral == 10 ? -1 : moral == 7 ? foe : id);
                const Vec3 at = world.Find(foe)->position;
                const std::int16_t none = 0;
                world.Tell(*world.Find(id), WizMagicProcess, stage, skillId, id, target, std::int16_t(at.x),
                           std::int16_t(at.y), std::int16_t(at.z), none, none, none, none);
            }
        });
    }

private:
    Visit& visit_;
    std::vector<std::pair<std::uint16_t, std::uint32_t>> fighters_;
};

void Choose(bool hidden) {
    // Starts from the current options, so that the other choices stay as they are.
    ZoPerformanceOptions options = ZoPerformanceSettings::Current();
    options.hideItemGlow = options.hideSkillFx = hidden;
    ZoPerformanceSettings::Set(options, true);
}

Routine Tour(Visit& visit) {
    visit.StandAt("Selvora", Start);
    visit.realm.Change("Selvora", [](Realm::Hero& hero) {
        // Replaces the last digit by zero and adds ten: 170801004 becomes 170801010. Empty places
        // are skipped, or they would turn into an item with the id 10.
        for (ZoItemSlot& item : std::span(hero.items).first(ZoInventory::SlotMax))
            if (item.Id) item = Realm::NewItem(item.Id / 10 * 10 + 10);
    });
    co_await visit.Enter();
    Choose(false);
    SceneObject& self = *ZoClientContext::FindTagged("Player");
    co_await Await("a burning sword",
                   [] { return CountOf<ZoFarholtWeaponFx>() > 0 && CountOf<ZoRebirthGlow>() > 3; });
    co_await Await("gates and lamps", [] { return CountOf<ZoQ5FxPlayer>() > 6; });
    self.SetRotation(FromEuler({0, 110, 0}));
    co_await Seconds(1);
    // The glow pulses, so the picture waits for its peak and comes out alike in different runs.
    co_await Await("the height of the glow", [] { return ZoRebirthGlow::Pulse(Clock::Time()) == 1; });
    visit.Picture("effects-1-gates");

    Settings::SetInt("ZO.RankAura", 1);
    ZoRankAura::Apply(self, 1);
    visit.View().SetYaw(130);
    ZoSkillFxRenderer::PlayAnvilResult(1, Start + Vec3(6, 0, -1));
    ZoQ5FxPlayer::Create(SceneObject::Make("Box"), "ItemBoxFx", {"boxp01"})
        .Owner()
        .SetPosition(Start + Vec3(0, 0, -3));
    co_await Seconds(0.7f);
    visit.Picture("effects-2-aura");
    ZoRankAura::Apply(self, 0);

    Brawl brawl(visit);
    brawl.Gather();
    visit.View().SetYaw(0);
    co_await Await("twenty fighters", [] {
        return CountOf<ZoFarholtWindforceFx>() == Fighters / 4 && CountOf<ZoFarholtWeaponFx>() > Fighters / 2;
    });
    co_await Seconds(1);
    // The first stage gets longer before its check than the later two. The third is pictured
    // twice, a quarter of a second apart.
    for (std::uint8_t stage : {1, 2, 3}) {
        brawl.Step(stage);
        co_await Seconds(stage == 1 ? 0.5f : 0.15f);
        Check(CountOf<FxSequence>() > 0, "the fight shows nothing");
        co_await visit.Pictures("effects-3-fight-" + std::to_string(stage), stage == 3 ? 2 : 1, 0.25f);
    }

    Choose(true);
    // Checked without a wait: weapon effects must go within the call that hides them, while
    // running skill sequences are given time to end.
    Check(CountOf<ZoFarholtWeaponFx>() == 0, "weapons burn on against the player's choice");
    co_await Await("the end of all effects", [] { return CountOf<FxSequence>() == 0; });
    // The count has just reached zero, so a sequence found now must be new. The wait is the same
    // half second after which this stage did show effects before.
    brawl.Step(1);
    co_await Seconds(0.5f);
    Check(CountOf<FxSequence>() == 0, "skills show against the player's choice");
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "effects_tour", ZoMobile::Driver::Tour);
}
