#pragma once

#include <memory>
#include <string_view>

#include "engine/scene/component.h"

namespace ZoMobile {

class HubPanel;
class SocialHubManager;
class SocialHubStore;

/// The screen of the social hub: one for the process, over the world of the client in front. It is there
/// while that client is in the world and nothing is being loaded.
class SocialHubView final : public Component {
public:
    static bool Available();
    /// Null unless it is available.
    static SocialHubStore* HubStore();
    /// Whether the hub has taken it on, even if it then tells why there can be no such thread.
    static bool OpenPm(std::string_view name);
    static bool OpenInbox();

    SocialHubView();
    ~SocialHubView() override;
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    /// Made when it is first opened.
    HubPanel& Panel();

    static inline Ref<SocialHubView> current;
    Ref<SocialHubManager> manager_;
    std::unique_ptr<HubPanel> panel_;
    bool shown_ = false;
};

}  // namespace ZoMobile
