#pragma once

#include <functional>
#include <vector>

#include "engine/canvas/elements.h"
#include "windows/social/overlay/conversation.h"
#include "windows/social/overlay/whisper_art.h"

namespace ZoMobile {

/// A small row for each conversation that waits. They can be dragged anywhere, but beside the hub they stand
/// side by side on chat and information box.
class PmInbox {
public:
    struct Entry {
        const Conversation* conversation;
        int count;
    };
    PmInbox(Canvas& canvas, float scale, std::function<void(const std::string&)> open);
    ~PmInbox();

    /// Without entries it is hidden.
    void Show(const std::vector<Entry>& entries, bool lit);
    void Blink(bool lit);
    void Settle();

private:
    struct Row {
        Ref<Image> face, symbol;
        Ref<Label> name, count;
        int frame = 0;
        bool unread = false;
    };
    Row MakeRow(std::size_t index);
    float HeightIn(int columns) const;
    void LayOut(int columns);

    float scale_;
    std::function<void(const std::string&)> open_;
    WhisperArt::Frames normalFrames_, onFrames_;
    Ref<Sprite> openSprite_;
    Ref<UiRect> root_;
    Ref<ScrollView> list_;
    std::vector<Row> rows_;
    int shown_ = 0;
    Vec2 dockedAt_{0};
    bool docked_ = false;
};

}  // namespace ZoMobile
