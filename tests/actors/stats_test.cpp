/*
 * Drives one CharacterStats through reports of the server and through local calls. The fixture
 * writes deaths and revivals into one string, which shows their number and their order at once.
 */
#include "actors/character_stats.h"
#include "tests/engine/scene/scene_rig.h"

namespace ZoMobile {

struct Stats : SceneTest {
    Stats() {
        stats.OnDied.Subscribe([this](SceneObject*) { told += "died "; });
        stats.OnRevived.Subscribe([this] { told += "revived "; });
    }
    CharacterStats& stats = SceneObject::Make("Player").Add<CharacterStats>();
    std::string told;
};

TEST_F(Stats, DeathAndRevivalAreToldOnce) {
    stats.SetServerVitals(10, 100, 0, 0);
    EXPECT_EQ(told, "");
    // Of two reports without life only the first is told, and a negative maximum is read as 0.
    stats.SetServerVitals(0, 0, -5, -5);
    stats.SetServerVitals(0, 100, 0, 0);
    EXPECT_EQ(told, "died ");
    EXPECT_EQ(stats.MaxMP(), 0);
    // Life above the maximum is cut to it: 250 of 100 becomes 100.
    stats.SetServerVitals(250, 100, 0, 0);
    EXPECT_EQ(told, "died revived ");
    EXPECT_EQ(stats.CurrentHP(), 100);
}

TEST_F(Stats, NobodyButTheServerChangesWhatItOwns) {
    stats.Configure("Unit", 50, 20);
    // 20 less 15 leaves 5, too little for the second time.
    EXPECT_TRUE(stats.TrySpendMP(15));
    EXPECT_FALSE(stats.TrySpendMP(15));
    stats.ApplyDamage(30, nullptr);
    stats.Heal(5);
    EXPECT_EQ(stats.CurrentHP(), 25);
    // 25 less 30 stops at 0, and healing does not wake the dead.
    stats.ApplyDamage(30, nullptr);
    stats.Heal(5);
    EXPECT_EQ(stats.CurrentHP(), 0);
    EXPECT_EQ(told, "died ");

    // From the first server report on, damage and spending change no number; 12 still suffices for
    // 10, so the answer is yes.
    stats.SetServerVitals(40, 50, 12, 20);
    stats.ApplyDamage(30, nullptr);
    EXPECT_TRUE(stats.TrySpendMP(10));
    EXPECT_EQ(stats.CurrentHP(), 40);
    EXPECT_EQ(stats.CurrentMP(), 12);
}

}  // namespace ZoMobile
