/*
 * Turns item ids into the names of armour models, loads those models and lays costumes over
 * equipment. A stem is a model's name without its folder; in a stem of four parts the third is the
 * piece code, and swapping it names another place of the same set. TryPrepare and TryPrepareTavisk
 * poll the cache until the models are there, so that mounting and WithTavisk can then load them.
 * WithTavisk changes a slot only when a model for it loads, so what was worn stays visible
 * otherwise.
 */
#include "character/worn/armor_models.h"

#include "base/log.h"
#include "base/text.h"
#include "catalogs/items/item_visuals.h"
#include "character/character_class.h"
#include "content/async_cache.h"

// Which model shows which piece, and how costumes lie over armour.

namespace ZoMobile {

// An unknown item and a weapon both give an empty stem, which the loaders below take as nothing to
// load.
std::string ArmorStem(std::uint32_t itemId, int race) {
    auto visual = ZoItemVisualDatabase::TryGet(itemId);
    return !visual || visual->IsWeapon() ? "" : ZoItemVisualDatabase::StemOf(visual->ResourceId, race);
}

// With code 40, a_b_10_d becomes a_b_40_d. A name that has not exactly four parts comes back
// unchanged.
std::string ReplacePieceCode(const std::string& stem, std::string_view code) {
    auto groups = Split(stem, '_');
    if (groups.size() != 4) return stem;
    groups[2] = code;
    return Join({groups.begin(), groups.end()}, "_");
}

// Say one item lies in both the chest and the glove slot and its stem has code 10: the gloves
// expect 40, so they borrow. Helmet and chest, pieces 0 and 1, cannot.
bool BorrowsChest(Appearance equipment, int piece, const std::string& stem) {
    const auto groups = Split(stem, '_');
    return piece > ChestPiece && groups.size() == 4 && groups[2] != ArmorPieces[piece].code &&
           ItemAt(equipment, ArmorPieces[piece].slot) == ItemAt(equipment, ArmorPieces[ChestPiece].slot);
}

int ArmorRace(std::uint8_t race, std::uint16_t classId) {
    constexpr int ysgarArmor = 5;
    return IsYsgar(classId) ? ysgarArmor : race;
}

std::string ArmorPath(const std::string& stem) { return "CharacterCleanArmor/" + stem; }
Ref<ObjectTemplate> LoadArmor(const std::string& stem) {
    return stem.empty() ? nullptr : ZoAsyncResourceCache::Load<ObjectTemplate>(ArmorPath(stem));
}
// An empty stem counts as finished, with a null prefab, so an item without a model does not hold
// up the wait.
bool TryLoadArmor(const std::string& stem, Ref<ObjectTemplate>& prefab) {
    prefab = nullptr;
    return stem.empty() || ZoAsyncResourceCache::TryLoad(ArmorPath(stem), prefab);
}

bool ZoCleanArmorMount::TryPrepare(std::uint8_t race, std::uint16_t classId, Appearance equipment) {
    const int armorRace = ArmorRace(race, classId);
    bool ready = true;
    std::array<std::string, PieceCount> stems;
    for (int piece = 0; piece < PieceCount; ++piece) {
        const std::string stem = ArmorStem(ItemAt(equipment, ArmorPieces[piece].slot), armorRace);
        if (stem.empty() || BorrowsChest(equipment, piece, stem)) continue;
        Ref<ObjectTemplate> prefab;
        // The loop goes on after a miss, so that the other models are asked for in the same call.
        if (!TryLoadArmor(stem, prefab)) ready = false;
        if (prefab) stems[std::size_t(piece)] = stem;
    }
    // The family below depends on which pieces have a model, so it is not chosen before all of
    // them have settled.
    if (!ready) return false;
    // The chest's set comes first, else that of the first piece with a model. Plan chooses the
    // same way, and both must agree for the right models to be waited for.
    std::string family = stems[ChestPiece];
    for (const std::string& stem : stems)
        if (family.empty()) family = stem;
    if (family.empty()) return true;
    for (int piece = 0; piece < PieceCount; ++piece) {
        Ref<ObjectTemplate> prefab;
        if (ItemAt(equipment, ArmorPieces[piece].slot) && stems[std::size_t(piece)].empty() &&
            !TryLoadArmor(ReplacePieceCode(family, ArmorPieces[piece].code), prefab))
            ready = false;
    }
    return ready;
}

// The parts that a costume top brings, by how far their ids lie above its own.
static constexpr struct {
    // An index into ArmorPieces, not a slot: 2 is lower armour, 3 gloves, 4 boots.
    int piece;
    // Top 508001005 has its lower armour at 508002005, its gloves at 508004005 and its boots at
    // 508005005.
    std::uint32_t idStep;
} FamilyParts[] = {{2, 1000}, {3, 3000}, {4, 4000}};

// A range holds 1000 ids: 508001999 is a top, while 508002000 is already the lower armour of
// 508001000.
bool ZoCleanArmorMount::IsValkyrieTop(std::uint32_t itemId) {
    for (std::uint32_t first : {508001000u, 508011000u, 808011000u})
        if (itemId >= first && itemId < first + 1000) return true;
    return false;
}

std::vector<std::uint32_t> ZoCleanArmorMount::AsShown(Appearance equipment, const Costume& costume,
                                                      std::uint8_t race, std::uint16_t classId) {
    std::vector<std::uint32_t> worn(equipment.begin(), equipment.end());
    if (costume.hideHelmet && !worn.empty()) worn[0] = 0;
    if (costume.hideCostume) return worn;
    return WithTavisk(worn, costume.hideHelmet ? 0 : costume.helmet, costume.top, race, classId);
}

std::vector<std::uint32_t> ZoCleanArmorMount::WithTavisk(Appearance equipment, std::uint32_t costumeHelmet,
                                                         std::uint32_t costumeTop, std::uint8_t race,
                                                         std::uint16_t classId) {
    std::vector<std::uint32_t> merged(equipment.begin(), equipment.end());
    const std::uint32_t worn = ItemAt(equipment, ArmorPieces[ChestPiece].slot);
    // A worn Valkyrie top goes on without a costume, since it too brings parts.
    if (merged.empty() || (!costumeHelmet && !costumeTop && !IsValkyrieTop(worn))) return merged;
    const int armorRace = ArmorRace(race, classId);
    // Leaves the slot alone if it lies beyond the equipment or the model does not load. With a
    // code, the recoded stem is tested but the item's own id is stored; for the top's id,
    // BorrowsChest later leads Plan to the same set.
    auto tryPut = [&](int piece, std::uint32_t item, std::string_view code = {}) {
        const auto slot = std::size_t(ArmorPieces[piece].slot);
        std::string stem = ArmorStem(item, armorRace);
        if (!code.empty()) stem = ReplacePieceCode(stem, code);
        if (slot >= merged.size() || !LoadArmor(stem)) return false;
        merged[slot] = item;
        return true;
    };
    tryPut(0, costumeHelmet);
    const bool topUsed = tryPut(ChestPiece, costumeTop);
    // A costume top that could not be put on leaves the choice of parts to the worn one.
    const std::uint32_t chest = topUsed ? costumeTop : worn;
    std::string parts;
    for (const auto& part : FamilyParts) {
        const bool family = IsValkyrieTop(chest);
        // A part with its own id goes before the top's set recoded for that place. A costume top
        // outside the families has just the second way.
        const bool set = (family && tryPut(part.piece, chest + part.idStep)) ||
                         ((family || topUsed) && tryPut(part.piece, chest, ArmorPieces[part.piece].code));
        parts += TrueOrFalse(set);
    }
    // Shared by all characters: a summary is logged when it differs from the last one logged,
    // whoever that was for.
    static std::string lastSummary;
    const std::string summary = std::to_string(costumeHelmet) + "/" + std::to_string(costumeTop) + "/" +
                                std::to_string(chest) + " top=" + TrueOrFalse(topUsed) + " parts=" + parts;
    if (summary != lastSummary) Log::Info("ZOMOBILE_TAVISK: {}", lastSummary = summary);
    return merged;
}

bool ZoCleanArmorMount::TryPrepareTavisk(Appearance equipment, std::uint32_t costumeHelmet,
                                         std::uint32_t costumeTop, std::uint8_t race, std::uint16_t classId) {
    if (equipment.empty()) return true;
    const int armorRace = ArmorRace(race, classId);
    bool ready = true;
    auto want = [&](const std::string& stem) {
        Ref<ObjectTemplate> prefab;
        if (!TryLoadArmor(stem, prefab)) ready = false;
    };
    want(ArmorStem(costumeHelmet, armorRace));
    want(ArmorStem(costumeTop, armorRace));
    const std::uint32_t top =
        IsValkyrieTop(costumeTop) ? costumeTop : ItemAt(equipment, ArmorPieces[ChestPiece].slot);
    const std::string family = IsValkyrieTop(top) ? ArmorStem(top, armorRace) : "";
    if (family.empty()) return ready;
    // Both ways of WithTavisk are waited for, as it falls back to the recoded stem when the part's
    // own id has no model.
    for (const auto& part : FamilyParts) {
        want(ArmorStem(top + part.idStep, armorRace));
        want(ReplacePieceCode(family, ArmorPieces[part.piece].code));
    }
    return ready;
}

}  // namespace ZoMobile
