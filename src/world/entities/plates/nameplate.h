#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/draw/renderers/sprite.h"
#include "engine/scene/component.h"
#include "engine/scene/space.h"
#include "quality/visual_part.h"

namespace ZoMobile {

inline namespace Engine {
class Image;
class Label;
class UiRect;
}  // namespace Engine
class CharacterStats;

/// What stands over an actor's head: name, clan, a tag, marks of rank, clan and party. It lies flat on the
/// screen, on one canvas for each world, and follows the head.
class ZoNameplate final : public Component, public VisualPart {
public:
    static constexpr int AfterAnimationOrder = NameplatesOrder;

    static constexpr Color ClanColor = Rgb(0xFF0000), SelfColor = Rgb(0x64D2FF),
                           FriendlyColor = Rgb(0x8080FF), PartyColor = Rgb(0xFFFF00),
                           EnemyColor = Rgb(0xFF6060), NpcColor = Rgb(0xFFE278), MonsterColor = Rgb(0xEBEBEB),
                           AntiAfkColor = Rgb(0x00FF00);

    /// Adds it, or uses the one that is there. `headHeight` is that of HeadHeight.
    static ZoNameplate& Attach(SceneObject& owner, float headHeight);
    /// Where the plate of an actor begins, over its feet; the fallback when it has no body yet.
    static float HeadHeight(const SceneObject& owner, float fallback);

    void Set(std::string clan, std::string name, const Color& nameColor, const Color& clanColor = ClanColor);
    void SetCoverTitle(std::uint16_t titleId);
    /// By which tags and military ranks are found.
    void SetPlayerId(std::uint16_t userId);
    /// Members have their names in another colour, the leader a crown.
    void SetPartyRole(bool member, bool leader);
    /// 1 the clan's leader, 2 an assistant: a line below the name.
    void SetClanDuty(std::uint8_t duty);
    /// By national points; 255 for none.
    void SetRank(std::uint8_t total, std::uint8_t monthly);
    void RefreshRank() { SetRank(totalRank_, monthlyRank_); }
    std::uint8_t TotalRank() const { return totalRank_; }
    std::uint8_t MonthlyRank() const { return monthlyRank_; }
    void SetRebirthLevel(std::uint8_t level);
    void SetClanMark(Ref<Sprite> mark);
    /// Bars of life and mana below the name; null takes them away.
    void BindVitals(CharacterStats* stats);

    /// Nobody sees its actor.
    bool StealthHidden = false;
    /// Over the actor's feet, in metres.
    float WorldHeight();
    /// What name and clan take of the canvas, shown or not, by the last frame's camera; nothing out of sight.
    std::optional<Rect> LinesArea();

    // Where titles, military ranks and tags come from; each may be missing. The epoch changes when what they
    // answer has changed.
    struct Tag {
        std::string text;
        Color color{1};
    };
    static inline std::function<std::string(std::uint16_t titleId)> TitleResolver;
    static inline std::function<std::string(std::uint16_t userId)> MilitaryRankResolver;
    static inline std::function<std::optional<Tag>(std::uint16_t userId)> TagResolver;
    static inline int TitleEpoch = 0;

    void SetVisualBudget(const VisualBudget& budget) override;
    void OnAfterAnimation() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void Render();
    void LayOut(float nameSize, float clanSize);
    void Animate();
    void Show(bool shown);
    Image& Mark(Ref<Image>& mark, const char* name, Vec2 size);

    std::string clan_, name_;
    Color nameColor_{1}, clanColor_{1};
    std::uint16_t titleId_ = 0, userId_ = 0;
    bool member_ = false, leader_ = false;
    std::uint8_t duty_ = 0, totalRank_ = 255, monthlyRank_ = 255, rebirth_ = 0;
    bool rankAnimated_ = false;

    bool allowed_ = true;  ///< by the player's choice of quality
    int epoch_ = -1;
    float headTop_ = 1.7f, measuredScale_ = 1;
    bool rigMeasured_ = false;

    Ref<UiRect> plate_;  ///< all of it hangs there
    Ref<UiRect> vitals_;
    Ref<Label> nameLabel_, clanLabel_, tagLabel_;
    Ref<Image> rankMark_, rankFrame_, rebirthMark_, crown_, clanMark_, dutyLine_;
    float nameSize_ = 0, clanSize_ = 0;
    bool stale_ = true, shown_ = false;
    int frame_ = -1;
};

}  // namespace ZoMobile
