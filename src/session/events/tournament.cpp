/*
 * Decodes tournament scores and victories, and the weapon details at the end of a death notice,
 * and hands them straight to listeners. Sizes are checked before the fields are read. A score
 * needs 11 bytes: two for kind and step, two for each side, four for the seconds and one for the
 * monument.
 */
#include "session/events/tournament.h"

#include <algorithm>

#include "catalogs/items/item_upgrades.h"

namespace ZoMobile {

void TournamentFamily::HandleBattleEvent(ByteSpan payload) {
    constexpr std::uint8_t Scores = 18, Show = 2, Close = 3, Victory = 19, Announce = 1;
    if (payload.size() < 2) return;
    ByteReader in(payload);
    const std::uint8_t kind = in.U8(), step = in.U8();
    if (kind == Scores && step == Show && payload.size() >= 11) {
        const std::uint16_t red = in.U16(), blue = in.U16();
        const std::uint32_t seconds = in.U32();
        OnTournamentScore(red, blue, seconds, in.U8());
    } else if (kind == Scores && step == Close) {
        OnTournamentScoreClosed();
    } else if (kind == Victory && step == Announce && payload.size() >= 3) {
        OnTournamentVictory(in.U8());
    }
}

bool TournamentFamily::TryHandleWeaponDeathNotice(ZoByteBuffer& in, WeaponKillNotice notice) {
    constexpr std::uint8_t TagAndVersion[] = {'M', 'K', 'F', '1', 1};
    constexpr std::uint8_t WeaponKinds[] = {11, 21, 22, 31, 32, 41, 42, 51, 52, 70, 71, 110, 140, 181};
    constexpr int TailSize = 11, LeastUpgrade = 8;
    // The tail is five bytes of tag and version, four of weapon, one of kind and one of nation.
    // The reads move the buffer on even when the answer is false.
    if (in.Remaining() < TailSize || !std::ranges::equal(in.ReadBytes(5), TagAndVersion)) return false;
    notice.WeaponId = in.ReadUInt32();
    const std::uint8_t kind = in.ReadUInt8();
    notice.KillerNation = in.ReadUInt8();
    if (std::ranges::count(WeaponKinds, kind) == 0 || notice.KillerId == notice.VictimId ||
        notice.WeaponId == 0 || !OnWeaponKillNotice.HasListeners())
        return false;
    // A weapon unknown to the catalog counts as +0 and so goes to the chat.
    notice.Upgrade = ZoItemUpgradeCatalog::TryGetKnownPlusOf(notice.WeaponId).value_or(0);
    if (notice.Upgrade < LeastUpgrade) return false;
    OnWeaponKillNotice(notice);
    return true;
}

}  // namespace ZoMobile
