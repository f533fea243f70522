/*
 * Builds and drives the screen shown while the game is patched and mounted. The constructor
 * creates the elements once, mostly without places; Arrange gives them places that suit the safe
 * area. Present and the Show methods translate a state into texts, bar and buttons through
 * SetTexts, SetFill, SetBusy and Offer. An Animation component on the canvas calls Animate on its
 * frames, which follows changes of size and moves the lights, reading busy_ and filled_ as those
 * setters left them. FadeOut ends the show, and the destructor removes the canvas.
 */
#include "login/patch/patch_view.h"

#include <cmath>

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "content/apk_version.h"
#include "content/content_resources.h"
#include "engine/canvas/elements.h"
#include "engine/canvas/safe_area.h"
#include "engine/draw/material.h"
#include "engine/draw/painted_texture.h"
#include "login/painted_parts.h"
#include "login/patch/patch_embers.h"

namespace ZoMobile {

static constexpr Color Gold = Rgb(0xE1BC74), Ivory = Rgb(0xF7EFDE), Muted = Rgb(0xA6B0BA);
static constexpr double MoveSeconds = 1.0 / 30;
static constexpr float FadeSeconds = 0.4f;

/// Turns and shines while the screen stands, also before its first frame of work.
class ZoPatchView::Animation final : public Component {
public:
    ZoPatchView* view = nullptr;
    void OnFrame() override { view->Animate(); }
};

// If the bold font is missing, the regular one takes its place.
static TextStyle Text(float size, Color color, bool bold, Vec2 align = Corner::Left) {
    auto font = bold ? AssetStore::Load<Font>("UI/FarholtZO/Fonts/Inter-SemiBold") : nullptr;
    if (!font) font = AssetStore::Load<Font>("UI/FarholtZO/Fonts/Inter-Regular");
    return {.size = size, .color = color, .align = align, .cut = true, .font = font};
}

/// Built into the app: here nothing else is there yet.
static Ref<Texture> OwnPicture(const std::string& path) {
    auto picture = AssetStore::Load<Texture>(path);
    if (!picture) Log::Error("PATCH_UI_ASSET_MISSING: {}", path);
    return picture;
}

static Ref<Texture> PaintMetal() {
    return PaintTexture(32, 16, [](Vec2 pixel) {
        // Two slopes with a step between them give a metal edge: light climbs from 0.3 to about
        // 0.74 over the lower eight rows, jumps to about 0.99 and falls back to 0.55 at the top.
        const float light = Clamp01(pixel.y < 8 ? pixel.y / 16 + 0.3f : (15 - pixel.y) / 16 + 0.55f);
        return glm::mix(Rgb(0x976322), Rgb(0xFFE09A), light);
    });
}

static Ref<Texture> PaintShine() {
    return PaintTexture(64, 4, [](Vec2 pixel) {
        // The third power keeps the light narrow: halfway to the edge only an eighth of its
        // strength is left.
        return Color(1, 1, 0.9f, 0.45f * std::pow(1 - std::abs(2 * pixel.x / 63 - 1), 3.0f));
    });
}

static Ref<Texture> PaintRing() {
    return PaintTexture(48, 48, [](Vec2 pixel) {
        constexpr float pi = std::numbers::pi_v<float>;
        const Vec2 at = pixel - 23.5f;
        // Full at 19 pixels from the middle and gone two pixels further in or out.
        const float band = Clamp01(1 - 0.5f * std::abs(glm::length(at) - 19));
        // The angle, shifted from -pi..pi to 0..1, becomes the opacity, so the ring fades along
        // its length and its turning can be seen.
        return Color(1, 1, 1, band * (std::atan2(at.y, at.x) + pi) / (2 * pi));
    });
}

/// A slanted band of light, "_Sweep" of the way across.
static Ref<Material> LogoSheen() {
    static const Shader& shader =
        Shader::Register({.name = "ZoMobile/PatchLogoShine",
                          .paths = {"UI/Patcher/PatchLogoShine"},
                          .properties = {{"_BaseMap", Ref<Texture>()}, {"_Sweep", -1.0f}},
                          .code = R"(vec4 Surface() {
             vec4 color = texture(_BaseMap, Uv) * Tint;
             float band = 1.0 - smoothstep(0.0, 0.09, abs(Uv.x - 0.25 * (Uv.y - 0.5) - _Sweep));
             return vec4(color.rgb + vec3(1.0, 0.9, 0.7) * band * 0.35, color.a);
         })",
                          .source = Blend::SourceAlpha,
                          .target = Blend::OneMinusSourceAlpha,
                          .cull = Cull::None,
                          .writesDepth = false,
                          .testsDepth = false});
    return Material::Make(shader.name);
}

