/*
 * Plays fights without a server between a player with stats and a bag and a single guard. Clearing
 * the active session is what switches these rules on, so a test does it before it expects a skill
 * to work or the guard to stay. Awake gives the guard its NpcAI and runs one frame, so it belongs
 * after that switch. From there on time passes in counted frames.
 */
#include "control/offline/npc_ai.h"
#include "control/offline/offline_loot.h"
#include "tests/control/fight_rig.h"

namespace ZoMobile {

struct OfflineTest : WorldTest {
    OfflineTest() {
        player->Owner().SetTag("Player");
        player->Owner().Add<CharacterController>().Set({0, 1, 0}, 0.35f, 2);
        guard->Add<LootDrop>();
    }
    NpcAI& Awake() {
        auto& ai = guard->Add<NpcAI>();
        Frames(1);
        return ai;
    }
    // Member initialisers run before the constructor body, so the guard exists when the body adds
    // its loot.
    CharacterStats& life = player->Owner().Add<CharacterStats>();
    InventorySystem& bag = player->Owner().Add<InventorySystem>();
    Ref<SceneObject> guard = &SceneObject::Make("Guard");
};

TEST_F(OfflineTest, WithASessionThereIsNoGuard) {
    Awake();
    EXPECT_FALSE(guard->Active());
}

TEST_F(OfflineTest, TheSkillCostsManaAndRestsAndNeverRunsOnline) {
    // At 2.4 metres the skill reaches but the plain blow does not.
    guard->SetPosition(player->Owner().Position() + Vec3(2.4f, 0, 0));
    auto& its = guard->Add<CharacterStats>();
    player->Owner().Add<TargetSelector>().SetTarget(&its);
    auto& combat = player->Owner().Add<CombatController>();
    life.Configure("Selvora", 100, 100);
    std::string told;
    const Subscription listening[] = {combat.OnAttackPerformed.Subscribe([&] { told += "blow "; }),
                                      combat.OnSkillPerformed.Subscribe([&] { told += "skill "; }),
                                      combat.OnAttackFailed.Subscribe([&] { told += "failed "; })};
    combat.TrySkill();
    EXPECT_EQ(its.CurrentHP(), its.MaxHP());

    GameSession::Current().SetActiveSession(nullptr);
    combat.TryBasicAttack();  // which does not reach as far
    // Costs 30 of the 100 mana and starts 4 seconds of cooldown, on which the next press fails.
    combat.TrySkill();
    combat.TrySkill();
    EXPECT_THAT(its.MaxHP() - its.CurrentHP(), testing::AllOf(testing::Ge(35), testing::Le(55)));
    EXPECT_EQ(life.CurrentMP(), 70);
    EXPECT_NEAR(combat.SkillCooldownRemaining(), 4, 0.01);

    guard->SetPosition(player->Owner().Position() + Vec3(2, 0, 0));
    combat.TryBasicAttack();
    EXPECT_EQ(told, "failed failed skill failed blow ");
}

TEST_F(OfflineTest, AGuardFightsGoesHomeAndLeavesItsLoot) {
    GameSession::Current().SetActiveSession(nullptr);
    guard->SetPosition({105, 10, 100});
    NpcAI& ai = Awake();
    Frames(80);
    EXPECT_EQ(ai.CurrentState(), NpcAI::State::Attack);
    EXPECT_THAT(life.CurrentHP(), testing::AllOf(testing::Ge(88), testing::Le(95)));

    CharacterStats& its = *guard->Get<CharacterStats>();
    its.ApplyDamage(100, nullptr);
    // With the player 45 metres away the guard walks back, and its 50 remaining points fill up to
    // 150 again.
    player->PlaceAt({60, 10, 100});
    Frames(450);
    EXPECT_EQ(guard->Position(), Vec3(105, 10, 100));
    EXPECT_EQ(its.CurrentHP(), 150);

    its.ApplyDamage(150, nullptr);
    Frames(160);
    EXPECT_FALSE(guard);
    EXPECT_THAT(bag.Items(), IsEmpty());
    player->PlaceAt({105, 10, 100});
    Frames(3);
    ASSERT_EQ(bag.Items().size(), 1u);
    EXPECT_EQ(bag.Items()[0].quantity, 1);
    // With the one slot taken, more of the same item still stacks on it, while a different one
    // finds no room.
    bag.maxSlots = 1;
    EXPECT_TRUE(bag.AddItem("Prototype Loot", 1));
    EXPECT_FALSE(bag.AddItem("Other", 1));
}

}  // namespace ZoMobile
