#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/session_follower.h"

namespace ZoMobile {

inline namespace Engine {
class Sprite;
}
struct LootPickupResult;
struct MagicProcessInfo;

/// Tells in the information box beside it what happens to the own character: blows, skills, items, gold,
/// experience.
class InformationFeed final : public SessionFollower {
private:
    /// A skill that a blow may come from, until it has been told or is too old.
    struct Skill {
        std::uint32_t id = 0;
        std::uint16_t other = 0;  ///< who cast it, or whom it is meant for
        float at = 0;

        Ref<Sprite> TakeIcon(std::uint16_t with);
    };

    void Bind(TarrowOnlineSession& session) override;

    void Tell(const std::string& text, std::uint32_t color, Ref<Sprite> icon = nullptr);
    void OnOwnLife(int change, std::uint16_t source);
    void OnOwnMana(int change);
    void OnBlow(std::uint16_t target, int change, std::uint8_t kind);
    void OnGold(std::uint8_t kind, std::uint32_t amount);
    void OnExperience(std::int64_t now, std::int64_t most);
    void OnNationalPoints(std::uint32_t now);
    void OnLoot(const LootPickupResult& loot);
    void OnSkillStep(const MagicProcessInfo& step);
    void OnSkillAsked(std::uint32_t skill, std::uint16_t target, std::uint8_t step);
    void OnItemUsed(std::uint32_t item, std::uint32_t amount);

    std::optional<std::int64_t> experience_, nationalPoints_;
    Skill asked_, suffered_, announced_;
    std::uint32_t usedItem_ = 0;  ///< by the last potion or scroll, …
    std::string usedName_;        ///< … which is called so
    float usedAt_ = 0;
};

}  // namespace ZoMobile
