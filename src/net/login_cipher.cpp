/*
 * Enciphers and deciphers the bodies of the login connection by XOR with a keystream. The
 * constructor mixes the server's key with the configured one into key_, and EncryptOrDecrypt
 * derives the stream from that, a 16-bit generator and the body's length. Outgoing bodies are put
 * together in full before they are enciphered; incoming ones are deciphered first and checked
 * afterwards. Nothing carries over from one body to the next.
 */
#include "net/login_cipher.h"

#include <fmt/core.h>

#include <charconv>

#include "base/deployment.h"
#include "net/crc32.h"

namespace ZoMobile {

static const Deployment::Section<CipherSettings> section("loginCipher");
CipherSettings CipherSettings::Read() { return section.Read(); }

TqCryption::TqCryption(const CipherSettings& settings, std::uint64_t serverKey) : settings_(settings) {
    std::uint64_t privateKey = 0;
    const std::string& digits = settings.privateKey;
    std::from_chars(digits.data(), digits.data() + digits.size(), privateKey, 16);
    key_ = serverKey ^ privateKey;
}

void TqCryption::EncryptOrDecrypt(std::span<std::uint8_t> body) const {
    // The cast keeps the low eight bits: 20 bytes with a factor of 13 make 260, so the mask is 4.
    auto lengthMask = static_cast<std::uint8_t>(body.size() * static_cast<unsigned>(settings_.lengthFactor));
    std::uint16_t generator = settings_.generatorSeed;
    for (std::size_t i = 0; i < body.size(); ++i) {
        // The shift is (i % 8) * 8: byte 0 takes the key's lowest eight bits, byte 10 shifts by 16
        // and takes the third.
        auto key = static_cast<std::uint8_t>(key_ >> i % 8 * 8);
        body[i] ^= key ^ static_cast<std::uint8_t>(generator >> 8) ^ lengthMask;
        generator = static_cast<std::uint16_t>(std::uint32_t{generator} * settings_.generatorMultiplier);
    }
}

Bytes TqCryption::BuildOutgoingEncryptedBody(std::uint8_t opcode, ByteSpan payload,
                                             std::uint32_t sequence) const {
    ByteWriter body;
    body.Put(sequence).Put(opcode).Append(payload);
    // The checksum covers sequence, opcode and payload while they are still in the clear.
    body.Put(Crc32::Compute(body.Data(), 0xFFFFFFFF));
    Bytes enciphered = body.Release();
    EncryptOrDecrypt(enciphered);
    return enciphered;
}

ZoPacket TqCryption::DecodeIncomingEncryptedBody(ByteSpan body) const {
    // The check value, three bytes that mean nothing here, the opcode, the payload.
    constexpr std::size_t opcodeAt = 5;
    Bytes plain(body.begin(), body.end());
    EncryptOrDecrypt(plain);
    // The length is tested first, so that U16 has its two bytes. Six bytes are the least, with an
    // empty payload.
    if (plain.size() <= opcodeAt || ByteReader(plain).U16() != settings_.checkValue)
        throw DataError(fmt::format("Sifre cozme basarisiz (magic 0x{:04X} uyusmadi)", settings_.checkValue));
    return ZoPacket(plain[opcodeAt], ByteSpan(plain).subspan(opcodeAt + 1));
}

}  // namespace ZoMobile
