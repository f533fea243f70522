/*
 * Shows the cape NPC's menu and runs the shop behind it. Opening the shop gathers the sellable
 * rows and their patterns; choosing a pattern narrows colors_ to its rows, and choosing a colour
 * fills selected_. Clicks change only these fields and the page numbers, and Refresh then rebuilds
 * the list, limits the pages and redraws everything. A purchase is confirmed first and then held
 * in purchase_ until its result arrives, so that one request is under way at a time.
 */
#include "windows/party/clan/cape_shop_window.h"

#include <fmt/format.h>

#include <set>

#include "base/numbers.h"
#include "content/content_resources.h"
#include "session/party/clan.h"
#include "ui/hud_parts.h"
#include "ui/widgets/questions.h"
#include "windows/character/pages/page_parts.h"
#include "windows/party/clan/crest_window.h"
#include "windows/quests/npc_menu.h"

namespace ZoMobile {

namespace {

constexpr int PerPage = 6;

// The shade is padded to two digits: 7 loads cloak_c_07.
Ref<Texture> Cloth(int shade) {
    return ZoContentResources::Load<Texture>(fmt::format("ZoCapes/cloak_c_{:02}", shade));
}
Ref<Texture> Pattern(int pattern) {
    return ZoContentResources::Load<Texture>(fmt::format("ZoCapes/cloak_m_{:02}", pattern));
}

/// Three capes are those of kings and game masters.
bool IsSellable(const CapeRow& cape) { return (cape.Id < 97 || cape.Id > 99) && Cloth(cape.Shade()); }

std::string ResultText(int result) {
    constexpr std::pair<int, const char*> texts[] = {
        {1, "Klan pelerini değiştirildi."},
        {-1, "Yalnız terfi etmiş klanın lideri pelerin alabilir."},
        {-2, "Klan bulunamadı."},
        {-5, "Bu pelerin satın alınamaz."},
        {-6, "Klan derecen ya da rütben bu pelerin için yetersiz."},
        {-7, "Gildra ya da klan puanı yetersiz."},
        {-9, "Boya için klan puanı yetersiz."},
        {-10, "Pelerin bileti yok ya da kale pelerini değiştirilemez."}};
    for (const auto& [known, text] : texts)
        if (known == result) return text;
    // A code without a text of its own is shown as a number.
    return fmt::format("Pelerin işlemi başarısız ({}).", result);
}

// A row of type 2 and grade 3 gives "Orta · Klan derecesi 3 ve üstü". Grade 0 stands for no
// condition.
std::string Terms(const CapeRow& cape) {
    return fmt::format("{} · {}",
                       cape.Type == 3   ? "Uzun"
                       : cape.Type == 2 ? "Orta"
                                        : "Kısa",
                       cape.Grade ? fmt::format("Klan derecesi {} ve üstü", cape.Grade) : "Derece şartı yok");
}

}  // namespace

ZoCapeShopWindow::ZoCapeShopWindow()
    : ZoWindow({.resource = "UI/ZO/re_tarrowsmantleshop",
                .order = 1,
                .maxScale = 1.1f,
                .touchScale = 1.5f,
                .mayLackPictures = true,
                .tag = "ZOMOBILE_CAPE_UIF"}) {}

void ZoCapeShopWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Clan().OnCapeNpc, [this](std::uint16_t npcId) { NpcMenu(npcId); });
    Listen(session.Clan().OnCapeResult, [this](int result) {
        // The purchase is closed for every result, so a refused one can be followed by another
        // try.
        purchase_.Answered();
        TellOutcome(ResultText(result), result == 1);
    });
}

void ZoCapeShopWindow::NpcMenu(std::uint16_t npcId) {
    // The entries look their windows up when they are chosen rather than keeping a pointer from
    // now. Both windows must exist at that moment.
    auto shop = [] { HudParts::Current<ZoCapeShopWindow>()->Open(); };
    auto crest = [] { HudParts::Current<ZoCrestWindow>()->Begin(); };
    ZoQuestMenuWindow::ShowCustom(npcId,
                                  "Klanının pelerinini buradan alabilir, klan sembolünü kaydettirebilirsin.",
                                  {{"Pelerin dükkânı", shop}, {"Klan sembolü kaydet", crest}});
}

