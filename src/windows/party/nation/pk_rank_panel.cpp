/*
 * Builds and fills the ranking panel that pk_rank_window.cpp opens and feeds. BuildWindow runs
 * once the layout's view is there and adds what the layout lacks: rank symbols, bars behind the
 * names, reward icons and counts. Fill then copies the session's ranking into two lists of ten
 * rows, with an eleventh for the player on the own nation's side. Both halves meet in rows_,
 * barSprites_ and rewards_, which AnimateBars also reads to move the bars between two fillings.
 */
#include <fmt/format.h>

#include "base/clock.h"
#include "base/numbers.h"
#include "session/party/pk_ranking.h"
#include "session/self/self.h"
#include "ui/farholt_theme.h"
#include "ui/layout/uif_atlas.h"
#include "ui/widgets/art_parts.h"
#include "windows/party/nation/pk_rank_window.h"
#include "world/entities/plates/clan_marks.h"

namespace ZoMobile {

namespace {

constexpr const char* Notice =
    "※  Formulated in accordance from current players data. Ladder is refreshed between noon and midnight.";
// Upper edges of the six frames, as parts of the atlas height counted from its top; they lie
// 0.0625 apart.
constexpr float BarRowsV[] = {0.0215f, 0.084f, 0.1465f, 0.209f, 0.2715f, 0.334f};
// Up and back without repeating either end, so the ten steps join smoothly when they start over.
constexpr int PingPong[] = {0, 1, 2, 3, 4, 5, 4, 3, 2, 1};

// Must match the element names of the layout: side 1, column "clan" and row 3 give
// "AURENTH_clan_3".
std::string Id(int side, const char* column, int row) {
    return fmt::format("{}_{}_{}", side == 0 ? "DORVAK" : "AURENTH", column, row);
}

/// Beside another element, and so far from its upper left corner; y up.
Image& NewImage(std::string name, const UiRect& beside, Vec2 offset, Vec2 size, int sibling) {
    // The image goes under the parent of the other element, so both positions count from the same
    // corner.
    Image& image = AddIcon(*beside.Owner().Parent(), std::move(name),
                           Place::At(Corner::TopLeft, beside.Position() + offset, size));
    image.Owner().SetSiblingIndex(sibling);
    return image;
}

/// Texts may leave their boxes; what counts is the room up to the next one.
constexpr float Gap = 4;

// Widens the name evenly about its middle and never narrows it. A name at 100 with width 60,
// between 80 and 200, has its middle at 130; the nearer side leaves 50, less the gap 46, so it
// becomes 92 wide from 84.
void LetNameReach(UiRect& name, float left, float right) {
    const float middle = name.Position().x + name.Width() / 2,
                half = std::min(middle - left, right - middle) - Gap;
    if (2 * half <= name.Width()) return;
    name.SetPosition({middle - half, name.Position().y});
    name.SetWidth(2 * half);
}

// Lends the clan the unused width of the points box, taking that room to lie at its left. With the
// box at 300, 80 wide and its text 50 wide, 30 are free; a clan starting at 200 gets 300 + 30 - 4
// - 200 = 126.
void LetClanReach(UiRect& clan, const Label& points) {
    const UiRect& box = points.Rectangle();
    const float free = std::max(0.0f, box.Width() - points.PreferredWidth());
    clan.SetWidth(std::max(1.0f, box.Position().x + free - Gap - clan.Position().x));
}

}  // namespace

// Symbols 20 to 25 and 30 to 35 have a tier, which is their last digit: 23 and 33 give 3, while 27
// and 36 give -1.
int ZoPkRankWindow::Tier(std::uint8_t symbol) {
    return symbol >= 20 && symbol <= 35 && symbol % 10 <= 5 ? symbol % 10 : -1;
}

// The colour tag shows as colour only because BuildRowArt turns tags on for the ladder labels.
std::string ZoPkRankWindow::Ladder(std::uint32_t points, std::uint16_t bonus) {
    return bonus == 0 ? std::to_string(points)
                      : fmt::format("{} <color=#ff6a6a>(+{})</color>", points, bonus);
}

void ZoPkRankWindow::BuildWindow(LayoutView& view) {
    view.Click("btn_close", [this] {
        if (open_) Toggle();
    });
    view.Text("st_notice", Notice);
    // Reaches the labels present by now. The reward counts are added further down and turn
    // wrapping off in their own style.
    for (Label* label : view.Object()->AllBelow<Label>(Among::All))
        Restyle(label, [](TextStyle& style) { style.wrap = false; });
    for (int side : {0, 1})
        for (int row = 0; row < Rows; ++row) BuildRowArt(view, side, row);
    BuildBarSprites();
    BuildRewardSlots(view);
}

void ZoPkRankWindow::BuildRowArt(LayoutView& view, int side, int row) {
    constexpr Vec2 barSize{114, 27};
    // Starts from empty references, so nothing of an earlier view is kept. An element the layout
    // lacks leaves its picture null.
    RowArt& art = rows_[side][row] = {};
    Restyle(view.Get<Label>(Id(side, "ladder", row)), [](TextStyle& style) { style.tags = true; });
    if (auto* mark = view.Get<UiRect>(Id(side, "mark", row))) {
        // Placed from the mark's old position, so this has to come before the mark moves. The two
        // then stand 20 apart: 14 to the left and 6 to the right.
        art.symbol = &NewImage(Id(side, "sym", row), *mark, {-14, 0}, mark->Size(), -1);
        mark->SetPosition(mark->Position() + Vec2(6, 0));
    }
    if (auto* name = view.Get<UiRect>(Id(side, "id", row)))
        art.bar = &NewImage(Id(side, "bar", row), *name, (name->Size() - barSize) * Vec2(0.5f, -0.5f),
                            barSize, name->Owner().SiblingIndex());
    auto *name = view.Get<UiRect>(Id(side, "id", row)), *mark = view.Get<UiRect>(Id(side, "mark", row)),
         *clan = view.Get<UiRect>(Id(side, "clan", row));
    // Comes last, as it needs the mark where it now stands, and the bar was measured from the
    // name's first size.
    if (name && mark && clan) LetNameReach(*name, mark->Position().x + mark->Width(), clan->Position().x);
}

// Cuts six frames for each of tiers 0 to 2 and one still picture for each of tiers 3 to 5. Without
// the atlas the lists stay empty and ShowBar shows no bar.
void ZoPkRankWindow::BuildBarSprites() {
    barSprites_ = {};
    const Ref<Texture> atlas = ZoUifAtlas::Load("UI/ZO/re_loyalty_mark");
    if (!atlas) return;
    auto cut = [&](float left, float right, float top) {
        const Vec2 size = atlas->Size();
        // The sprite's rectangle counts y from the bottom, the table from the top. In an atlas of
        // 512 by 512 the first frame of tier 0 runs from x 12 to 126 and from y 474 to 501: 114 by
        // 27, just the size of the bar in a row.
        const float x = RoundEven(size.x * left), y = RoundEven(size.y * (1 - top - 0.0527f));
        return Sprite::Make(atlas, {x, y, RoundEven(size.x * right) - x, RoundEven(size.y * (1 - top)) - y});
    };
    for (int tier = 0; tier < 3; ++tier) {
        const float left = 0.0234f + 0.25f * float(tier);
        for (float top : BarRowsV) barSprites_[tier].push_back(cut(left, left + 0.2227f, top));
        // The still pictures share the fourth column, one below the other.
        barSprites_[tier + 3] = {cut(0.7637f, 0.9863f, BarRowsV[tier])};
    }
}

void ZoPkRankWindow::BuildRewardSlots(LayoutView& view) {
    const Ref<Texture> atlas = ZoUifAtlas::Load("UI/FarholtZO/Menu/ak_re_attendance_check");
    // The picture begins 201 below the top of the atlas and is 60 high, hence the subtraction to
    // count from the bottom.
    const Ref<Sprite> art =
        atlas ? Sprite::Make(atlas, {879, float(atlas->Height() - 201 - 60), 62, 60}) : nullptr;
    for (int j = 0; j < RewardSlots; ++j) {
        const std::string number = std::to_string(j);
        auto* slot = view.Get<Image>("reward" + number);
        if (!slot) continue;
        if (art) slot->SetSprite(art);
        const UiRect& place = slot->Rectangle();
        // Six units stay free on each side, so the slot's frame is seen around the icon.
        rewards_[j].icon = &NewImage("reward_icon" + number, place, {6, -6}, place.Size() - 12.0f,
                                     slot->Owner().SiblingIndex());
        // The label is 14 high and begins 20 above the slot's lower edge, so it ends 6 above that
        // edge.
        rewards_[j].count =
            &AddLabel(*slot->Owner().Parent(), "reward_count" + number,
                      Place::At(Corner::TopLeft, place.Position() + Vec2(7, 20 - place.Height()),
                                {place.Width() - 10, 14}),
                      "",
                      {.size = 11,
                       .align = Corner::BottomLeft,
                       .bold = true,
                       .wrap = false,
                       .font = FarholtTheme::Inter()});
        rewards_[j].count->Owner().Add<Outline>().Set({0, 0, 0, 1}, {1, -1});
    }
}

// Needs a session and a built view; Show checks both before it calls.
void ZoPkRankWindow::Fill() {
    const PkRankingFamily& ranking = Session()->PkRanking();
    const SelfPlayerInfo& self = Session()->Self().SelfInfo();
    const int ownSide = Session()->Self().OwnNation() == 2 ? 1 : 0;
    for (int side : {0, 1}) {
        const auto& list = side == 0 ? ranking.PkRankDorvak : ranking.PkRankAurenth;
        // Rows past the end of the list get null, which hides them, so a shorter list leaves
        // nothing behind from a longer one.
        for (int row = 0; row < OwnRow; ++row)
            FillRow(side, row, row < int(list.size()) ? &list[row] : nullptr, row + 1);
        // The player's own symbol is known only from the list, found by name; a player who is not
        // listed gets 0 and no symbol.
        const auto listed = std::ranges::find(list, self.Name, &PkRankEntry::Name);
        const PkRankEntry own{.Name = self.Name,
                              .Clan = self.ClanName,
                              .ClanId = self.ClanId,
                              .MarkVersion = self.ClanMarkVersion,
                              .SymbolId = listed != list.end() ? listed->SymbolId : std::uint8_t{0},
                              .Loyalty = ranking.PkMyLoyalty,
                              .Bonus = ranking.PkMyBonus};
        // The eleventh row stays hidden on the other nation's side.
        FillRow(side, OwnRow, side == ownSide ? &own : nullptr, ranking.PkMyRank);
    }
    FillRewards();
}

void ZoPkRankWindow::FillRow(int side, int row, const PkRankEntry* entry, int rank) {
    const LayoutView& view = *win_.View();
    for (const char* column : {"num", "id", "clan", "ladder", "mark"})
        view.Active(Id(side, column, row), entry != nullptr);
    RowArt& art = rows_[side][row];
    const std::uint8_t symbol = entry ? entry->SymbolId : 0;
    // Symbol and bar are set before the return for an empty row, so that a row losing its entry
    // loses them too and AnimateBars passes it over.
    ShowIcon(art.symbol.Get(),
             symbol != 0 ? WholePicture(fmt::format("ZoRankMarks/ak_rank_s_0_{}_0", symbol)) : nullptr);
    art.tier = Tier(symbol);
    ShowBar(art);
    if (!entry) return;
    // Rank 0 leaves the number blank.
    view.Text(Id(side, "num", row), rank != 0 ? std::to_string(rank) : "");
    view.Text(Id(side, "id", row), entry->Name);
    view.Text(Id(side, "clan", row), entry->Clan);
    view.Text(Id(side, "ladder", row), Ladder(entry->Loyalty, entry->Bonus));
    auto* clan = view.Get<UiRect>(Id(side, "clan", row));
    // The points must have their new text by now, as the clan's room depends on how wide that text
    // is.
    if (const auto* points = view.Get<Label>(Id(side, "ladder", row)); clan && points)
        LetClanReach(*clan, *points);
    const bool marked = entry->ClanId != 0 && entry->MarkVersion != 0;
    if (marked) ZoClanMarkStore::RequestIfNeeded(*Session(), entry->ClanId, entry->MarkVersion);
    ShowIcon(view.Get<Image>(Id(side, "mark", row)),
             marked ? ZoClanMarkStore::Resolve(entry->ClanId, entry->MarkVersion) : nullptr);
}

void ZoPkRankWindow::FillRewards() {
    const auto& rewards = Session()->PkRanking().PkRankRewards;
    for (std::size_t j = 0; j < RewardSlots; ++j) {
        const auto reward = j < rewards.size() ? rewards[j] : PkRankingFamily::Reward{};
        win_.View()->Active("reward" + std::to_string(j), reward.ItemId != 0);
        ShowItemIcon(rewards_[j].icon.Get(), reward.ItemId);
        // A slot the layout lacks has no label. Single items show no number; counts begin at 2.
        if (rewards_[j].count)
            rewards_[j].count->SetText(reward.ItemId != 0 && reward.Count >= 2 ? std::to_string(reward.Count)
                                                                               : "");
    }
    win_.View()->Active("reward", !rewards.empty());
}

void ZoPkRankWindow::ShowBar(RowArt& art) {
    const auto* frames = art.tier >= 0 && !barSprites_[art.tier].empty() ? &barSprites_[art.tier] : nullptr;
    // The remainder fits both kinds of list: with six frames the step is used as it is, with a
    // single picture the index is 0.
    ShowIcon(art.bar.Get(), frames ? (*frames)[PingPong[barFrame_] % frames->size()] : nullptr);
}

// Ten steps a second, so a full run up and back takes one second. At 12.34 the step is 123 % 10 =
// 3 and the frame 3; at 12.7 the step is 7 and the frame 3 again, on the way back. Within one step
// nothing is redrawn, and tiers 3 to 5 are left out as they have one picture.
void ZoPkRankWindow::AnimateBars() {
    const int frame = int(Clock::UnscaledTime() * 10) % int(std::size(PingPong));
    if (std::exchange(barFrame_, frame) == frame) return;
    for (auto& side : rows_)
        for (RowArt& art : side)
            if (art.tier >= 0 && art.tier < 3) ShowBar(art);
}

}  // namespace ZoMobile
