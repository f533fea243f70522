#pragma once

#include "realm/world/feature.h"

namespace ZoMobile::Realm {

/// Lets the NPCs of any feature speak. Speeches and captions go by their ids in the client's tables,
/// assets/UI/ZO/quest_talk.txt and quest_menu.txt:
///
///   world.Get<NpcMenus>().Give(1151, 11510, {{11511, [this](Hero& hero) { OpenForge(hero); }}});
class NpcMenus final : public Feature {
public:
    struct Line {
        i32 caption;
        std::function<void(Hero&)> chosen{};
    };
    static constexpr i32 Farewell = 1;  ///< a caption that every menu may end with

    explicit NpcMenus(GameWorld& world);

    /// Whoever talks to an NPC of that prototype is offered these lines.
    void Give(i16 prototype, i32 speech, std::vector<Line> lines);
    /// For an NPC whose answer depends on who asks.
    void OnTalk(i16 prototype, std::function<void(Hero&, Creature&)> answer);

    /// A menu of the NPC that the hero talks to. Without lines, flag and script tell the client what to open.
    void Offer(Hero& hero, i32 speech, std::vector<Line> lines, u8 flag = 0,
               std::string_view script = "menu");
    /// Up to eight pages.
    static void Say(Hero& hero, std::vector<i32> speeches);

private:
    bool Talk(Hero& hero, ZoByteBuffer& in);
    bool Choose(Hero& hero, ZoByteBuffer& in);
    void OnLeft(Hero& hero) override { talks_.erase(hero.id); }

    struct Conversation {
        u16 npc = 0;
        std::vector<Line> lines;
    };
    std::map<i16, std::function<void(Hero&, Creature&)>> answers_;
    std::map<u16, Conversation> talks_;
};

}  // namespace ZoMobile::Realm
