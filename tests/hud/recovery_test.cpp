/*
 * Checks the window that the dead see: it offers a way back to life, sends the wish and gives way
 * when the connection is lost. `Die` sets the life, `Shown` looks at the overlay and `Wishes`
 * counts the packets sent.
 */
#include "hud/recovery_window.h"
#include "session/self/self.h"

#include "net/opcodes.h"
#include "session/entry/recovery.h"
#include "tests/hud/hud_rig.h"

namespace ZoMobile {

struct RecoveryTest : HudTest {
    RecoveryTest() { HudParts::Current<ZoRecoveryWindow>(); }
    // Sets life in both the session and the character's stats. A value above 0 brings her back.
    void Die(int hp = 0) {
        rig->Self().SelfInfo().HP = hp;
        stats->SetServerVitals(hp, 1000, 0, 0);
        Frames(1);
    }
    bool Shown() const {
        const SceneObject* overlay = canvas->Owner().FindBelow("RecoveryOverlay");
        return overlay && overlay->Active();
    }
    // Reading empties the sent packets, so this counts the wishes since the last call. The second
    // 1 below is thus a new wish, made after a step of 15.
    std::size_t Wishes() {
        const auto sent = rig.Sent();
        return std::size_t(
            std::count_if(sent.begin(), sent.end(), [](const auto& p) { return p.opcode == WizRegene; }));
    }
};

TEST_F(RecoveryTest, TheDeadAskOnceForTheirLife) {
    Frames(2);
    EXPECT_FALSE(Shown());
    Die();
    ASSERT_TRUE(Shown());
    EXPECT_EQ(Text("btn_ok"), "Kasabada doğ");
    Tap(Named("btn_ok"));
    Frames(1);
    Tap(Named("btn_ok"));
    EXPECT_EQ(Wishes(), 1u);
    EXPECT_EQ(Text("btn_ok"), "Tekrar iste");
    Frames(1, 15);
    Tap(Named("btn_ok"));
    EXPECT_EQ(Wishes(), 1u) << "the server may have forgotten";
    Die(500);
    EXPECT_FALSE(Shown());
    // A new death starts over with the first text, not with "Tekrar iste".
    Die();
    EXPECT_EQ(Text("btn_ok"), "Kasabada doğ");
}

TEST_F(RecoveryTest, ALostConnectionComesFirst) {
    Die();
    rig->Recovery().HandleLoss("test");
    Frames(1);
    EXPECT_EQ(Text("Text_title"), "Yeniden bağlanılıyor");
    EXPECT_TRUE(Named("btn_yes").Active());
    EXPECT_FALSE(Named("btn_ok").Active());
}

}  // namespace ZoMobile
