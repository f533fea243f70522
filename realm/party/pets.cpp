/*
 * Gives each hero one pet, which is hatched from an egg, called by a skill, fed, loaded with items
 * and led along behind its owner. The record is kept by the owner's id and outlasts the creature's
 * appearances: the body is made on the first call, then reused, and zone 0 marks it as away. Call
 * and OnLeft switch between the two states, and Step moves just those bodies that are out. Feeding
 * and carrying work on the record and the owner's bag, whether or not the pet is called.
 */
#include <glm/geometric.hpp>

#include "realm/items/belongings.h"
#include "realm/quests/npc_menus.h"
#include "realm/world/rules.h"
#include "realm/world/skills.h"
#include "session/items/storage_items.h"

namespace ZoMobile::Realm {

namespace {

constexpr u32 Egg = 600'001'000, Pemmul = 610'001'000, SummonItem = 389'191'000, Food = 389'570'000;
constexpr u32 SummonSkill = 500'117;
constexpr i16 PetLook = 101;
constexpr u8 Command = 1, State = 5;
constexpr std::size_t Shoulder = 5;

/// The keeper hatches eggs; a pet that is called trots after its owner, eats and carries.
class Pets final : public Feature {
public:
    explicit Pets(GameWorld& world) : Feature(world) {
        On(WizItemUpgrade, 6, &Pets::Hatch);
        On(WizItemUpgrade, 10, &Pets::Transform);
        On(WizMagicProcess, &Pets::Call);
        On(WizPet, Command, &Pets::Order);
        On(WizItemMove, 1, &Pets::Move);
        constexpr u8 hatching = 9;
        world.Get<NpcMenus>().Serve(MakeTownsman("Seyis Orhun", 1222, {795, TownSquare.y, 490.5f}), hatching,
                                    -1, "13016_keeper.lua");
    }

private:
    struct Pet {
        std::string name = "Pemmul";
        i16 satiety = 6000;
        std::array<ZoItemSlot, 6> items{};
        Creature* body = nullptr;  ///< in zone 0 while it is not called
    };

    // One hero starts with all that is needed to try a pet: the egg, the summoning item and five
    // meals.
    void Furnish(Hero& hero) override {
        if (hero.name != "Selvora") return;
        for (const ZoItemSlot& item : {NewItem(Egg), NewItem(SummonItem), NewItem(Food, 5)}) hero.Pack(item);
    }

    void Hatch(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 hatch = 6, badName = 2;
        in.Skip(6);
        const u8 place = in.ReadUInt8();
        const std::string name = in.ReadZoText();
        // The place counts from the start of the bag and comes from the client, so its range is
        // tested before it is used as an index.
        if (place >= BagSize || hero.items[BagStart + place].Id != Egg)
            return hero.Say(WizItemUpgrade, hatch, u8(0), u8(1));
        if (name.size() < 2) return hero.Say(WizItemUpgrade, hatch, u8(0), badName);
        hero.items[BagStart + place] = NewItem(Pemmul);
        // The record is reused if the hero has hatched before: the name changes, while satiety and
        // carried items stay as they were.
        Pet& pet = pets_[hero.id];
        pet.name = name;
        hero.Say(WizItemUpgrade, hatch, u8(1), Pemmul, place, u32(hero.id), GameText{name}, u8(0), u8(1),
                 u16(0), pet.satiety);
    }

    /// There is nothing here to turn a pet into.
    void Transform(Hero& hero, ZoByteBuffer&) { hero.Say(WizItemUpgrade, u8(10), u8(0)); }

    bool Call(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 called = 1, level = 1, resistance = 5, satietyTold = 15;
        constexpr u16 life = 120, mana = 80, attack = 18, defence = 12;
        const SkillAct act = SkillAct::Read(in);
        if (act.skill != SummonSkill) return false;
        // Withdraws a pet that is already out, so a repeated call starts afresh and a cancelled
        // skill needs nothing more. It must come after the test above, or any other skill would
        // send the pet away.
        OnLeft(hero);
        if (act.step == SkillAct::CancelBuff || hero.items[Shoulder].Id != Pemmul) return true;
        Pet& pet = pets_[hero.id];
        if (!pet.body) {
            Creature body = MakeTownsman("", PetLook, hero.position);
            // Marks the new body as away until it gets the owner's zone below.
            body.zone = 0;
            // Keeps the address of the creature the world holds. Later calls reuse it, so the
            // world has to leave it in place.
            pet.body = &world_.Add(body);
        }
        pet.body->name = pet.name;
        pet.body->zone = hero.zone;
        pet.body->position = hero.position + Vec3(1.5f, 0, 0);
        world_.Appear(*pet.body);
        // Name and satiety come from the record; level, life, mana, attack, defence and resistance
        // are the constants above, the same for each pet.
        auto out = ZoByteBuffer::Of(Command, State, called, u16(1), u32(hero.id), GameText{pet.name}, u8(0),
                                    level, u16(1250), life, life, mana, mana, pet.satiety, attack, defence,
                                    resistance, ByteSpan(Bytes(62)));
        // Here the count goes before the duration, the other way round than in the item list of
        // Perks::Inspect.
        for (const ZoItemSlot& item : pet.items)
            out.Append(ZoByteBuffer::Of(item.Id, item.Count, item.Duration, ByteSpan(Bytes(13))).View());
        hero.SayPayload(WizPet, out);
        hero.Say(WizPet, Command, satietyTold, pet.satiety, pet.body->id);
        return true;
    }

