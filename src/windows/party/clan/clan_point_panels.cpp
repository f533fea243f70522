/*
 * Puts one panel at a time over the clan's page: giving points, the list of who gave, or the way
 * they are collected. Begin closes the panel before it, reworks the layout's nodes, builds the
 * view and routes presses to Click, which ends in Refresh. Refresh draws from what the session
 * holds, so it can run again whenever the clan's data change. A donation needs two presses of save
 * with the same amount, and the armed amount is what links them.
 */
#include "windows/party/clan/clan_point_panels.h"

#include "base/numbers.h"
#include "base/text.h"
#include "engine/canvas/pointer.h"
#include "session/party/clan.h"
#include "ui/widgets/art_parts.h"
#include "windows/character/pages/page_parts.h"
#include "windows/party/clan/clan_window.h"

namespace ZoMobile {

// A panel's layout file, the name for its object and the tag for its log lines; openers that give
// no tag log under that of the clan's page.
struct ClanPointPanels::Source {
    const char *layout, *name, *tag = "ZOMOBILE_CLAN_UIF";
};

namespace {

using Node = ZoUif::Node;
using NodeType = ZoUif::NodeType;

constexpr int PerPage = 8, LongestAmount = 10;
constexpr std::int64_t KeptPoints = 1000;
constexpr std::uint8_t Automatic = 0, Free = 1;
constexpr const char *Names = "List_clan_ID", *Points = "List_clan_Point", *Amount = "edit_point";

/// As large as so many lines can be in that height, within what reads well.
int FontFor(int lines, int height) {
    // A line takes 1.65 times its font size: 8 lines in a height of 160 give 160 / 13.2 = 12.1,
    // cut to 12. One line in a height of 30 would give 18 and is held at 14.
    constexpr float LineHeight = 1.65f;
    return Clamp(static_cast<int>(float(height) / (LineHeight * float(lines))), 10, 14);
}

// Begin runs this before the view is built, so the ids and types set here are the ones that Click,
// Refresh and Begin look for later.
void Prepare(Node& node) {
    std::erase_if(node.children, [&](const Node& child) {
        // What a button shows lies over all of it, wherever the layout has put the picture.
        if (node.type == NodeType::Button && child.type == NodeType::Image) return false;
        return child.rect.width < 1 || child.rect.height < 1 || node.type == NodeType::Image ||
               node.type == NodeType::List ||
               (child.type == NodeType::String && StartsIgnoringCase(child.text, "* note:"));
    });
    NamePagingButtons(node);
    if (node.type == NodeType::List) {
        // The list is reset to its id and rect and gets eight text rows. Their ids are the list's
        // id plus the row, List_clan_ID0 to List_clan_ID7, which Refresh writes to. In a height of
        // 160, row 3 starts 60 down and is 20 high.
        const auto [x, y, width, height] = node.rect;
        node = {.id = node.id, .rect = node.rect};
        for (int row = 0; row < PerPage; ++row)
            node.children.push_back({.type = NodeType::String,
                                     .id = node.id + std::to_string(row),
                                     .rect = {x, y + height * row / PerPage, width, height / PerPage},
                                     .style = ZoUif::StyleTextMiddle,
                                     .fontHeight = FontFor(PerPage, height),
                                     .color = {0.96f, 0.9f, 0.75f, 1}});
    }
    if (node.type != NodeType::Edit) return;
    // Only the amount can be typed; other edit fields become plain nodes.
    if (!SameIgnoringCase(node.id, Amount)) return void(node.type = NodeType::Base);
    // The field keeps its pictures, but its other children give way to one label with a known id,
    // which Begin looks up to align the digits right.
    std::erase_if(node.children, [](const Node& child) { return child.type != NodeType::Image; });
    const auto [x, y, width, height] = node.rect;
    node.children.push_back({.type = NodeType::String,
                             .id = "NPAmountText",
                             .rect = {x + 5, y, width - 10, height},
                             .fontHeight = FontFor(1, height)});
}

}  // namespace

// False when the layout can't be opened. Close has run even then, clearing the method choice and
// the armed amount, so openers must set their own state after this returns, not before.
bool ClanPointPanels::Begin(const Source& source) {
    Close();
    Node layout;
    try {
        layout = ZoUif::Open(std::string("UI/ZO/") + source.layout);
    } catch (const DataError& error) {
        if (std::string_view(error.what()).starts_with("UIF missing"))
            Log::Warn("ZOMOBILE_CLAN_UIF: missing {}", source.layout);
        else
            Log::Warn("{}: {}", source.tag, error.what());
        return false;
    }
    ForEachNode(layout, Prepare);
    modal_ = &AddImage(*page_, "ClanPointModal", Place::Fill(), {.color = {0, 0, 0, 0.45f}, .touch = true})
                  .Owner();
    panel_ = std::make_unique<LayoutView>(layout, *modal_, ZoClanWindow::Style(9));
    panel_->Object()->SetName(source.name);
    panel_->OnClick.Subscribe([this](const std::string& id) { Click(id); });
    panel_->Text("text_clan", "0");
    if (auto* amount = panel_->Get<InputField>(Amount)) {
        amount->SetSettings({.limit = LongestAmount, .kind = InputKind::Integer});
        SetAlign(panel_->Get<Label>("NPAmountText"), Corner::Right);
        amount->OnChanged.Subscribe([this](const std::string& typed) {
            // An edited amount has to be confirmed anew. Zero matches no valid amount, as those
            // start at 1.
            armed_ = 0;
            panel_->Text("text_clan", typed);
            Status("NP miktarını kontrol et.");
        });
    }
    return true;
}

void ClanPointPanels::Close() {
    panel_ = nullptr;
    if (modal_) modal_->Destroy();
    choosingMethod_ = false;
    chosenMethod_.reset();
    armed_ = 0;
}

void ClanPointPanels::OpenDonationPanel() {
    if (!window_.OwnClan()) return;
    window_.OwnClan()->RequestClanNpInfo();
    if (!Begin({"re_clan_clanpoint", "OriginalClanPointUIF", "ZOMOBILE_CLAN_POINT_UIF"})) return;
    // The label hangs below the panel's root, so it can be made only once Begin has succeeded.
    // ConfirmDonation does nothing without it.
    status_ = &AddLabel(panel_->Root(), "donation_status", Place::TopLeft(32, 197, 325, 40),
                        "NP miktarını girip Kaydet'e bas.",
                        {.size = 14, .color = {1, 0.85f, 0.55f, 1}, .smallestSize = 10});
    Refresh();
}

void ClanPointPanels::OpenPointShowPanel() {
    if (window_.OwnClan()) Begin({"re_pointshow", "OriginalClanPointMenu"});
}

void ClanPointPanels::OpenDonationList() {
    if (!window_.OwnClan()) return;
    window_.OwnClan()->RequestClanDonationList();
    Begin({"re_pointlist", "OriginalClanPointListUIF", "ZOMOBILE_CLAN_POINTLIST_UIF"});
    listPage_ = 0;
}

void ClanPointPanels::OpenPointMethodPanel() {
    if (!window_.OwnClan()) return;
    window_.OwnClan()->RequestClanPointMethod();
    // Assigned after Begin, whose Close clears it; a failed Begin leaves it false.
    choosingMethod_ = Begin({"re_clan_realmpointsave", "OriginalClanPointMethod"});
}

// The player's pick wins, then what the clan reports, then Automatic while neither is known.
std::uint8_t ClanPointPanels::Method() const {
    const ClanFamily* clan = window_.OwnClan();
    return chosenMethod_.value_or(clan ? clan->ClanPointMethod().value_or(Automatic) : Automatic);
}

void ClanPointPanels::Click(const std::string& id) {
    // Here confirm sends the method, and the panel closes only if the request returns true;
    // otherwise it stays open with the pick kept. In the other panels confirm just closes.
    if (id == "btn_confirm" && choosingMethod_) {
        if (window_.OwnClan() && window_.OwnClan()->RequestClanPointMethodChange(Method())) Close();
    } else if (id == "btn_close" || id == "btn_cancel" || id == "btn_confirm") {
        Close();
    }
    if (id == "btn_save") ConfirmDonation();
    if (id == "btn_list") OpenDonationList();
    if (id == "btn_method") OpenPointMethodPanel();
    if (id == "btn_autosave" || id == "btn_freesave") chosenMethod_ = id == "btn_freesave" ? Free : Automatic;
    // This may step past either end; Refresh brings the page back into range.
    if (id == PageBack || id == PageOn) listPage_ += id == PageOn ? 1 : -1;
    Refresh();
}

void ClanPointPanels::Refresh() {
    if (!panel_) return;
    const ClanFamily* clan = window_.OwnClan();
    panel_->Text("text_realm", clan && clan->ClanFundNP() ? Thousands(*clan->ClanFundNP()) : "-");
    for (auto [id, method] : {std::pair("btn_autosave", Automatic), {"btn_freesave", Free}})
        if (auto* image = panel_->Get<Image>(id)) image->SetAlpha(method == Method() ? 1 : 0.55f);

    const auto donations = clan ? std::span(clan->ClanDonations()) : std::span<const ClanDonationInfo>();
    listPage_ = Clamp(listPage_, 0, PageCount(donations.size(), PerPage) - 1);
    for (int row = 0; row < PerPage; ++row) {
        // Row 2 of the second page shows donation 1 * 8 + 2 = 10, counted from zero. Rows past the
        // end are blanked, so nothing stays from a fuller page.
        const int at = listPage_ * PerPage + row;
        const ClanDonationInfo* donation = at < std::ssize(donations) ? &donations[at] : nullptr;
        panel_->Text(Names + std::to_string(row), donation ? OnOneLine(donation->MemberName) : "");
        panel_->Text(Points + std::to_string(row), donation ? Thousands(donation->DonatedNP) : "");
    }
}

// ---- Giving

void ClanPointPanels::Status(std::string text) const {
    if (status_) status_->SetText(std::move(text));
}

void ClanPointPanels::ConfirmDonation() {
    CanvasInput::HearOnce();
    const auto* field = panel_->Get<InputField>(Amount);
    if (!window_.Session() || !field || !status_) return;
    ClanFamily& clan = window_.Session()->Clan();
    if (clan.ClanNpDonationPending()) return Status("Önceki bağışın sunucu cevabı bekleniyor.");
    // Text that is no number counts as 0 and is refused below. The field allows ten digits, so
    // 9999999999 can be typed; 64 bits hold it until the range check turns it away, ahead of the
    // cast to 32 bits.
    const std::int64_t amount = ParseInteger(field->Text()).value_or(0);
    if (amount < 1 || amount > UINT32_MAX) return Status("Geçerli bir NP miktarı gir.");
    // With 5000 available, 4000 passes and 4001 doesn't. While the available points are unknown
    // this test is skipped.
    if (clan.ClanAvailableNP() && amount + KeptPoints > *clan.ClanAvailableNP())
        return Status("Bağıştan sonra en az 1.000 NP kalmalı.");
    // The first press with 500 swaps 0 for 500 and asks again; the second gets 500 back and goes
    // on.
    if (std::exchange(armed_, static_cast<std::uint32_t>(amount)) != amount)
        return Status(Thousands(amount) + " NP bağışı için Kaydet'e tekrar bas.");
    // After a refusal the amount stays armed, so a single further press tries again.
    if (!clan.RequestClanNpDonation(armed_))
        return Status("Bağış gönderilemedi; NP veya klan durumunu kontrol et.");
    Status("İstek gönderildi; NP değişimi doğrulanıyor.");
    armed_ = 0;
}

// The window calls this when the session reports how a donation ended. Without a status label the
// text is dropped.
void ClanPointPanels::DonationEnded(std::uint32_t amount, bool confirmed) {
    Status(Thousands(amount) + (confirmed ? " NP bağışı sunucuda doğrulandı."
                                          : " NP bağışı sunucudan doğrulanamadı; NP'ni kontrol et."));
}

}  // namespace ZoMobile
