/*
 * Shows name, level and experience of the own character on two bars and three texts. Bind looks up
 * the bars and listens to the session, both events end in Show, and OnFrame moves the bars on.
 */
#include "hud/classic/experience_1098.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "base/log.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

void Experience1098::Bind(const LayoutPart& bar, TarrowOnlineSession& session) {
    bar_ = bar;
    session_ = &session;
    percents_ = bar.Part("progress_exp").Picture(1);
    withinPercent_ = bar.Part("progress_Sexp").Picture(1);
    SelfFamily& self = session.Self();
    auto take = [this](const SelfPlayerInfo& info) { Show(info.Exp, info.MaxExp, info.Level); };
    Listen(self.OnSelfExpChanged,
           [this](std::int64_t now, std::int64_t most, std::uint8_t level) { Show(now, most, level); });
    Listen(self.OnSelfInfoReceived, take);  // it may come after the world
    // The data may have arrived before this call, and then no event would bring it.
    if (self.HasSelfInfo()) take(self.SelfInfo());
}

void Experience1098::Show(std::int64_t now, std::int64_t most, int level) {
    if (session_ && session_->Self().HasSelfInfo()) bar_.Text("text_Nick", session_->Self().SelfInfo().Name);
    // Level 0 leaves the old text standing, and a maximum below 1 leaves the bars and the
    // percentage.
    if (level) bar_.Text("text_Level", fmt::format("Level : {}", level));
    if (most < 1) return;
    const double percent = std::clamp(double(now) * 100 / double(most), 0.0, 100.0),
                 whole = std::floor(percent);
    // The first bar shows whole percents, the second the part of the current one: 12345 of 100000
    // is 12.345 percent, so they go to 0.12 and 0.345.
    percents_.Follow(float(whole / 100));
    withinPercent_.Follow(float(percent - whole));
    bar_.Text("str_exp", fmt::format("{:.2f}%", percent));
}

void Experience1098::OnFrame() {
    percents_.Tick(Clock::FrameTime());
    withinPercent_.Tick(Clock::FrameTime());
}

}  // namespace ZoMobile
