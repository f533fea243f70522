/*
 * Keeps one record for each of the two events and raises a change event when it is updated.
 * Requests mark a record as pending; ReadReply, the end of registration or TickBorderDefence
 * clears that mark. Timers open and close registration, while zone changes move a record into the
 * arena or throw it away. Deadlines only take effect through TickBorderDefence, so it has to be
 * called regularly.
 */
#include "session/events/border.h"

#include "base/clock.h"
#include "session/entry/device_id.h"
#include "session/entry/entry.h"
#include "session/events/event_sub.h"
#include "session/self/zones.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

using namespace EventSub;

// Accepted is a value of the reply's result byte, TooLate one of the reason byte after it.
constexpr std::uint8_t BorderEvent = 2, Accepted = 1, TooLate = 2;
constexpr double ReplySeconds = 8;

// Reasons 1 to 6 are worded for both events. From 7 on they have a meaning for Border only, so
// Tolvenn gets the general text before the second switch.
std::string JoinFailure(bool border, std::uint8_t reason) {
    const std::string name = border ? "Border" : "Tolvenn";
    switch (reason) {
        case 1:
            return "Zaten bir etkinliğe kayıtlısın.";
        case TooLate:
            return name + " kayıt süresi sona erdi.";
        case 3:
            // The Turkish ending follows the vowels of the name: Border'a, but Tolvenn'e.
            return "Bulunduğun bölgeden " + name + (border ? "'a" : "'e") + " kayıt yapılamıyor.";
        case 4:
            return "Seviyen etkinliğin seviye aralığına uygun değil.";
        case 5:
            return name + " kaydı için yeterli NP yok.";
        case 6:
            return name + " kaydı için yeterli Gildra yok.";
    }
    if (!border) return "Sunucu Tolvenn kaydını kabul etmedi; ayrıntı sohbet ekranında.";
    switch (reason) {
        case 7:
            return "Sunucu cihaz kimliğini alamadı; mobil GameServer sürümünü kontrol et.";
        case 8:
            return "Bu cihazdan etkinliğe zaten bir hesap kayıtlı.";
        case 9:
            return "AFK cezan nedeniyle etkinliğe katılamıyorsun; kalan süre sohbet ekranında.";
        case 10:
            return "Sunucu kaydı oluşturamadı; tekrar deneyebilirsin.";
        case 11:
            return "Mobil Border kayıt paketi kabul edilmedi; istemci ve sunucu sürümleri eşleşmeli.";
        case 12:
            return "Cihaz veya GM erişim kısıtlaması nedeniyle kayıt reddedildi.";
        default:
            return "Sunucu katılımı kabul etmedi. Ayrıntı için sohbet ekranındaki sunucu mesajına bak.";
    }
}

// Clears what the last round left. To be called only when registration goes from closed to open,
// since a call in between would forget that the player has joined.
void BeginRegistration(BorderDefenceState& state) {
    state.Message.clear();
    state.HasCounts = state.Joined = false;
    state.PendingRequest = 0;
}

// Joined stays, because a registered player still waits to be taken in after registration has
// closed.
void CloseRegistration(BorderDefenceState& state) {
    state.RegistrationOpen = false;
    state.RegistrationUntil = 0;
    state.PendingRequest = 0;
}

// Being in the arena proves the registration, so Joined is set even if no reply was seen, and a
// request still under way is dropped.
void EnterArena(BorderDefenceState& state) {
    state.Message.clear();
    state.InArena = state.Joined = true;
    state.RegistrationOpen = false;
    state.PendingRequest = 0;
}

// AltarAlive is left to the callers, which need different values: true when the altar rises, false
// when it falls, unchanged at the result.
void DropFlag(BorderDefenceState& state) {
    state.Carrier.clear();
    state.CarrierNation = 0;
    state.AltarUntil = 0;
}

void ReadCounts(BorderDefenceState& state, ZoByteBuffer& in) {
    state.DorvakCount = in.ReadUInt16();
    state.AurenthCount = in.ReadUInt16();
    state.HasCounts = true;
}

}  // namespace

std::uint8_t BorderFamily::Zone() const { return link_.Session().Zones().SelectedZone(); }

// Compares addresses, not contents. The argument must be one of the two members; a copy of border_
// would be announced as Tolvenn.
void BorderFamily::Changed(const State& state) {
    &state == &border_ ? OnBorderDefenceChanged() : OnTolvennChanged();
}

