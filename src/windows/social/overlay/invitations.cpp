/*
 * Turns incoming party, trade, duel and clan requests into yes-or-no questions, and an inspected
 * player's data into a text dialog. The request functions each fill an Invitation and give it to
 * the local Ask, which ties the reply to the current session. Ask first looks up the sender among
 * the recent declines and may send the "no" by itself. Otherwise the message box gets one closure
 * for yes, one for no and one that tells whether the question still stands.
 */
#include "windows/social/overlay/invitations.h"

#include "base/clock.h"
#include "base/text.h"
#include "catalogs/items/equipment_names.h"
#include "session/items/trade.h"
#include "session/nearby/nearby.h"
#include "session/party/clan.h"
#include "session/party/party.h"
#include "session/read_message.h"
#include "ui/taskbar.h"
#include "ui/widgets/message_box.h"
#include "windows/character/view_info_window.h"

namespace ZoMobile {

// Entries stay in the order they were added, and Refuse relies on it to find the newest decline at
// the end. At 30 entries the oldest makes room.
void DeclinedInvitations::Add(const std::string& name) {
    constexpr std::size_t Kept = 30;
    if (latest.size() == Kept) latest.pop_front();
    latest.emplace_back(name, Clock::RealSeconds());
}

// With declines at 100, 104 and 108 seconds, a request at 115 is refused, but one at 118 is asked
// again, since 10 is not below 10. Declines at 100, 108 and 111 span 11 seconds and do not count.
// The size test comes first because the others index into the list.
bool DeclinedInvitations::Refuse(const std::string& name) const {
    constexpr std::size_t Often = 3;
    constexpr double Seconds = 10;
    std::vector<double> times;
    for (const auto& [declined, at] : latest)
        if (declined == name) times.push_back(at);
    return times.size() >= Often && Clock::RealSeconds() - times.back() < Seconds &&
           times.back() - times[times.size() - Often] < Seconds;
}

namespace Invitations {

namespace {

// The reply gets its session as an argument when the answer is given. Without a stands function
// only the state of the session decides whether the question is kept.
struct Invitation {
    std::string from, heading, message;
    std::function<bool(TarrowOnlineSession&, bool yes)> reply;  ///< whether it was sent
    const char* accepted = nullptr;                             ///< is told then
    bool (*stands)(TarrowOnlineSession&) = nullptr;
};

/// The question goes with the connection over which it came, and when it does not stand any more.
void Ask(SocialOverlay& overlay, const Invitation& invitation) {
    // Copies the invitation, because the answer comes after this call has returned. The accepted
    // text appears only after a "yes" that was really sent.
    auto answer = [invitation, session = overlay.Owner.Session()](bool yes) {
        if (session && invitation.reply(*session, yes) && yes && invitation.accepted)
            ZoTaskbar::Notify(invitation.accepted);
    };
    // An automatic refusal still sends its "no", but is not added to the declines, so it does not
    // prolong the refusing.
    if (overlay.Declined->Refuse(invitation.from)) {
        // A "yes" to an older one would go to the newest.
        ZoUifMessageBox::Withdraw(invitation.heading);
        return answer(false);
    }
    // The closures hold copies, the session and the shared list of declines, but not the overlay
    // itself.
    ZoUifMessageBox::Invite(
        invitation.heading, OnOneLine(invitation.message), [answer] { answer(true); },
        [answer, declined = overlay.Declined, from = invitation.from] {
            declined->Add(from);
            answer(false);
        },
        [session = overlay.Owner.Session(), stands = invitation.stands] {
            return session && session->Stage() == SessionStage::InWorld && (!stands || stands(*session));
        });
}

/// The number stands in for somebody who is not in view.
std::string NameOf(const SocialOverlay& overlay, std::uint16_t id) {
    const PlayerSpawnInfo* player = overlay.Session()->Nearby().FindPlayer(id);
    return player ? player->Name : std::to_string(id);
}

// Takes 9 bytes for each of the 42 slots, 378 in all, though only the first 14 are listed. The
// rest must be read too, because ReadPreview goes on in the same buffer behind them.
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
    // Initialisers in one declaration run from left to right, so the order of these names is the
    // order of the bytes.
    const int nation = in.ReadUInt8(), race = in.ReadUInt8(), classId = in.ReadUInt16(),
              level = in.ReadUInt8();
    const std::uint32_t points = in.ReadUInt32();
    const Bytes stats = in.ReadBytes(5);
    const std::uint32_t gold = in.ReadUInt32();
    in.Skip(9);
    const std::string items = WornItems(in);
    // The last byte may be absent and then counts as 0.
    const int rebirth = in.Remaining() > 0 ? in.ReadUInt8() : 0;
    return {.heading = "View Info: " + name,
            .message = fmt::format("Nation {} · Race {} · Class {}\nLv {}   RB: {}\nNP {} · Gildra {}\n"
                                   "STR {}  HP {}  DEX {}  INT {}  MP {}\n\nTakılı eşyalar:\n{}",
                                   nation, race, classId, level, rebirth, points, gold, stats[0], stats[1],
                                   stats[2], stats[3], stats[4], items),
            .height = 530};
}

}  // namespace

// Needs at least three bytes: the kind and a signed 16-bit result. A negative result leaves the
// name empty, so no question follows.
void Party(SocialOverlay& overlay, ByteSpan body) {
    constexpr std::uint8_t Invited = 2, Joined = 3;
    if (body.size() <= 2) return;
    ReadMessage("ZOMOBILE_PARTY_INVITE", [&] {
        ZoByteBuffer in(body);
        const std::uint8_t kind = in.ReadUInt8();
        const int result = in.ReadInt16();
        if (kind == Joined && result < 0)
            ZoTaskbar::Notify(fmt::format("Parti daveti sunucu tarafından reddedildi (kod {}).", result));
        const std::string name = kind == Invited && result >= 0 ? in.ReadZoText() : "";
        if (!name.empty())
            Ask(overlay, {name, "Parti daveti", name + " seni partisine davet etti. Kabul edilsin mi?",
                          [](TarrowOnlineSession& session, bool yes) {
                              return session.Party().ReplyPartyInvite(yes);
                          }});
    });
}

void Trade(SocialOverlay& overlay, ByteSpan body) {
    constexpr std::uint8_t Request = 1, Answer = 2, Cancel = 8;
    // Comes before the length check, so a cancel of a single byte is reported too.
    if (!body.empty() && body[0] == Cancel) ZoTaskbar::Notify("Trade iptal edildi.");
    if (body.size() <= 2) return;
    // For an answer this is the outcome, zero meaning no; for a request it is the id of the player
    // who asks.
    const std::uint16_t value = ZoByteBuffer(body.subspan(1, 2)).ReadUInt16();
    if (body[0] == Answer)
        ZoTaskbar::Notify(value != 0 ? "Trade isteği kabul edildi." : "Trade isteği reddedildi.");
    if (body[0] != Request) return;
    const std::string name = NameOf(overlay, value);
    Ask(overlay,
        {name, "Trade isteği", name + " sana trade isteği gönderdi. Kabul edilsin mi?",
         [](TarrowOnlineSession& session, bool yes) { return session.Trade().ReplyTradeRequest(yes); },
         "Trade kabul edildi.", [](TarrowOnlineSession& session) { return session.Trade().IsAsked(); }});
}

void Duel(SocialOverlay& overlay, ByteSpan body) {
    constexpr int MostKills = 21;
    if (body.size() <= 8) return;
    ReadMessage("ZOMOBILE_VS_OFFER", [&] {
        ZoByteBuffer in(body.subspan(1));
        const std::string name = in.ReadZoText();
        // Held in 64 bits so that the product below cannot overflow: 4294967295 times 21 is
        // 90194313195, far beyond 32 bits. A bet of 1000 for 5 kills shows a risk of 5000.
        const std::uint64_t bet = in.ReadUInt32(), kills = in.ReadUInt16();
        if (name.empty() || kills < 1 || kills > MostKills) return;
        Ask(overlay,
            {name, "1v1 teklifi",
             fmt::format("{} sana {} NP ve {} kill için 1v1 önerdi. Toplam risk: {} NP.", name, bet, kills,
                         bet * kills),
             [](TarrowOnlineSession& session, bool yes) { return session.Party().ReplyVsOffer(yes); },
             "1v1 kabul edildi."});
    });
}

// The name is that of the clan; the inviter's own name is looked up and is what declines are
// counted under. Both ids are copied, as the reply has to send them back.
void Clan(SocialOverlay& overlay, std::uint16_t inviter, std::int16_t clan, const std::string& name) {
    Ask(overlay,
        {NameOf(overlay, inviter), "Klan daveti", name + " klanına davet edildin. Katılmak istiyor musun?",
         [=](TarrowOnlineSession& session, bool yes) {
             return session.Clan().ReplyClanInvite(yes, inviter, clan);
         }});
}

void Preview(SocialOverlay& overlay, ByteSpan body) {
    if (ZoViewInfoWindow::Show(body)) return;
    // If the body cannot be read, no dialog opens and the reason goes to the taskbar.
    try {
        overlay.Dialogs.Ask(ReadPreview(ZoByteBuffer(body)));
    } catch (const std::exception& error) {
        ZoTaskbar::Notify(fmt::format("View Info okunamadı: {}", error.what()));
    }
}

}  // namespace Invitations

}  // namespace ZoMobile
