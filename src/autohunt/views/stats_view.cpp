/*
 * Builds a panel that can be dragged and folded and shows a hunt's time, kills, coins, experience
 * and drops. Build creates the widgets and ends in Refresh, which rewrites them from run_ and sets
 * the height to fit the drops. KeepOnScreen runs after a drag and after Refresh, since both can
 * push the panel over the edge. Positions count y as negative downwards; the place and the fold
 * state are kept in Settings.
 */
#include "autohunt/stats_panel.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "base/settings.h"
#include "catalogs/items/equipment_names.h"
#include "ui/hud_place.h"
#include "ui/information/information_box.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/drag_relay.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/plain_parts.h"

// What the hunt's statistics look like.

namespace ZoMobile {

namespace {

// Two tiles fill the width: 8 + 115 + 4 + 115 + 8 = 250. Six cells take 6 * 34 + 5 * 4 = 224 of
// the 234 between the pads. TileH is also used as the height of a row of drops, so it must stay
// equal to CellSide + Gap, 38.
constexpr float W = 250, Pad = 8, HeadH = 26, TileW = 115, TileH = 38, CellSide = 34, Gap = 4, DropsTop = 140;
constexpr std::size_t PerRow = 6;
constexpr std::string_view PrefX = "ZO.GenieStats.X2", PrefY = "ZO.GenieStats.Y2",
                           PrefFold = "ZO.GenieStats.Fold";
constexpr Color Gold = Rgb(0xF0C45C), Muted = Rgb(0x969CAA);

Label& AddText(Parent parent, const Place& place, std::string text, TextStyle style) {
    style.wrap = false;
    return Shadowed(AddLabel(parent, "Text", place, std::move(text), style), 0.85f, 1);
}

/// Where the player left it, or else below the state bar.
Vec2 FirstPosition(const Canvas& canvas) {
    if (Settings::Has(PrefX)) return {Settings::GetFloat(PrefX), Settings::GetFloat(PrefY)};
    const SceneObject* object = canvas.Owner().FindBelow("ZoStateBar");
    const UiRect* bar = object ? UiRect::Of(*object) : nullptr;
    // The bar's height is in its own units, so its scale has to be applied before the gap is
    // added.
    return bar ? bar->Position() - Vec2(0, bar->Height() * object->LocalScale().y + Gap) : Vec2(Pad, -200);
}

}  // namespace

void ZoGenieStatsPanel::Build() {
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return;
    Image& panel = AddImage(*canvas, "ZoGenieStats", Place::TopLeft(0, 0, W, 200),
                            {.color = {0.035f, 0.04f, 0.06f, 0.86f}, .touch = true});
    root_ = &Outlined(panel, {0.94f, 0.77f, 0.36f, 0.55f}).Rectangle();
    StandOnHud(*root_, HudPlace::HuntFigures, std::string(PrefX));

    Image& header = AddImage(panel, "Header", Place::TopLeft(0, 0, W, HeadH),
                             {.color = {0.36f, 0.25f, 0.08f, 0.9f}, .touch = true});
    header.Owner().Add<DragRelay>().Dragged = [this](Vec2 moved) {
        root_->SetPosition(root_->Position() + moved);
        KeepOnScreen();
        // Saved after the clamp, so the stored place is one that fitted the screen.
        Settings::SetFloat(PrefX, root_->Position().x);
        Settings::SetFloat(PrefY, root_->Position().y);
    };
    AddImage(header, "Dot", Place::TopLeft(10, 9, 8, 8), {.color = Rgb(0x6EEB78)});
    AddText(header, Place::Fill(24, 0, 0, 0), "SARVENN GENIE",
            {.size = 13, .color = Gold, .align = Corner::Left, .bold = true});
    AddText(header, Place::Fill(0, 0, 40, 0), "· · ·",
            {.size = 12, .color = {1, 1, 1, 0.45f}, .align = Corner::Right});
    folded_ = Settings::GetInt(PrefFold) != 0;
    Button& fold =
        AddButton(header, "Fold", Place::TopLeft(216, 1, 32, 24), {.color = {0, 0, 0, 0.35f}}, [this] {
            // Flips first and stores the new state, so the next Build opens the panel the same
            // way.
            Settings::SetInt(PrefFold, folded_ = !folded_);
            Settings::Save();
            Refresh();
        });
    fold.Target()->SetTouchMargin(Pad);
    foldLabel_ = &AddText(fold, Place::Fill(), "", {.size = 16, .color = Gold, .bold = true});

    body_ = &AddElement(panel, "Body", Place::Fill());
    time_ = &Tile("Süre", Pad, 34);
    kills_ = &Tile("Kesilen", 127, 34);
    coins_ = &Tile("Coin", Pad, 76);
    exp_ = &Tile("EXP", 127, 76);
    dropTitle_ = &AddText(AddElement(*body_, "DropHead", Place::TopLeft(Pad, 122, W - 2 * Pad, 16)),
                          Place::Fill(), "", {.size = 11, .color = Muted, .align = Corner::Left});
    dropArea_ = &AddElement(*body_, "Drops", Place::TopLeft(Pad, DropsTop, W - 2 * Pad, 0));
    // Cells from an earlier Build point into that panel; the new drop area starts with none.
    cells_.clear();

    // The scale is set before Refresh because its clamp needs it. Refresh also replaces the
    // provisional height of 200.
    root_->SetScale(ZoTouchUi::ScaleBoost());
    root_->SetPosition(FirstPosition(*canvas));
    Refresh();
}

Label& ZoGenieStatsPanel::Tile(const char* caption, float x, float y) {
    Image& tile = AddImage(*body_, caption, Place::TopLeft(x, y, TileW, TileH), {.color = {1, 1, 1, 0.05f}});
    AddText(tile, Place::Fill(7, 0, 0, 3), caption, {.size = 10, .color = Muted, .align = Corner::TopLeft});
    return AddText(tile, Place::Fill(7, 3, 0, 0), "0",
                   {.size = 15, .align = Corner::BottomLeft, .bold = true});
}

void ZoGenieStatsPanel::AddDropSlot() {
    const std::size_t k = cells_.size();
    Button& cell = AddButton(
        *dropArea_, "Drop" + std::to_string(k),
        Place::TopLeft(Vec2(k % PerRow, k / PerRow) * (CellSide + Gap), Vec2(CellSide)),
        {.color = {1, 1, 1, 0.08f}}, [this, k] {
            // The drop is looked up by index when pressed, as the list may have changed or shrunk
            // since the cell was made.
            if (k >= run_.drops.size()) return;
            const Drop& drop = run_.drops[k];
            ZoInformationBox::Write(EquipmentNameCatalog::NameOf(drop.Id) + " x" + std::to_string(drop.Count),
                                    0xFFF2AB);
        });
    cells_.push_back(
        {&AddImage(cell, "Icon", Place::Fill(2)),
         &AddText(cell, Place::Fill(0, 0, 2, 0), "",
                  {.size = 11, .color = {1, 0.96f, 0.78f, 1}, .align = Corner::BottomRight, .bold = true})});
}

void ZoGenieStatsPanel::Refresh() {
    if (!root_) return;
    // Adds the stretch still running to the seconds already counted, so the time moves on while
    // the hunt is active; 3725 shows as 01:02:05.
    const auto seconds = std::int64_t(run_.seconds + (wasActive_ ? Clock::UnscaledTime() - activeSince_ : 0));
    time_->SetText(fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60));
    kills_->SetText(Grouped(run_.kills, NumberStyle::Turkish));
    coins_->SetText(Grouped(run_.coins, NumberStyle::Turkish));
    exp_->SetText(Grouped(run_.experience, NumberStyle::Turkish));
    body_->Owner().SetActive(!folded_);
    foldLabel_->SetText(folded_ ? "+" : "–");
    if (!folded_) ShowDrops();
    // Must come after ShowDrops, which sets the area's height: no drops give 140 + 0 + 8 = 148,
    // seven give 224.
    root_->SetHeight(folded_ ? HeadH : DropsTop + dropArea_->Height() + Pad);
    KeepOnScreen();
}

