#pragma once

#include "engine/platform/device.h"

namespace ZoMobile {
inline namespace Engine {

/// What SDL can do on every system, in place of the plain answers. It is all that a desktop needs; a phone's
/// shell derives from it.
class SystemDevice : public Device {
public:
    /// What `reachability` says, as long as any interface leads out of the machine.
    Reachability Network() const override;
    std::filesystem::path AssetFolder() const override;
    std::filesystem::path DataFolder() const override;
    std::optional<std::string> DeploymentText() const override;
    std::string Clipboard() override;
    void SetClipboard(const std::string& text) override;
    void ShowKeyboard(bool shown) override;
    void KeepAwake(bool awake) override;

protected:
    bool Browse(const std::string& address) override;
};

}  // namespace Engine
}  // namespace ZoMobile
