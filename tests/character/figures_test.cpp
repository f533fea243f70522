/*
 * Builds the client's own figures from the mounted assets, dresses them and measures the result in
 * the scene: joint heights, foot sliding, visible parts and where weapons hang. Make creates a
 * rig, Dress puts armour and then weapons on it, and a step of the frame loop brings the pose into
 * the joints before positions are read. Time is a manual clock, so a pose depends on the test
 * alone. The later tests cover the choice of figure by race and class, and costumes laid over
 * armour.
 */
#include <gmock/gmock.h>

#include "base/clock.h"
#include "base/files.h"
#include "catalogs/items/item_visuals.h"
#include "catalogs/items/weapon_types.h"
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "character/worn/weapon_mount.h"
#include "content/async_cache.h"
#include "engine/draw/drawing.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/scene/frame_loop.h"
#include "tests/folders.h"
#include "tools/figures/bones.h"

namespace ZoMobile {
namespace {

using testing::HasSubstr;
using testing::StartsWith;
using Worn = std::vector<std::uint32_t>;

// What new characters get, by their class.
const std::map<int, Worn> Starting = {
    {1, {216003011, 216001011, 0, 216002011, 216004011, 216005011, 149111071, 0}},
    {2, {256003071, 256001071, 0, 256002071, 256004071, 256005071, 111311041, 1111110049}},
    {3, {261003539, 261001539, 0, 261002539, 261004539, 261005539, 189101309, 0}},
    {4, {281003019, 281001019, 0, 281002019, 281004019, 281005019, 120510289, 179101299}}};

/// The client's own figures.
class Figures : public testing::Test {
protected:
    // Drawing is registered and the assets are mounted before a test asks for a figure.
    Figures() {
        Drawing::Register();
        AssetStore::Mount(Tests::Assets());
    }
    ~Figures() override {
        // The frame loop goes first and the asset store last, so that caches are dropped before
        // the place they were filled from.
        FrameLoop::Reset();
        ZoCleanMotionSource::Reset();
        ZoItemVisualDatabase::Reset();
        ZoWeaponTypeCatalog::Reset();
        ZoCleanWeaponMount::Reset();
        ZoAsyncResourceCache::Reset();
        AssetStore::Reset();
    }
    // Returns null on failure and leaves the reason in error. Each call makes a new actor, so
    // figures made earlier in a test stay in the scene.
    ZoCleanCharacterRig* Make(int race, int classId) {
        SceneObject& actor = SceneObject::Make("Actor");
        return ZoCleanCharacterPrefabs::TryInstantiate(&actor, std::uint8_t(race), std::uint16_t(classId),
                                                       error);
    }
    bool Dress(ZoCleanCharacterRig& rig, const Worn& worn) {
        // When the armour fails, weapons are not tried, so error still tells about the armour.
        return ZoCleanArmorMount::TryApply(&rig.Owner(), worn, error) &&
               ZoCleanWeaponMount::TryApply(&rig.Owner(), worn, error);
    }
    // Finds the first direct child of the model whose name starts this way, or null. Armour names
    // hold the place and the resource: CleanArmor_5_2_1112_50_0 is 2_1112_50_0 in place 5.
    static SceneObject* Part(ZoCleanCharacterRig& rig, std::string_view start) {
        for (SceneObject* part : rig.ModelRoot()->Children())
            if (part->Name().starts_with(start)) return part;
        return nullptr;
    }
    // The part must exist and have a skinned renderer; a wrong name is a null access here and not
    // a failed expectation.
    static bool Shown(ZoCleanCharacterRig& rig, const std::string& part) {
        return !rig.ModelRoot()->Child(part)->Get<SkinnedRenderer>()->Hidden();
    }

