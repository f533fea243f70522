/*
 * Enters the world, opens the account list from the level text and taps AddAccount, with the
 * shared driver stepping the routine.
 */
#include "core/multi_client.h"
#include "realm/game_guest.h"
#include "realm/realm.h"
#include "session/session.h"
#include "tests/driver/visit.h"

// Three accounts side by side, as a player has them.

namespace ZoMobile::Driver {

namespace {

class Evening {
public:
    explicit Evening(Visit& visit) : visit_(visit) {}

    Routine Run() {
        co_await visit_.Enter();
        co_await visit_.Do(R"(
            tap text_level_id
            wait "HESAPLAR"
            tap AddAccount)");
    }

private:
    Visit& visit_;
};

// The Evening lives in this routine's frame, because Run keeps using it each time it resumes.
Routine Play(Visit& visit) {
    Evening evening(visit);
    co_await evening.Run();
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "clients_tour", ZoMobile::Driver::Play);
}
