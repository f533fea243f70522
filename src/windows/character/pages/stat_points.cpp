/*
 * Spends stat points by sending one request at a time and reading the answer from the change in
 * the player's own record. Queue starts or lengthens a batch, RequestNext notes the value and
 * points before the request, and Confirm compares the new record with them and sends the next.
 * Tick gives up once the deadline has passed, so the owner must call Confirm on each change of the
 * record and Tick regularly. However a batch ends, it goes through Stop, which also redraws the
 * page.
 */
#include "windows/character/pages/stat_points.h"

#include <fmt/format.h>

#include "base/clock.h"
#include "session/self/points.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

static constexpr int Highest = 255;
// Counted anew from each request, so a batch of ten may last far longer than this in all.
static constexpr float Patience = 5.2f;

// The batch and the popup keep pointers to these entries and Pending compares addresses, so
// callers must pass entries of this table and not copies.
const std::array<StatPoints::Stat, 5> StatPoints::Stats = {
    {{1, "STR", "Btn_Str", &SelfPlayerInfo::Strength, 251, 218},
     {2, "HP", "Btn_Sta", &SelfPlayerInfo::Stamina, 275, 242},
     {3, "DEX", "Btn_Dex", &SelfPlayerInfo::Dexterity, 299, 266},
     {4, "INT", "Btn_Int", &SelfPlayerInfo::Intelligence, 347, 310},
     {5, "MP", "Btn_Magic", &SelfPlayerInfo::MagicAttack, 323, 290}}};

void StatPoints::AddTouchRows(ZoUif::Node& layout) {
    for (const Stat& stat : Stats)
        layout.children.push_back({.id = TouchRow(stat), .rect = {150, stat.rowY, 148, 23}});
}

StatPoints::StatPoints(const LayoutView& page, Vec2 corner, const Ref<TarrowOnlineSession>& session,
                       std::function<void()> changed)
    : session_(session), changed_(std::move(changed)), corner_(corner) {
    Image& popup = AddImage(page.Root(), "StatPointPopup", Place::TopLeft(0, 0, 210, 151),
                            {.color = {0.055f, 0.105f, 0.095f, 0.98f}, .touch = true});
    popup.Owner().Add<Outline>().Set({0.68f, 0.53f, 0.26f, 1}, {2, -2});
    popup_ = &popup.Rectangle();
    auto text = [&](const char* name, Place place, float size, Color color, Vec2 align) {
        return &AddLabel(popup, name, place, "",
                         {.size = size, .color = color, .align = align, .smallestSize = 12});
    };
    auto button = [&](const char* name, Place place, const char* caption, std::function<void()> click) {
        Button& made =
            AddButton(popup, name, place, {.color = {0.28f, 0.22f, 0.1f, 1}}, caption,
                      {.size = 17, .color = {1, 0.91f, 0.67f, 1}, .smallestSize = 12}, std::move(click));
        made.Owner().Add<Outline>().Set({0.67f, 0.53f, 0.25f, 1}, {1.5f, -1.5f});
        return &made;
    };
    title_ = text("Title", Place::TopLeft(12, 7, 160, 29), 17, {1, 0.9f, 0.64f, 1}, Corner::Left);
    available_ = text("Available", Place::TopLeft(12, 37, 185, 20), 14, Color(1), Corner::Left);
    button("Close", Place::TopLeft(177, 7, 23, 28), "X", [this] { ClosePopup(); })
        ->Target()
        ->SetTouchMargin(8);
    // The stat is read at the click, so the same two buttons serve whichever stat is open. The
    // pointer is null until OpenPopup, but the popup is inactive until then.
    plusOne_ = button("AddOne", Place::TopLeft(12, 61, 86, 52), "+1", [this] { Queue(*selected_, 1); });
    plusTen_ = button("AddTen", Place::TopLeft(112, 61, 86, 52), "+10", [this] { Queue(*selected_, 10); });
    status_ = text("Status", Place::TopLeft(10, 119, 190, 25), 14, {1, 0.85f, 0.57f, 1}, Corner::Center);
    popup.Owner().SetActive(false);
}

const SelfPlayerInfo* StatPoints::Self() const {
    return session_ && session_->Self().HasSelfInfo() ? &session_->Self().SelfInfo() : nullptr;
}

// The record still counts the points that the batch has not had confirmed: with 12 in it and 10
// waiting, 2 are free.
int StatPoints::Free() const { return Self() ? std::max(0, Self()->BonusPoints - batch_.remaining) : 0; }

