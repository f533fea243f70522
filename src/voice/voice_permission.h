#pragma once

#include <functional>

namespace ZoMobile {

/// The system's leave to record.
class PartyVoicePermissionManager {
public:
    static bool HasMicrophone();
    /// The last answer was a refusal.
    static bool Denied();
    /// `done` is called at once when it is granted already, and never when the system does not answer.
    static void Request(std::function<void(bool granted)> done);
    static void OpenAppSettings();
};

}  // namespace ZoMobile