// A strip along the upper edge of its parent, with margins at the sides. Distances count
// downwards: top 22 and height 18 cover the space from 22 to 40 below the edge.
static Place Row(float left, float right, float top, float height) {
    return Place::Between({0, 1}, {1, 1}, {left, -top - height}, {-right, -top});
}

static std::string Megabytes(std::int64_t bytes) {
    // Negative counts are shown as zero. A megabyte is 1048576 bytes here, so 1572864 bytes come
    // out as one and a half.
    return Fixed(static_cast<double>(std::max<std::int64_t>(bytes, 0)) / 1048576, 1, NumberStyle::Turkish);
}

std::string DurationText(double seconds) {
    // Written as a negation so that a value that is not a number is caught as well as a negative
    // one.
    if (!(seconds >= 0) || std::isinf(seconds)) return "Ölçülüyor...";
    // Rounds up, so a remainder under a second still shows as 1, and 59.2 becomes one minute and
    // no seconds. The limit is 99 hours, 59 minutes and 59 seconds, which also keeps the
    // conversion to int in range. From an hour on the seconds are dropped: 3725 gives 1 hour and 2
    // minutes.
    int whole = static_cast<int>(std::min(359999.0, std::ceil(seconds)));
    if (whole >= 3600) return fmt::format("{} sa {} dk", whole / 3600, whole % 3600 / 60);
    if (whole >= 60) return fmt::format("{} dk {} sn", whole / 60, whole % 60);
    return fmt::format("{} sn", whole);
}

// ---- Building

ZoPatchView::ZoPatchView(SceneObject& parent, Action retry)
    : retry_(std::move(retry)),
      canvas_(&Canvas::Make("Sarvenn Premium Patcher", 5000, {.reference = {1600, 900}, .match = 0.5f})) {
    canvas_->Owner().SetParent(&parent);
    group_ = &canvas_->Owner().Add<UiGroup>();
    BuildBehind();
    BuildPanel();
    BuildFoot();
    Arrange();
    canvas_->Owner().Add<Animation>().view = this;
}

ZoPatchView::~ZoPatchView() {
    // The canvas hangs below the parent and may have been destroyed together with it.
    if (canvas_) canvas_->Owner().Destroy();
}

void ZoPatchView::BuildBehind() {
    // Covers everything and takes touches, so nothing behind the patch screen can be pressed.
    AddImage(*canvas_, "Input shield", Place::Fill(), {.color = Rgb(0x06090E), .touch = true});
    auto world = OwnPicture("UI/Patcher/sarvenn-premium-world");
    // The shape is needed to cover the screen without distortion; without the picture, 16 to 9 is
    // assumed.
    float aspect = world ? world->Size().x / world->Size().y : 16.0f / 9;
    AddTexture(*canvas_, "Sarvenn world", Place::Cover(aspect), world);
    AddTexture(*canvas_, "Cinematic shade", Place::Fill(), PaintTexture(64, 64, [](Vec2 pixel) {
        float low = 1 - pixel.y / 63, side = std::abs(pixel.x / 63 - 0.5f);
        // Darkest in the lower corners, where the opacity reaches 0.74, and lightest at the middle
        // of the top with 0.12; this sets the picture off from the texts below.
        return Color(0.015f, 0.025f, 0.045f, 0.2f * side + 0.52f * low * low + 0.12f);
    }));
    AddElement(*canvas_, "Embers", Place::Fill())
        .Owner()
        .Add<ZoPatchEmbers>()
        .SetColor({1, 0.58f, 0.19f, 0.32f});
    safe_ = &AddElement(*canvas_, "Safe area", Place::Fill());
    logo_ = &AddTexture(*safe_, "Sarvenn", Place::Fill(), OwnPicture("UI/Patcher/sarvenn-premium-logo"))
                 .Rectangle();
    logo_->Owner().Get<Graphic>()->SetMaterial(LogoSheen());
}

