/*
 * Runs a practice realm in the foreground: it opens the ports, delivers the patches, writes the
 * deployment values as JSON to the file named first on the command line, prints the accounts and
 * then sleeps until SIGINT or SIGTERM arrives. A failure on the way that throws a standard
 * exception prints its text and ends with 1; wrong usage ends with 2.
 */
#include <fmt/core.h>
#include <signal.h>

#include "base/files.h"
#include "base/numbers.h"
#include "realm/realm.h"

using namespace ZoMobile;

/// realm DEPLOYMENT-FILE [LOGIN-PORT GAME-PORT]: plays until it is stopped.
int main(int count, char** arguments) {
    if ((count != 2 && count != 4) || arguments[1][0] == '-') {
        fmt::print(stderr, "usage: {} DEPLOYMENT-FILE [LOGIN-PORT GAME-PORT]\n", arguments[0]);
        return 2;
    }
    // Before any thread starts, so that the signal waits for this one.
    sigset_t stops;
    sigemptyset(&stops);
    sigaddset(&stops, SIGINT);
    sigaddset(&stops, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &stops, nullptr);
    try {
        // Ports left out, and text that does not parse as a number, both come out as 0.
        auto port = [&](int place) {
            return count == 4 ? static_cast<int>(ParseInteger(arguments[place]).value_or(0)) : 0;
        };
        Realm::PracticeRealm realm({.login = port(2), .game = port(3)});
        realm.Patches().Deliver();
        Files::Replace(arguments[1], ToJsonText(realm.DeploymentValues(), 2));
        fmt::print("The practice realm listens on port {}.\n", realm.LoginPort());
        for (const Realm::Account& account : Realm::FirstAccounts())
            fmt::print("Account {}, password {}\n", account.name, account.password);
        // Output to a pipe is buffered, so without this a reader would see nothing while sigwait
        // blocks.
        std::fflush(stdout);
        int received = 0;
        sigwait(&stops, &received);
        return 0;
    } catch (const std::exception& error) {
        fmt::print(stderr, "{}\n", error.what());
        return 1;
    }
}
