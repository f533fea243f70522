/*
 * Reads the grip corrections from a JSON asset and picks the one that suits a weapon in a hand
 * best. The profile is held in one shared table, which Use replaces and Active hands out. A caller
 * first turns the class into a job and the item into a family, and FindBest then weighs these with
 * the item, model, class and race against each entry. Entries that are disabled or have impossible
 * numbers stay in the list but are passed over.
 */
#include "character/legacy/grips/grip_profile.h"

#include "catalogs/items/item_visuals.h"
#include "catalogs/items/weapon_types.h"
#include "catalogs/lazy_table.h"
#include "character/legacy/weapons/attachment_manager.h"
#include "content/content_resources.h"

namespace ZoMobile {

namespace {

using Profile = ZoWeaponGripProfile;

// The names must stand in the order of the enum, since its value is the index. A negative value
// becomes a huge one as size_t, so it too is written as a number: -1 gives "-1".
template <class Enum>
std::string Named(Enum value, std::initializer_list<const char*> names) {
    return std::size_t(value) < names.size() ? names.begin()[int(value)] : std::to_string(int(value));
}

LazyTable<std::optional<Profile>> active{[]() -> std::optional<Profile> {
    auto entries = ReadEntries<Profile::Entry>("WeaponGripProfiles/ZoWeaponGripProfiles");
    return entries ? std::optional(Profile{std::move(*entries)}) : std::nullopt;
}};

}  // namespace

std::string NameOf(ZoGripHand hand) { return Named(hand, {"Right", "Left"}); }
std::string NameOf(ZoGripMode mode) { return Named(mode, {"ClientPlugOffset", "AlignModelGrip"}); }
std::string NameOf(ZoGripJob job) {
    return Named(job, {"Any", "Warrior", "Rogue", "Mage", "Priest", "Ysgar", "Other"});
}
std::string NameOf(ZoGripFamily family) {
    return Named(family, {"Any", "Sword", "Axe", "Spear", "Polearm", "Mace", "Staff", "Dagger", "Bow",
                          "Crossbow", "Shield", "TwoHandSword", "TwoHandAxe", "TwoHandSpear", "TwoHandClub",
                          "Javelin", "Other", "DualDagger"});
}
std::string NameOf(ZoGripVerification verification) {
    return Named(verification, {"Unset", "ClientVerified", "Estimated", "ManualCalibrated", "PanelParity"});
}

std::optional<JsonValue::Array> ReadEntryList(std::string_view path) {
    const auto file = ZoContentResources::Load<DataAsset>(path);
    if (!file) return std::nullopt;
    try {
        const JsonValue json = ParseJson(file->Text());
        // A file without "entries" gives an empty list, not nothing, so the profile then exists
        // and merely has no entries.
        return json["entries"].IsNull() ? JsonValue::Array() : json["entries"].Items();
    } catch (const JsonError&) {
        return std::nullopt;
    }
}

// The pointer leads into the shared table, so changes made through it are seen by later searches.
Profile* Profile::Active() { return *active ? &**active : nullptr; }
void Profile::Use(std::optional<Profile> profile) { active.Use(std::move(profile)); }

bool Profile::Entry::IsValid(std::string& reason) const {
    constexpr float largest = 4;
    reason.clear();
    // Zero is refused and 4 itself still passes. A scale that is not a number slips through both
    // comparisons and is caught by the loop below.
    for (int axis = 0; axis < 3; ++axis)
        if (scaleMultiplier[axis] <= 0 || scaleMultiplier[axis] > largest)
            reason = "Scale multiplier must be between 0 and 4";
    // A later finding overwrites an earlier one, so an infinite scale is reported as non-finite,
    // not as out of range.
    for (Vec3 v : {positionOffset, rotationOffsetEuler, scaleMultiplier, gripAnchorLocalPosition,
                   gripAnchorLocalEuler, targetLocalPosition, targetLocalEuler})
        if (!Legacy::Finite(v)) reason = "Non-finite transform";
    return reason.empty();
}

const Profile::Entry* Profile::FindBest(std::uint32_t itemId, std::string_view stem, ZoGripFamily family,
                                        std::uint16_t classId, std::uint8_t race, ZoGripHand hand) const {
    const Entry* best = nullptr;
    // Below zero, so that an entry which asks for nothing and scores 0 can still win when no other
    // fits.
    int bestScore = -1;
    for (const Entry& entry : Entries) {
        // The hand has no value for "any": an entry serves exactly one hand.
        if (std::string reason; !entry.enabled || !entry.IsValid(reason) || entry.hand != hand) continue;
        // An entry for single daggers also serves a pair, but for 2 points instead of 3, so one
        // made for DualDagger goes before it. The reverse does not hold: a DualDagger entry does
        // not fit a lone dagger.
        const bool oneOfTwo = family == ZoGripFamily::DualDagger && entry.family == ZoGripFamily::Dagger;
        // Each worth is greater than all below it together, so a more exact term cannot be
        // outvoted. An entry that names just the item has 64, while one that names model, class,
        // race, job and family has 32 + 16 + 8 + 4 + 3 = 63. A new term or a changed worth must
        // keep this.
        const struct {
            bool asked, fits;
            int worth;
        } terms[] = {
            {entry.itemId != 0, entry.itemId == itemId, 64},
            {!entry.resourceStem.empty(), SameIgnoringCase(entry.resourceStem, stem), 32},
            {entry.classId != 0, entry.classId == classId, 16},
            {entry.race != 0, entry.race == race, 8},
            {entry.job != ZoGripJob::Any, entry.job == JobFor(classId), 4},
            {entry.family != ZoGripFamily::Any, entry.family == family || oneOfTwo, oneOfTwo ? 2 : 3}};
        int score = 0;
        bool fits = true;
        for (const auto& term : terms)
            if (term.asked) {
                // One term that is asked for and does not fit rules the entry out, however high
                // its score.
                fits &= term.fits;
                score += term.worth;
            }
        // Equal scores do not replace the best, which is how the earlier entry wins.
        if (!fits || score <= bestScore) continue;
        best = &entry;
        bestScore = score;
    }
    return best;
}

ZoGripJob Profile::JobFor(std::uint16_t classId) {
    using enum ZoGripJob;
    constexpr ZoGripJob jobs[] = {Other, Warrior, Rogue, Mage,   Priest, Warrior, Warrior, Rogue,
                                  Rogue, Mage,    Mage,  Priest, Priest, Ysgar,   Ysgar,   Ysgar};
    // The last two digits choose the job: 102 gives 2, a Rogue, and 113 gives 13, an Ysgar. 100
    // gives 0 and 116 gives 16, past the table, and both are Other. Class 0 is Any, which no entry
    // that names a job will match.
    const std::size_t code = classId % 100;
    return classId == 0 ? Any : code < std::size(jobs) ? jobs[code] : Other;
}

ZoGripFamily Profile::FamilyFor(std::string_view type) {
    using enum ZoGripFamily;
    constexpr std::pair<std::string_view, ZoGripFamily> families[] = {{"sword", Sword},
                                                                      {"axe", Axe},
                                                                      {"spear", Spear},
                                                                      {"polearm", Polearm},
                                                                      {"club", Mace},
                                                                      {"staff", Staff},
                                                                      {"javelin", Javelin},
                                                                      {"dagger", Dagger},
                                                                      {"bow", Bow},
                                                                      {"longbow", Bow},
                                                                      {"crossbow", Crossbow},
                                                                      {"shield", Shield},
                                                                      {"twoHandSword", TwoHandSword},
                                                                      {"twoHandAxe", TwoHandAxe},
                                                                      {"twoHandSpear", TwoHandSpear},
                                                                      {"twoHandClub", TwoHandClub}};
    // The comparison minds upper and lower case, and an unknown type becomes Other, not Any, so it
    // matches entries for Other or those that name no family.
    for (const auto& [name, family] : families)
        if (name == type) return family;
    return Other;
}

ZoGripFamily Profile::FamilyForItem(std::uint32_t itemId) {
    constexpr int leftOnly = 2;
    const auto visual = ZoItemVisualDatabase::TryGet(itemId);
    // The attach point goes before the type: an item with the left-only one is a Shield whatever
    // its type says. An item without a visual goes by its type alone.
    return visual && visual->AttachPoint == leftOnly ? ZoGripFamily::Shield
                                                     : FamilyFor(ZoWeaponTypeCatalog::TypeOf(itemId));
}

ZoGripFamily Profile::FamilyForLoadout(std::uint32_t itemId, Appearance equipment) {
    const ZoGripFamily family = FamilyForItem(itemId);
    // The item must itself be a dagger, so nothing else in the equipment takes on the family of
    // the pair.
    return family == ZoGripFamily::Dagger && WeaponAttachmentManager::IsDualDaggerLoadout(equipment)
               ? ZoGripFamily::DualDagger
               : family;
}

}  // namespace ZoMobile
