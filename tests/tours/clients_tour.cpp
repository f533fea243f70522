/*
 * Runs several logged-in clients in one process and checks that each keeps its own world, session
 * and windows. Evening::Run plays the scenes in a fixed order, and each relies on the client that
 * the one before left in front. Most scenes cause something for Tuvarin through the realm or its
 * session, wait until that client has it, and then check with FindSeen that the screen in front
 * shows nothing of it. World::Scope makes a client's world the current one for calls that work on
 * the current world. The helpers at the end find, switch and move clients by character name.
 */
#include "actors/local_player.h"
#include "autohunt/genie_window.h"
#include "base/errors.h"
#include "core/multi_client.h"
#include "effects/skills/fx_part.h"
#include "effects/skills/skill_fx.h"
#include "engine/platform/input.h"
#include "engine/scene/scene.h"
#include "login/loading/loading_screen.h"
#include "realm/party/parties.h"
#include "realm/quests/npc_menus.h"
#include "realm/realm.h"
#include "realm/servers/game_guest.h"
#include "realm/world/game_world.h"
#include "session/entry/recovery.h"
#include "session/items/items.h"
#include "session/items/trade.h"
#include "session/merchants/stalls.h"
#include "session/party/party.h"
#include "session/self/self.h"
#include "session/session.h"
#include "session/social/chat.h"
#include "tests/driver/seen.h"
#include "tests/driver/visit.h"
#include "windows/quests/npc_menu.h"
#include "world/objects/loot_reward.h"

// An evening with three accounts side by side, by taps alone. What happens to a client in the back stays with
// it, and nobody sees, hears or touches it.

namespace ZoMobile::Driver {

namespace {

using Kind = InputEvent::Kind;

// Keeps just a reference to the visit, which must outlive the running routine. The scenes are
// coroutines of this object, so it has to stay alive until Run has finished.
class Evening {
public:
    explicit Evening(Visit& visit) : visit_(visit) {}

    // WalkWithEach starts with Tuvarin in front and ends with Selvora there. The scenes up to
    // MoveInTheBack keep it so, switching back where they have switched. AddThird then puts
    // Yelvara in front, and SufferInTheBack returns to Selvora, the one CloseAll closes first.
    Routine Run() {
        co_await visit_.Enter();
        co_await AddSecond();
        co_await WalkWithEach();
        co_await LootInTheBack();
        co_await TradeInTheBack();
        co_await StallInTheBack();
        co_await PartyInTheBack();
        co_await EventsInTheBack();
        co_await EffectsInTheBack();
        co_await HuntInTheBack();
        co_await MoveInTheBack();
        co_await AddThird();
        co_await SufferInTheBack();
        co_await CloseAll();
    }

private:
    Routine AddSecond() {
        // The first account is tried a second time, with a capital letter in its name, and must be
        // refused as already open. The way back leads through the card of the first client.
        co_await visit_.Do(R"(
            tap text_level_id
            tap AddAccount
            wait Edit_ID
            tap Hide
            tap Edit_ID
            type "Deneme"
            tap Edit_PW
            type "liman42"
            tap btn_ok
            wait "Bu hesap zaten açık"
            tap "Hesaplar"
            tap Account0/LiveView)");
        co_await InFront("Selvora");
        co_await LogIn("deneme2", "cinar17", "Tuvarin");
        co_await visit_.Do(R"(
            tap text_level_id
            wait "Selvora  HP 1800/1800"
            wait "● Tuvarin"
            pause 1
            picture clients-two
            tap Hide)");
    }

    Routine WalkWithEach() {
        // Both places are noted before anyone moves, so the two checks below can compare against
        // them.
        const Vec3 first = PlaceOf("Selvora"), second = PlaceOf("Tuvarin");
        co_await Walk({50, 0});
        Check(PlaceOf("Tuvarin").x > second.x + 1, "the client in front does not walk");
        // Exact equality is meant here: the client in the back must not move at all, while the one
        // in front just has to cover more than 1 unit.
        Check(PlaceOf("Selvora") == first, "the client in the back walks");
        co_await SwitchTo(0, "Selvora");
        const Vec3 there = PlaceOf("Tuvarin");
        co_await Walk({-50, 0});
        Check(PlaceOf("Selvora").x < first.x - 1 && PlaceOf("Tuvarin") == there, "the wrong one walks");
    }

