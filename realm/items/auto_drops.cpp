#include "realm/world/feature.h"

namespace ZoMobile::Realm {

namespace {

/// Every third try of a miner or a fisher brings something by itself. The work is another feature's to
/// answer.
class AutoDrops final : public Feature {
public:
    explicit AutoDrops(GameWorld& world) : Feature(world) { On(WizMining, &AutoDrops::Watch); }

private:
    bool Watch(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 autoDrop = 0xBA, mines = 2, stopsMining = 3, fishes = 7, stopsFishing = 8, ended = 2;
        constexpr u32 experience = 900'001'000;
        const u8 operation = in.ReadUInt8();
        if (operation == stopsMining || operation == stopsFishing) hero.Say(Varlock, autoDrop, ended, u32(0));
        if ((operation == mines || operation == fishes) && ++tries_[hero.id] % 3 == 0)
            hero.Say(Varlock, autoDrop, u8(operation == fishes), experience);
        return false;
    }

    std::map<u16, int> tries_;
};

}  // namespace

void AddAutoDrops(GameWorld& world) { world.Install<AutoDrops>(); }

}  // namespace ZoMobile::Realm
