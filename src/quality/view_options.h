/*
 * Keeps a stored switch for each kind of worn thing, which counts as shown until the player has
 * chosen, and saves each change at once.
 */
#pragma once

#include "base/settings.h"

namespace ZoMobile {

/// Worn things that the player can do without seeing.
enum class ViewOption { Wing, Emblem, Pathos };

class ZoViewOptions {
public:
    static bool Shows(ViewOption option) { return Settings::GetInt(KeyOf(option), 1) != 0; }
    static void Show(ViewOption option, bool shown) {
        Settings::SetInt(KeyOf(option), shown);
        Settings::Save();
    }

private:
    static constexpr const char* KeyOf(ViewOption option) {
        // In the order of ViewOption, whose number is the index.
        constexpr const char* keys[] = {"zo_view_wing", "zo_view_emblem", "zo_view_pathos"};
        return keys[int(option)];
    }
};

}  // namespace ZoMobile
