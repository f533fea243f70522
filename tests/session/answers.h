#pragma once

#include <deque>

#include "session/entry/heartbeat.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

/// Answers that do not name their question, as a line may bring them: soon, after the player has lost
/// patience, twice, not at all (as the server never heard the first request), or after the next question was
/// asked.
enum class Line { Good, Late, Doubled, Missing, Crossed };

/// The player asks twice over such a line. A `Talk` has its rig and
///   void Ask(int which)                                           what the player does, 0 and then 1;
///   std::vector<WirePacket> Serve(u8 opcode, ByteReader request)  what the server does, and answers;
///   auto Shown(), Done()                                          what the client shows, and what is true.
template <class Talk>
void AskTwice(Line line) {
    Talk talk;
    const double delay = line == Line::Late ? 9 : 0.3;
    std::deque<std::pair<double, WirePacket>> coming;
    double now = 0;
    int requests = 0;
    auto pass = [&](double seconds) {
        for (const double end = now + seconds; now < end; now += 0.1) {
            talk.rig.Pump(0.1);
            if constexpr (requires { talk.Frames(1, 0); }) talk.Frames(1, 0);  // a window's
            for (const WirePacket& request : talk.rig.Sent()) {
                if (request.opcode == WizPing) coming.emplace_back(now + delay, request);
                if (request.opcode == WizPing || request.opcode == WizSpeedCheck) continue;
                if (++requests > 1 || line != Line::Missing)
                    for (const WirePacket& answer : talk.Serve(request.opcode, ByteReader(request.payload)))
                        coming.insert(coming.end(), line == Line::Doubled ? 2 : 1, {now + delay, answer});
            }
            for (; !coming.empty() && coming.front().first <= now; coming.pop_front())
                talk.rig.Receive(coming.front().second);
        }
    };
    talk.rig.Receive(WizPing);
    talk.rig->Heartbeat().Restart();
    talk.rig.Sent();
    talk.Ask(0);
    pass(line == Line::Crossed ? 0.1 : 8.5);
    talk.Ask(1);
    pass(30);
    EXPECT_GT(requests, 0) << "nothing was asked";
    EXPECT_EQ(talk.Shown(), talk.Done());
}

/// Each room lists its own: using Talks = testing::Types<…>; INSTANTIATE_TYPED_TEST_SUITE_P(Items, Answers,
/// Talks);
template <class Talk>
struct Answers : testing::Test {};
TYPED_TEST_SUITE_P(Answers);
TYPED_TEST_P(Answers, FindTheirQuestions) {
    for (const Line line : {Line::Good, Line::Late, Line::Doubled, Line::Missing, Line::Crossed}) {
        SCOPED_TRACE(testing::Message() << "line " << int(line));
        AskTwice<TypeParam>(line);
    }
}
REGISTER_TYPED_TEST_SUITE_P(Answers, FindTheirQuestions);

}  // namespace ZoMobile
