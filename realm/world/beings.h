#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/vectors.h"
#include "net/packet.h"
#include "session/nearby/player_records.h"

namespace ZoMobile::Realm {

class GameGuest;

/// Whoever lives in the practice realm.
struct Being {
    virtual ~Being() = default;

    std::uint16_t id = 0;
    std::string name;
    std::uint8_t nation = 1, level = 1;
    std::uint8_t zone = 21;
    Vec3 position{}, home{};
    float facing = 0;  ///< in radians
    int maxHp = 500, hp = 500;
    int power = 10;  ///< of its blows, when no client plays it

    // What those do that no client plays; times in seconds.
    float walksAround = 0;  ///< how far from home
    Vec3 goal{};            ///< of its walk
    double nextStep = 0, nextBlow = 0, nextWords = 0, backAt = 0;
    std::uint16_t foe = 0;

    bool Alive() const { return hp > 0; }
};

struct Creature : Being {
    std::int16_t prototype = 0;
    std::uint16_t picture = 0;  ///< 0: as its prototype
    std::uint8_t kind = 0, type = 0;
    std::int32_t sellingGroup = 0;
    bool leavesLoot = true;
    std::uint8_t gateState = 0;  ///< of gates and bridges: 1 is open
};

/// A character: of an account, or one that the realm plays itself.
struct Hero : Being {
    static constexpr int MaxWeight = 5000;

    Vec3 arrival{};  ///< where its last way led; there it rises when it has fallen
    std::uint8_t race = 1, face = 0;
    std::uint16_t characterClass = 101;
    std::uint32_t hair = 0;
    std::array<std::uint8_t, 5> stats{65, 65, 60, 50,
                                      50};  ///< strength, stamina, dexterity, intelligence, magic
    int maxMp = 300, mp = 300;
    std::int64_t experience = 0, nextLevelAt = 10'000;
    std::uint32_t gold = 25'000;
    std::int16_t freeStatPoints = 3;
    /// Free ones, and from the sixth on those of each skill tree: enough for one of every kind of skill.
    std::array<std::uint8_t, 9> skillPoints{5, 0, 0, 0, 0, 5, 3, 3, 1};
    /// 14 worn, 28 in the bag, 9 of the costume panel, 24 in the magic bags.
    std::array<ZoItemSlot, 75> items{};
    std::uint8_t restState = 1;
    std::uint32_t abnormal = 1;  ///< a size, or the skill that has transformed it
    std::uint8_t invisibility = 0;
    bool hidesHelmet = false, hidesCostume = false;
    bool hunts = false;  ///< its client does, by itself
    std::uint8_t rebirths = 0;
    ClanLook clan;
    std::uint32_t loyalty = 6200, monthlyLoyalty = 300;  ///< national points
    std::uint16_t coverTitle = 0;

    struct Buff {
        std::uint32_t skill;
        int kind;
        double until;
        bool extended = false;
    };
    std::vector<Buff> buffs;
    std::map<std::uint32_t, double> skillsReadyAt;

    /// Its name when it was chosen. Whoever is renamed comes back under this one when the connection is lost.
    std::string chosenAs;
    GameGuest* player = nullptr;  ///< none for those that the realm plays

    /// To its client, if it has one.
    void SayPayload(std::uint8_t opcode, const ZoByteBuffer& payload) const;
    template <class... Fields>
    void Say(std::uint8_t opcode, const Fields&... fields) const {
        SayPayload(opcode, ZoByteBuffer::Of(fields...));
    }
    /// Puts it into the first free place of the bag, without a word to the client. That place from 0; -1 when
    /// the bag is full.
    int Pack(const ZoItemSlot& item);
};

constexpr std::size_t BagStart = 14, BagSize = 28, CostumeStart = 42, MagicBagStart = 51;
enum AdornmentSlot : std::size_t {
    WingSlot = 42,
    CostumeHelmetSlot,
    LeftPathosSlot,
    RightPathosSlot,
    CostumeTopSlot,
    FairySlot,
    TattooSlot
};

struct Account {
    std::string name, password, wirePassword;
    std::uint8_t nation = 0;
    std::array<std::optional<Hero>, 4> slots;

    Hero* Find(std::string_view hero) {
        for (auto& slot : slots)
            if (slot && (slot->name == hero || slot->chosenAs == hero)) return &*slot;
        return nullptr;
    }
};

/// Between the market stalls of the town, where new characters begin.
constexpr Vec3 TownSquare{817.5f, 4.8f, 496};

/// Dressed and armed for its class.
Hero MakeHero(const char* name, std::uint8_t race, std::uint16_t characterClass, std::uint8_t level,
              Vec3 home);
/// Type 0 is a monster.
Creature MakeCreature(const char* name, std::int16_t prototype, std::uint8_t type, Vec3 home, int hp,
                      float walksAround);
/// An NPC that stands there to be talked to.
Creature MakeTownsman(const char* name, std::int16_t prototype, Vec3 home, std::uint8_t type = 15);

// Who is there from the start.
std::vector<Account> FirstAccounts();
std::vector<Hero> FirstNeighbours();
std::vector<Creature> FirstCreatures();

}  // namespace ZoMobile::Realm
