/*
 * Builds and feeds the panel with life, mana, burning level, name, level and location of the own
 * character. OnCreated builds it once from a layout trimmed to what this panel uses, and OnFrame
 * then keeps it up to date. Life and mana come through the listeners set in BindStats, while the
 * rest is read from the session in each frame and mostly written just when it changed. life_,
 * mana_ and burning_ hold the shares, and Tick moves their pictures. If building fails, view_
 * stays empty and the panel is left out.
 */
#include "hud/state/state_bar.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>
#include <utility>

#include "actors/character_stats.h"
#include "actors/local_player.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "content/client_profile.h"
#include "core/client_instance.h"
#include "core/multi_client.h"
#include "engine/platform/device.h"
#include "hud/classic/experience_1098.h"
#include "hud/classic/taskbar_1098.h"
#include "hud/hud_layout.h"
#include "hud/share.h"
#include "hud/zone_names.h"
#include "net/website_settings.h"
#include "session/self/burning.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "ui/hud_place.h"

namespace ZoMobile {

namespace {

struct Ailment {
    int bit;  ///< of the server's mask
    std::string_view bar;
};
// Each bit is a position counted from 0: a mask of 10 has bits 1 and 3 set, which choose
// progress_HP_lasting and progress_HP_slow.
constexpr Ailment ailments[] = {
    {1, "progress_HP_lasting"}, {2, "progress_HP_drop"}, {3, "progress_HP_slow"}, {5, "progress_HP_undead"}};

/// Layouts may also have buttons, lists and empty pictures, which have no part in this panel.
bool Shows(const ZoUif::Node& node) {
    using enum ZoUif::NodeType;
    if (node.type == Image) return !node.texture.empty() && node.rect.width >= 1 && node.rect.height >= 1;
    return node.type == Base || node.type == Progress || node.type == String;
}

/// A bar is its empty track and one filling, whatever else a layout has in it.
void KeepBars(ZoUif::Node& node) {
    using enum ZoUif::NodeType;
    constexpr std::uint32_t Fill = 1;
    bool known[Fill + 1] = {};
    // Children of a Base node all stay, and nodes that are neither Base nor Progress lose theirs.
    // In a Progress node the first image with `reserved` 0 and the first with 1 remain. The order
    // of the tests matters: `reserved` is checked against Fill before it serves as an index into
    // `known`.
    std::erase_if(node.children, [&](const ZoUif::Node& child) {
        return node.type != Base && (node.type != Progress || child.type != Image || child.reserved > Fill ||
                                     std::exchange(known[child.reserved], true));
    });
    std::ranges::for_each(node.children, KeepBars);
}

std::unique_ptr<LayoutView> MakeView(Parent parent, float scale) {
    static constexpr std::string_view unused[] = {"text_level_id", "text_cordinate", "text_fps",
                                                  "text_ping",     "Text_ExpP",      "progress_Rexp"};
    const bool classic = ZoClientProfile::Is1098;
    LayoutStyle style;
    if (classic) style.textures = ZoClientProfile::Ui1098Root;
    style.skip = [classic](const ZoUif::Node& node) {
        auto named = [&](std::string_view id) { return SameIgnoringCase(id, node.id); };
        return !Shows(node) || (classic && std::ranges::any_of(unused, named));
    };
    ZoUif::Node layout = ZoUif::Open(classic ? NationLayout1098("hpbar") : "UI/ZO/re_hpbar");
    // Starts below the root, so the root's own children are kept whatever its type.
    std::ranges::for_each(layout.children, KeepBars);
    return MakeHudLayout(layout, parent, scale, style);
}

}  // namespace

ZoStateBar::ZoStateBar() = default;
ZoStateBar::~ZoStateBar() = default;

// ---- Building

void ZoStateBar::OnCreated() {
    try {
        Build();
    } catch (const std::exception& error) {
        // A broken layout costs just this panel; the methods that follow check view_ or are
        // reached after such a check.
        Log::Warn("ZOMOBILE_STATEBAR: {}", error.what());
        view_ = nullptr;
    }
}

void ZoStateBar::Build() {
    view_ = MakeView(*this, Scale);
    UiRect& panel = view_->Root();
    panel.Owner().SetName("ZoStateBar");
    panel.SetPlace(Place::At(Corner::TopLeft, {0, 0}, Vec2(277, 110) * Scale));
    StandOnHud(panel, HudPlace::StateBar);
    MakeBold(*view_, {"Text_HP", "Text_MSP", "text_level_id"});
    view_->Click("text_level_id", [] { ZoMultiClient::ToggleAccounts(); });
    if (auto* name = view_->Get<Label>("text_level_id")) name->SetTouchMargin(8);

    // Picture 1 is the filling and picture 0 the track.
    life_ = view_->Part("progress_HP").Picture(1);
    mana_ = view_->Part("Progress_msp").Picture(1);
    PrepareAilments();
    burning_ = view_->Part("Progress_burning").Picture(1);
    // A SlidingFill aims at a full bar by default, so this one is emptied until a level is known.
    burning_.Set(0);
    view_->Text("Text_burning", "");
    AddWebsite();

    for (const char* replaced : {"HPBar_BG", "MPBar_BG", "ExitButton"})
        if (SceneObject* piece = Owner().Child(replaced)) piece->SetActive(false);

    // The icons are built before the content moves so that they move along with it, and the width
    // is taken last, from where they end up.
    icons_.Build(*view_);
    MoveContentToCorner();
    panel.SetWidth(std::max(panel.Width(), icons_.Right()));
    if (!ZoClientProfile::Is1098) return;
    if (const auto& session = GameSession::Current().ActiveSession())
        panel.Owner().Add<Experience1098>().Bind(*view_, *session);
    ZoHpMenu1098::Attach(panel, Scale);
}

/// Their fillings lie on the track of the plain one and below its numbers, wherever the layout has them.
void ZoStateBar::PrepareAilments() {
    const SceneObject* plain = view_->Element("progress_HP");
    for (const Ailment& ailment : ailments) {
        const LayoutPart bar = view_->Part(ailment.bar);
        if (!bar.Object()) continue;
        // The ailment bars lie over the plain one, whose own track already shows.
        if (Image* track = bar.Picture(0)) track->SetEnabled(false);
        if (plain && plain->Parent() == bar.Object()->Parent()) {
            bar.Object()->SetSiblingIndex(-1);
            // The plain bar's index is read after the first call has moved this one, because
            // taking away a sibling in front of it changes that index.
            bar.Object()->SetSiblingIndex(plain->SiblingIndex() + 1);
        }
        // ShowStatus makes it active when its turn comes.
        bar.Object()->SetActive(false);
    }
}

void ZoStateBar::AddWebsite() {
    // The bar was there for something else once; now it carries the game's address.
    view_->Text("Text_VP", "");
    Image* fill = view_->Part("progress_VP").Picture(1);
    if (!fill) return;
    // The filling is switched off, but its rectangle still tells where the address belongs.
    fill->Owner().SetActive(false);
    const std::string address = WebsiteSettings::Read().brandAddress;
    view_->Active("progress_VP", !address.empty());
    UiRect& panel = view_->Root();
    const Rect area = panel.AreaOf(fill->Rectangle());
    // Both corners are measured from the panel's upper left one, so y is zero or negative for what
    // lies inside.
    const Vec2 corner{area.x - panel.Area().x, area.Max().y - panel.Area().Max().y};
    AddOutline(AddLabel(panel, "text_site", Place::At(Corner::TopLeft, corner, area.Size()), address,
                        {.size = Clamp(RoundEven(0.72f * area.height), 10.0f, 24.0f),
                         .color = {1, 0.82f, 0.42f, 1},
                         .align = Corner::Center,
                         .bold = true,
                         .wrap = false}));
}

void ZoStateBar::MoveContentToCorner() {
    UiRect& panel = view_->Root();
    // Starts beyond any real place, so the first visible graphic replaces both values. Left and
    // top may come from different graphics.
    Vec2 corner{1e9f, -1e9f};  // left, top
    for (Graphic* graphic : panel.Owner().AllBelow<Graphic>()) {
        const auto* image = dynamic_cast<const Image*>(graphic);
        // What cannot be seen must not hold the content away from the corner: inactive or nearly
        // transparent graphics and images without a sprite.
        if (!graphic->Running() || graphic->GetColor().a < 0.02f || (image && !image->GetSprite())) continue;
        const Rect area = panel.AreaOf(graphic->Rectangle());
        corner = {std::min(corner.x, area.x), std::max(corner.y, area.Max().y)};
    }
    const Vec2 off = corner - Vec2(panel.Area().x, panel.Area().Max().y);
    // The first test means that nothing visible was found; the second skips shifts of less than
    // half a unit.
    if (corner.x > 1e8f || glm::dot(off, off) < 0.25f) return;
    // With the content 12 right of the edge and 5 below the top, `off` is (12, -5), and taking it
    // away moves each child 12 left and 5 up.
    for (SceneObject* child : panel.Owner().Children())
        UiRect::Of(*child)->SetPosition(UiRect::Of(*child)->Position() - off);
}

// Answers for the bar of the current client, and with null when it has none.
UiRect* ZoStateBar::FpsRect() {
    const auto* bar = ZoClientInstance<ZoStateBar>::Current();
    return bar ? bar->icons_.Readout() : nullptr;
}
UiRect* ZoStateBar::ReporterRect() {
    const auto* bar = ZoClientInstance<ZoStateBar>::Current();
    return bar ? bar->icons_.Last() : nullptr;
}
void ZoStateBar::ShowUnread(int total) {
    if (auto* bar = ZoClientInstance<ZoStateBar>::Current()) bar->icons_.ShowUnread(total);
}

// ---- Following

void ZoStateBar::OnFrame() {
    // Comes before the check of view_, so the burning level is asked for even when the panel could
    // not be built.
    ShowBurning();
    if (!view_) return;
    StayInSight();
    if (!stats_) BindStats();
    life_.Tick(Clock::FrameTime());
    mana_.Tick(Clock::FrameTime());
    ShowStatus();
    ShowIdentity();
    ShowLocation();
    icons_.Tick();
}

void ZoStateBar::StayInSight() {
    const Device& device = Device::Current();
    const Rect safe = device.SafeArea();
    // Moves the panel just when the safe area has changed, and not in every frame.
    if (safe == std::exchange(safeArea_, safe)) return;
    // Screen pixels from the upper left corner, turned into canvas units by the factor. A safe
    // area ending 40 below the top gives -40, or -20 at a factor of 2.
    const Vec2 corner{safe.x, safe.Max().y - device.screenSize.y};
    view_->Root().SetPosition(corner / view_->Root().InCanvas()->Factor());
}

// OnFrame calls this while stats_ is empty, since the character can appear later than the panel.
void ZoStateBar::BindStats() {
    const LocalPlayer* player = LocalPlayer::Find();
    stats_ = player ? player->Owner().Get<CharacterStats>() : nullptr;
    if (!stats_) return;
    Listen(stats_->OnHPChanged, [this](int now, int most) { ShowLife(now, most); });
    Listen(stats_->OnMPChanged, [this](int now, int most) { ShowMana(now, most); });
    // The listeners tell of changes, so the present values are shown once by hand.
    ShowLife(stats_->CurrentHP(), stats_->MaxHP());
    ShowMana(stats_->CurrentMP(), stats_->MaxMP());
}

void ZoStateBar::ShowLife(int now, int most) {
    // 300 of 1200 gives 0.25. With no maximum yet, Share gives 0 and avoids a division by zero.
    life_.Follow(Share(now, most));
    view_->Text("Text_HP", std::to_string(now) + " / " + std::to_string(most));
}

void ZoStateBar::ShowMana(int now, int most) {
    mana_.Follow(Share(now, most));
    view_->Text("Text_MSP", std::to_string(now) + " / " + std::to_string(most));
}

void ZoStateBar::ShowStatus() {
    const auto& session = GameSession::Current().ActiveSession();
    // The dead show no ailment, whatever the mask says.
    const int mask = session && stats_ && stats_->IsAlive() ? session->Self().SelfStatusMask() : 0;
    // Several take turns of a second.
    std::array<std::string_view, std::size(ailments)> bars;
    std::size_t count = 0;
    for (const Ailment& ailment : ailments)
        if (mask >> ailment.bit & 1 && view_->Element(ailment.bar)) bars[count++] = ailment.bar;
    // With two ailments, second 10 shows the first and second 11 the other. The test for zero must
    // come first, as the remainder by 0 is undefined.
    const std::string_view chosen =
        count == 0 ? "" : bars[static_cast<std::size_t>(Clock::RealSeconds()) % count];
    Image* plain = life_.Fill();
    if (!plain) return;
    if (chosen != status_) {
        if (!status_.empty()) view_->Active(status_, false);
        if (!chosen.empty()) view_->Active(chosen, true);
        // The plain filling is hidden but still moved by life_, so its amount can be copied to the
        // chosen bar below.
        plain->SetEnabled(chosen.empty());
        status_ = chosen;
    }
    if (Image* fill = chosen.empty() ? nullptr : view_->Part(chosen).Picture(1))
        fill->SetAmount(plain->Amount());
}

void ZoStateBar::ShowIdentity() {
    const GameSession& client = GameSession::Current();
    const auto& session = client.ActiveSession();
    const int level = session && session->Self().HasSelfInfo() ? session->Self().SelfInfo().Level : 0;
    // Builds the text again just when level or name differ. A level of 0 stands for unknown and
    // leaves out the prefix.
    if (level == level_ && client.CharacterName == name_) return;
    level_ = level;
    name_ = client.CharacterName;
    view_->Text("text_level_id", (level > 0 ? "Sv: " + std::to_string(level) + " " : "") + name_);
}

void ZoStateBar::ShowBurning() {
    burning_.Tick(Clock::FrameTime());
    const auto& session = GameSession::Current().ActiveSession();
    if (!session) return;
    session->Burning().RequestBurningInfo();
    const int level = session->Burning().BurningLevel();
    // view_ is tested first, so a level counts as shown just when there is a panel to show it.
    if (!view_ || level == std::exchange(shownBurning_, level)) return;
    burning_.Follow(Share(level, BurningFamily::HighestLevel));
    view_->Text("Text_burning", level == 0                             ? ""
                                : level == BurningFamily::HighestLevel ? "Lv Max"
                                                                       : "Lv " + std::to_string(level));
}

void ZoStateBar::ShowLocation() {
    const double now = Clock::RealSeconds();
    const auto& session = GameSession::Current().ActiveSession();
    const LocalPlayer* player = LocalPlayer::Find();
    // locationAt_ moves on just when the text is written, so the first text comes as soon as
    // session and player are there, and then twice a second.
    if (now < locationAt_ || !session || !player) return;
    locationAt_ = now + 0.5;
    if (!location_) {
        // Made on first use, after MoveContentToCorner has run, so it neither counts there nor
        // gets shifted. The negative y puts it slightly below the panel's lower edge.
        location_ = &AddLabel(view_->Root(), "text_location",
                              Place::At(Corner::BottomLeft, {16.5f, -3.3f}, {363, 19.8f}), "",
                              {.size = 16, .align = Corner::Left, .bold = true, .wrap = false});
        AddOutline(*location_);
    }
    const Vec3 at = player->Owner().Position();
    location_->SetText(ZoneName(session->Zones().SelectedZone()) + " " + std::to_string(RoundToInt(at.x)) +
                       ", " + std::to_string(RoundToInt(at.z)));
}

}  // namespace ZoMobile
