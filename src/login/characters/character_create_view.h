#pragma once

#include <array>
#include <functional>
#include <memory>

#include "login/characters/creation_state.h"
#include "login/characters/selection_parts.h"
#include "session/entry/entry.h"

namespace ZoMobile {

inline namespace Engine {
class Canvas;
class InputField;
class Label;
class Texture;
class TextureImage;
}  // namespace Engine
class LayoutView;
class ZoCreateModelPreview;

/// Makes a new character: first the nation, as long as the account has none, then race, class, points and
/// name.
class ZoCharacterCreateView final : public CharacterCreateView {
public:
    /// Throws DataError when a layout, one of its pictures or a part that must be there is missing.
    ZoCharacterCreateView(std::function<void()> back, std::function<void(const NewCharacter&)> create);
    ~ZoCharacterCreateView() override;

    void Show(std::uint8_t nation) override;
    void Hide() override;
    /// Also ends the waiting for an answer.
    void SetStatus(const std::string& status) override;
    void Wait(const std::string& status) override;
    void LockNation(std::uint8_t nation) override;

private:
    void BuildNationPage();
    void BuildCreationPage();
    void SpreadOut();
    void ShowNationPage();
    void ShowCreationPage();
    void Refresh();
    void ShowStats();
    void ShowBackdrop(std::uint8_t nation);
    void SetBusy(bool busy);
    void Leave();
    void Cancel();
    void Confirm();

    std::function<void()> back_;
    std::function<void(const NewCharacter&)> create_;
    ZoCharacterCreationState state_;
    std::uint8_t shownNation_ = 2;
    bool busy_ = false;

    Ref<Canvas> canvas_;
    std::array<Ref<Texture>, 2> backdrops_;  ///< by nation
    Ref<TextureImage> backdrop_;
    Ref<ZoCreateModelPreview> preview_;
    std::unique_ptr<LayoutView> nationPage_, page_;
    Ref<InputField> name_;
    Ref<Label> status_;
};

}  // namespace ZoMobile
