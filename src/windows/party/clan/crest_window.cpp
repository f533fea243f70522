/*
 * Turns a picture from the app's folder into the bitmap that the server takes, and walks it
 * through preview, question, permission and registration. The first tap on btn_ok fills
 * previewed_, the next one asks the player. A yes moves a copy to confirmed_ and requests the
 * mark's version; a good answer moves it on to registering_ and sends it. request_ holds back a
 * second attempt while one is waiting for its answer, and the three byte buffers tell a late
 * answer from one that is expected.
 */
#include "windows/party/clan/crest_window.h"

#include <fmt/format.h>

#include "base/files.h"
#include "engine/draw/renderers/sprite.h"
#include "session/party/clan.h"
#include "ui/information/information_box.h"
#include "ui/widgets/questions.h"
#include "world/entities/plates/clan_mark_pictures.h"

namespace ZoMobile {

namespace {

constexpr int CrestSize = 32, Allowed = 1, NotChief = 11, Abroad = 12;
/// Of the player's file, so that a photo is taken and a giant is not.
constexpr std::uintmax_t LargestFile = 32 << 20;
constexpr int MostAcross = 4096;

// A code that is not in the table still reaches the player with its number: 17 reads "Sembol kaydı
// başarısız (17).".
std::string ResultText(int result) {
    constexpr std::pair<int, const char*> texts[] = {
        {Allowed, "Klan sembolü kaydedildi."},
        {NotChief, "Yalnız terfi etmiş klanın lideri sembol kaydedebilir."},
        {Abroad, "Sembol yalnız kendi ulusunun bölgesinde kaydedilir."},
        {13, "Sembol dosyası geçersiz."},
        {14, "5.000.000 Gildra gerekli."},
        {20, "Klan bulunamadı."}};
    for (const auto& [known, text] : texts)
        if (known == result) return text;
    return fmt::format("Sembol kaydı başarısız ({}).", result);
}

// The size is looked up before reading, so that an oversized file never gets into memory.
// file_size and the decoders may throw; the try around the whole function turns that into an empty
// result, the same as for an unreadable file.
std::optional<Picture> Decode(const std::filesystem::path& path) try {
    const auto file = std::filesystem::file_size(path) <= LargestFile ? Files::Read(path) : std::nullopt;
    if (!file) return {};
    return path.extension() == ".bmp" ? DecodeClanMark(*file) : DecodePicture(*file, MostAcross);
} catch (const std::exception&) {
    return {};
}

/// Throws DataError with words for the player.
Picture LoadCrestFile() {
    // The first name that exists decides. A broken Symbol.png is reported and not passed over for
    // a good Symbol.jpg, so the player learns which file to mend.
    const std::filesystem::path& folder = Files::PersistentFolder();
    for (const std::string name :
         {"Symbol.png", "Symbol.jpg", "Symbol.bmp", "symbol.png", "symbol.jpg", "symbol.bmp"}) {
        if (std::error_code ignored; !std::filesystem::exists(folder / name, ignored)) continue;
        const auto picture = Decode(folder / name);
        if (!picture) throw DataError(name + " okunamadı.");
        // Whatever the size of the file, say 640 by 480, the callers get 32 by 32 pixels, which
        // the fixed header sizes in CrestBitmap rely on.
        return picture->width == CrestSize && picture->height == CrestSize
                   ? *picture
                   : Resampled(*picture, CrestSize, CrestSize);
    }
    throw DataError("Symbol.png bulunamadı. Dosyayı " + folder.string() + " klasörüne koy.");
}

}  // namespace

void ShowTexture(const LayoutPart& view, std::string_view id, Ref<Texture> texture) {
    SceneObject* element = view.Element(id);
    if (!element) return;
    Image& image = element->GetOrAdd<Image>();
    image.SetSprite(texture ? Sprite::Whole(texture) : nullptr);
    image.SetColor(Color(texture ? 1 : 0));
}

void TellOutcome(std::string_view text, bool good) {
    ZoInformationBox::Write(text, good ? 0x7EE787 : 0xF87171);
}
void TellHint(std::string_view text) { ZoInformationBox::Write(text, 0xFFF2AB); }

ZoCrestWindow::ZoCrestWindow()
    : ZoWindow({.resource = "UI/ZO/re_tarrows_crest",
                .order = 2,
                .maxScale = 1.2f,
                .touchScale = 1.6f,
                .tag = "ZOMOBILE_CREST_UIF"}) {}

// Bytes that were confirmed or sent in an earlier session must not be matched with answers of this
// one. The preview may stay, since it depends on the file alone.
void ZoCrestWindow::Bind(TarrowOnlineSession& session) {
    request_.Answered();
    confirmed_.clear();
    registering_.clear();
    Listen(session.Clan().OnClanMarkVersionResult, [this](int result, std::uint16_t) { Allowance(result); });
    Listen(session.Clan().OnClanMarkRegisterResult, [this](int result) { Registered(result); });
}

void ZoCrestWindow::Build(LayoutView& view) {
    view.Active("str_tga1", false);
    view.Active("str_tga2", false);
    view.Text("str_bmp1", "Symbol.png");
    view.Text("str_bmp2", "png/bmp");
    view.Click("btn_cancel", [this] { Close(); });
    view.Click("btn_ok", [this] {
        // One button has two meanings: without a preview it makes one, with a preview it asks for
        // the payment. While a request is waiting, the second does nothing.
        if (previewed_.empty()) return Preview();
        if (!Busy()) AskToRegister();
    });
}

// ---- Paying for it

bool ZoCrestWindow::Busy() const { return !Session() || request_.Waits(Session()->Heartbeat()); }

// The question may be answered much later. So it holds its own copy of the picture and goes on
// only if the window still exists, nothing is waiting and the preview is still the one that was
// asked about. Busy() comes before the use of Session(), because it rules out a null one.
void ZoCrestWindow::AskToRegister() {
    ZoNpcMenusConfirm::Ask("Klan sembolü kaydedilsin mi? (5.000.000 Gildra)",
                           [self = Ref<ZoCrestWindow>(this), picture = previewed_] {
                               if (!self || self->Busy() || picture != self->previewed_ ||
                                   !self->Session()->Clan().RequestClanMarkVersion())
                                   return;
                               self->request_.Sent();
                               self->confirmed_ = picture;
                               self->registering_.clear();
                           });
}

void ZoCrestWindow::Allowance(int result) {
    // Once the picture is on its way, request_ waits for the registration, and a version answer
    // must not end that wait.
    if (!registering_.empty()) return;
    request_.Answered();
    Bytes picture = std::exchange(confirmed_, {});
    if (picture.empty()) return;
    // Refusals have two wordings at this step: 12 keeps its own, all others get that of 11.
    if (result != Allowed) return TellOutcome(ResultText(result == Abroad ? Abroad : NotChief), false);
    // confirmed_ is already empty here, so if the request cannot be sent, the player has to
    // confirm again.
    if (!Session()->Clan().RequestClanMarkRegister(picture)) return;
    request_.Sent();
    registering_ = std::move(picture);
}

void ZoCrestWindow::Registered(int result) {
    const Bytes picture = std::exchange(registering_, {});
    if (picture.empty()) return;
    request_.Answered();
    TellOutcome(ResultText(result), result == Allowed);
    // Begin may have dropped this preview while the answer was under way. Then the window stays
    // open for the picture that the player is choosing now.
    if (result != Allowed || picture != previewed_) return;
    previewed_.clear();
    Close();
}

// ---- Choosing it

void ZoCrestWindow::Begin() {
    // Clearing confirmed_ calls off a picture that still awaits permission. registering_ is left
    // alone, since that picture has been sent and its answer must still be recognised.
    if (!Open()) return;
    previewed_.clear();
    confirmed_.clear();
    ShowTexture(View(), "area_crest", nullptr);
    TellHint("Sembol dosyası: " + (Files::PersistentFolder() / "Symbol.png").string() + " (ya da .jpg/.bmp)");
}

void ZoCrestWindow::Preview() try {
    Picture crest = LoadCrestFile();
    // The bitmap has to be made first, because the next line moves the pixels out of crest. If
    // loading throws, previewed_ keeps its former value.
    previewed_ = CrestBitmap(crest);
    ShowTexture(View(), "area_crest", Texture::Make(CrestSize, CrestSize, std::move(crest.pixels)));
    TellHint("Önizleme hazır. Kaydetmek için tekrar Önizle'ye dokun (5.000.000 Gildra).");
} catch (const DataError& error) {
    TellOutcome(error.what(), false);
}

// The file is 14 + 40 bytes of headers and 32 * 32 * 2 = 2048 bytes of pixels, 2102 in all. A row
// takes 64 bytes, a multiple of four, so the padding that BMP rows may need does not arise.
Bytes ZoCrestWindow::CrestBitmap(const Picture& crest) {
    constexpr int Headers = 54, InfoHeader = 40, PixelBytes = CrestSize * CrestSize * 2;
    ByteWriter out;
    // The type of each value sets the width of its field: plain ints fill four bytes, and the
    // plane and bit counts must be cast to two.
    out.Append(AsBytes("BM")).Put(Headers + PixelBytes).Put(0).Put(Headers);
    out.Put(InfoHeader).Put(CrestSize).Put(CrestSize).Put(std::uint16_t{1}).Put(std::uint16_t{16});
    out.Put(0).Put(PixelBytes).Append(Bytes(16));
    for (std::size_t at = 0; at < crest.pixels.size(); at += 4) {
        const std::uint8_t* pixel = &crest.pixels[at];
        // Five bits per colour with the top bit unused, as in an uncompressed 16-bit BMP. The
        // pixel 255, 128, 0 gives 31 << 10 | 16 << 5 | 0 = 0x7E00. The fourth byte of the pixel is
        // dropped.
        out.Put(static_cast<std::uint16_t>(pixel[0] >> 3 << 10 | pixel[1] >> 3 << 5 | pixel[2] >> 3));
    }
    return out.Release();
}

}  // namespace ZoMobile