    Clock::Manual clock;
    std::string error;
};

TEST_F(Figures, EveryNewCharacterStandsDressedAndArmed) {
    const std::vector<std::pair<int, std::vector<int>>> pairs = {{1, {101}},
                                                                 {2, {102, 104}},
                                                                 {3, {103}},
                                                                 {4, {103, 104}},
                                                                 {11, {201}},
                                                                 {12, {201, 202, 203, 204}},
                                                                 {13, {201, 202, 203, 204}}};
    int count = 0;
    for (const auto& [race, classes] : pairs)
        for (int classId : classes) {
            SCOPED_TRACE(std::to_string(race) + "/" + std::to_string(classId));
            auto* rig = Make(race, classId);
            ASSERT_TRUE(rig) << error;
            // The class without its nation picks the clothes: 104 and 204 both wear set 4.
            EXPECT_TRUE(Dress(*rig, Starting.at(classId % 100))) << error;
            // Clothes hang on the body's bones; one skeleton more answers for the stance.
            EXPECT_EQ(rig->AnimatedSkeletonCount(), 2);
            // Joints are read after a step, when the stance has been applied.
            FrameLoop::Step();
            for (int ankle : {Tools::LeftAnkle, Tools::RightAnkle})
                EXPECT_NEAR(rig->TryResolveVisibleJoint(ankle)->Position().y, 0.09f, 0.03f);
            const float head = rig->TryResolveVisibleJoint("End_Site")->Position().y;
            EXPECT_TRUE(head > 1.5f && head < 2.05f) << head;
            ++count;
        }
    // Guards the table above: 1 + 2 + 1 + 2 + 1 + 4 + 4 pairs.
    EXPECT_EQ(count, 15);
}

// Measures in the motions themselves whether a toe on the ground moves back as fast as the figure
// would go forward. One pass over the frames finds the ground as the lowest toe, a second checks
// each toe near it.
TEST_F(Figures, FeetOnTheGroundStandStill) {
    for (int race : {1, 2, 3, 11, 12, 13})
        for (const auto& [action, speed] :
             {std::pair("walk", 1.35f), std::pair("run", 4.5f), std::pair("walk_reverse", -1.5f)}) {
            SCOPED_TRACE(std::to_string(race) + " " + action);
            auto source =
                ZoCleanMotionSource::TryLoad(std::uint8_t(race), std::uint16_t(race < 10 ? 101 : 201), error);
            ASSERT_TRUE(source) << error;
            const MotionAction& motion = *source->Action(action);
            // Both lists need one matrix for each joint; the copy gives now its size.
            std::vector<Mat4> before(source->JointCount()), now = before;
            source->Sample(motion.start, before);
            int onGround = 0;
            // Starts above any height a toe on the ground has, so the first samples replace it.
            float ground = 1;
            for (float frame = motion.start; frame < motion.end; ++frame) {
                source->Sample(frame, now);
                ground = std::min({ground, now[Tools::LeftToe][3].y, now[Tools::RightToe][3].y});
            }
            // Copying now into before belongs to the loop's step, so the continue below, which
            // concerns one toe, cannot skip it.
            for (float frame = motion.start + 1; frame <= motion.end; ++frame, before = now) {
                source->Sample(frame, now);
                for (int toe : {Tools::LeftToe, Tools::RightToe}) {
                    // A toe counts when it is within 6 mm of the ground in this frame and the one
                    // before, which leaves out landing and lifting.
                    if (std::max(before[std::size_t(toe)][3].y, now[std::size_t(toe)][3].y) > ground + 0.006f)
                        continue;
                    ++onGround;
                    // While the figure goes forward, the ground and what stands on it go back.
                    const float slide =
                        (now[std::size_t(toe)][3].z - before[std::size_t(toe)][3].z) * 30 + speed;
                    // At 30 frames a second a run of 4.5 should move the toe by -0.15 a frame:
                    // -0.15 * 30 + 4.5 = 0. The tolerance there is 0.12 * 4.5 + 0.05 = 0.59.
                    // Walking backwards has a negative speed, hence the absolute value.
                    EXPECT_LT(std::abs(slide), 0.12f * std::abs(speed) + 0.05f) << frame - motion.start;
                }
            }
            // Without this a motion whose toes never rest would pass unchecked.
            EXPECT_GE(onGround, 3);
        }
}

TEST_F(Figures, ArmorCoversWhatLiesBelow) {
    auto* rig = Make(12, 201);
    ASSERT_TRUE(rig) << error;
    EXPECT_TRUE(Dress(*rig, {216003011, 0, 0, 0, 0, 0, 0, 0})) << error;
    // A helmet hides the hair and leaves the face and the bare feet.
    EXPECT_FALSE(Shown(*rig, "Hair"));
    EXPECT_TRUE(Shown(*rig, "Face") && Shown(*rig, "BodyPart0_native_12_4"));

    const Worn dressed = Starting.at(1);
    EXPECT_TRUE(Dress(*rig, dressed)) << error;
    // The reference turns false once its object is destroyed, which shows below that unchanged
    // boots are kept and not built again.
    const Ref<SceneObject> boots = Part(*rig, "CleanArmor_5_2_1112_50_0");
    ASSERT_TRUE(boots);
    EXPECT_FALSE(Shown(*rig, "BodyPart0_native_12_4"));
    Worn changed = dressed;
    changed[0] = 0;
    changed[1] = 256001071;  // another top
    EXPECT_TRUE(Dress(*rig, changed)) << error;
    // Taking off the helmet must bring back the hair that it hid.
    EXPECT_TRUE(Shown(*rig, "Hair"));
    EXPECT_TRUE(boots);
    // The new top replaces the old one in place 1; both together would show through each other.
    EXPECT_TRUE(Part(*rig, "CleanArmor_1_2_1212_10_0"));
    EXPECT_FALSE(Part(*rig, "CleanArmor_1_2_1112_10_0"));

    // A robe worn in several places shows its whole set, and one chest.
    EXPECT_TRUE(Dress(*rig, {0, 261001539, 0, 261001539, 0, 0, 0, 0})) << error;
    EXPECT_TRUE(Part(*rig, "CleanArmor_3_2_1312_20_0"));

    // What cannot be shown is told, also the second time, and the body stays.
    for (int i = 0; i < 2; ++i) {
        // The item is a weapon in the top's place. The second round pins that a failed attempt is
        // not remembered as already worn, which would report success.
        EXPECT_FALSE(Dress(*rig, {0, 149111071, 0, 0, 0, 0, 0, 0}));
        EXPECT_EQ(error, "No client armor resource for item 149111071");
        EXPECT_TRUE(Shown(*rig, "BodyPart0_native_12_4"));
    }
}

TEST_F(Figures, WeaponsLieInTheHandsThatHoldThem) {
    auto* rig = Make(12, 204);
    ASSERT_TRUE(rig) << error;
    ASSERT_TRUE(Dress(*rig, Starting.at(4))) << error;
    // Weapons are placed with the frame, so distances are measured after a step.
    FrameLoop::Step();
    const Ref<SceneObject> mace = Part(*rig, "CleanWeapon_1_4101"), shield = Part(*rig, "CleanWeapon_1_6001");
    ASSERT_TRUE(mace && shield);
    const auto apart = [&](const Ref<SceneObject>& held, int joint) {
        return glm::distance(held->Position(), rig->TryResolveVisibleJoint(joint)->Position());
    };
    EXPECT_LT(apart(mace, Tools::RightHand), 0.01f);
    // A shield hangs on the forearm at the elbow, not in the hand.
    EXPECT_LT(apart(shield, Tools::LeftElbow), 0.01f);

    // They follow the arm, and nothing is built anew for the same items.
    const Vec3 before = mace->Position();
    rig->TryPlayAction("attack_sword0_A");
    // Passing time moves just the clock; the following step applies the pose and carries the
    // weapons along.
    clock.Pass(0.3);
    FrameLoop::Step();
    EXPECT_GT(glm::distance(mace->Position(), before), 0.2f);
    EXPECT_LT(apart(mace, Tools::RightHand), 0.01f);
    EXPECT_TRUE(Dress(*rig, Starting.at(4))) << error;
    // The same mace still exists after dressing in the same items.
    EXPECT_TRUE(mace);

    const Worn shieldRight = {0, 0, 0, 0, 0, 0, 179101299, 0};
    EXPECT_FALSE(ZoCleanWeaponMount::TryApply(&rig->Owner(), shieldRight, error));
    EXPECT_EQ(error, "Shield is in the right-hand slot: 179101299");
    // A refused set also takes off what was held before, so the hands do not show items that are
    // no longer worn.
    EXPECT_FALSE(mace);
    const Worn bow = {0, 0, 0, 0, 0, 0, 170101000, 0};
    ASSERT_TRUE(ZoCleanWeaponMount::TryApply(&rig->Owner(), bow, error)) << error;
    // The bow is worn in the right-hand place but lies in the left hand.
    EXPECT_LT(apart(Part(*rig, "CleanWeapon_1_7001"), Tools::LeftHand), 0.01f);
}

TEST_F(Figures, ClassesWithoutAFigureAreTold) {
    struct Case {
        int race, classId;
        std::string_view path;
    };
    // Several classes share a figure: 107 uses 102, 209 uses 203, 211 uses 204, and 115 uses 113.
    // The race can change as well, as in 5 with 104, which uses race 4. The path comes from the
    // numbers alone and does not promise that the figure exists.
    for (const Case& figure : std::initializer_list<Case>{{1, 101, "r1_c101"},
                                                          {2, 107, "r2_c102"},
                                                          {5, 104, "r4_c104"},
                                                          {5, 113, "r1_c113"},
                                                          {6, 115, "r1_c113"},
                                                          {12, 209, "r12_c203"},
                                                          {13, 211, "r13_c204"},
                                                          {14, 214, "r11_c213"}})
        EXPECT_EQ(
            ZoCleanCharacterPrefabs::TryPath(std::uint8_t(figure.race), std::uint16_t(figure.classId), error),
            "CharacterCleanPrefabs/" + std::string(figure.path));
    EXPECT_FALSE(Make(12, 216));
    EXPECT_EQ(error, "Unsupported job class 216");
    // Preparing answers true even for this class, so its result does not tell whether Make will
    // succeed.
    EXPECT_TRUE(ZoCleanCharacterPrefabs::TryPrepare(12, 216));
    // Here the class is known and has a path, but no prefab lies there, which is a different
    // error.
    EXPECT_FALSE(Make(11, 213));
    EXPECT_EQ(error, "Clean prefab missing: CharacterCleanPrefabs/r11_c213");
}

TEST_F(Figures, ACostumeCoversTheArmourWhereItsModelsAreThere) {
    constexpr std::uint32_t Helmet = 508003000, FamilyTop = 508001000, Robe = 600001000, Unmade = 601001000;
    Files::TemporaryFolder folder;
    Files::Replace(folder.Path() / "ZoItemVisualMap.txt",
                   "B,508003000,0,29000300,7\nB,508001000,0,29000100,5\nB,508002000,0,29000200,6\n"
                   "B,600001000,0,29100100,5\nB,601001000,0,29200100,5\n");
    // An empty object is enough, because the choice depends on whether a model is there. There are
    // none for the resource of Unmade, and no 2_9101_50_0 for the robe.
    for (const char* stem :
         {"2_9001_30_0", "2_9001_10_0", "2_9001_20_0", "2_9001_50_0", "2_9101_10_0", "2_9101_20_0"})
        Files::Replace(folder.Path() / "CharacterCleanArmor" / (std::string(stem) + ".object.json"), "{}");
    // The client's assets are unmounted so that their models cannot fill the gaps, and the
    // database is reset so that it reads the new rows.
    AssetStore::Unmount(Tests::Assets());
    AssetStore::Mount(folder.Path());
    ZoItemVisualDatabase::Reset();
    const Worn armour{1, 2, 3, 4, 5, 6, 7, 8};
    const struct {
        ZoCleanArmorMount::Costume costume;
        Worn shown;
    } cases[] = {
        {{.helmet = Helmet, .top = FamilyTop}, {Helmet, FamilyTop, 3, FamilyTop + 1000, 5, FamilyTop, 7, 8}},
        {{.top = Robe}, {1, Robe, 3, Robe, 5, 6, 7, 8}},
        {{.top = Unmade}, armour},
        {{.helmet = Helmet, .hideHelmet = true}, {0, 2, 3, 4, 5, 6, 7, 8}},
        {{.helmet = Helmet, .top = Robe, .hideCostume = true}, armour}};
    // FamilyTop has a row 1000 higher, which goes to place 3, and its boots model covers place 5.
    // Robe has no such row, so its own id stands in place 3, and place 5 keeps the 6. Hiding the
    // helmet empties place 0 even when a costume helmet is chosen.
    for (const auto& c : cases) EXPECT_EQ(ZoCleanArmorMount::AsShown(armour, c.costume, 1, 101), c.shown);
}

}  // namespace
}  // namespace ZoMobile
