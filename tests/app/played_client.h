#pragma once

#include <gtest/gtest.h>

#include <thread>

#include "app/client.h"
#include "app/options.h"
#include "base/clock.h"
#include "base/files.h"
#include "base/settings.h"
#include "core/game_session.h"
#include "engine/draw/graphics.h"
#include "engine/scene/world.h"
#include "realm/realm.h"
#include "tests/driver/visit.h"
#include "tests/folders.h"

namespace ZoMobile {

/// The whole client on a practice realm. It draws nothing, and its time is the test's.
struct PlayedClient {
    /// With all content built in; without any, it patches itself from the realm.
    explicit PlayedClient(std::filesystem::path content = Tests::Assets()) {
        options.offscreen = true;
        options.device.developer = !content.empty();
        options.data = folder.Path();
        options.content = content.empty() ? Tests::Assets().parent_path() / "built_in.zip" : content;
    }
    ~PlayedClient() {
        client.reset();
        Settings::Reset();
    }

    /// Starts the client if need be. Throws what the routine throws.
    void Play(Routine routine) {
        Graphics::Watched = false;
        if (!client) client.emplace(options);
        for (bool more = true; more;) {
            // The servers and the background get their time, however busy the machine is.
            const auto start = std::chrono::steady_clock::now();
            client->Frame();
            std::this_thread::sleep_until(start + std::chrono::milliseconds(5));
            clock.Pass(0.02);
            World* world = GameSession::InFront()->InWorld();
            World::Scope scope(world ? *world : World::Current());
            more = routine.Step();
        }
    }
    void Do(std::string_view script) { Play(visit.Do(script)); }

    Files::TemporaryFolder folder;
    Realm::PracticeRealm realm;
    Clock::Manual clock;
    Options options;
    std::optional<Client> client;
    Driver::Visit visit{realm, folder.Path()};
};

}  // namespace ZoMobile
