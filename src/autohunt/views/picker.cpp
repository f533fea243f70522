/*
 * Lets the player fill one slot from a drop-down list at the pointer. Open notes the slot and
 * gathers either the potions in the bag or the skills that fit; ShowDropdown lays the list on a
 * layer over the whole canvas, and a tapped row ends in Choose, which writes the slot, saves and
 * has the main window drawn again. The slot's number is shared by all these steps, so it must be
 * set before the entries are gathered.
 */
#include "autohunt/views/picker.h"

#include "autohunt/genie_window.h"
#include "base/numbers.h"
#include "catalogs/combat_skill_rules.h"
#include "catalogs/items/consumable_catalog.h"
#include "control/skills/skill_supplies.h"
#include "session/items/items.h"
#include "session/self/self.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

namespace {

constexpr float Margin = 8, Rim = 4;
constexpr int MostRowsShown = 7, Above = 6;

/// In the order of the bag.
std::vector<std::uint32_t> BagItems(TarrowOnlineSession& session) {
    // Each item is listed once, where it first appears: places holding 5, 7 and 5 give 5, 7. Empty
    // places and those with a count of zero are passed over.
    std::vector<std::uint32_t> items;
    for (int place = 0; place < ZoInventory::HaveMax; ++place)
        if (const ZoItemSlot& slot = session.Items().Inventory().BagSlot(place);
            slot.Id && slot.Count > 0 && !std::ranges::count(items, slot.Id))
            items.push_back(slot.Id);
    return items;
}

/// Below and right of the pointer where there is room, else on its other sides.
Place BoxAt(Vec2 pointer, Vec2 size, const Rect& layer) {
    const Vec2 low = layer.Min() + Margin, high = layer.Max() - Margin;
    // Each comparison gives 0 or 1. With a right limit of 1272, a pointer at 1100 and a box 333
    // wide, 1433 is too far, so the pivot is 1 and the box's right edge goes to the pointer. In y,
    // 1 puts the top edge there and the box below it. The position is then held inside the
    // margins.
    const Vec2 pivot(pointer.x + size.x > high.x, pointer.y - size.y >= low.y);
    return {.pivot = pivot,
            .position = glm::min(glm::max(pointer, low + size * pivot), high - size * (1.0f - pivot)),
            .size = size};
}

// Without a click the row is a plain picture, not a button. It still takes touches, so a tap on it
// doesn't reach the layer behind and close the list.
struct Row {
    std::string label;
    Color color;
    bool centred = true;
    Ref<Sprite> icon{};
    std::function<void()> click{};
};

void DropdownRow(UiRect& list, int index, float height, const Row& row) {
    const std::string name = "Row" + std::to_string(index);
    const Place place = Place::Row(float(index) * height, height - 2);
    const Parent face = row.click ? Parent(AddButton(list, name, place, {.color = row.color}, row.click))
                                  : Parent(AddImage(list, name, place, {.color = row.color, .touch = true}));
    if (row.icon)
        AddImage(face, "Icon", Place::At(Corner::Left, {5, 0}, Vec2(height - 10)), {.sprite = row.icon});
    // A row 52 high gets a size of 19, which may shrink to 13 for a long label, and the text is
    // cut after that.
    const int size = RoundToInt(height * 0.36f);
    AddLabel(face, "Label", Place::Fill(row.icon ? height : 10, 0, 8, 0), row.label,
             {.size = float(size),
              .align = row.centred ? Corner::Center : Corner::Left,
              .bold = row.centred,
              .cut = true,
              .smallestSize = std::max(10, size - 6)});
}

}  // namespace

// An earlier list is closed first, so at most one is open. Without a session, or without the
// player's own data for a skill slot, no list appears.
void GeniePicker::Open(int slot) {
    Close();
    slot_ = slot;
    if (!genie_.Session()) return;
    if (GenieSlot::IsPotion(slot))
        ShowDropdown(Potions(), "Envanterde uygun pot yok");
    else if (genie_.Session()->Self().HasSelfInfo())
        ShowDropdown(Skills(), "Uygun skill yok");
}

void GeniePicker::Close() {
    if (layer_) layer_->Destroy();
}

// An id is offered once. The class's own skills come first, so a bag item that gives the same
// skill adds nothing.
std::vector<GeniePicker::PickEntry> GeniePicker::Skills() const {
    std::vector<PickEntry> entries;
    auto offer = [&](const ZoSkillCatalog::Skill& skill) {
        if (!std::ranges::count(entries, skill.Id, &PickEntry::Id))
            entries.push_back({skill.Id, skill.Name, GenieSkillIcon(skill)});
    };
    // Skill points that are not known yet count as nine zeros.
    const SelfPlayerInfo& self = genie_.Session()->Self().SelfInfo();
    for (const auto& skill : ZoSkillCatalog::For(self.ClassId, self.Level,
                                                 self.SkillPoints.value_or(std::array<std::uint8_t, 9>{})))
        if (skill.Unlocked && GenieSlot::Fits(slot_, skill)) offer(skill);
    // Assist slots also offer the support skills of items in the bag. The entry holds the skill's
    // id, not the item's, as Choose looks it up in the skill catalog.
    if (GenieSlot::IsAssist(slot_))
        for (const std::uint32_t item : BagItems(*genie_.Session()))
            if (const auto* skill = ZoConsumableCatalog::TryGetSkill(item);
                skill && ZoCombatSkillRules::IsSupport(*skill))
                offer(*skill);
    return entries;
}

