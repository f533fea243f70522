/*
 * Turns an item slot into the texts, colours and numbers that a tooltip shows. Build finds the
 * item's basic row and its extension and adds up their values; an item without a row gets a short
 * model of its own. Abilities, the lock mark and costume options form the first section, and
 * requirements, rental, expiry and set bonuses the second; an empty section is left out. The
 * inventory and the character's record may both be null: then worn set pieces aren't counted, or
 * requirements are listed without being compared.
 */
#include "ui/items/tooltip_model.h"

#include <fmt/format.h>

#include <bit>
#include <ctime>

#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/items/equipment_slots.h"
#include "catalogs/items/item_upgrades.h"
#include "session/items/inventory.h"
#include "session/self/self_record.h"
#include "ui/items/item_colors.h"
#include "ui/items/item_description.h"

namespace ZoMobile {

namespace {

using Catalog = ZoItemTooltipCatalog;
using Model = ItemTooltipModel;
using Section = Model::Section;

constexpr int UniqueType = 4, EventType = 6, ReverseUniqueType = 12;
constexpr const char* StatNames[] = {"Strength", "Health", "Dexterity", "Intelligence", "Magic Power"};

// A zero adds no line, so callers pass values in unchecked. A negative value is shown with its
// sign.
void Stat2(Section& section, std::string_view label, int value, Color color, std::string_view unit = "") {
    if (value != 0) section.push_back({fmt::format("{} : {}{}", label, value, unit), color});
}

// Kinds whose basic name Build leaves without the plus suffix.
bool NoPlusKind(int kind) {
    return kind == 95 || kind == 97 || kind == 98 || kind == 120 || kind == 130 || kind == 150 ||
           (kind >= 172 && kind <= 176);
}

// Smaller ids don't count as set keys of their own. The same table is also searched with the keys
// that AddSet puts together from family and mask.
bool HasSetRow(std::uint32_t itemId) { return itemId > 99'999'999 && Catalog::FindSet(itemId); }

bool HasHangul(std::string_view text) {
    // The range of the precomposed Hangul syllables in Unicode; one of them is enough.
    return std::ranges::any_of(ToCodePoints(text), [](char32_t c) { return c >= 0xAC00 && c <= 0xD7A3; });
}

// A type below 1 gives an empty label, which the tooltip hides.
std::string GradeLabel(int type) { return type < 1 ? "" : std::string(Catalog::GradeName(type)) + " Item"; }

Section Abilities(const ItemBasic& basic, const ItemExtension& ext) {
    Section lines;
    const auto& combat = ext.Combat;
    // Speed and range are told only for items that have an attack value in the two rows together.
    if (const int attack = basic.AttackPower + combat[0]; attack != 0) {
        Stat2(lines, "Attack Power", attack, Model::White);
        // The extension's value is a percentage of the basic delay, and anything below 1 counts as
        // 100. A delay of 120 at 90 gives 108, which is "Fast".
        const float speed = float(combat[1] >= 1 ? combat[1] : 100) * basic.AttackDelay / 100;
        const char* word = speed <= 90    ? "Very Fast"
                           : speed <= 110 ? "Fast"
                           : speed <= 130 ? "Normal"
                           : speed <= 150 ? "Slow"
                                          : "Very Slow";
        if (speed > 0) lines.push_back({std::string("Attack Speed : ") + word});
        if (basic.Range > 0) lines.push_back({"Effective Range : " + Fixed(basic.Range / 10.0, 2)});
    }
    Stat2(lines, "Defense Ability", basic.Defense + combat[6], Model::White);
    // The word carries the sign, so the number is printed without it: -5 becomes "Decrease ... by
    // 5%".
    for (auto [what, percent] : {std::pair("Attack Power", combat[2]), std::pair("Dodging Rate", combat[3])})
        if (percent != 0)
            lines.push_back(
                {fmt::format("{} {} by {}%", percent > 0 ? "Increase" : "Decrease", what, std::abs(percent)),
                 Model::Stat});

    // Reads combat[7] to combat[13] in step with the labels. The order of the labels is the order
    // of the data, here and in the loops below.
    std::size_t i = 7;
    for (const char* weapon : {"Dagger", "Sword", "Club", "Ax", "Spear", "Arrow", "Jamadar"})
        Stat2(lines, fmt::format("Defense Ability ({})", weapon), combat[i++], Model::Stat);
    Stat2(lines, "HP Bonus", ext.Bonus[5], Model::Stat);
    Stat2(lines, "MP Bonus", ext.Bonus[6], Model::Stat);
    i = 0;
    for (const char* stat : StatNames)
        Stat2(lines, std::string(stat) + " Bonus", ext.Bonus[i++], Model::Stat);
    i = 0;
    for (const char* element : {"Flame Damage", "Glacier Damage", "Lightning Damage", "Poison Damage",
                                "HP Recovery", "MP Damage", "MP Recovery", "Repel Physical Attack"})
        Stat2(lines, element, ext.Element[i++], Model::Element);
    // The resistances come after the five stats at 0 to 4 and HP and MP at 5 and 6.
    i = 7;
    for (const char* harm : {"Flame", "Glacier", "Lightning", "Magic", "Poison", "Curse"})
        Stat2(lines, std::string("Resistance to ") + harm, ext.Bonus[i++], Model::Resist);
    return lines;
}

/// `own` is negative where it is not known.
Model::Line Requirement(std::string text, int needed, int own) {
    // An unknown or sufficient value leaves the text plain. Otherwise the character's own value is
    // added in red: "Required Level : 60 (55)".
    if (own < 0 || own >= needed) return {std::move(text)};
    return {fmt::format("{} ({})", text, own), Model::Red};
}

Section Requirements(const ItemBasic& basic, const ItemExtension& ext, const SelfPlayerInfo* self,
                     bool unable) {
    // Limits of what is listed: a class code above 15 gets no line, a highest level above 82 is
    // left out of the range, and a stat need of 45 or less isn't mentioned.
    constexpr int LastClassCode = 15, HighestShownLevel = 82, StatOfEverybody = 45;
    Section lines;
    if (basic.RequiredClass >= 1 && basic.RequiredClass <= LastClassCode)
        lines.push_back({" -" + std::string(Catalog::ClassName(basic.RequiredClass)),
                         unable ? Model::Red : Model::White});
    if (basic.Weight != 0) lines.push_back({"Weight : " + Fixed(basic.Weight / 10.0, 2)});
    if (const int level = ext.Need[0] + basic.RequiredLevel; level > 1) {
        std::string text = fmt::format("Required Level : {}", level);
        if (basic.HighestLevel >= 1 && basic.HighestLevel <= HighestShownLevel)
            text += fmt::format("–{}", basic.HighestLevel);
        lines.push_back(Requirement(text, level, self ? self->Level : -1));
    }
    // A negative sum is raised to 0, which Stat2 then skips.
    Stat2(lines, "Required Rank", std::max(ext.Need[1] + basic.RequiredRank, 0), Model::White);
    Stat2(lines, "Required Title", std::max(ext.Need[2] + basic.RequiredTitle, 0), Model::White);
    std::array<int, 5> own{-1, -1, -1, -1, -1};
    // The order must match StatNames and the required stats, since the loop below uses one index
    // for all of them. The -1 that stays without a character means unknown to Requirement.
    if (self) own = {self->Strength, self->Stamina, self->Dexterity, self->Intelligence, self->MagicAttack};
    for (std::size_t i = 0; i < own.size(); ++i)
        if (const int needed = basic.RequiredStats[i] + ext.Need[3 + i]; needed > StatOfEverybody)
            lines.push_back(
                Requirement(fmt::format("Required {} : {}", StatNames[i], needed), needed, own[i]));
    return lines;
}

/// Costumes tell their options by their ids.
void AddTaviskOptions(Section& section, std::uint32_t id) {
    static constexpr const char* Classes[] = {"Warrior", "Rogue", "Magician", "Priest"};
    // Reads the decimal digits of the id: 573 in the thousands group, a leading 5 or 8, and the
    // option in the two digits between. 512573001 has option 12, which gives the line about damage
    // from Rogue; 803573000 has option 3, which gives the two lines about more damage, the second
    // naming Rogue.
    if (id / 1000 % 1000 != 573 || (id / 100'000'000 != 5 && id / 100'000'000 != 8)) return;
    auto add = [&](const std::string& text) { section.push_back({"Tavisk option : " + text, Model::Stat}); };
    const std::uint32_t option = id / 1'000'000 % 100;
    if (option >= 11 && option <= 14) add(fmt::format("Damage from {} -3% decrease", Classes[option - 11]));
    if (option >= 2 && option <= 5) {
        add("Damage +2% increase (Melee Attacks and Skills)");
        add(fmt::format("Damage to {} +3% increase", Classes[option - 2]));
    }
}

Section SetLines(const ItemSetBonus& set, Color color) {
    static constexpr const char* Classes[] = {"Warrior", "Rogue", "Mage", "Priest"};
    Section lines;
    const auto& values = set.Values;
    // Runs through the values from 0 to 22 without a gap. Adding, removing or moving a label
    // shifts all that follow.
    std::size_t i = 0;
    for (const char* label : {"Defense Ability", "HP Bonus", "MP Bonus"})
        Stat2(lines, label, values[i++], color);
    for (const char* stat : StatNames) Stat2(lines, std::string(stat) + " Bonus", values[i++], color);
    // Poison stands before Magic here, the other way round than in Abilities, so the two lists
    // can't be shared.
    for (const char* harm : {"Flame", "Glacier", "Lightning", "Poison", "Magic", "Curse"})
        Stat2(lines, std::string("Resistance to ") + harm, values[i++], color);
    for (const char* label : {"Experience Bonus", "Gildra Bonus", "Attack Power Bonus"})
        Stat2(lines, label, values[i++], color, "%");
    for (const char* label : {"Attack Power Bonus against ", "Defense Bonus against "}) {
        // Class first, then percent. Both are read even if no line results, which keeps the index
        // in step for the next pair.
        const int against = values[i++], percent = values[i++];
        if (against >= 1 && against <= 4)
            Stat2(lines, std::string(label) + Classes[against - 1], percent, color, "%");
    }
    for (const char* label : {"Weight Limit Bonus", "National Point Bonus"})
        Stat2(lines, label, values[i++], color);
    return lines;
}

/// Of the kind of place where a piece of a set is worn.
unsigned SetBit(int slot) {
    // Slots 5 to 9 have a bit each; others give 0, which AddSet takes as no piece of a set.
    static constexpr unsigned Bits[] = {0x10, 0x200, 0x2, 0x800, 0x1000};
    return slot >= 5 && slot <= 9 ? Bits[slot - 5] : 0;
}

void AddSet(Section& section, const ItemBasic& basic, std::uint32_t id, const ZoInventory* inventory,
            bool equipped) {
    constexpr int CostumeKind = 252, FirstSetFamily = 100;
    constexpr std::uint32_t CostumeOfAnotherKind = 610019000;
    constexpr Color Worn = Rgb(0xF5CD70), NotWorn = Rgb(0x8C8C8C);
    std::uint32_t key = id;
    std::string header = "Costume Bonus";
    // These items are looked up by their own id. The rest need a key made from their family and
    // the places where its pieces are worn.
    if (basic.Kind != CostumeKind && basic.Id != CostumeOfAnotherKind && !HasSetRow(id)) {
        if (basic.Race < FirstSetFamily || !SetBit(basic.Slot)) return;
        // A worn item is met among the inventory's slots below, so it starts from 0. One that
        // isn't worn is counted as if it were, to show what putting it on would give.
        unsigned mask = equipped ? 0 : SetBit(basic.Slot);
        // Without an inventory the loop ends at once. Two pieces with the same bit count once,
        // because the bits are joined by "or".
        for (std::size_t i = 0; inventory && i < ZoInventory::SlotMax; ++i)
            if (auto piece = Catalog::Find(inventory->Slots()[i].Id);
                piece && piece.basic->Race == basic.Race)
                mask |= SetBit(piece.basic->Slot);
        if (mask == 0) return;
        // Family 120 with pieces in slots 5 and 6 has the mask 0x210, or 528, so the key is
        // 1200528 and the header says 2 pcs.
        key = basic.Race * 10000u + mask;
        header = fmt::format("Set Bonus ({} pcs)", std::popcount(mask));
    }
    const ItemSetBonus* set = Catalog::FindSet(key);
    const Section lines = set ? SetLines(*set, equipped ? Model::Stat : NotWorn) : Section();
    // No row, or a row of zeros, leaves out the header as well.
    if (lines.empty()) return;
    section.push_back({header, equipped ? Worn : NotWorn, true});
    section.insert(section.end(), lines.begin(), lines.end());
}

Model OfUnknownItem(const ZoItemSlot& item) {
    const int type = Catalog::ItemTypeOf(item.Id);
    Model model;
    model.Name = EquipmentNameCatalog::NameOf(item.Id);
    model.NameColor = ColorOfItemType(type);
    model.GradeLabel = GradeLabel(type);
    model.TypeLabel = "Others";
    Section& lines = model.Sections.emplace_back();
    if (item.Count > 1) Stat2(lines, "Quantity", item.Count, Model::White);
    lines.push_back({fmt::format("Eşya no : {} (tabloda yok)", item.Id), Rgb(0xB0B0B0)});
    // With no row to give a maximum, the remaining durability stands for both, so it reads as
    // full.
    if (item.Duration > 0) model.Durability = model.MaxDurability = item.Duration;
    return model;
}

}  // namespace

std::string LocalMoment(std::uint32_t seconds, const char* format) {
    const std::time_t moment = seconds;
    std::tm local{};
    localtime_r(&moment, &local);
    char text[64];
    // strftime returns the length written, or 0 if the result doesn't fit the buffer, which then
    // gives an empty string. The time is in the local zone.
    return std::string(text, std::strftime(text, sizeof text, format, &local));
}

Model Model::Build(const ZoItemSlot& item, const ZoInventory* inventory, bool equipped,
                   const SelfPlayerInfo* self) {
    const Catalog::Item row = Catalog::Find(item.Id);
    if (!row) return OfUnknownItem(item);
    // Stands in for a missing extension, so the sums below need no null checks.
    static const ItemExtension Plain;
    const ItemBasic& basic = *row.basic;
    const ItemExtension& ext = row.extension ? *row.extension : Plain;
    const std::string selfName = self ? self->Name : "";
    const int type = Catalog::EffectiveType(item.Id, row);
    // Counted items get neither a plus suffix nor a durability.
    const bool counted = basic.Countable == 1 || basic.Countable == 3;

    Model model;
    const bool ownName = row.extension && Catalog::IsBaseRow(row) && Catalog::UsableHeader(row.extension);
    // Without a character the name is empty, so the mark simply disappears.
    model.Name = Replaced(ownName ? ext.Header : basic.Name, "<selfname>", selfName);
    // A name from the extension is used as it stands; only a basic name gets the plus.
    if (!ownName && !counted && !NoPlusKind(basic.Kind))
        model.Name = ZoItemUpgradeCatalog::AddPlus(model.Name, item.Id);
    if (item.Count > 1) model.Name = fmt::format("{}  {}", item.Count, model.Name);
    model.NameColor = ColorOfItemType(type);
    model.GradeLabel = type == EventType           ? "Event Item"
                       : type == ReverseUniqueType ? "Reverse Unique Item"
                                                   : ZoMobile::GradeLabel(type);
    // By the rule that decides when it is put on.
    model.UnableToEquip =
        basic.RequiredClass != 0 &&
        !(self && self->ClassId != 0
              ? EquipmentSlotResolver::MatchesRequiredClass(basic.RequiredClass, self->ClassId)
              : Catalog::ClassFits(basic.RequiredClass, Catalog::ClassGroupOf(0)));
    model.TypeLabel = Catalog::KindName(basic.Kind);
    model.HasBar = type > 0;
    model.BarColor = type == UniqueType ? Rgb(0xE8963A) : model.NameColor;
    if (const int most = basic.MaxDurability + ext.Combat[4]; most > 1 && !counted) {
        model.MaxDurability = most;
        // An item that isn't worn and has no positive Duration is shown as full, while a worn one
        // at 0 is shown as 0. The cast reads the value as unsigned 16 bits, so a negative one
        // becomes large, -1 for example 65535, and is then capped at the maximum.
        model.Durability =
            equipped || item.Duration > 0 ? std::min<int>(std::uint16_t(item.Duration), most) : most;
    }

    Section first = Abilities(basic, ext);
    if (item.Flag == LockedItemFlag) first.push_back({"[Locked]", Rgb(0x96C8FF)});
    if (!first.empty()) {
        // Reached only if an ability or the lock mark has already made a line; the options don't
        // open a section by themselves.
        if (!HasSetRow(item.Id)) AddTaviskOptions(first, item.Id);
        model.Sections.push_back(std::move(first));
    }
    Section second = Requirements(basic, ext, self, model.UnableToEquip);
    Stat2(second, "Rental", item.RentalMinutes, Gold, " min");
    if (item.Expiration != 0) second.push_back({"Expiration : " + LocalMoment(item.Expiration), Gold});
    // Added last, so the set bonus with its own header stands below the requirements.
    AddSet(second, basic, item.Id, inventory, equipped);
    if (!second.empty()) model.Sections.push_back(std::move(second));

    if (type > 0)
        model.GradeFooter = fmt::format(
            "Item Grade : {}", type == ReverseUniqueType ? "Reverse Unique" : Catalog::GradeName(type));
    // The extension's text wins unless it is blank or contains Hangul; then the basic row's text
    // is used.
    const bool ownText = !IsBlank(ext.Description) && !HasHangul(ext.Description);
    model.Description = FormatItemDescription(ownText ? ext.Description : basic.Description, selfName);
    return model;
}

}  // namespace ZoMobile
