/*
 * Follows the character from zone to zone and asks for passage through gates. A step 3 from the
 * server runs the session's resets, stores the new place and raises OnZoneTeleport;
 * SendZoneChangeAck then reports the loading. RequestWarp, HandleZoneChange and HandleWarpResult
 * share warpPending_ and zoneChangedSinceWarp_, so that a bare refusal can be told from the tail
 * of a warp that worked.
 */
#include "session/self/zones.h"

#include "base/log.h"
#include "base/text.h"
#include "session/events/border.h"
#include "session/events/siege.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/read_message.h"
#include "session/resets.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

// The steps of a zone change: the server announces it with 3, the client says 1 when it loads the zone, the
// server asks with 2, and the client answers with 2.
constexpr std::uint8_t Ready = 2, Moved = 3;

// NotSaid is put in by HandleWarpResult when the reply ends before a reason; a reason byte of 255
// would read the same.
constexpr int WarpDone = 1, LevelTooLow = 2, NotSaid = 255;

// The level matters only for LevelTooLow, and 0 means that the reply named none: 35 gives the text
// with the number, 0 the general one.
std::string WarpRefusal(int reason, int level) {
    switch (reason) {
        case LevelTooLow:
            return level >= 1 ? fmt::format("En az {}. seviye olmalisin.", level) : "Seviyen yetersiz.";
        case 3:
            return "CSW girişi reddedildi. Etkinlik sırasında başlangıç clanı dışında bir clan üyesi "
                   "olmalısın.";
        case 4:
            return "Savas sirasinda girilemez.";
        case 5:
            return "National point (NP) 0 iken girilemez.";
        case 6:
            return "Sadece 30-50 seviye girebilir.";
        case 7:
            return "Giriş şartları karşılanmadı. CSW için clan grade 1–3 olmalı; NP ve cihaz sınırı da "
                   "sunucuda "
                   "kontrol edilir.";
        case 8:
            return "Ticaretten sonra 2 dakika isinlanamazsin.";
        case 9:
            return "Bolge dolu, sonra tekrar dene.";
        case 10:
            return "7 Keys gorevini bitirdigin icin giremezsin.";
        case NotSaid:
            return "Isinlanma reddedildi.\nKapiya yakin dur, Gildra ve irk kontrolu yap.";
        default:
            return fmt::format("Isinlanma basarisiz (kod {}).", reason);
    }
}

}  // namespace

void ZonesFamily::SendZoneChangeAck(std::uint8_t step) {
    // The server may still ask about the move before this one.
    if (step != Ready) awaitsAck_ = false;
    // MayPlay alone would refuse outside InWorld and while gameplay is suspended; with both flags
    // a connected game server is all it takes.
    if (link_.MayPlay(Allow::AnyStage | Allow::Suspended)) link_.Send(WizZoneChange, step);
}

void ZonesFamily::HandleZoneChange(ZoByteBuffer& in) {
    std::uint8_t step = in.ReadUInt8();
    if (step == Ready) return SendZoneChangeAck(Ready);
    if (step != Moved) return;

    auto& session = link_.Session();
    Forget::ForNewZone(session);
    std::uint16_t zone = in.ReadUInt16(), x = in.ReadUInt16(), z = in.ReadUInt16();
    std::int16_t height = in.ReadInt16();
    // This comparison has to come before PlaceAt, which overwrites zone_. A move within the same
    // zone skips these two clean-ups but still updates the place and raises the event.
    if (zone != zone_) {
        session.States().ForgetWorldEffects();
        session.Nearby().ClearPreviousZoneActors();
    }
    // Positions arrive in tenths, with the height last: x 5123, z 4087, height 25 become (512.3,
    // 2.5, 408.7).
    PlaceAt(static_cast<std::uint8_t>(zone), Vec3(x, height, z) / 10.0f);
    zoneChangedSinceWarp_ = awaitsAck_ = true;
    session.Border().BorderZoneChanged(zone);
    if (zone != CswProtocol::CastleZone) session.Siege().ResetCsw();
    Log::Info("ZOMOBILE_ZONE_CHANGE: zone={} pos=({}, {}, {})", zone, spawn_.x, spawn_.y, spawn_.z);
    // Raised last, so that listeners already find the new place and awaitsAck_ set.
    OnZoneTeleport(zone);
}

void ZonesFamily::RequestWarp(std::uint16_t gateEventId, std::uint16_t destinationId) {
    if (!link_.MayPlay(Allow::Suspended)) return;
    link_.Send(WizWarpList, gateEventId, destinationId);
    warpPending_ = true;
    zoneChangedSinceWarp_ = false;
    Log::Info("ZOMOBILE_WARP_REQUEST: gate={} warp={}", gateEventId, destinationId);
}

void ZonesFamily::HandleWarpList(ZoByteBuffer& in) {
    constexpr int list = 1, result = 2;
    ReadMessage("ZOMOBILE_WARP_LIST_PARSE", [&] {
        int kind = in.ReadUInt8();
        if (kind == list)
            ReadWarpList(in);
        else if (kind == result)
            HandleWarpResult(in);
        else
            Log::Warn("ZOMOBILE_WARP_REPLY: {}", kind);
    });
}

void ZonesFamily::ReadWarpList(ZoByteBuffer& in) {
    std::vector<WarpDestination> destinations;
    for (int left = in.ReadUInt16(); left > 0; --left) {
        WarpDestination& destination = destinations.emplace_back();
        destination.Id = in.ReadUInt16();
        destination.Name = in.ReadZoText();
        destination.Description = in.ReadZoText();
        destination.Zone = in.ReadUInt16();
        destination.MaxUsers = in.ReadUInt16();
        destination.Cost = in.ReadUInt32();
    }
    OnWarpListReceived(destinations);
}

void ZonesFamily::HandleWarpResult(ZoByteBuffer& in) {
    int reason = in.Remaining() > 0 ? in.ReadUInt8() : NotSaid;
    int level = reason == LevelTooLow && in.Remaining() > 0 ? in.ReadUInt8() : 0;
    Log::Warn("ZOMOBILE_WARP_REPLY: 2 reason={} zoneChanged={}", reason, TrueOrFalse(zoneChangedSinceWarp_));
    // The request is settled by whatever result comes. With no reason byte, a pending warp without
    // a zone change since counts as refused; once HandleZoneChange has set the flag, or with
    // nothing pending, the reply is passed over.
    bool pending = std::exchange(warpPending_, false);
    // Without a reason this also follows a warp that worked.
    if (reason == WarpDone || (reason == NotSaid && (!pending || zoneChangedSinceWarp_))) return;
    OnWarpFailed(WarpRefusal(reason, level));
}

}  // namespace ZoMobile
