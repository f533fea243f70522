#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "login/characters/selection_parts.h"
#include "session/entry/entry.h"

namespace ZoMobile {

inline namespace Engine {
class Canvas;
class Image;
class Label;
}  // namespace Engine
class LayoutView;

/// What lies over the stage while the player chooses a character: name, level and class of the one in the
/// middle, arrows to the others, and what can be done with them.
class ZoCharacterSelectUifView final : public CharacterSelectView {
public:
    struct Actions {
        std::function<void()> left, right, create, start, back;
    };
    /// Throws DataError when the layout or one of its pictures is missing.
    explicit ZoCharacterSelectUifView(Actions actions);
    ~ZoCharacterSelectUifView() override;

    void Show(bool shown) override;
    void SetSlots(const std::vector<CharacterSlot>& slots, int highlighted) override;
    void SetBusy(bool busy, bool mayGoBack) override;
    void SetStatus(const std::string& status) override;

private:
    const CharacterSlot* Selected() const;
    void Refresh();

    Ref<Canvas> canvas_;
    std::unique_ptr<LayoutView> view_;
    Ref<Label> status_;
    Ref<Image> ground_;
    std::vector<CharacterSlot> slots_;
    int selected_ = -1;
    bool busy_ = false, mayGoBack_ = true;
};

}  // namespace ZoMobile
