/*
 * Shows worn things in two ways: first on the player's own character, put on through the bag, then
 * on rows of figures built for the camera. Tour gives the items before entering, then checks the
 * neighbours, the character and the portraits, in that order, since the portraits expect the wings
 * put on just before. After that the town's people and windows are hidden for good and Sheet draws
 * every race twice, once with capes and once with wings.
 */
#include "actors/local_player.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "catalogs/new_character_set.h"
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "character/worn/clan/armband_appearance.h"
#include "character/worn/clan/cape_appearance.h"
#include "character/worn/figure_look.h"
#include "character/worn/pathos_appearance.h"
#include "character/worn/wings/cosmetic_appearance.h"
#include "character/worn/wings/wing_appearance.h"
#include "control/walking/camera_rig.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/camera.h"
#include "login/characters/character_cosmetics.h"
#include "login/characters/character_switch_window.h"
#include "realm/realm.h"
#include "realm/world/rules.h"
#include "session/entry/entry.h"
#include "session/items/items.h"
#include "session/self/self.h"
#include "session/session.h"
#include "tests/tours/bag_steps.h"
#include "world/entities/plates/clan_marks.h"

// Wears a cape, puts wings on and rests in the air, looks at the neighbours, and at every race in all of it.
namespace ZoMobile::Driver {

namespace {

constexpr std::uint32_t DawnWings = 810178000, EmberWings = 810179000, Fairy = 810180000, Tattoo = 810181000,
                        AttackPathos = 502573000, DefensePathos = 514573000;

// Adds the component if the character lacks it, so a condition polled early finds an empty
// appearance instead of null.
template <class T>
T& Own() {
    return Visit::Player().Owner().GetOrAdd<T>();
}

bool BagHas(Visit& visit, std::uint32_t item) {
    for (int place = 0; place < ZoInventory::HaveMax; ++place)
        if (visit.session->Items().Inventory().BagSlot(place).Id == item) return true;
    return false;
}

Routine OwnCharacter(Visit& visit) {
    co_await Await("cape and armband",
                   [] { return Own<ZoCapeAppearance>().Cape() && Own<ZoClanArmbandAppearance>().Armband(); });
    const std::uint16_t clan = visit.session->Self().SelfInfo().ClanId;
    // The mark is awaited here also for the sheets, which later put the same clan's mark on their
    // capes without waiting.
    co_await Await("the clan's mark", [&] { return bool(ZoClanMarkStore::Resolve(clan, 1)); });
    co_await visit.Do("tap inventory\nwait Slot_Bag_0");
    // Each slot is looked up just before its tap, and the next item waits until this one has left
    // the bag, so no tap meets a bag that is still changing.
    for (std::uint32_t item : {DawnWings, Fairy, Tattoo, AttackPathos}) {
        const std::string slot = BagSlotOf(visit.session->Items().Inventory(), item);
        co_await visit.Do("tap " + slot + "\ntap btn_equip");
        co_await Await("its place", [&] { return !BagHas(visit, item); });
    }
    // Leaving the bag does not yet mean being seen, so the wings and the rest are awaited on the
    // figure itself.
    co_await Await("all of it", [] {
        return Own<ZoWingAppearance>().Wing() && Own<ZoCosmeticAppearance>().Fairy() &&
               Own<ZoCosmeticAppearance>().Tattoo() && Own<ZoPathosAppearance>().Effect(0);
    });
    co_await visit.Do("tap btn_open_cos\npause 0.3\npicture worn-bag\ntap btn_close_cos\ntap btn_close");

    // The same button gives different rests: with wings on, sitting becomes wing_breath, and a
    // second tap must bring back plain breath.
    const auto& rig = *Visit::Player().Owner().Get<ZoCleanCharacterRig>();
    co_await visit.Do("tap sit");
    co_await Await("the rest in the air", [&] { return rig.CurrentActionName() == "wing_breath"; });
    visit.Picture("worn-hover");
    co_await visit.Do("tap sit");
    co_await Await("the ground", [&] { return rig.CurrentActionName() == "breath"; });
}

Routine Neighbours() {
    co_await Await("the neighbours' wings", [] {
        // Only owners named OnlinePlayer_ count, which keeps the character's own wings out, and a
        // worn component without loaded wings adds nothing.
        int wings = 0;
        for (auto* worn : Visit::Player().InWorld().FindAll<ZoWingAppearance>())
            wings += worn->Wing() && worn->Owner().Name().starts_with("OnlinePlayer_");
        return wings >= 2;
    });
}

/// This visit has not come by the character stage, which asks the website what they wear.
Routine Portraits(Visit& visit) {
    EntryFamily& entry = visit.session->Entry();
    co_await LookUpCosmetics("deneme", "liman42", entry.Characters(),
                             [&](int, const CharacterSlot& found) { entry.NoteCosmetics(found); });
    // The first slot must show the wings equipped in OwnCharacter, so this step cannot come before
    // it.
    Check(entry.Characters()[0].WingItemId == DawnWings, "the website knows nothing of the new wings");
    ZoCharacterSwitchWindow::Open(visit.session);
    co_await visit.Do("wait ZoCharacterSwitchWindow\npause 0.2\npicture worn-portraits");
}

/// Every race side by side, before a camera of its own.
class Sheet {
public:
    Sheet(Visit& visit, bool winged) : visit_(visit), name_(winged ? "worn-wings-" : "worn-capes-") {
        // The race, the cape and the place in the row go by the same index, so both lists need the
        // same length. Show centres the row on index 3, the middle of seven.
        constexpr std::pair<std::uint8_t, std::uint16_t> Races[] = {{1, 101},  {2, 102},  {3, 103}, {4, 104},
                                                                    {11, 201}, {12, 202}, {13, 203}};
        constexpr std::int16_t Capes[] = {1, 102, 303, 404, 605, 98, 200};
        for (int i = 0; const auto& [race, classId] : Races) {
            SceneObject& figure = SceneObject::Make("Figure");
            std::string error;
            rigs_.emplace_back(ZoCleanCharacterPrefabs::TryInstantiate(&figure, race, classId, error));
            Check(bool(rigs_.back()), error);
            FigureLook& look = looks_.emplace_back(FigureLook{
                .race = race, .classId = classId, .equipment = *ZoNewCharSet::EquipmentFor(classId)});
            if (winged) {
                // Even figures get the dawn wings, the tattoo and the defence effect, odd ones the
                // ember wings, the fairy and the attack effect, so one row shows both sets.
                look.wing = i % 2 ? EmberWings : DawnWings;
                (i % 2 ? look.fairy : look.tattoo) = i % 2 ? Fairy : Tattoo;
                look.leftPathos = look.rightPathos = i % 2 ? AttackPathos : DefensePathos;
            } else {
                // The grade runs 1 to 5 and then starts again, so the last two figures have 1 and
                // 2. Only the last cape, at index 6, is given a colour of its own.
                look.clan = {.ClanId = 1,
                             .ClanGrade = std::uint8_t(1 + i % 5),
                             .CapeId = Capes[i],
                             .CapeGreen = std::uint8_t(i == 6 ? 150 : 0),
                             .CapeBlue = std::uint8_t(i == 6 ? 160 : 0)};
            }
            ++i;
        }
        // Winged figures need more room; the camera's distance grows by the same factor, so the
        // row still fits the picture.
        apart_ = winged ? 1.9f : 1.25f;
    }
    // The figures belong to the world and would outlive the sheet, so the capes would still stand
    // there when the wings are drawn. A figure that could not be made is skipped.
    ~Sheet() {
        for (const auto& rig : rigs_)
            if (rig) rig->Owner().Destroy();
    }

