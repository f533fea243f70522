/*
 * Renders the mix and measures its loudest sample to check voices, clips and sound sources.
 * Rendering moves playback on, so a call to Loudest whose result is dropped skips ahead, past the
 * end of a clip or past the moment over which a change of volume is spread. The tests of sources
 * also step the frame loop, after which a change to a source's fields is heard. Volume and pause
 * belong to Sound as a whole and not to a voice, so a test that changes them sets them back.
 */
#include "engine/sound/sound.h"

#include <gtest/gtest.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/clock.h"
#include "base/files.h"
#include "engine/assets/asset_store.h"
#include "engine/scene/fields.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene.h"
#include "engine/sound/sound_clip.h"
#include "engine/sound/sound_source.h"
#include "engine/sound/voice.h"

using namespace ZoMobile;

static std::vector<float> Tone(float seconds, float loudness = 0.5f) {
    std::vector<float> samples(static_cast<std::size_t>(seconds * 44100));
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = loudness * std::sin(static_cast<float>(i) * 440 * 2 * std::numbers::pi_v<float> / 44100);
    return samples;
}

/// The loudest sample of the next so many seconds.
static float Loudest(float seconds) {
    float loudest = 0;
    for (float sample : Sound::Render(seconds)) loudest = std::max(loudest, std::abs(sample));
    return loudest;
}

TEST(Sound, AShortClipIsHeardOnceAndALoopGoesOn) {
    auto clip = SoundClip::FromSamples("tone", Tone(0.3f));
    EXPECT_FLOAT_EQ(clip->Seconds(), 0.3f);
    {
        Voice once(clip->Data(), false, 1);
        EXPECT_NEAR(Loudest(0.25f), 0.5f, 0.03f);
        EXPECT_TRUE(once.Playing());
        // 0.25 + 0.2 seconds is past the clip's 0.3, so what follows must be exact silence.
        Loudest(0.2f);
        EXPECT_EQ(Loudest(0.1f), 0);
        EXPECT_FALSE(once.Playing());
    }
    {
        Voice loop(clip->Data(), true, 0.5f);
        Loudest(2);
        EXPECT_NEAR(Loudest(0.05f), 0.25f, 0.03f);
        EXPECT_TRUE(loop.Playing());
    }
    EXPECT_EQ(Loudest(0.1f), 0) << "ended with its object";
}

TEST(Sound, TheVolumeSilencesAndPauseHolds) {
    auto clip = SoundClip::FromSamples("tone", Tone(1));
    Voice voice(clip->Data(), false, 1);
    Sound::SetVolume(0);
    Loudest(0.1f);
    EXPECT_EQ(Loudest(0.2f), 0);
    Sound::SetVolume(0.5f);
    Loudest(0.1f);
    EXPECT_NEAR(Loudest(0.1f), 0.25f, 0.03f);
    Sound::SetVolume(1);

    voice.SetPaused(true);
    Loudest(0.1f);
    // Half a second of the clip was rendered before the pause; if it ran on, these two seconds
    // would use up the rest.
    EXPECT_EQ(Loudest(2), 0);
    voice.SetPaused(false);
    EXPECT_GT(Loudest(0.3f), 0.4f) << "goes on where it stopped";
    Loudest(0.5f);
    EXPECT_FALSE(voice.Playing());
}

TEST(Sound, OggFilesPlayToTheirEndAndBrokenOnesAreRefused) {
    Files::TemporaryFolder folder;
    std::string path = folder.Path() / "tone.ogg";
    SF_INFO info{};
    info.samplerate = 22050;
    info.channels = 1;
    info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
    SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
    auto samples = Tone(3);
    // Only the first 44100 of the 132300 samples are written; at 22050 a second they last two
    // seconds.
    sf_write_float(file, samples.data(), 44100);
    // Closing completes the file, so it has to come before the reading.
    sf_close(file);

    auto clip = SoundClip::FromFile("tone", *Files::Read(path));
    EXPECT_FLOAT_EQ(clip->Seconds(), 2);
    Voice voice(clip->Data(), false, 1);
    Loudest(1.5f);
    // Vorbis is lossy, hence the wider margin.
    EXPECT_NEAR(Loudest(0.3f), 0.5f, 0.1f);
    Loudest(0.4f);
    EXPECT_FALSE(voice.Playing());

    Sound::Register();
    AssetStore::Mount(folder.Path());
    auto& source = SceneObject::Make("Music").Add<SoundSource>();
    // The clip is given by its name in the store, which is the file's path without its ending.
    FromJson(ParseJson(R"({"clip": "tone", "loop": true})"), source);
    ASSERT_TRUE(source.clip);
    EXPECT_FLOAT_EQ(source.clip->Seconds(), 2);
    // No fixture tidies up here, so the object and the mounted folder would stay for later tests.
    FrameLoop::Reset();
    AssetStore::Reset();

    EXPECT_THROW(SoundClip::FromFile("broken", Bytes(100, 7)), DataError);
    EXPECT_THROW(SoundClip::FromFile("empty", {}), DataError);
}

