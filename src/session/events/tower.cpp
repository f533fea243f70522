/*
 * Sends the requests to list, enter and leave the tower, and turns the server's answers into chat
 * notices or a ranking for OnVoskerList. HandleVoskerEvent claims messages by the range of their
 * first byte, and Read then acts on the kind. No state is kept between messages.
 */
#include "session/events/tower.h"

#include "base/log.h"
#include "base/numbers.h"
#include "session/events/event_basics.h"
#include "session/events/event_sub.h"

namespace ZoMobile {

namespace {

using namespace EventSub;

std::string VoskerEnterError(std::uint32_t code) {
    switch (code) {
        case 1:
            return "Vosker Kulesi: bu bölgeden girilemez.";
        case 2:
            return "Vosker Kulesi: zaten bir etkinlik odasındasın.";
        case 5:
        case 7:
            return "Vosker Kulesi: giriş hakkın bitti ve Certificate of Vosker yok.";
        case 6:
            return "Vosker Kulesi: boş oda yok, biraz sonra tekrar dene.";
        case 8:
            return "Vosker Kulesi: savaş açıkken girilemez.";
        case 9:
            return "Vosker Kulesi: ölüyken girilemez.";
        default:
            return fmt::format("Vosker Kulesi: giriş reddedildi (kod {}).", code);
    }
}

VoskerTowerInfo ReadTowerInfo(ZoByteBuffer& in) {
    auto row = [&] {
        // Braces fix the order of the reads from left to right; parentheses would leave it open.
        return VoskerRankRow{in.ReadUInt8(), in.ReadZoString(), in.ReadUInt32(), in.ReadUInt32()};
    };
    VoskerTowerInfo info;
    in.SByte();
    for (VoskerRankRow& top : info.Top) top = row();
    info.Own = row();
    // Keeps the highest dungeon within 1 to 5, so 0 becomes 1 and 9 becomes 5.
    info.MaxDungeon = Clamp(in.ReadUInt32(), 1u, 5u);
    info.EntranceLimit = in.ReadUInt32();
    return info;
}

}  // namespace

bool TowerFamily::RequestVoskerList() {
    return link_.MayPlay(Allow::Suspended) && link_.Send(WizEvent, TowerList);
}

bool TowerFamily::RequestVoskerEnter(std::uint8_t dungeon, bool useCertificate) {
    // An item of 0 asks to enter without a certificate.
    return link_.MayPlay(Allow::Suspended) &&
           link_.Send(WizEvent, EnterTower, useCertificate ? VoskerCertificate : 0u, dungeon);
}

bool TowerFamily::RequestVoskerTown() {
    return link_.MayPlay(Allow::Suspended) && link_.Send(WizEvent, LeaveTower);
}

bool TowerFamily::HandleVoskerEvent(ZoByteBuffer& in) {
    const std::uint8_t sub = in.Size() > 0 ? in.ReadUInt8() : 0;
    // Relies on the tower's codes being consecutive, 33 to 38. An empty message counts as 0 and is
    // refused here too.
    if (sub < EnterTower || sub > LeaveTower) return false;
    try {
        Read(sub, in);
    } catch (const ShortRead& error) {
        // A message cut short is logged and still claimed, because its code belongs to the tower.
        Log::Warn("ZOMOBILE_VOSKER: paket okunamadı op={} {}", sub, error.what());
    }
    return true;
}

void TowerFamily::Read(std::uint8_t sub, ZoByteBuffer& in) {
    // Size counts the code byte already read, so 5 means that a four-byte reason follows.
    if (sub == EnterTower && in.Size() >= 5) ShowEventNotice(link_, VoskerEnterError(in.ReadUInt32()));
    if (sub == TowerList) OnVoskerList(ReadTowerInfo(in));
    if (sub == Expulsion) ShowEventNotice(link_, "Vosker Kulesi: 20 saniye sonra kuleden çıkarılacaksın.");
    // Both kinds hold the code, two skipped bytes, floor, room and a time, 11 bytes together;
    // TowerRoom adds four for the total time, making 15. A TowerRoom with floor 0 shows no notice.
    if ((sub == TowerRoom && in.Size() >= 15) || (sub == TowerFinished && in.Size() >= 11)) {
        in.Skip(2);
        const int floor = in.ReadUInt16(), room = in.ReadUInt16();
        // Minutes are not split into hours: 185 seconds read 3:05, and 3600 read 60:00.
        const std::string time = VoskerClock(in.ReadUInt32());
        if (sub == TowerFinished)
            ShowEventNotice(
                link_, fmt::format("Vosker Kulesi bitti: {}. kat / {}. oda, süre {}", floor, room, time));
        else if (floor != 0)
            ShowEventNotice(link_, fmt::format("Vosker Kulesi {}. kat / {}. oda — oda süresi {}, toplam {}",
                                               floor, room, time, VoskerClock(in.ReadUInt32())));
    }
}

}  // namespace ZoMobile
