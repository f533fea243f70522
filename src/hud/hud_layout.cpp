/*
 * Helpers shared by the layouts of the HUD: a common style for building them, the path of a
 * nation's layout, and changes to their texts.
 */
#include "hud/hud_layout.h"

#include "content/client_profile.h"
#include "core/game_session.h"
#include "session/entry/entry.h"
#include "session/session.h"

namespace ZoMobile {

// Reuses an outline that is already there, so calling it twice does not draw two.
void AddOutline(const Label& text) { text.Owner().GetOrAdd<Outline>().Set({0, 0, 0, 0.85f}, {1, -1}); }

std::unique_ptr<LayoutView> MakeHudLayout(const ZoUif::Node& layout, Parent parent, float scale,
                                          LayoutStyle style) {
    // These settings replace the caller's; whatever is not set here, such as the textures, is
    // kept.
    style.scale = Vec2(scale);
    style.cut = SpriteCut::Inset;
    style.smooth = style.mayLackPictures = true;
    style.fontScale = 1.25f * scale;
    style.smallestFont = 7;
    // The caller's own step is copied before it is replaced, and runs first, so the wrapping and
    // outline set here have the last word.
    style.finish = [own = style.finish](const ZoUif::Node& node, SceneObject& object) {
        if (own) own(node, object);
        if (node.type != ZoUif::NodeType::String) return;
        auto& label = *object.Get<Label>();
        TextStyle text = label.Style();
        text.wrap = false;
        label.SetStyle(text);
        AddOutline(label);
    };
    return std::make_unique<LayoutView>(layout, parent, style);
}

std::string NationLayout1098(std::string_view name) {
    const auto& session = GameSession::Current().ActiveSession();
    // Nation 1 gets its own prefix; any other, and having no session at all, falls back to
    // re_aurenth_.
    const char* nation = session && session->Entry().Nation() == 1 ? "re_dorvak_" : "re_aurenth_";
    return std::string(ZoClientProfile::Ui1098Root) + nation + std::string(name);
}

void MakeBold(const LayoutPart& part, std::initializer_list<std::string_view> ids) {
    for (std::string_view id : ids)
        if (auto* label = part.Get<Label>(id)) {
            TextStyle text = label->Style();
            text.bold = true;
            label->SetStyle(text);
        }
}

}  // namespace ZoMobile
