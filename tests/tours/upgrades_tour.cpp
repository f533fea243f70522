/*
 * Plays one character through a chain of item screens with scripted taps, then checks the bag and
 * what the realm has heard. Run enters the town and awaits the steps one after another. The steps
 * share one bag and one screen: what a step spends is gone for the next, and each ends with its
 * windows closed, because some later taps aim at things in the world behind them. Realm data is
 * changed directly where a tap could not bring the situation about.
 */
#include <fmt/format.h>
#include "control/walking/camera_rig.h"
#include "net/opcodes.h"
#include "realm/items/belongings.h"
#include "session/items/items.h"
#include "session/merchants/exchange.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/session.h"
#include "tests/driver/seen.h"
#include "tests/tours/townsfolk.h"
#include "windows/merchants/upgrades/chaotic_contents.h"
#include "world/objects/anvil_object.h"

// Upgrades at the anvil and in a row, feeds the exchange generator, opens a chest and crafts.

namespace ZoMobile::Driver {

namespace {

// The sword's level is counted in the id itself: 121101001 becomes 121101002 after one successful
// upgrade, which is what Anvil checks with Sword + 1.
constexpr std::uint32_t Sword = 121101001, Scroll = 379016000, Ring = 330120001, RingScroll = 379159000;
constexpr std::uint32_t Piece = 389160000, Chest = 810601000, Voucher = 810602000, Pendant = 320110000;

class Tour {
public:
    explicit Tour(Visit& visit) : visit_(visit) {}

    Routine Run() {
        visit_.StandAt("Selvora", {824, 4.8f, 516});
        co_await visit_.Enter();
        co_await Anvil();
        co_await Accessory();
        co_await InARow();
        co_await Generator();
        co_await Exchanges();
        co_await Craft();
        co_await Priest();
    }

private:
    // Gives the first bag place holding the item, or -1 if there is none; 0 is a real place, so
    // presence is tested with >= 0. Places count from the start of the bag, and calls that want a
    // position in the whole inventory add InventInvent. The answer holds only until the bag
    // changes, so it is asked anew before most taps.
    int Where(std::uint32_t item) const {
        for (int p = 0; p < ZoInventory::HaveMax; ++p)
            if (visit_.session->Items().Inventory().BagSlot(p).Id == item) return p;
        return -1;
    }
    // The script is taken by value so that it lives in the routine's own frame while the visit is
    // still working through it.
    Routine Do(std::string script) { co_await visit_.Do(script); }
    /// Elements with a blank in their name are tapped by their place.
    Routine Tap(std::string name, int number) {
        // The place is read once, before the tap is sent, so the element must already be shown and
        // at rest. "Bag " and 3 look for "Bag 3".
        const Vec2 at = PlaceOf(name + std::to_string(number));
        co_await Do(fmt::format("tap {},{}", int(at.x), int(at.y)));
    }
    // Asks through the session without a tap, so the character need not have the townsman in view.
    // If nobody nearby has the prototype, nothing is sent and nothing tells the caller.
    void TalkTo(int prototype) {
        for (const auto& [id, npc] : visit_.session->Nearby().NearbyNpcs())
            if (npc.ProtoId == prototype) visit_.session->States().RequestNpcEvent(id);
    }
    // The anvil stands in the world and has no element to name, so a point on it is projected to
    // the screen. This happens after the pause, with the camera as it is then; a camera turned
    // later would make the tap miss.
    Routine TapAnvil() {
        co_await Await("the anvil", [] {
            return ZoClientContext::Find<ZoAnvilWorldObject>() && ZoClientContext::FindNamed("AnvilOrbFx");
        });
        co_await Do("pause 0.4\npicture upgrades-anvil");
        const Vec3 at = ZoClientContext::Camera()->ToScreen({827, 6.5f, 521});
        co_await Do(fmt::format("tap {},{}\nwait upgrade_1", int(at.x), int(at.y)));
    }

