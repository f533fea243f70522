/*
 * Takes one character by gate from town to the war zone and back, saving pictures at four places.
 * Arrival holds each journey until the new zone can be played, and Look moves the character, waits
 * for the ground around it and takes the picture. The places are visited away from the fort, so
 * that the fort's chunk can be checked for having been dropped.
 */
#include "actors/local_player.h"
#include "control/walking/camera_rig.h"
#include "core/multi_client.h"
#include "login/loading/loading_screen.h"
#include "music/bgm_player.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "tests/tours/townsfolk.h"
#include "world/streaming/chunk_streamer.h"

// Through a gate of the town into the war zone, across it, and home by the enemy's gate.

namespace ZoMobile::Driver {

static Routine Arrival(Visit& visit, int zone) {
    co_await Await(
        "zone " + std::to_string(zone),
        [&] {
            // The selected zone alone is not enough: the client must also be awake, its world
            // ready and the loading screen gone, or the next tap would be lost. Loading gets up to
            // 120 seconds.
            const ClientSlot* client = ZoMultiClient::For(visit.session);
            return visit.session->Zones().SelectedZone() == zone && client && !client->Suspended &&
                   client->Bridge && client->Bridge->WorldReady() && !ZoLoadingScreen::Visible();
        },
        120);
}

static SceneObject* ChunkAt(Vec3 place) {
    const auto* streamer = ZoClientContext::Find<GrestanChunkStreamer>();
    // Chunks are 256 wide and numbered along z, eight to each step in x. The gate at 622,900 gives
    // 2 * 8 + 3 = 19. Without a streamer the answer is null, the same as for a chunk that is not
    // loaded.
    return streamer ? streamer->Chunk(int(place.x) / 256 * 8 + int(place.z) / 256) : nullptr;
}

static Routine Look(Visit& visit, std::string picture, Vec3 from, float yaw) {
    Visit::Player().PlaceAt(from);
    Visit::View().SetYaw(yaw);
    // Four corners 60 away cover each chunk the near view can touch. Around 1022,1004 they fall
    // into chunks 27, 28, 35 and 36, and all four must be there.
    co_await Await("the chunks around", [from] {
        return std::ranges::all_of(
            std::array{Vec3(-60, 0, -60), Vec3(-60, 0, 60), Vec3(60, 0, -60), Vec3(60, 0, 60)},
            [&](Vec3 way) { return ChunkAt(from + way) != nullptr; });
    });
    co_await Seconds(1.2f);
    visit.Picture("war-zone-" + picture);
}

static Routine Tour(Visit& visit) {
    visit.StandAt("Selvora", {806, 4.8f, 515});
    co_await visit.Enter();
    visit.View().SetYaw(0);
    co_await TapAt(visit, {799, 6, 526.9f});
    co_await visit.Do("wait \"Işınlan\"\ntap \"Grestan Land\"\ntap Btn_Ok");
    co_await Arrival(visit, 71);
    // Kept because the fort's chunk is asked for again later, once the character is more than 500
    // away.
    const Vec3 home = Visit::At();
    Check(home.x > 1300, "a Dorvak arrives in the eastern fort");
    co_await Look(visit, "1-fort", home + Vec3(-3, 0, 6), 190);
    co_await Await("the war zone's music", [] { return ZoBgmPlayer::Playing() == "borderland.ogg"; });

    co_await Look(visit, "2-ruin", {1022, 9, 1004}, 262);
    co_await Look(visit, "3-camp", {794, 12, 919}, 350);
    Check(!ChunkAt(home), "what is left behind goes");
    co_await Look(visit, "4-gate", {622, 11.6f, 900}, 0);
    co_await TapAt(visit, {624, 14, 911});
    co_await visit.Do("wait \"Işınlan\"\ntap \"Merkez\"\ntap Btn_Ok");
    co_await Arrival(visit, 21);
}

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "war_zone_tour", ZoMobile::Driver::Tour);
}
