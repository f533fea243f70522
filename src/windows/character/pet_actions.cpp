/*
 * Carries out what the buttons of the pet's window ask for. A handler first checks what can be
 * known here, such as an active pet, an item in the bag or a free place, and tells the player what
 * is lacking. Then it sends a request through the session and leaves the pet and the bag as they
 * are. The position pick_ ties the handlers together: Pick and PickEgg move it, while GiveToPet,
 * Hatch and Transform act on the item there.
 */
#include "base/text.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "catalogs/skill_catalog.h"
#include "control/skills/skill_casting.h"
#include "engine/canvas/pointer.h"
#include "session/items/items.h"
#include "session/self/magic.h"
#include "session/self/pet.h"
#include "session/self/self.h"
#include "windows/character/pet_window.h"

// What the buttons of the pet's window do.

namespace ZoMobile {

namespace {

constexpr std::uint32_t SummonItem = 389'191'000, SummonSkill = 500'117;
constexpr int ShoulderSlot = 5, EggKind = 150;

bool IsEgg(std::uint32_t item) { return item != 0 && ZoItemTooltipCatalog::KindOf(item) == EggKind; }
bool IsPet(std::uint32_t item) { return item != 0 && ZoItemTooltipCatalog::IsPetItem(item); }
// Narrows a position for a request. Callers rule out negative values first, since -1 would become
// 255 and look like a real position.
std::uint8_t Byte(std::ptrdiff_t position) { return static_cast<std::uint8_t>(position); }

}  // namespace

ZoInventory& ZoPetWindow::Inventory() const { return Session()->Items().Inventory(); }
PetFamily& ZoPetWindow::Pet() const { return Session()->Pet(); }
bool ZoPetWindow::WearsPet() const { return IsPet(Inventory().Slots()[ShoulderSlot].Id); }

int ZoPetWindow::FindInBag(const std::function<bool(std::uint32_t)>& test, int but) const {
    for (int position = 0; position < ZoInventory::HaveMax; ++position)
        if (position != but && test(Inventory().BagSlot(position).Id)) return position;
    return -1;
}

bool ZoPetWindow::PickEgg() {
    const int egg = FindInBag(IsEgg);
    if (egg < 0) return false;
    pick_ = egg;
    ShowPick();
    return true;
}

void ZoPetWindow::Pick(int step) {
    constexpr int Places = ZoInventory::HaveMax;
    // With nothing picked, pick_ is -1. A step forward then lands on 0 by itself, but a step back
    // would land on Places - 2 and skip the last position, so it starts from 0 instead.
    if (pick_ < 0 && step < 0) pick_ = 0;
    // At most one full round, so an empty bag ends the loop too. ShowPick then finds no item at
    // pick_ and sets it back to -1.
    for (int tried = 0; tried < Places; ++tried) {
        pick_ = (pick_ + step + Places) % Places;
        if (!Inventory().BagSlot(pick_).IsEmpty()) break;
    }
    ShowPick();
}

void ZoPetWindow::Summon() {
    constexpr std::uint8_t TakesEffect = 3;
    CanvasInput::HearOnce();
    if (Pet().Pet().Active) return Message("Pemmul zaten çağrılı.");
    if (!WearsPet()) return Message("Önce Pemmul'u omuz yuvasına tak.");
    if (FindInBag([](std::uint32_t item) { return item == SummonItem; }) < 0)
        return Message("Çağırmak için çantanda Familiar Summon olmalı (Familiar Shop).");
    SkillCasting* casting = SkillCasting::Current();
    // The normal cast comes first. If it starts or is already waiting, nothing more may be sent,
    // or the skill would be requested twice.
    if (casting && (casting->TryUseSelfSkill(SummonSkill) || casting->Waits(SummonSkill))) return;
    // The effect alone would spare the cast, if there is one.
    if (casting && !casting->ActionReady() && ZoSkillCatalog::TryGet(SummonSkill))
        return Message("Önceki skill bitmedi.");
    const auto self = static_cast<std::int16_t>(Session()->Self().OwnUserId());
    if (!Session()->Magic().RequestSkill(SummonSkill, self, TakesEffect, 0, 0, 0))
        Message("Pemmul çağrılamadı.");
}

void ZoPetWindow::Feed() {
    if (!Pet().Pet().Active) return Message("Önce Pemmul'u çağır.");
    const int food = Pet().FindPetFood();
    if (food < 0) return Message("Çantanda Pemmul yiyeceği yok.");
    Pet().RequestPetFeed(Byte(food));
}

void ZoPetWindow::TakeFromPet(int place) {
    CanvasInput::HearOnce();
    if (Pet().Pet().Items[place].IsEmpty()) return;
    const int free = Session()->Items().FreeBagPosition();
    if (free < 0) return Message("Çantan dolu.");
    // The flag gives the direction, true being towards the pet. The bag position comes before the
    // pet's place in both directions.
    if (!Pet().RequestPetItemMove(false, Byte(free), Byte(place))) Message("Eşya taşınamadı.");
}

void ZoPetWindow::GiveToPet() {
    CanvasInput::HearOnce();
    if (pick_ < 0) return;
    const auto& items = Pet().Pet().Items;
    const auto free = std::ranges::find_if(items, &ZoItemSlot::IsEmpty);
    if (free == items.end()) return Message("Pemmul çantası dolu.");
    if (!Pet().RequestPetItemMove(true, Byte(pick_), Byte(free - items.begin())))
        Message("Önce Pemmul'u çağır.");
}

void ZoPetWindow::Hatch() {
    CanvasInput::HearOnce();
    // A picked egg is kept. Otherwise PickEgg moves pick_ to the first egg of the bag, so below
    // this check pick_ is a valid position.
    if ((pick_ < 0 || !IsEgg(Inventory().BagSlot(pick_).Id)) && !PickEgg())
        return Message("Kuluçka için çantanda Pemmul yumurtası olmalı.");
    const std::string_view name = Trimmed(name_->Text());
    if (name.empty()) return Message("Pemmul için bir ad yaz.");
    if (!Pet().RequestPetHatch(Byte(pick_), name)) Message("Önce Pemmul NPC'sine konuş.");
}

void ZoPetWindow::Transform() {
    if (pick_ < 0) return Message("Dönüşüm eşyasını seç.");
    // The picked position is left out of the search, so that a pet picked as the item cannot also
    // be taken as the pet to transform.
    const int pet = FindInBag(IsPet, pick_);
    if (pet < 0) return Message("Dönüşüm için Pemmul çantanda olmalı (omuzdan çıkar).");
    if (!Pet().RequestPetTransform(Byte(pet), Byte(pick_))) Message("Önce Pemmul NPC'sine konuş.");
}

}  // namespace ZoMobile