// The constant false lets a refused request give its reason and return in one statement.
bool BorderFamily::Tell(State& state, std::string text) {
    state.Message = std::move(text);
    ShowEventNotice(link_, state.Message);
    Changed(state);
    return false;
}

// ---- Requests

bool BorderFamily::MayAsk(const State& state, std::uint8_t ownZone, bool join) const {
    // The time is checked besides the flag because the flag stays set until the next tick after
    // the deadline. The last test allows a join only when not joined and a cancel only when
    // joined.
    return MayTakePart(link_) && Zone() != ownZone && state.RegistrationOpen &&
           SecondsLeft(state.RegistrationUntil) > 0 && join != state.Joined;
}

// Reached only after Send has returned true, so a failed send leaves no request pending.
bool BorderFamily::Asked(State& state, bool join) {
    state.PendingRequest = join ? Join : Cancel;
    state.Message = "Sunucu yanıtı bekleniyor…";
    state.RequestUntil = DeadlineIn(ReplySeconds);
    Changed(state);
    return true;
}

bool BorderFamily::RequestBorderRegistration(bool join) {
    constexpr std::uint8_t DeviceTag[] = {'Z', 'D', 'B', '1'};
    // Refused without a word, so that the message about waiting for the first answer stays.
    if (border_.PendingRequest != 0) return false;
    if (!MayAsk(border_, BorderZone, join))
        return Tell(border_, "Border kaydı şu anda yapılamıyor; bağlantı ve kayıt süresini kontrol et.");
    // A cancel needs neither the device number nor the server's mobile support, so it goes out
    // before both are checked.
    if (!join) return link_.Send(WizEvent, Cancel) && Asked(border_, join);
    if (!border_.SupportsMobileRegistration)
        return Tell(border_, "Mobil Border kaydı için GameServer güncellemesi gerekiyor.");
    // Anything below 1 counts as no number, and nothing is sent.
    const std::int64_t device = MobileDeviceId();
    if (device < 1) return Tell(border_, "Cihaz kimliği okunamadı; Border kaydı gönderilmedi.");
    return link_.Send(WizEvent, Join, ByteSpan(DeviceTag), device) && Asked(border_, join);
}

bool BorderFamily::RequestTolvennRegistration(bool join) {
    if (tolvenn_.PendingRequest != 0) return false;
    if (!MayAsk(tolvenn_, TolvennZone, join))
        return Tell(tolvenn_, "Tolvenn kaydı şu anda yapılamıyor; bağlantı ve kayıt süresini kontrol et.");
    // Only the operation is sent, without naming the event; it is the reply that carries an event
    // number.
    return link_.Send(WizEvent, join ? Join : Cancel) && Asked(tolvenn_, join);
}

// ---- Registration

void BorderFamily::HandleBorderEvent(ZoByteBuffer& in) {
    if (in.Size() == 0) return;
    const std::uint8_t sub = in.ReadUInt8();
    // The sizes needed by the readers are checked here: 4 bytes for a timer (event and seconds), 3
    // for a reply (result and event). Shorter packets are dropped without a change.
    if (sub == Timer) {
        if (in.Remaining() >= 4) ReadEventTimer(in);
    } else if (sub == Join || sub == Cancel) {
        if (in.Remaining() >= 3) ReadReply(sub, in);
    } else if (sub == Counts) {
        // Size counts the operation byte already read: 1, then 2 for the event and 2 for each
        // nation make 7.
        if (in.Size() < 7 || in.ReadUInt16() != BorderWar) return;
        ReadCounts(border_, in);
        OnBorderDefenceChanged();
    } else if (Zone() == BorderZone) {
        ReadArena(sub, in);
    }
}

void BorderFamily::ReadEventTimer(ZoByteBuffer& in) {
    const int event = in.ReadInt16(), seconds = in.ReadUInt16();
    // Tolvenn sees every timer, Border's too, because a timer for another event ends its
    // registration.
    TolvennTempleEvent(event, seconds);
    if (event == BorderWar) {
        // Only the first timer of a round clears the record. If 600 seconds are followed by 300,
        // the second just moves the deadline and Joined survives.
        if (seconds > 0 && !border_.RegistrationOpen && !border_.InArena) BeginRegistration(border_);
        border_.RegistrationOpen = seconds > 0 && Zone() != BorderZone;
        border_.RegistrationUntil = DeadlineIn(seconds);
        // Two optional bytes at the end. The first is consumed whatever its value, so the second
        // is read from its own place; a missing one counts as false.
        border_.UpgradeBonus = in.Remaining() > 0 && in.ReadUInt8() == 1;
        border_.SupportsMobileRegistration = in.Remaining() > 0 && in.ReadUInt8() == 1;
        if (!border_.RegistrationOpen) border_.PendingRequest = 0;
    } else {
        CloseRegistration(border_);
        border_.Joined = border_.SupportsMobileRegistration = false;
    }
    OnBorderDefenceChanged();
}

