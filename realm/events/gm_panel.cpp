/*
 * Answers the requests of a game master's panel: a list of event switches, a menu, pages of rows
 * and actions on a hero. Hear reads the kind of request and hands the rest of the buffer to one
 * method, which must read the fields in the order they were sent. RowsOf makes the rows and
 * ShowPage cuts one page out of them. Act carries out what a row offers, and the switches live in
 * events_, in memory.
 */
#include "session/events/gm_panel.h"
#include "base/numbers.h"
#include "base/text.h"
#include "realm/items/belongings.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 Panel = 0x91;
constexpr u8 Events = 1, Switch = 2, Menu = 3, Page = 4, Action = 5;
constexpr u8 EventsScreen = 1, PlayersScreen = 2, PlayerScreen = 3;
constexpr u8 GiveCoins = 1, SendHome = 2;
constexpr u32 Token = 4711;

/// The panel of Yelvara, the game master. Its events are switches that start nothing.
class GmPanel final : public Feature {
public:
    explicit GmPanel(GameWorld& world) : Feature(world) { On(Varlock, Panel, &GmPanel::Hear); }

private:
    void Hear(Hero& hero, ZoByteBuffer& in) {
        // A hero of any other name gets no answer at all.
        if (hero.name != "Yelvara") return;
        const u8 kind = in.ReadUInt8();
        // Flip comes before the list, so the list that follows already shows the new state. A
        // switch is thus answered twice, first with its result and then with all events.
        if (kind == Switch) Flip(hero, in);
        if (kind == Events || kind == Switch) ListEvents(hero);
        if (kind == Menu)
            hero.Say(Varlock, Panel, Menu, true, u8(2), u8(1), GameText{"Oyuncular"}, u8(1), PlayersScreen,
                     GameText{""}, GameText{"Çevrimiçi"}, u8(2), GameText{"Etkinlikler"}, u8(1), EventsScreen,
                     GameText{""}, GameText{"Etkinlikler"});
        if (kind == Page) ShowPage(hero, in);
        if (kind == Action) Act(hero, in);
    }

    void ListEvents(const Hero& hero) {
        auto list = ZoByteBuffer::Of(Panel, Events, u8(events_.size()));
        for (const GmPanelEvent& e : events_)
            list.Append(ZoByteBuffer::Of(e.Id, e.Active, e.P[0], e.P[1], e.P[2], GameText{e.Name}).View());
        hero.SayPayload(Varlock, list);
    }

    void Flip(const Hero& hero, ZoByteBuffer& in) {
        const u8 id = in.ReadUInt8();
        const auto event = std::ranges::find(events_, id, &GmPanelEvent::Id);
        // For an unknown id the fields after it stay unread, which does no harm because nothing
        // else is read from this request.
        if (event == events_.end())
            return hero.Say(Varlock, Panel, Switch, id, false, GameText{"Böyle bir etkinlik yok."});
        event->Active = in.ReadUInt8() != 0;
        // The braces guarantee that the three reads happen from left to right; as arguments of a
        // function call they could run in any order.
        event->P = {in.ReadUInt16(), in.ReadUInt16(), in.ReadUInt16()};
        hero.Say(Varlock, Panel, Switch, id, true, GameText{event->Name});
    }

    static GmPanelRow Row(const std::string& key, const std::string& title, const std::string& sub,
                          const char* button) {
        GmPanelRow row;
        // Fields that are not set here keep the defaults of GmPanelRow; callers fill in the
        // action, input or screen that a row needs.
        row.Key = key, row.Title = title, row.Sub = sub, row.Button = button;
        row.SubColor = 0xFFE3B341;
        return row;
    }