    Routine Draw() {
        // Without a pose no picture is saved; this only puts the figures in their places for a
        // moment before they are dressed.
        co_await Show("", 0, 0, 0.1f);
        for (std::size_t i = 0; i < rigs_.size(); ++i) {
            DressFigure(rigs_[i]->Owner(), looks_[i], "SHEET");
            // Comes after DressFigure, which puts on the cape that the mark goes onto.
            ZoCapeAppearance::ApplyClanMark(
                rigs_[i]->Owner(),
                ZoClanMarkStore::ResolveTexture(visit_.session->Self().SelfInfo().ClanId, 1));
        }
        co_await Show("standing", 15, 0, 0.6f);
        co_await Show("running", 70, 4.5f, 0.7f);
        for (const auto& rig : rigs_) {
            rig->SetMovement(0, false);
            // Figures that can hover rest in the air, the others sit on the ground, so one step
            // serves both sheets.
            rig->SetIdleAction(ZoWingAppearance::CanHover(rig->Owner()) ? "wing_breath" : "SitDown_Breath");
        }
        co_await Show("resting", 110, 0, 0.7f);
    }

private:
    Routine Show(std::string pose, float yaw, float speed, float seconds) {
        SceneObject& camera = Camera::Main()->Owner();
        const Quat turn = FromEuler({0, yaw, 0});
        for (const float end = Clock::Time() + seconds; Clock::Time() < end;) {
            // The middle is kept from pose to pose, so running really carries the row on: 4.5 for
            // 0.7 seconds is about 3.15. The next pose begins there, and the camera follows.
            middle_ += turn * Vec3(0, 0, speed * Clock::FrameTime());
            for (std::size_t i = 0; i < rigs_.size(); ++i) {
                // The row stays along x whatever the turn: at 1.25 apart the first figure stands
                // 3.75 to one side and the seventh 3.75 to the other.
                rigs_[i]->Owner().SetPosition(middle_ + Vec3((float(i) - 3) * apart_, 0, 0));
                rigs_[i]->Owner().SetRotation(turn);
                rigs_[i]->SetMovement(speed, false);
            }
            camera.SetPosition(middle_ + Vec3(0, 1.9f, -7.5f * apart_));
            camera.SetRotation(LookRotation(middle_ + Vec3(0, 1.1f, 0) - camera.Position()));
            co_await NextFrame();
        }
        if (!pose.empty()) visit_.Picture(name_ + pose);
    }