// Here the entry's id is the item's, unlike in Skills. BagItems already drops repeats, so no check
// is needed.
std::vector<GeniePicker::PickEntry> GeniePicker::Potions() const {
    const bool mana = slot_ == GenieSlot::MpPotion;
    std::vector<PickEntry> entries;
    for (const std::uint32_t item : BagItems(*genie_.Session())) {
        const auto* skill = ZoSkillCatalog::TryGetConsumable(item, mana);
        if (!skill) continue;
        const std::string name =
            skill->Name.empty() ? fmt::format("{} pot {}", mana ? "MP" : "HP", item) : skill->Name;
        entries.push_back(
            {item, fmt::format("{} ×{}", name, SkillSupplies::CountBagItem(genie_.Session().Get(), item)),
             ZoItemIcons::Get(item)});
    }
    return entries;
}

void GeniePicker::ShowDropdown(const std::vector<PickEntry>& entries, const char* emptyText) {
    if (!canvas_) return;
    // Nearly invisible but covering the whole canvas, it catches a tap beside the box and closes
    // the list. Box and rows are its children, so destroying it removes them all.
    Button& layer = AddButton(*canvas_, "GeniePickerLayer", Place::Fill(), {.color = {0, 0, 0, 0.001f}},
                              [this] { Close(); });
    layer.SetLook(PlainLook{});
    RaiseAbove(layer, Above);
    layer_ = &layer.Owner();

    const float height = Clamp(canvas_->Size().y * 0.072f, 40.0f, 60.0f);
    // One row more than the entries, for clearing the slot, and at least two, as an empty list
    // shows its message in the second. Twelve entries make 13 rows, of which 7 are seen and the
    // rest scrolled to.
    const int rows = std::max(2, int(entries.size()) + 1);
    const float seen = height * float(std::min(rows, MostRowsShown));
    const Vec2 size(Clamp(canvas_->Size().x * 0.26f, 250.0f, 400.0f), seen + 2 * Rim);
    const UiRect& whole = layer.Rectangle();
    Image& box = AddImage(layer, "GeniePickerBox",
                          BoxAt(whole.FromScreen(Input::PointerPosition()), size, whole.Area()),
                          {.color = {0.06f, 0.055f, 0.05f, 0.97f}, .touch = true});
    Outlined(box, {0.78f, 0.62f, 0.3f, 0.9f}, 2);
    ScrollView& view = AddScrollView(box, "View", Place::Fill(Rim), {.wheelStep = height});
    view.SetContentHeight(height * float(rows));
    UiRect& list = *view.Content();
    list.Owner().SetName("List");

    DropdownRow(list, 0, height,
                {.label = "Temizle", .color = {0.42f, 0.12f, 0.1f, 0.95f}, .click = [this] { Choose(0); }});
    if (entries.empty()) DropdownRow(list, 1, height, {emptyText, {0.12f, 0.12f, 0.12f, 0.9f}});
    // Counting starts from 1, because row 0 is the one that clears the slot.
    int index = 0;
    for (const PickEntry& entry : entries) {
        ++index;
        const bool current = entry.Id == genie_.Options().CurrentSkill(slot_);
        const Color color = current     ? Color(0.55f, 0.4f, 0.12f, 0.97f)
                            : index % 2 ? Color(0.17f, 0.15f, 0.12f, 0.95f)
                                        : Color(0.13f, 0.12f, 0.1f, 0.95f);
        DropdownRow(list, index, height,
                    {entry.Name, color, false, entry.Icon, [this, id = entry.Id] { Choose(id); }});
        // Brings the current entry to the bottom of the visible part. Entry 9 with rows 50 high
        // gives 500 - 350 = 150; up to entry 6 the offset is zero, as those are seen anyway.
        if (current) view.SetOffset(std::max(0.0f, height * float(index + 1) - seen));
    }
}

// An id of zero clears the slot. A skill that is unknown or no longer fits is refused with a
// status, which leaves the slot unchanged and the list open. Potions skip this check, as their ids
// are items.
void GeniePicker::Choose(std::uint32_t id) {
    const bool potion = GenieSlot::IsPotion(slot_);
    // The table may have been read anew while the list was open.
    if (const auto* skill = ZoSkillCatalog::TryGet(id);
        id && !potion && (!skill || !GenieSlot::Fits(slot_, *skill)))
        return genie_.SetStatus("Bu skill seçilen Genie yuvasına uygun değil");
    if (std::uint32_t* slot = genie_.Options().Slot(slot_)) *slot = id;
    Close();
    if (potion)
        genie_.SetStatus(id ? "Pot Genie yuvasına eklendi" : "Pot yuvası temizlendi");
    else
        genie_.SetStatus(id ? fmt::format("Skill {} Genie yuvasına eklendi", id) : "Genie yuvası temizlendi");
    genie_.Options().SaveLocal();
    // Comes last, so the main window is drawn with the new slot and status.
    genie_.DrawMain();
}

}  // namespace ZoMobile
