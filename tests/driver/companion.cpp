/*
 * Keeps a second online session beside the client on the screen and lets scripts act through it.
 * Join logs in, hooks the session's pump into the frame loop and waits for the world; the other
 * calls need that to have happened. Waiting is done by looking once a frame, and a failure is
 * thrown as DataError.
 */
#include "tests/driver/companion.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "base/errors.h"
#include "engine/scene/frame_loop.h"
#include "net/server_settings.h"
#include "session/entry/account.h"
#include "session/entry/entry.h"
#include "session/nearby/nearby.h"
#include "session/self/magic.h"
#include "session/session.h"
#include "session/social/chat.h"
#include "tests/driver/patience.h"

namespace ZoMobile::Driver {

static Ref<TarrowOnlineSession> session;
// Grows by each chat text the session receives and is not emptied, so Hear can look back.
static std::vector<std::string> heard;

// Looks before it waits, so a condition already met costs no frame. The text completes a sentence
// that begins with "the companion".
static Routine Await(std::string what, std::function<bool()> condition) {
    const Patience patience;
    while (!condition()) {
        if (patience.Over()) throw DataError("the companion " + what);
        co_await NextFrame();
    }
}

Routine Companion::Join(std::string account, std::string password) {
    session = MakeAsset<TarrowOnlineSession>();
    // Without this pump in the input phase, the stages awaited below would not be reached.
    FrameLoop::Hook(FramePhase::Input, [] { session->Pump(); });
    session->Chat().OnChatReceived.Subscribe(
        [](std::uint8_t, const std::string&, const std::string& text) { heard.push_back(text); });
    const ServerSettings server = ServerSettings::Read();
    session->Account().Login(server.loginHost, server.loginPort, account, password);
    co_await Await("cannot log in", [] { return session->Stage() == SessionStage::CharacterListReady; });
    // Takes the first character of the list, so the account must have at least one.
    session->Entry().SelectCharacter(session->Entry().Characters().front().CharId);
    co_await Await("cannot enter the world", [] { return session->Stage() == SessionStage::InWorld; });
}

TarrowOnlineSession& Companion::Session() { return *session; }

void Companion::Say(int channel, const std::string& text) {
    if (!session || !session->Chat().SendChat(static_cast<std::uint8_t>(channel), text))
        throw DataError("the companion cannot speak");
}

Routine Companion::Whisper(std::string to, std::string text) {
    if (!session || !session->Chat().SelectChatTarget(to)) throw DataError("the companion cannot speak");
    // The partner is confirmed only some frames after the request, and a private line sent earlier
    // would have nobody to go to.
    co_await Await("does not find " + to, [] { return !session->Chat().CurrentPrivateTarget().empty(); });
    Say(ChatType::Private, text);
}

// The attack is requested only for players of that name. If the request is refused, the search
// goes on, and it throws when nobody is left.
void Companion::Strike(const std::string& name) {
    for (const auto& [id, player] : session->Nearby().NearbyPlayers())
        if (player.Name == name && session->Magic().RequestBasicAttack(id, 100, 10)) return;
    throw DataError("the companion cannot strike " + name);
}

Routine Companion::Hear(std::string text) {
    // The whole line has to match, not a part of it.
    co_await Await("does not hear " + text,
                   [&] { return std::find(heard.begin(), heard.end(), text) != heard.end(); });
}

}  // namespace ZoMobile::Driver
