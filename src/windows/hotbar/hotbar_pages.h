#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "base/vectors.h"
#include "catalogs/combat_skill_rules.h"

namespace ZoMobile {

/// A place of the hotbar. An item that is used carries its skill; one that is worn has none.
struct HotbarSlot {
    std::uint32_t skill = 0, item = 0;
    Vec2 position{0};  ///< of its middle, from the middle of the hotbar
    float size = 64;
    int shape = 0;  ///< 0 round, 1 with rounded corners, 2 square
    ZoCombatSkillRules::Repeated repeated = ZoCombatSkillRules::Repeated::None;
};

/// The pages of a character's hotbar and where its buttons stand, as the settings keep them. Changes are
/// saved at once by whoever makes them.
class HotbarPages {
public:
    static constexpr int Count = 8, MostSlots = 128;
    static constexpr float SmallestSlot = 44, LargestSlot = 112;
    static constexpr float GridSize = 80;
    static constexpr int GridShape = 2;

    /// Empty for nobody: then there are bare slots, and nothing is saved.
    void Load(std::string character);
    const std::string& Character() const { return character_; }
    /// Skills of an earlier class become those of this one, where it has them.
    void TakeClass(int classId);

    std::vector<HotbarSlot>& Shown() { return pages_[std::size_t(page_)]; }
    const auto& All() const { return pages_; }
    int Page() const { return page_; }
    void Turn(int pages) { page_ = (page_ + pages + Count) % Count; }
    /// The page that is shown.
    void Save() const { Save(page_); }
    bool Has(ZoCombatSkillRules::Repeated kind) const;
    /// Where a new slot of the page that is shown finds room.
    Vec2 FreePosition() const;

    // Buttons beside the slots, by name.
    Vec2 ControlPosition(const std::string& control, Vec2 home);
    void SaveControlPosition(const std::string& control, Vec2 position);
    float ControlSize(const std::string& control) const;
    void SaveControlSize(const std::string& control, float size) const;
    /// The two that are used in a fight.
    static bool Resizable(const std::string& control);

private:
    std::vector<HotbarSlot> Read(int page) const;
    std::vector<HotbarSlot> ReadOldest(int page) const;
    void Save(int page) const;
    void Arrange();
    std::string ControlKey(const std::string& control, const char* field) const;

    std::string character_;
    std::array<std::vector<HotbarSlot>, Count> pages_;
    int page_ = 0;
    std::map<std::string, Vec2> controls_;
};

}  // namespace ZoMobile