    Visit& visit_;
    std::string name_;
    std::vector<Ref<ZoCleanCharacterRig>> rigs_;
    std::vector<FigureLook> looks_;
    Vec3 middle_{815, 4.74f, 503};
    float apart_ = 1;
};

Routine Tour(Visit& visit) {
    // Done before entering, so the items are in the bag when the client first receives it. They
    // take the first four bag places, whatever was there.
    visit.realm.Change("Selvora", [](Realm::Hero& hero) {
        auto place = hero.items.begin() + Realm::BagStart;
        for (std::uint32_t item : {DawnWings, Fairy, Tattoo, AttackPathos}) *place++ = Realm::NewItem(item);
    });
    co_await visit.Enter();
    co_await Neighbours();
    co_await OwnCharacter(visit);
    co_await Portraits(visit);

    // The rig is switched off so that it does not move the camera back from where Show puts it.
    // Hiding the characters and every canvas leaves only the row in the pictures. Nothing is
    // switched on again, so the steps that need windows come before this.
    Visit::View().SetEnabled(false);
    Visit::Player().Owner().SetActive(false);
    for (NetworkTarget* other : World::Current().FindAll<NetworkTarget>()) other->Owner().SetActive(false);
    Camera::Main()->fieldOfView = 31;
    for (World* world : World::All())
        for (Canvas* canvas : world->FindAll<Canvas>()) canvas->Owner().SetActive(false);
    for (bool winged : {false, true}) {
        // Made inside the loop so that its figures are gone before the next sheet places its own.
        Sheet sheet(visit, winged);
        co_await sheet.Draw();
    }
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "worn_tour", ZoMobile::Driver::Tour);
}