    Routine Anvil() {
        co_await TapAnvil();
        co_await Do("picture upgrades-choice\ntap upgrade_1\nwait btn_review");
        // Kept for the whole step: the swapped item, the sword put back and the upgraded sword are
        // all expected in this same place.
        const int place = Where(Sword);
        co_await Tap("Bag ", place);
        co_await Tap("Bag ", Where(Scroll));
        co_await Do("wait \"Oran %100\"\npicture upgrades-item\ntap btn_ok\nwait \"yok olabilir\"");

        // Another item takes the sword's place under the question: it must not be put at stake.
        auto replace = [&](std::uint32_t item) {
            // The change is made in the realm first and then told to the client; without the
            // telling the client would go on showing the sword.
            visit_.realm.Change("Selvora", [&](Realm::Hero& hero) {
                Realm::BagPlace(hero, place)->Id = item;
                Realm::TellBagPlace(hero, place);
            });
            // Item and place are captured as copies because Await goes on polling after replace
            // has returned, when its parameter is gone.
            return Await("the other item", [=, this] { return Where(item) == place; });
        };
        // The id becomes 121101008 while the place stays the same, so a client that compared only
        // places would take it for the sword and send the upgrade.
        co_await replace(Sword + 7);
        co_await Do("tap \"Onayla\"\nwait \"İstek gönderilemedi\"");
        // The empty list shows that the client itself refused, and that the message on the screen
        // was no answer to a request.
        Check(visit_.realm.TakeHeard(WizItemUpgrade).empty(),
              "nothing is sent for an item that was not asked about");
        // The same id returns to the same place, so the upgrade can be confirmed without choosing
        // the items again.
        co_await replace(Sword);

        co_await Do(
            "wait \"Oran %100\"\ntap btn_ok\ntap \"Onayla\"\npause 1.2\npicture upgrades-waiting\nwait "
            "\"Yükseltme başarılı!\"\ntap btn_cancel");
        Check(Where(Sword + 1) == place, "the sword is one level higher");
    }

    Routine Accessory() {
        co_await TapAnvil();
        co_await Do("tap upgrade_2\nwait btn_ok");
        co_await Tap("Bag ", Where(Ring));
        // The script's drag wants a start and a way, not two places. From 500,300 to a target at
        // 200,260 the way is -300,-40.
        const Vec2 from = PlaceOf("Bag " + std::to_string(Where(RingScroll))),
                   way = PlaceOf("Target 2") - from;
        co_await Do(fmt::format("drag {},{} {},{}", int(from.x), int(from.y), int(way.x), int(way.y)));
        co_await Do(
            "wait \"Oran %100\"\ntap btn_ok\ntap \"Onayla\"\npause 0.4\npicture upgrades-ring\nwait "
            "\"Yükseltme başarılı!\"\ntap ZoAnvilWindow/AnvilContent/btn_close");
    }

    // The first start comes with no scroll chosen and must be refused. After sc4 is chosen the row
    // runs on by itself, so it is stopped by hand once the second success shows.
    Routine InARow() {
        co_await Do(
            "tap ZoAutoUpgradeIcon\ntap btn_start\ntold \"You must select\"\ntap sc4\ntap btn_start\nwait "
            "img_succeed2\npicture upgrades-row\ntap btn_stop\ntold \"has been stopped\"\ntap btn_exit");
    }

