/*
 * Tests party voice with one real client and a second speaker that exists only as a VoicePlayer.
 * Tour forms the party, refuses the microphone, then starts Speak in the background so that there
 * is somebody to hear, mute and unmute. Speak feeds sound frame by frame and uses JoinPatiently
 * whenever it has lost its channel. At the end the realm's voice room is closed and opened again
 * to see the client lose it and come back.
 */
#include "base/clock.h"
#include "engine/platform/device.h"
#include "realm/party/parties.h"
#include "realm/party/voice.h"
#include "realm/realm.h"
#include "session/party/party.h"
#include "session/session.h"
#include "tests/driver/companion.h"
#include "tests/driver/visit.h"
#include "tests/voice/voice_player.h"
#include "voice/voice_manager.h"
#include "voice/voice_settings.h"

// Switches voice on without leave to record, sees and mutes one who speaks, sets the panel, and loses the
// room.

namespace ZoMobile::Driver {

/// On a busy machine the service's time limits may run out.
static Routine JoinPatiently(VoicePlayer& player) {
    // Makes five attempts, with left going from 4 to 0, and lets the fifth failure out. Only a
    // VoiceError is tried again; anything else leaves at once.
    for (int left = 4;; --left) {
        try {
            co_return co_await player.Join(&Companion::Session());
        } catch (const VoiceError&) {
            if (!left) throw;
        }
    }
}

static Routine Speak(VoicePlayer& player) {
    // Has no end of its own: it runs until its handle is stopped or a join fails for good.
    for (double spoken = Clock::RealSeconds();; co_await NextFrame()) {
        player.backend.Tick();
        if (player.backend.Channel().empty()) co_await JoinPatiently(player);
        // Measures the time since the last pass and restarts the measure in one step. The cap of
        // 0.2 seconds matters after a slow join: three seconds of waiting add 0.2 seconds of
        // speech, not three seconds in one burst. Sound is rendered for the same length, so both
        // keep pace.
        const double due = Clock::RealSeconds() - std::exchange(spoken, Clock::RealSeconds());
        player.mouth.Say(SpeechLike, static_cast<int>(std::min(due, 0.2) * SpeechRate));
        Sound::Render(static_cast<float>(std::min(due, 0.2)));
    }
}

static Routine Tour(Visit& visit) {
    using Stored = PartyVoiceSettings;
    co_await visit.Enter("Yelvara", "deneme3", "sahil99");
    co_await Companion::Join("deneme", "liman42");
    co_await Await("the party", [&] {
        visit.realm.Do([](Realm::GameWorld& world) {
            // The condition does work of its own: each poll lets at most one guest join and then
            // leaves the lambda. A guest not yet in the world, or already in a party, is passed
            // over, so polling again does no harm. Three members are the player and both guests.
            for (const char* name : {"Selvora", "Korhen"})
                if (Realm::Hero* guest = world.FindHero(name);
                    guest && world.Get<Realm::Parties>().MembersWith(*guest).empty())
                    return world.Get<Realm::Parties>().Join(*world.FindHero("Yelvara"), *guest);
        });
        return visit.session->Party().PartyMembers().size() == 3;
    });
    const auto& members = visit.session->Party().PartyMembers();
    // The elements of the party list are named by index, so the index is looked up instead of
    // relying on the order of joining. If Selvora is second, the tap goes to PartyMember1/Voice.
    const std::string row =
        std::to_string(std::ranges::find(members, "Selvora", &PartyMemberInfo::Name) - members.begin());

    // Must be set before the microphone is tapped. It stays off to the end, so the return to the
    // room is again for listening only.
    Device::Current().permitted = false;
    co_await visit.Do(R"(
        tap MicButton
        wait "Mikrofon izni"
        picture voice-permission
        tap "Hayır"
        tap VoiceButton
        wait 60 "yalnız dinleme"
        wait "İZİN YOK")");

    const auto selvora = std::make_shared<VoicePlayer>();
    co_await JoinPatiently(*selvora);
    // Speak holds only a reference to the player, so the routine is stopped below while selvora
    // still exists.
    RoutineRunner::Handle speaking = PartyVoiceManager::Instance()->Start(Speak(*selvora));
    co_await visit.Do(
        "wait 60 \"konuşuyor\"\npicture voice-speaking\ntap PartyMember" + row +
        "/Voice\nwait \"susturuldu\"\ndrag Output/HandleArea/Handle -40,0\ntap \"Yankı önleme\"\npause 0.3\n"
        "picture voice-muted\ntap Member" +
        row + "/Mute");
    // The script mutes in the party list and then taps the panel's chip, so the stored state must
    // be back to not muted.
    Check(!Stored::IsMemberMuted("Selvora"), "the panel's chip unmutes");
    Check(Stored::OutputVolume() < 50 && !Stored::EchoCancellation(), "the panel stores what is set");
    speaking.Stop();

    // Closing sets the flag before the guests are sent away, so the room is already shut when they
    // leave. Opening only clears the flag and leaves it to the client to return.
    auto close = [&](bool closed) {
        visit.realm.Do([&](Realm::GameWorld& world) {
            Realm::VoiceRoom& room = world.Get<Realm::PartyVoice>().room;
            room.closed = closed;
            if (closed) room.ForEachGuest([](Realm::Guest& guest) { guest.Leave(); });
        });
    };
    close(true);
    co_await Await("the loss",
                   [] { return PartyVoiceManager::Instance()->State() != PartyVoiceState::Connected; });
    co_await visit.Do("pause 0.1\npicture voice-lost");
    close(false);
    co_await visit.Do(R"(
        wait 60 "yalnız dinleme"
        tap "AÇIK"
        wait 60 "Kapalı"
        tap ZoPartyVoiceMenu/Close
        gone ZoPartyVoiceMenu)");
}

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "voice_tour", ZoMobile::Driver::Tour);
}
