#pragma once

#include "session/one_request.h"
#include "session/social/chat_rooms.h"
#include "ui/widgets/changing_spot.h"
#include "ui/window.h"
#include "windows/social/text_row.h"

namespace ZoMobile {

/// The list of chat rooms, with its dialogs: a password, a new room, the members. What is said in a room goes
/// through the chat.
class ZoChatRoomWindow final : public ZoWindow {
public:
    ZoChatRoomWindow();
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void OnOpened() override;
    void OnClosed() override;

    int CurrentRoom() const;
    std::vector<const ChatRoomInfo*> VisibleRooms() const;
    void Refresh();
    void Draw();
    void Scroll(int rows);
    void Search();

    /// The way into a room or out of it is asked for.
    bool OnTheWay() const;
    void Join();
    void Enter(const std::string& password);
    void Leave();
    void BuildPassword(LayoutView& view);
    void Joined(std::uint8_t result);

    void BuildForm(LayoutView& view);
    void OpenForm();
    void UpdateForm(const LayoutView& view) const;
    void Create(const LayoutView& view);

    void BuildMembers(LayoutView& view);
    void ShowMembers(const std::string& title, int current, int most,
                     const std::vector<ChatRoomMember>& members);

    std::vector<ChatRoomInfo> rooms_;
    std::vector<TextRow> rows_;
    std::string filter_;
    int selected_ = -1;  ///< the server's index of the room, which holds while others come and go
    int scroll_ = 0;
    float nextRefresh_ = 0;
    std::uint16_t joining_ = 0;
    OneRequest way_;
    ChangingSpot joinOrLeave_;
    bool privateRoom_ = false;
    int maxChoice_ = 0;
    WindowFrame password_, form_, members_;
};

}  // namespace ZoMobile
