#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "character/worn/armor_mount.h"
#include "session/nearby/player_records.h"

namespace ZoMobile {

/// How somebody looks: in the world, on the character stage, in portraits and previews.
struct FigureLook {
    std::uint8_t race = 0;
    std::uint16_t classId = 0;
    AppearanceItems equipment{};
    ZoCleanArmorMount::Costume costume{};
    std::optional<ClanLook> clan{};  ///< cape and armband; only in the world
    std::uint32_t leftPathos = 0, rightPathos = 0, wing = 0, fairy = 0, tattoo = 0;

    /// Takes pathos, wing, fairy and tattoo from any record of the server that names them.
    template <class Record>
    FigureLook& Adorn(const Record& from) {
        leftPathos = from.LeftPathosItemId;
        rightPathos = from.RightPathosItemId;
        wing = from.WingItemId;
        fairy = from.FairyItemId;
        tattoo = from.TattooItemId;
        return *this;
    }
    static FigureLook Of(const PlayerSpawnInfo& player);
};

/// One thing that is put on. What cannot be shown is left out, with a log line that begins with `tag`.
struct DressingStep {
    const char* name;  ///< for the log
    void (*putOn)(SceneObject& figure, const FigureLook& look, std::string_view tag);
};
/// In their order, armour first. Whoever dresses many takes one a frame.
std::span<const DressingStep> DressingSteps();
/// All of them at once.
void DressFigure(SceneObject& figure, const FigureLook& look, std::string_view tag);

}  // namespace ZoMobile
