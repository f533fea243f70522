/*
 * Builds the labels and icons over an actor's head on a canvas shared by its world, and moves them
 * to where the camera sees that head. Setters store a value and create the parts they need at
 * first use; changed texts go through Render, changed icons just set stale_. In a frame,
 * OnAfterAnimation renews the shared camera data, projects the head, shows or hides the plate,
 * lays it out if something is stale, and animates it last. A plate out of sight keeps its pending
 * layout until it is seen again.
 */
#include "world/entities/plates/nameplate.h"

#include <algorithm>
#include <cmath>

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "base/text.h"
#include "character/rig/character_rig.h"
#include "core/client_context.h"
#include "effects/weapons/rank_aura.h"
#include "engine/canvas/elements.h"
#include "engine/draw/animator/animator.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderers/renderer.h"
#include "quality/performance_settings.h"
#include "quality/visual_sizes.h"
#include "world/entities/plates/plate_vitals.h"
#include "world/entities/plates/rank_marks.h"

namespace ZoMobile {

namespace {

/// The canvas of a world's nameplates, and where its camera sees things.
struct PlateCanvas {
    Ref<Canvas> canvas;
    // The frame for which the values below were taken.
    std::int64_t frame = -1;
    bool filmed = false;
    Mat4 toClip{1};
    Rect pixels, seen;
    float factor = 1;

