/*
 * Draws the selection, the creation and the switch window offscreen and saves a picture of each,
 * at a desktop's and a phone's size. The figures are built by routines and background loading, so
 * each test waits for them before it saves. The only check on a picture is one pixel, which tells
 * whether anything was drawn.
 */
#include "engine/draw/graphics.h"
#include "login/characters/character_create_view.h"
#include "login/characters/character_select_view.h"
#include "login/characters/character_switch_window.h"
#include "login/characters/select_stage.h"
#include "session/entry/entry.h"
#include "tests/engine/draw/screen.h"
#include "tests/login/selection_rig.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

/// Pictures for eyes, of a desktop and a phone; what is checked is that something reaches the screen.
class SelectionPictures : public SelectionTest, public testing::WithParamInterface<Vec2> {
protected:
    // The device is set before drawing starts so that the layout is made for the right screen. A
    // width above 2000 counts as a phone, which is true of 2400 and not of 1280.
    SelectionPictures() : screen(int(GetParam().x), int(GetParam().y)) {
        device.screenSize = GetParam();
        device.phone = GetParam().x > 2000;
        device.density = device.phone ? 420 : 0;
        device.OnScreenChanged();
        Drawing::Start();
    }
    // Runs one frame and then draws the canvases in their order, so that later ones cover earlier
    // ones. The width is added to the name, as in "switch-1280", or the two sizes would overwrite
    // each other. The pixel checked lies in the middle, nine tenths of the way down.
    void Save(const std::string& name) {
        Graphics::Clear();
        Frame(0.02);
        for (Canvas* canvas : Canvas::InOrder()) Graphics::Draw(canvas->Drawing());
        screen.Save(name + "-" + std::to_string(int(GetParam().x)));
        EXPECT_NE(screen.At(int(GetParam().x) / 2, int(GetParam().y * 0.9f)), Color(0, 0, 0, 1));
    }
    // Gives four slots for either nation, the unused ones left empty. A 0 among the worn items is
    // a place with nothing in it.
    static std::vector<CharacterSlot> Account(std::uint8_t nation) {
        const std::array<std::uint32_t, 8> plate = {216003011, 216001011, 0,         216002011,
                                                    216004011, 216005011, 149111071, 0},
                                           robe = {261003539, 261001539, 0,         261002539,
                                                   261004539, 261005539, 189101309, 0},
                                           habit = {281003019, 281001019, 0,         281002019,
                                                    281004019, 281005019, 120510289, 179101299};
        if (nation == 1)
            return {Character("Gorthak", 1, 105, 61, plate), Character("Nazra", 4, 104, 34, habit), {}, {}};
        return {Character("Selvora", 13, 205, 72, plate),
                Character("Marisk", 12, 203, 45, robe),
                Character("Tolga", 11, 201, 12, plate),
                {}};
    }
    TestScreen screen;
};

TEST_P(SelectionPictures, Select) {
    for (std::uint8_t nation : {1, 2}) {
        SceneObject& root = SceneObject::Make("PreviewWorld");
        auto& stage = root.Add<SelectStage>();
        ZoCharacterSelectUifView view({});
        auto status = [](const std::string&) {};
        auto opening = stage.Start(stage.Open(nation, status));
        // The stage must be open before figures are put on it, and they must be built before one
        // is focused.
        Finish(opening);
        auto slots = Account(nation);
        auto building = stage.Start(stage.BuildFigures(slots, status));
        Finish(building);
        stage.Focus(0, true);
        view.Show(true);
        view.SetSlots(slots, 0);
        view.SetStatus("Karakterin hazır. Oyuna Gir'e dokun.");
        Frame();
        Save(nation == 1 ? "select-dorvak" : "select-aurenth");
        stage.Close();
    }
}

TEST_P(SelectionPictures, Create) {
    ZoCharacterCreateView view([] {}, [](const NewCharacter&) {});
    view.Show(0);
    Save("nation");
    view.Show(2);
    // The figure is loaded in the background and would be missing from the picture without this
    // wait.
    WaitFor([] { return World::Current().FindNamed("CreationCharacter") != nullptr; });
    Frame();
    Save("create");
}

TEST_P(SelectionPictures, Switch) {
    SessionRig rig;
    ZoByteBuffer list;
    // Builds the character list as the session parses it, so the window is filled without a
    // server. Empty slots are written as well.
    list.Append(Bytes(2));
    for (const CharacterSlot& slot : Account(2)) {
        list.Append(ZoByteBuffer::Of(LatinText{slot.CharId}, slot.Race, slot.Class, slot.Level).View());
        list.Append(Bytes(6));
        // Items are not sent in the order in which they are kept: places 6 and 7 come before 3.
        // For Selvora the fourth item is therefore 149111071.
        for (int place : {0, 1, 2, 6, 7, 3, 4, 5})
            list.Append(ZoByteBuffer::Of(slot.EquippedItemIds[std::size_t(place)], u16(0)).View());
    }
    rig->Entry().ParseCharacterList(list);
    AddImage(canvas, "World", Place::Fill(), {.color = Rgb(0x3B4A3C)});
    ZoCharacterSwitchWindow::Open(&*rig);
    Frame();
    EXPECT_EQ(TextOf("Title"), "KARAKTER DEĞİŞTİR");
    EXPECT_TRUE(Seen("Title"));
    Save("switch");
}

// Each test runs once per size; the empty first argument leaves the test names without a prefix.
INSTANTIATE_TEST_SUITE_P(, SelectionPictures, testing::Values(Vec2(1280, 720), Vec2(2400, 1080)));

}  // namespace ZoMobile
