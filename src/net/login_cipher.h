#pragma once

#include <span>

#include "net/packet.h"

namespace ZoMobile {

/// Values that the login server's side of the cipher fixes; the deployment file's section "loginCipher".
struct CipherSettings {
    std::string privateKey;  ///< 64 bits as hexadecimal digits
    std::uint16_t generatorSeed = 0, generatorMultiplier = 0;
    int lengthFactor = 0;
    std::uint16_t checkValue = 0;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("privateKey", privateKey);
        field("generatorSeed", generatorSeed);
        field("generatorMultiplier", generatorMultiplier);
        field("lengthFactor", lengthFactor);
        field("checkValue", checkValue);
    }
    static CipherSettings Read();
};

/// The cipher of the login connection: a keystream from the key that the server sends and one that both know.
class TqCryption {
public:
    TqCryption(const CipherSettings& settings, std::uint64_t serverKey);

    /// The same call enciphers and deciphers; each body is a stream of its own.
    void EncryptOrDecrypt(std::span<std::uint8_t> body) const;

    // A client's bodies carry a sequence number in front and a CRC-32 behind, the server's a check value.
    static constexpr std::size_t OutgoingWrapping = 9;
    Bytes BuildOutgoingEncryptedBody(std::uint8_t opcode, ByteSpan payload, std::uint32_t sequence) const;
    /// Throws DataError when the check value is not there.
    ZoPacket DecodeIncomingEncryptedBody(ByteSpan body) const;

private:
    CipherSettings settings_;
    std::uint64_t key_;
};

}  // namespace ZoMobile
