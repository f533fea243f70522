#include <cmath>

#include "base/log.h"
#include "base/settings.h"
#include "catalogs/lazy_table.h"
#include "engine/assets/asset_store.h"
#include "engine/scene/frame_loop.h"
#include "engine/sound/sound.h"
#include "engine/sound/sound_data.h"
#include "engine/sound/sound_source.h"
#include "music/bgm_player.h"
#include "music/chime.h"
#include "music/zone_bgm.h"
#include "session/nearby/states.h"
#include "tests/folders.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

TEST(ZoneBgm, TheTrackGoesByZoneNationAndFight) {
    const auto table =
        ZoneBgmTable::Parse("Z 21 1 1 1 1\r\nZ 21 7 5 9 6\n# Z 4 1 1 1 1\nZ 2 8 0 0 3\nZ 3 1 2\n");
    const struct {
        int zone, nation;
        bool fighting;
        int track;
    } cases[] = {{21, 2, false, 5}, {21, 0, true, 7}, {21, 1, false, 6}, {21, 1, true, 9},
                 {2, 2, false, 8},  {2, 1, true, 3},  {3, 2, true, 0},   {4, 2, false, 0}};
    for (const auto& c : cases) EXPECT_EQ(table.Track(c.zone, c.nation, c.fighting), c.track) << c.zone;
}

TEST(ZoneBgm, ANumberThatIsNoneEndsTheReading) {
    Log::Capture log;
    const auto table = ZoneBgmTable::Parse("S 12  Town Theme.ogg \nS  13 b\nS 14 c");
    EXPECT_EQ(table.File(12), "town theme.ogg");
    EXPECT_EQ(table.File(13) + table.File(14), "");
}

struct Music : CharacterTest {
    Music() {
        FrameLoop::Reset();
        Settings::Reset();
        LazyTables::ResetAll();
        Sound::Register();
        Sound::SetVolume(1);
        AssetStore::Mount(Tests::Assets());
    }
    ~Music() override {
        GameSession::PutInFront(nullptr);
        FrameLoop::Reset();
        AssetStore::Reset();
    }
    void Pass(double seconds) {
        for (long frames = std::lround(seconds * 10); frames > 0; --frames) {
            rig.clock.Pass(0.1);
            FrameLoop::Step();
        }
    }
    static float Loudest(float seconds) {
        Sound::Render(0.05f);  // the mixer glides to a new volume
        float loudest = 0;
        for (float sample : Sound::Render(seconds)) loudest = std::max(loudest, std::abs(sample));
        return loudest;
    }
};

TEST_F(Music, ItCrossFadesIntoTheWorldAndHoldsTheBattleTrack) {
    ZoBgmPlayer::Bootstrap();
    Pass(2);
    EXPECT_EQ(ZoBgmPlayer::Playing(), "threshold.ogg");
    EXPECT_GT(Loudest(0.5f), 0.02f);

    GameSession::Current().SetActiveSession(&*rig);
    Pass(1);
    EXPECT_EQ(ZoBgmPlayer::Playing(), "hearth_and_stone.ogg");
    const auto sources = World::Shared().FindAll<SoundSource>();
    EXPECT_TRUE(sources[0]->Playing() && sources[1]->Playing());
    EXPECT_GT(sources[0]->volume * sources[1]->volume, 0);
    EXPECT_FLOAT_EQ(sources[0]->volume + sources[1]->volume, 0.5f);

    rig->States().OnPlayerFight();
    Pass(11.8);
    EXPECT_EQ(ZoBgmPlayer::Playing(), "clash.ogg");
    EXPECT_NE(sources[0]->Playing(), sources[1]->Playing());
    Pass(1);
    EXPECT_EQ(ZoBgmPlayer::Playing(), "hearth_and_stone.ogg");
}

TEST_F(Music, SwitchedOffItFadesOutAndSwitchedOnItEndsTheMute) {
    ZoBgmPlayer::Bootstrap();
    Pass(2);
    ZoBgmPlayer::SetEnabled(false);
    Pass(1.7);
    EXPECT_LT(Loudest(0.2f), 0.001f);
    Sound::SetVolume(0);
    Settings::SetInt("ZO.Sound.Muted", 1);
    ZoBgmPlayer::SetEnabled(true);
    Pass(1.7);
    EXPECT_GT(Loudest(0.5f), 0.02f);
    EXPECT_EQ(Settings::GetInt("ZO.Sound.Muted"), 0);
}

TEST_F(Music, AScenesOwnMusicPlaysOnlyWithoutATrack) {
    auto& ambient = SceneObject::Make("AmbientMusic").Add<SoundSource>();
    ZoBgmPlayer::Bootstrap();
    Pass(1);
    EXPECT_EQ(ambient.volume, 0);
    AssetStore::Reset();
    LazyTables::ResetAll();
    Settings::SetFloat("ZO.Sound.BgmVolume", 7);
    Log::Capture log;
    Pass(2);
    EXPECT_EQ(ambient.volume, 1);
    EXPECT_THAT(log.Lines(), ElementsAre(testing::HasSubstr("zone_bgm.txt yok")));
    ZoBgmPlayer::SetEnabled(false);
    Pass(0.1);
    EXPECT_EQ(ambient.volume, 0);
}

TEST_F(Music, TheChimeSoundsAtMostEveryThirdOfASecond) {
    auto sounds = [this](double after) {
        Pass(after);
        ZoChime::Message();
        return Loudest(0.6f) > 0.05f;
    };
    EXPECT_TRUE(sounds(0.1));
    EXPECT_FALSE(sounds(0.2));
    EXPECT_TRUE(sounds(0.1));
    ZoBgmPlayer::SetEffectsEnabled(false);
    EXPECT_FALSE(sounds(1));
}

TEST_F(Music, EveryPieceLoopsWithoutAClickAndLeavesHeadroom) {
    const auto pieces = AssetStore::LoadAll<SoundClip>("Audio/ZO");
    ASSERT_FALSE(pieces.empty());
    for (const auto& piece : pieces) {
        std::vector<std::int16_t> samples(std::size_t(piece->Data()->frames) * 2);
        ASSERT_EQ(SoundReader(piece->Data()).Read(samples), samples.size());
        const auto [low, high] = std::ranges::minmax(samples);
        EXPECT_LT(std::max<int>(-low, high), 30000) << piece->Name();
        // The step over the seam is no larger than those beside it.
        int beside = 0;
        for (std::size_t i = 2; i < 400; i += 2)
            beside = std::max({beside, std::abs(samples[i] - samples[i - 2]),
                               std::abs(samples.end()[-int(i)] - samples.end()[-int(i) - 2])});
        EXPECT_LE(std::abs(samples[0] - samples.end()[-2]), beside * 3 / 2) << piece->Name();
    }
}

}  // namespace ZoMobile
