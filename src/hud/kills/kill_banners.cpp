/*
 * Shows short-lived banners for kill streaks and for assists. Both listen to the same chat event
 * and pick their notices by its kind. Each keeps one view, in which the pictures of the last
 * notice are hidden and those of the new one switched on by name, and hides it again from OnFrame
 * when its time is up. An assist removes a streak that is showing, while a streak that arrives
 * during an assist is placed below it.
 */
#include "hud/kills/kill_banners.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "core/client_context.h"
#include "ui/information/information_box.h"
#include "ui/layout/layout_view.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/plain_parts.h"

namespace ZoMobile {

namespace {

/// What a notice of the session is about.
constexpr std::uint8_t Streak = 1, Assist = 2;
// The digits have three places at most, so greater counts are shown as 999.
constexpr std::uint32_t HighestCount = 999;
constexpr float ShowSeconds = 3;

std::string Numbered(std::uint32_t number) { return "img_" + std::to_string(number); }

/// What lies directly in a container of that name, wherever that stands; a layout may have several.
std::vector<SceneObject*> PartsOf(const LayoutView& view, std::string_view group) {
    std::vector<SceneObject*> parts;
    // Includes hidden parts, since the pictures looked for are usually switched off at that
    // moment.
    for (const UiRect* part : view.Object()->AllBelow<UiRect>(Among::All))
        if (SameIgnoringCase(part->Owner().Parent()->Name(), group)) parts.push_back(&part->Owner());
    return parts;
}

/// With whatever it hangs on, which may be a picture that was hidden too.
void ShowIn(const LayoutView& view, std::string_view group, std::string_view image) {
    for (SceneObject* shown : PartsOf(view, group))
        if (SameIgnoringCase(shown->Name(), image))
            for (; shown != view.Object(); shown = shown->Parent()) shown->SetActive(true);
}

// Each length of number has its own containers: 345 uses base_num_100, 010 and 001, and 42 uses
// base_num_10 and 01. A single digit such as 7 stands in base_num_010, the middle of the three.
void ShowDigits(const LayoutView& view, std::uint32_t count) {
    if (count >= 100) {
        ShowIn(view, "base_num_100", Numbered(count / 100));
        ShowIn(view, "base_num_010", Numbered(count / 10 % 10));
        ShowIn(view, "base_num_001", Numbered(count % 10));
    } else if (count >= 10) {
        ShowIn(view, "base_num_10", Numbered(count / 10));
        ShowIn(view, "base_num_01", Numbered(count % 10));
    } else {
        ShowIn(view, "base_num_010", Numbered(count));
    }
}

// The count must be at least 1, as it indexes the table from there. Beyond 10, the counts 20 and
// 50 have titles of their own; the others give img_legendary below 100 and img_unstoppable from
// there on. A 20 without a known nation also gives img_legendary.
const char* TitleImage(std::uint32_t count, std::uint8_t nation) {
    constexpr const char* first[] = {
        "img_first_kill", "img_double_kill", "img_multi_kill",  "img_diamond_kill",  "img_emerald_kill",
        "img_dominating", "img_ruby_kill",   "img_olvine_kill", "img_sapphire_kill", "img_legend_kill"};
    if (count <= 10) return first[count - 1];
    if (count == 20 && (nation == 1 || nation == 2))
        return nation == 1 ? "img_dorvak_hero" : "img_aurenth_hero";
    return count == 50 ? "img_Legendary_hero" : count < 100 ? "img_legendary" : "img_unstoppable";
}

void HideWhenOver(const std::unique_ptr<LayoutView>& view, float hideAt) {
    // Unscaled time runs on even when the game's time is slowed or stopped.
    if (view && Clock::UnscaledTime() >= hideAt) view->Object()->SetActive(false);
}

}  // namespace

// ---- Streaks

ZoKillStreakBanner::ZoKillStreakBanner() = default;
// Defined here, where layout_view.h is included, because deleting the view needs its complete
// type.
ZoKillStreakBanner::~ZoKillStreakBanner() = default;

void ZoKillStreakBanner::Bind(TarrowOnlineSession& session) {
    Listen(session.Chat().OnKillStreak,
           [this](std::uint8_t kind, std::uint32_t count, const std::string& name, std::uint8_t nation) {
               // Does not wait for the assist banner, whose own view may fail to build.
               if (kind == Assist) Hide();
               if (kind == Streak && view_) Show(std::min(count, HighestCount), name, nation);
           });
}

/// With its world, so that the first kill does not wait for its many pictures.
void ZoKillStreakBanner::OnCreated() {
    constexpr const char* Resource = "UI/ZO/re_killcount";
    auto* canvas = Owner().GetAbove<Canvas>(Among::All);
    if (!canvas || !ZoContentResources::Load<DataAsset>(Resource))
        return Log::Warn("ZOMOBILE_KILLCOUNT: re_killcount.bytes yok");
    try {
        const ZoUif::Node layout = ZoUif::Open(Resource);
        // The banner takes 35 percent of the canvas width, within limits: a canvas of 1280 and a
        // layout of 400 give 448 / 400 = 1.12. Layouts narrower than 280 are treated as 280.
        const float scale =
            Clamp(canvas->Root().Size().x * 0.35f / float(std::max(layout.rect.width, 280)), 0.7f, 1.4f);
        LayoutStyle style{.scale = Vec2(scale), .cut = SpriteCut::Exact, .mayLackPictures = true};
        // Nothing in the banner may catch touches meant for the game beneath. Texts start hidden,
        // and Show switches on the name when it is wanted.
        style.finish = [scale](const ZoUif::Node& node, SceneObject& object) {
            if (auto* graphic = object.Get<Graphic>()) graphic->SetTakesTouches(false);
            if (node.type != ZoUif::NodeType::String) return;
            object.Get<Label>()->SetStyle({.size = std::max(14.0f, RoundEven(16 * scale))});
            object.SetActive(false);
        };
        view_ = std::make_unique<LayoutView>(layout, canvas->Root(), style);
    } catch (const std::exception& error) {
        // view_ stays null, and streak notices are then ignored.
        return Log::Warn("ZOMOBILE_KILLCOUNT_UIF: {}", error.what());
    }
    view_->Object()->SetName("ZoKillCount_re_killcount");
    Hide();
}

void ZoKillStreakBanner::Show(std::uint32_t count, const std::string& name, std::uint8_t nation) {
    SceneObject& banner = *view_->Object();
    // Round numbers are also told of others; they do not push the player's own streak away.
    const bool milestone = count % 10 == 0;
    // While a 7 is showing, a 20 is dropped; while a 20 is showing, a 30 replaces it, and so does
    // any count that is not round.
    if (banner.Active() && Clock::UnscaledTime() < hideAt_ && milestone && lastKillCount_ % 10 != 0) return;
    lastKillCount_ = count;
    if (count == 0) return Hide();

    // Clears the last notice. This also hides pictures that contain others, which is why ShowIn
    // has to switch on the parents again.
    for (Image* image : banner.AllBelow<Image>(Among::All)) image->Owner().SetActive(false);
    ShowDigits(*view_, count);
    // Counts 1 to 11 use img_0 to img_10, and everything above uses img_12.
    ShowIn(*view_, "Base_Icon", Numbered(count <= 11 ? count - 1 : 12));
    // So 1 and 2 give img_0, 3 to 9 img_3, 10 img_4, further round numbers img_6, and the rest
    // img_5.
    ShowIn(*view_, "Base_kill",
           Numbered(count == 10  ? 4
                    : milestone  ? 6
                    : count <= 2 ? 0
                    : count <= 9 ? 3
                                 : 5));
    ShowIn(*view_, "Base_Msg", TitleImage(count, nation));
    view_->Text("str_Id", name);
    // The name is shown for round numbers only, as these may be about someone else.
    view_->Active("str_Id", milestone);

    // The offset is a share of a height of 768, so it moves with the screen: a parent 1152 high
    // gives 426.
    const float height = UiRect::Of(*banner.Parent())->Height();
    view_->Root().SetPlace(
        {.pivot = Corner::Top, .position = {0, height * 284 / 768}, .size = view_->Root().Size()});
    // Below an assist that is still told.
    if (const UiRect* assist = ZoAssistCountBanner::Seen()) {
        const UiRect& canvas = view_->Root().InCanvas()->Root().Rectangle();
        // How far the banner's upper edge reaches above the lower edge of the assist: 500 against
        // 460 moves it down by 40. A negative result means there is already a gap, and nothing
        // moves.
        const float over = canvas.AreaOf(view_->Root()).Max().y - canvas.AreaOf(*assist).y;
        view_->Root().SetPosition(view_->Root().Position() - Vec2(0, std::max(over, 0.0f)));
    }
    ShowInFront(banner);
    hideAt_ = Clock::UnscaledTime() + ShowSeconds;
}

void ZoKillStreakBanner::Hide() {
    if (view_) view_->Object()->SetActive(false);
}

// Lets the assist banner hide this one without holding a pointer to it.
void ZoKillStreakBanner::HideNow() {
    if (auto* banner = ZoClientContext::Find<ZoKillStreakBanner>()) banner->Hide();
}

void ZoKillStreakBanner::OnFrame() { HideWhenOver(view_, hideAt_); }

// ---- Assists

ZoAssistCountBanner::ZoAssistCountBanner() = default;
ZoAssistCountBanner::~ZoAssistCountBanner() = default;

// Null when there is no such banner, when it has not been built yet, or while it is hidden.
const UiRect* ZoAssistCountBanner::Seen() {
    const auto* banner = ZoClientContext::Find<ZoAssistCountBanner>();
    return banner && banner->view_ && banner->view_->Object()->Active() ? &banner->view_->Root() : nullptr;
}

void ZoAssistCountBanner::Bind(TarrowOnlineSession& session) {
    Listen(session.Chat().OnKillStreak,
           [this](std::uint8_t kind, std::uint32_t count, const std::string&, std::uint8_t grade) {
               // Build goes first, so Show can use view_ without a test. For assists the last
               // value of the event is read as a grade, not as a nation.
               if (kind == Assist && Build()) Show(std::min(count, HighestCount), grade);
           });
}

// Builds the view at the first assist and keeps it. After a failure view_ is still null, so the
// next assist tries again.
bool ZoAssistCountBanner::Build() {
    if (view_) return true;
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return false;
    try {
        // The inner attempt falls back to a second layout with its own textures; only if that
        // fails too does the outer handler give up.
        try {
            view_ = std::make_unique<LayoutView>("UI/ZO/re_assistcount", *canvas);
        } catch (const DataError&) {
            view_ = std::make_unique<LayoutView>("UI/FarholtZO/Menu/ak_re_assistcount", *canvas,
                                                 LayoutStyle{.textures = "UI/FarholtZO/Menu/"});
        }
    } catch (const DataError& error) {
        return Log::Warn("ZOMOBILE_ASSISTCOUNT_UIF: {}", error.what()), false;
    }
    UiRect& root = view_->Root();
    const Vec2 screen = canvas->Size();
    // Stands 100 below the top, or less on a screen lower than 768: a height of 576 gives 75.
    root.SetPlace(Place::At(Corner::Top, {0, -100 * std::min(1.0f, screen.y / 768)}, root.Size()));
    // Only ever shrinks, leaving 8 units of the width free: a layout of 400 on a screen of 308
    // gets 0.75.
    root.SetScale(std::min(1.0f, (screen.x - 8) / root.Width()));
    ZoUiCanvas::PlaceWindowAboveHotbar(root);
    root.Owner().SetActive(false);
    return true;
}

void ZoAssistCountBanner::Show(std::uint32_t count, std::uint8_t grade) {
    constexpr int Grades = 4;
    // A count of zero reports the end of the series, so the banner goes and a line of text is
    // written instead.
    if (count == 0) {
        view_->Object()->SetActive(false);
        return ZoInformationBox::Write("Assist count has been reset.", 0xADFF2F);
    }
    // Only the grade and the digits change between notices; the other pictures stay as the layout
    // has them.
    for (const char* group :
         {"base_grade", "base_num_01", "base_num_10", "base_num_001", "base_num_010", "base_num_100"})
        for (SceneObject* part : PartsOf(*view_, group)) part->SetActive(false);
    ShowDigits(*view_, count);
    // The pictures are numbered the other way round: grade 1 shows img_grage_3 and grade 4
    // img_grage_0. Any other grade shows none.
    if (grade >= 1 && grade <= Grades)
        ShowIn(*view_, "base_grade", "img_grage_" + std::to_string(Grades - grade));
    ZoKillStreakBanner::HideNow();
    ShowInFront(*view_->Object());
    hideAt_ = Clock::UnscaledTime() + ShowSeconds;
}

void ZoAssistCountBanner::OnFrame() { HideWhenOver(view_, hideAt_); }

}  // namespace ZoMobile
