/*
 * Plays a client through patching and login to check that the delivered music starts, and that the
 * login's sound button stops and restarts it at full volume.
 */
#include "engine/sound/sound.h"

#include "music/bgm_player.h"
#include "tests/app/played_client.h"

namespace ZoMobile {

TEST(Sounds, DeliveredMusicPlaysAtTheLoginWhoseButtonSwitchesIt) {
    PlayedClient played("");
    // This has to come before the first Play, which creates the client.
    played.realm.Patches().Deliver();
    auto plays = [&](std::string file) {
        played.Play(Driver::Await(
            "the music '" + file + "'", [file] { return ZoBgmPlayer::Playing() == file; }, 600));
    };
    plays("threshold.ogg");
    played.Do(
        "gone \"HAZIR / TOPLAM\"\ntap Edit_ID\ntype \"deneme\"\ntap Edit_PW\n"
        "type \"liman42\"\ntap btn_ok\nwait \"SUNUCULAR\"\ntap \"Ses açık\"");
    plays("");
    played.Do("tap \"Ses kapalı\"");
    plays("threshold.ogg");
    EXPECT_EQ(Sound::Volume(), 1);
}

}  // namespace ZoMobile
