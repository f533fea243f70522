/*
 * Collects what the game tells the player, by channel, and keeps the box up to date. Lines come
 * from the session's chat events or from Write, and both ways end in Add, which stores them and
 * notes what must be redrawn. OnAfterAnimation then does the work of each frame: docking, timing
 * out the message, new rows and blinking tabs.
 */
#include "ui/information/information_box.h"

#include "base/clock.h"
#include "base/text.h"
#include "core/client_instance.h"
#include "ui/information/information_feed.h"
#include "ui/information/information_popups.h"
#include "ui/layout/layout_view.h"
#include "ui/marks.h"
#include "ui/taskbar.h"

namespace ZoMobile {

// Both stand here because the unique_ptr members need the complete view and popup types, which the
// header only declares.
ZoInformationBox::ZoInformationBox() = default;
ZoInformationBox::~ZoInformationBox() = default;

void ZoInformationBox::Write(std::string_view text, std::uint32_t color) {
    auto* box = ZoClientInstance<ZoInformationBox>::Current();
    if (!box) return;
    box->Add(text, color, InfoChannel::Notice);
    ZoTaskbar::Notify(std::string(text));
}

void ZoInformationBox::OnCreated() {
    Build();
    Owner().GetOrAdd<InformationFeed>();
}

void ZoInformationBox::Bind(TarrowOnlineSession& session) {
    Listen(session.Chat().OnInfoMessage, [this](const std::string& text, std::uint32_t color,
                                                InfoChannel channel) { Add(text, color, channel); });
    Listen(session.Chat().OnTold, [](const std::string& text) { ZoTaskbar::Notify(text); });
    Listen(session.Chat().OnMessageBox,
           [this](const std::string& title, const std::string& text, std::uint8_t seconds) {
               if (message_) message_->Show(title, text, seconds);
           });
}

void ZoInformationBox::Add(std::string_view text, std::uint32_t color, InfoChannel channel,
                           Ref<Sprite> icon) {
    const auto number = static_cast<std::size_t>(channel);
    if (text.empty() || number >= std::size(lines_)) return;
    auto& lines = lines_[number];
    for (std::string_view line : Split(text, '\n')) {
        if (HasMarks(line))
            lines.push_back({OwnMarks(line), 0xFFFFFF, icon});
        else if (!line.empty())
            lines.push_back({Replaced(std::string(line), "<", "< "), color & 0xFFFFFF, icon});
        icon = nullptr;
        // Each pass adds at most one line, so dropping one keeps the limit.
        if (lines.size() > MostLines) lines.pop_front();
    }
    const bool listed = notices_ && notices_->Channel();
    if (channel != InfoChannel::Information) {
        unread_[number] |= !listed;
        ShowTabs();
    } else {
        // Who reads older lines keeps them in sight.
        if (scrolled_ > 0) ++scrolled_;
        // Only noted here, so that many lines in one frame cause a single ShowRows.
        rowsChanged_ = true;
    }
    if (listed && notices_->Channel() == channel) notices_->Redraw();
}

void ZoInformationBox::OnAfterAnimation() {
    if (!view_) return;
    constexpr float HalfSecond = 0.5f;
    docked_ = Dock();
    message_->CloseInTime();
    if (std::exchange(rowsChanged_, false)) ShowRows();
    // The tabs change every half second while either channel has something unread.
    if ((unread_[0] || unread_[1]) && Clock::UnscaledTime() >= nextBlink_) {
        blink_ = !blink_;
        nextBlink_ = Clock::UnscaledTime() + HalfSecond;
        ShowTabs();
    }
}

// Once view_ is null, OnAfterAnimation returns at once, before it would use message_.
void ZoInformationBox::OnDestroyed() {
    notices_ = nullptr;
    message_ = nullptr;
    view_ = nullptr;
}

}  // namespace ZoMobile
