#include "tests/session/answers.h"

#include "session/self/pet.h"
#include "session/self/points.h"
#include "session/self/self.h"
#include "tests/session/merchants/customer.h"
#include "tests/session/self/pet_record.h"

namespace ZoMobile {

namespace {

/// One item goes to the pet, and then one to another place of the bag.
struct MovesWithAPet {
    MovesWithAPet() {
        TellOwnRecord(rig);
        rig.Receive(WizPet, PetRecord("Minik").View());
        for (u32 i = 0; i < 2; ++i) bag.BagSlot(int(i)) = there.BagSlot(int(i)) = {389010000 + i, 1, 3};
    }
    void Ask(int which) {
        if (which == 0)
            rig->Pet().RequestPetItemMove(true, 0, 0);
        else
            rig->Items().RequestItemMove(ZoInventory::DirInvenInven, 1, 5);
    }
    std::vector<WirePacket> Serve(u8, ByteReader request) {
        constexpr u8 ToPet = 12;
        request.Skip(1);
        const u8 direction = request.U8();
        request.Skip(4);
        ZoItemSlot& source = there.BagSlot(request.U8());
        std::swap(source, direction == ToPet ? pet : there.BagSlot(request.U8()));
        return {Packet(WizItemMove, u8(1), u8(1))};
    }
    static std::array<u32, 4> Ids(ZoInventory& bag, const ZoItemSlot& pet) {
        return {bag.BagSlot(0).Id, bag.BagSlot(1).Id, bag.BagSlot(5).Id, pet.Id};
    }
    auto Shown() { return Ids(bag, rig->Pet().Pet().Items[0]); }
    auto Done() { return Ids(there, pet); }

    SessionRig rig;
    ZoInventory& bag = rig->Items().Inventory();
    ZoInventory there;
    ZoItemSlot pet;
};

/// Of five points some are spent on strength.
struct StatPoints {
    StatPoints() {
        TellOwnRecord(rig);
        rig->Self().SelfInfo().BonusPoints = i16(left);
    }
    void Ask(int) { rig->Points().RequestStatPoint(1); }
    std::vector<WirePacket> Serve(u8, ByteReader) {
        return {Packet(WizPointChange, u8(1), u8(60 - --left), ByteSpan(Bytes(15)))};
    }
    int Shown() const { return rig->Self().SelfInfo().BonusPoints; }
    int Done() const { return left; }

    SessionRig rig;
    int left = 5;
};

}  // namespace

using Talks = testing::Types<MovesWithAPet, StatPoints>;
INSTANTIATE_TYPED_TEST_SUITE_P(Self, Answers, Talks);

}  // namespace ZoMobile
