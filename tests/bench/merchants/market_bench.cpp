#include <chrono>
#include <cstdio>

#include "engine/draw/camera.h"
#include "tests/windows/merchants/market_rig.h"
#include "windows/merchants/premium/store_window.h"
#include "windows/merchants/stalls/player_merchant_ui.h"

namespace ZoMobile {

/// Milliseconds of a frame, up to the finished lists of the canvases.
static double FrameCost(
    MarketTest& test, const std::function<void()>& step = [] {}) {
    constexpr int Count = 200;
    test.Frames(10);
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < Count; ++i) {
        step();
        test.Frames(1);
        for (Canvas* canvas : Canvas::InOrder()) canvas->Drawing();
    }
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() /
           Count;
}

TEST_F(MarketTest, AHundredStalls) {
    constexpr u16 First = 100, Stalls = 100;
    SceneObject& eye = SceneObject::Make("Camera");
    eye.SetTag("MainCamera");
    eye.Add<Camera>();
    Add<ZoPlayerMerchantUI>();
    for (u16 i = 0; i < Stalls; ++i) Appear(Player(First + i, Vec3(91 + i % 10 * 2, 10, 104 + i / 10 * 2)));
    float sway = 0;
    auto walk = [&] { eye.SetPosition({100 + std::sin(sway += 0.05f), 14, 90}); };
    walk();
    Frames(1500);
    const double crowd = FrameCost(*this, walk);
    for (u16 i = 0; i < Stalls; ++i)
        rig.Receive(WizMerchant, u8(7), u16(1), GameText{"Ucuz iksir ve ok"}, u16(First + i), u8(0), Potion);
    const double market = FrameCost(*this, walk);
    const auto signs = std::ranges::count_if(Named("ZoMerchantDisplays").Children(), &SceneObject::Active);
    std::printf("crowd %.3f ms, with %d signs in view %.3f ms (%+.0f %%)\n", crowd, int(signs), market,
                (market / crowd - 1) * 100);
}

TEST_F(MarketTest, AnOpenStore) {
    Add<ZoPowerUpStore>().Open();
    Offer(std::vector<u32>(20, 5));
    const double small = FrameCost(*this);
    Offer(std::vector<u32>(2000, 5));
    const double large = FrameCost(*this);
    std::printf("store: 20 entries %.4f ms, 2000 entries %.4f ms (%.2f times)\n", small, large,
                large / small);
}

}  // namespace ZoMobile
