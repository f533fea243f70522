/*
 * Measures the delay of voice chat between two players in a room on this machine. Both join the
 * same channel first. Then ticks of 10 ms feed the microphone of player 0 and tick both backends,
 * and the test counts the ticks from the first speech until the mixer is loud enough. It prints
 * the median and the worst of five rounds.
 */
#include <gtest/gtest.h>

#include <thread>

#include "base/clock.h"
#include "base/deployment.h"
#include "realm/servers/voice_room.h"
#include "tests/voice/voice_player.h"

namespace ZoMobile {

using namespace std::chrono_literals;

TEST(Voice, FromMicrophoneToMixerOnLoopback) {
    Realm::VoiceRoom room;
    Realm::ServerLoop loop;
    room.Open(loop);
    Deployment::Use(R"({"voice": {"certificateSha256": ")" + room.GetCertificate().Fingerprint() + R"("}})");
    VoicePlayer players[2];
    // The name is taken by value, because the routine outlives the call and still needs it after
    // its first wait.
    auto join = [&](PartyVoiceChorda& backend, std::string user) -> Routine {
        co_await backend.InitializeAsync(
            {1, room.Address(), room.Domain},
            [&](auto, auto from, auto channel) { return Answer<VoiceToken>::Of(room.Token(from, channel)); });
        backend.SetMicMuted(false);
        co_await backend.LoginAsync(user, user);
        co_await backend.JoinAsync("parti");
    };
    {
        // Lives only as long as the joining, so the measurement below doesn't run on this clock.
        const Clock::Manual patient;
        for (int i : {0, 1})
            for (Routine joining = join(players[i].backend, std::to_string(i)); joining.Step();)
                std::this_thread::sleep_for(1ms);
    }

    // Microphone and mixer go at the pace of real ones.
    auto next = std::chrono::steady_clock::now();
    double mainThread = 0;
    int frames = 0;
    auto tick = [&](std::int16_t (*sound)(int)) {
        // The next time is counted from the last planned one and not from now, so a late tick
        // doesn't delay all that follow.
        std::this_thread::sleep_until(next += 10ms);
        players[0].mouth.Say(sound, TickSamples);
        const double start = Clock::ThreadSeconds();
        // Each backend's tick counts as a frame, so the printed time is that of one player.
        for (VoicePlayer& player : players) player.backend.Tick(), ++frames;
        mainThread += Clock::ThreadSeconds() - start;
        return ListenATick();
    };
    std::vector<int> samples;
    for (int round = 0; round < 5; ++round) {
        for (int i = 0; i < 61; ++i) tick(Silence);
        // What is recorded in a tick comes at its end, and what is mixed then is heard in the next.
        int ticks = 1;
        while (tick(SpeechLike) < Audible && ticks < 100) ++ticks;
        // Speech heard in its third tick gives 3 * TickSamples. A round without sound ends after
        // 100 ticks, a second, instead of hanging.
        samples.push_back(ticks * TickSamples);
    }
    std::ranges::sort(samples);
    std::printf(
        "microphone to mixer: %d samples = %d ms (median of 5; worst %d ms); main thread %.1f us a frame\n",
        samples[2], samples[2] * 1000 / SpeechRate, samples[4] * 1000 / SpeechRate,
        mainThread / frames * 1e6);
}

}  // namespace ZoMobile
