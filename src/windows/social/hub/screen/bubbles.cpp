/*
 * Turns the lines of a thread into list rows whose heights are known before they are drawn. Show
 * measures each line into sizes_ and reloads the list, which then takes heights from sizes_ and
 * contents from the binder that MakeRow returns. sizes_ runs parallel to the thread's Lines, so it
 * has to be rebuilt whenever they change.
 */
#include "windows/social/hub/screen/bubbles.h"

#include <fmt/core.h>

#include "windows/social/hub/widgets.h"
#include "windows/social/local_time.h"

namespace ZoMobile {

using namespace SocialHubUi;
namespace Skin = SocialHubSkin;

namespace {

constexpr float BubblePadX = 18, BubblePadY = 11, BubbleGap = 10, BubbleSide = 18, NoteSide = 30;
constexpr Writing BubbleWriting{
    .size = 26, .color = Skin::Body, .align = Corner::TopLeft, .wrap = true, .tags = true};

std::string BubbleText(const SocialPmLine& line) {
    return fmt::format("{}<size=17><color=#9A948A>   {}</color></size>", Clean(line.Text),
                       LocalTime::OfDay(line.Ticks));
}

}  // namespace

HubBubbles::HubBubbles(UiRect& page)
    : list_(
          page, "List", Place::Fill(0, 4, 0, 78), [this](UiRect& row) { return MakeRow(row); },
          [this](int index) { return sizes_[index].y + BubbleGap; }) {
    list_.StickOnResize = true;
    measure_ = &Text(page, "Measure", Place::Fill(), "", BubbleWriting);
    measure_->Owner().SetActive(false);
}

SocialHubList::Binder HubBubbles::MakeRow(UiRect& row) {
    row.Owner().SetName("Bubble");
    Ref<Image> back = &Box(row, "Back", {}, Skin::Round(16), Skin::Theirs);
    Ref<Label> body = &Text(*back, "Text", Place::Fill(BubblePadX, BubblePadY, BubblePadX - 4, BubblePadY),
                            "", BubbleWriting);
    Ref<Label> note = &Text(row, "Note", Place::Fill(NoteSide, 0, NoteSide, 0), "",
                            {.size = 20, .color = Skin::Bad, .align = Corner::Center, .wrap = true});
    return [=, this](int index) {
        // Lines can change before Show has measured again, so the index is held against both
        // vectors.
        if (index >= std::ssize(thread_->Lines) || index >= std::ssize(sizes_)) return;
        const SocialPmLine& line = thread_->Lines[index];
        back->Owner().SetActive(!line.Failed);
        note->Owner().SetActive(line.Failed);
        if (line.Failed) return note->SetText(line.Text);
        back->Rectangle().SetPlace(line.Outgoing
                                       ? Place::At(Corner::TopRight, {-BubbleSide, 0}, sizes_[index])
                                       : Place::At(Corner::TopLeft, {BubbleSide, 0}, sizes_[index]));
        back->SetColor(line.Outgoing ? Skin::Mine : Skin::Theirs);
        body->SetText(BubbleText(line));
    };
}

Vec2 HubBubbles::Measure(const SocialPmLine& line) const {
    measure_->SetText(line.Failed ? Clean(line.Text) : BubbleText(line));
    // A failure has no bubble, so only its height counts. The measuring label writes at 26 and the
    // note at 20, which the factor 0.8 roughly makes up for.
    if (line.Failed) return {0, measure_->HeightAt(width_ - 2 * NoteSide) * 0.8f + 8};
    // At a width of 500 the text may take 500 * 0.8 - 36 = 364; a text that needs 90 gets 92, and
    // its bubble is 128 wide. The label is 4 wider than inner because its right padding is 4
    // smaller, hence inner + 4 for the height.
    const float inner =
        std::min(std::max(120.0f, width_ * 0.8f - 2 * BubblePadX), measure_->PreferredWidth() + 2);
    return {inner + 2 * BubblePadX, measure_->HeightAt(inner + 4) + 2 * BubblePadY};
}

void HubBubbles::Show(const SocialHubStore::Thread& thread) {
    list_.Host().SetActive(thread != nullptr);
    if (!thread) return;
    const bool anew = thread != thread_ || std::abs(list_.Width() - width_) > 0.5f;
    if (!anew && thread->Revision == revision_) return;
    // Has to be asked before Reload, while the list still stands where the reader left it.
    const bool stick = anew || list_.AtBottom();
    thread_ = thread;
    width_ = list_.Width();
    revision_ = thread->Revision;
    sizes_.clear();
    for (const SocialPmLine& line : thread->Lines) sizes_.push_back(Measure(line));
    list_.Reload(static_cast<int>(sizes_.size()), stick);
}

void HubBubbles::Tick() {
    if (list_.Host().Active()) list_.Tick();
}

}  // namespace ZoMobile
