/*
 * Passes items to others in two ways and compares the bag before and after. Trade asks two
 * neighbours in quick succession and must end up with the second; Mail takes the potions from one
 * letter and sends all of that kind away with a reply. Both work on the same bag, so their counts
 * are taken afresh at the start of each. Scripts drive the windows, and notices or counts tell
 * when the realm has answered.
 */
#include "actors/network_target.h"
#include "control/targets/target_selector.h"
#include "realm/realm.h"
#include "session/items/items.h"
#include "session/items/trade.h"
#include "session/nearby/nearby.h"
#include "session/session.h"
#include "tests/driver/visit.h"
#include "tests/tours/bag_steps.h"
#include "ui/hud_actions.h"
#include "world/entities/world_sync.h"

// Items change hands: in a trade with a neighbour, and by letter.

namespace ZoMobile::Driver {

namespace {

constexpr std::uint32_t Life = 389010000, Mana = 389030000, Ring = 330110000, Tooth = 389101000;

// Adds up the slots, since one kind can lie in several stacks: 20 and 5 make 25, and an item that
// isn't there gives 0.
int CountOf(const ZoInventory& bag, std::uint32_t itemId) {
    int count = 0;
    for (const ZoItemSlot& item : bag.Slots()) count += item.Id == itemId ? item.Count : 0;
    return count;
}

Routine Trade(Visit& visit, ZoInventory& bag) {
    const auto& neighbours = visit.session->Nearby().NearbyPlayers();
    // The loop below steps two entries on from the beginning, so fewer than two neighbours would
    // take it past the end.
    co_await Await("two neighbours", [&] { return neighbours.size() >= 2; });
    const std::uint32_t gold = bag.Gold();
    const int teeth = CountOf(bag, Tooth);
    // The second is asked before the first can have answered.
    visit.realm.SetLine(Realm::Line::Bursts);
    std::string asked;
    // Goes over a copy, because neighbours may come and go during the awaits in the body. The map
    // sorts by id: with ids 12 and 7, the player with 7 is asked first, and the name of 12 is left
    // in asked.
    for (const auto& [id, player] : std::map(neighbours.begin(), std::next(neighbours.begin(), 2))) {
        auto figure = [&] { return NetworkWorldSync::Active()->FindPlayer(id); };
        co_await Await("its figure", [&] { return figure() != nullptr; });
        // The trade action goes to the selected target, so the selection has to come before it.
        TargetSelector::Current()->SetTarget(figure()->Get<NetworkTarget>());
        HudActions::Run(HudAction::Trade);
        asked = player.Name;
    }
    co_await visit.Do("wait \"" + asked + "\"\nwait btn_trade_my");
    // Back to normal once the trade window is up; the bursts are needed only while the two
    // requests overlap.
    visit.realm.SetLine(Realm::Line::Good);
    // The name on the screen could belong to either request, so the session's own peer is compared
    // as well.
    Check(visit.session->Trade().PlayerNameOf(visit.session->Trade().TradePeerId()) == asked,
          "the trade is with whom was asked last");
    co_await visit.Do(
        "wait \"Onayladı\"\ntap " + BagSlotOf(bag, Ring, "TradeBag") + "\ntap " +
        BagSlotOf(bag, Mana, "TradeBag") +
        "\npicture trade-count\ntap btn_ok\ntap btn_gold\ntype \"1200\"\ntap btn_ok\nwait \"1,200\"\n"
        "tap btn_trade_my\npicture trade-decide\ntap btn_ok");
    co_await AwaitNotice("Trade completed.");
    // Counts can't be negative, so a sum of 0 means that both the ring and the mana potions are
    // gone. In return there must be three more teeth, and the gold is down by the 1,200 typed in.
    Check(CountOf(bag, Ring) + CountOf(bag, Mana) == 0 && CountOf(bag, Tooth) == teeth + 3 &&
              bag.Gold() == gold - 1200,
          "the bag after the trade");
}

Routine Mail(Visit& visit, ZoInventory& bag) {
    const int potions = CountOf(bag, Life);
    co_await visit.Do("tap menu\ntap btn_mail");
    co_await visit.Do(
        "wait \"Hoş geldin\"\npicture mail-inbox\ntap group_mail00/area_mail\nwait \"Selam!\"\npicture "
        "mail-letter\ntap \"Eki al\"");
    // Five more potions are expected than before; the bag is watched, since the tap alone doesn't
    // show that they have arrived.
    co_await Await("the letter's potions", [&] { return CountOf(bag, Life) == potions + 5; });
    // The letter deleted is row 01, so row 00 keeps its place and can be opened for the reply. The
    // potions' slot is worked out while the script is put together, before its first step, and so
    // after the five have reached the bag.
    co_await visit.Do(
        "gone \"Eki al\"\ntap \"Okunan\"\nwait \"Akşam av var\"\ntap group_remove_mail01/btn_check\npicture "
        "mail-history\n"
        "tap btn_remove_delete\ntap btn_yes\ngone \"Akşam av var\"\n"
        "tap group_remove_mail00/area_remove_mail\nwait btn_remail\ntap btn_remail\ntap edit_text\ntype "
        "\"Sağ ol!\"\n"
        "tap btn_address_list\npicture mail-writing\ntap btn_address_list\ntap "
        "group_mailsend/area_item\npicture mail-picker\ntap " +
        BagSlotOf(bag, Life, "BagPicker/Slot") +
        "\ntap \"Gönder\"\nwait \"Korhen adlı\"\npicture mail-question\ntap btn_yes\nwait \"Yeni bir "
        "mektubun\"\npicture mail-alarm\ntap btn_ok");
    // The attachment takes the whole stack, those just received included, so none may be left.
    Check(CountOf(bag, Life) == 0, "the potions have left with the letter");
}

Routine Tour(Visit& visit) {
    co_await visit.Enter();
    co_await Trade(visit, visit.session->Items().Inventory());
    co_await Mail(visit, visit.session->Items().Inventory());
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "trade_and_mail_tour", ZoMobile::Driver::Tour);
}
