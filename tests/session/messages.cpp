/*
 * Turns a spelled message into its bytes, one word or quoted text at a time, and cuts each from
 * the front until nothing is left.
 */
#include "tests/session/messages.h"

#include <charconv>

namespace ZoMobile {

Bytes Spelled(std::string_view message) {
    ZoByteBuffer out;
    while (!message.empty()) {
        const char form = message[0];
        if (message.size() > 1 && message[1] == '\'') {
            // A text ends at the next quote, so it cannot contain one.
            const std::string_view text = message.substr(2, message.find('\'', 2) - 2);
            if (form == 'a') out.Write(static_cast<u8>(text.size()));
            if (form == 't') out.Write(static_cast<u16>(text.size()));
            out.Append(AsBytes(text));
            message.remove_prefix(text.size() + 3);
        } else {
            const std::string_view word = message.substr(0, message.find(' '));
            const bool number = form == 'w' || form == 'd';
            i64 value = 0;
            // Numbers skip their letter and are decimal, the rest is hexadecimal. A byte such as
            // D1 needs its capital, as d1 would be the 32-bit number 1.
            std::from_chars(word.data() + number, word.data() + word.size(), value, number ? 10 : 16);
            if (form == 'w')
                out.Write(static_cast<u16>(value));
            else if (form == 'd')
                out.Write(static_cast<u32>(value));
            else
                out.Write(static_cast<u8>(value));
            message.remove_prefix(word.size());
        }
        if (message.starts_with(' ')) message.remove_prefix(1);
    }
    return Bytes(out.View().begin(), out.View().end());
}

}  // namespace ZoMobile