void ZoCapeShopWindow::Build(LayoutView& view) {
    // Wraps a change so that a Refresh follows it. The handler keeps its own copy of the change,
    // because the parameter is gone once Build returns.
    auto on = [&](const std::string& id, std::function<void()> change) {
        view.Click(id, [this, change] {
            change();
            Refresh();
        });
    };
    for (int k = 0; k < PerPage; ++k) {
        on("area_pattern_" + std::to_string(k), [this, k] {
            // Slot 2 on page 1 is entry 1 * 6 + 2 = 8. Slots past the end of the list do nothing.
            // A new pattern drops the chosen cape and returns to the first colour page, as both
            // belonged to the old pattern.
            const int at = patternPage_ * PerPage + k;
            if (at >= std::ssize(patterns_)) return;
            pattern_ = patterns_[at];
            selected_.reset();
            colorPage_ = 0;
        });
        on("area_color_" + std::to_string(k), [this, k] {
            if (const int at = colorPage_ * PerPage + k; at < std::ssize(colors_)) selected_ = colors_[at];
        });
    }
    // The page buttons may step past either end; Refresh brings the number back into range.
    on("btn_patternup", [this] { ++patternPage_; });
    on("btn_patterndown", [this] { --patternPage_; });
    on("btn_colorup", [this] { ++colorPage_; });
    on("btn_colordown", [this] { --colorPage_; });
    view.Click("btn_cancel", [this] { Close(); });
    view.Click("btn_purchase", [this] { Buy(false); });
    view.Click("btn_purchase2", [this] { Buy(true); });
}

void ZoCapeShopWindow::OnOpened() {
    sellable_.clear();
    std::ranges::copy_if(CapeTable(), std::back_inserter(sellable_), IsSellable);
    // The set sorts the patterns and drops repeats: capes 301, 305 and 402 give patterns 3 and 4.
    std::set<int> patterns;
    for (const CapeRow& cape : sellable_) patterns.insert(cape.Pattern());
    patterns_.assign(patterns.begin(), patterns.end());
    patternPage_ = colorPage_ = 0;
    // With nothing to sell, -1 matches no row, since a row's pattern can't be negative.
    pattern_ = patterns_.empty() ? -1 : patterns_.front();
    selected_.reset();
    Refresh();
}

void ZoCapeShopWindow::Refresh() {
    const LayoutView& view = View();
    // The colours are rebuilt before the pages are limited, because their number decides the last
    // page. With 8 colours, a step from page 1 to 2 falls back to 1.
    colors_.clear();
    std::ranges::copy_if(sellable_, std::back_inserter(colors_),
                         [&](const CapeRow& cape) { return cape.Pattern() == pattern_; });
    patternPage_ = Clamp(patternPage_, 0, PageCount(patterns_.size(), PerPage) - 1);
    colorPage_ = Clamp(colorPage_, 0, PageCount(colors_.size(), PerPage) - 1);
    for (int k = 0; k < PerPage; ++k) {
        const std::size_t p = patternPage_ * PerPage + k, c = colorPage_ * PerPage + k;
        // Pattern 0 has no picture of its own here and is shown as the plain cloth of shade 0.
        ShowTexture(view, "img_pattern" + std::to_string(k),
                    p >= patterns_.size() ? nullptr
                    : patterns_[p]        ? Pattern(patterns_[p])
                                          : Cloth(0));
        ShowTexture(view, "img_color" + std::to_string(k),
                    c < colors_.size() ? Cloth(colors_[c].Shade()) : nullptr);
    }
    view.Text("text_patternpage", std::to_string(patternPage_ + 1));
    view.Text("text_colorpage", std::to_string(colorPage_ + 1));

    // selected_ is a copy of the row, so rebuilding colors_ doesn't touch it.
    const auto& cape = selected_;
    ShowTexture(view, "img_cloak", cape ? Cloth(cape->Shade()) : nullptr);
    ShowTexture(view, "img_cloak_back", cape && cape->Pattern() ? Pattern(cape->Pattern()) : nullptr);
    view.Text("text_money", cape ? Thousands(cape->Price) + " Gildra" : "");
    view.Text("text_royalty", cape ? Thousands(cape->Cont) + " CONT" : "");
    view.Text("text_grade", cape ? Terms(*cape) : "");
    view.Text("text_notice",
              cape ? fmt::format("{} (No {})", cape->Name, cape->Id) : "Önce desen, sonra renk seç.");
}

// The ticket way names no price in the question. Clan points are mentioned only if the cape costs
// some.
void ZoCapeShopWindow::Buy(bool byTicket) {
    if (!selected_) return TellHint("Önce bir pelerin seç.");
    if (Buying()) return;
    const CapeRow& cape = *selected_;
    const std::string cost = byTicket ? "Pelerin bileti ile"
                                      : Thousands(cape.Price) + " Gildra" +
                                            (cape.Cont ? " ve " + Thousands(cape.Cont) + " klan puanı" : "");
    ZoNpcMenusConfirm::Ask(
        cape.Name + " pelerini " + cost + " alınsın mı?",
        [self = Ref<ZoCapeShopWindow>(this), byTicket, id = cape.Id] {
            if (self && !self->Buying() &&
                self->Session()->Clan().RequestCape(byTicket, static_cast<std::int16_t>(id), 0, 0, 0))
                self->purchase_.Sent();
        });
}

// A missing session counts as busy, which also keeps the heartbeat from being read without one.
bool ZoCapeShopWindow::Buying() const { return !Session() || purchase_.Waits(Session()->Heartbeat()); }

}  // namespace ZoMobile
