/*
 * Turns a record of looks into things worn on a figure. Of gathers the look from a player's spawn
 * record, and the steps in the table each put on one part of it. The steps pass nothing on to each
 * other and report no result, so one that fails does not stop those after it. DressFigure runs
 * them all at once, while DressingSteps hands out the same table to be run piece by piece.
 */
#include "character/worn/figure_look.h"

#include "base/log.h"
#include "character/rig/character_rig.h"
#include "character/worn/clan/armband_appearance.h"
#include "character/worn/clan/cape_appearance.h"
#include "character/worn/pathos_appearance.h"
#include "character/worn/weapon_mount.h"
#include "character/worn/wings/cosmetic_appearance.h"
#include "character/worn/wings/wing_appearance.h"

namespace ZoMobile {

namespace {

void Armor(SceneObject& figure, const FigureLook& look, std::string_view tag) {
    // A figure without this rig is passed over without a log line; only a failed attempt is
    // logged.
    if (!figure.Get<ZoCleanCharacterRig>()) return;
    const auto armor = ZoCleanArmorMount::AsShown(look.equipment, look.costume, look.race, look.classId);
    if (std::string error; !ZoCleanArmorMount::TryApply(&figure, armor, error))
        Log::Warn("{}_ARMOR: {}", tag, error);
}

void Weapons(SceneObject& figure, const FigureLook& look, std::string_view tag) {
    if (!figure.Get<ZoCleanCharacterRig>()) return;
    if (std::string error; !ZoCleanWeaponMount::TryApply(&figure, look.equipment, error))
        Log::Warn("{}_WEAPON: {}", tag, error);
}

void Clan(SceneObject& figure, const FigureLook& look, std::string_view) {
    // No clan look means that nothing is touched: a cape put on earlier is not taken off here.
    if (!look.clan) return;
    const ClanLook& clan = *look.clan;
    ZoCapeAppearance::Apply(figure, clan.CapeId, clan.CapeRed, clan.CapeGreen, clan.CapeBlue, look.race);
    ZoClanArmbandAppearance::Apply(figure, clan.ClanId, clan.ClanGrade, look.race, clan.ClanFlag,
                                   clan.ClanRanking);
}

void Pathos(SceneObject& figure, const FigureLook& look, std::string_view) {
    // Both hands are passed each time, so an item of 0 takes away the effect that hand had.
    ZoPathosAppearance::Apply(figure, look.leftPathos, look.rightPathos);
}

void Wings(SceneObject& figure, const FigureLook& look, std::string_view) {
    ZoWingAppearance::Apply(figure, look.wing);
    ZoCosmeticAppearance::Apply(figure, look.fairy, look.tattoo);
}

constexpr DressingStep steps[] = {{"Zırh parçalarını bağla", Armor},
                                  {"Silahları bağla", Weapons},
                                  {"Pelerin / klan aksesuarını bağla", Clan},
                                  {"Pathos bağla", Pathos},
                                  {"Kanat / peri bağla", Wings}};

}  // namespace

// Copies only the clan part of the record into the look. A player without a list of equipment gets
// an empty one.
FigureLook FigureLook::Of(const PlayerSpawnInfo& player) {
    return FigureLook{
        .race = player.Race,
        .classId = player.ClassId,
        .equipment = player.EquippedItemIds.value_or(AppearanceItems{}),
        .costume = {player.TaviskHelmetItemId, player.TaviskTopItemId, player.HideHelmet, player.HideTavisk},
        .clan = static_cast<const ClanLook&>(player)}
        .Adorn(player);
}

// The table lives as long as the program, so the span may be kept between frames.
std::span<const DressingStep> DressingSteps() { return steps; }

void DressFigure(SceneObject& figure, const FigureLook& look, std::string_view tag) {
    for (const DressingStep& step : steps) step.putOn(figure, look, tag);
}

}  // namespace ZoMobile