    std::vector<GmPanelRow> RowsOf(u8 screen, const std::string& key, const std::string& search) {
        std::vector<GmPanelRow> rows;
        // This screen has two fixed rows about the hero named by the key, and the search plays no
        // part in it.
        if (screen == PlayerScreen) {
            GmPanelRow coins = Row("coins", "Gildra ver", key, "Ver"),
                       home = Row("home", "Meydana gönder", key, "Gönder");
            coins.Action = GiveCoins, coins.Input = 1, coins.Help = "Miktar", coins.Default = "1000",
            coins.Icon = GoldItem, coins.IconType = 1;
            home.Action = SendHome, home.Danger = true;
            return {coins, home};
        }
        // Everybody holds creatures as well; the cast keeps the heroes, and the search then
        // narrows them by name.
        for (auto [id, being] : world_.Everybody())
            if (dynamic_cast<Hero*>(being) && ContainsIgnoringCase(being->name, search)) {
                rows.push_back(
                    Row(being->name, being->name, "Seviye " + std::to_string(being->level), "Seç"));
                rows.back().Open = PlayerScreen;
            }
        return rows;
    }

    void ShowPage(const Hero& hero, ZoByteBuffer& in) {
        const u8 screen = in.ReadUInt8();
        const std::string key = in.ReadZoText();
        // The search text is read inside this call, after the key and before the page number, so
        // this line can't change places with its neighbours.
        const auto rows = RowsOf(screen, key, in.ReadZoText());
        // A size of zero is raised to one, since the number of pages is found by dividing by it.
        const std::size_t page = in.ReadUInt16(), size = std::max<u8>(in.ReadUInt8(), 1);
        // Both limits keep the span within the rows. With 7 rows and a size of 3, page 2 starts at
        // 6 and has one row, while page 9 starts at 7 and has none.
        const std::size_t first = std::min(page * size, rows.size()),
                          count = std::min(size, rows.size() - first);
        // Rounds the number of pages up: 7 rows by 3 make (7 + 2) / 3 = 3. The count fits its byte
        // because the size was read from one.
        auto out =
            ZoByteBuffer::Of(Panel, Page, screen, GameText{key}, GameText{key.empty() ? "Oyuncular" : key},
                             u16(page), u16((rows.size() + size - 1) / size), u8(count));
        for (const GmPanelRow& r : std::span(rows).subspan(first, count))
            out.Append(ZoByteBuffer::Of(GameText{r.Key}, r.Icon, r.IconType, GameText{r.Title},
                                        GameText{r.Sub}, r.SubColor, GameText{r.Content}, r.Action,
                                        GameText{r.Button}, r.Open, r.Input, GameText{r.Help},
                                        GameText{r.Default}, r.Danger)
                           .View());
        hero.SayPayload(Varlock, out);
    }

    void Act(const Hero& hero, ZoByteBuffer& in) {
        auto answer = [&](u8 status, const std::string& message) {
            hero.Say(Varlock, Panel, Action, status, Token, GameText{message});
        };
        in.Skip(1);
        Hero* other = world_.FindHero(in.ReadZoText());
        // Read for its length alone, to reach the action behind it.
        in.ReadZoText();
        const u8 action = in.ReadUInt8();
        // Text that is no number becomes 0, which the lower limit for coins turns down.
        const i64 amount = ParseInteger(in.ReadZoText()).value_or(0);
        if (!other) return answer(0, "Oyuncu bulunamadı.");
        if (action == GiveCoins) {
            if (amount < 1 || amount > 100'000'000) return answer(0, "Miktar geçersiz.");
            ChangeGold(*other, amount);
            return answer(GmPanelFamily::ActionDone, "Gildra verildi.");
        }
        // The first request comes without the token and is answered with a question that carries
        // it. The hero is moved when the request is repeated with that token.
        if (in.ReadUInt32() != Token)
            return answer(GmPanelFamily::ActionNeedsConfirmation, other->name + " meydana gönderilsin mi?");
        // A hero without a player is moved by walking, one with a player by a change of zone.
        other->player ? world_.ChangeZone(*other, 21, TownSquare) : world_.Walk(*other, TownSquare, 0, 0);
        answer(GmPanelFamily::ActionDone, other->name + " meydanda.");
    }

    std::vector<GmPanelEvent> events_{{1, false, {5, 20, 0}, "Sınır Savunması"},
                                      {2, false, {5, 30, 0}, "Dağ Köprüsü"},
                                      {5, true, {30, 10, 0}, "Yükseltme Şenliği"},
                                      {6, false, {}, "Kale Kuşatması"}};
};

}  // namespace

void AddGmPanel(GameWorld& world) { world.Install<GmPanel>(); }

}  // namespace ZoMobile::Realm
