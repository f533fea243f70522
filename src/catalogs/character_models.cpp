/*
 * Loads the table of character models from a JSON resource and picks the model that suits a
 * figure. A caller first narrows the entries by nation, race and class group, then hands the
 * resulting pointers to SelectForEquipment, which ranks them against the armour worn. Armour is
 * matched by words in its name, not by its id, so the item name table takes part in the choice.
 */
#include "catalogs/character_models.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/items/equipment_slots.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"

namespace ZoMobile {

namespace {

using Entry = CharacterModelCatalog::Entry;

CharacterModelCatalog Load() {
    const auto file = ZoContentResources::Load<DataAsset>(CharacterModelCatalog::ResourcePath);
    // A missing file and unreadable JSON both end in an empty catalog; only the latter is logged
    // here.
    try {
        if (file) return ReadJson<CharacterModelCatalog>(file->Text());
    } catch (const JsonError& error) {
        Log::Error("ZOMOBILE_MODEL_CATALOG: {}", error.what());
    }
    return {};
}

LazyTable<CharacterModelCatalog> loaded{Load};

/// Empty for armour of no known family.
std::string_view FamilyOf(const std::string& armor) {
    constexpr std::pair<std::string_view, std::string_view> families[] = {{"legend tarrow", "legend tarrow"},
                                                                          {"holy tarrow", "holy tarrow"},
                                                                          {"drevik", "drevik"},
                                                                          {"dragon", "dragon"},
                                                                          {"shell", "shell"},
                                                                          {"mythril", "mythrill"},
                                                                          {"yeni ceri", "yeni ceri"},
                                                                          {"janissary", "yeni ceri"},
                                                                          {"fabric", "fabric"},
                                                                          {"plate", "fabric"}};
    // The first row whose word occurs in the name wins, so order matters when a name holds
    // several. The second column is the spelling to look for in setName: "mythril" leads to
    // "mythrill". The views point to literals and outlive the name passed in.
    for (const auto& [word, family] : families)
        if (ContainsIgnoringCase(armor, word)) return family;
    return {};
}

}  // namespace

const CharacterModelCatalog& CharacterModelCatalog::Current() { return *loaded; }
void CharacterModelCatalog::Reset() { loaded.Reset(); }

int CharacterModelCatalog::ClassGroupOf(int classId) {
    // Group 1 is not tested but is what remains: class 207 gives 2, while 113 or an unknown class
    // gives 1.
    for (int group : {2, 3, 4})
        if (EquipmentSlotResolver::MatchesRequiredClass(group, classId)) return group;
    return 1;
}

// With race 0, as ForNation passes, only entries for the whole nation match; a real race also gets
// its own. The pointers lead into entries and are valid only while that vector stays unchanged.
std::vector<const Entry*> CharacterModelCatalog::For(bool dorvak, std::uint8_t race, int classGroup) const {
    std::vector<const Entry*> found;
    for (const Entry& entry : entries)
        if (entry.dorvak == dorvak && (entry.race == 0 || entry.race == race) &&
            entry.classGroup == classGroup && !entry.prefab.empty())
            found.push_back(&entry);
    return found;
}

const Entry* CharacterModelCatalog::SelectForEquipment(std::span<const Entry* const> models,
                                                       std::span<const std::uint32_t> equipment) {
    if (models.empty()) return nullptr;
    // Position 1 is the upper armour; a shorter list counts as wearing none.
    const std::uint32_t armor = equipment.size() >= 2 ? equipment[1] : 0;
    const std::string_view family = armor ? FamilyOf(EquipmentNameCatalog::NameOf(armor)) : "";
    // The lower the better; of equals the first.
    auto rank = [&](const Entry* entry) {
        if (!armor) return entry->setName.find("Basic") == std::string::npos ? 1 : 0;
        if (entry->prefab.empty()) return 5;
        const bool anyRace = entry->race == 0;
        // Armour of a known family ranks 0 or 1, ahead of the defaults; without such a match,
        // defaults go before others and models for all races before those of one race.
        if (!family.empty() && ContainsIgnoringCase(entry->setName, family)) return anyRace ? 0 : 1;
        return anyRace ? (entry->isDefault ? 2 : 3) : (entry->isDefault ? 4 : 5);
    };
    return *std::ranges::min_element(models, {}, rank);
}

}  // namespace ZoMobile
