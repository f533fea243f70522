#pragma once

#include <array>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/bytes.h"

namespace ZoMobile {

using Digest = std::array<std::uint8_t, 32>;

/// SHA-256 of data that comes in pieces.
class Sha256 {
public:
    Sha256();
    ~Sha256();
    Sha256(const Sha256&) = delete;
    Sha256& Add(ByteSpan data);
    Digest Finish();

    static Digest Of(ByteSpan data);
    /// Nothing when the file cannot be read to its end, or `stopped` says so between two pieces.
    static std::optional<Digest> OfFile(const std::filesystem::path& path,
                                        const std::function<bool()>& stopped = nullptr);

private:
    void* context_;
};

Digest HmacSha256(ByteSpan key, ByteSpan data);

/// AES-256 in CBC mode with PKCS#7 padding. Decrypting throws DataError on a wrong key, size or padding.
Bytes EncryptAesCbc(ByteSpan key, ByteSpan iv, ByteSpan data);
Bytes DecryptAesCbc(ByteSpan key, ByteSpan iv, ByteSpan data);

Bytes RandomBytes(std::size_t count);
/// Compares in a time that does not tell where the first difference is.
bool SameSecret(ByteSpan a, ByteSpan b);

std::string LowerHex(ByteSpan bytes);
std::string ToBase64(ByteSpan bytes);
/// Nothing when the text is no Base64.
std::optional<Bytes> FromBase64(std::string_view text);

}  // namespace ZoMobile
