/*
 * Begins the added events one after another on the realm's clock and offers them, next to a set of
 * items, in the menu of an NPC. Step drives it: it moves the clock, runs the delayed steps that
 * are due and, once nextAt_ is reached, begins the next event and sends the players a new
 * schedule. Other features fetch this one in their constructors to add their events, so it is
 * installed before them.
 */
#include "realm/events/calendar.h"

#include <ctime>

#include "realm/items/belongings.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {
constexpr i32 Greeting = 18200, Tools = 18206, BagFull = 1;
constexpr double FirstAfter = 420, Every = 180;
}  // namespace

Calendar::Calendar(GameWorld& world) : Feature(world) {
    NpcMenus& menus = world.Get<NpcMenus>();
    menus.Add(MakeTownsman("Tellal Ozan", 1182, {809, 4.8f, 527}), [this, &menus](Hero& hero, Creature&) {
        std::vector<NpcMenus::Line> lines;
        for (const Entry& event : events_)
            lines.push_back({event.caption, [begin = event.begin](Hero&) { begin(); }});
        lines.push_back({Tools, Equip});
        menus.Offer(hero, Greeting, std::move(lines));
    });
}

void Calendar::Add(std::string name, i32 caption, std::function<void()> begin) {
    events_.push_back({std::move(name), caption, std::move(begin)});
}

void Calendar::Equip(Hero& hero) {
    constexpr u32 Mattock = 389'132'000, GoldenRod = 191'347'000, MonsterStone = 300'144'036;
    for (const u32 item : {Mattock, GoldenRod, MonsterStone}) {
        const int place = Stow(hero, NewItem(item));
        if (place < 0) return NpcMenus::Say(hero, {BagFull});
        TellBagPlace(hero, place);
    }
}

void Calendar::SendHome(u8 zone) {
    for (Hero* hero : world_.Players())
        if (hero->zone == zone) world_.ChangeZone(*hero, 21, TownSquare);
}

void Calendar::Step(double now) {
    // Set before the steps run, since After and Until count from it. A due step is taken out of
    // later_ before it is called, so it may add further steps.
    now_ = now;
    // The wait for the first event is counted from the first tick, because now_ is still zero
    // until then.
    if (nextAt_ == 0) nextAt_ = now + FirstAfter;
    while (!later_.empty() && later_.begin()->first <= now) later_.extract(later_.begin()).mapped()();
    if (now < nextAt_ || events_.empty()) return;
    nextAt_ = now + Every;
    events_[next_++ % events_.size()].begin();
    for (Hero* hero : world_.Players()) OnEntered(*hero);
}

void Calendar::OnEntered(Hero& hero) {
    constexpr u32 Day = 86400;
    const std::size_t count = 3 * events_.size();
    const u32 second = u32(std::time(nullptr) % Day);
    auto schedule = ZoByteBuffer::Of(u8(0xD8), second / 3600, second / 60 % 60, second % 60, u16(count));
    for (std::size_t i = 0; i < count; ++i) {
        // The remainder carries a time over midnight: 86340 (23:59:00) plus 180 gives 86520, which
        // becomes 120 and is sent as hour 0, minute 2.
        const u32 at = (second + Until(nextAt_ + Every * double(i))) % Day;
        schedule.Append(
            ZoByteBuffer::Of(GameText{events_[(next_ + i) % events_.size()].name}, at / 3600, at / 60 % 60)
                .View());
    }
    hero.SayPayload(Varlock, schedule);
}

void AddCalendar(GameWorld& world) { world.Install<Calendar>(); }

}  // namespace ZoMobile::Realm
