/*
 * Loads the navigation meshes packed with the zones and asks them for ways between known places,
 * to see that fences, walls and gaps are where a walker meets them. WaysOf fetches the bytes of a
 * zone, NavigationMesh::Read turns them into a mesh, and Between snaps two positions to it before
 * searching. The last test feeds the reader damaged bytes.
 */
#include <gtest/gtest.h>

#include "base/errors.h"
#include "engine/assets/asset_store.h"
#include "engine/physics/navigation.h"
#include "tests/folders.h"

// The ways of the packed zones, on which a hunter walks.

namespace ZoMobile {
namespace {

// The store is mounted just for this read and reset afterwards, so no test inherits it. A missing
// file throws from value() and fails the test that asked.
Bytes WaysOf(const std::string& zone) {
    AssetStore::Mount(Tests::Assets());
    Bytes file = AssetStore::ReadFile("Zones/World_" + zone + "/ways.ways").value();
    AssetStore::Reset();
    return file;
}

// Empty if either end has no walkable ground within 3, or if no way is found. A way that stops
// short is still returned, so callers must look at complete as well.
std::optional<Way> Between(const NavigationMesh& ways, Vec3 from, Vec3 to) {
    const auto start = ways.NearestPoint(from, 3), end = ways.NearestPoint(to, 3);
    return start && end ? ways.FindWay(*start, *end) : std::nullopt;
}

TEST(Ways, LeadStraightThroughTheOpenAndRoundAFence) {
    const NavigationMesh town(NavigationMesh::Read(WaysOf("Havelmere_Mobile")));
    const auto road = Between(town, {817, 5, 440}, {816, 5, 390}),
               round = Between(town, {818, 5, 421}, {830, 5, 421});
    ASSERT_TRUE(road && road->complete && round && round->complete);
    // Two corners are just start and end, a straight line. The second way would be straight too,
    // along z 421, but has to swing beyond z 430 to pass the fence.
    EXPECT_EQ(road->corners.size(), 2u);
    EXPECT_TRUE(std::ranges::any_of(round->corners, [](Vec3 corner) { return corner.z > 430; }));
    // The ground here is near height 5, so a point at 50 is out of reach: height counts in the
    // distance.
    EXPECT_FALSE(town.NearestPoint({817, 50, 440}, 2));
}

TEST(Ways, AFenceOnASlopeIsGoneRoundAtItsEnd) {
    const NavigationMesh town(NavigationMesh::Read(WaysOf("Havelmere_Mobile")));
    const auto round = Between(town, {829, 6, 415}, {815, 5, 415});
    ASSERT_TRUE(round && round->complete);
    // The fence is crossed near x 822. A corner at, say, x 821 and z 415 would mean that the way
    // slips through it instead of passing an end.
    EXPECT_TRUE(std::ranges::none_of(round->corners, [](Vec3 corner) {
        return std::abs(corner.x - 822) < 2 && corner.z > 402 && corner.z < 430;
    }));
}

TEST(Ways, ThePathsIntoTheFieldsAreNotFencedOff) {
    const NavigationMesh town(NavigationMesh::Read(WaysOf("Havelmere_Mobile")));
    for (const auto& path :
         {Between(town, {815, 5, 392}, {802, 5, 392}), Between(town, {817, 5, 398}, {830, 5, 397.5f})}) {
        ASSERT_TRUE(path && path->complete);
        EXPECT_EQ(path->corners.size(), 2u);
    }
}

TEST(Ways, EndAtAWallWithoutAGate) {
    const NavigationMesh room(NavigationMesh::Read(WaysOf("MonsterStone_Zone81")));
    const auto inside = room.NearestPoint({64, 0, 64}, 20), outside = room.NearestPoint({64, 0, 15}, 20);
    ASSERT_TRUE(inside && outside);
    // Both points have ground, and the search does give a way, but one that ends before the goal.
    EXPECT_FALSE(room.FindWay(*inside, *outside).value().complete);
}

TEST(Ways, OfTheWarZoneKnowWhatIsStreamed) {
    const NavigationMesh zone(NavigationMesh::Read(WaysOf("Grestan_Zone71_Streamed")));
    const auto acrossTheMiddle = Between(zone, {980, 9, 1000}, {1020, 9, 1000});
    ASSERT_TRUE(acrossTheMiddle && acrossTheMiddle->complete);
    // More than two corners: the straight line along z 1000 is blocked by something, and the way
    // bends round it.
    EXPECT_GT(acrossTheMiddle->corners.size(), 2u);
}

TEST(Ways, ABrokenFileIsRefusedOrHarmless) {
    const Bytes whole = WaysOf("MonsterStone_Zone81");
    EXPECT_THROW(NavigationMesh::Read(ByteSpan(whole).first(whole.size() - 3)), ShortRead);
    // Steps of 7 share no factor with 4 or 8, so the damage falls on each byte position of such
    // words in turn. A refusal by runtime_error or a mesh that can be searched are both fine; a
    // crash, a hang or another exception is not.
    for (std::size_t at = 0; at < whole.size(); at += 7) {
        Bytes broken = whole;
        broken[at] ^= 0x5A;
        try {
            const NavigationMesh room(NavigationMesh::Read(broken));
            const auto from = room.NearestPoint({10, 0, 10}, 20), to = room.NearestPoint({115, 0, 115}, 20);
            if (from && to) room.FindWay(*from, *to);
        } catch (const std::runtime_error&) {
        }
    }
}

}  // namespace
}  // namespace ZoMobile