    void OnLeft(Hero& hero) override {
        constexpr u8 withdrawn = 2;
        Creature* body = pets_[hero.id].body;
        // A hero without a body, or with one already away, ends here, so Call can use this method
        // without asking first.
        if (!body || body->zone == 0) return;
        world_.Vanish(*body);
        body->zone = 0;
        hero.Say(WizPet, Command, State, withdrawn);
    }

    void Order(Hero& hero, ZoByteBuffer& in) {
        constexpr int full = 10'000, meal = 2000;
        const u8 kind = in.ReadUInt8(), value = in.ReadUInt8();
        // It repeats what it is told to say.
        if (kind == State) return hero.Say(WizPet, Command, State, value, in.PeekRemaining());
        Pet& pet = pets_[hero.id];
        // A full pet refuses the meal, so no food is lost on it.
        if (value >= BagSize || hero.items[BagStart + value].Id != Food || pet.satiety == full)
            return hero.Say(WizPet, Command, kind, u8(0));
        ZoItemSlot& food = hero.items[BagStart + value];
        // The last meal clears the whole place, and the answer below then reports that emptied
        // place.
        if (--food.Count == 0) food = {};
        // The surplus of a meal is lost: 6000 becomes 8000, but 9000 becomes 10,000 and not
        // 11,000. The answer ends with what is still missing, 2000 in the first case.
        pet.satiety = i16(std::min(full, pet.satiety + meal));
        hero.Say(WizPet, Command, kind, u8(1), value, food.Id, food.Count, ByteSpan(Bytes(6)),
                 u16(full - pet.satiety));
    }

    bool Move(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 toPet = 12, fromPet = 13;
        const u8 direction = in.ReadUInt8();
        if (direction != toPet && direction != fromPet) return false;
        const u32 id = in.ReadUInt32();
        u8 bag = in.ReadUInt8(), place = in.ReadUInt8();
        // The message names the origin first and the goal second. After this swap, bag is the
        // place in the bag for both directions; the pointers are swapped back below so that source
        // is again where the item comes from.
        if (direction == fromPet) std::swap(bag, place);
        auto& items = pets_[hero.id].items;
        ZoItemSlot *source = BagPlace(hero, bag), *goal = place < items.size() ? &items[place] : nullptr;
        if (direction == fromPet) std::swap(source, goal);
        // The client names the item it means to move. If something else lies there by now, nothing
        // is moved and the answer is false.
        const bool good = source && goal && source->Id == id;
        if (good) {
            // Different items, or an item and an empty place, change places. Two single pieces of
            // the same item do so too, as 1 + 1 is not above 2; 3 and 4 of a kind go through
            // MoveStack.
            if (source->Id != goal->Id || source->Count + goal->Count <= 2)
                std::swap(*source, *goal);
            else
                MoveStack(*source, *goal, source->Id, source->Count);
        }
        hero.Say(WizItemMove, u8(1), good);
        return true;
    }

    void Step(double now) override {
        constexpr float near = 3;
        constexpr i16 running = 50;
        for (auto& [owner, pet] : pets_) {
            // The owner is looked up only for a pet that is out and due for its next step, and may
            // be missing from the world; both cases end in null.
            const Being* hero =
                pet.body && pet.body->zone && now >= pet.body->nextStep ? world_.Find(owner) : nullptr;
            // Besides sparing short walks, this keeps the two positions apart, as normalize has no
            // direction to give for a zero vector.
            if (!hero || glm::distance(hero->position, pet.body->position) < near) continue;
            pet.body->nextStep = now + 0.5;
            // The goal lies 1.5 from the owner on the side where the pet stands: with the owner at
            // 0 and the pet at 10, it walks to 1.5.
            world_.Walk(*pet.body,
                        hero->position + 1.5f * glm::normalize(pet.body->position - hero->position), running,
                        1);
        }
    }

    std::map<u16, Pet> pets_;
};

}  // namespace

void AddPets(GameWorld& world) { world.Install<Pets>(); }

}  // namespace ZoMobile::Realm
