#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "login/characters/selection_parts.h"
#include "session/entry/entry.h"

namespace ZoMobile {

class LoginController;
class TarrowOnlineSession;

/// What happens between the character list and the world: the player looks at the characters, makes new ones
/// and enters the game with one. Stands beside the LoginController; its parts call it back.
class CharacterSelection final : public Component {
public:
    /// Before the first character list. Parts are optional: without a stage there is the view alone.
    void Use(SelectionParts parts);

    // What the select view's buttons do. While something is under way, they do nothing.
    void Highlight(int slot);
    /// Goes on to the next or the previous one.
    void Step(int direction);
    /// In the highlighted place when that is free, else in the first free one.
    void OpenCreation();
    void StartGame();
    void BackToLogin();

    // What the creation view does.
    /// The place is filled in here.
    void Create(NewCharacter character);
    void CloseCreation();

    const std::vector<CharacterSlot>& Slots() const { return slots_; }
    int Highlighted() const { return highlighted_; }
    bool Busy() const;

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void Follow(TarrowOnlineSession& session);
    void TakeList(const std::vector<CharacterSlot>& slots);
    bool SwitchTo(const std::string& name);
    /// `news` is what the player should read in the end.
    Routine Open(std::string news = "");
    Routine OpenStage(std::string& trouble);
    Routine BuildFigures(std::string& trouble);
    void Dress(int slot, const CharacterSlot& character);
    void ShowCreation();
    void Created(bool done, const std::string& message);
    void NotCreated();

    void WaitFor(const CharacterSlot& slot);
    Routine Select(float delay);
    void SendSelection();
    void Selected(bool accepted, const std::string& message);
    void EnterWorld();
    Routine LoadWorld();
    void Stop();

    /// 0 while the account has none.
    std::uint8_t Nation() const;
    /// It failed for good. A refused character leaves the others to choose from.
    bool SessionEnded() const;
    void MakeParts();
    void SetStatus(const std::string& status);

    Ref<LoginController> login_;
    SelectionParts parts_;
    std::unique_ptr<CharacterSelectView> view_;
    std::unique_ptr<CharacterCreateView> creation_;
    Ref<CharacterStage> stage_;

    std::vector<CharacterSlot> slots_;
    std::set<int> dressedAnew_;  ///< since the figures began to be built
    int highlighted_ = -1;
    int creationSlot_ = 0;
    bool creationUnknown_ = false;  ///< until the next list
    CharacterSlot chosen_;
    RoutineRunner::Handle opening_, cosmetics_;
    bool waiting_ = false;  ///< for the server's word on the chosen character
    double waitingSince_ = 0;
    bool delayShown_ = false;
    bool opened_ = false;  ///< the select screen, for this session
    bool loadingWorld_ = false;
};

}  // namespace ZoMobile