void ZoPatchView::BuildPanel() {
    // A white square with corners of radius 8. Its borders of 8 keep the corners unstretched, so
    // the same sprite serves the panel, its surface and both buttons, each with its own colour.
    auto rounded = Sprite::Make(PaintTexture(32, 32,
                                             [](Vec2 pixel) {
                                                 Vec2 beyond =
                                                     glm::max(glm::max(8.0f - pixel, pixel - 23.0f), Vec2(0));
                                                 return Color(1, 1, 1, Clamp01(8 - glm::length(beyond)));
                                             }),
                                {0, 0, 32, 32}, Vec4(8));
    Image& panel = AddImage(*safe_, "Update panel", Place::Fill(),
                            {.sprite = rounded, .color = Rgb(0x645237, 235.0f / 255)});
    panel_ = &panel.Rectangle();
    // One unit smaller on every side, so the colour of the panel behind it remains as a thin
    // frame.
    AddImage(panel, "Panel surface", Place::Fill(1),
             {.sprite = rounded, .color = Rgb(0x090E16, 240.0f / 255)});
    AddImage(panel, "Top gold rule", Row(28, 28, 0, 2), {.color = Color(Vec3(Gold), 0.7f)});
    eyebrow_ = &AddLabel(panel, "Stage", Row(28, 28, 22, 18), "OYUN GÜNCELLEMESİ", Text(11, Gold, true));
    TextureImage& spinner = AddTexture(
        panel, "Update indicator",
        {.anchorMin = {0, 1}, .anchorMax = {0, 1}, .position = {41, -67}, .size = {23, 23}}, PaintRing());
    spinner.SetColor(Gold);
    spinner_ = &spinner.Rectangle();
    title_ =
        &AddLabel(panel, "Title", Row(66, 138, 47, 39), "Güncellemeler denetleniyor", Text(28, Ivory, true));
    percent_ = &AddLabel(panel, "Real percentage", Place::At(Corner::TopRight, {-28, -42}, {126, 47}), "—",
                         Text(38, Gold, true, Corner::Right));
    operation_ = &AddLabel(panel, "Current operation", Row(28, 28, 90, 29), "Sunucuya bağlanılıyor...",
                           Text(14, Muted, false));

    Image& border = AddImage(panel, "Progress border", Row(28, 28, 124, 16), {.color = Rgb(0x7B633C)});
    Image& track = AddImage(border, "Progress track", Place::Fill(2), {.color = Rgb(0x03070C)});
    TextureImage& fill =
        AddTexture(track, "Actual progress clip", Place::Between({0, 0}, {0, 1}), PaintMetal());
    // Cuts the sheen off at the end of the fill, since Animate moves it beyond both ends.
    fill.Owner().Add<Clip>();
    fill_ = &fill.Rectangle();
    sheen_ = &AddTexture(fill, "Progress sheen", {.anchorMin = {0, 0}, .anchorMax = {0, 1}, .size = {76, 0}},
                         PaintShine())
                  .Rectangle();
    BuildFigures();
    AddImage(panel, "Summary divider", Row(28, 28, 216, 1), {.color = Rgb(0x5A6575, 55.0f / 255)});
    session_ = &AddLabel(panel, "Downloaded this session", Row(28, 195, 229, 42), "Güvenli dosya kontrolü",
                         Text(12, Muted, false));

    // The places of both buttons are provisional: Offer sets them, and the call below hides the
    // buttons until there is something to do.
    later_ = &AddButton(panel, "Later", Place::Fill(), {.sprite = rounded, .color = Rgb(0x3C4450)},
                        "Şimdi değil", Text(14, Ivory, true, Corner::Center), nullptr);
    main_ = &AddButton(panel, "Retry", Place::Fill(), {.sprite = rounded, .color = Rgb(0xCDA259)}, "",
                       Text(15, Rgb(0x1E170F), true, Corner::Center), nullptr);
    mainText_ = main_->Owner().GetBelow<Label>();
    Offer(nullptr);
}

