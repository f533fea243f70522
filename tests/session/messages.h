#pragma once

#include <fmt/ranges.h>

#include "tests/session/self/character_test.h"

namespace ZoMobile {

/// A message as a table spells it: bytes in hexadecimal, w300 and d-1 for numbers of 16 and 32 bits, a'Av'
/// and t'Av' for texts after a length of 8 and 16 bits, r'Av' for one without.
Bytes Spelled(std::string_view message);

/// The fields of an event or a record: "3,Marisk,true".
template <class... Values>
std::string Fields(const Values&... values) {
    return fmt::format("{}", fmt::join(std::make_tuple(values...), ","));
}

/// Says what the server says, and writes down what is told of it. Tables put the byte 0xF0 into texts: game
/// text has it for "ğ", Latin-1 for "ð".
struct MessagesTest : CharacterTest {
    struct Case {
        u8 opcode;
        const char *message, *told;
    };

    /// From now on the event is told, with its fields or with what `text` makes of them.
    template <class... Args>
    void Tell(const char* name, Event<Args...>& event) {
        Tell(name, event, [](const auto&... args) { return Fields(args...); });
    }
    template <class... Args, class Text>
    void Tell(const char* name, Event<Args...>& event, Text text) {
        event.Subscribe([this, name, text](Args... args) {
            const std::string fields = fmt::format("{}", text(args...));
            told += (told.empty() ? "" : "; ") + (name + (fields.empty() ? "" : " " + fields));
        });
    }
    /// Each message arrives, and tells just this.
    void Check(std::initializer_list<Case> cases) {
        for (const Case& c : cases) {
            rig.Receive({c.opcode, Spelled(c.message)});
            EXPECT_EQ(std::exchange(told, ""), c.told) << fmt::format("{:02X} {}", c.opcode, c.message);
        }
    }
    /// What has gone out since the last time, each with its opcode first.
    void ExpectSent(std::initializer_list<const char*> messages) {
        std::vector<WirePacket> expected;
        for (const char* message : messages) {
            const Bytes bytes = Spelled(message);
            expected.push_back({bytes[0], Bytes(bytes.begin() + 1, bytes.end())});
        }
        EXPECT_EQ(rig.Sent(), expected);
    }

    std::string told;
};

}  // namespace ZoMobile
