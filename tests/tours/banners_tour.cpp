/*
 * Brings up the HUD's banners one after another by mixing two kinds of steps: changes made
 * directly in the realm, and taps on the client that should show them. Play first gives the hero
 * items, enters the world and runs Buffs, then stages kills, walks through the settings panels and
 * ends with Mission. Scripts wait for a named element or text before each picture, so a banner
 * that fails to appear stops the tour there.
 */
#include <fmt/core.h>

#include "actors/network_target.h"
#include "control/targets/target_selector.h"
#include "hud/kills/kill_feed_settings.h"
#include "net/opcodes.h"
#include "realm/realm.h"
#include "realm/world/rules.h"
#include "session/self/zones.h"
#include "tests/driver/visit.h"
#include "ui/hud_parts.h"
#include "windows/hotbar/hotbar.h"
#include "world/entities/world_sync.h"

// What the HUD tells beside the fight: buffs, kills and assists; and the panels that set it.

namespace ZoMobile::Driver {

namespace {

// The wolf appears 6 units away from the visitor on both x and z. Everything on the realm's side
// happens within one Do call, so the wolf is already dead when the call returns.
void KillAWolf(Visit& visit, const char* killer) {
    const Vec3 place = visit.At() + Vec3(6, 0, 6);
    visit.realm.Do([&](Realm::GameWorld& world) {
        Realm::Hero& hero = *world.FindHero(killer);
        hero.items[6].Id = 149'901'009;
        // A killer who is not played by a client is walked to the spot first. The visitor's own
        // hero has a player and stays put.
        if (!hero.player) world.Walk(hero, place, 0, 0);
        Realm::Creature& wolf = world.Add(Realm::MakeCreature("Gri Kurt", 101, 0, place, 300, 0));
        while (wolf.Alive()) world.Hit(hero, wolf, 1000, false);
    });
}

Routine Buffs(Visit& visit) {
    ZoHotbar& hotbar = *HudParts::Current<ZoHotbar>();
    // Skill ids start with the class: class 105, for example, would give 105002 and 105605.
    const std::uint32_t line = GameSession::Current().ClassId * 1000u;
    // Hotbar places count from 0 here but from 1 in the element names, so place 0 is tapped as
    // SkillSlot_1.
    Check(hotbar.AssignSkill(line + 2, 0) && hotbar.AssignSkill(line + 605, 1) &&
              hotbar.AssignItem(Realm::ExtensionItem, 2),
          "the hotbar takes no buffs");
    // The extension item in SkillSlot_3 asks which buff to prolong, hence the wait for Pick_{0}.
    // Both buffs must be running by then. The second one is tapped twice before it is expected to
    // go.
    co_await visit.Do(
        fmt::format("pause 0.3\ntap SkillSlot_1\nwait Buff_{0}\npause 1.2\ntap SkillSlot_2\nwait Buff_{1}\n"
                    "tap Buff_{0}\ntap SkillSlot_3\nwait Pick_{0}\npicture banners-1-buffs\ntap Pick_{0}\n"
                    "wait \"süresi uzatıldı\"\ndrag Buff_{0} 60,-30\npause 0.5\ntap Buff_{1}\ntap "
                    "Buff_{1}\ngone Buff_{1}",
                    line + 2, line + 605));
}

/// The town stands in for the stone's room.
Routine Mission(Visit& visit) {
    visit.session->Zones().PlaceAt(81, visit.At());
    visit.realm.Change(
        "Selvora", [](Realm::Hero& hero) { hero.Say(WizOstreval, std::uint8_t(5), std::uint16_t(1800)); });
    // The 1800 sent above is half an hour in seconds, which has just begun to run down when the
    // banner reads 00:29.
    co_await visit.Do(
        "wait \"time....00:29\"\npicture banners-8-mission\ndrag ZO_MonsterStoneBanner/Header 200,-40");
    visit.realm.Change("Selvora", [](Realm::Hero& hero) { hero.Say(WizEvent, std::uint8_t(10)); });
    co_await visit.Do("wait \"Completed!!!\"\npicture banners-9-completed");
}

Routine Play(Visit& visit) {
    // Done before entering, so that the hero already carries the extension items when Buffs puts
    // them on the hotbar.
    visit.realm.Change("Selvora", [](Realm::Hero& hero) {
        hero.items[Realm::BagStart] = Realm::NewItem(Realm::ExtensionItem, 2);
    });
    co_await visit.Enter();
    co_await Buffs(visit);

    // Another hero's kill is to count as an assist, while the two own kills below make the double
    // kill.
    KillAWolf(visit, "Korhen");
    co_await visit.Do("wait base_grade/img_grage_0\npause 0.3\npicture banners-2-assist");
    for (int i = 0; i < 2; ++i) KillAWolf(visit, "Selvora");
    co_await visit.Do("wait img_double_kill\npause 0.3\npicture banners-3-streak");

    std::uint16_t neighbour = 0;
    // The id is copied out inside Do, because the realm's hero may be touched only there. The
    // client then finds its own copy of that player by the same id.
    visit.realm.Do([&](Realm::GameWorld& world) { neighbour = world.FindHero("Avelune")->id; });
    TargetSelector::Current()->SetTarget(
        ZoClientContext::Find<NetworkWorldSync>()->FindPlayer(neighbour)->Get<NetworkTarget>());
    co_await visit.Do(R"(wait Btn_Whisper
tap settings
tap Button_+
picture banners-4-settings
tap "Kamera / Jiroskop"
picture banners-5-tilt
tap Button_Geri
tap "Joystick konumu"
tap Button_+
wait "24"
tap "Kaydet ve geri dön"
tap "Ölüm bildirimi"
wait KillFeedSettings
picture banners-6-feed
tap "Konumu sürükleyerek"
wait "Örnek oyuncu"
drag WeaponKillFeed 120,-160
picture banners-7-placing
tap Button_Bitir
tap "Kaydet / Kapat"
gone "Örnek oyuncu")");
    // The feed was dragged 120 to the right, so 100 leaves some slack.
    Check(ZoKillFeedSettings::Offset().x > 100, "the feed was not moved");
    co_await Mission(visit);
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "banners_tour", ZoMobile::Driver::Play);
}
