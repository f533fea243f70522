#include "realm/quests/npc_menus.h"

namespace ZoMobile::Realm {

NpcMenus::NpcMenus(GameWorld& world) : Feature(world) {
    On(WizNpcEvent, &NpcMenus::Talk);
    On(WizSelectMsg, &NpcMenus::Choose);
}

void NpcMenus::Give(i16 prototype, i32 speech, std::vector<Line> lines) {
    OnTalk(prototype, [=, this](Hero& hero, Creature&) { Offer(hero, speech, lines); });
}

void NpcMenus::OnTalk(i16 prototype, std::function<void(Hero&, Creature&)> answer) {
    answers_[prototype] = std::move(answer);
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

bool NpcMenus::Talk(Hero& hero, ZoByteBuffer& in) {
    in.Skip(1);
    auto* npc = dynamic_cast<Creature*>(world_.Find(in.ReadUInt16()));
    talks_[hero.id] = {npc ? npc->id : u16(0), {}};
    if (!npc || !answers_.contains(npc->prototype)) return false;
    answers_[npc->prototype](hero, *npc);
    return true;
}

bool NpcMenus::Choose(Hero& hero, ZoByteBuffer& in) {
    const std::size_t button = in.ReadUInt8();
    const std::vector<Line> lines = std::exchange(talks_[hero.id].lines, {});
    if (button >= lines.size()) return false;
    if (lines[button].chosen) lines[button].chosen(hero);
    return true;
}

void AddNpcMenus(GameWorld& world) { world.Install<NpcMenus>(); }

}  // namespace ZoMobile::Realm