int StatPoints::Room(const Stat& stat) const {
    // These differ only when a batch runs for another stat, as Pending is then 0. One batch at a
    // time, so the other stats have no room meanwhile.
    if (!Self() || batch_.remaining != Pending(stat)) return 0;
    // With a value of 250, 3 points waiting and 20 free, the cap leaves 255 - 250 - 3 = 2.
    return std::max(0, std::min(Free(), Highest - Self()->*stat.value - Pending(stat)));
}

std::string StatPoints::Caption(const Stat& stat, const char* unknown) const {
    return std::string(stat.name) + "  " +
           (Self() ? std::to_string(Self()->*stat.value + Pending(stat)) : unknown);
}

// ---- The batch

void StatPoints::Queue(const Stat& stat, int count) {
    // Asking for ten with room for four queues four.
    count = std::min(count, Room(stat));
    if (count < 1) {
        status_->SetText("Boş puan veya stat sınırı yok.");
    } else if (batch_.remaining > 0) {
        // Lengthening sends nothing, since a request is already on its way and Confirm sends the
        // next. With 3 of 10 done, one more shows 3/11.
        Progress(batch_.total + count);
        batch_.remaining += count;
        batch_.total += count;
    } else {
        // RequestNext reads the stat from the batch, so this has to be filled in first.
        batch_ = {.stat = &stat, .remaining = count, .total = count};
        if (!RequestNext()) return Stop("Önceki isteğin yanıtı bekleniyor.");
        Progress(count, " işlendi; sunucu yanıtı bekleniyor.");
    }
    changed_();
}

bool StatPoints::RequestNext() {
    batch_.previousValue = Self()->*batch_.stat->value;
    batch_.previousPoints = Self()->BonusPoints;
    batch_.deadline = Clock::UnscaledTime() + Patience;
    return session_->Points().RequestStatPoint(batch_.stat->type);
}

void StatPoints::Progress(int total, const char* ending) {
    status_->SetText(fmt::format("{}/{}{}", batch_.total - batch_.remaining, total, ending));
}

void StatPoints::Confirm() {
    if (batch_.remaining == 0 || !Self()) return;
    const int value = Self()->*batch_.stat->value, points = Self()->BonusPoints;
    // Other changes of the record also lead here. If 80 and 12 points were noted, only 81 and 11
    // count as the answer; anything else leaves the batch waiting until its deadline.
    if (value != batch_.previousValue + 1 || points != batch_.previousPoints - 1) return;
    if (--batch_.remaining == 0) return Stop(std::to_string(batch_.total) + " puan sunucuda işlendi.");
    if (points <= 0 || value == Highest) return Stop("Puan veya stat sınırına ulaşıldı; işlem durdu.");
    if (!RequestNext()) return Stop("Sonraki puan gönderilemedi; işlem durdu.");
    Progress(batch_.total);
}

void StatPoints::Stop(std::string reason) {
    // Cleared before the redraw, so that the points given up count as free again. A late answer
    // then finds no batch in Confirm.
    batch_.remaining = 0;
    status_->SetText(std::move(reason));
    changed_();
}

void StatPoints::Tick() {
    if (batch_.remaining > 0 && Clock::UnscaledTime() >= batch_.deadline)
        Stop("Sunucu yanıtı gelmedi; kalan puanlar gönderilmedi.");
}

// ---- The popup

void StatPoints::OpenPopup(const Stat& stat) {
    // While a batch runs for another stat the popup stays with that one.
    if (batch_.remaining != Pending(stat)) return;
    selected_ = &stat;
    // popupY is measured downwards in the layout, so the page's corner is taken off and the sign
    // turned: 218 with the corner at 0 gives -218.
    popup_->SetPosition({108 - corner_.x, corner_.y - static_cast<float>(stat.popupY)});
    popup_->Owner().SetActive(true);
    popup_->Owner().SetSiblingIndex(-1);
    status_->SetText(batch_.remaining > 0 ? "Sunucu yanıtı bekleniyor." : "");
    RefreshPopup();
}

void StatPoints::RefreshPopup() {
    // Needed before the first opening too, when no stat is selected yet.
    if (!popup_->Owner().Active()) return;
    title_->SetText(Caption(*selected_, "0") + "/" + std::to_string(Highest));
    available_->SetText(FreeLine());
    for (const Ref<Button>& button : {plusOne_, plusTen_}) button->SetUsable(Room(*selected_) > 0);
}

void StatPoints::ClosePopup() {
    // Only the points not yet requested can be held back; the one on its way may still be applied.
    if (batch_.remaining > 0) Stop("İşlem durduruldu; gönderilmiş puan işlenebilir.");
    popup_->Owner().SetActive(false);
}

}  // namespace ZoMobile
