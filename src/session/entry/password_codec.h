#pragma once

#include <string>
#include <string_view>

namespace ZoMobile {

/// The form in which the servers take a password: seven letters for every four. Its two keys are
/// deployment values (section "password").
struct PcPasswordCodec {
    static constexpr std::string_view Alphabet = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    static std::string Encode(std::string_view password);
};

}  // namespace ZoMobile