    Routine LootInTheBack() {
        auto gold = [](const char* name) { return Slot(name).Session->Items().Inventory().Gold(); };
        const std::uint32_t front = gold("Selvora"), back = gold("Tuvarin");
        // Without automatic looting nobody would pick up what falls in the back, where no taps
        // arrive.
        ZoLootRewardComet::SetAutoLootEnabled(true);
        visit_.realm.Do([](Realm::GameWorld& world) {
            std::int16_t kind = 101;  // two of a kind would earn a daily quest's coins as well
            // Two kills for Tuvarin and one for Selvora, at 120 coins each, give 240 and 120. The
            // unequal numbers make a mix-up visible. The kinds run from 101 to 103.
            for (const char* name : {"Tuvarin", "Selvora", "Tuvarin"}) {
                Realm::Hero& hunter = *world.FindHero(name);
                Realm::Creature& wolf =
                    world.Add(Realm::MakeCreature("", kind++, 0, hunter.position + Vec3(0, 0, 2), 300, 0));
                while (wolf.Alive()) world.Hit(hunter, wolf, 1000, false);
                // A return time this far ahead keeps the dead wolf from coming back during the
                // tour.
                wolf.backAt = 1e12;
            }
        });
        // Both sums must match exactly, so coins credited to the wrong client keep this from
        // coming true.
        co_await Await("each one's own loot",
                       [&] { return gold("Selvora") == front + 120 && gold("Tuvarin") == back + 240; });
    }

    Routine StallInTheBack() {
        StallsFamily& stalls = Slot("Tuvarin").Session->Stalls();
        // Called on the session itself, because the client in the back has no buttons on the
        // screen to tap.
        stalls.RequestMerchantOpen();
        co_await Await("the stall", [&] { return stalls.MerchantMode() == PlayerMerchantState::Setup; });
        // Setting up a stall holds its owner in place. The player asked about here is the one in
        // front, who must stay free to walk.
        Check(!FindSeen("edit_message") && !Visit::Player().MovementLocked,
              "the stall of the client in the back holds the front one");
        Slot("Tuvarin").Session->Chat().Tell("Arkadakine söylendi.", 0xFFFFFF);
        // Gives the chat one frame to show the line, or the check would pass too early.
        co_await NextFrame();
        Check(!FindSeen("\"Arkadakine"), "what the client in the back is told is read in front");
        co_await SwitchTo(1, "Tuvarin");
        co_await visit_.Do("wait edit_message\ntap close\ngone edit_message");
        // The lock is lifted some time after the window closes. Waiting for it leaves Tuvarin free
        // to move in the later scenes.
        co_await Await("the end of the stall", [] { return !Visit::Player().MovementLocked; });
        co_await SwitchTo(0, "Selvora");
    }

    Routine TradeInTheBack() {
        std::uint16_t neighbour = 0;
        // The id is read in the realm and then used by the client's session, as both sides know
        // players by the same id.
        visit_.realm.Do([&](Realm::GameWorld& world) { neighbour = world.FindHero("Avelune")->id; });
        TradeFamily& trade = Slot("Tuvarin").Session->Trade();
        trade.SendTradeRequest(neighbour);
        co_await Await("the trade", [&] { return trade.TradePeerId() == neighbour; });
        // Opening and closing the inventory shows that the windows in front still answer while the
        // other client trades.
        co_await visit_.Do("key I\nwait ZoInventory\nkey I\ngone ZoInventory");
        Check(!FindSeen("btn_trade_my"), "the trade of the client in the back is seen");
        co_await SwitchTo(1, "Tuvarin");
        co_await visit_.Do("wait btn_trade_my\ntap btn_close\ngone btn_trade_my");
        co_await SwitchTo(0, "Selvora");
    }

