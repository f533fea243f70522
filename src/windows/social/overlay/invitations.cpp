#include "windows/social/overlay/invitations.h"

#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "session/items/trade.h"
#include "session/nearby/nearby.h"
#include "session/party/clan.h"
#include "session/party/party.h"
#include "session/read_message.h"
#include "windows/character/view_info_window.h"
#include "windows/social/social_window.h"

namespace ZoMobile::Invitations {

namespace {

/// `reply` says whether it was sent; `accepted` is told then. The question goes with the connection over
/// which it came, and when it does not stand any more.
void Ask(SocialOverlay& overlay, std::string heading, std::string message,
         std::function<bool(TarrowOnlineSession&, bool yes)> reply, const char* accepted = nullptr,
         bool (*stands)(TarrowOnlineSession&) = nullptr) {
    auto answer = [=, session = overlay.Owner.Session()](bool yes) {
        if (session && reply(*session, yes) && yes && accepted) ZoSocialWindow::Notify(accepted);
    };
    overlay.Dialogs.Ask({std::move(heading), OnOneLine(std::move(message)), [answer] { answer(true); },
                         [answer] { answer(false); },
                         [=, session = overlay.Owner.Session()] {
                             return session && session->Stage() == SessionStage::InWorld &&
                                    (!stands || stands(*session));
                         }});
}

std::string WornItems(ZoByteBuffer& in) {
    constexpr int Slots = 42, Worn = 14;
    std::vector<std::string> lines;
    for (int slot = 1; slot <= Slots; ++slot) {
        const std::uint32_t item = in.ReadUInt32();
        in.Skip(5);
        if (slot <= Worn && item != 0)
            lines.push_back(fmt::format("{}. {}", slot, EquipmentNameCatalog::NameOf(item)));
    }
    return lines.empty() ? "-" : Join(lines, "\n");
}

OverlayQuestion ReadPreview(ZoByteBuffer in) {
    in.Skip(3);
    in.SByte();
    const std::string name = in.ReadZoText();
    const int nation = in.ReadUInt8(), race = in.ReadUInt8(), classId = in.ReadUInt16(),
              level = in.ReadUInt8();
    const std::uint32_t points = in.ReadUInt32();
    const Bytes stats = in.ReadBytes(5);
    const std::uint32_t gold = in.ReadUInt32();
    in.Skip(9);
    const std::string items = WornItems(in);
    const int rebirth = in.Remaining() > 0 ? in.ReadUInt8() : 0;
    return {.heading = "View Info: " + name,
            .message = fmt::format("Nation {} · Race {} · Class {}\nLv {}   RB: {}\nNP {} · Gildra {}\n"
                                   "STR {}  HP {}  DEX {}  INT {}  MP {}\n\nTakılı eşyalar:\n{}",
                                   nation, race, classId, level, rebirth, points, gold, stats[0], stats[1],
                                   stats[2], stats[3], stats[4], items),
            .height = 530};
}

}  // namespace

void Party(SocialOverlay& overlay, ByteSpan body) {
    constexpr std::uint8_t Invited = 2, Joined = 3;
    if (body.size() <= 2) return;
    ReadMessage("ZOMOBILE_PARTY_INVITE", [&] {
        ZoByteBuffer in(body);
        const std::uint8_t kind = in.ReadUInt8();
        const int result = in.ReadInt16();
        if (kind == Joined && result < 0)
            overlay.Dialogs.Notify(
                fmt::format("Parti daveti sunucu tarafından reddedildi (kod {}).", result));
        const std::string name = kind == Invited && result >= 0 ? in.ReadZoText() : "";
        if (!name.empty())
            Ask(overlay, "Parti daveti", name + " seni partisine davet etti. Kabul edilsin mi?",
                [](TarrowOnlineSession& session, bool yes) { return session.Party().ReplyPartyInvite(yes); });
    });
}

void Trade(SocialOverlay& overlay, ByteSpan body) {
    constexpr std::uint8_t Request = 1, Answer = 2, Cancel = 8;
    if (!body.empty() && body[0] == Cancel) overlay.Dialogs.Notify("Trade iptal edildi.");
    if (body.size() <= 2) return;
    const std::uint16_t value = ZoByteBuffer(body.subspan(1, 2)).ReadUInt16();
    if (body[0] == Answer)
        overlay.Dialogs.Notify(value != 0 ? "Trade isteği kabul edildi." : "Trade isteği reddedildi.");
    if (body[0] != Request) return;
    const PlayerSpawnInfo* player = overlay.Session()->Nearby().FindPlayer(value);
    Ask(
        overlay, "Trade isteği",
        (player ? player->Name : std::to_string(value)) + " sana trade isteği gönderdi. Kabul edilsin mi?",
        [](TarrowOnlineSession& session, bool yes) { return session.Trade().ReplyTradeRequest(yes); },
        "Trade kabul edildi.", [](TarrowOnlineSession& session) { return session.Trade().IsAsked(); });
}

void Duel(SocialOverlay& overlay, ByteSpan body) {
    constexpr int MostKills = 21;
    if (body.size() <= 8) return;
    ReadMessage("ZOMOBILE_VS_OFFER", [&] {
        ZoByteBuffer in(body.subspan(1));
        const std::string name = in.ReadZoText();
        const std::uint64_t bet = in.ReadUInt32(), kills = in.ReadUInt16();
        if (name.empty() || kills < 1 || kills > MostKills) return;
        Ask(
            overlay, "1v1 teklifi",
            fmt::format("{} sana {} NP ve {} kill için 1v1 önerdi. Toplam risk: {} NP.", name, bet, kills,
                        bet * kills),
            [](TarrowOnlineSession& session, bool yes) { return session.Party().ReplyVsOffer(yes); },
            "1v1 kabul edildi.");
    });
}

void Clan(SocialOverlay& overlay, std::uint16_t inviter, std::int16_t clan, const std::string& name) {
    Ask(overlay, "Klan daveti", name + " klanına davet edildin. Katılmak istiyor musun?",
        [=](TarrowOnlineSession& session, bool yes) {
            return session.Clan().ReplyClanInvite(yes, inviter, clan);
        });
}

void Preview(SocialOverlay& overlay, ByteSpan body) {
    if (ZoViewInfoWindow::Show(body)) return;
    try {
        overlay.Dialogs.Ask(ReadPreview(ZoByteBuffer(body)));
    } catch (const std::exception& error) {
        overlay.Dialogs.Notify(fmt::format("View Info okunamadı: {}", error.what()));
    }
}

}  // namespace ZoMobile::Invitations
