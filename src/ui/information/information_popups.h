#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "session/social/chat.h"
#include "ui/window_frame.h"

namespace ZoMobile {

class ZoInformationBox;

/// The notices, or the offers of merchants, as a list with the newest on top.
class NoticePopup {
public:
    NoticePopup(const ZoInformationBox& box, std::function<void()> closed);

    /// False when it cannot be shown.
    bool Open(InfoChannel channel);
    void Close();
    /// What is shown; none while it is closed.
    std::optional<InfoChannel> Channel() const;
    void Redraw();

private:
    void Build(LayoutView& view);

    const ZoInformationBox& box_;
    std::function<void()> closed_;
    WindowFrame frame_;
    std::vector<Ref<Label>> rows_;
    InfoChannel channel_ = InfoChannel::Notice;
    int scrolled_ = 0;
};

/// A message that the server wants to be read. A new one takes its place.
class MessagePopup {
public:
    /// As large as the information box makes its texts.
    explicit MessagePopup(float scale);

    /// For so many seconds; 0 leaves it until it is answered.
    void Show(const std::string& title, const std::string& text, std::uint8_t seconds);
    void CloseInTime();

private:
    WindowFrame frame_;
    Ref<Label> title_, text_;
    float closesAt_ = 0;  ///< 0 for never
};

}  // namespace ZoMobile
