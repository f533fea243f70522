/*
 * Supplies two cases to the shared Answers suite, one moving items to a pet and one spending
 * points. In each, Ask() sends the client's request and Serve() plays the server on its own copy
 * of the data. Shown() reads the client's view and Done() the server's, in the same shape so that
 * they can be compared.
 */
#include "tests/session/answers.h"

#include "session/self/pet.h"
#include "session/self/points.h"
#include "session/self/self.h"
#include "tests/session/merchants/customer.h"
#include "tests/session/self/pet_record.h"

namespace ZoMobile {

namespace {

/// Two items go to the pet.
struct GiftsForAPet {
    GiftsForAPet() {
        TellOwnRecord(rig);
        rig.Receive(WizPet, PetRecord("Minik").View());
        // The client starts with the same two items as the server's copy.
        for (int place : {0, 1}) rig->Items().Inventory().BagSlot(place).Id = bag.at(std::size_t(place));
    }
    void Ask(int which) { rig->Pet().RequestPetItemMove(true, u8(which), u8(which)); }
    std::vector<WirePacket> Serve(u8, ByteReader request) {
        request.Skip(6);
        const u8 from = request.U8();
        // The pet's place is empty at first, so the swap leaves a 0 in the bag. The reply names no
        // places: the client must know which request it answers.
        std::swap(bag.at(from), pet.at(request.U8()));
        return {Packet(WizItemMove, u8(1), u8(1))};
    }
    auto Shown() {
        ZoInventory& shown = rig->Items().Inventory();
        const auto& items = rig->Pet().Pet().Items;
        return std::array{shown.BagSlot(0).Id, shown.BagSlot(1).Id, items[0].Id, items[1].Id};
    }
    auto Done() const { return std::array{bag[0], bag[1], pet[0], pet[1]}; }

    SessionRig rig;
    std::array<u32, 2> bag{77, 78}, pet{};
};

/// Of five points some are spent on strength.
struct StatPoints {
    StatPoints() {
        TellOwnRecord(rig);
        rig->Self().SelfInfo().BonusPoints = i16(left);
    }
    void Ask(int) { rig->Points().RequestStatPoint(1); }
    std::vector<WirePacket> Serve(u8, ByteReader) {
        // Counts the point while building the reply: the first answer leaves 4 and sends 56, the
        // fifth leaves 0 and sends 60.
        return {Packet(WizPointChange, u8(1), u8(60 - --left), ByteSpan(Bytes(15)))};
    }
    int Shown() const { return rig->Self().SelfInfo().BonusPoints; }
    int Done() const { return left; }

    SessionRig rig;
    int left = 5;
};

}  // namespace

using Talks = testing::Types<GiftsForAPet, StatPoints>;
INSTANTIATE_TYPED_TEST_SUITE_P(Self, Answers, Talks);

}  // namespace ZoMobile