    Routine PartyInTheBack() {
        visit_.realm.Do([](Realm::GameWorld& world) {
            world.Get<Realm::Parties>().Invite(*world.FindHero("Tuvarin"), world.FindHero("Avelune"));
        });
        co_await Await("the party",
                       [] { return Slot("Tuvarin").Session->Party().PartyMembers().size() == 2; });
        // The session knows of the party first. This half second gives a wrongly shown header time
        // to appear before the check.
        co_await Seconds(0.5f);
        Check(!FindSeen("PartyHeader"), "the party of the client in the back is seen");
        co_await SwitchTo(1, "Tuvarin");
        // Leaving the party here lets the following scenes start without one.
        co_await visit_.Do("wait PartyMember1\ntap CloseParty\ntap \"Evet\"\ngone PartyHeader");
        co_await SwitchTo(0, "Selvora");
    }

    Routine EventsInTheBack() {
        visit_.realm.Do([](Realm::GameWorld& world) {
            // The menu holds a single entry, the farewell, so btn_0 below closes it.
            world.Get<Realm::NpcMenus>().Offer(*world.FindHero("Tuvarin"), 1, {{Realm::NpcMenus::Farewell}});
        });
        // Looks for the window in the named client's own world. The result is used without a test,
        // so the window must exist in each client's world even while it is hidden.
        const auto menuOf = [](const char* name) {
            return Slot(name).InScene()->InWorld().Find<ZoQuestMenuWindow>();
        };
        co_await Await("the menu", [&] { return menuOf("Tuvarin")->Visible(); });
        // Two different questions: whether the front client's own menu has opened, and whether a
        // button of the other one's menu has reached the screen.
        Check(!menuOf("Selvora")->Visible() && !FindSeen("btn_0"),
              "the menu of the client in the back is seen");
        co_await SwitchTo(1, "Tuvarin");
        co_await visit_.Do("wait btn_0\ntap btn_0\ngone btn_0");
        co_await SwitchTo(0, "Selvora");
    }

    Routine EffectsInTheBack() {
        constexpr std::uint32_t Fireball = 103505;
        const auto parts = [](const char* name) {
            return Slot(name).InScene()->InWorld().FindAll<FxPart>().size();
        };
        const std::size_t front = parts("Selvora"), back = parts("Tuvarin");
        {
            // Within this block the player and place that Visit gives are Tuvarin's, and the
            // effect is created in that world. The block ends before the next co_await, so the
            // scope is never held while the routine sleeps and other code runs.
            World::Scope scope(Slot("Tuvarin").InScene()->InWorld());
            ZoSkillFxRenderer::Play(Fireball, &Visit::Player().Owner(), nullptr, 2, {},
                                    Visit::At() + Vec3(0, 1, 9));
        }
        // Checked at once, before a frame passes in which the effect could end.
        Check(parts("Tuvarin") > back && parts("Selvora") == front, "an effect is in the wrong world");
        // An effect in the back must run out although it is not drawn. Fewer parts than before are
        // accepted too, since older ones may have ended meanwhile.
        co_await Await("the end of the effect that nobody sees", [&] { return parts("Tuvarin") <= back; });
    }

