/*
 * Describes the performance window as one table of rows. A row carries a function that makes its
 * text from the options it is given, and an action that changes the setting, so the table itself
 * holds no current values. Small builders produce the usual kinds of rows from a pointer to the
 * option's field, and most edits go through ChangeOptions, which also marks the options as the
 * player's own mix. Where automatic quality may lower a level, the text shows both the choice and
 * what is in force now.
 */
#include "settings/performance_rows.h"

#include <span>

#include "base/numbers.h"
#include "core/picture_in_picture.h"
#include "quality/automatic/hd_auto.h"
#include "settings/option_edits.h"
#include "ui/taskbar.h"
#include "world/atmosphere/screen_bloom.h"
#include "world/atmosphere/zone_atmosphere.h"

namespace ZoMobile {

namespace {

using Options = ZoPerformanceOptions;
using Preset = ZoPerformancePreset;
using Row = PerformanceRow;
using Text = decltype(Row::value);
using SmallWindow = ZoAndroidPictureInPicture;

constexpr const char* DetailNames[] = {"Düşük", "Orta", "Yüksek"};
// Indexed by the preset's number, so the order must follow that enum and not the order in which a
// press goes through them below.
constexpr const char* PresetNames[] = {"Performans", "Dengeli", "Kalite", "Özel", "Full HD"};
constexpr const char* GroundHdNames[] = {"Kapalı (klasik)", "Mobil", "Yüksek"};
constexpr const char* GrassNames[] = {"Yok", "Seyrek", "Orta", "Sık"};
constexpr const char* GroundHdNow[] = {"Klasik", "Mobil", "Yüksek"};
constexpr int HdFpsFloors[] = {0, 20, 25, 30, 40, 50};
// The order of presses. The player's own mix is not in it, so a press from there starts at Full
// HD.
constexpr Preset Presets[] = {Preset::FullHd, Preset::Performance, Preset::Balanced, Preset::Quality};
// The -1 stands last, so a press on it leads back to 30.
constexpr int FpsOptions[] = {30, 60, 90, 120, 144, 165, 240, -1};
constexpr int CharacterCounts[] = {10, 15, 20, 25, 35, 50, 0};

// ---- What rows show

std::string OnOff(bool on) { return on ? "Açık" : "Kapalı"; }
// A value outside the list shows the nearest name instead of reading past the end: 5 among three
// names gives the last. The list must not be empty.
std::string NameOf(std::span<const char* const> names, int value) {
    return names[std::size_t(Clamp(value, 0, int(names.size()) - 1))];
}

std::string HeightText(const Options& o) {
    return o.renderHeight == 0      ? "Ekran çözünürlüğü"
           : o.renderHeight == 1080 ? "1080p (Full HD)"
                                    : std::to_string(o.renderHeight) + "p (3D)";
}
std::string GroundText(const Options& o) {
    // The level in force can differ from the chosen one. With Yüksek chosen and Mobil in force,
    // the row names Yüksek first and then Mobil as the present state; when both agree, the second
    // part is left out.
    const int now = ZoHdAuto::Hd(o);
    return NameOf(GroundHdNames, o.mapGroundHd) +
           (now != o.mapGroundHd ? " → şu an " + NameOf(GroundHdNow, now) : "");
}
std::string GrassText(const Options& o) {
    // Grass is drawn only on HD ground, so without it the chosen density would mislead.
    if (o.mapGroundHd == 0) return "HD zemin kapalı";
    const int now = ZoHdAuto::Grass(o);
    return NameOf(GrassNames, o.mapGrass) + (now != o.mapGrass ? " → şu an " + NameOf(GrassNames, now) : "");
}
std::string FloorText(const Options& o) {
    // A floor that is off is reported first. A floor that is set is shown as a number only while
    // HD ground is chosen, because there is nothing to lower otherwise.
    if (o.hdFpsFloor < 1) return "Kapalı";
    return o.mapGroundHd > 0 ? "En az " + std::to_string(o.hdFpsFloor) + " FPS" : "HD zemin kapalı";
}
std::string FastGroundText(const Options& o) {
    // Reported as waiting only if HD ground is both chosen and in force. When automatic quality
    // has brought it down to 0, the row shows plain on again.
    return o.groundFast && o.mapGroundHd > 0 && ZoHdAuto::Hd(o) > 0 ? "HD açıkken beklemede"
                                                                    : OnOff(o.groundFast);
}

// ---- What they change

/// The first for a value that is not among them.
template <class T, std::size_t Count>
T After(const T (&values)[Count], T value) {
    // A value that is not found gives the index Count, which fails the test below just like the
    // last entry, so both lead to the first. Among the frame rates, 240 is followed by -1, then
    // 30, and an unlisted 100 goes to 30 as well.
    const auto at = std::size_t(std::ranges::find(values, value) - values);
    return values[at + 1 < Count ? at + 1 : 0];
}
template <std::size_t Count>
OptionEdit Cycle(int Options::*field, const int (&values)[Count]) {
    // The array is captured by reference and must outlive the row, which the constants with static
    // lifetime used here do. A local array would leave the action with a dangling reference.
    return [field, &values](Options& o) { o.*field = After(values, o.*field); };
}
template <class Level>
OptionEdit Next(Level Options::*field, int levels = 3) {
    // Wraps around, unlike the buttons in the help window: with 3 levels, 2 goes to 0. Levels must
    // be numbered from 0 without gaps, and grass passes 4 because it has four.
    return [=](Options& o) { o.*field = Level((int(o.*field) + 1) % levels); };
}

void NextFps(Options& o) {
    int fps = o.fps;
    // Skips rates the device does not support: from 60, with 90 unsupported and 120 supported, a
    // press gives 120. One try per entry ends the search after a full round, and if nothing fits,
    // the rate stays as it was.
    for (std::size_t tries = 0; tries < std::size(FpsOptions); ++tries)
        if (fps = After(FpsOptions, fps); ZoPerformanceSettings::FpsSupported(fps)) return void(o.fps = fps);
}

void FlipSmooth(Options& o) {
    o.smoothMode = !o.smoothMode;
    // Switching it off leaves the other two options as they are; their former values are not
    // brought back.
    if (!o.smoothMode) return;
    // Protection would forbid the lower resolution that this mode depends on, and the optimisation
    // has to be on for it to work.
    o.preserveVisualQuality = false;
    o.enabled = true;
}

void FlipSmallWindow() {
    // This setting is not among the performance options, so it is changed directly and not through
    // ChangeOptions.
    if (!SmallWindow::IsSupported())
        return ZoTaskbar::Notify("Küçük pencere, PiP destekleyen Android telefonlarda kullanılabilir.");
    SmallWindow::SetEnabled(!SmallWindow::Enabled());
    // The setting stays on without the permission, and the player is told where to grant it.
    if (SmallWindow::Enabled() && !SmallWindow::PermissionAllowed())
        ZoTaskbar::Notify("Telefon ayarlarında bu uygulamanın Resim içinde resim iznini aç.");
}

// ---- Kinds of rows

Row Choice(const char* title, Text value, OptionEdit edit) {
    // The edit is copied into the action, which lives as long as the table does.
    return {Row::Choice, title, std::move(value), [edit] { ChangeOptions(edit); }};
}
Row Switch(const char* title, bool Options::*flag) {
    return Choice(
        title, [flag](const Options& o) { return OnOff(o.*flag); }, Flip(flag));
}
/// For a flag that switches something off.
Row Inverted(const char* title, bool Options::*flag) {
    // Negates only the text. The stored flag is still flipped, so the row reads as on while the
    // thing is visible.
    return Choice(
        title, [flag](const Options& o) { return OnOff(!(o.*flag)); }, Flip(flag));
}
Row WhereSupported(const char* title, bool Options::*flag, bool (*supported)()) {
    // Support is asked whenever the text is made, not once when the table is built, so the answer
    // may change while the game runs.
    return Choice(
        title, [=](const Options& o) { return supported() ? OnOff(o.*flag) : "Desteklenmiyor"; }, Flip(flag));
}
template <class Level>
Row Detail(const char* title, Level Options::*field) {
    // Both the names and the step rely on three levels numbered 0 to 2.
    return Choice(
        title, [field](const Options& o) { return NameOf(DetailNames, int(o.*field)); }, Next(field));
}
Row Font(const char* title, int Options::*size) {
    // Makes the two actions of the row, first the larger and then the smaller step. The size is
    // read at the press, so 14 becomes 16 or 12.
    auto by = [size](int step) { return [=] { ChangeOptions([=](Options& o) { o.*size += step; }); }; };
    return {Row::FontSize, title, [size](const Options& o) { return std::to_string(o.*size); }, by(2),
            by(-2)};
}
/// It refuses while the quality is protected.
Row Protected(Row row, Row::Kind kind = Row::Choice) {
    // Replaces the kind the row came with, so a row that is not a plain choice has to pass its
    // kind along, as the adaptive resolution does.
    row.kind = kind;
    // The old action moves into the new one before the assignment replaces it, so the wrapper
    // calls the former action and not itself.
    row.change = [change = row.change] {
        // Tested at each press, so the rows work again as soon as the protection is off, without
        // building the table anew.
        if (!ZoPerformanceSettings::Current().preserveVisualQuality) return change();
        ZoTaskbar::Notify(
            "Kalite koruması açık. Ayrıntıyı veya çözünürlüğü azaltmak için önce korumayı kapat.");
    };
    return row;
}

}  // namespace

const std::vector<Row>& PerformanceRows() {
    // Built at the first call and shared afterwards. The order is that of the list, so a help text
    // has to follow the row it explains.
    static const std::vector<Row> rows = {
        Switch("Optimizasyon", &Options::enabled),
        {Row::Choice, "Genel profil", [](const Options& o) { return NameOf(PresetNames, int(o.preset)); },
         [] { ZoPerformanceSettings::ApplyPreset(After(Presets, ZoPerformanceSettings::Current().preset)); }},
        Choice(
            "Akıcılık önceliği", [](const Options& o) { return OnOff(o.smoothMode); }, FlipSmooth),
        {Row::Help,
         "FPS düşünce 3D çözünürlüğü kendiliğinden azaltır (en az 540p), toparlayınca geri yükseltir; "
         "gerekirse kenar yumuşatmayı kapatır. Açılınca kalite koruması kapanır. Arayüz ve yazılar hep net "
         "kalır."},
        {Row::Distance},
        Protected(Detail("Yaratık ayrıntısı", &Options::characterDetail)),
        Switch("Animasyon LOD", &Options::animationLod),
        Protected(Detail("Uzak efektler", &Options::distantEffects)),
        Protected(Detail("Parçacık kalitesi", &Options::particles)),
        Switch("Gölgeler", &Options::shadows),
        Protected(Detail("Çevre ayrıntısı", &Options::environment)),
        Choice(
            "FPS sınırı", [](const Options& o) { return ZoPerformanceSettings::FpsLabel(o.fps); }, NextFps),
        Switch("Efekt havuzu", &Options::effectPooling),
        Protected(Switch("Uyarlanabilir 3D çözünürlük", &Options::dynamicResolution), Row::Adaptive),
        {Row::Note,
         "Full HD: 1080p, uyarlanabilir çözünürlük kapalı.\nKalite koruması açıkken görüntü "
         "bulanıklaştırılmaz.\nYakındaki hareketler ve saldırılar tam hızda kalır.\nFPS sınırı, elde "
         "edilecek FPS garantisi değildir."},
        Inverted("Skill FX", &Options::hideSkillFx),
        Inverted("Item parlaması", &Options::hideItemGlow),
        Font("Nick yazı boyutu", &Options::nickFontSize),
        Font("Clan yazı boyutu", &Options::clanFontSize),
        Protected(Choice("3D çözünürlük sınırı", HeightText, Cycle(&Options::renderHeight, RenderHeights))),
        Choice(
            "Görsel kaliteyi koru",
            [](const Options& o) { return o.preserveVisualQuality ? "Açık / çözünürlük kilitli" : "Kapalı"; },
            Flip(&Options::preserveVisualQuality)),

        {Row::Heading, "Harita objeleri (Grestan)"},
        Switch("Tüm harita objeleri", &Options::mapShowProps),
        Detail("Obje HD kalitesi", &Options::mapObjectHd),
        Switch("Ağaçlar / yaprak", &Options::mapShowTrees),
        Switch("Yapılar (bina/çadır/duvar)", &Options::mapShowBuildings),
        Switch("Dekor (çit / ağ / süs)", &Options::mapShowDecor),
        Detail("Harita suyu", &Options::mapWater),
        Switch("Harita yansımaları", &Options::mapReflections),
        {Row::Help,
         "HD Düşük: ağaç/duvar dokuları yumuşar (mip).\nKapalı kategori: sadece çizim kapanır, çarpışma "
         "kalır."},

        {Row::Choice, "Home tuşunda küçük pencere",
         [](const Options&) { return SmallWindow::SettingLabel(); }, FlipSmallWindow},
        {Row::Help,
         "Haritadayken Home: sürüklenebilir küçük pencere.\nDokun → büyüt düğmesiyle oyuna dön.\nKüçük "
         "pencerede ses kapanır, FPS en fazla 30 olur."},
        Choice(
            "Ekrandaki oyuncu sayısı",
            [](const Options& o) {
                // Counts below 1 mean no limit. This is the 0 at the end of CharacterCounts, so a
                // press on 50 removes the limit and the next one returns to 10.
                return o.maxCharacters < 1 ? "Sınırsız" : std::to_string(o.maxCharacters) + " en yakın";
            },
            Cycle(&Options::maxCharacters, CharacterCounts)),
        {Row::Help, "En yakındakiler tam kalite çizilir; fazlası gizlenir (hedefin hep görünür)."},
        WhereSupported("Parlama (Blur)", &Options::screenBloom, ZoScreenBloom::Supported),
        {Row::Help,
         "PC'deki \"Use Blur\": parlak yerlere yumuşak ışıma, haritaya göre renk doygunluğu. Orta telefonda "
         "~1 ms."},
        Inverted("Kenar yumuşatma (MSAA)", &Options::msaaOff),
        {Row::Help, "Kapalı: kenarlar biraz tırtıklı görünür, zayıf telefonda FPS artar."},
        Inverted("Mob efektleri", &Options::hideMobFx),
        {Row::Help, "Mob ve NPC üzerindeki ateş, ışık gibi kalıcı efektler. Kapalı: kalabalıkta FPS artar."},

        Choice("HD harita", GroundText, Next(&Options::mapGroundHd)),
        Choice("Çim", GrassText, Next(&Options::mapGrass, 4)),
        {Row::Help,
         "HD zemin: gerçekçi kum, toprak, çim ve taş döşeme. Yüksek: kabartma ve güneş gölgesi (Gölgeler "
         "açıkken). Çim yalnız HD zeminle çizilir; telefonda Mobil + Seyrek ile başla."},
        Choice("HD FPS koruması", FloorText, Cycle(&Options::hdFpsFloor, HdFpsFloors)),
        {Row::Help,
         "FPS seçtiğin değerin altına inerse önce çimi, sonra HD kademesini kendiliğinden düşürür; pay "
         "oluşunca geri yükseltir. Üstte seçtiğin HD ve çim üst sınırdır. Açıkken telefonda çim hafif setle "
         "çizilir."},
        WhereSupported("Bölge atmosferi", &Options::zoneAtmosphere, ZoneAtmosphereManager::Supported),
        {Row::Help,
         "Havelmere, Brackwold, Aurenth ve Ulvenor'da bölgeye özel güneş, sis ve renk tonu. Görüntüyü "
         "değiştirir; kapalıyken oyun eski hâlindedir."},
        Choice("Hızlı zemin (deneme)", FastGroundText, Flip(&Options::groundFast)),
        {Row::Help,
         "Klasik zemini aynı görüntüyle daha ucuz çizer (HD harita kapalıyken). Zeminde fark görürsen "
         "kapat."},
    };
    // The caller gets a reference to the one table, which stays valid until the program ends, so
    // rows need not be copied.
    return rows;
}

}  // namespace ZoMobile
