/*
 * Keeps the own character's record up to date and tells the rest of the session about it.
 * HandleMyInfo replaces the whole record and hands its parts to loot, clan, premium, nation and
 * inventory; the smaller handlers then patch single figures and raise the matching events. Most of
 * these patches need hasSelfInfo_, so they are dropped until a record has been parsed. The own
 * user id is kept apart from the record, because it is needed to recognise messages about this
 * character even before that.
 */
#include "session/self/self.h"

#include <algorithm>

#include "base/log.h"
#include "session/entry/entry.h"
#include "session/items/items.h"
#include "session/items/loot.h"
#include "session/merchants/premium.h"
#include "session/nearby/nearby.h"
#include "session/party/clan.h"
#include "session/self/names.h"
#include "session/self/points.h"
#include "session/self/zones.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint16_t UnknownSource = 0xFFFF;

/// What the character wears, as the inventory or else the character selection knows it.
std::optional<AppearanceItems> KnownEquipment(TarrowOnlineSession& session) {
    // The loaded inventory comes first, as it is kept during play; the character selection serves
    // before the first load. The result is a hint for the parser, and an empty one is allowed.
    if (session.Items().Inventory().Loaded()) return session.Items().Inventory().EquippedForAppearance();
    for (const CharacterSlot& slot : session.Entry().Characters())
        if (!slot.IsEmpty && slot.CharId == session.Entry().SelectedCharacterName())
            return slot.EquippedItemIds;
    return {};
}

}  // namespace

void SelfFamily::HandleMyInfo(ByteSpan payload) {
    auto& session = link_.Session();
    // Stored before parsing, so the id is known even if the record is rejected.
    if (payload.size() >= 2) ownUserId_ = ReadAt<std::uint16_t>(payload, 0);
    auto record = PlayerPacketParser::TryParseMyInfo(payload, KnownEquipment(session));
    // A rejected record leaves the earlier one and hasSelfInfo_ untouched.
    if (!record) return Log::Warn("ZOMOBILE_SELF_INFO_PARSE_FAILED: bytes={}", payload.size());

    // Renamed, and the answer that told it got lost with the connection.
    if (hasSelfInfo_ && selfInfo_.Name == session.Entry().SelectedCharacterName())
        session.Names().NoteName(record->Name);
    // The name check above compares the old name with the selected one, so it has to run before
    // this replaces the record.
    selfInfo_ = std::move(*record);
    hasSelfInfo_ = true;
    session.Loot().RestoreBlockedLootItems(selfInfo_.Name);
    session.Clan().ResetClanDataIfChanged(selfInfo_.ClanId);
    session.Entry().SetNation(selfInfo_.Nation);
    session.Premium().SeedPremiumsFromMyInfo(selfInfo_);
    // The inventory is filled before OnSelfInfoReceived, so its listeners can already read it.
    TakeInventory();
    OnSelfInfoReceived(selfInfo_);
    const SelfPlayerInfo& self = selfInfo_;
    Log::Info("ZOMOBILE_SELF_INFO: {} id={} race={} class={} level={} rebirth={} clan={} hp={}/{} mp={}/{}",
              self.Name, self.UserId, self.Race, self.ClassId, self.Level, self.RebirthLevel, self.ClanName,
              self.HP, self.MaxHP, self.MP, self.MaxMP);
}

void SelfFamily::TakeInventory() {
    ZoInventory& inventory = link_.Session().Items().Inventory();
    const SelfPlayerInfo& self = selfInfo_;
    inventory.SetNote(self.InventoryNote);
    // No items means that the block could not be read, not that the bags are empty, so the
    // inventory keeps what it had.
    if (!self.Items.empty()) inventory.Load(self.Items, self.Gold, self.ItemWeight, self.MaxWeight);
    Log::Info("ZOMOBILE_INVENTORY: {} {}", self.Items.empty() ? "okunamadi" : "yuklendi", self.InventoryNote);
}

void SelfFamily::NotifyBuild() const {
    ZoInventory& inventory = link_.Session().Items().Inventory();
    // Keeps the carried weight and changes just the limit.
    inventory.SetWeight(inventory.Weight(), selfInfo_.MaxWeight);
    NotifyStats();
    NotifyVitals();
}

