/*
 * Sends the requests to spend stat and skill points, to reset skills, to revive and to go home,
 * and applies the server's answers to the SelfPlayerInfo that SelfFamily holds. A stat changes
 * when its answer comes, while a skill point moves at once and HandleSkillPoint corrects it if the
 * server tells another number. Both kinds of request are noted in OwedAnswers, so that a handler
 * can match an answer to what was asked. Handlers store new figures before they notify, so
 * listeners read the finished record. Answers to revival and home carry a position, which goes on
 * to ZonesFamily.
 */
#include "session/self/points.h"

#include <algorithm>

#include "base/log.h"
#include "base/numbers.h"
#include "session/entry/heartbeat.h"
#include "session/items/items.h"
#include "session/items/warehouse.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "session/wire_position.h"

namespace ZoMobile {

namespace {

constexpr double AnswerTime = 5;
// Categories double as indexes into the nine SkillPoints entries, so IsCategory also keeps those
// accesses in bounds. Entry 0 holds the free points.
constexpr std::uint8_t FirstCategory = 5, LastCategory = 8;
constexpr std::uint8_t SkillReset = 4;

/// The stat that a request names; null for an unknown one.
std::uint8_t* Stat(SelfPlayerInfo& info, std::uint8_t type) {
    switch (type) {
        case 1:
            return &info.Strength;
        case 2:
            return &info.Stamina;
        case 3:
            return &info.Dexterity;
        case 4:
            return &info.Intelligence;
        case 5:
            return &info.MagicAttack;
        default:
            return nullptr;
    }
}

bool IsCategory(std::uint8_t category) { return category >= FirstCategory && category <= LastCategory; }

}  // namespace

// Changes no figure itself: the stat and the free points wait for HandleStatPoint.
bool PointsFamily::RequestStatPoint(std::uint8_t statType) {
    SelfFamily& self = link_.Session().Self();
    if (!link_.MayPlay(Allow::Suspended) || !self.HasSelfInfo()) return false;
    const std::uint8_t* stat = Stat(self.SelfInfo(), statType);
    // Stats are kept in one byte, so at 255 another point would not fit.
    if (!stat || *stat == 255 || self.SelfInfo().BonusPoints <= 0) return false;
    if (statPoints_.Busy(AnswerTime)) return false;
    statPoints_.Add(statType);
    return link_.Send(WizPointChange, statType, std::uint16_t{1});
}

void PointsFamily::HandleStatPoint(ByteSpan payload) {
    SelfFamily& self = link_.Session().Self();
    // 17 bytes are what the reads below consume: type, stat and a skipped byte make 3, five 16-bit
    // figures make 10, and the 32-bit weight makes 4.
    if (!self.HasSelfInfo() || payload.size() < 17) return;
    SelfPlayerInfo& info = self.SelfInfo();
    ByteReader in(payload);
    const std::uint8_t type = in.U8();
    std::uint8_t* stat = Stat(info, type);
    if (!stat) return;
    *stat = in.U8();
    in.Skip(1);
    info.MaxHP = in.U16();
    info.MaxMP = in.U16();
    info.Attack = in.U16();
    info.MaxWeight = in.U32();
    info.HP = in.U16();
    info.MP = in.U16();
    // The free points are not read from the answer, so one is deducted here, but just when a
    // request for this type was owed. An unasked answer still updates the stat and leaves
    // BonusPoints alone.
    if (statPoints_.Take(link_.Session().Heartbeat().AnsweredBefore(),
                         [type](std::uint8_t asked) { return asked == type; }))
        info.BonusPoints = static_cast<std::int16_t>(std::max(0, info.BonusPoints - 1));
    self.NotifyBuild();
}

bool PointsFamily::RequestSkillPoint(std::uint8_t category) {
    SelfFamily& self = link_.Session().Self();
    if (!link_.MayPlay(Allow::Suspended) || !self.HasSelfInfo() || !IsCategory(category)) return false;
    SelfPlayerInfo& info = self.SelfInfo();
    if (!info.SkillPoints) return false;
    auto& points = *info.SkillPoints;
    // Needs a free point, and a category may not rise above the character's level.
    if (points[0] == 0 || points[category] >= info.Level) return false;
    link_.Send(WizSkillptChange, category);
    skillRaises_.Add(category);
    // The sum of the free points and the category stays the same, which is what lets
    // HandleSkillPoint undo the move.
    --points[0];
    ++points[category];
    self.NotifyStats();
    return true;
}

// Category 0 counts the raises of all categories, which HandleLevel subtracts from the free points
// it is told.
int PointsFamily::SkillRaises(std::uint8_t category) const {
    return static_cast<int>(
        skillRaises_.StillDue(link_.Session().Heartbeat().AnsweredBefore(),
                              [category](std::uint8_t asked) { return category == 0 || asked == category; }));
}

void PointsFamily::HandleSkillPoint(ByteSpan payload) {
    SelfFamily& self = link_.Session().Self();
    if (!self.HasSelfInfo() || !self.SelfInfo().SkillPoints || payload.size() < 2 || !IsCategory(payload[0]))
        return;
    auto& points = *self.SelfInfo().SkillPoints;
    const std::uint8_t category = payload[0], told = payload[1];
    const auto ofCategory = [category](std::uint8_t asked) { return asked == category; };
    // The answered raise must leave the list before SkillRaises counts below, or it would be
    // counted twice: in the told value and as still due.
    skillRaises_.Take(link_.Session().Heartbeat().AnsweredBefore(), ofCategory);
    // If the sum is another, one was refused. A server that grants in silence has counted the others already.
    if (told + SkillRaises(category) != points[category]) {
        skillRaises_.Forget(ofCategory);
        // With 3 free and category 5 at 10, two raises show 1 and 12. An answer of 11 with one
        // raise due gives 12 and fits. An answer of 10 gives 11, so the category returns to 10 and
        // the free points become 1 + 12 - 10 = 3. If the second raise is then granted as 11, the
        // same sum gives 3 + 10 - 11 = 2.
        points[0] = static_cast<std::uint8_t>(Clamp(points[0] + points[category] - told, 0, 255));
        points[category] = told;
    }
    self.NotifyStats();
}

bool PointsFamily::RequestSkillReset() {
    return link_.MayPlay() && link_.Session().Self().HasSelfInfo() && link_.Send(WizClassChange, SkillReset);
}

// Layout: the sub code, the result, four bytes of coins and the free points. A shorter answer
// still reaches listeners through OnSkillResetResult, with 0 coins if they are missing.
void PointsFamily::HandleSkillReset(ByteSpan payload) {
    if (payload.size() < 2 || payload[0] != SkillReset) return;
    SelfFamily& self = link_.Session().Self();
    std::uint8_t result = payload[1];
    std::uint32_t coins = payload.size() >= 6 ? ReadAt<std::uint32_t>(payload, 2) : 0;
    if (result == 1 && payload.size() >= 7 && self.HasSelfInfo() && self.SelfInfo().SkillPoints) {
        // Clears the free entry too, so it has to come before the new free points are written to
        // the front.
        self.SelfInfo().SkillPoints->fill(0);
        self.SelfInfo().SkillPoints->front() = payload[6];
        ItemsFamily& items = link_.Session().Items();
        // The warehouse and the inventory each keep the coins, so both are set before
        // OnGoldChanged tells listeners.
        link_.Session().Warehouse().SetWalletCoins(coins);
        items.Inventory().SetGold(coins);
        items.OnGoldChanged(0, 0, coins);
        self.NotifyStats();
    }
    OnSkillResetResult(result, coins);
}

bool PointsFamily::RequestRegene() {
    SelfFamily& self = link_.Session().Self();
    // Refused while HP is 1 or more; HandleDead sets HP to 0, which opens the way for this
    // request.
    if (!link_.MayPlay() || !self.HasSelfInfo() || self.SelfInfo().HP >= 1) return false;
    link_.Send(WizRegene, std::uint8_t{1});
    Log::Info("ZOMOBILE_REGENE_REQUEST");
    return true;
}

bool PointsFamily::RequestHome() {
    if (!link_.MayPlay(Allow::Suspended)) return false;
    link_.Send(WizHome);
    Log::Info("ZOMOBILE_HOME_REQUEST");
    return true;
}

void PointsFamily::HandleRegene(ByteSpan payload) {
    if (payload.size() < 6) return;
    ByteReader in(payload);
    Vec3 position = ReadWirePosition(in);
    Log::Info("ZOMOBILE_REGENE: pos=({}, {}, {})", position.x, position.y, position.z);
    link_.Session().Zones().Relocate(position);
}

void PointsFamily::HandleHomeWarp(ByteSpan payload) {
    if (payload.size() < 4) return;
    ZonesFamily& zones = link_.Session().Zones();
    // The wire gives x and z in tenths, so 5123 becomes 512.3. Height is not read from the answer
    // and is set to 0.
    Vec3 position(ReadAt<std::uint16_t>(payload, 0) / 10.0f, 0, ReadAt<std::uint16_t>(payload, 2) / 10.0f);
    Log::Info("ZOMOBILE_HOME_WARP: zone={} pos=({}, {}, {})", zones.SelectedZone(), position.x, position.y,
              position.z);
    zones.Relocate(position);
}

}  // namespace ZoMobile
