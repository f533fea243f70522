#include "login/page/remembered_login.h"

#include "base/crypto.h"
#include "base/files.h"
#include "base/settings.h"
#include "engine/platform/device.h"

namespace ZoMobile {

static constexpr const char* EnabledKey = "ZOMOBILE_REMEMBER_ME";
static constexpr const char* AccountKey = "ZOMOBILE_REMEMBER_ACCOUNT";
static constexpr const char* PasswordKey = "ZOMOBILE_REMEMBER_PASSWORD_V1";

// The stored record: version, initialisation vector, encrypted text, and a tag over all of these.
static constexpr std::uint8_t Version = 1;
static constexpr std::size_t VectorSize = 16, TextStart = 1 + VectorSize, TagSize = sizeof(Digest);

/// Random text of this installation. It lies apart from the settings, which support may ask to see.
static std::string KeyContext() {
    auto file = Files::PersistentFolder() / "login.key";
    if (auto kept = Files::ReadText(file); kept && kept->size() == 28) return *kept;
    std::string made = ToBase64(RandomBytes(21));
    Files::ReplacePrivate(file, AsBytes(made));
    return made;
}

static Digest DeviceKey() {
    std::string text = "com.zomobile.player|" + Device::Current().Id() + "|" + KeyContext();
    return Sha256::Of(AsBytes(text));
}

bool ZoRememberedLogin::IsEnabled() { return Settings::GetInt(EnabledKey) == 1; }

std::string ZoRememberedLogin::Account() { return IsEnabled() ? Settings::GetText(AccountKey) : ""; }

std::string ZoRememberedLogin::Password() try {
    auto record = FromBase64(Settings::GetText(PasswordKey));
    if (!IsEnabled() || !record || record->size() < TextStart + TagSize || record->front() != Version)
        return "";
    Digest key = DeviceKey();
    ByteSpan all = *record, signedPart = all.first(all.size() - TagSize);
    if (!SameSecret(HmacSha256(key, signedPart), all.last(TagSize))) return "";
    Bytes text = DecryptAesCbc(key, all.subspan(1, VectorSize), signedPart.subspan(TextStart));
    return std::string(AsText(text));
} catch (const std::exception&) {
    return "";
}

void ZoRememberedLogin::Save(const std::string& account, const std::string& password) {
    Digest key = DeviceKey();
    Bytes record{Version}, vector = RandomBytes(VectorSize);
    auto append = [&record](ByteSpan part) { record.insert(record.end(), part.begin(), part.end()); };
    append(vector);
    append(EncryptAesCbc(key, vector, AsBytes(password)));
    append(HmacSha256(key, record));

    Settings::SetText(PasswordKey, ToBase64(record));
    Settings::SetText(AccountKey, account);
    Settings::SetInt(EnabledKey, 1);
    Settings::Save();
}

void ZoRememberedLogin::Clear() {
    Settings::SetInt(EnabledKey, 0);
    Settings::Delete(AccountKey);
    Settings::Delete(PasswordKey);
    Settings::Save();
}

}  // namespace ZoMobile