struct SoundSourceTest : testing::Test {
    ~SoundSourceTest() override { FrameLoop::Reset(); }
    float Frame() {
        // The clock moves on by 0.1 seconds, as much as the two renderings below take together.
        clock.Pass(0.1);
        FrameLoop::Step();
        Loudest(0.05f);  // a change of volume is spread over a moment
        return Loudest(0.05f);
    }
    Clock::Manual clock;
    SoundSource& source = SceneObject::Make("Source").Add<SoundSource>();
};

TEST_F(SoundSourceTest, IsSilentWhileTheAppRests) {
    source.clip = SoundClip::FromSamples("tone", Tone(0.5f));
    source.loop = source.ignoresPause = true;
    source.Play();
    Frame();
    FrameLoop::Pause(true);
    // Rendered without a step in between: the pause itself must silence the source, even one that
    // ignores the pause of Sound.
    Loudest(0.1f);
    EXPECT_EQ(Loudest(2), 0) << "also without a frame";
    EXPECT_EQ(Frame(), 0);
    FrameLoop::Pause(false);
    EXPECT_GT(Frame(), 0.4f);
}

TEST_F(SoundSourceTest, FollowsItsFieldsAndItsWorld) {
    source.clip = SoundClip::FromSamples("tone", Tone(0.5f));
    source.loop = true;
    source.Play();
    EXPECT_NEAR(Frame(), 0.5f, 0.03f);
    source.volume = 0.5f;
    EXPECT_NEAR(Frame(), 0.25f, 0.03f);
    source.mute = true;
    EXPECT_EQ(Frame(), 0);
    source.mute = false;
    World::Shared().SetHeard(false);
    EXPECT_EQ(Frame(), 0);
    World::Shared().SetHeard(true);
    EXPECT_NEAR(Frame(), 0.25f, 0.03f);
    EXPECT_TRUE(source.Playing());
    source.Owner().SetActive(false);
    // Switching the object off stops its source at once, before a frame is stepped.
    EXPECT_FALSE(source.Playing());
    EXPECT_EQ(Frame(), 0);
}

TEST_F(SoundSourceTest, FadesAndPlaysOthersBesideItsClip) {
    source.clip = SoundClip::FromSamples("tone", Tone(0.5f));
    source.loop = true;
    source.volume = 0;
    source.Play();
    EXPECT_EQ(Frame(), 0);
    source.FadeTo(1, 0.4f);
    Frame();
    // Two of the fade's four frames have passed, so the volume is 0.5 and the tone's 0.5 is heard
    // as 0.25. Two more bring it to full.
    EXPECT_NEAR(Frame(), 0.25f, 0.03f);
    Frame();
    EXPECT_NEAR(Frame(), 0.5f, 0.03f);
    source.Stop();
    source.PlayOnce(SoundClip::FromSamples("chime", Tone(0.3f, 0.2f)));
    EXPECT_NEAR(Frame(), 0.2f, 0.03f);
    // Playing speaks of the source's own clip and not of the chime, which is still heard.
    EXPECT_FALSE(source.Playing());
}

TEST_F(SoundSourceTest, APauseHoldsAllButThoseThatIgnoreIt) {
    auto clip = SoundClip::FromSamples("tone", Tone(2));
    source.clip = clip;
    source.Play();
    Sound::SetPaused(true);
    EXPECT_EQ(Frame(), 0);
    source.ignoresPause = true;
    // The field is changed during the pause and counts from the next frame on.
    EXPECT_NEAR(Frame(), 0.5f, 0.03f);
    Sound::SetPaused(false);
}
