/*
 * Saves, reads, alters and clears the remembered account and password through the settings, each
 * test with empty settings and a temporary folder for the key file. Whatever cannot be read back
 * must come out as an empty text, not as an error.
 */
#include "login/page/remembered_login.h"

#include <gtest/gtest.h>

#include "base/crypto.h"
#include "base/files.h"
#include "base/settings.h"

namespace ZoMobile {

static constexpr const char* PasswordKey = "ZOMOBILE_REMEMBER_PASSWORD_V1";

struct RememberedLogin : testing::Test {
    RememberedLogin() {
        Settings::Reset();
        Files::SetPersistentFolder(folder.Path());
    }
    Files::TemporaryFolder folder;
};

TEST_F(RememberedLogin, KeepsBothUntilItIsCleared) {
    EXPECT_EQ(ZoRememberedLogin::Account() + ZoRememberedLogin::Password(), "");
    ZoRememberedLogin::Save("deneme", "şifrem ığ");
    EXPECT_EQ(ZoRememberedLogin::Account(), "deneme");
    EXPECT_EQ(ZoRememberedLogin::Password(), "şifrem ığ");
    std::string first = Settings::GetText(PasswordKey);
    ZoRememberedLogin::Save("deneme", "şifrem ığ");
    // The same password is stored differently each time, so two equal records cannot be told from
    // the settings.
    EXPECT_NE(Settings::GetText(PasswordKey), first);
    EXPECT_EQ(ZoRememberedLogin::Password(), "şifrem ığ");

    // With any flag but the expected one both read as empty, though the password's record is still
    // there until Clear removes it.
    Settings::SetInt("ZOMOBILE_REMEMBER_ME", 2);
    EXPECT_EQ(ZoRememberedLogin::Account() + ZoRememberedLogin::Password(), "");
    ZoRememberedLogin::Clear();
    EXPECT_FALSE(Settings::Has(PasswordKey));
}

TEST_F(RememberedLogin, AlteredRecordsAndThoseOfOthersReadAsNone) {
    ZoRememberedLogin::Save("deneme", "");
    const Bytes record = *FromBase64(Settings::GetText(PasswordKey));
    EXPECT_EQ(record.size(), 65u);
    ZoRememberedLogin::Save("deneme", "gizli");
    const std::string saved = Settings::GetText(PasswordKey);
    Bytes altered = *FromBase64(saved);
    // A single changed bit must be enough to reject the record.
    altered[20] ^= 1;
    // After the altered record come one of 48 bytes, shorter than the 65 of an empty password,
    // then text that is not Base64, and none at all.
    for (const std::string& text :
         {ToBase64(altered), ToBase64(Bytes(48, 1)), std::string("?"), std::string()}) {
        Settings::SetText(PasswordKey, text);
        EXPECT_EQ(ZoRememberedLogin::Password(), "") << text;
    }
    // Failed reads leave the key alone, so the untouched record works again.
    Settings::SetText(PasswordKey, saved);
    EXPECT_EQ(ZoRememberedLogin::Password(), "gizli");
    // Settings alone give nothing away: the key lies in a file that only this user can read.
    auto key = folder.Path() / "login.key";
    using std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(key).permissions(), perms::owner_read | perms::owner_write);
    std::filesystem::remove(key);
    // The account does not depend on the key file and outlives it.
    EXPECT_EQ(ZoRememberedLogin::Password(), "");
    EXPECT_EQ(ZoRememberedLogin::Account(), "deneme");
}

}  // namespace ZoMobile
