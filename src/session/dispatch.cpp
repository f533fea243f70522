/*
 * Routes each game packet to family handlers through two fixed tables, one keyed by opcode and one
 * by the leading bytes of an extension payload. DispatchGamePacket is the way in: it unpacks
 * compressed packets and feeds the result back to itself, scans the extension table for extension
 * packets, and looks up the rest in an index built from the first table. Each row pairs its key
 * with a Handler, which reduces differing families, payload forms and return types to one bool
 * call. The first handler to answer true ends the search, so the order of rows that share a key is
 * part of the behaviour.
 */
#include "session/dispatch.h"

#include <array>
#include <functional>
#include <vector>

#include "base/log.h"
#include "net/opcodes.h"
#include "session/compressed_packet.h"
#include "session/families.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

using Session = TarrowOnlineSession;

/// Any handler of a family: it takes the payload as a buffer or as bytes, and may answer whether it took
/// the packet (one that answers nothing always did).
class Handler {
public:
    // Family, Result and Payload are deduced from the two member pointers. Both must name the same
    // Family, so a row that joins the accessor of one family to a method of another does not
    // compile.
    template <class Family, class Result, class Payload>
    Handler(Family& (Session::*family)(), Result (Family::*handle)(Payload)) {
        // The closure holds just the two member pointers and gets the session with each call. The
        // tables can therefore be static and shared between sessions, and the family is fetched
        // from the session at the moment of the call.
        call_ = [family, handle](Session& session, ZoByteBuffer& payload) {
            // decltype(auto) passes on the handler's own return type, void included, so that the
            // test on Result below can choose what to do with it.
            auto pass = [&]() -> decltype(auto) {
                // The branch that does not fit is discarded at compile time, since a handler
                // compiles with just one of the two arguments. The match is exact: a parameter of
                // type const ByteSpan& would land in the other branch.
                if constexpr (std::is_same_v<Payload, ByteSpan>)
                    return ((session.*family)().*handle)(payload.View());
                else
                    return ((session.*family)().*handle)(payload);
            };
            // Just an exact bool counts as an answer. Any other result, an int for example, is
            // thrown away by the comma operator and the packet counts as taken, which keeps it
            // from later rows. A handler that shares its key with a later row must therefore
            // return bool if it is to decline anything.
            if constexpr (std::is_same_v<Result, bool>)
                return pass();
            else
                return pass(), true;
        };
    }
    bool operator()(Session& session, ZoByteBuffer& payload) const {
        // A handler that declined may already have read part of the payload. Without this step the
        // next row would start in the middle: of the seven rows for WizItemUpgrade, the last must
        // still see the first byte.
        payload.Rewind();
        return call_(session, payload);
    }

private:
    // Hides the concrete family and method types, so that rows of unrelated families can stand in
    // one vector.
    std::function<bool(Session&, ZoByteBuffer&)> call_;
};

struct Row {
    // Family and Method are here the types of the member pointers, not classes; the Handler
    // constructor takes them apart. As a template, this constructor lets the table name the two
    // pointers directly.
    template <class Family, class Method>
    Row(std::uint8_t opcode, Family family, Method method) : opcode(opcode), handler(family, method) {}
    // One byte wide, so it can index the 256 slots in DispatchGamePacket without a range check.
    std::uint8_t opcode;
    Handler handler;
};

