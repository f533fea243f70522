/*
 * Builds the loading picture out of canvas elements and keeps it up to date. The constructor makes
 * the layers, background first, with place, tip and status still empty, and hides the result. The
 * Show methods write into the kept elements; Animate, called once a frame, lays the parts out for
 * the current safe area and moves the art, sheen and spinner. Progress is not timed here: the
 * caller decides how far the bar stands, and through SetAlpha how visible the whole is.
 */
#include "login/loading/loading_picture.h"

#include <cmath>
#include <random>

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "content/content_resources.h"
#include "engine/canvas/elements.h"
#include "engine/canvas/safe_area.h"
#include "engine/draw/painted_texture.h"
#include "login/loading/loading_places.h"
#include "login/painted_parts.h"
#include "net/website_settings.h"
#include "ui/farholt_theme.h"

namespace ZoMobile {

// The canvas is always 900 units high.
static constexpr Vec2 ReferenceSize{1600, 900};
// In canvas units. With the height fixed at 900, a 9:16 screen is about 506 wide and so compact, a
// 16:9 one is 1600 wide.
static constexpr float CompactWidth = 800;
// The art changes at most 12 times a second; sheen and spinner move at most 30 times, however fast
// the frames come.
static constexpr double ArtFrameSeconds = 1.0 / 12, MoveSeconds = 1.0 / 30;

static constexpr Color Gold = Rgb(0xE8C283), Ivory = Rgb(0xF7F0E4), Muted = Rgb(0xABB3BF);

static const std::string Tips[] = {
    "Grestan Land'de yalnız dolaşma; partiyle hareket etmek hayatta kalma şansını artırır.",
    "Upgrade yaparken item yanarsa geri alma teklifi çıkabilir; süresi dolmadan karar ver.",
    "Hesaplar düğmesinden aynı anda 3 hesaba kadar oynayabilirsin.",
    "Genie açıkken karakterin sen başka hesaptayken de avlanmaya devam eder.",
    "Kral ve klan bonusları online üye sayısına göre değişir.",
    "Pazarda satış yaparken fiyatları iki kez kontrol et.",
    "Can iksirlerini hızlı tuşlara koymak savaşta saniyeler kazandırır.",
    "Askeri rütbe puanın sezon sonunda ödüllere dönüşür.",
};

static TextStyle Text(float size, Color color, Vec2 align) {
    return {.size = size, .color = color, .align = align, .cut = true, .font = FarholtTheme::Inter()};
}

/// Across the parent, between two heights from its lower edge.
static Place Strip(float left, float low, float right, float high) {
    return Place::Between({0, 0}, {1, 0}, {left, low}, {right, high});
}

/// Dark behind the texts, nearly clear in the middle.
static Ref<Texture> Shade() {
    auto smooth = [](float x) {
        x = Clamp01(x);
        return x * x * (3 - 2 * x);
    };
    return PaintTexture(32, 128, [smooth](Vec2 pixel) {
        // In the middle columns alpha is about 0.94 up to v = 0.04, falls to 0 at 0.55, stays
        // there until 0.76 and rises to 0.28 at 1. The sides add up to 0.12, which can pass 1
        // (0.94 + 0.12), hence the clamp below.
        float v = pixel.y / 127, c = pixel.x / 31 * 2 - 1;
        float alpha =
            0.12f * c * c + 0.94f * (1 - smooth((v - 0.04f) / 0.51f)) + 0.28f * smooth((v - 0.76f) / 0.24f);
        return Color(0.018f, 0.027f, 0.044f, Clamp01(alpha));
    });
}

// ---- Building

LoadingPicture::LoadingPicture(SceneObject& parent)
    : canvas_(&Canvas::Make("Loading", 32000, {.reference = ReferenceSize, .match = 1})) {
    canvas_->Owner().SetParent(&parent);
    group_ = &canvas_->Owner().Add<UiGroup>();
    // The order matters: BuildBehind makes safe_, to which the panel and the tip are attached, and
    // BuildPanel makes panel_, which holds the milestones.
    BuildBehind();
    BuildPanel();
    BuildMilestones();
    BuildTip();
    SetAlpha(0);
}

void LoadingPicture::BuildBehind() {
    AddImage(*canvas_, "Input shield", Place::Fill(), {.color = Rgb(0x06090F), .touch = true});
    art_ = &AddTexture(*canvas_, "Sarvenn world", Place::Cover(16.0f / 9), nullptr);
    AddTexture(*canvas_, "Cinematic shade", Place::Fill(), Shade());
    // Texts and panel hang below this element, while art and shade lie on the canvas itself and so
    // fill the whole screen.
    safe_ = &AddElement(*canvas_, "Safe area", Place::Fill());

    auto wordmark = ZoContentResources::Load<Texture>("UI/Loading/Premium/sarvenn-wordmark");
    brand_ = &AddElement(*safe_, "Website brand", Place::At(Corner::TopLeft, {0, 0}, {300, 100}));
    if (wordmark) {
        // Arrange derives the height of the brand from this ratio; without a wordmark the default
        // of 3 makes 300 units wide 100 high.
        brandAspect_ = wordmark->Size().x / wordmark->Size().y;
        AddTexture(*brand_, "Wordmark", Place::Fill(), wordmark);
    } else {
        TextStyle style = Text(50, Gold, Corner::Left);
        style.font = FarholtTheme::Cinzel();
        AddLabel(*brand_, "Brand fallback", Place::Fill(), "Sarvenn", style);
    }
    world_ =
        &AddLabel(*safe_, "World label", Place::Fill(), "SARVENN DÜNYASI", Text(13, Ivory, Corner::TopRight));
}

void LoadingPicture::BuildPanel() {
    panel_ = &AddElement(*safe_, "Travel information", Place::At(Corner::Bottom, {0, 0}, {0, 0}));
    TextStyle title = Text(54, Ivory, Corner::BottomLeft);
    title.font = FarholtTheme::Cinzel();
    title.smallestSize = 24;
    title_ = &AddLabel(*panel_, "Destination", Place::Fill(), "", title);
    title_->Owner().Add<Shadow>().Set({0, 0, 0, 0.5f}, {1, -2});
    region_ = &AddLabel(*panel_, "Region", Strip(2, 138, 0, 169), "", Text(18, Gold, Corner::Left));
    TextStyle status = Text(19, Ivory, Corner::Left);
    status.smallestSize = 13;
    status_ = &AddLabel(*panel_, "Current operation", Strip(30, 92, -95, 135), "", status);
    percent_ = &AddLabel(*panel_, "Progress", Place::Between({1, 0}, {1, 0}, {-92, 94}, {0, 133}), "",
                         Text(31, Gold, Corner::Right));

    Image& rail = AddImage(*panel_, "Gold rail", Strip(0, 72, 0, 85), {.color = Rgb(0x896F41, 220.0f / 255)});
    // Inset by 2 units, so the rail shows around the track as a thin border.
    Image& track = AddImage(rail, "Progress track", Place::Fill(2), {.color = Rgb(0x04070C)});
    // Both anchors start at the left edge, so the bar has no width until ShowProgress moves the
    // right one.
    auto& fill = AddTexture(track, "Completed progress", Place::Between({0, 0}, {0, 1}),
                            PaintGradient(Rgb(0xAC7830), Rgb(0xFAE1B1)));
    // The sheen is a child of the bar and runs past both its ends; the clip cuts it off there.
    fill.Owner().Add<Clip>();
    fill_ = &fill.Rectangle();
    sheen_ = &AddTexture(fill, "Metallic sheen",
                         {.anchorMin = {0, 0}, .anchorMax = {0, 1}, .position = {0, 0}, .size = {100, 0}},
                         PaintSheen())
                  .Rectangle();
    TextureImage& spinner = AddTexture(*panel_, "Activity indicator",
                                       Place::Between({0, 0}, {0, 0}, {0, 105}, {18, 123}), PaintSpinner());
    spinner.SetColor(Gold);
    spinner_ = &spinner.Rectangle();
}

void LoadingPicture::BuildMilestones() {
    static const std::string names[] = {"01  PAKET", "02  HARİTA", "03  KARAKTER", "04  ÇEVRE"};
    milestones_ = &AddElement(*panel_, "Loading milestones", Strip(0, 24, 0, 53));
    for (std::size_t i = 0; i < steps_.size(); ++i) {
        // Each step takes a quarter of the width and ends 12 units early to keep a gap, except the
        // last, which reaches the edge.
        float left = static_cast<float>(i) * 0.25f, gap = i + 1 < steps_.size() ? -12 : 0;
        UiRect& step = AddElement(*milestones_, "Milestone " + std::to_string(i),
                                  Place::Between({left, 0}, {left + 0.25f, 1}, {0, 0}, {gap, 0}));
        steps_[i].label = &AddLabel(step, "Label", Place::Fill(), names[i], Text(12, Muted, Corner::Left));
        steps_[i].rule = &AddImage(step, "Milestone rule", Strip(0, 0, 0, 1), {.color = Muted});
    }
}

void LoadingPicture::BuildTip() {
    tipBox_ = &AddElement(*safe_, "Travel tip", Place::Fill());
    AddLabel(*tipBox_, "Tip caption", Place::Between({0, 0}, {0, 1}, {0, 0}, {62, 0}), "İPUCU",
             Text(12, Gold, Corner::TopLeft));
    tip_ = &AddLabel(*tipBox_, "Tip", Place::Fill(66, 0, 0, 0), "", Text(14, Muted, Corner::TopLeft));
    std::string address = UpperInvariant(WebsiteSettings::Read().brandAddress);
    signature_ = &AddLabel(*safe_, "Brand signature", Place::Fill(),
                           address.empty() ? "QUORLEN" : address + "  /  QUORLEN",
                           Text(11, Muted, Corner::BottomRight));
}

/// Narrow screens have smaller texts and a taller panel.
void LoadingPicture::Arrange() {
    safe_->SetPlace(SafeAreaPlace());
    // Animate comes here each frame, but the layout is only redone when the size of the safe area
    // has changed. The starting value of zero lets the first real size through.
    if (safe_->Size() == arrangedFor_) return;
    arrangedFor_ = safe_->Size();
    bool compact = safe_->Width() < CompactWidth;
    float margin = compact ? 24 : 56, brandWidth = compact ? 240 : 300;

    brand_->SetPlace(Place::At(Corner::TopLeft, {margin, -32}, {brandWidth, brandWidth / brandAspect_}));
    world_->Owner().SetActive(!compact);
    world_->Rectangle().SetPlace(Place::Between({0, 1}, {1, 1}, {margin, -58}, {-margin, -34}));
    // At 1600 units the width would be 1488 and is held at 1280; at 506 the compact margins leave
    // 458.
    panel_->SetPlace(Place::At(Corner::Bottom, {0, compact ? 135 : 100},
                               {Clamp(safe_->Width() - 2 * margin, 160.0f, 1280.0f), compact ? 284 : 260}));
    title_->Rectangle().SetPlace(Strip(0, 170, 0, compact ? 280 : 254));
    title_->SetFontSize(compact ? 43 : 54);
    status_->SetFontSize(compact ? 16 : 19);
    for (const Milestone& step : steps_) step.label->SetFontSize(compact ? 9 : 12);
    tipBox_->SetPlace(compact ? Strip(margin, 54, -margin, 111) : Strip(margin, 48, -margin, 82));
    tip_->SetFontSize(compact ? 13 : 14);
    signature_->Rectangle().SetPlace(Strip(margin, 18, -margin, 38));
}

// ---- Showing

void LoadingPicture::ShowPlace(const std::string& name, const std::string& region) {
    title_->SetText(TitleLetters(name));
    region_->SetText(region);
}

void LoadingPicture::ShowArt(const LoadingPlace& place) {
    static const Ref<Texture> none = PaintGradient({0.12f, 0.10f, 0.08f, 1}, {0.04f, 0.06f, 0.10f, 1});
    frames_ = place.Art();
    frame_ = 0;
    // Animate compares this with the time it is given, so its caller must pass the same clock,
    // RealSeconds.
    nextFrame_ = Clock::RealSeconds() + ArtFrameSeconds;
    art_->SetTexture(frames_.empty() ? none : frames_[0]);
    // The shape of the first frame counts for the whole sequence, as Animate only swaps the
    // texture; frames of another shape would be stretched.
    art_->Rectangle().SetPlace(
        Place::Cover(frames_.empty() ? 16.0f / 9 : frames_[0]->Size().x / frames_[0]->Size().y));
}

void LoadingPicture::ShowTip() {
    // Seeded once per run. Nothing remembers the last tip, so the same one can come twice in a
    // row.
    static std::minstd_rand random{std::random_device{}()};
    tip_->SetText(Tips[random() % std::size(Tips)]);
}

void LoadingPicture::ShowStatus(const std::string& status, bool failed) {
    status_->SetText(status);
    // The colour is set each time, so an ordinary status also clears the red of an earlier
    // failure.
    status_->SetColor(failed ? FarholtTheme::Error : Ivory);
}

void LoadingPicture::ShowProgress(float progress, ZoLoadingScreen::Stage stage, bool failed) {
    // The right anchor is the progress itself: 0.25 fills a quarter of the track at any panel
    // width.
    fill_->SetAnchors({0, 0}, {progress, 1});
    // The text is only rewritten when the whole percent changes, not in each frame of a slowly
    // growing bar.
    if (int percent = RoundToInt(progress * 100); percent != percentShown_) {
        percentShown_ = percent;
        percent_->SetText(std::to_string(percent) + "%");
    }
    if (stage == stageShown_ && failed == failureShown_) return;
    stageShown_ = stage;
    failureShown_ = failed;
    percent_->SetColor(failed ? FarholtTheme::Error : Gold);
    // An aborted load arrives here with the stage Done. Going on would light all the milestones,
    // so they keep the colours they had when it failed.
    if (failed) return;
    for (std::size_t i = 0; i < steps_.size(); ++i) {
        // Stages count from 0, so Bind (2) lights the first three milestones and Done (4) all
        // four.
        bool reached = static_cast<std::size_t>(stage) >= i;
        steps_[i].label->SetColor(reached ? Gold : Muted);
        steps_[i].rule->SetColor(reached ? Rgb(0xD3AD6A, 200.0f / 255) : Rgb(0x737E8F, 70.0f / 255));
    }
}

void LoadingPicture::SetAlpha(float alpha) {
    // At 0 the canvas is switched off altogether, so the unseen input shield is not left active
    // over the screen.
    canvas_->Owner().SetActive(alpha > 0);
    group_->SetAlpha(alpha);
}

void LoadingPicture::Animate(double now, bool busy) {
    Arrange();
    if (frames_.size() > 1 && now >= nextFrame_) {
        frame_ = (frame_ + 1) % frames_.size();
        art_->SetTexture(frames_[frame_]);
        // Counted from now and not from the missed time, so after a stall the art goes on with one
        // frame instead of racing to catch up.
        nextFrame_ = now + ArtFrameSeconds;
    }
    if (now < nextMove_) return;
    nextMove_ = now + MoveSeconds;
    sheen_->Owner().SetActive(busy);
    spinner_->Owner().SetActive(busy);
    // With a bar 340 units wide the way is 500 long: the sheen runs from -80 to 420 at 180 units a
    // second, then starts over. The remainder is taken in double before the cast, so the motion
    // stays smooth when the clock has grown large.
    sheen_->SetPosition({static_cast<float>(std::fmod(now * 180, fill_->Width() + 160)) - 80, 0});
    // 115 degrees a second; fmod keeps the sign, so the angle runs from 0 down towards -360.
    spinner_->SetTurn(static_cast<float>(std::fmod(now * -115, 360)));
}

}  // namespace ZoMobile
