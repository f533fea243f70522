/*
 * Holds a character's hotbar pages in memory and carries them, with the places and sizes of the
 * buttons, to and from the settings. Load reads each page in the newer layout if it was ever saved
 * so, else from the older list of skills, and then lets Arrange bring the positions up to date
 * once. Slots are afterwards changed in memory and written by Save, while button sizes are read
 * from the settings at each call and button positions are cached in controls_. Without a character
 * the slots are bare and nothing is written.
 */
#include "windows/hotbar/hotbar_pages.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <limits>

#include "base/numbers.h"
#include "base/settings.h"
#include "session/self/kept.h"

namespace ZoMobile {

namespace {

using ZoCombatSkillRules::Repeated;

constexpr int OldestSlots = 10, UsualSlots = 6;
// Paired by index with OldPlaces: Load swaps a slot standing at the old place of its index for the
// usual one here.
constexpr Vec2 UsualPlaces[] = {{173, -89}, {124, -125}, {98, -179}, {100, -240}, {185, -8},
                                {108, -39}, {50, -99},   {22, -177}, {28, -260},  {40, 40}};
/// Where they stood once; who never moved them gets the usual places.
constexpr Vec2 OldPlaces[] = {{-220, 70}, {-145, 70}, {-70, 70},   {5, 70},     {-250, -5},
                              {-175, -5}, {-100, -5}, {-250, -80}, {-175, -80}, {-100, -80}};
constexpr float Lift = 60;  ///< by which everything was moved up once

constexpr const char *Attack = "BasicAttack", *AutoTarget = "AutoTarget";

// Within one unit, since stored floats need not match exactly.
bool Near(Vec2 a, Vec2 b) { return glm::distance(a, b) < 1; }

// Fills rows of three from right to left, the lowest row first. Slot 0 stands at (102, -171), and
// slot 4, in column 1 of row 1, at (14, -83). The step of 88 leaves 8 between slots of GridSize.
Vec2 GridPlace(std::size_t slot) {
    constexpr float step = 88;
    return {102 - float(slot % 3) * step, float(slot / 3) * step - 171};
}

// Slot -1 stands for the page itself and carries its count. Saved bars are found by this exact
// form, so changing it would lose them.
std::string SlotKey(const std::string& character, int page, int slot, const char* field) {
    return fmt::format("{}.{}.{}.{}", KeptUnder(Kept::Hotbar, character), page, slot, field);
}
std::string OldestKey(const std::string& character, int slot) {
    return fmt::format("{}.{}", KeptUnder(Kept::FirstHotbar, character), slot);
}

// A negative number reads as 0, which means no skill or item.
std::uint32_t ReadId(const std::string& key) { return std::uint32_t(std::max(Settings::GetInt(key), 0)); }

}  // namespace

// ---- Pages

void HotbarPages::Load(std::string character) {
    character_ = std::move(character);
    // The cached places belong to the character before.
    controls_.clear();
    for (int page = 0; page < Count; ++page) {
        // Save writes the count even for an empty page, so a page whose slots were all removed
        // stays empty and does not fall back to the older list.
        const bool known = !character_.empty() && Settings::Has(SlotKey(character_, page, -1, "count"));
        auto& slots = pages_[std::size_t(page)] = known ? Read(page) : ReadOldest(page);
        for (std::size_t i = 0; i < slots.size(); ++i)
            if (Near(slots[i].position, OldPlaces[i % 10])) slots[i].position = UsualPlaces[i % 10];
    }
    Arrange();
}

// Changes memory only; the settings follow with the next Save of a page. Slots with an item keep
// the skill that came with it.
void HotbarPages::TakeClass(int classId) {
    for (auto& slots : pages_)
        for (HotbarSlot& slot : slots)
            if (!slot.item) slot.skill = ZoCombatSkillRules::InClass(slot.skill, classId);
}

std::vector<HotbarSlot> HotbarPages::Read(int page) const {
    auto key = [&](int slot, const char* field) { return SlotKey(character_, page, slot, field); };
    // The limits keep a bad count from making a huge or negative vector: 200 gives 128 slots, -1
    // gives none.
    std::vector<HotbarSlot> slots(std::size_t(Clamp(Settings::GetInt(key(-1, "count")), 0, MostSlots)));
    for (int i = 0; i < int(slots.size()); ++i) {
        HotbarSlot& slot = slots[std::size_t(i)];
        const Vec2 usual = UsualPlaces[i % 10];
        slot.skill = ReadId(key(i, "skill"));
        slot.item = ReadId(key(i, "item"));
        slot.position = {Settings::GetFloat(key(i, "x"), usual.x), Settings::GetFloat(key(i, "y"), usual.y)};
        slot.size = Clamp(Settings::GetFloat(key(i, "size"), 64), SmallestSlot, LargestSlot);
        // Shape is used as an index into lists of three, so it must stay within 0 to 2.
        slot.shape = Clamp(Settings::GetInt(key(i, "shape")), 0, 2);
        // Only 1 to 3 are turned into a kind; other numbers, and a missing key, mean None.
        const int repeated = Settings::GetInt(key(i, "auto"));
        slot.repeated = repeated >= 1 && repeated <= 3 ? Repeated(repeated) : Repeated::None;
    }
    return slots;
}

/// Skills alone, from before slots could be moved.
std::vector<HotbarSlot> HotbarPages::ReadOldest(int page) const {
    std::vector<HotbarSlot> slots(OldestSlots);
    std::size_t used = UsualSlots;
    for (std::size_t i = 0; i < slots.size(); ++i) {
        slots[i].position = UsualPlaces[i];
        if (character_.empty()) continue;
        // The older list numbers slots on through the pages, so slot 3 of page 2 is entry 23.
        slots[i].skill = ReadId(OldestKey(character_, page * OldestSlots + int(i)));
        // Keeps everything up to the last filled slot, gaps included. A skill at index 7 gives 8
        // slots; a page without skills keeps the usual 6.
        if (slots[i].skill) used = std::max(used, i + 1);
    }
    slots.resize(used);
    return slots;
}

/// Once for each character, its slots were put in order, and later moved up.
void HotbarPages::Arrange() {
    if (character_.empty()) return;
    const std::string arranged = KeptUnder(Kept::HotbarInOrder, character_),
                      lifted = KeptUnder(Kept::HotbarMovedUp, character_);
    // Two marks tell how far a character has come. Without the first, slots go to the grid with
    // its size and shape, and their old places are lost; with the first alone, they are only
    // lifted.
    const bool inOrder = Settings::GetInt(arranged) == 1;
    if (inOrder && Settings::GetInt(lifted) == 1) return;
    for (int page = 0; page < Count; ++page) {
        auto& slots = pages_[std::size_t(page)];
        for (std::size_t i = 0; i < slots.size(); ++i) {
            if (inOrder) {
                slots[i].position.y += Lift;
                continue;
            }
            slots[i].position = GridPlace(i);
            slots[i].size = GridSize;
            slots[i].shape = GridShape;
        }
        Save(page);
    }
    // Both marks are set on either path, so slots just put on the grid are not lifted at the next
    // Load.
    Settings::SetInt(arranged, 1);
    Settings::SetInt(lifted, 1);
    Settings::Save();
}

void HotbarPages::Save(int page) const {
    if (character_.empty()) return;
    const auto& slots = pages_[std::size_t(page)];
    auto key = [&](int slot, const char* field) { return SlotKey(character_, page, slot, field); };
    // Entries past the new count stay in the settings, but Read stops at the count, and a slot
    // added there later overwrites all their fields.
    Settings::SetInt(key(-1, "count"), int(slots.size()));
    for (int i = 0; i < int(slots.size()); ++i) {
        const HotbarSlot& slot = slots[std::size_t(i)];
        Settings::SetInt(key(i, "skill"), int(slot.skill));
        Settings::SetInt(key(i, "item"), int(slot.item));
        Settings::SetFloat(key(i, "x"), slot.position.x);
        Settings::SetFloat(key(i, "y"), slot.position.y);
        Settings::SetFloat(key(i, "size"), slot.size);
        Settings::SetInt(key(i, "shape"), slot.shape);
        Settings::SetInt(key(i, "auto"), int(slot.repeated));
    }
    Settings::Save();
}

// Looks through all pages, not just the shown one.
bool HotbarPages::Has(Repeated kind) const {
    return std::any_of(pages_.begin(), pages_.end(), [kind](const auto& slots) {
        return std::any_of(slots.begin(), slots.end(),
                           [kind](const HotbarSlot& slot) { return slot.repeated == kind; });
    });
}

Vec2 HotbarPages::FreePosition() const {
    constexpr std::size_t gridPlaces = 12;
    constexpr float tooNear = 44;
    const auto& slots = pages_[std::size_t(page_)];
    // Distance from a place to the nearest slot, less the given share of that slot's size: 0
    // measures to its middle, 0.5 to about its edge. An empty page gives infinity, so the first
    // grid place is taken.
    auto clearance = [&](Vec2 place, float ofSize) {
        float least = std::numeric_limits<float>::infinity();
        for (const HotbarSlot& slot : slots)
            least = std::min(least, glm::distance(slot.position, place) - slot.size * ofSize);
        return least;
    };
    for (std::size_t i = 0; i < gridPlaces; ++i)
        if (clearance(GridPlace(i), 0) >= tooNear) return GridPlace(i);
    // Else the emptiest place.
    Vec2 best{-250, -150};
    // Room is negative where a place lies inside a slot, so the search must start below any number
    // to find a best place on a crowded page.
    float most = -std::numeric_limits<float>::infinity();
    // Tries 30 places, five rows of six, and keeps the first of those with equal room.
    for (float y = -150; y <= 110; y += 65)
        for (float x = -250; x <= 75; x += 65)
            if (const float room = clearance({x, y}, 0.5f); room > most) {
                best = {x, y};
                most = room;
            }
    return best;
}

// ---- Buttons

std::string HotbarPages::ControlKey(const std::string& control, const char* field) const {
    return fmt::format("{}.{}.{}", KeptUnder(Kept::HotbarButtons, character_), control, field);
}

Vec2 HotbarPages::ControlPosition(const std::string& control, Vec2 home) {
    if (const auto known = controls_.find(control); known != controls_.end()) return known->second;
    const std::string x = ControlKey(control, "x"), y = ControlKey(control, "y"),
                      lifted = ControlKey(control, "lift60");
    // Home is returned without being cached, so a later call may come with another home.
    if (character_.empty() || !Settings::Has(x)) return home;
    Vec2 position{Settings::GetFloat(x, home.x), Settings::GetFloat(y, home.y)};
    // Their old homes; who never moved them gets the new ones.
    if ((control == Attack && Near(position, {55, -65})) ||
        (control == AutoTarget && Near(position, {120, 55})))
        position = home;
    // Done once for each button: a stored y of 10 becomes 70 and the mark is set. A button just
    // sent back to its home is not lifted.
    if (Settings::GetInt(lifted) != 1) {
        if (position != home) position.y += Lift;
        Settings::SetFloat(x, position.x);
        Settings::SetFloat(y, position.y);
        Settings::SetInt(lifted, 1);
        Settings::Save();
    }
    return controls_[control] = position;
}

void HotbarPages::SaveControlPosition(const std::string& control, Vec2 position) {
    if (character_.empty()) return;
    // ControlPosition looks here first, so the cache must change together with the settings.
    controls_[control] = position;
    Settings::SetFloat(ControlKey(control, "x"), position.x);
    Settings::SetFloat(ControlKey(control, "y"), position.y);
    // The new place is already a lifted one; without the mark, the next reading after a Load would
    // raise it again.
    Settings::SetInt(ControlKey(control, "lift60"), 1);
    Settings::Save();
}

bool HotbarPages::Resizable(const std::string& control) { return control == Attack || control == AutoTarget; }

// The attack button has its own range, because its usual 132 lies above LargestSlot.
static float LimitControl(const std::string& control, float size) {
    return control == Attack ? Clamp(size, 80.0f, 176.0f)
                             : Clamp(size, HotbarPages::SmallestSlot, HotbarPages::LargestSlot);
}

float HotbarPages::ControlSize(const std::string& control) const {
    const float usual = control == Attack ? 132 : 58;
    // Limited on reading too, so a stored size outside the range is never handed out.
    return character_.empty() ? usual
                              : LimitControl(control, Settings::GetFloat(ControlKey(control, "size"), usual));
}

void HotbarPages::SaveControlSize(const std::string& control, float size) const {
    if (character_.empty()) return;
    Settings::SetFloat(ControlKey(control, "size"), LimitControl(control, size));
    Settings::Save();
}

}  // namespace ZoMobile
