/*
 * Shows a character described by a byte payload: figures, items, coins and perks. Show is the
 * entry: it has Read decode the payload into the layout, hides what remains of the character
 * before, and then opens the window. Coins and perk levels can also arrive later through session
 * events. Items and perk points are kept in fields, because taps on slots and the perk page read
 * them after the payload is gone.
 */
#include "windows/character/view_info_window.h"

#include <fmt/format.h>

#include "base/numbers.h"
#include "catalogs/character_class.h"
#include "session/items/inventory.h"
#include "session/nearby/tags.h"
#include "session/self/perks.h"
#include "ui/hud_parts.h"
#include "ui/widgets/merchant_slot.h"
#include "windows/character/pages/perk_page.h"
#include "windows/party/class_icons.h"

namespace ZoMobile {

namespace {

constexpr float BaseWidth = 402;
// Slots below Worn are equipped items; the ones from Worn on are carried and may have a count
// label.
constexpr int ItemArea = 2, Worn = ZoInventory::SlotMax, SkillRows = 3;

const char* RaceName(std::uint8_t race) {
    // The race code is the index, with empty names for codes that have none. A code past the end
    // gives an empty name too.
    constexpr const char* names[] = {
        "", "Arch Ormhal", "Ormhal",      "Wrinkle Ormhal", "Puri Ormhal", "", "Ysgar", "", "", "",
        "", "Barbarian",   "Aurenth Man", "Aurenth Woman",  "Semvari"};
    return race < std::size(names) ? names[race] : "";
}

}  // namespace

ZoViewInfoWindow::ZoViewInfoWindow()
    : ZoWindow({.resource = "UI/ZO/re_character_seal_tooltip",
                .maxScale = 1.5f,
                .mayLackPictures = true,
                .tag = "ZOMOBILE_VIEWINFO_UIF"}) {}

void ZoViewInfoWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Tags().OnViewInfoCoins, [this](std::uint64_t coins) {
        // Coins that arrive while the window is hidden are dropped, whereas the perk levels below
        // are stored first. The cap keeps a huge amount from turning negative in the signed type.
        if (Visible())
            View().Text("text_gold",
                        Grouped(static_cast<std::int64_t>(std::min<std::uint64_t>(coins, INT64_MAX))));
    });
    Listen(session.Tags().OnViewInfoPerks, [this](const auto& levels) {
        perkPoints_.assign(levels.begin(), levels.end());
        if (!Visible()) return;
        View().Active("btn_view_perks", true);
        FillPerks();
    });
    Close();
}

void ZoViewInfoWindow::Build(LayoutView& view) {
    for (const char* id : {"base_skill_view", "base_perks_view", "btn_achievement", "btn_view_perks"})
        view.Active(id, false);
    // Measured before the root is narrowed below, since the fallback uses the root's width. Perks
    // at x 402 with width 300 give a full width of 702, and it is never less than BaseWidth.
    const Rect perks = view.RectOr("base_perks_view", {0, 0, view.Root().Width(), 0});
    fullWidth_ = std::max(BaseWidth, perks.x + perks.width);
    view.Object()->SetName("ViewInfo");
    view.Root().SetWidth(BaseWidth);
    view.Click("btn_view_perks", [this] { ShowPerks(true); });
    view.Click("btn_back_view", [this] { ShowPerks(false); });
    for (int i = 0; i < Slots; ++i) {
        // The same id may occur elsewhere in the layout, so the slot is sought in the item area
        // first.
        SceneObject* area = view.Find(ZoUif::NodeType::Area, std::to_string(i), ItemArea);
        if (!area) area = view.Find(ZoUif::NodeType::Area, std::to_string(i));
        if (area) {
            slots_[i] = &MerchantSlot::Attach(*area);
            // The tap looks up the item when it happens, so it stays right when Read replaces the
            // items.
            slots_[i]->Tap = [this, i] {
                if (Session())
                    tooltip_.Show(items_[i],
                                  {.session = Session(), .slot = &slots_[i]->Area(), .equipped = i < Worn});
            };
        }
        // Count labels are numbered from the first carried slot: slot Worn + 3 uses "3".
        if (SceneObject* count =
                i < Worn ? nullptr : view.Find(ZoUif::NodeType::String, std::to_string(i - Worn))) {
            count->SetSiblingIndex(-1);
            counts_[i] = count->Get<Label>();
        }
    }
}

