/*
 * Runs the practice realm around one table, everybody_, which maps ids to beings. Packets of
 * clients come in through Hear, which offers them to the handlers of the features; time comes in
 * through Step, which lets those act that no client plays. What happens goes out through
 * TellPayload to the clients in the same zone. Neighbours and creatures live in the world's own
 * deques, while a client's hero is only pointed to, from Enter until Leave. A fight runs from Hit
 * to Die, and from there to the features and to GiveExperience.
 */
#include "realm/world/game_world.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "realm/servers/game_guest.h"
#include "realm/world/feature.h"
#include "realm/world/records.h"
#include "realm/world/skills.h"

namespace ZoMobile::Realm {

namespace {

// The id alone tells what a being is, and the static_casts below rely on it: clients' heroes count
// up from 1, neighbours from 1000, creatures from 10000. Whatever is a Hero must have an id below
// FirstCreature.
constexpr u16 FirstNeighbour = 1000, FirstCreature = 10000;
constexpr u8 In = 1, Out = 2;
constexpr float BlowReach = 4;

const char* const SmallTalk[] = {"Selam!", "Köprünün orada canavar var.", "Takım arıyorum.", "İyi oyunlar."};

bool IsHero(const Being& being) { return being.id < FirstCreature; }
/// By a client.
bool IsPlayed(const Being& being) { return IsHero(being) && static_cast<const Hero&>(being).player; }

}  // namespace

void Hero::SayPayload(u8 opcode, const ZoByteBuffer& payload) const {
    if (player) player->SayPayload(opcode, payload);
}

GameWorld::GameWorld() {
    for (Hero& neighbour : FirstNeighbours()) Add(std::move(neighbour));
    for (Creature& creature : FirstCreatures()) Add(std::move(creature));
    AddFeatures(*this);
}

// Defined here because destroying the features needs the whole Feature class, which the header
// only declares.
GameWorld::~GameWorld() = default;

void GameWorld::Hear(Hero& hero, u8 opcode, ZoByteBuffer& payload) {
    for (const Handler& handler : handlers_[opcode]) {
        // A handler that declined may have read some bytes already, so each one starts at the
        // beginning again.
        payload.Rewind();
        if (handler(hero, payload)) return;
    }
}

void GameWorld::Furnish(Hero& hero) {
    hero.id = nextHeroId_++;
    for (auto& feature : features_) feature->Furnish(hero);
}

Hero& GameWorld::Add(Hero neighbour) {
    // Taken before the deque grows, so the first neighbour gets 1000. A deque leaves its elements
    // where they are when one is added at the end; the pointers in everybody_ depend on that, for
    // creatures too.
    const auto id = u16(FirstNeighbour + neighbours_.size());
    Add(neighbours_.emplace_back(std::move(neighbour)), id);
    return neighbours_.back();
}

Creature& GameWorld::Add(Creature creature) {
    const auto id = u16(FirstCreature + creatures_.size());
    Add(creatures_.emplace_back(std::move(creature)), id);
    return creatures_.back();
}

std::vector<Hero*> GameWorld::Players() {
    std::vector<Hero*> players;
    for (auto [id, being] : everybody_)
        if (IsPlayed(*being)) players.push_back(static_cast<Hero*>(being));
    return players;
}

void GameWorld::ChangeZone(Hero& hero, u8 zone, const Vec3& place) {
    constexpr u8 change = 3;
    // Leave clears the player, but the hero must still be told where to go. Leave also has to run
    // before the zone changes, as Vanish tells the zone that the hero stands in. Until Enter the
    // hero is not in everybody_ and hears nothing of any zone.
    GameGuest* player = hero.player;
    Leave(hero);
    hero.zone = zone;
    hero.position = hero.arrival = place;
    hero.player = player;
    hero.Say(WizZoneChange, change, u16(zone), PackedPosition(place));
}

void GameWorld::Add(Being& being, u16 id) {
    being.id = id;
    everybody_[id] = &being;
    Appear(being);
}

Being* GameWorld::Find(u16 id) {
    auto found = everybody_.find(id);
    return found == everybody_.end() ? nullptr : found->second;
}

Hero* GameWorld::FindHero(std::string_view name) {
    for (auto [id, being] : everybody_)
        if (IsHero(*being) && being->name == name) return static_cast<Hero*>(being);
    return nullptr;
}

bool GameWorld::IsPlaying(std::string_view account) const {
    for (auto [id, being] : everybody_)
        if (IsHero(*being))
            if (const GameGuest* player = static_cast<const Hero*>(being)->player)
                if (player->AccountName() == account) return true;
    return false;
}

void GameWorld::TellPayload(const Being& about, u8 opcode, const ZoByteBuffer& payload, const Being* except) {
    for (auto [id, being] : everybody_) {
        if (!IsHero(*being) || being == except || being->zone != about.zone) continue;
        if (GameGuest* player = static_cast<Hero*>(being)->player) player->SayPayload(opcode, payload);
    }
}

// The player must be set already. A hero that has an id keeps it, as after a zone change. Its
// client gets its own record first, then the zone; the features come last and can count on both.
void GameWorld::Enter(Hero& hero) {
    if (hero.id == 0) hero.id = nextHeroId_++;
    everybody_[hero.id] = &hero;
    hero.restState = 1;  // whoever has just come stands
    hero.player->SayPayload(WizMyinfo, SelfRecord(hero));
    ShowZone(hero);
    Appear(hero);
    for (auto& feature : features_) feature->OnEntered(hero);
}

void GameWorld::Leave(Hero& hero) {
    // While the player is still set, so that features can say a last word to the client. Vanish
    // below needs only the id and the zone, which stay.
    for (auto& feature : features_) feature->OnLeft(hero);
    hero.player = nullptr;
    everybody_.erase(hero.id);
    Vanish(hero);
}

void GameWorld::ShowZone(Hero& hero) {
    // Fallen heroes are shown and then declared dead; fallen creatures are left out until Act
    // brings them back.
    for (auto [id, being] : everybody_) {
        if (being == &hero || being->zone != hero.zone) continue;
        if (IsHero(*being)) {
            hero.player->Say(WizUserInout, In, u8(0), id, PlayerRecord(static_cast<Hero&>(*being)).View());
            if (!being->Alive()) hero.player->Say(WizDead, id);
        } else if (being->Alive())
            hero.player->Say(WizNpcInout, In, id, CreatureRecord(static_cast<Creature&>(*being)).View());
    }
}

void GameWorld::Appear(const Being& being) {
    if (IsHero(being)) {
        auto record = PlayerRecord(static_cast<const Hero&>(being));
        TellPayload(being, WizUserInout, ZoByteBuffer::Of(In, u8(0), being.id, record.View()), &being);
        if (!being.Alive()) TellPayload(being, WizDead, ZoByteBuffer::Of(being.id), &being);
    } else {
        Tell(being, WizNpcInout, In, being.id, CreatureRecord(static_cast<const Creature&>(being)).View());
    }
}

void GameWorld::Vanish(const Being& being) {
    if (IsHero(being))
        Tell(being, WizUserInout, Out, u8(0), being.id);
    else
        Tell(being, WizNpcInout, Out, being.id);
}

void GameWorld::Walk(Being& being, const Vec3& to, std::int16_t speed, u8 flag) {
    being.position = to;
    if (IsHero(being))
        TellPayload(being, WizMove, ZoByteBuffer::Of(being.id, PackedPosition(to), speed, flag), &being);
    else
        Tell(being, WizNpcMove, u8(1), being.id, PackedPosition(to), speed);
}

void GameWorld::Turn(Being& being, std::int16_t facing) {
    // Travels in hundredths of a radian: 157 is 1.57.
    being.facing = facing / 100.0f;
    TellPayload(being, WizRotate, ZoByteBuffer::Of(being.id, facing), &being);
}

void GameWorld::Speak(const Being& being, u8 type, std::string_view text) {
    TellPayload(being, WizChat, Line(being, type, text));
}

ZoByteBuffer GameWorld::Line(const Being& being, u8 type, std::string_view text) {
    constexpr u8 rank = 0, authority = 1;
    return ZoByteBuffer::Of(type, being.nation, being.id, ShortGameText{being.name}, GameText{text}, rank,
                            authority);
}

void GameWorld::Hit(Being& attacker, Being& target, int damage, bool blow) {
    constexpr u8 byHand = 1, missed = 0, hit = 1, kind = 0;
    constexpr int missesOneIn = 10;
    if (!attacker.Alive() || !target.Alive()) return;
    // Only blows can miss; the effect of a skill always hits. A miss still makes the attacker a
    // foe below.
    const bool misses = blow && random_() % missesOneIn == 0;
    if (blow) Tell(attacker, WizAttack, byHand, misses ? missed : hit, attacker.id, target.id);
    if (!IsPlayed(target)) target.foe = attacker.id;
    if (misses) return;
    // Random gives either sign, so 10 becomes something from 8 to 12 before the fraction is cut. A
    // damage of 1 may be cut to 0, hence the lower bound.
    damage = std::max(1, int(float(damage) * (1 + Random(0.2f))));
    target.hp = std::max(0, target.hp - damage);
    Tell(target, WizTargetHp, target.id, kind, u32(target.maxHp), u32(target.hp), std::int16_t(-damage),
         attacker.id, kind);
    if (IsPlayed(target))
        static_cast<Hero&>(target).player->Say(WizHpChange, u16(target.maxHp), u16(target.hp), attacker.id);
    if (!target.Alive()) Die(attacker, target);
}

void GameWorld::TellLife(const Being& being) {
    Tell(being, WizTargetHp, being.id, u8(0), u32(being.maxHp), u32(being.hp));
    if (!IsPlayed(being)) return;
    const auto& hero = static_cast<const Hero&>(being);
    hero.player->Say(WizHpChange, u16(hero.maxHp), u16(hero.hp));
    hero.player->Say(WizMspChange, u16(hero.maxMp), u16(hero.mp));
}

std::vector<Being*> GameWorld::Near(const Hero& hero, Vec3 place, float radius) {
    std::vector<Being*> near;
    for (auto [id, being] : everybody_) {
        const Vec3 way = being->position - place;
        // Other heroes are included, so the caller decides who is an enemy. Height does not count.
        if (being != &hero && being->Alive() && being->zone == hero.zone &&
            std::hypot(way.x, way.z) <= radius)
            near.push_back(being);
    }
    return near;
}

void GameWorld::Die(Being& killer, Being& victim) {
    constexpr double absence = 10;
    // Hit has just made the killer the victim's foe; without this the victim would rise and go on
    // fighting. Others who are after the victim give up in Fight.
    killer.foe = victim.foe = 0;
    Tell(victim, WizDead, victim.id);
    // Act compares this with the time given to Step, so both must come from the same clock. A
    // played hero waits for Revive instead.
    if (!IsPlayed(victim)) victim.backAt = Now() + absence;
    for (auto& feature : features_) feature->OnKilled(killer, victim);
    Hero* winner = IsHero(killer) ? static_cast<Hero*>(&killer) : nullptr;
    if (!winner || !winner->player) return;
    GiveExperience(*winner, 50);
}

void GameWorld::GiveExperience(Hero& hero, std::int64_t points) {
    constexpr u8 highestLevel = 83, statPoints = 3, skillPoints = 2;
    constexpr int life = 40;
    hero.experience += points;
    // Below the highest level the cap changes nothing; at that level it holds the experience at
    // the mark. Otherwise the rest is carried over: 9,990 and 50 points against 10,000 leave 40,
    // and the next level needs 11,000.
    if (hero.experience < hero.nextLevelAt || hero.level == highestLevel) {
        hero.experience = std::min(hero.experience, hero.nextLevelAt);
        return hero.Say(WizExpChange, u8(1), hero.experience);
    }
    hero.experience -= hero.nextLevelAt;
    hero.nextLevelAt += hero.nextLevelAt / 10;
    ++hero.level;
    hero.freeStatPoints += statPoints;
    hero.skillPoints[0] += skillPoints;
    hero.hp = hero.maxHp += life;
    hero.mp = hero.maxMp;
    hero.Say(WizLevelChange, hero.id, hero.level, hero.freeStatPoints, hero.skillPoints[0], hero.nextLevelAt,
             hero.experience, u16(hero.maxHp), u16(hero.hp), u16(hero.maxMp), u16(hero.mp));
    Appear(hero);
}

void GameWorld::Revive(Hero& hero, const Vec3& place) {
    // Before Appear, which would otherwise declare the hero dead again.
    hero.hp = hero.maxHp;
    hero.position = place;
    hero.Say(WizRegene, PackedPosition(place));
    Appear(hero);
    TellLife(hero);
}

void GameWorld::Warp(Hero& hero, const Vec3& place) {
    hero.Say(WizWarp, PackedPosition(place));
    hero.position = place;
    Appear(hero);
}

void GameWorld::Step(double now) {
    // Act can lead through Hit and Die to the features' OnKilled, all inside this loop. The being
    // whose turn it is must not be erased from everybody_ there, or the loop loses its place.
    for (auto [id, being] : everybody_) {
        if (IsPlayed(*being))
            SkillRules::ExpireBuffs(static_cast<Hero&>(*being), now);
        else
            Act(*being, now);
    }
    for (auto& feature : features_) feature->Step(now);
}

void GameWorld::Act(Being& being, double now) {
    if (!being.Alive()) {
        if (now < being.backAt) return;
        Vanish(being);
        being.hp = being.maxHp;
        being.position = being.home;
        Appear(being);
    }
    if (being.foe) return Fight(being, now);
    Stroll(being, now);
    if (IsHero(being) && now >= being.nextWords) {
        // The first time only sets the clock, so that the neighbours do not all speak at the
        // start. After that 10 to 30 seconds pass, as Random may also be negative.
        if (being.nextWords > 0) Speak(being, 1, SmallTalk[random_() % std::size(SmallTalk)]);
        being.nextWords = now + 20 + Random(10);
    }
}

/// The nearest place between the town's two rows of stalls, and clear of its houses.
static Vec3 InMarketLane(const Vec3& place) {
    constexpr float halfWidth = 10, southEnd = 486;
    return {std::clamp(place.x, TownSquare.x - halfWidth, TownSquare.x + halfWidth), place.y,
            std::max(place.z, southEnd)};
}

void GameWorld::Stroll(Being& being, double now) {
    // Told twice a second, as clients tell of their own steps, and as fast as figures walk.
    constexpr float pace = 1.35f, every = 0.5f;
    if (being.walksAround <= 0 || now < being.nextStep) return;
    being.nextStep = now + every;
    const Vec3 way = being.goal - being.position;
    const float length = std::hypot(way.x, way.z);
    // A goal of zero means that none has been chosen yet. The least length also keeps the division
    // below from zero.
    if (length > 0.01f && being.goal != Vec3(0)) {
        // A step is 0.675 long, and the last one ends on the goal itself.
        const Vec3 next = being.position + way * std::min(1.0f, pace * every / length);
        if (!IsHero(being) || !BumpsIntoSomebody(being, next)) return Walk(being, next, 13, 3);
    }
    // Arrived, or a hero found somebody in its way: it is told as standing, and gets a new goal
    // and a rest of 1 to 7 seconds.
    Walk(being, being.position, 0, 0);
    being.goal = being.home + Vec3(Random(being.walksAround), 0, Random(being.walksAround));
    if (IsHero(being)) being.goal = InMarketLane(being.goal);
    being.nextStep = now + 4 + Random(3);
}

bool GameWorld::BumpsIntoSomebody(const Being& being, const Vec3& next) const {
    constexpr float armsLength = 1.5f;
    for (const auto& [id, other] : everybody_) {
        if (other == &being || other->zone != being.zone) continue;
        auto from = [at = other->position](const Vec3& place) {
            return std::hypot(place.x - at.x, place.z - at.z);
        };
        // Who is too near already may walk away.
        if (from(next) < armsLength && from(next) < from(being.position)) return true;
    }
    return false;
}

void GameWorld::Fight(Being& being, double now) {
    constexpr float givesUpAt = 40;
    Being* foe = Find(being.foe);
    // Measured from home and not from where the being stands, so that nobody can lure it far away.
    if (!foe || !foe->Alive() || foe->zone != being.zone ||
        glm::distance(foe->position, being.home) > givesUpAt) {
        being.foe = 0;
        return;
    }
    if (now < being.nextBlow) return;
    being.nextBlow = now + 1.2;
    Vec3 way = foe->position - being.position;
    float distance = std::hypot(way.x, way.z);
    constexpr std::int16_t running = 45;
    // Runs at most 5 and stops 1 short of the foe: from 10 away it covers 5, from 4.5 it covers
    // 3.5. Each turn is either a run or a blow, and both cost the same wait.
    if (distance > BlowReach)
        Walk(being, being.position + way * (std::min(5.0f, distance - 1) / distance), running, 1);
    else
        Hit(being, *foe, being.power);
}

}  // namespace ZoMobile::Realm
