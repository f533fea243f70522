/*
 * Eight fixtures give the typed suite Answers one window each, in which the player asks twice and
 * the server may answer late. In each of them Ask puts question 0 or 1 through the window, Serve
 * turns a request into the server's packets, Shown reads the state of the window and Done holds
 * the value that goes with it. The sword and the dagger from WindowTalk tell the first question
 * from the second. The windows and the rig are shared by both questions, so what the first leaves
 * behind meets the second.
 */
#include "tests/session/answers.h"

#include "catalogs/items/item_tooltip_catalog.h"
#include "engine/draw/pictures.h"
#include "session/self/labour.h"
#include "tests/windows/items/items_rig.h"
#include "windows/items/loot/disassemble_window.h"
#include "windows/merchants/upgrades/anvil_window.h"
#include "windows/merchants/upgrades/chaotic_contents.h"
#include "windows/merchants/upgrades/exchange_window.h"
#include "windows/merchants/upgrades/quenby_window.h"
#include "windows/party/clan/crest_window.h"
#include "windows/quests/labour_controller.h"
#include "windows/quests/npc_menu.h"

namespace ZoMobile {

namespace {

using Served = std::vector<WirePacket>;

/// The player asks about a sword in the bag's first place, and then about the dagger in the second.
struct WindowTalk : ItemsTest {
    WindowTalk() {
        Put(0, Sword + 1);
        Put(1, Dagger + 1);
    }
    // TestBody is pure virtual in testing::Test, so a fixture needs this empty one to be created
    // as a plain object, outside a TEST_F.
    void TestBody() override {}
};

/// The sword can be broken up, the dagger cannot.
struct Contents : WindowTalk {
    Contents() { Add<ZoChaoticContentsWindow>(); }
    // Bag places start at 14 in the inventory: which 0 asks about the sword at 14, which 1 about
    // the dagger at 15.
    void Ask(int which) { ZoChaoticContentsWindow::Request(14 + which); }
    static Served Serve(u8, ByteReader request) {
        // After two skipped bytes comes the bag place, counted from 0. Place 0 gets a list of one
        // row, a potion; another place gets a count of 0 and no rows, which means that it cannot
        // be broken up.
        request.Skip(2);
        return {request.U8() == 0 ? Packet(Varlock, u8(0xAE), u8(0x21), u32(0), u32(1), Potion, u32(3))
                                  : Packet(Varlock, u8(0xAE), u8(0x21), u32(0), u32(0))};
    }
    auto Shown() const {
        const bool ofDagger = Reads(ZoItemTooltipCatalog::DisplayName(Dagger + 1));
        // The second half is true when the dagger's name and the refusal are both on screen or
        // both absent. The sword's name beside the refusal, or the dagger's without it, makes it
        // false.
        return std::pair(ZoChaoticContentsWindow::IsBreakable(Dagger + 1, 15),
                         ofDagger == Reads("Bu eşya Chaotic Generator'da kırdırılamaz."));
    }
    static auto Done() { return std::pair(false, true); }
};

/// The first crest is confirmed, the second only looked at.
struct Crest : WindowTalk {
    void Ask(int which) {
        HudParts::Current<ZoCrestWindow>()->Begin();
        // The picture file is replaced at each Ask: 32 x 32 pixels of four bytes, all 0 for the
        // first crest and all 255 for the second, so the bytes sent tell which one was taken.
        Files::Replace(Files::PersistentFolder() / "Symbol.png",
                       WritePng(32, 32, Bytes(32 * 32 * 4, which ? 255 : 0)));
        TapOn("btn_ok");
        // The first crest gets two more taps and a yes whenever the question is up; the second
        // stays at the single tap above and so is never confirmed.
        for (int times = which ? 0 : 2; times > 0; --times) {
            TapOn("btn_ok");
            if (Seen("btn_yes")) TapOn("btn_yes");
        }
    }
    Served Serve(u8 opcode, ByteReader request) {
        const u8 sub = request.U8();
        // Only requests with sub-code 26 carry a picture that is paid for. Its last byte is kept,
        // which is why this Serve is not static.
        if (sub == 26) paidFor.push_back(request.Take(request.Remaining()).back());
        return {Packet(opcode, sub, i16(1))};
    }
    auto Shown() const {
        // At most one crest may have been paid for, and its byte must be 0: a second payment or a
        // byte from another picture makes this half false.
        return std::pair(Seen("area_crest") != nullptr,
                         paidFor.size() <= 1 && std::ranges::count(paidFor, 0) == std::ssize(paidFor));
    }
    static auto Done() { return std::pair(true, true); }
    Bytes paidFor;  ///< a byte of each picture
};

/// Every upgrade fails. The dagger is only laid.
struct Anvil : WindowTalk {
    Anvil() {
        Add<ZoAnvilWindow>();
        // The scroll goes to the third place, behind the sword and the dagger, so "Bag 2" is the
        // same tap for both questions.
        Put(2, 379016000, 5);
    }
    void Ask(int which) {
        // The anvil is opened anew for each question, then the item and the scroll are laid. The
        // second question ends there, with nothing confirmed.
        rig.Receive(WizItemUpgrade, u8(1), u16(9));
        for (const char* name : {"upgrade_1", which ? "Bag 1" : "Bag 0", "Bag 2"}) TapOn(name);
        if (which) return;
        TapOn("btn_ok");
        TapOn("btn_yes");
    }
    static Served Serve(u8 opcode, ByteReader) {
        // A Varlock request asks for the chance and gets 70 with a fee of 0. Any other is the
        // upgrade itself, and the 0 in its third byte makes it a failure.
        return {opcode == Varlock ? Packet(Varlock, u8(0xC4), u32(70), u32(0))
                                  : Packet(WizItemUpgrade, u8(2), u8(1), u8(0), u8(0))};
    }
    bool Shown() const { return Reads("Yükseltme başarısız."); }
    // The failure belongs to the sword, so its text is not to stand over the dagger that was laid
    // since.
    static bool Done() { return false; }
};

/// The first exchange is confirmed and its window closed, the second only offered.
struct Exchange : WindowTalk {
    Exchange() {
        Add<ZoRightClickExchangeWindow>();
        // The list of exchangeable items holds both, so neither offer is turned away for its item.
        rig.Receive(Varlock, u8(0xE6), u8(4), u16(2), Sword + 1, Dagger + 1);
    }
    void Ask(int which) {
        // The offer names the item by the id found in the bag at that moment, so the bag has to be
        // filled before Ask.
        rig.Receive(Varlock, u8(0xE6), u8(1), Bytes(200), Inventory().BagSlot(which).Id, u8(0));
        if (which) return;
        TapOn("Confirm");
        TapOn("Cancel");
    }
    // Each request is answered with success, also when the window of the first exchange has been
    // closed already.
    static Served Serve(u8, ByteReader) { return {Packet(Varlock, u8(0xE6), u8(2), u8(1))}; }
    bool Shown() const { return Seen("ZO_RightClickExchange"); }
    static bool Done() { return true; }
};

/// The first materials are sent and taken off, the second only laid.
struct Craft : WindowTalk {
    Craft() { Add<ZoQuenbyWindow>(); }
    void Ask(int which) {
        rig.Receive(WizSelectMsg, u16(9), u8(18), Bytes(57));
        // Only the first question goes on to btn_ok and sends; the dagger is laid and left.
        TapOn(which ? "a_slot_1" : "a_slot_0");
        if (which == 0) TapOn("btn_ok");
    }
    static Served Serve(u8, ByteReader) {
        return {Packet(WizItemUpgrade, u8(11), u8(1), u16(0), Potion, u8(9))};
    }
    bool Shown() {
        // Reading the state is a tap of its own: the notice "Lütfen bekle..." comes up only if
        // btn_ok is pressed, so Shown acts on the window each time it is called.
        TapOn("btn_ok");
        return LastNotice() == "Lütfen bekle...";
    }
    static bool Done() { return true; }
};

/// Five potions come of the sword, and seven of the dagger.
struct Disassembly : WindowTalk {
    Disassembly() {
        // The target carries the id 10020, the same as in the message below that opens the window
        // for it.
        AddTarget(10020, "Sökücü", true).Owner().SetPosition({105, 10, 100});
        Add<ZoDisassembleWindow>();
        rig.Receive(WizSelectMsg, u16(10020), u8(27), Bytes(57));
    }
    void Ask(int which) {
        // Cancel comes first, so each question starts from its own item; stop follows start at
        // once.
        for (const char* name : {"btn_cancel", which ? "a_slot_1" : "a_slot_0", "btn_start", "btn_stop"})
            TapOn(name);
    }
    Served Serve(u8 opcode, ByteReader request) {
        request.Skip(1);
        // The item is read in a statement of its own: it picks the amount, and arguments of one
        // call have no fixed order, so reading it beside the U8 below could swap the two.
        const u32 item = request.U32();
        given = item == Sword + 1 ? 5 : 7;
        return {Packet(opcode, u8(13), u16(1), item, request.U8(), u16(1), Potion, u8(9), given)};
    }
    std::string Shown() const { return Text("r_count_0"); }
    // The expected text follows the latest amount served: "5" after the sword, "7" after the
    // dagger.
    std::string Done() const { return std::to_string(given); }
    u16 given = 0;
};

/// The player wants to dig, and tries again.
struct Mining : WindowTalk {
    Mining() {
        // Tag, place and the item in the right hand are set before the controller is added, so it
        // finds them from its first frame.
        player->Owner().SetTag("Player");
        player->PlaceAt({610, 10, 350});
        Inventory().Slot(ZoInventory::RightHand) = {.Id = 389132000, .Duration = 5, .Count = 1};
        Add<ZoMiningController>();
    }
    void Ask(int) {
        // A second Ask taps nothing while the digging goes on, and taps again if it has not begun.
        if (!rig->Labour().SelfMining()) TapOn("ZoMiningButton");
    }
    Served Serve(u8 opcode, ByteReader request) const {
        // Only sub-code 1 is answered, with the player's own id; other requests get no packet at
        // all.
        if (request.U8() != 1) return {};
        return {Packet(opcode, u8(1), u16(1), rig->Self().OwnUserId())};
    }
    bool Shown() const { return rig->Labour().SelfMining(); }
    static bool Done() { return true; }
};

/// Somebody else speaks after the keeper of the tower.
struct Tower : WindowTalk {
    Tower() { Add<ZoQuestMenuWindow>(); }
    void Ask(int which) {
        if (which == 0)
            return rig.Receive(WizSelectMsg, u16(9), u8(54), i32(0), i32(18100), Bytes(48, 0xFF),
                               ShortLatinText{"DIMENSION"});
        // The second speech is opened by a direct call and asks the server nothing, so an answer
        // that comes after it still belongs to the tower.
        ZoQuestMenuWindow::ShowTitled("Marisk", "Hoş geldin.", {});
    }
    static Served Serve(u8 opcode, ByteReader) {
        // Six rows of ten bytes make 60 zero bytes ahead of the two numbers.
        constexpr int rows = 6, row = 10;
        return {Packet(opcode, u8(34), Bytes(rows * row), u32(2), u32(3))};
    }
    bool Shown() const { return Reads("Hoş geldin."); }
    static bool Done() { return true; }
};

using Talks = testing::Types<Contents, Crest, Anvil, Exchange, Craft, Disassembly, Mining, Tower>;

}  // namespace

// Each test registered in Answers runs once for each of the eight types, so a new type in Talks
// must offer Ask, Serve, Shown and Done under these names.
INSTANTIATE_TYPED_TEST_SUITE_P(Windows, Answers, Talks);

}  // namespace ZoMobile
