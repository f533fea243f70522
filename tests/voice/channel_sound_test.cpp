/*
 * Measures the voice path from microphone to mixer in one thread: a tick of made-up sound goes
 * into the speaker, each packet it sends is handed straight to the listener, and the loudness of
 * the mixed tick comes back. Heard averages this over many ticks, so a test changes a wish,
 * measures again and compares with the plain value. The last test skips the path and compares the
 * encoder's energy with and without one kind of processing.
 */
#include <gmock/gmock.h>

#include <random>

#include "tests/voice/sounds.h"

namespace ZoMobile {

namespace {

using Source = std::function<std::int16_t(int)>;

/// One speaks and one listens, without threads or a net: time goes by in samples.
struct ChannelSoundTest : testing::Test {
    ChannelSoundTest() {
        speaks.send = [this](std::uint16_t number, ByteSpan packet) {
            ++sent;
            listener.Hear(1, number, packet);
        };
        Wish();
    }
    // The speaker works at once, so the microphone's state can be read straight after this; the
    // listener first works in the next Tick.
    void Wish() {
        speaker.Wish(speaks);
        listener.Wish(listens);
        speaker.Work();
    }
    // The order follows the sound: the speaker's Work may call send, and so the listener's Hear,
    // before the listener works and the mixer is read.
    float Tick(const Source& sound) {
        mouth.Say(sound, TickSamples);
        speaker.Work();
        listener.Work();
        return ListenATick();
    }
    /// How loud a second is, once the wishes have taken hold.
    float Heard(const Source& sound = SpeechLike) {
        Wish();
        for (int i = 0; i < 30; ++i) Tick(sound);
        float sum = 0;
        for (int i = 0; i < 100; ++i) sum += Tick(sound);
        return sum / 100;
    }

    Mouth mouth;
    ChannelSound speaker{mouth.Opener()}, listener{[](int) { return nullptr; }};
    // All processing is off, so that loudness follows the gains alone; seat 1 is the number that
    // send gives to Hear.
    ChannelSound::Wishes speaks{.inChannel = true, .inputMuted = false, .processing = {false, false, false}},
        listens{.seats = {{1, 1}}, .inChannel = true, .inputMuted = false};
    int sent = 0;
};

/// How loud the last second of four is sent.
float Sent(SpeechProcessing processing, const Source& recorded, const Source& played = Silence) {
    SpeechEncoder encoder;
    encoder.Set(processing);
    float sum = 0;
    for (int frame = 0; frame < 200; ++frame) {
        SpeechFrame in, out;
        for (int i = 0; i < SpeechFrameSamples; ++i) {
            in[i] = recorded(frame * SpeechFrameSamples + i);
            out[i] = played(frame * SpeechFrameSamples + i);
        }
        encoder.Encode(in, out);
        // The first 150 frames only let the processing settle; the other 50 are averaged.
        if (frame >= 150) sum += encoder.Energy();
    }
    return sum / 50;
}

}  // namespace

TEST_F(ChannelSoundTest, SilenceSendsNothingAndSpeechArrivesSoon) {
    speaks.processing = {};
    EXPECT_LT(Heard(Silence), 1e-4);
    EXPECT_EQ(sent, 0);
    int ticks = 1;
    while (Tick(SpeechLike) < Audible && ticks < 100) ++ticks;
    EXPECT_LT(ticks * TickSamples, SpeechRate * 150 / 1000);
    EXPECT_GT(speaker.OwnEnergy(), 0);
    EXPECT_GT(listener.EnergyOf(1), 0);

    Heard(Silence);
    // The first silent stretch may still send the end of the speech; only the second must send
    // nothing.
    const int before = sent;
    Heard(Silence);
    EXPECT_EQ(sent, before);
    EXPECT_EQ(listener.EnergyOf(1), 0);
}

TEST_F(ChannelSoundTest, VolumesAndMutesActOnWhatIsHeard) {
    const float plain = Heard();
    ASSERT_GT(plain, Audible);
    for (float* gain : {&listens.seats[1], &listens.outputGain, &speaks.processing.gain}) {
        *gain = 0.25f;
        EXPECT_NEAR(Heard() / plain, 0.25, 0.06);
        *gain = 1;
    }
    for (bool* muted : {&listens.outputMuted, &speaks.inputMuted}) {
        *muted = true;
        EXPECT_LT(Heard(), 1e-4);
        *muted = false;
    }
    Sound::SetVolume(0);
    EXPECT_GT(Heard(), plain / 2) << "also while the game's own sounds are off";
    Sound::SetVolume(1);
}

TEST_F(ChannelSoundTest, TheMicrophoneIsOpenOnlyInAChannelAndUnmuted) {
    for (auto [inChannel, muted] : {std::pair(true, true), {true, false}, {false, false}}) {
        speaks.inChannel = inChannel;
        speaks.inputMuted = muted;
        Wish();
        EXPECT_EQ(mouth.MicrophoneOpen(), inChannel && !muted);
    }
}

TEST_F(ChannelSoundTest, ABacklogIsSkipped) {
    // Three seconds arrive at once, but at 100 ticks a second only 0.8 pass: played in full, the
    // speech would still be heard.
    mouth.Say(SpeechLike, 3 * SpeechRate);
    for (int i = 0; i < 80; ++i) Tick(Silence);
    EXPECT_EQ(listener.EnergyOf(1), 0);
}

TEST(Speech, EachKindOfProcessingDoesItsPart) {
    const SpeechProcessing none{false, false, false};
    std::minstd_rand random(3);
    const Source hiss = [&](int) { return std::int16_t(int(random() % 1601) - 800); };
    EXPECT_LT(Sent({true, false, false}, hiss), Sent(none, hiss) / 2);

    // The played speech comes back 900 samples later at half strength; until then at - 900 would
    // be negative.
    const Source echo = [](int at) { return std::int16_t(at < 900 ? 0 : SpeechLike(at - 900) / 2); };
    EXPECT_LT(Sent({false, true, false}, echo, SpeechLike), Sent(none, echo, SpeechLike) / 3);

    const Source quiet = [](int at) { return std::int16_t(SpeechLike(at) / 5); };
    EXPECT_GT(Sent({false, false, true}, quiet), Sent(none, quiet) * 2);
}

}  // namespace ZoMobile
