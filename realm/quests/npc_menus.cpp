/*
 * Runs the conversations between heroes and NPCs. Talk notes which NPC was addressed and calls its
 * answer, which may Offer a menu; Choose then runs the line that was picked. The conversation in
 * between is kept by hero id, so Offer relies on Talk having set the NPC.
 */
#include "realm/quests/npc_menus.h"

namespace ZoMobile::Realm {

NpcMenus::NpcMenus(GameWorld& world) : Feature(world) {
    On(WizNpcEvent, &NpcMenus::Talk);
    On(WizSelectMsg, &NpcMenus::Choose);
}

Creature& NpcMenus::Add(Creature npc, Answer answer) {
    Creature& added = world_.Add(std::move(npc));
    // Keyed by the address of the creature inside the world, since that is the object Talk looks
    // up again.
    answers_[&added] = std::move(answer);
    return added;
}

Creature& NpcMenus::Serve(Creature npc, u8 flag, i32 speech, std::string_view script) {
    // The lambda copies the view but not its characters, so script must outlive the NPC, as a
    // literal does.
    return Add(std::move(npc), [=, this](Hero& hero, Creature&) { Offer(hero, speech, {}, flag, script); });
}

void NpcMenus::Offer(Hero& hero, i32 speech, std::vector<Line> lines, u8 flag, std::string_view script) {
    constexpr std::size_t Buttons = 12;
    Conversation& talk = talks_[hero.id];
    auto menu = ZoByteBuffer::Of(talk.npc, flag, i32(0), speech);
    for (std::size_t i = 0; i < Buttons; ++i) menu.Write(i < lines.size() ? lines[i].caption : i32(-1));
    menu.Write(ShortLatinText{script});
    talk.lines = std::move(lines);
    hero.SayPayload(WizSelectMsg, menu);
}

void NpcMenus::Say(Hero& hero, std::vector<i32> speeches) {
    speeches.resize(8, -1);
    auto pages = ZoByteBuffer::Of(i32(-1), i32(-1));
    for (const i32 speech : speeches) pages.Write(speech);
    hero.SayPayload(WizNpcSay, pages);
}

void NpcMenus::Talk(Hero& hero, ZoByteBuffer& in) {
    in.Skip(1);
    auto* npc = dynamic_cast<Creature*>(world_.Find(in.ReadUInt16()));
    talks_[hero.id] = {npc ? npc->id : u16(0), {}};
    if (const auto answer = answers_.find(npc); answer != answers_.end()) answer->second(hero, *npc);
}

bool NpcMenus::Choose(Hero& hero, ZoByteBuffer& in) {
    const std::size_t button = in.ReadUInt8();
    // Taken out before the callback runs, so it may offer a new menu without losing it, and a
    // second press finds no lines.
    const std::vector<Line> lines = std::exchange(talks_[hero.id].lines, {});
    if (button >= lines.size()) return false;
    if (lines[button].chosen) lines[button].chosen(hero);
    return true;
}

void AddNpcMenus(GameWorld& world) { world.Install<NpcMenus>(); }

}  // namespace ZoMobile::Realm
