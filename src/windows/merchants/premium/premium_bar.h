#pragma once

#include "core/session_follower.h"
#include "engine/canvas/elements.h"

namespace ZoMobile {

/// The column in the upper right corner: the premium in use, the clan's premium and the server's event notes.
class ZoPremiumBar final : public SessionFollower {
public:
    void OnFrame() override;
    void OnDestroyed() override;

private:
    struct Look {
        Ref<Sprite> normal, down;
        Color plain;
    };
    struct Bar {
        Ref<Image> face;
        Ref<Label> label;
        void Put(float top) const;
    };
    struct Row : Bar {
        std::uint8_t type = 0;
        int hours = -1;  ///< below 0: not owned
    };
    struct Note : Bar {
        Ref<Button> fold;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    bool Build();
    Bar MakeBar(Parent parent, std::string name, const Look& look, float size, std::function<void()> tap);
    Note MakeNote(std::size_t index);

    void Refresh();
    /// Each takes the top of what it shows, and gives its bottom.
    float ShowContent(const std::string& text, float top);
    float ShowNotes(float top);
    void FillRows();
    int HoursLeft(int hours) const;
    int ClanMinutesLeft() const;

    void SetOpen(bool open);
    void Unfold(std::string title);
    void Pick(std::size_t row);

    void PlaceColumn();
    /// Its right and upper margin, where the quick bar of the automatic hunt stands in the corner too.
    Vec2 BelowGenie(Vec2 margins) const;
    void ApplyViewport();
    void ScanHotbar();

    Ref<UiRect> column_, switchBox_;
    Ref<ScrollView> scroll_;
    Ref<Label> content_, tip_;
    Look noteLook_;
    Bar premium_, clan_;
    std::array<Row, 6> rows_;
    std::vector<Note> notes_;
    std::optional<std::string> openNote_;
    std::optional<std::uint8_t> tipType_;  ///< whose tip is shown
    std::optional<Rect> hotbar_;           ///< in pixels
    bool open_ = false, capeFolded_ = false;
    float listHeight_ = 0, nextRefresh_ = 0, nextHotbarScan_ = 0;
};

}  // namespace ZoMobile