    Routine HuntInTheBack() {
        constexpr std::uint16_t kind = 102;
        // The two points are 12 apart along x with the fence between them, which is within the
        // action range of 15 set below.
        constexpr Vec3 besideAFence{825, 5, 424}, behindIt{813, 5, 424};
        std::uint16_t prey = 0;
        visit_.realm.Do([&](Realm::GameWorld& world) {
            world.Warp(*world.FindHero("Tuvarin"), besideAFence);
            prey = world.Add(Realm::MakeCreature("", kind, 0, behindIt, 1, 0)).id;
        });
        // The warp happens in the realm, so the client has to arrive before its hunt begins.
        co_await Await("the way to the fence",
                       [&] { return glm::distance(PlaceOf("Tuvarin"), besideAFence) < 2; });
        // Presses a button of Tuvarin's window by its id, since a window in the back cannot be
        // tapped. The scope covers the search and the click, so whatever the click starts runs in
        // the right world.
        auto click = [](std::string_view id) {
            World::Scope scope(Slot("Tuvarin").InScene()->InWorld());
            World::Current().Find<ZoGenieWindow>()->Click(std::string(id));
        };
        ZoGenieWindow& genie = *Slot("Tuvarin").InScene()->InWorld().Find<ZoGenieWindow>();
        // Limits the hunt to the kind that was just placed.
        genie.Options().monsters.targetFilters[0] = {.ProtoId = kind, .On = true};
        genie.Options().actionRange = 15;
        click(GenieSwitch::BasicAttack);
        click("btn_genie_start");
        co_await Await("a kill in the back", [&] {
            bool fallen = false;
            visit_.realm.Do([&](Realm::GameWorld& world) {
                Realm::Being& monster = *world.Find(prey);
                // The assignment inside the condition is intended: it records the death for the
                // caller and at the same moment keeps the prey from coming back, so there is just
                // one kill.
                if ((fallen = !monster.Alive())) monster.backAt = 1e12;
            });
            return fallen;
        });
        Check(!FindSeen("btn_genie_stop") && !FindSeen("ZoGenieStats"), "the client in front hunts as well");
        click("btn_genie_stop");
        // The hunt must have ended before the next scene takes the hunter to another zone.
        co_await Await("the end of the hunt", [&] { return !genie.GenieActive(); });
    }

    Routine MoveInTheBack() {
        visit_.realm.Do([](Realm::GameWorld& world) {
            world.ChangeZone(*world.FindHero("Tuvarin"), 48, {120, 5, 120});
        });
        co_await Await("the way to the arena", [] {
            const ClientSlot& slot = Slot("Tuvarin");
            // The name alone is not enough, because the slot may still be suspended when it
            // already carries the new world's name.
            return slot.WorldName() == "World_Arena_Zone48" && !slot.Suspended;
        });
        co_await Await("a clear sight", [] { return !ZoLoadingScreen::Visible(); });
        // Loading another world in the back must not have brought that client forward.
        co_await InFront("Selvora");
    }

    Routine AddThird() {
        co_await LogIn("deneme3", "sahil99", "Yelvara");
        // Yelvara has just come to the front, so Selvora's world must have fallen silent.
        Check(!Slot("Selvora").InScene()->InWorld().Heard(), "a client in the back is heard");
    }

    Routine SufferInTheBack() {
        visit_.realm.Do([](Realm::GameWorld& world) {
            // The damage is worked out anew for each blow as twice the remaining health, so the
            // first one that lands should be enough.
            Realm::Hero& victim = *world.FindHero("Selvora");
            while (victim.Alive()) world.Hit(*world.FindHero("Korhen"), victim, 2 * victim.hp);  // may miss
            // Cuts Tuvarin's connection from the server's side, which starts the client's own
            // recovery.
            world.FindHero("Tuvarin")->player->Leave();
        });
        // Taken before the loss and still used after the return, so this relies on the session
        // keeping the same object while it reconnects.
        const RecoveryFamily& recovery = Slot("Tuvarin").Session->Recovery();
        co_await Await("the loss of the connection", [&] { return recovery.IsReconnecting(); });
        // A second for either message to show up by mistake. Yelvara is in front and concerned by
        // neither.
        co_await Seconds(1);
        Check(!FindSeen("\"Öldünüz") && !FindSeen("\"Yeniden bağlanılıyor"), "the wrong client is disturbed");
        co_await visit_.Do(R"(
            tap text_level_id
            wait "Selvora  HP 0/1800"
            wait "Yeniden bağlanıyor"
            pause 0.5
            picture clients-three
            tap Hide)");
        co_await Await("the connection's return", [&] { return !recovery.IsReconnecting(); });
        // The death message was held back with its client and must appear now that Selvora is in
        // front.
        co_await SwitchTo(0, "Selvora");
        co_await visit_.Do(R"(
            wait "Öldünüz"
            tap "Kasabada doğ"
            gone "Öldünüz")");
    }