void ZoPatchView::BuildFigures() {
    static const std::pair<std::string, std::string> figures[] = {
        {"HAZIR / TOPLAM", "—"}, {"İNDİRME HIZI", "— MB/s"}, {"TAHMİNİ KALAN", "Ölçülüyor..."}};
    // Cells get their places in Arrange. The values are kept, because Present fills them with
    // progress and ShowAppUpdate with version numbers.
    for (std::size_t i = 0; i < figures_.size(); ++i) {
        const auto& [label, value] = figures[i];
        UiRect& cell = AddElement(*panel_, label, Place::Fill());
        AddLabel(cell, "Label", Row(0, 4, 0, 16), label, Text(10, Muted, true));
        figures_[i] = {&cell, &AddLabel(cell, "Value", Row(0, 4, 23, 28), value, Text(19, Ivory, true))};
    }
}

void ZoPatchView::BuildFoot() {
    static const std::pair<std::string, std::string> infos[] = {{"Daha Güvenli Oyun", "Daha Keyifli Deneyim"},
                                                                {"Sarvenn", "Daima Seninle"},
                                                                {"Birlikte Daha Güçlüyüz", ""}};
    infos_ = &AddElement(*safe_, "Infos", Place::Fill());
    for (std::size_t i = 0; i < std::size(infos); ++i) {
        const auto& [heading, text] = infos[i];
        float left = static_cast<float>(i) / 3;
        UiRect& cell = AddElement(*infos_, heading, Place::Between({left, 0}, {left + 1.0f / 3, 1}));
        // A heading without a second line is set 10 lower, to sit nearer the middle of its cell.
        AddLabel(cell, "Heading", Row(8, 8, text.empty() ? 10 : 0, 22), heading,
                 Text(12, Rgb(0xD2CBBA), true, Corner::Center));
        AddLabel(cell, "Subheading", Row(8, 8, 24, 20), text, Text(11, Muted, false, Corner::Center));
    }
    brand_ = &AddElement(*safe_, "Quorlen branding", Place::Fill());
    TextStyle maker = Text(20, Gold, true, Corner::Center);
    // Without this font the one chosen by Text stays.
    if (auto font = AssetStore::Load<Font>("UI/FarholtZO/Fonts/Cinzel-SemiBold")) maker.font = font;
    AddLabel(*brand_, "Quorlen", Row(0, 0, 0, 28), "QUORLEN", maker);
    AddLabel(*brand_, "Services", Row(0, 0, 30, 20), "Altyapı Hizmetleri | Kurulum | Faturalı",
             Text(11, Muted, false, Corner::Center));
}

