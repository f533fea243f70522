#pragma once

#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace ZoMobile {

class NetworkTarget;

/// What a line that begins with a slash does, for the current client.
class SlashCommands {
public:
    struct Cat {
        const char* Name;
        std::vector<std::string_view> Cmds;  ///< as the list shows them, with "_" for blanks
    };
    static std::span<const Cat> Cats();
    /// Whether the list asks for the rest of the line.
    static bool NeedsArg(std::string_view label);
    /// The action that a figure plays for an emote.
    static std::optional<int> EmoteAnim(std::uint32_t emote);
    /// Null unless another player is selected.
    static const NetworkTarget* SelectedPlayer();

    /// False when it is no command; nothing is shown then.
    bool RunLine(std::string_view line);

private:
    void Save();

    float saveAt_ = -999;
};

}  // namespace ZoMobile
