#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "base/async/routine.h"
#include "base/object.h"
#include "base/vectors.h"

namespace ZoMobile {

class LocalPlayer;
class TarrowOnlineSession;
class ThirdPersonCameraRig;
namespace Realm {
class PracticeRealm;
}

namespace Driver {

/// Throws DataError when it does not hold.
void Check(bool holds, const std::string& what);
/// Waits until something is so; fails after so many seconds.
Routine Await(std::string what, std::function<bool()> condition, double patience = 40);

/// The real client in the world of a practice realm of its own. Enter spares the way through the login.
class Visit {
public:
    Visit(Realm::PracticeRealm& realm, std::filesystem::path pictures)
        : realm(realm), pictures_(std::move(pictures)) {}

    /// Before Enter: a tour begins near its subject.
    void StandAt(const std::string& character, Vec3 place);
    /// Into the world as a character of that account.
    Routine Enter(std::string character = "Selvora", std::string account = "deneme",
                  std::string password = "liman42");

    /// From the login page into the world, by taps.
    Routine LogIn(std::string account, std::string password) const;

    static LocalPlayer& Player();
    static Vec3 At();
    static ThirdPersonCameraRig& View();
    void Picture(const std::string& name) const;
    /// Several frames in a row.
    Routine Pictures(std::string name, int count, float every);
    /// By hand: the steps of a script.
    Routine Do(std::string_view script) const;

    Realm::PracticeRealm& realm;
    Ref<TarrowOnlineSession> session;

private:
    std::filesystem::path pictures_;
};

/// The main function of a program that makes a visit: NAME [client options].
int Run(int count, char** arguments, const char* name, std::function<Routine(Visit&)> visit);
/// The same for a class whose Run() plays it.
template <class Tour>
int Run(int count, char** arguments, const char* name) {
    return Run(count, arguments, name, [](Visit& visit) -> Routine {
        Tour tour(visit);
        co_await tour.Run();
    });
}

}  // namespace Driver
}  // namespace ZoMobile
