/*
 * Works out the frame, name, name colour and drop mark of a selected target from its kind, rank,
 * level and nation. The kind comes first: a server prototype of 1 or 2 settles monster or NPC for
 * the frame, and 0 leaves it to the target's own flags. Colours of monsters and NPCs also depend
 * on the player's own level, nation and zone, read from the active session at each call, so a
 * result can change while the target stays the same.
 */
#include "hud/target/target_look.h"

#include <map>

#include "actors/network_target.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "core/game_session.h"
#include "engine/assets/asset_store.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "world/entities/plates/rank_marks.h"

namespace ZoMobile {

namespace {

constexpr int CitizenFrame = 3, PlayerFrame = 4, KingFrame = 11, LastMonsterFrame = 4;

constexpr Color EnemyPlayer = Rgb(0xFF4040), FriendlyPlayer = Rgb(0x6B9FFF), EnemyNpc = Rgb(0xFF6060),
                FriendlyNpc = Rgb(0x1064FF);
constexpr Color EasyMonster = Rgb(0x1DDB16), EqualMonster = Rgb(0xEAEAEA), HardMonster = Rgb(0xFF9436),
                VeryHardMonster = Rgb(0xFF0000);

/// Frames of monsters that have another than most, from "UI/ZO/ak_mobframe": { "prototype": frame }.
/// A piece that cannot be read is passed over.
std::map<int, int> LoadMobFrames() {
    std::map<int, int> frames;
    const auto file = ZoContentResources::Load<DataAsset>("UI/ZO/ak_mobframe");
    if (!file) return frames;
    // Strips braces, quotes and blanks from both ends, so `{ "1300"` becomes 1300. Text of nothing
    // else is cut to an empty one, and what cannot be parsed gives -1, which the range check below
    // refuses.
    auto number = [](std::string_view text) {
        constexpr std::string_view Around = "{}\" \t\r\n";
        text.remove_prefix(std::min(text.find_first_not_of(Around), text.size()));
        return ParseInteger(text.substr(0, text.find_last_not_of(Around) + 1)).value_or(-1);
    };
    for (std::string_view piece : Split(AsText(file->Data()), ',')) {
        const auto pair = Split(piece, ':');
        if (pair.size() != 2) continue;
        const auto prototype = number(pair[0]), frame = number(pair[1]);
        // Checked before the casts, so that they cannot cut a number short. A prototype listed
        // twice keeps its last frame.
        if (prototype >= 0 && prototype <= 0xFFFF && frame >= 0 && frame <= LastMonsterFrame)
            frames[static_cast<int>(prototype)] = static_cast<int>(frame);
    }
    return frames;
}
LazyTable<std::map<int, int>> mobFrames{LoadMobFrames};

// Null until the player's own data has arrived, so callers need to test just this one pointer
// before reading SelfInfo.
TarrowOnlineSession* SessionWithSelf() {
    const auto& session = GameSession::Current().ActiveSession();
    return session && session->Self().HasSelfInfo() ? session.Get() : nullptr;
}

// A lower tier gives a higher frame: tier 2 gives 8. Ranks outside 1 to 200, 0 among them, get the
// plain player frame.
int RankFrame(int rank) {
    constexpr int BestFrame = 10;
    return rank >= 1 && rank <= 200 ? BestFrame - RankMarks::Tier(rank) : PlayerFrame;
}

Color MonsterColor(const NetworkTarget& target) {
    TarrowOnlineSession* session = SessionWithSelf();
    // For a player of level 60, monsters up to 54 are easy, 55 to 65 equal, 66 to 70 hard and from
    // 71 very hard. Without own data the difference is 0, which shows as equal.
    const int ahead = session ? session->Self().SelfInfo().Level - target.Level : 0;
    return ahead >= 6     ? EasyMonster
           : ahead >= -5  ? EqualMonster
           : ahead >= -10 ? HardMonster
                          : VeryHardMonster;
}

Color NpcColor(const NetworkTarget& target) {
    constexpr int AlwaysHostile = 171, FirstNeutral = 10;
    const auto& session = GameSession::Current().ActiveSession();
    if (target.NpcType == AlwaysHostile || !session) return EnemyNpc;
    if (session->Self().HasSelfInfo() && target.Nation == session->Self().SelfInfo().Nation)
        return FriendlyNpc;
    const int zone = session->Zones().SelectedZone();
    // Here NPCs of another nation count as friendly too, but just those with a type of 10 or more.
    const bool sharedPlace = (zone >= 21 && zone <= 25) || target.Nation == 3;
    return target.NpcType >= FirstNeutral && sharedPlace ? FriendlyNpc : EnemyNpc;
}

}  // namespace

bool TargetLook::IsMonster(const NetworkTarget* target) {
    return target &&
           (target->ServerPrototype() == 1 || (target->ServerPrototype() == 0 && target->IsMonster));
}

int TargetLook::Frame(const NetworkTarget* target) {
    if (!target) return 0;
    if (IsMonster(target)) {
        auto own = mobFrames->find(target->DropProtoId);
        return own == mobFrames->end() ? 0 : own->second;
    }
    if (target->ServerPrototype() == 2 || (target->ServerPrototype() == 0 && target->IsNpc))
        return CitizenFrame;
    // Kings are tested first, so a king keeps frame 11 whatever the monthly rank.
    return target->IsKing() ? KingFrame : RankFrame(target->MonthlyNpRank);
}

Color TargetLook::NameColor(const NetworkTarget* target) {
    if (!target) return Color(1);
    if (IsMonster(target)) return MonsterColor(*target);
    if (target->IsNpc) return NpcColor(*target);
    return target->IsHostile() ? EnemyPlayer : FriendlyPlayer;
}

std::string TargetLook::Name(const NetworkTarget& target) {
    if (!IsMonster(&target) || target.Level == 0 || target.IsAnybodysFoe()) return target.DisplayName();
    return target.DisplayName() + " Lv. " + std::to_string(target.Level);
}

bool TargetLook::HasDrops(const NetworkTarget* target) {
    return IsMonster(target) && target->DropProtoId != 0;
}

}  // namespace ZoMobile