void ZoPatchView::Arrange() {
    safe_->SetPlace(SafeAreaPlace());
    Vec2 size = safe_->Size();
    // Called again and again by Animate; only a new size, such as after the device is turned,
    // leads to any work.
    if (size == arrangedFor_) return;
    arrangedFor_ = size;
    // Upright screens get a logo measured by their width, others one limited mainly by their
    // height.
    bool tall = size.x < 0.9f * size.y;
    float logoWidth = tall ? std::min(0.67f * size.x, 500.0f) : std::min(0.67f * size.x, 0.57f * size.y);
    float middle = tall ? std::max(0.35f * size.y, 320.0f) : std::max(0.32f * size.y, 272.0f);
    float width = std::min(size.x - 48, 900.0f), logoHeight = logoWidth * 2 / 3;
    // Heights count from the bottom edge of the safe area to the middle of the element.
    auto centered = [](float height, Vec2 size) {
        return Place{.anchorMin = {0.5f, 0}, .anchorMax = {0.5f, 0}, .position = {0, height}, .size = size};
    };
    panel_->SetPlace(centered(middle, {width, 282}));
    // The logo stands 25 above the panel, whose half height is 141, but its top stays at least 24
    // below the upper edge. On 1600 by 900 the panel is centred at 288 and the logo is 342 high,
    // which puts it at 625, under the limit of 705.
    logo_->SetPlace(centered(std::min(size.y - logoHeight / 2 - 24, middle + 141 + 25 + logoHeight / 2),
                             {logoWidth, logoHeight}));
    infos_->SetPlace(centered(108, {width, 48}));
    brand_->SetPlace(centered(43, {std::min(size.x - 32, 450.0f), 52}));

    bool narrow = width < 650;
    title_->SetFontSize(narrow ? 23 : 28);
    percent_->SetFontSize(narrow ? 30 : 38);
    operation_->SetFontSize(narrow ? 12 : 14);
    // What the two margins of 28 leave is shared by three cells: a panel 900 wide gives each about
    // 281.
    float cell = (width - 56) / 3;
    for (std::size_t i = 0; i < figures_.size(); ++i) {
        figures_[i].cell->SetPlace(
            Place::At(Corner::TopLeft, {28 + static_cast<float>(i) * cell, -157}, {cell, 52}));
        figures_[i].value->SetFontSize(narrow ? 15 : 19);
    }
}

// ---- Showing

void ZoPatchView::SetShown(bool shown) { canvas_->Owner().SetActive(shown); }

void ZoPatchView::SetTexts(const std::string& eyebrow, const std::string& title,
                           const std::string& operation) {
    eyebrow_->SetText(eyebrow);
    title_->SetText(title);
    operation_->SetText(operation);
}

void ZoPatchView::SetFill(float part) {
    // Remembered because Animate shows no sheen on an empty bar.
    filled_ = Clamp01(part);
    fill_->SetAnchors({0, 0}, {filled_, 1});
}

void ZoPatchView::SetBusy(bool busy) {
    busy_ = busy;
    spinner_->Owner().SetActive(busy);
}

// Sets both buttons at once; an empty action hides its button. Earlier actions are replaced as
// well, so a button never keeps one from a previous state.
void ZoPatchView::Offer(Action action, const std::string& text, Action later) {
    float width = text == "Tekrar dene" ? 144 : 190;
    // Asked before the action is moved into the button, since afterwards it could be empty.
    main_->Owner().SetActive(bool(action));
    main_->Rectangle().SetPlace(Place::At(Corner::BottomRight, {-28, 20}, {width, 39}));
    main_->SetClick(std::move(action));
    mainText_->SetText(text);
    later_->Owner().SetActive(bool(later));
    // Ten to the left of the main button, whatever its width: 144 puts the right edge 182 from the
    // border.
    later_->Rectangle().SetPlace(Place::At(Corner::BottomRight, {-28 - width - 10, 20}, {130, 39}));
    later_->SetClick(std::move(later));
}

static const char* TitleOf(const ZoPatchProgress& progress) {
    // Failure and completion come before the stage, which may still name the last step.
    if (progress.Failed) return "Güncelleme tamamlanamadı";
    if (progress.Completed) return "Güncelleme tamamlandı";
    switch (progress.Stage) {
        case ZoPatchStage::Validating:
            return "Dosyalar doğrulanıyor";
        case ZoPatchStage::Downloading:
            return "Oyun güncelleniyor...";
        case ZoPatchStage::Retrying:
            return "Bağlantı yeniden deneniyor";
        case ZoPatchStage::Installing:
            return "Dosyalar hazırlanıyor";
        default:
            return "Güncellemeler denetleniyor";
    }
}

