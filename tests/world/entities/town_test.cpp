/*
 * Checks what stands in the town of Havelmere: statues of the ranked players with their plates and
 * pedestals, and the flags of the leading clans. It also checks how NPC models find their
 * pictures. The statues and flags ask the server by themselves, so the tests count the requests
 * sent, play the replies as packets and look for objects and labels by name. Long waits use frames
 * of a whole second.
 */
#include "catalogs/new_character_set.h"
#include "engine/canvas/label.h"
#include "engine/draw/camera.h"
#include "engine/draw/pictures.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "tests/catalogs/content_for_tests.h"
#include "tests/world/entities/figures_rig.h"
#include "world/entities/npcs/npc_materials.h"
#include "world/entities/town/clan_flags.h"
#include "world/entities/town/ranker_pedestal.h"
#include "world/entities/town/statues.h"

namespace ZoMobile {

namespace {

struct TownTest : Figures {
    static SceneObject* Named(std::string_view name) { return World::Current().FindNamed(name); }
    // Compares the whole text of a label, so a part of it is not enough.
    static bool Says(std::string_view text) {
        return std::ranges::count(World::Current().FindAll<Label>(Among::All), text, &Label::Text) > 0;
    }
    int Asked(u8 opcode) { return int(std::ranges::count(rig.Sent(), opcode, &WirePacket::opcode)); }
    // Sends a ranking with two entries. Only the second one's helmet can vary, so that two calls
    // can differ in one statue and leave the other's data equal.
    void Rank(u32 helmetOfTheSecond = 0) {
        auto entry = [](u8 rank, const char* name, u32 helmet) {
            const u32 weapon = rank == 1 ? ZoNewCharSet::EquipmentFor(101).value()[6] : 0;
            return Packet(0, u8(1), rank, LatinText{name}, u32(184250), u8(1), u16(101), helmet, Bytes(20),
                          weapon, u32(0))
                .payload;
        };
        rig.Receive(Varlock, u8(0x90), u8(1), u8(1), u8(2), entry(1, "Uzunadlibirsavascikk", 0),
                    entry(2, "Bey", helmetOfTheSecond));
    }
};

}  // namespace

TEST_F(TownTest, StatuesFollowTheRankingUntilItIsStale) {
    SceneObject::Make("Statues").Add<ZoHavelmereStatues>();
    // Thirteen seconds without a reply: one request has gone out, and the labels already say that
    // no answer came.
    Frames(13, 1);
    EXPECT_EQ(Asked(Varlock), 1);
    EXPECT_TRUE(Says("Sunucudan sıralama yanıtı yok"));
    EXPECT_EQ(Named("Human_NP_3")->Position(), Vec3(858, 4.741241f, 561));
    EXPECT_TRUE(Named("Human_NP_3")->Child("RankerPedestalPart"));

    Rank();
    ASSERT_TRUE(Until([] { return Named("Statue_Bey"); }));
    const Ref<SceneObject> first = Named("Statue_Uzunadlibirsavascikk"), second = Named("Statue_Bey");
    EXPECT_NEAR(first->WorldScale().y, 2, 0.001f);
    EXPECT_TRUE(Says("Dorvak #1 · 184,250 NP") && Says("Henüz oyuncu yok"));
    // Only the second entry changes, so its statue is replaced and its old Ref turns empty. The
    // first statue has to outlive both this and the failed reply that follows.
    Rank(1);
    ASSERT_TRUE(Until([&] { return !second && Named("Statue_Bey"); }));
    rig.Receive(Varlock, u8(0x90), u8(1), u8(0), u8(0));
    EXPECT_TRUE(first) << "neither its neighbour's new helmet nor a failure takes it down";

    PlayerSpawnInfo standIn = Player(9);
    // The tag takes five characters and leaves 16 of the name's 20 letters. Such a shortened name
    // must still be matched with the statue's, and the player who bears it is switched off.
    standIn.Name = "[NP1]Uzunadlibirsavas";
    rig.Receive(WizUserInout, u8(1), u8(0), u16(9), Realm::PlayerRecord(standIn).View());
    SceneObject& actor = Await(9);
    Frames(30);
    EXPECT_FALSE(actor.Active());

    // After 181 more seconds without a good ranking the old one no longer counts, and the statue
    // goes.
    Frames(181, 1);
    EXPECT_FALSE(first);
    EXPECT_TRUE(Says("Sıralama güncellenemedi"));
}

TEST_F(TownTest, PlatesOfStatuesGiveWayWhereTheyWouldOverlap) {
    SceneObject& eye = SceneObject::Make("Camera");
    eye.SetTag("MainCamera");
    eye.Add<Camera>();
    SceneObject::Make("Statues").Add<ZoHavelmereStatues>();
    Frames(1);
    Rank();
    // Looks along z from the given distance, waits 2.4 seconds and returns the ranks whose plates
    // are found, such as "12" for both.
    auto shownFrom = [&](float away) {
        eye.SetPosition({787, 12, 561 - away});
        Frames(4, 0.6);
        std::string shown;
        for (const std::string rank : {"1", "2"})
            if (World::Current().FindNamed("Nameplate_Dorvak_NP_" + rank)) shown += rank;
        return shown;
    };
    EXPECT_EQ(shownFrom(12), "12");
    EXPECT_EQ(shownFrom(38), "1");
    EXPECT_EQ(shownFrom(60), "1");
    // The second plate has to come back when the camera is near again, so giving way is not final.
    EXPECT_EQ(shownFrom(12), "12");
}

TEST_F(WorldTest, ABrokenPedestalCountsAsMissing) {
    const std::string points = R"({"parts": [{"vertices": [0,0,0, 0,1,0, 1,0,0], "uv": [0,0, 0,0, 0,0], )";
    const std::string normals = R"("normals": [0,0,1, 0,0,1, 0,0,1], )";
    // The cases are text that cannot be parsed, one normal for three vertices, a triangle that
    // names vertex 3 where the last is 2, and a sound part. The child count shows that a failed
    // build leaves nothing behind.
    for (const auto& [text, sound] : {std::pair<std::string, bool>("{", false),
                                      {points + R"("normals": [0,0,1], "triangles": [0,1,2]}]})", false},
                                      {points + normals + R"("triangles": [0,1,3]}]})", false},
                                      {points + normals + R"("triangles": [0,1,2]}]})", true}}) {
        ContentForTests content;
        content.Write("HavelmereStatues/havelranker_dorvak_a1.json", text);
        SceneObject& root = SceneObject::Make("Place");
        EXPECT_EQ(ZoRankerPedestal::TryBuild(root, 1, 1).has_value(), sound) << text;
        EXPECT_EQ(root.Children().size(), std::size_t(sound));
    }
}

TEST_F(TownTest, FlagsAskEverMoreSeldomAndHangByRank) {
    // Without the ground of Havelmere in the world the flags remove themselves by the first frame.
    const Ref<SceneObject> elsewhere = &SceneObject::Make("Flags").Add<ZoHavelmereClanFlags>().Owner();
    Frames(1);
    EXPECT_FALSE(elsewhere);

    SceneObject::Make("Ground_Farholt_Havelmere");
    SceneObject::Make("Flags").Add<ZoHavelmereClanFlags>();
    Log::Capture log;
    // 390 seconds bring six requests in all, since nobody answers and the pauses between them
    // grow.
    Frames(390, 1);
    EXPECT_EQ(Asked(WizTarrowsProcess), 6);
    EXPECT_TRUE(log.Has("TARROWS_TOP10 yanıtı yok"));

    // Only entries 0 and 5 have a clan, 501 and 506; the others carry 0. So of ten flags just two
    // may hang.
    auto tops = ZoByteBuffer::Of(u8(65), u16(0));
    for (int i = 0; i < 10; ++i)
        tops.Append(
            ZoByteBuffer::Of(u16(i % 5 ? 0 : 501 + i), LatinText{"Klan"}, u16(0), i16(i ? -1 : 7)).View());
    rig.Receive(WizTarrowsProcess, tops.View());
    for (int flag = 1; flag <= 10; ++flag)
        EXPECT_EQ(Named("ClanFlag_" + std::to_string(flag)) != nullptr, flag == 5 || flag == 6) << flag;
    EXPECT_EQ(Named("ClanFlag_6")->Get<MeshRenderer>()->Materials()[0]->MainPicture(),
              ZoHavelmereClanFlags::Cloth(2));
    // Four steps of 1.317 m below 22.9 m, which is 17.632 m.
    EXPECT_NEAR(Named("ClanFlag_5")->Position().y, 22.9f - 1.317f * 4, 0.001f);

    GameSession::Current().SetActiveSession(nullptr);
    EXPECT_FALSE(Named("ClanFlag_5"));
}

TEST_F(WorldTest, CostumesAreFoundByTheNamesOfModelPartAndMaterial) {
    // The tables are emptied before the root changes, so that what was read from elsewhere is not
    // used here. The same is done at the end, so that nothing from the temporary folder remains.
    LazyTables::ResetAll();
    ZoContentResources::UseStreamingRoot(rig.folder.Path());
    for (const char* file :
         {"obj_war_tower_tex/obj_war_tower_body", "obj_war_tower_tex/stone", "ogre_tex/A_collision",
          "ogre_tex/Mob_Skin_high", "ogre_tex/ogre_helmet", "shared", "wormhead"})
        Files::Replace(rig.folder.Path() / "ZoNpcCostumes" / (std::string(file) + ".png"),
                       WritePng(1, 1, Bytes(4)));
    Files::Replace(rig.folder.Path() / "ZoNpcCostumes/broken.png", "no picture");
    auto dressed = [](const char* stem, const char* part, const char* material) {
        auto& renderer = SceneObject::Make(part).Add<MeshRenderer>();
        renderer.SetMaterial(Material::Make("Lit"));
        renderer.Materials()[0]->name = material;
        ZoNpcModelMaterials::Fix(renderer.Owner(), stem);
        return renderer.Materials()[0];
    };
    // In turn: a stem with a path and capitals, where the body picture wins over one named like
    // the material; a material name with folder, ending and suffix; a match by part; a picture
    // outside the model's folder; and a joined name, "worm" with "Head".
    for (const auto& [stem, part, material, texture] :
         {std::array{"Models\\Obj_War_Tower", "p.1", "stone", "obj_war_tower_body"},
          {"ogre", "p1", "x/Skin.dxt (Instance)", "Mob_Skin_high"},
          {"ogre", "great_helmet_2", "m1", "ogre_helmet"},
          {"ogre", "p1", "shared", "shared"},
          {"bigworm", "Head", "m1", "wormhead"}})
        EXPECT_EQ(dressed(stem, part, material)->MainPicture()->name, texture);
    // Two models that arrive at the same picture share one material. An unreadable picture leads
    // to a plain colour instead.
    EXPECT_EQ(dressed("ogre", "p1", "shared"), dressed("troll", "shared", "m1"));
    EXPECT_EQ(dressed("troll", "p1", "broken")->Vector("_BaseColor"), Vec4(0.55f, 0.52f, 0.48f, 1));
    ZoContentResources::UseStreamingRoot("");
    LazyTables::ResetAll();
}

}  // namespace ZoMobile
