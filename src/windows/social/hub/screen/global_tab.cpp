/*
 * Shows the global chat as a list of rows of varying height. Refresh compares the store's epoch
 * and revision and the list's width with what was last drawn, and reloads only on a difference;
 * the list calls back into Measure for heights and into the binder of MakeRow for contents. Tick
 * looks after the button that counts unseen lines, and ToNewest clears that count.
 */
#include "windows/social/hub/screen/global_tab.h"

#include <algorithm>

#include "windows/social/hub/screen/sheets.h"
#include "windows/social/hub/widgets.h"
#include "windows/social/local_time.h"

namespace ZoMobile {

using namespace SocialHubUi;
namespace Skin = SocialHubSkin;

namespace {

constexpr float LinePad = 9, LineSide = 24;
constexpr Writing LineWriting{
    .size = 26, .color = Skin::Body, .align = Corner::TopLeft, .wrap = true, .tags = true};
constexpr Color OwnTint{0.89f, 0.70f, 0.25f, 0.085f}, GmTint{0.90f, 0.25f, 0.18f, 0.10f};
// Limits the cache of heights. Once past it, Refresh empties the whole map and the heights are
// measured anew when asked for.
constexpr std::size_t MostHeights = 600;

}  // namespace

HubGlobalTab::HubGlobalTab(HubPanel& panel, UiRect& page)
    : panel_(panel),
      list_(
          page, "List", Place::Fill(0, 4, 0, 6), [this](UiRect& row) { return MakeRow(row); },
          [this](int index) { return Measure(index); }) {
    list_.StickOnResize = true;
    measure_ = &Text(page, "Measure", Place::Fill(), "", LineWriting);
    measure_->Owner().SetActive(false);
    hint_ = &Hint(page, "");
    Button& jump = Press(page, "Jump", Place::At(Corner::BottomRight, {-20, 16}, {214, 54}), Skin::Round(20),
                         Skin::Head, [this] { ToNewest(); });
    Box(jump, "Frame", Place::Fill(), Skin::Frame(20), Skin::Edge);
    Icon(jump, SocialGlyph::ArrowDown, 26, Skin::Gold, {-78, 0});
    jumpLabel_ = &Text(jump, "Label", Place::Fill(44, 0, 10, 0), "", {21, Skin::Ink, Corner::Center, true});
    jump.Owner().SetActive(false);
}

SocialHubList::Binder HubGlobalTab::MakeRow(UiRect& row) {
    row.Owner().SetName("Line");
    // Shared by the press handler and the binder: a row can be bound to another line later, and a
    // press must open the sender that was bound last.
    auto sender = std::make_shared<std::string>();
    Button& tint = Press(row, "Tint", Place::Fill(10, 1, 10, 1), Skin::Round(10), Color(0),
                         [this, sender] { panel_.Sheets().OpenActions(*sender); });
    tint.SetLook(PlainLook{});
    Ref<Label> body = &Text(row, "Text", Place::Fill(LineSide, 0, LineSide, LinePad), "", LineWriting);
    return [this, sender, body, back = Ref<Graphic>(tint.Target())](int index) {
        if (!store_ || index >= std::ssize(store_->Global)) return;
        const SocialHubLine& line = store_->Global[index];
        *sender = line.Name;
        // Names and texts go through Clean in LineText because the label interprets tags.
        body->SetText(LineText(line));
        back->SetColor(store_->IsOwn(line.Name) ? OwnTint : line.FromGm() ? GmTint : Color(0));
    };
}

std::string HubGlobalTab::LineText(const SocialHubLine& line) const {
    const Color color = line.FromGm()              ? Skin::Gold
                        : store_->IsOwn(line.Name) ? Skin::Ink
                                                   : Skin::Nation(line.Nation);
    return fmt::format(
        "<color=#{}><b>{}</b></color>{}  <size=18><color=#857F75>Lv.{} · {}</color></size>\n{}",
        Skin::Hex(color), Clean(line.Name),
        line.FromGm() ? "  <size=18><color=#E3B341>GM</color></size>" : "", line.Level,
        LocalTime::OfDay(LocalTime::FromUnix(line.Time)), Clean(line.Text));
}

float HubGlobalTab::Measure(int index) {
    const SocialHubLine& line = store_->Global[index];
    // Keyed by Seq and not by index, so a height stays valid when lines move to other indexes.
    // Only a newly added entry is measured.
    auto [height, added] = heights_.try_emplace(line.Seq);
    if (added) {
        measure_->SetText(LineText(line));
        // Before the list has a width, width_ - 48 would be negative, so the text is given at
        // least 8.
        height->second = measure_->HeightAt(std::max(width_ - 2 * LineSide, 8.0f)) + 2 * LinePad;
    }
    return height->second;
}

void HubGlobalTab::Refresh(const SocialHubStore& store) {
    // Heights hold for one store, epoch and width only. Setting revision_ to -1 forces the reload
    // below, which then goes to the bottom and takes newest_ from this store, so a count from the
    // former one does not carry over.
    if (&store != store_ || store.Epoch() != epoch_ || std::abs(list_.Width() - width_) > 0.5f) {
        store_ = &store;
        epoch_ = store.Epoch();
        width_ = list_.Width();
        heights_.clear();
        revision_ = -1;
    }
    if (revision_ != store.GlobalRevision) {
        if (heights_.size() > MostHeights) heights_.clear();
        // Asked before Reload, because the new lines change where the bottom is.
        const bool stick = revision_ < 0 || list_.AtBottom();
        revision_ = store.GlobalRevision;
        list_.Reload(static_cast<int>(store.Global.size()), stick);
        const auto arrived = std::count_if(store.Global.begin(), store.Global.end(),
                                           [this](const SocialHubLine& line) { return line.Seq > newest_; });
        // With 3 lines unseen and newest_ at 40, the arrival of 41 and 42 makes 5. A reader at the
        // bottom is taken along, and the count is 0.
        below_ = stick ? 0 : below_ + static_cast<int>(arrived);
        newest_ = store.LastSeq();
    }

    const SocialHubLinkState state = panel_.Manager().State();
    hint_->Owner().SetActive(store.Global.empty());
    hint_->SetText(
        state == SocialHubLinkState::Online ? "Henüz mesaj yok.\nİlk mesajı sen yaz!"
        : state == SocialHubLinkState::Unsupported
            ? "Sunucu global sohbeti henüz desteklemiyor.\nSunucu güncellenince kendiliğinden açılır."
            : "Global sohbete bağlanılıyor…");
}

void HubGlobalTab::Tick() {
    list_.Tick();
    if (below_ > 0 && list_.AtBottom()) below_ = 0;
    // jumpShown_ starts at -1, so the first Tick sets the button up even for a count of 0.
    if (std::exchange(jumpShown_, below_) == below_) return;
    // The label's parent is the jump button itself, which is hidden along with it.
    jumpLabel_->Owner().Parent()->SetActive(below_ > 0);
    jumpLabel_->SetText((below_ < 100 ? std::to_string(below_) : "99+") + " yeni mesaj");
}

void HubGlobalTab::ToNewest() {
    list_.ToBottom();
    below_ = 0;
}

}  // namespace ZoMobile