void SelfFamily::HandleDead(ByteSpan payload) {
    if (payload.size() < 2) return;
    auto id = ReadAt<std::uint16_t>(payload, 0);
    if (hasSelfInfo_ && id == ownUserId_) {
        // RequestRegene checks this value, and it is set without waiting for an HP message.
        selfInfo_.HP = 0;
        NotifyVitals();
    }
    NearbyFamily& nearby = link_.Session().Nearby();
    if (PlayerSpawnInfo* player = nearby.FindPlayer(id)) player->Dead = true;
    // Raised for the own id as well, and also when no nearby player was found.
    nearby.OnPlayerDied(id);
}

void SelfFamily::HandleHp(ByteSpan payload) {
    if (!hasSelfInfo_ || payload.size() < 4) return;
    ByteReader in(payload);
    int before = selfInfo_.HP;
    selfInfo_.MaxHP = in.U16();
    selfInfo_.HP = in.U16();
    int change = selfInfo_.HP - before;
    NotifyVitals();
    // The change is signed: from 500 to 350 gives -150. The source follows the two HP figures and
    // may be absent, in which case UnknownSource is passed. The vitals are notified even if HP
    // stayed the same.
    if (change != 0) OnSelfHpDelta(change, in.Remaining() >= 2 ? in.U16() : UnknownSource);
}

void SelfFamily::HandleMp(ByteSpan payload) {
    if (!hasSelfInfo_ || payload.size() < 4) return;
    ByteReader in(payload);
    int before = selfInfo_.MP;
    selfInfo_.MaxMP = in.U16();
    selfInfo_.MP = in.U16();
    if (selfInfo_.MP != before) OnSelfMpDelta(selfInfo_.MP - before);
    NotifyVitals();
}

void SelfFamily::HandleExp(ByteSpan payload) {
    constexpr std::uint8_t notTheTotal = 2;
    // The total stands in the 8 bytes after the first one, hence 9; a message marked with 2 does
    // not hold it and is skipped.
    if (!hasSelfInfo_ || payload.size() < 9 || payload[0] == notTheTotal) return;
    selfInfo_.Exp = ReadAt<std::int64_t>(payload, 1);
    OnSelfExpChanged(selfInfo_.Exp, selfInfo_.MaxExp, selfInfo_.Level);
}

void SelfFamily::HandleLevel(ByteSpan payload) {
    if (!hasSelfInfo_ || payload.size() < 30) return;
    ByteReader in(payload);
    // Level messages can concern other characters, so the id is checked before anything is stored.
    if (in.U16() != ownUserId_) return;
    SelfPlayerInfo& self = selfInfo_;
    self.Level = in.U8();
    self.BonusPoints = in.I16();
    // The server's count still includes points whose raises are on their way, though they are
    // already shown as spent. Told 5 with 2 raises due, 3 are shown; without the subtraction those
    // points would reappear as free.
    const int freeSkillPoints = in.U8() - link_.Session().Points().SkillRaises();
    if (self.SkillPoints) self.SkillPoints->front() = static_cast<std::uint8_t>(std::max(0, freeSkillPoints));
    self.MaxExp = in.I64();
    self.Exp = in.I64();
    self.MaxHP = in.U16();
    self.HP = in.U16();
    self.MaxMP = in.U16();
    self.MP = in.U16();
    OnSelfExpChanged(self.Exp, self.MaxExp, self.Level);
    NotifyVitals();
    NotifyStats();
}

void SelfFamily::HandleZoneAbility(ByteSpan payload) {
    constexpr std::uint8_t abilityOfZone = 1, statusBit = 2;
    if (payload.size() < 3) return;
    if (payload[0] == abilityOfZone) {
        zoneAbility_ = payload[2];
        Log::Info("ZOMOBILE_ZONE_ABILITY: zone={} type={}", link_.Session().Zones().SelectedZone(),
                  zoneAbility_);
    } else if (payload[0] == statusBit && payload[1] >= 1 && payload[1] <= 7) {
        // Byte 1 names the bit and byte 2 switches it. Bit 3 is 8, so switching it off turns a
        // mask of 10 into 2 and leaves the others alone.
        int bit = 1 << payload[1];
        statusMask_ = static_cast<std::uint8_t>(payload[2] ? statusMask_ | bit : statusMask_ & ~bit);
        OnSelfStatusChanged(statusMask_);
    }
}

}  // namespace ZoMobile