void BorderFamily::TolvennTempleEvent(int event, int seconds) {
    // Zero seconds, or a player already in the Tolvenn zone, leads to the other branch and closes
    // registration.
    if (event == MountainBridges && seconds > 0 && Zone() != TolvennZone) {
        if (!tolvenn_.RegistrationOpen) BeginRegistration(tolvenn_);
        tolvenn_.RegistrationOpen = true;
        tolvenn_.RegistrationUntil = DeadlineIn(seconds);
    } else {
        // Timers of other events come through here too; without this they would raise a change
        // event with nothing changed.
        if (!tolvenn_.RegistrationOpen && !tolvenn_.Joined) return;
        CloseRegistration(tolvenn_);
        // When Tolvenn's own registration ends, Joined is kept for the player who waits for entry.
        // A timer of another event clears it.
        if (event != MountainBridges) tolvenn_.Joined = false;
    }
    OnTolvennChanged();
}

void BorderFamily::ReadReply(std::uint8_t sub, ZoByteBuffer& in) {
    const std::uint8_t result = in.ReadUInt8();
    const int event = in.ReadInt16();
    const bool border = event == BorderWar;
    // For an event number of neither event, the pending operation decides. With a join (8) pending
    // for Tolvenn, a reply to 8 is taken as Tolvenn's, even if Border waits for the same. If only
    // Border waits for it, it is treated as too late; if neither does, it is ignored.
    if (!border && event != MountainBridges && sub != tolvenn_.PendingRequest) {
        if (sub != border_.PendingRequest) return;
        CloseRegistration(border_);
        Tell(border_, JoinFailure(true, TooLate));
        return;
    }
    State& state = border ? border_ : tolvenn_;
    state.PendingRequest = 0;
    if (result == Accepted) {
        state.Joined = sub == Join;
        if (state.Joined)
            state.Message = std::string("Kayıt tamamlandı. Etkinlik başladığında sunucu seni ") +
                            (border ? "haritaya" : "Tolvenn'e") + " alacak.";
        else
            state.Message = border ? "Border kaydın iptal edildi." : "Tolvenn kaydın iptal edildi.";
        return Changed(state);
    }
    // The reason byte may be absent; 0 then gives the general text.
    const std::uint8_t reason = in.Remaining() > 0 ? in.ReadUInt8() : 0;
    if (reason == TooLate) CloseRegistration(state);
    // Asked for a second time, as the first answer was late.
    if (state.Joined == (sub == Join)) return Changed(state);
    Tell(state, sub == Join ? JoinFailure(border, reason) : "Sunucu kayıt iptalini kabul etmedi.");
}

void BorderFamily::HandleTolvennCounts(ZoByteBuffer& in) {
    in.Skip(1);
    ReadCounts(tolvenn_, in);
    // The seconds can only move the deadline of an open registration. They never open one, and 0
    // does not close it.
    if (const int seconds = in.ReadUInt16(); seconds > 0 && tolvenn_.RegistrationOpen)
        tolvenn_.RegistrationUntil = DeadlineIn(seconds);
    OnTolvennChanged();
}

void BorderFamily::TickBorderDefence() {
    for (State* state : {&tolvenn_, &border_}) {
        // The end of registration comes first and clears a pending request as well, so that
        // request gets no message about a missing answer.
        if (state->RegistrationOpen && SecondsLeft(state->RegistrationUntil) == 0) {
            CloseRegistration(*state);
            state->RequestUntil = 0;
            Changed(*state);
        } else if (state->PendingRequest != 0 && Clock::RealSeconds() >= state->RequestUntil) {
            // Joined is not touched, since the server may have acted without its answer arriving.
            // The player can ask again, and ReadReply copes with the refusal that this may bring.
            state->Message = "Yanıt alınamadı; kayıt durumu doğrulanmadı. Tekrar deneyebilirsin.";
            state->PendingRequest = 0;
            Changed(*state);
        }
    }
}

// ---- The arena

