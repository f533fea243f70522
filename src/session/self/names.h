#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Renaming a character or a clan, and moving an account to the other nation. The server opens each dialog.
class NamesFamily {
public:
    explicit NamesFamily(SessionLink& link) : link_(link) {}

    /// A character that moves, with what it becomes.
    struct NationTransferChar {
        std::uint16_t Num = 0;  ///< the server's number of it
        std::string Name;
        std::uint8_t NewRace = 0, NewNation = 0, Face = 0;
        std::uint16_t NewClass = 0;
        std::uint32_t Hair = 0;
    };

    static constexpr std::uint8_t Renamed = 3;

    bool RequestNameChange(std::string_view name);
    bool RequestClanNameChange(std::string_view name);
    /// With the race, face and hair chosen for each.
    bool RequestNationTransfer(const std::vector<NationTransferChar>& characters);

    /// The own record is about to take this name. What the client keeps under the one before comes along.
    void NoteName(const std::string& name);

    void HandleNameChange(ZoByteBuffer& in);
    void HandleNationTransfer(ZoByteBuffer& in);

    Event<> OnNameChangeDialog;
    /// The server's code, and the new name after Renamed. The own record and the settings have it already.
    Event<std::uint8_t, const std::string&> OnNameChangeResult;
    Event<> OnClanNameChangeDialog;
    Event<std::uint8_t, const std::string&> OnClanNameChangeResult;
    Event<const std::vector<NationTransferChar>&> OnNationTransferOpen;
    /// The server's code, and whether a war forbids it.
    Event<std::uint8_t, bool> OnNationTransferResult;

private:
    bool SendName(std::uint8_t kind, std::string_view name);
    void TakeName(const std::string& name);
    void HandleClanName(ZoByteBuffer& in);

    SessionLink& link_;
    OwedAnswers<std::string> asked_;
};

}  // namespace ZoMobile