    Canvas& Get() {
        if (!canvas) {
            canvas = &Canvas::Make("ZoNameplates", -50);
            // The plates are there to be looked at, so their canvas receives no input.
            canvas->Owner().Get<InputReceiver>()->Destroy();
        }
        return *canvas;
    }
    void Refresh() {
        // Every plate calls this; the first in a frame does the work and the others return here.
        if (std::exchange(frame, Clock::FrameNumber()) == Clock::FrameNumber()) return;
        const Camera* camera = ZoClientContext::Camera();
        // Without a camera or canvas the old values stay, but Project gives nothing.
        filmed = camera && canvas;
        if (!filmed) return;
        toClip = camera->ToClip();
        pixels = camera->Pixels();
        factor = canvas->Factor();
        // In pixels: a factor of 2 gives 400, one below 1 still 200. A plate whose middle is just
        // outside the picture can thus reach into it.
        const float margin = 200 * std::max(factor, 1.0f);
        seen = {pixels.x - margin, pixels.y - margin, pixels.width + 2 * margin, pixels.height + 2 * margin};
    }
    /// In units of the canvas; nothing for what is too near, too far or far beside the picture.
    std::optional<Vec2> Project(Vec3 place) const {
        constexpr float Nearest = 0.3f, Farthest = 70;
        const Vec4 clip = toClip * Vec4(place, 1);
        // Tested before the division below, which would fail at 0 and mirror places behind the
        // camera.
        if (!filmed || clip.w <= Nearest || clip.w >= Farthest) return {};
        // From -1 to 1 into 0 to 1, then into pixels: 0 lands in the middle of the picture.
        const Vec2 pixel = pixels.Min() + (Vec2(clip) / clip.w + 1.0f) * 0.5f * pixels.Size();
        if (!seen.Contains(pixel)) return {};
        // Whole units, so that tiny motions of the head give the same place and the plate need not
        // be moved.
        return Vec2(RoundEven(pixel.x / factor), RoundEven(pixel.y / factor));
    }
    static PlateCanvas& Of(World& world) { return world.Part<PlateCanvas>(); }
};

/// A point above the plate's own, by its middle below.
Place Above(Vec2 position, Vec2 size, Vec2 pivot = Corner::Bottom) {
    return {.anchorMin = Vec2(0), .anchorMax = Vec2(0), .pivot = pivot, .position = position, .size = size};
}

// A size of 0 leaves the old one.
void MoveTo(UiRect& rect, Vec2 position, float size = 0) {
    rect.SetPosition(position);
    if (size > 0) rect.SetSize(Vec2(size));
}

/// Markup of texts begins with these signs.
std::string Escape(std::string text) { return Replaced(Replaced(std::move(text), "<", "‹"), ">", "›"); }

// Never 0, because WorldHeight divides by a measured scale.
float VerticalScale(const SceneObject& owner) { return std::max(std::abs(owner.WorldScale().y), 0.01f); }

/// By the height of the figure that its motions were made for.
std::optional<float> RigHeadTop(const SceneObject& owner) {
    const auto* target = owner.Get<NetworkTarget>();
    // NPCs are measured by bones or boxes instead.
    if (target && target->IsNpc) return {};
    const auto* rig = owner.Get<ZoCleanCharacterRig>();
    if (!rig || !rig->IsReady() || rig->SourceHeightMeters() <= 0) return {};
    // A tenth is added above the figure: 1.8 m at scale 1 gives 1.98 m.
    return rig->SourceHeightMeters() * 1.1f * VerticalScale(owner);
}

// Such parts may stand higher than the head and would lift the plate.
bool IsWorn(const std::string& name) {
    for (const char* part : {"wing", "cape", "cloak", "weapon", "fx"})
        if (ContainsIgnoringCase(name, part)) return true;
    return false;
}

// Tries the rig's height, then the head bone, then the highest box, and takes the fallback when
// these give nothing usable.
float HeadTop(const SceneObject& owner, float fallback) {
    if (const auto top = RigHeadTop(owner)) return *top;
    constexpr float Lowest = 0.4f, Highest = 4.5f, AboveHeadBone = 0.12f;
    if (const SceneObject* head = Animator::BoneBelow(owner, HumanBone::Head)) {
        const float top = head->Position().y - owner.Position().y + AboveHeadBone;
        // A bone outside these limits is not believed, and the boxes decide.
        if (top > Lowest && top < Highest) return top;
    }
    float top = 0;
    for (const Renderer* renderer : owner.AllBelow<Renderer>()) {
        // A box that reaches 4.5 m or more is left out, not cut down to that height.
        const float height = renderer->Box().Max().y - owner.Position().y;
        if (renderer->Enabled() && height < Highest && !IsWorn(renderer->Owner().Name()))
            top = std::max(top, height);
    }
    // A character whose rig gave no height may still have tall parts; this caps what they add.
    if (owner.Get<ZoCleanCharacterRig>()) top = std::min(top, 2.3f * VerticalScale(owner));
    return top > 0.5f ? top : fallback;
}

/// Once through all colours in twelve seconds.
Color LeaderColor() {
    // Six stretches of 255 steps, at 125 steps a second. After 3 seconds: step 375, case 1, t =
    // 120/255, a yellowish green.
    const int at = int(Clock::UnscaledTime() * 125) % 1530;
    const float t = float(at % 255) / 255;
    switch (at / 255) {
        case 0:
            return {1, t, 0, 1};
        case 1:
            return {1 - t, 1, 0, 1};
        case 2:
            return {0, 1, t, 1};
        case 3:
            return {0, 1 - t, 1, 1};
        case 4:
            return {t, 0, 1, 1};
        default:
            return {1, 0, 1 - t, 1};
    }
}

constexpr int LeaderDuty = 1, AssistantDuty = 2;
// The bars are 22 high around 12, so they reach up to 23; the name begins above them.
constexpr float VitalsLift = 27;

}  // namespace

ZoNameplate& ZoNameplate::Attach(SceneObject& owner, float headHeight) {
    auto& plate = owner.GetOrAdd<ZoNameplate>();
    // The gap from the settings is taken off here, because WorldHeight adds the current one; a
    // changed setting then moves plates that already exist.
    plate.headTop_ = std::max(headHeight - ZoVisualSizeSettings::Of(VisualSize::Nameplate), 0.4f);
    plate.measuredScale_ = VerticalScale(owner);
    return plate;
}

float ZoNameplate::HeadHeight(const SceneObject& owner, float fallback) {
    return HeadTop(owner, fallback) + ZoVisualSizeSettings::Of(VisualSize::Nameplate);
}

float ZoNameplate::WorldHeight() {
    // A figure that came later is measured once; from then on the head follows its scale.
    if (!rigMeasured_) {
        // Tried at each call until the rig is ready; until then the height given to Attach holds.
        if (const auto top = RigHeadTop(Owner())) {
            headTop_ = *top;
            measuredScale_ = VerticalScale(Owner());
            rigMeasured_ = true;
        }
    }
    // A head measured at 1.8 m with scale 1 stands at 2.7 m when the scale becomes 1.5.
    const float head = headTop_ * VerticalScale(Owner()) / measuredScale_;
    return ZoVisualSizeSettings::Of(VisualSize::Nameplate) + head;
}

// ---- What it says

void ZoNameplate::Set(std::string clan, std::string name, const Color& nameColor, const Color& clanColor) {
    clan_ = std::move(clan);
    name_ = std::move(name);
    nameColor_ = nameColor;
    clanColor_ = clanColor;
    Render();
}

void ZoNameplate::SetCoverTitle(std::uint16_t titleId) {
    // The same title is looked up again when the epoch has moved, since its text may differ.
    if (titleId == titleId_ && epoch_ == TitleEpoch) return;
    // Shared by all plates, so the log gets eight such lines at most.
    static int linesLeft = 8;
    if (titleId && linesLeft > 0) {
        --linesLeft;
        const std::string title = TitleResolver ? TitleResolver(titleId) : "";
        Log::Info("ZOMOBILE_TITLE: {} unvan={} ad={}", name_, titleId, title.empty() ? "(yok)" : title);
    }
    titleId_ = titleId;
    Render();
}

void ZoNameplate::SetPlayerId(std::uint16_t userId) {
    // The exchange stands first so that the id is stored even when the epoch alone would call for
    // Render.
    if (std::exchange(userId_, userId) != userId || epoch_ != TitleEpoch) Render();
}

void ZoNameplate::SetPartyRole(bool member, bool leader) {
    // A leader who is no member counts as neither.
    leader = leader && member;
    if (member == member_ && leader == leader_) return;
    member_ = member;
    leader_ = leader;
    Render();
}

void ZoNameplate::SetClanDuty(std::uint8_t duty) {
    // Other duties count as none.
    duty_ = duty == LeaderDuty || duty == AssistantDuty ? duty : 0;
    // The width of 0 is filled in by LayOut, which takes that of the name. For a leader, Animate
    // replaces this colour.
    if (duty_) Mark(dutyLine_, "ClanDuty", {0, 1.5f}).SetColor(Rgb(0xAA00FF));
    if (dutyLine_) dutyLine_->Owner().SetActive(duty_ != 0);
    stale_ = true;
}

void ZoNameplate::SetRank(std::uint8_t total, std::uint8_t monthly) {
    totalRank_ = total;
    monthlyRank_ = monthly;
    ZoRankAura::Apply(Owner(), monthly);
    const RankMarks::Mark mark = RankMarks::Resolve(total, monthly);
    // True only with a sprite, so rankMark_ exists wherever the frame is attached to it.
    rankAnimated_ = mark.animated && mark.sprite;
    if (mark.sprite) Mark(rankMark_, "RankMark", Vec2(16)).SetSprite(mark.sprite);
    if (rankMark_) rankMark_->Owner().SetActive(bool(mark.sprite));
    if (rankAnimated_ && !rankFrame_)
        rankFrame_ = &AddImage(*rankMark_, "MonthlyRankFrame", Place::Fill(), {.keepAspect = true});
    if (rankFrame_) rankFrame_->Owner().SetActive(rankAnimated_);
    // Makes Animate set its picture at the next call, even if the frame number is unchanged.
    frame_ = -1;
    stale_ = true;
}

void ZoNameplate::SetRebirthLevel(std::uint8_t level) {
    constexpr int Highest = 15;
    rebirth_ = std::uint8_t(std::min<int>(level, Highest));
    const auto wing = rebirth_ ? RankMarks::RebirthWing() : nullptr;
    if (wing) {
        Image& mark = Mark(rebirthMark_, "RebirthWing", Vec2(36));
        // With the pivot in the middle, the flip below turns the wing over in place.
        mark.Rectangle().SetPivot(Corner::Center);
        mark.Rectangle().SetScale(Vec2(1, -1));
        mark.SetSprite(wing);
    }
    if (rebirthMark_) rebirthMark_->Owner().SetActive(bool(wing));
    frame_ = -1;
    stale_ = true;
}

void ZoNameplate::SetClanMark(Ref<Sprite> mark) {
    // No image is created just to be hidden.
    if (mark) Mark(clanMark_, "ClanMark", Vec2(16)).SetSprite(mark);
    if (clanMark_) clanMark_->Owner().SetActive(bool(mark));
    stale_ = true;
}

void ZoNameplate::BindVitals(CharacterStats* stats) {
    // The bars hang on the plate, so it has to exist first.
    if (!plate_) Render();
    if (vitals_) vitals_->Owner().Destroy();
    vitals_ = stats ? &AddVitalsBox(*plate_, "Vitals_" + Owner().Name(),
                                    Above({0, 12}, {124, 22}, Corner::Center), *stats)
                    : nullptr;
    // The lines move up by VitalsLift with bars, and back down without.
    stale_ = true;
}

// Creates the image at first use and keeps it in the member passed in; later calls return that
// one, and the size is ignored.
Image& ZoNameplate::Mark(Ref<Image>& mark, const char* name, Vec2 size) {
    if (!plate_) Render();
    if (!mark) mark = &AddImage(*plate_, name, Above({0, 0}, size), {.keepAspect = true});
    return *mark;
}

// Creates the plate if need be and writes its texts anew from the stored values and the resolvers.
// Positions are left to LayOut.
void ZoNameplate::Render() {
    if (!plate_) {
        plate_ = &AddElement(PlateCanvas::Of(InWorld()).Get(), "Nameplate_" + Owner().Name(),
                             Above({0, 0}, {0, 0}, Vec2(0)));
        // It has no place yet; OnAfterAnimation shows it once the head is projected.
        Show(false);
    }
    epoch_ = TitleEpoch;
    stale_ = true;

    std::string line = name_;
    if (const std::string title = titleId_ && TitleResolver ? TitleResolver(titleId_) : ""; !title.empty())
        line = "[" + title + "]" + line;
    const std::string rank = userId_ && MilitaryRankResolver ? MilitaryRankResolver(userId_) : "";
    // A rank of more than 24 characters is left out, not cut.
    if (!rank.empty() && TextLength(rank) <= 24) line += " [" + rank + "]";
    std::optional<Tag> tag = userId_ && TagResolver ? TagResolver(userId_) : std::nullopt;
    // A tag of one character or none is treated as missing.
    if (tag && TextLength(tag->text) <= 1) tag.reset();

    auto write = [this](Ref<Label>& label, const char* name, const std::string& text, const Color& color,
                        bool bold) {
        // A label is made for its first text; when the text becomes empty later, it is hidden and
        // kept.
        if (!label && !text.empty()) {
            label = &AddLabel(*plate_, name, Above({0, 0}, {360, 22}), "");
            // It stands in the world, and is read whole.
            label->SetStyle({.size = 16, .align = Corner::Bottom, .bold = bold, .wrap = false});
            label->Owner().Add<Outline>().Set({0, 0, 0, 1}, {1, -1});
        }
        if (!label) return;
        label->SetText(Escape(text));
        label->SetColor(color);
        label->Owner().SetActive(!text.empty());
    };
    write(nameLabel_, "Name", line, member_ ? PartyColor : nameColor_, false);
    write(clanLabel_, "ClanName", clan_, clanColor_, true);
    write(tagLabel_, "Tag", tag ? tag->text : "", tag ? tag->color : Color(1), true);
    if (leader_) Mark(crown_, "PartyLeader", {20, 16}).SetSprite(RankMarks::PartyLeader());
    if (crown_) crown_->Owner().SetActive(leader_);
}

// ---- Where it stands

void ZoNameplate::LayOut(float nameSize, float clanSize) {
    nameSize_ = nameSize;
    clanSize_ = clanSize;
    stale_ = false;
    for (auto& [label, size] :
         {std::pair(nameLabel_, nameSize), {clanLabel_, clanSize}, {tagLabel_, clanSize}})
        if (label) label->SetFontSize(size);

    auto shown = [](const auto& part) { return part && part->Owner().Active(); };
    const float icon = RoundEven(nameSize * 0.75f), step = icon + 4;
    // The crown takes 24: its width of 20 and a gap of 4.
    const float icons = (shown(clanMark_) ? step : 0) + (shown(rankMark_) ? step : 0) + (leader_ ? 24 : 0);
    // The name moves right by half the icons' width, which centres both together. At size 16 with
    // both marks and the crown, icons are 56 and middle 28; a name 100 wide then ends at 78, and
    // the crown begins at -78.
    const float middle = icons / 2, width = nameLabel_ ? nameLabel_->PreferredWidth() : 0;

    const float base = vitals_ ? VitalsLift : 0;
    float up = base;
    auto stack = [&](Ref<Label>& label, float x, float height) {
        if (!shown(label)) return;
        label->Rectangle().SetPosition({x, up});
        up += height + 5;
    };
    stack(nameLabel_, middle, nameSize);
    // The name's height is reserved even when it is hidden, so the other lines keep their place.
    up = base + nameSize + 5;
    stack(clanLabel_, 0, clanSize);
    stack(tagLabel_, 0, clanSize);
    // The wing is 36 high around its middle, so 21 leaves a gap of 3 below it.
    if (rebirthMark_) rebirthMark_->Rectangle().SetPosition({0, up + 21});

    float left = middle - width / 2 - 4;
    // From the name outwards: clan mark, rank, crown. A hidden mark leaves no gap.
    for (Ref<Image>* mark : {&clanMark_, &rankMark_}) {
        if (!shown(*mark)) continue;
        MoveTo((*mark)->Rectangle(), {left - icon / 2, base}, icon);
        left -= step;
    }
    if (crown_) crown_->Rectangle().SetPosition({left - 10, base + 1});
    if (dutyLine_) {
        dutyLine_->Rectangle().SetPosition({middle, base - 5.5f});
        dutyLine_->Rectangle().SetWidth(width);
    }
}

std::optional<Rect> ZoNameplate::LinesArea() {
    const auto at = PlateCanvas::Of(InWorld()).Project(Owner().Position() + Vec3(0, WorldHeight(), 0));
    if (!at) return {};
    Vec2 size(0);
    // Hidden labels count with their last text; tag and icons do not count.
    for (const Ref<Label>& label : {nameLabel_, clanLabel_})
        if (label) size.x = std::max(size.x, label->PreferredWidth());
    const auto& options = ZoPerformanceSettings::Current();
    size.y = float(options.nickFontSize + 5 + options.clanFontSize);
    return Rect{at->x - size.x / 2, at->y + (vitals_ ? VitalsLift : 0), size.x, size.y};
}

void ZoNameplate::OnAfterAnimation() {
    if (!allowed_ || !plate_ || !InWorld().Shown()) return;
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::Nameplates);
    // Plates without either id ask no resolver, so a new epoch cannot change them.
    if (epoch_ != TitleEpoch && (titleId_ || userId_)) Render();

