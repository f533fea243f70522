/*
 * Visits two NPCs in turn, each addressed by TalkTo and then served through scripted taps. After a
 * purchase or a pet command the tour waits on the session's own state, held by reference, and not
 * just on what the windows show. The crest picture is made here and written to disk before the
 * tailor's crest window is opened. At the keeper's, the hatched pet has to be moved from the bag
 * to the shoulder before it can be called.
 */
#include "actors/local_player.h"
#include "base/files.h"
#include "control/walking/camera_rig.h"
#include "engine/draw/pictures.h"
#include "session/items/items.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/self/pet.h"
#include "session/self/self.h"
#include "session/session.h"
#include "tests/driver/seen.h"
#include "tests/driver/visit.h"
#include "world/entities/plates/clan_marks.h"

// Buys a cape and registers a crest at the tailor's; hatches, calls and feeds a pet at the keeper's.

namespace ZoMobile::Driver {

static void TalkTo(Visit& visit, int prototype) {
    // This only sends the request; the caller's script waits for the window. With no such NPC
    // nearby nothing is sent.
    for (const auto& [id, npc] : visit.session->Nearby().NearbyNpcs())
        if (npc.ProtoId == prototype) visit.session->States().RequestNpcEvent(id);
}

static Routine AtTheTailors(Visit& visit) {
    constexpr int tailor = 1221;
    const SelfPlayerInfo& self = visit.session->Self().SelfInfo();
    TalkTo(visit, tailor);
    co_await visit.Do(R"(
        wait "Pelerin dükkânı"
        tap "Pelerin dükkânı"
        tap area_pattern_4
        tap area_color_1
        picture cape-shop
        tap btn_purchase
        picture cape-question
        tap "Evet")");
    // Pattern 4 with colour 1 must give cape 401. The session learns the number first and the
    // model follows, so both are awaited.
    co_await Await("the cape", [&] { return self.CapeId == 401; });
    co_await Await("it on her back", [] { return Visit::Player().Owner().Child("ZoCape_401") != nullptr; });

    Bytes stripes;
    // 1024 pixels are 16 rows of 64, so the green value changes every 16 rows: 90 for rows 0 to
    // 15, 200 for 16 to 31, then both once more. Each pixel adds four bytes, 16384 in all.
    for (int i = 0; i < 64 * 64; ++i)
        stripes.insert(stripes.end(), {20, std::uint8_t(i / 1024 % 2 ? 200 : 90), 120, 255});
    Files::Replace(Files::PersistentFolder() / "Symbol.png", WritePng(64, 64, stripes));
    // The cape shop is still open and has to be closed before the tailor is asked again.
    co_await visit.Do("tap btn_cancel");
    TalkTo(visit, tailor);
    co_await visit.Do(R"(
        wait "Klan sembolü kaydet"
        tap "Klan sembolü kaydet"
        tap btn_ok
        picture cape-crest
        tap btn_ok
        tap "Evet"
        gone area_crest)");
    co_await Await("the new crest", [&] { return bool(ZoClanMarkStore::Resolve(self.ClanId, 2)); });
}

static Routine AtTheKeepers(Visit& visit) {
    constexpr int keeper = 1222, shoulder = 5;
    const ZoPetState& pet = visit.session->Pet().Pet();
    ZoInventory& inventory = visit.session->Items().Inventory();
    TalkTo(visit, keeper);
    co_await visit.Do(R"(
        wait "Yumurta seçildi"
        tap PetName
        type "Boncuk"
        key Return
        tap KuluçkaButton
        wait "Boncuk doğdu")");
    // The hatched pet is looked for by its item id, since its place in the bag is not known
    // beforehand. The counter is eight bits wide, so HaveMax must not exceed 255 or the loop would
    // never end.
    for (std::uint8_t place = 0; place < ZoInventory::HaveMax; ++place)
        if (inventory.BagSlot(place).Id == 610'001'000)
            visit.session->Items().RequestItemMove(ZoInventory::DirInvenSlot, place, shoulder);
    co_await visit.Do(R"(
        wait PetShortcut
        tap ÇağırButton
        wait "Boncuk çağrıldı"
        tap BesleButton
        wait "80,0%"
        tap ToplaButton
        tap >Button)");
    // Looked up only now, after the script has turned the page with >Button.
    const Vec2 give = PlaceOf("Pemmul'a verButton");
    co_await visit.Do("tap " + std::to_string(int(give.x)) + "," + std::to_string(int(give.y)));
    // Two effects are awaited together: the item handed over has arrived, and the earlier tap on
    // ToplaButton has set the pet to looting.
    co_await Await("its load", [&] { return !pet.Items[0].IsEmpty() && pet.Mode == PetMode::Looting; });
    co_await visit.Do("picture pet-window\ntap PetSlot0");
    co_await Await("the load back", [&] { return pet.Items[0].IsEmpty(); });
    co_await visit.Do(
        "tap XButton\npicture pet-called\ntap PetShortcut\ntap \"Geri gönder\"\nwait \"çağrılı değil\"");
}

static Routine Tour(Visit& visit) {
    visit.StandAt("Selvora", {797, 4.8f, 493});
    co_await visit.Enter();
    Visit::View().SetYaw(180);
    co_await AtTheTailors(visit);
    co_await AtTheKeepers(visit);
}

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "pet_and_cape_tour", ZoMobile::Driver::Tour);
}
