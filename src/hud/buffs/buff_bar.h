#pragma once

#include <map>

#include "catalogs/skill_catalog.h"
#include "core/session_follower.h"
#include "hud/buffs/buff_picker.h"

namespace ZoMobile {

struct MagicProcessInfo;

/// A card for each buff, stealth and transformation of the own character, with the icon of the item or skill
/// that brought it. A tap names it, a double tap ends it, a drag moves them all.
class ZoActiveBuffBar final : public SessionFollower {
public:
    /// Lets the player choose the buff that shall last longer; false when that cannot be now.
    bool BeginExtend(const UiRect* anchor);

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    using Skill = ZoSkillCatalog::Skill;

    // What is active; buff_bar.cpp.
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void TakeStep(const MagicProcessInfo& step);
    void Begin(const Skill& skill, const MagicProcessInfo& step);
    void TakeConsumed(std::uint32_t itemId, std::uint32_t amount);
    void TakeExtended(std::uint32_t skillId, int seconds);
    void Remove(const std::function<bool(const Buff&)>& ended);
    void Clear();
    void Cancel(std::uint32_t skillId);
    void Extend(std::uint32_t skillId);
    static bool CanExtend(const Buff& buff);
    Buff* Find(std::uint32_t skillId);
    static std::string NameOf(std::uint32_t skillId);

    // How it is shown; buff_bar_view.cpp.
    void AddCard(Buff& buff);
    Ref<Sprite> IconOf(const Skill& skill);
    static void ShowTime(const Buff& buff);
    void LayOut();
    void ShowPanel();
    void Move(Vec2 by);
    void ToggleTip(std::uint32_t skillId);
    void RefreshTip();
    void RefreshPicker();

    struct Consumed {
        std::uint32_t item = 0;
        float at = 0;
    };
    std::vector<Buff> active_;
    std::map<std::uint32_t, Ref<Sprite>> icons_;
    std::map<std::uint32_t, Consumed> recentItems_;
    Ref<Canvas> canvas_;
    Ref<UiRect> panel_;
    Ref<Image> tube_, tip_;
    Ref<Label> tipText_;
    BuffPicker picker_;
    std::uint32_t tipSkill_ = 0, extendPendingSkill_ = 0;
    float nextTick_ = 0, tipUntil_ = 0, extendPendingUntil_ = 0;
};

}  // namespace ZoMobile
