/*
 * Holds two windows of the information box: a scrolling list of one channel's lines, and a message
 * that may close by itself. Both fill their frame in a callback and touch their labels only once
 * the frame has been shown. The list reads its lines from the box at each Redraw and keeps just
 * the channel and the scroll offset. The message keeps its closing time, which takes effect only
 * when CloseInTime is called.
 */
#include "ui/information/information_popups.h"

#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "ui/information/information_box.h"
#include "ui/widgets/art_parts.h"
#include "ui/widgets/drag_relay.h"
#include "ui/widgets/long_text.h"

namespace ZoMobile {

// ---- Notices

static constexpr float RowHeight = 17;

/// Of the layout's texts and fields only the title is shown; the lines are made here.
static bool IsLeftOut(const ZoUif::Node& node) {
    const bool text = node.type == ZoUif::NodeType::String && !SameIgnoringCase(node.id, "txt_title");
    return text || node.type == ZoUif::NodeType::Edit;
}

NoticePopup::NoticePopup(const ZoInformationBox& box, std::function<void()> closed)
    : box_(box),
      closed_(std::move(closed)),
      frame_({.resource = "UI/ZO/re_notice_chat",
              .tag = "ZOMOBILE_INFOBOX_UIF",
              .style = LayoutStyle{.mayLackPictures = true, .skip = IsLeftOut},
              .fit =
                  [](UiRect& window, Vec2 room) {
                      // The 40 leaves a margin around the window. One of 360 by 260 in a room of
                      // 800 by 600 could grow to 2 and is held at 1.4; below 0.65 it does not
                      // shrink, even if it then fills more than the room.
                      const Vec2 most = room / (window.Size() + 40.0f);
                      window.SetScale(Clamp(std::min(most.x, most.y), 0.65f, 1.4f));
                  }},
             [this](LayoutView& view) { Build(view); }) {}

void NoticePopup::Build(LayoutView& view) {
    view.Root().Owner().Add<DragRelay>().Dragged = [&root = view.Root()](Vec2 moved) {
        root.SetPosition(root.Position() + moved);
    };
    view.Click("btn_close", [this] { Close(); });
    auto scroll = [this](int lines) {
        return [this, lines] {
            // May go past either end; Redraw brings it back.
            scrolled_ += lines;
            Redraw();
        };
    };
    view.Click("btn_scr_up_id", scroll(3));
    view.Click("btn_scr_down_id", scroll(-3));

    Restyle(view.Get<Label>("txt_title"), [](TextStyle& style) {
        style.align = Corner::Center;
        style.size = std::max(style.size, 12.0f);
    });
    // The labels of an earlier view must not stay in the list. If the layout has no element for
    // the lines, it remains empty and Redraw does nothing.
    rows_.clear();
    SceneObject* list = view.Element("txt_merchant");
    if (!list) return;
    list->GetOrAdd<Clip>();
    // A list 200 high gets 11 rows, and even a very low one gets 1.
    const int count = std::max(1, static_cast<int>(UiRect::Of(*list)->Height() / RowHeight));
    for (int i = 0; i < count; ++i)
        rows_.push_back(&AddLabel(*list, "NoticeLine_" + std::to_string(i),
                                  Place::Row(RowHeight * static_cast<float>(i), RowHeight), "",
                                  {.size = 13, .align = Corner::Left, .tags = true}));
}

bool NoticePopup::Open(InfoChannel channel) {
    // On failure the former channel and offset stay as they were.
    if (!frame_.Show()) return false;
    channel_ = channel;
    scrolled_ = 0;
    frame_.View()->Text("txt_title", channel == InfoChannel::Merchant ? "Merchant Notice" : "Recent Notice");
    Redraw();
    return true;
}

void NoticePopup::Close() {
    // Hidden before the callback, which asks Channel what is open and must find nothing.
    frame_.Hide();
    closed_();
}

std::optional<InfoChannel> NoticePopup::Channel() const {
    return frame_.Visible() ? std::optional(channel_) : std::nullopt;
}

void NoticePopup::Redraw() {
    if (rows_.empty()) return;
    const auto& lines = box_.Lines(channel_);
    const int count = static_cast<int>(lines.size()), rows = static_cast<int>(rows_.size());
    auto text = [&](int line) { return lines[static_cast<std::size_t>(line)].text; };
    // A long line takes several rows.
    auto height = [&](const std::string& line) {
        // Measured with the style and width of the first row, which stands for all of them. An
        // empty text still counts as one row.
        const Label& row = *rows_[0];
        return std::max(
            1, static_cast<int>(LayOutText(line, row.Style(), {row.Rectangle().Width(), 0}).lines.size()));
    };
    int last = 0;  // so many of the oldest are seen at the end
    for (int room = rows; last < count && (room -= height(text(last))) >= 0;) ++last;
    // At least one is counted, so that an oldest line higher than the whole list can still be
    // reached.
    scrolled_ = Clamp(scrolled_, 0, std::max(0, count - std::max(last, 1)));
    int top = 0;
    for (int i = 0; i < rows; ++i) {
        // The newest line comes first, with older ones below it.
        const int number = count - 1 - i - scrolled_;
        Label& row = *rows_[static_cast<std::size_t>(i)];
        row.SetColor(channel_ == InfoChannel::Merchant ? Rgb(0xC6C6FB) : Rgb(0xFFFF00));
        // Labels beyond the oldest line or below the full list are emptied, or they would keep
        // their former text.
        row.SetText(number < 0 || top >= rows ? "" : text(number));
        const int taken = height(row.Text());
        row.Rectangle().SetPlace(
            Place::Row(RowHeight * static_cast<float>(top), RowHeight * static_cast<float>(taken)));
        top += taken;
    }
}

// ---- Messages

MessagePopup::MessagePopup(float scale)
    : frame_({.size = Vec2(360, 190) * scale}, [this, scale](LayoutView& view) {
          // Runs when the frame makes its view, so title_ and text_ are set before Show writes to
          // them.
          view.Object()->SetName("ZoMessageBox");
          view.Object()->Get<Image>()->SetColor({0.08f, 0.06f, 0.04f, 0.94f});
          auto style = [scale](float size, Color color) {
              return TextStyle{.size = RoundEven(scale * size), .color = color, .align = Corner::Center};
          };
          auto strip = [](float low, float high) {
              return Place::Between({0, low}, {1, high}, {10, 0}, {-10, 0});
          };
          title_ = &AddLabel(view.Root(), "Title", strip(0.78f, 1), "", style(14, Rgb(0xFFD678)));
          text_ = &AddLabel(view.Root(), "Text", strip(0.28f, 0.8f), "", style(12, Color(1)));
          AddButton(view.Root(), "Ok", Place::Between({0.35f, 0.05f}, {0.65f, 0.24f}),
                    {.color = {0.32f, 0.22f, 0.1f, 1}}, "Tamam", style(13, Color(1)),
                    [this] { frame_.Hide(); });
      }) {}

void MessagePopup::Show(const std::string& title, const std::string& text, std::uint8_t seconds) {
    if (!frame_.Show()) return;
    title_->SetText(title);
    ShowLongText(text_.Get(), text);
    // Replaces the time of the message before, so a new one is not closed by the old one's limit.
    closesAt_ = seconds > 0 ? Clock::UnscaledTime() + seconds : 0;
}

void MessagePopup::CloseInTime() {
    // Does nothing for a message without a limit. The time is cleared first, so that each limit
    // hides the window once.
    if (closesAt_ > 0 && Clock::UnscaledTime() >= closesAt_) {
        closesAt_ = 0;
        frame_.Hide();
    }
}

}  // namespace ZoMobile
