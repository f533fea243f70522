#include "base/clock.h"
#include "base/numbers.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/taskbar.h"
#include "ui/widgets/destroy_children.h"
#include "ui/widgets/drag_handle.h"
#include "windows/events/siege_window.h"
#include "world/entities/plates/clan_marks.h"

namespace ZoMobile {

namespace {

constexpr float RankW = 380, RankH = 430, RowH = 30, RefreshSeconds = 10;
constexpr Color Frame = Rgb(0x100C08, 236 / 255.0f), Gold = Rgb(0xECC460), Line = Rgb(0x7A5C2E),
                Soft = Rgb(0xDCD6C8);
constexpr Color OwnRow = Rgb(0x345C28, 230 / 255.0f), OwnerRow = Rgb(0x684812, 230 / 255.0f);
constexpr Color Rows[] = {Rgb(0x1E1810, 220 / 255.0f), Rgb(0x261E14, 220 / 255.0f)};
constexpr Color Medals[] = {Rgb(0xFFD65A), Rgb(0xD2D6E0), Rgb(0xD69660)};

}  // namespace

Place ZoCswWindow::At(float x, float y, float width, float height) const {
    return Place::TopLeft(Vec2(x, y) * scale_, Vec2(width, height) * scale_);
}

Label& ZoCswWindow::Write(Parent parent, std::string text, const Place& place, float size, Color color,
                          Vec2 align) const {
    return AddShadowed(
        parent, "E", place, std::move(text),
        {.size = std::max(9.0f, RoundEven(scale_ * size)), .color = color, .align = align, .fits = true});
}

void ZoCswWindow::RequestRank() {
    nextRank_ = Clock::UnscaledTime() + RefreshSeconds;
    if (Session()) Session()->Siege().RequestCswRank();
}

void ZoCswWindow::ToggleRank() {
    rankOpen_ = !rankOpen_;
    if (rankOpen_ && Session()) {
        rowsDirty_ = true;
        RequestRank();
        if (Session()->Self().HasSelfInfo() && Session()->Self().SelfInfo().ClanId == 0)
            ZoTaskbar::Notify("CSW sıralamasını görmek için bir clanda olmalısın.");
    }
    Refresh();
}

void ZoCswWindow::BuildRank(LayoutView& view) {
    UiRect& panel = view.Root();
    scale_ = Clamp(RoomAround(panel).y / 900, 0.7f, 1.25f);
    panel.Owner().SetName("ZoCswRank");
    panel.SetPlace(Place::At(Corner::Top, {0, -90}, Vec2(RankW, RankH) * scale_));
    panel.Owner().Get<Image>()->SetColor(Frame);
    panel.Owner().Add<Outline>().Set(Line, {1.5f, -1.5f});

    Image& title =
        AddImage(panel, "Title", At(0, 0, RankW, 34), {.color = Rgb(0x3A2812, 240 / 255.0f), .touch = true});
    MakeMovable(panel, title, "ZoCswRank");
    Write(title, "CSW Sıralaması · Clan Kill", At(10, 0, 320, 34), 17, Gold, Corner::Left);
    Button& close = AddButton(title, "Close", At(342, 3, 34, 28), {.color = {0, 0, 0, 0.35f}},
                              [this] { rankOpen_ = false, Refresh(); });
    close.Target()->SetTouchMargin(12);
    Write(close, "X", Place::Fill(), 18, Gold);

    Image& header = AddImage(panel, "Header", At(0, 36, RankW, 24), {.color = Rgb(0x2C2012)});
    Write(header, "Sıra", At(6, 0, 44, 24), 14, Soft);
    Write(header, "Clan", At(84, 0, 200, 24), 14, Soft, Corner::Left);
    Write(header, "Kill", At(296, 0, 74, 24), 14, Soft);
    list_ = &AddScrollView(panel, "List", At(4, 62, 372, 334));
    emptyText_ = &Write(*list_, "", At(10, 10, 352, 60), 15, Soft, Corner::Top);

    Write(panel, "CSW boyunca clan üyelerinin kill toplamı", At(10, 398, 270, 32), 12, Line, Corner::Left);
    Button& again = AddButton(panel, "Refresh", At(284, 403, 88, 22), {.color = Rgb(0x5C401A)},
                              [this] { RequestRank(); });
    again.Target()->SetTouchMargin(12);
    Write(again, "Yenile", Place::Fill(), 14, Gold);
}

void ZoCswWindow::FillRows() {
    if (!list_) return;
    rowsDirty_ = false;
    DestroyChildren(list_->Content()->Owner());
    const SiegeFamily& siege = Session()->Siege();
    const std::uint16_t own = Session()->Self().HasSelfInfo() ? Session()->Self().SelfInfo().ClanId : 0;
    int index = 0;
    for (const CswRankEntry& clan : siege.CswRanks) {
        ZoClanMarkStore::RequestIfNeeded(*Session(), clan.ClanId, clan.MarkVersion);
        const bool owner = clan.ClanId == siege.CswOwnerClanId;
        Image& row = AddImage(*list_->Content(), "Row", At(0, float(index) * RowH, 372, 28),
                              {.color = clan.ClanId == own ? OwnRow
                                        : owner            ? OwnerRow
                                                           : Rows[index % 2]});
        Write(row, std::to_string(clan.Rank) + ".", At(6, 0, 44, 28), 15,
              clan.Rank >= 1 && clan.Rank <= 3 ? Medals[clan.Rank - 1] : Soft);
        if (Ref<Sprite> mark = ZoClanMarkStore::Resolve(clan.ClanId, clan.MarkVersion))
            AddImage(row, "Mark", At(54, 3, 22, 22), {.sprite = mark, .keepAspect = true});
        Write(row, clan.Name + (owner ? "  (Kale)" : ""), At(84, 0, 200, 28), 15, Color(1), Corner::Left);
        Write(row, Grouped(clan.Kills, NumberStyle::Turkish), At(296, 0, 74, 28), 15, Gold);
        ++index;
    }
    list_->SetContentHeight(float(index) * RowH * scale_);
    emptyText_->SetText(index > 0 ? ""
                        : siege.CswRankReceived
                            ? "Henüz kayıtlı clan / kill yok."
                            : "Sıralama bekleniyor…\n(Clanda olmalısın, CSW aktif olmalı.)");
}

}  // namespace ZoMobile
