/*
 * Starts loot tests from cleared settings and catalogs, so that nothing loaded or stored by an
 * earlier test shows through, and reads notices back from the information box.
 */
#pragma once

#include "base/settings.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "session/items/loot.h"
#include "tests/hud/hud_rig.h"
#include "ui/information/information_box.h"
#include "ui/widgets/item_icons.h"

namespace ZoMobile {

struct LootRig : HudTest {
    static constexpr u32 Potion = 389'010'000, Sword = 121'101'000, Ring = 330'910'000;

    LootRig() {
        Settings::Reset();
        ZoItemTooltipCatalog::Reset();
        EquipmentNameCatalog::Reset();
        ZoItemIcons::Reset();
        // Created before any window under test, so that no notice is missed.
        HudParts::Current<ZoInformationBox>();
    }
    /// What the information box was told since the last call.
    std::vector<std::string> Told() {
        std::vector<std::string> lines;
        const auto& all = HudParts::Current<ZoInformationBox>()->Lines(InfoChannel::Notice);
        for (; told < all.size(); ++told) lines.push_back(all[told].text);
        return lines;
    }
    bool Seen(std::string_view name) const {
        return canvas->Owner().FindBelow(name, Among::Active) != nullptr;
    }
    // Index of the first notice Told has not returned yet. It only grows, so the box's list must
    // not shrink during a test.
    std::size_t told = 0;
};

}  // namespace ZoMobile