/// A row of the extension channel: the first byte, the least length, and the second byte where it matters.
struct ExtensionRow {
    // The second byte comes last and defaults to -1, so that rows which do not care about it can
    // leave it out.
    template <class Family, class Method>
    ExtensionRow(std::uint8_t operation, int length, Family family, Method method, int second = -1)
        : operation(operation), length(length), second(second), handler(family, method) {}
    // The payload must not be empty, because its first byte is read before any length is checked;
    // DispatchExtension sees to that. A true answer means just that the handler may be asked, and
    // the handler can still decline.
    bool Takes(ByteSpan payload) const {
        // A row with operation 0xB6, length 2 and second 5 matches B6 05 and also B6 05 00, but
        // not B6 alone, which is too short, nor B6 07. The extra size test protects the read of
        // payload[1] in a row whose least length is 1.
        return payload[0] == operation && payload.size() >= static_cast<std::size_t>(length) &&
               (second < 0 || (payload.size() > 1 && payload[1] == second));
    }
    std::uint8_t operation;
    // Counts the operation byte too, and is a lower bound: longer payloads match as well.
    int length;
    // An int and not a byte, so that -1 for "does not matter" stays apart from the real values 0
    // to 255.
    int second;
    Handler handler;
};

/// Rows of one opcode are offered the packet from the top, until one takes it.
const std::vector<Row>& PacketTable() {
    // Order matters just among rows with the same opcode. WizTradeNpc goes to Services first and
    // reaches Shop if that handler returns false; WizClassChange is offered to Rebirth before
    // Points. A new row for an opcode already listed must stand above any row that takes every
    // packet, or it will not be reached.
    static const std::vector<Row> table = {
        {WizVersionCheck, &Session::Entry, &EntryFamily::HandleVersion},
        {WizLogin, &Session::Entry, &EntryFamily::HandleLogin},
        {WizAllcharInfoReq, &Session::Entry, &EntryFamily::ParseCharacterList},
        {WizSelNation, &Session::Entry, &EntryFamily::HandleNation},
        {WizNewChar, &Session::Entry, &EntryFamily::HandleNewCharResponse},
        {WizSelChar, &Session::Entry, &EntryFamily::HandleSelectCharResponse},
        {WizGamestart, &Session::Entry, &EntryFamily::HandleGameStart},
        {WizMyinfo, &Session::Self, &SelfFamily::HandleMyInfo},
        {WizDead, &Session::Self, &SelfFamily::HandleDead},
        {WizHpChange, &Session::Self, &SelfFamily::HandleHp},
        {WizMspChange, &Session::Self, &SelfFamily::HandleMp},
        {WizExpChange, &Session::Self, &SelfFamily::HandleExp},
        {WizLevelChange, &Session::Self, &SelfFamily::HandleLevel},
        {WizZoneability, &Session::Self, &SelfFamily::HandleZoneAbility},
        {WizUserInout, &Session::Nearby, &NearbyFamily::HandleUserInOut},
        {WizReqUserin, &Session::Nearby, &NearbyFamily::HandleUserBatch},
        {WizRegionchange, &Session::Nearby, &NearbyFamily::HandleRegionChange},
        {WizMove, &Session::Nearby, &NearbyFamily::HandleMove},
        {WizRotate, &Session::Nearby, &NearbyFamily::HandleRotate},
        {WizUserlookChange, &Session::Nearby, &NearbyFamily::HandleUserLookChange},
        {WizNpcInout, &Session::Nearby, &NearbyFamily::HandleNpcInOut},
        {WizReqNpcin, &Session::Nearby, &NearbyFamily::HandleNpcBatch},
        {WizNpcRegion, &Session::Nearby, &NearbyFamily::HandleNpcRegion},
        {WizNpcMove, &Session::Nearby, &NearbyFamily::HandleNpcMove},
        {WizAttack, &Session::States, &StatesFamily::HandleAttack},
        {WizStateChange, &Session::States, &StatesFamily::HandleStateChange},
        {WizStealthDetect, &Session::States, &StatesFamily::HandleStealthDetect},
        {WizEffect, &Session::States, &StatesFamily::HandleEffect},
        {WizZoneChange, &Session::Zones, &ZonesFamily::HandleZoneChange},
        {WizWarpList, &Session::Zones, &ZonesFamily::HandleWarpList},
        {WizItemMove, &Session::Items, &ItemsFamily::HandleItemMove},
        {WizItemRemove, &Session::Items, &ItemsFamily::HandleItemRemove},
        {WizItemCountChange, &Session::Items, &ItemsFamily::HandleItemCounts},
        {WizGoldChange, &Session::Items, &ItemsFamily::HandleGold},
        {WizWeightChange, &Session::Items, &ItemsFamily::HandleWeight},
        {WizTradeNpc, &Session::Services, &ServicesFamily::HandleTradeNpc},
        {WizTradeNpc, &Session::Shop, &ShopFamily::HandleMerchantNpc},
        {WizRepairNpc, &Session::Services, &ServicesFamily::HandleRepairNpc},
        {WizRepairNpc, &Session::Shop, &ShopFamily::HandleMerchantNpc},
        {WizItemRepair, &Session::Services, &ServicesFamily::HandleItemRepairResult},
        {WizItemTrade, &Session::Shop, &ShopFamily::HandleMerchantResult},
        {WizMerchant, &Session::Stalls, &StallsFamily::HandlePlayerMerchant},
        {WizMerchantInout, &Session::Stalls, &StallsFamily::HandleMerchantInOut},
        {WizPremium, &Session::Premium, &PremiumFamily::HandlePremiumPacket},
        {WizWarehouse, &Session::Warehouse, &WarehouseFamily::HandleWarehousePacket},
        {WizClanwarehouse, &Session::Warehouse, &WarehouseFamily::HandleClanWarehousePacket},
        {WizVipwarehouse, &Session::VipStorage, &VipStorageFamily::HandleVipWarehousePacket},
        {WizExchange, &Session::Trade, &TradeFamily::HandleExchangePacket},
        {WizShoppingMall, &Session::Letters, &LettersFamily::HandleShoppingMall},
        {WizMagicProcess, &Session::Magic, &MagicFamily::HandleMagicProcess},
        {WizTargetHp, &Session::Magic, &MagicFamily::HandleTargetHp},
        {WizChat, &Session::Chat, &ChatFamily::HandleChat},
        {WizChatTarget, &Session::Chat, &ChatFamily::HandleChatTarget},
        {WizLogosshout, &Session::Chat, &ChatFamily::HandleSystemNotice},
        {WizNoticeSend, &Session::Chat, &ChatFamily::HandleLoginNotice},
        {WizKillassist, &Session::Chat, &ChatFamily::HandleKillAssist},
        {WizBattleEvent, &Session::Tournament, &TournamentFamily::HandleBattleEvent},
        {WizNationChat, &Session::ChatRooms, &ChatRoomsFamily::HandleNationChat},
        {WizPointChange, &Session::Points, &PointsFamily::HandleStatPoint},
        {WizSkillptChange, &Session::Points, &PointsFamily::HandleSkillPoint},
        {WizClassChange, &Session::Rebirth, &RebirthFamily::HandleRebirthClassChange},
        {WizClassChange, &Session::Points, &PointsFamily::HandleSkillReset},
        {WizRegene, &Session::Points, &PointsFamily::HandleRegene},
        {WizWarp, &Session::Points, &PointsFamily::HandleHomeWarp},
        {WizParty, &Session::Party, &PartyFamily::HandleParty},
        {WizPartyHp, &Session::Party, &PartyFamily::HandlePartyHpLabel},
        {WizTarrowsProcess, &Session::Clan, &ClanFamily::HandleClanMembership},
        {WizCape, &Session::Clan, &ClanFamily::HandleCape},
        {WizPartyBbs, &Session::PartyBoard, &PartyBoardFamily::HandlePartyBbs},
        {WizFriendProcess, &Session::Friends, &FriendsFamily::HandleFriendPacket},
        {WizAchieve, &Session::Achievements, &AchievementsFamily::HandleAchievePacket},
        {WizLoyaltyChange, &Session::Clan, &ClanFamily::HandleLoyaltyChange},
        {WizItemDrop, &Session::Loot, &LootFamily::HandleLootDrop},
        {WizBundleOpenReq, &Session::Loot, &LootFamily::HandleLootOpen},
        {WizItemGet, &Session::Loot, &LootFamily::HandleLootPickup},
        {WizItemUpgrade, &Session::Party, &PartyFamily::HandleViewInfoPreview},
        {WizItemUpgrade, &Session::Upgrades, &UpgradesFamily::HandleItemSeal},
        {WizItemUpgrade, &Session::Upgrades, &UpgradesFamily::HandleQuenby},
        {WizItemUpgrade, &Session::Upgrades, &UpgradesFamily::HandleDisassemble},
        {WizItemUpgrade, &Session::Chaotic, &ChaoticFamily::HandleChaoticUpgrade},
        {WizItemUpgrade, &Session::Pet, &PetFamily::HandlePetUpgrade},
        {WizItemUpgrade, &Session::Anvil, &AnvilFamily::HandleAnvilPacket},
        {WizPet, &Session::Pet, &PetFamily::HandlePet},
        {WizMining, &Session::Labour, &LabourFamily::HandleMiningPacket},
        {WizPing, &Session::Heartbeat, &HeartbeatFamily::HandlePing},
        {WizGenie, &Session::Genie, &GenieFamily::HandleGeniePacket},
        {WizQuest, &Session::Quests, &QuestsFamily::HandleQuest},
        {WizSelectMsg, &Session::Quests, &QuestsFamily::HandleSelectMsg},
        {WizNpcSay, &Session::Quests, &QuestsFamily::HandleNpcSay},
        {WizDailyrank, &Session::DailyQuests, &DailyQuestsFamily::HandleDailyRank},
        {WizNotice, &Session::Schedule, &ScheduleFamily::HandleNoticePacket},
        {WizEvent, &Session::Tower, &TowerFamily::HandleVoskerEvent},
        {WizEvent, &Session::MonsterStone, &MonsterStoneFamily::HandleMonsterStoneEvent},
        {WizEvent, &Session::Border, &BorderFamily::HandleBorderEvent},
        {WizOstreval, &Session::Border, &BorderFamily::HandleBorderTimer},
        {WizOstreval, &Session::MonsterStone, &MonsterStoneFamily::HandleMonsterStoneTimer},
        {WizSiege, &Session::Siege, &SiegeFamily::HandleSiege},
        {WizNameChange, &Session::Names, &NamesFamily::HandleNameChange},
        {WizNationTransfer, &Session::Names, &NamesFamily::HandleNationTransfer},
        {WizKing, &Session::King, &KingFamily::HandleKing},
        {WizRank, &Session::PkRanking, &PkRankingFamily::HandlePkRank},
        {WizCaptcha, &Session::Security, &SecurityFamily::HandleCaptcha},
        {WizHelmet, &Session::Helmet, &HelmetFamily::HandleHelmet},
        {WizObjectEvent, &Session::Siege, &SiegeFamily::HandleObjectEvent},
    };
    return table;
}

