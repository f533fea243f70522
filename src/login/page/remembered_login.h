#pragma once

#include <string>

namespace ZoMobile {

/// Keeps the last accepted account, and its password as only this installation can read it, for the next
/// start.
class ZoRememberedLogin {
public:
    static bool IsEnabled();
    static std::string Account();
    /// Empty when there is none, or it was altered or comes from another device.
    static std::string Password();

    /// Throws when the password cannot be kept safely; nothing is changed then.
    static void Save(const std::string& account, const std::string& password);
    static void Clear();
};

}  // namespace ZoMobile