bool ZoViewInfoWindow::Show(ByteSpan payload) {
    auto* window = HudParts::Current<ZoViewInfoWindow>();
    if (!window || !window->Frame().View()) return false;
    try {
        // The fixed part of the payload is read before any field or text changes, so a payload
        // that ends within it leaves the former content whole.
        window->Read(payload);
    } catch (const ShortRead& error) {
        Log::Warn("ZOMOBILE_VIEWINFO: {}", error.what());
        return false;
    }
    window->tooltip_.Hide();
    // The old perk points must not appear for the new character. The button stays hidden until
    // OnViewInfoPerks brings new ones.
    window->perkPoints_.clear();
    window->View().Active("btn_view_perks", false);
    window->ShowPerks(false);
    return window->Open();
}

void ZoViewInfoWindow::Read(ByteSpan payload) {
    // The bytes of one item: 4 for the id, 2 each for duration and count, 1 for the flag.
    constexpr int ItemSize = 9;
    ZoByteBuffer in(payload);
    std::vector<std::pair<const char*, std::string>> texts;
    // Reads one byte for each id, so the ids must stand in payload order, which is not their
    // numeric order: "str_7" comes before "str_6".
    auto numbers = [&](std::initializer_list<const char*> ids) {
        for (const char* id : ids) texts.emplace_back(id, std::to_string(in.ReadUInt8()));
    };
    in.Skip(3);
    in.SByte();
    texts.emplace_back("str_2", in.ReadZoText());
    in.Skip(1);
    texts.emplace_back("str_3", RaceName(in.ReadUInt8()));
    const std::uint16_t classId = in.ReadUInt16();
    texts.emplace_back("str_4", CharacterClassInfo::Name(classId));
    numbers({"str_1"});
    texts.emplace_back("str_16", Grouped(in.ReadUInt32()));
    numbers({"str_5", "str_7", "str_6", "str_8", "str_9"});
    texts.emplace_back("text_gold", Grouped(in.ReadUInt32()));
    numbers({"str_10"});
    in.Skip(4);
    numbers({"str_11", "str_12", "str_13", "str_14"});

    items_ = {};
    int read = 0;
    // Stops before an incomplete item, and the remaining slots stay empty. Braced initializers run
    // from left to right, so the fields are read in the order written.
    for (; read < Slots && in.Remaining() >= ItemSize; ++read)
        items_[read] = {.Id = in.ReadUInt32(),
                        .Duration = in.ReadInt16(),
                        .Count = in.ReadUInt16(),
                        .Flag = in.ReadUInt8()};
    // This byte follows the last slot. If the items ended early, what remains is part of an item,
    // so 0 is shown instead.
    texts.emplace_back("str_15", std::to_string(read == Slots && in.Remaining() > 0 ? in.ReadUInt8() : 0));

    for (const auto& [id, text] : texts) View().Text(id, text);
    // Each row has one label for every class family, and only that of the character's family is
    // shown: family 2 shows "str_skill_1_3", "str_skill_2_3" and "str_skill_3_3".
    for (int row = 1; row <= SkillRows; ++row)
        for (int family = 0; family < ClassFamilies; ++family)
            View().Active(fmt::format("str_skill_{}_{}", row, family + 1), family == ClassFamily(classId));
    for (int i = 0; i < Slots; ++i) {
        const ZoItemSlot& item = items_[i];
        // The slot is given a count of 1 whatever the item's count is; the label below shows the
        // real one when it is above 1.
        if (slots_[i]) slots_[i]->Set(item.Id, 1);
        if (counts_[i]) counts_[i]->SetText(item.Id && item.Count > 1 ? std::to_string(item.Count) : "");
    }
}

void ZoViewInfoWindow::ShowPerks(bool show) {
    // Filled before it becomes visible, so the rows of an earlier character do not show.
    if (show) FillPerks();
    View().Active("base_perks_view", show);
    View().Root().SetWidth(show ? fullWidth_ : BaseWidth);
}

void ZoViewInfoWindow::FillPerks() {
    const auto perks = EnabledPerks(Session());
    // i moves on only when a perk is taken. With 3 perks, rows 0 to 2 are filled and the others
    // hidden; perks beyond the last row are not shown.
    for (std::size_t i = 0; const LayoutPart& row : View().Rows("base_perk_bonus", PerkPage::Rows, 1)) {
        const PerkEntry* perk = i < perks.size() ? perks[i++] : nullptr;
        if (row.Object()) row.Object()->SetActive(perk != nullptr);
        if (!perk) continue;
        row.Text("view_bonus_descp", perk->Description);
        // The levels are looked up by the perk's own index, not by row, and a list too short for
        // it counts as 0.
        row.Text("view_bonus_perk",
                 std::to_string(perk->Index < perkPoints_.size() ? perkPoints_[perk->Index] : 0));
    }
    View().Text("str_page", "1/1");
}

}  // namespace ZoMobile
