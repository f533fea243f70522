#include "realm/realm.h"

#include <gmock/gmock.h>

#include <thread>

#include "net/opcodes.h"
#include "session/families.h"
#include "session/session.h"

namespace ZoMobile {

using namespace std::chrono_literals;
using Realm::PracticeRealm;

/// A client that logs in over real sockets.
struct Client {
    explicit Client(const PracticeRealm& realm) : realm_(realm) {}
    ~Client() { session->Disconnect(); }
    TarrowOnlineSession* operator->() const { return session.Get(); }

    void Login(const char* account, const char* password) {
        session->Account().Login("127.0.0.1", realm_.LoginPort(), account, password);
    }
    /// Pumps until the condition holds; false after some seconds without it.
    bool Until(const std::function<bool()>& condition) {
        for (int i = 0; i < 5000 && !condition(); ++i) {
            session->Pump();
            std::this_thread::sleep_for(1ms);
        }
        return condition();
    }
    bool Reaches(SessionStage stage) {
        return Until([&] { return session->Stage() == stage; });
    }
    bool Plays(const char* account, const char* password, const char* character) {
        Login(account, password);
        if (!Reaches(SessionStage::CharacterListReady)) return false;
        session->Entry().SelectCharacter(character);
        return Reaches(SessionStage::InWorld) && Until([&] { return session->Self().HasSelfInfo(); });
    }

    Ref<TarrowOnlineSession> session = MakeAsset<TarrowOnlineSession>();

private:
    const PracticeRealm& realm_;
};

TEST(PracticeRealm, ACharacterEntersTheWorldAndSeesIt) {
    PracticeRealm realm;
    Client client(realm);
    ASSERT_TRUE(client.Plays("deneme", "liman42", "Selvora")) << client->StatusMessage();
    const SelfPlayerInfo& self = client->Self().SelfInfo();
    EXPECT_EQ(self.Name, "Selvora");
    EXPECT_EQ(self.Gold, 25'000u);
    EXPECT_EQ(client->Items().Inventory().Slots()[14].Count, 20);
    EXPECT_TRUE(client.Until([&] { return client->Nearby().NearbyNpcCount() == 10; }));
    EXPECT_EQ(client->Nearby().NearbyPlayerCount(), 3);
    EXPECT_EQ(client->Nearby().NearbyNpcs().begin()->second.Name, "Dorvan");
}

TEST(PracticeRealm, AWrongPasswordFails) {
    PracticeRealm realm;
    Client client(realm);
    client.Login("deneme", "cinar17");
    ASSERT_TRUE(client.Reaches(SessionStage::Failed));
    EXPECT_EQ(client->StatusMessage(), "Kullanici adi veya sifre hatali (kod: 0x03)");
}

TEST(PracticeRealm, TwoPlayersSeeEachOtherOverABadLine) {
    PracticeRealm realm;
    realm.SetLine(Realm::Line::SingleBytes);
    Client one(realm), two(realm);
    ASSERT_TRUE(one.Plays("deneme", "liman42", "Selvora")) << one->StatusMessage();
    ASSERT_TRUE(two.Plays("deneme2", "cinar17", "Tuvarin")) << two->StatusMessage();
    std::uint16_t id = two->Self().OwnUserId();
    ASSERT_TRUE(one.Until([&] { return one->Nearby().FindPlayer(id) != nullptr; }));

    two->Movement().SendMovement({410, 5, 420}, {409, 5, 420}, 0.1f);
    EXPECT_TRUE(one.Until([&] { return one->Nearby().FindPlayer(id)->Position == Vec3(410, 5, 420); }));
    EXPECT_EQ(realm.TakeHeard(WizMove).size(), 1u);
    two->Disconnect();
    EXPECT_TRUE(one.Until([&] { return one->Nearby().FindPlayer(id) == nullptr; }));
}

}  // namespace ZoMobile
