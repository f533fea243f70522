/*
 * Lays out one page with a backdrop and a centred panel: three lines of text, from fixed words,
 * the settings and the device, and a button that quits the client.
 */
#include "app/welcome.h"

#include <fmt/core.h>

#include "app/client.h"
#include "base/deployment.h"
#include "engine/canvas/elements.h"
#include "engine/platform/device.h"

namespace ZoMobile {

void BuildWelcome() {
    // If the host is not given as text, the Server label says that none is set.
    const JsonValue& host = Deployment::Section("servers")["loginHost"];
    const Device& device = Device::Current();

    Canvas& canvas = Canvas::Make("Welcome", 0, {.reference = {1280, 720}, .match = 0.5f});
    AddImage(canvas, "Background", Place::Fill(), {.color = Rgb(0x101722)});
    Image& panel =
        AddImage(canvas, "Panel", Place::At(Corner::Center, {0, 0}, {560, 300}), {.color = Rgb(0x1E2A3A)});
    AddLabel(panel, "Title", Place::Row(32, 48), "ZoMobile", {.size = 36, .bold = true});
    AddLabel(panel, "Server", Place::Row(104, 28, 24),
             host.IsText() ? "Sunucu: " + host.AsString() : "Sunucu ayarlanmamış", {.size = 20});
    // A phone with 1280 by 720 reads "Ekran: 1280 × 720, telefon"; other devices lack the last
    // word.
    AddLabel(panel, "Screen", Place::Row(136, 28, 24),
             fmt::format("Ekran: {:.0f} × {:.0f}{}", device.screenSize.x, device.screenSize.y,
                         device.phone ? ", telefon" : ""),
             {.size = 20});
    AddButton(panel, "Quit", Place::At(Corner::Bottom, {0, 28}, {200, 52}), {.color = Rgb(0x3C6EA5)}, "Çıkış",
              {.size = 22, .bold = true}, Client::Quit);
}

}  // namespace ZoMobile