/// The same for packets of the extension channel.
const std::vector<ExtensionRow>& ExtensionTable() {
    // Several operations have more than one row, told apart by second byte, length or the
    // handler's answer. B6 05 and B6 06 are offered to Maintenance first, while B6 07 goes
    // straight to Security. For 0xA7 a payload of 9 to 26 bytes skips Rebirth and goes to Premium;
    // one of 46 bytes fits all three rows, and reaches Tags if both Rebirth and Premium decline.
    // When adding a row, check the earlier ones with the same first byte, since lengths are
    // minimums and overlap.
    static const std::vector<ExtensionRow> table = {
        {0xC6, 2, &Session::Voice, &VoiceFamily::HandlePartyVoiceVarlock},
        {0x93, 2, &Session::SocialHub, &SocialHubFamily::HandleSocialHubVarlock},
        {0xB6, 2, &Session::Maintenance, &MaintenanceFamily::HandleInventoryMaintenanceVarlock, 5},
        {0xB6, 2, &Session::Maintenance, &MaintenanceFamily::HandleInventoryMaintenanceVarlock, 6},
        {0xD5, 1, &Session::PkRanking, &PkRankingFamily::HandlePkRankVarlock},
        {0xEB, 2, &Session::OfflineMerchant, &OfflineMerchantFamily::HandleSlaveVarlock},
        {0xF9, 3, &Session::OfflineMerchant, &OfflineMerchantFamily::HandleSlaveVarlock},
        {0xAD, 5, &Session::Rebirth, &RebirthFamily::HandleRebirthVarlock},
        {0xE7, 2, &Session::Rebirth, &RebirthFamily::HandleRebirthVarlock},
        {0xA7, 27, &Session::Rebirth, &RebirthFamily::HandleRebirthVarlock},
        {0xD1, 2, &Session::Tags, &TagsFamily::HandleTagVarlock},
        {0xB6, 2, &Session::Security, &SecurityFamily::HandleAccountSecurityVarlock},
        {0xAE, 2, &Session::Chaotic, &ChaoticFamily::HandleChaoticVarlock},
        {0xB4, 2, &Session::Chaotic, &ChaoticFamily::HandleChaoticVarlock},
        {0xE5, 2, &Session::Chaotic, &ChaoticFamily::HandleChaoticVarlock},
        {0xD9, 84, &Session::Tags, &TagsFamily::HandleViewInfoVarlock},
        {0xF5, 9, &Session::Tags, &TagsFamily::HandleViewInfoVarlock},
        {0x91, 2, &Session::GmPanel, &GmPanelFamily::HandleGmPanelVarlock},
        {0xBA, 2, &Session::AutoDrop, &AutoDropFamily::HandleAutoDropVarlock},
        {0xD8, 15, &Session::Schedule, &ScheduleFamily::HandleEventShowListVarlock},
        {0xF1, 2, &Session::AutoDrop, &AutoDropFamily::HandleAutoUpgradeVarlock},
        {0xB8, 2, &Session::TimedItems, &TimedItemsFamily::HandleTempItemsVarlock},
        {0xBD, 5, &Session::Stalls, &StallsFamily::HandleMerchantMarketList},
        {0xC3, 4, &Session::Stalls, &StallsFamily::HandleMerchantViewer},
        {0xAF, 1, &Session::CollectionRace, &CollectionRaceFamily::HandleCollectionRace},
        {0xD0, 2, &Session::CollectionRace, &CollectionRaceFamily::HandleCollectionRandomPools, 4},
        {0xF6, 2, &Session::Recovery, &RecoveryFamily::HandleReconnectReply},
        {0xE1, 1, &Session::Siege, &SiegeFamily::HandleCswTimer},
        {0xD3, 1, &Session::DailyQuests, &DailyQuestsFamily::HandleDailyQuests},
        {0xF3, 25, &Session::Warehouse, &WarehouseFamily::HandleCoin64Sync},
        {0xF8, 1, &Session::Party, &PartyFamily::HandleVsEvent},
        {0x90, 1, &Session::Statues, &StatuesFamily::HandleHavelmereStatues},
        {0xC4, 9, &Session::Anvil, &AnvilFamily::HandleRate},
        {0xE3, 2, &Session::Perks, &PerksFamily::HandlePerks},
        {0x92, 4, &Session::Schedule, &ScheduleFamily::HandleEventRewards},
        {0xE6, 2, &Session::Exchange, &ExchangeFamily::HandleRightClickExchangePacket},
        {0xE2, 7, &Session::Border, &BorderFamily::HandleTolvennCounts},
        {0xAE, 8, &Session::Loot, &LootFamily::HandleTargetDropList, 1},
        {0xD0, 4, &Session::Genie, &GenieFamily::HandleBlockedNpcs, 1},
        {0xE5, 2, &Session::Loot, &LootFamily::HandleBlockedDropsReset, 1},
        {0xD6, 5, &Session::Premium, &PremiumFamily::HandlePusCategories},
        {0xA8, 5, &Session::Premium, &PremiumFamily::HandlePusItems},
        {0xBC, 1, &Session::Chat, &ChatFamily::HandleVarlockMessage},
        {0xBE, 1, &Session::Chat, &ChatFamily::HandleVarlockMessage},
        {0xE4, 1, &Session::Chat, &ChatFamily::HandleVarlockMessage},
        {0xA7, 9, &Session::Premium, &PremiumFamily::HandleBalances},
        {0xA7, 46, &Session::Tags, &TagsFamily::ReadSelfTagFromUiInfo},
        {0xA9, 9, &Session::Premium, &PremiumFamily::HandleBalances},
        {0xB1, 9, &Session::Premium, &PremiumFamily::HandleBalances},
        {0xB9, 9, &Session::Premium, &PremiumFamily::HandleBalances},
    };
    return table;
}

