/*
 * Builds the drop window out of a thinned copy of its layout and paints it from the fields that
 * drop_search.cpp changes. Clicks lead to the methods there, which end in Say or Draw, and Draw
 * repaints the drops, the blocked items, the page numbers and the status together. The list of
 * monsters is not part of that: RefreshSearch destroys and rebuilds its rows when the window opens
 * or a search is made. Draw does nothing while the window is hidden, so OnOpened has to catch up.
 */
#include <fmt/core.h>

#include <algorithm>

#include "base/numbers.h"
#include "base/text.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/plain_parts.h"
#include "windows/items/loot/drop_search.h"

namespace ZoMobile {

using Node = ZoUif::Node;
using NodeType = ZoUif::NodeType;

namespace {

bool IsChance(const Node& node) { return LowerInvariant(node.id).starts_with("percent_"); }

// Names what Build and Draw use by id. A button or text added there must be listed here too, or
// Prepare may remove it from the layout.
bool HasTask(const Node& node) {
    static constexpr std::string_view Ids[] = {
        "btn_close", "btn_next",   "btn_previously",   "btn_right", "btn_left", "btn_save",
        "btn_reset", "btn_search", "txt_monster_name", "text_page", "str_page"};
    return IsChance(node) || std::ranges::count(Ids, LowerInvariant(node.id)) > 0;
}

/// Leaves what this window shows of its layout: the pictures behind it, the words beside them, and what has a
/// task, in whatever group that lies. Items lie on the pictures, and their chances on the items.
void Prepare(Node& group, bool whole = true) {
    // Words without a task survive only at the top level and directly within base_block, and only
    // if they have any text.
    const bool told = whole || SameIgnoringCase(group.id, "base_block");
    std::erase_if(group.children, [&](const Node& node) {
        // Pictures stay at the top level alone; those inside groups are removed.
        if (node.type == NodeType::Image) return !whole;
        if (node.type == NodeType::String) return !HasTask(node) && (!told || node.text.empty());
        return node.type == NodeType::Edit || (node.type == NodeType::Button && !HasTask(node));
    });
    // Later children lie above earlier ones, so pictures come first and chances last. The sort is
    // stable and keeps the layout's own order within each of the three ranks.
    std::ranges::stable_sort(group.children, {}, [](const Node& node) {
        return node.type == NodeType::Image ? 0 : IsChance(node) ? 2 : 1;
    });
    for (Node& node : group.children)
        if (node.type != NodeType::Button && node.type != NodeType::Image) Prepare(node, false);
}

LayoutStyle DropStyle() {
    LayoutStyle style{.cut = SpriteCut::Inset, .mayLackPictures = true};
    style.finish = [](const Node& node, SceneObject& object) {
        if (node.type != NodeType::String) return;
        TextStyle text = object.Get<Label>()->Style();
        // The height may be negative, so only its amount counts, kept within 12 to 22: -9 becomes
        // 12, 15 stays and 30 becomes 22.
        text.size = float(Clamp(std::abs(node.fontHeight), 12, 22));
        text.wrap = false;
        object.Get<Label>()->SetStyle(text);
    };
    return style;
}

Image* MakeSlot(SceneObject* area, std::function<void()> tap) {
    // The layout may lack the area. The slot is then null, which SetSlot accepts.
    return area ? AddButton(*area, "DropSlot", Place::Fill(), {}, std::move(tap)).Owner().Get<Image>()
                : nullptr;
}

void SetSlot(const Ref<Image>& slot, std::uint32_t itemId, bool blocked) {
    if (!slot) return;
    // An empty slot is switched off as a whole, so it takes no taps either.
    slot->Owner().SetActive(itemId != 0);
    if (itemId == 0) return;
    const auto icon = ZoItemIcons::Get(itemId);
    slot->SetSprite(icon ? icon : WholePicture("UI/ZO/itemicon_noimage"));
    slot->SetColor(blocked ? Color(1, 0.35f, 0.35f, 0.85f) : Color(1));
}

/// Brings the page within those that there are, and says "2/3".
std::string TurnTo(int& page, std::size_t count, std::size_t perPage) {
    // Rounds up, and never below one page: 51 entries at 25 a page give 75 / 25 = 3, and no
    // entries give "1/1".
    const int pages = std::max(static_cast<int>((count + perPage - 1) / perPage), 1);
    // Written back into the caller's page. The buttons may step past either end, and this brings
    // them back.
    page = Clamp(page, 0, pages - 1);
    return fmt::format("{}/{}", page + 1, pages);
}

}  // namespace

ZoDropSearchWindow::ZoDropSearchWindow()
    : ZoWindow({.tag = "ZOMOBILE_DROPS", .fit = [this](UiRect& window, Vec2 room) {
                    // Leaves 24 units of room in each direction, then takes the smallest limit. A
                    // window of 500 by 500 in a room of 1024 by 724 could grow 2 and 1.4 times, so
                    // it gets 1.4, or 1 when showing rewards.
                    const Vec2 most = (room - 24.0f) / window.Size();
                    window.SetScale(std::min({collectionRewardMode_ ? 1 : 1.5f, most.x, most.y}));
                }}) {}

void ZoDropSearchWindow::Build(LayoutView& frame) {
    const Node layout = ZoUif::Open("UI/ZO/re_search_monster_drop");
    // The thinning works on a copy, because BuildSearch still needs the edit field that Prepare
    // removes.
    Node shown = layout;
    Prepare(shown);
    view_ = std::make_unique<LayoutView>(shown, frame.Root(), DropStyle());
    LayoutView& view = *view_;
    // The frame takes on the size of the built layout, which the fitting divides by.
    frame.Root().SetSize(view.Root().Size());
    auto turn = [&](const char* id, int& page, int by) {
        // The page is held by reference to the window's own field, so the click moves the very
        // number that Draw reads. The limits are left to TurnTo.
        view.Click(id, [this, &page, by] {
            page += by;
            Draw();
        });
    };
    turn("btn_next", dropPage_, 1);
    turn("btn_previously", dropPage_, -1);
    turn("btn_right", blockPage_, 1);
    turn("btn_left", blockPage_, -1);
    view.Click("btn_close", [this] { Close(); });
    view.Click("btn_save", [this] { SaveBlocks(); });
    view.Click("btn_reset", [this] { ResetBlocks(); });
    BuildSearch(layout);

    for (std::size_t i = 0; i < DropsAPage; ++i) {
        dropSlots_[i] =
            MakeSlot(view.Element(fmt::format("bArea{}", i + 1)), [this, i] { ToggleBlockFromDrop(i); });
        percentages_[i] = view.Get<Label>(fmt::format("percent_{}", i + 1));
        // A layout without this label is accepted here, and Draw skips it too.
        if (percentages_[i])
            Outlined(*percentages_[i], {0, 0, 0, 1})
                .SetStyle({.size = 11, .bold = true, .wrap = false, .fits = true});
    }
    for (std::size_t i = 0; i < BlocksAPage; ++i)
        blockSlots_[i] = MakeSlot(view.Part(fmt::format("base{}", i + 1)).Element("area"),
                                  [this, i] { RemoveBlockFromSlot(i); });
    statusText_ = &AddLabel(view.Root(), "Status", Place::TopLeft(77, 463, 384, 21), "",
                            {.size = 12, .color = {0.91f, 0.85f, 0.65f, 1}, .wrap = false});
}

void ZoDropSearchWindow::BuildSearch(const Node& layout) {
    view_->Click("btn_search", [this] { RefreshSearch(); });
    if (const Node* edit = layout.Find("edit_search")) {
        const auto [x, y, width, height] = edit->rect;
        // The field goes where the removed edit field was. Its place is made relative to the
        // layout's corner: 120 in a layout that begins at 100 becomes 20.
        searchInput_ = &AddInputField(
            view_->Root(), "MonsterSearch",
            Place::TopLeft(Vec2(x - layout.rect.x, y - layout.rect.y), Vec2(width, height)),
            {.color = {0, 0, 0, 0.01f}}, {.size = 15, .align = Corner::Left}, {.anew = true}, "Monster ara");
        // The press on a monster that ends it shall still find that one's row.
        Listen(searchInput_->OnEnded, [this](const std::string& text) {
            if (searchInput_->EndedWithDone() || text != searched_) RefreshSearch();
        });
    }
    if (SceneObject* place = view_->Element("Drop_list"))
        monsters_ = &AddScrollView(*place, "MonsterList", Place::Fill());
}

void ZoDropSearchWindow::OnOpened() {
    RefreshSearch();
    Draw();
}

void ZoDropSearchWindow::RefreshSearch() {
    constexpr float RowHeight = 24;
    if (!monsters_) return;
    // The loop below ends only because destroying a row also takes it out of the children.
    SceneObject& rows = monsters_->Content()->Owner();
    while (!rows.Children().empty()) rows.Children().back()->Destroy();
    // Kept untrimmed, since the end of typing compares it with the raw text of the field to see
    // whether anything changed.
    searched_ = searchInput_ ? searchInput_->Text() : "";
    int count = 0;
    // An empty search lists the monsters nearby instead.
    for (const auto& monster : FindMonsters(Trimmed(searched_))) {
        // Row 2 starts at 24 * 2 = 48, and every other row is shaded darker. The handler copies
        // the monster, because the list of results is gone by the time of a tap.
        Button& row = AddButton(rows, fmt::format("Monster_{}", monster.first),
                                Place::Row(RowHeight * float(count), RowHeight),
                                {.color = {0, 0, 0, count % 2 ? 0.02f : 0.12f}},
                                [this, monster] { RequestMonster(monster.first, monster.second); });
        AddLabel(row, "Name", Place::Fill(3, 0, 0, 0), monster.second,
                 {.size = 13, .color = {0.48f, 0.95f, 0.5f, 1}, .align = Corner::Left, .wrap = false});
        ++count;
    }
    monsters_->SetContentHeight(RowHeight * float(count));
}

void ZoDropSearchWindow::Say(std::string status) {
    status_ = std::move(status);
    Draw();
}

void ZoDropSearchWindow::Draw() {
    // The server may report a reset while the window is hidden. The fields keep the news until it
    // opens.
    if (!Visible()) return;
    view_->Text("txt_monster_name", requestedName_);
    // Both pages are brought into range here, before the loops below compute indices from them.
    view_->Text("text_page", TurnTo(dropPage_, drops_.size(), DropsAPage));
    view_->Text("str_page", TurnTo(blockPage_, draftBlocks_.size(), BlocksAPage));
    statusText_->SetText(status_);
    for (std::size_t i = 0; i < DropsAPage; ++i) {
        const std::size_t index = std::size_t(dropPage_) * DropsAPage + i;
        // Slots after the last drop get an empty entry, and SetSlot hides them.
        const auto [item, rate] = index < drops_.size() ? drops_[index] : TargetDropEntry();
        SetSlot(dropSlots_[i], item, !collectionRewardMode_ && std::ranges::count(draftBlocks_, item) > 0);
        if (!percentages_[i]) continue;
        // The rate counts hundredths of a percent, so 1250 reads as 12.5 percent. Gold is shown as
        // 100, and rewards get a dash because their chances are not known.
        percentages_[i]->SetText(item == 0 ? ""
                                 : collectionRewardMode_
                                     ? "—"
                                     : Fixed(item == GoldItemId ? 100 : rate / 100.0, 2) + "%");
    }
    for (std::size_t i = 0; i < BlocksAPage; ++i) {
        const std::size_t index = std::size_t(blockPage_) * BlocksAPage + i;
        // While rewards are shown, the blocked items are hidden but stay in the draft. They need
        // no red tint here, as everything in this list is blocked.
        SetSlot(blockSlots_[i],
                !collectionRewardMode_ && index < draftBlocks_.size() ? draftBlocks_[index] : 0, false);
    }
}

}  // namespace ZoMobile
