#include "engine/sound/sound.h"

#include "engine/draw/pictures.h"
#include "music/bgm_player.h"
#include "tests/app/played_client.h"
#include "tools/pack/pack.h"

namespace ZoMobile {

TEST(Sounds, DeliveredMusicPlaysAtTheLoginWhoseButtonSwitchesIt) {
    PlayedClient played("");
    played.realm.Patches().Deliver();
    // The button lies on the illustrated page of servers, which is there with its picture.
    Tools::Pack picture;
    picture.Add("UI/Login/sarvenn_server_background.png", WritePng(1, 1, Bytes(4, 255)));
    picture.Write(played.folder.Path() / "picture.zip");
    Tools::JoinArchives({played.options.content, played.folder.Path() / "picture.zip"},
                        played.folder.Path() / "all.zip");
    played.options.content = played.folder.Path() / "all.zip";

    auto plays = [&](std::string file) {
        played.Play(Driver::Await(
            "the music '" + file + "'", [file] { return ZoBgmPlayer::Playing() == file; }, 600));
    };
    plays("threshold.ogg");
    played.Do(
        "wait 120 \"Sarvenn'e hoş\"\ngone \"HAZIR / TOPLAM\"\ntap Edit_ID\ntype \"deneme\"\ntap Edit_PW\n"
        "type \"liman42\"\ntap btn_ok\nwait \"SUNUCULAR\"\ntap \"Ses açık\"");
    plays("");
    played.Do("tap \"Ses kapalı\"");
    plays("threshold.ogg");
    EXPECT_EQ(Sound::Volume(), 1);
}

}  // namespace ZoMobile
