/*
 * Checks that each weapon in the two hands has a model and a plug row: an item id becomes a stem,
 * the stem is looked up in both places, and the messages of what failed are gathered into one
 * warning.
 */
#include "character/legacy/checks/pivot_validator.h"

#include "base/log.h"
#include "catalogs/items/item_visuals.h"
#include "character/legacy/weapons/plug_tables.h"
#include "content/content_resources.h"
#include "engine/scene/templates.h"

namespace ZoMobile {

ItemPivotValidator::Report ItemPivotValidator::ValidateStem(const std::string& stem) {
    if (stem.empty()) return {.Message = "empty stem"};
    const std::string path = "CharacterCleanWeapons/" + stem;
    Report report{stem, bool(ZoContentResources::Load<ObjectTemplate>(path)),
                  ZoPanelWeaponPlugData::TryGet(stem) != nullptr};
    // The model is named first, so a stem that lacks both shows just the missing model in its
    // message, while the flags still tell of both.
    if (!report.MeshFound)
        report.Message = path + " missing";
    else if (!report.PlugFound)
        report.Message = "ZoPanelWeaponPlugs entry missing for " + stem;
    return report;
}

ItemPivotValidator::Report ItemPivotValidator::ValidateItem(std::uint32_t itemId) {
    if (!itemId) return {.MeshFound = true, .PlugFound = true};
    const auto visual = ZoItemVisualDatabase::TryGet(itemId);
    if (!visual) return {.Message = fmt::format("ZoItemVisualDatabase miss id={}", itemId)};
    return ValidateStem(visual->ResourceStem());
}

void ItemPivotValidator::LogEquipment(Appearance equipment) {
    if (!Legacy::HasBothHands(equipment)) return;
    std::string line;
    // Two places are read from the right hand's on, which relies on the left hand's place coming
    // directly after it.
    for (std::uint32_t item : equipment.subspan(AppearanceHands::RightHand, 2))
        if (const Report report = ValidateItem(item); !report.Ok())
            line += fmt::format("id={} {}; ", item, report.Message);
    if (!line.empty()) Log::Warn("ZO_PIVOT_VALIDATOR: {}", line);
}

}  // namespace ZoMobile
