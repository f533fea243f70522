#include <cstdio>
#include <exception>
#include <optional>

#include "app/client.h"
#include "app/options.h"
#include "base/files.h"
#include "realm/realm.h"
#include "tests/driver/script.h"

/// drive SCRIPT [client options]: plays a script on the real client. Without --data nothing of it is kept,
/// and without --deployment it has a practice realm of its own.
int main(int count, char** arguments) {
    using namespace ZoMobile;
    if (count < 2) {
        std::fprintf(stderr, "usage: drive SCRIPT [client options]\n");
        return 2;
    }
    const char* file = arguments[1];
    try {
        auto text = Files::ReadText(file);
        if (!text) throw DataError("cannot be read");
        auto steps = Driver::ReadScript(*text);

        Options options;
        options.Read({arguments + 2, static_cast<std::size_t>(count - 2)});
        std::optional<Realm::PracticeRealm> realm;
        if (options.deployment.empty()) realm.emplace().Patches().Deliver();
        std::optional<Files::TemporaryFolder> data;
        if (options.data.empty()) options.data = data.emplace().Path();
        Client client(options);
        Driver::PlayOn(client, Driver::Play(std::move(steps), options.pictures), options);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", file, error.what());
        return 1;
    }
}
