#include <algorithm>

#include "realm/world/feature.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

/// What monsters leave on the ground.
class Loot final : public Feature {
public:
    explicit Loot(GameWorld& world) : Feature(world) {
        On(WizBundleOpenReq, &Loot::OpenBundle);
        On(WizItemGet, &Loot::TakeLoot);
    }

private:
    void OnKilled(Being& killer, Being& victim) override {
        auto* hero = dynamic_cast<Hero*>(&killer);
        auto* creature = dynamic_cast<Creature*>(&victim);
        if (!hero || !hero->player || !creature || !creature->leavesLoot) return;
        const u32 bundle = nextBundle_++;
        bundles_[bundle] = {ZoItemSlot{.Id = GoldItem, .Count = 120}, NewItem(LifePotion, 2)};
        hero->Say(WizItemDrop, victim.id, bundle, u8(1));
    }

    void OpenBundle(Hero& hero, ZoByteBuffer& in) {
        u32 bundle = in.ReadUInt32();
        auto found = bundles_.find(bundle);
        if (found == bundles_.end()) return hero.Say(WizBundleOpenReq, bundle, u8(0));
        auto answer = ZoByteBuffer::Of(bundle, u8(1));
        for (const ZoItemSlot& item : found->second) {
            answer.Write(item.Id);
            answer.Write(item.Count);
        }
        hero.SayPayload(WizBundleOpenReq, answer);
    }

    void TakeLoot(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 refused = 0, taken = 1, bagFull = 6;
        u32 bundle = in.ReadUInt32(), id = in.ReadUInt32();
        u16 place = in.ReadUInt16();
        auto found = bundles_.find(bundle);
        if (found == bundles_.end() || place >= found->second.size() || found->second[place].Id != id ||
            id == 0)
            return hero.Say(WizItemGet, refused);
        ZoItemSlot& item = found->second[place];
        u8 position = 0xFF;
        u16 count = item.Count;
        if (id == GoldItem) {
            hero.gold += count;
        } else {
            auto bag = std::span(hero.items).subspan(BagStart, BagSize);
            auto slot =
                std::find_if(bag.begin(), bag.end(), [&](const ZoItemSlot& held) { return held.Id == id; });
            if (slot == bag.end())
                slot =
                    std::find_if(bag.begin(), bag.end(), [](const ZoItemSlot& held) { return held.Id == 0; });
            if (slot == bag.end()) return hero.Say(WizItemGet, bagFull);
            count += slot->Count;
            *slot = {.Id = id, .Duration = item.Duration, .Count = count};
            position = static_cast<u8>(slot - bag.begin());
        }
        hero.Say(WizItemGet, taken, bundle, position, id, count, hero.gold, place);
        item = {};
    }

    std::map<u32, std::array<ZoItemSlot, 8>> bundles_;
    u32 nextBundle_ = 1;
};

}  // namespace

void AddLoot(GameWorld& world) { world.Install<Loot>(); }

}  // namespace ZoMobile::Realm
