#pragma once

#include <functional>
#include <string>

#include "base/async/routine.h"

namespace ZoMobile {

/// Finds out, after a login that could not connect, which ports of which server the player's network lets
/// through.
class ZoConnectionProbe {
public:
    /// Hands a short report to `done`, and leaves it in the log and in netprobe.txt. Ends at once while
    /// another one runs.
    static Routine Run(std::string loginHost, std::function<void(const std::string&)> done);

    /// A line of the report. Waits for the answer, so it is called on threads of its own.
    static std::string Probe(const std::string& label, const std::string& host, int port);
};

}  // namespace ZoMobile
