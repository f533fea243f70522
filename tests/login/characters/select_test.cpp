/*
 * Tests the three parts of character selection: the view with its buttons, the place with its map,
 * seats and cameras, and the reader for classic meshes. The view gets slots and a busy flag and
 * answers through callbacks. The place is given a nation and then loads that nation's map in a
 * routine, or falls back to a plain room when there is no map. The mesh tests build their files
 * byte by byte, so that single fields can be made wrong.
 */
#include "engine/draw/camera.h"
#include "engine/draw/light.h"
#include "engine/scene/scene.h"
#include "login/characters/character_select_view.h"
#include "login/characters/select_world.h"
#include "login/page/progressive_mesh.h"
#include "tests/login/selection_rig.h"

namespace ZoMobile {

// ---- The view

class SelectView : public SelectionTest {
protected:
    // The callbacks add their word to one string, which therefore shows the order of the clicks as
    // well as their number.
    SelectView()
        : view({.left = [this] { said += "left "; },
                .right = [this] { said += "right "; },
                .create = [this] { said += "create "; },
                .start = [this] { said += "start "; },
                .back = [this] { said += "back "; }}) {
        view.Show(true);
    }
    // Names come in the fixed order of this list, so a case can compare the whole text at once.
    std::string Usables() {
        std::string usable;
        for (const char* id : {"left", "right", "create", "start", "delete", "back"})
            if (Usable(std::string("btn_") + id)) usable += std::string(id) + " ";
        return usable;
    }
    std::string said;
    ZoCharacterSelectUifView view;
};

// Create needs a free slot somewhere, while start and delete need a character in the highlighted
// one. A name of one space counts as free. Left and right need more than one slot. Being busy
// takes away everything but back, and mayGoBack decides about that.
TEST_F(SelectView, ButtonsFollowWhatCanBeDone) {
    const CharacterSlot selvora = Character("Selvora", 13, 205, 72), none, blank = Character(" ", 12, 201, 1);
    struct Case {
        std::vector<CharacterSlot> slots;
        int highlighted;
        bool busy, mayGoBack;
        std::string usable;
    };
    const Case cases[] = {
        {{selvora, none}, 0, false, true, "left right create start delete back "},
        {{selvora, none}, 1, false, true, "left right create back "},
        {{selvora, selvora}, 0, false, true, "left right start delete back "},
        {{selvora, blank}, 1, false, true, "left right create back "},
        {{selvora}, 0, false, true, "start delete back "},
        {{}, -1, false, true, "back "},
        {{selvora, none}, 0, true, true, "back "},
        {{selvora, none}, 0, true, false, ""},
    };
    for (const Case& c : cases) {
        view.SetSlots(c.slots, c.highlighted);
        view.SetBusy(c.busy, c.mayGoBack);
        EXPECT_EQ(Usables(), c.usable);
    }
}

// Delete has no callback: its click leaves a message in the status, so the word is missing from
// the list of clicks. An empty highlighted slot must clear the three texts, or the last character
// would still be shown.
TEST_F(SelectView, ShowsTheHighlightedCharacter) {
    view.SetSlots({{}, Character("Selvora", 13, 205, 72)}, 1);
    EXPECT_EQ(TextOf("str_id") + TextOf("str_lev") + TextOf("str_job"), "Selvora72Blade");
    for (const char* id : {"btn_left", "btn_right", "btn_create", "btn_start", "btn_back", "btn_delete"})
        Click(id);
    EXPECT_EQ(said, "left right create start back ");
    EXPECT_EQ(TextOf("Status"), "Karakter silme henüz mevcut değil");
    view.SetSlots({{}, Character("Selvora", 13, 205, 72)}, 0);
    EXPECT_EQ(TextOf("str_id") + TextOf("str_lev") + TextOf("str_job"), "");
}

// ---- The place

class SelectPlace : public SelectionTest {
protected:
    SelectPlace() : place(SceneObject::Make("PreviewWorld").Add<ZoChrSelectWorld>()) {}
    void Load() {
        Finish(place.Start(place.EnsureIntroLoaded([this](const std::string& text) { status = text; })));
    }
    // Lists the loaded maps by their prefix, so a map left over from the other nation would show
    // up as a second name.
    static std::string IntroScenes() {
        std::string names;
        for (Scene* scene : Scenes::All())
            if (scene->Name().starts_with("Map_")) names += scene->Name() + " ";
        return names;
    }
    ZoChrSelectWorld& place;
    std::string status;
};

TEST_F(SelectPlace, EachNationHasItsMapWithTheSeatsInFrontOfTheCameras) {
    place.SetNation(1);
    Load();
    EXPECT_EQ(IntroScenes(), "Map_DorvakIntro_Farholt ");
    place.SetNation(2);
    Load();
    EXPECT_EQ(IntroScenes(), "Map_AurenthIntro_Farholt ");
    ASSERT_TRUE(place.IntroReady());

    auto& camera = SceneObject::Make("Camera").Add<Camera>();
    for (int seat = 0; seat < 4; ++seat) {
        place.ApplyCamera(camera, seat);
        const Vec3 pixel = camera.ToScreen(place.GetSeat(seat).position);
        // The seat has to appear within 25 pixels of x = 640. Screen y grows upwards here, so a
        // larger y is higher.
        EXPECT_NEAR(pixel.x, 640, 25) << seat;
        EXPECT_GT(pixel.y, 180) << seat;  // above the buttons
        // Whoever sits there looks at the camera.
        const Vec3 facing = FromEuler({0, place.GetSeat(seat).yaw, 0}) * Vec3(0, 0, 1);
        // Two opposite directions give -1. The limit of -0.8 lets the figure look about 37 degrees
        // past the camera.
        EXPECT_LT(glm::dot(facing, camera.Owner().Forward()), -0.8f) << seat;
    }
    place.UnloadIntro();
    EXPECT_EQ(IntroScenes(), "");
}

// Positions are turned into the map's own axes: z 20 becomes 236, which is 256 - 20, and yaw 30
// becomes 150, which is 180 - 30. Seat -5 is taken as seat 0. The file has one seat, so seat 1
// keeps its built-in place.
TEST_F(SelectPlace, SeatsComeFromTheFileAsFarAsItHasThem) {
    PutFile("ZoChrSelect/fh_camera_rails.json",
            R"({"scale": 1, "slots": [{"x": 10, "y": 1, "z": 20, "yaw": 30}]})");
    auto& other = SceneObject::Make("Other").Add<ZoChrSelectWorld>();
    Finish(other.Start(other.EnsureIntroLoaded([](const std::string&) {})));
    EXPECT_EQ(other.GetSeat(-5).position, Vec3(10, 5.24f, 236));
    EXPECT_EQ(other.GetSeat(0).yaw, 150);
    EXPECT_EQ(other.GetSeat(1).position.x, 147.43f);
}

TEST_F(SelectPlace, WithoutAMapThereIsTheRoom) {
    AssetStore::Reset();
    Load();
    EXPECT_FALSE(place.IntroReady());
    EXPECT_TRUE(Seen("AurenthRoom"));
    EXPECT_TRUE(Named("AurenthRoom").GetBelow<Light>());  // nobody stands in the dark
    // The room follows the nation at once, without another load.
    place.SetNation(1);
    EXPECT_TRUE(Seen("DorvakRoom"));
    EXPECT_FALSE(Seen("AurenthRoom"));
    EXPECT_EQ(place.GetSeat(0).position, Vec3(0, -1.16f, -2.72f));
    auto& camera = SceneObject::Make("Camera").Add<Camera>();
    // Seat 9 does not exist. The camera then takes the last one, which is why seat 3 ends up in
    // the middle.
    place.ApplyCamera(camera, 9);
    EXPECT_EQ(camera.fieldOfView, 38);
    EXPECT_NEAR(camera.ToScreen(place.GetSeat(3).position).x, 640, 1);
}

// ---- Classic models

static Bytes ClassicMesh(std::int32_t vertices, std::vector<std::uint16_t> indices,
                         std::uint32_t nameLength = 4) {
    // Layout: name length, name, two zeros, vertex count, index count, two zeros, then the
    // vertices and the 16-bit indices. The four letters of the name are written whatever
    // nameLength says, so a caller can make the two disagree.
    ByteWriter out;
    out.Put(nameLength).Append(AsBytes("name")).Put(0).Put(0);
    out.Put(vertices).Put(std::int32_t(indices.size())).Put(0).Put(0);
    // Eight floats per vertex: position, normal, texture coordinates. Vertex 0 gets the normal (0,
    // 0, 0), the others (0, 3, 4).
    for (std::int32_t i = 0; i < vertices; ++i)
        for (float value : {float(i), 1.0f, 2.0f, 0.0f, i ? 3.0f : 0.0f, i ? 4.0f : 0.0f, 0.5f, 0.25f})
            out.Put(value);
    for (std::uint16_t index : indices) out.Put(index);
    return out.Release();
}

TEST(ClassicMesh, IsReadWhole) {
    auto mesh = ZoQ5PMesh::Load(ClassicMesh(3, {0, 1, 2}), "chair");
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh->Data().vertices[2], Vec3(2, 1, 2));
    // A normal without length cannot be normalized and becomes straight up. The other one has
    // length 5, so (0, 3, 4) becomes (0, 0.6, 0.8).
    EXPECT_EQ(mesh->Data().normals[0], Vec3(0, 1, 0));
    EXPECT_EQ(mesh->Data().normals[1], Vec3(0, 0.6f, 0.8f));
    EXPECT_EQ(mesh->Data().uvs[1], Vec2(0.5f, 0.25f));
}

// In order: an empty file, one byte too few, index 3 with 3 vertices, two indices that make no
// triangle, no vertices, and two name lengths that reach past the end. The last, 0xFFFFFFF0, would
// wrap to a small offset if it were added up in 32 bits.
TEST(ClassicMesh, BrokenFilesAreNone) {
    Bytes cut = ClassicMesh(3, {0, 1, 2});
    cut.pop_back();
    for (const Bytes& file :
         {Bytes{}, cut, ClassicMesh(3, {0, 1, 3}), ClassicMesh(3, {0, 1}), ClassicMesh(0, {0, 0, 0}),
          ClassicMesh(3, {0, 1, 2}, 513), ClassicMesh(3, {0, 1, 2}, 0xFFFFFFF0)})
        EXPECT_FALSE(ZoQ5PMesh::Load(file, "broken"));
}

}  // namespace ZoMobile
