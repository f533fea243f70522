/*
 * Keeps a box of letters for each hero, with items and coins that wait in them until taken. Hear
 * serves the requests: listing, reading, taking, deleting and sending. Entering the world notes
 * the hero's address, and only those who are present or noted there can be written to. Taking and
 * sending move goods between bag and letter, so both make their checks before they change
 * anything.
 */
#include "base/clock.h"
#include "base/numbers.h"
#include "realm/items/belongings.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 StoreLetter = 6;
enum Operation : u8 { Unread = 1, List, History, Take, Read, Send, Delete };

/// A letter waits for each character. Neighbours send back what they get, with their thanks.
class Mail final : public Feature {
public:
    explicit Mail(GameWorld& world) : Feature(world) { On(WizShoppingMall, StoreLetter, &Mail::Hear); }

private:
    struct Letter {
        std::string sender, subject, text;
        ZoItemSlot item{};
        u32 coins = 0;
        bool read = false;
    };
    using Box = std::map<u32, Letter>;

    void OnEntered(Hero& hero) override {
        addresses_[hero.name] = hero.id;
        // The welcome letter comes just once: a box stays, even when all its letters are deleted.
        if (boxes_.contains(hero.id)) return;
        boxes_[hero.id][nextId_++] = {
            "Korhen", "Hoş geldin",
            "Selam!\nGüney kapısının dışında kurtlar var; bunlar işine yarar.\n"
            "Kolcu Tervan'ın sana verecek işi var; çeşmenin önünde durur.\n"
            "Genie vursun diye önce ayarlarında \"R Attack\"ı \"On\" yap; iksir içsin diye de can iksirini "
            "seçip \"Use HP Pot\"u işaretle.",
            NewItem(LifePotion, 5), 500};
    }

    void Furnish(Hero& hero) override {
        // Must come first: the letter below creates the box, and with a box there would be no
        // welcome letter.
        OnEntered(hero);
        boxes_[hero.id][nextId_++] = {.sender = "Bestrin",
                                      .subject = "Akşam av var",
                                      .text = "Güney kapısında buluşalım.",
                                      .read = true};
    }

    template <class... Fields>
    static void Say(const Hero& hero, Operation operation, const Fields&... fields) {
        hero.Say(WizShoppingMall, StoreLetter, operation, fields...);
    }

    void Hear(Hero& hero, ZoByteBuffer& in) {
        in.SByte();
        Box& box = boxes_[hero.id];
        const auto operation = Operation(in.ReadUInt8());
        if (operation == Unread)
            return Say(hero, Unread,
                       u8(std::ranges::count_if(box, [](auto& entry) { return !entry.second.read; })));
        if (operation == List || operation == History) return ShowList(hero, operation);
        if (operation == Send) return Say(hero, Send, Post(hero, in));
        if (operation == Delete) {
            const u8 count = in.ReadUInt8();
            // Taken before the loop reads the ids away, since the reply repeats them. Ids that are
            // not in the box are passed over, yet the count stays as asked.
            const ByteSpan ids = in.PeekRemaining();
            for (u8 i = 0; i < count; ++i) box.erase(in.ReadUInt32());
            return Say(hero, Delete, count, ids);
        }
        const auto letter = box.find(in.ReadUInt32());
        if (letter == box.end()) return Say(hero, operation, u8(0));
        if (operation == Take) return Say(hero, Take, Unpack(hero, letter->second));
        // Moves the letter from List to History. Taking its goods does not.
        letter->second.read = true;
        Say(hero, Read, u8(1), letter->first, ShortGameText{letter->second.text});
    }

    void ShowList(const Hero& hero, Operation operation) {
        const auto today = u32(ParseInteger(Clock::LocalTime("%y%m%d")).value_or(0));
        // Collected apart, because the count must be sent before the rows.
        ZoByteBuffer rows;
        u8 count = 0;
        for (const auto& [id, letter] : boxes_[hero.id]) {
            // List shows the unread letters, History the read ones.
            if (letter.read != (operation == History)) continue;
            const bool gift = !letter.item.IsEmpty() || letter.coins != 0;
            rows.Append(ZoByteBuffer::Of(id, u8(1), ShortGameText{letter.subject},
                                         ShortGameText{letter.sender}, u8(gift ? 2 : 1))
                            .View());
            // Only rows with kind 2 carry these fields, so the length of a row depends on its
            // kind.
            if (gift) rows.Append(ZoByteBuffer::Of(letter.item.Id, letter.item.Count, letter.coins).View());
            // Letters keep no date of their own; each row gets the current day as year, month and
            // day with two digits each.
            rows.Append(ZoByteBuffer::Of(today, u16(30)).View());
            ++count;
        }
        Say(hero, operation, i8(1), count, rows.View());
    }

    // If the bag has no room it returns -2 with item and coins still in the letter, to be tried
    // again. Otherwise both are emptied afterwards, so a second Take yields nothing more.
    static i8 Unpack(Hero& hero, Letter& letter) {
        if (!letter.item.IsEmpty()) {
            const int position = Stow(hero, letter.item);
            if (position < 0) return -2;
            TellBagPlace(hero, position);
        }
        if (letter.coins) ChangeGold(hero, letter.coins);
        letter.item = {};
        letter.coins = 0;
        return 1;
    }

    i8 Post(Hero& hero, ZoByteBuffer& in) {
        constexpr u32 Fee = 10'000;
        constexpr std::size_t MostLetters = 20;
        const std::string name = in.ReadZoText(), subject = in.ReadZoText();
        in.Skip(1);
        const u32 id = in.ReadUInt32();
        const u8 position = in.ReadUInt8();
        in.Skip(4);
        Letter letter{hero.name, subject, in.ReadZoText()};
        ZoItemSlot* item = BagPlace(hero, position);
        Hero* recipient = world_.FindHero(name);
        if (!recipient && !addresses_.contains(name)) return -4;
        // The client names both place and id; if they differ, its view of the bag is out of date
        // and the wrong item would be sent.
        if (!item || item->Id != id || item->Flag != 0) return -32;
        if (hero.gold < Fee) return -3;
        // A neighbour's thanks replace the letter and go to the sender, with the item. From here
        // on the sender is the recipient: the limit applies to their own box, and the fee is still
        // due.
        if (recipient && !recipient->player) {
            letter = {recipient->name, "Teşekkürler", "Bana lazım değil, sende kalsın."};
            recipient = &hero;
        }
        Box& box = boxes_[recipient ? recipient->id : addresses_[name]];
        if (box.size() >= MostLetters) return -2;
        // The exchange empties the bag place as it fills the letter, so the item is never in both.
        letter.item = std::exchange(*item, {});
        box[nextId_++] = std::move(letter);
        TellBagPlace(hero, position);
        // Widened before the minus: as a u32, -10000 would be 4294957296.
        ChangeGold(hero, -i64{Fee});
        // Whoever is away gets the letter without this notice.
        if (recipient) Say(*recipient, Unread, u8(1));
        return 1;
    }

    std::map<u16, Box> boxes_;
    std::map<std::string, u16> addresses_;  ///< also of who is away
    // Shared by all boxes; ids rise with each letter, so a box lists its oldest first.
    u32 nextId_ = 1;
};

}  // namespace

void AddMail(GameWorld& world) { world.Install<Mail>(); }

}  // namespace ZoMobile::Realm