    auto& canvas = PlateCanvas::Of(InWorld());
    // Has to come before Project, which would otherwise use the camera of an earlier frame.
    canvas.Refresh();
    std::optional<Vec2> at;
    if (!StealthHidden) at = canvas.Project(Owner().Position() + Vec3(0, WorldHeight(), 0));
    Show(at.has_value());
    if (!at) return;
    if (plate_->Position() != *at) plate_->SetPosition(*at);
    const auto& options = ZoPerformanceSettings::Current();
    const auto nameSize = float(options.nickFontSize), clanSize = float(options.clanFontSize);
    // Font sizes are compared here because a changed setting does not mark plates as stale.
    if (stale_ || nameSize != nameSize_ || clanSize != clanSize_) LayOut(nameSize, clanSize);
    Animate();
}

void ZoNameplate::Animate() {
    // SetClanDuty has made the line before duty_ can have this value.
    if (duty_ == LeaderDuty) dutyLine_->SetColor(LeaderColor());
    const bool glows = rebirth_ >= 6 && rebirthMark_;
    if (!rankAnimated_ && !glows) return;
    // A picture lasts 0.12 seconds: at 1.5 seconds the count is 12, taken modulo the number of
    // frames.
    const int frame = int(Clock::UnscaledTime() / 0.12f) % RankMarks::Frames;
    if (std::exchange(frame_, frame) == frame) return;
    if (rankAnimated_) rankFrame_->SetSprite(RankMarks::Frame(frame));
    if (glows) {
        const auto glow = RankMarks::RebirthGlow(frame);
        // A missing glow picture falls back to the plain wing.
        rebirthMark_->SetSprite(glow ? glow : RankMarks::RebirthWing());
    }
}

void ZoNameplate::Show(bool shown) {
    if (!plate_) return;
    // A plate that the section test has switched off stays off.
    if (const bool was = std::exchange(shown_, shown); !shown || !was) plate_->Owner().SetActive(shown);
}

void ZoNameplate::SetVisualBudget(const VisualBudget& budget) {
    allowed_ = budget.visible;
    // Hidden at once, since OnAfterAnimation returns early from now on and would leave it
    // standing.
    if (!allowed_) Show(false);
}

// The plate hangs on the canvas and not below the actor, so it does not vanish with it.
void ZoNameplate::OnDisabled() { Show(false); }

void ZoNameplate::OnDestroyed() {
    // For the same reason it is destroyed here; labels, icons and bars go with it.
    if (plate_) plate_->Owner().Destroy();
}

}  // namespace ZoMobile
