#pragma once

#include <vector>

#include "core/session_follower.h"
#include "ui/layout/layout_view.h"

namespace ZoMobile {

class ChatPanel;
struct PlayerSpawnInfo;

/// The players in view, or those of the own clan, in pages beside the chat. A name opens that player's menu.
class ChatUserList {
public:
    ChatUserList(ChatPanel& panel, const SessionFollower& owner);

    /// False for a button that is not the list's.
    bool OnButton(std::string_view id);
    /// Once a frame.
    void Tick();

private:
    struct Row {
        LayoutPart part;
        std::string player{};
        std::uint16_t id = 0;
    };
    void BuildRows();
    void Arrange();
    void Fill();
    void OpenMenu(const Row& row) const;

    ChatPanel& panel_;
    const SessionFollower& owner_;
    LayoutPart list_;
    std::vector<Row> rows_;  ///< the lowest on the screen first
    std::vector<const PlayerSpawnInfo*> players_;
    bool shown_, clanOnly_;
    int page_ = 0;
    float filledAt_ = 0;
};

}  // namespace ZoMobile
