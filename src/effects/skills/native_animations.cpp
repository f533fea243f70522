/*
 * Answers when things happen in a race's motions, and finds a clip for each. The timing table is
 * read at the first TryGet, and the other lookups go through that. Resolve tries the race's own
 * folder of clips first, then scores the names of the shared clips against the motion's name, and
 * remembers the result, even when it is none. All of it lives in one lazy table that Reset drops,
 * so pointers to entries must not be kept beyond a Reset.
 */
#include "effects/skills/native_animations.h"

#include <algorithm>
#include <map>
#include <unordered_map>

#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"
#include "character/rig/motion_source.h"
#include "content/traced_load.h"

namespace ZoMobile {

namespace {

using Catalog = ZoNative2383AnimationCatalog;
using Clips = std::vector<Ref<AnimationClip>>;

// The optional members tell "not read yet" from "read and empty", so an empty table or folder is
// not read again at each call.
struct Loaded {
    std::optional<std::unordered_map<std::string, Catalog::Entry>> entries;  ///< "model:motion"
    std::unordered_map<std::string, Ref<AnimationClip>> resolved;            ///< also what was not found
    std::map<int, std::map<int, Ref<AnimationClip>>> ofRaces;                ///< by race and motion
    std::optional<Clips> shared;
};
LazyTable<Loaded> loaded;

/// Races without motions of their own move like the Ysgar.
std::string_view ModelOf(std::uint8_t race) {
    std::string_view key = ZoCleanMotionSource::KeyForRace(race);
    return key.empty() ? "upc_ysgar" : key;
}

std::string KeyOf(std::string_view model, int motion) {
    return std::string(model) + ":" + std::to_string(motion);
}

void LoadEntries() {
    // Created before reading, so that a missing table leaves an empty map and later lookups simply
    // find nothing.
    loaded->entries.emplace();
    for (const TableRow& row : ReadTabTable("UI/ZO/animation_2383").value_or(std::vector<TableRow>())) {
        const auto motion = row.TryNumber<int>(1);
        // A row needs exactly nine fields and a whole number as its motion. Other numbers that
        // cannot be read count as 0, and of two rows for the same model and motion the later one
        // wins.
        if (row.Size() != 9 || !motion) continue;
        auto number = [&](std::size_t field) { return float(ParseNumber(row.Text(field)).value_or(0)); };
        Catalog::Entry entry{std::string(row.Text(2)), number(3), number(4), number(5)};
        entry.Blend = number(6);
        entry.StrikeFrame = number(7);
        loaded->entries->insert_or_assign(KeyOf(row.Text(0), *motion), std::move(entry));
    }
}

// ---- Clips by name

/// The race's own clip: "…ZO2383_4_24" is motion 24 of race 4.
Ref<AnimationClip> OwnClip(std::uint8_t race, int motion) {
    // Race 5 uses the folder of race 4, and shares its place in the cache too.
    const int folder = race == 5 ? 4 : race;
    auto [known, isNew] = loaded->ofRaces.try_emplace(folder);
    // The whole folder is read when its first motion is asked for. Clips without the mark, or
    // without a number behind it, are left out.
    if (isNew) {
        const std::string mark = "ZO2383_" + std::to_string(folder) + "_";
        for (auto& clip : TracedLoadAll<AnimationClip>("ZO2383Motions/motion_" + std::to_string(folder)))
            if (auto at = clip->Name().rfind(mark); at != std::string::npos)
                if (auto id = ParseInteger(std::string_view(clip->Name()).substr(at + mark.size())))
                    known->second[int(*id)] = clip;
    }
    auto found = known->second.find(motion);
    return found == known->second.end() ? nullptr : found->second;
}

/// Letters and digits in small, without a number at the end.
std::string Normalized(std::string_view name) {
    // "magic_attack_0" becomes "magicattack", while "attack_Bow0_A" keeps its letter and becomes
    // "attackbow0a".
    if (auto last = name.rfind('_'); last != name.npos && last > 0 && ParseInteger(name.substr(last + 1)))
        name = name.substr(0, last);
    std::string plain;
    for (char c : LowerInvariant(name))
        if ((c >= 'a' && c <= 'z') || (c >= '0' && c <= '9')) plain += c;
    return plain;
}

/// What the shared clips call a motion.
std::string_view AliasOf(std::string_view name) {
    constexpr std::pair<std::string_view, std::string_view> aliases[] = {
        {"magic0", "magic_attack_0"}, {"magic1", "magic_ability_0"},   {"magic2", "magic_heal_0"},
        {"magic3", "magic_call"},     {"magic4", "magic_spec_attack"}, {"Shoot_Quarrel", "Shoot_Quarrel_A"}};
    if (StartsIgnoringCase(name, "Shoot_Arrow"))
        return ContainsIgnoringCase(name, "_B") ? "attack_Bow0_B" : "attack_Bow0_A";
    // Only the start has to fit, so endings after the listed name do not matter.
    for (auto [start, alias] : aliases)
        if (StartsIgnoringCase(name, start)) return alias;
    return "";
}

/// Motions of one weapon, whatever their take.
std::string FamilyOf(std::string_view name) {
    // "attack_Bow0_A" is first "attackbow0a", then loses its take, and as it starts with
    // "attackbow" that is its family.
    std::string family = Normalized(name);
    if (family.ends_with('a') || family.ends_with('b')) family.pop_back();
    for (std::string_view weapon :
         {"attacksword", "attackdagger", "attacktwohand", "attacktwoblunt", "attackbow"})
        if (family.starts_with(weapon)) return std::string(weapon);
    if (family.starts_with("breath")) std::erase_if(family, [](char c) { return c == '0' || c == '1'; });
    return family;
}

/// "A" or "B" at the end of a name tells its take.
char TakeOf(std::string_view name) {
    auto last = name.rfind('_');
    if (last == name.npos || last + 1 == name.size()) return 0;
    const char take = UpperInvariant(name.substr(last + 1, 1))[0];
    return take == 'A' || take == 'B' ? take : char(0);
}

// The closer the names, the higher the score. For "Shoot_Arrow_A", the clip "attack_Bow0_A" gets
// 85 through the alias, "attack_Bow1_A" 78 for family and take, and "attack_Bow1_B" 70 for the
// family alone. Two names without a take count as the same take.
int Score(std::string_view motion, std::string_view clip) {
    const std::string name = Normalized(clip);
    if (name == Normalized(motion)) return 100;
    if (std::string_view alias = AliasOf(motion); !alias.empty() && name == Normalized(alias)) return 85;
    const std::string family = FamilyOf(clip);
    const bool sameTake = TakeOf(motion) == TakeOf(clip);
    if (StartsIgnoringCase(motion, "Shoot_Arrow") && family == "attackbow") return sameTake ? 78 : 70;
    // Families of four letters or fewer are too short to tell motions apart and do not count.
    if (const std::string own = FamilyOf(motion); own.size() > 4 && own == family) return sameTake ? 58 : 50;
    return 0;
}

Ref<AnimationClip> BestShared(const std::string& motion) {
    if (!loaded->shared) loaded->shared = TracedLoadAll<AnimationClip>("ZoSkillAnimations");
    Ref<AnimationClip> best;
    int bestScore = 0;
    for (const auto& clip : *loaded->shared)
        if (int score = Score(motion, clip->Name()); score > bestScore) {
            best = clip;
            bestScore = score;
        }
    return best;
}

}  // namespace

// Frames 10 to 40 at 30 a second last 1 second; a strike at frame 25 comes after 0.5. Without a
// frame rate both are 0, which also avoids a division by zero.
float Catalog::Entry::Duration() const { return Fps > 0 ? std::max(EndFrame - StartFrame, 0.0f) / Fps : 0; }
float Catalog::Entry::StrikeTime() const {
    return Fps > 0 && StartFrame < StrikeFrame ? (StrikeFrame - StartFrame) / Fps : 0;
}

const Catalog::Entry* Catalog::TryGet(std::uint8_t race, int motion) {
    if (!loaded->entries) LoadEntries();
    auto found = loaded->entries->find(KeyOf(ModelOf(race), motion));
    return found == loaded->entries->end() ? nullptr : &found->second;
}

std::optional<Catalog::ShotRelease> Catalog::TryGetShotRelease(std::uint8_t race, int draw, int shot) {
    const Entry *drawn = TryGet(race, draw), *shooting = TryGet(race, shot);
    if (!drawn || !shooting || drawn->Fps <= 0) return std::nullopt;
    // Both takes may lie on one line of frames.
    if (shooting->StartFrame < drawn->StartFrame || shooting->StartFrame >= drawn->EndFrame)
        return ShotRelease();
    constexpr float shortest = 0.05f;
    // The release is the shot's strike, but not before the shot starts nor after the draw ends.
    // With a draw of frames 0 to 40 at 20 a second and a shot that starts at 20 and strikes at 30,
    // it comes after 1.5 seconds.
    const float release = std::min(std::max(shooting->StartFrame, shooting->StrikeFrame), drawn->EndFrame);
    const float seconds = std::max(release - drawn->StartFrame, 0.0f) / drawn->Fps;
    return seconds > shortest ? std::optional(ShotRelease{true, seconds}) : std::nullopt;
}

Ref<AnimationClip> Catalog::Resolve(std::uint8_t race, int motion) {
    const Entry* entry = TryGet(race, motion);
    if (!entry) return nullptr;
    auto [known, isNew] = loaded->resolved.try_emplace(KeyOf(ModelOf(race), motion));
    if (isNew) {
        // Motions named "Shoot_Arrow" pass over the race's own clips and are matched among the
        // shared ones only.
        if (!StartsIgnoringCase(entry->Name, "Shoot_Arrow")) known->second = OwnClip(race, motion);
        if (!known->second) known->second = BestShared(entry->Name);
    }
    return known->second;
}

void Catalog::Reset() { loaded.Reset(); }

}  // namespace ZoMobile
