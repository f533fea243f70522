/*
 * Wraps OpenSSL's digests, AES, random numbers and Base64 in functions that take byte spans and
 * return values of their own. A Sha256 object is started by its constructor, fed in order by Add
 * and closed by Finish; Of and OfFile do all of that in one call. Both AES directions share
 * AesCbc, where Need turns a failed library call into a DataError. OfFile and FromBase64 answer
 * bad input with an empty optional instead.
 */
#include "base/crypto.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <fstream>

namespace ZoMobile {

static void Need(bool worked, const char* what) {
    if (!worked) throw DataError(what);
}

Sha256::Sha256() : context_(EVP_MD_CTX_new()) {
    EVP_DigestInit_ex(static_cast<EVP_MD_CTX*>(context_), EVP_sha256(), nullptr);
}
Sha256::~Sha256() { EVP_MD_CTX_free(static_cast<EVP_MD_CTX*>(context_)); }

Sha256& Sha256::Add(ByteSpan data) {
    EVP_DigestUpdate(static_cast<EVP_MD_CTX*>(context_), data.data(), data.size());
    return *this;
}

// Comes once and last: after the final call the context takes no more data.
Digest Sha256::Finish() {
    Digest digest;
    EVP_DigestFinal_ex(static_cast<EVP_MD_CTX*>(context_), digest.data(), nullptr);
    return digest;
}

Digest Sha256::Of(ByteSpan data) { return Sha256().Add(data).Finish(); }

std::optional<Digest> Sha256::OfFile(const std::filesystem::path& path,
                                     const std::function<bool()>& stopped) {
    std::ifstream file(path, std::ios::binary);
    if (!file) return std::nullopt;
    Sha256 hash;
    std::vector<char> piece(1 << 18);
    while (file) {
        if (stopped && stopped()) return std::nullopt;
        file.read(piece.data(), static_cast<std::streamsize>(piece.size()));
        // The last read usually comes up short and fails the stream, yet its bytes count, so
        // gcount gives the size. A file of 600,000 bytes arrives as 262,144, 262,144 and 75,712.
        hash.Add(AsBytes({piece.data(), static_cast<std::size_t>(file.gcount())}));
    }
    // The loop ends on a read error as well as at the end of the file; only the latter means that
    // the hash covers everything.
    if (!file.eof()) return std::nullopt;
    return hash.Finish();
}

Digest HmacSha256(ByteSpan key, ByteSpan data) {
    Digest digest;
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), data.data(), data.size(), digest.data(),
         nullptr);
    return digest;
}

static Bytes AesCbc(bool encrypt, ByteSpan key, ByteSpan iv, ByteSpan data) {
    // OpenSSL gets bare pointers and reads as many bytes as the cipher needs, so the sizes must be
    // checked here.
    if (key.size() != 32 || iv.size() != 16)
        throw ArgumentError("AES-256-CBC takes a key of 32 and a start of 16 bytes");
    std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(),
                                                                       EVP_CIPHER_CTX_free);
    Need(EVP_CipherInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, key.data(), iv.data(), encrypt),
         "cipher");
    // Padding adds 1 to 16 bytes when encrypting (5 bytes become 16, and 16 become 32), so the
    // output fits with room to spare. The resize at the end cuts it to what was written.
    Bytes result(data.size() + 32);
    int length = 0, tail = 0;
    Need(EVP_CipherUpdate(context.get(), result.data(), &length, data.data(), static_cast<int>(data.size())),
         "enciphered data is damaged");
    // Writes the last block behind the others. When decrypting, this is where the padding is
    // checked.
    Need(EVP_CipherFinal_ex(context.get(), result.data() + length, &tail), "enciphered data is damaged");
    result.resize(static_cast<std::size_t>(length + tail));
    return result;
}

Bytes EncryptAesCbc(ByteSpan key, ByteSpan iv, ByteSpan data) { return AesCbc(true, key, iv, data); }
Bytes DecryptAesCbc(ByteSpan key, ByteSpan iv, ByteSpan data) { return AesCbc(false, key, iv, data); }

Bytes RandomBytes(std::size_t count) {
    Bytes bytes(count);
    // RAND_bytes can also report failure as -1, which would pass for true without the comparison.
    Need(RAND_bytes(bytes.data(), static_cast<int>(count)) == 1, "no random bytes to be had");
    return bytes;
}

bool SameSecret(ByteSpan a, ByteSpan b) {
    // CRYPTO_memcmp takes one size for both sides, so the sizes have to agree before it runs.
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

std::string LowerHex(ByteSpan bytes) {
    static const char digits[] = "0123456789abcdef";
    std::string text;
    for (std::uint8_t byte : bytes) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

std::string ToBase64(ByteSpan bytes) {
    // Four characters for each three bytes begun, and one for the zero that EVP_EncodeBlock writes
    // at the end: 5 bytes need 4 * 2 + 1 = 9, of which 8 are kept.
    std::string text(4 * ((bytes.size() + 2) / 3) + 1, 0);
    int length = EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), bytes.data(),
                                 static_cast<int>(bytes.size()));
    text.resize(static_cast<std::size_t>(length));
    return text;
}

std::optional<Bytes> FromBase64(std::string_view text) {
    if (text.size() % 4) return std::nullopt;
    Bytes bytes(text.size() / 4 * 3 + 1);
    int length = EVP_DecodeBlock(bytes.data(), reinterpret_cast<const unsigned char*>(text.data()),
                                 static_cast<int>(text.size()));
    if (length < 0) return std::nullopt;
    // The decoder counts the padding as bytes.
    for (std::size_t i = text.size(); i > 0 && text[i - 1] == '=' && length > 0; --i) --length;
    // "TWE=" decodes to three bytes and loses one for its padding, which leaves the two of "Ma".
    bytes.resize(static_cast<std::size_t>(length));
    return bytes;
}

}  // namespace ZoMobile