void BorderFamily::ReadArena(std::uint8_t sub, ZoByteBuffer& in) {
    // Once the result is in, altar and flag packets are ignored, while scores are still taken.
    const bool running = !border_.Finishing;
    if (sub == Entered) {
        EnterArena(border_);
        // Scores start at 0 on the first entry only. A repeated packet, or one after scores have
        // arrived, leaves them as they are.
        if (!std::exchange(border_.HasScore, true)) border_.DorvakScore = border_.AurenthScore = 0;
    } else if (sub == AltarUp && running && in.Remaining() >= 1 && in.ReadUInt8() == BorderEvent) {
        DropFlag(border_);
        border_.AltarAlive = true;
    } else if (sub == Scores && in.Remaining() >= 8) {
        border_.DorvakScore = in.ReadUInt32();
        border_.AurenthScore = in.ReadUInt32();
        border_.HasScore = true;
    } else if (sub == FlagTaken && running && in.Size() >= 3 && in.View()[1] <= in.Size() - 3) {
        // The byte at index 1 is the name's length. Operation, length and nation take 3 bytes
        // besides the name, so a name of 5 needs a packet of at least 8.
        in.SByte();
        std::string name = in.ReadZoText();
        const std::uint8_t nation = in.ReadUInt8();
        // Tested before the record is touched, so a bad nation leaves the old carrier in place.
        if (nation > 2) return;
        border_.Carrier = std::move(name);
        border_.CarrierNation = nation;
        border_.AltarUntil = 0;
        border_.AltarAlive = false;
    } else if (sub == AltarDown && running && in.Size() >= 3) {
        DropFlag(border_);
        border_.AltarAlive = false;
        // Must follow DropFlag, which sets AltarUntil to 0.
        border_.AltarUntil = Clock::RealSeconds() + in.ReadUInt16();
    } else {
        // No change event is raised here, because ReadResult raises it through Tell.
        if (sub == Result && in.Size() >= 8) ReadResult(in);
        return;
    }
    OnBorderDefenceChanged();
}

void BorderFamily::ReadResult(ZoByteBuffer& in) {
    const std::uint8_t type = in.ReadUInt8(), zero = in.ReadUInt8(), winner = in.ReadUInt8();
    if (type != BorderEvent || zero != 0 || winner > 2) return;
    DropFlag(border_);
    // Stays set until the record is replaced, and also makes HandleBorderTimer leave the new
    // MatchUntil alone.
    border_.Finishing = true;
    border_.WinnerNation = winner;
    border_.MatchUntil = Clock::RealSeconds() + in.ReadUInt32();
    if (winner == 0)
        Tell(border_, "Border berabere bitti.");
    else if (winner == link_.Session().Entry().Nation())
        Tell(border_, "Border kazanıldı!");
    else
        Tell(border_, std::string("Border sona erdi. Kazanan: ") + (winner == 1 ? "Dorvak" : "Aurenth"));
}

bool BorderFamily::HandleBorderTimer(ZoByteBuffer& in) {
    constexpr std::uint8_t Match = 5;
    if (Zone() != BorderZone) return false;
    // In the arena the packet counts as taken even when it is too short, of another kind or after
    // the result.
    if (in.Size() < 3 || in.ReadUInt8() != Match || border_.Finishing) return true;
    border_.InArena = true;
    border_.MatchUntil = DeadlineIn(in.ReadUInt16());
    OnBorderDefenceChanged();
    return true;
}

void BorderFamily::BorderZoneChanged(std::uint16_t zone) {
    if (zone == TolvennZone) {
        EnterArena(tolvenn_);
        OnTolvennChanged();
    } else if (tolvenn_.InArena) {
        // Leaving the arena drops the whole record, the registration included. Without InArena, a
        // zone change keeps a registration.
        tolvenn_ = {};
        OnTolvennChanged();
    }
    if (zone == BorderZone) {
        EnterArena(border_);
        OnBorderDefenceChanged();
    } else if (border_.InArena && zone == TolvennZone) {
        // Only Border is cleared here: ResetBorderDefence would also wipe the Tolvenn record that
        // was filled just above.
        border_ = {};
        OnBorderDefenceChanged();
    } else if (border_.InArena) {
        ResetBorderDefence();
    }
}

void BorderFamily::ResetBorderDefence() {
    border_ = {};
    // Raised before Tolvenn is cleared, so a listener that looks at both still finds the old
    // Tolvenn record here.
    OnBorderDefenceChanged();
    tolvenn_ = {};
    OnTolvennChanged();
}

}  // namespace ZoMobile
