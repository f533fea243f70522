/*
 * Checks what a Ref reads once its object is gone, and how long an asset lives. Priest counts its
 * living instances in a variable of the test, so destruction shows without touching a dead object.
 */
#include "base/object.h"

#include <gtest/gtest.h>

namespace ZoMobile {

namespace {
struct Healer {
    virtual ~Healer() = default;
    virtual int Power() = 0;
};
struct Priest : Object, Healer {
    explicit Priest(int& living) : living(living) { ++living; }
    ~Priest() override { --living; }
    int Power() override { return 7; }
    int& living;
};
}  // namespace

TEST(Ref, ReadsAsNoneAfterDestructionAlsoThroughAnInterface) {
    int living = 0;
    auto* priest = new Priest(living);
    Ref<Priest> one = priest;
    Ref<Healer> healer = one;
    auto id = one.Id();
    EXPECT_EQ(healer->Power(), 7);
    delete priest;
    EXPECT_FALSE(one);
    EXPECT_FALSE(healer);
    EXPECT_EQ(healer, nullptr);
    EXPECT_EQ(one.Id(), id);
    EXPECT_THROW(healer->Power(), DeadReference);
}

TEST(Ref, AssetsLiveAsLongAsSomebodyHoldsThemOrUntilTheyAreDestroyed) {
    int living = 0;
    {
        Ref<Priest> first = MakeAsset<Priest>(living);
        Ref<Healer> second = first;
        // Now second alone holds the asset, through another type, so living stays 1 until the
        // block ends.
        first = nullptr;
        EXPECT_EQ(living, 1);
    }
    EXPECT_EQ(living, 0);
    Ref<Priest> first = MakeAsset<Priest>(living);
    Ref<Priest> second = first;
    // Destroys at once, although first and second still refer to the asset.
    DestroyAsset(first);
    EXPECT_EQ(living, 0);
    EXPECT_FALSE(second);
}

}  // namespace ZoMobile
