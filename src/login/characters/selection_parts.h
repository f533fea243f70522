#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/async/routine.h"
#include "base/object.h"

namespace ZoMobile {

class CharacterSelection;
struct CharacterSlot;

/// The flat screen on which the player chooses a character. Its buttons call the CharacterSelection.
class CharacterSelectView {
public:
    virtual ~CharacterSelectView() = default;
    virtual void Show(bool shown) = 0;
    /// All places of the account, empty ones too; -1 highlights none.
    virtual void SetSlots(const std::vector<CharacterSlot>& slots, int highlighted) = 0;
    virtual void SetBusy(bool busy, bool mayGoBack) = 0;
    virtual void SetStatus(const std::string& status) = 0;
};

/// The screen on which a new character is made.
class CharacterCreateView {
public:
    virtual ~CharacterCreateView() = default;
    /// Of a nation; 0 lets the player choose that too. Throws when the screen cannot be shown.
    virtual void Show(std::uint8_t nation) = 0;
    virtual void Hide() = 0;
    virtual void SetStatus(const std::string& status) = 0;
    /// The page stays as it is, locked but for the way back, until its next status.
    virtual void Wait(const std::string& status) = 0;
    /// The server knows the account's nation by now.
    virtual void LockNation(std::uint8_t nation) = 0;
};

/// The place where the characters stand, with the camera that looks at them.
class CharacterStage {
public:
    using Status = std::function<void(const std::string&)>;
    virtual ~CharacterStage() = default;

    /// Brings in the place of that nation and lets the camera film it. An error tells why there is none.
    virtual Routine Open(std::uint8_t nation, Status status) = 0;
    /// Puts a figure on the seat of each character, in place of those that stood there.
    virtual Routine BuildFigures(std::vector<CharacterSlot> slots, Status status) = 0;
    /// Turns camera and light to a place.
    virtual void Focus(int slot, bool occupied) = 0;
    /// What a figure wears has changed.
    virtual void Dress(int slot, const CharacterSlot& character) = 0;
    /// The figure walks towards the player; for how many seconds.
    virtual float WalkIn(int slot) = 0;
    /// Rests while another screen covers it.
    virtual void SetFilmed(bool filmed) = 0;
    /// Lets go of the place and of all figures.
    virtual void Close() = 0;
};

/// Makes the parts when they are first needed; a missing one, or one that gives none, is done without.
/// Without a view the login page stays.
struct SelectionParts {
    std::function<std::unique_ptr<CharacterSelectView>(CharacterSelection&)> view;
    std::function<std::unique_ptr<CharacterCreateView>(CharacterSelection&)> creation;
    std::function<Ref<CharacterStage>(CharacterSelection&)> stage;
};

}  // namespace ZoMobile
