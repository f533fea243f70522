#pragma once

#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/session_follower.h"
#include "engine/canvas/elements.h"
#include "session/social/chat.h"

namespace ZoMobile {

class LayoutView;
class MessagePopup;
class NoticePopup;

/// What the game itself tells the player: notices, offers of merchants, and what happens to the character.
/// Each client has a box beside its chat, which shows the latter; the other two open as a list.
class ZoInformationBox final : public SessionFollower {
public:
    /// Tells the current client's player, and lists it among the notices in a colour like 0xFF7070. Lost
    /// where there is no box yet.
    static void Write(std::string_view text, std::uint32_t color);
    /// What others may stand beside; null while the current client's box cannot be seen.
    static UiRect* VisibleArea();

    struct Line {
        std::string text;  ///< for labels with tags
        std::uint32_t color = 0xFFFFFF;
        Ref<Sprite> icon;
    };
    static constexpr std::size_t MostLines = 100;

    /// A text of several lines makes as many; the first one has the picture.
    void Add(std::string_view text, std::uint32_t color, InfoChannel channel, Ref<Sprite> icon = nullptr);
    /// The oldest first.
    const std::deque<Line>& Lines(InfoChannel channel) const { return lines_[static_cast<int>(channel)]; }

    /// While that panel is shown, the box stands at its right, as high and of its colour.
    void StandBeside(Ref<Image> panel) { neighbour_ = std::move(panel); }

    ZoInformationBox();
    ~ZoInformationBox() override;
    void OnCreated() override;
    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    struct Row {
        Ref<SceneObject> object;
        Ref<Image> icon;
        Ref<Label> text;
    };

    void Bind(TarrowOnlineSession& session) override;

    // The panel (information_panel.cpp).
    void Build();
    void BuildButtons(float scale);
    void AddRows(SceneObject& area, float scale);
    void ShowRows();
    void Scroll(int lines);
    void ShowTabs();
    void ToggleNotices(InfoChannel channel);

    // Where it stands (information_place.cpp).
    void Restore();
    void SavePlace() const;
    void KeepOnCanvas();
    void Move(Vec2 by);
    void Resize(Vec2 by);
    void Collapse(bool collapsed);
    bool Dock();

    std::deque<Line> lines_[3];
    bool unread_[3] = {};
    int scrolled_ = 0;  ///< lines between the newest one and the lowest row
    bool rowsChanged_ = false, blink_ = false;
    float nextBlink_ = 0;

    std::unique_ptr<LayoutView> view_;
    Ref<Image> surface_;
    std::vector<Ref<SceneObject>> ground_;  ///< until it has the neighbour's
    std::vector<Row> rows_;
    std::unique_ptr<NoticePopup> notices_;
    std::unique_ptr<MessagePopup> message_;

    Ref<Image> neighbour_;
    bool collapsed_ = false, docked_ = false, everDocked_ = false;
};

}  // namespace ZoMobile