// Walks the table from the top for each packet, as a match depends on more than the first byte. A
// packet that no row takes is dropped without a log line.
void DispatchExtension(Session& session, ZoByteBuffer& payload) {
    // Takes reads payload[0] unchecked, so an empty payload has to stop here.
    if (payload.Size() == 0) return;
    // Takes is tested first, so a handler in this table can rely on the least length of its row
    // being present.
    for (const ExtensionRow& row : ExtensionTable())
        if (row.Takes(payload.View()) && row.handler(session, payload)) return;
}

/// Packets may be packed several times over, but nobody does so in earnest.
void DispatchCompressed(Session& session, const ZoPacket& packet) {
    // Four layers are accepted and a fifth is refused. The call below opens the first, and the
    // loop opens the second to fourth at depths 1 to 3; if the result is still a compressed packet
    // at depth 4, it is dropped. This bounds the work that one received packet can cause.
    constexpr int deepest = 4;
    auto inner = UnpackCompressed(packet.Payload.View());
    // An empty inner means that a layer was damaged. UnpackCompressed has already logged the
    // reason, so the loop just ends.
    for (int depth = 1; inner && inner->Opcode == WizCompressPacket; ++depth) {
        if (depth == deepest) return Log::Warn("ZOMOBILE_SESSION_COMPRESS_REJECTED: ic ice {} paket", depth);
        // The view points into the packet that is about to be replaced. That works because the
        // assignment happens after the call has returned, so the old packet lives while it is
        // being read.
        inner = UnpackCompressed(inner->Payload.View());
    }
    // The opcode is no longer WizCompressPacket here, so this call does not come back to this
    // function. An extension packet inside a compressed one still finds its table this way.
    if (inner) DispatchGamePacket(session, *inner);
}

}  // namespace

// The packet is not const because handlers move the read position of its payload. When a handler
// throws, the remaining rows are not asked.
void DispatchGamePacket(Session& session, ZoPacket& packet) {
    if (packet.Opcode == WizCompressPacket) return DispatchCompressed(session, packet);
    // The payload starts after the opcode, so its first byte is the operation that the extension
    // rows compare.
    if (packet.Opcode == Varlock) return DispatchExtension(session, packet.Payload);
    // Built on the first ordinary packet and kept for the rest of the run. It holds pointers into
    // the static table, which stay valid because that vector is const and does not reallocate.
    static const auto byOpcode = [] {
        std::array<std::vector<const Row*>, 256> index;
        // Appending in table order keeps the priority of rows that share an opcode.
        for (const Row& row : PacketTable()) index[row.opcode].push_back(&row);
        return index;
    }();
    // An opcode without a row has an empty list, so the packet is ignored.
    for (const Row* row : byOpcode[packet.Opcode])
        if (row->handler(session, packet.Payload)) return;
}

}  // namespace ZoMobile