    Routine CloseAll() {
        co_await visit_.Do("tap text_level_id");
        // Closing takes two taps, with a pause before each. The overview is not opened here: it
        // was opened once above and stays open from one closing to the next.
        const std::string_view close =
            "pause 0.8\ntap CloseAccount\nwait \"tekrar dokun\"\npause 0.8\ntap CloseAccount";
        // Each closing removes the client in front and brings the next one forward: Selvora gives
        // way to Tuvarin, and Tuvarin to Yelvara.
        for (const char* next : {"Tuvarin", "Yelvara"}) {
            co_await visit_.Do(close);
            co_await InFront(next);
        }
        // With the last client gone there is nobody to bring forward, so the login form is
        // expected instead.
        co_await visit_.Do(close);
        co_await visit_.Do(R"(
            wait Edit_ID
            gone AccountsOverview)");
        // Just the login's scene may be left. A second one would mean that a closed client's world
        // was not released.
        Check(Scenes::All().size() == 1, "a world stays behind");
        // Logging in again shows that the first account was really freed. Enter is used without
        // LogIn, because the form is already open.
        co_await Enter("deneme", "liman42", "Selvora");
    }

    // ---- Ways

    Routine LogIn(std::string account, std::string password, std::string character) {
        co_await visit_.Do("tap text_level_id\ntap AddAccount\nwait Edit_ID\ntap Hide");
        co_await Enter(account, password, character);
    }
    // Expects the login form to be on the screen. It returns only after the loading screen has
    // gone, so that the next taps reach the game.
    Routine Enter(std::string account, std::string password, std::string character) {
        co_await visit_.LogIn(account, password);
        co_await InFront(character);
        co_await Await("a clear sight", [] { return !ZoLoadingScreen::Visible(); });
    }
    // The card is the account's position in the overview: 0 for Selvora and 1 for Tuvarin, in the
    // order of their logins.
    Routine SwitchTo(int card, std::string character) {
        co_await visit_.Do("tap text_level_id\ntap Account" + std::to_string(card) + "/LiveView");
        co_await InFront(character);
    }
    /// The only one that is shown, and whose bar says so.
    static Routine InFront(std::string character) {
        co_await Await(character + " in front", [character] {
            const ClientSlot* front = ZoMultiClient::Ensure().Foreground();
            // There may be no client in front for a while, so the pointer is tested first. The
            // name must also be on the screen, as the switch may be noted before it is drawn.
            return front && front->Name() == character && FindSeen("\"" + character);
        });
        // Goes through all the slots, so this also catches a second client that is still shown
        // beside the right one.
        for (const auto& slot : ZoMultiClient::Ensure().Slots())
            Check(slot->InScene()->InWorld().Shown() == (slot->Name() == character),
                  slot->Name() + " is in the wrong place");
    }

    static Routine Walk(Vec2 pull) {
        // Needs the namespace in front, because the class has a PlaceOf of its own that would hide
        // the one for screen elements.
        const Vec2 stick = Driver::PlaceOf("Joystick");
        Input::Push({.kind = Kind::PointerDown, .pointer = 0, .position = stick});
        Input::Push({.kind = Kind::PointerMove, .pointer = 0, .position = stick + pull});
        // The stick stays pulled while the routine sleeps, so the hero walks for 1.5 seconds. The
        // pause after the release lets the movement come to rest before places are compared.
        co_await Seconds(1.5f);
        Input::Push({.kind = Kind::PointerUp, .pointer = 0, .position = stick});
        co_await Seconds(0.5f);
    }

    // The slot belongs to the multi-client, so the reference must not be kept beyond the closing
    // of that account. An unknown name throws, which spares the callers a null test.
    static ClientSlot& Slot(const std::string& character) {
        for (const auto& slot : ZoMultiClient::Ensure().Slots())
            if (slot->Name() == character) return *slot;
        throw DataError(character + " is not there");
    }
    static Vec3 PlaceOf(const std::string& character) {
        // Visit::At answers for the current world. The place is returned as a copy before the
        // scope ends.
        World::Scope scope(Slot(character).InScene()->InWorld());
        return Visit::At();
    }

    Visit& visit_;
};

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run<ZoMobile::Driver::Evening>(count, arguments, "clients_tour");
}
