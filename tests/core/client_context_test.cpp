/*
 * Checks that lookups for sessions, components, objects and cameras answer for the world that is
 * current, and that the shared world falls back to the client in front. The fixture builds two
 * client worlds with the same contents, so a lookup that strays into the wrong one returns a
 * different pointer. World::Scope selects the current world until the end of its block.
 */
#include "core/client_context.h"

#include <gtest/gtest.h>

#include "core/client_instance.h"
#include "engine/draw/camera.h"
#include "session/session.h"
#include "tests/engine/scene/scene_rig.h"

using namespace ZoMobile;

namespace {

struct Taskbar final : Component {
    // Registers for the world that is current at creation, so the object has to be made inside
    // that world's scope.
    void OnCreated() override { ZoClientInstance<Taskbar>::Set(this); }
};

/// A client "Selvora" in front, one "Marisk" behind it, and the shared world.
class ClientContextTest : public SceneTest {
protected:
    ClientContextTest() {
        for (Scene* scene : {&front, &behind}) {
            World::Scope scope(scene->InWorld());
            auto& taskbar = SceneObject::Make("Taskbar");
            taskbar.Add<Taskbar>();
            taskbar.Add<Camera>();
            taskbar.SetTag("MainCamera");
        }
        auto client = std::make_shared<GameSession>();
        client->CharacterName = "Selvora";
        GameSession::Enter(front, client);
        GameSession::PutInFront(client);
        client = std::make_shared<GameSession>();
        client->CharacterName = "Marisk";
        GameSession::Enter(behind, client);
    }
    // The session in front is global and would otherwise outlive the test.
    ~ClientContextTest() override { GameSession::PutInFront(nullptr); }

    Scene& front = Scenes::Create("World_Other");
    Scene& behind = Scenes::Create("World_First");
};

TEST_F(ClientContextTest, WhoIsAskedDependsOnTheCurrentWorld) {
    struct {
        World& world;
        const char* name;
        World& finds;
    } cases[] = {{front.InWorld(), "Selvora", front.InWorld()},
                 {behind.InWorld(), "Marisk", behind.InWorld()},
                 {World::Shared(), "Selvora", front.InWorld()}};
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        World::Scope scope(c.world);
        EXPECT_EQ(GameSession::Current().CharacterName, c.name);
        Taskbar* taskbar = c.finds.Find<Taskbar>();
        EXPECT_EQ(ZoClientContext::Find<Taskbar>(), taskbar);
        EXPECT_EQ(ZoClientContext::FindAll<Taskbar>(), std::vector{taskbar});
        EXPECT_EQ(ZoClientContext::FindNamed("Taskbar"), &taskbar->Owner());
        EXPECT_EQ(&ZoClientContext::Camera()->Owner(), &taskbar->Owner());
        EXPECT_EQ(ZoClientInstance<Taskbar>::Current(), taskbar);
    }
}

TEST_F(ClientContextTest, AnInstanceGoesWithItsWorld) {
    World::Scope scope(front.InWorld());
    ZoClientInstance<Taskbar>::Current()->Owner().Destroy();
    EXPECT_EQ(ZoClientInstance<Taskbar>::Current(), nullptr);
}

TEST_F(ClientContextTest, WhoeverFollowsTheSessionHearsOfEachChange) {
    int changes = 0;
    auto listening = GameSession::OnActiveSessionChanged.Subscribe([&] { ++changes; });
    auto session = MakeAsset<TarrowOnlineSession>();
    {
        World::Scope scope(behind.InWorld());
        GameSession::Current().SetActiveSession(session);
        // Setting the same session again is no change, so the count stays at one.
        GameSession::Current().SetActiveSession(session);
    }
    EXPECT_EQ(changes, 1);
    // Outside the scope the question goes to the client in front, which has not been given a
    // session.
    EXPECT_FALSE(GameSession::Current().ActiveSession());
    GameSession::PutInFront(GameSession::Of(behind.InWorld()));
    // Changing the client in front also changes the active session seen from the shared world, so
    // listeners are told.
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(GameSession::Current().ActiveSession(), session);
    // The callback refers to the local counter and must not outlive it.
    listening.End();
}

}  // namespace