static std::string OperationOf(const ZoPatchProgress& progress) {
    if (progress.Failed)
        return progress.OutOfRoom
                   ? "Yer açıp tekrar deneyebilirsin."
                   : "İndirilen dosyalar korunur. Bağlantını kontrol edip tekrar deneyebilirsin.";
    if (progress.CurrentFile.empty())
        return progress.Completed ? "Güncel sürüm kullanıma hazır."
                                  : "Sürüm ve oyun dosyaları kontrol ediliyor.";
    // Counts the file being worked on: with 3 of 10 done it says 4. A completed patch adds
    // nothing, and the limit prevents an 11 of 10.
    int number = std::min(progress.FilesDone + (progress.Completed ? 0 : 1), progress.FilesTotal);
    // Only the part after the last slash of either kind. Without one the search gives npos, and
    // adding 1 wraps to 0, which keeps the whole name.
    std::string name = progress.CurrentFile.substr(progress.CurrentFile.find_last_of("/\\") + 1);
    return fmt::format("Dosya {}/{} · {}", number, progress.FilesTotal, name);
}

// Draws one report completely, so nothing from the previous report remains in the fields it sets.
void ZoPatchView::Present(const ZoPatchProgress& progress) {
    if (progress.Failed) SetShown(true);  // nobody could try again on a hidden one
    SetBusy(!progress.Failed && !progress.Completed);
    Offer(progress.Failed ? retry_ : nullptr);
    SetTexts(progress.Failed ? "GÜNCELLEME DURAKLATILDI" : "OYUN GÜNCELLEMESİ", TitleOf(progress),
             OperationOf(progress));

    // Without a total there is nothing to divide by; the bar is then empty, or full once the patch
    // is completed. The number done is limited to the total, so 210 of 200 still shows 100
    // percent.
    bool known = progress.BytesTotal >= 1;
    double share = known ? static_cast<double>(std::min(progress.BytesDone, progress.BytesTotal)) /
                               static_cast<double>(progress.BytesTotal)
                         : 0;
    percent_->SetText(known                ? Fixed(share * 100, 1, NumberStyle::Turkish) + "%"
                      : progress.Completed ? "100%"
                                           : "—");
    SetFill(known ? static_cast<float>(share) : progress.Completed ? 1 : 0);

    // Speed and remaining time mean something only during a download; in other stages they are
    // replaced by dashes or the word for completed.
    bool loading = progress.Stage == ZoPatchStage::Downloading && !progress.Failed;
    figures_[0].value->SetText(
        known ? Megabytes(progress.BytesDone) + " / " + Megabytes(progress.BytesTotal) + " MB" : "—");
    figures_[1].value->SetText(
        loading ? Fixed(progress.BytesPerSecond / 1048576, 2, NumberStyle::Turkish) + " MB/s" : "— MB/s");
    figures_[2].value->SetText(loading              ? DurationText(progress.RemainingSeconds)
                               : progress.Completed ? "Tamamlandı"
                                                    : "—");
    session_->SetText(progress.Failed ? progress.Message
                                      : "Bu oturumda indirilen: " + Megabytes(progress.DownloadedBytes) +
                                            " MB\nHazır dosyalar toplam ilerlemeye dahildir.");
}

