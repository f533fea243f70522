#pragma once

#include "windows/character/pages/tab_page.h"

namespace ZoMobile {

struct FriendInfo;

/// The friends, and who of them is there; asked for again every ten seconds while the page is seen.
class ZoFriendWindow final : public ZoCharacterTabPage {
public:
    ZoFriendWindow();
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Built(LayoutView& view) override;
    void Opened() override { Poll(); }
    void Refresh() override;

    void Poll();
    std::span<const FriendInfo> List() const;
    /// A button for the selected friend.
    void ForSelected(std::string_view id, std::function<void(const FriendInfo&)> action);
    void AddFriend();
    void OpenNamePrompt();

    std::vector<LayoutPart> rows_;
    std::string selectedName_;
    int scroll_ = 0;
    float nextPoll_ = 0;
    Ref<SceneObject> prompt_;
};

}  // namespace ZoMobile
