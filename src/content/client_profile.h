#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ZoMobile {

/// What depends on the client profile: server addresses, the scene of a zone, and where classic layouts lie.
class ZoClientProfile {
public:
    static constexpr std::string_view Name = "2383";
    static constexpr std::string_view UiRoot = "UI/ZO/";
    static constexpr std::string_view Ui1098Root = "UI/ZO1098/";
    static constexpr bool ClassicLoginUi = true;
    /// The other profile, which has a taskbar of its own, is never the one that runs; only tests switch it
    /// on.
    static inline bool Is1098 = false;

    /// While one lives, layouts below UiRoot are taken from Ui1098Root where that has them.
    class ClassicScope {
    public:
        ClassicScope() { ++classicDepth; }
        ~ClassicScope() { --classicDepth; }
        ClassicScope(const ClassicScope&) = delete;
    };
    [[nodiscard]] static ClassicScope ClassicUi() { return {}; }

    // A profile's own servers come before the given ones; the profile record stands in the deployment values.
    static std::string LoginIp(std::string_view fallback);
    static int LoginPort(int fallback);
    static std::string PatchBaseUrl(std::string_view fallback);
    static std::string WorldScene(int /*zone*/, std::string_view scene) { return std::string(scene); }

    /// The classic place of a layout, or nothing outside a classic scope and for other paths.
    static std::optional<std::string> OverridePath(std::string_view path);

private:
    static inline int classicDepth = 0;
};

}  // namespace ZoMobile