    Routine Generator() {
        co_await TapNpc(visit_, 1152);
        co_await Do("wait \"Kaos Parçası ver\"\ntap btn_0\nwait btn_result");
        co_await Tap("a_slot_", Where(Piece));
        co_await Do(
            "tap btn_result\nwait \"40.00%\"\ntap ar_1\ntap btn_save\ntold \"has been updated\"\ntap "
            "btn_plus\ntap btn_plus\ntap btn_mage\ntap btn_start");
        // Two taps on btn_plus raise the amount from one to three, so a pile of 40 goes down to
        // 37. The place is looked up again at each poll.
        co_await Await("three pieces less", [this] {
            return visit_.session->Items().Inventory().BagSlot(Where(Piece)).Count == 37;
        });
        co_await Do("pause 0.5\npicture upgrades-generator\ntap btn_close");

        // The player asks right after the bag did; each gets its own answer.
        constexpr int bag = ZoInventory::InventInvent;
        // The result is dropped, as this call only puts the bag's question; the check after the
        // window has opened reads the answer. Sending both questions close together shows whether
        // their answers get mixed up.
        ZoChaoticContentsWindow::IsBreakable(Scroll, bag + Where(Scroll));
        co_await NextFrame();
        Check(ZoChaoticContentsWindow::Request(bag + Where(Piece)), "the contents are asked for");
        co_await Do("wait \"Exchange List\"\npicture upgrades-contents\ntap ZO_ChaoticContents/Close");
        Check(ZoChaoticContentsWindow::IsBreakable(Piece, 0) &&
                  !ZoChaoticContentsWindow::IsBreakable(Scroll, 0),
              "only the piece is breakable");
    }

    Routine Exchanges() {
        // The chest offers a choice, so confirming without one must keep the window open with a
        // message. The voucher below has nothing to choose and is confirmed at once.
        visit_.session->Exchange().RequestRightClickExchangeOptions(Chest);
        co_await Do("wait ZO_RightClickExchange");
        co_await Do(
            "tap ZO_RightClickExchange/Confirm\ntold \"Önce bir ödül seç.\"\ntap Choice_5\npicture "
            "upgrades-chest\ntap ZO_RightClickExchange/Confirm\ngone ZO_RightClickExchange");
        Check(Where(379258000) >= 0, "the chosen reward is in the bag");
        visit_.session->Exchange().RequestRightClickExchangeOptions(Voucher);
        co_await Do(
            "wait \"Voucher Exchange\"\ntap ZO_RightClickExchange/Confirm\ngone ZO_RightClickExchange");
        // A negative place means that not one voucher is left in the bag, not merely fewer.
        Check(Where(Voucher) < 0, "the vouchers are spent");
    }

    Routine Craft() {
        // The camera's turn decides where people of the world lie on the screen, so it is set
        // before the tap on one of them.
        Visit::View().SetYaw(74);
        co_await TapNpc(visit_, 1153);
        co_await Do("wait \"Tam beş\"\ntap btn_0\nwait btn_method");
        co_await Tap("a_slot_", Where(Piece));
        // The two Backspaces clear a count of up to two digits; otherwise a field reading 37 would
        // become 375 instead of 5.
        co_await Do(
            "tap edit_input\nkey Backspace\nkey Backspace\ntype \"5\"\npicture upgrades-count\ntap "
            "\"Koy\"\ntap \"Tamam\"");
        co_await Await("the pendant", [this] { return Where(Pendant) >= 0; });
        co_await Do("told \"alındı.\"\npicture upgrades-crafted\ntap btn_close");
    }

    Routine Priest() {
        TalkTo(1154);
        co_await Do(
            "wait btn_priest_start\ntap btn_priest_start\ntold \"çağrılıyor\"\ntap btn_priest_open\ntap "
            "scr_healing_recovery_rate/Button\nwait \"40%\"\npicture upgrades-priest\ntap "
            "btn_ac_recovery_off\npause 0.3");
        // The whole message must match, and exactly once: a count of two would mean that one
        // switch was sent twice. The pause at the end of the script gives it time to arrive.
        Check(std::ranges::count(visit_.realm.TakeHeard(Varlock), Bytes{0xEB, 2, 40, 1, 0, 1, 1}) == 1,
              "a switch stops the priest");
        // The same request as at the beginning, but with the window already open it must make the
        // start button go away.
        TalkTo(1154);
        co_await Do("gone btn_priest_start");
    }

    Visit& visit_;
};

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run<ZoMobile::Driver::Tour>(count, arguments, "upgrades_tour");
}
