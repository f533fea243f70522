#pragma once

#include <optional>

#include "character/legacy/common.h"
#include "engine/scene/fields.h"

namespace ZoMobile {

// Files hold these by their numbers.
enum class ZoGripHand { Right, Left };
enum class ZoGripMode { ClientPlugOffset, AlignModelGrip };
enum class ZoGripJob { Any, Warrior, Rogue, Mage, Priest, Ysgar, Other };
enum class ZoGripFamily {
    Any,
    Sword,
    Axe,
    Spear,
    Polearm,
    Mace,
    Staff,
    Dagger,
    Bow,
    Crossbow,
    Shield,
    TwoHandSword,
    TwoHandAxe,
    TwoHandSpear,
    TwoHandClub,
    Javelin,
    Other,
    DualDagger
};
enum class ZoGripVerification { Unset, ClientVerified, Estimated, ManualCalibrated, PanelParity };

// As logs and tables write them; a number for what has no name.
std::string NameOf(ZoGripHand hand);
std::string NameOf(ZoGripMode mode);
std::string NameOf(ZoGripJob job);
std::string NameOf(ZoGripFamily family);
std::string NameOf(ZoGripVerification verification);

/// The readable records of the list "entries" of a JSON asset; nothing when the asset is missing or broken.
std::optional<JsonValue::Array> ReadEntryList(std::string_view path);
template <class Entry>
std::optional<std::vector<Entry>> ReadEntries(std::string_view path) {
    const auto list = ReadEntryList(path);
    if (!list) return std::nullopt;
    std::vector<Entry> entries;
    for (const JsonValue& json : *list) try {
            Entry entry;
            FromJson(json, entry);
            entries.push_back(std::move(entry));
        } catch (const DataError&) {
            // It counts as absent.
        }
    return entries;
}

/// Corrections of how weapons lie in a hand: by item, model, family, job, class and race.
struct ZoWeaponGripProfile {
    /// Nought or empty, where a weapon is matched, means any.
    struct Entry {
        bool enabled = true;
        std::int64_t itemId = 0;
        std::string resourceStem;
        ZoGripFamily family = ZoGripFamily::Any;
        ZoGripJob job = ZoGripJob::Any;
        int classId = 0, race = 0;
        ZoGripHand hand = ZoGripHand::Right;
        ZoGripMode mode = ZoGripMode::ClientPlugOffset;
        Vec3 positionOffset{0}, rotationOffsetEuler{0}, scaleMultiplier{1};
        std::string gripAnchorPath;  ///< below the model; empty is the model itself
        Vec3 gripAnchorLocalPosition{0}, gripAnchorLocalEuler{0};
        Vec3 targetLocalPosition{0}, targetLocalEuler{0};  ///< in the joint's frame
        std::string sourceNote = "Manual calibration; not verified Client data";
        ZoGripVerification verification = ZoGripVerification::Unset;

        bool IsValid(std::string& reason) const;

        template <class Visitor>
        void Fields(Visitor& field) {
            field("enabled", enabled);
            field("itemId", itemId);
            field("resourceStem", resourceStem);
            field("family", family);
            field("job", job);
            field("classId", classId);
            field("race", race);
            field("hand", hand);
            field("mode", mode);
            field("positionOffset", positionOffset);
            field("rotationOffsetEuler", rotationOffsetEuler);
            field("scaleMultiplier", scaleMultiplier);
            field("gripAnchorPath", gripAnchorPath);
            field("gripAnchorLocalPosition", gripAnchorLocalPosition);
            field("gripAnchorLocalEuler", gripAnchorLocalEuler);
            field("targetLocalPosition", targetLocalPosition);
            field("targetLocalEuler", targetLocalEuler);
            field("sourceNote", sourceNote);
            field("verification", verification);
        }
    };
    std::vector<Entry> Entries;

    /// That of the content, or null.
    static ZoWeaponGripProfile* Active();
    static void Use(std::optional<ZoWeaponGripProfile> profile);

    /// The one that tells most exactly of this weapon, the earlier of equals; null when none fits.
    const Entry* FindBest(std::uint32_t itemId, std::string_view stem, ZoGripFamily family,
                          std::uint16_t classId, std::uint8_t race, ZoGripHand hand) const;

    static ZoGripJob JobFor(std::uint16_t classId);
    static ZoGripFamily FamilyFor(std::string_view type);
    static ZoGripFamily FamilyForItem(std::uint32_t itemId);
    /// The same, but two daggers are a family of their own.
    static ZoGripFamily FamilyForLoadout(std::uint32_t itemId, Appearance equipment);
};

}  // namespace ZoMobile
