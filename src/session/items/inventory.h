#pragma once

#include <array>
#include <functional>
#include <optional>
#include <span>
#include <string>

#include "base/event.h"
#include "session/items/item_slot.h"
#include "session/owed_answers.h"

namespace ZoMobile {

/// The own character's online inventory. It never talks to the server: the session's families fill it and
/// complete what the server confirms, windows read it and listen to Changed.
class ZoInventory {
public:
    // Slots 0 to 13 are worn, 14 to 41 the bag, 42 to 50 the costume panel with the two magic bag items,
    // and 51 to 74 what lies in the magic bags.
    static constexpr int SlotMax = 14, HaveMax = 28, TaviskMax = 9, MbagMax = 12, MbagCount = 2;
    static constexpr int InventInvent = 14, InventTavisk = 42, InventMbag = 51, Total = 75;
    static constexpr int RightHand = 6, LeftHand = 8, Bag1Slot = 49, Bag2Slot = 50;
    static constexpr double PendingTimeout = 5.0;
    using SlotList = std::array<ZoItemSlot, Total>;

    /// Where an item goes, as the server knows it.
    enum Direction : std::uint8_t {
        DirInvenSlot = 1,
        DirSlotInven = 2,
        DirInvenInven = 3,
        DirSlotSlot = 4,
        DirInvenToTavisk = 7,
        DirTaviskToInven = 8,
        DirInvenToMbag = 9,
        DirMbagToInven = 10,
        DirMbagToMbag = 11
    };

    /// After every change; true when something worn, or on the costume panel, was affected.
    Event<bool> Changed;

    const SlotList& Slots() const { return slots_; }
    /// For families that change a slot themselves; they call NotifyChanged afterwards.
    ZoItemSlot& Slot(int index) { return slots_.at(static_cast<std::size_t>(index)); }
    ZoItemSlot& BagSlot(int position) { return Slot(InventInvent + position); }
    const ZoItemSlot& BagSlot(int position) const { return slots_.at(std::size_t(InventInvent + position)); }
    void NotifyChanged(bool equipment) { Changed(equipment); }

    std::uint32_t Gold() const { return gold_; }
    std::uint32_t Weight() const { return weight_; }
    std::uint32_t MaxWeight() const { return maxWeight_; }
    /// The slots have come from the server once.
    bool Loaded() const { return loaded_; }
    /// How the inventory was read, or why it could not be.
    const std::string& Note() const { return note_; }
    void SetNote(std::string note) { note_ = std::move(note); }
    AppearanceItems EquippedForAppearance() const;

    void Load(std::span<const ZoItemSlot> slots, std::uint32_t gold, std::uint32_t weight,
              std::uint32_t maxWeight);
    void SetBag(std::span<const ZoItemSlot> bag);
    void SetBagSlot(int position, const ZoItemSlot& slot);
    /// District 0 is worn, 1 the bag. No item or no count clears the place.
    void SetStack(int district, int position, std::uint32_t item, std::uint32_t count, std::int16_t duration);
    void SetGold(std::uint32_t gold);
    /// A limit of 0 leaves the limit.
    void SetWeight(std::uint32_t weight, std::uint32_t maxWeight);
    /// Loot that now makes up the whole stack of that bag position.
    void SetLootBagStack(int position, std::uint32_t item, std::uint32_t count);
    /// Bag positions: the upgraded item first, then the materials, 255 for none.
    void ApplyAnvilResult(int result, bool isProtected, std::span<const std::uint8_t> positions,
                          std::uint32_t resultItem);

    /// Slot index of a costume panel position, -1 for none.
    static int TaviskIndex(int position);
    /// Slot index of a worn (0) or bag (1) place, -1 for none.
    static int StackIndex(int district, int position);
    struct Move {
        int source, destination;  ///< slot indices
    };
    /// What the positions of a request mean; nothing when there is no such move.
    static std::optional<Move> Resolve(int direction, int source, int destination);
    /// Stacks of one item merge when they are moved this way.
    static bool MayStack(int direction);
    /// Puts an item there, on a stack of its kind where it `stacks`, or else in exchange for what lies there.
    static void Put(ZoItemSlot& source, ZoItemSlot& destination, bool stacks);

    /// One move at a time waits for the server's answer. An unanswered one blocks for five seconds only, but
    /// a late answer still completes it.
    void BeginMove(int direction, Move move) { moves_.Add({direction, move, Slot(move.source).Id, {}}); }
    /// One between here and elsewhere is answered alike, and completed by whoever began it.
    void BeginMove(std::function<void(bool success)> elsewhere) {
        moves_.Add({.elsewhere = std::move(elsewhere)});
    }
    bool MovePending() const { return moves_.Busy(PendingTimeout); }
    /// What was sent before `answered` gets no answer any more.
    void CompleteMove(bool success, double answered = 0);
    /// Its answer went with the connection.
    void ForgetMove() { moves_.Clear(); }

private:
    struct Pending {
        int direction = 0;
        Move move{};
        std::uint32_t item = 0;
        std::function<void(bool)> elsewhere;
    };

    SlotList slots_{};
    std::uint32_t gold_ = 0, weight_ = 0, maxWeight_ = 0;
    bool loaded_ = false;
    std::string note_ = "MYINFO henuz gelmedi";
    OwedAnswers<Pending> moves_;
};

}  // namespace ZoMobile
