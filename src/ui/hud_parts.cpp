/*
 * Keeps a list of functions that attach parts, and runs it for the current world at Boot and after
 * each scene load.
 */
#include "ui/hud_parts.h"

#include <vector>

#include "base/log.h"
#include "engine/scene/scene.h"

namespace ZoMobile {

using Attaching = void (*)(SceneObject&);
static std::vector<Attaching>& Parts() {
    static std::vector<Attaching> parts;
    return parts;
}

void HudParts::Add(Attaching attach) {
    // Compares function pointers, so a part added twice is listed once.
    if (std::find(Parts().begin(), Parts().end(), attach) == Parts().end()) Parts().push_back(attach);
}

void HudParts::Clear() { Parts().clear(); }

static void Furnish() {
    auto* hud = World::Current().Find<HudHost>();
    for (Attaching attach : Parts()) {
        if (!hud) return;
        // A part that throws is logged, and the rest still get attached.
        try {
            attach(hud->Owner());
        } catch (const std::exception& error) {
            Log::Exception("ZOMOBILE_HUD", error);
        }
    }
}

void HudParts::Boot() {
    static Subscription installed;
    // Ending the former subscription keeps a repeated Boot from furnishing twice per load.
    installed.End();
    installed = Scenes::OnLoaded.Subscribe([](Scene&, LoadMode) { Furnish(); });
    Furnish();
}

}  // namespace ZoMobile
