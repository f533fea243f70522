/*
 * Plays random but repeatable item moves between bag, warehouse and pet against a simulated server
 * that answers late, then checks that both sides hold the same. Pass drives the time: Act sends
 * requests through the session, Serve decides each at once on the server's own copies, and the
 * answers wait in a queue. The player therefore acts on an old picture, and some requests are
 * refused. A quiet time must follow the acting, or answers would still be under way when the sides
 * are compared.
 */
#include <deque>
#include <random>

#include "session/entry/heartbeat.h"
#include "session/items/items.h"
#include "session/items/storage_items.h"
#include "session/items/warehouse.h"
#include "session/nearby/states.h"
#include "session/self/pet.h"
#include "tests/session/items/storage_packets.h"
#include "tests/session/self/pet_record.h"

namespace ZoMobile {

namespace {

/// A player who moves things without waiting, and a server that does so in turn, each seconds later.
struct SlowLine {
    explicit SlowLine(unsigned seed) : random(seed) {
        self.UserId = 3;
        self.Name = "Selvora";
        self.Nation = self.Race = self.Level = 1;
        self.ClassId = 101;
        self.MaxHP = self.HP = 500;
        self.Items.resize(ZoInventory::Total);
        // Each item number occurs once, so a misplaced item cannot hide behind an equal one.
        for (u32 i = 0; i < 12; ++i)
            self.Items[14 + i] = {.Id = 110'000'000 + i, .Count = u16(i % 2 ? 1 : 20)};
        bag.Load(self.Items, 0, 0, 0);
        // The record is built from the server's bag, and the pet's items are copied back from the
        // session, so both sides start out equal.
        rig.Receive(Record());
        rig.Receive(WizPet, PetRecord("Minik").View());
        pet = rig->Pet().Pet().Items;
        rig->States().RequestNpcEvent(7);
        rig->Warehouse().RequestWarehouseOpen();
        rig.Receive(WizWarehouse, u8(1), u8(1), u32(0), ByteSpan(StoredItems(192)));
        // Drops what was sent so far. Otherwise Pass would hand the opening request to Serve,
        // which reads a warehouse packet as a transfer.
        rig.Sent();
        rig.Receive(WizPing);
        rig->Heartbeat().Restart();
    }
    int Any(int count) { return int(random() % unsigned(count)); }
    WirePacket Record() {
        self.Items.assign(bag.Slots().begin(), bag.Slots().end());
        return Packet(WizMyinfo, Realm::MyInfo(self).View());
    }

    void Act() {
        const auto place = u8(Any(28)), other = u8(Any(24));
        // A quarter of the actions go to the pet, and the rest is split evenly between own moves
        // and the warehouse.
        if (Any(4) == 0) {
            rig->Pet().RequestPetItemMove(Any(2), place, u8(Any(6)));
        } else if (Any(2)) {
            rig->Items().RequestItemMove(Any(2) ? ZoInventory::DirInvenInven : ZoInventory::DirInvenToMbag,
                                         place, other);
        } else {
            const bool deposit = Any(2);
            // The count comes from what the player sees, which may be outdated, so the server can
            // find fewer items than are asked for.
            const int there = deposit ? shown.BagSlot(place).Count : stored()[other].Count;
            if (there)
                rig->Warehouse().RequestWarehouseTransfer(deposit, 0, other, place, 1 + u32(Any(there)));
        }
    }
    WirePacket Serve(const WirePacket& request) {
        // Other requests, such as pings, get an answer without content.
        if (request.opcode != WizItemMove && request.opcode != WizWarehouse) return Packet(request.opcode);
        ByteReader in(request.payload);
        const u8 kind = in.U8();
        if (request.opcode == WizItemMove) {
            const int direction = in.U8();
            const u32 item = in.U32();
            const int from = in.U8(), to = in.U8();
            if (direction == 12 || direction == 13) {
                // Directions 12 and 13 join bag and pet, which Resolve does not cover. After the
                // swap for 13 the source always stands first.
                ZoItemSlot* places[] = {&bag.BagSlot(direction == 12 ? from : to),
                                        &pet.at(std::size_t(direction == 12 ? to : from))};
                if (direction == 13) std::swap(places[0], places[1]);
                // The request names the item the player believes to be there. If an earlier move
                // has put another one in its place, the server refuses.
                const bool moved = places[0]->Id == item;
                if (moved) ZoInventory::Put(*places[0], *places[1], true);
                return Packet(WizItemMove, u8(1), moved);
            }
            const auto move = ZoInventory::Resolve(direction, from, to);
            const bool done = bag.Slot(move->source).Id == item;
            // The server's bag goes through the same two steps as the player's, so both follow the
            // same rules for swapping and merging.
            bag.BeginMove(direction, *move);
            bag.CompleteMove(done);
            return Packet(WizItemMove, u8(1), done);
        }
        in.Skip(2);
        const u32 item = in.U32();
        in.Skip(1);
        const int from = in.U8(), to = in.U8();
        const u32 count = in.U32();
        // Kind 2 goes from bag to warehouse, any other kind the opposite way.
        ZoItemSlot& source = kind == 2 ? bag.BagSlot(from) : warehouse[std::size_t(from)];
        ZoItemSlot& goal = kind == 2 ? warehouse[std::size_t(to)] : bag.BagSlot(to);
        return Packet(WizWarehouse, kind,
                      MayMoveStack(source, goal, count) && MoveStack(source, goal, item, count));
    }
    // The server's record takes the last arrival time, so it queues behind the answers whose
    // effects it already contains.
    void Pass(double seconds, bool acting) {
        for (; seconds > 0; seconds -= 0.1, now += 0.1) {
            if (acting) Act();
            rig.Pump(0.1);
            // The own record comes anew at any time.
            if (Any(50) == 0) answers.emplace_back(arrival, Record());
            for (const WirePacket& request : rig.Sent()) {
                // Delays run from 0 to 9.9 seconds, but no answer overtakes an earlier one. If one
                // is due at 18, a request at 10.1 with a delay of 1 is answered at 18 too, not at
                // 11.1.
                arrival = std::max(arrival, now + Any(100) * 0.1);
                answers.emplace_back(arrival, Serve(request));
            }
            for (; !answers.empty() && answers.front().first <= now; answers.pop_front())
                rig.Receive(answers.front().second);
        }
    }
    const std::array<ZoItemSlot, 192>& stored() const { return rig->Warehouse().WarehouseItems(); }

    std::mt19937 random;
    SessionRig rig;
    // Must be declared after rig, since members are initialized in order of declaration.
    ZoInventory& shown = rig->Items().Inventory();
    ZoInventory bag;  ///< as the server has it, and the warehouse
    std::array<ZoItemSlot, 192> warehouse{};
    std::array<ZoItemSlot, ZoPetState::InventorySize> pet{};
    SelfPlayerInfo self;
    std::deque<std::pair<double, WirePacket>> answers;
    double now = 0, arrival = 0;
};

}  // namespace

TEST(LateAnswers, LeaveEveryItemWhereTheServerHasIt) {
    for (unsigned seed = 0; seed < 20; ++seed) {
        SlowLine line(seed);
        line.Pass(60, true);
        // No answer is due more than 9.9 seconds after its request, so 20 seconds empty the queue.
        line.Pass(20, false);
        EXPECT_EQ(line.shown.Slots(), line.bag.Slots()) << seed;
        EXPECT_EQ(line.stored(), line.warehouse) << seed;
        EXPECT_EQ(line.rig->Pet().Pet().Items, line.pet) << seed;
    }
}

}  // namespace ZoMobile