void ZoPatchView::ShowAppUpdate(const std::string& latest, Action download, Action later) {
    SetShown(true);
    SetBusy(false);
    // Without a way to put it off, the update is required and the texts say so. This is decided
    // before later is moved into Offer at the end.
    if (later)
        SetTexts("UYGULAMA GÜNCELLEMESİ", "Yeni uygulama sürümü yayında",
                 "Yeni APK'yı şimdi indirebilir ya da bu sürümle devam edebilirsin.");
    else
        SetTexts("UYGULAMA GÜNCELLEMESİ GEREKLİ", "Yeni uygulama sürümünü yüklemelisin",
                 "Bu sürümle oyuna girilemez. Yeni APK'yı indirip kur, sonra oyunu yeniden aç.");
    percent_->SetText("—");
    SetFill(0);
    figures_[0].value->SetText("Kurulu: " + ZoApkVersion::Label());
    figures_[1].value->SetText("Yeni: " + latest);
    figures_[2].value->SetText("—");
    session_->SetText("");
    Offer(std::move(download), "Yeni sürümü indir", std::move(later));
}

// Leaves the percentage and the bar as the last report set them, and does not bring up a hidden
// screen.
void ZoPatchView::ShowMounting() {
    SetBusy(true);
    Offer(nullptr);
    SetTexts("SON HAZIRLIKLAR", "Oyun dosyaları açılıyor...",
             "İçerik hazırlanıyor; işlem bitince giriş ekranı açılacak.");
    figures_[1].value->SetText("— MB/s");
    figures_[2].value->SetText("—");
}

void ZoPatchView::ShowMountError() {
    // Even a hidden screen has to appear now, because the button to try again is on it.
    SetShown(true);
    SetBusy(false);
    Offer(retry_);
    SetTexts("TEKRAR DENEYEBİLİRSİN", "Oyun dosyaları açılamadı",
             "İndirme tamamlandı. Dosyaları açmayı yeniden dene.");
    session_->SetText("Mevcut dosyalar yeniden indirilmez.");
}

void ZoPatchView::ShowReady() {
    SetBusy(false);
    Offer(nullptr);
    SetTexts("OYUN HAZIR", "Sarvenn'e hoş geldin", "Giriş ekranı açılıyor...");
    percent_->SetText("100%");
    SetFill(1);
}

// ---- Each frame

void ZoPatchView::Animate() {
    // Before the limit on the rate, so a change of size is followed at once and not only when the
    // lights move.
    Arrange();
    double now = Clock::RealSeconds();
    if (now < nextMove_) return;
    nextMove_ = now + MoveSeconds;
    // The remainder is taken in double and only then narrowed, so the motion stays smooth after a
    // long running time. One turn takes about 2.6 seconds.
    if (busy_) spinner_->SetTurn(static_cast<float>(std::fmod(now * -140, 360)));
    logo_->Owner().Get<Graphic>()->GetMaterial()->Set("_Sweep",
                                                      static_cast<float>(std::fmod(now * 0.11, 1.8) - 0.4));
    sheen_->Owner().SetActive(busy_ && filled_ > 0);
    float way = static_cast<float>(std::fmod(now * 0.3, 1.4));
    // On a fill 200 wide, way 0 gives -55 and way 1 gives 255. The remaining 0.4 carries the sheen
    // further out, a pause of about 1.3 seconds before the next pass.
    sheen_->SetPosition({way * (fill_->Width() + 110) - 55, 0});
}

Routine ZoPatchView::FadeOut() {
    double start = Clock::RealSeconds();
    // A hidden screen has nothing to fade, and the routine ends at once. The canvas is tested on
    // each round, as it may disappear between frames.
    while (canvas_ && canvas_->Owner().ActiveInHierarchy()) {
        float part = Clamp01(static_cast<float>(Clock::RealSeconds() - start) / FadeSeconds);
        // Slow at the start and at the end: after 0.1 of the 0.4 seconds the opacity is still
        // about 0.84, and after 0.2 it is one half.
        group_->SetAlpha(1 - part * part * (3 - 2 * part));
        // Also ends the loop, whose condition fails in the next frame.
        if (part >= 1) canvas_->Owner().SetActive(false);
        co_await NextFrame();
    }
}

}  // namespace ZoMobile
