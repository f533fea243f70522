#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// The own quests, and the menus and words of the NPCs that give them.
class QuestsFamily {
public:
    explicit QuestsFamily(SessionLink& link) : link_(link) {}

    struct QuestEntry {
        std::uint16_t Id = 0;
        std::uint8_t State = 0;
        std::array<std::uint16_t, 4> Kills{};
    };

    struct QuestMenu {
        std::uint16_t NpcId = 0;
        std::uint8_t Flag = 0;
        std::int32_t QuestId = 0;
        std::int32_t HeaderTextId = 0;
        std::array<std::int32_t, 12> ButtonTextIds{};
        std::string LuaFile;  ///< the server's script, which the answer names again
    };

    using SayTexts = std::array<std::int32_t, 8>;

    const std::map<std::uint16_t, QuestEntry>& Quests() const { return quests_; }

    /// An operation on a quest, which goes by its place in the server's table of quest helpers.
    bool RequestQuestOp(std::uint8_t operation, std::uint32_t helperIndex);
    bool RequestQuestGiveUp(std::uint32_t helperIndex);
    /// Answers a menu; without a script's name, the last one.
    bool SendQuestMenuSelect(std::uint8_t buttonIndex, std::string_view luaFile = {});

    void HandleQuest(ZoByteBuffer& in);
    void HandleSelectMsg(ZoByteBuffer& in);
    void HandleNpcSay(ZoByteBuffer& in);

    Event<> OnQuestsChanged;
    /// Quest and its new state; 4 when it is gone.
    Event<std::uint16_t, std::uint8_t> OnQuestStateChanged;
    /// Text, a value of the server's, and the NPC that was clicked last.
    Event<std::uint32_t, std::uint16_t, std::uint16_t> OnQuestNpcMessage;
    Event<std::uint32_t> OnQuestShowMap;
    Event<const QuestMenu&> OnQuestMenu;
    Event<const SayTexts&> OnNpcSay;

private:
    void ReadList(ZoByteBuffer& in);
    void ReadState(ZoByteBuffer& in);
    void ReadKills(ZoByteBuffer& in);
    void ReadNpcMessage(ZoByteBuffer& in);

    SessionLink& link_;
    std::map<std::uint16_t, QuestEntry> quests_;
    std::string lastQuestLua_;
};

}  // namespace ZoMobile
