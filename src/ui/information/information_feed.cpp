/*
 * Turns what the session reports about the own character into coloured lines, some with an icon,
 * in the information box on the same object. Bind hooks the handlers up and resets the remembered
 * totals; each handler words its change and hands it to Tell. The damage handlers are given no
 * skill, so earlier skill steps and requests are kept in suffered_ and asked_, and the next blow
 * that fits takes its icon from there. Experience and national points come as totals, so the lines
 * tell the difference from the stored ones.
 */
#include "ui/information/information_feed.h"

#include <cstdlib>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/combat_skill_rules.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/skill_catalog.h"
#include "session/items/items.h"
#include "session/items/loot.h"
#include "session/nearby/nearby.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "ui/information/information_box.h"
#include "ui/marks.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/skill_icons.h"

namespace ZoMobile {

namespace {

constexpr std::uint32_t White = 0xFFFFFF, Red = 0xFF3B3B, Blue = 0x6A7DFF, Coins = 0x6565FF,
                        Yellow = 0xFFFF00;
// Under these ids there are pictures of what is no item.
constexpr std::uint32_t GoldItem = 900000000, ExperienceItem = 900001000, NationalPointsItem = 900002000;

// Drops the sign, as the words after the number tell gain from loss. The lowest 64-bit value has
// no positive counterpart, so callers must keep it out, as OnExperience does.
std::string Amount(std::int64_t value) { return Grouped(std::abs(value), NumberStyle::Turkish); }

// Null for an unknown skill and for one without a picture; the line is then written without an
// icon.
Ref<Sprite> SkillIcon(std::uint32_t id) {
    const auto* skill = ZoSkillCatalog::TryGet(id);
    auto picture = skill ? ZoSkillIcons::Get(*skill) : nullptr;
    return picture ? Sprite::Whole(picture) : nullptr;
}

bool IsPotionOrScroll(std::string_view name) {
    return ContainsIgnoringCase(name, "potion") || ContainsIgnoringCase(name, "scroll");
}

/// Those that heal a little are cast all the time.
bool IsMinorHeal(std::uint32_t skill) {
    return skill == 107705 || skill == 108705 || skill == 207705 || skill == 208705;
}

std::string KindOfTarget(std::uint8_t kind) {
    constexpr const char* names[] = {"Hedef", "Mob", "NPC", "Bot", "Oyuncu"};
    // Kinds from 5 up are named like kind 0, so the array is never read past its end.
    return names[kind < std::size(names) ? kind : 0];
}

}  // namespace

// Gives the icon once: taking it sets id to 0, so a second blow of the same cast has none. A blow
// from or on somebody else leaves the memory as it is for the one that fits. With a cast at 10.0,
// a blow at 11.5 gets the icon and one at 12.0 is too late.
Ref<Sprite> InformationFeed::Skill::TakeIcon(std::uint16_t with) {
    constexpr float Memory = 2;
    if (id == 0 || other != with || Clock::UnscaledTime() - at >= Memory) return nullptr;
    return SkillIcon(std::exchange(id, 0));
}

void InformationFeed::Bind(TarrowOnlineSession& session) {
    SelfFamily& self = session.Self();
    // Totals of an earlier character must not be compared with those of this one. If they stay
    // empty, the first total that comes counts as its own predecessor and writes no line.
    experience_.reset();
    nationalPoints_.reset();
    if (self.HasSelfInfo()) {
        experience_ = self.SelfInfo().Exp;
        nationalPoints_ = self.SelfInfo().Loyalty;
    }
    asked_ = suffered_ = {};

    Listen(session.Zones().OnWarpFailed,
           [](const std::string& why) { ZoInformationBox::Write(OnOneLine(why), 0xFF7070); });
    Listen(self.OnSelfHpDelta, [this](int change, std::uint16_t source) { OnOwnLife(change, source); });
    Listen(self.OnSelfMpDelta, [this](int change) { OnOwnMana(change); });
    Listen(session.Magic().OnTargetDamage, [this](std::uint16_t target, std::int16_t change, std::uint16_t,
                                                  std::uint8_t kind) { OnBlow(target, change, kind); });
    Listen(session.Items().OnGoldChanged,
           [this](std::uint8_t kind, std::uint32_t amount, std::uint32_t) { OnGold(kind, amount); });
    Listen(self.OnSelfExpChanged,
           [this](std::int64_t now, std::int64_t most, std::uint8_t) { OnExperience(now, most); });
    Listen(self.OnSelfStatsChanged, [this](const SelfPlayerInfo& info) { OnNationalPoints(info.Loyalty); });
    Listen(session.Loot().OnLootPickupResult, [this](const LootPickupResult& loot) { OnLoot(loot); });
    Listen(session.Magic().OnMagicProcess, [this](const MagicProcessInfo& step) { OnSkillStep(step); });
    Listen(session.Magic().OnSkillRequested,
           [this](std::uint32_t skill, std::int16_t target, std::uint8_t step) {
               // The cast keeps the bits, so that the id compares equal to the unsigned one that
               // OnBlow gets; -1 becomes 0xFFFF.
               OnSkillAsked(skill, static_cast<std::uint16_t>(target), step);
           });
    Listen(session.Items().OnItemStackConsumed,
           [this](std::uint32_t item, std::uint32_t amount) { OnItemUsed(item, amount); });
}

// Without an information box on the same object the line is dropped.
void InformationFeed::Tell(const std::string& text, std::uint32_t color, Ref<Sprite> icon) {
    if (auto* box = Owner().Get<ZoInformationBox>())
        box->Add(text, color, InfoChannel::Information, std::move(icon));
}

// ---- Life and mana

void InformationFeed::OnOwnLife(int change, std::uint16_t source) {
    if (change > 0) return Tell(Amount(change) + " HP yenilendi", Blue);
    if (change == 0) return;
    constexpr std::uint16_t Nobody = 0xFFFF;
    // Sources 0 and 0xFFFF stand for nobody, and the line then has neither name nor icon. A known
    // source whose name is empty may still bring its icon.
    const bool known = source != 0 && source != Nobody;
    std::string name = known ? WithoutMarks(Session()->Nearby().EntityName(source)) : "";
    if (!name.empty()) name += " ";
    Tell(name + Amount(change) + " HP hasar", Red, known ? suffered_.TakeIcon(source) : nullptr);
}

void InformationFeed::OnOwnMana(int change) {
    if (change == 0) return;
    const SelfFamily& self = Session()->Self();
    using ZoCombatSkillRules::ClassLine;
    const ClassLine line = ZoCombatSkillRules::LineOf(self.HasSelfInfo() ? self.SelfInfo().ClassId : 0);
    // The same value is called SP for warriors and rogues and MP for the other classes.
    const bool fighter = line == ClassLine::Warrior || line == ClassLine::Rogue;
    Tell(Amount(change) + (fighter ? " SP" : " MP") + (change < 0 ? " kullanıldı" : " yenilendi"),
         change < 0 ? Red : Blue);
}

void InformationFeed::OnBlow(std::uint16_t target, int change, std::uint8_t kind) {
    // The own character's life is left to OnOwnLife.
    if (change == 0 || target == Session()->Self().OwnUserId()) return;
    std::string name = WithoutMarks(Session()->Nearby().EntityName(target));
    // A target without a name is told by kind and id, so kind 1 with id 5021 reads "Mob #5021".
    if (name.empty()) name = KindOfTarget(kind) + " #" + std::to_string(target);
    if (change > 0) return Tell(name + " " + Amount(change) + " HP yenilendi", Blue);
    // Only damage takes the icon. Healing has returned above and leaves asked_ for a blow that may
    // still come.
    Tell(name + " " + Amount(change) + " HP hasar", White, asked_.TakeIcon(target));
}

// ---- What is won and lost

void InformationFeed::OnGold(std::uint8_t kind, std::uint32_t amount) {
    // Indexed by kind: 1 is won, 2 lost, 3 spent. Kind 0 has no words, and it is dropped below
    // like those from 4 up.
    constexpr const char* what[] = {"", " Coin kazandın.", " Coin kaybettin.", " Coin harcadın."};
    if (kind < 1 || kind >= std::size(what) || amount == 0) return;
    Tell(Amount(amount) + what[kind], kind == 1 ? Coins : Red, ZoItemIcons::Get(GoldItem));
}

// A fall that ends below a tenth of the new maximum counts as a new level, not as a loss. From 950
// to 20 of 2000 nothing is told, as 20 is less than 200; from 950 to 900 a loss of 50 is.
void InformationFeed::OnExperience(std::int64_t now, std::int64_t most) {
    std::int64_t change = 0;
    // The new total is stored before any return, so a change that is not told still moves the base
    // for the next one.
    const std::int64_t before = std::exchange(experience_, now).value_or(now);
    // The difference of two 64-bit totals may not fit, and the lowest value would overflow in
    // Amount.
    if (__builtin_sub_overflow(now, before, &change) || change == std::numeric_limits<std::int64_t>::min())
        return;
    // A new level begins low.
    if (change == 0 || (change < 0 && now < most / 10)) return;
    Tell(Amount(change) + (change > 0 ? " EXP kazandın." : " EXP kaybettin."), Yellow,
         ZoItemIcons::Get(ExperienceItem));
}

void InformationFeed::OnNationalPoints(std::uint32_t now) {
    // The stored total has 64 bits, which makes the subtraction signed: from 500 to 450 gives -50
    // instead of wrapping around. Changes of other stats arrive here too and give 0.
    const std::int64_t change = now - nationalPoints_.value_or(now);
    nationalPoints_ = now;
    if (change == 0) return;
    Tell(Amount(change) + (change > 0 ? " NP kazandın." : " NP kaybettin."), change > 0 ? 0x7CE38B : Red,
         ZoItemIcons::Get(NationalPointsItem));
}

void InformationFeed::OnLoot(const LootPickupResult& loot) {
    // Codes 1 and 5 count for items and gold alike, code 2 for gold only. Other codes write
    // nothing.
    const bool inBag = loot.Code == 1 || loot.Code == 5;
    if (loot.ItemId == GoldItem) {
        if (loot.ActualGold != 0 && (inBag || loot.Code == 2)) OnGold(1, loot.ActualGold);
    } else if (inBag && loot.ItemId != 0) {
        // A count of 0 still reads "x1".
        Tell(EquipmentNameCatalog::NameOf(loot.ItemId) + " x" +
                 std::to_string(std::max<int>(1, loot.PickedCount)) + " alındı.",
             0x9B9BFF, ZoItemIcons::Get(loot.ItemId));
    }
}

// ---- Skills and what they use up

void InformationFeed::OnSkillStep(const MagicProcessInfo& step) {
    if (step.Stage != SkillStep::Effect || step.SkillId == 0) return;
    constexpr float Repeat = 0.5f;
    const float now = Clock::UnscaledTime();
    const std::uint16_t own = Session()->Self().OwnUserId(),
                        caster = static_cast<std::uint16_t>(step.CasterId);
    if (caster != own) {
        // A skill of somebody else is only remembered, and only when aimed at the own character;
        // OnOwnLife takes its icon when the damage comes.
        if (static_cast<std::uint16_t>(step.TargetId) == own) suffered_ = {step.SkillId, caster, now};
        return;
    }
    // Repeated effects of one skill are announced once in half a second. The time is not renewed
    // by those left out, so effects at 0, 0.4 and 0.8 are told at 0 and 0.8.
    if (step.SkillId == announced_.id && now - announced_.at <= Repeat) return;
    announced_ = {step.SkillId, own, now};
    if (const auto* skill = ZoSkillCatalog::TryGet(step.SkillId))
        Tell(skill->Name + " kullanılıyor", White, SkillIcon(step.SkillId));
}

void InformationFeed::OnSkillAsked(std::uint32_t id, std::uint16_t target, std::uint8_t step) {
    // A minor heal returns before anything is stored, so it does not push out the attack whose
    // blow is still awaited.
    if ((step != SkillStep::Cast && step != SkillStep::Effect) || IsMinorHeal(id)) return;
    asked_ = {id, target, Clock::UnscaledTime()};
    // Forgets the former potion first, as this skill may not be one and returns below.
    usedItem_ = 0;
    const auto* skill = ZoSkillCatalog::TryGet(id);
    if (!skill || skill->UseItem == 0 || !IsPotionOrScroll(skill->Name)) return;
    usedItem_ = skill->UseItem;
    usedName_ = skill->Name;
    usedAt_ = Clock::UnscaledTime();
}

void InformationFeed::OnItemUsed(std::uint32_t item, std::uint32_t amount) {
    constexpr float Memory = 3;
    // Within three seconds the name of the skill is used, which OnSkillAsked has already found to
    // be a potion or scroll. Otherwise the item's own name must pass that test, or nothing is
    // told.
    const bool asked = item == usedItem_ && Clock::UnscaledTime() - usedAt_ < Memory;
    const std::string name = asked ? usedName_ : EquipmentNameCatalog::NameOf(item);
    if (amount == 0 || !IsPotionOrScroll(name)) return;
    Tell(name + (amount == 1 ? "" : " x" + std::to_string(amount)) + " kullanıldı.", 0xA8D8FF,
         ZoItemIcons::Get(item));
    // Taken once told, so the next use of the item needs a new request to go by the skill's name.
    if (item == usedItem_) usedItem_ = 0;
}

}  // namespace ZoMobile
