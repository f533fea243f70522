#include "windows/events/gm/gm_shot_viewer.h"

#include "base/clock.h"
#include "engine/draw/pictures.h"
#include "engine/scene/scene_object.h"
#include "net/http.h"
#include "ui/widgets/art_parts.h"

namespace ZoMobile {

GmShotViewer& GmShotViewer::Make(SceneObject& host, SceneObject& panel) {
    auto& viewer = host.Add<GmShotViewer>();
    Button& cover = AddButton(panel, "gm_shot", Place::Fill(), {.color = {0, 0, 0, 0.92f}},
                              [&viewer] { viewer.CloseShot(); });
    cover.SetLook(PlainLook{});
    viewer.image_ = &AddIcon(cover, "gm_shot_image", Place::Between({0.03f, 0.04f}, {0.97f, 0.9f}));
    viewer.title_ = &AddLabel(cover, "gm_shot_title", Place::Between({0, 0.92f}, {1, 1}), "",
                              {.size = 16, .color = {1, 0.92f, 0.7f, 1}});
    viewer.cover_ = &cover.Owner();
    viewer.cover_->SetActive(false);
    return viewer;
}

void GmShotViewer::Show(const std::string& player, const std::string& address) {
    CloseShot();
    cover_->SetActive(true);
    cover_->SetSiblingIndex(-1);
    fetch_ = Start(FetchShot("Ekran: " + player, address));
}

void GmShotViewer::CloseShot() {
    fetch_.Stop();
    ReleaseShot();
    cover_->SetActive(false);
}

void GmShotViewer::ReleaseShot() { ShowIcon(image_.Get(), nullptr); }

Routine GmShotViewer::FetchShot(std::string heading, std::string address) {
    constexpr int attempts = 40, patience = 10, ready = 200, notYet = 202;
    title_->SetText(heading + " (bekleniyor...)");
    for (int attempt = 0; attempt < attempts; ++attempt) {
        HttpRequest request;
        request.url = address;
        request.redirects = 5;
        request.longestBody = 16 << 20;
        const HttpTransfer transfer(std::move(request));
        const double end = Clock::RealSeconds() + patience;
        while (!transfer.Done() && Clock::RealSeconds() < end) co_await NextFrame();
        const int status = transfer.Done() ? transfer.Status() : 0;
        if (status == notYet) {
            co_await RealSeconds(1);
            continue;
        }
        if (status != ready || !transfer.Succeeded()) {
            title_->SetText(heading + " - alinamadi (HTTP " + std::to_string(status) + ")");
            co_return;
        }
        try {
            const Ref<Texture> picture = ReadPicture(AsBytes(transfer.Body()));
            picture->ReleasePixels();
            ShowIcon(image_.Get(), Sprite::Whole(picture));
            title_->SetText(heading + "  (kapatmak icin dokun)");
        } catch (const DataError&) {
            title_->SetText(heading + " - gecersiz goruntu");
        }
        co_return;
    }
    title_->SetText(heading + " - oyuncu ekrani gondermedi");
}

}  // namespace ZoMobile
