#pragma once

#include "realm/world/feature.h"

namespace ZoMobile::Realm {

/// Lets the NPCs of any feature answer whoever talks to them:
///
///   NpcMenus& menus = world.Get<NpcMenus>();
///   menus.Add(MakeTownsman("Postacı", 1201, {821, 4.8f, 505}), [&menus](Hero& hero, Creature&) {
///       menus.Offer(hero, 12010, {{12011, [](Hero& who) { ChangeGold(who, 5); }}, {NpcMenus::Farewell}});
///   });
///
/// Speeches and captions go by their ids in the client's tables, assets/UI/ZO/quest_talk.txt and
/// quest_menu.txt.
class NpcMenus final : public Feature {
public:
    struct Line {
        i32 caption;
        std::function<void(Hero&)> chosen{};
    };
    static constexpr i32 Farewell = 1;  ///< a caption that every menu may end with

    explicit NpcMenus(GameWorld& world);

    /// Brings an NPC, and what it does when it is talked to.
    using Answer = std::function<void(Hero&, Creature&)>;
    Creature& Add(Creature npc, Answer answer);
    /// Flag and script tell the client what to open.
    Creature& Serve(Creature npc, u8 flag, i32 speech = -1, std::string_view script = "");

    /// A menu of the NPC that the hero talks to.
    void Offer(Hero& hero, i32 speech, std::vector<Line> lines, u8 flag = 0,
               std::string_view script = "menu");
    /// Up to eight pages.
    static void Say(Hero& hero, std::vector<i32> speeches);

private:
    void Talk(Hero& hero, ZoByteBuffer& in);
    bool Choose(Hero& hero, ZoByteBuffer& in);
    void OnLeft(Hero& hero) override { talks_.erase(hero.id); }

    struct Conversation {
        u16 npc = 0;
        std::vector<Line> lines;
    };
    std::map<const Creature*, Answer> answers_;
    std::map<u16, Conversation> talks_;
};

}  // namespace ZoMobile::Realm
