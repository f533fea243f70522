/*
 * Loads each of the two fonts on first use, trying a heavier cut, then a lighter one, then the
 * default font.
 */
#include "ui/farholt_theme.h"

#include "content/content_resources.h"
#include "engine/canvas/text/font.h"

namespace ZoMobile {

static Ref<Font> Load(const char* first, const char* second) {
    for (const char* name : {first, second})
        if (auto font = ZoContentResources::Load<Font>(std::string("UI/FarholtZO/Fonts/") + name))
            return font;
    return Font::Default();
}

Ref<Font> FarholtTheme::Cinzel() {
    static Ref<Font> font;
    // The reference outlives the call, so loading is repeated only if it is empty.
    if (!font) font = Load("Cinzel-ExtraBold", "Cinzel-SemiBold");
    return font;
}

Ref<Font> FarholtTheme::Inter() {
    static Ref<Font> font;
    if (!font) font = Load("Inter-SemiBold", "Inter-Regular");
    return font;
}

}  // namespace ZoMobile
