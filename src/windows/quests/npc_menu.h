#pragma once

#include "core/session_follower.h"
#include "session/quests/quests.h"
#include "windows/quests/npc_menu_panel.h"

namespace ZoMobile {

struct VoskerTowerInfo;

/// What NPCs say and offer: the server's menus and pages, the quests of an NPC, the tower, and menus of
/// other windows.
class ZoQuestMenuWindow final : public SessionFollower {
public:
    // Of the current client. Where nothing can be shown, the first item acts at once.
    /// Without an NPC; ends with "İptal".
    static void ShowTitled(const std::string& title, std::string body, std::vector<MenuItem> items);
    /// Under the NPC's name; ends with "Uzaklaş.".
    static void ShowCustom(std::uint16_t npcId, std::string body, std::vector<MenuItem> items);
    static void ShowCustom(std::uint16_t npcId, const std::string& portrait, std::string body,
                           std::vector<MenuItem> items);

    bool Visible() const { return panel_.Visible(); }
    void Close() { panel_.Close(); }

private:
    static void ShowCore(std::uint16_t npcId, const std::optional<std::string>& title,
                         const std::string& portrait, std::string body, std::vector<MenuItem> items);

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Close(); }
    void ShowMenu(const QuestsFamily::QuestMenu& menu);
    /// A menu without buttons stands for something else. False when it is to be shown after all.
    bool OpenInstead(const QuestsFamily::QuestMenu& menu, const std::string& name, const std::string& body,
                     std::vector<MenuItem>& items);
    void ShowNpcQuests(int talk, std::uint16_t npc, std::uint16_t entity);
    void QuestStateChanged(std::uint16_t quest, std::uint8_t state);
    void ShowSay(std::vector<int> pages);
    bool AskForVosker(std::uint16_t npcId);
    void ShowVosker(const VoskerTowerInfo& info);
    void Open(const std::string& title, std::string body, Ref<Sprite> portrait, std::vector<MenuItem> items);
    std::string NameOf(std::uint16_t npcId) const;
    /// A text of the tables as the player reads it.
    std::string Spoken(const std::string* text) const;

    NpcMenuPanel panel_;
    float questActionAt_ = -100;
    /// Whose list of the tower was asked for, until the player turns to something else.
    std::optional<std::uint16_t> voskerNpc_;
    std::uint16_t clickedForVosker_ = 0;
};

}  // namespace ZoMobile
