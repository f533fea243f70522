/*
 * Plays the game servers for several clients in one process. The fixture registers small worlds,
 * opens the login scene and catches the script of each connection made while it stands. Enter then
 * logs a session in, makes it current and loads a world; the bridge in that world registers itself
 * with ZoMultiClient, and the slot that comes of it is returned. Current name and session must be
 * set before the load, since the bridge reads them when it is created.
 */
#pragma once

#include <gmock/gmock.h>

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/deployment.h"
#include "core/multi_client.h"
#include "core/scene_loader.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/camera.h"
#include "engine/platform/device.h"
#include "net/connection.h"
#include "session/entry/account.h"
#include "session/entry/entry.h"
#include "session/session.h"
#include "tests/engine/scene/scene_rig.h"
#include "tests/session/plain_passwords.h"

namespace ZoMobile {

/// Ties a world to its session as the game does it, but for the game.
struct TestBridge final : WorldBridge {
    // Shared by the bridges of all worlds and kept between tests, so the fixture sets it back to
    // true. While it is false a world can load and start, yet does not count as arrived.
    static inline bool ready = true;  ///< what new worlds say
    std::string bornAs;               ///< whom the world belonged to when this was created
    bool started = false;
    int pumped = 0;

    void OnCreated() override {
        // Copied now, so that a later change of the current character does not hide under whose
        // session the world was made.
        bornAs = GameSession::Current().CharacterName;
        ZoMultiClient::RegisterWorld(*this);
    }
    void OnStarted() override { started = true; }
    void OnFrame() override {
        ++pumped;
        GameSession::Current().ActiveSession()->Pump();
    }
    bool WorldReady() const override { return started && ready; }
    void PrepareRetainedZoneUnload() override { SetEnabled(false); }
};

/// Clients of game servers that the test plays, with small worlds and a login page.
class ClientsTest : public SceneTest {
protected:
    ClientsTest() {
        Device::Use(&device);
        StartCanvases();
        TestBridge::ready = true;
        Deployment::Use(PlainPasswords);
        ZoConnection::UseScripts(
            [this](ZoConnection&, auto script) { servers.push_back(std::move(script)); });
        // The same name may be loaded twice; two clients in one zone then have two scenes called
        // World_Other.
        for (const char* name : {"World_Other", "World_First", "World_Third"})
            Scenes::Register(name, [] {
                SceneObject& camera = SceneObject::Make("Camera");
                camera.SetTag("MainCamera");
                camera.Add<Camera>();
                SceneObject::Make("Bridge").Add<TestBridge>();
            });
        Scenes::Register("Login", [] { SceneObject::Make("LoginPage").Add<LoginPage>(); });
        Scenes::Load("Login");
        clients = &ZoMultiClient::Ensure();
        Frame();
    }
    ~ClientsTest() override {
        // The hooks set in the constructor point into this fixture, so they are taken back before
        // its members are destroyed.
        FrameLoop::Reset();
        ZoConnection::UseScripts(nullptr);
        Device::Use(nullptr);
    }

    // Does nothing itself. Enter finds it by type and runs the loading on it, so a login page must
    // be open by then.
    struct LoginPage final : Component {};

    /// Logs in on the login page, which then loads the character's world.
    ClientSlot& Enter(const std::string& character, const std::string& world = "World_Other") {
        auto session = MakeAsset<TarrowOnlineSession>();
        session->Account().Login("127.0.0.1", 1, character + "-account", "secret");
        session->Entry().ConnectToGameServer({.Name = "Tarrow", .Ip = "127.0.0.1"});
        session->Pump();
        // The newest script belongs to the game connection just opened, as no other client
        // connects in between.
        server[character] = servers.back();
        GameSession::Current().CharacterName = character;
        GameSession::Current().SetActiveSession(session);
        ZoMultiClient::BeginLoginWorld();
        World::Shared().Find<LoginPage>()->Start(
            ZoSceneLoader::Load(world, LoadMode::Single, nullptr, [] { ZoMultiClient::EndLoginWorld(); }));
        Frames(3);
        // After the fixed three frames, up to ten more are granted until the world has registered
        // its bridge.
        for (int left = 10; left > 0 && !ZoMultiClient::For(session); --left) Frame();
        return *ZoMultiClient::For(session);
    }
    /// The player asks for the login page beside the open clients.
    ClientSlot& EnterBeside(const std::string& character, const std::string& world = "World_Other") {
        clients->AddAccount();
        Frames(3);
        return Enter(character, world);
    }

    void Frames(int count, double seconds = 0.1) {
        while (count--) Frame(seconds);
    }
    // The cast is unchecked and holds because the worlds of these tests carry a TestBridge. Ask
    // again after a zone change, as the new world has a bridge of its own.
    static TestBridge& BridgeOf(const ClientSlot& slot) { return static_cast<TestBridge&>(*slot.Bridge); }
    static std::vector<std::string> SceneNames() {
        std::vector<std::string> names;
        for (Scene* scene : Scenes::All())
            if (!scene->Roots().empty()) names.push_back(scene->Name());
        return names;
    }
    /// What the server of a character has got since the last question.
    std::vector<int> Got(const std::string& character) {
        std::vector<int> opcodes;
        // Taking the packets empties the list. The character must have come in through Enter,
        // which files its script here.
        for (const auto& packet : server[character]->TakeSent()) opcodes.push_back(packet.Opcode);
        return opcodes;
    }

    Device device;
    std::vector<std::shared_ptr<ZoConnection::Script>> servers;
    std::map<std::string, std::shared_ptr<ZoConnection::Script>> server;
    Ref<ZoMultiClient> clients;
};

}  // namespace ZoMobile