void ZoGenieStatsPanel::ShowDrops() {
    const auto& drops = run_.drops;
    dropTitle_->SetText(drops.empty() ? "Düşen itemler — henüz yok"
                                      : fmt::format("Düşen itemler ({})", drops.size()));
    while (cells_.size() < drops.size()) AddDropSlot();
    // Cells are added but not removed here; those beyond the drops are hidden and used again when
    // the list grows.
    for (std::size_t k = 0; k < cells_.size(); ++k) {
        const Cell& cell = cells_[k];
        cell.icon->Owner().Parent()->SetActive(k < drops.size());
        if (k >= drops.size()) continue;
        cell.icon->SetSprite(ZoItemIcons::Get(drops[k].Id));
        cell.icon->SetColor(Color(Vec3(cell.icon->GetSprite() ? 1 : 0.4f), 1));
        cell.count->SetText(drops[k].Count > 1 ? std::to_string(drops[k].Count) : "");
    }
    // Rounds up to whole rows: 7 drops give (7 + 5) / 6 = 2 rows, so 76; none give 0.
    dropArea_->SetHeight(float((drops.size() + PerRow - 1) / PerRow) * TileH);
}

void ZoGenieStatsPanel::KeepOnScreen() {
    const SceneObject& panel = root_->Owner();
    // The floor of 0 keeps the clamp's bounds in order when the panel is larger than its parent;
    // it then sits at the top left. A parent of 1280 by 720 and a panel of 300 by 180 after
    // scaling allow x from 0 to 980 and y from -540 to 0.
    const Vec2 room =
        glm::max(Vec2(0), UiRect::Of(*panel.Parent())->Size() - root_->Size() * panel.LocalScale().x);
    root_->SetPosition(glm::clamp(root_->Position(), Vec2(0, -room.y), Vec2(room.x, 0)));
}

}  // namespace ZoMobile
