/*
 * Asks for a stat reset or a level rebirth and applies the answers, which arrive by two routes:
 * Varlock messages bring the reset price and the signal to open the rebirth window, and class
 * change messages bring the results. A successful stat reset rewrites the build and the gold in
 * place. A successful rebirth instead drops the connection, so that the character is fetched anew.
 * The two public handlers return whether they have dealt with the message.
 */
#include "session/self/rebirth.h"

#include <algorithm>

#include "net/connection.h"
#include "session/items/items.h"
#include "session/items/warehouse.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t VarlockReset = 0xAD, VarlockRebirthUif = 0xE7, VarlockUserInfo = 0xA7;
constexpr std::uint8_t statReset = 3, levelRebirth = 7;
constexpr int success = 1;
// Counted from the sub code: 1 + 1 for the result, 4 for gold, 10 for five stats, 6 for the maxima
// and attack, 4 for weight and 2 for free points.
constexpr int fullStatReset = 28;  // bytes of an answer with the new stats

// Stats travel in 16 bits here but are stored in 8.
std::uint8_t LowByte(std::uint16_t value) { return static_cast<std::uint8_t>(value); }

}  // namespace

bool RebirthFamily::CanSendRebirth() const { return link_.MayPlay() && link_.Session().Self().HasSelfInfo(); }

bool RebirthFamily::RequestStatReset() {
    return CanSendRebirth() && link_.Send(Varlock, VarlockReset, std::uint8_t{2});
}

// The window does not open here: OnRebirthWindowRequested is raised once the server answers with
// 1.
bool RebirthFamily::RequestLevelRebirthWindow() {
    return CanSendRebirth() && link_.Send(Varlock, VarlockRebirthUif);
}

bool RebirthFamily::SendLevelRebirth(std::uint8_t strength, std::uint8_t stamina, std::uint8_t dexterity,
                                     std::uint8_t intelligence, std::uint8_t magicPower) {
    return CanSendRebirth() &&
           link_.Send(WizClassChange, levelRebirth, strength, stamina, dexterity, intelligence, magicPower);
}

bool RebirthFamily::HandleRebirthVarlock(ZoByteBuffer& in) {
    switch (in.ReadUInt8()) {
        case VarlockReset:
            if (in.Remaining() < 4) return false;
            StatResetCoins = in.ReadUInt32();
            return true;
        case VarlockRebirthUif:
            if (in.Remaining() < 1) return false;
            if (in.ReadUInt8() == 1) OnRebirthWindowRequested();
            return true;
        case VarlockUserInfo:  // the price is only a part of it
            // The 22 skipped bytes and the 4 of the price make 26. The result is false even after
            // the price is taken, since the rest of the message is not handled here.
            if (in.Remaining() < 26) return false;
            in.Skip(22);
            StatResetCoins = in.ReadUInt32();
            return false;
        default:
            return false;
    }
}

bool RebirthFamily::HandleRebirthClassChange(ZoByteBuffer& in) {
    if (in.Size() < 2) return false;
    int sub = in.ReadUInt8();
    // The comma runs the handler, which returns nothing, and then yields true. Other sub codes,
    // such as the 4 of the skill reset in PointsFamily, yield false.
    if (sub == levelRebirth) return HandleRebirth(in.ReadUInt8() == success), true;
    if (sub == statReset) return HandleStatReset(in), true;
    return false;
}

void RebirthFamily::HandleRebirth(bool done) {
    // Listeners hear the result before the connection is closed; a refusal leaves the connection
    // as it is.
    OnLevelRebirthResult(done);
    // The server knows another character now: the reconnect fetches it.
    if (done && link_.Game()) link_.Game()->Disconnect("level_rebirth");
}

void RebirthFamily::HandleStatReset(ZoByteBuffer& in) {
    auto& self = link_.Session().Self();
    std::uint8_t result = in.ReadUInt8();
    std::uint32_t gold = in.Remaining() >= 4 ? in.ReadUInt32() : 0;
    // Size covers the bytes already read, which is why it is compared with the full 28. A refusal
    // or a short answer changes no figure and just reports the result and gold.
    if (in.Size() < fullStatReset || result != success || !self.HasSelfInfo())
        return OnStatResetResult(result, gold);

    auto& info = self.SelfInfo();
    info.Strength = LowByte(in.ReadUInt16());
    info.Stamina = LowByte(in.ReadUInt16());
    info.Dexterity = LowByte(in.ReadUInt16());
    info.Intelligence = LowByte(in.ReadUInt16());
    info.MagicAttack = LowByte(in.ReadUInt16());
    info.MaxHP = in.ReadUInt16();
    info.MaxMP = in.ReadUInt16();
    info.Attack = in.ReadUInt16();
    info.MaxWeight = in.ReadUInt32();
    info.BonusPoints = in.ReadInt16();
    // The answer holds new maxima but no current values, so those are cut to fit: 3000 HP under a
    // new maximum of 2500 becomes 2500, while 2000 stays.
    info.HP = std::min(info.HP, info.MaxHP);
    info.MP = std::min(info.MP, info.MaxMP);

    auto& items = link_.Session().Items();
    link_.Session().Warehouse().SetWalletCoins(gold);
    items.Inventory().SetGold(gold);
    items.OnGoldChanged(0, 0, gold);
    // Comes after MaxWeight is stored, because NotifyBuild passes it on to the inventory.
    self.NotifyBuild();
    OnStatResetResult(result, gold);
}

}  // namespace ZoMobile
