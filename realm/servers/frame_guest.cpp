/*
 * Turns what a client sends into packets for a subclass's Take, and packs the answers into frames.
 * The framer calls PacketParsed for each packet, which is recorded in the shared list before Take
 * sees it. SayPayload is the way back; after StartCipher both directions go through cipher_.
 */
#include "realm/servers/frame_guest.h"

#include "base/log.h"
#include "net/crc32.h"

namespace ZoMobile::Realm {

/// A realm that runs for days must not keep every word.
static constexpr std::size_t MostHeard = 20'000;

// The pointer leads into accounts, so it holds only as long as nothing is added to or removed from
// that vector.
Account* Common::Find(std::string_view name, std::string_view wirePassword) {
    for (Account& account : accounts)
        if (account.name == name && account.wirePassword == wirePassword) return &account;
    return nullptr;
}

FrameGuest::FrameGuest(Common& common, std::vector<ZoPacket>& heard) : common_(common), heard_(heard) {
    framer_.PacketParsed = [this](ZoPacket packet) {
        // At 20,000 packets the oldest 10,000 go at once, so the costly shift happens seldom;
        // indices into the list change with it.
        if (heard_.size() >= MostHeard) heard_.erase(heard_.begin(), heard_.begin() + MostHeard / 2);
        heard_.push_back(packet);
        line = common_.line;
        try {
            Take(packet);
        } catch (const ShortRead& error) {
            Log::Warn("REALM: packet 0x{:02X} is too short: {}", packet.Opcode, error.what());
        }
    };
    framer_.ProtocolError = [this](const std::string& error) {
        Log::Warn("REALM: a client speaks nonsense: {}", error);
        Leave();
    };
}

void FrameGuest::SayPayload(std::uint8_t opcode, const ZoByteBuffer& payload) {
    if (mute_) return;
    Bytes frame;
    if (cipher_) {
        auto body = ZoByteBuffer::Of(common_.cipher.checkValue, std::uint16_t{0}, std::uint8_t{0}, opcode,
                                     payload.View());
        Bytes enciphered(body.View().begin(), body.View().end());
        cipher_->EncryptOrDecrypt(enciphered);
        ZoPacketWriter::AppendFrame(frame, enciphered);
    } else {
        ZoPacketWriter::AppendFrame(frame, ByteSpan(&opcode, 1), payload.View());
    }
    line = common_.line;
    Write(frame);
}

void FrameGuest::StartCipher(std::uint64_t key) {
    cipher_.emplace(common_.cipher, key);
    framer_.EnableCrypto([this](ByteSpan body) {
        Bytes plain(body.begin(), body.end());
        cipher_->EncryptOrDecrypt(plain);
        ByteReader in(plain);
        in.Skip(4);  // the sequence number
        std::uint8_t opcode = in.U8();
        // Of 12 deciphered bytes, 4 are skipped, 1 is the opcode, 3 are the payload and 4 the
        // checksum over the first 8. With fewer than 4 left, min keeps the subtraction from
        // wrapping round.
        ByteSpan payload = in.Take(in.Remaining() - std::min<std::size_t>(in.Remaining(), 4));
        if (in.U32() != Crc32::Compute(ByteSpan(plain).first(plain.size() - 4), 0xFFFFFFFF))
            throw DataError("wrong checksum");
        return ZoPacket(opcode, payload);
    });
}

}  // namespace ZoMobile::Realm
