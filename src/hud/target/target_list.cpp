/*
 * Keeps six rows with the nearest living monsters and lets a tap on a row select its monster.
 * While the list is open, OnFrame calls Refresh every quarter of a second; Refresh fills rows_,
 * and the tap handlers made in OnCreated read their target from there. Layout then moves the list
 * below the target bar, whose height may have changed. SetOpen applies the open state, which a tap
 * on the toggle also saves in the settings.
 */
#include "hud/target/target_list.h"

#include <fmt/core.h>

#include <glm/geometric.hpp>

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/settings.h"
#include "control/targets/target_selector.h"
#include "quality/performance_visual.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

namespace {

constexpr const char* OpenKey = "ZO.TargetList.Open";

/// Gives its caption.
Label& TargetListButton(Parent parent, float y, Vec2 size, std::function<void()> tap) {
    Button& button = AddButton(parent, "TargetListButton", Place::At(Corner::Top, {0, y}, size),
                               {.color = Rgb(0x1E1B17, 220 / 255.0f)}, std::move(tap));
    return AddLabel(button, "Label", Place::Fill(5, 0, 5, 0), "", {.size = 13});
}

}  // namespace

void NearbyTargetList::OnCreated() {
    list_ = &AddElement(*this, "NearbyTargetList", Place::At(Corner::Top, {0, 0}, {250, 184}));
    toggle_ = &TargetListButton(*this, 0, {74, 28}, [this] {
        SetOpen(!list_->Owner().Active());
        Settings::SetInt(OpenKey, list_->Owner().Active());
        Settings::Save();
    });
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        rows_[i].label = &TargetListButton(*list_, -28 * float(i), {250, 26}, [this, i] {
            auto* selector = TargetSelector::Current();
            // The monster may have died or gone since Refresh filled the row.
            if (selector && rows_[i].target && rows_[i].target->IsAlive())
                selector->SetTarget(rows_[i].target.Get());
        });
        rows_[i].label->Owner().Parent()->SetActive(false);
    }
    SetOpen(Settings::GetInt(OpenKey) != 0);
}

void NearbyTargetList::OnDestroyed() {
    DestroyElements(list_);
    if (toggle_) toggle_->Owner().Parent()->Destroy();
}

void NearbyTargetList::SetOpen(bool open) {
    list_->Owner().SetActive(open);
    toggle_->SetText(open ? "MOB ×" : "MOB");
    // Makes the next frame refresh at once instead of waiting out the quarter second.
    nextRefresh_ = 0;
    Layout();
}

void NearbyTargetList::OnFrame() {
    if (!list_->Owner().Active() || Clock::UnscaledTime() < nextRefresh_) return;
    nextRefresh_ = Clock::UnscaledTime() + 0.25f;
    if (const auto* selector = TargetSelector::Current()) Refresh(selector->Owner().Position());
    Layout();
}

void NearbyTargetList::Refresh(Vec3 origin) {
    constexpr float Reach = 50;
    std::array<std::pair<float, NetworkTarget*>, 6> nearest;
    // Empty places count as infinitely far, so real monsters sort before them and rows left over
    // get null.
    nearest.fill({INFINITY, nullptr});
    for (const auto& any : Targetables::All()) {
        auto* monster = dynamic_cast<NetworkTarget*>(any.Get());
        if (!monster || !monster->IsMonster || !monster->IsAlive() || !monster->Running()) continue;
        const auto* visual = monster->Owner().Get<ZoPerformanceVisual>();
        const Vec3 way = monster->Owner().Position() - origin;
        std::pair entry(glm::dot(way, way), monster);
        if (entry.first > Reach * Reach || (visual && !visual->Visible())) continue;
        auto place =
            std::ranges::find_if(nearest, [&](const auto& kept) { return kept.first > entry.first; });
        // Inserts the monster and pushes the farther ones back by one. With squared distances 4,
        // 9, 25 kept and 16 new, 25 moves to the fourth place; whatever leaves the sixth is
        // dropped. If no kept one is farther, place is already the end.
        for (; place != nearest.end(); ++place) std::swap(*place, entry);
    }
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        NetworkTarget* monster = nearest[i].second;
        rows_[i].target = monster;
        rows_[i].label->Owner().Parent()->SetActive(monster);
        if (!monster) continue;
        rows_[i].label->SetText(
            monster->DisplayName() + "  " +
            (monster->HasHP() ? fmt::format("{}/{}", monster->CurrentHP(), monster->MaxHP()) : "—"));
    }
}

void NearbyTargetList::Layout() {
    const Vec2 hud = UiRect::Of(Owner())->Size();
    UiRect::Of(*toggle_->Owner().Parent())->SetPosition({std::min(hud.x / 2 - 45, 270.0f), -4});
    const SceneObject* bar = Owner().Child("ZoTargetBar");
    const float below = bar ? UiRect::Of(*bar)->Height() * bar->LocalScale().y : 0;
    // The list is 184 high, so on a HUD 400 high it starts at most 215 down and still fits.
    list_->SetPosition({0, -std::min(below + 8, std::max(hud.y - 185, 4.0f))});
}

}  // namespace ZoMobile
