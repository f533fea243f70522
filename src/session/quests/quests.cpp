/*
 * Mirrors the server's quest list and passes on the menus and lines of NPCs. HandleQuest sorts
 * messages by their first byte to readers that update quests_ and then raise events. A menu also
 * leaves its script's name in lastQuestLua_, which SendQuestMenuSelect falls back on, so a menu
 * has to arrive before an answer without a name makes sense.
 */
#include "session/quests/quests.h"

#include "base/log.h"
#include "session/nearby/states.h"
#include "session/session.h"

namespace ZoMobile {

namespace {
enum Sub { List = 1, State = 2, NpcMessage = 7, Kills = 9, MapMarker = 11 };
constexpr std::uint8_t giveUp = 5;
constexpr std::uint8_t running = 1, removed = 4;
}  // namespace

bool QuestsFamily::RequestQuestOp(std::uint8_t operation, std::uint32_t helperIndex) {
    return link_.MayPlay() && link_.Send(WizQuest, operation, helperIndex);
}

bool QuestsFamily::RequestQuestGiveUp(std::uint32_t helperIndex) {
    return RequestQuestOp(giveUp, helperIndex);
}

bool QuestsFamily::SendQuestMenuSelect(std::uint8_t buttonIndex, std::string_view luaFile) {
    return link_.MayPlay(Allow::Suspended) &&
           link_.Send(WizSelectMsg, buttonIndex, ShortLatinText{luaFile.empty() ? lastQuestLua_ : luaFile},
                      std::uint8_t{0xFF});
}

// Each sub-message has a least size that covers the fixed fields its reader takes unchecked;
// shorter or unknown ones are dropped silently.
void QuestsFamily::HandleQuest(ZoByteBuffer& in) {
    if (in.Size() == 0) return;
    int sub = in.ReadUInt8();
    if (sub == List && in.Remaining() >= 2) ReadList(in);
    if (sub == State && in.Remaining() >= 3) ReadState(in);
    if (sub == NpcMessage && in.Remaining() >= 6) ReadNpcMessage(in);
    if (sub == Kills && in.Remaining() >= 3) ReadKills(in);
    if (sub == MapMarker && in.Remaining() >= 4) OnQuestShowMap(in.ReadUInt32());
}

// The list replaces everything known, so kill counts are zero afterwards until ReadKills fills
// them. If the count promises more entries than there are bytes, reading stops at the last whole
// one.
void QuestsFamily::ReadList(ZoByteBuffer& in) {
    quests_.clear();
    for (int left = in.ReadUInt16(); left > 0 && in.Remaining() >= 3; --left) {
        std::uint16_t id = in.ReadUInt16();
        quests_[id] = {.Id = id, .State = in.ReadUInt8()};
    }
    OnQuestsChanged();
}

// Tells a real change from a repeat by keeping the former state, with 0 for an unknown quest. If
// state 1 comes twice, the second raises only OnQuestsChanged; removing a quest that was not
// stored does the same.
void QuestsFamily::ReadState(ZoByteBuffer& in) {
    std::uint16_t id = in.ReadUInt16();
    std::uint8_t state = in.ReadUInt8(), before = 0;
    auto known = quests_.find(id);
    bool stored = known != quests_.end();
    if (stored) before = known->second.State;
    if (state == removed) {
        quests_.erase(id);
    } else {
        // Only the state is written, so the kill counts of a known quest survive the change.
        auto& quest = quests_[id];
        quest.Id = id;
        quest.State = state;
    }
    OnQuestsChanged();
    if (state != before && (stored || state != removed)) OnQuestStateChanged(id, state);
}

void QuestsFamily::ReadKills(ZoByteBuffer& in) {
    constexpr int oneCounter = 2;
    int kind = in.ReadUInt8();
    std::uint16_t id = in.ReadUInt16();
    // Counts may arrive for a quest not yet listed, which is then taken as running; a known entry
    // keeps its state.
    auto& quest = quests_.try_emplace(id, QuestEntry{.Id = id, .State = running}).first->second;
    if (kind == oneCounter) {
        if (in.Remaining() < 3) return;
        std::size_t number = in.ReadUInt8();
        std::uint16_t count = in.ReadUInt16();
        // Counters are numbered from 1 in the message, so number 4 is the last slot, Kills[3].
        // Other numbers are ignored.
        if (number >= 1 && number <= quest.Kills.size()) quest.Kills[number - 1] = count;
    } else {
        // Any other kind carries the counters in a row; those the message no longer holds keep
        // their old value.
        for (auto& kills : quest.Kills)
            if (in.Remaining() >= 2) kills = in.ReadUInt16();
    }
    OnQuestsChanged();
}

void QuestsFamily::ReadNpcMessage(ZoByteBuffer& in) {
    std::uint32_t text = in.ReadUInt32();
    std::uint16_t value = in.ReadUInt16();
    Log::Info("ZOMOBILE_QUEST_NPCMSG: talk={} npc={}", text, value);
    // The NPC is not part of the message but whichever one was clicked last by the time it
    // arrives.
    OnQuestNpcMessage(text, value, link_.Session().States().LastClickedNpcId());
}

void QuestsFamily::HandleSelectMsg(ZoByteBuffer& in) {
    // Anything that does not end exactly with the script's name is another menu.
    constexpr std::size_t nameLengthAt = 59;
    auto payload = in.View();
    // The fixed fields take 2 + 1 + 4 + 4 + 12 * 4 = 59 bytes, then comes the length of the name.
    // With a name of 10 the payload must be exactly 70 bytes.
    if (payload.size() <= nameLengthAt || payload.size() != nameLengthAt + 1 + payload[nameLengthAt]) return;
    QuestMenu menu;
    menu.NpcId = in.ReadUInt16();
    menu.Flag = in.ReadUInt8();
    menu.QuestId = in.ReadInt32();
    menu.HeaderTextId = in.ReadInt32();
    for (auto& text : menu.ButtonTextIds) text = in.ReadInt32();
    in.SByte();
    // Remembered before the event, so that a listener may answer the menu at once without naming
    // the script.
    menu.LuaFile = lastQuestLua_ = in.ReadZoString();
    Log::Info("ZOMOBILE_QUEST_MENU: npc={} talk={} lua={}", menu.NpcId, menu.HeaderTextId, menu.LuaFile);
    OnQuestMenu(menu);
}

void QuestsFamily::HandleNpcSay(ZoByteBuffer& in) {
    // Eight bytes are passed over, then eight text ids of four bytes each: 8 + 32 = 40.
    if (in.Size() < 40) return;
    in.Skip(8);
    SayTexts texts;
    for (auto& text : texts) text = in.ReadInt32();
    OnNpcSay(texts);
}

}  // namespace ZoMobile
